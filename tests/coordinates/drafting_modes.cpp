/*
 * Types commands that set drafting modes and reads back the variables they change and the prompt
 * they leave. The first three tests begin with a new drawing; the last sets the object snaps
 * itself and clears them when it is done. Within a test the commands build on one another, so
 * their order matters: a grid of 2x, for example, is twice the snap spacing typed just before.
 */
#include "pal/messages.h"
#include "support/Drafting.h"

using Modes = Drafting;

TEST_F(Modes, AreSetByTyping)
{
    newDrawing();
    const struct {
        const char* typed;
        const wchar_t* variable;
        double value;
    } cases[] = {
        {"ORTHO\nON\n", L"ORTHOMODE", 1},       {"ORTHO\n\n", L"ORTHOMODE", 1},
        {"ORTHO\nOFF\n", L"ORTHOMODE", 0},      {"FILL\nOFF\n", L"FILLMODE", 0},
        {"DRAGMODE\nON\n", L"DRAGMODE", 1},     {"ATTDISP\nON\n", L"ATTMODE", 2},
        {"ISOPLANE\n\n", L"SNAPISOPAIR", 1},    {"ELEV\n2\n1\n", L"ELEVATION", 2},
        {"ELEV\n\n3\n", L"THICKNESS", 3},       {"SNAP\n2\n", L"SNAPMODE", 1},
        {"SNAP\nL\nY\n", L"SNAPGRIDLEGACY", 1}, {"SNAP\nL\nN\n", L"SNAPGRIDLEGACY", 0},
        {"SNAP\n0\n", L"SNAPMODE", 0},          {"SNAP\nR\n0,0\n120\n", L"SNAPANG", -1.047198},
        {"GRID\nM\n4\n", L"GRIDMAJOR", 4},      {"GRID\nD\nN\n", L"GRIDDISPLAY", 1},
        {"GRID\nOFF\n", L"GRIDMODE", 0},        {"GRID\n3\n", L"GRIDMODE", 1},
        {"LIMITS\nON\n", L"LIMCHECK", 1},
    };
    // All rows run in one drawing, so the empty answer to ORTHO keeps the ON of the row before. An
    // angle of 120 degrees is stored as 120 - 180 = -60, which is -1.047198.
    for (const auto& [typed, name, value] : cases) {
        type(typed);
        EXPECT_NEAR(variable<double>(name), value, 1e-6) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(Modes, StayWhenAQuestionIsCancelled)
{
    newDrawing();
    const auto all = [&] {
        return std::vector{variable<int>(L"SNAPMODE"), variable<int>(L"SNAPSTYL"), variable<int>(L"SNAPTYPE"),
                           variable<int>(L"GRIDMODE")};
    };
    type("SNAP\nOFF\nGRID\nOFF\n");
    const std::vector<int> before = all();
    // Each of these is cancelled after its option was chosen, so nothing may be stored until the
    // questions are answered.
    for (const char* typed : {"SNAP\nR\n", "SNAP\nS\nI\n", "SNAP\nT\nP\n", "GRID\nM\n", "GRID\nL\n"}) {
        type(typed);
        cancel();
        EXPECT_EQ(all(), before) << typed;
    }
    type("SNAP\nS\nI\n0.5\n"); // the grid has as much room as before, in the new style
    EXPECT_EQ(variable<int>(L"SNAPSTYL"), 1);
    type("SNAP\nS\nS\n\n");
    // Giving a spacing has switched the snap on, while its type and the grid are as before.
    EXPECT_EQ(all(), (std::vector{1, 0, before[2], 0}));
}

TEST_F(Modes, KeepPairsOfNumbers)
{
    newDrawing();
    // SETVAR shows the value after a < in its prompt, and cancelling leaves it unchanged. If there
    // were no <, substr would throw.
    const auto pair = [&](const char* typed, const char* name) {
        type(typed);
        said();
        type(std::string("SETVAR\n") + name + "\n");
        const std::string shown = prompt();
        cancel();
        return shown.substr(shown.find('<'));
    };
    EXPECT_EQ(pair("SNAP\nA\n0.5\n1\n", "SNAPUNIT"), "<0.5000,1.0000>: ");
    EXPECT_EQ(pair("GRID\n2x\n", "GRIDUNIT"), "<1.0000,2.0000>: ");
    EXPECT_EQ(pair("GRID\nS\n", "GRIDUNIT"), "<0.0000,0.0000>: ");
    // 5,9 above 5,5 leaves no width, so the command goes on asking.
    EXPECT_EQ(pair("LIMITS\n5,5\n5,9\n1,2\n20,10\n", "LIMMAX"), "<20.0000,10.0000>: ");
    EXPECT_EQ(pair("BASE\n3,4\n", "INSBASE"), "<3.0000,4.0000,0.0000>: ");
    // The base point stays where it is in the world and is shown in the user's system: 4 - 40 =
    // -36. Typed as 1,2 in that system, it is 1,42 in the world.
    EXPECT_EQ(pair("UCS 0,40 \n", "INSBASE"), "<3.0000,-36.0000,0.0000>: ");
    type("BASE 1,2\n");
    EXPECT_EQ(pair("UCS W\n", "INSBASE"), "<1.0000,42.0000,0.0000>: ");
    type("ID\n7,8\n");
    EXPECT_TRUE(hasSaid("X = 7.0000     Y = 8.0000     Z = 0.0000"));
}

TEST_F(Modes, SnapsOfWhichNoneIsChosenAreAskedFor)
{
    constexpr int f3 = zr::Key::F1 + 2;
    set(L"OSMODE", 0);
    key(f3);
    EXPECT_EQ(prompt(), "Object snaps, or [OFF]: ");
    key(f3); // who meant to switch them off and on goes on drawing
    EXPECT_EQ(prompt(), "Command: ");
    for (const char* const command : {"LINE\n", "L\n"}) { // who hadn't expected a question
        key(f3);
        type(command);
        EXPECT_EQ(prompt(), "First point: ") << command;
        cancel();
    }
    key(f3);
    type("END\n");
    key(f3);
    EXPECT_TRUE(hasSaid("Object snap off"));
    // 0x4000 switches the snaps off, and the 1 for endpoints stays chosen beneath it.
    EXPECT_EQ(variable<int>(L"OSMODE"), 0x4001);
    set(L"OSMODE", 0);
}
