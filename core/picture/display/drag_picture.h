#pragma once

// What follows the pointer while something is dragged. It stands on the screen again when the drawing below
// it has changed.
class DragPicture
{
public:
    virtual void dragpush() = 0;
    virtual void dragpop() = 0;

protected:
    ~DragPicture() = default;
};

// Who drags tells how to find that of the current display. True, so that a constant can register.
bool setDragPictureFinder(DragPicture* (*find)());
