/*
 * Builds the ground of a hole as one surface for each kind of ground, in three passes over a
 * shared list of places and a list of triangles. The land is first laid out flat as a grid of
 * varying fineness, then cut where a signed distance is zero, and last lifted, painted and sorted.
 * Distances are negative inside an area. Triangles name their corners by index, so places may be
 * moved or appended but not reordered. The turning direction of triangles is kept throughout,
 * because normals and walls are derived from it.
 */
#include "golf/data/GroundMesh.h"

#include <algorithm>
#include <array>
#include <map>
#include <unordered_map>
#include <unordered_set>

namespace Pendra::Puttwave {

namespace {

using Engine::Color;

// What a triangle belongs to: one of the layout's areas, or these.
constexpr int Rough = -1, Beyond = -2;

// Corners are indices into the list of places, in the turning direction that makes the normal
// point up.
struct Triangle {
    std::array<std::uint32_t, 3> corners;
    int area = Rough;
};

// The land in right-angled triangles, finer where more is to be seen. A square is cut from its middle, whose corners
// must be cut from too, and so on outwards: thus no triangle ends in the middle of another's side.
class LandSquares {
public:
    explicit LandSquares(const HoleGround& ground) : ground(ground) {
        const float size = ground.Layout().size;
        step = size / cellCount;
        corner = ground.Layout().middle - float2{size, size} / 2;
        Refine(cellCount / 2, cellCount / 2, cellCount / 2);
    }

    // The land starts as two triangles on either side of one diagonal. The longest side is given
    // first and the right-angled corner last, as Emit expects, and swapping low and high gives
    // both the same turning direction.
    void BuildInto(std::vector<float2>& places, std::vector<Triangle>& triangles) {
        this->places = &places;
        this->triangles = &triangles;
        const Point low{0, 0}, high{cellCount, cellCount};
        Emit(low, high, {cellCount, 0});
        Emit(high, low, {0, cellCount});
    }

private:
    // A power of two, so that halving gives whole numbers down to 1. The largest key, 16384 *
    // 16385 + 16384, still fits an int.
    static constexpr int cellCount = 16384;
    static constexpr float coarsest = 14;  // metres, for the hills around

    struct Point {
        int x, z;
    };
    static std::uint32_t KeyOf(Point point) { return static_cast<std::uint32_t>(point.x * (cellCount + 1) + point.z); }
    float2 PlaceOf(Point point) const {
        return corner + float2{static_cast<float>(point.x), static_cast<float>(point.z)} * step;
    }

    // Handles the square that reaches half cells each way from x, z. Its corners are about 1.41
    // halves away, so a reach of 1.5 covers them. At a half of 1 it stops, as a quarter would be
    // 0.
    void Refine(int x, int z, int half) {
        if (2 * half * step <= WantedSize(PlaceOf({x, z}), half * step * 1.5f)) {
            return;
        }
        CutFrom({x, z});
        if (half > 1) {
            const int quarter = half / 2;
            for (const int toX : {-quarter, quarter}) {
                for (const int toZ : {-quarter, quarter}) {
                    Refine(x + toX, z + toZ, quarter);
                }
            }
        }
    }

    // The finest triangles that anything within reach of the place asks for.
    float WantedSize(float2 place, float reach) const {
        const HoleLayout& layout = ground.Layout();
        // Triangles may grow with the distance from an edge, faster outside than inside. With a
        // detail of 0.5 and a reach of 2, a place 10 metres outside gets 0.5 + 8 * 0.5 = 4.5, and
        // one 10 metres inside gets 2, the limit of four times the detail. Taking off the reach
        // makes the nearest part of the square count.
        const auto sizeAt = [&](float distance, float detail) {
            const float inside = 4 * detail, away = std::max(std::abs(distance) - reach, 0.0f);
            return distance < 0 ? std::min(detail + away * 0.3f, inside) : std::min(detail + away * 0.5f, coarsest);
        };
        float wanted = sizeAt(ground.DistanceToPlay(place), layout.rough->detail);
        for (std::size_t i = 0; i < layout.areas.size(); ++i) {
            const GroundArea& area = layout.areas[i];
            if (area.ground) {
                wanted = std::min(wanted, sizeAt(ground.DistanceToArea(i, place), area.ground->detail));
            }
        }
        return wanted;
    }

