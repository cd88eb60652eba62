// Finds what lies near the ball: a grid over the ground whose cells list the round things that a ball in them can
// touch.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <stdexcept>
#include <vector>

#include "math/Vectors.h"

namespace Pendra::Physics {

// T has a Position and a Radius. The map keeps copies of the items and never changes.
template <class T>
class SpacialMapProcessor {
public:
    SpacialMapProcessor(std::span<const T> items, float cellSize, float ballRadius)
        : cellSize(cellSize), ballRadius(ballRadius) {
        if (!items.empty()) {
            MeasureMap(items);
            FillCells(items);
        }
    }

    // What a ball there may touch, in the order of all items.
    std::span<const T> ItemsNear(float3 position) const {
        if (!(position.y >= minHeight && position.y <= maxHeight)) {
            return {};
        }
        const float x = CellCoordinate(position.x, mapOffset.x);
        const float z = CellCoordinate(position.z, mapOffset.y);
        if (!(x >= 0 && z >= 0 && x < static_cast<float>(columns) && z < static_cast<float>(rows))) {
            return {};
        }
        return cells[CellIndex(static_cast<int>(x), static_cast<int>(z))];
    }

private:
    static constexpr float MaximumCellCount = 1 << 20;

    float Reach(const T& item) const { return item.Radius + ballRadius; }
    // Halves go to the even cell.
    float CellCoordinate(float position, float offset) const { return std::nearbyint((position - offset) / cellSize); }
    std::size_t CellIndex(int x, int z) const { return static_cast<std::size_t>(x) * rows + z; }

    void MeasureMap(std::span<const T> items) {
        float2 minimum{std::numeric_limits<float>::max(), std::numeric_limits<float>::max()};
        float2 maximum = -minimum;
        for (const T& item : items) {
            const float reach = Reach(item);
            const float3 position = item.Position;
            minimum = {std::min(minimum.x, position.x - reach), std::min(minimum.y, position.z - reach)};
            maximum = {std::max(maximum.x, position.x + reach), std::max(maximum.y, position.z + reach)};
            minHeight = std::min(minHeight, position.y - reach);
            maxHeight = std::max(maxHeight, position.y + reach);
        }
        const float2 size = (maximum - minimum) / cellSize;
        if (!(cellSize > 0 && std::ceil(size.x) * std::ceil(size.y) <= MaximumCellCount)) {
            throw std::invalid_argument("The level's spacialCellSize is too small for its foliage");
        }
        mapOffset = minimum + float2{cellSize, cellSize} * 0.5f;
        columns = static_cast<int>(std::ceil(size.x));
        rows = static_cast<int>(std::ceil(size.y));
        cells.resize(CellIndex(columns, 0));
    }

    void FillCells(std::span<const T> items) {
        for (const T& item : items) {
            const float reach = Reach(item);
            const int x = static_cast<int>(CellCoordinate(item.Position.x, mapOffset.x));
            const int z = static_cast<int>(CellCoordinate(item.Position.z, mapOffset.y));
            const int span = static_cast<int>(std::ceil(reach / cellSize));
            for (int i = std::max(x - span, 0); i <= std::min(x + span, columns - 1); ++i) {
                for (int k = std::max(z - span, 0); k <= std::min(z + span, rows - 1); ++k) {
                    if (reach >= Length(DistanceFromCell(i, k, item.Position))) {
                        cells[CellIndex(i, k)].push_back(item);
                    }
                }
            }
        }
    }

    // Along each axis, from the cell's square to the position; zero within its span.
    float2 DistanceFromCell(int x, int z, float3 position) const {
        const float2 center = float2{static_cast<float>(x), static_cast<float>(z)} * cellSize + mapOffset;
        return {std::max(std::abs(position.x - center.x) - cellSize / 2, 0.0f),
                std::max(std::abs(position.z - center.y) - cellSize / 2, 0.0f)};
    }

    float cellSize, ballRadius;
    float2 mapOffset{};  // centre of the first cell, along X and Z
    int columns = 0, rows = 0;
    std::vector<std::vector<T>> cells;
    float minHeight = std::numeric_limits<float>::max();
    float maxHeight = -std::numeric_limits<float>::max();
};

}  // namespace Pendra::Physics
