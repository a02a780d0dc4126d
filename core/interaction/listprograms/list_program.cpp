/*
 * Runs the list programs of a drawing, each on a stack of its own, so that a program can stop
 * halfway, hand answers to the core's commands and go on behind them. ListProgram::evaluate wraps
 * the code in a ListProgramRun; giveToCommands pauses it, queueAnswers passes the answers on, and
 * the core calls goOn, which resumes it. A run that answers a command already open is kept in
 * ListProgram::waiting until it ends. When the drawing closes, isAbandoned is set, and from then
 * on no run gets commands. Defining commands, telling failures and loading files build on this.
 */
#include "listprograms/list_program.h"

#include <algorithm>
#include <filesystem>

#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/message_names.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/text_file.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "lisp/message_names.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "registry/application_entry.h"
#include "registry/command_registry.h"
#include "reporting/usage_record.h"
#include "runtime/hooks.h"
#include "runtime/utf8.h"
#include "scripting/module_functions.h"
#include "scripting/object_lists.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/CommandStack.h"
#include "throat/named_sets.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "undo/undo_scope.h"

using namespace zr::lisp;

// --- Commands while a program runs ---

ListProgramRun::ListProgramRun(ListProgram& program, Code code)
    : m_program(program), m_code([this, code = std::move(code)] {
          try { // what a function of the core throws must not leave this stack
              m_value = code();
          } catch (const std::bad_alloc&) {
              // An exception becomes a failure as its value, so those who resume the run need to
              // look at nothing but m_value.
              m_value = m_program.interpreter.fail(Message::NoMemoryLeft);
          } catch (const std::exception& failure) {
              m_value = m_program.interpreter.fail(zr::fromUtf8(failure.what()));
          }
      })
{
}

ListProgramRun::~ListProgramRun()
{
    // A paused program still has objects on its stack. Running it to its end destroys them in the
    // usual way, before the members they may use are gone.
    cancel();
}

void ListProgramRun::resume()
{
    // Runs can be nested when a command calls a program again. Each has its own call stack, so the
    // interpreter's stack and the running pointer are exchanged before the code goes on and put
    // back when it pauses or ends.
    ListProgramRun* const outer = std::exchange(m_program.running, this);
    const CallStack outerStack = m_program.interpreter.changeStack(m_stack);
    m_code.resume();
    m_stack = m_program.interpreter.changeStack(outerStack);
    m_program.running = outer;
}

// Nobody runs its commands any more: it learns that, and ends.
void ListProgramRun::cancel()
{
    // The first flag makes the paused giveToCommands return false, and the second keeps it from
    // pausing again, so the loop comes to an end.
    m_isCancelled = m_isAlone = true;
    while (!hasEnded())
        resume();
}

bool ListProgramRun::giveToCommands(resbuf* answers)
{
    // False tells the program that its commands weren't run: here because nobody would run them,
    // below because the run was cancelled meanwhile.
    if (m_isAlone || m_program.isAbandoned)
        return false;
    // The list is only borrowed. It belongs to the caller, whose frame stays on the paused stack,
    // so it lives as long as the pause; afterwards the pointer is cleared.
    m_answers = answers;
    m_code.pause();
    m_answers = nullptr;
    return !std::exchange(m_isCancelled, false); // it may tidy up with others
}

namespace
{
bool isCommandOpen()
{
    return GetDocGlobals()->commandInProgress() != 0;
}

ValueList escape()
{
    return ValueList(zrutBuildList(RTSTR, L"\x1B", 0));
}
} // namespace

bool ListProgramRun::giveNothing(bool isLast)
{
    if (!isCommandOpen()) // as Escape at the prompt
        return true;
    if (isLast && curDwg->handseed() != documentCommands()->firstNew) // LINE and its like end so
        return cancelCommand();
    // An empty selection stands for Enter without a text.
    const ValueList answer(zrutBuildList(RTPICKS, &noObjects, 0));
    return giveToCommands(answer.get());
}

bool ListProgramRun::cancelCommand()
{
    // With cancelsUser set, the command of the user is already bound to end behind the expression,
    // so a further Escape has nothing to do.
    if (!isCommandOpen() || m_program.cancelsUser)
        return true;
    const ValueList answer = escape();
    // It must be set before the pause, since it is read during it: goOn tells this Escape from one
    // of the user by it, and leaveCommandOfUser acts on nothing else.
    m_cancelsItself = true;
    return giveToCommands(answer.get());
}

