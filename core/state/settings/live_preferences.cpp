// Preferences whose live value lies elsewhere, mostly in the database layer, as drawings need it. It follows
// the profile when that is loaded, and goes into it as it is when that is saved.
#include <cwchar>

#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "settings/log_files.h"
#include "settings/path_preferences.h"
#include "settings/preference_table.h"

namespace
{
ZrDbAppSystemVariables* liveValues()
{
    ZrDbHostApplicationServices* const services = zrdbHostApplicationServices();
    return services ? services->applicationVariables() : nullptr;
}

template <auto get, auto set> void apply(RegTblStruct& row)
{
    if (ZrDbAppSystemVariables* const live = liveValues()) {
        using Value = decltype((live->*get)());
        (live->*set)(static_cast<Value>(numberOf(row)), false);
    }
}

template <auto get> void fetch(RegTblStruct& row)
{
    if (const ZrDbAppSystemVariables* const live = liveValues())
        setNumber(row, (live->*get)());
}

// Only some weights can be drawn.
void applyDefaultWeight(RegTblStruct& row)
{
    if (!ZrDbDatabase::isValidLineWeight(static_cast<int>(numberOf(row))))
        setNumber(row, ZrDbDatabase::getNearestLineWeight(static_cast<int>(numberOf(row))));
    apply<&ZrDbAppSystemVariables::lwdefault, &ZrDbAppSystemVariables::setLwdefault>(row);
}

void applyLogMode(RegTblStruct& row)
{
    LogFile::CloseAll();
    if (row.value<bool>())
        LogFile::OpenAll();
}

constexpr struct {
    const wchar_t* key;
    void (*apply)(RegTblStruct&);
    void (*fetch)(RegTblStruct&);
} kLive[] = {
#define ZR_LIVE(key, getter, setter)                                                                         \
    {                                                                                                        \
        key, apply<&ZrDbAppSystemVariables::getter, &ZrDbAppSystemVariables::setter>,                        \
            fetch<&ZrDbAppSystemVariables::getter>                                                           \
    }
    ZR_LIVE(L"Attdia", attdia, setAttdia),
    ZR_LIVE(L"Attreq", attreq, setAttreq),
    ZR_LIVE(L"Blipmode", blipmode, setBlipmode),
    ZR_LIVE(L"Delobj", delUsedObj, setDelUsedObj),
    ZR_LIVE(L"Coords", coords, setCoords),
    ZR_LIVE(L"Dragmode", dragmode, setDragmode),
    ZR_LIVE(L"Osmode", osmode, setOsmode),
    ZR_LIVE(L"Pickstyle", pickstyle, setPickstyle),
    ZR_LIVE(L"HatchPatternAssociativity", hpassoc, setHpassoc),
    {L"LWDEFAULT", applyDefaultWeight, fetch<&ZrDbAppSystemVariables::lwdefault>},
    ZR_LIVE(L"STATUSBAR", statusbar, setStatusbar),
    ZR_LIVE(L"MENUBAR", menubar, setMenubar),
    ZR_LIVE(L"SMOOTHMESHGRID", smoothMeshGrid, setSmoothMeshGrid),
    ZR_LIVE(L"SMOOTHMESHMAXFACE", smoothMeshMaxFace, setSmoothMeshMaxFace),
    ZR_LIVE(L"SMOOTHMESHMAXLEV", smoothMeshMaxLev, setSmoothMeshMaxLev),
#undef ZR_LIVE
    {L"LogFileOpen", applyLogMode, nullptr},
};
} // namespace

void addLivePreferences(std::vector<RegTblStruct>& rows)
{
    for (const auto& live : kLive)
        for (RegTblStruct& row : rows)
            if (std::wcscmp(row.key, live.key) == 0) {
                row.change = live.apply;
                row.refresh = live.fetch;
            }
}
