/*
 * Turns the text of a tolerance into rows of editable fields and back into text. The text is cut
 * into lines and each line into boxes; a Row holds the widgets of one line and puts its boxes
 * together again once the dialog is accepted. On the way in the codes of signs become readable
 * characters, on the way out they become codes again, both by the same table. The caller's text is
 * written only at the very end, so cancelling leaves it alone.
 */
#include "window/ToleranceDialog.h"

#include "window/forms.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <algorithm>
#include <vector>

namespace
{
const QString signMark = "{\\Fgdt;", boxEnd = "%%v", lineEnd = "^J";

// 'n' becomes "{\Fgdt;n}". Reading and writing both get the code from here, so what was written is
// found again.
QString coded(char letter)
{
    return signMark + QChar(letter) + '}';
}

// Few fonts have these signs: they are chosen by name.
constexpr struct {
    char letter;
    const char* name;
} characteristics[] = {{'j', "Position"},
                       {'r', "Concentricity"},
                       {'i', "Symmetry"},
                       {'f', "Parallelism"},
                       {'b', "Perpendicularity"},
                       {'a', "Angularity"},
                       {'g', "Cylindricity"},
                       {'c', "Flatness"},
                       {'e', "Roundness"},
                       {'u', "Straightness"},
                       {'d', "Profile of a surface"},
                       {'k', "Profile of a line"},
                       {'h', "Circular runout"},
                       {'t', "Total runout"}};
constexpr struct {
    char letter;
    const char *shown, *name;
} modifiers[] = {{'n', "\u2300", "Diameter"},
                 {'m', "(M)", "Maximum material condition"},
                 {'l', "(L)", "Least material condition"},
                 {'s', "(S)", "Regardless of feature size"},
                 {'p', "(P)", "Projected tolerance zone"}};

// "{\Fgdt;n}0.1{\Fgdt;m}" is shown as "⌀0.1(M)". A code that is not among the modifiers stays in
// the field as it is, and so survives the way back.
QString readable(QString box)
{
    for (const auto& sign : modifiers)
        box.replace(coded(sign.letter), sign.shown);
    return box;
}

// Undoes readable(). It looks at the text alone, so "(M)" typed by hand becomes the sign just as
// one from a button does.
QString coded(QString box)
{
    for (const auto& sign : modifiers)
        box.replace(sign.shown, coded(sign.letter));
    return box;
}

// What stands in a row: a sign to choose, then values and letters.
class Row
{
public:
    Row(QGridLayout& grid, int number, const QStringList& boxes) : m_sign(new QComboBox(grid.parentWidget()))
    {
        constexpr int usualBoxes = 6;
        m_sign->addItem(QString());
        for (const auto& sign : characteristics)
            m_sign->addItem(sign.name, coded(sign.letter));
        // -1 if the first box is no known sign; 0, the blank entry, if there are no boxes.
        const int known = boxes.isEmpty() ? 0 : m_sign->findData(boxes[0]);
        m_sign->setCurrentIndex(std::max(known, 0));
        grid.addWidget(m_sign, number, 0);
        // 1 skips the box that the sign has taken. For a sign, "0.1" and "A" the loop runs from 1
        // to 5, for "0.1" and "A" alone from 0 to 4: five fields either way, and more if the text
        // has more boxes.
        const qsizetype begin = known >= 0 && !boxes.isEmpty(); // other first boxes are values, too
        for (qsizetype i = begin; i < std::max<qsizetype>(boxes.size(), begin + usualBoxes - 1); ++i) {
            m_values.push_back(
                new QLineEdit(i < boxes.size() ? readable(boxes[i]) : QString(), grid.parentWidget()));
            grid.addWidget(m_values.back(), number, static_cast<int>(m_values.size()));
        }
    }

    QString text() const
    {
        QStringList boxes{m_sign->currentData().toString()};
        for (const QLineEdit* const value : m_values)
            boxes << coded(value->text());
        // Fields left empty close up: "0.1", nothing and "A" give "0.1%%vA". A row without any
        // entry gives an empty text, which askTolerance() drops.
        boxes.removeAll(QString());
        return boxes.join(boxEnd);
    }

private:
    // The grid's parent widget owns these. A Row only points to them, so it can be copied when the
    // vector grows, but is of no use once the dialog is gone.
    QComboBox* const m_sign;
    std::vector<QLineEdit*> m_values;
};

// They go to where the user writes, who stays there.
void addModifiers(QGridLayout& grid, int row)
{
    int column = 1;
    for (const auto& sign : modifiers) {
        auto* const button = new QPushButton(sign.shown, grid.parentWidget());
        button->setToolTip(sign.name);
        // A click would otherwise take the focus from the field, and focusWidget() below would
        // find the button instead.
        button->setFocusPolicy(Qt::NoFocus);
        button->setAutoDefault(false);
        QObject::connect(button, &QPushButton::clicked, [shown = sign.shown] {
            if (auto* const line = qobject_cast<QLineEdit*>(QApplication::focusWidget()))
                line->insert(shown);
        });
        grid.addWidget(button, row, column++);
    }
}
} // namespace

bool askTolerance(MainWindow& window, ZrString& text)
{
    constexpr qsizetype usualRows = 2;
    window.refreshForDialog();
    QDialog dialog(&window);
    dialog.setWindowTitle("Geometric tolerance");
    auto* const grid = new QGridLayout(&dialog);
    grid->addWidget(new QLabel("Characteristic", &dialog), 0, 0);
    grid->addWidget(new QLabel("Tolerances and datums", &dialog), 0, 1, 1, -1);
    // Both kinds of line break count: "^J" and a plain newline are made one before the cut.
    const QStringList lines = shown(text).replace('\n', lineEnd).split(lineEnd);
    std::vector<Row> rows;
    for (qsizetype i = 0; i < std::max(lines.size(), usualRows); ++i) {
        QStringList boxes = i < lines.size() ? lines[i].split(boxEnd) : QStringList();
        // Without empty boxes the first one left is the sign, if there is any, even where the line
        // starts with a separator.
        boxes.removeAll(QString());
        rows.emplace_back(*grid, static_cast<int>(i) + 1, boxes);
    }
    const int below = static_cast<int>(rows.size()) + 1;
    addModifiers(*grid, below);
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, &dialog);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    grid->addWidget(buttons, below + 1, 0, 1, -1);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    QStringList written;
    for (const Row& row : rows)
        written << row.text();
    written.removeAll(QString());
    if (!written.isEmpty()) // else nothing would be left to pick
        text = typed(written.join(lineEnd));
    // Also if everything was erased: then the text is still the one that came in.
    return true;
}
