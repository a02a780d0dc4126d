/*
 * Runs command lines through the system's shell, turns what comes back into one result number, and
 * tells the user about failures. shell() does the running and shellerr() the telling; the latter
 * hands the number on, so the two can be nested and the outcome still tested.
 */
#include "programs/shell.h"

#include <sys/wait.h>

#include "application/say.h"
#include "application/script_host.h"
#include "database/classic_print.h"
#include "pal/Process.h"
#include "programs/message_names.h"

int WShell::shell(const wchar_t* command, int mode)
{
    if (!command || !*command)
        return 0;
    // A program that runs beside the editor counts as a success at once; how it ends is not found
    // out.
    if (mode < kWaits) {
        zr::startProcess(L"/bin/sh", {L"-c", command});
        return 0;
    }
    constexpr int unknownToTheShell = 127;
    const int status = zr::runInShell(command);
    // -1 is no wait status, so it is kept from the signal test and comes out as FailedToStart.
    if (status != -1 && WIFSIGNALED(status))
        return Stopped;
    // Shells exit with 127 for a command they can't find. Other exit codes stay packed in the wait
    // status: on Linux 1 comes out as 256, so it can't be confused with NotFound, which is 2.
    return WIFEXITED(status) && WEXITSTATUS(status) == unknownToTheShell ? NotFound : status;
}

int WShell::shellerr(int result)
{
    switch (result) {
    case 0:
    case FailedToStart: break;
    case NotFound:
    case FolderNotFound: say(Message::ProgramNotFound); break;
    case NoMemory: say(Message::NoMemoryForProgram); break;
    case NoShell: say(Message::NoShell); break;
    default: sayShortfall(Message::ProgramFailed); // some answer so
    }
    return result;
}

// Within single quotes the shell takes everything literally except the quote itself. That one
// closes the word, adds an escaped quote and opens it again: it's becomes 'it'\''s'. An empty text
// gives '', still one word.
ZrString quotedForShell(const ZrString& text)
{
    ZrString word = L"'";
    for (const wchar_t each : text)
        word += each == L'\'' ? ZrString(L"'\\''") : ZrString(1, each);
    return word + L"'";
}
