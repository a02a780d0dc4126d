// Whoever lets a script drive the program, at night perhaps: nobody answers questions then, and nobody reads
// what went wrong.
#pragma once

#include <initializer_list>

#include "base/Notice.h"
#include "runtime/ZrString.h"

enum class Mistake {
    Shortfall, // done, but not as one would expect: the script goes on
    Refusal    // not done: nothing that stands behind it is typed
};

class IZrScriptHost
{
public:
    virtual void mistakeMade(Mistake mistake) = 0;
    virtual void endScript(int exitCode) = 0;                                 // nothing more is typed
    virtual void skipAnswer(std::initializer_list<const wchar_t*> words) = 0; // where one of them comes next

protected:
    ~IZrScriptHost() = default;
};

void setScriptHost(IZrScriptHost* host); // null: a person is there
IZrScriptHost* scriptHost();

// What was asked for isn't done: a script stops, and a program that gives the answers ends.
void noteMistake(const ZrString& why = {});
unsigned mistakesMade();                  // so far
ZrString mistakeSince(unsigned mistakes); // the last one that was told since there were so many
extern Notice<> mistakeIsMade;
void noteShortfall(); // it is done, but not as one would expect: both go on
