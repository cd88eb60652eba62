/*
 * Gathers vertices and triangles from simple shapes, places them and writes the result into a
 * mesh. Most shapes list corners and faces and go through AddFaces, which adds roughness and a
 * colour gradient; tubes bring colours and weights of their own and go straight to Append. Append
 * works out the normals, and AppendCorner moves each vertex by the placement in force at that
 * time, so settings must be made before the shape they are for. SoftenSeams works on what has been
 * added so far, and BuildInto comes last.
 */
#include "engine/rendering/MeshBuilder.h"

#include <algorithm>
#include <map>
#include <numbers>
#include <tuple>

namespace Pendra::Engine {

namespace {

// From -1 to 1, the same for the same place on every machine.
float Noise(float3 place, std::uint32_t channel) {
    std::uint32_t hash = channel * 0x9E3779B9u;
    for (const float value : {place.x, place.y, place.z}) {
        // Rounds to steps of 1/1024, so that tiny rounding errors seldom change the result. The
        // signed step in between is needed because a negative float has no defined conversion to
        // an unsigned number.
        hash ^= static_cast<std::uint32_t>(static_cast<std::int32_t>(std::floor(value * 1024 + 0.5f)));
        hash *= 0x85EBCA6Bu;
        hash ^= hash >> 15;
    }
    // The low 16 bits run from 0 to 65535, which gives -1 to 1.
    return static_cast<float>(hash & 0xFFFF) / 32767.5f - 1;
}

// The radius and the height of a shape's corners above its lowest one.
struct Size {
    float low, height, reach;
};
// The reach is half the diagonal of the bounding box.
Size SizeOf(std::span<const float3> corners) {
    const Bounds bounds = Bounds::Around(corners);
    return {bounds.center.y - bounds.extents.y, 2 * bounds.extents.y, Length(bounds.extents)};
}

}  // namespace

MeshBuilder& MeshBuilder::AddFaces(std::span<const float3> places, std::span<const std::uint32_t> faces,
                                   std::span<const float2> coordinates) {
    const Size size = SizeOf(places);
    std::vector<Corner> corners;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const float3 place = places[i];
        // Taken from the place and not from the index, so corners at the same place move together
        // and no gap opens between their faces.
        const float3 shift{Noise(place, 1), Noise(place, 2), Noise(place, 3)};
        // Between y = 0 and y = 4 a corner at 1 gets 0.25. A flat shape would divide by zero and
        // takes the bottom colour instead.
        const float height = size.height > 0 ? (place.y - size.low) / size.height : 0;
        // Roughness is a share of the shape's size, so large and small shapes look equally rough.
        // Coordinates, where given, need one entry for each place.
        corners.push_back({place + shift * (roughness * size.reach), coordinates.empty() ? float2{} : coordinates[i],
                           Lerp(bottomColor, topColor, height), weights});
    }
    Append(corners, faces);
    return *this;
}

void MeshBuilder::Append(std::span<const Corner> corners, std::span<const std::uint32_t> faces) {
    std::vector<float3> heldNormals(corners.size());
    std::vector<float3> faceNormals;
    for (std::size_t i = 0; i < faces.size(); i += 3) {
        const float3 a = corners[faces[i]].position;
        // Its length is twice the triangle's area. Left unnormalized, so that large faces count
        // for more in the sum at a shared corner.
        const float3 areaNormal = Cross(corners[faces[i + 1]].position - a, corners[faces[i + 2]].position - a);
        faceNormals.push_back(areaNormal);
        for (int corner = 0; corner < 3; ++corner) heldNormals[faces[i + corner]] += areaNormal;
    }

    // Faces count from the shape's own first corner, so this must be taken before any vertex is
    // added.
    const std::uint32_t first = static_cast<std::uint32_t>(positions.size());
    shapeStarts.push_back(first);
    // Smooth shapes share a vertex between faces, with the sum of their normals. Flat ones need a
    // vertex for each corner of each face, since a vertex has one normal: a box has 8 vertices
    // when smooth and 36 when flat.
    if (isSmooth) {
        for (std::size_t i = 0; i < corners.size(); ++i) AppendCorner(corners[i], heldNormals[i]);
        for (const std::uint32_t corner : faces) triangles.push_back(first + corner);
    } else {
        for (std::size_t i = 0; i < faces.size(); ++i) {
            AppendCorner(corners[faces[i]], faceNormals[i / 3]);
            triangles.push_back(first + static_cast<std::uint32_t>(i));
        }
    }
}

