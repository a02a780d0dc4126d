/*
 * Plays whole sessions: typed text goes through the command loop, and a test looks at the journal,
 * the prompt and what was said. The fixture registers a few small commands in the group TEST and a
 * reactor, and both write to the same journal, so a single list shows how notices and commands
 * interleave. Input is handled while type or cancel runs, so results are read after them. Whatever
 * a test adds beyond the fixture's own commands it has to undo itself if it would disturb others.
 */
#include <algorithm>

#include "host/application.h"
#include "modules/commands/program_input.h"
#include "support/Drafting.h"

#include "commandloop/help.h"
#include "commandloop/program_input.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrAxDocLock.h"
#include "input/CZrGetUserInput.h"
#include "notices/ZrEditorImp.h"
#include "pal/messages.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "requests/prompts.h"
#include "runtime/modules.h"
#include "scripting/external_help.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{

// Global because commands are plain functions that can carry no state of their own. SetUp empties
// it.
std::vector<std::string> journal;

void write(const std::string& what)
{
    journal.push_back(what);
}

// Cuts every character down to one byte, which is enough for the plain names and answers used
// here. The text must not be null.
std::string narrow(const wchar_t* text)
{
    std::string result;
    for (; *text; ++text)
        result += static_cast<char>(*text);
    return result;
}

// Writes the notices around commands into the journal.
struct Reporter : ZrEditorReactorEx {
    void commandWillStart(const wchar_t* name) override
    {
        write(narrow(name) + " starts");
        // The start is written first, so a refused command still appears in the journal.
        if (vetoes)
            veto();
    }
    void commandEnded(const wchar_t* name) override { write(narrow(name) + " ended"); }
    void commandCancelled(const wchar_t* name) override { write(narrow(name) + " cancelled"); }
    void menuMacroWillStart(const wchar_t* macro) override { write(narrow(macro) + " starts"); }
    void menuMacroEnded(const wchar_t* macro) override { write(narrow(macro) + " ended"); }
    void menuMacroCancelled(const wchar_t* macro) override { write(narrow(macro) + " cancelled"); }
    // While this is set, any command that is about to start is refused.
    bool vetoes = false;
};

void greets()
{
    write("hello");
}

// Asks until the answer is empty or cancelled. The last answer is written as well: an empty text
// after Enter, "nothing" after Escape.
void asks()
{
    CZrCoreInput input;
    do {
        prompt(L"\nWhat? ");
        input.getdat(0, nullptr);
        write(cancel() ? "nothing" : narrow(input.inputBuf()));
    } while (!cancel() && !input.inputBuf().empty());
}

class Session : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // Comes after the base's SetUp, so the journal starts empty for the test.
        journal.clear();
        commandRegistry()->addCommand(L"TEST", L"GREET", L"GREET", CommandFlag::Transparent, greets);
        // Has no Transparent flag, so it can't run inside another command.
        commandRegistry()->addCommand(L"TEST", L"ASK", L"ASK", 0, asks);
        // Begins like ASK but only says hello, so a mix-up of the two names would show in the
        // journal.
        commandRegistry()->addCommand(L"TEST", L"ASKMORE", L"ASKMORE", CommandFlag::Transparent, greets);
        ZrEditorImp::zrEditorObj()->addReactor(&reporter);
    }
    void TearDown() override
    {
        // The reporter is a member and has to leave the editor before it is destroyed.
        ZrEditorImp::zrEditorObj()->removeReactor(&reporter);
        commandRegistry()->removeGroup(L"TEST");
        Drafting::TearDown();
    }

    using Journal = std::vector<std::string>;
    Reporter reporter;
};

} // namespace

TEST_F(Session, TellsThatNobodyKnowsAName)
{
    type("FOO\n");
    EXPECT_TRUE(hasSaid("Unknown command \"FOO\""));
    EXPECT_EQ(zredCommandActive(), 0);
}

// The second Enter comes at an empty command line and runs GREET again, with a full set of
// notices.
TEST_F(Session, EnterRepeatsTheLastCommandBetweenItsNotices)
{
    type("GREET\n\n");
    EXPECT_EQ(journal,
              (Journal{"GREET starts", "hello", "GREET ended", "GREET starts", "hello", "GREET ended"}));
}

// The other two texts were meant as answers to GREET. If they weren't dropped with it, the journal
// would also show that ASK starts.
TEST_F(Session, TellsWhatAModuleHoldsBackAndDropsTheAnswers)
{
    reporter.vetoes = true;
    type("(command \"GREET\" \"ASK\" \"ASK\")\n");
    EXPECT_EQ(journal, (Journal{"GREET starts", "GREET cancelled"}));
    EXPECT_TRUE(hasSaid("A module doesn't let GREET run now."));
}

