/*
 * Moves shots and their outcomes between structs, JSON, bytes and log text. The byte forms go
 * through the JSON forms, so a change to the fields alters both at once. A shot to be solved
 * carries the hash of its spawn point in place of the pointer, and whoever turns it back has to
 * supply the spawn point. The history has its own JSON form because it writes two values that are
 * derived from its states.
 */
#include "golf/physics/SolverShot.h"

#include "base/JsonRecords.h"
#include "golf/physics/PhysicsSpawnPoint.h"
#include "golf/physics/RecordText.h"

namespace Pendra {

// Besides the states, others may read how many there are and the frame of the last.
template <>
struct JsonForm<Physics::GolfBallStateHistory> {
    // Only the states are read. LastFrame and StateCount follow from them, so values given for
    // these are ignored, and without the states' member the history stays as it was.
    static void Read(const JsonValue& json, Physics::GolfBallStateHistory& history) {
        if (const auto states = json.Member("golfBallCollisionStates")) {
            ReadJson(*states, history.golfBallCollisionStates);
        }
    }
    static void Write(JsonWriter& json, const Physics::GolfBallStateHistory& history) {
        json.BeginObject();
        json.Name("golfBallCollisionStates");
        WriteJson(json, history.golfBallCollisionStates);
        json.Name("LastFrame");
        // The last frame is asked for only when there is a state; an empty history writes 0.
        json.Integer(history.StateCount() > 0 ? history.LastFrame() : 0);
        json.Name("StateCount");
        json.Integer(history.StateCount());
        json.EndObject();
    }
};

}  // namespace Pendra

namespace Pendra::Physics {

namespace {

std::vector<std::uint8_t> BytesOf(const std::string& text) {
    return {text.begin(), text.end()};
}
// The view borrows the bytes and is valid only as long as they are.
std::string_view TextIn(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace

// The spawn point must not be null, since its hash is read here. isShortShot has no counterpart
// and is dropped.
SolverShotInput SolverShotInput::FromGolfBallShotInput(const GolfBallShotInput& shotInput) {
    return {.shotPositionHash = shotInput.spawnPoint->hash,
            .windResistance = shotInput.windResistance,
            .accuracy = shotInput.accuracy,
            .curl = shotInput.curl,
            .power = shotInput.power,
            .sideSpin = shotInput.sideSpin,
            .topBackSpin = shotInput.topBackSpin,
            .precision = shotInput.precision,
            .targetPosition = shotInput.targetPosition,
            .wind = shotInput.wind};
}

// The result points to the spawn point, which must outlive it. The caller has to pick the one that
// fits shotPositionHash, as nothing is compared here. A putt that went through SolverShotInput
// comes back as a long shot.
GolfBallShotInput SolverShotInput::ToGolfBallShotInput(const PhysicsSpawnPoint& spawnPoint) const {
    return {.spawnPoint = &spawnPoint,
            .isShortShot = false,
            .targetPosition = targetPosition,
            .wind = wind,
            .accuracy = accuracy,
            .power = power,
            .topBackSpin = topBackSpin,
            .sideSpin = sideSpin,
            .curl = curl,
            .precision = precision,
            .windResistance = windResistance};
}

SolverShotInput SolverShotInput::FromJson(std::string_view text, std::string source) {
    // The qualified name is needed: inside the class, a plain FromJson would find this member
    // instead of the template.
    return Pendra::FromJson<SolverShotInput>(text, {.source = std::move(source)});
}
std::string SolverShotInput::ToJson() const {
    return Pendra::ToJson(*this, {.capitalComponents = true});
}
SolverShotInput SolverShotInput::FromByte(std::span<const std::uint8_t> bytes) {
    return FromJson(TextIn(bytes));
}
std::vector<std::uint8_t> SolverShotInput::ToByte() const {
    return BytesOf(ToJson());
}

std::string SolverShotInput::ToString() const {
    return "accuracy      :" + ValueText(accuracy) + "\ncurl          :" + ValueText(curl) +
           "\npower         :" + ValueText(power) + "\nsideSpin      :" + ValueText(sideSpin) +
           "\ntopBackSpin   :" + ValueText(topBackSpin) + "\nwindResistance:" + ValueText(windResistance) +
           "\nprecision     :" + ValueText(precision) + "\ntargetPosition:" + ValueText(targetPosition) +
           "\nwind          :" + ValueText(wind) + "\n";
}

// Water counts as out of bounds too. EXCEEDED_MAX_SIMULATION_STEPS is neither out of bounds nor
// invalid, so callers have to ask for it separately.
bool SolverShotOutcome::IsShotOutOfBounds() const {
    return shotOutcomeType == SolverShotOutcomeType::BALL_OUT_OF_BOUNDS ||
           shotOutcomeType == SolverShotOutcomeType::BALL_IN_WATER;
}
bool SolverShotOutcome::IsShotInvalid() const {
    return shotOutcomeType == SolverShotOutcomeType::INVALID ||
           shotOutcomeType == SolverShotOutcomeType::INVALID_TARGET_POSITION ||
           shotOutcomeType == SolverShotOutcomeType::INVALID_SHOT_POSITION_HASH;
}

SolverShotOutcome SolverShotOutcome::FromJson(std::string_view text, std::string source) {
    return Pendra::FromJson<SolverShotOutcome>(text, {.source = std::move(source)});
}
std::string SolverShotOutcome::ToJson() const {
    return Pendra::ToJson(*this, {.capitalComponents = true});
}
SolverShotOutcome SolverShotOutcome::FromByte(std::span<const std::uint8_t> bytes) {
    return FromJson(TextIn(bytes));
}
std::vector<std::uint8_t> SolverShotOutcome::ToByte() const {
    return BytesOf(ToJson());
}

std::string SolverShotOutcome::ToString() const {
    return "Pos:" + ValueText(position) + " Dist:" + ValueText(distanceToHole) +
           " Ticks:" + ValueText(ticksNeededForCalculation) + " type:" + TextOf(shotOutcomeType) + " history: \n " +
           (golfBallStateHistory ? golfBallStateHistory->ToString() : "null");
}

}  // namespace Pendra::Physics
