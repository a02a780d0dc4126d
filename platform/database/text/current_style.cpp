/*
 * Holds the text style and fonts for calls that name none: the style's values in ts_rec, its fonts
 * in the record of the working globals. getts and gettsi fill both through load, while shpload
 * exchanges only fonts. Drawing and the search for shapes then read them through currentFonts.
 * Fonts are looked up by findFonts, whose isStandIn tells that another font had to take the place
 * of the one asked for.
 */
#include "database/text/current_style.h"

#include "database/classic_lists.h"
#include "database/symbol_tables.h"
#include "database/text/font_map.h"
#include "database/text/style_fonts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbGlobals.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "fonts/stroke_font.h"

TextStyleRecord ts_rec;

namespace
{

ZrDbGlobals& globals()
{
    ZrDbGlobals* const working = zrdbHostApplicationServices()->workingGlobals();
    // Without working globals the default ones serve, so callers always get a reference.
    return working ? *working : *getDefaultGlobals();
}

void load(const ZrDbTextStyleTableRecord& style)
{
    ts_rec.index = style.tableIndex();
    ts_rec.flags = (style.isShapeFile() ? TextStyleRecord::ShapeFile : 0) |
                   (style.isVertical() ? TextStyleRecord::Vertical : 0) |
                   (style.isDependent() ? TextStyleRecord::Reference : 0);
    ts_rec.name = style.getName();
    ts_rec.font = style.fileName();
    ts_rec.bigFont = style.bigFontFileName();
    style.font(ts_rec.typeface, ts_rec.bold, ts_rec.italic, ts_rec.charset, ts_rec.pitch, ts_rec.family);
    ts_rec.height = style.textSize();
    ts_rec.widthFactor = style.xScale();
    ts_rec.obliquing = style.obliquingAngle();
    ts_rec.generation = style.flagBits();
    ts_rec.lastHeight = style.priorSize();
    // Overwrites the record in the globals, so these fonts hold until the next load or shpload.
    zr::currentFonts() = style.fonts();
}

} // namespace

zr::TextPlace::Frame zr::ClassicPlace::frame() const
{
    // TextPlace takes the rotation behind the obliquing, ClassicPlace before the width factor. All
    // are doubles, so the compiler wouldn't notice a swap. The extrusion stays empty until the
    // normal is set below.
    TextPlace place{position,
                    {},
                    height,
                    widthFactor,
                    obliquing,
                    rotation,
                    (generation & TextStyleRecord::Backward) != 0,
                    (generation & TextStyleRecord::UpsideDown) != 0};
    place.extrusion.set(normal, 0);
    return place.frame();
}

ZrFontDescription& zr::currentFonts()
{
    ZrFontDescription& fonts = *globals().GetFontDescriptionRecord();
    // Written into the record itself, so that later calls find the fonts there.
    if (!fonts.font && !fonts.strokes)
        fonts = findFonts(FontNames(), nullptr);
    return fonts;
}

double zr::currentTracking()
{
    const double tracking = globals().textTracking();
    // 0 becomes 1, so that callers never work with a factor of zero.
    return tracking == 0 ? 1 : tracking;
}

int getts(int index, ZrDbDatabase* database)
{
    if (!database)
        return 0;
    const ZrDbObjectPointer<ZrDbTextStyleTable> table(database->tableId(SymbolKind::TextStyle));
    return table ? gettsi(table->idAt(index)) : 0;
}

int gettsi(ZrDbObjectId id)
{
    // If the style can't be opened, the former one stays current and the result is 0.
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id, ZrDb::kForRead);
    if (!style)
        return 0;
    load(*style);
    return 1;
}

namespace
{

zr::FontNames namesOf(const wchar_t* file)
{
    zr::FontNames names;
    names.file = ZrString(file).trim();
    return names;
}

// Asks the program, and the user if it wants to; the answer holds for all styles with this font.
bool findSubstitute(const wchar_t* file, int kind, bool asks)
{
    constexpr int alternateFont = 0; // stands in for all others
    wchar_t* name = nullptr;
    // The host isn't called unless asks is set, and a yes without a name counts as no. The name it
    // hands over belongs to us and is freed once substituteFont has stored it.
    if (!asks ||
        !zrdbHostApplicationServices()->getSubstituteFont(&name, file, kind, kind == alternateFont) || !name)
        return false;
    zr::substituteFont(file, name);
    zrutDelString(name);
    return true;
}

} // namespace

int shpload(const wchar_t* file, int kind, ZrDbDatabase* database, bool asks, const wchar_t*,
            const wchar_t* typeface, bool bold, bool italic, int charset, int pitch, int family)
{
    // Bits of kind: 8 only tries whether the font is there, 4 loads it as big font. With both, 12,
    // it's a trial, as that is checked first.
    constexpr int trial = 8, bigFont = 4;
    zr::FontNames names = namesOf(file);
    if (typeface && *typeface)
        names.outline = {typeface, bold, italic, charset, pitch, family};
    const ZrFontDescription* found = &zr::findFonts(names, database);
    if (found->isStandIn && findSubstitute(file, kind, asks))
        found = &zr::findFonts(names, database);
    if (found->isStandIn)
        return 0;
    if (kind & trial)
        return 1;
    // A big font exchanges one member and leaves the main font; any other replaces the whole
    // description, its big font included.
    if (kind & bigFont)
        zr::currentFonts().bigFont = found->strokes;
    else
        zr::currentFonts() = *found;
    return 1;
}

int ldfile(const wchar_t* file, int, ZrDbDatabase* database, ZrFontDescription* found)
{
    const ZrFontDescription& fonts = zr::findFonts(namesOf(file), database);
    if (found)
        *found = fonts;
    return !fonts.isStandIn;
}

int findShape(const wchar_t* name)
{
    const zr::StrokeFont* const shapes = zr::currentFonts().strokes;
    return shapes ? shapes->find(name) : -1;
}

bool getShapeName(int number, ZrString& name)
{
    const zr::StrokeFont* const shapes = zr::currentFonts().strokes;
    name = shapes ? shapes->nameOf(number) : ZrString();
    // The glyph decides, not the name: a shape without a name still gives true.
    return shapes && shapes->glyph(number);
}