// GREET runs between two questions of ASK, which then goes on. ASK lacks the flag for this, so it
// is refused inside itself and the question stays open.
TEST_F(Session, RunsOneCommandInsideAnother)
{
    type("ASK\none\n'GREET\n");
    EXPECT_EQ(journal, (Journal{"ASK starts", "one", "GREET starts", "hello", "GREET ended"}));
    // Only the outer ASK is left once GREET has ended.
    EXPECT_EQ(activity().commandDepth, 1);
    type("two\n\n");
    EXPECT_EQ(journal.back(), "ASK ended");
    // The last three entries are "two", the empty answer and the end of ASK.
    EXPECT_EQ(journal[journal.size() - 3], "two");
    type("ASK\n'ASK\n");
    EXPECT_TRUE(hasSaid("can't run inside another command"));
    EXPECT_EQ(prompt(), "What? ");
    cancel();
}

// Neither a scale nor a snap's name is a point or an option; they are answers all the same.
TEST_F(Session, CommandsThatReadTextEndWell)
{
    // Three commands take their answers one after another. A misread answer would leave one of
    // them open and break the pairs of starts and ends.
    type("ZOOM\n2x\n-OSNAP\nEND\nUNDO\n1\n");
    EXPECT_EQ(journal, (Journal{"ZOOM starts", "ZOOM ended", "-OSNAP starts", "-OSNAP ended", "UNDO starts",
                                "UNDO ended"}));
    type("ASK\n'ZOOM\n2x\n");
    EXPECT_FALSE(hasSaid("That isn't valid here."));
    cancel();
}

// Escape ends the question first, so the command can write "nothing" before it is told to be
// cancelled.
TEST_F(Session, EscapeCancelsTheCommand)
{
    type("ASK\none\n");
    cancel();
    EXPECT_EQ(journal, (Journal{"ASK starts", "one", "nothing", "ASK cancelled"}));
    EXPECT_EQ(zredCommandActive(), 0);
}

// MULTIPLE itself ends as soon as it has the name. The empty answer ends the first ASK, and a
// second one starts without being typed and takes "two".
TEST_F(Session, MultipleRepeatsACommandUntilItIsCancelled)
{
    type("MULTIPLE\nASK\none\n\ntwo\n");
    EXPECT_EQ(journal, (Journal{"MULTIPLE starts", "MULTIPLE ended", "ASK starts", "one", "", "ASK ended",
                                "ASK starts", "two"}));
    key(zr::Key::Escape);
    EXPECT_EQ(prompt(), "Command: ");
    type("MULTIPLE\nREGEN\n"); // asks nothing: nothing could end it
    EXPECT_EQ(prompt(), "Command: ");
    newDrawing();
    type("MULTIPLE\n");
    // Closing the drawing has to end the open question as well.
    close(); // while it asks for a name
}

TEST_F(Session, UndefinedCommandsAnswerToTheirDotOnly)
{
    type("UNDEFINE\nLINE\nLINE\n");
    EXPECT_TRUE(hasSaid("Unknown command \"LINE\""));
    type(".LINE\n");
    EXPECT_EQ(prompt(), "First point: ");
    cancel();
    type("REDEFINE\nLINE\nLINE\n");
    EXPECT_EQ(prompt(), "First point: ");
}

TEST_F(Session, UndefineChoosesACommandByItsGroup)
{
    // A second LINE that only says hello, so the journal tells which of the two has run.
    commandRegistry()->addCommand(L"TEST", L"LINE", L"LINE", 0, greets);
    const auto answers = [&](const char* typed) {
        said();
        journal.clear();
        type(typed);
        // True if the module's LINE ran exactly once.
        return std::ranges::count(journal, "hello") == 1;
    };
    // Without a group the built-in LINE is undefined, so the module's answers. The next step
    // undefines that one by its group, and no LINE is left.
    EXPECT_TRUE(answers("UNDEFINE\nLINE\nLINE\n"));
    EXPECT_FALSE(answers("UNDEFINE\nTEST.LINE\nLINE\n"));
    EXPECT_TRUE(hasSaid("Unknown command \"LINE\""));
    EXPECT_TRUE(answers("REDEFINE\nTEST.LINE\nLINE\n"));
    // Gives back the built-in LINE, which was undefined at the start.
    type("REDEFINE\nLINE\n");
}

