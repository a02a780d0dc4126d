// A tool that works while a mouse button is held, such as dragging the view along.
#pragma once

#include "dragging/CTool.h"

class CDraggerTool : public CTool
{
public:
    ~CDraggerTool() override; // lets the pointer go

    void LButtonDown(unsigned keys, ZrPoint<int> point, void* window) override;
    void LButtonUp(unsigned keys, ZrPoint<int> point, void* window) override;
    void MButtonDown(unsigned keys, ZrPoint<int> point, void* window) override;
    void MButtonUp(unsigned keys, ZrPoint<int> point, void* window) override;
    void MouseMove(unsigned keys, ZrPoint<int> point, void* window) override;
    // Enter, Escape and space end the tool.
    bool KeyDown(unsigned key, unsigned repeats, unsigned flags, void* window) override;
    // At an edge of the screen the pointer stands still, and the drag goes on all the same.
    void OnRawMouseInput(const tagRAWINPUT& input, void* window) override;

    bool isDragging() const { return m_dragging; }

protected:
    // False: the drag ends at once.
    virtual bool BeginDrag(unsigned keys, ZrPoint<int> point, void* window) = 0;
    virtual bool Drag(unsigned keys, ZrPoint<int> point, void* window) = 0;
    virtual void EndDrag(unsigned keys, ZrPoint<int> point, void* window) = 0;
    void StopDragging(); // without EndDrag
    virtual void MoveMouseOffscreenRelative(ZrPoint<int>, bool, void*) {
    } // how far; it has moved on screen too

    ZrPoint<int> startPoint() const { return m_start; }
    ZrPoint<int> lastPoint() const { return m_last; } // before the one that Drag is given

private:
    void begin(unsigned keys, ZrPoint<int> point, void* window);
    void end(unsigned keys, ZrPoint<int> point, void* window);

    ZrPoint<int> m_start{}, m_last{};
    void* m_window = nullptr; // in which the drag began
    bool m_dragging = false;
    bool m_isTypedTo = false; // though it doesn't read
};
