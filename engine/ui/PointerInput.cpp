/*
 * Turns the mouse and touch events of a frame into presses, taps and drags. Join hooks Update into
 * the input stage; Update hands the events to Take, which sorts them by kind into Begin, Move and
 * End. Begin records what lies under the pointer, and Move and End work from that record, so a
 * press stays with the object it began on. The presses live in one static Pointers, which
 * SetBlocked empties.
 */
#include "engine/ui/PointerInput.h"

#include <algorithm>

#include "engine/Application.h"
#include "engine/GameObject.h"
#include "engine/input/Input.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Screen.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/InputFieldWidget.h"

namespace Pendra::Engine {

struct PointerInput::Pointers {
    static constexpr int mouse = -1;

    // One finger from the moment it comes down.
    struct Press {
        int finger = 0;
        float2 start{}, last{};
        Ref<GameObject> object;  // none on the bare screen
        Ref<ButtonWidget> button;
        Ref<IPointerHandler> handler;
        Ref<IDragHandler> dragged;
        Ref<Camera> camera;
        bool isDragging = false;
    };
    std::vector<Press> presses;
    bool isBlocked = false;

    static Pointers& Current() {
        static Pointers pointers;
        return pointers;
    }

    // A component that was switched off under the finger gets no more events.
    template <class Handler>
    static bool Listens(const Ref<Handler>& handler) {
        // The handler interfaces don't derive from Component, so the cast goes across to the
        // component side of the object. A null handler gives null and doesn't listen.
        const auto* component = dynamic_cast<const Component*>(handler.Get());
        return component && component->IsActiveAndEnabled();
    }

    static PointerEvent EventOf(Press& press, float2 position) {
        // Each call moves press.last on, so an event is built once: from (100, 50) to (104, 50)
        // the first call gives a delta of (4, 0), a second one (0, 0).
        const float2 delta = position - press.last;
        press.last = position;
        return {.Finger = press.finger,
                .Position = position,
                .Delta = delta,
                .PressPosition = press.start,
                .Camera = press.camera.Get()};
    }

    void Begin(int finger, float2 position) {
        // A press of the same finger that never got its end is closed without a tap, so each
        // finger has at most one.
        End(finger, position, false);
        const std::vector<Graphic*> hit = GraphicsAt(position);
        Press press;
        press.finger = finger;
        press.start = press.last = position;
        InputFieldWidget* field = nullptr;
        if (!hit.empty()) {
            const GameObject& object = hit.front()->GameObject();
            press.object = &hit.front()->GameObject();
            press.button = object.GetComponentInParent<ButtonWidget>();
            press.handler = object.GetComponentInParent<IPointerHandler>();
            press.dragged = object.GetComponentInParent<IDragHandler>();
            if (auto* canvas = object.GetComponentInParent<Canvas>()) press.camera = canvas->DrawingCamera();
            field = object.GetComponentInParent<InputFieldWidget>();
        }
        InputFieldWidget::LeaveAllBut(field);
        if (press.button && press.button->Interactable()) press.button->SetPressed(true);
        // Stored before the handler runs, so that a handler which blocks the input finds this
        // press in the list and ends it.
        presses.push_back(press);
        if (Listens(press.handler)) {
            PointerEvent event = EventOf(press, position);
            press.handler->OnPointerDown(event);
        }
    }

    void Move(int finger, float2 position) {
        const auto found = std::ranges::find(presses, finger, &Press::finger);
        if (found == presses.end()) return;
        // On a screen 1080 pixels high the reach is 10.8 pixels: 10 still tap, 11 begin a drag if
        // somebody takes it.
        const float reach = tapReach * static_cast<float>(Screen::Size().y);
        const bool begins = !found->isDragging && Distance(position, found->start) > reach && Listens(found->dragged);
        PointerEvent event = EventOf(*found, position);
        // Copied, since a handler may end presses and so invalidate found.
        const Ref<IDragHandler> dragged = found->dragged;
        if (begins) {
            found->isDragging = true;
            if (found->button) found->button->SetPressed(false);
            found->button = nullptr;
            dragged->OnBeginDrag(event);
        } else if (found->isDragging) {
            if (Listens(dragged)) dragged->OnDrag(event);
        } else if (found->button) {
            // Without a drag the button follows the finger: it lets go when the finger slides off
            // and is pressed again when it returns.
            found->button->SetPressed(found->button->Interactable() && IsOn(*found->button, position));
        }
    }

