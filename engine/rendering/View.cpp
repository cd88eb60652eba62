/*
 * Converts between the world, clip space and pixels of the target, with or without perspective,
 * and tests boxes against the visible space. A positive orthographicSize chooses the view without
 * perspective throughout.
 */
#include "engine/rendering/View.h"

#include "engine/rendering/Screen.h"

namespace Pendra::Engine {

uint2 View::TargetSize() const {
    return target ? target->Size() : Screen::Size();
}

float View::Aspect() const {
    const uint2 size = TargetSize();
    return static_cast<float>(size.x) / static_cast<float>(size.y);
}

float View::HalfHeightAt(float distance) const {
    return orthographicSize > 0 ? orthographicSize : distance * ViewSlope(fieldOfView);
}

Matrix View::WorldToClip() const {
    const Matrix projection = orthographicSize > 0
                                  ? Orthographic(orthographicSize * Aspect(), orthographicSize, near, far)
                                  : Perspective(fieldOfView, Aspect(), near, far);
    return projection * InverseOfPlacement(Placement(position, rotation));
}

float3 View::WorldToScreen(float3 point) const {
    const float4 clip = WorldToClip() * float4{point.x, point.y, point.z, 1};
    const uint2 size = TargetSize();
    // Joins the division by w with the halving that maps -1 to 1 onto a width of 1. With x 1 and w
    // 2 the point lies at 0.75, which is pixel 600 of 800. A w of 0 gives the middle.
    const float scale = clip[3] != 0 ? 0.5f / clip[3] : 0;
    return {(clip[0] * scale + 0.5f) * static_cast<float>(size.x),
            (clip[1] * scale + 0.5f) * static_cast<float>(size.y), Dot(point - position, Rotate(rotation, {0, 0, 1}))};
}

float3 View::ScreenToWorld(float3 point) const {
    const Ray ray = ScreenToRay({point.x, point.y});
    const float3 forward = Rotate(rotation, {0, 0, 1});
    // The ray starts at depth `near`, and a slanted ray must run further to gain depth: from 0.1
    // to 10 at a cosine of 0.5 takes 19.8.
    return ray.origin + ray.direction * ((point.z - near) / Dot(ray.direction, forward));
}

Ray View::ScreenToRay(float2 point) const {
    const uint2 size = TargetSize();
    const float height = static_cast<float>(size.y);
    // Both are measured in half heights: the upper right corner of 1000 by 500 pixels gives 2 and
    // 1.
    const float2 fromMiddle{(2 * point.x - static_cast<float>(size.x)) / height, 2 * point.y / height - 1};
    if (orthographicSize > 0) {
        const float3 offset{fromMiddle.x * orthographicSize, fromMiddle.y * orthographicSize, near};
        return {position + Rotate(rotation, offset), Rotate(rotation, {0, 0, 1})};
    }
    const float slope = ViewSlope(fieldOfView);
    const float3 through = Rotate(rotation, {fromMiddle.x * slope, fromMiddle.y * slope, 1});
    // `through` has depth 1 before it is normalized, so multiplying it by `near` ends exactly on
    // the near plane.
    return {position + through * near, Normalize(through)};
}

Frustum::Frustum(const Matrix& m) {
    const auto row = [&m](int i) { return float4{m.columns[0][i], m.columns[1][i], m.columns[2][i], m.columns[3][i]}; };
    const float4 w = row(3);
    // A point is inside while x, y and z lie between -w and w, so w + x and its like must not be
    // negative.
    planes = {w + row(0), w - row(0), w + row(1), w - row(1), w + row(2), w - row(2)};
}

bool Frustum::Touches(const Bounds& box) const {
    for (const float4 plane : planes) {
        // The box's corner furthest to the inner side decides. For the plane x + 5 >= 0, a center
        // at x -7 with extent 1 gives 1 - 7 + 5 = -1, so the box is outside. The sign suffices, so
        // the planes need no normalizing.
        const float4 reach = Abs(plane) * float4{box.extents.x, box.extents.y, box.extents.z, 0};
        const float4 middle = plane * float4{box.center.x, box.center.y, box.center.z, 1};
        const float4 sum = reach + middle;
        if (sum[0] + sum[1] + sum[2] + sum[3] < 0) return false;
    }
    return true;
}

}  // namespace Pendra::Engine
