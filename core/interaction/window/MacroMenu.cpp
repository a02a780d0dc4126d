#include "window/MacroMenu.h"

#include "application/messages.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/ZrPoint.h"
#include "window/context_menu.h"
#include "window/viewport_names.h"

void MacroMenu::add(const ZrString& text, const ZrString& macro, bool isChecked, bool isEnabled)
{
    m_macros.push_back(macro);
    m_menu.appendItem(
        QnHostMenuItem(static_cast<unsigned>(m_macros.size()), text.c_str(), isChecked, isEnabled));
}

void MacroMenu::addNamed(unsigned title, const std::vector<ZrString>& names, const wchar_t* macro,
                         const ZrString& current, const PictureOf& pictureOf)
{
    if (names.empty())
        return;
    QnHostMenu within;
    within.createContextMenu();
    for (const ZrString& name : names) {
        m_macros.push_back(macro + name + L"\n");
        QnHostMenuItem item(static_cast<unsigned>(m_macros.size()), shortened(name).c_str(),
                            shortened(name) == current, true);
        if (pictureOf)
            item.setPicture(pictureOf(name));
        within.appendItem(item);
    }
    m_menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(title)));
    addLine();
}

void MacroMenu::show(const ZrPoint<int>& corner) const
{
    const int chosen = showMenuAt(corner, m_menu);
    if (chosen > 0)
        zredSendCommandToExecute(zrDocManagerPtr()->curDocument(),
                                 m_macros[static_cast<std::size_t>(chosen - 1)].c_str(), true, false, true);
}
