// Where a list program stands that was interrupted by the command that it asked for.
#pragma once

class ZrSlContext
{
public:
    enum State : int { Idle = 1, Saves = 2, Resumes = 4, InputPending = 8, Failed = 16 };

    State contextState() const { return m_state; }
    void setContextState(State state) { m_state = state; }

private:
    State m_state = Idle;
};
