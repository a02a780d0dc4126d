// DUMPMEMALLOC: this program has none of the diagnostics that it offers, but scripts may call it.
#include "base/codes.h"
#include "commandtable/core_commands.h"
#include "database/classic_print.h"
#include "questions/questions.h"

namespace
{
const wchar_t* const options = L"ON OFf Capdump CapFmt CapStat Memdump CRTLevel CRTFreq CRTCheck Affinity";

// What Enter chooses.
constexpr std::pair<const wchar_t*, const wchar_t*> remembered[] = {{L"Memdump", L"MemDump"},
                                                                    {L"CRTLevel", L"CRTLevel"},
                                                                    {L"CRTFreq", L"CRTFreq"},
                                                                    {L"CRTCheck", L"CRTCheck"}};
} // namespace

void dumpMemoryAllocations()
{
    static const auto* last = remembered;
    const Answer answer = askWord(
        {ZrString::format(
             L"\nProfile(ON/OFf/CapDump/CapFmt/CapStat/Memdump/CRTLevel/CRTFreq/CRTCheck/Affinity)<%s>: ",
             last->second),
         options});
    if (answer.isCancelled())
        return;
    if (answer.is(L"Affinity"))
        aprint(L"SetAffinity command not available.\n");
    else if (answer.isOption() ? !answer.is(L"Memdump") : last != remembered)
        aprint(L"Not Available\n");
    if (answer.isOption()) {
        const auto* const now = answer.rowIn(remembered);
        last = now ? now : remembered;
    }
}
