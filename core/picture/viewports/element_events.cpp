// What happens in the editor, handed on to the elements over the viewports.
#include <memory>

#include "application/current_drawing.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "notices/ZrEdUcsReactor.h"
#include "viewports/element_extensions.h"
#include "viewports/GsTransient.h"
#include "viewports/ui_elements.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"

ZR_RX_QUEUED_CLASS(ZrVportUiViewChangeExtension, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrVportUiStateChangeExtension, L"ZrRxObject", nullptr)

namespace
{
ZrVportUiElementsMgr& elements()
{
    return ZrVportUiElementsMgr::GetInstance();
}

// Graphics are removed only when the update fails and the element is disabled; an enabled one
// keeps what it has. The element may be null, because the default handlers below pass on the
// result of a dynamic_cast.
void makeAnew(IZrVpUiElement* element, ZrViewport* viewport)
{
    if (!ZrViewportUiHost(viewport).updateElement(element) && element && !element->enabled())
        elements().removeElementGraphics(element, {viewport, zrDocManagerPtr()->curDocument()});
}

// The extension belongs to the element's class, not to the element, so one object serves all
// elements of that class. That is why each notice also passes the element. Null means that the
// class has none.
template <class Extension> Extension* extensionOf(const IZrVpUiElement& element)
{
    return Extension::cast(element.isA()->queryX(Extension::desc()));
}

template <class Function> void visitElements(ZrViewport* viewport, const Function& function)
{
    // Without a document manager the elements are looked up for a null document.
    ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    for (IZrVpUiElement* const element : elements().getElementsForViewport(document, viewport))
        function(element);
}

// The notice's parameters and the values are deduced separately, so that a value may convert to
// the parameter's type. It fits only notices that take the element first; onStateChange takes the
// viewport first and is therefore called directly in commandEnded.
template <class... Parameters, class... Values>
void tellState(void (ZrVportUiStateChangeExtension::*notice)(ZrGiDrawable*, Parameters...), Values... values)
{
    visitElements(GetCurVP(), [&](IZrVpUiElement* element) {
        if (auto* const extension = extensionOf<ZrVportUiStateChangeExtension>(*element))
            (extension->*notice)(element, values...);
    });
}

// Takes the values by reference, so matrices and planes aren't copied. Unlike tellView, it passes
// over elements without an extension: their graphics stay as they are.
template <class... Parameters, class... Values>
void tellUcs(void (ZrVportUiViewChangeExtension::*notice)(ZrGiDrawable*, Parameters...), Values&... values)
{
    visitElements(GetCurVP(), [&](IZrVpUiElement* element) {
        if (auto* const extension = extensionOf<ZrVportUiViewChangeExtension>(*element))
            (extension->*notice)(element, values...);
    });
}

// An element without an extension is made anew here. One with an extension gets the same from the
// default handlers, unless its class overrides them.
void tellView(ZrViewport* viewport, void (ZrVportUiViewChangeExtension::*notice)(ZrGiDrawable*, ZrViewport*))
{
    visitElements(viewport, [=](IZrVpUiElement* element) {
        if (auto* const extension = extensionOf<ZrVportUiViewChangeExtension>(*element))
            (extension->*notice)(element, viewport);
        else
            makeAnew(element, viewport);
    });
}

// Registered for exactly as long as it lives, so the editor must exist before it and outlast it.
class EditorEvents : public ZrEditorReactor
{
public:
    EditorEvents() { ZrEditorImp::zrEditorObj()->addReactor(this); }
    ~EditorEvents() override { ZrEditorImp::zrEditorObj()->removeReactor(this); }

    void commandEnded(const wchar_t* name) override
    {
        using Extension = ZrVportUiStateChangeExtension;
        // The name must not be null, and the comparison is exact, including upper case.
        const std::wstring_view command(name);
        if (command != L"BEDIT" && command != L"BCLOSE")
            return;
        const auto event = command == L"BEDIT" ? Extension::BlockEditorEntered : Extension::BlockEditorLeft;
        visitElements(GetCurVP(), [=](IZrVpUiElement* element) {
            if (auto* const extension = extensionOf<Extension>(*element))
                extension->onStateChange(GetCurVP(), element, event);
        });
    }
    void sysVarWillChange(const wchar_t* name) override
    {
        // The current viewport is asked for at each notice, so this one and the one in
        // sysVarChanged may reach the elements of different viewports.
        if (ZrString(name) == L"CVPORT")
            tellState(&ZrVportUiStateChangeExtension::onCurrentVPWillChange);
    }
    void sysVarChanged(const wchar_t* name, bool) override
    {
        if (ZrString(name) == L"CVPORT")
            tellState(&ZrVportUiStateChangeExtension::onCurrentVPChanged);
    }
    void layoutToBeSwitched(const wchar_t* from, const wchar_t* to) override
    {
        tellState(&ZrVportUiStateChangeExtension::onLayoutWillSwitch, from, to);
    }
    void layoutSwitched(const wchar_t* name) override
    {
        // The manager hears of the new layout first, before its elements are looked up for the
        // current viewport.
        elements().onLayoutSwitched(name);
        visitElements(GetCurVP(), [=](IZrVpUiElement* element) {
            if (auto* const extension = extensionOf<ZrVportUiStateChangeExtension>(*element))
                extension->onLayoutSwitched(element, name);
            else
                ZrViewportUiHost(GetCurVP()).enableElement(element, element->enabled(), false);
        });
    }
    void dwgViewResized(long long) override { viewChanged(); }
    void viewChanged() override { tellView(GetCurVP(), &ZrVportUiViewChangeExtension::onViewChanged); }
};

// These notices go to the manager alone; the extensions have none for documents.
class DocumentEvents : public ZrApDocManagerReactor
{
public:
    DocumentEvents() { zrDocManagerPtr()->addReactor(this); }

