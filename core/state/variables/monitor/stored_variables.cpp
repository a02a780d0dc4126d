// What is watched, from one run to the next.
#include "pal/Settings.h"
#include "variables/private/monitor_boundary.h"

using namespace Quenlark::Zorvexa::PAL;
using Definitions = std::vector<ZrMonitoredSysvarDef>;

namespace
{
const wchar_t* const place = L"SysvarMonitor";

// Of the user. What drawings keep may well differ: he would hear of it with each that he opens.
const Definitions usual = {{L"CMDDIA", L"1"},  {L"FILEDIA", L"1"},         {L"HIGHLIGHT", L"1"},
                           {L"PICKADD", L"2"}, {L"PICKAUTO", L"5"},        {L"PICKFIRST", L"1"},
                           {L"SDI", L"0"},     {L"SELECTIONPREVIEW", L"3"}};
} // namespace

Definitions loadMonitoredSysvars()
{
    const Settings::Container profile = Settings::read().currentProfile(place);
    if (!profile.good()) {
        saveMonitoredSysvars(usual);
        return usual;
    }
    Definitions variables;
    profile.enumerateValues([&](const ZrString& value) {
        const ZrString number = ZrString::format(L"%d", static_cast<int>(profile.getUInt32(value, 0)));
        if (const ZrString name = ZrString(value).trim(); !name.empty())
            variables.push_back({name, profile.getString(value, number)});
        return true;
    });
    return variables;
}

bool saveMonitoredSysvars(const Definitions& variables)
{
    Settings::Change change;
    Settings::write().currentProfile(L"").removeKey(place);
    Settings::Container profile = Settings::write().currentProfile(place);
    for (const auto& [name, value] : variables)
        if (!profile.setString(name, value))
            return false;
    return change.commit();
}
