// The texture that letters, icons and plain surfaces share, so that they can be drawn together.
#pragma once

#include <functional>
#include <map>

#include "engine/rendering/Texture.h"
#include "engine/ui/Rectangle.h"

namespace Pendra::Engine {

class Atlas {
public:
    static constexpr std::uint32_t side = 2048;
    // Letters are kept as distances to their outline: alpha is 0.5 on it and changes by 0.5 over so many pixels.
    static constexpr int fieldReach = 8;
    static constexpr float fieldStepsAcross = static_cast<float>(side) / (2 * fieldReach);

    static Atlas& Shared();

    Ref<Texture> Picture() { return &texture; }
    // A point where the texture is white.
    float2 White() const { return float2{2, 2} / static_cast<float>(side); }

    // Tells pictures apart: who owns it, and which of the owner's it is.
    struct Key {
        std::uint64_t owner, picture;
        auto operator<=>(const Key&) const = default;
    };
    // Where the picture lies, from 0 to 1; it is painted when it is first asked for.
    Rectangle Find(Key key, const std::function<Image()>& paint);

    // When the texture is full it starts anew with what is asked for next: whoever remembers places has to ask again
    // once this number changed.
    std::uint32_t Generation() const { return generation; }

private:
    Atlas() { Restart(); }
    void Restart();
    std::optional<uint2> TakeRoom(uint2 size);

    // Rows of pictures that are about equally high.
    struct Shelf {
        std::uint32_t bottom, height, used;
    };

    Texture texture{Image({side, side}, {255, 255, 255, 0})};
    std::map<Key, Rectangle> places;
    std::vector<Shelf> shelves;
    std::uint32_t generation = 0;
};

}  // namespace Pendra::Engine
