/*
 * Translates dictionary keys between the names used here and those in exchange files, where a key
 * is a program's letters followed by a fixed ending. Both directions search the same table, which
 * the owner of the dictionary picks, and a key that the table doesn't have passes through
 * unchanged.
 */
#include "database/exchange/dictionary_keys.h"

#include <algorithm>
#include <span>
#include <utility>

namespace zr
{

namespace
{

using KnownKey = std::pair<const wchar_t*, const wchar_t*>; // behind the program's letters, and here

// The first matching ending wins, so a new one must not be the tail of another that has a
// different name.
constexpr KnownKey ofDrawing[] = {
    {L"_GROUP", L"Groups"},
    {L"_LAYOUT", L"Layouts"},
    {L"_PLOTSETTINGS", L"PlotSettings"},
    {L"_PLOTSTYLENAME", L"PlotStyleNames"},
    {L"_MLINESTYLE", L"MultilineStyles"},
    {L"_MLEADERSTYLE", L"MultileaderStyles"},
    {L"_SCALELIST", L"Scales"},
    {L"_MATERIAL", L"Materials"},
    {L"_VISUALSTYLE", L"VisualStyles"},
    {L"_TABLESTYLE", L"TableStyles"},
    {L"_IMAGE_DICT", L"ZORV_IMAGE_DICT"},
    {L"_PDFDEFINITIONS", L"ZORV_PDFDEFINITIONS"},
    {L"_DWFDEFINITIONS", L"ZORV_DWFDEFINITIONS"},
    {L"_DGNDEFINITIONS", L"ZORV_DGNDEFINITIONS"},
};

constexpr KnownKey ofObject[] = {
    {L"_SORTENTS", L"ZORV_SORTENTS"},
    {L"_FILTER", L"ZORV_FILTER"},
};

std::span<const KnownKey> keysOf(DictionaryOf owner)
{
    return owner == DictionaryOf::Drawing ? std::span<const KnownKey>(ofDrawing) : ofObject;
}

} // namespace

ZrString ownDictionaryKey(const ZrString& key, DictionaryOf owner, const ZrString& program)
{
    // Modules keep keys of their own with objects, such as "PIPES_FILTER".
    const bool isExact = owner == DictionaryOf::Object && !program.empty();
    // With the program "ZORV", an object's "PIPES_FILTER" stays as it is. Without a program the
    // ending alone decides, and it would become "ZORV_FILTER".
    const auto isMeant = [&](const KnownKey& each) {
        return isExact ? key == program + each.first : key.ends_with(each.first);
    };
    const auto known = keysOf(owner);
    const auto found = std::ranges::find_if(known, isMeant);
    return found == known.end() ? key : ZrString(found->second);
}

ZrString exchangeDictionaryKey(const ZrString& key, DictionaryOf owner, const ZrString& program)
{
    const auto known = keysOf(owner);
    // Whole names are compared here: "Groups" becomes "ZORV_GROUP" for the program "ZORV", and
    // "_GROUP" for an empty one.
    const auto found = std::ranges::find_if(known, [&](const KnownKey& each) { return key == each.second; });
    return found == known.end() ? key : program + found->first;
}

} // namespace zr
