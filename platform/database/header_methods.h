// The header's variables by name, for who sets and shows them without knowing them.
#pragma once

#include "database/SysVarUndoDescriptor.h"
#include "database/ZrDbHeader.h"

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
    std::size_t number; // its place in the header

    ZrDbHeaderValue get(const ZrDbHeader& header) const;
    // eBadArgument: out of range, or of another kind.
    Zorv::ErrorStatus set(ZrDbHeader& header, const ZrDbHeaderValue& value) const;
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

class ZrDbDatabase;
namespace zr
{
// A whole number, or 1 for what is on, of a setting that has no getter in header_getters.inc.
short settingOf(const ZrDbDatabase& drawing, const wchar_t* name);
} // namespace zr