    void CutFrom(Point point) {
        // A point on the border of the land has a neighbour outside it, which is dropped here. A
        // point that was already cut ends the recursion, since its own neighbours were handled
        // then.
        if (point.x < 0 || point.z < 0 || point.x > cellCount || point.z > cellCount ||
            !cuts.insert(KeyOf(point)).second) {
            return;
        }
        // The lowest set bit tells how fine a grid the point first appears on. For (12, 8) it is
        // 4, and only x is odd at that level, so the point is the middle of a side and the square
        // middles (12, 4) and (12, 12) are cut too.
        const int bits = point.x | point.z;
        const int half = bits & -bits;
        const bool oddX = point.x & half, oddZ = point.z & half;
        if (half == 0 || half == cellCount) {
            return;  // a corner of the land
        }
        for (const int side : {-half, half}) {
            if (oddX && oddZ) {  // the middle of a square
                CutFrom({point.x + side, point.z + half});
                CutFrom({point.x + side, point.z - half});
            } else if (oddX) {  // the middle of a side, with a square on either hand
                CutFrom({point.x, point.z + side});
            } else {
                CutFrom({point.x + side, point.z});
            }
        }
    }

    // Halves the triangle from its longest side, a to b, while anything is cut there.
    void Emit(Point a, Point b, Point c) {
        const Point middle{(a.x + b.x) / 2, (a.z + b.z) / 2};
        // Between points one cell apart the middle would round onto a corner of the triangle
        // itself, which may well be cut, and the halving would not end.
        const bool canHalve = std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)) > 1;
        if (canHalve && cuts.contains(KeyOf(middle))) {
            // Each half has its right angle at the middle and an old short side as its longest, so
            // the same order of arguments holds one level down.
            Emit(c, a, middle);
            Emit(b, c, middle);
        } else {
            triangles->push_back({{IndexOf(a), IndexOf(b), IndexOf(c)}});
        }
    }

    std::uint32_t IndexOf(Point point) {
        // Triangles that meet at a point share one place. The index is the size of the list before
        // the new place is added.
        const auto [found, isNew] = indices.try_emplace(KeyOf(point), static_cast<std::uint32_t>(places->size()));
        if (isNew) {
            places->push_back(PlaceOf(point));
        }
        return found->second;
    }

    const HoleGround& ground;
    float step;
    float2 corner;
    std::unordered_set<std::uint32_t> cuts;
    std::unordered_map<std::uint32_t, std::uint32_t> indices;
    std::vector<float2>* places = nullptr;
    std::vector<Triangle>* triangles = nullptr;
};

// Cuts areas out of the land along their edges. Corners that lie near an edge are first moved onto it, so that no
// slivers are left.
class LandCutter {
public:
    // Must be made once the grid is complete, as isFixed gets its length here. From then on
    // CutSide lengthens places, distances and isFixed together.
    LandCutter(std::vector<float2>& places, std::vector<Triangle>& triangles)
        : places(places), triangles(triangles), isFixed(places.size()) {}

    template <class DistanceAt>
    void Cut(int area, DistanceAt distanceAt) {
        distances.resize(places.size());
        std::ranges::transform(places, distances.begin(), distanceAt);
        MoveCornersOntoEdge(distanceAt);
        cutSides.clear();
        // Pieces appended while cutting need no visit of their own: they lie on one side of the
        // edge and already carry their area.
        const std::size_t count = triangles.size();
        for (std::size_t i = 0; i < count; ++i) {
            CutTriangle(i, area, distanceAt);
        }
    }

private:
    float ShareToEdge(std::uint32_t from, std::uint32_t to) const {
        // Distances of 3 and -1 give 3 / 4, so the edge is three quarters of the way along. The
        // two must have opposite signs, or the divisor can be 0.
        return distances[from] / (distances[from] - distances[to]);
    }

    template <class DistanceAt>
    float2 PlaceOnEdge(std::uint32_t from, std::uint32_t to, DistanceAt distanceAt) const {
        // The distance need not change evenly along the side, so the first guess is corrected
        // three times. Low and high keep the edge between them, and each new guess is where a
        // straight line between their distances crosses zero.
        float low = 0, high = 1, atLow = distances[from], atHigh = distances[to];
        float share = ShareToEdge(from, to);
        for (int i = 0; i < 3; ++i) {
            const float at = distanceAt(Lerp(places[from], places[to], share));
            if ((at < 0) == (atLow < 0)) {
                low = share, atLow = at;
            } else {
                high = share, atHigh = at;
            }
            share = atLow == atHigh ? low : low + (high - low) * atLow / (atLow - atHigh);
        }
        return Lerp(places[from], places[to], share);
    }

