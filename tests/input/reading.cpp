/*
 * Checks how text reaches a waiting command, whether from keys, menu macros or programs that run
 * commands with argument lists. A test starts a command whose body asks a question, then feeds it
 * input; the body writes to variables of the test, which are checked once the command has gone on.
 * The order matters, since input sent before the question would not answer it. Other tests follow
 * the same input to listeners, to collected error messages and to the keys that switch modes.
 */
#include "modules/commands/program_input.h"
#include "modules/prompts/input_errors.h"
#include "support/Drafting.h"
#include "support/lines.h"

#include "database/classic_names.h"
#include "host/application.h"
#include "input/CZrGetUserInput.h"
#include "input/short_questions.h"
#include "input/warnings.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "scripting/selection_sets.h"
#include "throat/CCmdThroat.h"
#include "throat/program_commands.h"

namespace
{

class Reading : public Drafting
{
protected:
    // What one read in a command gives for these keys.
    ZrString read(int mode, std::string_view keys, int* result = nullptr)
    {
        // The command's body fills this through a reference, so the keys must complete the read
        // before the function returns.
        ZrString text;
        inCommand([&] {
            CZrCoreInput input;
            const int length = input.getdat(mode, nullptr);
            // A star stands for a cancelled read, which keeps it apart from an empty answer.
            text = cancel() ? ZrString(L"*") : input.inputBuf();
            if (result)
                *result = length;
        });
        type(keys);
        return text;
    }

    // This hides the fixture's own cancel(), which presses cancel; the global function asks
    // whether the read was cancelled. Tests that want to press it write Drafting::cancel().
    static bool cancel() { return ::cancel(); }
};

struct Journal : ZrEdInputContextReactor {
    std::vector<std::string> entries;

    void beginGetKeyword(Text, int bits, Text) override
    {
        entries.push_back("begin " + std::to_string(bits));
    }
    void endGetKeyword(Status status, const Text& keyword) override
    {
        // Characters are narrowed one by one, which is enough for keywords in plain ASCII.
        const ZrString text = keyword;
        entries.push_back("end " + std::to_string(status) + ' ' + std::string(text.begin(), text.end()));
    }
};

} // namespace

TEST_F(Reading, EndsWhereTheKindOfTextDoes)
{
    int length = 0;
    EXPECT_EQ(read(StringMode::Field, "one two\n"), L"one");
    // An expression is read up to its closing bracket, spaces included, and its value is the
    // answer; what follows it is not part of the field.
    EXPECT_EQ(read(StringMode::Field, "(strcat \"a b\" \"c\") nothing\n"), L"a bc");
    EXPECT_EQ(read(StringMode::Field, "\"a b\"\n", &length), L"a b");
    // The quotes are taken off before the length is counted.
    EXPECT_EQ(length, 3);
    EXPECT_EQ(read(StringMode::Line, "one two\n"), L"one two");
    EXPECT_EQ(read(StringMode::NonBlankLine, "one two\n"), L"one two");
    // A blank as the first key ends this kind of read at once, without Enter.
    EXPECT_EQ(read(StringMode::NonBlankLine, " "), L"");
    // The backspace removes the b before the line is handed over.
    EXPECT_EQ(read(StringMode::Line, "ab\bc\n"), L"ac");
}

TEST_F(Reading, CutsOnlyTheOldBufferOfALongText)
{
    std::size_t whole = 0, old = 0;
    inCommand([&] {
        CZrCoreInput input;
        input.getdat(StringMode::Line, nullptr);
        whole = input.inputBuf().size();
        // The old buffer tbfr holds at most 2048 characters, while inputBuf() keeps all 3000, so
        // long answers must be taken from the input object.
        old = ZrString(tbfr).size();
    });
    type(std::string(3000, 'x') + "\n");
    EXPECT_EQ(whole, 3000u);
    EXPECT_EQ(old, 2048u);
}

