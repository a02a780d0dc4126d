// One input for whoever waits: the reads that every request is made of.
#include "application/alerts.h"
#include "application/document_region.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandline/command_line.h"
#include "commandline/ZrApInputBufferImp.h"
#include "coordinates/status_line.h"
#include "database/classic_print.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocManager.h"
#include "dragging/DragPause.h"
#include "dynamicinput/CDynInputState.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/CoreInputService.h"
#include "input/CZrCoreInput.h"
#include "input/InputState.h"
#include "input/message_names.h"
#include "input/warnings.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/resbuf.h"
#include "settings/small_services.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandLoop.h"
#include "throat/CommandStack.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"

namespace
{

constexpr int noDocument = UDStatus::NoDocument;
// Given back by egetdat before it reads anything, when a subroutine transition has just ended and
// the main command loop is asking.
constexpr int commandIsBeingSetUp = -3;

int sessionInputs = 0;

} // namespace

CZrCoreInput::CZrCoreInput() : CZrCoreInput(0, nullptr) {}

// The menu data and the request record are taken from the throat that is active now and aren't
// looked up again. Without an active throat neither is set here, which is why the methods below
// test them before use.
CZrCoreInput::CZrCoreInput(int flags, const wchar_t* keywords)
    : m_packet(keywords, flags), m_countedAsSession(ZrFiber::IsSessionFiber())
{
    // The flag counts as 0 or 1. It is kept in the object so that the destructor takes off just
    // what was added, even if it runs on another fiber.
    sessionInputs += m_countedAsSession;
    if (CCmdThroat* throat = GetActiveCmdThroat()) {
        m_pMenuData = &throat->menuData();
        m_pRequestRecord = &throat->requestRecord();
    }
}

CZrCoreInput::~CZrCoreInput()
{
    sessionInputs -= m_countedAsSession;
}

bool CZrCoreInput::isCancel() const
{
    return m_delimiter == InputEnd::Cancelled;
}

void CZrCoreInput::setInput(const wchar_t* text)
{
    setInput(ZrString(text));
}

// Keeps m_input and the shared typed text in step. A change to the answer goes through here, since
// some readers look at the one and some at the other.
void CZrCoreInput::setInput(const ZrString& text)
{
    m_input = text;
    setTypedText(m_input);
}

ZrApCommandLineEditor* CZrCoreInput::commandLineEditor()
{
    return ZrApCommandLineManager::current()->activeCommandLineEditor();
}

ZrApInputBufferImp* CZrCoreInput::commandLineInputBuffer()
{
    const ZrApCommandLineEditor* editor = commandLineEditor();
    return editor ? ZrApInputBufferImp::getImp(editor->promptAndInput()->inputBuffer()) : nullptr;
}

bool CZrCoreInput::commandLineInputBufferIsEmpty()
{
    const ZrApInputBufferImp* buffer = commandLineInputBuffer();
    return !buffer || buffer->isEmpty();
}

// Returns the length of what was read, or noDocument. Without a packet from the caller a fresh one
// is used, so m_packet and its control bits stay as they were.
int CZrCoreInput::getdat(int mode, upacket* packet)
{
    DocumentInput* document = documentInput();
    if (!document)
        return noDocument;
    document->waitForEnter = false;
    DestroyedDocWatcher watcher; // this object may go with its drawing
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    upacket own;
    const int result = getdatx(mode, packet ? packet : &own);
    // The document's input is looked up again because the read can close the drawing. In that case
    // m_delimiter must not be written, as it may lie in freed memory.
    const DocumentInput* const now = watcher.isDestroyed() ? nullptr : documentInput();
    if (now)
        m_delimiter = now->end;
    return result;
}

// Drops the length and tells only how the read ended. Cancel is tested before an empty answer, so
// an input that is both counts as cancelled.
int CZrCoreInput::getdats(int mode)
{
    getdat(mode, nullptr);
    return cancel() ? UDStatus::Cancelled : nultrm() ? UDStatus::Null : UDStatus::Value;
}

int CZrCoreInput::getdatx(int mode)
{
    return getdatx(mode, &m_packet);
}

