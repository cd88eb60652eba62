#include "golf/physics/ShotLaunch.h"

#include <algorithm>
#include <stdexcept>

#include "golf/physics/PhysicsMath.h"
#include "golf/physics/PhysicsSpawnPoint.h"

namespace Pendra::Physics {

namespace {

constexpr float tolerance = 0.0002f;

struct Way {
    float2 direction;  // of unit length, along X and Z
    float distance;    // over the ground
};
Way WayTo(float3 from, float3 to) {
    const float2 way{to.x - from.x, to.z - from.z};
    const float distance = Length(way);
    if (!(distance > 0)) {
        throw std::invalid_argument("A shot needs a target that lies away from its start.");
    }
    return {way / distance, distance};
}

float2 ToTheRight(float2 direction) {
    return {direction.y, -direction.x};
}

// The wind carries the ball, so the shot is aimed at where the wind would take the target.
float3 MovedByWind(const GolfBallShotInput& shotInput, float maxShotRange) {
    const float3 target = shotInput.targetPosition;
    const float distance = Distance(shotInput.spawnPoint->position, target);
    const float share = (1 - shotInput.windResistance) * distance / maxShotRange;
    return {target.x + shotInput.wind.x * share, target.y, target.z + shotInput.wind.y * share};
}

// A launch at 45 degrees with the speed o along the ground and as much upwards comes down to the target's height
// after (o + sqrt(o^2 - 2 g height)) / g seconds.
class Lob {
public:
    Lob(float gravity, float height) : gravity(gravity), height(height), speedSquaredToReach(2 * gravity * height) {}

    bool Reaches(float speed) const { return speed * speed - speedSquaredToReach > 0; }
    float Range(float speed) const {
        return speed * (speed + std::sqrt(speed * speed - speedSquaredToReach)) / gravity;
    }
    float FlightTime(float speed) const { return (speed + std::sqrt(speed * speed - speedSquaredToReach)) / gravity; }
    // Searches the speed that lands at the range, in steps that shrink each time the search turns round. Where the
    // comparison decides nothing, for equal ranges and for what is not a number, speed and step stay.
    float SpeedFor(float range, const GolfPhysicsConfiguration& configuration) const;

    const float gravity, height;

private:
    const float speedSquaredToReach;
};

float Lob::SpeedFor(float range, const GolfPhysicsConfiguration& configuration) const {
    float speed = 10;
    if (speed * speed < speedSquaredToReach) {
        for (int i = 0; i < configuration.velocityNanFixSteps && !Reaches(speed); ++i) {
            speed *= 2;
        }
    }
    float reached = Range(speed);
    float step = 0.4f;
    bool wasTooShort = reached < range;
    const auto change = [&](float sign, bool isTooShort) {
        speed += sign * step * speed;
        if (isTooShort != wasTooShort) {
            step *= 0.7f;
        }
        wasTooShort = isTooShort;
    };
    for (int i = 0; i < configuration.velocitySolverSteps; ++i) {
        if (reached < range) {
            change(1, true);
        } else if (reached > range) {
            change(-1, false);
        }
        reached = speed * speed - speedSquaredToReach >= 0 ? Range(speed) : range - 0.1f;
    }
    return speed;
}

}  // namespace

GolfBallShotProperties GetShortShotProperties(const GolfBallShotInput& shotInput,
                                              const GolfPhysicsConfiguration& configuration) {
    const Way way = WayTo(shotInput.spawnPoint->position, shotInput.targetPosition);
    const float2 direction = PhysicsMath::Rotate(way.direction, -shotInput.accuracy * configuration.accuracyMaxAngle);
    const float speed =
        PhysicsMath::Lerp(configuration.shortShotMinVelocity, configuration.shortShotMaxVelocity, shotInput.power);
    return {.velocity = float3{direction.x, 0, direction.y} * speed,
            .topBackSpin = 1,
            .time = way.distance / speed,
            .isShortShot = true};
}

GolfBallShotProperties GetLongShotProperties(const GolfBallShotInput& shotInput,
                                             const GolfPhysicsConfiguration& configuration) {
    const float3 start = shotInput.spawnPoint->position;
    const float3 target = MovedByWind(shotInput, configuration.maxShotRange);
    const Way way = WayTo(start, target);
    const float2 right = ToTheRight(way.direction);

    const Lob lob(-configuration.gravity.y, target.y - start.y);
    const float range =
        std::max(way.distance + GetOverpowerLength(way.distance, shotInput.power, configuration), tolerance);
    float speed = lob.SpeedFor(range, configuration);
    float time = lob.FlightTime(speed);
    if (speed * speed / (2 * lob.gravity) - lob.height <= tolerance) {
        speed = 1;
        time = 1;
    }

    const float spread = GetTargetSpread(way.distance, shotInput.precision, configuration);
    const float2 aim = way.direction * way.distance + right * (shotInput.accuracy * spread);
    const float2 straight = Normalize(aim) * speed;
    // A curled ball leaves to the left of its line, and a constant acceleration takes just as much back in flight.
    const float2 curl =
        right * (Tan(shotInput.curl * configuration.curlMaxAngle * PhysicsMath::deg2Rad) * Length(straight));
    const float2 launch = straight - curl;
    const float2 curlAcceleration = curl * 2 / time;

    const float spin = shotInput.topBackSpin;
    return {.velocity = {launch.x, speed, launch.y},
            .curlAcceleration = {curlAcceleration.x, 0, curlAcceleration.y},
            .topBackSpin = spin * (spin > 0 ? configuration.topBackSpinMaxValue : configuration.topBackSpinMinValue),
            .sideSpin = shotInput.sideSpin * configuration.sideSpinMaxAngle,
            .time = time,
            .isShortShot = false};
}

float GetTargetSpread(float distance, float precision, const GolfPhysicsConfiguration& configuration) {
    return configuration.distanceTargetSpreadScale * (1 - configuration.precisionTargetSpreadScale * precision) *
           distance;
}

float GetOverpowerLength(float distance, float powerRatio, const GolfPhysicsConfiguration& configuration) {
    return distance * powerRatio * (powerRatio > 0 ? 1 : configuration.distanceTargetSpreadScale);
}

}  // namespace Pendra::Physics
