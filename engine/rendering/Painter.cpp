#include "engine/rendering/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <string>

#include "engine/rendering/Quality.h"
#include "engine/rendering/Screen.h"

namespace Pendra::Engine {

namespace {

constexpr int cascadeCount = 2;
constexpr GLuint shadowMapUnit = 7, frameBinding = 0, boneBinding = 1;
constexpr GLuint windLocation = 9;
constexpr float thinningReach = 3;  // metres from the viewer, as in content/shaders/Lit.glsl
constexpr float casterReach = 150;  // metres towards the sun from which shadows still fall into view

// As content/shaders/Frame.glsl declares it.
struct FrameBlock {
    Matrix worldToClip, clipToWorld;
    Matrix worldToShadow[cascadeCount];
    Matrix worldToProjector;
    float4 viewer;  // position; seconds
    float4 viewerRight, viewerUp;
    float4 towardsSun;  // direction; strength of the shadows
    float4 sunLight, skyLight, groundLight;
    float4 zenith, horizon;  // of the sky; cloud cover in the last place of the zenith
    float4 haze;             // start; 1 / length; the shadows' far end; size of a shadow texel
};

// The three rows of a placement: what an instance of a mesh, or a bone, takes on the graphics processor.
struct PlacementRows {
    float4 rows[3];

    explicit PlacementRows(const Matrix& m) {
        for (int i = 0; i < 3; ++i) rows[i] = {m.columns[0][i], m.columns[1][i], m.columns[2][i], m.columns[3][i]};
    }
};

// Light adds up in linear measure; squares are near enough to the screen's curve.
float4 Linear(Color color, float intensity = 1) {
    return {color.r * color.r * intensity, color.g * color.g * intensity, color.b * color.b * intensity, 0};
}
float4 Lanes(float3 v, float w = 0) {
    return {v.x, v.y, v.z, w};
}

// How far away shadows are still drawn, in metres. The ground lies near height zero: who looks at it from high above
// sees its shadows too. In steps, so that their edges don't crawl with each change of the height.
float ShadowReach(float3 viewer) {
    const float least = Quality::Level().shadowDistance;
    float reach = least;
    while (reach < std::min(4 * viewer.y, 6 * least)) reach *= 1.25f;
    return reach;
}

// Where the sun looks from to cover what lies around a point, moved in whole texels so that edges don't crawl.
Matrix ShadowProjection(float3 towardsSun, float3 center, float radius, std::uint32_t texels) {
    const float3 forward = -towardsSun;
    const float3 right = NormalizeOr(Cross(float3{0, 1, 0}, forward), {1, 0, 0});
    const float3 up = Cross(forward, right);
    const float texel = 2 * radius / static_cast<float>(texels);
    const auto snapped = [texel](float value) { return std::floor(value / texel) * texel; };
    const float3 origin =
        right * snapped(Dot(center, right)) + up * snapped(Dot(center, up)) + forward * Dot(center, forward);
    const Matrix sunToWorld{{Lanes(right), Lanes(up), Lanes(forward), Lanes(origin, 1)}};
    return Orthographic(radius, radius, -radius - casterReach, radius) * InverseOfPlacement(sunToWorld);
}

// From the cube between -1 and 1 to the cascade's part of the shadow map.
Matrix ToShadowMap(int cascade) {
    const float width = 0.5f / cascadeCount;
    return {{{width, 0, 0, 0},
             {0, 0.5f, 0, 0},
             {0, 0, 0.5f, 0},
             {width * static_cast<float>(1 + 2 * cascade), 0.5f, 0.5f, 1}}};
}

// Equal items keep their order, which is that of their addresses: they all lie in one list.
template <class Key>
void SortBy(std::vector<const DrawItem*>& items, Key key) {
    std::ranges::sort(items, [&key](const DrawItem* a, const DrawItem* b) {
        const auto keyA = key(*a), keyB = key(*b);
        return keyA < keyB || (!(keyB < keyA) && a < b);
    });
}

// A plant right before the viewer's eyes, who may be on the way through it.
bool ThinsOut(const DrawItem& item, float3 viewer) {
    if (!(item.mesh->Sway > 0) || !item.bones.empty()) return false;
    const float3 away = viewer - item.bounds.center, extents = item.bounds.extents;
    return std::abs(away.x) < extents.x + thinningReach && std::abs(away.y) < extents.y + thinningReach &&
           std::abs(away.z) < extents.z + thinningReach;
}

void BindTarget(Ref<RenderTexture> target) {
    if (target) {
        target->BindAsTarget();
    } else {
        const uint2 size = Screen::Size();
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, static_cast<GLsizei>(size.x), static_cast<GLsizei>(size.y));
    }
}

}  // namespace

