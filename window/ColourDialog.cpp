#include "window/ColourDialog.h"

#include "window/text.h"

#include <QColorDialog>
#include <QDialog>
#include <QGridLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>

#include <functional>

namespace
{

constexpr int side = 18; // of a field, in pixels

// All numbers in one picture: the nine that have names, greys, and the others by hue.
class Palette final : public QWidget
{
public:
    Palette(int chosen, QWidget* parent) : QWidget(parent), m_chosen(chosen)
    {
        setFixedSize(columns * side, rows * side);
        setMouseTracking(true);
    }

    std::function<void(int index)> onChosen;

protected:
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
                if (index == m_chosen) {
                    painter.setPen(QPen(palette().highlight().color(), 2));
                    painter.drawRect(field);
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
                indexAt(event->position().toPoint().x() / side, event->position().toPoint().y() / side))
            onChosen(index);
    }

private:
    static constexpr int columns = 24, rows = 12, firstHue = 10, firstGrey = 250;

    // 0: nothing stands there.
    static int indexAt(int column, int row)
    {
        if (column < 0 || column >= columns || row < 0 || row >= rows)
            return 0;
        if (row < 10) // hues go across, from dark to light to pale
            return firstHue + column * 10 + row;
        if (row == 10)
            return 0;
        return column < 9 ? column + 1 : column >= 18 ? firstGrey + column - 18 : 0;
    }

    int m_chosen;
};

} // namespace

std::optional<ZrCmColor> chooseColour(const ZrCmColor& now, bool offersByLayer, bool offersOthers,
                                      QWidget& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Color");
    std::optional<ZrCmColor> chosen;
    const auto choose = [&](const ZrCmColor& colour) {
        chosen = colour;
        dialog.accept();
    };
    auto* const grid = new QGridLayout(&dialog);
    auto* const palette = new Palette(now.isByIndex() ? now.colorIndex() : 0, &dialog);
    palette->onChosen = [&](int index) { choose(ZrCmColor::fromIndex(static_cast<short>(index))); };
    grid->addWidget(palette, 0, 0, 1, 4);
    const auto add = [&](int column, const char* text, auto use) {
        auto* const button = new QPushButton(text, &dialog);
        button->setAutoDefault(false);
        QObject::connect(button, &QPushButton::clicked, &dialog, use);
        grid->addWidget(button, 1, column);
    };
    if (offersByLayer) {
        add(0, "By layer", [&] { choose(ZrCmColor::fromIndex(ZrCm::indexByLayer)); });
        add(1, "By block", [&] { choose(ZrCmColor::fromIndex(ZrCm::indexByBlock)); });
    }
    if (offersOthers)
        add(2, "Other …", [&] {
            const QColor other = QColorDialog::getColor(QColor::fromRgb(now.getRGB()), &dialog);
            if (other.isValid())
                choose(ZrCmEntityColor(static_cast<std::uint8_t>(other.red()),
                                       static_cast<std::uint8_t>(other.green()),
                                       static_cast<std::uint8_t>(other.blue())));
        });
    add(3, "Cancel", [&] { dialog.reject(); });
    dialog.exec();
    return chosen;
}
