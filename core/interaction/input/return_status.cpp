// What an answer means for the request: a value, an option, Enter, or something to ask again for.
#include "application/messages.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "documents/DocumentCommands.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "input/private/PointRequest.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/script_stack.h"

namespace
{

// Number 13 is missing because AddNumberedMessageToString handles it before it searches here.
constexpr struct {
    int number;
    unsigned message;
} invalidInputTexts[] = {{1, Message::GivePoint},
                         {2, Message::GivePlanePoint},
                         {3, Message::GivePointOrOption.message},
                         {4, Message::GivePlanePointOrOption},
                         {5, Message::OrSecondPoint},
                         {6, Message::OrTwoPoints},
                         {7, Message::OrSecondPointOrOption},
                         {8, Message::OrTwoPointsOrOption},
                         {9, Message::ChooseOption},
                         {10, Message::OrPickTwoPoints},
                         {11, Message::OrPickTwoPointsOrOption},
                         {12, Message::OrOption},
                         {14, Message::GiveDisplacement},
                         {15, Message::OrCorner},
                         {16, Message::OrTwoCorners},
                         {17, Message::OrCornerOrOption},
                         {18, Message::OrTwoCornersOrOption},
                         {19, Message::GiveOppositeCorners.message},
                         {101, Message::GiveWholeNumber},
                         {102, Message::GiveNumber}};

} // namespace

// Adds to the message and never clears it, so several calls can build one sentence: 9 and then 13
// give the text for choosing an option and a full stop. An unknown number still adds a general
// text, but returns false.
bool CZrGetUserInput::AddNumberedMessageToString(ZrString& message, int number)
{
    constexpr int endOfSentence = 13;
    if (number == endOfSentence) {
        message += L".";
        return true;
    }
    for (const auto& text : invalidInputTexts) {
        if (text.number == number) {
            message += rcCoreMsg(text.message);
            return true;
        }
    }
    message += rcCoreMsg(Message::DoesNotFit.message);
    return false;
}

int CZrGetUserInput::GetReturnStatus()
{
    return GetReturnStatus(&m_packet, nullptr);
}

// The first test that fits decides, so their order matters. A device event or an unanswered pause
// is reported even if the input was also cancelled, and a cancel comes before any value. Without a
// request record there is nothing to test against, and the answer counts as a value.
int CZrGetUserInput::GetReturnStatus(const upacket* packet, const wchar_t* text)
{
    const unsigned bits = packet->controlBits;
    const auto has = [&](unsigned bit) { return (bits & bit) != 0; };
    if (!m_pRequestRecord)
        return UDStatus::Value;
    if (has(InputControl::HasExtended) && (packet->extendedBits & InputExtended::DeviceEvent))
        return UDStatus::DeviceEvent;
    if (has(InputControl::ReportPause) && (packet->resultBits & InputResult::PauseUnanswered)) {
        nvalid = 0;
        return UDStatus::Pause;
    }
    if (cancel())
        return UDStatus::Cancelled;
    // Zero means that the answer already stands as a value. Only other answers go on to be tested
    // as Enter, option, object or text.
    if (!nvalid)
        return UDStatus::Value;
    // Tested before Enter, so a retry asks again even where an empty answer is allowed.
    if (const ZrEdImpInputPointManager* manager = currentInputPointManager(); manager && manager->retry())
        return UDStatus::Invalid;
    if (has(InputControl::AllowNull) && nultrm())
        return UDStatus::Null;

    nvalid = 1;
    if (const int status = matchedStatus(*packet))
        return status;
    // Asked a second time so that a cancel during the matching isn't refused as a wrong answer.
    if (cancel())
        return UDStatus::Cancelled;
    return refuse(*packet, text);
}

// Options, and objects that a program has handed over. 0: neither.
int CZrGetUserInput::matchedStatus(const upacket& packet)
{
    const unsigned bits = packet.controlBits;
    // The common keywords are tried first. If the request lists one of the same spelling, the
    // common one wins.
    if ((bits & InputControl::MatchCommonKeywords) &&
        CheckInputAgainstKeywords(rcCoreMsg(Message::CommonKeywords), 0, false) == 1)
        return UDStatus::CommonKeyword;
    if ((bits & InputControl::TakeObjects) &&
        (m_pRequestRecord->hasEntity || m_pRequestRecord->hasSelectionSet)) {
        // A handed-over object is a valid answer, so nvalid goes back to 0. If both flags are set,
        // the entity is reported and not the selection set.
        nvalid = 0;
        return m_pRequestRecord->hasEntity ? UDStatus::Entity : UDStatus::SelectionSet;
    }
    if (!(bits & InputControl::MatchKeywords))
        return 0;
    const bool takesText = bits & InputControl::ArbitraryText;
    return CheckInputAgainstKeywords(packet.keywordList, takesText ? 3 : 1, false);
}

int CZrGetUserInput::refuse(const upacket& packet, const wchar_t* text)
{
    const DocumentInput* input = documentInput();
    // Comes before the test for free text. A point outside the limits is therefore refused even
    // where any text would do.
    if (input && input->outsideLimits) {
        badinput(rcCoreMsg(Message::OutsideLimits), true);
        return UDStatus::Invalid;
    }
    // Text that matched no option is still an answer here, so nothing is printed and no prompt
    // repeated.
    if (packet.controlBits & InputControl::ArbitraryText)
        return UDStatus::Text;
    if (!(packet.controlBits & (InputControl::CustomError | InputControl::ShowError))) {
        badinput(nullptr, true);
        return UDStatus::Invalid;
    }
    ZrString message = text;
    if (!text)
        setInput(L"");
    // The caller's text comes first, then the packet's own message, or else the one for its
    // number. With 101 and no CustomError that is the request for a whole number. If both bits are
    // set, CustomError wins.
    if (packet.controlBits & InputControl::CustomError)
        message += packet.errorMessage.text;
    else
        AddNumberedMessageToString(message, packet.errorMessage.number);
    badinput(message, true);
    return UDStatus::Invalid;
}
