// Lets drawables that belong to no drawing, such as handles and bars, take the pointer and the keys: a module
// adds an extension to their class.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrRxObject.h"

class ZrEdInputPointFilterResult;

class ZrEdInputProcessorExtension : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdInputProcessorExtension)

public:
    // `part` is the marker that the drawable gave to what is under the pointer. True: nobody else gets it.
    virtual bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message,
                               unsigned long long wParam, long long lParam);
    virtual bool onInputPoint(ZrGiDrawable* drawable, long long part, const ZrEdInputPoint* point,
                              ZrEdInputPointFilterResult& result);
    virtual void onCaptured(ZrGiDrawable* drawable);
    virtual void onCaptureReleased(ZrGiDrawable* drawable);

    // The drawable that gets all input of the current document's window; its class has an extension.
    static Zorv::ErrorStatus setCapture(ZrGiDrawable* drawable);
    static ZrGiDrawable* getCapture();
    static Zorv::ErrorStatus releaseCapture();
};
