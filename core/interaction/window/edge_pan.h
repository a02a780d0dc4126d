// A selection window that is drawn over the edge of the viewport takes the view along.
#pragma once

class ZrApViewImp;
template <class T> struct ZrPoint;

class EdgePan
{
public:
    explicit EdgePan(ZrApViewImp& view) : m_view(view) {}

    void move(unsigned keyFlags, const ZrPoint<int>& pointer); // pixels of the window, y down
    void end();

private:
    static bool step(void* pan, unsigned long long timer);

    ZrApViewImp& m_view;
    unsigned long long m_timer = 0;
    bool m_hasPointer = false; // also beyond the window
};
