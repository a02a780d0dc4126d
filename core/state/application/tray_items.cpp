#include "application/tray_items.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/application_hosts.h"
#include "documents/ZrApDocImpDocument.h"

IZrApStatusBar* trayOf(const ZrDocGlobals& drawing)
{
    const ZrApDocImpDocument* const document = drawing.document();
    if (!document)
        return nullptr;
    if (IZrApStatusBar* const own = document->drawingStatusBarInternal())
        return own;
    ZrApApplicationStatusBar* const shared = ZrApAppImp::theApp()->applicationStatusBar();
    return shared ? shared->trayItems() : nullptr;
}

Zorv::ErrorStatus AddDwgIconToStatusBar(ZrDocGlobals& drawing, bool ownProduct)
{
    IZrApStatusBar* const bar = trayOf(drawing);
    return !bar || bar->showDrawingIcon(ownProduct) ? Zorv::eOk : Zorv::eBadArgument;
}

Zorv::ErrorStatus RemoveDwgIconFromStatusBar(ZrDocGlobals& drawing)
{
    IZrApStatusBar* const bar = trayOf(drawing);
    return !bar || bar->hideDrawingIcon() ? Zorv::eOk : Zorv::eBadArgument;
}

// --- The current drawing ---
