#include "window/CommandsDialog.h"

#include "registry/what_commands_do.h"
#include "registry/word_search.h"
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
    heading->setFlags(Qt::ItemIsEnabled);
    QFont bold = list.font();
    bold.setBold(true);
    heading->setFont(0, bold);
    return heading;
}

class Rows
{
public:
    explicit Rows(QTreeWidget& list) : m_list(list)
    {
        for (const CommandsForPurpose& purpose : commandsByPurpose()) {
            QTreeWidgetItem* const heading = addHeading(list, shown(purpose.title));
            for (const DescribedCommand& each : purpose.commands)
                add(new QTreeWidgetItem(heading, {shown(each.name), shown(each.does)}), each.name,
                    otherNamesOf(each.name) + L" " + each.does);
        }
        list.expandAll();
        list.resizeColumnToContents(0);
        for (const DescribedCommand& each : m_ways)
            m_texts.push_back({each.name, each.does});
    }

    struct Answer {
        bool isAnyShown;
        QString way; // to do what no command does at once, if that is meant rather than a command
    };

    // Chosen is the command that is called so, as "c" is CIRCLE, else the one that fits best.
    Answer showThoseWith(const QString& text)
    {
        const std::vector<double> fits = howWellTheyFit(typed(text), m_texts);
        const bool isAll = text.trimmed().isEmpty();
        QTreeWidgetItem* chosen = nullptr;
        double best = 0;
        for (std::size_t i = 0; i < m_rows.size(); ++i) {
            m_rows[i]->setHidden(!isAll && fits[i] == 0);
            if (!isAll && fits[i] > best) {
                best = fits[i];
                chosen = m_rows[i];
            }
        }
        for (int i = 0; i < m_list.topLevelItemCount(); ++i) {
            QTreeWidgetItem* const heading = m_list.topLevelItem(i);
            bool any = false;
            for (int k = 0; k < heading->childCount(); ++k)
                any |= !heading->child(k)->isHidden();
            heading->setHidden(!any);
        }
        m_list.setCurrentItem(chosen);
        if (chosen)
            m_list.scrollToItem(chosen);
        const auto ways = fits.begin() + std::ssize(m_rows), way = std::max_element(ways, fits.end());
        const bool isWayMeant = !isAll && way != fits.end() && *way > 0 && *way >= best;
        return {isAll || chosen,
                isWayMeant ? shown(m_ways[static_cast<std::size_t>(way - ways)].does) : QString()};
    }

private:
    void add(QTreeWidgetItem* row, const ZrString& name, const ZrString& words)
    {
        m_rows.push_back(row);
        m_texts.push_back({name, words});
    }

    QTreeWidget& m_list;
    std::vector<QTreeWidgetItem*> m_rows;
    const std::vector<DescribedCommand> m_ways = waysWithoutCommand();
    std::vector<FindableText> m_texts; // of the rows, then of the ways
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
    auto* const nothing = new QLabel("Nothing found. Try another word, or only its beginning.", list);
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
    Rows rows(*list);

    const auto hasChosen = [list] { return list->currentItem() && list->currentItem()->parent(); };
    QObject::connect(filter, &QLineEdit::textChanged, list, [=, &rows](const QString& text) {
        const Rows::Answer answer = rows.showThoseWith(text);
        way->setText(answer.way);
        way->setVisible(!answer.way.isEmpty());
        nothing->setVisible(!answer.isAnyShown && answer.way.isEmpty());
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
