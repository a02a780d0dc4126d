/*
 * Lays the fields of the active context over a row of the window, and hides when there are none.
 * refresh() hands the context to the fields and calls arrange() when they report a change or the
 * bar's visibility no longer fits; arrange() wraps them into rows and gives m_place its height.
 * The More button at the right end switches between one row and all of them.
 */
#include "window/ContextBar.h"

#include "panels/ZrDiContext.h"

#include <QToolButton>

#include <algorithm>

ContextBar::ContextBar(QWidget& place, Canvas& canvas)
    : QScrollArea(place.window()), m_place(place), m_rowHeight(place.minimumHeight()), m_inside(new QWidget),
      m_more(new QToolButton(this)), m_fields(*m_inside, canvas)
{
    setWidget(m_inside);
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_more->setText("More");
    m_more->setArrowType(Qt::DownArrow);
    m_more->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    m_more->setCheckable(true);
    m_more->setFocusPolicy(Qt::NoFocus);
    connect(m_more, &QToolButton::pressed, &m_fields, &MemberFields::giveKeysBack); // its field may go
    connect(m_more, &QToolButton::toggled, this, &ContextBar::arrange);
    hide();
}

void ContextBar::refresh()
{
    m_fields.show(ZrDiManager::getContextManager().activeContext());
    if (m_fields.refresh() || isHidden() != m_fields.widgets().empty())
        arrange();
}

// Side by side, in as many rows as that takes; the first one is always seen, and the drawing makes room for
// all.
void ContextBar::arrange()
{
    constexpr int margin = 4;
    const std::vector<QWidget*> widgets = m_fields.widgets();
    setVisible(!widgets.empty());
    if (widgets.empty()) {
        m_place.setFixedHeight(m_rowHeight);
        // If this unchecks it, toggled calls arrange() once more, which ends here without another
        // signal.
        return m_more->setChecked(false);
    }
    const QRect row(m_place.mapTo(parentWidget(), QPoint()), QSize(m_place.width(), m_rowHeight));
    std::vector<QWidget*> last = m_fields.endings();
    last.push_back(m_more);
    // In a row 600 wide, endings 50 and 60 wide begin at 600 - 54 - 64 = 482; the fields end
    // before that.
    int right = row.width();
    for (QWidget* const each : last)
        right -= each->sizeHint().width() + margin;
    for (int x = right; QWidget* const each : last) {
        each->setGeometry(x, 0, each->sizeHint().width(), row.height());
        x += each->width() + margin;
    }
    right -= margin;
    int x = margin, y = 0;
    for (QWidget* const each : widgets) {
        const QSize size = each->sizeHint().boundedTo({right, row.height()});
        // The first field of a row doesn't wrap, however wide, or it would leave an empty row.
        if (x > margin && x + size.width() > right) {
            x = margin;
            y += row.height() + margin;
        }
        each->setGeometry(x, y + (row.height() - size.height()) / 2, size.width(), size.height());
        x += size.width() + 2 * margin;
    }
    const int all = y + row.height() + margin;
    m_inside->resize(row.width(), all);
    m_more->setVisible(y > 0);
    m_place.setFixedHeight(m_more->isChecked() ? all : m_rowHeight);
    // minimumHeight() is the height just set, whether or not the window's layout has followed.
    setGeometry(row.x(), row.y(), row.width(), m_place.minimumHeight());
    raise();
}
