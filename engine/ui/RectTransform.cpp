/*
 * Works out the sizes and local positions of rectangles from their anchors, their layout group or
 * their content. Changes that need a layout put the rectangle in a queue; reading a size or
 * converting a point calls SettleAll first, which works the queue off from the top of the tree
 * down. A rectangle goes by its anchors or is placed by its parent's group, and both ways end in
 * Take, which stores the result, moves the transform and goes on to the children where needed. The
 * stored position also serves to notice that somebody moved the object directly.
 */
#include "engine/ui/RectTransform.h"

#include <cmath>

#include "engine/GameObject.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutGroup.h"

namespace Pendra::Engine {

// What changed and is not in place yet.
struct RectTransform::Queue {
    std::vector<Ref<RectTransform>> waiting;
    // Placing code may read sizes, which calls SettleAll again; this makes the inner call return
    // at once.
    bool isSettling = false;
    std::int64_t placedCount = 0;

    static Queue& Current() {
        static Queue queue;
        return queue;
    }

    static int Depth(const RectTransform& rectangle) {
        int depth = 0;
        for (const Engine::Transform* place = rectangle.Transform().Parent(); place; place = place->Parent()) ++depth;
        return depth;
    }

    // Parents first: what they do to their children needs no second visit.
    void SettleOnce() {
        std::vector<std::pair<int, Ref<RectTransform>>> sorted;
        sorted.reserve(waiting.size());
        for (const Ref<RectTransform>& rectangle : waiting) {
            // A rectangle that its parent placed in the meantime has isQueued cleared, so its
            // entry is passed over.
            if (rectangle && rectangle->isQueued) sorted.emplace_back(Depth(*rectangle), rectangle);
        }
        // Emptied before anything is placed: what changes during this round waits for the next
        // one, which SettleAll starts.
        waiting.clear();
        std::ranges::stable_sort(sorted, {}, &std::pair<int, Ref<RectTransform>>::first);
        for (const auto& [depth, rectangle] : sorted) rectangle->Settle();
    }
};

RectTransform& RectTransform::Of(Engine::GameObject& object) {
    auto* own = object.GetComponent<RectTransform>();
    return own ? *own : object.AddComponent<RectTransform>();
}

RectTransform::RectTransform() {
    ForgetMoves();
}
RectTransform::~RectTransform() = default;

// --- Changes

void RectTransform::OnEnable() {
    Transform::SetTreeListener(&TreeChanged);
    const Engine::Transform* above = Transform().Parent();
    // A plain object between this one and the canvas gets a rectangle too; else Parent() would be
    // null and the anchors would span nothing.
    if (above && !above->GetComponent<RectTransform>() && above->GetComponentInParent<Engine::Canvas>()) {
        Of(above->GameObject());
    }
    Enqueue(true);
    PlaceChanged();
}

void RectTransform::OnDisable() {
    PlaceChanged();
    // The next Take then counts as a resize and places the children again; until then Size()
    // reckons from the anchors.
    isPlaced = false;
}

void RectTransform::TreeChanged(Engine::Transform& place) {
    auto* moved = place.GetComponent<RectTransform>();
    if (moved && moved->IsActiveAndEnabled()) moved->PlaceChanged();
}

void RectTransform::Enqueue(bool withChildren) {
    childrenChanged |= withChildren;
    if (!isQueued && IsActiveAndEnabled()) {
        isQueued = true;
        Queue::Current().waiting.emplace_back(this);
    }
}

void RectTransform::PlaceChanged() {
    if (IsPlacedByGroup()) {
        RectTransform* parent = Parent();
        // In a group one child's change can shift its neighbours, so the parent places them all,
        // and ContentChanged carries the change up as far as sizes depend on it.
        parent->Enqueue(true);
        parent->ContentChanged();
    } else {
        Enqueue(false);
    }
}

void RectTransform::ContentChanged() {
    preferredWidth = preferredHeight = -1;
    // With a size of {200, 40} the wanted width and height are fixed, so the change ends here;
    // with {200, 0} a group still asks the content for the height.
    if (fit == Fit::None && size.x > 0 && size.y > 0) return;  // nobody asks the content
    if (fit != Fit::None || IsPlacedByGroup()) PlaceChanged();
}

void RectTransform::SetAnchors(float2 min, float2 max) {
    // Pins the pivot that was in force. If none was set, going from anchors 0 and 1 to 0 and 0
    // would shift it from 0.5 to 0.
    pivot = Pivot();
    anchor = {min, max};
    PlaceChanged();
}

void RectTransform::SetPivot(float2 value) {
    pivot = value;
    // The children's places count from the pivot, so they must be placed again though the size
    // stays.
    Enqueue(true);
    PlaceChanged();
}

float2 RectTransform::AnchoredPosition() const {
    SettleAll();
    if (!isPlaced) return position;
    const float3 now = Transform().LocalPosition();
    if (IsPlacedByGroup()) {
        const Rectangle outer = Parent()->Rect();
        return {now.x - outer.min.x, now.y - outer.max.y};
    }
    // Adds what the object was moved by directly: position (10, 0), placed at (50, 20) and now at
    // (55, 20), gives (15, 0).
    return position + float2{now.x, now.y} - placedPosition;
}

void RectTransform::SetAnchoredPosition(float2 value) {
    if (isPlaced && placedUnder == Parent() && !IsPlacedByGroup()) {
        // Only the place changes: no layout is needed.
        placedPosition += value - position;
        const float depth = Transform().LocalPosition().z;
        Transform().SetLocalPosition({placedPosition.x, placedPosition.y, depth});
    } else {
        // Makes the next PlaceByAnchors see no earlier move, which would change the new value.
        ForgetMoves();
    }
    position = value;
}

// From here on only what happens to the object later counts as a move of it.
void RectTransform::ForgetMoves() {
    placedPosition = {Transform().LocalPosition().x, Transform().LocalPosition().y};
    placedUnder = Parent();
}

void RectTransform::SetSizeDelta(float2 value) {
    if (value == size) return;
    size = value;
    PlaceChanged();
}

void RectTransform::SetOffsets(float2 min, float2 max) {
    ForgetMoves();
    // With the pivot in the middle, (10, 10) and (-20, -10) give a size of (-30, -20) and a
    // position of (-5, 0).
    position = min + Pivot() * (max - min);
    size = max - min;
    PlaceChanged();
}

void RectTransform::SetSize(float2 value) {
    // Anchors 300 apart with a size of -20 make 280; to get 200 the size becomes -20 + 200 - 280 =
    // -100.
    SetSizeDelta(IsPlacedByGroup() ? value : size + value - Size());
}

// --- Results

float2 RectTransform::Size() const {
    SettleAll();
    if (isPlaced) return placedSize;
    // Switched off, it is as large as its anchors say.
    const RectTransform* parent = Parent();
    const float2 outer = parent ? parent->Size() - margin.Size() : float2{};
    float2 result = outer * (anchor.max - anchor.min) + size;
    if (FitsWidth()) result.x = PreferredWidth();
    if (FitsHeight()) result.y = PreferredHeight(result.x);
    return result;
}

Rectangle RectTransform::Rect() const {
    const float2 whole = Size(), corner = -Pivot() * whole;
    return {corner, corner + whole};
}

RectTransform* RectTransform::Parent() const {
    const Engine::Transform* above = Transform().Parent();
    // The rectangle of a canvas is a root, even when its object lies under another rectangle.
    return above && !canvas ? above->GetComponent<RectTransform>() : nullptr;
}

Canvas* RectTransform::Canvas() const {
    return GetComponentInParent<Engine::Canvas>(Inactive::Include);
}

float RectTransform::PreferredWidth() const {
    if (preferredWidth < 0) {
        preferredWidth = 0;
        if (group) {
            preferredWidth = group->PreferredWidth(*this);
        } else {
            for (const Graphic* graphic : graphics) {
                preferredWidth = std::max(preferredWidth, graphic->ContentWidth());
            }
        }
    }
    return preferredWidth;
}

float RectTransform::PreferredHeight(float width) const {
    // Only the height for the latest width is kept; another width asks the content again.
    if (preferredHeight < 0 || width != preferredHeightWidth) {
        float height = 0;
        if (group) {
            height = group->PreferredHeight(*this, width);
        } else {
            for (const Graphic* graphic : graphics) height = std::max(height, graphic->ContentHeight(width));
        }
        preferredHeight = height;
        preferredHeightWidth = width;
    }
    return preferredHeight;
}

// --- Placing

bool RectTransform::IsPlacedByGroup() const {
    if (floating) return false;
    const RectTransform* parent = Parent();
    return parent && parent->group;
}

void RectTransform::SettleAll() {
    Queue& queue = Queue::Current();
    if (queue.isSettling || queue.waiting.empty()) return;
    queue.isSettling = true;
    while (!queue.waiting.empty()) queue.SettleOnce();
    queue.isSettling = false;
}

std::int64_t RectTransform::PlacedCount() {
    return Queue::Current().placedCount;
}

void RectTransform::RebuildLayout() {
    ContentChanged();
    Enqueue(true);
    SettleAll();
}

void RectTransform::Settle() {
    if (!isQueued) return;
    isQueued = false;
    if (!IsActiveAndEnabled()) return;
    if (!IsPlacedByGroup()) {
        PlaceByAnchors();
    } else if (isPlaced && childrenChanged) {
        // A group's child gets its size and place from PlaceInGroup. Here only its own children
        // are placed, and only once it has a size.
        PlaceChildren();
    }
}

void RectTransform::PlaceByAnchors() {
    const float3 now = Transform().LocalPosition();
    if (canvas) {
        Take(canvas->Size(), {now.x, now.y});
        return;
    }
    const RectTransform* parent = Parent();
    const float2 parentSize = parent ? parent->placedSize : float2{};
    const float2 corner = parent ? -parent->Pivot() * parentSize : float2{};
    const Rectangle outer = margin.Inside({corner, corner + parentSize});
    const float2 lower = outer.min + anchor.min * outer.Size(), upper = outer.min + anchor.max * outer.Size();

    // In a parent of (400, 300) with its pivot in the middle and no margin, anchors (0, 0) and (1,
    // 0.5) reach from (-200, -150) to (200, 0); an own pivot of (0.5, 0.5) puts the reference at
    // (0, -75).
    const float2 reference = lower + (upper - lower) * Pivot(), moved = float2{now.x, now.y} - placedPosition;
    if (moved != float2{}) {
        // Somebody moved the object itself, made it at that place, or put it under another parent where it was.
        position = isPlaced && parent == placedUnder ? position + moved : float2{now.x, now.y} - reference;
    }
    placedUnder = parent;

    float2 newSize = upper - lower + size;
    if (FitsWidth()) newSize.x = PreferredWidth();
    if (FitsHeight()) newSize.y = PreferredHeight(newSize.x);
    Take(newSize, reference + position);
}

void RectTransform::PlaceInGroup(float2 corner, float2 newSize) {
    const RectTransform& parent = *Parent();
    // From the parent's lower left corner to its pivot, then on to the own pivot: corner (10, 20)
    // and size (80, 60) in a parent of (400, 100), both pivots in the middle, give (-150, 0). The
    // parent must have its size by now.
    Take(newSize, corner - parent.Pivot() * parent.placedSize + Pivot() * newSize);
}

void RectTransform::Take(float2 newSize, float2 localPosition) {
    ++Queue::Current().placedCount;
    isQueued = false;
    const bool isResized = !isPlaced || newSize != placedSize;
    isPlaced = true;
    placedSize = newSize;
    placedPosition = localPosition;
    const float3 now = Transform().LocalPosition();
    if (now.x != localPosition.x || now.y != localPosition.y) {
        Transform().SetLocalPosition({localPosition.x, localPosition.y, now.z});
    }
    // A mere move stops here, since the children's places are relative to this rectangle.
    if (isResized || childrenChanged) PlaceChildren();
}

std::vector<RectTransform*> RectTransform::PlacedChildren() const {
    std::vector<RectTransform*> placed;
    const Engine::Transform& place = Transform();
    placed.reserve(static_cast<std::size_t>(place.ChildCount()));
    for (int i = 0; i < place.ChildCount(); ++i) {
        auto* child = place.Child(i).GetComponent<RectTransform>();
        if (child && !child->floating && child->IsActiveAndEnabled()) placed.push_back(child);
    }
    return placed;
}

void RectTransform::PlaceChildren() {
    // Cleared first, so that a change made while placing is noted anew.
    childrenChanged = false;
    if (group) group->Place(*this);
    const Engine::Transform& place = Transform();
    for (int i = 0; i < place.ChildCount(); ++i) {
        auto* child = place.Child(i).GetComponent<RectTransform>();
        // The group has placed the others; floating children, and all of them where there is no
        // group, go by their anchors.
        if (child && (!group || child->floating) && child->IsActiveAndEnabled()) child->PlaceByAnchors();
    }
}

// --- Points

std::optional<float2> RectTransform::ScreenToLocal(float2 screen, const Camera* camera) const {
    SettleAll();
    const Engine::Canvas* shown = Canvas();
    if (!camera && shown) camera = shown->DrawingCamera();
    if (!camera) {
        // Without a camera, world x and y are taken as screen pixels, at the object's own depth.
        const float3 local = Transform().InverseTransformPoint({screen.x, screen.y, Transform().Position().z});
        return float2{local.x, local.y};
    }
    const Ray ray = camera->ScreenPointToRay(screen);
    const float3 normal = Transform().Forward();
    const float towards = Dot(ray.direction, normal);
    // The ray runs almost along the plane, and the division below would blow up.
    if (std::abs(towards) < 1e-6f) return std::nullopt;
    const float distance = Dot(Transform().Position() - ray.origin, normal) / towards;
    if (distance < 0) return std::nullopt;
    const float3 local = Transform().InverseTransformPoint(ray.origin + ray.direction * distance);
    return float2{local.x, local.y};
}

float2 RectTransform::LocalToScreen(float2 local, const Camera* camera) const {
    SettleAll();
    const float3 world = Transform().TransformPoint({local.x, local.y, 0});
    const Engine::Canvas* shown = Canvas();
    if (!camera && shown) camera = shown->DrawingCamera();
    if (!camera) return {world.x, world.y};
    const float3 screen = camera->WorldToScreenPoint(world);
    return {screen.x, screen.y};
}

bool RectTransform::ContainsScreenPoint(float2 screen, const Camera* camera) const {
    const auto local = ScreenToLocal(screen, camera);
    return local && Rect().Contains(*local);
}

}  // namespace Pendra::Engine
