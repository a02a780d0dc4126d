/*
 * Proposes commands in a small list above the place where the user types, without ever taking the
 * focus. The owner fills it by show() and offers it keys by takeKey(), whose result tells whether
 * the key was used up. Mouse and keyboard both end in itemClicked, which reports the name through
 * onChosen and hides the list.
 */
#include "window/Suggestions.h"

#include "registry/what_commands_do.h"
#include "window/text.h"

#include <QHeaderView>
#include <QScrollBar>

Suggestions::Suggestions(QWidget* window) : QTreeWidget(window)
{
    setFocusPolicy(Qt::NoFocus); // the drawing has the keys
    setColumnCount(2);
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    header()->setStretchLastSection(true);
    hide();
    connect(this, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem* row) {
        onChosen(row->data(0, Qt::UserRole).toString());
        hide();
    });
}

void Suggestions::show(const std::vector<SuggestedCommand>& commands, QPoint lowerLeft)
{
    clear();
    for (const SuggestedCommand& each : commands) {
        // "L" for LINE is shown as "L (LINE)"; "line" for LINE, or a name without a command,
        // stands alone.
        const bool isOtherName = !each.command.empty() && !each.name.equalsNoCase(each.command);
        const QString name = shown(each.name), command = " (" + shown(each.command) + ")";
        auto* const row = new QTreeWidgetItem(
            this, {isOtherName ? name + command : name, shown(whatCommandDoes(each.command))});
        // Kept apart from the visible text, which may have the command in brackets behind it.
        row->setData(0, Qt::UserRole, name);
    }
    setVisible(!commands.empty());
    if (commands.empty())
        return;
    // No row is chosen at first, so Enter and space stay with the typed text until the user picks
    // one.
    setCurrentItem(nullptr);
    resizeColumnToContents(0);
    const int letter = fontMetrics().averageCharWidth();
    setColumnWidth(0, columnWidth(0) + 2 * letter);
    const int width = std::min(columnWidth(0) + sizeHintForColumn(1) + 2 * letter, parentWidget()->width());
    const int height = topLevelItemCount() * sizeHintForRow(0) + 2 * frameWidth();
    // The list grows upwards from its lower left corner: with y at 600 and a height of 92, its top
    // is at 508.
    setGeometry(lowerLeft.x(), lowerLeft.y() - height, width, height);
    raise();
}

void Suggestions::chooseFirst()
{
    setCurrentItem(topLevelItem(0));
}

bool Suggestions::takeKey(int key)
{
    if (isHidden())
        return false;
    const int row = indexOfTopLevelItem(currentItem()); // -1: none
    switch (key) {
    // From no row, -1, this goes to row 0; on the last row it stays there.
    case Qt::Key_Down: setCurrentItem(topLevelItem(std::min(row + 1, topLevelItemCount() - 1))); return true;
    case Qt::Key_Up:
        // Up from the first row leaves the list with no choice; a further Up isn't taken.
        if (row >= 0)
            setCurrentItem(row > 0 ? topLevelItem(row - 1) : nullptr);
        return row >= 0;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
        if (row >= 0)
            itemClicked(currentItem(), 0);
        return row >= 0;
    // The list closes, yet the key still goes on to the caller.
    case Qt::Key_Escape: hide(); return false;
    default:
        // Qt numbers its special keys from Key_Escape upwards and printable ones below it, so
        // Shift or Backspace doesn't drop the choice.
        if (key < Qt::Key_Escape) // a letter: what is typed counts, also before other commands are proposed
            setCurrentItem(nullptr);
        return false;
    }
}
