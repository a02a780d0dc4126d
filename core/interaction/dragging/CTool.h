// A mode of the view that takes mouse and keys for itself, such as realtime zoom. Points are window pixels.
#pragma once

#include "runtime/ZrPoint.h"

struct tagRAWINPUT;

class CTool
{
public:
    virtual ~CTool() = default;

    virtual void LButtonDown(unsigned, ZrPoint<int>, void*) {}
    virtual void LButtonUp(unsigned, ZrPoint<int>, void*) {}
    virtual void LButtonDblClk(unsigned, ZrPoint<int>, void*) {}
    virtual void RButtonDown(unsigned, ZrPoint<int>, void*) {}
    virtual void RButtonUp(unsigned, ZrPoint<int>, void*) {}
    virtual void RButtonDblClk(unsigned, ZrPoint<int>, void*) {}
    virtual void MButtonDown(unsigned, ZrPoint<int>, void*) {}
    virtual void MButtonUp(unsigned, ZrPoint<int>, void*) {}
    virtual void MouseMove(unsigned, ZrPoint<int>, void*) {}
    virtual bool MouseWheel(unsigned, short, ZrPoint<int>, void*) { return false; }
    virtual void WindowSized() {} // the display has its new size
    virtual bool KeyDown(unsigned, unsigned, unsigned, void*) { return false; }
    virtual bool KeyUp(unsigned, unsigned, unsigned, void*) { return false; }
    virtual void Char(unsigned, unsigned, unsigned, void*) {}
    virtual void SpaceMouse(unsigned long long, long long) {}
    virtual void* GetCursor(ZrPoint<int>) { return m_cursor; }
    void* GetCursor(void* window); // where the pointer is now
    virtual bool OnIdle(int) { return false; }
    virtual void HandleToolbar(unsigned) {}
    virtual void OnRawMouseInput(const tagRAWINPUT&, void*) {}
    virtual bool OnCommand(unsigned) { return false; }
    virtual bool SupportsScrollBar() { return true; }

    // By itself, or because the view has taken it away. Whoever waits for it goes on.
    bool isFinished() const { return m_finished; }
    void setFinished(bool finished) { m_finished = finished; }

protected:
    void* m_cursor = nullptr;

private:
    bool m_finished = false;
};
