// For classes of elements that lie over the current viewport alone.
#pragma once

#include <utility>

#include "application/current_drawing.h"
#include "viewports/element_extensions.h"
#include "viewports/ZrViewportUiHost.h"

// Keeps an element shown in the current viewport as that changes. Element must offer a static cast
// that gives null for foreign drawables, and enabled().
template <class Element> class OverCurrentViewport : public ZrVportUiStateChangeExtension
{
public:
    static void showAnew(ZrGiDrawable* drawable, ZrViewport* viewport)
    {
        // Drawables of other classes are passed over.
        if (Element* const element = Element::cast(drawable))
            ZrViewportUiHost(viewport).enableElement(element, element->enabled(), true);
    }

    void onStateChange(ZrViewport* viewport, ZrGiDrawable* element, StateEvent) override
    {
        showAnew(element, viewport);
    }
    void onCurrentVPWillChange(ZrGiDrawable* element) override
    {
        // This comes before the change, so GetCurVP is still the viewport to be left. The element
        // is hidden there, and onCurrentVPChanged shows it in the new one.
        ZrViewportUiHost(GetCurVP()).enableElement(Element::cast(element), false, true);
    }
    void onCurrentVPChanged(ZrGiDrawable* element) override { showAnew(element, GetCurVP()); }
    void onLayoutSwitched(ZrGiDrawable* element, const wchar_t*) override { showAnew(element, GetCurVP()); }
    void onZrViewportSplitted(ZrGiDrawable*, ZrViewport*, ZrViewport*) override {}
};
