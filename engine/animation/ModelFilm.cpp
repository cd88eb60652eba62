#include "engine/animation/ModelFilm.h"

#include <deque>
#include <stdexcept>

#include "base/Text.h"
#include "engine/GameObject.h"
#include "engine/SceneManager.h"
#include "engine/animation/Animator.h"
#include "engine/rendering/Painter.h"
#include "engine/rendering/Renderer.h"
#include "engine/rendering/Rendering.h"

namespace Pendra::Engine {

namespace {

constexpr std::uint32_t finer = 2;  // pixels taken for each that is kept, along each side

// Light that leaves surfaces their colours: the day's own comes when the film is shown.
constexpr Environment studio{.towardsSun = {-0.5f, 0.9f, 0.8f},
                             .sunColor = {1, 1, 1},
                             .sunIntensity = 0.5f,
                             .shadowStrength = 0,
                             .zenithColor = {1, 1, 1},
                             .horizonColor = {1, 1, 1},
                             .groundColor = {0.68f, 0.68f, 0.68f},
                             .hazeStart = 1000,
                             .hazeEnd = 2000};

// What is seen through: a middle tone, so that no dark edge appears when the film is shown small.
constexpr Color32 nothing{128, 110, 100, 0};

// The average of the pixels that show something.
Color32 Average(const Image& taken, std::uint32_t x, std::uint32_t y) {
    std::uint32_t sums[3] = {}, count = 0;
    for (std::uint32_t i = 0; i < finer * finer; ++i) {
        const Color32 pixel = taken.At(x * finer + i % finer, y * finer + i / finer);
        if (pixel.a == 0) continue;
        sums[0] += pixel.r;
        sums[1] += pixel.g;
        sums[2] += pixel.b;
        ++count;
    }
    if (count == 0) return nothing;
    const auto mean = [count](std::uint32_t sum) { return static_cast<std::uint8_t>(sum / count); };
    return {mean(sums[0]), mean(sums[1]), mean(sums[2]), static_cast<std::uint8_t>(255 * count / (finer * finer))};
}

void Draw(const GameObject& model, const View& view, Painter& painter) {
    std::vector<DrawItem> items;
    for (Renderer* renderer : model.GetComponentsInChildren<Renderer>()) renderer->Collect(view, items);
    painter.Draw(view, {.environment = studio, .time = 0, .items = items, .marks = {}});
}

void Copy(const Image& taken, Image& film, uint2 corner) {
    for (std::uint32_t y = 0; y < taken.size.y / finer; ++y) {
        for (std::uint32_t x = 0; x < taken.size.x / finer; ++x) {
            film.At(corner.x + x, corner.y + y) = Average(taken, x, y);
        }
    }
}

}  // namespace

void ModelFilm::Film(const Description& description) {
    Rendering* rendering = Rendering::Current();
    if (!rendering) return;
    GameObject& model = Instantiate(FindTemplate(description.model));
    SceneManager::DontDestroyOnLoad(model);  // it is awake there, also while a scene is loading
    auto* animator = model.GetComponentInChildren<Animator>();
    const int state = Animator::StringToHash(description.state);
    if (!animator || !animator->HasState(state)) {
        Destroy(model);
        throw std::runtime_error(description.model + " has no state " + Quoted(description.state));
    }

    const uint2 cell{static_cast<std::uint32_t>(description.width), static_cast<std::uint32_t>(description.height)};
    View view{.position = {0, description.metres / 2, 20},
              .rotation = EulerDegrees({0, 180, 0}),
              .orthographicSize = description.metres / 2,
              .far = 40,
              .clear = ClearFlags::Color,
              .target = {}};
    const auto columns = static_cast<std::uint32_t>(description.columns);
    const auto rows = static_cast<std::uint32_t>(description.rows);
    // All moments are drawn before the first is read, which has to wait for the graphics processor.
    std::deque<RenderTexture> taken;
    for (std::uint32_t moment = 0; moment < columns * rows; ++moment) {
        animator->Play(state, static_cast<float>(moment) / static_cast<float>(columns * rows));
        animator->Evaluate();
        view.target = &taken.emplace_back(uint2{cell.x * finer, cell.y * finer});
        Draw(model, view, rendering->Painter());
    }
    Destroy(model);
    Image film(uint2{cell.x * columns, cell.y * rows}, nothing);
    for (std::uint32_t moment = 0; moment < columns * rows; ++moment) {
        Copy(taken[moment].Read(), film, {moment % columns * cell.x, (rows - 1 - moment / columns) * cell.y});
    }
    SetPicture(std::move(film), TextureFilter::Mipmapped, false);
}

}  // namespace Pendra::Engine