bool ListProgramRun::queueAnswers()
{
    // The core gets the bare address of this run, so the run must stay in place until goOn is
    // called. The second call below asks for that also after a cancel; without it the program
    // would stay paused.
    if (zredCmdC(goOn, this, m_answers) != ListStatus::Normal)
        return false;
    zredCallBackOnCancel();
    return true;
}

// Who catches the failure begins another command next, and the one that has failed may still ask.
bool ListProgramRun::leaveFailedCommand()
{
    if (!m_hasBegunCommands || !isCommandOpen())
        return false;
    // The note of a cancel is cleared first, so that the Escape that follows is judged by itself.
    // The Escape belongs to this method, so m_answers is set back before the list is freed, and
    // the flag tells the next goOn what has happened.
    zredImpClearCmdCWasCancelled();
    const ValueList answer = escape();
    m_answers = answer.get();
    m_leavesFailedCommand = queueAnswers();
    m_answers = nullptr;
    return m_leavesFailedCommand;
}

int ListProgramRun::goOn(void* data)
{
    // A refused answer takes two rounds: the first sends Escape to the failed command and returns
    // without resuming, and the second finds m_leavesFailedCommand set and lets the program learn
    // of the refusal. Without that flag the second round would look like a success.
    ListProgramRun& self = *static_cast<ListProgramRun*>(data);
    const bool hasLeftFailed = std::exchange(self.m_leavesFailedCommand, false);
    self.m_isAnswerRefused = hasLeftFailed || programAnswerWasRefused();
    if (self.m_isAnswerRefused && !hasLeftFailed && self.leaveFailedCommand())
        return ListStatus::Normal;
    // An Escape that the program sent itself doesn't cancel it; its flag is used up only when a
    // cancel has really come.
    self.m_isCancelled |=
        self.m_isAnswerRefused || (zredCmdCWasCancelled() && !std::exchange(self.m_cancelsItself, false));
    zredImpClearCmdCWasCancelled();
    self.resume();
    // The program has paused again with new answers. If the core doesn't take them nobody would
    // call back, so the run is ended at once.
    if (!self.hasEnded() && !self.queueAnswers())
        self.cancel();
    if (self.hasEnded() && self.m_value.isFailure() && self.m_hasBegunCommands && isCommandOpen())
        zredCmdC([](void*) { return +ListStatus::Normal; }, nullptr,
                 escape().get()); // nobody would finish it
    // This must be the last step: for a run in the waiting list it destroys self. A run that
    // evaluate still owns isn't in that list and stays.
    if (self.hasEnded())
        std::erase_if(self.m_program.waiting, [&](const auto& each) { return each.get() == &self; });
    return ListStatus::Normal;
}

void ListProgramRun::runCommands()
{
    m_hasBegunCommands = true;
    CCmdThroat& throat = *GetActiveCmdThroat();
    // A command may close the drawing, and then the throat, the record and the prompt below must
    // not be touched.
    DestroyedDocWatcher drawing;
    drawing.setDocToWatch(throat.GetZrDocument(), true);
    CretinInfo& record = throat.programs().mainRecord();
    CommandStackItem& prompt = *throat.commandStack()->item(0);
    // The main record is tied to the prompt, the lowest item of the stack, and pushed before
    // anything is queued. Behind the commands all this is taken back in the opposite order.
    record.item = &prompt;
    record.active = true;
    prompt.setAssociatedCretin(&record);
    throat.programs().PushRunningInfo(&record);
    if (queueAnswers())
        runQueuedCommands(record);
    if (drawing.isDestroyed())
        return; // and the records with it
    record.PopRunningInfo();
    prompt.setAssociatedCretin(nullptr);
    record.active = false;
    record.item = nullptr;
}

bool ListProgramRun::answerOpenCommand()
{
    CCmdThroat& throat = *GetActiveCmdThroat();
    CretinInfo& record = throat.programs().mainRecord();
    // Answers can be queued only for a command whose own callback has returned, on a record that
    // is tied to an item. Otherwise evaluate tries the other ways out.
    if (!record.item || record.item->coroutineState() != CallbackReturned)
        return false;
    record.item->setCoroutineState(CallbackRuns); // as if the earlier run had gone on
    // The record is pushed only for the queueing. The command reads the answers later, after this
    // call has returned.
    throat.programs().PushRunningInfo(&record);
    const bool isQueued = queueAnswers();
    record.PopRunningInfo();
    if (isQueued)
        GetDocGlobals()->setProgramInput(ProgramInput::Supplies);
    return isQueued;
}

