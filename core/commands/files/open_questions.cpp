/*
 * Asks and tells the user about a drawing file that is damaged, foreign, recovered or of another
 * release. Questions are put in task dialogs, plain news goes to the command line, and RECOVERAUTO
 * and DWGCHECK decide how much of either there is. The functions that return a bool steer the
 * opening: the caller goes on, gives up or recovers by the answer. Where a script or a program
 * gives the input, several of them settle the matter without a dialog. Ticks in the dialogs are
 * written back to RECOVERAUTO while the dialog is still open, through the callbacks.
 */
#include "files/open_questions.h"

#include <algorithm>

#include "application/host_hooks.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDbAuditInfo.h"
#include "documents/DocumentActivity.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/write_drawing.h"
#include "input/short_questions.h"
#include "pal/FileSystem.h"
#include "pal/View.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"
#include "ui/QnHostTaskDialog.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

namespace
{

// Bits of RECOVERAUTO and DWGCHECK.
constexpr int recoverUnasked = 1, noSummary = 2;
// The bits add up: with 6, errors are told on the command line and the drawing is still refused.
constexpr int warnOfForeign = 1, onlyTellErrors = 2, stopAtErrors = 4;

using Active = IQnHostActiveTaskDialog;
using Event = QnHostTaskDialogEventArgs;

// Changes one bit and leaves the other as it was: 1 with noSummary turned on becomes 3, and 3 with
// recoverUnasked turned off becomes 2. Bits other than these two are dropped.
void keepBit(int bit, bool on)
{
    const int value = getSysVarInt(L"RECOVERAUTO") & (recoverUnasked | noSummary);
    setSysVarInt(L"RECOVERAUTO", on ? value | bit : value & ~bit);
}

// Follows each click on the box, so taking the tick away again before the dialog closes also takes
// the bit back.
bool alwaysRecoverTicked(Active*, const Event& event, long long)
{
    if (event.getNotification() == Event::kVerificationClicked)
        keepBit(recoverUnasked, event.getVerificationFlagChecked());
    return false;
}

bool noSummaryTicked(Active*, const Event& event, long long)
{
    if (event.getNotification() == Event::kVerificationClicked && event.getVerificationFlagChecked())
        keepBit(noSummary, true);
    return false;
}

// "Never ask again" goes with opening, not with giving up.
bool foreignDrawingTicked(Active* dialog, const Event& event, long long)
{
    constexpr int giveUp = 1002;
    // Taking the tick away makes the button usable again.
    if (event.getNotification() == Event::kVerificationClicked)
        dialog->enableButton(giveUp, !event.getVerificationFlagChecked());
    return false;
}

// The file's name stands first, then an empty line and the message. A reason of 0 means that none
// is given.
void tellAndWait(const wchar_t* fileName, unsigned what, unsigned why = 0)
{
    ZrString text = ZrString::format(L"%s\n\n%s", fileName, rcCoreMsg(what));
    if (why)
        text += ZrString::format(L"\n%s\n", rcCoreMsg(why));
    prompt_wait(text, 0);
}

struct VersionNotice {
    int last; // the newest version that it tells of
    unsigned drawing;
    unsigned exchange;
};

// The table is sorted by its last versions, so the first entry that reaches the version is the
// right one: 18 finds the entry that ends at 19. Version 24 must be turned away beforehand, or it
// would get the notice for 25. Below 16 and above 33 there is none either, and the callers then
// print nothing.
const VersionNotice* noticeFor(int version)
{
    static constexpr int oldest = 16, unnamed = 24;
    static constexpr VersionNotice notices[] = {
        {16, Message::DrawingOf16, Message::ExchangeOf16}, {19, Message::DrawingOf17, Message::ExchangeOf17},
        {21, Message::DrawingOf20, Message::ExchangeOf20}, {23, Message::DrawingOf22, Message::ExchangeOf22},
        {25, Message::DrawingOf25, Message::ExchangeOf25}, {27, Message::DrawingOf26, Message::ExchangeOf26},
        {29, Message::DrawingOf28, Message::ExchangeOf28}, {31, Message::DrawingOf30, Message::ExchangeOf30},
        {33, Message::DrawingOf32, Message::ExchangeOf32}};
    if (version < oldest || version == unnamed)
        return nullptr;
    for (const VersionNotice& notice : notices)
        if (version <= notice.last)
            return &notice;
    return nullptr;
}

} // namespace

