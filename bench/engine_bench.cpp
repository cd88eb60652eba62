// What the objects of a scene cost: in each frame, and when they are made.
#include <benchmark/benchmark.h>

#include "engine/Application.h"
#include "engine/ComponentRegistry.h"
#include "engine/SceneManager.h"

namespace Pendra::Engine {
namespace {

// As most components of a scene: it has fields, but no hook of the frame.
struct Idle : Component {
    float height = 1;
    Ref<Engine::Transform> neighbour;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"height", &Idle::height}, Field{"neighbour", &Idle::neighbour});
    }
    void Awake() override { ++height; }
};

struct Busy : Component {
    float turns = 0;
    void Update() override { turns += 0.5f; }
};

// A frame with 1000 components that are updated, beside so many objects that are not.
void Frame(benchmark::State& state) {
    Application::Reset();
    for (int i = 0; i < 1000; ++i) {
        GameObject::Create("Busy").AddComponent<Busy>();
    }
    for (int i = 0; i < state.range(0); ++i) {
        GameObject::Create("Idle").AddComponent<Idle>();
    }
    for (auto _ : state) {
        Application::PlayFrame(1.0f / 60);
    }
    Application::Reset();
}
BENCHMARK(Frame)->Arg(0)->Arg(20000)->Unit(benchmark::kMicrosecond);

// So many copies of a template of 50 objects, each with a component that refers to another of them.
void InstantiateTemplate(benchmark::State& state) {
    Application::Reset();
    ComponentRegistry::Register<Idle>();
    GameObject& original = GameObject::Create("Template");
    original.SetActive(false);
    Transform* last = &original.Transform();
    last->GameObject().AddComponent<Idle>();
    for (int i = 1; i < 50; ++i) {
        Transform& next = GameObject::Create("Part", i % 7 == 0 ? last : &original.Transform()).Transform();
        next.GameObject().AddComponent<Idle>().neighbour = last;
        last = &next;
    }
    for (auto _ : state) {
        for (int i = 0; i < state.range(0); ++i) {
            Instantiate(original).SetActive(true);
        }
        state.PauseTiming();
        for (GameObject* object : SceneManager::ActiveScene().RootObjects()) {
            if (object != &original) {
                Destroy(*object);
            }
        }
        Application::PlayFrame(0);
        state.ResumeTiming();
    }
    state.SetComplexityN(state.range(0));
    Application::Reset();
}
BENCHMARK(InstantiateTemplate)->RangeMultiplier(10)->Range(1, 1000)->Unit(benchmark::kMicrosecond)->Complexity();

void GetComponent(benchmark::State& state) {
    Application::Reset();
    GameObject& object = GameObject::Create("Object");
    for (int i = 0; i < 4; ++i) {
        object.AddComponent<Idle>();
    }
    object.AddComponent<Busy>();
    for (auto _ : state) {
        benchmark::DoNotOptimize(object.GetComponent<Busy>());
    }
    Application::Reset();
}
BENCHMARK(GetComponent);

}  // namespace
}  // namespace Pendra::Engine
