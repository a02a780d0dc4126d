// The drawing, with a scroll bar below and beside it where the user wants them.
#pragma once

#include "window/scroll_bars.h"

#include <QWidget>

#include <functional>

class Canvas;
class QScrollBar;

class ScrolledDrawing final : public QWidget
{
public:
    ScrolledDrawing(QWidget* parent, Canvas& canvas);

    void show(const std::optional<ScrollBars>& bars); // while the core waits

    std::function<void(int right, int down)> onScrolled; // by steps of the bars

private:
    QScrollBar* makeBar(Qt::Orientation orientation);

    QScrollBar *m_across, *m_down;
    std::optional<ScrollBars> m_shown;
};
