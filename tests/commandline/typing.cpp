/*
 * Types at the command line as a user or a script would, and checks the prompt, what was said and
 * the drawing. Scripts are written to a folder of the tests' own and opened from inside a command,
 * so they are read after that command ends. A blank or a line break ends an answer, and an empty
 * answer ends a command or begins the last one again, so the exact blanks in the typed texts
 * matter. Further tests cover interruption, recall and completion, Lisp input and shell commands.
 */
#include "requests/last_point.h"
#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include <chrono>
#include <cmath>
#include <numbers>

#include "documents/ZrApDocManager.h"
#include "host/application.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/Seat.h"
#include "programs/shell.h"
#include "programs/shell_commands.h"
#include "registry/ZrPgpDoc.h"
#include "runtime/utf8.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

using Typing = Drafting;

TEST_F(Typing, ScriptsAnswerCommandsUntilTheyEnd)
{
    // The blank after "6,1" ends that point, so the line break is an empty answer and ends LINE.
    // Without the blank, the second LINE would be taken as an answer to the first.
    const ZrString script =
        zr::fromUtf8(ownHome.write("draws.scr", "; two lines\nLINE 1,1 5,5 6,1 \nLINE 2,2"));
    inCommand([&] { GetActiveCmdThroat()->scriptControl()->open(script, false); });
    EXPECT_TRUE(hasSaid("Next point or [Undo]: 6,1"));
    EXPECT_EQ(prompt(), "First point: 2,2"); // the last line has no end
    // The first line break completes the "2,2" that the script left in the line.
    type("\n7,7\n\n");
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Typing, ABlankAtTheEndOfALineOfAScriptBeginsTheCommandAgain)
{
    // Each of the first two lines ends with a blank, which completes the radius, and a line break,
    // which then starts CIRCLE again. The third has no such blank, so the expression after it
    // comes at the command prompt and counts 3 circles.
    const ZrString script = zr::fromUtf8(ownHome.write(
        "list.scr",
        "CIRCLE 0,0 1 \n5,0 2 \n@4<90 3\n(strcat \"drawn: \" (itoa (sslength (ssget \"X\"))))\n"));
    inCommand([&] { GetActiveCmdThroat()->scriptControl()->open(script, false); });
    EXPECT_TRUE(hasSaid("\"drawn: 3\""));
}

TEST_F(Typing, SaysWhereAScriptIsWrong)
{
    const ZrString script =
        zr::fromUtf8(ownHome.write("wrong.scr", "; a comment\nLINE 1,1\n5,x\nFOO\nLINE 7,7\n"));
    inCommand([&] { GetActiveCmdThroat()->scriptControl()->open(script, false); });
    // The comment counts as a line, which makes "5,x" the third.
    EXPECT_TRUE(hasSaid("wrong.scr stops in line 3"));
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    // The empty answer ends the LINE that was left open, and RESUME goes on behind the wrong line,
    // not at it.
    type("\nRESUME\n");
    EXPECT_TRUE(hasSaid("wrong.scr stops in line 4"));
    EXPECT_EQ(prompt(), "Command: ");
    // The rest of the script starts LINE again, the empty line ends it, and the second RESUME
    // finds nothing.
    type("RESUME\n\nRESUME\n"); // it has ended
    EXPECT_TRUE(hasSaid("No script waits"));
}

TEST_F(Typing, ScriptsStopBehindProgramsThatFail)
{
    const ZrString script = zr::fromUtf8(
        ownHome.write("programs.scr", "(defun leave () (exit))\n(leave)\n(no-such-program)\n(setq a 1))\n"
                                      "(defun c:bad () (/ 1 0))\nBAD\n"
                                      "POINT 1,1\n"));
    inCommand([&] { GetActiveCmdThroat()->scriptControl()->open(script, false); });
    EXPECT_TRUE(hasSaid("programs.scr stops in line 3"));
    type("RESUME\n");
    EXPECT_TRUE(hasSaid("programs.scr stops in line 4"));
    type("RESUME\n");
    EXPECT_TRUE(hasSaid("programs.scr stops in line 6"));
    type("RESUME\n");
    EXPECT_TRUE(hasSaid("POINT"));
}

TEST_F(Typing, IsHeardWhileALongTextIsTypedForTheUser)
{
    constexpr int count = 1000;
    std::wstring points;
    for (int i = 0; i < count; ++i)
        points += L"POINT 0,0 ";
    host().driver().then([&] {
        // Escape is waiting before the text is sent, so it has to be noticed while the points are
        // being drawn.
        zr::Seat::get().typeKey(zr::Key::Escape);
        zr::Seat::get().moveClock(1000);
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), points.c_str());
    });
    type("");
    EXPECT_EQ(prompt(), "Command: ");
    type("SELECT ALL\n\n");
    // How many points were drawn before the stop is left open. It must not be the full number.
    EXPECT_FALSE(hasSaid("1000 found"));
}