bool EdInit::somebodyAnswers()
{
    constexpr int fromPrograms = 0x1 | 0x4;
    return !activity().scriptAnswers && !(GetDocGlobals()->programInput() & fromPrograms);
}

bool promptForRecovery(const wchar_t* fileName)
{
    // Whoever has ticked the box in an earlier dialog is no longer asked.
    if (getSysVarInt(L"RECOVERAUTO") & recoverUnasked)
        return true;
    QnHostTaskDialog dialog;
    const QnHostTaskDialogKeyValue file{L"FilePathName", fileName};
    // Without the dialog nobody can agree, so nothing is recovered.
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"DWGRecovery.DamagedFile", &file, 1))
        return false;
    constexpr int recover = 1001;
    dialog.setCallback(alwaysRecoverTicked);
    dialog.enableVerificationHandler(false);
    return dialog.showDialog({}) == recover;
}

// The text for many has a place for the number, the one for a single error has none. Zero takes
// the text for many.
static ZrString counted(int errors, unsigned one, unsigned many)
{
    return errors == 1 ? rcCoreMsg(one) : ZrString::format(rcCoreMsg(many), errors);
}

void EdInit::tellReadErrors(int errors)
{
    zrutPrintf(L"\n%s\n", counted(errors, Message::OneReadErrorTold, Message::ReadErrorsTold));
}

// With onlyTellErrors set, the errors are printed and stopAtErrors alone decides. Otherwise the
// user is asked if there is one, and in doubt the drawing isn't opened.
bool EdInit::reportReadErrors(int errors)
{
    const int check = getSysVarInt(L"DWGCHECK");
    if (check & onlyTellErrors) {
        tellReadErrors(errors);
        return check & stopAtErrors;
    }
    // Found out before the script is suspended, so that suspending can't make a scripted opening
    // look like one with a user in front of it.
    const bool asks = somebodyAnswers();
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->scriptControl()->suspend();
    // A recovery under way must go on in spite of errors, so it gets false. In the background
    // nobody can be asked, so the drawing is refused.
    if (zredIsInBackgroundMode() || ZrApDocImpManager::zrDocMgrObj()->isRecoverInProgress())
        return !ZrApDocImpManager::zrDocMgrObj()->isRecoverInProgress();
    if (!asks)
        return true;

    QnHostTaskDialog dialog;
    const ZrString found = counted(errors, Message::OneReadError, Message::ReadErrors);
    const QnHostTaskDialogKeyValue prompt{L"ErrorsFoundPromptString", found};
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"DWGRecovery.ErrorsFound", &prompt, 1))
        return true;
    dialog.enableVerificationHandler(false);
    dialog.setUnanswered(UiButton::Yes); // whoever goes on and saves loses what could not be read
    return dialog.showDialog({}) == UiButton::Yes;
}

// True can come from promptForRecovery alone. After a recovery has been tried it isn't offered
// again, or the user would go round in circles; a backup, if there is one, is pointed out instead.
// An unreadable file or a missing password gets its reason told, as recovery isn't the answer to
// either.
bool EdInit::idldiag(const wchar_t* fileName, Zorv::ErrorStatus why, bool recovered)
{
    // The name goes into a %s below, which needs a text.
    if (!fileName)
        fileName = L"";
    if (recovered) {
        tellBackup(fileName);
        tellAndWait(fileName, Message::CantBeRecovered);
    } else if (why == Zorv::eUnreadable)
        tellAndWait(fileName, Message::CantBeOpened, Message::IsUnreadable);
    else if (why == Zorv::ePasswordNeeded)
        tellAndWait(fileName, Message::CantBeOpened, Message::NeedsPassword);
    else
        return promptForRecovery(fileName);
    return false;
}

