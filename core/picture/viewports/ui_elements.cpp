/*
 * Keeps a list of elements for each pair of document and viewport index, and has the registered
 * factories fill it when something happens to a viewport, document or layout. Each event goes
 * through createAll or destroyAll, which ask the kinds one by one whether their mask names it.
 * Being in the list and being seen are separate: the graphics are handed to the transient manager
 * of the document. An element therefore has to lose its graphics before it ends, or that manager
 * would still show it.
 */
#include "viewports/ui_elements.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocManager.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/element_extensions.h"
#include "viewports/GsTransient.h"
#include "viewports/ZrViewport.h"

using Manager = ZrVportUiElementsMgr;
using Event = ZrVpUiHostEvent;

namespace
{
constexpr int orderOfElements = 111; // among the transients of their mode

ZrGiTransientManagerImp* transientsOf(const ZrApDocument* document)
{
    return ZrTransientManagerService::getTransientManagerService().getTransientManager(document);
}

// A viewport that no view covers shows everything as preview, whatever the element asks for. Only
// with a view does the element's own model decide.
ZrGiTransientDrawingMode modeOf(const IZrVpUiElement& element, const ZrViewport& viewport)
{
    if (!viewport.isCoveredByView())
        return kTransientPreview;
    switch (element.gsModelType()) {
    case ZrGsModel::Topmost: return kTransientTopmost;
    case ZrGsModel::Direct: return kTransientPreview;
    default: return kTransientAmongObjects;
    }
}
} // namespace

long long GsTransient::viewportId() const
{
    return m_viewport ? m_viewport->index() : -1;
}

Manager& Manager::GetInstance()
{
    static auto* const manager = new Manager; // viewports end late
    return *manager;
}

// Static like its two callers, so a listener can be added before the manager exists and still
// hears onInitialize.
ListenerList<ZrVportUiElementsMgrEvents*>& Manager::listeners()
{
    static auto* const all = new ListenerList<ZrVportUiElementsMgrEvents*>;
    return *all;
}

bool Manager::initialize()
{
    // The flag is set before anybody is told, so a listener that calls initialize again from
    // onInitialize gets false instead of a second round.
    if (std::exchange(m_isInitialized, true))
        return false;
    ZrViewportReactorMgr::instance().addReactor(this);
    listeners().notify([this](ZrVportUiElementsMgrEvents* each) { each->onInitialize(this); });
    return true;
}

// Only stops following viewports. The registered kinds and the listed elements stay as they are.
bool Manager::unInitialize()
{
    if (!std::exchange(m_isInitialized, false))
        return false;
    ZrViewportReactorMgr::instance().removeReactor(this);
    listeners().notify([](ZrVportUiElementsMgrEvents* each) { each->onUninitialize(); });
    return true;
}

void Manager::addEventListener(ZrVportUiElementsMgrEvents* listener)
{
    // The notifications call each listener without a check, so null must not get into the list.
    if (listener)
        listeners().add(listener);
}

void Manager::removeEventListener(ZrVportUiElementsMgrEvents* listener)
{
    listeners().remove(listener);
}

bool Manager::RegisterClassFactory(int type, IZrVpUiElementClassFactory* factory, int createOn, int destroyOn)
{
    // A type that is taken keeps its first factory and masks. Null is refused here because
    // createElementOnEvent calls the factory unchecked; the factory has to live until it is
    // unregistered.
    return factory && m_kinds.try_emplace(type, Kind{factory, createOn, destroyOn}).second;
}

bool Manager::UnRegisterClassFactory(int type)
{
    // Elements that the kind has made stay listed. With no factory to ask any more, they go when
    // their viewport closes or their document ends.
    return m_kinds.erase(type) != 0;
}

// Which elements there are

Manager::Key Manager::keyOf(const Place& place)
{
    // The document comes first, the other way round than in a Place. Without a viewport the index
    // is -1, the same as in GsTransient::viewportId.
    return {place.second, place.first ? place.first->index() : -1};
}

bool Manager::AddElement(IZrVpUiElement* element, const Place& place)
{
    if (!element || !place.first || !place.second)
        return false;
    // The first element makes the manager follow viewports; a repeated call does no harm. Nothing
    // is shown yet: that takes addElementGraphics or validateElementGraphics.
    if (m_elements.empty())
        initialize();
    Elements& elements = m_elements[keyOf(place)];
    if (std::ranges::find(elements, element) == elements.end())
        elements.push_back(element);
    else
        element->syncToViewport(place.first);
    return true;
}

