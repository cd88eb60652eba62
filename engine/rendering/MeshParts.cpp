#include "engine/rendering/MeshParts.h"

namespace Pendra::Engine {

void MeshPart::AddTo(MeshBuilder& builder) const {
    builder.At(position, EulerDegrees(rotation), scale)
        .Colored(color, topColor.value_or(color))
        .Smooth(smooth)
        .Rough(roughness);
    switch (shape) {
        case PartShape::Box:
            builder.AddBox(size);
            break;
        case PartShape::Cylinder:
            builder.AddCylinder(radius, height, sides);
            break;
        case PartShape::Cone:
            builder.AddCone(radius, topRadius, height, sides);
            break;
        case PartShape::Ball:
            builder.AddBall(radius, detail);
            break;
        case PartShape::Disc:
            builder.AddDisc(radius, sides);
            break;
        case PartShape::Plane:
            builder.AddPlane({size.x, size.z});
            break;
        case PartShape::Lathe:
            builder.AddLathe(outline, sides);
            break;
    }
}

}  // namespace Pendra::Engine
