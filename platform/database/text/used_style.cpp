/*
 * Settles which drawing and which text style a text goes by, and supplies styles and fonts for it.
 * A missing style falls back to the drawing's current one, and usedFonts() falls back further to a
 * plain record, so that it has fonts to return in each case. usedStyle() looks at the record
 * through its stub instead of holding it open, while styleOfHeight() opens the style and its
 * table, since it may add a record to that table.
 */
#include "database/text/used_style.h"

#include <cmath>
#include <memory>
#include <tuple>

#include "database/clone/cloner.h"
#include "database/stub.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"

namespace zr
{

ZrDbDatabase* drawingOf(const ZrDbObject& text, ZrDbDatabase* given)
{
    if (given)
        return given;
    // The given drawing comes first, then the text's own; the working one serves texts that are in
    // none.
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
    // Asked again, because opening can fail and actual() decides which stub counts. A record of
    // another class gives null through cast().
    return style->has(ZrDbStubFlag::Loaded) ? ZrDbTextStyleTableRecord::cast(style->object) : nullptr;
}

ZrDbObjectId standardTextStyle(const ZrDbDatabase* drawing)
{
    ZrDbObjectId standard;
    const bool isThere = drawing && SymUtil::getSymbolId(SymUtil::kTextStyle, standardTextStyleName, standard,
                                                         drawing) == Zorv::eOk;
    // Without a drawing the id is null; in a drawing that lacks the standard style it is the
    // current one.
    return isThere || !drawing ? standard : drawing->textstyle();
}

static bool haveSameLetters(const ZrDbTextStyleTableRecord& one, const ZrDbTextStyleTableRecord& other)
{
    const auto letters = [](const ZrDbTextStyleTableRecord& style) {
        // All that shapes the letters is compared. The height is left out, since styleOfHeight()
        // looks for styles that differ in it.
        return std::tuple(style.typeface(), style.fileName(), style.bigFontFileName(), style.xScale(),
                          style.obliquingAngle(), style.flagBits(), style.isVertical(), style.isShapeFile());
    };
    return letters(one) == letters(other);
}

ZrDbObjectId styleOfHeight(ZrDbObjectId id, double height)
{
    constexpr double unseen = 1e-6;
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id);
    // If the style can't be opened, the null owner opens no table either. The one test below
    // therefore covers both, and style can be used after it.
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(style ? style->ownerId() : ZrDbObjectId(),
                                                       ZrDb::kForWrite);
    if (!styles)
        return id;
    const auto isThatHigh = [=](const ZrDbTextStyleTableRecord& each) {
        // The tolerance grows with the height: for 2.5 it is 0.0000025.
        return std::abs(each.textSize() - height) <= unseen * height;
    };
    if (isThatHigh(*style))
        return id;
    for (int i = 0; i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> each(styles->idAt(i));
            each && !each->isDependent() && isThatHigh(*each) && haveSameLetters(*each, *style))
            return styles->idAt(i); // one of a reference changes with its file
    auto made = std::make_unique<ZrDbTextStyleTableRecord>();
    made->copyFrom(&*style);
    made->setTextSize(height);
    made->setPriorSize(height);
    const ZrString name = ZrString::format(L"%s %.4g", style->getName().c_str(), height);
    // A style called Notes with height 2.5 leads to Notes 2.5. If that name is taken, by a style
    // that didn't fit above, freeName() supplies another.
    giveName(*made, styles->has(name) ? freeName(*styles, name) : name);
    // Until add() succeeds, made owns the record and deletes it on this return; the caller then
    // goes on with the old style.
    if (styles->add(made.get()) != Zorv::eOk)
        return id;
    const ZrDbObjectId added = made->objectId();
    // The table has the record now, so it is released and closed, not deleted.
    made.release()->close();
    return added;
}

const ZrFontDescription& usedFonts(ZrDbStub* style, const ZrDbDatabase* drawing)
{
    // Static, because a reference to its fonts is returned. Fonts of a used style belong to its
    // record in the same way and last no longer than it does.
    static const ZrDbTextStyleTableRecord plain;
    const ZrDbTextStyleTableRecord* const used = usedStyle(style, drawing);
    return (used ? used : &plain)->fonts();
}

} // namespace zr
