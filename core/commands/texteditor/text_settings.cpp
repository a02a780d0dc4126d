/*
 * Reads and writes what the text editor remembers. Switches, the selection colour and the user's
 * own symbols lie in the roaming settings and are read anew at each call. The heights used last
 * are only a list in memory, which ends with the program.
 */
#include "texteditor/text_settings.h"

#include <algorithm>
#include <cmath>

#include "pal/Settings.h"
#include "texteditor/message_names.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* section = L"MTEXT";

struct Stored {
    const wchar_t* name;
    bool valueWhenOn;
};
// In the order of TextSetting, whose values are the indices. The flag is the stored value that
// means on, since some names say the opposite of their setting.
constexpr Stored stored[textSettingCount] = {{L"NumberingDisabled", false},
                                             {L"AutolistDisabled", false},
                                             {L"HideRuler", false},
                                             {L"OpaqueBackground", true},
                                             {L"SpellingDisabled", false}};
} // namespace

bool isOn(TextSetting setting)
{
    const auto& [name, valueWhenOn] = stored[static_cast<int>(setting)];
    // The value that means on is also the default, so a missing entry counts as on. HideRuler at 1
    // gives true == false: the ruler is off.
    return (Settings::read().roaming(section).getUInt32(name, valueWhenOn) != 0) == valueWhenOn;
}

void setOn(TextSetting setting, bool isOn)
{
    const auto& [name, valueWhenOn] = stored[static_cast<int>(setting)];
    Settings::write().roaming(section).setUInt32(name, isOn == valueWhenOn);
}

ZrCmEntityColor selectionColour()
{
    constexpr unsigned usual = 0x466EAA, byte = 0xFF;
    const unsigned colour = Settings::read().roaming(section).getUInt32(L"SelectionColor", usual);
    // Packed as red, green, blue from the top: 0x466EAA gives 70, 110 and 170.
    return ZrCmEntityColor(colour >> 16 & byte, colour >> 8 & byte, colour & byte);
}

void setSelectionColour(const ZrCmEntityColor& colour)
{
    Settings::write().roaming(section).setUInt32(
        L"SelectionColor", static_cast<unsigned>(colour.red()) << 16 |
                               static_cast<unsigned>(colour.green()) << 8 | colour.blue());
}

static std::vector<double>& usedHeights()
{
    static std::vector<double> heights;
    return heights;
}
const std::vector<double>& heightsUsed()
{
    return usedHeights();
}
bool keepUsedHeight(double height)
{
    constexpr double same = 1e-6;
    constexpr std::size_t most = 8;
    std::vector<double>& heights = usedHeights();
    if (std::ranges::any_of(heights, [&](double each) { return std::abs(each - height) < same; }))
        return false;
    // A height that is known already keeps its place. A new one goes to the front, and the ninth
    // drops off the end.
    heights.insert(heights.begin(), height);
    heights.resize(std::min(heights.size(), most));
    return true;
}

std::span<const SymbolRow> symbolRows()
{
    static constexpr SymbolRow rows[] = {
#define ZR_SYMBOL(text, letter) {Message::text, letter},
#include "texteditor/symbols.inc"
#undef ZR_SYMBOL
    };
    return rows;
}

std::vector<OwnSymbol> ownSymbols()
{
    const Settings::Container stored = Settings::read().roaming(L"MTEXT\\Symbols");
    std::vector<OwnSymbol> symbols;
    for (int i = 1; i <= mostOwnSymbols; ++i) {
        // The number is that of the entry, so it stays the same when gaps before it are skipped.
        const OwnSymbol symbol{stored.getString(ZrString::format(L"Name %d", i), L""),
                               stored.getString(ZrString::format(L"Contents %d", i), L""), i};
        if (!symbol.name.empty() && !symbol.contents.empty())
            symbols.push_back(symbol);
    }
    return symbols;
}
