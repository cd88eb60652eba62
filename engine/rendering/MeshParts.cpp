/*
 * Turns mesh parts, as files describe them, into calls on a MeshBuilder. AddTo sets the builder's
 * placement, colours and bones before it adds the shape, since the builder works with whatever was
 * set last; a tube first fills in what its rings leave out. A mirrored part then adds itself once
 * more, with x and the sides of its bones swapped. MeshStretch works on a mesh that is already
 * built, and gives one movement for each of its positions.
 */
#include "engine/rendering/MeshParts.h"

#include <algorithm>
#include <stdexcept>

#include "base/Text.h"

namespace Pendra::Engine {

namespace {

// The four greatest shares, made to add up to 1.
BoneWeights WeightsOf(const std::map<std::string, float>& shares, const std::vector<std::string>& boneNames) {
    std::vector<std::pair<float, std::uint8_t>> bones;
    for (const auto& [name, share] : shares) {
        const auto found = std::ranges::find(boneNames, name);
        if (found == boneNames.end()) throw std::runtime_error("The mesh has no bone " + Quoted(name));
        bones.emplace_back(share, static_cast<std::uint8_t>(found - boneNames.begin()));
    }
    // Equal shares stay in the map's order, by name, so that it is settled which of them are among
    // the four.
    std::ranges::stable_sort(bones, std::greater(), &std::pair<float, std::uint8_t>::first);
    bones.resize(std::min<std::size_t>(bones.size(), 4));
    float sum = 0;
    for (const auto& [share, bone] : bones) sum += share;
    BoneWeights weights;
    // Shares of 4, 2, 1 and 1 become 0.5, 0.25, 0.125 and 0.125. Without bones, or with a sum of
    // 0, nothing is divided and the weights stay as they were made.
    for (std::size_t i = 0; i < bones.size() && sum > 0; ++i) {
        weights.bones[i] = bones[i].second;
        weights.weights[i] = bones[i].first / sum;
    }
    return weights;
}

std::string OtherSide(std::string bone) {
    if (bone.starts_with("Left")) return "Right" + bone.substr(4);
    if (bone.starts_with("Right")) return "Left" + bone.substr(5);
    return bone;
}

}  // namespace

// Every shape is alike on both sides, so that moving and turning it is enough.
MeshPart MeshPart::Mirrored() const {
    MeshPart other = *this;
    // Otherwise AddTo would mirror the copy again, without end.
    other.mirrored = false;
    other.position.x = -position.x;
    // Mirroring across x keeps turns about x and reverses the others: {10, 20, 30} becomes {10,
    // -20, -30}.
    other.rotation = {rotation.x, -rotation.y, -rotation.z};
    other.bone = OtherSide(bone);
    for (PartRing& ring : other.rings) {
        ring.position.x = -ring.position.x;
        std::map<std::string, float> bones;
        for (const auto& [name, share] : ring.bones) bones[OtherSide(name)] = share;
        ring.bones = std::move(bones);
    }
    return other;
}

void MeshPart::AddTube(MeshBuilder& builder, const std::vector<std::string>& boneNames) const {
    if (rings.size() < 2) throw std::runtime_error("A tube needs at least two rings");
    std::vector<MeshBuilder::Ring> built;
    // Colour and bones carry over from ring to ring, beginning with the part's own.
    Color ringColor = color;
    std::map<std::string, float> bones;
    if (!bone.empty()) bones = {{bone, 1.0f}};
    for (const PartRing& ring : rings) {
        ringColor = ring.color.value_or(ringColor);
        if (!ring.bones.empty()) bones = ring.bones;
        built.push_back({ring.position, ring.radius, ringColor, WeightsOf(bones, boneNames)});
    }
    builder.AddTube(built, sides);
}

void MeshPart::AddTo(MeshBuilder& builder, const std::vector<std::string>& boneNames) const {
    if (!boneNames.empty()) {
        std::map<std::string, float> bones;
        if (!bone.empty()) bones = {{bone, 1.0f}};
        // Called even for a part without a bone, which would otherwise keep the weights of the
        // part before it.
        builder.MovedBy(WeightsOf(bones, boneNames));
    }
    builder.At(position, EulerDegrees(rotation), scale)
        .Colored(color, topColor.value_or(color))
        .Smooth(smooth)
        .Rough(roughness);
    switch (shape) {
        case PartShape::Box:
            builder.AddBox(size);
            break;
        case PartShape::Cylinder:
            builder.AddCylinder(radius, height, sides);
            break;
        case PartShape::Cone:
            builder.AddCone(radius, topRadius, height, sides);
            break;
        case PartShape::Ball:
            builder.AddBall(radius, detail);
            break;
        case PartShape::Disc:
            builder.AddDisc(radius, sides);
            break;
        case PartShape::Plane:
            builder.AddPlane({size.x, size.z}, squares);
            break;
        case PartShape::Lathe:
            builder.AddLathe(outline, sides);
            break;
        case PartShape::Tube:
            AddTube(builder, boneNames);
            break;
    }
    if (mirrored) Mirrored().AddTo(builder, boneNames);
}

BlendShape MeshStretch::ShapeOf(const Mesh& mesh) const {
    BlendShape shape{name, {}, {}};
    for (const float3 position : mesh.Positions()) {
        // With `from` 1 and `to` 3, a vertex at height 2 moves by half of `move`.
        shape.positions.push_back(move * std::clamp((position.y - from) / (to - from), 0.0f, 1.0f));
    }
    return shape;
}

}  // namespace Pendra::Engine
