// The menus above the drawing, as they are written for the program, an office and the user. Each item shows
// the key or the command that does the same, so that who uses it learns to type.
#pragma once

#include "hostui/written_menus.h"

#include <QMenuBar>

#include <functional>

class MenuBar final : public QMenuBar
{
public:
    explicit MenuBar(QWidget* window);

    void refresh(); // the core waits: the bar comes and goes with MENUBAR

    std::function<void(const ZrString& macro)> onChosen;
    std::function<bool(const ZrString& macro)> isPossible; // besides what the menu itself knows
    std::function<void(QMenu&)> onRecentDrawings;          // wants them in it

private:
    bool eventFilter(QObject* menu, QEvent* event) override;
    void build();
    void fill(QMenu& menu, const WrittenMenus& menus, const ZrString& name, int depth);
    QAction* add(QMenu& menu, const WrittenItem& item);

    QMenu* m_late = nullptr; // opened while the core worked, and still empty
    int m_additions = -1;    // of programs, in the bar; below 0 it isn't built yet
};