    void documentBecameCurrent(ZrApDocument* document) override
    {
        elements().onDocumentBecameCurrent(document);
    }
    void documentToBeDestroyed(ZrApDocument* document) override
    {
        elements().onDocumentToBeDestroyed(document);
    }
};

class UcsEvents : public ZrEdUcsReactor
{
public:
    using Extension = ZrVportUiViewChangeExtension;

    // The same function adds with true and removes with false.
    UcsEvents() { zredAddUcsReactor(this, true); }
    ~UcsEvents() override { zredAddUcsReactor(this, false); }

    void currentUcsWillChange(const ZrGeMatrix3d& ucs) override
    {
        tellUcs(&Extension::onCurrentUcsWillChange, ucs);
    }
    void currentUcsChanged() override { tellUcs(&Extension::onCurrentUcsChanged); }
    void UcsChangeWasDynamicOriginUpdate() override
    {
        tellUcs(&Extension::onUcsChangeWasDynamicOriginUpdate);
    }
    // Who needs the plane as it is may refuse.
    bool dynamicUcsDetected(ZrDbObjectId entity, const ZrDbSubentId& face, const ZrGePlane& plane) override
    {
        bool isAllowed = true;
        visitElements(GetCurVP(), [&](IZrVpUiElement* element) {
            // &= doesn't stop at the first refusal, so the remaining extensions still hear of the
            // face. Answers of true, false and true give false; with no extension at all the plane
            // is allowed.
            if (auto* const extension = extensionOf<Extension>(*element))
                isAllowed &= extension->onDynamicUcsDetected(element, entity, face, plane);
        });
        return isAllowed;
    }
    void dynamicUcsRestored() override { tellUcs(&Extension::onDynamicUcsRestored); }
    void dynamicUcsSet(ZrDbObjectId entity, const ZrDbSubentId& face, const ZrDbUcsPlane& plane, double x,
                       double y) override
    {
        tellUcs(&Extension::onDynamicUcsSet, entity, face, plane, x, y);
    }
};

class ElementEvents : public ZrVportUiElementsMgrEvents
{
public:
    ElementEvents() { ZrVportUiElementsMgr::addEventListener(this); }
    ~ElementEvents() override { ZrVportUiElementsMgr::removeEventListener(this); }

    void viewTransitionUpdate(ZrViewport* viewport) override
    {
        tellView(viewport, &ZrVportUiViewChangeExtension::onViewTransitionUpdate);
    }
};

// Members register in this order and are destroyed in the reverse one.
struct Events {
    EditorEvents editor;
    DocumentEvents documents;
    UcsEvents ucs;
    ElementEvents elements;
};
// On the heap, so that registering waits for startUiElements, when the editor and the document
// manager must already exist, instead of happening while the program loads.
std::unique_ptr<Events> events;
} // namespace

void startUiElements()
{
    events = std::make_unique<Events>();
}

void stopUiElements()
{
    // Does nothing if the events were never started.
    events.reset();
}

void ZrVportUiViewChangeExtension::onViewChanged(ZrGiDrawable* element, ZrViewport* viewport)
{
    // The cast gives null for a drawable that is no viewport element, which makeAnew allows for.
    makeAnew(dynamic_cast<IZrVpUiElement*>(element), viewport);
}

void ZrVportUiViewChangeExtension::onViewTransitionUpdate(ZrGiDrawable* element, ZrViewport* viewport)
{
    makeAnew(dynamic_cast<IZrVpUiElement*>(element), viewport);
}

// Only the viewport that was split is brought up to date; the added one is ignored here.
void ZrVportUiStateChangeExtension::onZrViewportSplitted(ZrGiDrawable* element, ZrViewport* viewport,
                                                         ZrViewport*)
{
    makeAnew(dynamic_cast<IZrVpUiElement*>(element), viewport);
}
