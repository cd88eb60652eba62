// Joins window, input devices and painter to the game's frames: every frame it reads the input and draws what the
// cameras of the loaded scenes see, then the user interface.
#pragma once

#include "base/Event.h"
#include "engine/rendering/Painter.h"
#include "engine/rendering/Window.h"

namespace Pendra::Engine {

class Camera;

class Rendering : public Referable {
public:
    explicit Rendering(const Engine::Window::Options& options = {});
    ~Rendering() override;

    // Null while the game has no window, as in most tests; everything but the picture works then too.
    static Rendering* Current();
    // Raised in each frame after the last camera has drawn: the place to draw the interface.
    static Event<Engine::Painter&>& DrawInterface();

    Engine::Window& Window() { return window; }
    Engine::Painter& Painter() { return painter; }

    // Every frame does it at its start; while the game is paused, and no frames are played, the program's loop does.
    void ReadInput();
    // One camera, now.
    void Draw(Camera& camera);

private:
    void DrawFrame();

    Engine::Window window;
    Engine::Painter painter;
};

}  // namespace Pendra::Engine