void MeshBuilder::AppendCorner(const Corner& corner, float3 normal) {
    // Normals turn with the cofactors of the placement, which also serve where it squeezes one axis.
    const auto column = [this](int i) {
        return float3{placement.columns[i][0], placement.columns[i][1], placement.columns[i][2]};
    };
    const float3 x = column(0), y = column(1), z = column(2);
    // With a scale of (1, 2, 1) the normal (1, 1, 0) becomes (2, 1, 0) and stays perpendicular to
    // the stretched surface. The lengths are evened out below.
    const float3 turned = Cross(y, z) * normal.x + Cross(z, x) * normal.y + Cross(x, y) * normal.z;
    positions.push_back(TransformPoint(placement, corner.position));
    normals.push_back(NormalizeOr(turned, {0, 1, 0}));
    textureCoordinates.push_back(corner.coordinate);
    colors.push_back(corner.color);
    boneWeights.push_back(corner.weights);
}

// Needs at least one ring, as the first and last are read at once. Each ring stands across the
// line between its neighbours, so the tube bends evenly.
MeshBuilder& MeshBuilder::AddTube(std::span<const Ring> rings, int sides) {
    const float3 whole = rings.back().center - rings.front().center;
    // A ring's second radius points forward, or up where the tube itself leads forward.
    const float3 reference = std::abs(whole.z) > 0.7f * Length(whole) ? float3{0, 1, 0} : float3{0, 0, 1};
    std::vector<Corner> corners;
    std::vector<std::uint32_t> faces;
    const auto count = static_cast<std::uint32_t>(sides);
    for (std::size_t i = 0; i < rings.size(); ++i) {
        const Ring& ring = rings[i];
        // The first and last ring have one neighbour and use themselves as the other.
        const float3 before = rings[i > 0 ? i - 1 : 0].center;
        const float3 along = NormalizeOr(rings[std::min(i + 1, rings.size() - 1)].center - before, whole);
        // For an upright tube across is +X and deep is +Z, so the first radius goes sideways and
        // the second forward.
        const float3 across = NormalizeOr(Cross(along, reference), {1, 0, 0}), deep = Cross(across, along);
        for (std::uint32_t side = 0; side < count; ++side) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(side) / static_cast<float>(sides);
            corners.push_back(
                {ring.center + across * (ring.radius.x * std::sin(angle)) + deep * (ring.radius.y * std::cos(angle)),
                 {},
                 ring.color,
                 ring.weights});
        }
        if (i == 0) continue;
        const auto upper = static_cast<std::uint32_t>(i) * count, lower = upper - count;
        for (std::uint32_t side = 0; side < count; ++side) {
            // The last side joins the first again, so the seam has no doubled corners.
            const std::uint32_t next = (side + 1) % count;
            faces.insert(faces.end(), {lower + side, lower + next, upper + side});
            faces.insert(faces.end(), {lower + next, upper + next, upper + side});
        }
    }
    for (const bool isEnd : {false, true}) {
        const Ring& ring = isEnd ? rings.back() : rings.front();
        const auto middle = static_cast<std::uint32_t>(corners.size());
        // The first corner of the end ring: with 5 rings of 8 sides it is 32.
        const auto start = isEnd ? static_cast<std::uint32_t>(rings.size() - 1) * count : 0;
        corners.push_back({ring.center, {}, ring.color, ring.weights});
        for (std::uint32_t side = 0; side < count; ++side) {
            const std::uint32_t next = (side + 1) % count;
            // The two ends wind in opposite ways, so that both face out of the tube.
            faces.insert(faces.end(), {middle, start + (isEnd ? side : next), start + (isEnd ? next : side)});
        }
    }
    Append(corners, faces);
    return *this;
}

// Stands on y = 0, centred on the upright axis.
MeshBuilder& MeshBuilder::AddBox(float3 size) {
    const float x = size.x / 2, y = size.y, z = size.z / 2;
    const float3 corners[] = {{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z},
                              {-x, y, -z}, {x, y, -z}, {x, y, z}, {-x, y, z}};
    // Corners 0 to 3 are the bottom and 4 to 7 lie above them in the same order. Two triangles in
    // a row make one side.
    constexpr std::uint32_t faces[] = {0, 4, 5, 0, 5, 1, 1, 5, 6, 1, 6, 2, 2, 6, 7, 2, 7, 3,
                                       3, 7, 4, 3, 4, 0, 4, 7, 6, 4, 6, 5, 0, 1, 2, 0, 2, 3};
    return AddFaces(corners, faces);
}

MeshBuilder& MeshBuilder::AddCone(float bottomRadius, float topRadius, float height, int sides) {
    // Begins and ends on the axis, which closes the bottom and the top.
    const float2 outline[] = {{0, 0}, {bottomRadius, 0}, {topRadius, height}, {0, height}};
    // With a top radius of 0 the third point is already the tip, and the fourth would repeat it.
    const bool hasTop = topRadius > 0;
    return AddLathe(std::span(outline).first(hasTop ? 4 : 3), sides);
}

