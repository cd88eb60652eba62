#include "physics/core/BoundingBoxBatcher.h"

#include "physics/collision/Shapes.h"

namespace TorvekPhysics {

void BoundingBoxBatcher::Execute(int shapeType) {
    shapes[shapeType].ComputeBounds(*this);
    batches[shapeType].Count = 0;
}

// From the highest type down: compounds add to the batches of their children's types, which are all lower.
void BoundingBoxBatcher::Flush() {
    for (int type = ShapeTypeCount - 1; type >= 0; --type) {
        if (batches[type].Count > 0) Execute(type);
    }
}

}  // namespace TorvekPhysics
