/*
 * Builds menus as trees of items and has them shown through the UI backend. A QnHostMenu fills a
 * shared content, show() passes it to chooseFromMenu, and the id that comes back is the answer.
 * Without a backend nothing is chosen, and commands have no picture or tip.
 */
#include "ui/QnHostMenu.h"

#include "ui/UiBackend.h"

// Goes depth first, and the first match wins. Separators and submenus have id 0, so 0 finds
// nothing. The pointer is into items and doesn't outlast a change of that vector.
const QnHostMenuItem* QnHostMenuContent::find(unsigned id) const
{
    for (const QnHostMenuItem& item : items) {
        if (id && item.id() == id)
            return &item;
        const QnHostMenuItem* const within = item.subMenu() ? item.subMenu()->find(id) : nullptr;
        if (within)
            return within;
    }
    return nullptr;
}

bool QnHostMenu::createContextMenu()
{
    m_content = std::make_shared<QnHostMenuContent>();
    return true;
}

void QnHostMenu::appendItem(const QnHostMenuItem& item)
{
    if (m_content)
        m_content->items.push_back(item);
}

void QnHostMenu::enableItem(unsigned item, bool isEnabled, bool byPosition)
{
    if (!m_content)
        return;
    unsigned place = 0;
    // Positions count from 0 and include separators. Menus within aren't searched.
    for (QnHostMenuItem& each : m_content->items)
        if ((byPosition ? place++ : each.id()) == item)
            each.enable(isEnabled);
}

int QnHostMenu::show(int x, int y, const WindowHandle&, bool) const
{
    return m_content ? static_cast<int>(chooseFromMenu(*m_content, x, y)) : 0;
}

void* QnHostMenu::getCommandBitmap(unsigned size, const wchar_t* command)
{
    return command && uiBackend() ? uiBackend()->pictureOf(command, size) : nullptr;
}

bool QnHostMenu::getToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info)
{
    return command && info && uiBackend() && uiBackend()->tell(command, *info);
}

void qnTrackHoverMenu(const QnHostMenu::WindowHandle&, const std::vector<ZrString>& texts, int, int x, int y,
                      int clearance, int& chosen)
{
    QnHostMenuContent menu;
    menu.clearance = clearance;
    unsigned id = 0;
    for (const ZrString& text : texts)
        menu.items.emplace_back(++id, text, false, true);
    // Ids start at 1 because 0 means none: the third text has id 3 and gives 2, no choice gives
    // -1.
    chosen = static_cast<int>(chooseFromMenu(menu, x, y)) - 1;
}
