#include "database/exchange/dictionary_keys.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace zr
{

namespace
{

constexpr std::pair<const wchar_t*, const wchar_t*> ofDrawing[] = {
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

constexpr std::pair<const wchar_t*, const wchar_t*> ofObject[] = {
    {L"_SORTENTS", L"ZORV_SORTENTS"},
    {L"_FILTER", L"ZORV_FILTER"},
};

} // namespace

ZrString ownDictionaryKey(const ZrString& key, DictionaryOf owner)
{
    const auto translate = [&](const auto& known) {
        const auto* const found =
            std::ranges::find_if(known, [&](const auto& each) { return key.ends_with(each.first); });
        return found == std::ranges::end(known) ? key : ZrString(found->second);
    };
    return owner == DictionaryOf::Drawing ? translate(ofDrawing) : translate(ofObject);
}

ZrString exchangeDictionaryKey(const ZrString& key, const ZrString& program)
{
    const auto* const found =
        std::ranges::find_if(ofDrawing, [&](const auto& each) { return key == each.second; });
    return found == std::ranges::end(ofDrawing) ? key : program + found->first;
}

} // namespace zr
