// The colours that everything in the game is painted with, so that its pictures have one hand.
#pragma once

#include <map>
#include <string>

#include "engine/DataAsset.h"
#include "engine/rendering/Color.h"

namespace Pendra::Engine {

// The data asset "Palette"; files name its colours wherever they set one.
class Palette : public DataAsset {
public:
    // Throws std::runtime_error if there is no such colour.
    static Engine::Color Color(const std::string& name);

    static constexpr auto Fields() { return FieldsOf<DataAsset>(Field{"colors", &Palette::colors}); }

private:
    std::map<std::string, Engine::Color> colors;
};

}  // namespace Pendra::Engine
