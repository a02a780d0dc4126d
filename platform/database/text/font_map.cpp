/*
 * Finds the name of the font that replaces another, from a map file that the host names and from
 * choices made while the program runs. mapFontName reads the file when first asked. A counter
 * changes with each new choice and when the file's map is dropped, which shows that earlier
 * results may be outdated.
 */
#include "database/text/font_map.h"

#include <atomic>
#include <map>
#include <optional>

#include "database/classic_files.h"
#include "database/classic_text.h"
#include "database/font_info.h"
#include "database/ZrDbHostApplicationServices.h"

namespace
{

using Substitutes = std::map<ZrString, ZrString>; // by name in small letters, without folder and ending

// Only the last ending goes: "Plain.SHX" becomes "plain", "a.b.shx" becomes "a.b".
ZrString keyOf(const wchar_t* name)
{
    ZrString key = zrFontInfo().GetFileNameWithoutPath(name);
    if (const auto dot = key.rfind(L'.'); dot != ZrString::npos)
        key = key.substr(0, dot);
    return key.makeLower();
}

Substitutes readMap()
{
    Substitutes map;
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    const wchar_t* const name = host->getFontMapFileName();
    wchar_t path[1024];
    // An empty map is kept like any other, so a missing file isn't searched for again until
    // unloadMaps.
    if (!name || !*name ||
        host->findFile(path, 1024, name, nullptr, ZrDbHostApplicationServices::kFontMap) != Zorv::eOk)
        return map;
    AFILE* const file = AFILE::open(path, L"r");
    wchar_t line[1024];
    while (file && afgets(line, 1024, file)) {
        const ZrString text(line);
        const auto separator = text.find(L';');
        // "old.shx;new.shx" maps "old" to "new.shx". Lines without a semicolon are skipped, and
        // later lines win.
        if (separator != ZrString::npos)
            map[keyOf(text.substr(0, separator).trim())] = text.substr(separator + 1).trim();
    }
    if (file)
        afclose(file);
    return map;
}

std::optional<Substitutes> fontMap; // read when first needed
Substitutes chosen;
std::atomic<int> choice = 0;
ZrStringArray missingFonts;

} // namespace

void zr::substituteFont(const wchar_t* missing, const wchar_t* other)
{
    chosen[keyOf(missing)] = other;
    ++choice;
}

const wchar_t* mapFontName(const wchar_t* name)
{
    if (!name || !*name)
        return nullptr;
    if (!fontMap)
        fontMap = readMap();
    const ZrString key = keyOf(name);
    // The file goes before the choices made.
    for (const Substitutes* const map : {&*fontMap, &chosen})
        if (const auto found = map->find(key); found != map->end())
            return found->second;
    return nullptr;
}

void unloadMaps()
{
    // Choices made stay; only the file is read anew.
    fontMap.reset();
    ++choice;
}

int zr::choiceOfFonts()
{
    return choice;
}

void zrdbSetMissingFonts(const ZrStringArray& names)
{
    missingFonts = names;
}

const ZrStringArray& zrdbMissingFonts()
{
    return missingFonts;
}