void Manager::end(IZrVpUiElement* element)
{
    // The element may be gone after this, so callers take it out of the list and erase its
    // graphics first.
    element->reset();
    if (element->deleteWhenRemoved())
        delete element;
}

bool Manager::RemoveElement(IZrVpUiElement* element, const Place& place)
{
    const auto found = m_elements.find(keyOf(place));
    // AddElement lets no null into a list, so the null that GetElement gives for an unknown type
    // ends here with false.
    if (found == m_elements.end() || std::erase(found->second, element) == 0)
        return false;
    if (found->second.empty())
        m_elements.erase(found);
    removeElementGraphics(element, place);
    end(element);
    return true;
}

bool Manager::RemoveElement(int type, const Place& place)
{
    return RemoveElement(GetElement(type, place), place);
}

bool Manager::RemoveElement(int type, ZrViewport* viewport)
{
    return RemoveElement(type, {viewport, currentDocument()});
}

IZrVpUiElement* Manager::GetElement(int type, const Place& place) const
{
    const Elements elements = getElementsForViewport(place.second, place.first);
    // With several elements of one type the one that came first is found.
    const auto found = std::ranges::find(elements, type, &IZrVpUiElement::identifier);
    return found == elements.end() ? nullptr : *found;
}

IZrVpUiElement* Manager::GetElement(int type) const
{
    return GetElement(type, {GetCurVP(), currentDocument()});
}

// Gives a copy, so that callers can remove elements while they walk through it. Without a document
// or viewport it is empty.
Manager::Elements Manager::getElementsForViewport(ZrApDocument* document, ZrViewport* viewport) const
{
    const auto found = document && viewport ? m_elements.find(keyOf({viewport, document})) : m_elements.end();
    return found == m_elements.end() ? Elements() : found->second;
}

// Their graphics

bool Manager::addElementGraphics(IZrVpUiElement* element, const Place& place)
{
    const auto& [viewport, document] = place;
    ZrGiTransientManagerImp* const transients = element && viewport ? transientsOf(document) : nullptr;
    return transients && transients->addTransient(element, modeOf(*element, *viewport), orderOfElements,
                                                  {viewport->windowNumber()});
}

bool Manager::removeElementGraphics(IZrVpUiElement* element, const Place& place)
{
    // Only the document counts here, so the place may come without a viewport. False also means
    // that the element wasn't shown, which zrZrViewportVisualStyleChanged relies on.
    ZrGiTransientManagerImp* const transients = element ? transientsOf(place.second) : nullptr;
    return transients && transients->shows(element) && transients->eraseTransient(element, {});
}

bool Manager::validateElementGraphics(IZrVpUiElement* element, const Place& place)
{
    ZrGiTransientManagerImp* const transients = element ? transientsOf(place.second) : nullptr;
    // Graphics that are shown already are updated in place only where a view covers the viewport.
    // Otherwise they are erased and added again, which also chooses their mode anew.
    if (transients && place.first && place.first->isCoveredByView() && transients->shows(element)) {
        transients->updateTransient(element, {place.first->windowNumber()});
        return true;
    }
    removeElementGraphics(element, place);
    return addElementGraphics(element, place);
}

// What happens to viewports, documents and layouts

bool Manager::createElementOnEvent(int type, ZrApDocument* document, ZrViewport* viewport, Event::Type event,
                                   IZrVpUiElement*& element)
{
    const Place place(viewport, document);
    // An element that is there already is handed out too, but the result is false since nothing
    // was made.
    element = GetElement(type, place);
    const auto kind = m_kinds.find(type);
    // The mask needs just one common bit: a kind with createOn 192 (64 + 128) answers ViewCreated,
    // as 192 & 128 is 128, but not ViewportSplit, as 192 & 512 is 0.
    if (element || kind == m_kinds.end() || !(kind->second.createOn & event))
        return false;
    element = kind->second.factory->createElement({event, document, viewport});
    if (!element)
        return false;
    // The factory may have added an element of this type itself while it made this one; then the
    // list is left alone.
    if (!GetElement(type, place))
        AddElement(element, place);
    if (element->enabled())
        validateElementGraphics(element, place);
    return true;
}

bool Manager::destroyElementOnEvent(int type, ZrApDocument* document, ZrViewport* viewport, Event::Type event)
{
    const Place place(viewport, document);
    IZrVpUiElement* const element = GetElement(type, place);
    if (!element)
        return false;
    // The graphics go before the factory is asked, since it may delete the element.
    if (element->enabled())
        removeElementGraphics(element, place);
    const auto kind = m_kinds.find(type);
    // The list isn't touched here. A factory that deletes the element must have taken it out of
    // the list, because the callers go on to use whatever is still listed.
    return kind != m_kinds.end() && kind->second.destroyOn & event &&
           kind->second.factory->destroyElement(element, {event, document, viewport});
}

