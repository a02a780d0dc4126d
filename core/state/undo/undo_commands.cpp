#include "undo/undo_commands.h"

#include "application/messages.h"
#include "application/say.h"
#include "commandloop/command_lookup.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "notices/editor_notices.h"
#include "runtime/text_keys.h"
#include "undo/message_names.h"
#include "undo/private/undo_state.h"
#include "undo/undo_records.h"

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

} // namespace

int ZrDocUndoController::undoSteps(int steps)
{
    zredSendUndoSubcommandNumber(0, steps);
    return undoCommandInternal(UndoWalk::Steps, steps);
}

void ZrDocUndoController::UCommandHandler()
{
    forgetOpenStep();
    if (!m_control)
        return say(Message::UndoIsOff);
    if (undoSteps(1) != 0)
        say(Message::NothingToUndo);
}

namespace
{

void run(void (ZrDocUndoController::*command)())
{
    if (ZrDocUndoController* undo = curDocUndoController())
        (undo->*command)();
}

} // namespace

void uCmd()
{
    run(&ZrDocUndoController::UCommandHandler);
}

void undoCmd()
{
    run(&ZrDocUndoController::undoCommandHandler);
}

void redoCmd()
{
    run(&ZrDocUndoController::redoCommandHandler);
}

void mredoCmd()
{
    run(&ZrDocUndoController::mredoCommandHandler);
}

void ZrDocUndoController::undoCommandHandler()
{
    forgetOpenStep();
    if (muttering())
        showSettings();
    if (!m_control)
        return askControl();

    const bool onlyNewest = m_control == 1;
    const Answer answer = onlyNewest ? ask(Message::AskUndoOne, Message::UndoOneWords, 1)
                                     : ask(Message::AskUndo, Message::UndoWords, MostSteps);
    if (answer.kind == Answer::Enter || answer.kind == Answer::Number) {
        if (undoSteps(answer.value) != 0)
            say(Message::NothingToUndo);
        return;
    }
    if (answer.kind != Answer::Keyword)
        return;
    switch (answer.value) {
    case Control: return askControl();
    case Auto: return askAuto();
    case Back: return goBack();
    case Begin:
    case Group:
        endGroup();
        beginGroup();
        return;
    case End: endGroup(); return;
    case Mark: setMark(); return;
    }
}

void ZrDocUndoController::showSettings() const
{
    const auto onOff = [](bool on) { return rcCoreMsg(on ? Message::SettingOn : Message::SettingOff); };
    const ZrString control = rcCoreMsg(m_control == 2   ? Message::ControlAll
                                       : m_control == 1 ? Message::ControlOne
                                                        : Message::ControlNone);
    zrutPrintf(rcCoreMsg(Message::UndoSettings), rcCoreMsg(m_auto ? Message::AutoOn : Message::AutoOff),
               control, onOff(gUndoZoomPanGrouping), onOff(gUndoLayerGrouping));
}

void ZrDocUndoController::askAuto()
{
    const Answer answer = ask(m_auto ? Message::AskAutoIsOn : Message::AskAutoIsOff, Message::OnOffWords, 0);
    if (answer.kind == Answer::Keyword)
        setAuto(answer.value == 1);
}

void ZrDocUndoController::askControl()
{
    const Answer answer = ask(Message::AskControl, Message::ControlWords, 0);
    if (answer.kind == Answer::Cancelled)
        return;
    switch (answer.kind == Answer::Keyword ? answer.value : All) {
    case All:
        setControlFlag(2);
        setAuto(true);
        break;
    case None: setControlFlag(0); break;
    case One: setControlFlag(1); break;
    case Combine: askWhether(Message::AskCombineViews, gUndoZoomPanGrouping); break;
    case Layer: askWhether(Message::AskCombineLayers, gUndoLayerGrouping); break;
    }
}

// Without a mark everything goes: that has to be meant.
void ZrDocUndoController::goBack()
{
    zredSendUndoSubcommandBack(0);
    if (!m_markCount && !m_groupLevel && !yorn(rcCoreMsg(Message::AskUndoAll), 1))
        return;
    undoCommandInternal(UndoWalk::Steps, -1);
}

void ZrDocUndoController::redoCommandHandler()
{
    forgetOpenStep();
    if (!m_control)
        return say(Message::UndoIsOff);
    if (!isMultiRedoAvailable())
        return say(Message::NothingToRedo);
    if (m_lastUndoCount <= 0)
        return say(Message::RedoFollowsUndo);
    multiRedoInternal(m_lastUndoCount);
    m_lastUndoCount = -1;
}

void ZrDocUndoController::mredoCommandHandler()
{
    forgetOpenStep();
    if (!m_control)
        return say(Message::UndoIsOff);
    if (!isMultiRedoAvailable())
        return say(Message::NothingToRedo);

    const Answer answer = ask(Message::AskRedo, Message::RedoWords, MostSteps);
    constexpr int all = 1, last = 2;
    if (answer.kind == Answer::Enter || answer.kind == Answer::Number)
        multiRedoInternal(answer.value);
    else if (answer.kind == Answer::Keyword && answer.value == all)
        multiRedoInternal(-1);
    else if (answer.kind == Answer::Keyword && answer.value == last)
        redoCommandHandler();
}

// --- What a user reads while it goes back ---

void ZrDocUndoController::commandNamePassed(const wchar_t* name, bool)
{
    if (!m_echo || !muttering())
        return;
    ZrString shown(name);
    takeTag(shown);
    shown = wordOfGesture(shown);
    bool global, transparent, builtIn;
    zrutPrintf(L"%s ", ZrString(eat_prefix(global, transparent, builtIn, shown.c_str())));
}

void ZrDocUndoController::controlPassed(unsigned short flags)
{
    if (!m_echo || !muttering() || !readsUndoFile())
        return;
    if (flags & UndoControl::Mark)
        say(Message::MarkMet);
    else if (flags & UndoControl::GroupEnd)
        say(Message::GroupMet);
}
