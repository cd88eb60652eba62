#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <utility>

#include "engine/Easing.h"

namespace Pendra::Engine {

namespace {

// Flat where the curve turns round; elsewhere between the slopes on both sides, nearer to the gentler one.
float SlopeThrough(const ClipCurve::Key& before, const ClipCurve::Key& key, const ClipCurve::Key& after) {
    const float stepBefore = key.time - before.time, stepAfter = after.time - key.time;
    const float slopeBefore = (key.value - before.value) / stepBefore;
    const float slopeAfter = (after.value - key.value) / stepAfter;
    if (!(slopeBefore * slopeAfter > 0)) return 0;
    const float weightBefore = 2 * stepAfter + stepBefore, weightAfter = stepAfter + 2 * stepBefore;
    return (weightBefore + weightAfter) / (weightBefore / slopeBefore + weightAfter / slopeAfter);
}

}  // namespace

ClipCurve::ClipCurve(std::vector<Key> given, std::optional<float> period) : keys(std::move(given)) {
    if (period) {
        // Two keys of the neighbouring rounds on each side give the outermost ones their slopes.
        const std::vector<Key> round = keys;
        const auto shifted = [&](std::ptrdiff_t index) {
            const auto count = static_cast<std::ptrdiff_t>(round.size());
            const std::ptrdiff_t rounds = (index + 2 * count) / count - 2;
            Key key = round[static_cast<std::size_t>(index - rounds * count)];
            key.time += static_cast<float>(rounds) * *period;
            return key;
        };
        const auto count = static_cast<std::ptrdiff_t>(round.size());
        keys.clear();
        for (std::ptrdiff_t i = -2; i < count + 2; ++i) keys.push_back(shifted(i));
    }
    for (std::size_t i = 1; i + 1 < keys.size(); ++i) keys[i].slope = SlopeThrough(keys[i - 1], keys[i], keys[i + 1]);
}

float ClipCurve::At(float time) const {
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &a = *(next - 1), &b = *next;
    const float step = b.time - a.time;
    return Hermite(a.value, a.slope * step, b.value, b.slope * step, (time - a.time) / step);
}

void AnimationClip::Describe(Description given) {
    length = given.length;
    loops = given.loops;
    events = std::move(given.events);
    bones.clear();
    values.clear();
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
        for (const auto& [name, value] : key.values) add(valuePoints[name], key.time, {value, 0, 0});
    }

    const auto curve = [this](const Points& points, float float3::* axis) {
        std::vector<ClipCurve::Key> keys;
        for (const auto& [time, value] : points) keys.push_back({time, value.*axis});
        return ClipCurve(std::move(keys), loops ? std::optional(length) : std::nullopt);
    };
    for (const auto& [place, points] : bonePoints) {
        if (points.empty()) continue;
        bones.push_back({place.first,
                         place.second,
                         {curve(points, &float3::x), curve(points, &float3::y), curve(points, &float3::z)}});
    }
    for (const auto& [name, points] : valuePoints) {
        if (!points.empty()) values.push_back({name, Part::Position, {curve(points, &float3::x)}});
    }
}

}  // namespace Pendra::Engine
