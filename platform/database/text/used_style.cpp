#include "database/text/used_style.h"

#include "database/stub.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"

namespace zr
{

ZrDbDatabase* drawingOf(const ZrDbObject& text, ZrDbDatabase* given)
{
    if (given)
        return given;
    ZrDbDatabase* const own = text.database();
    return own ? own : zrdbHostApplicationServices()->workingDatabase();
}

// Without opening it: whoever changes a style realigns its texts while it is still open.
const ZrDbTextStyleTableRecord* usedStyle(ZrDbStub* style, const ZrDbDatabase* drawing)
{
    if (!style && drawing)
        style = drawing->textstyle();
    if (!style)
        return nullptr;
    if (!style->has(ZrDbStubFlag::Loaded))
        ZrDbObjectPointer<ZrDbObject>(style, ZrDb::kForRead); // it comes out of the file
    style = style->actual();
    return style->has(ZrDbStubFlag::Loaded) ? ZrDbTextStyleTableRecord::cast(style->object) : nullptr;
}

ZrDbObjectId standardTextStyle(const ZrDbDatabase* drawing)
{
    ZrDbObjectId standard;
    const bool isThere =
        drawing && SymUtil::getSymbolId(SymUtil::kTextStyle, L"Standard", standard, drawing) == Zorv::eOk;
    return isThere || !drawing ? standard : drawing->textstyle();
}

const ZrFontDescription& usedFonts(ZrDbStub* style, const ZrDbDatabase* drawing)
{
    static const ZrDbTextStyleTableRecord plain;
    const ZrDbTextStyleTableRecord* const used = usedStyle(style, drawing);
    return (used ? used : &plain)->fonts();
}

} // namespace zr