MeshBuilder& MeshBuilder::AddDisc(float radius, int sides) {
    // From the rim inwards, so that the disc faces up; the other way round it would face down.
    const float2 outline[] = {{radius, 0}, {0, 0}};
    return AddLathe(outline, sides);
}

// Turns an outline of radius and height about the upright axis. Faces point outwards where the
// outline climbs, so list it from the bottom up. It needs at least one point.
MeshBuilder& MeshBuilder::AddLathe(std::span<const float2> outline, int sides) {
    std::vector<float3> corners;
    std::vector<std::uint32_t> faces;
    const auto startOfRing = [&](float2 point) {
        const std::uint32_t start = static_cast<std::uint32_t>(corners.size());
        // A point on the axis is a single corner, not a ring of equal ones.
        const int count = point.x > 0 ? sides : 1;
        for (int i = 0; i < count; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(sides);
            corners.push_back({point.x * std::sin(angle), point.y, point.x * std::cos(angle)});
        }
        return start;
    };

    std::uint32_t lower = startOfRing(outline[0]);
    for (std::size_t ring = 1; ring < outline.size(); ++ring) {
        const std::uint32_t upper = startOfRing(outline[ring]);
        const auto corner = [&](std::uint32_t start, float radius, int side) {
            // The remainder leads the last side back to the first corner; on the axis each side
            // gets the same corner.
            return start + (radius > 0 ? static_cast<std::uint32_t>(side % sides) : 0);
        };
        for (int side = 0; side < sides; ++side) {
            const std::uint32_t a = corner(lower, outline[ring - 1].x, side);
            const std::uint32_t b = corner(lower, outline[ring - 1].x, side + 1);
            const std::uint32_t c = corner(upper, outline[ring].x, side);
            const std::uint32_t d = corner(upper, outline[ring].x, side + 1);
            // Where a ring is a point, one of the two triangles has no area and is left out. A
            // cone with 6 sides and a tip thus gets 6 triangles below and 6 around.
            if (a != b) faces.insert(faces.end(), {a, b, c});
            if (c != d) faces.insert(faces.end(), {b, d, c});
        }
        lower = upper;
    }
    return AddFaces(corners, faces);
}