    void End(int finger, float2 position, bool mayClick) {
        const auto found = std::ranges::find(presses, finger, &Press::finger);
        if (found == presses.end()) return;
        // Copied and taken out of the list before anybody is called, so that a handler that ends
        // presses doesn't end this one twice.
        Press press = *found;
        presses.erase(found);
        PointerEvent event = EventOf(press, position);
        if (press.button) press.button->SetPressed(false);
        if (Listens(press.handler)) press.handler->OnPointerUp(event);
        if (press.isDragging) {
            if (Listens(press.dragged)) press.dragged->OnEndDrag(event);
        } else if (mayClick && press.button && press.button->IsActiveAndEnabled() && IsOn(*press.button, position)) {
            press.button->Click();
        }
    }

    // Also a little beside it: the button may have given way under the finger.
    static bool IsOn(const ButtonWidget& button, float2 position) {
        const auto* rectangle = button.GetComponent<RectTransform>();
        const auto local = rectangle->ScreenToLocal(position);
        // The 16 are units of the button's own space, not pixels: a side from 0 to 100 reaches
        // from -16 to 116.
        const Rectangle area = Margins{-16, -16, -16, -16}.Inside(rectangle->Rect());
        if (local && area.Contains(*local)) return true;
        const std::vector<Graphic*> hit = GraphicsAt(position);  // its touch area may reach farther
        return !hit.empty() && hit.front()->GetComponentInParent<ButtonWidget>() == &button;
    }

    // The list is read anew after each End, so presses that handlers end or add meanwhile do no
    // harm to the loop.
    void EndAll() {
        while (!presses.empty()) End(presses.back().finger, presses.back().last, false);
    }

    void Take(const InputEvent& event) {
        const int finger = static_cast<int>(event.finger);
        switch (event.kind) {
            case InputEvent::Kind::MousePressed:
                if (event.button == MouseButton::Left) Begin(mouse, event.position);
                break;
            case InputEvent::Kind::MouseMoved:
                Move(mouse, event.position);
                break;
            case InputEvent::Kind::MouseReleased:
                if (event.button == MouseButton::Left) End(mouse, event.position, true);
                break;
            case InputEvent::Kind::TouchBegan:
                Begin(finger, event.position);
                break;
            case InputEvent::Kind::TouchMoved:
                Move(finger, event.position);
                break;
            case InputEvent::Kind::TouchEnded:
                // The finger may lift at a point it never moved to. Beyond the reach this begins a
                // drag first, and End then sends OnEndDrag instead of a tap.
                Move(finger, event.position);
                End(finger, event.position, true);
                break;
            case InputEvent::Kind::TouchCanceled:
                End(finger, event.position, false);
                break;
            default:
                break;
        }
    }

    void Update() {
        // A handler may feed the devices.
        const std::vector<InputEvent> events(Input::Devices().Events().begin(), Input::Devices().Events().end());
        for (const InputEvent& event : events) {
            // Asked for each event, since a handler may block the input in the middle of the list;
            // the rest is dropped, not kept.
            if (!isBlocked) Take(event);
        }
    }
};

void PointerInput::SetBlocked(bool blocked) {
    Pointers& pointers = Pointers::Current();
    // A finger that comes down while blocked leaves no press, so its moves and its release do
    // nothing after the block is lifted either.
    if (blocked) pointers.EndAll();
    pointers.isBlocked = blocked;
}
bool PointerInput::IsBlocked() {
    return Pointers::Current().isBlocked;
}

std::vector<Graphic*> PointerInput::GraphicsAt(float2 screen) {
    std::vector<Graphic*> found;
    std::vector<Canvas*> canvases = Canvas::All();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        const std::vector<Graphic*> own = (*canvas)->GraphicsAt(screen);
        found.insert(found.end(), own.begin(), own.end());
    }
    return found;
}

bool PointerInput::IsOver(float2 screen, LayerMask layers) {
    return std::ranges::any_of(GraphicsAt(screen),
                               [&](const Graphic* graphic) { return layers.Has(graphic->GameObject().Layer()); });
}

void PointerInput::Join() {
    Application::Stage(FrameStage::Input).Add([] { Pointers::Current().Update(); });
}

}  // namespace Pendra::Engine
