// A sphere (A) against a round shape or a box (B): the contact lies on the line from B's nearest point to the sphere's
// centre.
#pragma once

#include "physics/collision/Box.h"
#include "physics/collision/Capsule.h"
#include "physics/collision/ContactManifold.h"
#include "physics/collision/Cylinder.h"
#include "physics/collision/Sphere.h"
#include "physics/math/Matrix3x3Wide.h"

namespace TorvekPhysics::CollisionDetection {

// Finds the one contact between a sphere and a sphere, capsule, box or cylinder. Offsets run from
// A's centre to B's in the world's orientation, and the normal points from B towards A. A tester
// finds B's nearest point, takes normal and depth from the vector to it, and puts a fixed
// direction in place where that vector is zero and can't be normalised. Both outcomes of a choice
// are computed and a mask picks one, so an infinite quotient may arise as long as it is not
// selected. Depth is positive in overlap and negative across a gap.
template <class Float>
using SphereManifold = ContactManifoldOf<1, Float>;

// The contact half way between the surfaces.
template <class Float>
[[gnu::always_inline]] inline SphereManifold<Float> MakeSphereManifold(const Vector3Of<Float>& normal, Float depth,
                                                                       Float radiusA, Float speculativeMargin) {
    SphereManifold<Float> manifold;
    // A's surface lies at -radiusA along the normal and B's at depth - radiusA; this is their
    // mean. With radii of 0.5 and centres 0.8 apart, depth is 0.2 and the contact lies 0.4 from
    // A's centre towards B.
    manifold.OffsetA[0] = normal * (depth * 0.5f - radiusA);
    manifold.Normal = normal;
    manifold.Depth[0] = depth;
    manifold.FeatureId[0] = IntOf<Float>{};
    // Strict: a depth of exactly -speculativeMargin makes no contact.
    manifold.Exists[0] = depth > -speculativeMargin;
    return manifold;
}

struct SpherePairTester {
    template <class Float>
    [[gnu::always_inline]] static SphereManifold<Float> Test(const SphereOf<Float>& a, const SphereOf<Float>& b,
                                                             Float speculativeMargin, const Vector3Of<Float>& offsetB) {
        const Float distance = Length(offsetB);
        const Vector3Of<Float> up{Float{}, Splat<Float>(1.0f), Float{}};
        // Coinciding centres give zero times infinity on the left, which the mask discards for
        // `up`; the depth is then the sum of the radii.
        const Vector3Of<Float> normal = ConditionalSelect(distance > 0.0f, offsetB * (-1.0f / distance), up);
        return MakeSphereManifold(normal, a.Radius + b.Radius - distance, a.Radius, speculativeMargin);
    }
};

struct SphereCapsuleTester {
    template <class Float>
    [[gnu::always_inline]] static SphereManifold<Float> Test(const SphereOf<Float>& a, const CapsuleOf<Float>& b,
                                                             Float speculativeMargin, const Vector3Of<Float>& offsetB,
                                                             const QuaternionOf<Float>& orientationB) {
        const auto axes = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        // The sphere's centre measured along the capsule's axis from its middle, held to the
        // segment. With a half length of 1 and the centre 3 up the axis, it becomes 1, the upper
        // end.
        const Float along = Min(Max(-Dot(axes.Y, offsetB), -b.HalfLength), b.HalfLength);
        const Vector3Of<Float> toNearest = offsetB + axes.Y * along;
        const Float distance = Length(toNearest);
        // A centre on the segment itself has no direction of its own; the capsule's X axis is at
        // right angles to the segment, so it leads out through the side.
        const Vector3Of<Float> normal = ConditionalSelect(distance > 0.0f, toNearest * (-1.0f / distance), axes.X);
        return MakeSphereManifold(normal, a.Radius + b.Radius - distance, a.Radius, speculativeMargin);
    }
};

struct SphereBoxTester {
    template <class Float>
    [[gnu::always_inline]] static SphereManifold<Float> Test(const SphereOf<Float>& a, const BoxOf<Float>& b,
                                                             Float speculativeMargin, const Vector3Of<Float>& offsetB,
                                                             const QuaternionOf<Float>& orientationB) {
        const auto axes = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        // The sphere's centre as seen from the box, along the box's axes; hence the minus.
        const Vector3Of<Float> center = -TransformByTransposed(offsetB, axes);
        const Vector3Of<Float> half{b.HalfWidth, b.HalfHeight, b.HalfLength};
        // Zero on each axis where the centre lies within the box's extent, so the whole vector is
        // zero inside and on the surface.
        const Vector3Of<Float> fromNearest = center - Min(Max(center, -half), half);
        const Float distance = Length(fromNearest);

        // From inside, out through the nearest face.
        const Vector3Of<Float> toFaces = half - Abs(center);
        const Float nearest = Min(toFaces.X, Min(toFaces.Y, toFaces.Z));
        // Exactly one mask is set. On a tie X goes before Y and Y before Z, or the normal would
        // have two components of 1 and not be of unit length.
        const IntOf<Float> isX = toFaces.X == nearest, isY = (toFaces.Y == nearest) & ~isX, isZ = ~(isX | isY);
        // A coordinate of exactly zero counts as negative, so the direction never becomes zero.
        const auto outwards = [](IntOf<Float> isFace, Float coordinate) {
            const Float one = Splat<Float>(1.0f);
            return isFace ? (coordinate > 0.0f ? one : -one) : Float{};
        };
        const Vector3Of<Float> face{outwards(isX, center.X), outwards(isY, center.Y), outwards(isZ, center.Z)};

        const IntOf<Float> isOutside = distance != 0.0f;
        const Vector3Of<Float> normal = ConditionalSelect(isOutside, fromNearest * (1.0f / distance), face);
        // Inside, the way out is the distance to the nearest face plus the whole radius: 0.2 under
        // a face with radius 0.5 gives 0.7.
        return MakeSphereManifold(Transform(normal, axes), a.Radius + (isOutside ? -distance : nearest), a.Radius,
                                  speculativeMargin);
    }
};

struct SphereCylinderTester {
    // The contact is the nearest point of the cylinder, or the sphere's centre where that is inside.
    template <class Float>
    [[gnu::always_inline]] static SphereManifold<Float> Test(const SphereOf<Float>& a, const CylinderOf<Float>& b,
                                                             Float speculativeMargin, const Vector3Of<Float>& offsetB,
                                                             const QuaternionOf<Float>& orientationB) {
        const auto axes = Matrix3x3Of<Float>::CreateFromQuaternion(orientationB);
        const Vector3Of<Float> center = -TransformByTransposed(offsetB, axes);
        const Float fromAxis = Sqrt(center.X * center.X + center.Z * center.Z);
        // Judged by the distance from the axis alone, whatever the height.
        const IntOf<Float> isBeside = fromAxis > b.Radius;
        // Away from the axis; on it any way will do.
        const Float inverse = 1.0f / fromAxis;
        const Float sideX = fromAxis > 0.0f ? center.X * inverse : Splat<Float>(1.0f),
                    sideZ = fromAxis > 0.0f ? center.Z * inverse : Float{};

        // Beside the cylinder X and Z move in to its surface; over or under a cap they stay, and
        // only the height is clamped.
        const Vector3Of<Float> toNearest{isBeside ? sideX * b.Radius - center.X : Float{},
                                         Min(Max(center.Y, -b.HalfLength), b.HalfLength) - center.Y,
                                         isBeside ? sideZ * b.Radius - center.Z : Float{}};
        const Float distance = Length(toNearest);

        const Float capDepth = b.HalfLength - Abs(center.Y), sideDepth = b.Radius - fromAxis;
        // The shorter way out wins, and a tie goes to the cap.
        const IntOf<Float> isCap = capDepth <= sideDepth;
        const Float one = Splat<Float>(1.0f);
        const Vector3Of<Float> cap{Float{}, center.Y > 0.0f ? one : -one, Float{}}, side{sideX, Float{}, sideZ};

        // Here `toNearest` is zero and its quotient useless, so cap or side supplies the normal.
        const IntOf<Float> isInside = (Abs(center.Y) <= b.HalfLength) & ~isBeside;
        const Vector3Of<Float> normal =
            ConditionalSelect(isInside, ConditionalSelect(isCap, cap, side), toNearest * (-1.0f / distance));

        SphereManifold<Float> manifold;
        // Not MakeSphereManifold, which would put the contact half way between the surfaces.
        manifold.OffsetA[0] = Transform(toNearest, axes);
        manifold.Normal = Transform(normal, axes);
        manifold.Depth[0] = a.Radius + (isInside ? (isCap ? capDepth : sideDepth) : -distance);
        manifold.FeatureId[0] = IntOf<Float>{};
        manifold.Exists[0] = manifold.Depth[0] >= -speculativeMargin;
        return manifold;
    }
};

}  // namespace TorvekPhysics::CollisionDetection
