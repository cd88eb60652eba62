/*
 * Asks OpenGL for a name of the wanted kind and gives it back on destruction. Each object
 * remembers the context it was made in, and that decides whether its name still means anything.
 */
#include "engine/rendering/GpuObject.h"

#include <epoxy/gl.h>

namespace Pendra::Engine {

GpuObject::GpuObject(Kind kind) : kind(kind), context(currentContext) {
    switch (kind) {
        case Kind::Buffer:
            glGenBuffers(1, &name);
            break;
        case Kind::VertexArray:
            glGenVertexArrays(1, &name);
            break;
        case Kind::Texture:
            glGenTextures(1, &name);
            break;
        case Kind::Framebuffer:
            glGenFramebuffers(1, &name);
            break;
        case Kind::Renderbuffer:
            glGenRenderbuffers(1, &name);
            break;
        case Kind::Program:
            // Programs are made one at a time and returned, unlike the other kinds, whose
            // functions fill an array, here of one.
            name = glCreateProgram();
            break;
    }
}

GpuObject::~GpuObject() {
    // Empty and moved-from objects have nothing to delete. A name from a lost context must not be
    // deleted either: the new context may have given the same number to another object.
    if (!*this) return;
    switch (kind) {
        case Kind::Buffer:
            glDeleteBuffers(1, &name);
            break;
        case Kind::VertexArray:
            glDeleteVertexArrays(1, &name);
            break;
        case Kind::Texture:
            glDeleteTextures(1, &name);
            break;
        case Kind::Framebuffer:
            glDeleteFramebuffers(1, &name);
            break;
        case Kind::Renderbuffer:
            glDeleteRenderbuffers(1, &name);
            break;
        case Kind::Program:
            glDeleteProgram(name);
            break;
    }
}

}  // namespace Pendra::Engine
