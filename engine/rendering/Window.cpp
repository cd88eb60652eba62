/*
 * Opens an SDL window with an OpenGL ES context and turns SDL's events into the engine's own.
 * PumpEvents measures the window, hands each event to a reader that knows this size, feeds input
 * to the devices and returns notices to the caller. Positions leave here in pixels from the lower
 * left corner, while SDL counts from the top in points, or in fractions for fingers. The context
 * must exist before anything is drawn, and it outlasts the notice of its loss in the destructor.
 */
#include "engine/rendering/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "engine/input/Input.h"
#include "engine/rendering/GpuObject.h"

namespace Pendra::Engine {

// Defined here so that the header needs none of SDL's types.
struct Window::Handles {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
};

namespace {

// SDL keeps the message of its latest error, so call this before another SDL call can replace it.
[[noreturn]] void Fail(const char* what) {
    throw std::runtime_error(std::string(what) + ": " + SDL_GetError());
}

// SDL reads these settings while it creates the window and its context, so they must be set before
// both. They persist between attempts, so the one without multisampling has to set the zeros
// explicitly.
void AskForContext(bool multisampled) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_RED_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_GREEN_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_BLUE_SIZE, 8);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, multisampled ? 1 : 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, multisampled ? 4 : 0);
}

// Holds the window's size for one round of events. InputFrom and NoticeFrom take different event
// types, so an event yields input, a notice or nothing.
class EventReader {
public:
    EventReader(uint2 pixels, float pixelsPerPoint) : pixels(pixels), pixelsPerPoint(pixelsPerPoint) {}

    std::optional<InputEvent> InputFrom(const SDL_Event& event) const {
        using Kind = InputEvent::Kind;
        switch (event.type) {
            case SDL_KEYDOWN:
                return InputEvent{.kind = Kind::KeyPressed, .key = KeyOf(event)};
            case SDL_KEYUP:
                return InputEvent{.kind = Kind::KeyReleased, .key = KeyOf(event)};
            case SDL_TEXTINPUT:
                // These events carry finished text, which can differ from the keys pressed, as
                // with accents or an input method.
                return InputEvent{.kind = Kind::TextEntered, .text = event.text.text};
            case SDL_MOUSEMOTION:
                return InputEvent{.kind = Kind::MouseMoved, .position = PositionOf(event.motion)};
            case SDL_MOUSEBUTTONDOWN:
                return FromButton(Kind::MousePressed, event.button);
            case SDL_MOUSEBUTTONUP:
                return FromButton(Kind::MouseReleased, event.button);
            case SDL_MOUSEWHEEL:
                return InputEvent{.kind = Kind::MouseScrolled, .scroll = {event.wheel.preciseX, event.wheel.preciseY}};
            case SDL_FINGERDOWN:
                return FromFinger(Kind::TouchBegan, event.tfinger);
            case SDL_FINGERMOTION:
                return FromFinger(Kind::TouchMoved, event.tfinger);
            case SDL_FINGERUP:
                return FromFinger(Kind::TouchEnded, event.tfinger);
            default:
                return std::nullopt;
        }
    }

    static std::optional<WindowNotice> NoticeFrom(const SDL_Event& event) {
        switch (event.type) {
            case SDL_QUIT:
                return WindowNotice::Quit;
            case SDL_APP_DIDENTERBACKGROUND:
                return WindowNotice::EnteredBackground;
            case SDL_APP_DIDENTERFOREGROUND:
                return WindowNotice::EnteredForeground;
            case SDL_APP_LOWMEMORY:
                return WindowNotice::LowMemory;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) return WindowNotice::FocusGained;
                if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) return WindowNotice::FocusLost;
                return std::nullopt;
            default:
                return std::nullopt;
        }
    }