    template <class DistanceAt>
    void MoveCornersOntoEdge(DistanceAt distanceAt) {
        constexpr float farthestMove = 0.3f;  // of the shortest side at the corner
        struct Move {
            float length = std::numeric_limits<float>::max();
            float shortestSide = std::numeric_limits<float>::max();
            std::uint32_t towards = 0;
        };
        std::unordered_map<std::uint32_t, Move> moves;
        // Finds for each corner of a crossed triangle the nearest crossing along its sides. With a
        // shortest side of 2 metres, the corner moves if that crossing is less than 0.6 away. A
        // corner without a crossing keeps the huge length and stays.
        for (const Triangle& triangle : triangles) {
            if (!IsCrossed(triangle)) {
                continue;
            }
            for (int i = 0; i < 3; ++i) {
                const std::uint32_t a = triangle.corners[i], b = triangle.corners[(i + 1) % 3];
                const float side = Distance(places[a], places[b]);
                for (const auto& [from, to] : {std::pair(a, b), std::pair(b, a)}) {
                    Move& move = moves[from];
                    move.shortestSide = std::min(move.shortestSide, side);
                    if (distances[from] * distances[to] < 0 && ShareToEdge(from, to) * side < move.length) {
                        move.length = ShareToEdge(from, to) * side;
                        move.towards = to;
                    }
                }
            }
        }
        // New places are gathered first and applied afterwards, since PlaceOnEdge reads both ends
        // of a side. Moving corners at once would make the result depend on the order of the map.
        std::vector<std::pair<std::uint32_t, float2>> moved;
        for (const auto& [corner, move] : moves) {
            if (move.length < farthestMove * move.shortestSide) {
                // A corner on the edge of an earlier area stays where it is, so that edge isn't
                // bent. It still gets distance 0 and counts as lying on the new edge.
                moved.emplace_back(corner,
                                   isFixed[corner] ? places[corner] : PlaceOnEdge(corner, move.towards, distanceAt));
            }
        }
        for (const auto& [corner, place] : moved) {
            places[corner] = place;
            distances[corner] = 0;
            isFixed[corner] = true;
        }
    }

    bool IsCrossed(const Triangle& triangle) const {
        const auto [a, b, c] = triangle.corners;
        const auto [least, most] = std::minmax({distances[a], distances[b], distances[c]});
        // Both comparisons are strict, so a triangle that merely touches the edge with a corner or
        // a side isn't split.
        return least < 0 && most > 0;
    }

    template <class DistanceAt>
    void CutTriangle(std::size_t index, int area, DistanceAt distanceAt) {
        // A copy, because Fill overwrites this entry and may reallocate the list, while the old
        // area is still needed for the outside part.
        const Triangle triangle = triangles[index];
        if (!IsCrossed(triangle)) {
            const auto [a, b, c] = triangle.corners;
            const float sum = distances[a] + distances[b] + distances[c];
            // No two corners have opposite signs here, so a sum of 0 means that all three lie on
            // the edge, and the middle of the triangle has to decide.
            if (sum < 0 || (sum == 0 && distanceAt((places[a] + places[b] + places[c]) / 3) < 0)) {
                triangles[index].area = area;
            }
            return;
        }
        // Walking around the triangle, each corner joins its side of the edge, and cut sides join both.
        std::vector<std::uint32_t> inside, outside;
        // With distances 2, -1, -1, the outside gets the first corner and two cuts, a triangle,
        // and the inside gets two corners and two cuts, a quadrangle. A corner at exactly 0 joins
        // both lists.
        for (int i = 0; i < 3; ++i) {
            const std::uint32_t from = triangle.corners[i], to = triangle.corners[(i + 1) % 3];
            if (distances[from] <= 0) {
                inside.push_back(from);
            }
            if (distances[from] >= 0) {
                outside.push_back(from);
            }
            if (distances[from] * distances[to] < 0) {
                const std::uint32_t cut = CutSide(from, to, distanceAt);
                inside.push_back(cut);
                outside.push_back(cut);
            }
        }
        Fill(inside, area, &triangles[index]);
        Fill(outside, triangle.area, nullptr);
    }

