// Where a predicted ball goes, step by step.
#pragma once

#include <vector>

#include "math/Vectors.h"

namespace Pendra::Physics {

class GolfBallPath {
public:
    // Throw std::out_of_range outside the path.
    float3& operator[](int index) { return path.at(static_cast<std::size_t>(index)); }
    const float3& operator[](int index) const { return path.at(static_cast<std::size_t>(index)); }
    int Count() const { return static_cast<int>(path.size()); }
    const std::vector<float3>& Points() const { return path; }

    // As it was when it was last calculated: adding and changing points leaves it.
    float PathLength() const { return pathLength; }
    void RecalculatePathLength();

    void AddPoint(float3 pointToAdd) { path.push_back(pointToAdd); }
    void Clear();
    // Points before the index stay. Throws std::out_of_range beyond the path's end.
    void ClearAfter(int index);

private:
    std::vector<float3> path;
    float pathLength = 0;
};

}  // namespace Pendra::Physics
