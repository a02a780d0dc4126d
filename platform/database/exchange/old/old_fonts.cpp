/*
 * Collects the fonts that texts use beside those of their styles, and finds the file name that
 * stands for the font of a style. Blocks are walked entity by entity; references hand on their
 * attributes, and texts with fonts among their letters are first split into lines or old forms,
 * since each of these has its fonts in one place. What is found is kept in m_all, once each and in
 * the order it was met.
 */
#include "database/exchange/old/old_fonts.h"

#include <algorithm>

#include "database/exchange/old/old_forms.h"
#include "database/font_info.h"
#include "database/text/fonts_of_pieces.h"
#include "database/text/used_style.h"
#include "database/text/written_contents.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/font_list.h"

namespace zr
{

// All others would be laid out for nothing.
static bool mayHaveOtherFonts(const ZrDbEntity& entity)
{
    if (const auto* const text = ZrDbMText::cast(&entity);
        text && usedFonts(text->textStyle(), drawingOf(*text)).flags & ZrFontDescription::Vertical)
        return true; // their lines lie
    // Contents change the font with \f or \F, so this search spares the others the layout.
    return std::ranges::any_of(contentsOf(entity), [](const ZrString& contents) {
        return contents.find(L"\\f") != ZrString::npos || contents.find(L"\\F") != ZrString::npos;
    });
}

ZrString fontFileOf(const ZrDbTextStyleTableRecord& style)
{
    VrelFontDescriptor font;
    style.font(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
    if (const ZrString elsewhere = fileElsewhere(font); !elsewhere.empty())
        return elsewhere;
    // Only a typeface without a file name has to be looked up.
    if (font.typeface.empty() || !style.fileName().empty())
        return style.fileName();
    ZrString file;
    zrFontInfo().FontNameToFile(font.typeface, font.bold, font.italic, file);
    return zrFontInfo().GetFileNameWithoutPath(file);
}

void OldFonts::gather(ZrDbObjectId block)
{
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true))
        if (const auto* const entity = ZrDbEntity::cast(stub->slowObject()))
            gather(*entity);
}

void OldFonts::gather(const ZrDbEntity& entity)
{
    // Attributes are tested before m_isOld: even one of an old class may hold paragraphs.
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        for (int i = 0; i < reference->numAttributes(); ++i)
            gather(*reference->attributeAt(i));
    else if (!canWriteContents(*entity.isA()))
        take(entity);
    else if (!mayHaveOtherFonts(entity))
        return;
    else if (const auto* const attribute = ZrDbTaggedText::cast(&entity))
        for (const auto& line : oldLinesOf(*attribute))
            take(*line);
    else if (!m_isOld(entity.isA()))
        for (const auto& form : oldFormsOf(entity, m_isOld))
            take(*form);
}

void OldFonts::take(const ZrDbEntity& form)
{
    // Compared by address, not by content. The forms are gone once gather is done with them, so
    // the descriptions must outlive them.
    const ZrFontDescription* const fonts = ownFontsOf(form);
    if (fonts && std::ranges::find(m_all, fonts) == m_all.end())
        m_all.push_back(fonts);
}

} // namespace zr