// Reads until the answer is cancelled or passes the validator. Reactors hear of the beginning
// once, before the loop, and of the end once, after it, however many answers were refused in
// between. If the document goes meanwhile, they hear of no end.
int CZrCoreInput::getdatx(int mode, upacket* packet)
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!manager || !GetActiveCmdThroat() || !m_pRequestRecord)
        return noDocument;
    {
        const auto bits = static_cast<int>(packet->controlBits);
        const RSGBitsFromUDBits scope(bits);
        manager->sendNotification(&ZrEdInputContextReactor::beginGetString, manager->promptString(),
                                  getRSGBitsFromUDBits(bits));
    }
    m_pRequestRecord->stringRead = true;
    int result = 0;
    do {
        // Set again on each pass, before the host is told and egetdat is called, so that both see
        // the bits of this mode.
        replaceModeBits(mode, *packet);
        if (ICoreInputHost* const host = CoreInputService::getHost())
            host->stringReadBegins(packet->controlBits);
        result = egetdat(packet);
        // The pointers are only compared here. Neither the manager nor a member may be used before
        // this test, since the read may have closed the document or switched to another.
        if (GetDocGlobals() == nullptr || currentInputPointManager() != manager)
            return 0; // the document is gone, and all that the read was for
        // Quotes around a whole field aren't part of the answer. From "plan 2" in quotes, 8
        // characters, the inner 6 are kept and the result drops from 8 to 6. A single quote mark
        // is left alone, as it can't be both the first and the last.
        if (mode == StringMode::Field && m_input.size() > 1 && m_input.front() == L'"' &&
            m_input.back() == L'"') {
            setInput(m_input.substr(1, m_input.size() - 2));
            result -= 2;
        }
    } while (!cancel() && !validate(tbfr));

    m_delimiter = documentInput()->end;
    if (m_pRequestRecord->stringRead || cancel())
        ClearBackslashWaitFlag();
    const PromptStatusFromUDStatus scope(result);
    const Zorv::PromptStatus status = cancel() ? Zorv::eCancel : getPromptStatusFromUDStatus(result, nullptr);
    manager->sendNotification(&ZrEdInputContextReactor::endGetString, status, static_cast<wchar_t*>(tbfr));
    // A validator holds for one read only. Left in place, it would judge the answer to the next
    // question as well.
    documentInput()->validator = nullptr;
    return result;
}

// The mode is the index into the table: 0 gives Field, 1 no bits, 2 SpaceEndsEmptyLine, and 3
// Field with IgnoreCancelOnEmptyLine. The packet's control bits are overwritten, not added to. A
// mode outside 0 to 3 leaves them as the caller set them.
void CZrCoreInput::replaceModeBits(int mode, upacket& packet)
{
    static constexpr unsigned bits[] = {InputControl::Field, 0, InputControl::SpaceEndsEmptyLine,
                                        InputControl::Field | InputControl::IgnoreCancelOnEmptyLine};
    if (mode >= 0 && mode < static_cast<int>(std::size(bits)))
        packet.controlBits = bits[mode];
}

// True lets the loop in getdatx end. A refusal with a reason is shown and the prompt repeated; one
// without a reason makes the loop read again silently.
bool CZrCoreInput::validate(const wchar_t* text)
{
    ZrEdInputValidator* validator = documentInput()->validator;
    if (!validator)
        return true;
    // The resbuf wants a pointer to writable text and doesn't get the caller's own. The copy has
    // to outlive the call to isValidInput.
    ZrString copy = text;
    resbuf value{};
    value.restype = RTSTR;
    value.value.stringValue = const_cast<wchar_t*>(copy.c_str());
    ZrString why;
    if (validator->isValidInput(value, why))
        return true;
    if (!why.empty())
        badinput(why, true);
    return false;
}

int CZrCoreInput::gfield(ZrString& text)
{
    getdat(StringMode::Field, nullptr);
    text = m_input;
    return static_cast<int>(text.size());
}

int CZrCoreInput::gline(ZrString& text)
{
    getdat(StringMode::Line, nullptr);
    text = m_input;
    return static_cast<int>(text.size());
}

int CZrCoreInput::egetdat()
{
    return egetdat(&m_packet);
}

// Clears what the last read left behind, then fetches one item. Without a document, throat,
// command stack or request record it returns 0, just as for an empty answer.
int CZrCoreInput::egetdat(upacket* packet)
{
    nvalid = 0;
    DocumentInput* document = documentInput();
    if (DocumentCommands* const remembered = documentCommands())
        ++remembered->reads;
    CCmdThroat* throat = GetActiveCmdThroat();
    CommandStack* commands = GetCommandStack();
    if (!document || !throat || !commands || !m_pRequestRecord)
        return 0;
    // matchedStatus takes these flags as an answer, so an object left from the previous request
    // would otherwise answer this one.
    m_pRequestRecord->hasEntity = m_pRequestRecord->hasSelectionSet = false;
    document->sources = 0;
    if (commands->subroutineTransitionState() == SubroutineTransitionState::Ended &&
        currentInputPointManager()->calledFromMainCmdLoop())
        return commandIsBeingSetUp;
    const int result = userInput(*packet, *throat, *document);
    if (CZrDynInput* const boxes = getPointerInputManager(); boxes && !dragret)
        boxes->questionIsAnswered();
    // An empty answer is told as well. Only a result of 0 or less with text still in the buffer
    // passes without a word.
    if (result > 0 || !*tbfr)
        itemIsRead.tell();
    return result;
}