TEST_F(Reading, TellsListenersAboutKeywords)
{
    Journal journal;
    int status = 0;
    inCommand([&] {
        currentInputPointManager()->addInputContextReactor(&journal);
        // Names before the underscore are what the user types, those after it the global ones.
        // "of" fits the second local name, so the status is 2 and listeners hear "Open".
        CZrGetUserInput input(InputControl::MatchKeywords, L"Zu Offen _ Closed Open");
        status = input.GetKeyword();
    });
    type("nothing\n");
    EXPECT_TRUE(hasSaid("Choose one of the options"));
    type("of\n");
    EXPECT_EQ(status, 2);
    // The refused answer adds no entry: listeners hear one beginning and one end for the whole
    // question.
    EXPECT_EQ(journal.entries, (std::vector<std::string>{"begin 1", "end -5005 Open"}));
}

TEST_F(Reading, AsksWhichOfTwoOptions)
{
    int status = 0;
    inCommand([&] { status = CZrGetUserInput(InputControl::MatchKeywords, L"LAyer LType").GetKeyword(); });
    // A single l begins both words, so the user is asked again; lt fits only the second, which
    // gives 2.
    type("l\n");
    EXPECT_NE(prompt().find("LAyer or LType?"), std::string::npos) << prompt();
    type("lt\n");
    EXPECT_EQ(status, 2);
}

TEST_F(Reading, AsksUntilTheAnswerIsYesOrNo)
{
    bool answer = false;
    // With -1 an empty answer decides nothing and the question is repeated; with 1 below, Enter
    // means yes.
    inCommand([&] { answer = yorn(L"Go on? ", -1); });
    EXPECT_NE(prompt().find("Go on? "), std::string::npos);
    type("\nperhaps\ny\n");
    EXPECT_TRUE(answer);
    inCommand([&] { answer = yorn(L"Go on? ", 1); });
    type("\n");
    EXPECT_TRUE(answer);
    inCommand([&] { answer = yorn(L"Go on? ", 1); });
    Drafting::cancel();
    // Cancelling counts as no, even where Enter would have meant yes.
    EXPECT_FALSE(answer);
}

TEST_F(Reading, LetsTheUserAnswerWhereAMacroPauses)
{
    ZrString answers[3];
    inCommand([&] {
        for (ZrString& answer : answers)
            CZrCoreInput().gfield(answer);
    });
    // The blank and the semicolon end the first and the last answer. The backslash hands the
    // middle one to the user, and the macro goes on after it.
    host().driver().then([] { GetActiveCmdThroat()->sendMenuStringToExecute(L"one \\three;", true, false); });
    type("two\n");
    EXPECT_EQ(answers[0] + answers[1] + answers[2], L"onetwothree");
}

TEST_F(Reading, EvaluatesExpressionsInMacros)
{
    ZrString answers[3];
    // Each macro supplies two of the three answers; the third comes from the keyboard, which shows
    // that the macro ended where it should.
    const auto run = [&](const wchar_t* macro) {
        inCommand([&] {
            for (ZrString& answer : answers)
                CZrCoreInput().gfield(answer);
        });
        host().driver().then([=] { GetActiveCmdThroat()->sendMenuStringToExecute(macro, true, false); });
        type("three\n");
        return answers[0] + answers[1] + answers[2];
    };
    set(L"ORTHOMODE", 1);
    set(L"MENUECHO", 8);
    // ORTHOMODE is 1, so the condition holds and the expression gives "two".
    EXPECT_EQ(run(L"one;$M=$(if,$(getvar,orthomode),two,none)"), L"onetwothree");
    EXPECT_TRUE(hasSaid("$M=$(if,$(getvar,orthomode),two,none)\n\ntwo"));
    set(L"MENUECHO", 0);
    EXPECT_EQ(run(L"$1;$M=\"two;"), L"$1$M=\"twothree"); // neither the menus nor the evaluator know these
}

TEST_F(Reading, LetsProgramsCollectWhatIsWrong)
{
    zrutStartCollectingErrors(true, true);
    said();
    inCommand([] {
        int number = 0;
        CZrGetUserInput(0, nullptr).GetInt(number);
    });
    type("many\n3\n");
    EXPECT_FALSE(hasSaid("whole number"));
    // The message goes to the collection instead of the command line, yet the question is still
    // repeated until 3 answers it.
    EXPECT_NE(collectedErrors().find(L"whole number"), ZrString::npos);
    // Collecting outlasts the command, so it must be stopped or later messages would stay unseen.
    zrutStopCollectingErrors();
}

