// Which option a typed text means.
#include "application/messages.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "documents/DocumentActivity.h"
#include "dragging/DragPause.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "registry/command_flags.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"

namespace
{

// A program may type these two words in any case without an underscore, because
// isLocalNameOfProgram leaves them out.
bool isColourName(const wchar_t* text)
{
    const ZrString name = text;
    return name.equalsNoCase(L"BYBLOCK") || name.equalsNoCase(L"BYLAYER");
}

// Scripts and menus must run in every language, so they use global names.
bool isLocalNameOfProgram()
{
    // Only a first character from A to Z can make a local name: "_Close" and "12" pass, and so
    // does an empty tbfr, whose first character is the null.
    const wchar_t first = *tbfr;
    const bool isLetter = (first >= L'a' && first <= L'z') || (first >= L'A' && first <= L'Z');
    return isLetter && wantsGlobalNames() && !activity().userAnswers() &&
           !zredIsInCommandStack(CommandFlag::ActionMacro) && !isColourName(tbfr);
}

} // namespace

// Returns matchKeyword's position for tbfr, or 0 after a null list, a cancel or a refused local
// name. While several keywords fit, the user is asked again and the new text in tbfr is matched
// instead.
int CZrGetUserInput::CheckInputAgainstKeywords(const wchar_t* list, int mode, bool global)
{
    // AnyName skips the check for local names, and Text lets the follow-up question take arbitrary
    // text. Either Keywords or Text sets collect for matchKeyword.
    enum Mode { Keywords = 1, Text = 2, AnyName = 8 };
    if (!list || cancel())
        return 0;
    if (!(mode & AnyName) && isLocalNameOfProgram()) {
        sayLine(Message::GlobalNameNeeded, tbfr);
        return 0;
    }
    // With global set, "close" is matched as "_close"; empty text and text that has its underscore
    // stay as typed.
    const ZrString input = global && *tbfr && *tbfr != L'_' ? ZrString(L"_") + tbfr : ZrString(tbfr);
    const bool collect = mode & (Keywords | Text);
    short count = 0;
    ZrString candidates;
    int position = matchKeyword(input, list, collect, count, candidates);
    // The new answer may fit several keywords too, so one question isn't always enough.
    while (count > 1) {
        if (!askWhichKeyword(list, mode & Text, candidates))
            return 0;
        candidates.clear();
        position = matchKeyword(tbfr, list, collect, count, candidates);
    }
    if (position > 0)
        nvalid = 0;
    return position;
}

// False: cancelled. An answer stands in tbfr.
bool CZrGetUserInput::askWhichKeyword(const wchar_t* list, bool takesText, const ZrString& candidates)
{
    // Candidates of 70 characters still stand in the question itself; from 71 the general message
    // replaces them.
    constexpr std::size_t longestPrompt = 70;
    badinput(rcCoreMsg(Message::SeveralOptions), false);
    const ZrString question =
        (candidates.size() > longestPrompt ? rcCoreMsg(Message::WhichOption) : candidates) + L"? ";
    for (;;) {
        upacket answer;
        answer.keywordList = list;
        answer.controlBits = InputControl::Field | InputControl::MatchKeywords;
        if (takesText)
            answer.controlBits |= InputControl::ArbitraryText;
        prompt2(question);
        nvalid = 1;
        {
            const DragPause pause;
            if (CCmdThroat* throat = GetActiveCmdThroat())
                throat->scriptControl()->suspend();
            egetdat(&answer);
        }
        if (cancel() || (answer.extendedBits & InputExtended::DeviceEvent))
            return false;
        if (*tbfr)
            return true;
        badinput(rcCoreMsg(Message::AnswerNeeded), false);
    }
}

int CZrGetUserInput::GetKeyword()
{
    return GetKeyword(&m_packet);
}

// Sends one begin notice, reads until keywordIsAccepted agrees, then sends one end notice with the
// result. A refused answer leads to another read without a new begin.
int CZrGetUserInput::GetKeyword(upacket* packet)
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!manager || !m_pRequestRecord)
        return UDStatus::Value;
    // A caller that set either bit keeps its own errorMessage.
    if (!(packet->controlBits & (InputControl::CustomError | InputControl::ShowError))) {
        constexpr int chooseOption = 9;
        packet->controlBits |= InputControl::ShowError;
        packet->errorMessage = chooseOption;
    }
    // Points into the packet's keywordList, which therefore has to stay unchanged until the loop
    // ends; null when keywords aren't to be matched.
    const wchar_t* keywords =
        packet->controlBits & InputControl::MatchKeywords ? packet->keywordList.c_str() : nullptr;
    {
        const RSGBitsFromUDBits scope(static_cast<int>(packet->controlBits));
        manager->sendNotification(&ZrEdInputContextReactor::beginGetKeyword, manager->promptString(),
                                  getRSGBitsFromUDBits(static_cast<int>(packet->controlBits)), keywords);
    }
    m_pRequestRecord->stringRead = true;
    // SpaceIsText counts only together with HasExtended; alone it still leads to Field reading.
    const bool spaceIsText = (packet->controlBits & InputControl::HasExtended) &&
                             (packet->extendedBits & InputExtended::SpaceIsText);
    if (!spaceIsText)
        packet->controlBits |= InputControl::Field;

    for (;;) {
        const int status = readKeyword(*packet);
        // Has to come before manager is used again, because after the read there may be another
        // manager or none.
        if (currentInputPointManager() != manager)
            return UDStatus::Cancelled; // the drawing is gone
        const PromptStatusFromUDStatus scope(status);
        const Zorv::PromptStatus result = getPromptStatusFromUDStatus(status, keywords);
        if (!keywordIsAccepted(*manager, result))
            continue;
        if (m_pRequestRecord->stringRead || status == UDStatus::Cancelled)
            ClearBackslashWaitFlag();
        manager->sendNotification(&ZrEdInputContextReactor::endGetKeyword, result,
                                  result == Zorv::eKeyword ? manager->keywordBuffer() : nullptr);
        return status;
    }
}

// AlreadyRead spares the first egetdat only. Were it not cleared, an invalid answer would be
// judged again and again without new input.
int CZrGetUserInput::readKeyword(upacket& packet)
{
    int status = UDStatus::Invalid;
    while (status == UDStatus::Invalid) {
        if (!(packet.controlBits & InputControl::AlreadyRead))
            egetdat(&packet);
        packet.controlBits &= ~InputControl::AlreadyRead;
        nvalid = 1;
        status = GetReturnStatus(&packet, nullptr);
    }
    if (status == UDStatus::Text) // which the caller reads himself
        nvalid = 0;
    return status;
}

bool CZrGetUserInput::keywordIsAccepted(ZrEdImpInputPointManager& manager, int result)
{
    // Other results, such as a cancel, aren't put to validate, so they end the caller's loop at
    // once.
    if (result != Zorv::eKeyword && result != Zorv::eNormal && result != Zorv::eNone)
        return true;
    const bool accepted = validate(result == Zorv::eKeyword ? manager.keywordBuffer() : L"");
    // A refused keyword must not stay in the buffer for the next pass.
    if (!accepted)
        manager.setKeywordBuffer(L"");
    return accepted;
}
