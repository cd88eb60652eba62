/*
 * Checks pools through PoolingSystem: which copy is used next, how many lie idle, and what becomes
 * of copies when their scene or the system goes. Each test gets a new fixture with a scene, a
 * system and one template, whose pool is made on first use. Refs are held where an object is to be
 * destroyed, since they turn false then.
 */
#include <gtest/gtest.h>

#include "core/pooling/PoolingSystem.h"
#include "core/singletons/TestSystems.h"
#include "engine/ComponentRegistry.h"

namespace Pendra::Pooling {
namespace {

using Engine::GameObject;

class Spectator : public Engine::Component {};

struct Pools : testing::Test {
    Pools() { Engine::ComponentRegistry::Register<Pooled, Spectator>(); }

    Engine::TestScene scene;
    PoolingSystem& system = Utilities::AddSystem<PoolingSystem>(scene);
    GameObject& original = scene.AddObject("Spectator");
};

TEST_F(Pools, UseTheCopyAgainThatCameBackLast) {
    GameObject& stand = scene.AddObject("Stand");
    stand.Transform().SetPosition({10, 0, 0});
    GameObject& first = system.Get(original, float3{1, 2, 3}, quaternion{});
    GameObject& second = system.Get(original, stand.Transform());
    EXPECT_NE(&first, &second);
    EXPECT_EQ(first.Transform().Position(), (float3{1, 2, 3}));
    EXPECT_EQ(second.Transform().Parent(), &stand.Transform());

    Pool::RecycleOrDestroy(first);
    Pool::RecycleOrDestroy(second);
    EXPECT_FALSE(second.ActiveSelf());
    EXPECT_EQ(second.Transform().Parent(), nullptr);

    // The copies come out in the reverse order of their return: second, then first.
    EXPECT_EQ(&system.Get(original), &second);
    EXPECT_TRUE(second.ActiveSelf());
    EXPECT_EQ(&system.Get(original), &first);
}

TEST_F(Pools, CopyReturnedTwiceHasOneUserOnly) {
    GameObject& copy = system.Get(original);
    Pool::RecycleOrDestroy(copy);
    Pool::RecycleOrDestroy(copy);
    // Both results are in use at once; had the double return listed the copy twice, both calls
    // would give the same object.
    EXPECT_NE(&system.Get(original), &system.Get(original));
}

TEST_F(Pools, HoldWhatTheyAreToldTo) {
    Pool* pool = system.Register(&original, 5);
    EXPECT_EQ(pool->Size(), 5);
    EXPECT_EQ(system.Register(&original, 1), nullptr);
    EXPECT_EQ(system.Register(nullptr), nullptr);
    pool->SetSize(2);
    EXPECT_EQ(pool->Size(), 2);
    pool->DestroyInstance();
    EXPECT_EQ(pool->Size(), 1);
    GameObject& copy = pool->Get();
    EXPECT_EQ(pool->Size(), 0);
    EXPECT_THROW(system.Get(copy), std::invalid_argument);
}

TEST_F(Pools, OutliveTheSceneOfTheirCopies) {
    Engine::Scene& hole = Engine::SceneManager::Create("Hole");
    Engine::Scene& before = Engine::SceneManager::ActiveScene();
    Engine::SceneManager::SetActiveScene(hole);
    // The copy is made and returned while Hole is the active scene, so it is lost with that scene,
    // and the last Get has to drop the dead entry and make a new copy.
    Pool::RecycleOrDestroy(system.Get(original));
    Engine::SceneManager::SetActiveScene(before);
    Engine::SceneManager::Unload(hole);
    scene.PlayFrame();
    EXPECT_TRUE(system.Get(original).ActiveInHierarchy());
}

TEST_F(Pools, LeaveTheirCopiesInUseBehind) {
    // Must precede the first Get: copies are made from the template as it is then, and the typed
    // Get dereferences the component found on the copy.
    auto& spectator = original.AddComponent<Spectator>();
    const Ref used = &system.Get(spectator);
    const Ref idle = &system.Get(original);
    Pool::RecycleOrDestroy(*idle);

    Destroy(system.GameObject());
    EXPECT_TRUE(used);
    EXPECT_FALSE(idle);
    scene.PlayFrame();
    Pool::RecycleOrDestroy(*used);
    EXPECT_FALSE(used);
}

TEST_F(Pools, DestroyWhatComesFromNone) {
    const Ref object = &scene.AddObject();
    Pool::RecycleOrDestroy(*object);
    EXPECT_FALSE(object);
}

}  // namespace
}  // namespace Pendra::Pooling
