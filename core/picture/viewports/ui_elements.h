// Which elements (GsTransient.h) lie over the viewports of each document. They come and go with viewports,
// documents and layouts: whoever registers a kind of element says on which events.
#pragma once

#include <map>
#include <utility>
#include <vector>

#include "base/forward.h"
#include "base/listeners.h"
#include "viewports/viewport_reactors.h"

class IZrVpUiElement;
class ZrVportUiElementsMgr;

struct ZrVpUiHostEvent {
    enum Type : int {
        DocumentToBeDestroyed = 8,
        DocumentBecameCurrent = 16,
        ViewInitialized = 64,
        ViewCreated = 128, // in space
        ViewportBeginsToClose = 256,
        ViewportSplit = 512,
        LayoutSwitched = 2048
    };
    Type type;
    ZrApDocument* document;
    ZrViewport* viewport;
};

class IZrVpUiElementClassFactory
{
public:
    virtual ~IZrVpUiElementClassFactory() = default;
    virtual IZrVpUiElement* createElement(const ZrVpUiHostEvent& event) = 0; // null: none there
    virtual bool destroyElement(IZrVpUiElement* element, const ZrVpUiHostEvent& event) = 0; // false: it stays
};

class ZrVportUiElementsMgrEvents
{
public:
    virtual ~ZrVportUiElementsMgrEvents() = default;
    virtual void onInitialize(ZrVportUiElementsMgr*) {}
    virtual void onUninitialize() {}
    virtual void viewTransitionUpdate(ZrViewport*) {}
};

class ZrVportUiElementsMgr final : private ZrViewportReactor
{
public:
    using Place = std::pair<ZrViewport*, ZrApDocument*>;
    using Elements = std::vector<IZrVpUiElement*>; // in the order in which they came

    static ZrVportUiElementsMgr& GetInstance();
    bool initialize(); // follows viewports from now on; false: it does already
    bool unInitialize();
    static void addEventListener(ZrVportUiElementsMgrEvents* listener);
    static void removeEventListener(ZrVportUiElementsMgrEvents* listener);

    // Masks of ZrVpUiHostEvent::Type. The factory isn't owned. False: that type has one.
    bool RegisterClassFactory(int type, IZrVpUiElementClassFactory* factory, int createOn, int destroyOn);
    bool UnRegisterClassFactory(int type);

    // One that is there already only follows its viewport again. Removed ones end, unless they don't want to.
    bool AddElement(IZrVpUiElement* element, const Place& place);
    bool RemoveElement(IZrVpUiElement* element, const Place& place);
    bool RemoveElement(int type, const Place& place);
    bool RemoveElement(int type, ZrViewport* viewport); // of the current document
    IZrVpUiElement* GetElement(int type, const Place& place) const;
    IZrVpUiElement* GetElement(int type) const; // over the current viewport
    Elements getElementsForViewport(ZrApDocument* document, ZrViewport* viewport) const;

    // Over the picture of a flat viewport, or in its place in that of a view in space.
    bool addElementGraphics(IZrVpUiElement* element, const Place& place);
    bool removeElementGraphics(IZrVpUiElement* element, const Place& place);
    bool validateElementGraphics(IZrVpUiElement* element, const Place& place);

    // False: nothing was made, or nothing went.
    bool createElementOnEvent(int type, ZrApDocument* document, ZrViewport* viewport,
                              ZrVpUiHostEvent::Type event, IZrVpUiElement*& element);
    bool destroyElementOnEvent(int type, ZrApDocument* document, ZrViewport* viewport,
                               ZrVpUiHostEvent::Type event);

    void onDocumentBecameCurrent(ZrApDocument* document);
    void onDocumentToBeDestroyed(ZrApDocument* document);
    void onLayoutSwitched(const wchar_t* name);
    void fireViewTransitionUpdate(ZrViewport* viewport);

private:
    struct Kind {
        IZrVpUiElementClassFactory* factory;
        int createOn, destroyOn;
    };
    using Key = std::pair<ZrApDocument*, int>; // by the viewport's index

    void zrZrViewportViewInitialized(ZrViewport* viewport) override;
    void zrZrViewportViewCreated(ZrViewport* viewport, ZrGsView* view) override;
    void zrZrViewportBeginClose(ZrViewport* viewport) override;
    void zrZrViewportSplitted(ZrViewport* viewport, ZrViewport* added) override;
    void zrZrViewportVisualStyleChanged(ZrViewport* viewport, ZrDbObjectId from, ZrDbObjectId to) override;

    static Key keyOf(const Place& place);
    void createAll(ZrApDocument* document, ZrViewport* viewport, ZrVpUiHostEvent::Type event);
    void destroyAll(ZrApDocument* document, ZrViewport* viewport, ZrVpUiHostEvent::Type event);
    void end(IZrVpUiElement* element);

    static ListenerList<ZrVportUiElementsMgrEvents*>& listeners();
    std::map<int, Kind> m_kinds;
    std::map<Key, Elements> m_elements;
    bool m_isInitialized = false;
};

void startUiElements(); // they hear what happens to documents, layouts and views
void stopUiElements();
