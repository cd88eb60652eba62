// A smooth curve through a few points, for cameras to fly along.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

class CameraPath : public Component {
public:
    // In the object's own space. A looped path leads from the last back to the first.
    void SetPoints(std::vector<float3> value);
    const std::vector<float3>& Points() const { return points; }
    void SetLooped(bool value);
    bool Looped() const { return looped; }

    // In the world, in metres.
    float Length() const;
    // The point at a part of the length, from 0 to 1. Beyond, a looped path goes round again and another one ends.
    float3 PointAt(float fraction) const;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"points", &CameraPath::points}, Field{"looped", &CameraPath::looped});
    }

private:
    float3 CurvePoint(float parameter) const;  // the whole part counts the points
    void Measure() const;

    std::vector<float3> points;
    bool looped = false;

    // The length up to each of the evenly spaced parameters, for the place in which the object stood then.
    mutable std::vector<float> lengths;
    mutable std::uint32_t measuredVersion = 0;
};

}  // namespace Pendra::Engine
