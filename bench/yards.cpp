// Plays two scenes and tells their cost in yards, a yard being a fixed amount of work on this machine at this moment:
// a pit full of boxes, awake and then asleep, and a golf ball on a large mesh. Figures of different machines and hours
// can then be compared.
//
//   yards [pit|ball] [workers...]        both scenes on 0 (the calling thread), 4 and 8 workers by default
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "bench/Yardstick.h"
#include "physics/collision/Box.h"
#include "physics/collision/Mesh.h"
#include "physics/collision/Sphere.h"
#include "physics/core/Simulation.h"

using namespace TorvekPhysics;
using Yardstick::MillisecondsPerYard;
using Yardstick::Now;

namespace {

// Steps two physics scenes, takes the time and divides it by that of a yard, which is measured
// before and after. Pit fills walled pits with boxes and runs them through StopwatchTimestepper,
// which splits the time by stage, then puts all to sleep, times that too and wakes them. Ball
// shoots a small sphere over a mesh again and again. Beside the speed, both print signs of a
// broken simulation, such as boxes sunk into each other or balls under the ground, so that a gain
// in speed can be judged with them.
constexpr float dt = 1 / 60.0f;

// ---- The scenes ----

struct Contacts {
    float friction;
    float recoveryVelocity;

    void Initialize(Simulation&) {}
    // At least one of the two must be dynamic, so pairs of bodies that contacts can't move are
    // dropped early.
    bool AllowContactGeneration(int, CollidableReference a, CollidableReference b) {
        return a.Mobility() == CollidableMobility::Dynamic || b.Mobility() == CollidableMobility::Dynamic;
    }
    bool AllowContactGeneration(int, const CollidablePair&, int, int) { return true; }
    template <class Manifold>
    bool ConfigureContactManifold(int, const CollidablePair&, Manifold&, PairMaterialProperties& material) {
        material = {friction, recoveryVelocity, {30, 1}};
        return true;
    }
    void ConfigureContactManifold(int, const CollidablePair&, int, int, ConvexContactManifold&) {}
    void Dispose() {}
};

struct Gravity {
    // Worked out once a step and then only read by IntegrateVelocity, -0.167 for a step of a
    // sixtieth of a second.
    float change = 0;

    TorvekPhysics::AngularIntegrationMode AngularIntegrationMode() const {
        return TorvekPhysics::AngularIntegrationMode::Nonconserving;
    }
    void PrepareForIntegration(float step) { change = -10 * step; }
    void IntegrateVelocity(int, const RigidPose&, const BodyInertia& inertia, int, BodyVelocity& velocity) const {
        // An inverse mass of 0 means a body that forces don't move, so gravity passes it over.
        if (inertia.InverseMass > 0) velocity.Linear.y += change;
    }
};

// Runs the stages one by one and adds up what each takes.
class StopwatchTimestepper final : public ITimestepper {
public:
    // In the order of the lap numbers in Timestep; a new stage needs a name, a place in the sums
    // and a lap.
    static constexpr const char* names[] = {"move", "trees", "pairs", "flush", "solve", "tidy"};
    // Sums over all steps so far. Pit prints them before it steps the sleeping boxes, so those
    // don't count.
    double milliseconds[6]{};

