/*
 * Checks circles, arcs and polyline arcs that have to touch, or stand square on, objects the user
 * picks. A table gives what is drawn first, the answers to the command and the geometry that
 * should come of them. Answers are either typed or clicked, in the order of the table, and the
 * result is compared as text with what was there before. An empty result stands for a request that
 * can't be met.
 */
#include "support/CurveDrafting.h"

#include <variant>

namespace
{
using Answer = std::variant<const char*, ZrGePoint2d>; // typed, or a click
}

class TangentCircles : public CurveDrafting
{
protected:
    // Turns drawing units into pixels for a view that is 9 units high on 800 pixels. Pixels count
    // downwards, so the height is turned over: 4,1 becomes 356 and 800 - 89 = 711. After a zoom
    // these places would be wrong.
    void clickAt(const ZrGePoint2d& place) // in a view that nobody has zoomed
    {
        constexpr double pixelsPerUnit = 800 / 9.0;
        constexpr int height = 800;
        click({static_cast<int>(std::lround(place.x * pixelsPerUnit)),
               height - static_cast<int>(std::lround(place.y * pixelsPerUnit))});
    }
};

TEST_F(TangentCircles, TouchWhatTheUserPicks)
{
    const char* const angle = "LINE 1,1 9,1 \nLINE 1,1 1,8 \n";
    const char* const twoCircles = "CIRCLE 3,4 1\nCIRCLE 8,4 2\n";
    // In the angle a radius of 2 puts the center 2 from both lines, at 3,3. The two circles leave
    // a gap from 4 to 6, so a radius of 0.5 is too small to bridge it and 1 just fits, around 5,4.
    const struct {
        const char* drawn;
        std::vector<Answer> answers;
        const char* made;
    } cases[] = {
        {angle, {"CIRCLE TTR ", ZrGePoint2d(4, 1), ZrGePoint2d(1, 4), "2\n"}, "circle 3,3 r2\n"},
        {angle, {"CIRCLE TTR 4,1 1,4 2\n"}, "circle 3,3 r2\n"},
        {twoCircles, {"CIRCLE TTR ", ZrGePoint2d(4, 4), ZrGePoint2d(6, 4), "1\n"}, "circle 5,4 r1\n"},
        {twoCircles,
         {"CIRCLE TTR ", ZrGePoint2d(4, 4), ZrGePoint2d(6, 4), "0.5\n", "1\n"},
         "circle 5,4 r1\n"}, // the first one can't reach both
        {angle,
         {"CIRCLE TTR ", ZrGePoint2d(5, 7), ZrGePoint2d(4, 1), ZrGePoint2d(1, 4), "1\n"},
         "circle 2,2 r1\n"}, // where nothing lies he is asked again
        {"LINE 1,1 9,1 \nLINE 1,5 9,5 \n",
         {"CIRCLE TTR ", ZrGePoint2d(4, 1), ZrGePoint2d(4, 5), "2\n"},
         ""}, // anywhere between them
        {"UCS 3 3456789.123,5678901.456,312.789 3456801.347,5678904.912,314.202 "
         "3456785.038,5678913.571,317.846\n"
         "PLAN C\nZOOM -5,-5 20,15\nLINE 9,11 4,11 \nLINE 10,7 6,7 \n",
         {"CIRCLE 3P TAN 7,11 TAN 8.4,7 4,3\n"},
         ""}, // parallels, but for the last digits of surveyed places
        {"LINE 1,1 9,1 \nLINE 1,1 1,7 \nLINE 1,7 9,1 \n",
         {"CIRCLE 3P _tan ", ZrGePoint2d(3, 1), "_tan ", ZrGePoint2d(1, 3), "_tan ", ZrGePoint2d(5, 4)},
         "circle 3,3 r2\n"},
        {"LINE 1,1 9,1 \n", {"CIRCLE 3P 3,5 7,5 _tan ", ZrGePoint2d(5, 1)}, "circle 5,3.5 r2.5\n"},
        {twoCircles, {"CIRCLE 2P _tan ", ZrGePoint2d(4, 4), "_tan ", ZrGePoint2d(6, 4)}, "circle 5,4 r1\n"},
        {"LINE 1,1 9,1 \n", {"CIRCLE 5,5 _tan ", ZrGePoint2d(7, 1)}, "circle 5,5 r4\n"},
        {"CIRCLE 8,4 2\n", {"CIRCLE 3,4 _tan ", ZrGePoint2d(10, 4)}, "circle 3,4 r7\n"}, // the far side
        {"LINE 1,1 9,1 \n", {"CIRCLE 2P 5,5 _tan ", ZrGePoint2d(7, 1)}, "circle 5,3 r2\n"},
        {"CIRCLE 3,4 1\nCIRCLE 9,4 1\n",
         {"ARC _tan ", ZrGePoint2d(2.06, 4.35), "6,7 _tan ", ZrGePoint2d(9.94, 4.35)},
         "arc 6,2.75 r4.25 22.62-157.38\n"},
        {"CIRCLE 3,4 1\n",
         {"ARC 3,1 4,2 _per ", ZrGePoint2d(2, 4)},
         "arc 2.667,2.333 r1.374 284.036-114.73\n"},
        {"CIRCLE 3,4 1\nCIRCLE 7,4 1\n",
         {"ARC _tan ", ZrGePoint2d(3.6, 4.8), "E _tan ", ZrGePoint2d(6.4, 4.8), "R 1.5\n"},
         "arc 5,5.5 r1.5 216.87-323.13\n"}, // as FILLET has it
        {"LINE 1,1 9,1 \n", {"ARC 5,5 6,4 _per ", ZrGePoint2d(6, 1)}, "arc 2,1 r5 0-53.13\n"},
        {"LINE 4,1 4,8 \n", {"ARC 1,4 E _per ", ZrGePoint2d(4, 5), "R 5\n"}, "arc 4,0 r5 90-126.87\n"},
        {"LINE 7,1 7,8 \n", {"ARC 1,4 E _tan ", ZrGePoint2d(7, 5), "A 90\n"}, ""}, // not aslant
        {"CIRCLE 6,4 1\nLINE 2,1 2,4 \n", {"ARC\n\n_tan ", ZrGePoint2d(5, 4)}, "arc 3.5,4 r1.5 0-180\n"},
        {"CIRCLE 6,4 1\n", {"PLINE 2,1 2,4 A _tan ", ZrGePoint2d(5, 4), "\n"}, "open 2,1 2,4~-1 5,4\n"},
        {"LINE 1,6 9,6 \n", {"PLINE 2,1 2,4 A _tan ", ZrGePoint2d(4, 6), "\n"}, "open 2,1 2,4~-0.414 4,6\n"},
        {"LINE 6,1 6,5 \n", {"PLINE 1,3 3,3 A _per ", ZrGePoint2d(6, 4), "\n"}, "open 1,3 3,3 6,3\n"},
    };
    for (const auto& each : cases) {
        newDrawing();
        type(each.drawn);
        // Taken before the command runs, so that only what it adds is compared with the expected
        // text.
        const std::string before = drawn();
        for (const Answer& answer : each.answers)
            if (const auto* const typed = std::get_if<const char*>(&answer))
                type(*typed);
            else
                clickAt(std::get<ZrGePoint2d>(answer));
        EXPECT_EQ(drawn(), before + each.made) << each.drawn << each.made;
        // Where nothing can be made, the drawing has to stay as it was and the command has to be
        // still waiting for an answer.
        EXPECT_EQ(prompt() == "Command: ", *each.made != 0) << each.drawn << each.made; // else it asks again
        // Ends a command that is still asking, which would otherwise take the next case's text as
        // its answer.
        cancel();
    }
}

// Tangents and perpendiculars among them would hide the corner, and often no arc leads there.
TEST_F(TangentCircles, ArcsEndAtCornersWithSnapsThatAreAlwaysOn)
{
    // 385 is 1 + 128 + 256: end points, perpendiculars and tangents together.
    type("LINE 1,1 4,1 \nOSMODE 385\nPLINE 1,3 1,5 A\n");
    // Half a unit short of the corner, on the line itself, where the other two snaps could also
    // apply. The arc has to end at 4,1 and not at 3.5,1.
    clickAt({3.5, 1});
    type("\nOSMODE 0\n");
    EXPECT_EQ(drawn(), "line 1,1 4,1\nopen 1,3 1,5~-3 4,1\n");
}