bool ListProgramRun::leaveCommandOfUser()
{
    // This serves only a run that has paused in cancelCommand. As m_isCancelled isn't set, the
    // program sees that its cancel has succeeded.
    if (!std::exchange(m_cancelsItself, false))
        return false;
    m_program.cancelsUser = true; // it ends behind the expression, which goes on
    resume();
    return true;
}

void ListProgramRun::refuseCommands()
{
    // It is set before cancel, because the program goes on running in there and may ask why it
    // gets no commands.
    m_isRefused = true;
    cancel();
}

// --- One drawing's programs ---

namespace
{
constexpr int firstCommandCode = 1000;       // behind those of the core's own functions
constexpr long stackForCommands = 6'000'000; // what a program calls runs on its stack

// A function that a module has defined, see zredDefun.
struct ModuleFunction : HostFunction {
    using HostFunction::HostFunction;
    Value run(Interpreter& interpreter, Arguments arguments) const override
    {
        // The module gets one chain with the name first and the arguments behind it. If a value
        // has no typed form the module isn't called at all.
        ListBuilder call;
        call.add(name);
        for (const Value& each : arguments)
            call.add(each);
        const ValueList list = typedItems(call.take());
        if (!list)
            return interpreter.fail(Message::ValuesNotTaken, name);
        resbuf* result = nullptr;
        const int status = zredInvoke(list.get(), &result);
        // The result belongs to this method and is freed after valueOf has made a value of it.
        const ValueList kept(result);
        return status == ListStatus::Normal ? valueOf(result, interpreter)
                                            : interpreter.fail(Message::FunctionFailed, name);
    }
};

// A command C:NAME that somebody calls as a function.
int runDefinedCommand()
{
    ListProgram& program = *currentListProgram();
    // The code leads back to the place in the list: 1002 - 1000 = 2 is the third command. The
    // value is looked up now, so a function that was defined anew is the one that runs.
    const Value function =
        program.commands[static_cast<std::size_t>(zredGetFunCode() - firstCommandCode)]->value;
    const auto value =
        program.evaluate([&program, function] { return program.interpreter.call(function, {}); });
    const bool hasFailed = value && value->isFailure();
    if (hasFailed)
        program.handleFailure();
    return hasFailed ? functionFailed : functionDone;
}
} // namespace

void defineCoreFunction(const ZrString& name, int code, int (*run)())
{
    // A definition belongs to the application that is current. The core steps in for the two
    // calls, so that it doesn't fall to whichever module happens to be running, and the caller is
    // put back.
    RxZDSAppTableEntryType* const caller = setGApp(coreApplication());
    zredDefun(name, code);
    zredRegFunc(run, code);
    setGApp(caller);
}

namespace
{
struct ProgramOfDrawing {
    ProgramOfDrawing() = default;
    // Others may still hold the program, such as an expression that closes its own drawing. They
    // keep the object but see by this flag that it must do nothing more.
    ~ProgramOfDrawing() { shared->isAbandoned = true; }
    ProgramOfDrawing(const ProgramOfDrawing&) = delete;
    ProgramOfDrawing& operator=(const ProgramOfDrawing&) = delete;

    const std::shared_ptr<ListProgram> shared = std::make_shared<ListProgram>();
};
} // namespace

std::shared_ptr<ListProgram> sharedListProgram()
{
    ZrDocGlobals* const document = GetDocGlobals();
    return document ? document->part<ProgramOfDrawing>().shared : nullptr;
}

ListProgram* currentListProgram()
{
    // The shared pointer made here goes at once, so the plain one is good only as long as the
    // document holds the program.
    return sharedListProgram().get();
}

// Built-in commands come before those of list programs: whoever types the name gets the other one. Variables
// come after them.
static void tellIfNeverTyped(const ZrString& function)
{
    if (!function.starts_with(L"C:"))
        return;
    const ZrString name = function.substr(2);
    const ZrEdCommand* const global = commandRegistry()->lookupGlobalCmd(name.c_str());
    const ZrEdCommand* const other = global ? global : commandRegistry()->lookupLocalCmd(name.c_str());
    // Commands that stand for a variable are left out, because list programs come before them and
    // the new function can be typed.
    if (other && !Command::isAutoSetvarCommand(other))
        say(Message::NameIsTaken, name, ZrString(name).makeLower());
}

