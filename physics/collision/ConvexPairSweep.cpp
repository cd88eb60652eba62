#include "physics/collision/ConvexPairSweep.h"

#include <limits>

#include "physics/core/PoseIntegration.h"

namespace TorvekPhysics::CollisionDetection::SweepTasks {

namespace {

struct Interval {
    float T0, T1;
};

// When a ray is inside a sphere about the zero point. The start is moved up first, so that squares of large distances
// do not swallow a small sphere.
std::optional<Interval> GetSphereCastInterval(float3 origin, float3 direction, float radius) {
    const float length = Length(direction);
    if (length == 0) {
        if (LengthSquared(origin) > radius * radius) return std::nullopt;
        return Interval{0, std::numeric_limits<float>::max()};
    }
    const float3 unit = direction / length;
    const float offset = std::max(0.0f, -Dot(unit, origin) - radius);
    const float3 start = origin + unit * offset;
    const float b = Dot(unit, start), c = LengthSquared(start) - radius * radius;
    if ((b > 0 && c > 0) || b * b - c < 0) return std::nullopt;
    const float half = std::sqrt(b * b - c);
    return Interval{(offset - half - b) / length, (offset + half - b) / length};
}

// A shape beside the centre of its body goes round it. `TangentSpeed` is how fast, `TwiceRadius` the furthest that it
// can get from where it was.
struct Orbit {
    Vector3Wide LocalPosition, AngularVelocity, AngularVelocityDirection;
    QuaternionWide InitialOrientation, LocalOrientation;
    float TangentSpeed, TwiceRadius;

    Orbit(const SweptShape& shape, float3 offset)
        : LocalPosition(Broadcast(shape.LocalPose.Position)),
          AngularVelocity(Broadcast(shape.Velocity.Angular)),
          InitialOrientation(Broadcast(shape.Orientation)),
          LocalOrientation(Broadcast(shape.LocalPose.Orientation)),
          TangentSpeed(Length(Cross(shape.Velocity.Angular, offset))),
          TwiceRadius(2 * Length(shape.LocalPose.Position)) {
        const float speed = Length(shape.Velocity.Angular);
        AngularVelocityDirection = Broadcast(speed > 1e-8f ? shape.Velocity.Angular / speed : float3{});
    }

    RigidPoses Sample(float4 times) const {
        const QuaternionWide orientation =
            PoseIntegration::Integrate(InitialOrientation, AngularVelocity, times * 0.5f);
        return {Transform(LocalPosition, orientation), Concatenate(LocalOrientation, orientation)};
    }
    // The part of the motion that can go along the normal: none along the axis of the turn.
    float4 ShareAlong(const Vector3Wide& normal) const {
        const float4 cosine = Dot(AngularVelocityDirection, normal);
        return Sqrt(Max(float4{}, 1.0f - cosine * cosine));
    }
};

struct Samples {
    float4 Times;
    PairDistances Distances;
};

// The stretch of time around each sample in which the shapes can't touch.
struct SafeSpans {
    float4 Start, End;
    float4 ProgressedEnd;  // but at least as far as the sweep has to get on
};

class Search {
public:
    Search(const SweptShape& a, const SweptShape& b, float3 offsetB, const AngularExpansionData& expansionA,
           const AngularExpansionData& expansionB, const IPairSampler& sampler, const SweepSettings& settings)
        : settings(settings),
          sampler(sampler),
          expansionA(expansionA),
          expansionB(expansionB),
          offsetA(Rotate(a.Orientation, a.LocalPose.Position)),
          offsetB(offsetB + Rotate(b.Orientation, b.LocalPose.Position)),
          velocityB(b.Velocity.Linear - a.Velocity.Linear),
          bodyOffsetB(Broadcast(offsetB)),
          orbitA(a, offsetA),
          orbitB(b, this->offsetB - offsetB),
          angularSpeedA(Length(a.Velocity.Angular)),
          angularSpeedB(Length(b.Velocity.Angular)) {}

    std::optional<SweepHit> Run() {
        if (!Start()) return std::nullopt;
        Interval window = interval;
        for (int i = 1;; ++i) {
            const Interval previous = interval;
            Narrow(Sample(window));
            const float width = interval.T1 - interval.T0;
            if (width < 0 || !(width < previous.T1 - previous.T0) || (hit && width < settings.ConvergenceThreshold) ||
                i >= settings.MaximumIterationCount) {
                break;
            }
            window = NextWindow(previous);
        }
        if (!hit) return std::nullopt;
        return SweepHit{std::min(interval.T0, interval.T1), interval.T1, location, normal};
    }

private:
    // The time in which the spheres around the shapes meet, wherever their bodies' turns may carry them.
    bool Start() {
        const float displacement = std::min((orbitA.TangentSpeed + orbitB.TangentSpeed) * settings.MaximumT,
                                            orbitA.TwiceRadius + orbitB.TwiceRadius);
        const float3 offset = offsetB - offsetA;
        const auto meeting = GetSphereCastInterval(offset, velocityB,
                                                   expansionA.MaximumRadius + expansionB.MaximumRadius + displacement);
        if (!meeting || meeting->T0 > settings.MaximumT || meeting->T1 < 0) return false;
        interval = {std::max(0.0f, meeting->T0), std::min(settings.MaximumT, meeting->T1)};
        candidate = interval.T0;

        const float3 atT0 = offset + velocityB * interval.T0;
        normal = -NormalizeOr(atT0, {0, -1, 0});
        location = offsetA + atT0 + normal * (displacement + expansionB.MaximumRadius);
        return true;
    }

