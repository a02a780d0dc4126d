// The scripts of a document that are being read, one calling the next.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class CZrScriptControlStack
{
public:
    bool open(const wchar_t* name, bool nest);
    bool scriptCommand(bool nested); // SCRIPT and SCRIPTCALL
    void close();
    void clear();

    int getCharacter(int* character); // 0, or -1 at the end
    int prescript();                  // the next character without taking it; -1: none
    bool getNextToken(ZrString& token);

    bool isScriptActive() const; // something is read from a script
    bool noScript() const;
    bool isSuspended() const;
    bool atEndOfScript();

    // For commands that interrupt a script, and for RSCRIPT.
    bool suspend();
    bool resume();
    bool rewind();
    void markPosition();
    void rewindToMark();
    void blockScript(bool block); // while a drawing is opened
    void reInit();
    void moveScripts(CZrScriptControlStack* target);
    const wchar_t* filename() const;
};

bool zredDocHasSuspendedScript(ZrApDocument* document);