ListProgram::ListProgram()
{
    for (const auto table : {inputFunctions(), objectFunctions(), selectionFunctions(), tableFunctions(),
                             geometryFunctions(), screenFunctions(), editorFunctions()})
        interpreter.add(table);
    // The value is a single backslash, which makes a command wait for the user.
    interpreter.symbol(L"PAUSE")->value = Value(L"\\");
    // The interpreter gets the stack less 6,000,000 bytes, so it stops too deep a recursion while
    // the functions it calls still have room.
    interpreter.setStackSize(static_cast<long>(zr::Coroutine::stackSize()) - stackForCommands);
    // The flag is asked first, so a closed drawing's program stops without a question to the core.
    interpreter.isStopped = [this] { return isAbandoned || zredUsrBrk(); };
    interpreter.onFailure = [this](const Failure& failure) {
        if (!isAbandoned)
            tellFailure(failure);
    };
    interpreter.print = [](const ZrString& text) { aprint(text); };
    interpreter.findFunction = [](const Symbol& symbol) {
        return isListFunction(symbol.name) ? Value(Kind::Function, new ModuleFunction(symbol.name)) : Value();
    };
    interpreter.onDefined = [this](Symbol& symbol) {
        const bool isCalledByName = symbol.name.starts_with(L"C:") || symbol.name.starts_with(L"S::");
        // A symbol already in the list keeps its code when it is defined anew; only its value has
        // changed. Places in the list must not move, as the codes are counted from them.
        if (!isCalledByName || std::ranges::find(commands, &symbol) != commands.end())
            return;
        commands.push_back(&symbol);
        tellIfNeverTyped(symbol.name);
        // The symbol has been added just before, so the first one gets 1000 + 1 - 1 = 1000.
        defineCoreFunction(symbol.name, firstCommandCode + static_cast<int>(commands.size()) - 1,
                           runDefinedCommand);
    };
}

std::optional<Value> ListProgram::evaluate(ListProgramRun::Code code)
{
    std::unique_ptr<ListProgramRun> run;
    try {
        run = std::make_unique<ListProgramRun>(*this, std::move(code));
    } catch (const std::bad_alloc&) {
        return interpreter.fail(Message::NoMemoryLeft);
    }
    // Only the outermost program notes the count, so that handleFailure sees mistakes made in
    // nested ones as well.
    if (!running && waiting.empty())
        mistakesBefore = mistakesMade();
    run->resume();
    // The code may have closed its drawing, so this comes before the throat is asked for.
    if (isAbandoned)
        return interpreter.fail(L"");
    // A paused program has three ways on. With no command open its commands run here until it is
    // through. With one open that takes answers, the run is moved to the waiting list and the
    // caller gets no value. Otherwise only a cancel of the user's command is granted, and any
    // other request is refused below.
    if (!run->hasEnded() && GetActiveCmdThroat()->commandStack()->depth() == 0)
        run->runCommands();
    else if (!run->hasEnded() && run->answerOpenCommand()) {
        waiting.push_back(std::move(run));
        return {};
    }
    while (!isAbandoned && !run->hasEnded() && run->leaveCommandOfUser())
        ;
    if (isAbandoned)
        return interpreter.fail(L"");
    if (!run->hasEnded())
        run->refuseCommands();
    return run->takeValue();
}

namespace
{
// What a program does at its end happens in its own drawing, although the user has turned to another one.
class EndsInOwnDrawing
{
public:
    // The throat is remembered here, since the active one may be another by the time of the
    // destructor. The mark is taken back there only if the drawing still exists.
    EndsInOwnDrawing() : m_throat(*GetActiveCmdThroat())
    {
        m_drawing.setDocToWatch(m_throat.GetZrDocument(), true);
        m_throat.setLispFailing(true);
    }
    ~EndsInOwnDrawing()
    {
        if (!m_drawing.isDestroyed())
            m_throat.setLispFailing(false);
    }
    EndsInOwnDrawing(const EndsInOwnDrawing&) = delete;
    EndsInOwnDrawing& operator=(const EndsInOwnDrawing&) = delete;

private:
    CCmdThroat& m_throat;
    DestroyedDocWatcher m_drawing;
};
} // namespace

