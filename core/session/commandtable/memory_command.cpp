// DUMPMEMALLOC: this program has none of the diagnostics that it offers, but scripts may call it.
#include "commandtable/core_commands.h"
#include "database/classic_print.h"
#include "questions/questions.h"

namespace
{
const wchar_t* const options = L"ON OFf Capdump CapFmt CapStat Memdump CRTLevel CRTFreq CRTCheck Affinity";
const wchar_t* const notThere = L"Not Available\n";

// A null in shown marks an option that Enter can't repeat.
struct Diagnostic {
    const wchar_t* option;
    const wchar_t* shown; // as what Enter chooses next time
    const wchar_t* reply;
};
constexpr Diagnostic diagnostics[] = {{L"Memdump", L"MemDump", L""},
                                      {L"CRTLevel", L"CRTLevel", notThere},
                                      {L"CRTFreq", L"CRTFreq", notThere},
                                      {L"CRTCheck", L"CRTCheck", notThere},
                                      {L"Affinity", nullptr, L"SetAffinity command not available.\n"}};
} // namespace

void dumpMemoryAllocations()
{
    // Lasts from call to call, and begins with the first row, Memdump. It must point to a row with
    // a text in shown, which the prompt prints.
    static const Diagnostic* last = diagnostics;
    const Answer answer = askWord(
        {ZrString::format(
             L"\nProfile(ON/OFf/CapDump/CapFmt/CapStat/Memdump/CRTLevel/CRTFreq/CRTCheck/Affinity)<%s>: ",
             last->shown),
         options});
    if (answer.isCancelled())
        return;
    // Enter alone repeats the last choice. Options without a row, such as ON, give null and get
    // the general reply.
    const Diagnostic* const chosen = answer.isOption() ? answer.rowIn(diagnostics) : last;
    aprint(chosen ? chosen->reply : notThere);
    // After CRTFreq the next prompt offers CRTFreq; after Affinity or ON it falls back to MemDump.
    last = chosen && chosen->shown ? chosen : diagnostics;
}
