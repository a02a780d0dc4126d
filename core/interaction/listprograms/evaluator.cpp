// The evaluator of the core, and the functions by which the core reaches its symbols and files.
#include <algorithm>
#include <optional>

#include "application/document_region.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "notices/following.h"
#include "scripting/module_functions.h"
#include "throat/CCmdThroat.h"
#include "throat/CommandStack.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

using namespace zr::lisp;

namespace
{
// What stands behind one prompt is one step of UNDO, with all its commands.
class AsOneStep
{
public:
    // m_isStep holds only when no command is on the stack and the bag is at depth zero, so an
    // expression evaluated within another opens no step of its own. Both are read before
    // EnteringBag below. The flag isStarting is used up here, so it marks one expression alone.
    AsOneStep(CCmdThroat& throat, ListProgram& program, const ZrString& text)
        : m_bag(*throat.bag()), m_isStep(throat.commandStack()->depth() == 0 && m_bag.depth() == 0),
          m_isStart(std::exchange(program.isStarting, false))
    {
        // The watch has to begin before the program runs: the destructor asks it whether the bag
        // and the undo controller may still be touched.
        m_drawing.setDocToWatch(throat.GetZrDocument(), true);
        m_bag.EnteringBag();
        if (m_isStart)
            GetDocGlobals()->pushDbmod();
        // Inside another step only the bag has been entered. The destructor tests the same two
        // flags, so what is opened here and what is closed there must change together.
        if (!m_isStep)
            return;
        if (const ZrString command = commandIn(text); !command.empty())
            bagCmdStarting(command);
        uscan(true, L"LISP");
        curDocUndoController()->beginProgram();
    }
    // Once the drawing has closed nothing is undone or popped, as m_bag is only a reference.
    // Otherwise the followers come first, while the step is still open, so that what they change
    // belongs to it, and the bag is left last.
    ~AsOneStep()
    {
        if (isDrawingClosed())
            return;
        if (m_isStep) {
            letFollowAtEndOfProgram();
            curDocUndoController()->endProgram();
        }
        if (m_isStep && curDocUndoController()->isStepEmpty())
            curDocUndoController()->commandScanAbort(); // it has only calculated
        if (m_isStep) {
            uscan(false, nullptr);
            curDocUndoController()
                ->syncLogicalLength(); // as at a command's end, or REDO would forget its undo
        }
        if (m_isStart) { // U takes back what the user does, and only that needs to be saved
            curDocUndoController()->forgetSteps();
            GetDocGlobals()->popDbmod();
        }
        m_bag.LeavingBag();
    }
    bool isDrawingClosed() const { return m_drawing.isDestroyed(); }
    AsOneStep(const AsOneStep&) = delete;
    AsOneStep& operator=(const AsOneStep&) = delete;

private:
    // "(C:HUT)" is how the core calls the command HUT.
    static ZrString commandIn(ZrString text)
    {
        constexpr std::wstring_view before = L"(C:", behind = L")";
        text.makeUpper();
        // The text "(c:hut)" has 7 characters, with its only closing parenthesis at 6, the last
        // place, so 7 - 3 - 1 = 3 characters from place 3 give HUT. In "(C:A) (C:B)" the first one
        // stands at 4 and not at 10, so the text is no single command and the result is empty.
        const bool isCommand = text.starts_with(before.data()) && text.find(L')') == text.size() - 1;
        return isCommand ? text.substr(before.size(), text.size() - before.size() - behind.size())
                         : ZrString();
    }

