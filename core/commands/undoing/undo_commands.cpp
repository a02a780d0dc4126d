/*
 * Walks back and forth through the history of the current document and changes how it is kept. The
 * commands get the history through begin, which has the open step forgotten first, or through
 * beginRedo, which also tells the user why nothing can be redone. When either returns null the
 * command ends. Counts are read by askSteps, which hands options back to the command; the walk
 * itself is left to the controller, where -1 stands in place of a count.
 */
#include "undoing/undo_commands.h"

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "notices/editor_notices.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "undo/ZrDocUndoController.h"
#include "undoing/message_names.h"

namespace
{

constexpr int MostSteps = 32767;

// An option, or how many steps; Enter means one. Asks again until it is one of them.
Answer askSteps(unsigned question, int& steps, int most = MostSteps)
{
    for (;;) {
        ZrString typed;
        const Answer answer = askWord(question, {.text = &typed});
        steps = 1;
        if (!answer.isText())
            return answer;
        wchar_t* end = nullptr;
        const long number = std::wcstol(typed, &end, 10);
        // The whole text has to be a number in range: 3x stops at the x, and 0 or 40000 lies
        // outside 1 to 32767. Options, Enter and a cancel have left above with steps at 1.
        if (*end == L'\0' && number >= 1 && number <= most) {
            steps = static_cast<int>(number);
            return Answer::given();
        }
        refuseAnswer(Message::NotANumberOfSteps, most);
    }
}

void askWhether(unsigned question, short& setting)
{
    // setting is both the default and the result; a cancel leaves it alone.
    const Answer answer = askYesNo(question, setting);
    if (!answer.isCancelled())
        setting = answer.is(L"Yes");
}

// What the user can set, in the order of its words.

void undo(ZrDocUndoController& history, int steps)
{
    // The name is read before the walk, after which another step is on top.
    const ZrString name = isTelemetryWanted() ? history.getTopUndoItemName() : ZrString();
    zredSendUndoSubcommandNumber(0, steps);
    // What takeUnwritten returns replaces the count. At 0 no walk is started and nothing is
    // reported.
    steps = history.takeUnwritten(steps);
    if (steps == 0)
        return;
    if (history.undoCommandInternal(UndoWalk::Steps, steps) != 0)
        say(Message::NothingToUndo);
    else
        CanvasActionTelemetryReporter::reportUndo(name);
}

// Each command is a step, also one that was cancelled: whoever sees its name alone would think that the
// change before it is gone.
void undoNewest(ZrDocUndoController& history)
{
    // Asked before undo, since afterwards the next step is a different one.
    const bool isEmpty = history.isNextStepEmpty();
    undo(history, 1);
    if (isEmpty && muttering())
        say(Message::StepWasEmpty);
}

void showSettings(const ZrDocUndoController& history)
{
    const auto onOff = [](bool on) { return rcCoreMsg(on ? Message::SettingOn : Message::SettingOff); };
    // 2 and 1 are the flags that askControl sets for All and One; any other value is shown as
    // none.
    const int kept = history.controlFlag();
    const ZrString control = rcCoreMsg(kept == 2   ? Message::ControlAll
                                       : kept == 1 ? Message::ControlOne
                                                   : Message::ControlNone);
    say(Message::UndoSettings, rcCoreMsg(history.isAuto() ? Message::AutoOn : Message::AutoOff), control,
        onOff(gUndoZoomPanGrouping), onOff(gUndoLayerGrouping));
}

void askAuto(ZrDocUndoController& history)
{
    const Answer answer = askWord(history.isAuto() ? Message::AskAutoIsOn : Message::AskAutoIsOff);
    if (answer.isOption())
        history.setAuto(answer.is(L"ON"));
}

void askControl(ZrDocUndoController& history)
{
    const Answer answer = askWord(Message::AskControl, {.byDefault = L"All"});
    if (answer.is(L"All")) {
        history.setControlFlag(2);
        // Choosing All turns the automatic setting on as well, while None and One leave it as it
        // is.
        history.setAuto(true);
    } else if (answer.is(L"None") || answer.is(L"One")) {
        // The comparison gives false or true, so None stores 0 and One stores 1.
        history.setControlFlag(answer.is(L"One"));
    } else if (answer.is(L"Combine")) {
        askWhether(Message::AskCombineViews, gUndoZoomPanGrouping);
    } else if (answer.is(L"Layer")) {
        askWhether(Message::AskCombineLayers, gUndoLayerGrouping);
    }
}

// Without a mark everything goes: that has to be meant.
void goBack(ZrDocUndoController& history)
{
    zredSendUndoSubcommandBack(0);
    // The question comes only when there is neither a mark nor an open group. With any answer but
    // Yes, a cancel included, the walk isn't started.
    if (!history.getUndoMarkCount() && !history.isInGroup() &&
        !askYesNo(Message::AskUndoAll, true).is(L"Yes"))
        return;
    history.undoCommandInternal(UndoWalk::Steps, -1);
}

// The history of the current document. The command itself is no step of it.
ZrDocUndoController* begin()
{
    ZrDocUndoController* const history = curDocUndoController();
    if (history)
        history->forgetOpenStep();
    return history;
}

// The same, when there is something to redo. Otherwise the user is told.
ZrDocUndoController* beginRedo()
{
    ZrDocUndoController* const history = begin();
    if (history && !history->controlFlag())
        say(Message::UndoIsOff);
    else if (history && !history->isMultiRedoAvailable())
        say(Message::NothingToRedo);
    else
        return history;
    return nullptr;
}

void redoLast(ZrDocUndoController& history)
{
    const ZrString name = isTelemetryWanted() ? history.getTopRedoItemName() : ZrString();
    if (history.redoUndone())
        CanvasActionTelemetryReporter::reportRedo(name);
    else
        say(Message::RedoFollowsUndo);
}

} // namespace

