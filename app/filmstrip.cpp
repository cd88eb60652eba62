// Shows a movement at a glance, for whoever retouches its clip: filmstrip MODEL STATE FILE.png [HELD]
//
// Draws the model (a template) in a dozen moments of the state, seen from three sides, one row each. HELD is a template
// for the object called Club. Needs no screen with SDL_VIDEODRIVER=offscreen.
#include <algorithm>
#include <cstdio>
#include <exception>
#include <stdexcept>

#include "app/GameContent.h"
#include "engine/Application.h"
#include "engine/SceneManager.h"
#include "engine/animation/Animator.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Light.h"
#include "engine/rendering/MeshBuilder.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/Palette.h"
#include "engine/rendering/Rendering.h"

namespace {

using namespace Pendra::Engine;

// The columns of the strip. Draw divides by one less than this, so it has to be at least 2.
constexpr int moments = 12;
constexpr uint2 cell{240, 300};
constexpr float sides[] = {0, 90, 200};  // degrees around the model, from its front

// Places the model and, if one is given, the held template under its Club. The animator is
// disabled because Draw sets each pose itself, with Play and Evaluate. A model without an Animator
// throws, and so does one without a Club when something is to be held.
Animator& PlaceModel(const char* model, const char* held) {
    GameObject& object = Instantiate(FindTemplate(model));
    auto* animator = object.GetComponentInChildren<Animator>();
    if (!animator) throw std::runtime_error(std::string(model) + " has no Animator");
    animator->SetEnabled(false);
    if (held) {
        const Pendra::Ref<Transform> hand = animator->HumanBone("Club");
        if (!hand) throw std::runtime_error(std::string(model) + " has no Club");
        Instantiate(FindTemplate(held), hand.Get());
    }
    return *animator;
}

// The renderer is given the address of the mesh, so the caller has to keep the mesh for as long as
// the ground is drawn.
void PlaceGround(Mesh& ground) {
    MeshBuilder().Colored(Palette::Color("Fairway")).AddPlane({12, 12}).BuildInto(ground);
    GameObject::Create("Ground").AddComponent<MeshRenderer>().SetMesh(&ground);
    GameObject::Create("Sun").AddComponent<Light>().Transform().SetEulerAngles({48, 150, 0});
}

// Row 0 gets the highest y: in a strip 900 pixels high it fills y 600 to 899, and row 2 fills 0 to
// 299. Within a cell, y runs the same way in both images.
void CopyInto(Image& strip, const Image& picture, std::uint32_t column, std::uint32_t row) {
    for (std::uint32_t y = 0; y < cell.y; ++y) {
        for (std::uint32_t x = 0; x < cell.x; ++x) {
            strip.At(column * cell.x + x, strip.size.y - (row + 1) * cell.y + y) = picture.At(x, y);
        }
    }
}

Image Draw(Animator& animator, int state) {
    RenderTexture target(cell);
    Camera& camera = GameObject::Create("Camera").AddComponent<Camera>();
    camera.TargetTexture = &target;
    camera.FieldOfView = 32;

    // Twelve columns of 240 pixels and three rows of 300 make 2880 by 900. Another entry in sides
    // adds a row without further changes.
    Image strip({cell.x * moments, cell.y * static_cast<std::uint32_t>(std::size(sides))});
    for (int moment = 0; moment < moments; ++moment) {
        // The moments are spread over the whole state with both ends included: moment 0 is at 0,
        // moment 5 at about 0.45 and moment 11 at 1.
        animator.Play(state, static_cast<float>(moment) / (moments - 1));
        animator.Evaluate();
        // The pose is evaluated once for each column, so the pictures above one another show the
        // same moment.
        for (std::uint32_t row = 0; row < std::size(sides); ++row) {
            const float3 middle{0, 0.95f, 0.15f};
            // The offset is turned around the vertical axis, which keeps height and distance equal
            // in all rows. At 0 degrees the camera stands at (0, 1.65, 4.75).
            const float3 aside = Rotate(EulerDegrees({0, sides[row], 0}), {0, 0.7f, 4.6f});
            camera.Transform().SetPosition(middle + aside);
            camera.Transform().LookAt(middle);
            camera.Render();
            CopyInto(strip, target.Read(), static_cast<std::uint32_t>(moment), row);
        }
    }
    return strip;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4 && count != 5) {
        std::fprintf(stderr, "filmstrip MODEL STATE FILE.png [HELD]\n");
        return 1;
    }
    try {
        Pendra::Puttwave::RegisterGameContent();
        // Declared before the mesh, so it is destroyed after it, as locals go in reverse order.
        const Rendering rendering;
        // No scene file is loaded here, so the tool makes a scene of its own and activates it
        // before it creates objects.
        SceneManager::SetActiveScene(SceneManager::Create("Filmstrip"));
        Mesh ground;
        PlaceGround(ground);
        Animator& animator = PlaceModel(arguments[1], count == 5 ? arguments[4] : nullptr);
        const int state = Animator::StringToHash(arguments[2]);
        // An unknown state ends the tool here, before anything is drawn or written.
        if (!animator.HasState(state)) throw std::runtime_error(std::string("No state is called ") + arguments[2]);
        WritePng(Draw(animator, state), arguments[3]);
        // Runs while the mesh that was handed to the ground's renderer still exists.
        Application::Reset();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
