// Rows, columns and grids: they place the children of their object, in their order, and ask for the room that those
// need. Children that are switched off or floating don't count.
#pragma once

#include "engine/Component.h"
#include "engine/ui/Rectangle.h"

namespace Pendra::Engine {

class RectTransform;

class LayoutGroup : public Component {
public:
    float Spacing() const { return spacing; }
    void SetSpacing(float value);
    const Margins& Padding() const { return padding; }
    void SetPadding(const Margins& value);

    virtual float PreferredWidth(const RectTransform& own) const = 0;
    virtual float PreferredHeight(const RectTransform& own, float width) const = 0;
    virtual void Place(const RectTransform& own) const = 0;

    static constexpr auto Fields() {
        return FieldsOf<Component>(Field{"spacing", &LayoutGroup::spacing}, Field{"padding", &LayoutGroup::padding},
                                   Field{"align", &LayoutGroup::align});
    }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Changed();

    float spacing = 0;
    Margins padding;
    Alignment align = Alignment::Top;  // where the children stand when there is room left
};

// Beside one another. A child without a height fills the row's; those that grow share the width that is left.
class RowLayout : public LayoutGroup {
public:
    RowLayout() { align = Alignment::Left; }

    float PreferredWidth(const RectTransform& own) const override;
    float PreferredHeight(const RectTransform& own, float width) const override;
    void Place(const RectTransform& own) const override;

private:
    std::vector<float> Widths(const std::vector<RectTransform*>& children, float width) const;
};

// Below one another. A child without a width fills the column's; those that grow share the height that is left.
class ColumnLayout : public LayoutGroup {
public:
    float PreferredWidth(const RectTransform& own) const override;
    float PreferredHeight(const RectTransform& own, float width) const override;
    void Place(const RectTransform& own) const override;

private:
    static float WidthOf(const RectTransform& child, float width);
};

// Rows of equal cells that wrap. Without a number of columns there are as many as fit; without a cell width the columns
// share the grid's.
class GridLayout : public LayoutGroup {
public:
    float2 CellSize() const { return cellSize; }
    void SetCellSize(float2 value);

    float PreferredWidth(const RectTransform& own) const override;
    float PreferredHeight(const RectTransform& own, float width) const override;
    void Place(const RectTransform& own) const override;

    static constexpr auto Fields() {
        return FieldsOf<LayoutGroup>(Field{"cellSize", &GridLayout::cellSize}.Required(),
                                     Field{"columns", &GridLayout::columns}.Between(0, 1000));
    }

private:
    struct Cells {
        int columns;
        float2 size;
    };
    Cells CellsIn(float width) const;
    static int RowsOf(std::size_t children, int columns);

    float2 cellSize{100, 100};
    int columns = 0;
};

}  // namespace Pendra::Engine
