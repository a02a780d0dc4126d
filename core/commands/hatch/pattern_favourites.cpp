#include "hatch/pattern_favourites.h"

#include <algorithm>

#include "base/text_file.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "questions/questions.h"
#include "runtime/utf8.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* favourites = L"HatchFavorites";
constexpr const wchar_t* used = L"Dialogs\\Bhatch\\Predef";

// In the order of their numbers: "Favorite2" comes before "Favorite10".
std::vector<ZrString> keysOf(const Settings::Container& section)
{
    std::vector<ZrString> keys;
    section.enumerateValues([&](const ZrString& key) {
        keys.push_back(key);
        return true;
    });
    std::ranges::stable_sort(keys, {}, [](const ZrString& key) { return std::pair(key.size(), key); });
    return keys;
}

Zorv::ErrorStatus read(const wchar_t* list, ZrStringArray& names)
{
    const Settings::Container section = Settings::read().currentProfile(list);
    for (const ZrString& key : keysOf(section))
        if (const ZrString name = section.getString(key, L""); !name.empty())
            names.append(name);
    return names.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

Zorv::ErrorStatus write(const ZrStringArray& names)
{
    Settings::Change change;
    Settings::Container section = Settings::write().currentProfile(favourites);
    for (const ZrString& key : keysOf(section))
        section.removeValue(key);
    bool isWritten = section.good();
    for (int i = 0; i < names.length(); ++i)
        isWritten &= section.setString(ZrString::format(L"Favorite%d", i + 1), names[i]);
    return isWritten && change.commit() ? Zorv::eOk : Zorv::eKeyNotFound;
}
} // namespace

Zorv::ErrorStatus zredGetFavoriteHatchPatterns(ZrStringArray& names)
{
    return read(favourites, names);
}

Zorv::ErrorStatus zredGetPredefinedMRUHatchPatterns(ZrStringArray& names)
{
    return read(used, names);
}

Zorv::ErrorStatus zredSaveFavoriteHatchPatterns(const ZrStringArray& names)
{
    return names.isEmpty() ? Zorv::eBadArgument : write(names);
}

Zorv::ErrorStatus zredRemoveFavoriteHatchPattern(int index)
{
    ZrStringArray names;
    read(favourites, names);
    if (index < 0)
        return Zorv::eBadArgument;
    if (index >= names.length())
        return Zorv::eKeyNotFound;
    names.removeAt(index);
    return write(names);
}

Zorv::ErrorStatus zredRemoveAllFavoriteHatchPatterns()
{
    ZrStringArray names;
    return read(favourites, names) == Zorv::eOk ? write({}) : Zorv::eNotApplicable;
}

Zorv::ErrorStatus zredExportFavoriteHatchPatterns(const ZrString& path)
{
    ZrStringArray names;
    if (const auto status = read(favourites, names); status != Zorv::eOk)
        return status;
    std::string text;
    for (const ZrString& name : names)
        text += zr::toUtf8(name) + "\n";
    return zr::replaceFile(path, text) ? Zorv::eOk : Zorv::eBadArgument;
}
