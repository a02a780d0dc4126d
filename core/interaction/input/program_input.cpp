// Answers that a program has given along with the command that it runs.
#include <charconv>
#include <cmath>
#include <iterator>
#include <optional>
#include <string>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/command_prompt.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/group_lists.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/DragPause.h"
#include "input/CZrCoreInput.h"
#include "input/message_names.h"
#include "notices/editor_notices.h"
#include "regeneration/regenerate.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "throat/named_sets.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"

namespace
{
// As few digits as mean the same number: the user reads them in the command line.
std::wstring digitsOf(double value)
{
    constexpr double least = 1e-5, most = 1e16;
    const double size = std::abs(value);
    const bool isPlain = value == 0 || (size >= least && size < most);
    char digits[32];
    const char* const end = std::to_chars(std::begin(digits), std::end(digits), value,
                                          isPlain ? std::chars_format::fixed : std::chars_format::scientific)
                                .ptr;
    return {std::cbegin(digits), end};
}

// As a user would type it. Coordinates are the user's.
ZrString asText(const resbuf& answer, bool takesZ)
{
    const double* const point = answer.value.pointValue;
    switch (answer.restype) {
    case RTREAL:
    case RTANG:
    case RTORINT: return digitsOf(answer.value.realValue).c_str();
    case RTSHORT: return ZrString::format(L"%d", answer.value.shortValue);
    case RTLONG: return ZrString::format(L"%d", answer.value.longValue);
    case RTSTR: return answer.value.stringValue ? answer.value.stringValue : L"";
    case RT3DPOINT:
        if (takesZ)
            return (digitsOf(point[0]) + L"," + digitsOf(point[1]) + L"," + digitsOf(point[2])).c_str();
        [[fallthrough]];
    case RTPOINT: return (digitsOf(point[0]) + L"," + digitsOf(point[1])).c_str();
    default: return {};
    }
}

// A flat point lies in the user's plane.
std::optional<ZrGePoint3d> localPoint(const resbuf* token)
{
    if (!token || (token->restype != RTPOINT && token->restype != RT3DPOINT))
        return {};
    ZrGePoint3d point;
    std::copy_n(token->value.pointValue, 3, point.data());
    if (token->restype == RTPOINT)
        point.z = 0;
    cvutl(point.data(), point.data());
    return point;
}

// What the program would have answered was asked in silence, where CMDECHO is off. Or it has said something
// since.
void leaveToUser()
{
    const bool isAsked = muttering();
    GetDocGlobals()->setProgramInput(ProgramInput::Suspended);
    if (!isAsked || !isQuestionShown())
        prompt(nullptr);
}

bool takesObjects(const upacket& packet)
{
    return packet.controlBits & InputControl::TakeObjects;
}

// Layers, styles and the like have names too, but nobody could have picked them.
bool isEntity(const zds_name& name)
{
    ZrDbObjectId id;
    return zrdbGetObjectId(id, name) == Zorv::eOk && id.isValid() && id.objectClass() &&
           id.objectClass()->isDerivedFrom(ZrDbEntity::desc());
}
} // namespace

