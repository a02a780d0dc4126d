// What tables keep, and where their cells lie.
#pragma once

#include "database/fields/field_code.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbTable.h"

namespace zr
{

struct CellContent {
    ZrString text;                          // as it was seen last
    std::shared_ptr<const FieldCode> field; // that it comes from; null: it is plain
    std::shared_ptr<const TableCellBlock> block;
};

struct TableCell : CellContent {
    std::shared_ptr<const std::vector<CellContent>> further; // null: one is all
    std::shared_ptr<const TableCellLook> look;
    std::uint8_t quarterTurns = 0;
    ZrDbTable::ContentLayout layout = ZrDbTable::kFlow;

    int count() const { return further ? static_cast<int>(further->size()) + 1 : 1; }
    const CellContent& content(int index) const // there is one with that number
    {
        return index == 0 ? *this : (*further)[static_cast<std::size_t>(index) - 1];
    }
    void setContent(int index, CellContent content);
};

class TableData : public ZrDbImpEntity
{
public:
    void fields(Fields& f) override;
    const ZrDbExtrusion* extrusion() const override { return &plane; }

    std::size_t indexOf(ZrCell cell) const
    {
        return static_cast<std::size_t>(cell.row) * widths.size() + static_cast<std::size_t>(cell.column);
    }
    TableCell& at(ZrCell cell) { return cells[indexOf(cell)]; }
    bool isCell(ZrCell cell) const
    {
        return cell.row >= 0 && cell.row < static_cast<int>(heights.size()) && cell.column >= 0 &&
               cell.column < static_cast<int>(widths.size());
    }

    const std::vector<ZrCellRange>& merged() const { return m_merged; }
    ZrCellRange rangeOf(ZrCell cell) const; // of one cell when it isn't merged
    bool merge(const ZrCellRange& range);   // false: it isn't one, goes beyond the edge, or meets another
    void mergeOnly(const std::vector<ZrCellRange>& ranges);

    ZrGePoint3d position;
    ZrGeVector3d direction{1, 0, 0};
    ZrDbExtrusion plane;
    double scale = 1;
    ZrDbStub* style = nullptr;
    std::optional<bool> hasTitle, hasHeader; // none: as the style says
    std::vector<double> heights{1}, widths{1};
    // How high rows were before their texts needed more, and will be again; 0: as they are. Files don't keep
    // it.
    std::vector<double> wantedHeights{0};
    std::vector<TableCell> cells{1}; // row by row
    bool mayHaveFields = false;      // most tables have none, and needn't look for them

private:
    std::vector<ZrCellRange> m_merged;
    std::vector<int> m_rangeOfCell; // its number; -1: it isn't merged. Empty: none is
};

TableData& dataOf(const ZrDbTable* table);
ZrDbTableStyle::Look styleLookOf(const ZrDbTable& table); // in the size of the table
void enlarge(ZrDbTableStyle::Look& look, double factor);  // letters and margins
double letterHeight(const ZrDbTable& table);              // in its rows of data
void keepLetters(ZrDbTable& table, double size);          // as large as that, whatever its style says now
// In another drawing: what cells write into blocks that were there already.
void keepBlockValues(const ZrDbTable& original, ZrDbTable& copy);
void handBlockValuesOver(ZrDbTable& table, ZrDbObjectId anew); // to its present definitions

// Where rows and columns begin, and where the last ones end.
struct TableGrid {
    explicit TableGrid(const ZrDbTable& table);

    struct Box {
        ZrGePoint2d low, high;
    };
    Box boxOf(const ZrCellRange& range) const;
    double width() const { return columns.back(); }
    double height() const { return rows.back(); }
    ZrGeVector3d up() const { return normal.crossProduct(x); }
    ZrGePoint3d at(double along, double upwards) const { return origin + x * along + up() * upwards; }
    // Along the lines between columns and rows.
    ZrGePoint3d corner(double column, double row) const { return at(column, growsUp ? row : -row); }

    ZrGePoint3d origin;
    ZrGeVector3d x, normal;
    std::vector<double> columns, rows; // from the origin
    bool growsUp;
};

} // namespace zr
