// A shot as it is sent to be solved, and what came of it. Both travel as JSON; their bytes are its text.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Enums.h"
#include "base/Fields.h"
#include "golf/physics/GolfBallShot.h"
#include "golf/physics/GolfBallStateHistory.h"

namespace Pendra::Physics {

struct SolverShotInput {
    std::string shotPositionHash;  // of the spawn point
    float windResistance = 0;      // this and what follows as in GolfBallShotInput
    float accuracy = 0;
    float curl = 0;
    float power = 0;
    float sideSpin = 0;
    float topBackSpin = 0;
    float precision = 0;
    float3 targetPosition{};
    float2 wind{};

    static SolverShotInput FromGolfBallShotInput(const GolfBallShotInput& shotInput);
    GolfBallShotInput ToGolfBallShotInput(const PhysicsSpawnPoint& spawnPoint) const;

    // Reading throws a JsonError for what is no shot. The source is named there.
    static SolverShotInput FromJson(std::string_view text, std::string source = "shot");
    static SolverShotInput FromByte(std::span<const std::uint8_t> bytes);
    std::string ToJson() const;
    std::vector<std::uint8_t> ToByte() const;
    std::string ToString() const;

    static constexpr auto Fields() {
        constexpr double most = 10;  // far beyond what players reach, and harmless
        return FieldsOf(Field{"shotPositionHash", &SolverShotInput::shotPositionHash},
                        Field{"windResistance", &SolverShotInput::windResistance}.Between(-most, most),
                        Field{"accuracy", &SolverShotInput::accuracy}.Between(-most, most),
                        Field{"curl", &SolverShotInput::curl}.Between(-most, most),
                        Field{"power", &SolverShotInput::power}.Between(-most, most),
                        Field{"sideSpin", &SolverShotInput::sideSpin}.Between(-most, most),
                        Field{"topBackSpin", &SolverShotInput::topBackSpin}.Between(-most, most),
                        Field{"precision", &SolverShotInput::precision}.Between(-most, most),
                        Field{"targetPosition", &SolverShotInput::targetPosition},
                        Field{"wind", &SolverShotInput::wind});
    }
};

enum class SolverShotOutcomeType : std::uint8_t {
    INVALID,
    BALL_ON_TERRAIN,
    BALL_OUT_OF_BOUNDS,  // or in a kill zone
    BALL_IN_WATER,
    BALL_IN_HOLE,
    INVALID_TARGET_POSITION,
    INVALID_SHOT_POSITION_HASH,
    EXCEEDED_MAX_SIMULATION_STEPS,
};
constexpr auto NamesOf(SolverShotOutcomeType) {
    return EnumNames(SolverShotOutcomeType::INVALID, "INVALID", "BALL_ON_TERRAIN", "BALL_OUT_OF_BOUNDS",
                     "BALL_IN_WATER", "BALL_IN_HOLE", "INVALID_TARGET_POSITION", "INVALID_SHOT_POSITION_HASH",
                     "EXCEEDED_MAX_SIMULATION_STEPS");
}

struct SolverShotOutcome {
    float3 position{};                                           // where the ball rests
    float distanceToHole = 0;                                    // only when the ball can be played on
    float ticksNeededForCalculation = 0;                         // a TimeSpan's; 0 when nobody measures
    std::optional<GolfBallStateHistory> golfBallStateHistory{};  // none when no shot was played
    SolverShotOutcomeType shotOutcomeType = SolverShotOutcomeType::INVALID;
    float shotTimeInSeconds = 0;

    bool IsShotOutOfBounds() const;
    bool IsShotInvalid() const;

    static SolverShotOutcome FromJson(std::string_view text, std::string source = "shot outcome");
    static SolverShotOutcome FromByte(std::span<const std::uint8_t> bytes);
    std::string ToJson() const;
    std::vector<std::uint8_t> ToByte() const;
    std::string ToString() const;

    static constexpr auto Fields() {
        return FieldsOf(Field{"position", &SolverShotOutcome::position},
                        Field{"distanceToHole", &SolverShotOutcome::distanceToHole},
                        Field{"ticksNeededForCalculation", &SolverShotOutcome::ticksNeededForCalculation},
                        Field{"golfBallStateHistory", &SolverShotOutcome::golfBallStateHistory},
                        Field{"shotOutcomeType", &SolverShotOutcome::shotOutcomeType}.EnumsAsNumbers(),
                        Field{"shotTimeInSeconds", &SolverShotOutcome::shotTimeInSeconds});
    }
};

}  // namespace Pendra::Physics
