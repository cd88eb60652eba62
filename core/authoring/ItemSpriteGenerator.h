// Makes the pictures of clubs, balls and other items by photographing their models.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/records/FolderReference.h"
#include "engine/DataAsset.h"
#include "engine/GameObject.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Texture.h"

namespace Pendra::ItemSpriteGeneration {

// On a model that needs something of its own.
class ItemSpriteGeneratorObject : public Engine::Component {
public:
    static constexpr auto Fields() {
        using This = ItemSpriteGeneratorObject;
        return FieldsOf<Component>(Field{"cameraOffset", &This::cameraOffset},
                                   Field{"overrideTime", &This::overrideTime}, Field{"time", &This::time});
    }

    float3 cameraOffset{};
    bool overrideTime = false;  // of the animation
    float time = 0;             // 0 at its start, 1 at its end
};

// Where the camera stands and how a model poses.
class GenerationSetup : public Engine::DataAsset {
public:
    const std::string& Suffix() const { return suffix; }  // of the pictures' names

    void LoadCameraConfiguration(Engine::Camera& camera) const;
    void SaveCameraConfiguration(const Engine::Camera& camera);
    // Poses the model and moves the camera to its place before it. A model without the child that the setup names
    // leaves the camera where it is.
    void ConfigureCameraForTarget(Engine::Camera& camera, Engine::GameObject& target) const;

    static constexpr auto Fields() {
        using This = GenerationSetup;
        return FieldsOf<DataAsset>(
            Field{"suffix", &This::suffix}, Field{"clearFlags", &This::clearFlags},
            Field{"backgroundColor", &This::backgroundColor}, Field{"orthographic", &This::orthographic},
            Field{"orthographicSize", &This::orthographicSize}, Field{"position", &This::position},
            Field{"rotation", &This::rotation}, Field{"fieldOfView", &This::fieldOfView},
            Field{"nearClipPlane", &This::nearClipPlane}, Field{"farClipPlane", &This::farClipPlane},
            Field{"targetGameObjectChildName", &This::targetGameObjectChildName},
            Field{"useAnimation", &This::useAnimation}, Field{"animationState", &This::animationState},
            Field{"animationTime", &This::animationTime});
    }

private:
    std::string suffix = "-Sprite";

    Engine::ClearFlags clearFlags = Engine::ClearFlags::Color;
    Engine::Color backgroundColor{0, 0, 0, 0};
    bool orthographic = false;
    float orthographicSize = 5;
    float3 position{0, 0, -10};  // from the target
    float3 rotation{};           // degrees
    float fieldOfView = 60, nearClipPlane = 0.1f, farClipPlane = 100;

    std::string targetGameObjectChildName;  // empty means the model's root
    bool useAnimation = false;
    std::string animationState;
    int animationTime = 0;  // 0 at the state's start, 1 at its end
};

class ItemSpriteGenerator : public Engine::Component {
public:
    ItemSpriteGenerator();
    ~ItemSpriteGenerator() override;

    // The same until the size changes.
    Engine::RenderTexture& GetRenderTexture();
    // Writes a PNG of each model into the folder, named after it.
    void GenerateSprites();

    static constexpr auto Fields() {
        using This = ItemSpriteGenerator;
        return FieldsOf<Component>(Field{"models", &This::models}, Field{"exportFolder", &This::exportFolder},
                                   Field{"camera", &This::camera}, Field{"generationSetup", &This::generationSetup},
                                   Field{"width", &This::width}.Between(1, 4096),
                                   Field{"height", &This::height}.Between(1, 4096));
    }

private:
    std::vector<Ref<Engine::GameObject>> models;
    Utilities::FolderReference exportFolder;
    Ref<Engine::Camera> camera;
    Ref<GenerationSetup> generationSetup;
    int width = 512, height = 512;  // pixels
    std::unique_ptr<Engine::RenderTexture> renderTexture;
};

}  // namespace Pendra::ItemSpriteGeneration
