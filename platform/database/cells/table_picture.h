// What a table shows, piece by piece: grounds, texts and blocks, then lines.
#pragma once

#include <functional>

#include "database/cells/table_data.h"
#include "database/ZrDbMText.h"

class ZrDbBlockReference;

namespace zr
{

ZrDbTableStyle::Row rowKindOf(const ZrDbTableStyle::Look& look, int row);

class TablePicture
{
public:
    explicit TablePicture(const ZrDbTable& table);

    // The piece is the next one's place, too: whoever keeps it copies it.
    using Take = std::function<void(ZrDbEntity& piece)>;
    using Enter =
        std::function<void(std::optional<ZrCell> cell)>; // whose contents come next; none: other pieces
    void show(const Take& take, const Take& takeTextWithField, const Enter& enter);
    static bool showsField(const CellContent& content);
    std::unique_ptr<ZrDbMText> paragraphsOf(const ZrCellRange& range, int content) const;
    std::unique_ptr<ZrDbBlockReference> symbolIn(const ZrCellRange& range, int content) const;
    int contentAt(const ZrGePoint3d& point, const ZrCellRange& range) const;
    double heightNeededBy(const ZrCellRange& range) const; // of its texts, with margins

private:
    struct CellLook {
        ZrDbObjectId textStyle;
        double textHeight;
        int alignment;
        ZrCmEntityColor textColor, fill;
    };
    // Where contents are held, in the coordinates of the table, and how much place they have.
    struct Place {
        ZrGePoint2d point;
        ZrGeVector2d x;
        double width, height;
        int side, level; // -1 left and bottom, 0, 1

        ZrGeVector2d up() const { return {-x.y, x.x}; }
        ZrGePoint2d middle() const { return point - x * (side * width / 2) - up() * (level * height / 2); }
    };
    struct Size {
        double width = 0, height = 0;
    };
    enum Edge { Before, After, Left, Right }; // the first two of rows, as they are counted

    CellLook lookOf(ZrCell cell) const;
    Place placeIn(const ZrCellRange& range, const CellLook& look) const;
    std::vector<Place> placesIn(const ZrCellRange& range, const CellLook& look) const; // of its contents
    Size sizeOf(const CellContent& content, const CellLook& look, const Place& whole, int among) const;
    void fill(const ZrCellRange& range, const CellLook& look, const Take& take) const;
    void write(const CellContent& content, const CellLook& look, const Place& place, ZrDbMText& text) const;
    std::unique_ptr<ZrDbBlockReference> symbolAt(const Place& place, const TableCellBlock& block) const;
    void showLines(const Take& take) const;
    TableRule ruleOf(ZrCell cell, Edge edge) const;
    TableRule between(ZrCell before, ZrCell behind, bool areRows) const;
    void paint(ZrDbEntity& piece, const ZrCmEntityColor& color) const;

    const ZrDbTable& m_table;
    const TableData& m_data;
    const ZrDbTableStyle::Look m_look;
    const TableGrid m_grid;
    ZrDbObjectId m_usualTextStyle;
};

std::vector<ZrString> piecesWithFields(const ZrDbTable& table); // what its pieces show, in their order

// Makes the row so high that the cell's text has room.
void fitRow(ZrDbTable& table, ZrCell cell);
void fitRows(ZrDbTable& table); // all of them

} // namespace zr
