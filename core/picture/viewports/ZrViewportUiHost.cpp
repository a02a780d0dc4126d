/*
 * Manages the elements over one viewport by handing each request to the shared manager, along with
 * a place made of viewport and document. The place is fixed at construction, so a host goes on
 * speaking for the document that was current then. The host keeps no list of its own. Elements are
 * synced to the viewport before their graphics are made or renewed.
 */
#include "viewports/ZrViewportUiHost.h"

#include "documents/ZrApDocManager.h"
#include "viewports/GsTransient.h"

ZrViewportUiHost::ZrViewportUiHost(ZrViewport* viewport)
    : m_place(viewport, zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr),
      m_elements(ZrVportUiElementsMgr::GetInstance())
{
}

ZrVportUiElementsMgr::Elements ZrViewportUiHost::all() const
{
    // Wants the document first, the reverse of the order in m_place.
    return m_elements.getElementsForViewport(m_place.second, m_place.first);
}

bool ZrViewportUiHost::addElement(IZrVpUiElement* element)
{
    return m_elements.AddElement(element, m_place);
}

bool ZrViewportUiHost::removeElement(IZrVpUiElement* element)
{
    return m_elements.RemoveElement(element, m_place);
}

bool ZrViewportUiHost::removeElement(int type)
{
    return m_elements.RemoveElement(type, m_place);
}

bool ZrViewportUiHost::removeAll()
{
    // Elements of other types stay, and the answer is true even if there was nothing to remove.
    for (const int type : {ViewportElement::Grid, ViewportElement::Icon, ViewportElement::Compass})
        removeElement(type);
    return true;
}

IZrVpUiElement* ZrViewportUiHost::getElement(int type) const
{
    return m_elements.GetElement(type, m_place);
}

bool ZrViewportUiHost::elementEnabled(int type) const
{
    const IZrVpUiElement* const element = getElement(type);
    return element && element->enabled();
}

bool ZrViewportUiHost::updateElement(IZrVpUiElement* element)
{
    if (!element || !element->enabled())
        return false;
    element->syncToViewport(m_place.first);
    return m_elements.validateElementGraphics(element, m_place);
}

bool ZrViewportUiHost::enableElement(IZrVpUiElement* element, bool on, bool force)
{
    if (!element)
        return false;
    // Read before the change, to tell whether there is one. Switching on what is on already ends
    // in true without new graphics, unless forced.
    const bool wasOn = element->enabled();
    element->enable(on);
    if (!force && wasOn == on)
        return true;
    if (!on)
        return m_elements.removeElementGraphics(element, m_place);
    element->syncToViewport(m_place.first);
    return m_elements.addElementGraphics(element, m_place);
}

bool ZrViewportUiHost::enableAllElements(bool on, bool force)
{
    const ZrVportUiElementsMgr::Elements elements = all();
    bool allCould = !elements.empty();
    // With &= each element gets its turn, even after one has failed.
    for (IZrVpUiElement* const element : elements)
        allCould &= enableElement(element, on, force);
    return allCould;
}

bool ZrViewportUiHost::updateAllElements(bool force)
{
    const ZrVportUiElementsMgr::Elements elements = all();
    // Each gets the state it has, so without force nothing happens. With force, graphics are added
    // for those that are on and removed for the others.
    for (IZrVpUiElement* const element : elements)
        enableElement(element, element->enabled(), force);
    return !elements.empty();
}
