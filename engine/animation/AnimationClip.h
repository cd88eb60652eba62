// Movements as designers write them: a few key poses, joined by smooth curves.
//
//     {"AnimationClip": {
//         "length": 1.2, "loops": true,
//         "events": [{"time": 0.4, "name": "Step"}],
//         "keys": [{"time": 0, "pose": {"Hips": {"position": [0, 0.8, 0]}, "Head": {"rotation": [10, 0, 0]}}},
//                  {"time": 0.6, "pose": {"Hips": {"position": [0, 0.77, 0]}}, "values": {"Smile": 1}}]}}
//
// A key sets what it names; everything else passes through it on the way between its own keys.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/DataAsset.h"
#include "engine/animation/AnimationCurve.h"
#include "math/Vectors.h"

namespace Pendra::Engine {

struct ClipEvent {
    float time = 0;
    std::string name;

    static constexpr auto Fields() {
        return FieldsOf(Field{"time", &ClipEvent::time}.Between(0, 3600), Field{"name", &ClipEvent::name});
    }
};

class AnimationClip : public DataAsset {
public:
    enum class Part { Position, Rotation, Scale };  // the rotation in degrees

    // What the clip says of one thing: of a bone in its parent's space, or of a named value.
    struct Track {
        std::string name;
        Part part{};
        std::vector<AnimationCurve> curves;  // x, y and z; only one for a value

        float3 At(float time) const {
            return {curves[0].Evaluate(time), curves[1].Evaluate(time), curves[2].Evaluate(time)};
        }
    };

    float Length() const { return length; }
    bool Loops() const { return loops; }
    const std::vector<ClipEvent>& Events() const { return events; }  // by time
    const std::vector<Track>& Bones() const { return bones; }
    const std::vector<Track>& Values() const { return values; }

    // As it stands in files.
    struct BoneKey {
        std::optional<float3> position, rotation, scale;

        static constexpr auto Fields() {
            return FieldsOf(Field{"position", &BoneKey::position}, Field{"rotation", &BoneKey::rotation},
                            Field{"scale", &BoneKey::scale});
        }
    };
    struct Key {
        float time = 0;
        std::map<std::string, BoneKey> pose;
        std::map<std::string, float> values;

        static constexpr auto Fields() {
            return FieldsOf(Field{"time", &Key::time}.Between(0, 3600), Field{"pose", &Key::pose},
                            Field{"values", &Key::values});
        }
    };
    struct Description {
        float length = 1;
        bool loops = false;
        std::vector<ClipEvent> events;
        std::vector<Key> keys;

        static constexpr auto Fields() {
            return FieldsOf(Field{"length", &Description::length}.Between(0.01, 3600),
                            Field{"loops", &Description::loops}, Field{"events", &Description::events},
                            Field{"keys", &Description::keys});
        }
    };

    // Replaces everything but the name. Keys and events may come in any order.
    void Describe(Description description);

private:
    float length = 1;
    bool loops = false;
    std::vector<ClipEvent> events;
    std::vector<Track> bones, values;
};

}  // namespace Pendra::Engine