TEST_F(Typing, StopsAScriptWhoseCommandTheUserInterrupts)
{
    const ZrString script = zr::fromUtf8(ownHome.write("waits.scr", "LINE 1,1\n"));
    inCommand([&] {
        CCmdThroat& throat = *GetActiveCmdThroat();
        throat.scriptControl()->open(script, false);
        // The break comes after the script was opened but before any of it was read. The script is
        // put aside rather than lost, so RESUME runs it from the start.
        throat.set_brkflg(1); // Escape, while the command works
        zr::sleep(1000);
        EXPECT_TRUE(throat.usrbrk());
    });
    EXPECT_EQ(prompt(), "Command: ");
    type("RESUME\n");
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    type("\n");
}

TEST_F(Typing, EditsRecallsAndCompletesTheLine)
{
    using namespace zr;
    set(L"INPUTHISTORYMODE", 0);
    type("LINE\n1,1\n\n");
    EXPECT_EQ(said(), "Command: LINE\nFirst point: 1,1\nNext point or [Undo]:\n");
    // The cases build on each other: Escape empties the line but keeps the place in the history.
    // Two steps up lead to LINE, and so one step down in the next case gives "1,1".
    const struct {
        std::vector<int> keys;
        const char* typed;
        const char* line;
    } cases[] = {
        {{Key::Up, Key::Up}, "", "LINE"},
        {{Key::Down}, "", "1,1"},
        {{Key::Backspace, Key::Left, Key::Delete}, "CIRC", "CI"},
        {{Key::Home, Key::Delete, Key::End, Key::Backspace}, "XUNDOX", "UNDO"},
        {{Key::Tab}, "UNDEF", "UNDEFINE"},
        {{Key::Tab, Key::Tab}, "UNDEF", "UNDEF"}, // after the last one comes what was typed
    };
    for (const auto& [keys, typed, line] : cases) {
        type(typed);
        for (const int each : keys)
            key(each);
        EXPECT_EQ(prompt(), std::string("Command: ") + line);
        key(Key::Escape);
    }
    type("LINE\n2,2\nU");
    // While a command asks, Tab completes the keywords of its prompt, not command names.
    key(Key::Tab);
    EXPECT_EQ(prompt(), "Next point or [Undo]: Undo");
    cancel();
    set(L"INPUTHISTORYMODE", 15);
}

TEST_F(Typing, BlanksEndWhatStandsOutsideOfBracketsAlsoWhenTheLineWasEdited)
{
    type("(list \"a b");
    // Four letters back remove b, the blank, a and the quote. The open quote must be forgotten
    // with them, while the bracket still counts, so the blank in "1 2" ends nothing.
    for (int letters = 0; letters < 4; ++letters)
        key(zr::Key::Backspace);
    type("1 2");
    EXPECT_EQ(prompt(), "Command: (list 1 2");
    // Once the bracket is closed, the blank behind it ends the input.
    type(") ");
    EXPECT_EQ(prompt(), "Command: ");

    type("LINE 0,0 @0,(* 400 0.5)\n"); // 400 was a length towards the pointer
    EXPECT_TRUE(hasSaid("@0,(* 400 0.5)\nGive a point"));
    // The empty answer ends LINE. "0 found" shows that the refused point has drawn nothing.
    type("\nLIST ALL \n");
    EXPECT_TRUE(hasSaid("0 found"));
}

TEST_F(Typing, ReadsAProgramOfOneLongLineOnce)
{
    std::string line = "(length '(";
    // 13 characters each, 780,000 in all. Reading the line from its start again at each blank
    // would take time that grows with the square of the length.
    for (int i = 0; i < 60000; ++i)
        line += "(10 1.0 2.0) ";
    // The real clock, since the tests move the program's own clock as they like.
    const auto start = std::chrono::steady_clock::now();
    type(line + "))\n");
    EXPECT_TRUE(hasSaid("\n60000\n"));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // it takes less than one
}

