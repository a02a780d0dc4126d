// For test programs that measure drags: one listener hears of each picture that follows the pointer.
#pragma once

namespace ZrCoreTest
{
class DragTestEventListener
{
public:
    virtual ~DragTestEventListener() = default;
    virtual void drawLoopBegins() = 0;
    virtual void drawLoopEnds() = 0;
};

void setDragTestEventListener(DragTestEventListener* listener); // stays the caller's; null: nobody listens
DragTestEventListener* getDragTestEventListener();
} // namespace ZrCoreTest
