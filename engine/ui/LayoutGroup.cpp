/*
 * Measures and places the children of a rectangle in rows, columns or grids. The preferred sizes
 * tell what a group asks for, and Place gives each child its corner and size. A child's height is
 * asked for at the width it will get, so widths are settled before heights. Nothing measured is
 * stored: measuring and placing work the numbers out anew, so a change to the rules of one must be
 * made in the other too.
 */
#include "engine/ui/LayoutGroup.h"

#include <numeric>

#include "engine/GameObject.h"
#include "engine/ui/RectTransform.h"

namespace Pendra::Engine {
namespace {

// Three children with a spacing of 10 have 20 between them. The test also keeps count - 1 from
// wrapping for an empty group.
float SpaceBetween(std::size_t count, float spacing) {
    return count > 1 ? static_cast<float>(count - 1) * spacing : 0;
}

// Gives free space to those that grow, or takes from them what is missing.
void ShareSpace(const std::vector<RectTransform*>& children, std::vector<float>& lengths, float space) {
    float grow = 0, growing = 0;
    for (std::size_t i = 0; i < children.size(); ++i) {
        grow += children[i]->Grow();
        if (children[i]->Grow() > 0) growing += lengths[i];
    }
    const float left = space - std::accumulate(lengths.begin(), lengths.end(), 0.0f);
    // Without growing children the lengths stay as they are, and the division by grow below is
    // never reached.
    if (grow <= 0) return;
    for (std::size_t i = 0; i < children.size(); ++i) {
        if (children[i]->Grow() <= 0) continue;
        if (left >= 0) {
            // Free space goes by weight: lengths 50 and 50 with weights 1 and 3 in a space of 200
            // become 75 and 125.
            lengths[i] += left * children[i]->Grow() / grow;
        } else if (growing > 0) {
            // Missing space is taken in proportion to length, not weight. Growing lengths 100 and
            // 50 beside a fixed 50 in a space of 170 lack 30, so they shrink by a fifth to 80 and
            // 40. They stop at 0, and what is still missing then runs over.
            lengths[i] *= std::max(0.0f, 1 + left / growing);
        }
    }
}

}  // namespace

void LayoutGroup::OnEnable() {
    RectTransform::Of(GameObject()).group = this;
    Changed();
}

void LayoutGroup::OnDisable() {
    if (auto* own = GetComponent<RectTransform>()) own->group = nullptr;
    Changed();
}

// Spacing, padding and being switched on or off affect both the places of the children and the
// size that the group asks for, so both are renewed.
void LayoutGroup::Changed() {
    if (auto* own = GetComponent<RectTransform>()) {
        own->Enqueue(true);
        own->ContentChanged();
    }
}

void LayoutGroup::SetSpacing(float value) {
    spacing = value;
    Changed();
}
void LayoutGroup::SetPadding(const Margins& value) {
    padding = value;
    Changed();
}

// --- Rows

std::vector<float> RowLayout::Widths(const std::vector<RectTransform*>& children, float width) const {
    std::vector<float> widths;
    for (const RectTransform* child : children) widths.push_back(child->WantedWidth());
    // Padding and gaps are taken off first: a width of 320 with 10 of padding on each side and
    // three children 10 apart leaves 280 to share.
    ShareSpace(children, widths, width - padding.Size().x - SpaceBetween(children.size(), spacing));
    return widths;
}

float RowLayout::PreferredWidth(const RectTransform& own) const {
    const auto children = own.PlacedChildren();
    float width = padding.Size().x + SpaceBetween(children.size(), spacing);
    for (const RectTransform* child : children) width += child->WantedWidth();
    return width;
}

float RowLayout::PreferredHeight(const RectTransform& own, float width) const {
    const auto children = own.PlacedChildren();
    // The shared widths are needed here, not the wanted ones, since a child's height may depend on
    // its width.
    const std::vector<float> widths = Widths(children, width);
    float height = 0;
    for (std::size_t i = 0; i < children.size(); ++i) {
        height = std::max(height, children[i]->WantedHeight(widths[i]));
    }
    return height + padding.Size().y;
}

void RowLayout::Place(const RectTransform& own) const {
    const auto children = own.PlacedChildren();
    const Rectangle inner = padding.Inside({{}, own.Size()});
    const std::vector<float> widths = Widths(children, own.Width());
    const float all = std::accumulate(widths.begin(), widths.end(), SpaceBetween(children.size(), spacing));
    const float2 share = ShareOf(align);
    // Space that no child took is divided by the alignment: with 300 inside, 200 used and a share
    // of 0.5, the row begins 50 from the inner left side.
    float x = inner.min.x + (inner.Size().x - all) * share.x;
    for (std::size_t i = 0; i < children.size(); ++i) {
        // A child with a height of its own, or one that fits its content, keeps it; the others
        // fill the row from bottom to top.
        const bool ownHeight = children[i]->SizeDelta().y > 0 || children[i]->FitsHeight();
        const float height = ownHeight ? children[i]->WantedHeight(widths[i]) : inner.Size().y;
        children[i]->PlaceInGroup({x, inner.min.y + (inner.Size().y - height) * share.y}, {widths[i], height});
        x += widths[i] + spacing;
    }
}

// --- Columns

float ColumnLayout::WidthOf(const RectTransform& child, float width) {
    // The same rule across a column: only a child with a width of its own or fitted to its content
    // keeps it, the rest take the width offered.
    return child.SizeDelta().x > 0 || child.FitsWidth() ? child.WantedWidth() : width;
}

float ColumnLayout::PreferredWidth(const RectTransform& own) const {
    float width = 0;
    for (const RectTransform* child : own.PlacedChildren()) width = std::max(width, child->WantedWidth());
    return width + padding.Size().x;
}

float ColumnLayout::PreferredHeight(const RectTransform& own, float width) const {
    const auto children = own.PlacedChildren();
    float height = padding.Size().y + SpaceBetween(children.size(), spacing);
    for (const RectTransform* child : children) {
        height += child->WantedHeight(WidthOf(*child, width - padding.Size().x));
    }
    return height;
}

void ColumnLayout::Place(const RectTransform& own) const {
    const auto children = own.PlacedChildren();
    const Rectangle inner = padding.Inside({{}, own.Size()});
    std::vector<float> heights;
    for (const RectTransform* child : children) {
        heights.push_back(child->WantedHeight(WidthOf(*child, inner.Size().x)));
    }
    const float gaps = SpaceBetween(children.size(), spacing);
    ShareSpace(children, heights, inner.Size().y - gaps);
    const float all = std::accumulate(heights.begin(), heights.end(), gaps);
    const float2 share = ShareOf(align);
    // Heights run upwards, so a column starts at its upper side and works down. With 300 inside
    // and 200 used, a share of 1 starts at the top, and 0 starts 100 lower, which puts the last
    // child on the bottom.
    float top = inner.max.y - (inner.Size().y - all) * (1 - share.y);
    for (std::size_t i = 0; i < children.size(); ++i) {
        const float width = WidthOf(*children[i], inner.Size().x);
        const float x = inner.min.x + (inner.Size().x - width) * share.x;
        // PlaceInGroup takes the lower left corner, hence the height is taken off the top.
        children[i]->PlaceInGroup({x, top - heights[i]}, {width, heights[i]});
        top -= heights[i] + spacing;
    }
}

// --- Grids

void GridLayout::SetCellSize(float2 value) {
    cellSize = value;
    Changed();
}

GridLayout::Cells GridLayout::CellsIn(float width) const {
    const float room = width - padding.Size().x;
    int count = columns;
    if (count == 0) {
        // One spacing is added because the last cell needs none after it: a room of 320 with cells
        // of 100 and a spacing of 10 gives 330 / 110, so 3 columns. The 0.01 keeps rounding from
        // losing a column that fits exactly, and the maximum keeps one in a narrow room.
        count = cellSize.x > 0 ? std::max(1, static_cast<int>((room + spacing + 0.01f) / (cellSize.x + spacing))) : 1;
    }
    // The width of a cell that has none set: a room of 320 in 3 columns with a spacing of 10 gives
    // 100.
    const float own = (room - SpaceBetween(static_cast<std::size_t>(count), spacing)) / static_cast<float>(count);
    return {count, {cellSize.x > 0 ? cellSize.x : own, cellSize.y}};
}

int GridLayout::RowsOf(std::size_t children, int columns) {
    // Rounds up, so 7 children in 3 columns need 3 rows, and no children need none. The columns
    // must be above 0.
    return (static_cast<int>(children) + columns - 1) / columns;
}

float GridLayout::PreferredWidth(const RectTransform& own) const {
    const std::size_t children = own.PlacedChildren().size();
    // Without a set number of columns the grid asks for enough width to put all children in one
    // row; its height follows from the width it really gets.
    const std::size_t across = columns > 0 ? static_cast<std::size_t>(columns) : children;
    return padding.Size().x + static_cast<float>(across) * cellSize.x + SpaceBetween(across, spacing);
}

float GridLayout::PreferredHeight(const RectTransform& own, float width) const {
    const int rows = RowsOf(own.PlacedChildren().size(), CellsIn(width).columns);
    return padding.Size().y + static_cast<float>(rows) * cellSize.y +
           SpaceBetween(static_cast<std::size_t>(rows), spacing);
}

void GridLayout::Place(const RectTransform& own) const {
    const auto children = own.PlacedChildren();
    const Rectangle inner = padding.Inside({{}, own.Size()});
    const Cells cells = CellsIn(own.Width());
    const float2 step = cells.size + float2{spacing, spacing};
    // With fewer children than columns only the used columns count, so that a short single row is
    // aligned by what it shows.
    const auto across = std::min(static_cast<std::size_t>(cells.columns), children.size());
    const auto rows = static_cast<float>(RowsOf(children.size(), cells.columns));
    // Each step includes a spacing, so the one after the last cell is taken off again: 3 steps of
    // 110 make 320.
    const float2 all{static_cast<float>(across) * step.x - spacing, rows * step.y - spacing};
    const float2 share = ShareOf(align);
    const float left = inner.min.x + (inner.Size().x - all.x) * share.x;
    const float top = inner.max.y - (inner.Size().y - all.y) * (1 - share.y);
    for (std::size_t i = 0; i < children.size(); ++i) {
        // Fills row by row from the upper left: child 7, counted from 0, lands in column 1 of row
        // 2 when there are 3 columns.
        const int column = static_cast<int>(i) % cells.columns, row = static_cast<int>(i) / cells.columns;
        children[i]->PlaceInGroup(
            {left + static_cast<float>(column) * step.x, top - static_cast<float>(row) * step.y - cells.size.y},
            cells.size);
    }
}

}  // namespace Pendra::Engine
