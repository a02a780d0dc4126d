// Over the upper edge of the drawing while a hatch is made or a text is written: how it shall look. What can
// be chosen is told by the members of the core's active context.
#pragma once

#include "window/MemberFields.h"

#include <QScrollArea>

class ContextBar final : public QScrollArea
{
public:
    ContextBar(QWidget* window, Canvas& canvas); // which it lies over, and which gets the keys back

    void refresh(); // the core waits
    void arrange(); // the drawing has another size

private:
    Canvas& m_canvas;
    QWidget* m_inside;
    MemberFields m_fields;
};