// The length of the answer. Nothing: the program leaves this prompt to the user.
std::optional<int> CZrCoreInput::lsdval(const upacket& packet)
{
    constexpr std::wstring_view askUser = L"\\", cancel = L"\x1B";
    CommandStack& commands = *GetCommandStack();
    DocumentInput& document = *documentInput();
    dragret = 0;
    document.keepsInput = false;
    document.end = InputEnd::Enter;
    const resbuf* token = nextProgramAnswer();
    const bool isPick = token && token->restype == ItemType::ListBegin; // an object, and where
    if (isPick) {
        commands.advanceToNextZrxCmdListItem();
        token = commands.currentZrxCmdListItem();
    }
    if (!token && programLeavesRestToUser()) {
        leaveToUser();
        return {};
    }
    const bool cancels = token && token->restype == RTSTR && token->value.stringValue == cancel;
    if (cancels)
        commands.advanceToNextZrxCmdListItem();
    if (!token || cancels) // the command asks for more than the program knows
        return takeEscape();
    const resbuf answer = *token;
    const ZrString text = asText(answer, packet.controlBits & InputControl::ThreeDimensionalPoint);
    commands.advanceToNextZrxCmdListItem();
    if (answer.restype == RTSTR && text == askUser) {
        leaveToUser();
        return {};
    }
    nvalid = 0;
    setInput(text);
    document.programAnswer = text;
    if (answer.restype != RTENAME && answer.restype != RTPICKS) {
        if (muttering())
            echo_tbfr();
        return static_cast<int>(text.size());
    }
    std::optional<ZrGePoint3d> place;
    for (bool isInside = isPick; isInside; commands.advanceToNextZrxCmdListItem()) {
        token = commands.currentZrxCmdListItem();
        if (const auto point = localPoint(token))
            place = point;
        isInside = token && token->restype != ItemType::ListEnd;
    }
    if (m_pRequestRecord->stringRead && !takesObjects(packet)) { // nor is it a text
        badinput(nullptr, false);
        return -1;
    }
    handOver(answer.value.nameValue, place);
    return 1;
}

int CZrCoreInput::takeEscape()
{
    nvalid = 1;
    setInput(L"");
    documentInput()->end = InputEnd::Cancelled;
    return 0;
}

void CZrCoreInput::handOver(const zds_name& name, const std::optional<ZrGePoint3d>& point)
{
    m_pRequestRecord->entityPoint = point;
    m_pRequestRecord->hasSelectionSet = name == noObjects || findSelectionSet(&name);
    m_pRequestRecord->hasEntity = !m_pRequestRecord->hasSelectionSet && isEntity(name);
    m_pRequestRecord->entity = m_pRequestRecord->selectionSet = name;
    setInput(L" "); // no text that anybody would take
}

// Expressions that the user types for an answer.

namespace
{

int evaluations = 0; // one within the other

// What list programs answer is a text: a layer may be called "(erase all)", in a stranger's drawing, too.
bool isExpression(const ZrString& text)
{
    constexpr wchar_t marksExpression = 1; // programs queue them so
    const bool isTyped = GetDocGlobals()->programInput() != ProgramInput::Supplies;
    return text.front() == marksExpression || (isTyped && (text.front() == L'(' || text.front() == L'!'));
}

void askAgain()
{
    if (GetDocGlobals()->commandInProgress())
        prompt2(nullptr);
    else
        promptForCommand();
}

bool isEvaluating()
{
    return evaluations > 0 && listEvaluator()->isBusy();
}

template <class Evaluate> void withDrawing(const ZrString& text, const Evaluate& evaluate)
{
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    if (documents.lockCurDocument(text, ZrAp::kWrite, true, true) != Zorv::eOk)
        return;
    const ZrScopeGuard unlock([&] { documents.unlockCurDocument(); });
    const ZrScopeGuard once([] { ++evaluations; }, [] { --evaluations; });
    evaluate();
}

} // namespace

bool CZrCoreInput::isCommentAtPrompt(const ZrString& text)
{
    return text.front() == L';' && !GetDocGlobals()->commandInProgress() &&
           GetActiveCmdThroat()->bag()->depth() == 0;
}

// Others ask for a text, which may begin with a bracket.
bool CZrCoreInput::takesExpressions(const upacket& packet)
{
    return packet.controlBits & InputControl::Field || getSysVarInt(L"TEXTEVAL");
}

int CZrCoreInput::processLispInputIfNeeded(upacket& packet, int length)
{
    if (isCommentAtPrompt(m_input)) {
        askAgain();
        return -1;
    }
    if (length < 1 || !listEvaluator() || !curDwg || !takesExpressions(packet) || !isExpression(m_input))
        return length;
    if (isEvaluating()) {
        if (!(packet.controlBits & InputControl::ArbitraryText))
            say(Message::ExpressionInExpression);
        return length;
    }
    int used = -1;
    DestroyedDocWatcher drawing; // this object and the request go with it
    drawing.setDocToWatch(GetDocGlobals()->document(), true);
    withDrawing(m_input, [&] {
        const ZrString keywords = packet.keywordList;
        used = EvaluateExpression(packet, m_input.substr(m_input.front() == L'(' ? 0 : 1), drawing);
        if (!drawing.isDestroyed())
            packet.keywordList = keywords; // the expression may have asked something itself
    });
    if (drawing.isDestroyed())
        return -1;
    if (used > 0 && HandleTransparentCommandRequest(&packet)) {
        m_pMenuData->resume(GetDocGlobals()->commandInProgress());
        return -1;
    }
    if (used < 0)
        askAgain();
    return used;
}

