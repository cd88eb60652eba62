/*
 * Joins the points with Hermite pieces and measures them into a table of running lengths, 16
 * samples to a piece. PointAt looks up a length there to find the curve's parameter, so that equal
 * fractions cover nearly equal distances. The const methods fill the table when it is needed; the
 * setters empty it, and a changed transform version makes it stale.
 */
#include "engine/cameras/CameraPath.h"

#include <algorithm>
#include <cmath>

#include "engine/Easing.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

namespace {
constexpr int samplesPerPoint = 16;
}

void CameraPath::SetPoints(std::vector<float3> value) {
    points = std::move(value);
    lengths.clear();
}

void CameraPath::SetLooped(bool value) {
    looped = value;
    lengths.clear();
}

float3 CameraPath::CurvePoint(float parameter) const {
    const int count = static_cast<int>(points.size());
    const int start = static_cast<int>(std::floor(parameter));
    const float t = parameter - static_cast<float>(start);
    const auto point = [&](int index) {
        // Neighbours beyond the ends wrap round or repeat the end point: of four points, index -1
        // is 3 when looped, else 0.
        return points[static_cast<std::size_t>(looped ? (index + count) % count : std::clamp(index, 0, count - 1))];
    };
    // Passes each point in the direction from the one before it to the one after it.
    const float3 a = point(start - 1), b = point(start), c = point(start + 1), d = point(start + 2);
    // Slower where the next point is near, or else the curve would swing back and forth there.
    const float ab = Distance(a, b), bc = Distance(b, c), cd = Distance(c, d);
    // Points that coincide would divide 0 by 0, so they get no tangent.
    const float3 fromB = ab + bc > 0 ? (c - a) * (bc / (ab + bc)) : float3{};
    const float3 toC = bc + cd > 0 ? (d - b) * (bc / (bc + cd)) : float3{};
    return Transform().TransformPoint(Hermite(b, fromB, c, toC, t));
}

void CameraPath::Measure() const {
    const std::uint32_t version = Transform().Version();
    if (!lengths.empty() && measuredVersion == version) return;
    measuredVersion = version;
    // The leading 0 keeps the table from being empty, even without points, so Length can always
    // read its last entry.
    lengths.assign(1, 0);
    // Three points make two pieces, or three when looped.
    const std::size_t pieces = points.empty() ? 0 : looped ? points.size() : points.size() - 1;
    for (std::size_t i = 1; i <= pieces * samplesPerPoint; ++i) {
        const auto parameter = [](std::size_t sample) { return static_cast<float>(sample) / samplesPerPoint; };
        lengths.push_back(lengths.back() + Distance(CurvePoint(parameter(i - 1)), CurvePoint(parameter(i))));
    }
}

float CameraPath::Length() const {
    Measure();
    return lengths.back();
}

float3 CameraPath::PointAt(float fraction) const {
    if (points.empty()) return Transform().Position();
    const float part = looped ? fraction - std::floor(fraction) : std::clamp(fraction, 0.0f, 1.0f);
    // Length also brings the table up to date, so it has to come before the search.
    const float length = part * Length();
    // The first entry beyond the length, so the one before it is smaller and the division below is
    // never by 0. With 0, 2, 5 and a length of 3 the sample is 1 + 1/3.
    const auto next = std::ranges::upper_bound(lengths, length);
    if (next == lengths.end()) return CurvePoint(static_cast<float>(lengths.size() - 1) / samplesPerPoint);
    const float before = *(next - 1);
    const float sample = static_cast<float>(next - 1 - lengths.begin()) + (length - before) / (*next - before);
    return CurvePoint(sample / samplesPerPoint);
}

}  // namespace Pendra::Engine
