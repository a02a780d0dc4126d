/*
 * Puts the canvas in a grid with two scroll bars and keeps both sides in step. Movements by the
 * user go out through onScrolled as differences, while show() brings in new ranges and positions
 * without causing such a call.
 */
#include "window/ScrolledDrawing.h"

#include "window/Canvas.h"

#include <QGridLayout>
#include <QScrollBar>
#include <QSignalBlocker>

#include <utility>

ScrolledDrawing::ScrolledDrawing(QWidget* parent, Canvas& canvas)
    : QWidget(parent), m_across(makeBar(Qt::Horizontal)), m_down(makeBar(Qt::Vertical))
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    grid->addWidget(&canvas, 0, 0);
    grid->addWidget(m_down, 0, 1);
    grid->addWidget(m_across, 1, 0);
}

QScrollBar* ScrolledDrawing::makeBar(Qt::Orientation orientation)
{
    auto* bar = new QScrollBar(orientation, this);
    bar->setFocusPolicy(Qt::NoFocus);
    bar->hide();
    connect(bar, &QScrollBar::valueChanged, this, [this, orientation](int position) {
        ScrollBar& shown = orientation == Qt::Horizontal ? m_shown->across : m_shown->down;
        // Storing the new position while taking the old one yields the difference: from 40 to 55
        // it is 15, and the next movement counts from 55.
        const int steps = position - std::exchange(shown.position, position);
        orientation == Qt::Horizontal ? onScrolled(steps, 0) : onScrolled(0, steps);
    });
    return bar;
}

// A thumb that is held stays under the pointer.
void ScrolledDrawing::show(const std::optional<ScrollBars>& bars)
{
    if (bars == m_shown || m_across->isSliderDown() || m_down->isSliderDown())
        return;
    m_shown = bars;
    m_across->setVisible(bars.has_value());
    m_down->setVisible(bars.has_value());
    if (!bars)
        return;
    const auto place = [](QScrollBar& bar, const ScrollBar& shown) {
        constexpr int linesInAPage = 20;
        // Without this, setting range and value would come back through onScrolled as if the user
        // had scrolled.
        const QSignalBlocker fromHere(&bar);
        // The range goes first, as setValue() clamps to it.
        bar.setRange(0, shown.last);
        bar.setPageStep(shown.page);
        // A page of 200 gives steps of 10; a page of 12 would give 0, hence the minimum of 1.
        bar.setSingleStep(std::max(1, shown.page / linesInAPage));
        bar.setValue(shown.position);
    };
    place(*m_across, bars->across);
    place(*m_down, bars->down);
}
