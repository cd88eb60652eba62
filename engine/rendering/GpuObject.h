// A name that the graphics driver gave out, deleted with its owner.
#pragma once

#include <cstdint>
#include <utility>

namespace Pendra::Engine {

// Phones take the graphics context away, and with it everything in it. An object made in a lost context reads as
// missing, so that its owner makes and fills it again.
class GpuObject {
public:
    enum class Kind : std::uint8_t { Buffer, VertexArray, Texture, Framebuffer, Renderbuffer, Program };

    GpuObject() = default;
    explicit GpuObject(Kind kind);
    GpuObject(GpuObject&& other) noexcept
        : kind(other.kind), name(std::exchange(other.name, 0)), context(other.context) {}
    GpuObject& operator=(GpuObject&& other) noexcept {
        std::swap(kind, other.kind);
        std::swap(name, other.name);
        std::swap(context, other.context);
        return *this;
    }
    ~GpuObject();

    explicit operator bool() const { return name != 0 && context == currentContext; }
    unsigned Name() const { return name; }

    // Called by the window: a new context is current, or none is.
    static void ContextCreated() { currentContext = ++contextCount; }
    static void ContextLost() { currentContext = 0; }
    static bool HasContext() { return currentContext != 0; }

private:
    static inline std::uint32_t currentContext = 0, contextCount = 0;

    Kind kind{};
    unsigned name = 0;
    std::uint32_t context = 0;
};

}  // namespace Pendra::Engine
