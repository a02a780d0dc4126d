// What settings and the names of documents change in the histories of the command lines.
#include "commandline/command_line.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "settings/log_files.h"
#include "settings/preference_block.h"

namespace
{
ZrApCommandLineHistory* activeHistory()
{
    const ZrApCommandLineEditor* const editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    return editor ? editor->history() : nullptr;
}

int mostLines()
{
    const ZrApCommandLineHistory* const history = activeHistory();
    return history ? history->maxLineCount() : 0;
}

void setMostLines(int count)
{
    if (ZrApCommandLineHistory* const history = activeHistory())
        history->setMaxLineCount(count);
}

template <class Function> void forEachHistory(const Function& function)
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager)
        return;
    for (const ZrApDocImpDocument* const document : manager->documents())
        if (const ZrApCommandLineEditor* const editor = document->commandLineEditor())
            function(*editor->history());
}

int setLogsOn(bool on)
{
    int count = 0;
    forEachHistory([&](ZrApCommandLineHistory& history) {
        history.setLogFileOn(on);
        count += history.logFileOn() == on;
    });
    return count;
}

void forgetLogNames()
{
    forEachHistory([](ZrApCommandLineHistory& history) { history.setLogFileName(L"*"); });
}

// The log bears the drawing's name.
void beginLogAnew(const ZrApDocImpDocument& document)
{
    const ZrApCommandLineEditor* const editor = document.commandLineEditor();
    ZrApCommandLineHistory* const history = editor ? editor->history() : nullptr;
    if (!history)
        return;
    history->setLogFileOn(false);
    history->setLogFileName(L"*");
    history->setLogFileOn(prefs().LogFileOpen);
}

[[maybe_unused]] const bool answersSettings = [] {
    commandHistoryHooks = {mostLines, setMostLines, setLogsOn, forgetLogNames, beginLogAnew};
    return true;
}();
} // namespace
