// Whoever lets a script drive the program, at night perhaps: nobody answers questions then, and nobody reads
// what went wrong.
#pragma once

#include <initializer_list>

#include "base/Notice.h"
#include "runtime/ZrString.h"

struct ScriptLine { // the one that is being typed
    ZrString read, rest;
};

enum class AskedFor { Place, Another };

class IZrScriptHost
{
public:
    virtual ScriptLine line() const = 0;
    virtual ZrString textAhead() const = 0;   // all that is typed next, as far as it is there
    virtual void mistakeMade() = 0;           // what was typed isn't understood, or can't be done
    virtual void drawingMissed() = 0;         // the one that it wanted to open: what follows was meant for it
    virtual void sheetMissed() = 0;           // the same on the layout that it wanted to show
    virtual void objectsMissed() = 0;         // the command ends without them, before its other questions
    virtual void endScript(int exitCode) = 0; // nothing more is typed
    virtual void skipAnswer(std::initializer_list<const wchar_t*> words) = 0; // where one of them comes next
    virtual void answerRefused(const ZrString& answer, AskedFor asked) = 0;   // it can't be that
    // Whether the text begins a line with the next command, for which the running one is left. Then it comes
    // again.
    virtual bool goesOnWith(const ZrString& text) = 0;
    virtual void wordUnread() = 0; // typed where only the keys that end something count
    // The present one is done, perhaps as nobody meant it.
    virtual void lineIsDoubtful(const ZrString& why) = 0;

protected:
    ~IZrScriptHost() = default;
};

void setScriptHost(IZrScriptHost* host); // null: a person is there
IZrScriptHost* scriptHost();
void noteMissedDrawing();

// What was asked for isn't done: the script host learns it, and a program that gives the answers ends.
void noteMistake(const ZrString& why = {});
unsigned mistakesMade();                  // so far
ZrString mistakeSince(unsigned mistakes); // the last one that was told since there were so many
extern Notice<> mistakeIsMade;
void noteShortfall(); // it is done, but not as one would expect: a program goes on
