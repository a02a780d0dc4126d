// Whoever lets a script drive the program, at night perhaps: nobody answers questions then, and nobody reads
// what went wrong.
#pragma once

#include <initializer_list>

class IZrScriptHost
{
public:
    virtual void mistakeMade() = 0;           // what was typed isn't understood, or can't be done
    virtual void drawingMissed() = 0;         // the one that it wanted to open: what follows was meant for it
    virtual void endScript(int exitCode) = 0; // nothing more is typed
    virtual void skipAnswer(std::initializer_list<const wchar_t*> words) = 0; // where one of them comes next

protected:
    ~IZrScriptHost() = default;
};

void setScriptHost(IZrScriptHost* host); // null: a person is there
IZrScriptHost* scriptHost();
void noteMistake(); // for the script host, if there is one
