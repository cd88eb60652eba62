/*
 * Creates the painter's OpenGL objects when they are missing, fills them with the frame's values,
 * placements and bones, and describes their layout to the vertex arrays. Prepare has to run before
 * anything is sent, because it makes the buffers that the Send functions and DrawFrom use.
 * SendPlacements uploads a whole list of items at once, and DrawFrom then selects where in that
 * list the next instanced call begins. Much of this works through OpenGL's current bindings, so
 * the order of calls matters.
 */
#include "engine/rendering/PainterBuffers.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>

namespace Pendra::Engine {

// The frame block stands for the whole group: if it is missing, all four objects are made anew.
void Painter::Buffers::Prepare() {
    if (!frameBlock) {
        for (GpuObject* buffer : {&frameBlock, &boneBlock, &instances}) *buffer = GpuObject(GpuObject::Kind::Buffer);
        emptyVertexArray = GpuObject(GpuObject::Kind::VertexArray);
        // Forgetting the size makes PrepareShadowMap build a new map even when the size asked for
        // has not changed.
        shadowMapSize = 0;
    }
    // This binds the whole buffer, whatever its size at the time of drawing, so SendFrameBlock and
    // SendBones can replace the storage without binding the block again.
    glBindBufferBase(GL_UNIFORM_BUFFER, Shader::frameBinding, frameBlock.Name());
    glBindBufferBase(GL_UNIFORM_BUFFER, Shader::boneBinding, boneBlock.Name());
    // What a mesh without normals or colours reads.
    glVertexAttrib4f(1, 0, 1, 0, 0);
    glVertexAttrib4f(3, 1, 1, 1, 1);
}

// The cascades share one texture, size pixels high and cascadeCount times as wide. Only the
// texture binding can be relied on afterwards: the framebuffer is bound here just when it is new,
// so drawing into it needs its own bind.
void Painter::Buffers::PrepareShadowMap(std::uint32_t size) {
    glActiveTexture(GL_TEXTURE0 + Shader::shadowMapUnit);
    if (shadowMap && shadowMapSize == size) {
        glBindTexture(GL_TEXTURE_2D, shadowMap.Name());
        return;
    }
    shadowMapSize = size;
    shadowMap = GpuObject(GpuObject::Kind::Texture);
    glBindTexture(GL_TEXTURE_2D, shadowMap.Name());
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, static_cast<GLsizei>(size * cascadeCount),
                 static_cast<GLsizei>(size), 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Sampling now returns the result of a depth comparison instead of the depth itself.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);

    shadowTarget = GpuObject(GpuObject::Kind::Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowTarget.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowMap.Name(), 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
}

void Painter::Buffers::PrepareFlat() {
    if (flatArray) {
        glBindVertexArray(flatArray.Name());
        // The vertex array remembers its attributes and index buffer but not the GL_ARRAY_BUFFER
        // binding, which an upload of vertices needs.
        glBindBuffer(GL_ARRAY_BUFFER, flatVertices.Name());
        return;
    }
    flatArray = GpuObject(GpuObject::Kind::VertexArray);
    flatVertices = GpuObject(GpuObject::Kind::Buffer);
    flatIndices = GpuObject(GpuObject::Kind::Buffer);
    glBindVertexArray(flatArray.Name());
    glBindBuffer(GL_ARRAY_BUFFER, flatVertices.Name());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, flatIndices.Name());

    const auto attribute = [](GLuint location, GLint components, GLenum type, GLboolean normalized,
                              std::size_t offset) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, components, type, normalized, sizeof(FlatVertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, GL_FALSE, offsetof(FlatVertex, position));
    attribute(1, 4, GL_FLOAT, GL_FALSE, offsetof(FlatVertex, shape));
    attribute(2, 2, GL_FLOAT, GL_FALSE, offsetof(FlatVertex, coordinate));
    attribute(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(FlatVertex, color));
    attribute(4, 4, GL_FLOAT, GL_FALSE, offsetof(FlatVertex, detail));
}

void Painter::Buffers::SendFrameBlock() const {
    glBindBuffer(GL_UNIFORM_BUFFER, frameBlock.Name());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(frame), &frame, GL_DYNAMIC_DRAW);
}

// Keeps the order of the items, so an index into the list is also the index that DrawFrom takes.
void Painter::Buffers::SendPlacements(const Items& items) {
    rows.clear();
    for (const DrawItem* item : items) rows.emplace_back(item->placement);
    glBindBuffer(GL_ARRAY_BUFFER, instances.Name());
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(rows.size() * sizeof(rows[0])), rows.data(), GL_STREAM_DRAW);
}

// Fills the block to its full length: 30 bones are followed by 50 copies of the first, and of 100
// only the first 80 are sent. The span needs at least one bone.
void Painter::Buffers::SendBones(std::span<const Matrix> bones) const {
    const std::span<const Matrix> sent = bones.first(std::min(bones.size(), maximumBones));
    std::vector<PlacementRows> placements(sent.begin(), sent.end());
    placements.resize(maximumBones, placements.front());
    glBindBuffer(GL_UNIFORM_BUFFER, boneBlock.Name());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(PlacementRows) * maximumBones, placements.data(), GL_STREAM_DRAW);
}

// Moves the start of the instance attributes instead of passing a first instance to the draw call.
// With 48 bytes per placement, row 2 of item 5 begins at 5 * 48 + 2 * 16 = 272. The pointers are
// stored in the bound vertex array, so the mesh's own must be bound before.
void Painter::Buffers::DrawFrom(std::size_t firstItem) const {
    constexpr GLuint firstLocation = 6;
    glBindBuffer(GL_ARRAY_BUFFER, instances.Name());
    for (GLuint row = 0; row < 3; ++row) {
        const std::size_t offset = firstItem * sizeof(PlacementRows) + row * sizeof(float4);
        glEnableVertexAttribArray(firstLocation + row);
        glVertexAttribPointer(firstLocation + row, 4, GL_FLOAT, GL_FALSE, sizeof(PlacementRows),
                              reinterpret_cast<const void*>(offset));
        glVertexAttribDivisor(firstLocation + row, 1);
    }
}

}  // namespace Pendra::Engine
