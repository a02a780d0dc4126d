// How multileaders look. Styles stand in the drawing's dictionary of them, under their names.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

struct ZrMLeaderLook {
    enum LineKind : int { NoLines = 0, Straight = 1, Curved = 2 };
    enum ContentKind : int { Nothing = 0, Block = 1, Text = 2 };
    enum Alignment : int { Left = 0, Center = 1, Right = 2 };
    enum Attachment : int { // where lines that come from a side meet the text
        TopOfTopLine = 0,
        MiddleOfTopLine = 1,
        Middle = 2,
        MiddleOfBottomLine = 3,
        Bottom = 4,
        UnderBottomLine = 5, // these three run on below the letters
        UnderTopLine = 6,
        BottomOfTopLine = 7,
        UnderAllLines = 8
    };

#define ZR_LEADER_FIELD(type, name, initial, ...) type name = initial;
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD

    bool operator==(const ZrMLeaderLook&) const = default;
    bool isPossible() const;
};

class ZrDbMLeaderStyle : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbMLeaderStyle)

public:
    ZrDbMLeaderStyle();

    ZrString name() const; // its key; empty in no drawing
    const ZrMLeaderLook& look() const;
    Zorv::ErrorStatus setLook(const ZrMLeaderLook& look);
};

namespace zr
{
void useSizes(ZrDbMLeaderStyle& style,
              bool isMetric); // if it looks as Standard does for the other measurement
}
ZrDbObjectId createDefaultMLeaderStyle(ZrDbDatabase& drawing); // "Standard", also if it is there already