    // A triangle or a quadrangle; the first triangle replaces the given one.
    void Fill(const std::vector<std::uint32_t>& corners, int area, Triangle* replaced) {
        const auto shorterDiagonal = [&] {
            return Distance(places[corners[0]], places[corners[2]]) <= Distance(places[corners[1]], places[corners[3]]);
        };
        // Splitting along the shorter diagonal avoids thin triangles. Starting at 1 gives corners
        // 1, 2, 3 and 1, 3, 0, which turn the same way. The diagonals are compared only for four
        // corners, as the fourth is read.
        const std::size_t first = corners.size() == 4 && !shorterDiagonal() ? 1 : 0;
        const auto corner = [&](std::size_t i) { return corners[(first + i) % corners.size()]; };
        const Triangle triangle{{corner(0), corner(1), corner(2)}, area};
        if (replaced) {
            *replaced = triangle;
        } else {
            triangles.push_back(triangle);
        }
        if (corners.size() == 4) {
            triangles.push_back({{corner(0), corner(2), corner(3)}, area});
        }
    }

    template <class DistanceAt>
    std::uint32_t CutSide(std::uint32_t from, std::uint32_t to, DistanceAt distanceAt) {
        // Neighbours walk a shared side in opposite directions. Ordering the pair lets both find
        // the same cut, so no crack opens between them.
        const auto [found, isNew] =
            cutSides.try_emplace(std::minmax(from, to), static_cast<std::uint32_t>(places.size()));
        if (isNew) {
            places.push_back(PlaceOnEdge(std::min(from, to), std::max(from, to), distanceAt));
            distances.push_back(0);
            isFixed.push_back(true);
        }
        return found->second;
    }

    std::vector<float2>& places;
    std::vector<Triangle>& triangles;
    std::vector<float> distances;  // of the corners to the area that is being cut
    std::vector<bool> isFixed;     // corners on the edge of an area
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> cutSides;
};

// Lifts the land to its heights, paints it and sorts it by kind.
class SurfaceBuilder {
public:
    SurfaceBuilder(const HoleGround& ground, const std::vector<float2>& places, const std::vector<Triangle>& triangles)
        : ground(ground), triangles(triangles), normals(places.size()) {
        for (const float2 place : places) {
            corners.push_back({InMillimetres(place.x), InMillimetres(ground.Height(place)), InMillimetres(place.y)});
        }
        for (const Triangle& triangle : triangles) {
            const auto [a, b, c] = triangle.corners;
            // The length of the cross product grows with the triangle, so larger ones weigh more.
            // Triangles of all areas are summed, which keeps the shading smooth where two kinds
            // meet.
            const float3 normal = Cross(corners[b] - corners[a], corners[c] - corners[a]);
            for (const std::uint32_t corner : triangle.corners) {
                normals[corner] += normal;
            }
        }
    }

    std::vector<GroundSurface> Build() {
        for (const int area : {Rough, Beyond}) {
            AddArea(area);
        }
        for (std::size_t area = 0; area < ground.Layout().areas.size(); ++area) {
            AddArea(static_cast<int>(area));
        }
        // Hands the surfaces over, so Build is meant to be called once.
        return std::move(surfaces);
    }

private:
    static float InMillimetres(float metres) { return std::nearbyint(metres * 1000) / 1000; }

    const Ref<GroundKind>& KindOf(int area) const {
        const HoleLayout& layout = ground.Layout();
        return area == Rough ? layout.rough : area == Beyond ? layout.beyond : layout.areas[area].ground;
    }

    GroundSurface& SurfaceOf(const Ref<GroundKind>& kind) {
        const auto found = std::ranges::find(surfaces, kind, &GroundSurface::kind);
        if (found != surfaces.end()) {
            return *found;
        }
        // Areas of the same kind share a surface. Adding one may move the others in memory, so a
        // reference from an earlier call for another kind must not be kept.
        surfaces.emplace_back().kind = kind;
        return surfaces.back();
    }

