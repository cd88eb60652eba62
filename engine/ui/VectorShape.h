// Icons as files describe them: outlines on a sheet whose y axis points down, filled and stroked one over the other.
//
//     {"path": "M8 8 H56 L32 56 Z", "fill": "Gold", "bottomFill": "Orange", "stroke": "Night", "width": 4}
//     {"circle": [32, 32, 20], "fill": "White"}
//     {"box": [4, 4, 56, 40, 8], "fill": "Blue"}
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "engine/rendering/Image.h"

namespace Pendra::Engine {

struct VectorShape {
    // Commands M, L, H, V, C, S, Q, T and Z with their numbers, as in SVG; small letters count from the last point.
    std::string path;
    std::optional<std::array<float, 3>> circle;  // middle and radius
    std::optional<std::array<float, 5>> box;     // left, top, width, height and the corners' radius
    Color fill{1, 1, 1, 0};
    std::optional<Color> bottomFill;  // what the fill has become at the shape's lowest point
    Color stroke{1, 1, 1, 0};
    float width = 2;  // of the stroke

    // The fault in the path, or empty.
    std::string Fault() const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"path", &VectorShape::path}, Field{"circle", &VectorShape::circle},
                        Field{"box", &VectorShape::box}, Field{"fill", &VectorShape::fill},
                        Field{"bottomFill", &VectorShape::bottomFill}, Field{"stroke", &VectorShape::stroke},
                        Field{"width", &VectorShape::width}.Between(0, 1000));
    }
};

// Paints the shapes of a sheet of that size so that it is `scale` times as large.
Image Paint(const std::vector<VectorShape>& shapes, float2 sheet, float scale);

}  // namespace Pendra::Engine
