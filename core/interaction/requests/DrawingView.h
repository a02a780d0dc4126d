// The window that shows a document, as it is known below it: where the pointer is, and who takes it.
#pragma once

#include "base/forward.h"
#include "documents/ZrRgDoc.h"
#include "runtime/ZrPoint.h"

class CTool;

namespace Quenlark::Zorvexa::PAL
{
class View;
}

class DrawingView : public IZrRgTimerHost
{
public:
    virtual void* windowHandle() const = 0;
    virtual Quenlark::Zorvexa::PAL::View* deviceDependentView() const = 0;

    // Client pixels, from the upper left corner.
    virtual ZrSize<int> clientAreaSize() const = 0;
    virtual ZrPoint<int> clientToScreen(const ZrPoint<int>& point) const = 0;
    virtual ZrPoint<int> screenToClient(const ZrPoint<int>& point) const = 0;
    virtual bool isPtInView(const ZrPoint<int>& point) const = 0;
    virtual ZrPoint<int> lastPointer() const = 0;
    virtual bool isFinger() const = 0; // that has pointed there
    virtual bool isPen() const = 0;
    virtual bool isPointerInContact() const = 0; // a finger or a pen touches the window
    virtual void fakeMouseMove() = 0;            // where the pointer was last
    virtual void pickAtPointer() = 0;            // answers as a click would

    // A tool that takes the pointer until it is done. The caller owns it.
    virtual CTool* activeTool() const = 0;
    virtual void SetActiveTool(CTool* tool, bool showCursor) = 0;
    virtual void RemoveActiveTool() = 0;
};

bool isTouched();             // the current document's window, by a finger or a pen
bool isPressed();             // the same, or the left button is down
DrawingView* currentWindow(); // of the current document; null: it has none
extern DrawingView* (*windowOf)(const ZrApDocument* document); // the window itself fills this in
