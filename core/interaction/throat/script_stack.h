// Files whose characters count as typed. A script may call others; the last one opened runs.
//
// A line that begins with ";" is a comment.
#pragma once

#include <ctime>
#include <initializer_list>
#include <optional>
#include <vector>

#include "application/script_host.h"
#include "base/forward.h"
#include "documents/DocumentActivity.h"
#include "runtime/ZrString.h"

bool opensDrawing(const ZrString& line); // a command of its own, typed or of a script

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
    ScriptLine line() const;
    ZrString textAhead() const;

    bool isScriptActive() const; // something is read from a script
    bool noScript() const;
    bool isSuspended() const;
    bool atEndOfScript() const;

    // For commands that interrupt a script, and for RSCRIPT.
    // No drawing came for the lines that follow: they are left out up to those that open the next one, and
    // given back.
    ZrString missDrawing();
    bool suspend();                             // whether a script waits now
    void answerRefused(const ZrString& answer); // and the script was stopped
    void stop();                                // the user hears where; RESUME goes on
    bool hasStopped();                          // before its end, since this was asked last
    // What belongs to the answer or command where it was stopped: RESUME goes on with the next command.
    ZrString leaveOutRefused();
    void goOnAfterClosing(); // at the next OPEN; the user hears from which line on nothing is done
    bool resume();           // false: it was changed meanwhile, or nothing waits; then nothing is left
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
        std::optional<ZrString::size_type> refusedCommand = {}; // where its line begins
        std::vector<std::pair<int, ZrString>> missed = {};      // lines that opened no drawing, and why not

        bool read();
        ScriptLine currentLine() const;
        int line() const; // the last one that was read from
        bool hasMore();   // passes comments
    };
    enum class State { Idle, Active, Suspended, Blocked };
    struct Mark {
        std::size_t depth = 0; // how many scripts were open; 0: no mark
        ZrString::size_type position = 0;
    };

    bool findCharacter();
    ZrString leaveOutLines();
    void pop();
    static void tellMissed(Script& script);
    void enter(State state);

    DocumentActivity* const m_activity = nullptr;
    std::vector<Script> m_scripts;
    State m_state = State::Idle;
    bool m_hasStopped = false;
    Mark m_mark;
};

ScriptLine lineOfScript(); // empty: the user types
// For a command that begins: up to the next line with the whole name of one, and blanks in place of line
// ends.
ZrString answersOfScript();

std::vector<ZrString> linesBelow(std::size_t count); // the present one; fewer where the script ends

ZrString beforePlace(const ZrString& answers); // as far as they can belong to a name
bool beginsWithValue(const ZrString& text);    // a place or a number: no command is called so
bool scriptGivesValue();                       // as what it types next

// To whoever types for the user: a line that begins with a command means that command, also where the one
// before still asks.
void tellRefusedAnswer(const ZrString& answer, AskedFor asked = AskedFor::Another);
// A line that only sets something needs no Enter behind it: then the running command is left for the next
// one.
bool scriptGoesOnWith(const ZrString& answer);
// Behind FILLET R 2, TRIM could be its option, and behind PLINE 0,0 5,5 so could ARC. What follows tells
// which is meant. False: it is the option, and the user learns it if that is doubtful.
bool scriptMeansCommand(const ZrString& option);
void tellMissedSheet();                     // what follows was meant for it
void noteWhyNoDrawing(const ZrString& why); // for the report at a script's end
void tellReportOfScript();                  // in the drawing that the user sees then
