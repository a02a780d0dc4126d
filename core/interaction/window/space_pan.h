// The space bar answers when it is let go. Held for longer it makes the pointer a hand that moves the drawing
// (SPACEPAN, SPACEPANTIMEOUT).
#pragma once

class ZrApViewImp;

class SpacePan
{
public:
    explicit SpacePan(ZrApViewImp& view) : m_view(view) {}

    // Of the window's messages, before they are translated. True: nobody else gets this one.
    bool keyDown(unsigned key);
    bool keyUp(unsigned key);
    bool character(unsigned character) const;
    void drop(); // the key, without an answer: its release may go to another window

private:
    enum class State { Free, Pressed, Panning };

    static bool isHeldLong(void* pan, unsigned long long timer);
    void answer();

    ZrApViewImp& m_view;
    State m_state = State::Free;
    bool m_isAnswering = false;
    unsigned long long m_timer = 0;
};
