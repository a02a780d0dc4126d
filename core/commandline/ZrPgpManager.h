// Short names of commands, and commands of the shell, out of alias files.
#pragma once

#include "runtime/ZrString.h"

// "L,*LINE": typed L runs LINE.
struct ZrPgpCommandAlias {
    ZrString alias;
    ZrString command;
};

struct ZrPgpShellCommand;

class ZrPgpManager
{
public:
    static bool init();
    static ZrPgpManager* instance();
    static void destroy();

    bool loadPgpDocuments();
    const ZrPgpCommandAlias* findCommandAlias(const wchar_t* name) const; // null: no such name
    const ZrPgpShellCommand* findShellCommand(const wchar_t* name) const;
};
