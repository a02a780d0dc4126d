// DUMPMEMALLOC: this program has none of the diagnostics that it offers, but scripts may call it.
#include "base/codes.h"
#include "commandtable/core_commands.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"

namespace
{
const wchar_t* const keywords = L"ON OFf Capdump CapFmt CapStat Memdump CRTLevel CRTFreq CRTCheck Affinity";

enum Diagnostic { MemoryDump = 5, Level, Frequency, Check, Affinity }; // places of their keywords

const wchar_t* nameOf(int diagnostic)
{
    switch (diagnostic) {
    case Level: return L"CRTLevel";
    case Frequency: return L"CRTFreq";
    case Check: return L"CRTCheck";
    default: return L"MemDump";
    }
}
} // namespace

void dumpMemoryAllocations()
{
    static int last = MemoryDump;
    if (last < Level || last > Check)
        last = MemoryDump;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, keywords);
    input.prompt(L"\nProfile(ON/OFf/CapDump/CapFmt/CapStat/Memdump/CRTLevel/CRTFreq/CRTCheck/Affinity)<%s>: ",
                 nameOf(last));
    const int answer = input.GetKeyword();
    if (answer > 0)
        last = answer - 1;
    else if (answer != UDStatus::Null)
        return;
    if (last == Affinity)
        aprint(L"SetAffinity command not available.\n");
    else if (last != MemoryDump)
        aprint(L"Not Available\n");
}
