/*
 * Turns the objects below each canvas into a flat batch for the renderer. Once a frame UpdateAll
 * fits the canvases to their screens or cameras, settles the layout and has Look list the graphics
 * in drawing order; each step reads what the one before has set. Nothing is painted there: Picture
 * paints the batch on demand, when the list or the shared atlas has changed. Overlays are drawn in
 * the interface step, the others after their camera has rendered. Touches are looked up in the
 * same list, from its end.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/Application.h"
#include "engine/GameObject.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Rendering.h"
#include "engine/rendering/Screen.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/ButtonWidget.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerInput.h"

namespace Pendra::Engine {
namespace {

const Material& PlainMaterial() {
    static const Material material("Interface");
    return material;
}

float2 ScreenSize(const Camera* camera) {
    const uint2 size = camera && camera->TargetTexture ? camera->TargetTexture->Size() : Screen::Size();
    return {static_cast<float>(size.x), static_cast<float>(size.y)};
}

Placement2 PlacementOf(const Transform& place) {
    const float3 position = place.LocalPosition(), scale = place.LocalScale();
    const quaternion rotation = place.LocalRotation();
    Placement2 result{{scale.x, 0}, {0, scale.y}, {position.x, position.y}};
    // A turn out of the plane is flattened by dropping z: turned by 60 degrees about the y axis,
    // an object keeps cos 60 = 0.5 of its width.
    if (rotation.x != 0 || rotation.y != 0 || rotation.z != 0) {
        const float3 right = Rotate(rotation, {scale.x, 0, 0}), up = Rotate(rotation, {0, scale.y, 0});
        result.right = {right.x, right.y};
        result.up = {up.x, up.y};
    }
    return result;
}

}  // namespace

void Canvas::OnEnable() {
    // The static runs its initializer once, at the first canvas enabled, so the hooks serve all
    // canvases and are not added again by later ones.
    [[maybe_unused]] static const bool joined = [] {
        Application::Stage(FrameStage::Layout).Add([] { UpdateAll(); });
        Rendering::DrawInterface().Add([](Painter& painter) { DrawOverlays(painter); });
        PointerInput::Join();
        return true;
    }();
    ListedComponent::OnEnable();
    isPainted = false;
    RectTransform& own = RectTransform::Of(GameObject());
    own.canvas = this;
    own.Enqueue(true);
}

void Canvas::OnDisable() {
    ListedComponent::OnDisable();
    if (drawnBy) drawnBy->PostRender.Remove(this, &Canvas::DrawByCamera);
    drawnBy = nullptr;
    shown.clear();
    if (auto* own = GetComponent<RectTransform>()) {
        own->canvas = nullptr;
        own->Enqueue(true);
    }
}

std::vector<Canvas*> Canvas::All() {
    std::vector<Canvas*> sorted = AllEnabled();
    const auto isBelow = [](const Canvas* a, const Canvas* b) {
        const bool aIsOverlay = a->mode == CanvasMode::Overlay, bIsOverlay = b->mode == CanvasMode::Overlay;
        // Overlays sort above all other canvases whatever their order; the order decides only
        // within each of the two groups, and the stable sort leaves equal ones as they were
        // listed.
        return aIsOverlay != bIsOverlay ? bIsOverlay : a->order < b->order;
    };
    std::ranges::stable_sort(sorted, isBelow);
    return sorted;
}

Camera* Canvas::DrawingCamera() const {
    if (mode == CanvasMode::Overlay) return nullptr;
    return camera ? camera.Get() : Camera::Main();
}

float Canvas::ScaleFactor() const {
    if (mode == CanvasMode::World) return 1;
    const float2 screen = ScreenSize(DrawingCamera());
    // The smaller ratio wins, so neither side falls short of the reference. With the reference
    // 1080 by 1920, a screen of 540 by 1200 gives min(0.5, 0.625) = 0.5, and Size becomes 1080 by
    // 2400 units.
    return std::min(screen.x / referenceSize.x, screen.y / referenceSize.y);
}

float2 Canvas::Size() const {
    if (mode == CanvasMode::World) return GetComponent<RectTransform>()->SizeDelta();
    return ScreenSize(DrawingCamera()) / ScaleFactor();
}

// --- Each frame

void Canvas::UpdateAll() {
    for (Canvas* canvas : AllEnabled()) canvas->PlaceInWorld();
    RectTransform::SettleAll();
    for (Canvas* canvas : AllEnabled()) canvas->Look();
}

void Canvas::PlaceInWorld() {
    if (Size() != lastSize) {
        lastSize = Size();
        RectTransform::Of(GameObject()).Enqueue(true);
    }
    const float factor = ScaleFactor();
    if (mode == CanvasMode::Overlay) {
        const float2 middle = ScreenSize(nullptr) / 2;
        // Written only on a difference, so an overlay on an unchanged screen leaves its transform
        // untouched.
        if (Transform().Position() != float3{middle.x, middle.y, 0} || Transform().LocalScale().x != factor) {
            Transform().SetLocalScale({factor, factor, factor});
            Transform().SetPosition({middle.x, middle.y, 0});
        }
    } else {
        FollowCamera();
    }
}

void Canvas::FollowCamera() {
    Engine::Camera* now = DrawingCamera();
    // The main camera can change between frames, so the subscription moves along with it. It must
    // leave the old camera first, or both would draw the canvas.
    if (drawnBy != now) {
        if (drawnBy) drawnBy->PostRender.Remove(this, &Canvas::DrawByCamera);
        drawnBy = now;
        if (now) now->PostRender.Add(this, &Canvas::DrawByCamera);
    }
    if (mode != CanvasMode::Camera || !now) return;
    const Engine::Transform& viewer = now->Transform();
    // Height of the view at that distance, shared among the canvas's units: a half height of 0.5
    // and 2000 units give 2 * 0.5 / 2000 = 0.0005 per unit.
    const float unit = 2 * now->View().HalfHeightAt(planeDistance) / Size().y;
    Transform().SetLocalScale({unit, unit, unit});
    Transform().SetPositionAndRotation(viewer.Position() + viewer.Forward() * planeDistance, viewer.Rotation());
}

// Notes what is to be seen, in the order in which it is drawn, and whether that differs from the last time.
void Canvas::Look() {
    goneCount = Graphic::GoneCount();
    // The last list is kept for the comparison at the end of this method, and its storage is used
    // again in turn.
    std::swap(shown, before);
    shown.clear();
    raised.clear();
    RectTransform& own = RectTransform::Of(GameObject());
    Brush::Surroundings surroundings;
    surroundings.clip = mode == CanvasMode::World ? Rectangle{{-1e9f, -1e9f}, {1e9f, 1e9f}} : own.Rect();
    surroundings.pixelsPerUnit = mode == CanvasMode::World ? 2 : ScaleFactor();
    surroundings.material = &PlainMaterial();
    const Rectangle whole = surroundings.clip;
    // The canvas's own transform is left out here, so every placement is in canvas units; DrawWith
    // and DrawByCamera apply that transform later. A mask on the canvas itself narrows the clip
    // for the children below.
    LookAt(own, surroundings);
    for (int i = 0; i < Transform().ChildCount(); ++i) LookAt(Transform().Child(i), surroundings);
    // Counted by index and copied out, because LookAt can append further raised rectangles to this
    // vector while it runs.
    for (std::size_t i = 0; i < raised.size(); ++i) {
        Raised next = raised[i];
        next.surroundings.clip = whole;
        LookAt(next.rectangle->Transform(), next.surroundings, true);
    }
    isPainted = isPainted && shown == before;
}

void Canvas::LookAt(Engine::Transform& place, const Brush::Surroundings& parent, bool isRaised) {
    if (!place.GameObject().ActiveInHierarchy()) return;
    auto* rectangle = place.GetComponent<RectTransform>();
    if (rectangle && rectangle->raised && !isRaised) {
        raised.push_back({rectangle, parent});
        return;
    }
    // A copy, so that what a button or mask changes reaches the descendants but not the siblings.
    Brush::Surroundings own = parent;
    own.placement = parent.placement * PlacementOf(place);
    if (rectangle) {
        // What lies outside by more than its own size is passed over with everything in it.
        const Rectangle area = own.placement.Around(rectangle->Rect());
        const float2 size = area.Size();
        // An area from 100 to 200 is widened to 0 to 300, so a clip starting at 350 skips it. The
        // margin leaves room for children that stick out. Areas without size are not skipped, as
        // their children may still be visible.
        if (size.x > 0 && size.y > 0 && !Rectangle{area.min - size, area.max + size}.Overlaps(parent.clip)) return;
        LookAt(*rectangle, own);
        if (own.clip.min.x >= own.clip.max.x || own.clip.min.y >= own.clip.max.y) return;
    }
    for (int i = 0; i < place.ChildCount(); ++i) LookAt(place.Child(i), own);
}

void Canvas::LookAt(RectTransform& rectangle, Brush::Surroundings& surroundings) {
    const Rectangle area = rectangle.Rect();
    // Comes before the graphics are recorded, since it changes the surroundings that they and all
    // children take over.
    if (rectangle.button) rectangle.button->ChangeLook(surroundings, area.Center());
    for (Graphic* graphic : rectangle.graphics) {
        Shown& next =
            shown.emplace_back(Shown{graphic, graphic->Look(), area.Size(), surroundings, {}, Color{0, 0, 0, 0}});
        // Graphics draw from their own lower left corner, so the origin moves there; GraphicsAt
        // relies on this when it tests against a rectangle starting at zero.
        next.surroundings.placement.origin = surroundings.placement.Point(area.min);
        graphic->ChangeSurroundings(next.surroundings);
        if (rectangle.shadow) {
            next.shadowOffset = rectangle.shadow->Offset();
            next.shadowColor = rectangle.shadow->Color();
        }
    }
    // Narrowed only after the rectangle's own graphics are listed: the mask cuts the children, not
    // the graphics beside it.
    if (rectangle.mask) {
        surroundings.clip =
            surroundings.clip.Intersection(surroundings.placement.Around(rectangle.mask->Margin().Inside(area)));
    }
}

void Canvas::LookIfAnyIsGone() {
    // The list holds plain pointers to graphics, so once the count has moved it is built anew
    // before anyone follows them.
    if (goneCount == Graphic::GoneCount()) return;
    RectTransform::SettleAll();
    Look();
}

const FlatBatch& Canvas::Picture() {
    LookIfAnyIsGone();
    if (!isPainted || atlasGeneration != Atlas::Shared().Generation()) {
        // The shared texture may fill up on the way and start anew, which needs a second run.
        for (int run = 0; run < 3; ++run) {
            // Read before painting and compared afterwards: a generation that moved during Paint
            // means that regions fetched earlier in the run no longer hold.
            atlasGeneration = Atlas::Shared().Generation();
            Paint();
            if (atlasGeneration == Atlas::Shared().Generation()) break;
        }
        isPainted = true;
        ++paintedCount;
    }
    return batch;
}

void Canvas::Paint() {
    batch.Clear();
    for (const Shown& next : shown) {
        Brush brush(batch);
        if (next.shadowColor.a > 0) {
            Brush::Surroundings shadow = next.surroundings;
            shadow.placement.origin += next.shadowOffset;
            // The shadow fades with its graphic: alpha 0.5 under a tint of alpha 0.5 gives 0.25.
            shadow.tint = {next.shadowColor.r, next.shadowColor.g, next.shadowColor.b,
                           next.shadowColor.a * next.surroundings.tint.a};
            shadow.isSilhouette = true;
            brush.SetSurroundings(shadow);
            next.graphic->Draw(brush, next.size);
            brush.SetRegions({});
        }
        brush.SetSurroundings(next.surroundings);
        next.graphic->Draw(brush, next.size);
    }
}

void Canvas::DrawOverlays(Painter& painter) {
    for (Canvas* canvas : All()) {
        if (canvas->mode == CanvasMode::Overlay) canvas->DrawWith(painter);
    }
}

void Canvas::DrawWith(Painter& painter) {
    const float2 screen = ScreenSize(nullptr);
    // Maps pixels to clip space: on a width of 1080, x = 0 goes to -1, 540 to 0 and 1080 to 1.
    // Depth is flattened to 0.
    const Matrix toClip{{{2 / screen.x, 0, 0, 0}, {0, 2 / screen.y, 0, 0}, {0, 0, 0, 0}, {-1, -1, 0, 1}}};
    painter.DrawFlat(Picture(), {}, toClip * Transform().LocalToWorld());
}

void Canvas::DrawByCamera(Engine::Camera& drawing) {
    if (Rendering* rendering = Rendering::Current()) {
        const Matrix toClip = drawing.View().WorldToClip() * Transform().LocalToWorld();
        rendering->Painter().DrawFlat(Picture(), drawing.TargetTexture, toClip);
    }
}

// --- Touches

std::vector<Graphic*> Canvas::GraphicsAt(float2 screen) {
    std::vector<Graphic*> found;
    const auto point = RectTransform::Of(GameObject()).ScreenToLocal(screen);
    if (!point) return found;
    LookIfAnyIsGone();
    for (auto next = shown.rbegin(); next != shown.rend(); ++next) {
        if (!next->graphic->CatchesTouches() || !next->surroundings.clip.Contains(*point)) continue;
        // The point is taken back through the placement, so turned and scaled graphics are tested
        // by their real shape and not by a box around them.
        if (Rectangle{{}, next->size}.Contains(next->surroundings.placement.Inverse(*point))) {
            found.push_back(next->graphic);
        }
    }
    return found;
}

}  // namespace Pendra::Engine
