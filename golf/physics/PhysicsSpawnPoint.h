// The places on a hole from which a shot may be played. A point is known by its hash everywhere: on the hole's scene,
// in its physics, to the opponent's phone and to the server.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Fields.h"
#include "math/Vectors.h"

namespace Pendra::Physics {

struct PhysicsSpawnPoint {
    float3 position{};
    std::int32_t id = 0;
    std::string hash{};              // the hash of its group followed by its number there
    std::int32_t materialIndex = 0;  // what the ball lies on
    bool isStarting = false;         // a first shot may be played from here,
    bool isMidGame = false;          // or a later one

    std::string ToString() const;

    static constexpr auto Fields() {
        return FieldsOf(
            Field{"position", &PhysicsSpawnPoint::position}, Field{"id", &PhysicsSpawnPoint::id},
            Field{"hash", &PhysicsSpawnPoint::hash}, Field{"materialIndex", &PhysicsSpawnPoint::materialIndex},
            Field{"isStarting", &PhysicsSpawnPoint::isStarting}, Field{"isMidGame", &PhysicsSpawnPoint::isMidGame});
    }
};

struct PhysicsSpawnPointSet {
    std::vector<PhysicsSpawnPoint> points;

    // The first point of that hash, or null.
    const PhysicsSpawnPoint* GetPoint(std::string_view hash) const;

    // The points whose hash begins with the group's, in order.
    std::vector<PhysicsSpawnPoint> GetGroup(std::string_view group) const;
    // The same into the caller's memory, as many as fit there; returns how many.
    int GetGroupNonAlloc(std::string_view group, std::span<PhysicsSpawnPoint> spawnPoints) const;

    static constexpr auto Fields() { return FieldsOf(Field{"points", &PhysicsSpawnPointSet::points}.Required()); }
};

}  // namespace Pendra::Physics
