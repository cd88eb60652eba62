/*
 * Draws a view of a scene with OpenGL: first the shadows, then the surfaces queue by queue, with
 * projected marks laid over the solid ones and the water. The passes share one frame block in the
 * buffers, which is changed in memory and has to be sent again before the draws that need the
 * change. DrawInOrder draws the items of every pass and joins neighbours that can share a call, so
 * the sorting of the lists decides how many calls it takes. Full-screen pictures and flat batches
 * go their own, shorter ways through the same buffers.
 */
#include "engine/rendering/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/Segment.h"
#include "engine/rendering/PainterBuffers.h"
#include "engine/rendering/Quality.h"
#include "engine/rendering/Screen.h"

namespace Pendra::Engine {

namespace {

// Both as in content/shaders/Lit.glsl.
constexpr float thinningReach = 3;    // metres from the viewer
constexpr float windowSlope = 0.18f;  // of the cone from the viewer to the subject in which plants are seen through

// Light adds up in linear measure; squares are near enough to the screen's curve.
float4 Linear(Color color, float intensity = 1) {
    // A channel of 0.5 becomes 0.25 before the intensity. The last lane is left at 0 for callers
    // to fill.
    return {color.r * color.r * intensity, color.g * color.g * intensity, color.b * color.b * intensity, 0};
}
float4 Lanes(float3 v, float w = 0) {
    return {v.x, v.y, v.z, w};
}

// Equal items keep their order, which is that of their addresses: they all lie in one list.
template <class Key>
void SortBy(std::vector<const DrawItem*>& items, Key key) {
    std::ranges::sort(items, [&key](const DrawItem* a, const DrawItem* b) {
        const auto keyA = key(*a), keyB = key(*b);
        return keyA < keyB || (!(keyB < keyA) && a < b);
    });
}

// A plant right before the viewer's eyes, who may be on the way through it, or between the viewer and the subject.
bool ThinsOut(const DrawItem& item, const View& view) {
    // Items with bones are left out because DrawInOrder draws them in the Skinned variant,
    // whatever the pass asks for.
    if (!(item.mesh->Sway > 0) || !item.bones.empty()) return false;
    const float3 middle = item.bounds.center;
    const float reach = Length(item.bounds.extents);
    if (Distance(middle, view.position) < reach + thinningReach) return true;
    if (!view.subject) return false;
    const float3 nearest = Lerp(view.position, *view.subject, NearestShare(middle, view.position, *view.subject));
    // The cone widens with the distance: where the nearest point of the line is 10 m away, a plant
    // with a reach of 1 m thins out within 1 + 0.18 * 10 = 2.8 m of it.
    return Distance(middle, nearest) < reach + windowSlope * Distance(nearest, view.position);
}

void BindTarget(Ref<RenderTexture> target) {
    if (target) {
        target->BindAsTarget();
    } else {
        // Framebuffer 0 is the window's. Its viewport has to be set each time, as the shadow pass
        // leaves it on a part of the shadow map.
        const uint2 size = Screen::Size();
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    }
}

}  // namespace

Painter::Painter() : buffers(std::make_unique<Buffers>()) {}
// Defaulted here, where Buffers is a complete type, as its unique_ptr needs that to delete it.
Painter::~Painter() = default;

void Painter::Draw(const View& view, const Scenery& scenery) {
    buffers->Prepare();
    const QualityLevel& quality = Quality::Level();
    // A level without a shadow map defines 0 samples, whatever its shadowSamples says.
    Shader::SetDefinitions("#define SHADOW_SAMPLES " +
                           std::to_string(quality.shadowMapSize ? quality.shadowSamples : 0) + "\n");
    // Has to come before the shadows, which take the sun's direction from the block.
    UpdateFrameBlock(view, scenery);
    if (quality.shadowMapSize && scenery.environment.shadowStrength > 0) DrawShadows(view, scenery);

    // DrawShadows leaves the matrix of its last cascade here, and DrawSurfaces chooses what is in
    // sight by this one.
    buffers->frame.worldToClip = view.WorldToClip();
    buffers->SendFrameBlock();
    BindTarget(view.target);
    Clear(view);
    DrawSurfaces(view, scenery);
}

void Painter::UpdateFrameBlock(const View& view, const Scenery& scenery) {
    const Environment& light = scenery.environment;
    FrameBlock& frame = buffers->frame;
    frame.clipToWorld = Inverse(view.WorldToClip());
    // Fourth lanes carry single numbers along: here the time, further down the shadow strength,
    // the cloud cover and the distance to the subject.
    frame.viewer = Lanes(view.position, scenery.time);
    frame.viewerRight = Lanes(Rotate(view.rotation, {1, 0, 0}));
    frame.viewerUp = Lanes(Rotate(view.rotation, {0, 1, 0}));
    frame.towardsSun = Lanes(NormalizeOr(light.towardsSun, {0, 1, 0}), light.shadowStrength);
    frame.sunLight = Linear(light.sunColor, 0.95f * light.sunIntensity);
    frame.skyLight =
        Linear(light.horizonColor, 0.3f * light.skyIntensity) + Linear(light.zenithColor, 0.3f * light.skyIntensity);
    frame.groundLight = Linear(light.groundColor, 1.1f * light.skyIntensity);
    frame.zenith = Linear(light.zenithColor);
    frame.zenith[3] = light.cloudCover;
    frame.horizon = Linear(light.horizonColor);
    // The second number is one over the haze's depth: from 50 to 250 it is 0.005. The lower limit
    // keeps it finite and positive where the end is not beyond the start.
    frame.haze = {light.hazeStart, 1 / std::max(light.hazeEnd - light.hazeStart, 0.001f), ShadowReach(view.position),
                  0};
    // Without a subject the sight is zero, and so are the direction and the distance.
    const float3 sight = view.subject.value_or(view.position) - view.position;
    frame.subject = Lanes(NormalizeOr(sight, {}), Length(sight));
}

void Painter::DrawShadows(const View& view, const Scenery& scenery) {
    const QualityLevel& quality = Quality::Level();
    const std::uint32_t size = quality.shadowMapSize;
    buffers->PrepareShadowMap(size);
    glBindFramebuffer(GL_FRAMEBUFFER, buffers->shadowTarget.Name());
    // glClear obeys the depth mask, so writing must be on, whatever was drawn before.
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    // Pushes casters away from the sun, more so where it grazes them, so that surfaces don't shade themselves.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);

    FrameBlock& frame = buffers->frame;
    const float3 towardsSun{frame.towardsSun[0], frame.towardsSun[1], frame.towardsSun[2]};
    const std::array<Matrix, cascadeCount> cascades = ShadowCascades(view, towardsSun, size);
    for (int cascade = 0; cascade < cascadeCount; ++cascade) {
        frame.worldToClip = cascades[cascade];
        // worldToClip is overwritten at every turn, while worldToShadow keeps a matrix for each
        // cascade. Draw sends them all once more before the surfaces.
        frame.worldToShadow[cascade] = ToShadowMap(cascade) * frame.worldToClip;
        buffers->SendFrameBlock();

        // Casters are chosen by the cascade and not by the view, since something out of sight can
        // still throw its shadow into it.
        const Frustum seen(frame.worldToClip);
        buffers->chosen.clear();
        for (const DrawItem& item : scenery.items) {
            if (item.castsShadow && view.layers.Has(item.layer) && seen.Touches(item.bounds) &&
                item.material->Shader().DrawingState().queue == RenderQueue::Opaque) {
                buffers->chosen.push_back(&item);
            }
        }
        // Only the mesh counts, as one material stands in for all: items of different materials
        // can share a call.
        SortBy(buffers->chosen, [](const DrawItem& item) { return item.mesh->Order(); });
        // The cascades lie side by side in the map: at a size of 2048, the second begins at x =
        // 2048.
        glViewport(static_cast<GLint>(size) * cascade, 0, static_cast<GLsizei>(size), static_cast<GLsizei>(size));
        DrawInOrder(buffers->chosen, &buffers->shadowCaster);
    }
    // Left on, this would push back the surfaces drawn next as well.
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Painter::Clear(const View& view) {
    // The target then keeps its depth too, which can hide what is drawn now.
    if (view.clear == ClearFlags::Nothing) return;
    glDepthMask(GL_TRUE);
    if (view.clear == ClearFlags::Color) {
        const Color color = view.background;
        glClearColor(color.r, color.g, color.b, color.a);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    } else {
        glClear(GL_DEPTH_BUFFER_BIT);
    }
    // Comes before the surfaces, so that they cover it.
    if (view.clear == ClearFlags::Sky) DrawOverTarget(buffers->sky);
}

void Painter::DrawSurfaces(const View& view, const Scenery& scenery) {
    Items &solid = buffers->solid, &thinned = buffers->thinned, &crowd = buffers->crowd;
    Items &water = buffers->water, &transparent = buffers->transparent;
    // The lists live on between draws, which saves allocating them anew, but they still hold the
    // last draw's pointers.
    for (Items* items : {&solid, &thinned, &crowd, &water, &transparent}) items->clear();
    const Frustum seen(buffers->frame.worldToClip);
    for (const DrawItem& item : scenery.items) {
        if (!view.layers.Has(item.layer) || !seen.Touches(item.bounds)) continue;
        switch (item.material->Shader().DrawingState().queue) {
            case RenderQueue::Opaque:
                (ThinsOut(item, view) ? thinned : solid).push_back(&item);
                break;
            case RenderQueue::Crowd:
                crowd.push_back(&item);
                break;
            case RenderQueue::Water:
                water.push_back(&item);
                break;
            case RenderQueue::Transparent:
                transparent.push_back(&item);
                break;
        }
    }

    const float3 forward = Rotate(view.rotation, {0, 0, 1});
    for (Items* items : {&solid, &thinned}) {
        // Puts equal pairs side by side, so that DrawInOrder can join them and changes materials
        // less often.
        SortBy(*items, [](const DrawItem& item) { return std::pair(item.material->Order(), item.mesh->Order()); });
    }
    // Farthest first, so that nearer ones blend over them. The viewer's own position would shift
    // all keys alike, so it is left out.
    SortBy(transparent, [forward](const DrawItem& item) { return -Dot(item.bounds.center, forward); });

    DrawInOrder(solid);
    // Marks follow right after the surfaces they lie on. Thinned plants, crowds and transparent
    // items get none.
    DrawMarks(scenery, solid);
    DrawInOrder(thinned, nullptr, Shader::Variant::Thinned);
    DrawInOrder(crowd);
    DrawInOrder(water);
    DrawMarks(scenery, water);
    DrawInOrder(transparent);
}

void Painter::DrawMarks(const Scenery& scenery, const Items& ground) {
    for (const ProjectedMark& mark : scenery.marks) {
        const Frustum lit(mark.worldToProjector);
        buffers->chosen.clear();
        for (const DrawItem* item : ground) {
            const bool isPlant = item->mesh->Sway > 0;  // and stands above the ground that the mark is for
            if (!isPlant && mark.layers.Has(item->layer) && lit.Touches(item->bounds)) buffers->chosen.push_back(item);
        }
        if (buffers->chosen.empty()) continue;
        buffers->frame.worldToProjector = mark.worldToProjector;
        // The block holds one projector at a time, so it is sent for each mark that touches
        // something.
        buffers->SendFrameBlock();
        // Draws the chosen surfaces again, with the mark's material in place of their own.
        DrawInOrder(buffers->chosen, mark.material);
    }
}

// Joins neighbours without bones that share mesh and material into one instanced call; with a
// substitute the mesh alone decides. Meshes A, A, B, A take three calls, of 2, 1 and 1. An item
// with bones goes alone, since they are sent for one item at a time. `unskinned` is the variant
// for the rest.
void Painter::DrawInOrder(const Items& items, const Material* substitute, Shader::Variant unskinned) {
    if (items.empty()) return;
    // Sent once for the whole list and in its order, which is why each run is drawn from its
    // `first`.
    buffers->SendPlacements(items);
    // Null matches no material, so the first run calls Use whatever lastVariant starts as.
    const Material* lastMaterial = nullptr;
    Shader::Variant lastVariant{};
    for (std::size_t first = 0, next = 0; first < items.size(); first = next) {
        const DrawItem& item = *items[first];
        const Material* material = substitute ? substitute : item.material;
        const bool isSkinned = !item.bones.empty();
        // `next` ends one past the run and is at least first + 1, so the outer loop moves on.
        for (next = first + 1; next < items.size() && !isSkinned; ++next) {
            const DrawItem& other = *items[next];
            if (other.mesh != item.mesh || (!substitute && other.material != material) || !other.bones.empty()) break;
        }

        const Shader::Variant variant = isSkinned ? Shader::Variant::Skinned : unskinned;
        if (material != lastMaterial || variant != lastVariant) material->Use(variant);
        lastMaterial = material;
        lastVariant = variant;

        item.mesh->Bind();
        constexpr GLuint windLocation = 9;
        // One value for the whole run, which is enough because the run shares its mesh.
        glVertexAttrib2f(windLocation, item.mesh->Sway, item.mesh->Flutter);
        if (isSkinned) buffers->SendBones(item.bones);
        buffers->DrawFrom(first);
        const GLsizei count = static_cast<GLsizei>(next - first);
        glDrawElementsInstanced(GL_TRIANGLES, item.mesh->IndexCount(), GL_UNSIGNED_INT, nullptr, count);
        ++statistics.drawCalls;
        // 36 indices drawn 5 times count as 12 * 5 = 60 triangles.
        statistics.triangles += item.mesh->IndexCount() / 3 * count;
    }
    // An index buffer bound later would otherwise replace the one in the last mesh's vertex array.
    glBindVertexArray(0);
}

void Painter::DrawOverTarget(const Material& material) {
    material.Use();
    // OpenGL's core profile wants a vertex array bound even for a draw that reads no vertex data.
    glBindVertexArray(buffers->emptyVertexArray.Name());
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++statistics.drawCalls;
}

// Neither clears the target nor sends the frame block: a material that reads the block finds what
// was sent last.
void Painter::DrawFullScreen(const Material& material, Ref<RenderTexture> target) {
    buffers->Prepare();
    BindTarget(target);
    DrawOverTarget(material);
}

void Painter::Copy(Ref<Texture> picture, Ref<RenderTexture> target) {
    buffers->picture.SetMainTexture(picture);
    DrawFullScreen(buffers->picture, target);
}

void Painter::DrawFlat(const FlatBatch& batch, Ref<RenderTexture> target, std::optional<Matrix> toClip) {
    if (batch.runs.empty()) return;
    buffers->Prepare();
    BindTarget(target);
    const uint2 size = target ? target->Size() : Screen::Size();
    const float width = static_cast<float>(size.x), height = static_cast<float>(size.y);
    // Without a matrix from the caller, positions are pixels from the lower left corner: at a
    // width of 800, x = 400 lands on 2 / 800 * 400 - 1 = 0, the middle.
    buffers->frame.worldToClip =
        toClip.value_or(Matrix{{{2 / width, 0, 0, 0}, {0, 2 / height, 0, 0}, {0, 0, 1, 0}, {-1, -1, 0, 1}}});
    buffers->SendFrameBlock();

    buffers->PrepareFlat();
    // Fills whichever buffers are bound, so PrepareFlat has to come first.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.vertices.size() * sizeof(FlatVertex)),
                 batch.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.indices.size() * sizeof(std::uint32_t)),
                 batch.indices.data(), GL_STREAM_DRAW);
    for (const FlatBatch::Run& run : batch.runs) {
        run.material->Use();
        if (run.texture) run.texture->Bind(0);
        if (run.clip) {
            glEnable(GL_SCISSOR_TEST);
            // glScissor refuses negative sizes and would keep the rectangle before; a size of 0
            // hides the run.
            glScissor(run.clip->x, run.clip->y, std::max(run.clip->width, 0), std::max(run.clip->height, 0));
        }
        // The offset counts bytes: index 6 begins at byte 24.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(run.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(run.firstIndex * sizeof(std::uint32_t)));
        // Otherwise the rectangle would also cut off later runs without a clip, and even glClear.
        glDisable(GL_SCISSOR_TEST);
        ++statistics.drawCalls;
        statistics.triangles += static_cast<int>(run.indexCount / 3);
    }
    glBindVertexArray(0);
}

}  // namespace Pendra::Engine
