#include "engine/animation/TwoBoneLimb.h"

#include <algorithm>

namespace Pendra::Engine {

namespace {

// Turns a bone so that its end points along the direction and its bending side to the hint.
void Point(Transform& bone, float3 localEnd, float3 localBend, float3 direction, float3 hint) {
    bone.SetRotation(Normalize(LookRotation(direction, hint) * Conjugate(LookRotation(localEnd, localBend))));
}

}  // namespace

void TwoBoneLimb::Reach(float3 position, std::optional<float3> hint) const {
    const float3 start = root->Position();
    const float upper = Distance(start, middle->Position()), lower = Distance(middle->Position(), tip->Position());
    const float3 side = hint.value_or(Rotate(root->Rotation(), bend));
    const float3 way = position - start;
    if (!(upper > 0 && lower > 0 && Length(way) > 0)) return;

    // A little short of straight, where the middle joint could not tell its side.
    const float reach = std::clamp(Length(way), std::abs(upper - lower) * 1.001f, (upper + lower) * 0.9995f);
    const float3 direction = Normalize(way);
    const float3 aside = NormalizeOr(side - direction * Dot(side, direction), Rotate(root->Rotation(), bend));

    // The triangle of the two bones and the reach: the law of cosines gives the middle's place along the way.
    const float along = (upper * upper + reach * reach - lower * lower) / (2 * reach);
    const float out = std::sqrt(std::max(upper * upper - along * along, 0.0f));
    const float3 elbow = start + direction * along + aside * out;

    Point(*root, middle->LocalPosition(), bend, elbow - start, aside);
    Point(*middle, tip->LocalPosition(), bend, start + direction * reach - elbow, aside);
}

}  // namespace Pendra::Engine
