// How files describe a texture: as flat shapes with smooth edges, painted one over the other.
//
//     {"Texture": {"size": {"x": 128, "y": 128}, "filter": "Mipmapped",
//                  "parts": [{"shape": "Ring", "radius": 0.45, "thickness": 0.05, "color": "Gold"}]}}
#pragma once

#include <vector>

#include "base/Enums.h"
#include "base/Fields.h"
#include "engine/rendering/Image.h"
#include "engine/rendering/Texture.h"

namespace Pendra::Engine {

enum class PictureShape { Disc, Ring, Box, Line };
constexpr auto NamesOf(PictureShape) {
    return EnumNames(PictureShape::Disc, "Disc", "Ring", "Box", "Line");
}

// Lengths are shares of the picture's height; the middle is at (0, 0) and y points up.
struct PicturePart {
    PictureShape shape{};
    Color color;
    float2 position{};
    float2 end{};             // of a line, whose start is its position
    float2 size{0.5f, 0.5f};  // of a box
    float radius = 0.5f;      // of discs and rings, and of a box's corners
    float thickness = 0.1f;   // of rings and lines
    float softness = 0;       // how far the edge fades, inwards and outwards

    // How much of the point the shape covers, from 0 to 1, for pixels of that size.
    float Coverage(float2 point, float pixel) const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"shape", &PicturePart::shape}.Required(), Field{"color", &PicturePart::color},
                        Field{"position", &PicturePart::position}, Field{"end", &PicturePart::end},
                        Field{"size", &PicturePart::size}, Field{"radius", &PicturePart::radius}.Between(0, 10),
                        Field{"thickness", &PicturePart::thickness}.Between(0, 10),
                        Field{"softness", &PicturePart::softness}.Between(0, 10));
    }
};

struct PictureDescription {
    uint2 size{64, 64};
    Color background{1, 1, 1, 0};
    TextureFilter filter = TextureFilter::Smooth;
    bool repeats = false;
    std::vector<PicturePart> parts;

    Image Paint() const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"size", &PictureDescription::size}, Field{"background", &PictureDescription::background},
                        Field{"filter", &PictureDescription::filter}, Field{"repeats", &PictureDescription::repeats},
                        Field{"parts", &PictureDescription::parts});
    }
};

}  // namespace Pendra::Engine
