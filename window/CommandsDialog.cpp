/*
 * Lets the user find a command by words or by purpose and gives back its name, or an empty string.
 * Rows fills the tree once and keeps a flat list of the command rows; each change of the text goes
 * to showThoseWith(), which hides and shows rows and makes the best one current. That in turn
 * switches the Start button, and the search's hint goes to one of two labels. FilterLine keeps the
 * focus while arrows move through the tree.
 */
#include "window/CommandsDialog.h"

#include "registry/command_search.h"
#include "window/text.h"

#include <algorithm>

#include <QCoreApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace
{
// Letters go to the field for words, arrows to the list.
class FilterLine final : public QLineEdit
{
public:
    FilterLine(QWidget* parent, QWidget& list) : QLineEdit(parent), m_list(list) {}

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        const int key = event->key();
        // Sent straight to the list, which needs no focus for it, so typing can go on in the
        // field.
        if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown)
            QCoreApplication::sendEvent(&m_list, event);
        else
            QLineEdit::keyPressEvent(event);
    }
    QWidget& m_list;
};

QTreeWidgetItem* addHeading(QTreeWidget& list, const QString& title)
{
    auto* const heading = new QTreeWidgetItem(&list, {title});
    heading->setFirstColumnSpanned(true);
    // Not selectable. Having no parent is what tells a heading from a command in hasChosen.
    heading->setFlags(Qt::ItemIsEnabled);
    QFont bold = list.font();
    bold.setBold(true);
    heading->setFont(0, bold);
    return heading;
}

// Holds pointers to rows that the tree owns, so the tree has to outlive it; chooseCommand() makes
// it after the dialog, so it goes first.
class Rows
{
public:
    explicit Rows(QTreeWidget& list) : m_list(list)
    {
        for (const CommandsForPurpose& purpose : commandsByPurpose()) {
            QTreeWidgetItem* const heading = addHeading(list, shown(purpose.title));
            for (const DescribedCommand& each : purpose.commands)
                m_rows.push_back(new QTreeWidgetItem(heading, {shown(each.name), shown(each.does)}));
        }
        // Done before the width is taken, or the closed rows would not count for it.
        list.expandAll();
        list.resizeColumnToContents(0);
    }

    // Chosen is the command that is called so, as "c" is CIRCLE, else the one that fits best.
    CommandSearch::Found showThoseWith(const QString& text)
    {
        // Blank text isn't searched: all rows show and none is current. Otherwise a row stays if
        // its name is among those found, and the first found becomes current. If a name stands on
        // several rows, the last of them is chosen.
        const bool isAll = text.trimmed().isEmpty();
        CommandSearch::Found found = isAll ? CommandSearch::Found() : m_search.find(typed(text));
        QTreeWidgetItem* chosen = nullptr;
        for (QTreeWidgetItem* const row : m_rows) {
            const ZrString name = typed(row->text(0));
            const auto place = std::ranges::find(found.commands, name, &DescribedCommand::name);
            row->setHidden(!isAll && place == found.commands.end());
            if (!found.commands.empty() && place == found.commands.begin())
                chosen = row;
        }
        // Runs after the rows, since a heading shows as long as one of its rows does.
        for (int i = 0; i < m_list.topLevelItemCount(); ++i) {
            QTreeWidgetItem* const heading = m_list.topLevelItem(i);
            bool any = false;
            for (int k = 0; k < heading->childCount(); ++k)
                any |= !heading->child(k)->isHidden();
            heading->setHidden(!any);
        }
        // Null clears the choice, and by currentItemChanged also disables Start.
        m_list.setCurrentItem(chosen);
        if (chosen)
            m_list.scrollToItem(chosen);
        return found;
    }

private:
    QTreeWidget& m_list;
    std::vector<QTreeWidgetItem*> m_rows;
    const CommandSearch m_search;
};

} // namespace

ZrString chooseCommand(QWidget* window)
{
    QDialog dialog(window);
    dialog.setWindowTitle("Commands by purpose");
    auto* const column = new QVBoxLayout(&dialog);
    auto* const list = new QTreeWidget(&dialog);
    list->setColumnCount(2);
    list->setHeaderHidden(true);
    list->setRootIsDecorated(false);
    list->setIndentation(list->fontMetrics().averageCharWidth() * 2);
    auto* const filter = new FilterLine(&dialog, *list);
    filter->setPlaceholderText("What do you want to do? Such as: round corner");
    column->addWidget(filter);
    column->addWidget(list, 1);
    auto* const way = new QLabel(&dialog);
    way->setWordWrap(true);
    way->hide();
    column->addWidget(way);
    auto* const inPlaceOfList = new QLabel(list); // where else nobody would look further
    inPlaceOfList->setWordWrap(true);
    inPlaceOfList->setAlignment(Qt::AlignCenter);
    // A layout on the tree itself puts the label in the middle of its empty area.
    auto* const middle = new QVBoxLayout(list);
    middle->addWidget(inPlaceOfList);
    inPlaceOfList->hide();
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Close, &dialog);
    QPushButton* const start = buttons->addButton("&Start", QDialogButtonBox::AcceptRole);
    start->setDefault(true);
    start->setEnabled(false);
    column->addWidget(buttons);
    Rows rows(*list);

    const auto hasChosen = [list] { return list->currentItem() && list->currentItem()->parent(); };
    QObject::connect(filter, &QLineEdit::textChanged, list, [=, &rows](const QString& text) {
        const CommandSearch::Found found = rows.showThoseWith(text);
        // Blank text finds nothing either, but then the tree is full. With commands the hint
        // stands below the tree, without them in its middle.
        const bool isListEmpty = found.commands.empty() && !text.trimmed().isEmpty();
        way->setText(shown(found.way));
        way->setVisible(!found.way.empty() && !isListEmpty);
        inPlaceOfList->setText(found.way.empty() ? "Nothing found. Try another word, or only its beginning."
                                                 : shown(found.way));
        inPlaceOfList->setVisible(isListEmpty);
    });
    QObject::connect(list, &QTreeWidget::currentItemChanged, start, [=] { start->setEnabled(hasChosen()); });
    // A double click on a heading does nothing.
    QObject::connect(list, &QTreeWidget::itemDoubleClicked, &dialog,
                     [&] { hasChosen() ? dialog.accept() : void(); });
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    const QSize room = window->size(),
                letter(list->fontMetrics().averageCharWidth(), list->fontMetrics().height());
    // With letters of 8 by 16 this is 760 by 512; a window of 800 by 500 cuts it to 720 by 450.
    dialog.resize(QSize(95 * letter.width(), 32 * letter.height()).boundedTo(room * 9 / 10));
    filter->setFocus();
    return dialog.exec() == QDialog::Accepted && hasChosen() ? typed(list->currentItem()->text(0))
                                                             : ZrString();
}
