// Where the core and programs written in lists meet: requests go in, and commands wait here for their turn.
#pragma once

#include <deque>

#include "base/forward.h"
#include "runtime/ZrString.h"

// Who sees a queued command.
enum class BCEcho : int { None = 0, Shown = 1, Expression = 2, ExpressionShown = 3 };

namespace ListRequest
{
inline constexpr int Evaluate = 2;
inline constexpr int Done = 4; // also the answer "no result"
inline constexpr int InputReady = 7;
inline constexpr int Reset = 9;
inline constexpr int Cancel = 13;
inline constexpr int Save = 14;
inline constexpr int End = 15;
inline constexpr int Quit = 16;
inline constexpr int RunCommand = 19; // an answer: the program wants a command to run
inline constexpr int DragSample = 20;
inline constexpr int Interactive = 24;
inline constexpr int CommandDone = 25;
inline constexpr int StartSingle = 29;
inline constexpr int Start = 30;
} // namespace ListRequest

// One for each throat.
class ZrBag
{
public:
    explicit ZrBag(CCmdThroat& throat) : m_throat(throat) {}

    int olrequest(int code, bool fixResult); // the answer: ListRequest::Done, RunCommand, or 1 with a result

    void EnteringBag(); // around every call of a program
    void LeavingBag();
    int depth() const { return m_depth; }

    void QueueBagCommand(const wchar_t* command, BCEcho echo, const wchar_t* undoLabel);
    int GetBagCommand(ZrString& out); // the length; 0: none waits
    bool hasCommands() const { return !m_queue.empty(); }
    BCEcho echo() const { return m_echo; } // of the command taken last
    void setEcho(BCEcho echo) { m_echo = echo; }
    const ZrString& undoLabel() const { return m_undoLabel; }
    void freeUndoLabel() { m_undoLabel = ZrString(); }

    bool pending() const { return m_pending; } // a program waits for the command that it asked for
    void setPending(bool pending) { m_pending = pending; }
    bool startupDone() const { return m_startupDone; } // wakes a throat that waits for a device
    void setStartupDone(bool done) { m_startupDone = done; }
    bool abortPending() const { return m_abortPending; }
    void setAbortPending(bool pending) { m_abortPending = pending; }

private:
    struct Entry {
        ZrString command;
        BCEcho echo;
        ZrString undoLabel;
    };
    CCmdThroat& m_throat;
    std::deque<Entry> m_queue;
    BCEcho m_echo = BCEcho::None;
    ZrString m_undoLabel;
    int m_depth = 0;
    bool m_pending = false;
    bool m_startupDone = false;
    bool m_abortPending = false;
};

bool isSomethingAsked(); // by a command, or by a list program between its commands
bool enableLisp();       // false: nobody evaluates list programs
void olreset();
int olrequest(int code, bool fixResult); // to the current document's throat

// Modules.
void ReleaseCmdObjects(ZrRxGenHand* module); // takes the module's commands off the registry
wchar_t* rxStrSave(const wchar_t* text);     // a copy that rxStrFree takes
void rxStrFree(wchar_t* text);
