/*
 * Ties the window, the input devices and the painter to the stages of a frame. The Input stage
 * passes the window's size and events on to Screen, Input and Application; the Draw stage goes
 * through the cameras in drawing order and then raises the interface event. For each camera,
 * renderers and projectors fill lists that live just for that one drawing.
 */
#include "engine/rendering/Rendering.h"

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/input/Input.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/Light.h"
#include "engine/rendering/Projector.h"
#include "engine/rendering/Renderer.h"
#include "engine/rendering/Screen.h"

namespace Pendra::Engine {

namespace {

Rendering* current = nullptr;

}  // namespace

Rendering::Rendering(const Engine::Window::Options& options) : window(options) {
    current = this;
    Screen::SetSize(window.Size());
    Application::Stage(FrameStage::Input).Add(this, &Rendering::ReadInput);
    Application::Stage(FrameStage::Draw).Add(this, &Rendering::DrawFrame);
}

Rendering::~Rendering() {
    current = nullptr;
}

Rendering* Rendering::Current() {
    return current;
}

Event<Engine::Painter&>& Rendering::DrawInterface() {
    // Belongs to no Rendering, so handlers can be added before one exists.
    static Event<Engine::Painter&> event;
    return event;
}

void Rendering::ReadInput() {
    // Comes first, since BeginFrame is handed the size that Screen holds.
    Screen::SetSize(window.Size());
    Input::Devices().BeginFrame(Clock::RealtimeSinceStartup(), Screen::Size());
    for (const WindowNotice notice : window.PumpEvents(Input::Devices())) {
        switch (notice) {
            case WindowNotice::Quit:
                Application::Quit();
                break;
            case WindowNotice::FocusGained:
                Application::SetFocus(true);
                break;
            case WindowNotice::FocusLost:
                Application::SetFocus(false);
                break;
            case WindowNotice::EnteredBackground:
                Application::SetPaused(true);
                break;
            case WindowNotice::EnteredForeground:
                Application::SetPaused(false);
                break;
            case WindowNotice::LowMemory:
                Application::ReportLowMemory();
                break;
        }
    }
}

void Rendering::DrawFrame() {
    for (const Ref<Camera> camera : Camera::InDrawingOrder()) {
        // Handlers of earlier cameras have run by now, so the reference is tested only when its
        // turn comes.
        if (camera) Draw(*camera);
    }
    DrawInterface().Raise(painter);
}

void Rendering::Draw(Camera& camera) {
    camera.PreRender.Raise(camera);
    const View view = camera.View();
    // The hidden flag lies in the renderer and not in the view, so it is chosen anew for each
    // camera before the loop below reads it.
    DetailGroup::ChooseAll(view);
    std::vector<DrawItem> items;
    for (Renderer* renderer : Renderer::AllEnabled()) {
        if (!renderer->IsHiddenByDetail()) renderer->Collect(view, items);
    }
    std::vector<ProjectedMark> marks;
    Projector::CollectAll(view, marks);
    painter.Draw(view, {.environment = CurrentEnvironment(),
                        .time = static_cast<float>(Clock::Time()),
                        .items = items,
                        .marks = marks});
    camera.PostRender.Raise(camera);
}

}  // namespace Pendra::Engine
