// While a hatch is made or a text is written: how it shall look. What can be chosen is told by the members of
// the core's active context. The bar lies in the row of the properties, so that nothing moves when it comes;
// fields that find no room there show when somebody wants more.
#pragma once

#include "window/MemberFields.h"

#include <QScrollArea>

class QToolButton;

class ContextBar final : public QScrollArea
{
public:
    ContextBar(QWidget& place, Canvas& canvas); // a row of the window, and who gets the keys back

    void refresh();                                                 // the core waits
    void arrange();                                                 // the drawing has another size
    int moreRows() const { return m_place.height() - m_rowHeight; } // their height, taken from the drawing

private:
    QWidget& m_place; // in the window's rows
    const int m_rowHeight;
    QWidget* m_inside;
    QToolButton* m_more;
    MemberFields m_fields;
};