void uCmd()
{
    ZrDocUndoController* const history = begin();
    if (history && !history->controlFlag())
        say(Message::UndoIsOff);
    else if (history)
        undoNewest(*history);
}

void undoCmd()
{
    ZrDocUndoController* const history = begin();
    if (!history)
        return;
    if (muttering())
        showSettings(*history);
    // With the flag at 0 the command offers only the control question, through which the user can
    // turn undo on again.
    if (!history->controlFlag())
        return askControl(*history);

    int steps = 1;
    // With the flag at 1 only the newest step can go back, so askSteps refuses a count of 2.
    const bool onlyNewest = history->controlFlag() == 1;
    const Answer answer =
        onlyNewest ? askSteps(Message::AskUndoOne, steps, 1) : askSteps(Message::AskUndo, steps);
    if (answer.isGiven() || answer.isNothing()) {
        undo(*history, steps);
    } else if (answer.is(L"Control")) {
        askControl(*history);
    } else if (answer.is(L"Auto")) {
        askAuto(*history);
    } else if (answer.is(L"Back")) {
        goBack(*history);
    } else if (answer.is(L"BEgin") || answer.is(L"Group")) {
        // An open group is closed first, so BEgin within a group starts a new one after it instead
        // of nesting.
        history->endGroup();
        history->beginGroup();
    } else if (answer.is(L"End")) {
        history->endGroup();
    } else if (answer.is(L"Mark")) {
        history->setMark();
    }
}

void redoCmd()
{
    if (ZrDocUndoController* const history = beginRedo())
        redoLast(*history);
}

void mredoCmd()
{
    ZrDocUndoController* const history = beginRedo();
    if (!history)
        return;
    int steps = 1;
    const Answer answer = askSteps(Message::AskRedo, steps);
    // Enter counts as one step, since askSteps has left steps at 1. A cancel fits none of the
    // branches, so nothing is redone.
    if (answer.isGiven() || answer.isNothing())
        history->multiRedoInternal(steps);
    else if (answer.is(L"All"))
        history->multiRedoInternal(-1);
    else if (answer.is(L"Last"))
        redoLast(*history);
}
