/*
 * Checks how questions to the user understand what is typed: values, options, Enter and cancel. A
 * question is asked inside a command, its answer is reduced to a word, and the value is left in a
 * variable that the test then compares. Later tests go through whole commands instead and look at
 * system variables or at the listed text. They cover defaults, fractions taken as factors, and
 * names in quotes.
 */
#include <cmath>
#include <type_traits>

#include "drawing/message_names.h"
#include "questions/questions.h"
#include "support/Drafting.h"
#include "variables/system_variables.h"

// Checked while compiling: a point in one coordinate system can't be passed by mistake where one
// of another is wanted.
static_assert(!std::is_convertible_v<LocalPoint, ZrGePoint3d> &&
              !std::is_convertible_v<ZrGePoint3d, LocalPoint>);
static_assert(!std::is_convertible_v<LocalPoint, UserPoint> && !std::is_assignable_v<LocalPoint&, UserPoint>);

class Questions : public Drafting
{
protected:
    // What was understood: a value, an option in English, Enter or a cancel.
    template <class Ask> std::string answerTo(const Ask& ask, std::string_view typed)
    {
        std::string understood;
        inCommand([&] {
            const Answer answer = ask();
            understood = answer.isGiven()       ? "given"
                         : answer.is(L"Close")  ? "Close"
                         : answer.is(L"Undo")   ? "Undo"
                         : answer.isNothing()   ? "nothing"
                         : answer.isCancelled() ? "cancelled"
                                                : "?";
        });
        type(typed);
        // Ends a question that still waits, as after typing nothing, which gives "cancelled". The
        // lambda writes to a local variable by reference, so the command has to be over before
        // this function returns.
        cancel();
        return understood;
    }
};

TEST_F(Questions, KnowTheirOptionsInBothLanguages)
{
    // The words after the underscore are the English ones, in the order of the local ones before
    // it. Z finds Zurueck, the second, and so counts as Undo.
    const Question question(L"Weiter oder [Schliessen/Zurueck]: ", L"Schliessen Zurueck _ Close Undo");
    LocalPoint point;
    double length = 0;
    const auto askPlace = [&] { return askPoint(question, point); };
    // Zero is refused here, so with "0\n7\n" the question comes again and 7 is taken.
    const auto askLength = [&] { return askDistance(question, length, {.notZero = true}); };
    const auto askOption = [&] { return askWord(question); };
    for (const auto& [typed, expected] : {std::pair{"Z\n", "Undo"}, {"_C\n", "Close"}, {"\n", "nothing"}}) {
        EXPECT_EQ(answerTo(askPlace, typed), expected);
        EXPECT_EQ(answerTo(askLength, typed), expected);
        EXPECT_EQ(answerTo(askOption, typed), expected);
    }
    EXPECT_EQ(answerTo(askPlace, ""), "cancelled");
    EXPECT_EQ(answerTo(askPlace, "3,4\n"), "given");
    EXPECT_EQ(point, LocalPoint(3, 4, 0));
    EXPECT_EQ(answerTo(askLength, "0\n7\n"), "given");
    EXPECT_EQ(length, 7);
}

TEST_F(Questions, TakeTheirOptionsOutOfTheText)
{
    EXPECT_EQ(Question(Message::AskArcEndOrAngle).options(),
              L"Angle Length _ Angle Length");                                   // [Angle/chord Length]
    EXPECT_EQ(Question(Message::AskCentre).options(), L"2P 3P Ttr _ 2P 3P Ttr"); // Ttr (two tangents, radius)
    EXPECT_EQ(Question(Message::AskArcCentre).options(), L"");
}

TEST_F(Questions, OfferWhatEnterStandsFor)
{
    double number = 0, angle = 0;
    int count = 0;
    ZrString text;
    // The user's X axis now points at 30 degrees in the world. The default of M_PI / 6 is that
    // same direction and must therefore be shown as 0.
    type("UCS Z 30\n");
    said();
    // With a default, Enter has to count as "given" and not as "nothing", and the prompt must have
    // shown the value.
    const auto isOffered = [&](const auto& ask, std::string_view prompt) {
        return answerTo(ask, "\n") == "given" && hasSaid(prompt);
    };
    EXPECT_TRUE(isOffered(
        [&] {
            return askNumber({L"Factor", {}}, number, {.byDefault = 2.5});
        },
        "Factor <2.5000>:\n"));
    EXPECT_TRUE(isOffered(
        [&] {
            return askInteger({L"Count", {}}, count, {.byDefault = 3});
        },
        "Count <3>:\n"));
    EXPECT_TRUE(isOffered([&] { return askText({L"Name", {}}, text, {.byDefault = L"A"}); }, "Name <A>:\n"));
    EXPECT_TRUE(isOffered(
        [&] {
            return askAngle({L"Direction", {}}, angle, {.kind = AngleKind::Direction, .byDefault = M_PI / 6});
        },
        "Direction <0>:\n")); // along the user's X axis
    // These started as zero, so the values can only come from the defaults.
    EXPECT_EQ(number, 2.5);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(text, L"A");
    EXPECT_EQ(angle, M_PI / 6);
}

// From millimeters to inches: a factor is no length.
TEST_F(Questions, TakeFractionsAsFactorsWhateverUnitsTheDrawingShows)
{
    type("CIRCLE 0,0 1\n-BLOCK b\n0,0\nL\n\n");
    // The fraction is typed once for S and twice as the Y factor, and the listed Y must be 1/8 =
    // 0.125.
    for (const char* const typed :
         {"-INSERT b\nS 1/8 0,0 0\n", "-INSERT b\n0,0 1 1/8 0\n", "MINSERT b\n0,0 1 1/8 0 1 1\n"}) {
        type(typed);
        said();
        type("LIST L\n\n");
        EXPECT_TRUE(hasSaid("Y=0.125")) << typed << said();
    }
    type("MLINE S 1/8 0,0 1,0 \nCIRCLE 5,5 1\n-HATCH P ANSI31\n1/8 0 S L \n\n");
    EXPECT_EQ(getSysVarReal(L"CMLSCALE"), 0.125);
    EXPECT_EQ(getSysVarReal(L"HPSCALE"), 0.125);
    type("ZOOM 0.5\n");
    const double height = getSysVarReal(L"VIEWSIZE");
    // ZOOM 1 changes the view in between, so that equal heights prove 1/2 to be read as 0.5.
    type("ZOOM 1\nZOOM 1/2\n");
    EXPECT_EQ(getSysVarReal(L"VIEWSIZE"), height);
}

TEST_F(Questions, TakeNamesInQuotesAsTheyShowThem)
{
    // The first value has a space in it, which must not end the answer; the second is empty and
    // clears what was set.
    for (const char* value : {"<> mm", ""}) {
        type(std::string("DIMPOST\n\"") + value + "\"\n");
        EXPECT_EQ(variable<std::string>(L"DIMPOST"), value);
    }
    // The category is given in quotes. The second -VIEW C then has to offer it as its default.
    type("-VIEW S\nFront\n-VIEW C\nFront\n\"House views\"\n\n-VIEW C\nFront\n\n\n");
    EXPECT_TRUE(hasSaid("<House views>"));
    type("POINT 1,1\n-GROUP C\n\"Old beds\"\n\nL\n\n");
    said();
    type("SELECT G\n\"Old beds\"\n\n");
    EXPECT_TRUE(hasSaid("1 found"));
}
