// Small pictures on the status bar that tell about one drawing, and what is told once about who has saved it.
// A drawing without a bar of its own uses that of the application.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

// The part of a status bar that shows them. Each answers whether it did so.
class IZrApStatusBar
{
public:
    virtual void* window() = 0;
    virtual bool showDrawingIcon(bool ownProduct) = 0;
    virtual bool hideDrawingIcon() = 0;
    virtual bool showCloudDrawing(const ZrString (&texts)[5]) = 0;
    virtual bool hideCloudDrawing() = 0;
    virtual bool showCloudAware(const ZrString& text, bool flag) = 0;
    virtual bool hideCloudAware() = 0;
    virtual bool showTrace(const ZrString& name, const ZrString& tip) = 0;
    virtual bool hideTrace() = 0;
    virtual bool showTraceBubble(int kind, const std::vector<ZrString>& names, const ZrString& title,
                                 const ZrString& text) = 0;

protected:
    ~IZrApStatusBar() = default;
};

IZrApStatusBar* trayOf(const ZrDocGlobals& drawing); // null: there is no bar

// eBadArgument: the bar refuses.
Zorv::ErrorStatus AddDwgIconToStatusBar(ZrDocGlobals& drawing, bool ownProduct);
Zorv::ErrorStatus RemoveDwgIconFromStatusBar(ZrDocGlobals& drawing);
