/*
 * Paints a texture from a list of flat shapes. For each pixel, Paint goes through the parts in
 * order and lays each over the result so far, weighted by its alpha and by Coverage, which turns
 * the distance to the shape's edge into a soft step.
 */
#include "engine/rendering/PictureParts.h"

#include <algorithm>

#include "engine/Easing.h"
#include "engine/Segment.h"

namespace Pendra::Engine {

namespace {

// Negative inside; the corners are rounded.
float DistanceToBox(float2 fromMiddle, float2 size, float corner) {
    // For a box 0.5 wide and high with corner 0.1, the point (0.35, 0) gives beyond (0.2, -0.15)
    // and a distance of 0.2 - 0.1 = 0.1.
    const float2 beyond{std::abs(fromMiddle.x) - size.x / 2 + corner, std::abs(fromMiddle.y) - size.y / 2 + corner};
    const float2 outside{std::max(beyond.x, 0.0f), std::max(beyond.y, 0.0f)};
    return Length(outside) + std::min(std::max(beyond.x, beyond.y), 0.0f) - corner;
}

}  // namespace

float PicturePart::Coverage(float2 point, float pixel) const {
    float distance = 0;
    switch (shape) {
        case PictureShape::Disc:
            distance = Distance(point, position) - radius;
            break;
        case PictureShape::Ring:
            distance = std::abs(Distance(point, position) - radius) - thickness / 2;
            break;
        case PictureShape::Box:
            // A corner cannot exceed half the shorter side, so the default radius of 0.5 turns the
            // default box into a disc.
            distance = DistanceToBox(point - position, size, std::min({radius, size.x / 2, size.y / 2}));
            break;
        case PictureShape::Line:
            distance = Distance(point, Lerp(position, end, NearestShare(point, position, end))) - thickness / 2;
            break;
    }
    return EaseInAndOut(0.5f - distance / (pixel + 2 * softness));
}

Image PictureDescription::Paint() const {
    Image image(size, background);
    const float pixel = 1 / static_cast<float>(size.y);
    for (std::uint32_t y = 0; y < size.y; ++y) {
        for (std::uint32_t x = 0; x < size.x; ++x) {
            // Samples at pixel centres. Row 0 is the bottom: with 64 rows its y is 0.5 / 64 - 0.5,
            // about -0.49.
            const float2 point{(static_cast<float>(x) + 0.5f - static_cast<float>(size.x) / 2) * pixel,
                               (static_cast<float>(y) + 0.5f) * pixel - 0.5f};
            Color shown = background;
            for (const PicturePart& part : parts) {
                const float share = part.color.a * part.Coverage(point, pixel);
                const float alpha = share + shown.a * (1 - share);
                // Skips a division by zero where nothing is visible yet. Over a clear background
                // share / alpha is 1, so the part's colour arrives unmixed.
                if (alpha > 0) {
                    shown = Lerp(shown, part.color, share / alpha);
                    shown.a = alpha;
                }
            }
            image.At(x, y) = shown;
        }
    }
    return image;
}

}  // namespace Pendra::Engine
