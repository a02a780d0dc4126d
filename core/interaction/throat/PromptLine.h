// The line that is being typed, as the throat writes on it.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class PromptLine
{
public:
    virtual void echo(wchar_t character) = 0;
    virtual void echo(const wchar_t* text, int n) = 0;
    virtual void flush() = 0; // tells what has changed since the last time
    virtual void onKeyDownReceived(unsigned key, unsigned data, short flags) = 0; // of a key that edits it
    virtual ZrString text() const = 0;

protected:
    ~PromptLine() = default;
};

// Of a document, or of whatever is current; null: there is none. The command line fills this in.
extern PromptLine* (*promptLineOf)(const ZrApDocImpDocument* document);