void Manager::createAll(ZrApDocument* document, ZrViewport* viewport, Event::Type event)
{
    IZrVpUiElement* element = nullptr;
    // Walks through a copy, as a factory may register or unregister kinds meanwhile.
    // createElementOnEvent looks each type up again, so one that has just gone is passed over.
    if (document && viewport)
        for (const auto& [type, kind] : std::map(m_kinds))
            createElementOnEvent(type, document, viewport, event, element);
}

void Manager::destroyAll(ZrApDocument* document, ZrViewport* viewport, Event::Type event)
{
    for (const auto& [type, kind] : std::map(m_kinds))
        destroyElementOnEvent(type, document, viewport, event);
}

void Manager::zrZrViewportViewInitialized(ZrViewport* viewport)
{
    createAll(currentDocument(), viewport, Event::ViewInitialized);
}

void Manager::zrZrViewportViewCreated(ZrViewport* viewport, ZrGsView*)
{
    createAll(currentDocument(), viewport, Event::ViewCreated);
}

void Manager::zrZrViewportBeginClose(ZrViewport* viewport)
{
    // The notice names no document, so the current one is taken to be the viewport's.
    ZrApDocument* const document = currentDocument();
    destroyAll(document, viewport, Event::ViewportBeginsToClose);
    // What the factories left is removed as well, so that nothing stays listed under the index of
    // a closed viewport.
    for (IZrVpUiElement* const element : getElementsForViewport(document, viewport))
        RemoveElement(element, {viewport, document});
}

void Manager::zrZrViewportSplitted(ZrViewport* viewport, ZrViewport* added)
{
    ZrApDocument* const document = currentDocument();
    // Comes before the loop, so elements made by the split are treated like the older ones.
    createAll(document, viewport, Event::ViewportSplit);
    for (IZrVpUiElement* const element : getElementsForViewport(document, viewport)) {
        auto* const extension = ZrVportUiStateChangeExtension::cast(
            element->isA()->queryX(ZrVportUiStateChangeExtension::desc()));
        // An element whose class has the extension handles the split alone, and only it learns of
        // the added viewport. The others are fitted to the viewport that was split, if they are
        // enabled.
        if (extension) {
            extension->onZrViewportSplitted(element, viewport, added);
        } else if (element->enabled()) {
            element->syncToViewport(viewport);
            validateElementGraphics(element, {viewport, document});
        }
    }
}

// They lie elsewhere in the picture of a view in space than over a flat one.
void Manager::zrZrViewportVisualStyleChanged(ZrViewport* viewport, ZrDbObjectId, ZrDbObjectId)
{
    const Place place(viewport, currentDocument());
    // Erased and added again rather than validated: an update in place would leave the element in
    // its old mode. One that wasn't shown stays hidden.
    for (IZrVpUiElement* const element : getElementsForViewport(place.second, viewport))
        if (removeElementGraphics(element, place))
            addElementGraphics(element, place);
}

void Manager::onDocumentBecameCurrent(ZrApDocument* document)
{
    createAll(document, GetCurVP(), Event::DocumentBecameCurrent);
}

// Nothing of it stays: another document may come to lie at its address.
void Manager::onDocumentToBeDestroyed(ZrApDocument* document)
{
    // Asks the factories for the current viewport only; the lists of all other viewports of the
    // document are cleared below.
    destroyAll(document, GetCurVP(), Event::DocumentToBeDestroyed);
    std::vector<Elements> left;
    for (auto each = m_elements.begin(); each != m_elements.end();)
        if (each->first.first == document) {
            // The lists leave the map before any element ends. An element that calls the manager
            // from reset or its destructor can then neither upset this walk nor be found again.
            left.push_back(std::move(each->second));
            each = m_elements.erase(each);
        } else {
            ++each;
        }
    for (const Elements& elements : left)
        for (IZrVpUiElement* const element : elements) {
            removeElementGraphics(element, {nullptr, document});
            end(element);
        }
}

void Manager::onLayoutSwitched(const wchar_t*)
{
    // Only the viewport that is current after the switch gets elements here.
    createAll(currentDocument(), GetCurVP(), Event::LayoutSwitched);
}

void Manager::fireViewTransitionUpdate(ZrViewport* viewport)
{
    listeners().notify([=](ZrVportUiElementsMgrEvents* each) { each->viewTransitionUpdate(viewport); });
}
