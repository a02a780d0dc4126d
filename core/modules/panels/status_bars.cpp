#include "modules/panels/status_bars.h"

#include <algorithm>
#include <vector>

#include "application/host_hooks.h"
#include "application/tray_items.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/application_hosts.h"
#include "documents/ZrApDocImpDocument.h"
#include "modules/panels/tray_items.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
const wchar_t* const kStatusBar = L"STATUSBAR";

int valueFor(bool applicationBar, bool drawingBars)
{
    return applicationBar ? (drawingBars ? 2 : 1) : (drawingBars ? 3 : 0);
}

std::vector<CommandBitmapQuery>& queries()
{
    static std::vector<CommandBitmapQuery> known;
    return known;
}

Zorv::ErrorStatus set(const wchar_t* name, int value)
{
    constexpr auto refused = static_cast<Zorv::ErrorStatus>(3);
    return setSysVarInt(name, value) ? Zorv::eOk : refused;
}
} // namespace

ZrApApplicationStatusBar* zredGetApplicationStatusBar()
{
    return ZrApAppImp::theApp()->applicationStatusBar();
}

int zredSetStatusBarProgressMeter(const wchar_t* label, int low, int high)
{
    return SetStatusBarProgressMeter(label, low, high);
}

int zredSetStatusBarProgressMeterPos(int position)
{
    return SetStatusBarProgressMeterPos(position);
}

int zredSetStatusBarMessage(const wchar_t* text)
{
    return SetStatusBarMessage(text);
}

void zredRestoreStatusBar()
{
    RestoreStatusBar();
}

void* zredGetBitmapForCommand(const wchar_t* command, const unsigned& size)
{
    void* const bitmap = zredGetBitmapQueryForCommand(command, size);
    return bitmap ? bitmap : QnHostMenu::getCommandBitmap(size, command);
}

bool zredGetToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info)
{
    return QnHostMenu::getToolTipInfoForCommand(command, info);
}

namespace
{

template <class Request> bool inCurrentDrawing(const Request& request)
{
    ZrDocGlobals* const drawing = GetDocGlobals();
    return drawing && request(*drawing) == Zorv::eOk;
}

} // namespace

bool zrediAddCloudSourceDwgTrayItem(const ZrString& first, const ZrString& second, const ZrString& third,
                                    const ZrString& fourth, const ZrString& fifth)
{
    const ZrString texts[] = {first, second, third, fourth, fifth};
    return inCurrentDrawing(
        [&](ZrDocGlobals& drawing) { return AddCloudSourceDwgToStatusBar(drawing, texts); });
}

bool zrediRemoveCloudSourceDwgTrayItem()
{
    return inCurrentDrawing(RemoveCloudSourceDwgFromStatusBar);
}

bool zrediAddCloudSourceAwareTrayItem(const ZrString& text, bool flag)
{
    return inCurrentDrawing(
        [&](ZrDocGlobals& drawing) { return AddCloudSourceAwareToStatusBar(drawing, text, flag); });
}

bool zrediRemoveCloudSourceAwareTrayItem()
{
    return inCurrentDrawing(RemoveCloudSourceAwareFromStatusBar);
}

bool zrediAddZrTraceTrayItem(const ZrString& name, const ZrString& tip)
{
    return inCurrentDrawing([&](ZrDocGlobals& drawing) { return AddZrTraceToStatusBar(drawing, name, tip); });
}

bool zrediRemoveZrTraceTrayItem()
{
    return inCurrentDrawing(RemoveZrTraceFromStatusBar);
}

bool zrediShowBubbleZrTraceTrayItem(int kind, const std::vector<ZrString>& names, const ZrString& title,
                                    const ZrString& text)
{
    return inCurrentDrawing(
        [&](ZrDocGlobals& drawing) { return ShowBubbleZrTraceTrayItem(drawing, kind, names, title, text); });
}

bool zredDrawingStatusBarsVisible()
{
    return getSysVarInt(kStatusBar, 0) >= valueFor(true, true);
}

bool zredIsApplicationStatusBarVisible()
{
    const int bars = getSysVarInt(kStatusBar, 0);
    return bars == valueFor(true, false) || bars == valueFor(true, true);
}

bool zredShowDrawingStatusBars(signed char show)
{
    const bool wanted = show == 1;
    return zredDrawingStatusBarsVisible() == wanted ||
           setSysVarInt(kStatusBar, valueFor(zredIsApplicationStatusBarVisible(), wanted));
}

void zredShowApplicationStatusBar(bool show)
{
    if (zredIsApplicationStatusBarVisible() != show)
        setSysVarInt(kStatusBar, valueFor(show, zredDrawingStatusBarsVisible()));
}

bool zredRegisterCommandBitmapQuery(CommandBitmapQuery query)
{
    if (std::ranges::find(queries(), query) != queries().end())
        return false;
    queries().push_back(query);
    return true;
}

bool zredRemoveCommandBitmapQuery(CommandBitmapQuery query)
{
    return std::erase(queries(), query) > 0;
}

void* zredGetBitmapQueryForCommand(const wchar_t* command, const unsigned& size)
{
    for (const CommandBitmapQuery query : std::vector(queries())) // one may remove itself
        if (void* const bitmap = query(command, size))
            return bitmap;
    return nullptr;
}

int zredGetInputSearchDelay()
{
    return getSysVarInt(L"INPUTSEARCHDELAY");
}

Zorv::ErrorStatus zredSetInputSearchDelay(int milliseconds)
{
    return set(L"INPUTSEARCHDELAY", milliseconds);
}

int zredGetInputSearchOptions()
{
    return getSysVarInt(L"INPUTSEARCHOPTIONFLAGS");
}

Zorv::ErrorStatus zredSetInputSearchOptions(int options)
{
    return set(L"INPUTSEARCHOPTIONFLAGS", options);
}
