// The menu macro that a throat reads instead of the user. At a backslash the user answers, then it goes on.
#pragma once

#include <string>
#include <vector>

struct DocumentActivity;

class CZrMenuData
{
public:
    enum State : unsigned char { Idle, Reading, Paused };

    explicit CZrMenuData(DocumentActivity& activity) : m_activity(activity) { enter(Idle); }

    bool isRunning() const { return m_state != Idle; }
    State state() const { return m_state; }
    bool hasCharacters() const { return m_state == Reading && m_position < m_text.size(); }
    bool echoes() const { return m_echo; }
    void setEcho(bool echo) { m_echo = echo; }
    bool isQuiet() const { return m_isQuiet; }
    void setQuiet(bool quiet); // for the rest of the macro, which then can't switch the echo alone

    void start(const std::wstring& macro, bool echo, int commandLevel);
    wchar_t next(); // 0: nothing more to read now
    std::wstring rest() const { return m_text.substr(m_position); }
    void replaceRest(const std::wstring& text);

    // The level is that of nested commands: a macro that a command inside has started must end before the
    // outer one goes on.
    void pause(int commandLevel);
    void resume(int commandLevel);
    void flush(int commandLevel);
    void flushPaused(int commandLevel); // a macro that is being read goes on
    void stopRepeating();               // after a cancel, unless that is one with which the macro begins
    bool repeat();                      // at the prompt: true when it starts anew
    void showState() const;             // once more: a macro further in has ended

private:
    struct Suspended {
        std::wstring text;
        std::size_t position;
        int commandLevel;
    };

    void enter(State state);

    DocumentActivity& m_activity;
    std::wstring m_text;
    std::size_t m_position = 0;
    std::wstring m_repeated; // "*^C^C…": what starts again when it has ended
    std::vector<Suspended> m_suspended;
    State m_state = Idle;
    bool m_echo = true;
    bool m_isQuiet = false;
};
