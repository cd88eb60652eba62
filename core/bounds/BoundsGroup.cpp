/*
 * Tests points against the group's own corners. The collider holds a separate copy, so changed
 * corners reach it only through UpdatePolygon.
 */
#include "core/bounds/BoundsGroup.h"

#include "core/bounds/PolygonCollider.h"
#include "engine/rendering/LineRenderer.h"
#include "golf/physics/PhysicsLevelBounds.h"

namespace Pendra::Bounds {

bool BoundsGroup::IsInBounds(float3 point) const {
    return Physics::IsInPolygon(points, point);
}

void BoundsGroup::UpdatePolygon() {
    polygon->SetPoints(points);
}

void BoundsGroup::UpdateLineRenderer() {
    lineRenderer->SetPositions(points);
}

}  // namespace Pendra::Bounds
