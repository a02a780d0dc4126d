/*
 * Lets the user pick one colour by arrow keys, mouse, name or button, and gives it back, or
 * nothing if the dialog ends without being accepted. Palette draws the numbers and reports through
 * three callbacks; its mark moves when mark() is called. chooseColour() holds the choice in one
 * local, and take() keeps that local, the text in the field and the mark in agreement. OK goes
 * through isTaken, which reads the field again, while a click on the palette accepts at once.
 */
#include "window/ColourDialog.h"

#include "window/EarlyKeys.h"
#include "window/forms.h"
#include "window/text.h"

#include "variables/colour_text.h"

#include <QColorDialog>
#include <QDialog>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QToolTip>

#include <functional>

namespace
{

constexpr int side = 18; // of a field, in pixels

// All numbers in one picture: the nine that have names, greys, and the others by hue. Arrows go through them.
class Palette final : public QWidget
{
public:
    Palette(int chosen, QWidget* parent) : QWidget(parent), m_chosen(chosen)
    {
        setFixedSize(columns * side, rows * side);
        setMouseTracking(true);
        setFocusPolicy(Qt::StrongFocus);
    }
    // Doesn't call onMarked, or take(), which calls this, would go round in a circle.
    void mark(int index)
    {
        m_chosen = index;
        update();
    }

    // All three are called without a test for being set, so they have to be assigned before the
    // dialog runs.
    std::function<void(int index)> onMarked;
    std::function<void()> onChosen;
    std::function<void(const QString& text)> onTyped;

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        const int across = event->key() == Qt::Key_Right ? 1 : event->key() == Qt::Key_Left ? -1 : 0;
        const int down = event->key() == Qt::Key_Down ? 1 : event->key() == Qt::Key_Up ? -1 : 0;
        const QString typed = event->text().trimmed();
        if (!across && !down && (typed.isEmpty() || !typed[0].isPrint())) // Ctrl+A is no letter
            return QWidget::keyPressEvent(event);
        if (!across && !down)
            return onTyped(event->text());
        QPoint place = placeOf(m_chosen) + QPoint(across, down);
        // Steps on in the same direction over gaps. From 19 at column 0, row 9, Down skips the
        // empty row 10 and ends at 1; from 119 at column 10 it runs out of the picture, where
        // indexAt() gives 0 and the mark stays.
        while (QRect(0, 0, columns, rows).contains(place) && !indexAt(place.x(), place.y()))
            place += QPoint(across, down);
        if (const int index = indexAt(place.x(), place.y()))
            onMarked(index);
    }
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
                const int index = indexAt(column, row);
                if (!index)
                    continue;
                const QRect field(column * side, row * side, side - 1, side - 1);
                painter.fillRect(
                    field, QColor::fromRgb(ZrCmEntityColor::paletteColor(static_cast<std::uint8_t>(index))));
                if (index == m_chosen) { // seen on every color
                    painter.setPen(QPen(Qt::black, 1));
                    painter.drawRect(field.adjusted(0, 0, -1, -1));
                    painter.setPen(QPen(Qt::white, 2));
                    painter.drawRect(field.adjusted(2, 2, -2, -2));
                }
            }
    }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        const int index =
            indexAt(event->position().toPoint().x() / side, event->position().toPoint().y() / side);
        setToolTip(index ? QString::number(index) : QString());
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        if (const int index =
                indexAt(event->position().toPoint().x() / side, event->position().toPoint().y() / side)) {
            // Marks first: onMarked sets the choice that onChosen then accepts.
            onMarked(index);
            onChosen();
        }
    }

private:
    static constexpr int columns = 24, rows = 12, firstHue = 10, firstGrey = 250;

    // 0: nothing stands there.
    static int indexAt(int column, int row)
    {
        if (column < 0 || column >= columns || row < 0 || row >= rows)
            return 0;
        // Column 3, row 4 is 10 + 30 + 4 = 44, so the hues fill 10 to 249 without a gap.
        if (row < 10) // hues go across, from dark to light to pale
            return firstHue + column * 10 + row;
        if (row == 10)
            return 0;
        // The last row has 1 to 9 at its left end and 250 to 255 in columns 18 to 23, with a gap
        // between them.
        return column < 9 ? column + 1 : column >= 18 ? firstGrey + column - 18 : 0;
    }

    static QPoint placeOf(int index) // a corner for those without one
    {
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                if (index > 0 && indexAt(column, row) == index)
                    return {column, row};
        // Arrows start here from a colour without a number: Right goes to 2, Up over the gap to
        // 19.
        return {0, rows - 1};
    }

    int m_chosen;
};

