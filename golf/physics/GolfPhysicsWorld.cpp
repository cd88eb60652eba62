/*
 * Joins the level's ground, one ball, the foliage and the hole in a simulation and moves them on
 * step by step. The simulation goes first, and the ball's rules, the foliage and the hole then
 * work on what it left. Queries about targets and materials read the same level, and a table made
 * at construction leads from a static's handle to its material. Rays meet the ball too, so its
 * place can change the answer about a target.
 */
#include "golf/physics/GolfPhysicsWorld.h"

#include <algorithm>

#include "golf/physics/LevelBinding.h"

namespace Pendra::Physics {

namespace {

// A ball alone needs neither islands nor better order in memory. And since the ground's tree stays as it was built,
// a shot meets surfaces in the same order however many steps came before it.
class SingleBallTimestepper final : public TorvekPhysics::ITimestepper {
    // Integration comes first and the solver last, with the contacts found and flushed between
    // them. The dispatcher is ignored and null handed on, which keeps the contact events on the
    // calling thread.
    void Timestep(TorvekPhysics::Simulation& simulation, float dt, TorvekPhysics::IThreadDispatcher*) override {
        simulation.IntegrateBodiesAndUpdateBoundingBoxes(dt, nullptr);
        simulation.NarrowPhase->DispatchOverlaps(dt, nullptr);
        simulation.NarrowPhase->Flush(false);
        simulation.Solve(dt, nullptr);
    }
};

std::unique_ptr<TorvekPhysics::Simulation> CreateSimulation(TorvekPhysics::BufferPool& pool,
                                                            const GolfNarrowPhaseCallbacks& narrowPhaseCallbacks) {
    // Changing the configuration's gravity alters how launches are aimed but not this pull, so the
    // two have to agree for a shot to land where it was aimed.
    const GolfIntegrator integrator{.gravity = {0, -10, 0}, .linearDamping = 0, .angularDamping = 0.03f};
    const TorvekPhysics::SimulationAllocationSizes sizes{.Bodies = 4,
                                                         .Statics = 64,
                                                         .Islands = 0,
                                                         .ShapesPerType = 32,
                                                         .Constraints = 128,
                                                         .ConstraintsPerTypeBatch = 8,
                                                         .ConstraintCountPerBodyEstimate = 2};
    return TorvekPhysics::Simulation::Create(pool, narrowPhaseCallbacks, integrator,
                                             std::make_unique<SingleBallTimestepper>(), 8, 64, sizes);
}

float DistanceOverGround(float3 a, float3 b) {
    return Length(float2{b.x - a.x, b.z - a.z});
}

}  // namespace

// The ball waits at the level's first spawn point until a shot or SetPosition moves it.
GolfPhysicsWorld::GolfPhysicsWorld(const GolfPhysicsConfiguration& configuration)
    : configuration(configuration),
      simulation(CreateSimulation(bufferPool, golfNarrowPhaseCallbacks)),
      handleToMaterial(BindToSimulation(PhysicsLevel(), *simulation)),
      golfBallPhysics(*this, PhysicsLevel().spawnPoints.points[0].position, configuration.ballRadius),
      golfHolePhysics(*this, PhysicsLevel().physicsHole),
      foliageProcessor(PhysicsLevel(), configuration.ballRadius) {}

void GolfPhysicsWorld::Update(float timestep) {
    // A resting ball skips the simulation and its contact events, while the rules below still run.
    // The flush has to follow the step, whose contacts it closes.
    if (golfBallPhysics.IsAwake()) {
        simulation->Timestep(timestep);
        golfContactEvents.Flush();
    }
    golfBallPhysics.PhysicsUpdate(timestep);
    // Slows the velocity that the ball's rules have just left, so it has to come after them.
    golfBallPhysics.SetVelocity(
        foliageProcessor.SlowedVelocity(golfBallPhysics.Position(), golfBallPhysics.Velocity(), timestep));
    golfHolePhysics.PhysicsUpdate();
}

// The input must have a spawn point, since it is read without a test. A material that was set on
// the ball earlier gives way to the level's default, and the ball is in place before it is
// launched.
void GolfPhysicsWorld::ShotBall(const GolfBallShotInput& shotInput, const GolfBallStateHistory* stateHistory) {
    const GolfBallShotProperties properties = GetShotProperties(shotInput);
    golfBallPhysics.SetPhysicsMaterial(DefaultMaterial());
    golfBallPhysics.SetPosition(shotInput.spawnPoint->position);
    golfBallPhysics.ShotBall(properties, stateHistory);
}

GolfBallShotProperties GolfPhysicsWorld::GetShotProperties(const GolfBallShotInput& shotInput) const {
    return shotInput.isShortShot ? GetShortShotProperties(shotInput, configuration)
                                 : GetLongShotProperties(shotInput, configuration);
}

bool GolfPhysicsWorld::IsPositionOnTerrain(float3 position) const {
    const float epsilon = configuration.targetErrorEpsilon;
    // Looks a little to both sides of the position: with an epsilon of 0.0002, a target at height
    // 1 is sought from 1.0002 down to 0.9998.
    const auto hit = Raycast({position + float3{0, epsilon, 0}, {0, -1, 0}, 2 * epsilon});
    if (hit) {
        // The nearest hit decides. A ball that lies on the target is a body and not a static, so
        // the answer is no, and the hole isn't tried.
        return hit->collidable.Mobility() == TorvekPhysics::CollidableMobility::Static;
    }
    const float3 hole = golfHolePhysics.Position();
    const float height = position.y - hole.y;
    // With the hole at height 0, a target 1.5 above it and 0.8 to the side passes, but one at
    // exactly the hole's height doesn't.
    return height > 0 && height <= maxHoleDistanceAbove && DistanceOverGround(hole, position) <= maxHoleRadius;
}

bool GolfPhysicsWorld::IsPositionInShotRange(std::string_view shotPositionHash, float3 targetPosition,
                                             float shotDistanceRatio) const {
    const PhysicsSpawnPoint* const spawnPoint = PhysicsLevel().spawnPoints.GetPoint(shotPositionHash);
    return spawnPoint && IsPositionInShotRange(*spawnPoint, targetPosition, shotDistanceRatio);
}

bool GolfPhysicsWorld::IsPositionInShotRange(const PhysicsSpawnPoint& spawnPoint, float3 targetPosition,
                                             float shotDistanceRatio) const {
    const float epsilon = configuration.targetErrorEpsilon;
    // The shortest range is measured in space, the longest over the ground, so height counts only
    // for the first. With the defaults and a ratio of 0.5, the limit is 155 * 0.833333, about
    // 129.17 units.
    return Distance(spawnPoint.position, targetPosition) >= configuration.minShotRange - epsilon &&
           DistanceOverGround(spawnPoint.position, targetPosition) <=
               configuration.maxShotRange * shotDistanceRatio + epsilon;
}

const PhysicsMaterial& GolfPhysicsWorld::GetMaterialFromHandle(TorvekPhysics::StaticHandle handle) const {
    // A negative value becomes a huge place, so it gets the default material just like one past
    // the end.
    const auto place = static_cast<std::size_t>(handle.Value);
    return place < handleToMaterial.size() ? *handleToMaterial[place] : DefaultMaterial();
}

int GolfPhysicsWorld::GetMaterialIndex(const PhysicsMaterial* material) const {
    return material ? GetMaterialIndexFromName(material->name) : -1;
}

int GolfPhysicsWorld::GetMaterialIndexFromHandle(TorvekPhysics::StaticHandle handle) const {
    return GetMaterialIndex(&GetMaterialFromHandle(handle));
}

int GolfPhysicsWorld::GetMaterialIndexFromName(std::string_view materialName) const {
    const auto& materials = PhysicsLevel().physicsMaterials;
    const auto material = std::ranges::find(materials, materialName, &PhysicsMaterial::name);
    // Of two materials with the same name the first is given. An empty name is -1 even if a
    // material has none.
    return material == materials.end() || materialName.empty() ? -1 : static_cast<int>(material - materials.begin());
}

void GolfPhysicsWorld::SetConfiguration(const GolfPhysicsConfiguration& value) {
    // The ground and the material table were built from this level, so another would no longer
    // match them. This copy also keeps the level alive while the assignment replaces the pointer.
    const auto level = configuration.physicsLevel;
    configuration = value;
    configuration.physicsLevel = level;
}

}  // namespace Pendra::Physics