// Each pass reads an item, offers it as a transparent command, then hands it to Lisp. What either
// of them uses up isn't returned, and the loop reads on. Reading and evaluating can both close the
// drawing or switch to another, so the watcher and the active throat are tested after each, before
// the throat is used again.
int CZrCoreInput::userInput(upacket& packet, CCmdThroat& throat, DocumentInput& document)
{
    const InputRequestSetter request(true);
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(throat.GetZrDocument(), true);
    for (;;) {
        m_parenDepth = 0;
        if (!GetDocGlobals()->commandInProgress()) {
            document.pendingCancel = false;
            throat.menuData().repeat();
        }
        const int result = readItem(packet, throat);
        if (watcher.isDestroyed() || GetActiveCmdThroat() != &throat)
            return 0;
        if (result < 0) {
            // The prompt of a loop that runs in passing must return, though nothing was read.
            if (currentInputPointManager()->calledFromMainCmdLoop() && !throat.waitsAtPrompt())
                return 0;
            continue;
        }
        if (!dragret && HandleTransparentCommandRequest(&packet)) {
            throat.menuData().resume(GetDocGlobals()->commandInProgress());
            continue;
        }
        // While dragging, the result goes back as it was read, without a transparent command or
        // Lisp. Otherwise a negative length means that Lisp leaves no answer, and another item is
        // read.
        const int used = dragret ? result : processLispInputIfNeeded(packet, result);
        if (watcher.isDestroyed() || GetActiveCmdThroat() != &throat)
            return 0;
        if (used < 0)
            continue;
        return used;
    }
}

// From a program, or from the user.
int CZrCoreInput::readItem(upacket& packet, CCmdThroat& throat)
{
    if (takeQueuedCommand(throat))
        return static_cast<int>(m_input.size());
    // The program may have nothing to give even in this state. Then no length comes back and the
    // read falls through to the user.
    if (GetDocGlobals()->programInput() == ProgramInput::Supplies)
        if (const std::optional<int> length = lsdval(packet))
            return *length;
    return GetRawInput(&packet);
}

// Commands that list programs or applications have queued come before what the user types.
bool CZrCoreInput::takeQueuedCommand(CCmdThroat& throat)
{
    ZrString command;
    // While a command is in progress its questions would take the queued command for an answer.
    // The bag is asked for its command last, once the other two tests have passed.
    if (GetDocGlobals()->commandInProgress() || !throat.bag()->hasCommands() ||
        !throat.bag()->GetBagCommand(command))
        return false;
    setInput(command);
    return true;
}

namespace
{
// What the user answers inside is no answer to a program that waits for one.
class ProgramWaits
{
public:
    // Turns Suspended into None for as long as the object lives. GetDocGlobals() must not be null
    // here.
    ProgramWaits() : m_document(*GetDocGlobals()), m_state(m_document.programInput())
    {
        m_watcher.setDocToWatch(m_document.document(), true);
        if (m_state == ProgramInput::Suspended)
            m_document.setProgramInput(ProgramInput::None);
    }
    ~ProgramWaits()
    {
        // The reference to the globals is no longer valid once the document is destroyed, so the
        // watcher is asked first.
        if (!m_watcher.isDestroyed())
            m_document.setProgramInput(m_state);
    }
    ProgramWaits(const ProgramWaits&) = delete;
    ProgramWaits& operator=(const ProgramWaits&) = delete;

private:
    // Members are initialised in the order of their declaration. m_state is read through
    // m_document and has to stay behind it.
    ZrDocGlobals& m_document;
    const int m_state;
    DestroyedDocWatcher m_watcher;
};
} // namespace

// True means that the text was used up by a command run inside the current one, and the caller
// must read again. False leaves it as the answer.
bool CZrCoreInput::HandleTransparentCommandRequest(const upacket* packet)
{
    const IZrListEvaluator* const programs = listEvaluator();
    const bool isAsked = GetCommandStack()->depth() > 0 || (programs && programs->isBusy());
    // Only a field can be such a command, and only while a command or a program is waiting for
    // something. The apostrophe may stand anywhere: 'zoom gets this far, but so does it's, and
    // runInside then decides.
    const bool mayRun = (packet->controlBits & InputControl::Field) && m_input.size() > 1 && isAsked;
    if (!mayRun || m_input.find(L'\'') == ZrString::npos)
        return false;
    // These four last until the function returns and are undone in reverse order, the program's
    // state first. They need their names, as unnamed ones would end at once.
    const InputRequestSetter request(false);
    const DragPause pause;
    const DynInputPause boxes;
    const ProgramWaits program;
    CCmdThroat* const throat = GetActiveCmdThroat();
    // Noted before the inner command runs. If the bag was empty then, a command found in it
    // afterwards came in during that run and is run inside, too. Otherwise the queue is left for
    // takeQueuedCommand.
    const bool hadOthers = throat->bag()->hasCommands();
    if (!commandLoop.runInside(m_input, m_transparentFlag))
        return false;
    if (GetActiveCmdThroat() != throat)
        return true; // the drawing was left, or closed
    if (ZrString call; !hadOthers && throat->bag()->GetBagCommand(call))
        runProgramInside(call);
    if (cancel())
        resetCommandInputToNeutralState(); // it was the inner command that the user cancelled
    return true;
}

