// A field as it is written.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbDwgFiler;
class ZrDbObject;

namespace zr
{

struct FieldCode {
    ZrString code;                 // up to the first field inside
    std::vector<FieldCode> inside; // each followed by its `after`
    ZrString after;
    ZrDbObjectId object; // that it names
    ZrString value;      // as it was seen last

    // A whole text, which only has fields inside.
    static FieldCode read(const ZrString& text, const ZrDbDatabase* drawing, int depth = 0);
    ZrString typed() const;
    enum class Values { AsTheyAre, WithoutCodes }; // in texts of paragraphs "C:\\Plans" would have one
    ZrString filled(Values values = Values::AsTheyAre) const; // in place of those inside

    void out(ZrDbDwgFiler& filer) const;
    void in(ZrDbDwgFiler& filer, int depth = 0);
};

inline constexpr const wchar_t* fieldBegin = L"%<";
inline constexpr const wchar_t* fieldEnd = L">%";
inline constexpr const wchar_t* namesObject = L"\\_ObjId";
inline constexpr const wchar_t* namesReference = L"\\_BlockRef";

// Of all fields inside. `text` is the object that shows them. False: one has no answer.
bool evaluateInside(FieldCode& field, const ZrDbObject* text);

// A property as the format asks. False: the object has none of that name.
bool propertyText(ZrDbObjectId object, const ZrString& name, const ZrString& format, ZrString& text);

} // namespace zr
