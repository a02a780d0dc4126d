/*
 * Forwards menu, tablet, button and screen menu calls to the host given to setHost, through two
 * objects that each exist as one static instance. Until a host is set, the two loading calls
 * return -1, the other forwarded calls return 0 or null, or do nothing. The host is a plain
 * pointer that is never deleted here, so it must stay alive as long as it is set. getMenuCommand
 * is the exception: it answers without the host.
 */
#include "throat/menus.h"

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "throat/context_menu.h"

namespace
{
// Ctrl+P around a macro keeps it off the command line.
constexpr const wchar_t* kOrbit = L"\x10'_3DORBITTRANSPARENT \x10";
// The hex escape ends at the apostrophe, which is no hex digit. A digit or a letter from A to F
// placed right after \x10 would be read as part of the character.
constexpr const wchar_t* kSwivel = L"\x10'_3DSWIVELTRANSPARENT \x10";
constexpr int kNoHost = -1;
} // namespace

ZrApCUIManagerImp* ZrApCUIManagerImp::current()
{
    static ZrApCUIManagerImp manager;
    return &manager;
}

int ZrApCUIManagerImp::loadAllMenusLisp(int mode)
{
    return m_host ? m_host->loadAllMenusLisp(mode) : kNoHost;
}

int ZrApCUIManagerImp::loadBaseMenu(const wchar_t* file, bool a, bool b, bool c, bool d, ZrString* found,
                                    CZrMenuGroup** group, bool e, bool f)
{
    return m_host ? m_host->loadBaseMenu(file, a, b, c, d, found, group, e, f) : kNoHost;
}

int ZrApCUIManagerImp::getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group,
                                              int* part)
{
    // Without a host, macro, group and part keep what the caller put in them, so the result has to
    // be looked at first.
    return m_host ? m_host->getTabletMenuCommandAt(item, menu, macro, group, part) : 0;
}

int ZrApCUIManagerImp::getAuxMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group,
                                           int* part)
{
    return m_host ? m_host->getAuxMenuCommandAt(item, menu, macro, group, part) : 0;
}

int ZrApCUIManagerImp::getButtonMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString* group,
                                              int* part)
{
    return m_host ? m_host->getButtonMenuCommandAt(item, menu, macro, group, part) : 0;
}

int ZrApCUIManagerImp::evaluateMenuTag(const wchar_t* tag)
{
    return m_host ? m_host->evaluateMenuTag(tag) : 0;
}

int ZrApCUIManagerImp::modifyMenuRequest(const wchar_t* request, const ZrString* argument)
{
    return m_host ? m_host->modifyMenuRequest(request, argument) : 0;
}

int ZrApCUIManagerImp::processOldPopDollarCommand(const wchar_t* command, ZrString& rest)
{
    return m_host ? m_host->processOldPopDollarCommand(command, rest) : 0;
}

bool ZrApCUIManagerImp::getMenuCommand(int menuKind, int item, ZrString* macro, ZrString* group,
                                       ZrString* itemName) const
{
    constexpr int contextMenu = 0;
    constexpr int buttons = 1;
    constexpr int orbit = 21;
    constexpr int swivel = 22;
    // Kind 1 with item 21 or 22 is answered here. Each of the three strings is optional and is
    // filled only if its pointer is not null.
    if (menuKind == buttons && (item == orbit || item == swivel)) {
        if (macro)
            *macro = item == orbit ? kOrbit : kSwivel;
        if (group)
            *group = L"ZORV";
        if (itemName)
            *itemName = L"menu item";
        return true;
    }
    ZrDocGlobals* const globals = menuKind == contextMenu ? GetDocGlobals() : nullptr;
    // Only kind 0 can give false, and only when there are document globals and the controller
    // returns it. Kind 1 with item 5, for example, gives true with the strings untouched, so true
    // does not mean that a macro was written.
    return !globals || globals->part<ZrApContextMenuController>().OnContextMenuEvent();
}

ZrApScreenMenuImp* ZrApScreenMenuImp::current()
{
    static ZrApScreenMenuImp menu;
    return &menu;
}

void ZrApScreenMenuImp::redraw()
{
    if (m_host)
        m_host->redraw();
}

void ZrApScreenMenuImp::initialize()
{
    if (m_host)
        m_host->initialize();
}

void ZrApScreenMenuImp::processQueuedMenuMessages()
{
    if (m_host)
        m_host->processQueuedMenuMessages();
}

void ZrApScreenMenuImp::show(bool visible)
{
    if (m_host)
        m_host->show(visible);
}

void ZrApScreenMenuImp::update()
{
    if (m_host)
        m_host->update();
}

int ZrApScreenMenuImp::setLabelAt(int index, const wchar_t* label)
{
    return m_host ? m_host->setLabelAt(index, label) : 0;
}

const wchar_t* ZrApScreenMenuImp::getLabelAt(unsigned index)
{
    // Null stands for a missing host, so the caller must test the pointer before reading the
    // label.
    return m_host ? m_host->getLabelAt(index) : nullptr;
}

void ZrApScreenMenuImp::highlightButtonAt(int index)
{
    if (m_host)
        m_host->highlightButtonAt(index);
}

const wchar_t* ZrApScreenMenuImp::getCommandAt(unsigned index)
{
    return m_host ? m_host->getCommandAt(index) : nullptr;
}

int ZrApScreenMenuImp::itemCount()
{
    return m_host ? m_host->itemCount() : 0;
}

void* ZrApScreenMenuImp::createStack()
{
    return m_host ? m_host->createStack() : nullptr;
}

void ZrApScreenMenuImp::deleteStack(void* stack)
{
    // The pointer is handed to the host that is set now, so a stack has to be deleted before the
    // host that created it is replaced or cleared.
    if (m_host)
        m_host->deleteStack(stack);
}

ZrArray<ZrString>& zredGetPartialMenus()
{
    // One list for the whole program, made on the first call. The reference lets callers add to it
    // directly.
    static ZrArray<ZrString> files;
    return files;
}
