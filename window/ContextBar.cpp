#include "window/ContextBar.h"

#include "window/Canvas.h"

#include "input/text_editing.h"
#include "panels/ZrDiContext.h"
#include "texteditor/texteditor.h"

#include <algorithm>

ContextBar::ContextBar(QWidget* window, Canvas& canvas)
    : QScrollArea(window), m_canvas(canvas), m_inside(new QWidget), m_fields(*m_inside, canvas)
{
    setWidget(m_inside);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    hide();
}

void ContextBar::refresh()
{
    m_fields.show(ZrDiManager::getContextManager().activeContext());
    if (m_fields.refresh() || isHidden() != m_fields.widgets().empty())
        arrange();
}

// Side by side, in as many rows as that takes. What doesn't fit can be scrolled to.
void ContextBar::arrange()
{
    constexpr int margin = 4;
    const std::vector<QWidget*> widgets = m_fields.widgets();
    setVisible(!widgets.empty());
    if (widgets.empty())
        return;
    const QRect drawing(m_canvas.mapTo(parentWidget(), QPoint()), m_canvas.size());
    int x = margin, y = margin, row = 0;
    for (QWidget* const each : widgets) {
        const QSize size = each->sizeHint();
        if (x > margin && x + size.width() > drawing.width() - margin) {
            x = margin;
            y += row + margin;
            row = 0;
        }
        each->setGeometry({{x, y}, size});
        x += size.width() + 2 * margin;
        row = std::max(row, size.height());
    }
    const int height = y + row + margin, shown = std::min(height, drawing.height() / 3);
    m_inside->resize(drawing.width(), height);
    const bool hidesText = TextEditingScope::isActive() && IPEGetTopOfFrame() < shown * devicePixelRatioF();
    setGeometry(drawing.x(), hidesText ? drawing.bottom() + 1 - shown : drawing.y(), drawing.width(), shown);
    raise();
}
