// Colours of the interface. Each has a number of its own, and the profile keeps it under a name: it is the
// colour in force that goes there, whoever has set it.
#include <cwchar>
#include <string_view>
#include <unordered_map>

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "settings/path_preferences.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"

namespace
{
ZrApColorSettings* colours()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getColorSettings() : nullptr;
}

template <unsigned number> void fetch(RegTblStruct& row)
{
    if (const ZrApColorSettings* const settings = colours())
        setNumber(row, settings->getDwordProperty(number));
}

// Two follow the system until the user has colours of his own, whatever they were when the profile was saved.
template <unsigned number> void apply(RegTblStruct& row)
{
    using namespace InterfaceColour;
    if ((number == WindowText || number == WindowBackground) && !prefs().CustomColors)
        return fetch<number>(row);
    if (ZrApColorSettings* const settings = colours())
        settings->setDwordProperty(number, static_cast<unsigned>(numberOf(row)));
}

constexpr struct {
    const wchar_t *section, *key;
    void (*apply)(RegTblStruct&);
    void (*fetch)(RegTblStruct&);
} kColours[] = {
#define ZR_COLOUR(number, section, key) {section, key, apply<number>, fetch<number>},
#include "settings/colour_preferences.inc"
#undef ZR_COLOUR
};
} // namespace

void addColourPreferences(std::vector<RegTblStruct>& rows)
{
    std::unordered_multimap<std::wstring_view, RegTblStruct*> rowsByKey;
    for (RegTblStruct& row : rows)
        rowsByKey.emplace(row.key, &row);
    for (const auto& colour : kColours)
        for (auto [each, end] = rowsByKey.equal_range(colour.key); each != end; ++each)
            if (RegTblStruct& row = *each->second; std::wcscmp(row.section, colour.section) == 0) {
                row.change = colour.apply;
                row.refresh = colour.fetch;
                if (std::wcscmp(row.section, L"Command Line Windows") == 0) // as the system has them
                    row.setDefault = colour.fetch;
            }
}
