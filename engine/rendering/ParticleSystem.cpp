/*
 * Simulates particles on the processor and turns them into one mesh of quads when a view collects
 * its items. Play and LateUpdate add particles through Emit, which keeps to the effect's maximum;
 * LateUpdate also ages, moves and removes them. Positions are in the object's space if the effect
 * moves with the object and in the world otherwise, a choice that NewParticle and Collect both
 * have to follow. Without an effect, nothing begins, moves or is drawn.
 */
#include "engine/rendering/ParticleSystem.h"

#include <algorithm>
#include <numbers>

#include "engine/Clock.h"
#include "engine/Transform.h"

namespace Pendra::Engine {

namespace {

constexpr float toRadians = std::numbers::pi_v<float> / 180;

}  // namespace

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    SetCastsShadows(false);
    if (playOnAwake) Play();
}

// Clearing here means that a system enabled again starts with no particles left from before.
void ParticleSystem::OnDisable() {
    Stop();
    Clear();
    Renderer::OnDisable();
}

void ParticleSystem::Play() {
    if (!effect) return;
    playing = true;
    time = pending = 0;
    Emit(effect->burst);
}

// Both ends can be drawn, since the generator's smallest and largest numbers map to exactly 0 and
// 1.
float ParticleSystem::Random(float from, float to) {
    constexpr float range = static_cast<float>(std::minstd_rand::max() - std::minstd_rand::min());
    return Lerp(from, to, static_cast<float>(random() - std::minstd_rand::min()) / range);
}

void ParticleSystem::Emit(int count) {
    if (!effect) return;
    // Room is measured once, before the list grows. Particles beyond it are dropped, not kept for
    // later.
    const auto room = std::max(effect->maximum - ParticleCount(), 0);
    for (int i = 0; i < std::min(count, room); ++i) particles.push_back(NewParticle());
}

ParticleSystem::Particle ParticleSystem::NewParticle() {
    const float turn = Random(0, 2 * std::numbers::pi_v<float>);
    const float3 outward{std::cos(turn), std::sin(turn), 0};
    Particle particle;
    float3 direction{0, 0, 1};
    switch (effect->shape) {
        case EmitterShape::Cone: {
            // The square root evens out the spread over a disc, whose area grows with the square
            // of the radius; without it particles would crowd around the axis.
            const float tilt = effect->angle * toRadians * std::sqrt(Random(0, 1));
            particle.position = outward * (effect->radius * std::sqrt(Random(0, 1)));
            direction = outward * std::sin(tilt) + float3{0, 0, std::cos(tilt)};
            break;
        }
        case EmitterShape::Ball: {
            // An even height together with an even turn gives directions spread evenly over the
            // sphere. The cube root below does the same for the volume, which grows with the cube
            // of the radius.
            const float height = Random(-1, 1);
            direction = outward * std::sqrt(1 - height * height) + float3{0, 0, height};
            particle.position = direction * (effect->radius * std::cbrt(Random(0, 1)));
            break;
        }
        case EmitterShape::Plane:
            particle.position = outward * (effect->radius * std::sqrt(Random(0, 1)));
            break;
    }
    particle.velocity = direction * Random(effect->speed);
    if (!effect->movesWithObject) {
        particle.position = Transform().TransformPoint(particle.position);
        particle.velocity = Transform().TransformDirection(particle.velocity);
    }
    // BuildMesh divides by the lifetime, so it must stay above zero.
    particle.lifetime = std::max(Random(effect->lifetime), 0.001f);
    particle.size = Random(effect->size);
    particle.rotation = Random(effect->rotation) * toRadians;
    particle.spin = Random(effect->spin) * toRadians;
    if (!effect->tints.empty()) {
        const auto last = effect->tints.size() - 1;
        const auto chosen = static_cast<std::size_t>(Random(0, 1) * static_cast<float>(effect->tints.size()));
        // A draw of exactly 1 would give an index one past the end, hence the limit.
        particle.tint = effect->tints[std::min(chosen, last)];
    }
    return particle;
}

void ParticleSystem::LateUpdate() {
    if (!effect) return;
    const float step = Clock::DeltaTime();
    // The exponential makes the loss independent of the frame rate: a drag of 1 keeps about 37
    // percent of the speed after a second, however many steps it took.
    const float kept = std::exp(-effect->drag * step);
    for (Particle& particle : particles) {
        particle.age += step;
        particle.velocity.y -= effect->gravity * step;
        particle.velocity *= kept;
        particle.position += particle.velocity * step;
        particle.rotation += particle.spin * step;
    }
    // Removal comes before Emit so that the places of expired particles can be filled in the same
    // frame.
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });

    if (!playing) return;
    time += step;
    // The fraction is carried over: at a rate of 50 and steps of 0.05 seconds, 2.5 particles are
    // due, so 2 begin now and 3 in the next step.
    pending += effect->rate * step;
    const float whole = std::floor(pending);
    pending -= whole;
    Emit(static_cast<int>(whole));
    if (time >= effect->duration) {
        playing = effect->loops;
        if (playing) {
            // Keeps the overshoot so that loops do not drift: with a duration of 1, a time of 1.03
            // becomes 0.03.
            time = std::fmod(time, effect->duration);
            Emit(effect->burst);
        }
    }
}

void ParticleSystem::BuildMesh() {
    std::vector<float3> middles, corners;
    std::vector<float2> coordinates;
    std::vector<Color32> colors;
    std::vector<std::uint32_t> triangles;
    float largest = 0;
    for (const Particle& particle : particles) {
        const float share = particle.age / particle.lifetime;
        const float half = particle.size * Lerp(1, effect->endSize, share) / 2;
        const float2 right = float2{std::cos(particle.rotation), std::sin(particle.rotation)} * half;
        const float2 up{-right.y, right.x};
        const Color32 color = effect->colors.Evaluate(share) * particle.tint;
        largest = std::max(largest, half);

        const auto first = static_cast<std::uint32_t>(middles.size());
        for (const float2 corner : {float2{-1, -1}, float2{-1, 1}, float2{1, 1}, float2{1, -1}}) {
            const float2 offset = right * corner.x + up * corner.y;
            // All four corners share the particle's middle as their position, and the normals
            // carry the offsets, so a quad has no extent until the shader adds them.
            middles.push_back(particle.position);
            corners.push_back({offset.x, offset.y, 0});
            coordinates.push_back((corner + float2{1, 1}) / 2);
            colors.push_back(color);
        }
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    mesh.SetPositions(middles);
    mesh.SetNormals(corners);
    mesh.SetTextureCoordinates(coordinates);
    mesh.SetColors(colors);
    mesh.SetTriangles(triangles);
    Bounds bounds = Bounds::Around(middles);
    // A corner lies half the size times the square root of 2 from the middle, in whatever
    // direction the quad is turned.
    bounds.extents += float3{1, 1, 1} * (largest * std::numbers::sqrt2_v<float>);
    mesh.SetBounds(bounds);
}

void ParticleSystem::Collect(const View& /*view*/, std::vector<DrawItem>& items) {
    // Leaving early also spares BuildMesh from finding bounds around no points.
    if (particles.empty() || !effect) return;
    BuildMesh();
    items.push_back(ItemOf(mesh, effect->movesWithObject ? Transform().LocalToWorld() : Matrix{}));
}

const Engine::Material& ParticleSystem::DefaultMaterial() const {
    static const Engine::Material billboard("Billboard");
    return effect && effect->material ? *effect->material : billboard;
}

}  // namespace Pendra::Engine