struct Painter::Buffers {
    FrameBlock frame{};
    GpuObject frameBlock, boneBlock, instances, emptyVertexArray;
    GpuObject flatArray, flatVertices, flatIndices;
    GpuObject shadowMap, shadowTarget;
    std::uint32_t shadowMapSize = 0;
    Material sky{"Sky"}, shadowCaster{"ShadowCaster"}, picture{"Picture"};

    Items chosen, solid, thinned, crowd, transparent;
    std::vector<PlacementRows> rows;
    std::vector<float> distances;

    void Prepare();
    void PrepareShadowMap(std::uint32_t size);
    void PrepareFlat();
    void SendFrameBlock() const {
        glBindBuffer(GL_UNIFORM_BUFFER, frameBlock.Name());
        glBufferData(GL_UNIFORM_BUFFER, sizeof(frame), &frame, GL_DYNAMIC_DRAW);
    }
};

void Painter::Buffers::Prepare() {
    if (!frameBlock) {
        for (GpuObject* buffer : {&frameBlock, &boneBlock, &instances}) *buffer = GpuObject(GpuObject::Kind::Buffer);
        emptyVertexArray = GpuObject(GpuObject::Kind::VertexArray);
        shadowMapSize = 0;
    }
    glBindBufferBase(GL_UNIFORM_BUFFER, frameBinding, frameBlock.Name());
    glBindBufferBase(GL_UNIFORM_BUFFER, boneBinding, boneBlock.Name());
    // What a mesh without normals or colours reads.
    glVertexAttrib4f(1, 0, 1, 0, 0);
    glVertexAttrib4f(3, 1, 1, 1, 1);
}

