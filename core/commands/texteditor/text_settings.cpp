#include "texteditor/text_settings.h"

#include "pal/Settings.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* section = L"MTEXT";

struct Stored {
    const wchar_t* name;
    bool valueWhenOn;
};
constexpr Stored stored[textSettingCount] = {{L"NumberingDisabled", false},
                                             {L"AutolistDisabled", false},
                                             {L"HideRuler", false},
                                             {L"OpaqueBackground", true},
                                             {L"SpellingDisabled", false}};
} // namespace

bool isOn(TextSetting setting)
{
    const auto& [name, valueWhenOn] = stored[static_cast<int>(setting)];
    return (Settings::read().roaming(section).getUInt32(name, valueWhenOn) != 0) == valueWhenOn;
}

void setOn(TextSetting setting, bool isOn)
{
    const auto& [name, valueWhenOn] = stored[static_cast<int>(setting)];
    Settings::write().roaming(section).setUInt32(name, isOn == valueWhenOn);
}

std::vector<OwnSymbol> ownSymbols()
{
    constexpr unsigned most = 25;
    const Settings::Container stored = Settings::read().roaming(L"MTEXT\\Symbols");
    std::vector<OwnSymbol> symbols;
    for (unsigned i = 1; i <= most; ++i) {
        const OwnSymbol symbol{stored.getString(ZrString::format(L"Name %u", i), L""),
                               stored.getString(ZrString::format(L"Contents %u", i), L"")};
        if (!symbol.name.empty() && !symbol.contents.empty())
            symbols.push_back(symbol);
    }
    return symbols;
}
