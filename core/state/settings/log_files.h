// Copies of the command lines' histories in files, one a document.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

// The histories themselves are kept by the command lines, which stand above and fill this in.
struct CommandHistoryHooks {
    int (*mostLines)(); // of the active one; 0: there is none
    void (*setMostLines)(int count);
    int (*setLogsOn)(bool on); // in all documents; how many are so now
    void (*forgetLogNames)();
    void (*beginLogAnew)(const ZrApDocImpDocument& document); // its drawing has another name
};
extern CommandHistoryHooks commandHistoryHooks;

class LogFile
{
public:
    // A new name in the user's log folder, made from the drawing's; false without one of the two.
    static bool GenerateName(ZrString& name, ZrApDocument* document);

    // All documents at once; the number of logs that are as asked for now.
    static int OpenAll() { return setAllOn(true); }
    static int CloseAll() { return setAllOn(false); }
    static int setAllOn(bool on);

    // The nearest folder that can be written to is taken; false when there is none.
    static bool SetLogFilePath(const wchar_t* folder, bool& isAnother);
    static ZrString ValidateLogFilePath(const wchar_t* folder); // that folder, or empty
    static void ClearAllNames();                                // the next opening finds new ones

    // A drawing that is shown twice has a number in its title, as in "plan.dwg:2 (read only)".
    static void parseDocInstanceFromTitleBar(const ZrApDocument* document, ZrString& suffix);
};
