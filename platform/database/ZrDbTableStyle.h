// How tables look: their title, the row of headers below it, and the rows of data. Styles stand in the
// drawing's dictionary of them, under their names.
#pragma once

#include <array>
#include <optional>

#include "database/ZrDbObject.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

// A line round a cell.
struct TableRule {
    ZrCmEntityColor color{ZrCm::kByBlock}; // that of the table
    short weight = ZrDb::kWidthByBlock;
    bool isVisible = true;

    bool operator==(const TableRule&) const = default;
};

struct TableRowLook {
    // Inside: between cells of rows that look alike.
    enum Rule { Top, InsideHorizontal, Bottom, Left, InsideVertical, Right, RuleCount };

    ZrDbObjectId textStyle{}; // null: the drawing's "Standard"
    double textHeight = 1;
    int alignment = 2; // as ZrDbMText has it
    ZrCmEntityColor textColor{ZrCm::kByBlock};
    ZrCmEntityColor fill{ZrCm::kNone};
    std::array<TableRule, RuleCount> rules{};

    bool isPossible() const;
    bool operator==(const TableRowLook&) const = default;
};

class ZrDbTableStyle : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbTableStyle)

public:
    enum Row { Data, Title, Header, RowCount };
    struct Look {
        ZrString description;
        bool growsUp = false; // the title is at the bottom
        bool hasTitle = true, hasHeader = true;
        double marginAcross = 0, marginUpright = 0; // round the contents of a cell
        std::array<TableRowLook, RowCount> rows{};

        bool operator==(const Look&) const = default;
        bool isPossible() const;
    };

    ZrDbTableStyle();      // as Standard is
    ZrString name() const; // empty: it is in no drawing
    const Look& look() const;
    Zorv::ErrorStatus setLook(const Look& look);
};

void zrdbInitializeToMetric(ZrDbTableStyle& style); // for drawings in millimetres
namespace zr
{
void useSizes(ZrDbTableStyle& style, bool isMetric); // if it looks as Standard does for the other measurement
}
ZrDbObjectId tableStyleNamed(const ZrDbDatabase& drawing, const wchar_t* name); // null: there is none
ZrDbObjectId createDefaultTableStyle(ZrDbDatabase& drawing);                    // "Standard"
Zorv::ErrorStatus getTableStyleNameFromDbById(ZrDbObjectId style, ZrString& name);
