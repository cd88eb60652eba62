/*
 * Photographs a list of models one at a time into PNG files. GenerateSprites loads the setup into
 * the camera once, then for each model makes a copy, lets the setup pose it and place the camera,
 * renders, and writes out the texture. The models share one camera and one texture, so each
 * picture must be read and written before the next render. The camera's former target comes back
 * after the last model.
 */
#include "core/authoring/ItemSpriteGenerator.h"

#include <filesystem>

#include "core/Extensions.h"
#include "core/time/TimeSystem.h"
#include "engine/animation/Animator.h"
#include "engine/rendering/Image.h"

namespace Pendra::ItemSpriteGeneration {

void GenerationSetup::LoadCameraConfiguration(Engine::Camera& camera) const {
    camera.ClearFlags = clearFlags;
    camera.Background = backgroundColor;
    // A size of zero stands for a perspective camera, which is how SaveCameraConfiguration tells
    // the two apart.
    camera.OrthographicSize = orthographic ? orthographicSize : 0;
    camera.Transform().SetPosition(position);
    camera.Transform().SetEulerAngles(rotation);
    camera.FieldOfView = fieldOfView;
    camera.NearClip = nearClipPlane;
    camera.FarClip = farClipPlane;
}

void GenerationSetup::SaveCameraConfiguration(const Engine::Camera& camera) {
    clearFlags = camera.ClearFlags;
    backgroundColor = camera.Background;
    orthographic = camera.OrthographicSize > 0;
    // A perspective camera has no size to save, so the setup keeps its earlier one for a return to
    // orthographic.
    orthographicSize = orthographic ? camera.OrthographicSize : orthographicSize;
    position = camera.Transform().Position();
    rotation = camera.Transform().EulerAngles();
    fieldOfView = camera.FieldOfView;
    nearClipPlane = camera.NearClip;
    farClipPlane = camera.FarClip;
}

void GenerationSetup::ConfigureCameraForTarget(Engine::Camera& camera, Engine::GameObject& target) const {
    const auto* own = target.GetComponentInChildren<ItemSpriteGeneratorObject>(Engine::Inactive::Include);
    const Engine::Transform* photographed = &target.Transform();
    if (!targetGameObjectChildName.empty()) {
        if (auto* animator = target.GetComponentInChildren<Engine::Animator>(); useAnimation && animator) {
            const float time = own && own->overrideTime ? own->time : static_cast<float>(animationTime);
            // With no speed, evaluating by the frame's delta time applies the pose without moving
            // past the chosen moment. This comes before the child's position is read, because the
            // pose can move the child.
            animator->Speed = 0;
            animator->Play(Engine::Animator::StringToHash(animationState), time);
            animator->Evaluate(Time::TimeSystem::DeltaTime());
        }
        photographed = Utilities::FindChildDepthFirst(target.Transform(), targetGameObjectChildName);
    }
    if (photographed) {
        camera.Transform().SetPosition(position + photographed->Position() + (own ? own->cameraOffset : float3{}));
    }
}

ItemSpriteGenerator::ItemSpriteGenerator() = default;
ItemSpriteGenerator::~ItemSpriteGenerator() = default;

Engine::RenderTexture& ItemSpriteGenerator::GetRenderTexture() {
    const uint2 size{static_cast<unsigned>(width), static_cast<unsigned>(height)};
    if (!renderTexture || renderTexture->Size() != size) {
        // Replacing the texture destroys the old one, so references from earlier calls end here.
        renderTexture = std::make_unique<Engine::RenderTexture>(size);
    }
    return *renderTexture;
}

void ItemSpriteGenerator::GenerateSprites() {
    Engine::RenderTexture& texture = GetRenderTexture();
    generationSetup->LoadCameraConfiguration(*camera);
    const Ref<Engine::RenderTexture> before = std::exchange(camera->TargetTexture, Ref(&texture));
    for (const auto& model : models) {
        Engine::GameObject& posed = Instantiate(*model);
        generationSetup->ConfigureCameraForTarget(*camera, posed);
        camera->Render();
        // Models that share a name also share a path.
        const std::string name = model->Name() + generationSetup->Suffix() + ".png";
        Engine::WritePng(texture.Read(), std::filesystem::path(exportFolder.GUID()) / name);
        Destroy(posed);
    }
    camera->TargetTexture = before;
}

}  // namespace Pendra::ItemSpriteGeneration