void ListProgram::tellFailure(const Failure& failure)
{
    const EndsInOwnDrawing here;
    ZrString reason = failure.reason;
    // An empty reason or a stop that the program wanted isn't counted as a mistake.
    if (!reason.empty() && !failure.isStop)
        noteMistake();
    const Value own = interpreter.symbol(L"*ERROR*")->value;
    if (own.kind() == Kind::Function) {
        const Value text(reason);
        // The program's own *ERROR* gets the reason as its only argument, and when it succeeds
        // nothing more is said. If it fails itself, both reasons are joined: "first" and "second"
        // are told as "first. second".
        if (!interpreter.call(own, {&text, 1}).isFailure())
            return dropUnfinishedBlock();
        if (const ZrString ownReason = interpreter.takeFailure().reason; !ownReason.empty())
            reason += (reason.empty() ? L"" : L". ") + ownReason;
    }
    if (!reason.empty())
        sayLine(Message::ProgramFailed, reason);
    dropUnfinishedBlock();
}

// Most have been told where they happened; some came to nobody's call.
void ListProgram::handleFailure()
{
    // The failure is taken out of the interpreter even if the drawing has gone, so it doesn't stay
    // for the next program.
    const Failure failure = interpreter.takeFailure();
    if (isAbandoned)
        return;
    // A wanted stop ends scripts only if mistakes were counted since the outermost program began;
    // other failures end them if they have a reason.
    if (failure.isStop ? mistakesBefore != mistakesMade() : !failure.reason.empty())
        stopScripts();
    if (failure.isTold)
        return;
    // Telling runs as a program of its own, because *ERROR* may call commands. The failure is
    // captured by value, as that run may have to wait and outlive this call.
    const auto told = evaluate([=, this] {
        const Interpreter::HoldFailures alone(interpreter);
        tellFailure(failure);
        return Value();
    });
    if (told && told->isFailure() && !isAbandoned) // no program runs at all, for want of memory
        sayLine(Message::ProgramFailed, interpreter.takeFailure().reason);
}

// For an installed client: not which file it was, but of what kind.
static void recordLoaded(const ZrString& path, bool isLoaded)
{
    UsageRecord record(L"WLispLoaded", L"WLispLoaded");
    const std::filesystem::path file = zr::toUtf8(path);
    std::error_code error;
    if (!record)
        return;
    record.add(L"AFileExtension", ZrString(zr::fromUtf8(file.extension().string())).makeUpper());
    // This form of file_size throws nothing; a size that can't be read is recorded as -1.
    record.add(L"AFileSize", ZrString::format(L"%lld", static_cast<long long>(file_size(file, error))));
    record.add(L"ALoadSuccessful", isLoaded ? L"True" : L"False");
    record.add(L"AFromTrustedPath", isTrustedFile(path) ? L"User" : L"None");
}

// The user's own come first, whatever they end in. Files without an ending in the program's folder are no
// list programs.
bool findListFile(const ZrString& name, ZrString& path)
{
    // For "hut" both hut and hut.lsp are looked for by exact name in one search, and only if
    // neither is found does the second search try the ending.
    ZrArray<ZrString> names{name, name + L".lsp"}, paths;
    if (!MainSearchPath::FindExactNameMulti(names, paths, searchForCode() | SearchFlag::SkipLast))
        return MainSearchPath::FindAlternateExtension(name, L"lsp", path, searchForCode());
    path = paths.first();
    return true;
}

LoadResult loadListFile(ListProgram& program, const ZrString& name, Value& value)
{
    ZrString path, text;
    if (!findListFile(name, path))
        return LoadResult::Missing;
    // The question comes before the file is opened, so a refused file isn't even read.
    if (!zrrxHooks().mayLoad(path))
        return LoadResult::Refused;
    if (!readTextFile(path, text))
        return LoadResult::Missing;
    ListBuilder forms;
    // From "/a/b/hut.lsp" the last slash is at 4, so the name starts at 5: "hut.lsp".
    const ZrString file = path.substr(path.rfind(L'/') + 1);
    const Reading reading = program.interpreter.read(text, forms, file);
    // The whole text is read before anything is evaluated, so a file with a wrong parenthesis has
    // no effect in part. The failure stays in the interpreter, where handleFailure takes it.
    if (reading.state != Reading::State::Done) {
        program.interpreter.fail(reading.state == Reading::State::Wrong ? Message::ParenthesisTooMany
                                                                        : Message::ParenthesisMissing,
                                 path, reading.line);
        return LoadResult::Failed;
    }
    value = program.interpreter.evaluateAll(forms.take());
    recordLoaded(path, !value.isFailure());
    return value.isFailure() ? LoadResult::Failed : LoadResult::Loaded;
}
