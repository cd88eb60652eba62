#include "golf/data/ground/LandTriangles.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>

namespace Pendra::Puttwave {

namespace {

// Right-angled triangles. A square is cut from its middle, whose corners must be cut from too, and so on outwards: thus
// no triangle ends in the middle of another's side.
class LandDivider {
public:
    LandDivider(const HoleGround& ground, LandTriangles& land)
        : ground(ground), land(land), step(ground.Layout().size / cellCount) {
        Refine(cellCount / 2, cellCount / 2, cellCount / 2);
        const Point low{0, 0}, high{cellCount, cellCount};
        AddTriangles(low, high, {cellCount, 0});
        AddTriangles(high, low, {0, cellCount});
    }

private:
    static constexpr int cellCount = 16384;  // along each side, at the finest
    static constexpr float coarsest = 14;    // metres, for the hills around

    struct Point {
        int x, z;
    };
    static std::uint32_t KeyOf(Point point) { return static_cast<std::uint32_t>(point.x * (cellCount + 1) + point.z); }
    float2 PlaceOf(Point point) const {
        const float2 fromMiddle{static_cast<float>(point.x - cellCount / 2),
                                static_cast<float>(point.z - cellCount / 2)};
        return ground.Layout().middle + fromMiddle * step;
    }

    // The square around a point, which reaches `half` to each side.
    void Refine(int x, int z, int half) {
        const float size = 2 * step * static_cast<float>(half);
        if (size <= WantedSize(PlaceOf({x, z}), size * 0.75f)) {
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

    // The least that any area within reach of the place asks for.
    float WantedSize(float2 place, float reach) const {
        const HoleLayout& layout = ground.Layout();
        const auto sizeAt = [&](float distance, float detail) {
            const float away = std::max(std::abs(distance) - reach, 0.0f);
            return distance < 0 ? detail + std::min(away * 0.3f, 3 * detail) : std::min(detail + away * 0.5f, coarsest);
        };
        float wanted = sizeAt(ground.DistanceToPlay(place), layout.rough->detail);
        for (std::size_t i = 0; i < layout.areas.size(); ++i) {
            if (layout.areas[i].ground) {
                wanted = std::min(wanted, sizeAt(ground.DistanceToArea(i, place), layout.areas[i].ground->detail));
            }
        }
        return wanted;
    }

    void CutFrom(Point point) {
        const bool isOnLand = std::min(point.x, point.z) >= 0 && std::max(point.x, point.z) <= cellCount;
        if (!isOnLand || !cuts.insert(KeyOf(point)).second) {
            return;
        }
        const int bits = point.x | point.z;
        const int half = bits & -bits;
        if (half == 0 || half == cellCount) {
            return;  // a corner of the land
        }
        const bool isMiddleAlongX = point.x & half, isMiddleAlongZ = point.z & half;
        for (const int side : {-half, half}) {
            if (isMiddleAlongX && isMiddleAlongZ) {  // of a square
                CutFrom({point.x + side, point.z + half});
                CutFrom({point.x + side, point.z - half});
            } else if (isMiddleAlongX) {  // of a side, with a square on either hand
                CutFrom({point.x, point.z + side});
            } else {
                CutFrom({point.x + side, point.z});
            }
        }
    }

    // Halves the triangle from its longest side, a to b, wherever that is cut.
    void AddTriangles(Point a, Point b, Point c) {
        const Point middle{(a.x + b.x) / 2, (a.z + b.z) / 2};
        const bool canHalve = std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)) > 1;
        if (canHalve && cuts.contains(KeyOf(middle))) {
            AddTriangles(c, a, middle);
            AddTriangles(b, c, middle);
        } else {
            land.triangles.push_back({{IndexOf(a), IndexOf(b), IndexOf(c)}});
        }
    }

    std::uint32_t IndexOf(Point point) {
        const auto next = static_cast<std::uint32_t>(land.places.size());
        const auto [found, isNew] = indices.try_emplace(KeyOf(point), next);
        if (isNew) {
            land.places.push_back(PlaceOf(point));
        }
        return found->second;
    }

    const HoleGround& ground;
    LandTriangles& land;
    const float step;
    std::unordered_set<std::uint32_t> cuts;
    std::unordered_map<std::uint32_t, std::uint32_t> indices;
};

}  // namespace

LandTriangles DivideLand(const HoleGround& ground) {
    LandTriangles land;
    LandDivider(ground, land);
    return land;
}

}  // namespace Pendra::Puttwave
