// The window with its graphics context. SDL_VIDEODRIVER=offscreen gives one that needs no screen.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/rendering/Image.h"

namespace Pendra::Engine {

class Input;

// What the system tells the game about its window, apart from input.
enum class WindowNotice { Quit, FocusGained, FocusLost, EnteredBackground, EnteredForeground, LowMemory };

class Window {
public:
    struct Options {
        std::string title = "Puttwave";
        uint2 size{540, 1080};
        bool multisampled = true;
    };

    explicit Window(const Options& options);
    Window() : Window(Options{}) {}
    ~Window();

    // In pixels, which a dense screen has more of than the window has points.
    uint2 Size() const;
    void Resize(uint2 size);

    // Feeds what came in since the last call to the devices (after their BeginFrame) and returns the rest.
    std::vector<WindowNotice> PumpEvents(Input& devices);

    // Begins or ends the typing of text; a phone shows its keyboard meanwhile.
    void ShowKeyboard(bool shown);

    // Shows the finished frame.
    void Present();
    // The frame drawn so far; call it before Present.
    Image Screenshot() const;

private:
    struct Handles;
    std::unique_ptr<Handles> handles;
};

}  // namespace Pendra::Engine
