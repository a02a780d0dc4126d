// A table: rows and columns of cells, which hold texts, fields, formulas or blocks. Rows and columns are
// counted from 0; formulas call the first cell A1. How it looks says its style, and what cells say
// themselves.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "database/block_values.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbTableStyle.h"

class ZrDbMText;

struct ZrCell {
    int row = 0, column = 0;

    bool operator==(const ZrCell&) const = default;
};

struct ZrCellRange {
    ZrCell first, last; // both belong to it

    bool contains(ZrCell cell) const
    {
        return cell.row >= first.row && cell.row <= last.row && cell.column >= first.column &&
               cell.column <= last.column;
    }
    bool meets(const ZrCellRange& other) const
    {
        return first.row <= other.last.row && other.first.row <= last.row &&
               first.column <= other.last.column && other.first.column <= last.column;
    }
    bool operator==(const ZrCellRange&) const = default;
};

// What a cell has of its own; the rest is that of its row.
struct TableCellLook {
    ZrDbObjectId textStyle{}; // null: none of its own
    double textHeight = 0;    // 0
    int alignment = 0;        // 0
    std::optional<ZrCmEntityColor> textColor{}, fill{};
    std::array<std::optional<TableRule>, TableRowLook::RuleCount> rules{}; // but for those inside

    bool operator==(const TableCellLook&) const = default;
};

struct TableCellBlock {
    ZrDbObjectId block{};
    double scale = 0; // 0: so large that it fits
    BlockValues attributes{};

    bool operator==(const TableCellBlock&) const = default;
};

class ZrDbTable : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbTable)

public:
    enum CellType : int { kTextCell = 1, kBlockCell = 2 };
    enum ContentLayout : std::uint8_t { // of several contents
        kFlow = 1,                      // side by side as long as there is room, else one below the other
        kStackedHorizontal = 2,
        kStackedVertical = 4
    };
    static constexpr int mostCells = 2'000'000; // files can ask for any number

    ZrDbTable(); // of one cell

    int numRows() const;
    int numColumns() const;
    Zorv::ErrorStatus setSize(int rows, int columns); // new ones are like the last; merged cells part
    double rowHeight(int row) const;
    double columnWidth(int column) const;
    Zorv::ErrorStatus setRowHeight(int row, double height);
    Zorv::ErrorStatus setColumnWidth(int column, double width);
    double width() const;
    double height() const;

    ZrDbObjectId tableStyle() const; // the drawing's current one until another is set
    Zorv::ErrorStatus setTableStyle(ZrDbObjectId style);
    // Whether it has a title and headers; unless it is told, as its style says.
    bool hasRow(ZrDbTableStyle::Row kind) const;
    std::optional<bool> ownRow(ZrDbTableStyle::Row kind) const;
    Zorv::ErrorStatus setOwnRow(ZrDbTableStyle::Row kind, std::optional<bool> isThere);
    ZrDbTableStyle::Row rowKind(int row) const;

    ZrGePoint3d position() const; // where the first row and the first column begin
    ZrGeVector3d direction() const;
    ZrGeVector3d normal() const;
    double scale() const; // of the sizes that its style says
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);
    Zorv::ErrorStatus setOrientation(const ZrGeVector3d& normal, const ZrGeVector3d& direction);
    Zorv::ErrorStatus setScale(double scale);

    // The first cell of merged ones holds what all of them show.
    const std::vector<ZrCellRange>& mergedCells() const;
    ZrCellRange rangeOf(ZrCell cell) const;                   // of one cell when it isn't merged
    Zorv::ErrorStatus mergeCells(const ZrCellRange& range);   // eBadArgument: beyond the edge, or in others
    Zorv::ErrorStatus unmergeCells(const ZrCellRange& range); // all that the range meets

    bool isCell(ZrCell cell) const;
    // A cell shows one text or block, or several. Formulas count with the first one.
    int numContents(ZrCell cell) const;
    Zorv::ErrorStatus createContent(ZrCell cell);              // an empty text behind the others
    Zorv::ErrorStatus deleteContent(ZrCell cell, int content); // the only one becomes an empty text
    ContentLayout contentLayout(ZrCell cell) const;
    Zorv::ErrorStatus setContentLayout(ZrCell cell, ContentLayout layout);

    CellType cellType(ZrCell cell, int content = 0) const;
    ZrString textString(ZrCell cell,
                        int content = 0) const; // as it is seen, with codes as ZrDbMText has them
    ZrString typedText(ZrCell cell,
                       int content = 0) const; // =SUM(A1:A3), or with fields as ZrDbField has them
    bool hasField(ZrCell cell, int content = 0) const;
    ZrDbObjectIdArray objectsOfFields() const; // whose properties it shows
    // What users edit: a formula as they typed it, else the text that they see.
    ZrString editedText(ZrCell cell, int content = 0) const;
    // Fields that they left alone stay.
    Zorv::ErrorStatus setEditedText(ZrCell cell, const ZrString& edited, int content = 0);
    // Rows become as high as the text needs.
    Zorv::ErrorStatus setTextString(ZrCell cell, const ZrString& typed, int content = 0);
    const TableCellBlock& block(ZrCell cell, int content = 0) const;
    Zorv::ErrorStatus setBlock(ZrCell cell, TableCellBlock block, int content = 0);
    std::set<ZrDbStub*> shownBlocks() const;
    TableCellLook cellLook(ZrCell cell) const;
    Zorv::ErrorStatus setCellLook(ZrCell cell, const TableCellLook& look);
    int quarterTurns(ZrCell cell) const; // of its contents
    Zorv::ErrorStatus setQuarterTurns(ZrCell cell, int turns);

    bool cellAt(const ZrGePoint3d& point, ZrCell& cell) const; // as seen from above
    std::array<ZrGePoint3d, 4> outlineOf(const ZrCellRange& range) const;
    long long markerOf(ZrCell cell) const; // with which its texts are drawn, for picks and highlights
    int contentAt(const ZrGePoint3d& point, ZrCell cell) const; // the nearest one
    // Its text in its place; null: a block
    std::unique_ptr<ZrDbMText> paragraphsOf(ZrCell cell, int content = 0) const;
    std::unique_ptr<ZrDbBlockReference> symbolIn(ZrCell cell, int content = 0) const; // null: a text
    bool evaluateFields();        // of all cells. True: something has changed
    bool needsEvaluation() const; // some would change

protected:
    // The texts of a cell are a part of their own kind, by their marker.
    Zorv::ErrorStatus subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                  const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                  ZrArray<ZrDbFullSubentPath>& paths) const override;
    Zorv::ErrorStatus subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                  ZrArray<long long>& markers) const override;

    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    // Its position, the other corners, then the lines between columns and between rows.
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