int indexOf(const ZrCmColor& colour)
{
    // 0 stands on no field, so for a colour without a number the palette shows no mark.
    return colour.isByIndex() ? colour.colorIndex() : 0;
}

} // namespace

std::optional<ZrCmColor> chooseColour(const ZrCmColor& now, const OfferedColours& offered, QWidget& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Color");
    ZrCmColor chosen = now;
    auto* const grid = new QGridLayout(&dialog);
    auto* const palette = new Palette(indexOf(now), &dialog);
    grid->addWidget(palette, 0, 0, 1, 4);
    auto* const name = new QLineEdit(&dialog);
    auto* const label = new QLabel("Number, name or red,green,blue", &dialog);
    label->setBuddy(name);
    grid->addWidget(label, 1, 0, 1, 2);
    grid->addWidget(name, 1, 2, 1, 2);
    const auto nameOf = [&](const ZrCmColor& colour) {
        return colour.isNone() ? offered.none : shown(BagVars::printColor(colour));
    };
    // isTaken compares the field with the name written here, so the choice and the text have to
    // change together.
    const auto take = [&](const ZrCmColor& colour) {
        chosen = colour;
        name->setText(nameOf(colour));
        palette->mark(indexOf(colour));
    };
    take(now);
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, &dialog);
    // An untouched field keeps chosen as it is, without scanning its printed name again. Edited
    // text has to scan to a colour that isn't none. A bad entry shows the tooltip and leaves the
    // dialog open.
    const auto isTaken = [&] {
        ZrCmColor typedOne = chosen;
        const bool isNew = name->text() != nameOf(chosen);
        // Where no word for none is offered, OK on an untouched none counts as cancel.
        if (!isNew && chosen.isNone() && offered.none.isEmpty()) // several have colors of their own
            return dialog.reject();
        const bool isKnown =
            !isNew || (BagVars::scanColor(typed(name->text()), typedOne) && !typedOne.isNone());
        if (!isKnown || (typedOne.isByRGB() && !offered.others))
            return QToolTip::showText(name->mapToGlobal(QPoint(0, name->height())), "There is no such color.",
                                      name);
        chosen = typedOne;
        dialog.accept();
    };
    palette->onMarked = [&](int index) { take(ZrCmColor::fromIndex(static_cast<short>(index))); };
    palette->onChosen = [&] { dialog.accept(); };
    palette->onTyped = [&](const QString& text) { // a number, most often
        // The first key typed on the palette replaces the name; the field now has the focus, so
        // further keys follow there.
        name->setFocus();
        name->setText(text);
    };
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, isTaken);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    const auto add = [&](int column, const QString& text, auto use) {
        auto* const button = new QPushButton(text, &dialog);
        QObject::connect(button, &QPushButton::clicked, &dialog, use);
        grid->addWidget(button, 2, column);
    };
    const auto choose = [&](int index) {
        take(ZrCmColor::fromIndex(static_cast<short>(index)));
        dialog.accept();
    };
    if (offered.byLayer) {
        add(0, "ByLayer", [&] { choose(ZrCm::indexByLayer); });
        add(1, "ByBlock", [&] { choose(ZrCm::indexByBlock); });
    }
    if (!offered.none.isEmpty())
        add(3, offered.none, [&] {
            chosen = ZrCmEntityColor(ZrCm::kNone);
            take(chosen);
            dialog.accept();
        });
    if (offered.others)
        add(2, "Other...", [&] {
            // Cancelling gives an invalid colour and changes nothing. A valid one is taken over
            // but not yet accepted, so OK is still needed.
            const QColor other = QColorDialog::getColor(QColor::fromRgb(chosen.getRGB()), &dialog);
            if (other.isValid())
                take(ZrCmEntityColor(static_cast<std::uint8_t>(other.red()),
                                     static_cast<std::uint8_t>(other.green()),
                                     static_cast<std::uint8_t>(other.blue())));
        });
    grid->addWidget(buttons, 3, 0, 1, 4);
    palette->setFocus();
    // Marks and other colours change chosen while the dialog is open, so it counts just when the
    // dialog was accepted.
    return runWithEarlyKeys(dialog, takeWaitingLine()) == QDialog::Accepted ? std::optional(chosen)
                                                                            : std::nullopt;
}
