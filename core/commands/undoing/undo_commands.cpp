#include "undoing/undo_commands.h"

#include "application/alerts.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "notices/editor_notices.h"
#include "reporting/command_telemetry.h"
#include "undo/ZrDocUndoController.h"
#include "undoing/message_names.h"

namespace
{

constexpr int MostSteps = 32767;

// A number, a keyword or Enter. Asks again until it is one of them.
struct Answer {
    enum Kind { Cancelled, Enter, Number, Keyword } kind = Cancelled;
    int value = 0;
};

Answer ask(unsigned question, unsigned words, int most)
{
    for (;;) {
        CZrGetUserInput input(static_cast<int>(InputControl::AllowNull | InputControl::MatchKeywords |
                                               InputControl::ArbitraryText),
                              rcCoreMsg(words));
        prompt(rcCoreMsg(question));
        const int status = input.GetKeyword();
        if (status >= 1)
            return {Answer::Keyword, status};
        if (status == UDStatus::Null)
            return {Answer::Enter, 1};
        if (status != UDStatus::Text)
            return {};
        wchar_t* end = nullptr;
        const long number = std::wcstol(input.inputBuf(), &end, 10);
        if (*end == L'\0' && number >= 1 && number <= most)
            return {Answer::Number, static_cast<int>(number)};
        if (most > 0)
            zrutPrintf(rcCoreMsg(Message::NotANumberOfSteps), most);
        else
            say(Message::NotAnOption);
    }
}

void askWhether(unsigned question, short& setting)
{
    const bool answer = yorn(rcCoreMsg(question), setting);
    if (!cancel())
        setting = answer;
}

// What the user can set, in the order of its words.
enum ControlWord { All = 1, None, One, Combine, Layer };
enum UndoWord { Control = 1, Auto, Back, Begin, End, Group, Mark };

void undo(ZrDocUndoController& history, int steps)
{
    const ZrString name = isTelemetryWanted() ? history.getTopUndoItemName() : ZrString();
    zredSendUndoSubcommandNumber(0, steps);
    if (history.undoCommandInternal(UndoWalk::Steps, steps) != 0)
        say(Message::NothingToUndo);
    else
        CanvasActionTelemetryReporter::reportUndo(name);
}

void showSettings(const ZrDocUndoController& history)
{
    const auto onOff = [](bool on) { return rcCoreMsg(on ? Message::SettingOn : Message::SettingOff); };
    const int kept = history.controlFlag();
    const ZrString control = rcCoreMsg(kept == 2   ? Message::ControlAll
                                       : kept == 1 ? Message::ControlOne
                                                   : Message::ControlNone);
    zrutPrintf(rcCoreMsg(Message::UndoSettings),
               rcCoreMsg(history.isAuto() ? Message::AutoOn : Message::AutoOff), control,
               onOff(gUndoZoomPanGrouping), onOff(gUndoLayerGrouping));
}

void askAuto(ZrDocUndoController& history)
{
    const Answer answer =
        ask(history.isAuto() ? Message::AskAutoIsOn : Message::AskAutoIsOff, Message::OnOffWords, 0);
    if (answer.kind == Answer::Keyword)
        history.setAuto(answer.value == 1);
}

void askControl(ZrDocUndoController& history)
{
    const Answer answer = ask(Message::AskControl, Message::ControlWords, 0);
    if (answer.kind == Answer::Cancelled)
        return;
    switch (answer.kind == Answer::Keyword ? answer.value : All) {
    case All:
        history.setControlFlag(2);
        history.setAuto(true);
        break;
    case None: history.setControlFlag(0); break;
    case One: history.setControlFlag(1); break;
    case Combine: askWhether(Message::AskCombineViews, gUndoZoomPanGrouping); break;
    case Layer: askWhether(Message::AskCombineLayers, gUndoLayerGrouping); break;
    }
}

// Without a mark everything goes: that has to be meant.
void goBack(ZrDocUndoController& history)
{
    zredSendUndoSubcommandBack(0);
    if (!history.getUndoMarkCount() && !history.isInGroup() && !yorn(rcCoreMsg(Message::AskUndoAll), 1))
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
        undo(*history, 1);
}

void undoCmd()
{
    ZrDocUndoController* const history = begin();
    if (!history)
        return;
    if (muttering())
        showSettings(*history);
    if (!history->controlFlag())
        return askControl(*history);

    const bool onlyNewest = history->controlFlag() == 1;
    const Answer answer = onlyNewest ? ask(Message::AskUndoOne, Message::UndoOneWords, 1)
                                     : ask(Message::AskUndo, Message::UndoWords, MostSteps);
    if (answer.kind == Answer::Enter || answer.kind == Answer::Number)
        return undo(*history, answer.value);
    if (answer.kind != Answer::Keyword)
        return;
    switch (answer.value) {
    case Control: return askControl(*history);
    case Auto: return askAuto(*history);
    case Back: return goBack(*history);
    case Begin:
    case Group:
        history->endGroup();
        history->beginGroup();
        return;
    case End: history->endGroup(); return;
    case Mark: history->setMark(); return;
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
    const Answer answer = ask(Message::AskRedo, Message::RedoWords, MostSteps);
    constexpr int all = 1, last = 2;
    if (answer.kind == Answer::Enter || answer.kind == Answer::Number)
        history->multiRedoInternal(answer.value);
    else if (answer.kind == Answer::Keyword && answer.value == all)
        history->multiRedoInternal(-1);
    else if (answer.kind == Answer::Keyword && answer.value == last)
        redoLast(*history);
}
