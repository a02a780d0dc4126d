#include "modules/panels/status_bars.h"

#include <vector>

#include "application/host_hooks.h"
#include "application/tray_items.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/application_hosts.h"
#include "documents/ZrApDocImpDocument.h"
#include "requests/status_bars.h"
#include "ui/QnHostMenu.h"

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
