// The place of a widget: a rectangle that holds on to its parent's, or that a row, column or grid places.
#pragma once

#include <optional>
#include <vector>

#include "engine/Component.h"
#include "engine/ui/Rectangle.h"

namespace Pendra::Engine {

class ButtonWidget;
class Camera;
class Canvas;
class DropShadow;
class Graphic;
class LayoutGroup;
class Mask;

// Sides of a rectangle that take the length which its content asks for.
enum class Fit : std::uint8_t { None, Width, Height, Both };
constexpr auto NamesOf(Fit) {
    return EnumNames(Fit::None, "None", "Width", "Height", "Both");
}

// Every widget has one; files need to name it only for a widget that does not fill its parent. Sizes that are read are
// always those of the latest changes. Objects move to their new places at once when somebody reads or rebuilds, else
// before the frame is drawn.
//
// Anchors and offsets count in the parent's rectangle without the margin. In a row, column or grid the size is the
// wanted one, and 0 means what the content asks for.
class RectTransform final : public Component {
public:
    // That of an object under a canvas; an object without one gets one that fills its parent.
    static RectTransform& Of(Engine::GameObject& object);

    RectTransform();
    ~RectTransform() override;

    float2 AnchorMin() const { return anchor.min; }
    float2 AnchorMax() const { return anchor.max; }
    void SetAnchorMin(float2 value) { SetAnchors(value, anchor.max); }
    void SetAnchorMax(float2 value) { SetAnchors(anchor.min, value); }
    void SetAnchors(float2 min, float2 max);
    // The point of the rectangle, as shares of its size, that it turns and grows about.
    float2 Pivot() const { return pivot.value_or((anchor.min + anchor.max) / 2); }
    void SetPivot(float2 value);

    // From the anchors to the pivot; of a rectangle that a layout group places, from the parent's upper left corner.
    float2 AnchoredPosition() const;
    void SetAnchoredPosition(float2 value);
    // How much larger than the space between its anchors.
    float2 SizeDelta() const { return size; }
    void SetSizeDelta(float2 value);
    // From the lower anchor to the lower left corner, and from the upper anchor to the upper right corner.
    float2 OffsetMin() const { return position - Pivot() * size; }
    float2 OffsetMax() const { return position + (float2{1, 1} - Pivot()) * size; }
    void SetOffsets(float2 min, float2 max);
    void SetOffsetMin(float2 value) { SetOffsets(value, OffsetMax()); }
    void SetOffsetMax(float2 value) { SetOffsets(OffsetMin(), value); }

    float2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    // Whatever the anchors are.
    void SetSize(float2 value);
    // In the object's own space, whose origin is the pivot.
    Rectangle Rect() const;

    // Brings all sizes and places up to date now, however deep they depend on one another.
    void RebuildLayout();

    // Nearest first; null where there is none.
    RectTransform* Parent() const;
    Engine::Canvas* Canvas() const;

    // Points on the screen are in pixels from its lower left corner. The camera is the canvas's own unless given; there
    // is no local point when the line of sight misses the plane.
    std::optional<float2> ScreenToLocal(float2 screen, const Camera* camera = nullptr) const;
    float2 LocalToScreen(float2 local, const Camera* camera = nullptr) const;
    bool ContainsScreenPoint(float2 screen, const Camera* camera = nullptr) const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"anchor", &RectTransform::anchor}, Field{"pivot", &RectTransform::pivot},
                                   Field{"position", &RectTransform::position}, Field{"size", &RectTransform::size},
                                   Field{"margin", &RectTransform::margin}, Field{"fit", &RectTransform::fit},
                                   Field{"grow", &RectTransform::grow}.Between(0, 1000),
                                   Field{"floating", &RectTransform::floating},
                                   Field{"raised", &RectTransform::raised});
    }

    // --- For layout groups

    // What the content asks for; a height depends on the width that there is.
    float PreferredWidth() const;
    float PreferredHeight(float width) const;
    // What a layout group gives if it can.
    float WantedWidth() const { return size.x > 0 ? size.x : PreferredWidth(); }
    float WantedHeight(float width) const { return size.y > 0 ? size.y : PreferredHeight(width); }
    bool FitsWidth() const { return fit == Fit::Width || fit == Fit::Both; }
    bool FitsHeight() const { return fit == Fit::Height || fit == Fit::Both; }
    // The share of free space, beside those of the neighbours.
    float Grow() const { return grow; }
    // The corner counts from the parent's lower left one.
    void PlaceInGroup(float2 corner, float2 newSize);
    // The children that a layout group places.
    std::vector<RectTransform*> PlacedChildren() const;

    // --- For the parts of the toolkit

    // The content has another size.
    void ContentChanged();
    // Brings everything that changed into place; does nothing when nothing changed.
    static void SettleAll();
    // How many rectangles were placed so far.
    static std::int64_t PlacedCount();

private:
    friend class ButtonWidget;
    friend class Canvas;
    friend class DropShadow;
    friend class Graphic;
    friend class LayoutGroup;
    friend class Mask;
    struct Queue;

    void OnEnable() override;
    void OnDisable() override;

    static void TreeChanged(Engine::Transform& place);
    void PlaceChanged();
    void Enqueue(bool withChildren);
    void Settle();
    bool IsPlacedByGroup() const;
    void PlaceByAnchors();
    void ForgetMoves();
    void Take(float2 newSize, float2 localPosition);
    void PlaceChildren();

    Anchors anchor;
    std::optional<float2> pivot;  // none: in the middle between the anchors
    float2 position{}, size{};
    Margins margin;
    Fit fit = Fit::None;
    float grow = 0;
    bool floating = false;  // a layout group leaves it where its anchors are
    bool raised = false;    // drawn above the rest of its canvas and out of all masks, as lists that open are

    // The latest result.
    float2 placedSize{}, placedPosition{};
    const RectTransform* placedUnder = nullptr;  // only compared
    bool isPlaced = false, isQueued = false, childrenChanged = false;
    mutable float preferredWidth = -1, preferredHeight = -1, preferredHeightWidth = -1;  // below 0: not known

    // Enabled parts on the same object, which enter themselves here.
    std::vector<Graphic*> graphics;
    LayoutGroup* group = nullptr;
    Mask* mask = nullptr;
    DropShadow* shadow = nullptr;
    ButtonWidget* button = nullptr;
    Engine::Canvas* canvas = nullptr;
};

}  // namespace Pendra::Engine
