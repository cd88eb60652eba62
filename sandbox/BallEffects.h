// What is heard and thrown up where the ball is hit, lands, splashes into the water or drops into the hole.
#pragma once

#include "engine/Component.h"
#include "engine/sound/AudioClip.h"
#include "golf/data/PhysicsMaterialData.h"

namespace Pendra::Engine {
class AudioSource;
class ParticleSystem;
}  // namespace Pendra::Engine

namespace Pendra::RD::Oskrel {

class RDPhysicsResearch;

// Its object moves to where something happens.
class BallEffects : public Engine::Component {
public:
    static constexpr auto Fields() {
        using This = BallEffects;
        return FieldsOf<Component>(
            Field{"research", &This::research}.Required(), Field{"grass", &This::grass}.Required(),
            Field{"grassyGrounds", &This::grassyGrounds}.Required(), Field{"dust", &This::dust}.Required(),
            Field{"splash", &This::splash}.Required(), Field{"sound", &This::sound}.Required(),
            Field{"hitClip", &This::hitClip}.Required(), Field{"bounceClip", &This::bounceClip}.Required(),
            Field{"splashClip", &This::splashClip}.Required(), Field{"holeClip", &This::holeClip}.Required());
    }

private:
    void Start() override;
    void MoveToBall();
    void HandleShot();
    void HandleBounce();
    bool IsOnGrass() const;
    void HandleStop();

    Ref<RDPhysicsResearch> research;
    Ref<Engine::ParticleSystem> grass, dust, splash;
    std::vector<Ref<Physics::PhysicsMaterialData>> grassyGrounds;  // the others throw up dust
    Ref<Engine::AudioSource> sound;
    Ref<const Engine::AudioClip> hitClip, bounceClip, splashClip, holeClip;
};

}  // namespace Pendra::RD::Oskrel