// While text sent by a program runs, DYNMODE reads as -1, and the user's own value returns
// afterwards.
TEST_F(Session, TakesTextsOfProgramsWithoutBoxesAtThePointer)
{
    set(L"DYNMODE", 3);
    int during = 0;
    // The command has to be a plain function, so its lambda can't capture during and reaches it
    // through a static pointer.
    static int* seen;
    seen = &during;
    commandRegistry()->addCommand(L"TEST", L"LOOK", L"LOOK", 0, [] { *seen = getSysVarInt(L"DYNMODE"); });
    inApplication([] { do_cmd(L"LOOK ", false, false, true, true); });
    EXPECT_EQ(during, -1);
    EXPECT_EQ(variable<int>(L"DYNMODE"), 3);
    set(L"DYNMODE", 0);
    inApplication([&] { EXPECT_EQ(zredSendMenuStringToExecute(document(), L"GREET", true), Zorv::eOk); });
    // Types nothing, but lets the loop run the text that was sent.
    type("");
    EXPECT_EQ(std::ranges::count(journal, "hello"), 1);
    EXPECT_EQ(zredSendMenuStringToExecute(nullptr, L"GREET", true), Zorv::eBadArgument);
}

// The locks are counted: two calls to set them need two to clear them, and one clear too many does
// no harm. What is drawn meanwhile counts as one step for undo.
TEST_F(Session, OtherProgramsHoldTheEditorAsIfACommandRan)
{
    // Counts everything in model space by walking through it.
    const auto lines = [&] {
        int count = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            ++count;
        return count;
    };
    type("LINE 0,0 1,0 \n");
    inApplication([&] {
        ASSERT_TRUE(zredSetOLELock(0, 0));
        ASSERT_TRUE(zredSetOLELock(0, 0));
        EXPECT_NE(zredCommandActive(), 0);
        const ZrAxDocLock lock(database());
        zrdbPostToDb(new ZrDbLine({0, 1, 0}, {1, 1, 0}));
        zrdbPostToDb(new ZrDbLine({0, 2, 0}, {1, 2, 0}));
        EXPECT_TRUE(zredClearOLELock(0));
        EXPECT_NE(zredCommandActive(), 0); // the outer one still holds it
        EXPECT_TRUE(zredClearOLELock(0));
        EXPECT_EQ(zredCommandActive(), 0);
        EXPECT_TRUE(zredClearOLELock(0)); // one too many
    });
    // One line was typed and two were posted under the lock.
    EXPECT_EQ(lines(), 3);
    type("GREET\n");
    EXPECT_EQ(journal.back(), "GREET ended");
    // The first U takes back GREET, the second both posted lines at once, which leaves the typed
    // one.
    type("U\nU\n");
    EXPECT_EQ(lines(), 1);
}

// In a macro a semicolon is Enter and a backslash waits for the user. Here the user's "one"
// answers ASK, the semicolon after the backslash gives the empty answer that ends it, and GREET
// follows. The macro's own notices enclose all of this, and its end is told once.
TEST_F(Session, MacrosWaitForTheUserAndTellTheirEndOnce)
{
    const wchar_t* const macro = L"ASK;\\;GREET;";
    const auto press = [&] {
        host().driver().then([=] { GetActiveCmdThroat()->sendMenuStringToExecute(macro, true, false); });
    };
    press();
    type("one\n");
    EXPECT_EQ(journal, (Journal{"ASK;\\;GREET; starts", "ASK starts", "one", "", "ASK ended", "GREET starts",
                                "hello", "GREET ended", "ASK;\\;GREET; ended"}));
    journal.clear();
    press();
    type("two");
    // The macro is still waiting for the user here, so cancelling ends all of it and is told as
    // its last notice.
    cancel();
    EXPECT_EQ(journal.back(), "ASK;\\;GREET; cancelled");

    // As buttons have them: whatever runs is cancelled first.
    type("ASK\n");
    host().driver().then([] { GetActiveCmdThroat()->sendMenuStringToExecute(L"^C^CGREET;", true, false); });
    type("");
    EXPECT_EQ(journal.back(), "^C^CGREET; ended");
    EXPECT_EQ(prompt(), "Command: ");

    // Again and again, until the user cancels.
    host().driver().then([] { GetActiveCmdThroat()->sendMenuStringToExecute(L"*^C^CASK;", true, false); });
    type("one\n\n");
    // The macro has already started ASK again by now, and clearing the journal hides that start.
    // Answering "two" and Enter ends this round and begins one more, hence a count of 1.
    journal.clear();
    type("two\n\n");
    EXPECT_EQ(std::ranges::count(journal, "ASK starts"), 1);
    key(zr::Key::Escape);
    EXPECT_EQ(prompt(), "Command: ");
}