    // This must stay declared before m_isStep, whose initial value is read through it.
    ZrBag& m_bag;
    const bool m_isStep, m_isStart;
    DestroyedDocWatcher m_drawing;
};

ZrString shown(const Value& value)
{
    constexpr std::size_t longest = 10000; // nobody reads more of a list
    const ZrString text = toText(value);
    return text.size() > longest ? text.substr(0, longest) + L"..." : text;
}

// Of "(+ 1 2),5" and "!x<45" the end would be a symbol without a value, and so Enter.
bool isPartOfPoint(const Value& forms)
{
    // The walk ends at the last form of the line, and that one decides. In "5 6" it is a number
    // that isn't alone, so the line counts as part of a point, while a lone 5 doesn't. A lone
    // symbol without a value counts only if its name holds a comma or an angle bracket.
    const Value* end = &forms;
    while (end->rest().isPair())
        end = &end->rest();
    const Value& last = end->first();
    const bool isAlone = end == &forms;
    if (last.kind() != Kind::Symbol)
        return last.isNumber() && !isAlone;
    const Symbol& symbol = *last.symbol();
    return symbol.value.isNil() && (!isAlone || symbol.name.find_first_of(L",<") != ZrString::npos);
}

// It keeps no state itself: unfinished text, flags and the last answer lie in the ListProgram of
// the current drawing, so one object is enough for whichever drawing is current.
class Evaluator final : public IZrListEvaluator
{
public:
    Answer evaluate(const wchar_t* text, bool continues) override
    {
        // The shared pointer keeps the program alive to the end of this method even if the
        // expression closes its own drawing, which only marks the program as abandoned.
        const std::shared_ptr<ListProgram> program = sharedListProgram();
        CCmdThroat* const throat = GetActiveCmdThroat();
        if (!program || !throat)
            return {State::Failed};
        // The earlier lines are read again from their beginning: after "(+ 1" the line "2)" is
        // read as both lines, with a line break between them.
        const ZrString whole = continues ? program->unfinishedText + L"\n" + text : ZrString(text);
        ListBuilder forms;
        const Reading reading = program->interpreter.read(whole, forms);
        // Whatever else the reading brings, the kept text goes, so a mistake doesn't spoil the
        // next line.
        program->unfinishedText = reading.state == Reading::State::NeedsMore ? whole : ZrString();
        if (reading.state == Reading::State::NeedsMore)
            return {State::NeedsMore, nullptr, reading.openParentheses, reading.isInText};
        if (reading.state == Reading::State::Wrong)
            return refuse(Message::TypedParenthesisTooMany);
        const Value read = forms.take();
        if (GetDocGlobals()->commandInProgress() && isPartOfPoint(read))
            return refuse(Message::WholePointNeeded);
        ZrLowMemCheckHelper memory;
        if (memory.isCmdCancelled())
            return {State::Failed};
        generateQueuedGraphics(true); // programs ask for EXTMAX and the like
        // This lives until the method returns, so what handleFailure sets off below, a program's
        // own *ERROR* included, still belongs to the same step of UNDO.
        const AsOneStep step(*throat, *program, whole);
        program->cancelsUser = false;
        // Both are captured by value, because a run that waits for an open command outlives this
        // call.
        const auto value =
            program->evaluate([program, read] { return program->interpreter.evaluateAll(read); });
        if (step.isDrawingClosed())
            return {State::Failed};
        const bool cancels = std::exchange(program->cancelsUser, false);
        // No value means that the program has paused with its answers queued for the command that
        // is open; ListProgramRun::goOn takes it up again.
        if (!value)
            return {State::GoesOn};
        if (value->isFailure()) {
            program->handleFailure();
            return {cancels ? State::Cancels : State::Failed};
        }
        if (cancels)
            return {State::Cancels};
        Answer answer{State::Done};
        program->lastAnswer = *value;
        // A command or a host takes a typed list, and release hands its ownership over with the
        // answer. At the bare prompt the answer is text.
        if (GetDocGlobals()->commandInProgress() || isEvaluatingForHost())
            answer.value = typedList(*value).release();
        else
            answer.text = shown(*value);
        return answer;
    }

    void abandon() override
    {
        if (ListProgram* const program = currentListProgram())
            program->unfinishedText.clear();
    }

    void beginDrawing() override;

