/*
 * Writes a shot's input as text under a heading, the spawn point first and then one name=value
 * line for each other field.
 */
#include "golf/physics/GolfBallShot.h"

#include "golf/physics/PhysicsSpawnPoint.h"
#include "golf/physics/RecordText.h"

namespace Pendra::Physics {

std::string GolfBallShotInput::ToString() const {
    // A null spawn point is allowed here and prints as null instead of being followed.
    std::string text = "GolfBallShotInput:\nspawnPoint=" + (spawnPoint ? spawnPoint->ToString() : "null") + "\n";
    const auto add = [&](const char* name, const auto& value) { text += name + ("=" + ValueText(value) + "\n"); };
    add("isShortShot", isShortShot);
    add("targetPosition", targetPosition);
    add("wind", wind);
    add("accuracy", accuracy);
    add("power", power);
    add("topBackSpin", topBackSpin);
    add("sideSpin", sideSpin);
    add("curl", curl);
    add("precision", precision);
    add("windResistance", windResistance);
    return text;
}

}  // namespace Pendra::Physics
