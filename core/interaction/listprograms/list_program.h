// List programs of one drawing: expressions that the user types, files, and the commands that they define.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "lisp/interpreter.h"
#include "runtime/coroutine.h"
#include "runtime/resbuf.h"

struct ListProgram;

// One expression or file that runs. It stands still while the commands that it wants run, and goes on when
// they have used all its answers, even in the middle of a command.
class ListProgramRun
{
public:
    using Code = std::function<zr::lisp::Value()>;
    ListProgramRun(ListProgram& program, Code code);
    ~ListProgramRun();
    ListProgramRun(const ListProgramRun&) = delete;
    ListProgramRun& operator=(const ListProgramRun&) = delete;

    void resume();
    bool hasEnded() const { return m_code.hasEnded(); }
    zr::lisp::Value takeValue() { return std::move(m_value); }

    // From within. False: the user has cancelled the command.
    bool giveToCommands(resbuf* answers);
    bool giveNothing(bool isLast); // where it has nil: no objects, and no other answer either
    bool cancelCommand();          // the one that it has left open, if any

    void runCommands();        // above the prompt, until all have ended
    bool answerOpenCommand();  // that an earlier run has left to the user; false: there is none
    bool leaveCommandOfUser(); // false: it wants to answer that, or has nothing to do with it
    void refuseCommands();     // that it wants while one of the user's asks
    bool isRefused() const { return m_isRefused; }
    bool isAnswerRefused() const { return m_isAnswerRefused; } // the last that it gave

private:
    bool queueAnswers();
    bool leaveFailedCommand();
    void cancel();
    static int goOn(void* run); // when the answers are used up

    ListProgram& m_program;
    zr::lisp::Value m_value;
    zr::Coroutine m_code;
    zr::lisp::CallStack m_stack;
    resbuf* m_answers = nullptr;
    bool m_isCancelled = false;
    bool m_cancelsItself = false;
    bool m_isAlone = false; // nobody runs its commands any more
    bool m_isRefused = false;
    bool m_isAnswerRefused = false;
    bool m_leavesFailedCommand = false;
    bool m_hasBegunCommands = false;
};

struct ListProgram {
    ListProgram();
    bool isAbandoned = false; // its drawing has been closed while it ran: it may do nothing more

    zr::lisp::Interpreter interpreter;
    ZrString unfinishedText;                 // as the user has typed it up to now
    zr::lisp::Value lastAnswer;              // a selection set that nobody else holds lasts until it is taken
    ListProgramRun* running = nullptr;       // whose code runs now; null while commands do
    std::vector<zr::lisp::Symbol*> commands; // C:NAME and S::NAME, by the codes of their functions
    bool isDefined = false;                  // others can call its functions
    bool isStarting = false;                 // what the drawing begins with is evaluated next
    unsigned mistakesBefore = 0;             // see mistakesMade: when it began
    bool cancelsUser = false;                // the command that asked for the expression is to end
    std::vector<std::unique_ptr<ListProgramRun>> waiting; // for the command that they answer

    // Nothing: it goes on with the command that stands open.
    std::optional<zr::lisp::Value> evaluate(ListProgramRun::Code code);
    // A failure goes to the program's own *ERROR*, or the user hears of it.
    void tellFailure(const zr::lisp::Failure& failure);
    void handleFailure(); // when nothing of the program runs any more
};
ListProgram* currentListProgram();                // null: no drawing
std::shared_ptr<ListProgram> sharedListProgram(); // for who runs it: that may close the drawing

bool findListFile(const ZrString& name, ZrString& path);
enum class LoadResult { Loaded, Missing, Refused, Failed };
// Looks along the support path, with ".lsp" where the name has no ending.
LoadResult loadListFile(ListProgram& program, const ZrString& name, zr::lisp::Value& value);

// For the core and for modules, under a code that no other function of the core has.
inline constexpr int functionDone = 1, functionFailed = 2; // its answers
void defineCoreFunction(const ZrString& name, int code, int (*run)());

void startListEvaluator(); // when the program starts

// What programs find in an editor of drawings, beside the functions of every list program.
namespace zr::lisp
{
std::span<const BuiltIn> inputFunctions();
std::span<const BuiltIn> objectFunctions();
std::span<const BuiltIn> selectionFunctions();
std::span<const BuiltIn> tableFunctions();
std::span<const BuiltIn> geometryFunctions();
std::span<const BuiltIn> screenFunctions();
std::span<const BuiltIn> editorFunctions();
} // namespace zr::lisp
