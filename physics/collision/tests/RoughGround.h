// Ground as hard on a ball as it gets: long, thin, tiny and huge triangles side by side, with slopes that meet in
// valleys and on ridges.
#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "physics/collision/Mesh.h"

namespace TorvekPhysics {

class RoughGround {
public:
    // `steepness` is the greatest slope along each axis.
    RoughGround(unsigned seed, int squares, float steepness) : random(seed) {
        MakeLines(squares, xs);
        MakeLines(squares, zs);
        heights.resize(xs.size() * zs.size());
        // The sum of a profile along each axis.
        const std::vector<float> alongX = MakeProfile(xs, steepness), alongZ = MakeProfile(zs, steepness);
        for (std::size_t z = 0; z < zs.size(); ++z) {
            for (std::size_t x = 0; x < xs.size(); ++x) heights[z * xs.size() + x] = alongX[x] + alongZ[z];
        }
    }

    // From the zero point along X and Z.
    float2 Size() const { return {xs.back(), zs.back()}; }

    Buffer<Triangle> MakeTriangles(BufferPool& pool) const {
        const int columns = int(xs.size()) - 1, rows = int(zs.size()) - 1;
        Buffer<Triangle> triangles = pool.Take<Triangle>(columns * rows * 2);
        const auto corner = [&](int x, int z) {
            return float3{xs[std::size_t(x)], heights[std::size_t(z) * xs.size() + std::size_t(x)], zs[std::size_t(z)]};
        };
        for (int i = 0; i < columns * rows; ++i) {
            const int x = i % columns, z = i / columns;
            triangles[2 * i] = {corner(x, z), corner(x + 1, z), corner(x, z + 1)};
            triangles[2 * i + 1] = {corner(x + 1, z), corner(x + 1, z + 1), corner(x, z + 1)};
        }
        return triangles;
    }

    float Height(float x, float z) const {
        const auto cell = [](const std::vector<float>& lines, float value) {
            const auto above = std::upper_bound(lines.begin() + 1, lines.end() - 1, value);
            return std::size_t(above - lines.begin()) - 1;
        };
        const std::size_t i = cell(xs, x), k = cell(zs, z), width = xs.size();
        const float u = (x - xs[i]) / (xs[i + 1] - xs[i]), v = (z - zs[k]) / (zs[k + 1] - zs[k]);
        const float* const near = &heights[k * width + i];
        const float* const far = near + width;
        return u + v <= 1 ? near[0] + u * (near[1] - near[0]) + v * (far[0] - near[0])
                          : far[1] + (1 - u) * (far[0] - far[1]) + (1 - v) * (near[1] - far[1]);
    }

private:
    // From a millimetre to thirty metres apart.
    void MakeLines(int squares, std::vector<float>& lines) {
        std::uniform_real_distribution<float> exponent(-3, 1.5f);
        lines = {0};
        for (int i = 0; i < squares; ++i) lines.push_back(lines.back() + std::pow(10.0f, exponent(random)));
    }
    std::vector<float> MakeProfile(const std::vector<float>& lines, float steepness) {
        std::uniform_real_distribution<float> slope(-steepness, steepness);
        std::vector<float> profile{0};
        for (std::size_t i = 1; i < lines.size(); ++i) {
            profile.push_back(profile.back() + slope(random) * (lines[i] - lines[i - 1]));
        }
        return profile;
    }

    std::mt19937 random;
    std::vector<float> xs, zs, heights;  // the heights row by row
};

}  // namespace TorvekPhysics
