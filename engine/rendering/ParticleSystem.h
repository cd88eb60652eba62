// Plays a particle effect at the object's place.
#pragma once

#include <random>

#include "engine/rendering/ParticleEffect.h"
#include "engine/rendering/Renderer.h"

namespace Pendra::Engine {

class ParticleSystem : public Renderer {
public:
    Ref<ParticleEffect> Effect() const { return effect; }
    void SetEffect(Ref<ParticleEffect> value) { effect = value; }

    // From the beginning; particles that are in the air stay there.
    void Play();
    // No new particles begin.
    void Stop() { playing = false; }
    void Clear() { particles.clear(); }
    // Begins that many at once, whether it plays or not.
    void Emit(int count);

    bool IsPlaying() const { return playing; }
    // Plays, or has particles in the air.
    bool IsAlive() const { return playing || !particles.empty(); }
    int ParticleCount() const { return static_cast<int>(particles.size()); }

    void Collect(const View& view, std::vector<DrawItem>& items) override;

    static constexpr auto Fields() {
        return FieldsOf<Renderer>(Field{"effect", &ParticleSystem::effect},
                                  Field{"playOnAwake", &ParticleSystem::playOnAwake});
    }

protected:
    void OnEnable() override;
    void OnDisable() override;
    const Engine::Material& DefaultMaterial() const override;

private:
    struct Particle {
        float3 position{}, velocity{};
        float age = 0, lifetime = 1, size = 1, rotation = 0, spin = 0;  // angles in radians
        Color tint;
    };

    void LateUpdate() override;
    float Random(float from, float to);
    float Random(const RandomRange& range) { return Random(range.minimum, range.maximum); }
    Particle NewParticle();
    void BuildMesh();

    Ref<ParticleEffect> effect;
    bool playOnAwake = true;

    bool playing = false;
    float time = 0;     // since Play, or since the last loop began
    float pending = 0;  // part of the next particle
    std::vector<Particle> particles;
    std::minstd_rand random;
    Mesh mesh;
};

}  // namespace Pendra::Engine