// Says nothing for zero.
void EdInit::tellMended(int count)
{
    if (count == 1)
        sayLine(Message::OneThingMended);
    else if (count > 1)
        sayLine(Message::ThingsMended, count);
}

bool EdInit::isUnsaved(const wchar_t* fileName)
{
    constexpr int ofDrawing =
        DbMod::Entities | DbMod::Symbols | DbMod::Variables; // not where it is looked at
    const auto isIt = [=](const ZrApDocImpDocument* each) {
        // The paths are compared last, so that is done just for named documents with changes that
        // count.
        return each->isNamed() && each->documentUndoController()->dbMod() & ofDrawing &&
               Quenlark::Zorvexa::PAL::FileSystem::equivalent(each->fileName(), fileName);
    };
    return std::ranges::any_of(ZrApDocImpManager::zrDocMgrObj()->documents(), isIt);
}

void EdInit::tellIfUnsaved(const wchar_t* fileName)
{
    if (isUnsaved(fileName))
        sayLine(Message::FileShowsLess, zr::withoutFolder(fileName));
}

void EdInit::tellBackup(const wchar_t* fileName)
{
    // This is the name that a backup would have, so whether it exists is checked separately.
    const ZrString backup = SaveCpp::backupOf(fileName);
    if (Quenlark::Zorvexa::PAL::FileSystem::exists(backup))
        say(Message::BackupIsThere, backup);
}

void EdInit::tellRecovered(const ZrDbAuditInfo& audit)
{
    if (!somebodyAnswers() || getSysVarInt(L"RECOVERAUTO") & noSummary)
        return;
    const bool misses = ZrDbImpAuditInfo::getImp(&audit)->misses;
    // These texts live until the dialog has closed, so the pairs below can refer to them. The last
    // one stays empty when no part of the drawing is lost.
    const ZrString counts[] = {ZrString::format(L"%d", audit.numErrors()),
                               ZrString::format(L"%d", audit.numFixes()),
                               ZrString::format(L"%d", audit.numErased()),
                               misses ? rcCoreMsg(Message::PartsOfDrawingAreLost) : ZrString()};
    const QnHostTaskDialogKeyValue values[] = {{L"Losses", counts[3]},
                                               {L"NumberOfErrorsFound", counts[0]},
                                               {L"NumberOfErrorsFixed", counts[1]},
                                               {L"NumberOfErasedObjects", counts[2]}};
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"DWGRecovery.RecoverSummary", values,
                             static_cast<int>(std::size(values))))
        return;
    dialog.setCallback(noSummaryTicked);
    dialog.enableVerificationHandler(false);
    dialog.showDialog({});
}

bool EdInit::mayOpenForeignDrawing()
{
    constexpr int open = 1001;
    QnHostTaskDialog dialog;
    // Each of these opens the drawing: no wish to be warned, nobody to answer, or a dialog that
    // can't be loaded. The order keeps the dialog from being loaded for nothing.
    if (!(getSysVarInt(L"DWGCHECK") & warnOfForeign) || !somebodyAnswers() ||
        !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"DrawingOpen.ForeignDWGFile"))
        return true;
    dialog.setCallback(foreignDrawingTicked);
    return dialog.showDialog({}) == open;
}

void EdInit::showVersionMsg(int version)
{
    // The message is passed as an argument and not as the format, so a percent sign in it is
    // printed as it stands.
    if (const VersionNotice* notice = noticeFor(version))
        zrutPrintf(L"%s", rcCoreMsg(notice->drawing));
}

void EdInit::showDxfVersionMsg(int version)
{
    if (const VersionNotice* notice = noticeFor(version))
        zrutPrintf(L"%s", rcCoreMsg(notice->exchange));
}
