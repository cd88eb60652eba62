// What a frame of the user interface costs: a list of cards under a mask that shows about ten.
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/GameObject.h"
#include "engine/rendering/Rendering.h"
#include "engine/rendering/RenderingContent.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/InterfaceContent.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextWidget.h"

namespace Pendra::Engine {
namespace {

// Builds a canvas with a masked window and a grid of cards in it, then times its update when
// nothing changes, when the content scrolls and when one text changes, and last a whole frame with
// drawing. The constructor registers the content before it looks up the card's template. It and
// the destructor reset the application that all scenes share, so only one list may live at a time.
class CardList {
public:
    explicit CardList(std::int64_t cards) {
        RegisterRenderingContent();
        RegisterInterfaceContent();
        Application::Reset();
        canvas = &GameObject::Create("Canvas").AddComponent<Canvas>();
        GameObject& window = GameObject::Create("Window", &canvas->Transform());
        window.AddComponent<Mask>();
        HangFromTheTop(RectTransform::Of(window), 600);
        content = &RectTransform::Of(GameObject::Create("Content", &window.Transform()));
        // A card is 300 high and shares its row with four others, which makes 60 for each: 500
        // cards need 30,000, and 10 need 600, just the height of the window.
        HangFromTheTop(*content, static_cast<float>(cards) * 60);  // five in a row
        content->GameObject().AddComponent<GridLayout>().SetCellSize({210, 300});
        const GameObject& card = FindTemplate("GalleryCard");
        for (std::int64_t i = 0; i < cards; ++i) Instantiate(card, &content->Transform());
        // The first update places all the cards, so it is done here, before the timing starts.
        Play();
    }
    ~CardList() { Application::Reset(); }

    // The anchors span the parent's upper edge and the pivot is at the top, so the height extends
    // downwards, and a width delta of 0 keeps the parent's width.
    static void HangFromTheTop(RectTransform& rectangle, float height) {
        rectangle.SetAnchors({0, 1}, {1, 1});
        rectangle.SetPivot({0.5f, 1});
        rectangle.SetSizeDelta({0, height});
    }

    void Play() {
        Canvas::UpdateAll();
        benchmark::DoNotOptimize(canvas->Picture().TriangleCount());
    }

    Canvas* canvas;
    RectTransform* content;
};

void Still(benchmark::State& state) {
    CardList list(state.range(0));
    // Read after the list is built, so that its own placing isn't counted. The result is a sum
    // over all iterations.
    const std::int64_t placed = RectTransform::PlacedCount();
    for (auto _ : state) list.Play();
    state.counters["placed"] = static_cast<double>(RectTransform::PlacedCount() - placed);
}

void Scrolling(benchmark::State& state) {
    CardList list(state.range(0));
    float position = 0;
    for (auto _ : state) {
        // The position runs from 0 to 91 and starts again, less than a row's height of 300, so the
        // first row never leaves the window entirely.
        list.content->SetAnchoredPosition({0, position = position > 90 ? 0 : position + 1});
        list.Play();
    }
    state.counters["triangles"] = static_cast<double>(list.canvas->Picture().TriangleCount());
}

// One text changes, as a countdown does.
void OneTextChanges(benchmark::State& state) {
    CardList list(state.range(0));
    auto& text = *list.content->GetComponentInChildren<TextWidget>();
    int seconds = 0;
    for (auto _ : state) {
        // The number differs from that of the iteration before, so there is a change to handle
        // each time.
        text.SetText(std::to_string(++seconds % 60));
        list.Play();
    }
}

// All of it, with the drawing into a small window.
void WholeFrame(benchmark::State& state) {
    // Declared before the list and therefore destroyed after it: the application is reset while
    // the rendering still exists.
    Rendering rendering({.size = {270, 480}});
    const CardList list(state.range(0));
    for (auto _ : state) {
        Application::PlayFrame(1.0f / 60);
        rendering.Window().Present();
    }
}

BENCHMARK(Still)->Arg(10)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(Scrolling)->Arg(10)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(OneTextChanges)->Arg(10)->Arg(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(WholeFrame)->Arg(10)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Pendra::Engine