// Begins with 20 triangles, and each level splits each of them into four: a detail of 2 gives 320.
MeshBuilder& MeshBuilder::AddBall(float radius, int detail) {
    constexpr float golden = std::numbers::phi_v<float>;
    std::vector<float3> corners = {{-1, golden, 0},  {1, golden, 0},  {-1, -golden, 0}, {1, -golden, 0},
                                   {0, -1, -golden}, {0, 1, -golden}, {0, -1, golden},  {0, 1, golden},
                                   {golden, 0, 1},   {golden, 0, -1}, {-golden, 0, 1},  {-golden, 0, -1}};
    std::vector<std::uint32_t> faces = {0,  5,  11, 0,  1,  5, 0, 7, 1, 0,  10, 7, 0,  11, 10, 1, 9, 5, 5, 4,
                                        11, 11, 2,  10, 10, 6, 7, 7, 8, 1,  3,  4, 9,  3,  2,  4, 3, 6, 2, 3,
                                        8,  6,  3,  9,  8,  4, 5, 9, 2, 11, 4,  6, 10, 2,  8,  7, 6, 9, 1, 8};
    for (float3& corner : corners) corner = Normalize(corner);

    for (int level = 0; level < detail; ++level) {
        // Remembers the middle of each edge, so that the two faces beside it share one corner.
        // Without it smooth normals would break along the edges.
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
        const auto middle = [&](std::uint32_t a, std::uint32_t b) {
            // The smaller index goes first, since neighbours walk the same edge in opposite
            // directions. The size is read before the corner is added, so it is the new corner's
            // index.
            const auto [place, isNew] =
                middles.try_emplace(std::minmax(a, b), static_cast<std::uint32_t>(corners.size()));
            if (isNew) corners.push_back(Normalize(corners[a] + corners[b]));
            return place->second;
        };
        std::vector<std::uint32_t> finer;
        for (std::size_t i = 0; i < faces.size(); i += 3) {
            const std::uint32_t a = faces[i], b = faces[i + 1], c = faces[i + 2];
            const std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            // Three triangles at the corners and one in the middle, wound like the one they
            // replace.
            finer.insert(finer.end(), {a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
        }
        faces = std::move(finer);
    }
    // Has to wait until here, because new middles are pushed out to a length of 1.
    for (float3& corner : corners) corner *= radius;
    return AddFaces(corners, faces);
}

// Both counts must be at least 1, as the shares are divided by them.
MeshBuilder& MeshBuilder::AddPlane(float2 size, int squaresAlongX, int squaresAlongZ) {
    std::vector<float3> corners;
    std::vector<float2> coordinates;
    std::vector<std::uint32_t> faces;
    for (int z = 0; z <= squaresAlongZ; ++z) {
        for (int x = 0; x <= squaresAlongX; ++x) {
            const float2 share{static_cast<float>(x) / static_cast<float>(squaresAlongX),
                               static_cast<float>(z) / static_cast<float>(squaresAlongZ)};
            corners.push_back({(share.x - 0.5f) * size.x, 0, (share.y - 0.5f) * size.y});
            coordinates.push_back(share);
            // The last corner of a row and the last row begin no square.
            if (x == squaresAlongX || z == squaresAlongZ) continue;
            const std::uint32_t a = static_cast<std::uint32_t>(corners.size() - 1), b = a + 1;
            // One row further on. With 2 squares along X a row has 3 corners, so the first square
            // is 0, 1, 3 and 4. Corners c and d are added later, but before the faces are used.
            const std::uint32_t c = a + static_cast<std::uint32_t>(squaresAlongX) + 1, d = c + 1;
            faces.insert(faces.end(), {a, c, d, a, d, b});
        }
    }
    return AddFaces(corners, faces, coordinates);
}

// The mesh needs normals and texture coordinates, and there must be a colour for each vertex. The
// copy keeps its normals, turned by the placement, whether the builder is smooth or not.
MeshBuilder& MeshBuilder::AddCopy(const Mesh& mesh, std::span<const Color32> vertexColors) {
    const auto first = static_cast<std::uint32_t>(positions.size());
    // One skinned copy makes the whole result skinned; vertices without weights of their own then
    // follow the builder's.
    isSkinned = isSkinned || !mesh.Weights().empty();
    for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
        AppendCorner({mesh.Positions()[i], mesh.TextureCoordinates()[i], vertexColors[i],
                      mesh.Weights().empty() ? weights : mesh.Weights()[i]},
                     mesh.Normals()[i]);
    }
    for (const std::uint32_t corner : mesh.Triangles()) triangles.push_back(first + corner);
    return *this;
}

MeshBuilder& MeshBuilder::SoftenSeams(float reach) {
    // Written to a copy, so that each vertex sees the old normals and the order does not matter.
    std::vector<float3> softened = normals;
    for (std::size_t shape = 0; shape < shapeStarts.size(); ++shape) {
        const std::size_t start = shapeStarts[shape];
        const std::size_t end = shape + 1 < shapeStarts.size() ? shapeStarts[shape + 1] : positions.size();
        // Compares each vertex of a shape with the whole mesh, so the time grows with the square
        // of the vertex count.
        for (std::size_t i = start; i < end; ++i) {
            float3 others{};
            float nearest = 0;
            for (std::size_t other = 0; other < positions.size(); ++other) {
                const bool isOfThisShape = other >= start && other < end;
                // Just other shapes of the same colour blend, so an edge between two colours stays
                // sharp.
                if (isOfThisShape || !(colors[i] == colors[other])) continue;
                // 1 at the same place and 0 at the full reach. With a reach of 0.2, a distance of
                // 0.15 gives 0.25 and a share of 0.25; a distance of 0.05 gives 0.75, and the
                // share stops at 0.5.
                const float nearness = 1 - Distance(positions[i], positions[other]) / reach;
                if (nearness <= 0) continue;
                others += normals[other] * (nearness * nearness);
                nearest = std::max(nearest, nearness);
            }
            // Half of each where the shapes meet, so that both come to the same.
            const float share = std::min(nearest, 0.5f);
            // Normals that cancel each other out leave the old one in place.
            softened[i] = NormalizeOr(normals[i] * (1 - share) + NormalizeOr(others, {}) * share, normals[i]);
        }
    }
    normals = std::move(softened);
    return *this;
}

// Replaces the mesh's lists and leaves the builder as it was, so more shapes can follow.
void MeshBuilder::BuildInto(Mesh& mesh) const {
    mesh.SetPositions(positions);
    mesh.SetNormals(normals);
    mesh.SetTextureCoordinates(textureCoordinates);
    mesh.SetColors(colors);
    // An empty list switches the bone attributes off.
    mesh.SetWeights(isSkinned ? std::span<const BoneWeights>(boneWeights) : std::span<const BoneWeights>());
    mesh.SetTriangles(triangles);
    // Needed because setting positions does not touch the bounds.
    mesh.RecalculateBounds();
}

}  // namespace Pendra::Engine