    bool needsMore() const override
    {
        const ListProgram* const program = currentListProgram();
        return program && !program->unfinishedText.empty();
    }
    bool isBusy() const override
    {
        const ListProgram* const program = currentListProgram();
        // The pointer is set only while a run is on its stack. A program that has paused for a
        // command doesn't count as busy by itself.
        return program && program->running;
    }

private:
    static Answer refuse(unsigned why)
    {
        noteMistake();
        sayLine(Message::ProgramFailed, ZrString(rcCoreMsg(why)));
        return {State::Failed};
    }
};

// --- What the core calls by name ---

int giveBack(const Value& value)
{
    if (value.isNil())
        return zredRetNil() == ListStatus::Normal;
    if (value.kind() == Kind::Function) {
        const ValueList function(zrutNewRb(RTVOID)); // there is one, but it can't leave the program
        return zredRetVal(function.get()) == ListStatus::Normal;
    }
    const ValueList list = typedList(value);
    // Several values go back as a list, a single one as itself. The comparison makes 1 of success
    // and 0 of failure, also where the value has no typed form.
    return list && (list->next ? zredRetList(list.get()) : zredRetVal(list.get())) == ListStatus::Normal;
}

ZrString firstText()
{
    const resbuf* const arguments = zredGetArgs();
    return arguments && arguments->restype == RTSTR ? ZrString(arguments->value.stringValue) : ZrString();
}

int getSymbol()
{
    return giveBack(currentListProgram()->interpreter.symbol(firstText())->value);
}

int putSymbol()
{
    Interpreter& interpreter = currentListProgram()->interpreter;
    Symbol* const symbol = interpreter.symbol(firstText());
    // Constants such as this flag marks keep their value; the caller learns of it by the failure.
    // The new value is the argument behind the name.
    if (symbol->isConstant)
        return functionFailed;
    symbol->value = valueOf(zredGetArgs()->next, interpreter);
    return functionDone;
}

// A name alone, or the name of a start-up file and how to take it: the fourth number marks the user's own
// file, which belongs to the first drawing only unless he wants it in each.
int loadFile()
{
    // This is one flag for all drawings, while the list program belongs to one drawing.
    static bool hasLoadedUsersFile = false;
    const resbuf* mark = zredGetArgs();
    // Four steps from the name lead to the fourth number. A shorter list ends the walk with null,
    // and the file isn't taken for the user's own.
    for (int i = 0; i < 4 && mark; ++i)
        mark = mark->next;
    const bool isUsersFile = mark && mark->value.shortValue == 1;
    // The flag is set before the file is loaded, so a user's file that fails also counts as
    // loaded. For other files the exchange isn't reached.
    if (isUsersFile && std::exchange(hasLoadedUsersFile, true) && !getSysVarInt(L"ZORVLSPASDOC"))
        return functionDone;
    ListProgram& program = *currentListProgram();
    // Only a failed file gives a failure. One that is missing or refused leaves nil, and the core
    // hears that the work is done.
    const auto value = program.evaluate([&program, name = firstText()] {
        Value last;
        return loadListFile(program, name, last) == LoadResult::Failed ? Value::failure() : last;
    });
    const bool hasFailed = value && value->isFailure();
    if (hasFailed)
        program.handleFailure();
    return hasFailed ? functionFailed : functionDone;
}

int evaluateText()
{
    ListProgram& program = *currentListProgram();
    ListBuilder forms;
    // Nobody can type the rest here, so a missing parenthesis is a failure too, unlike at the
    // prompt.
    if (program.interpreter.read(firstText(), forms).state != Reading::State::Done)
        return functionFailed;
    const Value read = forms.take();
    const auto value = program.evaluate([&program, read] { return program.interpreter.evaluateAll(read); });
    if (!value)
        return functionDone;
    if (value->isFailure())
        program.handleFailure();
    return value->isFailure() ? functionFailed : giveBack(*value);
}

// Values go by themselves as soon as nobody holds them.
int freeSets()
{
    return functionDone;
}

// The next expression is that of the start-up files.
int beginStart()
{
    // The next AsOneStep takes this flag and clears it.
    currentListProgram()->isStarting = true;
    zredRetVoid();
    return functionDone;
}

void Evaluator::beginDrawing()
{
    ListProgram* const program = currentListProgram();
    // The flag is set with the test, so the functions are defined once for each drawing's program.
    if (!program || std::exchange(program->isDefined, true))
        return;
    constexpr struct {
        const wchar_t* name;
        int (*run)();
    } functions[] = {{L"SL-GETSYM", getSymbol}, {L"SL-PUTSYM", putSymbol}, {L"SL-LOAD", loadFile},
                     {L"SL-GC", freeSets},      {L"SL-START", beginStart}, {L"Veval-str+", evaluateText}};
    // These codes run from 1 to 6 and must stay below firstCommandCode, where the commands of list
    // programs begin.
    int code = 1;
    for (const auto& function : functions)
        defineCoreFunction(function.name, code++, function.run);
}
} // namespace

void startListEvaluator()
{
    // It is static because the core keeps only its address.
    static Evaluator evaluator;
    setListEvaluator(&evaluator);
}