    Samples Sample(const Interval& window) const {
        const float4 times = window.T0 + float4{0, 1, 2, 3} * ((window.T1 - window.T0) * 0.33333334f);
        const RigidPoses a = orbitA.Sample(times), b = orbitB.Sample(times);
        const Vector3Wide offset = bodyOffsetB + Broadcast(velocityB) * times + b.Position - a.Position;
        Samples samples{times, sampler.Test(offset, a.Orientation, b.Orientation)};
        samples.Distances.ClosestA += a.Position;
        return samples;
    }

    // A distance is closed by the linear motion and by the turns of A and of B, and each turn adds a limited length. So
    // the time until contact is at least what any of these takes with the others' full lengths given away.
    SafeSpans FindSafeSpans(const Samples& samples) const {
        const PairDistances& distances = samples.Distances;
        const float4 linear = Dot(distances.Normal, Broadcast(velocityB));
        const float4 shareA = orbitA.ShareAlong(distances.Normal), shareB = orbitB.ShareAlong(distances.Normal);
        const float4 speedA = expansionA.MaximumRadius * angularSpeedA + shareA * orbitA.TangentSpeed;
        const float4 speedB = expansionB.MaximumRadius * angularSpeedB + shareB * orbitB.TangentSpeed;
        const float4 lengthA = expansionA.MaximumAngularExpansion + shareA * orbitA.TwiceRadius;
        const float4 lengthB = expansionB.MaximumAngularExpansion + shareB * orbitB.TwiceRadius;

        const float4 zero{};
        const float4 withoutA = Max(zero, distances.Distance - lengthA);
        const float4 withoutB = Max(zero, distances.Distance - lengthB);
        const float4 withoutBoth = Max(zero, withoutA - lengthB);
        const auto leastTime = [&](float4 closingSpeed) {
            const auto time = [](float4 distance, float4 speed) { return distance / Max(Splat(1e-15f), speed); };
            const float4 turning = Max(time(withoutA, closingSpeed + speedB), time(withoutB, closingSpeed + speedA));
            const float4 least = Max(Max(time(withoutBoth, closingSpeed), turning),
                                     time(distances.Distance, closingSpeed + speedA + speedB));
            return distances.Intersected ? zero : least;
        };
        const float4 forward = leastTime(linear), backward = leastTime(-linear);
        return {samples.Times - backward, samples.Times + forward,
                samples.Times + Max(forward, Splat(settings.MinimumProgression))};
    }

    void Narrow(const Samples& samples) {
        const SafeSpans spans = FindSafeSpans(samples);
        int firstTouching = 0;
        while (firstTouching < 4 && samples.Distances.Intersected[firstTouching] == 0) ++firstTouching;

        if (firstTouching > 0) {
            int last = 0;  // up to which the spans leave no gap
            while (last + 1 < firstTouching && spans.ProgressedEnd[last] >= spans.Start[last + 1]) ++last;
            candidate = spans.End[last];
            normal = ReadSlot(samples.Distances.Normal, last);
            location = ReadSlot(samples.Distances.ClosestA, last);
        } else if (!hit) {
            const float3 atOnce = ReadSlot(samples.Distances.Normal, 0);
            if (LengthSquared(atOnce) > 0) normal = atOnce;  // not a number where the cores meet
        }
        // T0 stays a little short of what is safe.
        interval.T0 += (candidate - interval.T0) * 0.9999f;
        if (firstTouching < 4) {
            hit = true;
            interval.T1 = samples.Times[firstTouching];
        } else if (!hit) {
            int first = 3;
            while (first > 0 && spans.ProgressedEnd[first - 1] >= spans.Start[first]) --first;
            interval.T1 = spans.Start[first];
        }  // else the end keeps the moment at which a sample touched
    }

    // Between the ends, which are known already, but not narrower than the samples' progression.
    Interval NextWindow(const Interval& previous) const {
        const auto within = [&](float t) { return std::min(std::max(t, interval.T0), interval.T1); };
        float start = within(previous.T0 + settings.MinimumProgression);
        float end = within(previous.T1 - settings.MinimumProgression);
        const float leastWidth = 3 * settings.MinimumProgression;
        if (end - start < leastWidth) start = std::max(interval.T0, start - (leastWidth - (end - start)));
        if (end - start < leastWidth) end += std::min(leastWidth - (end - start), (interval.T1 - end) * 0.5f);
        return {start, end};
    }

    const SweepSettings& settings;
    const IPairSampler& sampler;
    const AngularExpansionData expansionA, expansionB;
    const float3 offsetA, offsetB;  // of the shapes, from A's body
    const float3 velocityB;         // as A sees it
    const Vector3Wide bodyOffsetB;
    const Orbit orbitA, orbitB;
    const float angularSpeedA, angularSpeedB;

    Interval interval{};
    float candidate = 0;  // the latest time known to be safe
    bool hit = false;     // whether the shapes touch at the interval's end
    float3 location{}, normal{};
};

}  // namespace

std::optional<SweepHit> SweepConvexPair(const SweptShape& a, const SweptShape& b, float3 offsetB,
                                        const AngularExpansionData& expansionA, const AngularExpansionData& expansionB,
                                        const IPairSampler& sampler, const SweepSettings& settings) {
    std::optional<SweepHit> hit = Search(a, b, offsetB, expansionA, expansionB, sampler, settings).Run();
    if (hit) hit->Location += a.Velocity.Linear * hit->T0;
    return hit;
}

}  // namespace TorvekPhysics::CollisionDetection::SweepTasks
