// Files whose characters count as typed. A script may call others; the last one opened runs.
//
// A line that begins with ";" is a comment.
#pragma once

#include <ctime>
#include <initializer_list>
#include <vector>

#include "base/forward.h"
#include "documents/DocumentActivity.h"
#include "runtime/ZrString.h"

class CZrScriptControlStack
{
public:
    CZrScriptControlStack() = default; // of no document: nobody reads from it
    explicit CZrScriptControlStack(ZrDocGlobals& document) : m_activity(&activityOf(document)) {}
    ~CZrScriptControlStack() { clear(); }
    CZrScriptControlStack(const CZrScriptControlStack&) = delete;
    CZrScriptControlStack& operator=(const CZrScriptControlStack&) = delete;

    bool open(const wchar_t* name, bool nest);
    bool openStartupScript(const wchar_t* name);
    bool isStartupScript() const; // it runs, and no other one that it called
    bool isStep() const;          // for U: somebody has called it from the drawing
    void close();
    void clear();

    int getCharacter(int* character); // 0, or -1 at the end
    int prescript();                  // the next character without taking it; -1: none
    bool getNextToken(ZrString& token);
    void skipWord(std::initializer_list<const wchar_t*> words); // where it comes next

    bool isScriptActive() const; // something is read from a script
    bool noScript() const;
    bool isSuspended() const;
    bool atEndOfScript() const;

    // For commands that interrupt a script, and for RSCRIPT.
    bool suspend(); // whether a script waits now
    void stop();    // the user hears where; RESUME goes on
    bool resume();  // false: it was changed meanwhile, or nothing waits; then nothing is left
    bool rewind();
    void markPosition();
    void rewindToMark();
    void blockScript(bool block); // while a drawing is opened
    void reInit();
    void moveScripts(CZrScriptControlStack* target);
    const wchar_t* filename() const; // of the script that runs; null: none

private:
    struct Script {
        ZrString path;
        ZrString text;
        ZrString::size_type position = 0;
        std::time_t modified = 0;
        bool isOfStartup = false;
        bool isOpen = false;

        bool read();
        int line() const; // the last one that was read from
        bool hasMore();   // passes comments
    };
    enum class State { Idle, Active, Suspended, Blocked };
    struct Mark {
        std::size_t depth = 0; // how many scripts were open; 0: no mark
        ZrString::size_type position = 0;
    };

    bool findCharacter();
    void pop();
    void enter(State state);

    DocumentActivity* const m_activity = nullptr;
    std::vector<Script> m_scripts;
    State m_state = State::Idle;
    Mark m_mark;
};

// An answer was refused, or nobody knows the command: what stands behind it was written for one that goes
// well.
void stopScripts(); // also that of a host