TEST_F(Reading, TakesAnswersOfProgramsThatRunCommands)
{
    int status = 0;
    inCommand([&] {
        const double from[] = {1, 2, 0}, to[] = {3, 4, 5};
        // The list holds pairs of type and value and ends with 0. The backslash string leaves one
        // point to the user, and the empty string is the Enter that ends LINE.
        status = zredCommandS(RTSTR, L"LINE", RT3DPOINT, from, RTSTR, L"\\", RT3DPOINT, to, RTSTR, L"", 0);
    });
    type("7,8\n"); // where the program leaves it to the user
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 2}, {7, 8}}, {{7, 8}, {3, 4, 5}}}));
    inCommand([&] { status = zredCommandS(RTSTR, L"CIRCLE", RTSTR, L"5,5", RTREAL, 2.5, 0); });
    inCommand([&] { status = zredCommandS(RTSTR, L"LINE", RTSTR, L"1,1", 0); }); // it knows no more
    EXPECT_EQ(status, ListStatus::Cancelled);
    type("_ERASE ALL \n");
    // Two lines and the circle are found: the LINE that ran out of arguments drew nothing and is
    // no longer open.
    EXPECT_TRUE(hasSaid("3 found"));
}

TEST_F(Reading, TakesObjectsOfProgramsThatRunCommands)
{
    type("LINE 0,0 4,0 \nLINE 0,2 4,2 \nLINE 2,0 2,2 \n");
    std::vector<zds_name> names;
    // The walk gives the lines in the order they were drawn, so names[2] is the upright one at x =
    // 2 that serves as cutting edge below.
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        zrdbGetZdsName(names.emplace_back(), walk.currentStub());
    ASSERT_EQ(names.size(), 3u);
    const double from[] = {0, 0, 0}, to[] = {0, 5, 0}, place[] = {3, 2, 0};
    int status = 0;
    inCommand([&] {
        status = zredCommandS(RTSTR, L"MOVE", RTENAME, &names[0], RTSTR, L"", RTPOINT, from, RTPOINT, to, 0);
    });
    EXPECT_EQ(status, ListStatus::Normal);
    inCommand([&] {
        // The list markers tie an object to the place where it is picked. The pick at x = 3 lies
        // right of the edge, so the part from 2 to 4 goes and 0 to 2 remains.
        status = zredCommandS(RTSTR, L"TRIM", RTENAME, &names[2], RTSTR, L"", ItemType::ListBegin, RTENAME,
                              &names[1], RTPOINT, place, ItemType::ListEnd, RTSTR, L"", 0);
    });
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 5}, {4, 5}}, {{0, 2}, {2, 2}}, {{2, 0}, {2, 2}}}));
    zds_name set;
    // Without a set to add to, a new one is made; the next call adds to that same set, and it must
    // be freed at the end.
    zredSSAdd(&names[0], nullptr, &set);
    zredSSAdd(&names[2], &set, &set);
    inCommand([&] { status = zredCommandS(RTSTR, L"ERASE", RTPICKS, &set, RTSTR, L"", 0); });
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 2}, {2, 2}}}));
    zredSSFree(&set);
}

// Below 0 they are off, and come back as they were.
TEST_F(Reading, KeysSwitchModesByTheirSign)
{
    constexpr int F12 = 123;
    // Where the variable is on or off by sign, the key flips it, 2 to -2 and back. At 0 there is
    // no sign to flip, so a value that means on is set.
    const struct {
        const wchar_t* variable;
        int key, modifiers;
        int before, after;
    } cases[] = {{L"SELECTIONCYCLING", 'W', Modifier::Control, 2, -2},
                 {L"SELECTIONCYCLING", 'W', Modifier::Control, -2, 2},
                 {L"SELECTIONCYCLING", 'W', Modifier::Control, 0, 2},
                 {L"DYNMODE", F12, 0, 0, 1}};
    for (const auto& each : cases) {
        set(each.variable, each.before);
        key(each.key, each.modifiers);
        EXPECT_EQ(variable<int>(each.variable), each.after) << each.before;
        set(each.variable, 0);
    }
}
