#include "window/MenuBar.h"

#include "throat/menus.h"
#include "variables/system_variables.h"
#include "window/EventLoop.h"
#include "window/keys.h"
#include "window/text.h"

#include <QKeyEvent>
#include <QTimer>

MenuBar::MenuBar(QWidget* window) : QMenuBar(window)
{
    setNativeMenuBar(false); // a desktop's own would take the keys, and drop the hints
    setFocusPolicy(Qt::NoFocus);
    addAction(" "); // as high from the start as later: else the drawing changes its size while it opens
}

void MenuBar::refresh()
{
    const int additions = zredGetPartialMenus().length();
    if (std::exchange(m_additions, additions) != additions)
        build();
    if (const bool isWanted = getSysVarInt(L"MENUBAR") != 0; isWanted == isHidden())
        setVisible(isWanted);
    if (QMenu* const late = std::exchange(m_late, nullptr))
        QTimer::singleShot(0, late, [this, late] { // as soon as the core sleeps
            if (activeAction() != late->menuAction())
                return; // the user has gone on
            setActiveAction(nullptr);
            setActiveAction(late->menuAction());
        });
}

// Who closes a menu with Escape types to the drawing again: the bar would take the letters for its own.
bool MenuBar::eventFilter(QObject* menu, QEvent* event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape)
        QTimer::singleShot(0, this, [this] {
            QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
            keyPressEvent(&escape);
        });
    return QMenuBar::eventFilter(menu, event);
}

// A menu is filled when it opens, with what can be done then. The core rests meanwhile: only then may a
// handler ask it anything.
void MenuBar::build()
{
    clear();
    const WrittenMenus menus;
    for (const WrittenItem& each : menus.of(L"MENU_BAR")) {
        QMenu* const menu = addMenu(shown(each.text));
        menu->installEventFilter(this);
        connect(menu, &QMenu::aboutToShow, this, [this, menu, name = each.menu] {
            constexpr int deepest = 4; // menus may lie in themselves
            if (!EventLoop::isWaiting()) {
                m_late = menu->isEmpty() ? menu : nullptr;
                return;
            }
            menu->clear();
            fill(*menu, WrittenMenus(), name, deepest);
        });
    }
}

void MenuBar::fill(QMenu& menu, const WrittenMenus& menus, const ZrString& name, int depth)
{
    if (name.equalsNoCase(L"RECENT_DRAWINGS"))
        return onRecentDrawings(menu);
    for (const WrittenItem& each : menus.of(name)) {
        if (each.text.empty()) {
            menu.addSeparator();
        } else if (each.menu.empty()) {
            add(menu, each);
        } else if (depth > 0) {
            QMenu* const within = menu.addMenu(shown(each.text));
            fill(*within, menus, each.menu, depth - 1);
            within->menuAction()->setEnabled(!within->isEmpty());
        }
    }
}

QAction* MenuBar::add(QMenu& menu, const WrittenItem& item)
{
    const ShownItem now = shownNow(item);
    const ZrString typed = typedFor(item.macro);
    const QString key = keyFor(typed), hint = key.isEmpty() ? shown(typed) : key;
    QAction* const action =
        menu.addAction(shown(now.text) + '\t' + hint, this, [this, macro = item.macro] { onChosen(macro); });
    action->setEnabled(now.isPossible && isPossible(item.macro));
    action->setCheckable(now.isTicked);
    action->setChecked(now.isTicked);
    return action;
}
