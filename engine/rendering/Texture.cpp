/*
 * Keeps a picture in main memory and brings it to the graphics processor when it is bound. Update
 * changes the memory and widens a range of waiting rows; Bind sends that range, or the whole
 * picture if the texture is new. A render target has no picture in memory: it creates its texture,
 * depth and framebuffer on first use, whether as a source or as a target. In both classes an empty
 * `texture` means that everything on the graphics processor is still to be made.
 */
#include "engine/rendering/Texture.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <stdexcept>

namespace Pendra::Engine {

namespace {

void SetSampling(TextureFilter filter, bool repeats) {
    const bool smooth = filter != TextureFilter::Point;
    const GLint minify = filter == TextureFilter::Mipmapped ? GL_LINEAR_MIPMAP_LINEAR : smooth ? GL_LINEAR : GL_NEAREST;
    const GLint wrap = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, minify);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

}  // namespace

Texture::Texture(Image image, TextureFilter filter, bool repeats)
    : size(image.size), image(std::move(image)), filter(filter), repeats(repeats) {}

void Texture::SetPicture(Image newImage, TextureFilter newFilter, bool newRepeats) {
    size = newImage.size;
    image = std::move(newImage);
    filter = newFilter;
    repeats = newRepeats;
    // Dropping the texture makes the next Bind create it anew, with the new size and sampling.
    texture = {};
}

void Texture::Update(uint2 corner, const Image& part) {
    if (corner.x + part.size.x > size.x || corner.y + part.size.y > size.y) {
        throw std::out_of_range("The part does not lie inside the texture");
    }
    for (std::uint32_t y = 0; y < part.size.y; ++y) {
        std::copy_n(&part.pixels[std::size_t{y} * part.size.x], part.size.x, &image.At(corner.x, corner.y + y));
    }
    // Equal ends mean that no row waits. One range covers all parts since the last Bind: rows 2 to
    // 4 and then 10 to 12 give 2 and 13, so the rows between them travel too.
    const bool unchanged = firstChangedRow == endOfChangedRows;
    firstChangedRow = unchanged ? corner.y : std::min(firstChangedRow, corner.y);
    endOfChangedRows = std::max(endOfChangedRows, corner.y + part.size.y);
}

void Texture::Bind(unsigned unit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    const bool isNew = !texture;
    if (isNew) texture = GpuObject(GpuObject::Kind::Texture);
    glBindTexture(GL_TEXTURE_2D, texture.Name());
    // A new texture takes the whole picture, which already holds the parts written before this
    // Bind.
    if (isNew) {
        SetSampling(filter, repeats);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y), 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, image.pixels.data());
    } else if (firstChangedRow != endOfChangedRows) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, static_cast<GLint>(firstChangedRow), static_cast<GLsizei>(size.x),
                        static_cast<GLsizei>(endOfChangedRows - firstChangedRow), GL_RGBA, GL_UNSIGNED_BYTE,
                        &image.At(0, firstChangedRow));
    } else {
        // With no new pixels the mipmaps still fit, so they are not made again.
        return;
    }
    if (filter == TextureFilter::Mipmapped) glGenerateMipmap(GL_TEXTURE_2D);
    firstChangedRow = endOfChangedRows = 0;
}

void RenderTexture::Resize(uint2 newSize) {
    if (newSize == size) return;
    size = newSize;
    // The next use finds no texture and creates all three objects in the new size.
    texture = {};
}

void RenderTexture::Create() {
    texture = GpuObject(GpuObject::Kind::Texture);
    glBindTexture(GL_TEXTURE_2D, texture.Name());
    SetSampling(filter, false);
    const GLsizei width = static_cast<GLsizei>(size.x), height = static_cast<GLsizei>(size.y);
    // Without pixels this reserves storage and leaves its contents undefined.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);

    depth = GpuObject(GpuObject::Kind::Renderbuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, depth.Name());
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);

    framebuffer = GpuObject(GpuObject::Kind::Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.Name(), 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth.Name());
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        throw std::runtime_error("The graphics driver refuses a render target of this size");
    }
}

void RenderTexture::Bind(unsigned unit) {
    glActiveTexture(GL_TEXTURE0 + unit);
    if (!texture) {
        GLint target = 0;
        // Create leaves its own framebuffer bound, so the target in use is noted first and bound
        // again afterwards. A camera can thus sample this picture in the middle of drawing
        // elsewhere.
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
        Create();
        // Nothing has been drawn yet, and sampling would otherwise show undefined contents.
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(target));
    }
    glBindTexture(GL_TEXTURE_2D, texture.Name());
}

void RenderTexture::BindAsTarget() {
    // Create binds the new texture to the active unit; choosing unit 0 leaves the pictures on
    // other units alone.
    glActiveTexture(GL_TEXTURE0);
    if (!texture) Create();
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    glViewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
}

Image RenderTexture::Read() {
    // Pixels are read from the bound framebuffer, so this one is bound, and it stays the target
    // afterwards.
    BindAsTarget();
    Image image(size);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y), GL_RGBA, GL_UNSIGNED_BYTE,
                 image.pixels.data());
    return image;
}

}  // namespace Pendra::Engine
