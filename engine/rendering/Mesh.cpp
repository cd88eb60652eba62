/*
 * Computes bounding boxes and keeps a mesh's lists in step with their copies in OpenGL buffers.
 * Setters note in a bit mask which lists changed, and Bind sends those through SendAttribute
 * before it clears the mask. Bind needs a current OpenGL context.
 */
#include "engine/rendering/Mesh.h"

#include <epoxy/gl.h>

#include <cstddef>

namespace Pendra::Engine {

Bounds Bounds::Around(std::span<const float3> points) {
    if (points.empty()) return {};
    float3 low = points[0], high = points[0];
    for (const float3 point : points) {
        low = Min(low, point);
        high = Max(high, point);
    }
    return {(low + high) / 2, (high - low) / 2};
}

Bounds Bounds::Transformed(const Matrix& matrix) const {
    // Absolute values add up the farthest reach along each axis. Extents (1, 2, 3) after a quarter
    // turn about Z become (2, 1, 3).
    const float4 reach =
        Abs(matrix.columns[0]) * extents.x + Abs(matrix.columns[1]) * extents.y + Abs(matrix.columns[2]) * extents.z;
    return {TransformPoint(matrix, center), {reach[0], reach[1], reach[2]}};
}

// Leaves the bounds, bind poses, bone names and blend shapes as they are.
void Mesh::Clear() {
    positions.clear();
    normals.clear();
    textureCoordinates.clear();
    colors.clear();
    boneWeights.clear();
    triangles.clear();
    changes = AllChanged;
}

void Mesh::SendAttribute(int attribute) {
    struct Form {
        const void* data;
        std::size_t count, size;
        GLint components;
        GLenum type;
        GLboolean normalized;
    };
    // The place in this table is both the attribute's location in the shader and its bit in
    // Change, so the three must keep the same order.
    const Form forms[attributeCount] = {
        {positions.data(), positions.size(), sizeof(float3), 3, GL_FLOAT, GL_FALSE},
        {normals.data(), normals.size(), sizeof(float3), 3, GL_FLOAT, GL_FALSE},
        {textureCoordinates.data(), textureCoordinates.size(), sizeof(float2), 2, GL_FLOAT, GL_FALSE},
        {colors.data(), colors.size(), sizeof(Color32), 4, GL_UNSIGNED_BYTE, GL_TRUE},
        {boneWeights.data(), boneWeights.size(), sizeof(BoneWeights), 4, GL_FLOAT, GL_FALSE},
    };
    const Form& form = forms[attribute];
    const GLuint location = static_cast<GLuint>(attribute);
    constexpr GLuint boneLocation = attributeCount;

    // An attribute without an array reads one constant value, so no old buffer is read past its
    // end.
    if (form.count == 0) {
        glDisableVertexAttribArray(location);
        if (attribute == 4) glDisableVertexAttribArray(boneLocation);
        return;
    }
    if (!attributeBuffers[attribute]) attributeBuffers[attribute] = GpuObject(GpuObject::Kind::Buffer);
    // Must come before the pointer calls, which take the buffer bound at that moment.
    glBindBuffer(GL_ARRAY_BUFFER, attributeBuffers[attribute].Name());
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(form.count * form.size), form.data, GL_DYNAMIC_DRAW);
    glEnableVertexAttribArray(location);
    const GLsizei stride = static_cast<GLsizei>(form.size);
    // Bones and weights share one buffer: the weights start behind the bone numbers, which are
    // read from the start of each entry.
    const std::size_t start = attribute == 4 ? offsetof(BoneWeights, weights) : 0;
    glVertexAttribPointer(location, form.components, form.type, form.normalized, stride,
                          reinterpret_cast<const void*>(start));
    if (attribute == 4) {
        glEnableVertexAttribArray(boneLocation);
        glVertexAttribIPointer(boneLocation, 4, GL_UNSIGNED_BYTE, stride, nullptr);
    }
}

void Mesh::Bind() {
    if (!vertexArray) {
        vertexArray = GpuObject(GpuObject::Kind::VertexArray);
        changes = AllChanged;
    }
    // Must be bound first, since it records the attributes and the index buffer set below. Later
    // calls without changes need just this line.
    glBindVertexArray(vertexArray.Name());
    for (int attribute = 0; attribute < attributeCount; ++attribute) {
        if (changes & 1 << attribute) SendAttribute(attribute);
    }
    if (changes & TrianglesChanged) {
        if (!indexBuffer) indexBuffer = GpuObject(GpuObject::Kind::Buffer);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer.Name());
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * sizeof(triangles[0])),
                     triangles.data(), GL_DYNAMIC_DRAW);
    }
    changes = 0;
}

}  // namespace Pendra::Engine
