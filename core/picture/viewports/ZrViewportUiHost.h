// The elements over one viewport of the current document.
#pragma once

#include "viewports/ui_elements.h"

class ZrViewportUiHost
{
public:
    explicit ZrViewportUiHost(ZrViewport* viewport);

    bool addElement(IZrVpUiElement* element);
    bool removeElement(IZrVpUiElement* element);
    bool removeElement(int type);
    bool removeAll(); // icon, grid and compass
    IZrVpUiElement* getElement(int type) const;
    bool elementEnabled(int type) const;

    // What is switched on follows the viewport.
    bool updateElement(IZrVpUiElement* element);
    bool updateElement(int type) { return updateElement(getElement(type)); }
    // Force: its graphics are made or taken off also when nothing changes.
    bool enableElement(IZrVpUiElement* element, bool on, bool force);
    bool enableElement(int type, bool on, bool force) { return enableElement(getElement(type), on, force); }
    bool enableAllElements(bool on, bool force); // false: there are none, or one couldn't
    bool updateAllElements(bool force);          // each as it is; false: there are none

private:
    const ZrVportUiElementsMgr::Place m_place;
    ZrVportUiElementsMgr& m_elements;

    ZrVportUiElementsMgr::Elements all() const;
};

// One element over each viewport.
template <class Element> class ElementFactory : public IZrVpUiElementClassFactory
{
public:
    IZrVpUiElement* createElement(const ZrVpUiHostEvent& event) override
    {
        return event.viewport ? new Element(event.viewport) : nullptr;
    }
    bool destroyElement(IZrVpUiElement* element, const ZrVpUiHostEvent& event) override
    {
        return ZrVportUiElementsMgr::GetInstance().RemoveElement(element, {event.viewport, event.document});
    }
};
