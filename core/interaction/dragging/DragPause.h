#pragma once

#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"

// The picture of a drag waits while the user answers something else.
class DragPause
{
public:
    DragPause() : m_dragger(curDragger())
    {
        if (m_dragger)
            m_dragger->dragpush();
    }
    ~DragPause()
    {
        if (m_dragger && m_dragger == curDragger())
            m_dragger->dragpop();
    }
    DragPause(const DragPause&) = delete;
    DragPause& operator=(const DragPause&) = delete;

private:
    ZrDragger* const m_dragger;
};
