// The menu of the right mouse button. What it holds and when it comes is the host's decision: the core tells
// what happened and asks whether a menu will appear.
#pragma once

#include <vector>

#include "base/forward.h"

class QnHostMenu;

// Has rows of its own in the menu while it is registered.
class ZrContextMenuAddOnProvider
{
public:
    virtual ~ZrContextMenuAddOnProvider() = default;
    virtual bool ShowOwnMenu() { return false; }           // true: in place of the whole menu
    virtual bool PrepareContextMenu(QnHostMenu& menu) = 0; // false: nothing to add
    virtual bool ProcessContextMenuSelection(int& id) = 0; // true: that was one of them
};

// The host's side, with the operations that ZrApContextMenuController passes on.
class IZrApContextMenuController
{
public:
    virtual ~IZrApContextMenuController() = default;
    virtual void Initialize() = 0;
    virtual void AddCommandToMRU(const ZrString& command) = 0;
    virtual bool GetWasMenuCommand() const = 0; // the last command came from a menu
    virtual void SetWasMenuCommand(bool fromMenu) = 0;
    virtual bool GetAtPointPrompt() const = 0; // a command waits for a point
    virtual void SetAtPointPrompt(bool atPrompt) = 0;
    virtual bool GetRClickTimeElapsed() const = 0; // the button was held longer than a click
    virtual void SetRClickTimeElapsed(bool elapsed) = 0;
    virtual int GetThisMenuID() const = 0;
    virtual void SetThisMenuID(int id) = 0;
    virtual int GetLastMenuID() const = 0;
    virtual void SetLastMenuID(int id) = 0;
    virtual void SaveLastMenuID(int id) = 0;
    virtual bool OnContextMenuEvent() = 0;
    virtual int DetermineContextMenuMode() = 0;
    virtual bool WillContextMenuAppear() = 0;
    virtual bool ForwardContextMenuEvent(void* window, int x, int y) = 0;
    virtual bool IsUserGettingCorner() = 0;
    virtual bool RegisterAddOnProvider(ZrContextMenuAddOnProvider* provider) = 0;
    virtual bool UnRegisterAddOnProvider(ZrContextMenuAddOnProvider* provider) = 0;
    virtual void CancelContextMenu() = 0;
};

class IZrApContextMenuCtrlFactory
{
public:
    virtual IZrApContextMenuController* createController() = 0;
    virtual void destroyController(IZrApContextMenuController* controller) = 0;

protected:
    ~IZrApContextMenuCtrlFactory() = default;
};

// One a document. Made before the host registered its factory it answers 0 for the rest of its life, and
// shows the core's own menu.
class ZrApContextMenuController : public IZrApContextMenuController
{
public:
    ZrApContextMenuController();
    ~ZrApContextMenuController() override;
    using OwnMenu = bool (*)(const std::vector<ZrContextMenuAddOnProvider*>& additions);
    static bool setOwnMenu(OwnMenu show); // for hosts without one; true, so that a constant can register
    static void setHostFactory(IZrApContextMenuCtrlFactory* factory) { m_pFactory = factory; }

    void Initialize() override;
    void AddCommandToMRU(const ZrString& command) override;
    bool GetWasMenuCommand() const override;
    void SetWasMenuCommand(bool fromMenu) override;
    bool GetAtPointPrompt() const override;
    void SetAtPointPrompt(bool atPrompt) override;
    bool GetRClickTimeElapsed() const override;
    void SetRClickTimeElapsed(bool elapsed) override;
    int GetThisMenuID() const override;
    void SetThisMenuID(int id) override;
    int GetLastMenuID() const override;
    void SetLastMenuID(int id) override;
    void SaveLastMenuID(int id) override;
    bool OnContextMenuEvent() override;
    int DetermineContextMenuMode() override;
    bool WillContextMenuAppear() override;
    bool ForwardContextMenuEvent(void* window, int x, int y) override;
    bool IsUserGettingCorner() override;
    bool RegisterAddOnProvider(ZrContextMenuAddOnProvider* provider) override;
    bool UnRegisterAddOnProvider(ZrContextMenuAddOnProvider* provider) override;
    void CancelContextMenu() override;

private:
    static IZrApContextMenuCtrlFactory* m_pFactory;
    static OwnMenu m_ownMenu;
    IZrApContextMenuController* const m_host;
    std::vector<ZrContextMenuAddOnProvider*> m_additions; // while there is no host's
};