// Unloading is refused while one of the module's commands waits for an answer, since its code is
// still in use.
TEST_F(Session, ModulesStayWhileTheirCommandsRun)
{
    zrrxAddBuiltInModule(L"busy.zrx", [](ZrRx::AppMsgCode message, void*) {
        if (message == ZrRx::kInitAppMsg)
            commandRegistry()->addCommand(L"BUSY", L"BUSYASK", L"BUSYASK", 0, asks);
        return 0;
    });
    ASSERT_TRUE(zrrxLoadModule(L"busy.zrx", false));
    type("BUSYASK\n");
    EXPECT_FALSE(zrrxUnloadModule(L"busy.zrx"));
    cancel();
    EXPECT_TRUE(zrrxUnloadModule(L"busy.zrx"));
    // The module does nothing when it is unloaded, so its command has to be removed here.
    commandRegistry()->removeGroup(L"BUSY");
}

// Three commands fail in different ways: by an exception, by an open transaction and by an object
// left open. After each, the loop tells what happened and the next command still runs.
TEST_F(Session, ModulesThatFailEndOnlyTheirCommand)
{
    zrrxAddBuiltInModule(L"faulty.zrx", [](ZrRx::AppMsgCode message, void*) {
        const auto open = [] { zrDocManagerPtr()->curDocument()->transactionManager()->startTransaction(); };
        // Throws a plain number for every message but the first, so unloading fails too, with
        // something that isn't a std::exception.
        if (message != ZrRx::kInitAppMsg)
            throw 7;
        commandRegistry()->addCommand(L"FAULTY", L"FORGETS", L"FORGETS", 0, open);
        commandRegistry()->addCommand(L"FAULTY", L"HOLDS", L"HOLDS", 0, [] {
            ZrDbObject* held = nullptr;
            zrdbOpenObject(held, zrDocManagerPtr()->curDocument()->database()->modelSpaceId(),
                           ZrDb::kForRead);
        });
        commandRegistry()->addCommand(L"FAULTY", L"THROWS", L"THROWS", 0, [] {
            // Left open when the exception comes, so the loop has to end the transaction as well
            // as report the error.
            zrDocManagerPtr()->curDocument()->transactionManager()->startTransaction();
            throw std::runtime_error("the plan is wet");
        });
        return 0;
    });
    ASSERT_TRUE(zrrxLoadModule(L"faulty.zrx", false));
    type("THROWS\n");
    EXPECT_TRUE(hasSaid("THROWS of faulty.zrx has failed: the plan is wet."));
    // The transaction that the command left behind is gone.
    EXPECT_EQ(document()->transactionManager()->numActiveTransactions(), 0);
    type("FORGETS\n");
    EXPECT_TRUE(hasSaid("FORGETS has left changes unfinished."));
    EXPECT_EQ(document()->transactionManager()->numActiveTransactions(), 0);
    type("HOLDS\n");
    // The number at the end counts the objects, here the one that HOLDS opened.
    EXPECT_TRUE(hasSaid("HOLDS has left objects open: 1."));
    EXPECT_FALSE(zrrxUnloadModule(L"faulty.zrx")); // it can't end, which is told
    EXPECT_TRUE(hasSaid("faulty.zrx has failed"));
    commandRegistry()->removeGroup(L"FAULTY");
}

// Help and hints depend on what is being asked: inside a command HELP describes that command and
// its question, and at the command line it lists the commands.
TEST_F(Session, HelpKnowsWhatTheUserDoes)
{
    type("LINE\n'HELP\n");
    const std::string help = said();
    EXPECT_NE(help.find("LINE: Straight lines"), std::string::npos) << help;
    EXPECT_NE(help.find("It asks for a point"), std::string::npos) << help;
    cancel();
    type("-ATTEDIT\n");
    EXPECT_EQ(hintForAnswer(), L"Type Y or N");
    // Enter accepts the default, and the next question wants a text instead of Y or N.
    type("\n");
    EXPECT_EQ(hintForAnswer(), L"Type the text");
    cancel();
    type("-HATCH\nP\nU\n45\n1\n"); // "Double hatch <N>: "
    EXPECT_EQ(hintForAnswer(), L"Type Y or N");
    cancel();
    type("HELP\n");
    EXPECT_TRUE(hasSaid("ERASE             Deletes objects"));
    // The c: and the case of the name don't matter: this is found for the command ASK.
    DefineHelpForExternal(L"c:ask", L"ask.html", L"asking", 0);
    type("ASK\n'HELP\n");
    EXPECT_TRUE(hasSaid("ask.html: asking"));
    cancel();
    // 0 says that the entry was removed, 2 that there was none to remove. Showing help that isn't
    // defined gives 1.
    EXPECT_EQ(UndefineHelpForExternal(L"ASK"), 0);
    EXPECT_EQ(UndefineHelpForExternal(L"ASK"), 2);
    EXPECT_EQ(DoHelpForExternal(L"ASK"), 1);
}
