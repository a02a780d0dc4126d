#include "transform/select.h"

#include "application/script_host.h"
#include "input/CZrCoreInput.h"
#include "requests/InputRequestRecord.h"
#include "selected/document_selections.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{

// One pause of a menu macro lets the user select as many objects as he likes.
class MacroWaits
{
public:
    MacroWaits() { wait(true); }
    ~MacroWaits()
    {
        if (!GetActiveCmdThroat())
            return; // the drawing was closed
        wait(false);
        CZrCoreInput().ResumeSuspendedMenuItem(false);
    }
    MacroWaits(const MacroWaits&) = delete;
    MacroWaits& operator=(const MacroWaits&) = delete;

private:
    static void wait(bool on)
    {
        InputRequestRecord& record = GetActiveCmdThroat()->requestRecord();
        record.backslashWait = record.keepsWaiting = on;
    }
};

// Macros, programs and scripts get the earlier selection alone: the next command would take it in place of
// their answers.
bool staysPicked()
{
    constexpr int pickedForNext = 2; // PICKADD
    constexpr int firstThatPicks = 2;
    return getSysVarInt(L"PICKADD") == pickedForNext && zredGetCommandVersion() >= firstThatPicks &&
           GetCurrentCommand()->startedInteractively() && !scriptHost();
}

} // namespace

void selcmd()
{
    const MacroWaits pause;
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForReading) <= 0)
        return;
    SSet& selected = documentSelections()->previous;
    if (!staysPicked()) {
        selected.draw(false);
        return;
    }
    pickedFirst().replace(selected);
    pickedFirst().tellChanged();
    zredSetKeepPickfirstSelectionSet(true);
    zredStorePickfirstSelectionSetIfRequested();
}
