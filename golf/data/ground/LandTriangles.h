// The land of a hole in triangles, as seen from above: fine where its areas have edges and details, coarse elsewhere.
#pragma once

#include <array>
#include <functional>
#include <unordered_map>

#include "golf/data/ground/HoleGround.h"

namespace Pendra::Puttwave {

struct LandTriangles {
    // What a triangle belongs to: one of the layout's areas by its index, or these.
    static constexpr int Rough = -1, Beyond = -2;

    struct Triangle {
        std::array<std::uint32_t, 3> corners;  // clockwise
        int area = Rough;
    };

    std::vector<float2> places;
    std::vector<Triangle> triangles;
};

// All of it rough.
LandTriangles DivideLand(const HoleGround& ground);

// Cuts areas out of the land, one after the other; a later one lies on top.
class LandCutter {
public:
    using Distances = std::function<float(float2)>;  // to the edge of an area, below zero within it

    explicit LandCutter(LandTriangles& land) : land(land) {}

    void Cut(int area, const Distances& distanceAt);

private:
    // Corners that lie near the edge, so that no slivers are left.
    void MoveCornersOntoEdge(const Distances& distanceAt);
    // For each corner whether areas meet there. An edge that a later area covers doesn't count.
    std::vector<bool> FindCornersOnEdges() const;
    void CutTriangle(std::size_t index, int area, const Distances& distanceAt);
    void Fill(const std::vector<std::uint32_t>& corners, int area, std::size_t index);

    bool IsCrossed(const LandTriangles::Triangle& triangle) const;
    bool IsCrossed(std::uint32_t from, std::uint32_t to) const { return distances[from] * distances[to] < 0; }
    float ShareToEdge(std::uint32_t from, std::uint32_t to) const;
    float2 PlaceOnEdge(std::uint32_t from, std::uint32_t to, const Distances& distanceAt) const;
    std::uint32_t CornerOnEdge(std::uint32_t from, std::uint32_t to, const Distances& distanceAt);

    LandTriangles& land;
    std::vector<float> distances;                                    // of the corners to the area that is being cut
    std::unordered_map<std::uint64_t, std::uint32_t> cornersOnEdge;  // by the side that they cut
};

}  // namespace Pendra::Puttwave
