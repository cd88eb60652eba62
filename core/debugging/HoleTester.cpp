/*
 * Casts a grid of vertical rays through a box around the hole and compares the two topmost
 * surfaces that a ray meets. PrepareForScan collects the pieces under both parents and makes them
 * hittable. The two ray tests share these lists and differ in which colliders are on and how they
 * judge a pair of hits, while the vertex test only counts. CleanUp comes last because it empties
 * the lists; the results outlive it, so DisplayResults can still mark them.
 */
#include "core/debugging/HoleTester.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <tuple>
#include <utility>

#include "engine/Log.h"
#include "engine/rendering/LineRenderer.h"

namespace Pendra::Puttwave::Utilities::HoleTester {

// --- Pieces

HoleTestGameObject::HoleTestGameObject(Engine::GameObject& object)
    : gameObject(&object),
      meshFilter(object.GetComponent<Engine::MeshRenderer>()),
      meshCollider(object.GetComponent<Engine::MeshCollider>()),
      isUsable(meshFilter && meshFilter->Mesh()) {}

void HoleTestGameObject::PrepareForTest() {
    if (!meshFilter) {
        meshFilter = gameObject->GetComponent<Engine::MeshRenderer>();
    }
    // Decided again here, since the constructor's answer may be out of date. The scans and counts
    // rely on it: a usable piece has both a mesh and, from here on, a collider.
    isUsable = meshFilter && meshFilter->Mesh();
    if (!isUsable) {
        return;
    }
    if (meshCollider) {
        wasMeshColliderEnabled = meshCollider->Enabled();
        // Rays pass through a collider that is off, which is also how RunPhysicsTest leaves out
        // the render pieces.
        meshCollider->SetEnabled(true);
    } else {
        meshCollider = &gameObject->AddComponent<Engine::MeshCollider>();
        meshCollider->SetMesh(meshFilter->Mesh());
        shouldRemoveMeshCollider = true;
    }
}

// Also called for pieces that were not usable. Both flags are still false for them, so a collider
// they have is left alone.
void HoleTestGameObject::CleanUp() {
    if (!meshCollider) {
        return;
    }
    if (std::exchange(shouldRemoveMeshCollider, false)) {
        Destroy(meshCollider);
    } else if (wasMeshColliderEnabled) {
        meshCollider->SetEnabled(true);
    }
}

// --- The tests

void HoleTester::RunTests() {
    PrepareForScan();
    RunDepthTest();
    RunPhysicsTest();
    RunVerticesTest();
    CleanUp();
}

// Appends to the lists, so a second call needs a CleanUp in between, or the same pieces would be
// listed twice. Only direct children are taken, not what lies deeper.
void HoleTester::PrepareForScan() {
    const auto prepare = [&](const Ref<Engine::GameObject>& parent, std::vector<HoleTestGameObject>& pieces) {
        for (Engine::Transform* child : parent->Transform().Children()) {
            if (std::ranges::find(ignoredGameObjects, &child->GameObject()) == ignoredGameObjects.end()) {
                pieces.emplace_back(child->GameObject()).PrepareForTest();
            }
        }
    };
    prepare(terrainRenderGameObject, renderGameObjects);
    prepare(terrainPhysicsGameObject, physicsGameObjects);
}

// Calls the judge with the two nearest hits of each ray that has so many.
template <class Judge>
void HoleTester::Scan(Judge judge) const {
    const float3 start = scanStartTransform->Position(), end = scanEndTransform->Position();
    // With scanSteps at 0 the loops don't run and this value is never used. The default of 200
    // makes 40000 rays, the last of each row one step short of the end.
    const float3 step = (end - start) / scanSteps;
    Hit hits[4];
    for (float row = 0; row < scanSteps; ++row) {
        for (float column = 0; column < scanSteps; ++column) {
            // Starts at the higher of the two corners and reaches down to the lower one, so it
            // doesn't matter which of them is on top.
            const float3 origin{start.x + step.x * column, std::max(start.y, end.y), start.z + step.z * row};
            if (Engine::MeshCollider::RaycastAll(origin, {0, -1, 0}, std::abs(end.y - start.y), hits) >= 2) {
                judge(hits[0], hits[1]);
            }
        }
    }
}

// Unusable pieces are skipped because they may have no collider at all.
void HoleTester::SetRenderColliders(bool enabled) const {
    for (const HoleTestGameObject& piece : renderGameObjects) {
        if (piece.IsUsable()) {
            piece.MeshCollider()->SetEnabled(enabled);
        }
    }
}

void HoleTester::RunDepthTest() {
    // Gives the warning limits: 0.7 of 0.08 is 0.056 for sinking, and 0.7 of 0.02 is 0.014 for
    // floating.
    constexpr float warningShare = 0.7f;  // of what is an error
    SetRenderColliders(true);
    Scan([&](const Hit& nearest, const Hit& second) {
        // Only the second hit is looked up. The pair is taken to be one surface of each kind, so
        // the other follows from it.
        const bool isSecondSeen = std::ranges::find(renderGameObjects, second.collider,
                                                    &HoleTestGameObject::MeshCollider) != renderGameObjects.end();
        const float3 felt = isSecondSeen ? nearest.point : second.point;
        const float3 seen = isSecondSeen ? second.point : nearest.point;
        // Negative where the ball's surface lies below the visible one, so that the ball sinks in.
        // With the default sizes, -0.06 is a warning and -0.09 an error; 0.015 is a warning and
        // 0.03 an error.
        const float difference = felt.y - seen.y;
        if (difference < -warningShare * ballClippingSize) {
            (difference < -ballClippingSize ? errorClipList : warningClipList).push_back({felt, difference});
        } else if (difference > warningShare * ballFlyingSize) {
            (difference > ballFlyingSize ? errorFlyList : warningFlyList).push_back({felt, difference});
        }
    });
}

void HoleTester::RunPhysicsTest() {
    // The cosine shrinks as the angle grows, so a dot product below this means a wider angle. For
    // 10 degrees it is about 0.985; normals 11 degrees apart give 0.982 and are reported.
    const float leastCosine = std::cos(angleError * std::numbers::pi_v<float> / 180);
    // Leaves only the ball's surfaces to be hit, so a pair here means two of them above each
    // other.
    SetRenderColliders(false);
    Scan([&](const Hit& nearest, const Hit& second) {
        const float difference = std::abs(second.point.y - nearest.point.y);
        if (difference > maxPositionDifference) {
            positionAnomaliesList.push_back({nearest.point, difference});
        }
        if (Dot(nearest.normal, second.normal) < leastCosine) {
            angleAnomaliesList.push_back({nearest.point, difference});
        }
    });
}

void HoleTester::RunVerticesTest() {
    const auto count = [](const std::vector<HoleTestGameObject>& pieces, int warning, int most) {
        for (const HoleTestGameObject& piece : pieces) {
            const int vertices =
                piece.IsUsable() ? static_cast<int>(piece.MeshFilter()->Mesh()->Positions().size()) : 0;
            // One message serves both limits: a physics piece with 12001 vertices is logged
            // although it may have 16000, and one above 16000 gets the same text.
            if (vertices > warning) {
                Engine::LogWarning(piece.MeshFilter()->GameObject().Path() + " has " + std::to_string(vertices) +
                                   " vertices; it may have " + std::to_string(most));
            }
        }
    };
    count(physicsGameObjects, warningPhysicsVertices, maxPhysicsVertices);
    count(renderGameObjects, warningRenderVertices, maxRenderVertices);
}

void HoleTester::CleanUp() {
    for (auto* pieces : {&renderGameObjects, &physicsGameObjects}) {
        for (HoleTestGameObject& piece : *pieces) {
            piece.CleanUp();
        }
        // Makes the next PrepareForScan start empty; the lists of results are not touched.
        pieces->clear();
    }
}

// --- Marks

void HoleTester::DisplayResults() {
    // Takes the earlier marks with it, as they are children of this object.
    Destroy(marks);
    marks = &Engine::GameObject::Create("Marks", &Transform());
    // Holds references, so the result lists are not copied.
    const std::tuple<bool, const Results&, Engine::Color> kinds[] = {
        {displayFlyErrors, errorFlyList, errorFlyColor},
        {displayFlyWarnings, warningFlyList, warningFlyColor},
        {displayClipErrors, errorClipList, errorClipColor},
        {displayClipWarnings, warningClipList, warningClipColor},
        {displayPositionAnomalies, positionAnomaliesList, positionAnomalyColor},
        {displayAngleAnomalies, angleAnomaliesList, angleAnomalyColor}};
    for (const auto& [isShown, results, color] : kinds) {
        if (isShown) {
            Display(results, color);
        }
    }
}

void HoleTester::Display(const Results& results, Engine::Color color) {
    for (const HoleRaycastTest& result : results) {
        auto& line = Engine::GameObject::Create("Mark", &marks->Transform()).AddComponent<Engine::LineRenderer>();
        // A short upright line from the hit, as wide as it is high.
        line.SetPositions(std::array{result.hitPosition, result.hitPosition + float3{0, castDisplaySize, 0}});
        line.SetWidths(castDisplaySize, castDisplaySize);
        line.SetColorGradient({.colorKeys = {{color}}});
    }
}

}  // namespace Pendra::Puttwave::Utilities::HoleTester