Notice<> programHasEnded;

// What it returns is no answer to the outer command.
void CZrCoreInput::runProgramInside(const ZrString& call)
{
    DestroyedDocWatcher drawing;
    drawing.setDocToWatch(GetDocGlobals()->document(), true);
    if (isEvaluating())
        say(Message::ExpressionInExpression);
    else
        withDrawing(call, [&] {
            zredSendLispWillStart(call);
            zrutRelRb(listEvaluator()->evaluate(call, false).value);
            zredSendLispEnded();
        });
    if (!drawing.isDestroyed())
        askAgain();
}

// The length of the answer, or −1: there is none.
int CZrCoreInput::EvaluateExpression(const upacket& packet, ZrString text, const DestroyedDocWatcher& drawing)
{
    using State = IZrListEvaluator::State;
    const DragPause pause; // the expression may ask for points itself
    IZrListEvaluator& evaluator = *listEvaluator();
    zredSendLispWillStart(text);
    IZrListEvaluator::Answer answer = evaluator.evaluate(text, false);
    while (answer.state == State::NeedsMore) {
        prompt(L"\n%d> ", answer.openParentheses);
        m_parenDepth = static_cast<short>(answer.openParentheses);
        m_inQuote = answer.isInText;
        upacket line = packet;
        line.controlBits &= ~InputControl::PickIsInput;
        GetRawInput(&line);
        if (::cancel()) {
            evaluator.abandon();
            resetCommandInputToNeutralState(); // who gave up the expression still has to answer
            zredSendLispCancelled();
            return -1;
        }
        answer = evaluator.evaluate(m_input, true);
    }
    const ValueList value(answer.value);
    if (drawing.isDestroyed())
        return -1;
    m_parenDepth = 0;
    m_inQuote = false;
    zredSendLispEnded();
    if (!GetDocGlobals()->commandInProgress()) {
        doRegenIfNeeded();
        programHasEnded.tell();
    }
    if (answer.state == State::Cancels)
        return takeEscape();
    if (answer.state != State::Done)
        return -1;
    if (GetDocGlobals()->commandInProgress())
        return takeValue(value.get(), packet);
    if (!answer.text.empty()) // there is no question: the user wanted to know it
        aprint(answer.text + L"\n");
    return -1;
}

int CZrCoreInput::takeValue(const resbuf* value, const upacket& packet)
{
    if (!value)
        return -1;
    const bool isPick = value->restype == ItemType::ListBegin && value->next; // an object, and where
    const resbuf& answer = isPick ? *value->next : *value;
    nvalid = 0;
    documentInput()->end = InputEnd::Enter;
    switch (answer.restype) {
    case ItemType::Nil:
        if (takesObjects(packet)) {
            handOver(noObjects, {});
            return 1;
        }
        [[fallthrough]];
    case ItemType::True: setInput(L""); return 0;
    case RTENAME:
    case RTPICKS: {
        const zds_name& name = answer.value.nameValue;
        if (!(answer.restype == RTPICKS ? findSelectionSet(&name) != nullptr : isEntity(name))) {
            say(Message::NotAnObject);
            return -1;
        }
        handOver(name, isPick ? localPoint(answer.next) : std::nullopt);
        return 1;
    }
    default:
        if (isPick)
            return -1;
        setInput(asText(answer, packet.controlBits & InputControl::ThreeDimensionalPoint));
        if (m_input.empty() && answer.restype != RTSTR)
            return -1;
        echo_tbfr();
        return static_cast<int>(m_input.size());
    }
}
