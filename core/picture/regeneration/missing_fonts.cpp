/*
 * Gathers the fonts that had to be replaced while drawing and prints them when the user is about
 * to look. Notes go into a part of the current document, under a mutex: one set remembers each
 * font already noted, a map holds those not told of yet. Telling empties the map but not the set,
 * so a font is told of once until forgetMissingFonts clears both. Fonts drawn for a plotter go to
 * the list of missing_files instead.
 */
#include "regeneration/missing_fonts.h"

#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrFontDescription.h"
#include "drawcontext/ZrGiContextImp.h"
#include "fonts/ZrFontHandle.h"
#include "regeneration/message_names.h"
#include "regeneration/missing_files.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "runtime/file_names.h"
#include "settings/preference_block.h"

namespace
{
struct MissingFonts { // of a document; threads that draw add some
    std::mutex mutex;
    std::set<ZrString> known;
    // By what stands in for them, if anything does, or the folder where the program was started.
    std::map<ZrString, std::vector<ZrString>> untold;
};

MissingFonts& missing()
{
    return GetDocGlobals()->part<MissingFonts>();
}

// "fonts/ISO" and "iso.shx" are one.
ZrString keyOf(const ZrString& font)
{
    // Lower case comes first, so that ".SHX" is cut off too; other endings stay part of the key.
    const ZrString key = zr::withoutFolder(font).makeLower();
    return key.ends_with(L".shx") ? key.substr(0, key.rfind(L'.')) : key;
}

// Drawings of others name dozens that no text has: what else there is to read shouldn't go by above them.
void tell(const std::map<ZrString, std::vector<ZrString>>& standIns)
{
    constexpr std::size_t mostByName = 3;
    const auto print = [](const ZrString& line) { zrutPrintf(L"\n%s", line); };
    for (const auto& [standIn, fonts] : standIns) {
        // Only the last slash tells a folder from a font, so noteFontOfStart needs a folder that
        // ends with one.
        const bool isFolder = standIn.ends_with(L"/");
        if (!standIn.empty() && fonts.size() > mostByName)
            print(ZrString::format(rcCoreMsg(isFolder ? Message::FontsAreOfStart : Message::FontsAreReplaced),
                                   static_cast<int>(fonts.size()), fonts[0], standIn));
        else
            for (const ZrString& font : fonts)
                print(standIn.empty() ? ZrString::format(rcCoreMsg(Message::ShapesAreLeftOut), font)
                                      : ZrString::format(rcCoreMsg(isFolder ? Message::FontIsOfStart
                                                                            : Message::FontIsReplaced),
                                                         font, standIn));
    }
}

// Initialising this constant is what registers the callback. It asks for a document first because
// missing() uses one unchecked.
[[maybe_unused]] const bool tells = userWillLook.follow([] {
    if (GetDocGlobals())
        tellOfMissingFonts();
});
} // namespace

void forgetMissingFonts()
{
    const std::lock_guard lock(missing().mutex);
    missing().known.clear();
    missing().untold.clear();
}

void noteMissingFont(const ZrString& font, const ZrString& standIn)
{
    const std::lock_guard lock(missing().mutex);
    if (missing().known.insert(keyOf(font)).second)
        missing().untold[standIn].push_back(font);
}

void noteFontOfStart(const ZrString& font, const ZrString& folder)
{
    if (GetDocGlobals())
        noteMissingFont(font, folder);
}

void noteMissingShapes(const ZrString& file)
{
    noteMissingFont(file, {});
}

void noteDrawnFont(const ZrGiContextImp& context, const ZrFontDescription& used)
{
    const ZrString& chosen = prefs().FONTALT; // without one, nobody wants to hear of them
    if (!used.isSubstitute || chosen.empty() || !context.isSeenSomewhere())
        return;
    if (drawsForPlotter)
        noteMissingFile(MissingFile::Font, used.name);
    else
        noteMissingFont(used.name, used.isStandIn ? chosen : used.font->description().typeface);
}

void tellOfMissingFonts()
{
    std::map<ZrString, std::vector<ZrString>> untold;
    {
        const std::lock_guard lock(missing().mutex);
        // Swapped out under the lock and printed after it, so threads that draw needn't wait for
        // the printing. If muttering() is false, the fonts are dropped untold.
        untold.swap(missing().untold);
    }
    if (!untold.empty() && muttering())
        tell(untold);
}
