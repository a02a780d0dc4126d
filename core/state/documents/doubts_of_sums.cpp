/*
 * Compares the doubtful cells of a table with those last told for it, and tells only the new ones.
 * The last state is kept per document and table, and replaced on each check, so a doubt that went
 * away is told again when it returns.
 */
#include "documents/doubts_of_sums.h"

#include <algorithm>
#include <map>
#include <utility>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbTable.h"
#include "documents/message_names.h"
#include "variables/system_variables.h"

namespace
{
struct ToldDoubts { // a part of each document
    std::map<ZrDbObjectId, DoubtsOfSums> ofTables;
};

// At most ten cells are named. With twelve new ones, the eleventh adds "…" and the twelfth
// nothing.
void tellNew(unsigned message, const std::vector<ZrString>& cells, const std::vector<ZrString>& told)
{
    constexpr int readable = 10;
    ZrString fresh;
    int count = 0;
    for (const ZrString& cell : cells)
        if (std::ranges::find(told, cell) == told.end() && ++count <= readable + 1)
            fresh += (count > 1 ? L", " : L"") + (count > readable ? ZrString(L"…") : cell);
    if (count == 0)
        return;
    if (muttering())
        aprint(L"\n");
    sayLoss(message, fresh);
}
} // namespace

void tellDoubtsOfSums(ZrDbObjectId id)
{
    const bool isTable = id.objectClass() == ZrDbTable::desc();
    const ZrDbObjectPointer<ZrDbTable> table(isTable ? id : ZrDbObjectId());
    ZrDocGlobals* const document = table ? GetDocGlobals() : nullptr;
    // With EXPERT set the record stays untouched, so doubts that arise meanwhile are told at the
    // first check after it is off.
    if (!document || getSysVarInt(L"EXPERT"))
        return;
    DoubtsOfSums& told = document->part<ToldDoubts>().ofTables[id];
    const DoubtsOfSums before = std::exchange(told, table->doubtsOfSums());
    tellNew(Message::LeftOutOfSums, told.leftOut, before.leftOut);
    tellNew(Message::PercentagesInFormulas, told.percentages, before.percentages);
}
