// The header's variables by name, for who sets and shows them without knowing them.
#pragma once

#include <variant>

#include "database/SysVarUndoDescriptor.h"
#include "database/ZrDbHeader.h"

using ZrDbHeaderValue =
    std::variant<bool, short, double, ZrGePoint2d, ZrGePoint3d, ZrString, ZrDbObjectId, ZrCmColor, ZrDbDate>;

struct ZrHdrMethod {
    enum Kind : int {
        kBool = 1,
        kInt16 = 2,
        kReal = 9,
        kPoint2d = 10,
        kPoint3d = 11,
        kText = 12,
        kDate = 13,
        kSymbol = 15, // an id, shown by the name of its record
        kColor = 17
    };

    SysVarUndoDescriptor undo; // its name in capitals
    Kind kind;
    ZrDbHeaderValue (*get)(const ZrDbHeader& header);
    Zorv::ErrorStatus (*set)(ZrDbHeader& header, const ZrDbHeaderValue& value); // eBadArgument: another kind
};

class ZrNameToHdrMethod
{
public:
    const ZrHdrMethod*
    lookupHdrMethod(const wchar_t* name) const; // null: no such variable; case doesn't matter
    const ZrHdrMethod* begin() const;           // all, by name
    const ZrHdrMethod* end() const;
};

const ZrNameToHdrMethod* zrdbName2HdrMethod();
