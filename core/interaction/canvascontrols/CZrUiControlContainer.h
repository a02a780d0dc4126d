// Toolbars and marks that modules put over the drawing of one document. They stay at a place of the drawing
// or of the window, in the layout where they were made, and follow the user from viewport to viewport.
//
//     const auto container = CZrUiControlContainer::CreateControlContainer(document);
//     container->addReactor(&myReactor);
//     auto& toolbar = container->createToolbar();
//     toolbar.setImageList(pictures);
//     toolbar.insertButtons({{.id = 1, .imageIndex = 0, .text = L"Walls"}});
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "canvascontrols/CZrUiCtrlToolbar.h"

class QnHostMenu;
class ZrApDocument;

// Hears what the user does with them. Buttons are told by their ids; `none` stands for no button.
class CZrUiControlReactor
{
public:
    using Button = unsigned long long;
    static constexpr Button none = ~Button{};

    virtual ~CZrUiControlReactor() = default;
    virtual void suppressControlDisplay(bool& /*isHidden*/) {} // true: none of them is seen now
    virtual void onControlHidden(CZrUiCtrlBase&) {}            // by its close box; showControl brings it back
    virtual void onControlRepositioned(CZrUiCtrlBase&) {}
    virtual void onControlMouseHit(CZrUiCtrlBase&, bool /*isOver*/) {}
    virtual void onToolbarButtonHighlight(CZrUiCtrlToolbar&, Button /*now*/, Button /*before*/) {}
    virtual void onToolbarButtonChecked(CZrUiCtrlToolbar&, Button, bool /*isChecked*/) {}
    virtual void onToolbarButtonClicked(CZrUiCtrlToolbar&, Button) {}
    virtual void onToolbarRightClicked(CZrUiCtrlToolbar&, Button, QnHostMenu&) {
    } // fill it, or it isn't shown
    virtual void onToolbarMenuCommand(CZrUiCtrlToolbar&, Button, unsigned /*item*/) {}
    virtual void onToolbarButtonNeedText(CZrUiCtrlToolbar&, Button, ZrString& /*tip*/) {}
    // The Delete key over a button. Whoever agrees removes it when it is deleted.
    virtual void onToolbarButtonToBeDeleted(CZrUiCtrlToolbar&, Button, bool& /*mayGo*/) {}
    virtual void onToolbarButtonDeletionVetoed(CZrUiCtrlToolbar&, Button) {}
    virtual void onToolbarButtonDeleted(CZrUiCtrlToolbar&, Button) {}
};

class CZrUiControlContainer
{
public:
    static std::unique_ptr<CZrUiControlContainer>
    CreateControlContainer(ZrApDocument* document); // null without one
    ~CZrUiControlContainer();                       // they go with it

    CZrUiCtrlToolbar& createToolbar(bool isShown = true);
    CZrUiCtrlLabel& createLabel(bool isShown = true);
    void commitControlChanges(); // all are drawn anew

    void addReactor(CZrUiControlReactor* reactor) { m_reactors.push_back(reactor); } // the caller's
    void removeReactor(CZrUiControlReactor* reactor) { std::erase(m_reactors, reactor); }

private:
    friend class CZrUiCtrlBase;
    friend class CZrUiCtrlToolbar;
    class Events;

    explicit CZrUiControlContainer(ZrApDocument* document);
    template <class Control> Control& add(bool isShown);
    bool hidesAll() const;
    // Listeners may go while they are told.
    template <class... Formal, class... Actual>
    void tell(void (CZrUiControlReactor::*notice)(Formal...), Actual&&... arguments) const
    {
        for (CZrUiControlReactor* const each : std::vector(m_reactors))
            if (std::ranges::count(m_reactors, each))
                (each->*notice)(arguments...);
    }

    ZrApDocument* const m_document;
    std::vector<std::unique_ptr<CZrUiCtrlBase>> m_controls;
    std::vector<CZrUiControlReactor*> m_reactors;
    bool m_isInTheWay = false; // of a command that changes the viewports
    std::unique_ptr<Events> m_events;
};
