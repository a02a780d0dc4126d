/*
 * Goes once through the text styles of the current drawing, loads the fonts of each, and gathers
 * those that can't be found, so that one question covers them all. getts() puts a style into the
 * shared ts_rec, FontSearch reads it from there, and smextrac() brings back the style that was
 * there before. Whatever got other letters is handed to zrdbSetMissingFonts() at the end. The
 * search is left out while FONTALT is empty. A change of FONTMAP or FONTALT unloads the font maps
 * and regenerates the drawing.
 */
#include "text/font_loading.h"

#include <algorithm>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "database/font_info.h"
#include "database/symbol_tables.h"
#include "database/text/style_fonts.h"
#include "database/ZrDbDatabase.h"
#include "documents/document_services.h"
#include "fonts/font_list.h"
#include "regeneration/layer_colours.h"
#include "regeneration/missing_fonts.h"
#include "regeneration/regenerate.h"
#include "settings/preference_block.h"
#include "text/font_substitution.h"
#include "variables/asymb.h"

namespace
{
namespace FontKind
{
constexpr int Any = 0, Text = 1, Shapes = 2, Big = 4;
}

struct MissingFont {
    ZrString file;
    int kind;
    ZrString style;
};

class FontSearch
{
public:
    // load() reads m_drawing, so that member has to be declared before m_hasAlternate.
    FontSearch(ZrDbDatabase* drawing, bool asks)
        : m_drawing(drawing), m_asks(asks),
          m_hasAlternate(load(ZrString(prefs().FONTALT), FontKind::Any, asks, {})) // an answer replaces that
    {
    }

    void loadCurrentStyle()
    {
        const TextStyleRecord style = ts_rec; // loading others changes it
        // A style with a typeface has outlines from the system; its font files aren't looked at.
        if (!style.typeface.empty()) {
            if (!isSeen(style.typeface))
                findOutlines(style.typeface);
            return;
        }
        const bool isShapes = style.flags & TextStyleRecord::ShapeFile;
        find(style.font, isShapes ? FontKind::Shapes : FontKind::Text, style.name);
        find(style.bigFont, FontKind::Big, style.name);
    }

    // The user decides once for all of them.
    void askForMissing()
    {
        // After a no, each is still loaded, without questions, and what fails is noted as
        // substituted.
        const bool looks = !m_missing.empty() && smioAskUserToUpdateFonts(static_cast<int>(m_missing.size()));
        for (const MissingFont& each : m_missing)
            if (!load(each.file, each.kind, looks, each.style))
                noteSubstitute(each.file, each.kind);
        zrdbSetMissingFonts(m_substituted);
    }

private:
    int load(const ZrString& file, int kind, bool asks, const ZrString& style) const
    {
        return shpload(file, kind, m_drawing, asks, style, L"", false, false, 1, 0, 0);
    }

    void find(const ZrString& file, int kind, const ZrString& style)
    {
        if (file.empty() || isSeen(file))
            return;
        // Once FONTALT has loaded, a missing text font goes straight to load(); shapes and big
        // fonts are still asked for.
        const bool hasStandIn = m_hasAlternate && kind == FontKind::Text;
        const bool isOfReference =
            kind != FontKind::Big && ZrString(style).makeUpper().find(L"REF") != ZrString::npos;
        if (m_asks && !hasStandIn && !mapFontName(file) && !ldfile(file, kind, m_drawing, nullptr)) {
            // A style such as Xref-1 has REF in its name: its missing font is passed over, neither
            // asked for nor noted.
            if (!isOfReference)
                m_missing.push_back({file, kind, style});
            return;
        }
        if (!load(file, kind, false, style))
            noteSubstitute(file, kind);
        else if (zr::isOutlineFile(file))
            findOutlines(file);
    }

    // The system has letters for every name, but not always those that were meant.
    void findOutlines(const ZrString& font)
    {
        if (zr::findFonts({{font}, {}, {}}, m_drawing).isSubstitute)
            noteSubstitute(font, FontKind::Text);
    }

    bool isSeen(const ZrString& file)
    {
        // Folder and case don't count: txt.shx and TXT.SHX are one font. Nor does the kind, so the
        // first style to name a font decides how it is looked for.
        const ZrString name = zrFontInfo().GetFileNameWithoutPath(file).makeUpper();
        if (std::ranges::find(m_seen, name) != m_seen.end())
            return true;
        m_seen.push_back(name);
        return false;
    }

    // The user hears of it as soon as a text that has it is drawn. That doesn't show which letters would have
    // come from a big font.
    void noteSubstitute(const ZrString& font, int kind)
    {
        if (!m_asks)
            logMissingFont(font);
        if (kind == FontKind::Big)
            noteMissingFont(font, prefs().FONTALT);
        m_substituted.append(font);
    }

    ZrDbDatabase* m_drawing;
    const bool m_asks;
    const bool m_hasAlternate;
    std::vector<ZrString> m_seen;
    std::vector<MissingFont> m_missing;
    ZrStringArray m_substituted;
};
} // namespace

// Texts that are there get the other fonts at once.
static void followChoice()
{
    // First, or the drawing would be regenerated with the maps that are loaded.
    unloadMaps();
    if (curDwg)
        regenerate(What::All);
}
// The second variable is registered only if the first call answered true. The value itself isn't
// read.
[[maybe_unused]] static const bool followsChoice =
    whenVariableChanges(L"FONTMAP", followChoice) && whenVariableChanges(L"FONTALT", followChoice);

void smextrac(bool interactive)
{
    blcolor();
    // Before the early return, so that names from another drawing don't stay in the list.
    zrdbSetMissingFonts({});
    if (!curDwg || prefs().FONTALT.empty())
        return;
    forgetMissingFonts();
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(curDwg->tableId(SymbolKind::TextStyle));
    if (!styles)
        return;
    const TextStyleRecord before = ts_rec;
    FontSearch search(curDwg, interactive && canAskForFonts());
    for (int i = 0; i < styles->recordCount(); ++i)
        if (!styles->idAt(i).isErased() && getts(i, curDwg))
            search.loadCurrentStyle();
    search.askForMissing();
    if (before.index >= 0)
        getts(before.index, curDwg);
}
