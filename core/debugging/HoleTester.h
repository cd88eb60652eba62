// Looks for places where what players see of a hole and what the ball rolls on differ.
#pragma once

#include <vector>

#include "engine/GameObject.h"
#include "engine/colliders/MeshCollider.h"
#include "engine/rendering/MeshRenderer.h"

namespace Pendra::Puttwave::Utilities::HoleTester {

struct HoleRaycastTest {
    float3 hitPosition{};
    float difference = 0;  // metres
};

// One piece of the ground under test.
class HoleTestGameObject {
public:
    explicit HoleTestGameObject(Engine::GameObject& object);

    // A piece without a collider gets one for the test; its own is switched on.
    void PrepareForTest();
    void CleanUp();

    const Ref<Engine::MeshCollider>& MeshCollider() const { return meshCollider; }
    const Ref<Engine::MeshRenderer>& MeshFilter() const { return meshFilter; }
    bool IsUsable() const { return isUsable; }  // has a mesh

private:
    Ref<Engine::GameObject> gameObject;
    Ref<Engine::MeshRenderer> meshFilter;
    Ref<Engine::MeshCollider> meshCollider;
    bool shouldRemoveMeshCollider = false;
    bool wasMeshColliderEnabled = false;
    bool isUsable = false;
};

// Casts a grid of rays down on the pieces right below the two parents.
class HoleTester : public Engine::Component {
public:
    using Results = std::vector<HoleRaycastTest>;

    void RunTests();  // all that follow, in this order
    void PrepareForScan();
    void RunDepthTest();     // where the ball would sink into the ground or float above it
    void RunPhysicsTest();   // where surfaces for the ball lie on top of each other
    void RunVerticesTest();  // logs pieces with too many vertices
    void CleanUp();

    // Marks the results in the scene, in place of earlier marks.
    void DisplayResults();

    // Results add up from run to run until somebody clears them.
    Results errorFlyList, warningFlyList, errorClipList, warningClipList, positionAnomaliesList, angleAnomaliesList;

    static constexpr auto Fields() {
        using This = HoleTester;
        return FieldsOf<Component>(
            Field{"scanStartTransform", &This::scanStartTransform}, Field{"scanEndTransform", &This::scanEndTransform},
            Field{"terrainRenderGameObject", &This::terrainRenderGameObject},
            Field{"terrainPhysicsGameObject", &This::terrainPhysicsGameObject},
            Field{"ignoredGameObjects", &This::ignoredGameObjects}, Field{"ballClippingSize", &This::ballClippingSize},
            Field{"ballFlyingSize", &This::ballFlyingSize}, Field{"scanSteps", &This::scanSteps}.Between(0, 2000),
            Field{"angleError", &This::angleError}, Field{"maxPositionDifference", &This::maxPositionDifference},
            Field{"maxPhysicsVertices", &This::maxPhysicsVertices},
            Field{"warningPhysicsVertices", &This::warningPhysicsVertices},
            Field{"maxRenderVertices", &This::maxRenderVertices},
            Field{"warningRenderVertices", &This::warningRenderVertices},
            Field{"castDisplaySize", &This::castDisplaySize}, Field{"displayClipErrors", &This::displayClipErrors},
            Field{"displayClipWarnings", &This::displayClipWarnings},
            Field{"displayFlyErrors", &This::displayFlyErrors}, Field{"displayFlyWarnings", &This::displayFlyWarnings},
            Field{"displayPositionAnomalies", &This::displayPositionAnomalies},
            Field{"displayAngleAnomalies", &This::displayAngleAnomalies}, Field{"errorFlyColor", &This::errorFlyColor},
            Field{"warningFlyColor", &This::warningFlyColor}, Field{"errorClipColor", &This::errorClipColor},
            Field{"warningClipColor", &This::warningClipColor},
            Field{"positionAnomalyColor", &This::positionAnomalyColor},
            Field{"angleAnomalyColor", &This::angleAnomalyColor});
    }

private:
    using Hit = Engine::MeshCollider::Hit;

    template <class Judge>
    void Scan(Judge judge) const;
    void SetRenderColliders(bool enabled) const;
    void Display(const Results& results, Engine::Color color);

    Ref<Engine::Transform> scanStartTransform, scanEndTransform;  // corners of the scanned box
    Ref<Engine::GameObject> terrainRenderGameObject, terrainPhysicsGameObject;
    std::vector<Ref<Engine::GameObject>> ignoredGameObjects;  // such as the water
    float ballClippingSize = 0.08f, ballFlyingSize = 0.02f;   // metres
    float scanSteps = 200;                                    // rays along each side
    float angleError = 10;                                    // degrees
    float maxPositionDifference = 0.2f;                       // metres
    int maxPhysicsVertices = 16000, warningPhysicsVertices = 12000;
    int maxRenderVertices = 64000, warningRenderVertices = 48000;

    float castDisplaySize = 0.2f;  // of a mark
    bool displayClipErrors = true, displayClipWarnings = true, displayFlyErrors = true, displayFlyWarnings = true;
    bool displayPositionAnomalies = true, displayAngleAnomalies = true;
    Engine::Color errorFlyColor{1, 0, 0, 1}, warningFlyColor{1, 0.92f, 0.016f, 1};
    Engine::Color errorClipColor{1, 0, 0, 1}, warningClipColor{1, 0.92f, 0.016f, 1};
    Engine::Color positionAnomalyColor{0, 0, 1, 1}, angleAnomalyColor{1, 0, 1, 1};

    std::vector<HoleTestGameObject> renderGameObjects, physicsGameObjects;  // from PrepareForScan to CleanUp
    Ref<Engine::GameObject> marks;
};

}  // namespace Pendra::Puttwave::Utilities::HoleTester
