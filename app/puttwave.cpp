// The game.
#include <chrono>
#include <cstdio>
#include <exception>
#include <random>
#include <stdexcept>
#include <thread>

#include "app/GameContent.h"
#include "app/Options.h"
#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Random.h"
#include "engine/SceneManager.h"
#include "engine/rendering/Image.h"
#include "engine/rendering/Quality.h"
#include "engine/rendering/Rendering.h"
#include "engine/sound/SoundDevice.h"

namespace Pendra::Puttwave {
namespace {

using Engine::Application;
using Engine::Clock;

// The same frames in every run: each lasts as long as the last, and the game begins on the same day.
void PlayFrames(const Options& options, Engine::Window& window) {
    Clock::SetNow(DateTime({.year = 2024, .month = 6, .day = 15, .hour = 12}, DateTimeKind::Utc));
    // Run comes here only if frames has a value, so it can be read without a check. Counting from
    // 1 makes the last frame the one that equals the count.
    for (int frame = 1; frame <= *options.frames && !Application::IsQuitting(); ++frame) {
        Application::PlayFrame(1.0f / 60);
        // The picture is taken after the frame is played and before it is presented. If the game
        // quits before the last frame, no file is written.
        if (frame == *options.frames && !options.screenshot.empty()) {
            Engine::WritePng(window.Screenshot(), options.screenshot);
        }
        window.Present();
    }
}

// Plays in real time until the game quits. Each frame is told how long it has been since the one
// before it began, so the speed of the game doesn't hang on the frame rate.
void Play(Engine::Window& window) {
    using Seconds = std::chrono::duration<float>;
    using Time = std::chrono::steady_clock;
    Application::UseDeviceTime();
    Engine::Random::SetSeed(std::random_device()());
    Time::time_point last = Time::now();
    while (!Application::IsQuitting()) {
        // The wait counts from the start of the last frame, so the time spent on its work is part
        // of it. At a rate of 60 the next frame is due about 16.7 ms after that start. A rate of 0
        // or less means no wait here.
        if (const int rate = Engine::Quality::TargetFrameRate(); rate > 0) {
            std::this_thread::sleep_until(last + std::chrono::duration_cast<Time::duration>(Seconds(1.0f / rate)));
        }
        // Read after the sleep, so that the wait is part of the frame's duration.
        const Time::time_point now = Time::now();
        Application::PlayFrame(Seconds(now - last).count());
        last = now;
        if (Application::IsPaused()) {
            // A paused game shows nothing new, so the loop idles at no more than about 20 rounds a
            // second.
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            last = Time::now();  // a pause is no frame
        } else {
            window.Present();
        }
    }
}

void Run(const Options& options) {
    RegisterGameContent();
    Engine::Rendering rendering({.size = options.size});
    // A run with counted frames makes no sound on the speakers.
    const Engine::SoundDevice sound(options.frames ? Engine::SoundOutput::None : Engine::SoundOutput::Speakers);
    Engine::SceneManager::Load(options.scene);
    if (options.frames) {
        PlayFrames(options, rendering.Window());
    } else {
        Play(rendering.Window());
    }
    // Both calls come before the end of the function, where the sound device and then the
    // rendering are destroyed, so the scenes are left while these still exist.
    Application::Quit();
    Application::Reset();
}

}  // namespace
}  // namespace Pendra::Puttwave

int main(int count, char** arguments) {
    using Pendra::Puttwave::Options;
    Options options;
    // Mistakes on the command line are caught apart from failures of the game: they print the
    // usage and give exit code 2 instead of 1.
    try {
        options = Options::From({arguments + 1, static_cast<std::size_t>(count - 1)});
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s\n%s\n", error.what(), Options::Usage);
        return 2;
    }
    try {
        Pendra::Puttwave::Run(options);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
