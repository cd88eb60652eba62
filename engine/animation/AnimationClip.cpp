/*
 * Turns key poses into one track for each part of a bone that is keyed, and one for each named
 * value. The keys are sorted, gathered as points by name and part, and then split into smooth
 * curves for each axis.
 */
#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <utility>

namespace Pendra::Engine {

void AnimationClip::Describe(Description given) {
    length = given.length;
    loops = given.loops;
    events = std::move(given.events);
    bones.clear();
    values.clear();
    // Stable, so that events at the same time keep their given order, and of two keys at the same
    // time the later one in the list wins.
    std::ranges::stable_sort(events, {}, &ClipEvent::time);
    std::ranges::stable_sort(given.keys, {}, &Key::time);

    using Points = std::vector<std::pair<float, float3>>;
    std::map<std::pair<std::string, Part>, Points> bonePoints;
    std::map<std::string, Points> valuePoints;
    const auto add = [this](Points& points, float time, float3 value) {
        // A second key at the same time replaces the first, and the end of a loop is its start.
        if (loops && time >= length) return;
        if (!points.empty() && points.back().first == time) points.pop_back();
        points.emplace_back(time, value);
    };
    for (const Key& key : given.keys) {
        for (const auto& [name, bone] : key.pose) {
            if (bone.position) add(bonePoints[{name, Part::Position}], key.time, *bone.position);
            if (bone.rotation) add(bonePoints[{name, Part::Rotation}], key.time, *bone.rotation);
            if (bone.scale) add(bonePoints[{name, Part::Scale}], key.time, *bone.scale);
        }
        // A plain number travels as the x of a vector, so that it can share the code for bones.
        for (const auto& [name, value] : key.values) add(valuePoints[name], key.time, {value, 0, 0});
    }

    const auto curve = [this](const Points& points, float float3::* axis) {
        std::vector<AnimationCurve::Key> keys;
        for (const auto& [time, value] : points) keys.push_back({time, value.*axis});
        return AnimationCurve::Smooth(std::move(keys), loops ? std::optional(length) : std::nullopt);
    };
    for (const auto& [place, points] : bonePoints) {
        // The map gets its entry even if add drops the point, as when a bone's only key lies at
        // the end of a loop.
        if (points.empty()) continue;
        bones.push_back({place.first,
                         place.second,
                         {curve(points, &float3::x), curve(points, &float3::y), curve(points, &float3::z)}});
    }
    for (const auto& [name, points] : valuePoints) {
        // Only one curve, so Track::At, which reads three, must not be called on a value's track.
        if (!points.empty()) values.push_back({name, Part::Position, {curve(points, &float3::x)}});
    }
}

}  // namespace Pendra::Engine