    void Timestep(Simulation& simulation, float step, IThreadDispatcher* threads) override {
        double last = Now();
        const auto lap = [&](int stage) {
            const double now = Now();
            // A lap starts at the very moment the last one ended, so the stages add up to the
            // whole step without gaps.
            milliseconds[stage] += now - std::exchange(last, now);
        };
        // The order matters: the trees need the new bounding boxes, the pairs come from the trees,
        // and the solver needs the contacts that the flush has put in place.
        simulation.IntegrateBodiesAndUpdateBoundingBoxes(step, threads);
        lap(0);
        simulation.BroadPhase.Update(threads);
        lap(1);
        simulation.NarrowPhase->DispatchOverlaps(step, threads);
        lap(2);
        simulation.NarrowPhase->Flush(false);
        lap(3);
        simulation.Solve(step, threads);
        lap(4);
        simulation.IncrementallyOptimizeDataStructures();
        lap(5);
    }
};

BodyInertia UnitInertia(float inverseInertia) {
    BodyInertia inertia;
    inertia.InverseMass = 1;
    // Only the diagonal is set. For a mass of 1, a unit cube has an inertia of 1/6, hence the 6 in
    // AddPits, and a ball of radius 0.05 has 0.001, hence the 1000 in Ball.
    inertia.InverseInertiaTensor = {inverseInertia, 0, inverseInertia, 0, 0, inverseInertia};
    return inertia;
}

// How deep two unit cubes overlap, by the axes of both and their cross products; negative when they are apart.
float Overlap(const RigidPose& a, const RigidPose& b) {
    // Room for three axes of each cube and nine cross products.
    float3 axes[15];
    int count = 0;
    for (const RigidPose* pose : {&a, &b}) {
        for (const float3 axis : {float3{1, 0, 0}, float3{0, 1, 0}, float3{0, 0, 1}}) {
            axes[count++] = Rotate(pose->Orientation, axis);
        }
    }
    for (int i = 0; i < 3; ++i) {
        for (int k = 3; k < 6; ++k) {
            const float3 cross = Cross(axes[i], axes[k]);
            // Edges that are nearly parallel have a cross product close to zero, which can't be
            // normalised. Such an axis isn't needed, since the cubes' own axes cover the case.
            if (LengthSquared(cross) > 1e-4f) axes[count++] = Normalize(cross);
        }
    }
    float least = 10;
    for (int i = 0; i < count; ++i) {
        float reach = 0;
        // Adds up half the width of both cubes along the axis. For two that are aligned this is 1,
        // so centres 0.9 apart give an overlap of 0.1.
        for (int k = 0; k < 6; ++k) reach += 0.5f * std::abs(Dot(axes[i], axes[k]));
        least = std::min(least, reach - std::abs(Dot(b.Position - a.Position, axes[i])));
    }
    return least;
}

// Pits with 5,000 boxes each, in a row.
constexpr int boxesInPit = 5000;
// A pit's walls end 12 from its centre, which leaves 6 between those of two neighbours.
constexpr float pitDistance = 30;

void AddPits(Simulation& simulation, int pitCount) {
    constexpr float margin = 0.03f;
    simulation.Statics.Add({RigidPose({0, -1, 0}), {simulation.Shapes.Add(Box(200, 2, 200)), margin, {}}});
    const TypedIndex wall = simulation.Shapes.Add(Box(2, 100, 24)), box = simulation.Shapes.Add(Box(1, 1, 1));
    // Four walls for each pit: i % 4 is the quarter turn and i / 4 the pit. The walls are 2 thick
    // and centred 11 out, so the inside reaches 10 to each side.
    for (int i = 0; i < 4 * pitCount; ++i) {
        const quaternion turn = AxisAngle({0, 1, 0}, float(i % 4) * 1.5707964f);
        const float3 centre = Rotate(turn, {11, 50, 0}) + float3{pitDistance * float(i / 4), 0, 0};
        simulation.Statics.Add({RigidPose(centre, turn), {wall, margin, {}}});
    }
    for (int i = 0; i < boxesInPit * pitCount; ++i) {
        // A layer has 16 by 16 boxes, so box 300 of a pit is at x 12, z 2 in layer 1, and 5000
        // boxes make 20 layers.
        const int k = i % boxesInPit, x = k % 16, z = k / 16 % 16, y = k / 256;
        // The boxes start 1.15 apart in a layer and 1.2 in height, so none overlap at first. Each
        // layer is shifted by 0, 0.1 or 0.2, so they don't stand in straight columns.
        simulation.Bodies.Add(BodyDescription::CreateDynamic(
            {1.15f * float(x) - 8.6f + 0.1f * float(y % 3) + pitDistance * float(i / boxesInPit),
             0.6f + 1.2f * float(y), 1.15f * float(z) - 8.6f},
            UnitInertia(6), {box, margin, {}}, {-1, 32}));
    }
}

// Asks the tree for pairs whose bounding boxes meet instead of comparing all 12.5 million pairs of
// a pit. It measures unit cubes, so no other bodies may be awake, and starts at 0, so cubes that
// are apart don't count.
float DeepestOverlap(const Simulation& simulation, BufferPool& pool) {
    struct Pairs {
        const Simulation& simulation;
        float deepest = 0;

        void Handle(int leafA, int leafB) {
            const auto pose = [&](int leaf) -> const RigidPose& {
                return simulation.GetPoseAndShape(simulation.BroadPhase.activeLeaves[leaf]).Pose;
            };
            deepest = std::max(deepest, Overlap(pose(leafA), pose(leafB)));
        }
    } pairs{simulation};
    simulation.BroadPhase.ActiveTree.GetSelfOverlaps(pool, pairs);
    return pairs.deepest;
}

// Reads the active bodies, so it must be called before they are put to sleep.
int CountOutside(const Simulation& simulation, int boxCount) {
    int outside = 0;
    for (int i = 0; i < boxCount; ++i) {
        const float3 p = simulation.Bodies.ActiveSet().Poses[i].Position;
        // The centre of the nearest pit: x = 34 rounds to 30 and so lies 4 from the middle.
        const float pit = std::round(p.x / pitDistance) * pitDistance;
        // Written as a negated test so that a position that is not a number counts as outside too.
        outside += !(std::abs(p.x - pit) < 10 && std::abs(p.z) < 10 && p.y > 0);
    }
    return outside;
}

// With these settings the boxes soon lie still, which saves more than fewer iterations would.
void Pit(IThreadDispatcher* threads, int workers, int pitCount) {
    constexpr int steps = 300, iterations = 5;
    const int boxCount = boxesInPit * pitCount;
    // Declared before the simulation, which takes memory from it, and so destroyed after it.
    BufferPool pool;
    auto watch = std::make_unique<StopwatchTimestepper>();
    // Kept because the pointer moves into the simulation. It is valid as long as the simulation
    // lives.
    const StopwatchTimestepper& times = *watch;
    const auto simulation = Simulation::Create(pool, Contacts{0.5f, 1}, Gravity(), std::move(watch), iterations, 64);
    AddPits(*simulation, pitCount);

    const double yardBefore = MillisecondsPerYard();
    const double start = Now();
    for (int i = 0; i < steps; ++i) simulation->Timestep(dt, threads);
    const double mean = (Now() - start) / steps;
    const double yard = (yardBefore + MillisecondsPerYard()) / 2;
    std::printf("pit of %d, %d workers: %.3f yards (%.3f ms of %.3f)", boxCount, workers, mean / yard, mean, yard);
    for (int i = 0; i < 6; ++i) std::printf("  %s %.3f", times.names[i], times.milliseconds[i] / steps);
    std::printf("  deepest overlap %.3f, %d outside", DeepestOverlap(*simulation, pool),
                CountOutside(*simulation, boxCount));

    // Sleep is called until no body is active, as one call needn't take them all.
    const double awake = Now();
    while (simulation->Bodies.ActiveSet().Count > 0) simulation->Sleeper.Sleep(0);
    const double asleep = Now();
    for (int i = 0; i < steps; ++i) simulation->Timestep(dt, threads);
    const double waking = Now();
    // Counts on the boxes having the handles 0 to boxCount - 1; they are the only bodies added.
    for (int i = 0; i < boxCount; ++i) simulation->Bodies.GetBodyReference({i}).SetAwake(true);
    std::printf("  asleep %.4f (after %.1f, awake again in %.1f)\n", (waking - asleep) / steps, asleep - awake,
                Now() - waking);
}

// Gives the mesh its heights and later tells whether a ball has fallen through it.
float Ground(float x, float z) {
    return 1.5f * std::sin(0.05f * x) * std::cos(0.043f * z) + 0.2f * std::sin(0.31f * x + 0.2f * z);
}

void Ball() {
    constexpr int squares = 110, shots = 400, stepsPerShot = 600;
    constexpr float size = 320;
    BufferPool pool;
    const auto simulation = Simulation::Create(pool, Contacts{0.5f, 2}, Gravity(), nullptr, 8, 64);
    Buffer<Triangle> triangles = pool.Take<Triangle>(squares * squares * 2);
    const auto corner = [&](int x, int z) {
        const float px = (float(x) / squares - 0.5f) * size, pz = (float(z) / squares - 0.5f) * size;
        return float3{px, Ground(px, pz), pz};
    };
    for (int i = 0; i < squares * squares; ++i) {
        const int x = i % squares, z = i / squares;
        // Both triangles run round in the same direction, so they face the same side.
        triangles[2 * i] = {corner(x, z), corner(x + 1, z), corner(x, z + 1)};
        triangles[2 * i + 1] = {corner(x + 1, z), corner(x + 1, z + 1), corner(x, z + 1)};
    }
    simulation->Statics.Add({RigidPose(), {simulation->Shapes.Add(Mesh(triangles, {1, 1, 1}, pool)), 0.1f, {}}});
    // At 35 metres a second the ball moves 0.59 in a step, almost six times its width, and could
    // pass through the ground between two steps. That is why its detection is continuous.
    BodyDescription description = BodyDescription::CreateDynamic(
        {}, UnitInertia(1000),
        {simulation->Shapes.Add(Sphere(0.05f)), 0.001f, ContinuousDetectionSettings::Continuous(0.001f, 0.001f)},
        {-1, 32});
    const BodyReference ball = simulation->Bodies.GetBodyReference(simulation->Bodies.Add(description));

    const double yardBefore = MillisecondsPerYard();
    int lost = 0;
    double milliseconds = 0;
    for (int shot = 0; shot < shots; ++shot) {
        // Pose and velocity are both replaced, so nothing of the last shot remains. The places
        // repeat after 40 shots and the sideways speeds after 7, which gives 280 different shots.
        ball.Pose() = RigidPose({-140, 3, 3 * float(shot % 40) - 60});
        ball.Velocity() = BodyVelocity({25, 25, float(shot % 7 - 3)});
        const double start = Now();
        for (int i = 0; i < stepsPerShot; ++i) simulation->Timestep(dt);
        milliseconds += Now() - start;
        const float3 end = ball.Pose().Position;
        // Judged only where the mesh lies. The 0.1 allows for flat triangles that differ from the
        // curved formula, and the negation also counts a height that is not a number.
        lost += std::abs(end.x) < size / 2 && std::abs(end.z) < size / 2 && !(end.y > Ground(end.x, end.z) - 0.1f);
    }
    const double yard = (yardBefore + MillisecondsPerYard()) / 2;
    const double stepsPerYard = shots * stepsPerShot / milliseconds * yard;
    std::printf("ball: %.0f steps a yard (%.3f us a step, %.3f ms a yard), %d of %d shots under the ground\n",
                stepsPerYard, milliseconds * 1000 / (shots * stepsPerShot), yard, lost, shots);
}

}  // namespace

int main(int argumentCount, char** arguments) {
    const char* const scene = argumentCount > 1 ? arguments[1] : "";
    std::vector<int> workerCounts;
    for (int i = 2; i < argumentCount; ++i) workerCounts.push_back(std::atoi(arguments[i]));
    if (workerCounts.empty()) workerCounts = {0, 4, 8};

    // Each scene is skipped only if the other is named, so no name, or an unknown one, runs both.
    if (std::strcmp(scene, "ball") != 0) {
        for (const int workers : workerCounts) {
            std::unique_ptr<Pendra::Physics::GolfThreadDispatcher> threads;
            if (workers > 0) threads = std::make_unique<Pendra::Physics::GolfThreadDispatcher>(workers);
            Pit(threads.get(), workers, 1);
        }
        // Two pits on the calling thread, whatever worker counts were given, show how the cost
        // grows with twice the boxes.
        Pit(nullptr, 0, 2);
    }
    if (std::strcmp(scene, "pit") != 0) Ball();
}