    void AddArea(int area) {
        // Indices are kept for one area only: the same corner may need another height and colour
        // in the next, even within the same surface.
        std::unordered_map<std::uint32_t, std::uint32_t> indices;
        GroundSurface* surface = nullptr;
        // Only an area with depth and no bank is sunk as a whole and gets walls; for the others
        // the drop is 0.
        const float drop = area >= 0 && ground.Layout().areas[area].bank == 0 ? ground.Layout().areas[area].depth : 0;
        std::map<std::pair<std::uint32_t, std::uint32_t>, int> sides;
        for (const Triangle& triangle : triangles) {
            if (triangle.area != area) {
                continue;
            }
            surface = &SurfaceOf(KindOf(area));
            for (int i = 0; i < 3; ++i) {
                const std::uint32_t corner = triangle.corners[i], next = triangle.corners[(i + 1) % 3];
                const auto [found, isNew] =
                    indices.try_emplace(corner, static_cast<std::uint32_t>(surface->positions.size()));
                if (isNew) {
                    AddCorner(*surface, corners[corner] - float3{0, drop, 0}, normals[corner],
                              PaintAt(area, corners[corner]));
                }
                surface->triangles.push_back(found->second);
                if (drop != 0) {
                    // A side inside the area is walked once in each direction and comes to 0. A
                    // side of the outline is left with 1 in the direction of its triangle, and
                    // there a wall is needed.
                    ++sides[{corner, next}];
                    --sides[{next, corner}];
                }
            }
        }
        for (const auto& [side, count] : sides) {
            if (count > 0) {
                AddWall(*surface, corners[side.first], corners[side.second], drop, PaintAt(area, corners[side.first]));
            }
        }
    }

    static void AddCorner(GroundSurface& surface, float3 position, float3 normal, Color color) {
        surface.positions.push_back(position);
        surface.normals.push_back(Normalize(normal));
        surface.colors.push_back(color);
    }

    // Faces the area whose outline runs from one corner to the other.
    static void AddWall(GroundSurface& surface, float3 from, float3 to, float drop, Color color) {
        const float3 down{0, -drop, 0};
        const float3 normal = Cross(to - from, down);
        const auto first = static_cast<std::uint32_t>(surface.positions.size());
        // The wall gets four corners of its own, since sharing those of the floor would round off
        // the shading at the bend.
        for (const float3 corner : {from, to, to + down, from + down}) {
            AddCorner(surface, corner, normal, color);
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) {
            surface.triangles.push_back(first + corner);
        }
    }

    Color PaintAt(int area, float3 corner) const {
        const GroundKind& kind = *KindOf(area);
        const float2 place{corner.x, corner.z};
        const float patch = SmoothStep(0.25f, 0.75f, 0.6f * LandNoise(place, 17, 5) + 0.4f * LandNoise(place, 5, 6));
        const Color within = Lerp(kind.color, kind.patchColor, patch);
        if (area < 0 || kind.edgeWidth == 0) {
            return within;
        }
        // The negated distance is the depth inside the kind: 0 gives the edge colour, edgeWidth or
        // more the inner one, and half of edgeWidth an even mix.
        return Lerp(kind.edgeColor, within, SmoothStep(0, kind.edgeWidth, -DistanceToKind(kind, place)));
    }

    float DistanceToKind(const GroundKind& kind, float2 place) const {
        const std::vector<GroundArea>& areas = ground.Layout().areas;
        // The nearest of all areas of this kind counts, so where two of them overlap, no edge is
        // painted across the inside.
        float nearest = std::numeric_limits<float>::max();
        for (std::size_t area = 0; area < areas.size(); ++area) {
            if (areas[area].ground.Get() == &kind) {
                nearest = std::min(nearest, ground.DistanceToArea(area, place));
            }
        }
        return nearest;
    }

    const HoleGround& ground;
    const std::vector<Triangle>& triangles;
    std::vector<float3> corners, normals;
    std::vector<GroundSurface> surfaces;
};

}  // namespace

std::vector<GroundSurface> BuildGround(const HoleGround& ground) {
    std::vector<float2> places;
    std::vector<Triangle> triangles;
    LandSquares(ground).BuildInto(places, triangles);

    LandCutter cutter(places, triangles);
    // Turned round, the distance is negative outside the play, so it is the land out there that
    // gets marked.
    cutter.Cut(Beyond, [&](float2 place) { return -ground.DistanceToPlay(place); });
    const std::vector<GroundArea>& areas = ground.Layout().areas;
    // Areas are cut in the order of the layout, and where they overlap the later one takes the
    // triangles. One without a kind leaves the land as it was.
    for (std::size_t area = 0; area < areas.size(); ++area) {
        if (areas[area].ground) {
            cutter.Cut(static_cast<int>(area), [&](float2 place) { return ground.DistanceToArea(area, place); });
        }
    }
    return SurfaceBuilder(ground, places, triangles).Build();
}

}  // namespace Pendra::Puttwave
