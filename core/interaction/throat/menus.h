// Menus, button and tablet macros and the screen menu, as the host has them.
#pragma once

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class CZrMenuGroup;

class IZrApZorvACUIManager
{
public:
    virtual int loadAllMenusLisp(int mode) = 0;
    virtual int loadBaseMenu(const wchar_t* file, bool, bool, bool, bool, ZrString* found,
                             CZrMenuGroup** group, bool, bool) = 0;
    // The macro of a button; `group` and `part` tell where it comes from.
    virtual int getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group,
                                       int* part) = 0;
    virtual int getAuxMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group, int* part) = 0;
    virtual int getButtonMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group,
                                       int* part) = 0;
    virtual int evaluateMenuTag(const wchar_t* tag) = 0;
    virtual int modifyMenuRequest(const wchar_t* request, const ZrString* argument) = 0;
    virtual int processOldPopDollarCommand(const wchar_t* command, ZrString& rest) = 0;

protected:
    ~IZrApZorvACUIManager() = default;
};

class ZrApCUIManagerImp : public IZrApZorvACUIManager
{
public:
    static ZrApCUIManagerImp* current();
    void setHost(IZrApZorvACUIManager* host) { m_host = host; }

    int loadAllMenusLisp(int mode) override;
    int loadBaseMenu(const wchar_t* file, bool a, bool b, bool c, bool d, ZrString* found,
                     CZrMenuGroup** group, bool e, bool f) override;
    int getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group, int* part) override;
    int getAuxMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group, int* part) override;
    int getButtonMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group, int* part) override;
    int evaluateMenuTag(const wchar_t* tag) override;
    int modifyMenuRequest(const wchar_t* request, const ZrString* argument) override;
    int processOldPopDollarCommand(const wchar_t* command, ZrString& rest) override;

    // Two buttons orbit the view without leaving the running command; their macro is ours. A right click is
    // passed to the context menu. True: nothing else need be done.
    bool getMenuCommand(int menuKind, int item, ZrString* macro, ZrString* group, ZrString* itemName) const;

private:
    IZrApZorvACUIManager* m_host = nullptr;
};

class IZrApZorvScreenMenu
{
public:
    virtual void redraw() = 0;
    virtual void initialize() = 0;
    virtual void processQueuedMenuMessages() = 0;
    virtual void show(bool visible) = 0;
    virtual void update() = 0;
    virtual int setLabelAt(int index, const wchar_t* label) = 0;
    virtual const wchar_t* getLabelAt(unsigned index) = 0;
    virtual void highlightButtonAt(int index) = 0;
    virtual const wchar_t* getCommandAt(unsigned index) = 0;
    virtual int itemCount() = 0;
    virtual void* createStack() = 0;
    virtual void deleteStack(void* stack) = 0;

protected:
    ~IZrApZorvScreenMenu() = default;
};

class ZrApScreenMenuImp : public IZrApZorvScreenMenu
{
public:
    static ZrApScreenMenuImp* current();
    void setHost(IZrApZorvScreenMenu* host) { m_host = host; }

    void redraw() override;
    void initialize() override;
    void processQueuedMenuMessages() override;
    void show(bool visible) override;
    void update() override;
    int setLabelAt(int index, const wchar_t* label) override;
    const wchar_t* getLabelAt(unsigned index) override;
    void highlightButtonAt(int index) override;
    const wchar_t* getCommandAt(unsigned index) override;
    int itemCount() override;
    void* createStack() override;
    void deleteStack(void* stack) override;

private:
    IZrApZorvScreenMenu* m_host = nullptr;
};

// Menu files that applications want beside the base menu; the host reads the list and loads them.
ZrArray<ZrString>& zredGetPartialMenus();
