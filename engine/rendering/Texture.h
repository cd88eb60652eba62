// Pictures on the graphics processor, and targets that a camera draws into.
#pragma once

#include "base/Enums.h"
#include "engine/DataAsset.h"
#include "engine/rendering/GpuObject.h"
#include "engine/rendering/Image.h"

namespace Pendra::Engine {

enum class TextureFilter { Point, Smooth, Mipmapped };
constexpr auto NamesOf(TextureFilter) {
    return EnumNames(TextureFilter::Point, "Point", "Smooth", "Mipmapped");
}

class Texture : public DataAsset {
public:
    Texture() : Texture(Image({1, 1})) {}
    explicit Texture(Image image, TextureFilter filter = TextureFilter::Smooth, bool repeats = false);

    void SetPicture(Image newImage, TextureFilter newFilter, bool newRepeats);

    uint2 Size() const { return size; }
    const Image& Pixels() const { return image; }

    // Writes a part, its lowest left pixel at `corner`; only the rows it touches travel to the graphics processor.
    void Update(uint2 corner, const Image& part);

    // Binds the picture to a unit of the graphics processor, sending what has changed.
    virtual void Bind(unsigned unit);

protected:
    explicit Texture(uint2 size) : size(size) {}

    uint2 size;
    GpuObject texture;

private:
    Image image;
    TextureFilter filter = TextureFilter::Smooth;
    bool repeats = false;
    std::uint32_t firstChangedRow = 0, endOfChangedRows = 0;
};

// A picture to draw into, with its own depth, without multisampling.
class RenderTexture : public Texture {
public:
    explicit RenderTexture(uint2 size, TextureFilter filter = TextureFilter::Point) : Texture(size), filter(filter) {}

    void Resize(uint2 newSize);
    void Bind(unsigned unit) override;

    // Makes this the place that drawing goes to.
    void BindAsTarget();
    Image Read();

private:
    void Create();

    TextureFilter filter;
    GpuObject framebuffer, depth;
};

}  // namespace Pendra::Engine
