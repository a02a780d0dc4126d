#include "texteditor/text_settings.h"

#include "pal/Settings.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* section = L"MTEXT";

const wchar_t* nameOf(TextSetting setting) // of the value that is 1 when it is off
{
    return setting == TextSetting::Lists ? L"NumberingDisabled" : L"AutolistDisabled";
}
} // namespace

bool isOn(TextSetting setting)
{
    return Settings::read().roaming(section).getUInt32(nameOf(setting), 0) == 0;
}

void setOn(TextSetting setting, bool isOn)
{
    Settings::write().roaming(section).setUInt32(nameOf(setting), isOn ? 0 : 1);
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
