/*
 * Gives pieces of text that carry their own fonts a text style with the same ones. setOwnFonts
 * notes the fonts in the piece; giveStyleWithOwnFonts later searches the drawing for a style that
 * has them, adds one if there is none, and removes the note. areSameFonts decides what counts as
 * equal, and so whether pieces share a style.
 */
#include "database/text/fonts_of_pieces.h"

#include <utility>

#include "database/clone/cloner.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/text/text_data.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/font_list.h"
#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"
#include "runtime/file_names.h"

namespace zr
{

static TextData& dataOf(const ZrDbText& text)
{
    return static_cast<TextData&>(*text.imp());
}

void setOwnFonts(ZrDbText& piece, const ZrFontDescription& fonts)
{
    // Only the address is kept, so the fonts must live until the note is removed.
    dataOf(piece).ownFonts = &fonts;
}

const ZrFontDescription* ownFontsOf(const ZrDbEntity& piece)
{
    const auto* const text = ZrDbText::cast(&piece);
    return text ? dataOf(*text).fontsOfPiece() : nullptr;
}

static ZrString withoutEnding(const ZrString& file)
{
    const ZrString name = withoutFolder(file);
    // Without a dot rfind gives npos, and the whole name is kept.
    return name.substr(0, name.rfind(L'.'));
}

// Where others stand in for them their names tell them apart: both may be there on the next machine.
bool areSameFonts(const ZrFontDescription& one, const ZrFontDescription& other)
{
    constexpr int vertical = ZrFontDescription::Vertical;
    // Fonts are compared by address, and of the flags only the vertical one counts. Two missing
    // fonts replaced by the same one differ by their names, so they get separate styles.
    return one.font == other.font && one.strokes == other.strokes && one.bigFont == other.bigFont &&
           (one.flags & vertical) == (other.flags & vertical) &&
           (!(one.isSubstitute || other.isSubstitute) ||
            withoutEnding(one.name).equalsNoCase(withoutEnding(other.name)));
}

ZrDbObjectId styleWithFonts(const ZrDbDatabase& drawing, const ZrFontDescription& fonts)
{
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing.tableId(SymbolKind::TextStyle));
    // The first style that fits wins. Shape files and dependent styles are passed over, and
    // without a table the result is a null id.
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i));
            style && !style->isShapeFile() && !style->isDependent() && areSameFonts(style->fonts(), fonts))
            return styles->idAt(i);
    return {};
}

std::unique_ptr<ZrDbTextStyleTableRecord> newStyleWithFonts(const ZrDbDatabase& drawing,
                                                            const ZrFontDescription& fonts)
{
    auto style = std::make_unique<ZrDbTextStyleTableRecord>();
    style->setPriorSize(drawing.textsize());
    // Stroke fonts and outline fonts named by their file are set by file, with "plain.shx" giving
    // a style "plain". Others are set by typeface, and the style's name gets Bold or Italic added
    // to tell the variants apart.
    if (!fonts.font || isOutlineFile(fonts.name)) {
        giveName(*style, withoutEnding(fonts.name));
        style->setFileName(fonts.name);
        style->setBigFontFileName(fonts.bigFont ? withoutFolder(fonts.bigFont->path()) : ZrString());
        return style;
    }
    const VrelFontDescriptor& used = fonts.font->description();
    giveName(*style, fonts.name + (used.bold ? L" Bold" : L"") + (used.italic ? L" Italic" : L""));
    style->setFont(fonts.name, used.bold, used.italic, used.charset, used.pitch, used.family);
    style->setFileName(L"");
    return style;
}

static ZrDbObjectId addStyleWithFonts(const ZrDbDatabase& drawing, const ZrFontDescription& fonts)
{
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing.tableId(SymbolKind::TextStyle),
                                                       ZrDb::kForWrite);
    std::unique_ptr<ZrDbTextStyleTableRecord> style = newStyleWithFonts(drawing, fonts);
    // The name can belong to a style with other fonts, which must stay as it is.
    if (styles && styles->has(style->getName()))
        giveName(*style, freeName(*styles, style->getName()));
    // When adding fails, the unique_ptr still owns the record and deletes it.
    if (!styles || styles->add(style.get()) != Zorv::eOk)
        return {};
    const ZrDbObjectId added = style->objectId();
    // From here the drawing owns the record, so it is released and closed, not deleted.
    style.release()->close();
    return added;
}

void giveStyleWithOwnFonts(ZrDbEntity& piece, ZrDbDatabase& drawing)
{
    const ZrFontDescription* const fonts = ownFontsOf(piece);
    if (!fonts)
        return;
    ZrDbObjectId style = styleWithFonts(drawing, *fonts);
    if (style.isNull())
        style = addStyleWithFonts(drawing, *fonts);
    // The cast can't fail, since ownFontsOf finds fonts only in a ZrDbText.
    TextData& text = dataOf(*ZrDbText::cast(&piece));
    // Removed also when no style could be added; the piece then keeps the style it had.
    text.ownFonts = nullptr;
    if (!style.isNull())
        text.style = style;
}

} // namespace zr
