// What a particle system throws into the air, as a data asset: dust, splashes, confetti, sparks.
#pragma once

#include "base/Enums.h"
#include "engine/DataAsset.h"
#include "engine/rendering/Gradient.h"
#include "engine/rendering/Material.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

// A value drawn anew for each particle, evenly between both ends.
struct RandomRange {
    float minimum = 1, maximum = 1;

    static constexpr auto Fields() {
        return FieldsOf(Field{"minimum", &RandomRange::minimum}, Field{"maximum", &RandomRange::maximum});
    }
};

// Where particles begin and which way they fly, about the object's forward axis.
enum class EmitterShape {
    Cone,   // from a disc, spreading by the angle
    Ball,   // from inside a ball, away from its middle
    Plane,  // from a disc, straight ahead
};
constexpr auto NamesOf(EmitterShape) {
    return EnumNames(EmitterShape::Cone, "Cone", "Ball", "Plane");
}

class ParticleEffect : public DataAsset {
public:
    float duration = 1;  // seconds in which particles begin
    bool loops = false;
    float rate = 0;     // particles a second
    int burst = 0;      // particles that begin at once
    int maximum = 300;  // alive at a time

    EmitterShape shape = EmitterShape::Cone;
    float radius = 0;
    float angle = 20;  // degrees between the axis and the outermost way

    RandomRange lifetime, speed, size{0.2f, 0.2f};
    RandomRange rotation{0, 0}, spin{0, 0};  // degrees, and degrees a second
    float endSize = 1;                       // at the end of a life, times the size at its start
    Gradient colors;                         // over a life
    std::vector<Color> tints;                // one is drawn for each particle; none is white
    float gravity = 0;                       // metres a second squared, downwards
    float drag = 0;                          // share of the speed that is lost in a second
    bool movesWithObject = false;
    Ref<Material> material;  // none: the shader Billboard

    static constexpr auto Fields() {
        return FieldsOf<DataAsset>(
            Field{"duration", &ParticleEffect::duration}.Between(0.001, 1e6), Field{"loops", &ParticleEffect::loops},
            Field{"rate", &ParticleEffect::rate}.Between(0, 1e5),
            Field{"burst", &ParticleEffect::burst}.Between(0, 10000),
            Field{"maximum", &ParticleEffect::maximum}.Between(0, 10000), Field{"shape", &ParticleEffect::shape},
            Field{"radius", &ParticleEffect::radius}, Field{"angle", &ParticleEffect::angle}.Between(0, 180),
            Field{"lifetime", &ParticleEffect::lifetime}, Field{"speed", &ParticleEffect::speed},
            Field{"size", &ParticleEffect::size}, Field{"rotation", &ParticleEffect::rotation},
            Field{"spin", &ParticleEffect::spin}, Field{"endSize", &ParticleEffect::endSize},
            Field{"colors", &ParticleEffect::colors}, Field{"tints", &ParticleEffect::tints},
            Field{"gravity", &ParticleEffect::gravity}, Field{"drag", &ParticleEffect::drag}.Between(0, 1000),
            Field{"movesWithObject", &ParticleEffect::movesWithObject}, Field{"material", &ParticleEffect::material});
    }
};

}  // namespace Pendra::Engine