void Painter::Buffers::PrepareShadowMap(std::uint32_t size) {
    glActiveTexture(GL_TEXTURE0 + shadowMapUnit);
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

Painter::Painter() : buffers(std::make_unique<Buffers>()) {}
Painter::~Painter() = default;

void Painter::Draw(const View& view, const Scenery& scenery) {
    buffers->Prepare();
    const QualityLevel& quality = Quality::Level();
    Shader::SetDefinitions("#define SHADOW_SAMPLES " +
                           std::to_string(quality.shadowMapSize ? quality.shadowSamples : 0) + "\n");
    UpdateFrameBlock(view, scenery);
    if (quality.shadowMapSize && scenery.environment.shadowStrength > 0) DrawShadows(view, scenery);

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
    frame.haze = {light.hazeStart, 1 / std::max(light.hazeEnd - light.hazeStart, 0.001f), ShadowReach(view.position),
                  0};
}

void Painter::DrawShadows(const View& view, const Scenery& scenery) {
    const QualityLevel& quality = Quality::Level();
    const std::uint32_t size = quality.shadowMapSize;
    buffers->PrepareShadowMap(size);
    glBindFramebuffer(GL_FRAMEBUFFER, buffers->shadowTarget.Name());
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    // Pushes casters away from the sun, more so where it grazes them, so that surfaces don't shade themselves.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);

    FrameBlock& frame = buffers->frame;
    const float3 towardsSun{frame.towardsSun[0], frame.towardsSun[1], frame.towardsSun[2]};
    const float3 forward = Rotate(view.rotation, {0, 0, 1});
    const uint2 target = view.TargetSize();
    const float aspect = static_cast<float>(target.x) / static_cast<float>(target.y);
    const float slope = std::tan(view.fieldOfView * 0.5f * 0.017453292519943295f) * std::sqrt(1 + aspect * aspect);

    // The first cascade covers what is close in fine texels, the last one everything. How far the view reaches does
    // not count, or else shadows would change where a picture takes the place of the distance.
    const float reach = ShadowReach(view.position), ends[cascadeCount] = {reach / 6, reach};
    for (int cascade = 0; cascade < cascadeCount; ++cascade) {
        const float end = ends[cascade], middle = end * 0.5f;
        const float halfWidth =
            view.orthographicSize > 0 ? view.orthographicSize * std::sqrt(1 + aspect * aspect) : end * slope;
        const float radius = Length(float2{end - middle, halfWidth});
        frame.worldToClip = ShadowProjection(towardsSun, view.position + forward * middle, radius, size);
        frame.worldToShadow[cascade] = ToShadowMap(cascade) * frame.worldToClip;
        buffers->SendFrameBlock();

        const Frustum seen(frame.worldToClip);
        buffers->chosen.clear();
        for (const DrawItem& item : scenery.items) {
            if (item.castsShadow && view.layers.Has(item.layer) && seen.Touches(item.bounds) &&
                item.material->Shader().DrawingState().queue == RenderQueue::Opaque) {
                buffers->chosen.push_back(&item);
            }
        }
        SortBy(buffers->chosen, [](const DrawItem& item) { return item.mesh->Order(); });
        glViewport(static_cast<GLint>(size) * cascade, 0, static_cast<GLsizei>(size), static_cast<GLsizei>(size));
        DrawInOrder(buffers->chosen, &buffers->shadowCaster);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Painter::Clear(const View& view) {
    if (view.clear == ClearFlags::Nothing) return;
    glDepthMask(GL_TRUE);
    if (view.clear == ClearFlags::Color) {
        const Color color = view.background;
        glClearColor(color.r, color.g, color.b, color.a);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    } else {
        glClear(GL_DEPTH_BUFFER_BIT);
    }
    if (view.clear == ClearFlags::Sky) DrawOverTarget(buffers->sky);
}

void Painter::DrawSurfaces(const View& view, const Scenery& scenery) {
    Items &solid = buffers->solid, &thinned = buffers->thinned, &crowd = buffers->crowd;
    Items& transparent = buffers->transparent;
    for (Items* items : {&solid, &thinned, &crowd, &transparent}) items->clear();
    const Frustum seen(buffers->frame.worldToClip);
    for (const DrawItem& item : scenery.items) {
        if (!view.layers.Has(item.layer) || !seen.Touches(item.bounds)) continue;
        switch (item.material->Shader().DrawingState().queue) {
            case RenderQueue::Opaque:
                (ThinsOut(item, view.position) ? thinned : solid).push_back(&item);
                break;
            case RenderQueue::Crowd:
                crowd.push_back(&item);
                break;
            case RenderQueue::Transparent:
                transparent.push_back(&item);
                break;
        }
    }

    const float3 forward = Rotate(view.rotation, {0, 0, 1});
    SortBy(solid, [](const DrawItem& item) { return std::pair(item.material->Order(), item.mesh->Order()); });
    SortBy(transparent, [forward](const DrawItem& item) { return -Dot(item.bounds.center, forward); });

    DrawInOrder(solid);
    DrawMarks(scenery, solid);
    DrawInOrder(thinned, nullptr, Shader::Variant::Thinned);
    DrawInOrder(crowd);
    DrawInOrder(transparent);
}

void Painter::DrawMarks(const Scenery& scenery, const Items& solid) {
    for (const ProjectedMark& mark : scenery.marks) {
        const Frustum lit(mark.worldToProjector);
        buffers->chosen.clear();
        for (const DrawItem* item : solid) {
            if (mark.layers.Has(item->layer) && lit.Touches(item->bounds)) buffers->chosen.push_back(item);
        }
        if (buffers->chosen.empty()) continue;
        buffers->frame.worldToProjector = mark.worldToProjector;
        buffers->SendFrameBlock();
        DrawInOrder(buffers->chosen, mark.material);
    }
}

void Painter::DrawInOrder(const Items& items, const Material* substitute, Shader::Variant unskinned) {
    if (items.empty()) return;
    std::vector<PlacementRows>& rows = buffers->rows;
    rows.clear();
    for (const DrawItem* item : items) rows.emplace_back(item->placement);
    glBindBuffer(GL_ARRAY_BUFFER, buffers->instances.Name());
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(rows.size() * sizeof(rows[0])), rows.data(), GL_STREAM_DRAW);

    const Material* lastMaterial = nullptr;
    Shader::Variant lastVariant{};
    for (std::size_t first = 0, next = 0; first < items.size(); first = next) {
        const DrawItem& item = *items[first];
        const Material* material = substitute ? substitute : item.material;
        const bool isSkinned = !item.bones.empty();
        for (next = first + 1; next < items.size() && !isSkinned; ++next) {
            const DrawItem& other = *items[next];
            if (other.mesh != item.mesh || (!substitute && other.material != material) || !other.bones.empty()) break;
        }

        const Shader::Variant variant = isSkinned ? Shader::Variant::Skinned : unskinned;
        if (material != lastMaterial || variant != lastVariant) material->Use(variant);
        lastMaterial = material;
        lastVariant = variant;

        item.mesh->Bind();
        glVertexAttrib2f(windLocation, item.mesh->Sway, item.mesh->Flutter);
        if (isSkinned) {
            std::vector<PlacementRows> bones(item.bones.begin(),
                                             item.bones.begin() + std::min(item.bones.size(), maximumBones));
            bones.resize(maximumBones, bones.front());
            glBindBuffer(GL_UNIFORM_BUFFER, buffers->boneBlock.Name());
            glBufferData(GL_UNIFORM_BUFFER, sizeof(PlacementRows) * maximumBones, bones.data(), GL_STREAM_DRAW);
        }
        glBindBuffer(GL_ARRAY_BUFFER, buffers->instances.Name());
        for (GLuint row = 0; row < 3; ++row) {
            constexpr GLuint firstLocation = 6;
            const std::size_t offset = first * sizeof(PlacementRows) + row * sizeof(float4);
            glEnableVertexAttribArray(firstLocation + row);
            glVertexAttribPointer(firstLocation + row, 4, GL_FLOAT, GL_FALSE, sizeof(PlacementRows),
                                  reinterpret_cast<const void*>(offset));
            glVertexAttribDivisor(firstLocation + row, 1);
        }
        const GLsizei count = static_cast<GLsizei>(next - first);
        glDrawElementsInstanced(GL_TRIANGLES, item.mesh->IndexCount(), GL_UNSIGNED_INT, nullptr, count);
        ++statistics.drawCalls;
        statistics.triangles += item.mesh->IndexCount() / 3 * count;
    }
    glBindVertexArray(0);
}

void Painter::DrawOverTarget(const Material& material) {
    material.Use();
    glBindVertexArray(buffers->emptyVertexArray.Name());
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++statistics.drawCalls;
}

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
    buffers->frame.worldToClip =
        toClip.value_or(Matrix{{{2 / width, 0, 0, 0}, {0, 2 / height, 0, 0}, {0, 0, 1, 0}, {-1, -1, 0, 1}}});
    buffers->SendFrameBlock();

    buffers->PrepareFlat();
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.vertices.size() * sizeof(FlatVertex)),
                 batch.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.indices.size() * sizeof(std::uint32_t)),
                 batch.indices.data(), GL_STREAM_DRAW);
    for (const FlatBatch::Run& run : batch.runs) {
        run.material->Use();
        if (run.texture) run.texture->Bind(0);
        if (run.clip) {
            glEnable(GL_SCISSOR_TEST);
            glScissor(run.clip->x, run.clip->y, std::max(run.clip->width, 0), std::max(run.clip->height, 0));
        }
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(run.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(run.firstIndex * sizeof(std::uint32_t)));
        glDisable(GL_SCISSOR_TEST);
        ++statistics.drawCalls;
        statistics.triangles += static_cast<int>(run.indexCount / 3);
    }
    glBindVertexArray(0);
}

}  // namespace Pendra::Engine