TEST_F(Typing, RecallsWhatFitsThePrompt)
{
    using namespace zr;
    newDrawing();
    type("LINE\n1,2\n3,4.5\n\nCIRCLE\n");
    // At a question for a point, earlier points are offered and the commands between them are
    // passed over.
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with(": 3,4.5"));
    key(Key::Up);
    key(Key::Up); // there are no more
    EXPECT_TRUE(prompt().ends_with(": 1,2"));
    // The first line break accepts the recalled 1,2 as the centre, and 5 becomes the radius.
    type("\n5\nCIRCLE\n7,7\n");
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with(": 5"));
    key(Key::Escape); // the value goes first
    EXPECT_TRUE(prompt().ends_with("<5.0000>: ")) << prompt();
    key(Key::Escape);
    type("CIRCLE\n'ORTHO\n\n"); // a command in between changes nothing
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with(": 7,7"));
    type("\n");
    key(Key::Up);
    // Going down past the newest entry gives back the empty line.
    key(Key::Down);
    EXPECT_TRUE(prompt().ends_with(": "));
    type("2\n");
    // CIRCLE was typed several times in a row but counts once, or three steps would not reach
    // LINE.
    for (int steps = 0; steps < 3; ++steps)
        key(Key::Up);
    EXPECT_EQ(prompt(), "Command: LINE");
    key(Key::Escape);
}

TEST_F(Typing, RecallsPointsAsTheDrawingWritesThemWithAllTheirDigits)
{
    using namespace zr;
    type("LINE\n0,0\n3<30\n\nMOVE\n");
    // The points just drawn are no answer to a question for objects, so the line stays empty.
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with("objects: ")) << "no answer to another question: " << prompt();
    key(Key::Escape);
    type("LINE\n");
    key(Key::Up);
    // 3<30 is 3 * cos 30° = 2.598076... and 3 * sin 30° = 1.5, shown with four decimals.
    EXPECT_TRUE(prompt().ends_with(": 2.5981,1.5000")) << prompt();
    type("\n\n");
    // The recalled point keeps its full value. Read from the text 2.5981, it would be off by about
    // 0.00002, far more than is allowed here.
    EXPECT_NEAR(lastInputPoint().x, 3 * std::cos(std::numbers::pi / 6), 1e-14);
}

TEST_F(Typing, MarksRecalledPointsAndKeepsThoseOfEachSheetApart)
{
    using namespace zr;
    newDrawing();
    type("LINE\n5,5\n6,6\n\nLINE\n");
    const Imvel::Image before = picture();
    key(Key::Up);
    // The recalled point is marked in the drawing, and leaving it must restore the picture to the
    // last pixel.
    EXPECT_GT(differentPixels(before, picture()), 20);
    key(Key::Down);
    EXPECT_EQ(picture(), before);
    key(Key::Up);
    type("\n\n");
    type("-LAYOUT Set Layout1\nLINE\n");
    // The new sheet has no points yet, so nothing is offered, and the 3,3 drawn there must not
    // appear in the model afterwards.
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with(": ")) << prompt();
    type("2,2\n3,3\n\nMODEL\nLINE\n");
    key(Key::Up);
    EXPECT_TRUE(prompt().ends_with(": 6,6")) << prompt();
    cancel();
}

TEST_F(Typing, LeavesNothingBehindWhenItIsCancelled)
{
    type("CIRCLE\nabc");
    key(zr::Key::Escape);
    EXPECT_TRUE(hasSaid(": abc\n*Cancel*\n"));
    EXPECT_EQ(prompt(), "Command: ");
    // Tab comes on the emptied line, where nothing of the cancelled "abc" may be completed or
    // reported.
    key(zr::Key::Tab);
    type("\n");
    EXPECT_FALSE(hasSaid("available"));
    cancel();
}

TEST_F(Typing, RunsProgramsOfAliasFiles)
{
    const std::string folder = ownHome.folder;
    type("SHELL\nprintf one > " + folder + "/told\n");
    EXPECT_EQ(ownHome.read("told"), "one");
    type("SH\nno_such_program 2> /dev/null\n");
    EXPECT_TRUE(hasSaid("no such program"));
    // $$ is the shell's own process number, so the shell itself is killed and ends by a signal
    // instead of returning a value.
    type("SH\nkill -9 $$\n");
    EXPECT_TRUE(hasSaid("ended with an error"));
    type("SH\n");
    cancel();
    EXPECT_EQ(prompt(), "Command: ");

    const ZrPgpShellCommand print{L"PRINT", L"printf %s > " + zr::fromUtf8(folder) + L"/told",
                                  WShell::kWaits | ZrPgpShellCommand::kQuotes};
    // The apostrophe, the semicolon and $( ) would each mean something to the shell. With kQuotes
    // the text has to arrive in the file letter for letter.
    inCommand([&] { runShellCommand(print, L"it's; $(nothing)"); });
    EXPECT_EQ(ownHome.read("told"), "it's; $(nothing)");
}
