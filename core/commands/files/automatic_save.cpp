// The drawing is saved when the time has come: after a command, or while its user is at lunch.
#include "application/ZrDocGlobals.h"
#include "commandline/command_prompt.h"
#include "commandloop/command_loop.h"
#include "documents/current_database.h"
#include "documents/ZrApDocImpManager.h"
#include "files/save_drawing.h"
#include "pal/clock.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "undo/ZrDocUndoController.h"
#include "winemu/messages.h"

namespace
{

short minutesBetweenSaves()
{
    short minutes = 0;
    getprefImp(L"AutomaticSaveMinutes", kRegInt16, nullptr, &minutes);
    return minutes;
}

long long minutesSince(long long start)
{
    // Whole minutes, rounded down: 119,000 milliseconds give 1.
    return (static_cast<long long>(zr::clockNow()) - start) / 60'000;
}

} // namespace

static bool saveInTime()
{
    if (!GetDocGlobals() || !isTransactionSafeForSave())
        return false;
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (throat && !throat->IsCmdThroatQuiescent())
        return false;
    ZrDocUndoController* undo = curDocUndoController();
    const long long minutes = minutesSince(GetDocGlobals()->lastAutoSave());
    if (minutes < 1 || !undo || !undo->changedSinceAutosave())
        return false;
    // An interval of 0 or less turns the automatic save off; with 10, a save is due once 10 whole
    // minutes have passed.
    if (const short interval = minutesBetweenSaves(); interval <= 0 || minutes < interval)
        return false;
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (documents->lockCurDocument(L"AUTO_SAVE", ZrAp::kWrite, false, false) != Zorv::eOk)
        return false;
    // wasAutosaved follows success alone, so a failed save isn't noted as done. The function
    // returns true either way, and the timer then prompts again.
    if (SaveDrawingCommands(kAutoSave, SaveCaller::Command))
        undo->wasAutosaved(); // the next change counts from here
    documents->unlockCurDocument();
    return true;
}

static void watchTheClock()
{
    constexpr unsigned halfAMinute = 30'000;
    // Made at the first call and kept from then on, so later commands don't add timers. It looks
    // at the clock again while no command ends.
    [[maybe_unused]] static const UINT_PTR timer =
        SetTimer(nullptr, 0, halfAMinute, [](HWND, UINT, UINT_PTR, DWORD) {
            if (saveInTime())
                promptForCommand(); // behind what the save has told
        });
    saveInTime();
}

// The initialiser registers watchTheClock; the variable exists just to run it.
[[maybe_unused]] static const bool saves = whenCommandHasEnded(watchTheClock);
