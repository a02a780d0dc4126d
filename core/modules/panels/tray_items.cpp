#include "modules/panels/tray_items.h"

#include "application/tray_items.h"
#include "application/ZrDocGlobals.h"

namespace
{
struct TrayItems {
    bool cloudDrawing = false, cloudAware = false, trace = false;
};

template <class Request>
Zorv::ErrorStatus ask(const ZrDocGlobals& drawing, Zorv::ErrorStatus withoutBar, const Request& request)
{
    IZrApStatusBar* const bar = trayOf(drawing);
    if (!bar)
        return withoutBar;
    return request(*bar) ? Zorv::eOk : Zorv::eBadArgument;
}

template <class Request>
Zorv::ErrorStatus show(ZrDocGlobals& drawing, bool TrayItems::*item, const Request& request)
{
    const Zorv::ErrorStatus status = ask(drawing, Zorv::eBadArgument, request);
    if (status == Zorv::eOk)
        drawing.part<TrayItems>().*item = true;
    return status;
}

template <class Request>
Zorv::ErrorStatus hide(ZrDocGlobals& drawing, bool TrayItems::*item, const Request& request)
{
    const Zorv::ErrorStatus status = ask(drawing, Zorv::eOk, request);
    if (status == Zorv::eOk)
        drawing.part<TrayItems>().*item = false;
    return status;
}

bool hasInCurrentDrawing(bool TrayItems::*item)
{
    ZrDocGlobals* const drawing = GetDocGlobals();
    return drawing && drawing->part<TrayItems>().*item;
}
} // namespace

Zorv::ErrorStatus AddCloudSourceDwgToStatusBar(ZrDocGlobals& drawing, const ZrString (&texts)[5])
{
    return show(drawing, &TrayItems::cloudDrawing,
                [&](IZrApStatusBar& bar) { return bar.showCloudDrawing(texts); });
}

Zorv::ErrorStatus RemoveCloudSourceDwgFromStatusBar(ZrDocGlobals& drawing)
{
    return hide(drawing, &TrayItems::cloudDrawing,
                [](IZrApStatusBar& bar) { return bar.hideCloudDrawing(); });
}

Zorv::ErrorStatus AddCloudSourceAwareToStatusBar(ZrDocGlobals& drawing, const ZrString& text, bool flag)
{
    return show(drawing, &TrayItems::cloudAware,
                [&](IZrApStatusBar& bar) { return bar.showCloudAware(text, flag); });
}

Zorv::ErrorStatus RemoveCloudSourceAwareFromStatusBar(ZrDocGlobals& drawing)
{
    return hide(drawing, &TrayItems::cloudAware, [](IZrApStatusBar& bar) { return bar.hideCloudAware(); });
}

Zorv::ErrorStatus AddZrTraceToStatusBar(ZrDocGlobals& drawing, const ZrString& name, const ZrString& tip)
{
    return show(drawing, &TrayItems::trace, [&](IZrApStatusBar& bar) { return bar.showTrace(name, tip); });
}

Zorv::ErrorStatus RemoveZrTraceFromStatusBar(ZrDocGlobals& drawing)
{
    return hide(drawing, &TrayItems::trace, [](IZrApStatusBar& bar) { return bar.hideTrace(); });
}

Zorv::ErrorStatus ShowBubbleZrTraceTrayItem(ZrDocGlobals& drawing, int kind,
                                            const std::vector<ZrString>& names, const ZrString& title,
                                            const ZrString& text)
{
    return ask(drawing, Zorv::eOk,
               [&](IZrApStatusBar& bar) { return bar.showTraceBubble(kind, names, title, text); });
}

void* GetDrawingOrApplicationStatusBar(const ZrDocGlobals& drawing)
{
    IZrApStatusBar* const bar = trayOf(drawing);
    return bar ? bar->window() : nullptr;
}

bool zrediHasCloudSourceDwgTrayItem()
{
    return hasInCurrentDrawing(&TrayItems::cloudDrawing);
}

bool zrediHasCloudSourceAwareTrayItem()
{
    return hasInCurrentDrawing(&TrayItems::cloudAware);
}

bool zrediHasZrTraceTrayItem()
{
    return hasInCurrentDrawing(&TrayItems::trace);
}
