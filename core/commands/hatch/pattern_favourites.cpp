/*
 * Reads lists of pattern names from the current profile, where each name is a value under a
 * numbered key. Keys are sorted first, so names arrive in the order of their numbers, and are
 * appended to the caller's array.
 */
#include "hatch/pattern_favourites.h"

#include <algorithm>

#include "base/text_file.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "questions/questions.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{

// In the order of their numbers: "Favorite2" comes before "Favorite10".
std::vector<ZrString> keysOf(const Settings::Container& section)
{
    std::vector<ZrString> keys;
    section.enumerateValues([&](const ZrString& key) {
        keys.push_back(key);
        return true;
    });
    // Shorter keys come first and equal lengths go by their characters, which orders numbers that
    // have no leading zeros.
    std::ranges::stable_sort(keys, {}, [](const ZrString& key) { return std::pair(key.size(), key); });
    return keys;
}

} // namespace

Zorv::ErrorStatus readPatternNames(const wchar_t* list, ZrStringArray& names)
{
    const Settings::Container section = Settings::read().currentProfile(list);
    for (const ZrString& key : keysOf(section))
        if (const ZrString name = section.getString(key, L""); !name.empty())
            names.append(name);
    return names.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

Zorv::ErrorStatus zredGetFavoriteHatchPatterns(ZrStringArray& names)
{
    return readPatternNames(favouritePatterns, names);
}