// Refuses an answer: prints why, shows it at the dynamic input boxes, drops the rest of the menu
// item and beeps. After a cancel nothing is printed, but the script is suspended. During a drag
// nothing happens at all, not even the new prompt.
void CZrCoreInput::badinput(const wchar_t* message, int reprompt)
{
    if (dragret || !m_pMenuData)
        return;
    if (!cancel()) {
        const ZrString text = message ? ZrString(message) : rcCoreMsg(Message::NotUnderstood.message);
        const ZrString answer =
            muttering() ? ZrString() : documentInput()->programAnswer; // nobody has seen it
        // The answer is put in front unless the message already holds it. For the answer abc,
        // "Needs a number" becomes "abc: Needs a number", while "abc is unknown" is printed as it
        // is.
        const bool isNamed = answer.empty() || text.find(answer) != ZrString::npos;
        const Aloud refusal;
        if (!text.empty())
            isNamed ? zrutErrorPrintf(L"\n%s\n", text) : zrutErrorPrintf(L"\n%s: %s\n", answer, text);
        if (CZrDynInput* const boxes = getPointerInputManager())
            boxes->setErrorMessage(text);
        noteMistake(text);
        // Done before the prompt comes again, so that the remaining menu text isn't taken for the
        // new answer.
        FlushMenuItem();
        errbeep();
    } else if (CCmdThroat* throat = GetActiveCmdThroat()) {
        throat->scriptControl()->suspend();
    }
    if (reprompt)
        prompt2(nullptr);
}

void refuseAnswer(const ZrString& why)
{
    CZrCoreInput().badinput(why, false);
}

bool refuseAndAskAgain(const ZrString& why)
{
    refuseAnswer(why);
    return GetDocGlobals()->programInput() != ProgramInput::Supplies;
}

void CZrCoreInput::echo_tbfr()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    // The length counts the added blank: abc is sent as 4 characters. A lone line feed isn't
    // echoed.
    if (throat && m_input != L"\n")
        throat->osstring(m_input + L" ", static_cast<int>(m_input.size()) + 1);
}

// A suspended program supplies input again only if the caller asks for that, and the nested pauses
// are then cleared. The menu item goes on in either case.
void CZrCoreInput::ResumeSuspendedMenuItem(bool resumeProgram)
{
    ZrDocGlobals* globals = GetDocGlobals();
    if (resumeProgram && globals->programInput() == ProgramInput::Suspended) {
        globals->setProgramInput(ProgramInput::Supplies);
        if (CCmdThroat* const throat = GetActiveCmdThroat())
            throat->clearAllNestedPause();
    }
    if (m_pMenuData)
        m_pMenuData->resume(globals->commandInProgress());
}

void CZrCoreInput::FlushMenuItem()
{
    if (m_pMenuData && GetDocGlobals())
        m_pMenuData->flush(GetDocGlobals()->commandInProgress());
}

// Both flags are cleared before the menu and the program resume, so neither finds the finished
// read still marked as waiting. During a drag, or where the record keeps waiting, all stays as it
// is.
void CZrCoreInput::ClearBackslashWaitFlag()
{
    if (!m_pRequestRecord || m_pRequestRecord->keepsWaiting || dragret || !GetActiveCmdThroat())
        return;
    m_pRequestRecord->stringRead = false;
    m_pRequestRecord->backslashWait = false;
    ResumeSuspendedMenuItem(true);
}

// Characters in the menu give both bits. A menu that runs but has none at the moment gives
// MenuWaits alone.
static unsigned char sourcesOf(const CZrMenuData& menu)
{
    if (menu.hasCharacters())
        return InputSource::Menu | InputSource::MenuWaits;
    return menu.isRunning() ? InputSource::MenuWaits : 0;
}

unsigned char CZrCoreInput::GetMenuInputStatus()
{
    return m_pMenuData ? sourcesOf(*m_pMenuData) : 0;
}
