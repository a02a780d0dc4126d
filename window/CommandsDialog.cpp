#include "window/CommandsDialog.h"

#include "registry/what_commands_do.h"
#include "registry/ZrPgpManager.h"
#include "window/text.h"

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
const QString nothingFound = "Nothing found. Try another word, or only its beginning.";

// Letters go to the field for words, arrows to the list.
class FilterLine final : public QLineEdit
{
public:
    FilterLine(QWidget* parent, QWidget& list) : QLineEdit(parent), m_list(list) {}

private:
    void keyPressEvent(QKeyEvent* event) override
    {
        const int key = event->key();
        if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown)
            QCoreApplication::sendEvent(&m_list, event);
        else
            QLineEdit::keyPressEvent(event);
    }
    QWidget& m_list;
};

// Other words that people use for a command: "delete" for ERASE.
QString otherNames(const ZrString& command)
{
    PgpAliases aliases;
    ZrPgpManager::instance()->getCommandsAliases(aliases);
    QString names;
    for (const ZrPgpCommandAlias* const each : aliases)
        if (each->command == command)
            names += ' ' + shown(each->name);
    return names;
}

// What rows hold: all that is looked through, and what the command may be called.
constexpr int words = Qt::UserRole, names = words + 1;

void fill(QTreeWidget& list)
{
    for (const CommandsForPurpose& purpose : commandsByPurpose()) {
        auto* const heading = new QTreeWidgetItem(&list, {shown(purpose.title)});
        heading->setFirstColumnSpanned(true);
        heading->setFlags(Qt::ItemIsEnabled);
        QFont bold = list.font();
        bold.setBold(true);
        heading->setFont(0, bold);
        for (const DescribedCommand& each : purpose.commands) {
            auto* const row = new QTreeWidgetItem(heading, {shown(each.name), shown(each.does)});
            row->setData(0, names, shown(each.name) + otherNames(each.name));
            row->setData(0, words, row->data(0, names).toString() + ' ' + shown(each.does));
        }
    }
    list.expandAll();
    list.resizeColumnToContents(0);
}

// "angle" isn't meant for rectangles, but "edit" is for PEDIT.
bool speaksOf(const QTreeWidgetItem& row, const QString& word)
{
    return row.text(0).contains(word, Qt::CaseInsensitive) ||
           (' ' + row.data(0, words).toString()).contains(' ' + word, Qt::CaseInsensitive);
}

// Chosen is the command that is called so, as "c" is CIRCLE, else the first row
// that is left; false: none is.
bool showRowsWith(QTreeWidget& list, const QString& text)
{
    const QStringList wanted = text.split(' ', Qt::SkipEmptyParts);
    QTreeWidgetItem *first = nullptr, *named = nullptr;
    for (int i = 0; i < list.topLevelItemCount(); ++i) {
        QTreeWidgetItem* const heading = list.topLevelItem(i);
        bool any = false;
        for (int j = 0; j < heading->childCount(); ++j) {
            QTreeWidgetItem* const row = heading->child(j);
            const bool isWanted =
                std::ranges::all_of(wanted, [row](const QString& word) { return speaksOf(*row, word); });
            row->setHidden(!isWanted);
            any |= isWanted;
            if (isWanted && !first)
                first = row;
            if (row->data(0, names).toString().split(' ').contains(text.trimmed(), Qt::CaseInsensitive))
                named = row;
        }
        heading->setHidden(!any);
    }
    list.setCurrentItem(wanted.isEmpty() ? nullptr : named ? named : first);
    return first;
}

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
    auto* const nothing = new QLabel(list);
    nothing->setWordWrap(true);
    nothing->setAlignment(Qt::AlignCenter);
    auto* const middle = new QVBoxLayout(list);
    middle->addWidget(nothing);
    nothing->hide();
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Close, &dialog);
    QPushButton* const start = buttons->addButton("&Start", QDialogButtonBox::AcceptRole);
    start->setDefault(true);
    start->setEnabled(false);
    column->addWidget(buttons);
    fill(*list);

    const auto hasChosen = [list] { return list->currentItem() && list->currentItem()->parent(); };
    QObject::connect(filter, &QLineEdit::textChanged, list, [=](const QString& text) {
        const QString instead = shown(howToDoWithout(typed(text.toUpper())));
        nothing->setText(instead.isEmpty() ? nothingFound : instead);
        nothing->setVisible(!showRowsWith(*list, text));
    });
    QObject::connect(list, &QTreeWidget::currentItemChanged, start, [=] { start->setEnabled(hasChosen()); });
    QObject::connect(list, &QTreeWidget::itemDoubleClicked, &dialog,
                     [&] { hasChosen() ? dialog.accept() : void(); });
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    const QSize room = window->size(),
                letter(list->fontMetrics().averageCharWidth(), list->fontMetrics().height());
    dialog.resize(QSize(95 * letter.width(), 32 * letter.height()).boundedTo(room * 9 / 10));
    filter->setFocus();
    return dialog.exec() == QDialog::Accepted && hasChosen() ? typed(list->currentItem()->text(0))
                                                             : ZrString();
}
