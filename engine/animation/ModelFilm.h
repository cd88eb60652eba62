// A texture that shows a movement moment by moment, taken once from a model. So a crowd of flat figures costs next to
// nothing and still has the same hand as those who play before it.
//
//     {"ModelFilm": {"model": "FanModel", "state": "Clap"}}
#pragma once

#include "engine/rendering/Texture.h"

namespace Pendra::Engine {

class ModelFilm : public Texture {
public:
    struct Description {
        std::string model;             // a template; it faces the viewer
        std::string state;             // of its Animator
        int columns = 8, rows = 4;     // of moments, from the upper left one in reading order
        int width = 64, height = 128;  // of a moment, in pixels
        float metres = 2.5f;           // that fit into the height, from the ground up

        static constexpr auto Fields() {
            return FieldsOf(
                Field{"model", &Description::model}.Required(), Field{"state", &Description::state}.Required(),
                Field{"columns", &Description::columns}.Between(1, 32),
                Field{"rows", &Description::rows}.Between(1, 32), Field{"width", &Description::width}.Between(8, 128),
                Field{"height", &Description::height}.Between(8, 128),
                Field{"metres", &Description::metres}.Between(0.1, 100));
        }
    };

    // Stays empty while the game has no window.
    void Film(const Description& description);
};

}  // namespace Pendra::Engine
