/*
 * Ties graphics, masks and drop shadows to the RectTransform of their object: they enter
 * themselves there when switched on and take themselves out when switched off. A graphic also
 * takes a fresh look number when its painting may differ. A safe area instead compares the
 * screen's shares in LateUpdate and moves its anchors.
 */
#include "engine/ui/Graphic.h"

#include "engine/GameObject.h"
#include "engine/rendering/Screen.h"

namespace Pendra::Engine {
namespace {

// Counts from 1, so no look equals the 0 that a graphic is built with.
std::uint64_t NextLook() {
    static std::uint64_t last = 0;
    return ++last;
}

}  // namespace

void Graphic::OnEnable() {
    look = NextLook();
    Engine::RectTransform& own = RectTransform();
    own.graphics.push_back(this);
    own.ContentChanged();
}

void Graphic::OnDisable() {
    ++goneCount;
    if (auto* own = GetComponent<Engine::RectTransform>()) {
        std::erase(own->graphics, this);
        own->ContentChanged();
    }
}

void Graphic::SetColor(Engine::Color value) {
    color = value;
    LookChanged();
}

void Graphic::LookChanged() {
    look = NextLook();
}

void Graphic::ContentChanged() {
    LookChanged();
    if (auto* own = GetComponent<Engine::RectTransform>()) own->ContentChanged();
}

void Mask::OnEnable() {
    RectTransform::Of(GameObject()).mask = this;
}
void Mask::OnDisable() {
    if (auto* own = GetComponent<RectTransform>()) own->mask = nullptr;
}

void DropShadow::OnEnable() {
    RectTransform::Of(GameObject()).shadow = this;
}
void DropShadow::OnDisable() {
    if (auto* own = GetComponent<RectTransform>()) own->shadow = nullptr;
}
void DropShadow::SetOffset(float2 value) {
    offset = value;
}
void DropShadow::SetColor(Engine::Color value) {
    color = value;
}

void SafeArea::OnEnable() {
    // Forgets the old shares, so that LateUpdate sees a difference and sets the anchors again.
    shares = {};
    LateUpdate();
}

void SafeArea::LateUpdate() {
    const float2 screen{static_cast<float>(Screen::Size().x), static_cast<float>(Screen::Size().y)};
    const Screen::Area safe = Screen::SafeArea();
    // On a screen of 1000 by 2000 with 100 covered at each end, the anchors become (0, 0.05) and
    // (1, 0.95).
    const Rectangle now{safe.corner / screen, (safe.corner + safe.size) / screen};
    if (now != shares) {
        shares = now;
        RectTransform::Of(GameObject()).SetAnchors(now.min, now.max);
    }
}

}  // namespace Pendra::Engine
