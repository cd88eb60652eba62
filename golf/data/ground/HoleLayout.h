// The land of a hole as its architect draws it: a list of areas, painted one over the other with a round brush.
#pragma once

#include <optional>
#include <vector>

#include "base/Fields.h"
#include "golf/data/ground/BrushStrokes.h"
#include "golf/data/ground/GroundKind.h"
#include "math/Vectors.h"

namespace Pendra::Puttwave {

struct GroundArea {
    Ref<GroundKind> ground;  // none only shapes the land
    std::vector<BrushPoint> along{};

    // Another ground as a band around it.
    Ref<GroundKind> rim;
    float rimWidth = 1;

    // The land is levelled to this height, tilted by so many metres a metre to X and Z away from the first point.
    std::optional<float> level;
    float2 slope{};
    // The middle lies so much lower than the edge; below zero it is a mound.
    float depth = 0;
    // Metres over which the land leads up to the level outside, and down to the depth inside. With 0 the depth begins
    // with an upright wall.
    float bank = 5;

    static constexpr auto Fields() {
        return FieldsOf(Field{"ground", &GroundArea::ground}, Field{"along", &GroundArea::along}.Required(),
                        Field{"rim", &GroundArea::rim}, Field{"rimWidth", &GroundArea::rimWidth}.Between(0, 100),
                        Field{"level", &GroundArea::level}, Field{"slope", &GroundArea::slope},
                        Field{"depth", &GroundArea::depth}, Field{"bank", &GroundArea::bank}.Between(0, 200));
    }
};

struct HoleLayout {
    float2 middle{};
    float size = 512;  // metres along each side of the land

    Ref<GroundKind> rough;   // wherever no area lies
    Ref<GroundKind> beyond;  // outside the play area

    float relief = 1;         // metres by which the land rises and falls
    float reliefLength = 40;  // metres from one rise to the next
    float rimHeight = 25;     // of the hills that stand around the play area

    std::vector<GroundArea> areas;

    static constexpr auto Fields() {
        return FieldsOf(Field{"middle", &HoleLayout::middle}, Field{"size", &HoleLayout::size}.Between(1, 4096),
                        Field{"rough", &HoleLayout::rough}.Required(), Field{"beyond", &HoleLayout::beyond}.Required(),
                        Field{"relief", &HoleLayout::relief},
                        Field{"reliefLength", &HoleLayout::reliefLength}.Between(1, 1000),
                        Field{"rimHeight", &HoleLayout::rimHeight}, Field{"areas", &HoleLayout::areas});
    }
};

}  // namespace Pendra::Puttwave
