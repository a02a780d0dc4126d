/*
 * Collects the names of hatch patterns from the pattern file, from single files in the support
 * folders and from the user's favourites. Whole lists are returned at once; for callers that want
 * one name at a time, the walk copies the pattern file's names into a shared list and moves an
 * index through it. Start must come before Next, and a new Start drops the walk before it.
 */
#include "hatch/pattern_lists.h"

#include <algorithm>
#include <filesystem>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/hatch_patterns.h"
#include "database/ZrDbHostApplicationServices.h"
#include "hatch/message_names.h"
#include "hatch/pattern_favourites.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"

std::vector<ZrString> getPredefinedPatterns()
{
    std::vector<ZrString> names;
    zr::forEachHatchPattern(zr::hatchPatternFile(curDwg), [&](const zr::PatternHeader& pattern) {
        names.push_back(pattern.name);
        return true;
    });
    return names;
}

std::vector<ZrString> getCustomPatterns()
{
    const ZrString program = zrdbHostApplicationServices()->program();
    std::vector<ZrString> names;
    const auto take = [&](const std::filesystem::path& file) {
        if (!zr::fromUtf8(file.extension().string()).equalsNoCase(L".pat"))
            return;
        ZrString name = zr::fromUtf8(file.stem().string());
        // The program's own pattern files, such as its name with "iso" after it, hold many
        // patterns and are not one themselves.
        if (name.equalsNoCase(program) || name.equalsNoCase(program + L"iso"))
            return;
        // A file's name alone is not enough: the lookup must find a pattern of that name in a file
        // of its own.
        if (ZrHatchPatternAcquisition::valid_hpname(name) == PatternKind::Custom) // the file holds it
            names.push_back(name.makeUpper());
    };
    ZrString folders = cGetZorvPrefixListStr();
    while (!folders.empty()) {
        const std::size_t end = std::min(folders.find(L';'), folders.size());
        // With an error code, a folder that cannot be opened yields no entries instead of an
        // exception, and the next one follows.
        std::error_code ignored;
        for (const auto& entry :
             std::filesystem::directory_iterator(zr::toUtf8(folders.substr(0, end)), ignored))
            take(entry.path());
        // With "a;b", `end` is 1 and "b" remains; then `end` is 1 again, the size, and the empty
        // rest ends the loop.
        folders = folders.substr(std::min(end + 1, folders.size()));
    }
    // Several folders may hold the same name; sorting brings these together, as `unique` drops
    // neighbours only.
    std::ranges::sort(names);
    names.erase(std::ranges::unique(names).begin(), names.end());
    return names;
}

std::vector<ZrString> allPatterns()
{
    std::vector<ZrString> names;
    // The first place of a name counts, so a favourite stays in front and is not repeated further
    // down.
    const auto add = [&](const auto& more) {
        for (const ZrString& name : more)
            if (std::ranges::find(names, name) == names.end())
                names.push_back(name);
    };
    ZrStringArray liked;
    zredGetFavoriteHatchPatterns(liked);
    add(liked);
    add(getPredefinedPatterns());
    add(getCustomPatterns());
    return names;
}

// One after the other

namespace
{
struct OfferedPattern {
    ZrString name;
    int type;
};
std::vector<OfferedPattern> offered;
std::size_t nextOffered = 0;

int typeBy(const ZrString& line)
{
    return line.find(L"%TYPE=DRAFTING") != line.npos ? 1 : line.find(L"%TYPE=MODEL") != line.npos ? -1 : 0;
}
} // namespace

bool zredHatchUtilStartPat(int skipped)
{
    zredHatchUtilEndPat();
    const bool isThere =
        zr::forEachHatchPattern(zr::hatchPatternFile(curDwg), [](const zr::PatternHeader& pattern) {
            offered.push_back({pattern.name, typeBy(pattern.nextLine)});
            return true;
        });
    // A negative number skips nothing, and would turn into a huge index without the `max`.
    nextOffered = static_cast<std::size_t>(std::max(skipped, 0));
    if (!isThere)
        say(Message::NoPatternFile, zr::hatchPatternFile(curDwg));
    return isThere && nextOffered <= offered.size();
}

bool zredHatchUtilNextPat(ZrString& name, int& type)
{
    // Set before the test, so the type is 0 at the end of the walk too, while `name` is left as it
    // was.
    type = 0;
    if (nextOffered >= offered.size())
        return false;
    name = offered[nextOffered].name;
    type = offered[nextOffered++].type;
    return true;
}

bool zredHatchUtilNextPat(ZrString& name)
{
    int type = 0;
    return zredHatchUtilNextPat(name, type);
}

void zredHatchUtilEndPat()
{
    offered.clear();
    nextOffered = 0;
}
