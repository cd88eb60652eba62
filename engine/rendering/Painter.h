// Draws what a view sees: shadows first, then sky, solid surfaces, marks on the ground, crowd and transparent ones.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/rendering/Environment.h"
#include "engine/rendering/FlatBatch.h"
#include "engine/rendering/Material.h"
#include "engine/rendering/Mesh.h"
#include "engine/rendering/View.h"

namespace Pendra::Engine {

// One mesh at one place. Items that share mesh and material are drawn together.
struct DrawItem {
    Mesh* mesh = nullptr;
    const Material* material = nullptr;
    Matrix placement;
    std::span<const Matrix> bones;  // of a skinned mesh, from its space to the world; must outlive the drawing
    Bounds bounds;                  // in the world
    Layer layer = Layer::Default;
    bool castsShadow = true;
};

// A picture thrown onto solid surfaces, as by a slide projector.
struct ProjectedMark {
    Matrix worldToProjector;  // onto the cube from -1 to 1, seen along z
    const Material* material = nullptr;
    LayerMask layers = LayerMask::Everything();  // that it falls on
};

struct Scenery {
    Environment environment;
    float time = 0;  // seconds, for everything that sways and flows
    std::span<const DrawItem> items;
    std::span<const ProjectedMark> marks;
};

class Painter {
public:
    static constexpr std::size_t maximumBones = 80;

    struct Statistics {
        int drawCalls = 0;
        int triangles = 0;
    };

    Painter();
    ~Painter();

    void Draw(const View& view, const Scenery& scenery);

    // Covers a target (none: the window) with a material or a picture.
    void DrawFullScreen(const Material& material, Ref<RenderTexture> target);
    void Copy(Ref<Texture> picture, Ref<RenderTexture> target);

    // By default positions count in pixels of the target (none: the window).
    void DrawFlat(const FlatBatch& batch, Ref<RenderTexture> target = {}, std::optional<Matrix> toClip = {});

    // Since the last reset.
    const Statistics& Drawn() const { return statistics; }
    void ResetStatistics() { statistics = {}; }

private:
    struct Buffers;
    using Items = std::vector<const DrawItem*>;

    void UpdateFrameBlock(const View& view, const Scenery& scenery);
    void DrawShadows(const View& view, const Scenery& scenery);
    void Clear(const View& view);
    void DrawSurfaces(const View& view, const Scenery& scenery);
    void DrawMarks(const Scenery& scenery, const Items& ground);
    // Neighbours with the same mesh and material become one call. A substitute replaces every material.
    void DrawInOrder(const Items& items, const Material* substitute = nullptr,
                     Shader::Variant unskinned = Shader::Variant::Static);
    void DrawOverTarget(const Material& material);

    std::unique_ptr<Buffers> buffers;
    Statistics statistics;
};

}  // namespace Pendra::Engine
