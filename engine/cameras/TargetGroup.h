// Keeps its object at the weighted centre of several others, so that a camera can look at all of them.
#pragma once

#include <vector>

#include "engine/ListedComponent.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

class TargetGroup : public ListedComponent<TargetGroup> {
public:
    struct Target {
        Ref<Engine::Transform> target;
        float weight = 1;
        float radius = 0;  // of the thing around its centre

        static constexpr auto Fields() {
            return FieldsOf(Field{"target", &Target::target}, Field{"weight", &Target::weight}.Between(0, 1e6),
                            Field{"radius", &Target::radius}.Between(0, 1e6));
        }
    };

    std::vector<Target> Targets;

    // Moves the object now; every frame does it before the cameras are placed. Without any weight it stays.
    void UpdateCenter();
    // Of the ball around the object that holds all targets with their radii.
    float Radius() const;

    static constexpr auto Fields() { return FieldsOf<Component>(Field{"targets", &TargetGroup::Targets}); }
};

}  // namespace Pendra::Engine
