/*
 * Cuts the shape of one area after another into the triangles of the land, given only a function
 * for the distance to its edge. Each cut measures all corners, pulls those close to the edge onto
 * it, and then splits the triangles that the edge still crosses or hands over those that lie
 * within. The distances run parallel to the land's places and must grow with them. Areas have to
 * come from the bottom up, because a later cut takes triangles from earlier ones.
 */
#include <algorithm>
#include <limits>

#include "golf/data/ground/LandTriangles.h"

namespace Pendra::Puttwave {

void LandCutter::Cut(int area, const Distances& distanceAt) {
    distances.resize(land.places.size());
    std::ranges::transform(land.places, distances.begin(), distanceAt);
    MoveCornersOntoEdge(distanceAt);
    cornersOnEdge.clear();
    // Counted before the loop, as CutTriangle appends parts. Those lie wholly on one side already
    // and need no visit.
    const std::size_t count = land.triangles.size();
    for (std::size_t i = 0; i < count; ++i) {
        CutTriangle(i, area, distanceAt);
    }
}

// Each corner of a crossed triangle looks for the shortest way along a side to the edge. With
// distances of 1 and -3 on a side of 4 metres, the way is 1 metre from the first corner and 3 from
// the second. If no side there is shorter, only the first corner moves, as 1 is below 0.3 * 4.
void LandCutter::MoveCornersOntoEdge(const Distances& distanceAt) {
    constexpr float farthestMove = 0.3f;  // of the shortest side at the corner
    constexpr float farAway = std::numeric_limits<float>::max();
    struct Move {
        float length = farAway, shortestSide = farAway;
        std::uint32_t towards = 0;
    };
    std::unordered_map<std::uint32_t, Move> moves;
    for (const LandTriangles::Triangle& triangle : land.triangles) {
        for (int i = 0; IsCrossed(triangle) && i < 3; ++i) {
            const std::uint32_t a = triangle.corners[i], b = triangle.corners[(i + 1) % 3];
            const float side = Distance(land.places[a], land.places[b]);
            for (const auto& [from, to] : {std::pair(a, b), std::pair(b, a)}) {
                Move& move = moves[from];
                move.shortestSide = std::min(move.shortestSide, side);
                if (IsCrossed(from, to) && ShareToEdge(from, to) * side < move.length) {
                    move.length = ShareToEdge(from, to) * side;
                    move.towards = to;
                }
            }
        }
    }
    std::erase_if(moves,
                  [](const auto& each) { return each.second.length >= farthestMove * each.second.shortestSide; });
    const std::vector<bool> isFixed = FindCornersOnEdges();
    // PlaceOnEdge reads the places and distances of both ends, so moving one corner early would
    // spoil its neighbours' results.
    std::unordered_map<std::uint32_t, float2> newPlaces;  // found before anything moves
    for (const auto& [corner, move] : moves) {
        // A corner where areas already meet stays, or the edge between them would get a notch. Its
        // distance still becomes 0, so the new edge runs through it.
        newPlaces[corner] = isFixed[corner] ? land.places[corner] : PlaceOnEdge(corner, move.towards, distanceAt);
    }
    for (const auto& [corner, place] : newPlaces) {
        land.places[corner] = place;
        distances[corner] = 0;
    }
}

std::vector<bool> LandCutter::FindCornersOnEdges() const {
    // Neither an index nor Rough or Beyond, which are below zero too.
    constexpr int none = std::numeric_limits<int>::min();
    std::vector<int> areas(land.places.size(), none);  // of a triangle at each corner
    std::vector<bool> isOnEdge(land.places.size());
    for (const LandTriangles::Triangle& triangle : land.triangles) {
        for (const std::uint32_t corner : triangle.corners) {
            isOnEdge[corner] = isOnEdge[corner] || (areas[corner] != none && areas[corner] != triangle.area);
            areas[corner] = triangle.area;
        }
    }
    return isOnEdge;
}

void LandCutter::CutTriangle(std::size_t index, int area, const Distances& distanceAt) {
    // A copy, since Fill overwrites this triangle and may make the vector move its elements, while
    // the outer part still needs the old area.
    const LandTriangles::Triangle triangle = land.triangles[index];
    if (!IsCrossed(triangle)) {
        const auto [a, b, c] = triangle.corners;
        const float sum = distances[a] + distances[b] + distances[c];
        const auto isMiddleInside = [&] {
            return distanceAt((land.places[a] + land.places[b] + land.places[c]) / 3) < 0;
        };
        // Uncrossed corners never have opposite signs, so a sum of 0 means that all three lie on
        // the edge. Only the middle can then tell the side.
        if (sum < 0 || (sum == 0 && isMiddleInside())) {
            land.triangles[index].area = area;
        }
        return;
    }
    // Walking around the triangle, corners join the part on their side of the edge; those on the edge join both.
    std::vector<std::uint32_t> inside, outside;
    // With distances -1, 2, 2 at a, b, c, the inside gets a and the new corners on ab and ca; the
    // outside gets the one on ab, then b, c and the one on ca. Both keep the triangle's clockwise
    // order.
    for (int i = 0; i < 3; ++i) {
        const std::uint32_t from = triangle.corners[i], to = triangle.corners[(i + 1) % 3];
        if (distances[from] <= 0) {
            inside.push_back(from);
        }
        if (distances[from] >= 0) {
            outside.push_back(from);
        }
        if (IsCrossed(from, to)) {
            const std::uint32_t corner = CornerOnEdge(from, to, distanceAt);
            inside.push_back(corner);
            outside.push_back(corner);
        }
    }
    Fill(inside, area, index);
    // The size is read after the first Fill, which may have appended a triangle of its own.
    Fill(outside, triangle.area, land.triangles.size());
}

// Three or four corners. The first triangle gets the index, which may be the next free one.
void LandCutter::Fill(const std::vector<std::uint32_t>& corners, int area, std::size_t index) {
    const auto diagonal = [&](std::size_t from) {
        return Distance(land.places[corners[from]], land.places[corners[from + 2]]);
    };
    // Four corners are split along the shorter diagonal, which gives less narrow triangles. The
    // size is tested first because diagonal(1) reads a fourth corner.
    const std::size_t first = corners.size() == 4 && diagonal(1) < diagonal(0) ? 1 : 0;
    const auto corner = [&](std::size_t i) { return corners[(first + i) % corners.size()]; };
    land.triangles.resize(std::max(land.triangles.size(), index + 1));
    land.triangles[index] = {{corner(0), corner(1), corner(2)}, area};
    if (corners.size() == 4) {
        land.triangles.push_back({{corner(0), corner(2), corner(3)}, area});
    }
}

bool LandCutter::IsCrossed(const LandTriangles::Triangle& triangle) const {
    const auto [a, b, c] = triangle.corners;
    // Corners at exactly 0 count for neither side, so a triangle that only touches the edge stays
    // whole.
    const auto [least, most] = std::minmax({distances[a], distances[b], distances[c]});
    return least < 0 && most > 0;
}

float LandCutter::ShareToEdge(std::uint32_t from, std::uint32_t to) const {
    // Distances of 1 and -3 give 1 / 4. The signs must differ, which callers check with IsCrossed;
    // equal distances would divide by zero.
    return distances[from] / (distances[from] - distances[to]);
}

// Where the side meets the edge, which need not be straight: found by taking ever shorter parts of the side.
float2 LandCutter::PlaceOnEdge(std::uint32_t from, std::uint32_t to, const Distances& distanceAt) const {
    float low = 0, high = 1, atLow = distances[from], atHigh = distances[to];
    float share = ShareToEdge(from, to);
    for (int i = 0; i < 3; ++i) {
        const float at = distanceAt(Lerp(land.places[from], land.places[to], share));
        // Replaces the end on the same side, so that the edge stays between low and high. From 1
        // and -3 the first try is 0.25; if 0.2 is measured there, the next is 0.25 + 0.75 * 0.2 /
        // 3.2, about 0.297.
        if ((at < 0) == (atLow < 0)) {
            low = share, atLow = at;
        } else {
            high = share, atHigh = at;
        }
        share = atLow == atHigh ? low : low + (high - low) * atLow / (atLow - atHigh);
    }
    return Lerp(land.places[from], land.places[to], share);
}

std::uint32_t LandCutter::CornerOnEdge(std::uint32_t from, std::uint32_t to, const Distances& distanceAt) {
    // Two triangles walk their common side in opposite directions. Sorting gives 7 to 3 and 3 to 7
    // the same key, so both share one corner and no gap opens.
    const auto [low, high] = std::minmax(from, to);
    const auto next = static_cast<std::uint32_t>(land.places.size());
    const auto [found, isNew] = cornersOnEdge.try_emplace(static_cast<std::uint64_t>(low) << 32 | high, next);
    if (isNew) {
        land.places.push_back(PlaceOnEdge(low, high, distanceAt));
        distances.push_back(0);
    }
    return found->second;
}

}  // namespace Pendra::Puttwave