private:
    // The cast requires Key to use the same numbers as SDL's scancodes. These name places on the
    // keyboard, not the letters printed there.
    static Key KeyOf(const SDL_Event& event) { return static_cast<Key>(event.key.keysym.scancode); }

    float2 FromPoints(int x, int y) const {
        // Half a point is added to hit the middle of the point, and y is turned over. At 2 pixels
        // per point in a height of 2160, point 10, 0 becomes 21, 2159.
        return {(static_cast<float>(x) + 0.5f) * pixelsPerPoint,
                static_cast<float>(pixels.y) - (static_cast<float>(y) + 0.5f) * pixelsPerPoint};
    }

    // A locked mouse has no place; it goes on from where it was last.
    float2 PositionOf(const SDL_MouseMotionEvent& motion) const {
        if (SDL_GetRelativeMouseMode() == SDL_FALSE) return FromPoints(motion.x, motion.y);
        // SDL's y grows downwards, so its sign changes here. The result may leave the window, as
        // nothing limits it.
        const float2 moved{static_cast<float>(motion.xrel), -static_cast<float>(motion.yrel)};
        return Input::Devices().Mouse().Position + moved * pixelsPerPoint;
    }

    std::optional<InputEvent> FromButton(InputEvent::Kind kind, const SDL_MouseButtonEvent& event) const {
        InputEvent result{.kind = kind, .position = FromPoints(event.x, event.y)};
        switch (event.button) {
            case SDL_BUTTON_LEFT:
                result.button = MouseButton::Left;
                break;
            case SDL_BUTTON_RIGHT:
                result.button = MouseButton::Right;
                break;
            case SDL_BUTTON_MIDDLE:
                result.button = MouseButton::Middle;
                break;
            default:
                // Other buttons, such as those at the side of a mouse, produce no input.
                return std::nullopt;
        }
        return result;
    }

    InputEvent FromFinger(InputEvent::Kind kind, const SDL_TouchFingerEvent& event) const {
        const float2 size{static_cast<float>(pixels.x), static_cast<float>(pixels.y)};
        // SDL gives a finger's place as a fraction of the window, from the top. On 1000 by 2000
        // pixels, 0.25, 0.25 becomes 250, 1500. The finger's number tells simultaneous touches
        // apart.
        return {.kind = kind, .finger = event.fingerId, .position = float2{event.x, 1 - event.y} * size};
    }

    uint2 pixels;
    float pixelsPerPoint;
};

}  // namespace

Window::Window(const Options& options) : handles(std::make_unique<Handles>()) {
    // A finger is a finger and a mouse is a mouse: neither plays the other.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("No display");

    constexpr Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    // Tries with multisampling first, if it is wanted, and then without, as some drivers offer no
    // such context.
    for (const bool multisampled : {true, false}) {
        if (multisampled && !options.multisampled) continue;
        AskForContext(multisampled);
        handles->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                           static_cast<int>(options.size.x), static_cast<int>(options.size.y), flags);
        if (handles->window) handles->context = SDL_GL_CreateContext(handles->window);
        if (handles->context) break;
        // The window was created for the settings that failed, so the next attempt needs a new
        // one. The pointer is emptied along with it, so that no destroyed window stays behind.
        if (handles->window) SDL_DestroyWindow(std::exchange(handles->window, nullptr));
    }
    if (!handles->context) Fail("No window with OpenGL ES 3.0");
    SDL_GL_SetSwapInterval(1);  // the screen sets the pace
    // Comes after the context has been created, which also made it current on this thread.
    GpuObject::ContextCreated();
}

Window::~Window() {
    // The notice goes out while the context still exists. The rest is undone in the reverse order
    // of its creation: context, window, video.
    GpuObject::ContextLost();
    SDL_GL_DeleteContext(handles->context);
    SDL_DestroyWindow(handles->window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

uint2 Window::Size() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(handles->window, &width, &height);
    // At least 1 each way, so that an image has a pixel and a division by a side never meets 0.
    return {static_cast<std::uint32_t>(std::max(width, 1)), static_cast<std::uint32_t>(std::max(height, 1))};
}

void Window::Resize(uint2 size) {
    SDL_SetWindowSize(handles->window, static_cast<int>(size.x), static_cast<int>(size.y));
}

std::vector<WindowNotice> Window::PumpEvents(Input& devices) {
    // The width alone gives the ratio of pixels to points: 1080 pixels over 540 points make 2. It
    // is measured again at each call, as the window may have been resized or moved to another
    // screen.
    int points = 1;
    SDL_GetWindowSize(handles->window, &points, nullptr);
    const uint2 pixels = Size();
    const EventReader reader(pixels, static_cast<float>(pixels.x) / static_cast<float>(std::max(points, 1)));

    std::vector<WindowNotice> notices;
    for (SDL_Event event; SDL_PollEvent(&event) != 0;) {
        if (auto input = reader.InputFrom(event)) devices.Feed(std::move(*input));
        if (const auto notice = EventReader::NoticeFrom(event)) {
            notices.push_back(*notice);
            // Keys and buttons let go while another window has the focus may not be reported here,
            // so they would seem to be held. Input that came before the loss has already been fed.
            if (*notice == WindowNotice::FocusLost) devices.ReleaseAll();
        }
    }
    return notices;
}

void Window::Present() {
    SDL_GL_SwapWindow(handles->window);
}

void Window::ShowKeyboard(bool shown) {
    // SDL sends text events only while text input is on; key events come either way.
    shown ? SDL_StartTextInput() : SDL_StopTextInput();
}

Image Window::Screenshot() const {
    Image image(Size());
    // Framebuffer 0 is the window's own. It is bound because a camera's target may still be in
    // place, and it stays bound afterwards.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // Rows follow each other without padding, as the image stores them, with the lowest row first.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, static_cast<GLsizei>(image.size.x), static_cast<GLsizei>(image.size.y), GL_RGBA,
                 GL_UNSIGNED_BYTE, image.pixels.data());
    return image;
}

}  // namespace Pendra::Engine
