// The game: puttwave [--scene NAME] [--frames N] [--screenshot FILE.png]
//
// With --frames it plays that many frames at the fixed step, however long they take, and ends. --screenshot writes the
// last one.
#include <charconv>
#include <chrono>
#include <cstdio>
#include <exception>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/SceneManager.h"
#include "engine/rendering/Quality.h"
#include "engine/rendering/Rendering.h"
#include "engine/rendering/RenderingContent.h"

namespace {

using namespace Pendra::Engine;

struct Options {
    std::string scene = "PracticeHole";
    std::optional<int> frames;
    std::string screenshot;
};

Options ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        if (name != "--scene" && name != "--frames" && name != "--screenshot") {
            throw std::invalid_argument("Unknown option " + std::string(name) +
                                        "; there are --scene NAME, --frames N and --screenshot FILE.png");
        }
        if (++i == count) {
            throw std::invalid_argument("A value is missing after " + std::string(name));
        }
        const std::string_view value = arguments[i];
        if (name == "--scene") {
            options.scene = value;
        } else if (name == "--screenshot") {
            options.screenshot = value;
        } else {
            int frames = 0;
            const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), frames);
            if (error != std::errc() || end != value.data() + value.size() || frames < 1) {
                throw std::invalid_argument("--frames needs a number from 1");
            }
            options.frames = frames;
        }
    }
    if (!options.screenshot.empty() && !options.frames) {
        options.frames = 1;
    }
    return options;
}

void PlayFrames(int frames, const std::string& screenshot) {
    Window& window = Rendering::Current()->Window();
    for (int frame = 1; frame <= frames && !Application::IsQuitting(); ++frame) {
        Application::PlayFrame(Clock::FixedDeltaTime());
        if (frame == frames && !screenshot.empty()) {
            WritePng(window.Screenshot(), screenshot);
        }
        window.Present();
    }
}

void PlayUntilQuit() {
    using Seconds = std::chrono::duration<float>;
    using Time = std::chrono::steady_clock;
    Application::UseDeviceTime();
    Rendering& rendering = *Rendering::Current();
    Time::time_point last = Time::now();
    while (!Application::IsQuitting()) {
        if (Application::IsPaused()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            rendering.ReadInput();
            last = Time::now();
            continue;
        }
        if (const int rate = Quality::TargetFrameRate(); rate > 0) {
            std::this_thread::sleep_until(last + std::chrono::duration_cast<Time::duration>(Seconds(1.0f / rate)));
        }
        const Time::time_point now = Time::now();
        Application::PlayFrame(Seconds(now - last).count());
        last = now;
        rendering.Window().Present();
    }
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const Options options = ReadOptions(count, arguments);
        RegisterRenderingContent();
        const Rendering rendering;
        SceneManager::Load(options.scene);
        if (options.frames) {
            PlayFrames(*options.frames, options.screenshot);
        } else {
            PlayUntilQuit();
        }
        Application::Reset();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
