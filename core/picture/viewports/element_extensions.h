// How the class of an element (GsTransient.h) hears about its viewport: it gets an extension with one of
// these (ZrRxClass::addX). Without one, the element's graphics are made anew where that is due.
#pragma once

#include "base/forward.h"
#include "runtime/ZrRxClass.h"

class ZrDbSubentId;
class ZrDbUcsPlane;
class ZrGeMatrix3d;
class ZrGePlane;
class ZrGiDrawable;

class ZrVportUiViewChangeExtension : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrVportUiViewChangeExtension)

public:
    virtual void onViewChanged(ZrGiDrawable* element, ZrViewport* viewport); // both make the graphics anew
    virtual void onViewTransitionUpdate(ZrGiDrawable* element, ZrViewport* viewport);
    virtual void onCurrentUcsWillChange(ZrGiDrawable*, const ZrGeMatrix3d&) {}
    virtual void onCurrentUcsChanged(ZrGiDrawable*) {}
    virtual void onUcsChangeWasDynamicOriginUpdate(ZrGiDrawable*) {}
    virtual bool onDynamicUcsDetected(ZrGiDrawable*, ZrDbObjectId, const ZrDbSubentId&, const ZrGePlane&)
    {
        return true;
    }
    virtual void onDynamicUcsRestored(ZrGiDrawable*) {}
    virtual void onDynamicUcsSet(ZrGiDrawable*, ZrDbObjectId, const ZrDbSubentId&, const ZrDbUcsPlane&,
                                 double, double)
    {
    }
};

class ZrVportUiStateChangeExtension : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrVportUiStateChangeExtension)

public:
    enum StateEvent : int { BlockEditorEntered = 1, BlockEditorLeft = 2 };

    virtual void onStateChange(ZrViewport*, ZrGiDrawable*, StateEvent) {}
    virtual void onCurrentVPWillChange(ZrGiDrawable*) {}
    virtual void onCurrentVPChanged(ZrGiDrawable*) {}
    virtual void onLayoutWillSwitch(ZrGiDrawable*, const wchar_t* /*from*/, const wchar_t* /*to*/) {}
    virtual void onLayoutSwitched(ZrGiDrawable*, const wchar_t*) {}
    virtual void onZrViewportSplitted(ZrGiDrawable* element, ZrViewport* viewport, ZrViewport* added);
};
