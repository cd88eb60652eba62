// Hooks that do to one another whatever comes to their mind. Nothing is expected but that the engine survives it and
// frees every component; the sanitizers see the rest.
#include <gtest/gtest.h>

#include <random>

#include "engine/ComponentRegistry.h"
#include "engine/TestScene.h"

namespace Pendra::Engine {
namespace {

// A component whose hooks, routines and events all lead to Act, which picks a random object and
// does a random deed to it. Since deeds set off further hooks, they nest inside one another.
// Constructor and destructor keep the count of living ones, by which the test finds leaks.
class Rioter : public Component {
public:
    Rioter() { ++count; }
    ~Rioter() override { --count; }

    // The random numbers depend on the seed alone, so a failing seed can be played again.
    static void Begin(unsigned seed) {
        random.seed(seed);
        objects.clear();
    }
    // They end one another fast.
    static void BringMore() {
        // Drops the references whose objects are gone, so that Act finds living ones more often.
        std::erase(objects, nullptr);
        for (int i = 0; i < 20; ++i) {
            AddAnother(nullptr);
        }
    }

    static inline int count = 0;

private:
    static int Roll(std::size_t sides) { return static_cast<int>(random() % sides); }

    static void AddAnother(Engine::Transform* parent) {
        Engine::GameObject& object = Engine::GameObject::Create("Rioter", parent);
        // Has to come before AddComponent, whose hooks may call Act at once: Act rolls over the
        // size of this list, which must not be 0.
        objects.push_back(&object);
        object.AddComponent<Rioter>();
    }

    void Act() {
        // A copy of the Ref, not a reference into the list: the deed may add objects and so move
        // the list's elements.
        const Ref<Engine::GameObject> object = objects[static_cast<std::size_t>(Roll(objects.size()))];
        Rioter* other = object ? object->GetComponent<Rioter>() : nullptr;
        // Six deeds may nest, at depths 0 to 5; without a limit hooks could call one another until
        // the stack is full.
        if (!other || depth > 5) {
            return;
        }
        ++depth;
        try {
            Do(Roll(13), *object, *other);
        } catch (const std::logic_error&) {  // what is destroyed can't be moved or copied
        }
        --depth;
    }

    // Roll(13) gives 0 to 12, and 12 ends in the default case.
    void Do(int deed, Engine::GameObject& object, Rioter& other) {
        switch (deed) {
            case 0:
                return Destroy(object);
            case 1:
                return Destroy(other);
            case 2:
                return object.SetActive(Roll(2) == 0);
            case 3:
                return other.SetEnabled(Roll(2) == 0);
            case 4:
                return AddAnother(Roll(2) == 0 ? &object.Transform() : nullptr);
            case 5:
                return Transform().SetParent(&object.Transform());
            case 6:
                return SceneManager::DontDestroyOnLoad(object);
            case 7:
                if (Roll(20) == 0) SceneManager::Unload(SceneManager::ActiveScene());
                return;
            case 8:
                return other.StopAllRoutines();
            case 9:
                return other.event.Raise();
            case 10:
                other.event.Add(this, &Rioter::Act);
                return;
            case 11:
                if (other.IsActiveAndEnabled()) other.StartRoutine(other.Wander(3));
                return;
            default:
                // Copying brings whole trees along, so the limit is checked before and may be
                // exceeded by the last copy.
                if (count < 200) objects.push_back(&Instantiate(object));
        }
    }

    // Waits for a frame before each deed and then awaits a shorter walk. Undisturbed, Wander(1)
    // acts once, Wander(2) 3 times and Wander(3) 7 times; Wander(0) ends at once.
    Routine Wander(int steps) {
        for (; steps > 0; --steps) {
            co_await NextFrame();
            Act();
            co_await Wander(steps - 1);
        }
    }

    void Awake() override { Act(); }
    void OnEnable() override { Act(); }
    void Start() override { Act(); }
    void FixedUpdate() override { Act(); }
    void Update() override { Act(); }
    void OnDisable() override { Act(); }
    void OnDestroy() override { Act(); }

    static inline std::mt19937 random;
    static inline std::vector<Ref<Engine::GameObject>> objects;
    // Shared by all rioters, as a chain of deeds runs through many of them.
    static inline int depth = 0;

    Event<> event;
};

TEST(Unrest, HarmsNothingButTheRioters) {
    ComponentRegistry::Register<Rioter>();
    for (unsigned seed = 0; seed < 300; ++seed) {
        {
            TestScene scene;
            Rioter::Begin(seed);
            for (int frame = 0; frame < 20; ++frame) {
                Rioter::BringMore();
                scene.PlayFrame();
            }
        }
        Application::Reset();  // also what their last hooks made
        ASSERT_EQ(Rioter::count, 0) << "seed " << seed;
    }
}

}  // namespace
}  // namespace Pendra::Engine
