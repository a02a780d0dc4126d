/*
 * Types settings at the command line as a user would and checks the value that is then in force,
 * what was said about it, or what is kept in the profile. Most tests run a table whose rows share
 * one drawing, so a row that is refused is expected to show the value an earlier row has left. The
 * order of rows therefore matters, and so does each line break in the typed text, which may answer
 * a prompt that asks again. The later tests look past the running session, at what undo, a program
 * or the next start makes of the settings.
 */
#include "support/Drafting.h"

#include <cmath>
#include <numbers>

#include "runtime/hooks.h"
#include "settings/preferences.h"

using Settings = Drafting;

TEST_F(Settings, IsometricDraftingAdaptsSpacingAndAngles)
{
    type("GRIDUNIT 0.5,0.5\nSNAPUNIT 0.5,0.5\n");
    type("ISODRAFT left\n");
    type("SETVAR ? GRIDUNIT,SNAPUNIT,POLARANG\n");
    const std::string inPlane = said();
    // Across, 0.5 becomes 0.5 * sqrt(3) = 0.8660 for both. Upwards the grid is halved to 0.25,
    // while the snap keeps its 0.5. The polar angle becomes 30 degrees; going back to orthographic
    // has to restore both spacings and the right angle.
    EXPECT_NE(inPlane.find("GRIDUNIT          0.8660,0.2500"), std::string::npos) << inPlane;
    EXPECT_NE(inPlane.find("SNAPUNIT          0.8660,0.5000"), std::string::npos) << inPlane;
    EXPECT_DOUBLE_EQ(variable<double>(L"POLARANG"), std::numbers::pi / 6);
    type("ISODRAFT orthographic\nSETVAR ? GRIDUNIT,SNAPUNIT\n");
    const std::string flat = said();
    EXPECT_NE(flat.find("GRIDUNIT          0.5000,0.5000"), std::string::npos) << flat;
    EXPECT_NE(flat.find("SNAPUNIT          0.5000,0.5000"), std::string::npos) << flat;
    EXPECT_DOUBLE_EQ(variable<double>(L"POLARANG"), std::numbers::pi / 2);
}

TEST_F(Settings, ProgramsGivePolarAnglesAsUsersDo)
{
    // With ANGDIR 1 angles run clockwise, so 30 is kept as 360 - 30 = 330 degrees, or 11/6 pi. The
    // program's pi/6 has to be turned round in the same way. Typing 90 in between makes sure that
    // the second value isn't just the first one left over.
    type("ANGDIR 1\nPOLARANG 30\n");
    const auto typed = variable<double>(L"POLARANG");
    type("POLARANG 90\n(setvar \"POLARANG\" (/ pi 6))\n");
    EXPECT_NEAR(variable<double>(L"POLARANG"), typed, 1e-12);
    EXPECT_NEAR(typed, 11 * std::numbers::pi / 6, 1e-12);
    type("POLARANG 90\nANGDIR 0\n");
}

// Programs read them and put them back; users take them with Enter.
TEST_F(Settings, ShowHalfDegreesWhereWholeOnesAreUsual)
{
    // The list has to survive being read and set again by a program before its form is checked.
    // AUPREC 1 then gives both angles one decimal, also the whole 45.
    type("POLARADDANG 22.5;45\n(setvar \"POLARADDANG\" (getvar \"POLARADDANG\"))\nAUPREC 1\n");
    EXPECT_EQ(variable<std::string>(L"POLARADDANG"), "22.5;45.0");
    // Even with no decimals asked for, the prompt must not round 22.5: Enter would take the
    // rounded angle.
    type("AUPREC 0\nPOLARADDANG .\nSNAPANG 22.5\nSNAPANG\n");
    EXPECT_EQ(prompt(), "New value of SNAPANG <22.50>: ");
    // Answers the prompt that is still open.
    type("0\n");
}

TEST_F(Settings, ColoursAreReadInEveryForm)
{
    const struct {
        const char* typed;
        const char* shown;
    } cases[] = {{"red", "1"},
                 {"ByLayer", "BYLAYER"},
                 {"7", "7"},
                 {"0,128,255", "RGB:0,128,255"},
                 {"RGB:1,2,3", "RGB:1,2,3"},
                 {"1,2,3:book$sea", "book$sea"},
                 {"nonsense", "book$sea"},
                 {"1,2,300", "book$sea"}};
    // The rows build on each other: the last two are refused, 300 being more than 255, and have to
    // leave the book colour of the row before them.
    for (const auto& [typed, shown] : cases) {
        type(std::string("CECOLOR ") + typed + "\n");
        EXPECT_EQ(variable<std::string>(L"CECOLOR"), shown) << typed;
    }
}

TEST_F(Settings, OfAViewportAreUndone)
{
    type("GRIDUNIT 2,3\n");
    type("GRIDUNIT -4,5\n"); // a spacing has no sign
    type("SETVAR ? GRIDUNIT\n");
    EXPECT_TRUE(hasSaid("4.0000,5.0000"));
    type("SNAPUNIT 0,1\n");
    EXPECT_TRUE(hasSaid("can't have that value"));
    // Each command counts as one step, also the listing and the refused SNAPUNIT. Three times U
    // thus takes back SNAPUNIT, SETVAR and the second GRIDUNIT, and leaves the first.
    type("U\nU\nU\nSETVAR ? GRIDUNIT\n");
    EXPECT_TRUE(hasSaid("2.0000,3.0000"));
}

TEST_F(Settings, TellWhichNameIsntThere)
{
    const std::pair<const char*, const char*> unknown[] = {
        {"HPNAME NOSUCH\n", "no such pattern"},
        {"CLAYER NOSUCH\n", "CLAYER can't be \"NOSUCH\": nothing has that name"},
        {"CMLSTYLE NOSUCH\n", "nothing has that name"},
        {"-LAYER N COLD\nF COLD\n\nCLAYER COLD\n", "that layer is frozen"}};
    // The last row makes its layer and freezes it first, so that the name exists and only its
    // state is in the way.
    for (const auto& [typed, reason] : unknown) {
        type(typed);
        EXPECT_TRUE(hasSaid(reason)) << typed;
    }
}

TEST_F(Settings, HaveRulesOfTheirOwn)
{
    // Rows run in order and many lean on the one before. After 100 and 3 the limit for
    // FACETERMINUGRID is 100 / 3, rounded down to 33: 40 is refused and leaves 0, and the next
    // row's 33 is taken. OSNAPHATCH 1 takes 1 and 4 out of OSOPTIONS 7, which leaves 2. UCSAXISANG
    // 40 is refused, so the 45 degrees typed before remain, as pi / 4. The last two rows show a
    // pair that excludes each other from both sides.
    const struct {
        const char* typed;
        const wchar_t* name;
        double value;
    } cases[] = {
        {"PDMODE 35\n", L"PDMODE", 35},
        {"PDMODE 5\n", L"PDMODE", 35}, // no such shape
        {"TEXTSIZE -2.5\n", L"TEXTSIZE", 2.5},
        {"SURFTYPE 7\n", L"SURFTYPE", 6},
        {"CELWEIGHT 7\n", L"CELWEIGHT", -1}, // no pen is that wide
        {"CELWEIGHT 30\n", L"CELWEIGHT", 30},
        {"DIMLIM 1\nDIMTOL 1\n", L"DIMLIM", 0}, // one or the other
        {"OSOPTIONS 7\nOSNAPHATCH 1\n", L"OSOPTIONS", 2},
        {"FACETERMAXGRID 100\nFACETERMINVGRID 3\nFACETERMINUGRID 40\n", L"FACETERMINUGRID", 0},
        {"FACETERMINUGRID 33\n", L"FACETERMINUGRID", 33},
        {"UCSAXISANG 45\nUCSAXISANG 40\n", L"UCSAXISANG", std::numbers::pi / 4},
        {"ANGBASE 90\nCHAMFERD 30\nANGBASE 0\n", L"CHAMFERD", std::numbers::pi / 6}, // no direction
        {"MEASUREINIT 0\nMEASUREINIT 1\n", L"INSUNITSDEFTARGET", 4},
        {"MEASUREINIT 0\n", L"INSUNITSDEFSOURCE", 1},
        {"LATITUDE 90\nLATITUDE 90.0001\n", L"LATITUDE", 90},
        {"HPMAXLINES 100\nHPMAXLINES 99\n", L"HPMAXLINES", 100},
        {"SKIP2DREGENS 0\nSKIP2DREGENS 1\nSELECTLASTMODE 0\n", L"SKIP2DREGENS", 0},
        {"HPGAPTOL 5001\nHPGAPTOL 2.5\n", L"HPGAPTOL", 2.5},
        {"MSOLESCALE -1\n", L"MSOLESCALE", 1},
        {"TIMEZONE 1\n", L"TIMEZONE", 0},
        {"TIMEZONE 5300\n", L"TIMEZONE", 5300},
        {"DGNIMPORTMAX 4200000001\n", L"DGNIMPORTMAX", 10000000},
        {"DIMASO 0\n", L"DIMASSOC", 0},
        {"DIZUDIVE 8\nORTHO ON\n", L"DIZUDIVE", 0}, // along the axes or along polar lines
        {"DIZUDIVE 8\n", L"ORTHOMODE", 0},
    };
    for (const auto& [typed, name, value] : cases) {
        type(typed);
        EXPECT_DOUBLE_EQ(variable<double>(name), value) << typed;
    }
    // The folder that isn't there comes first, so the second line has to work after a refusal. A
    // point gives HPNAME its usual pattern back.
    type("SAVEFILEPATH /no/such/folder\nSAVEFILEPATH /tmp\nHPNAME .\n");
    EXPECT_EQ(variable<std::string>(L"SAVEFILEPATH"), "/tmp");
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "ANSI31");
    // Remembered because the folder depends on where the test runs; U has to bring back just this
    // one.
    const std::string before = variable<std::string>(L"LOGFILEPATH");
    type("LOGFILEPATH /tmp\n");
    EXPECT_EQ(variable<std::string>(L"LOGFILEPATH"), "/tmp");
    type("U\n");
    EXPECT_EQ(variable<std::string>(L"LOGFILEPATH"), before);
    type("POLARADDANG 10;20;35\nPOLARADDANG 1;2;3;4;5;6;7;8;9;10;11\n"); // the second are too many
    EXPECT_EQ(variable<std::string>(L"POLARADDANG"), "10;20;35");
    type("POLARADDANG .\n");
    type("CECOLOR ByEntity\nBGRIPOBJCOLOR qqq\nACTPATH /no/such/folder\n");
    // Two values joined for one check: CECOLOR is BYLAYER, and BGRIPOBJCOLOR is still 141 after
    // the word that is no colour.
    EXPECT_EQ(variable<std::string>(L"CECOLOR") + variable<std::string>(L"BGRIPOBJCOLOR"), "BYLAYER141");
    EXPECT_EQ(variable<std::string>(L"ACTPATH"), "");
    // Of three folders one stays: the second doesn't exist, and the third is /tmp once more,
    // written another way.
    type("ACTPATH \"/tmp;/no/such/folder;/usr/../tmp\"\n");
    EXPECT_EQ(variable<std::string>(L"ACTPATH"), "/tmp;");
    type("ACTPATH .\nLTSCALE 0.03\n"); // for a model in meters
    EXPECT_TRUE(hasSaid("PSLTSCALE 0"));
    type("LTSCALE 1\n");
    // This holds only because the check above has used up what was said before; the hint must not
    // come again at scale 1.
    EXPECT_FALSE(hasSaid("PSLTSCALE 0"));
}

TEST_F(Settings, StandForSeveralOthers)
{
    // FRAME sets all three at once. When they differ it reads 3, which only tells so and can't be
    // chosen; UOSNAP does the same with 2.
    type("FRAME 1\n");
    for (const wchar_t* each : {L"PDFFRAME", L"XCLIPFRAME", L"IMAGEFRAME"})
        EXPECT_EQ(variable<int>(each), 1);
    type("PDFFRAME 2\n");
    EXPECT_EQ(variable<int>(L"FRAME"), 3) << "they differ";
    type("PDFFRAME 1\n");
    EXPECT_EQ(variable<int>(L"FRAME"), 1);
    type("FRAME 3\n2\n"); // nothing differs, so it asks again
    EXPECT_EQ(variable<int>(L"PDFFRAME"), 2);
    type("UOSNAP 0\nDGNOSNAP\n1\n");
    EXPECT_EQ(variable<int>(L"DWFOSNAP"), 0);
    EXPECT_EQ(variable<int>(L"UOSNAP"), 2) << "they differ";
    type("UOSNAP 1\n");
    EXPECT_EQ(variable<int>(L"PDFOSNAP"), 1);
}

TEST_F(Settings, OfHatchesAreCheckedBeforeTheyAreKept)
{
    type("HPCOLOR 0,128,255\n");
    EXPECT_EQ(variable<std::string>(L"HPCOLOR"), "RGB:0,128,255");
    // A refused value asks again, so the second line of each text is the answer to that and not a
    // new command. The last case marks the limit: 91 is too much, 90 is not.
    type("HPCOLOR nonsense\n.\n");
    EXPECT_EQ(variable<std::string>(L"HPCOLOR"), ".");
    type("HPPATHWIDTH 0\n2\n");
    EXPECT_EQ(variable<double>(L"HPPATHWIDTH"), 2);
    type("HPTRANSPARENCY 91\n90\n");
    EXPECT_EQ(variable<std::string>(L"HPTRANSPARENCY"), "90");
}

TEST_F(Settings, NameRecordsThatCanBeInUse)
{
    // Two layers that differ only in being frozen. The current layer has to stay Seen through the
    // rows that name the frozen one or none at all.
    type("-LAYER N Frozen,Seen\nF Frozen\n\n");
    const struct {
        const char* typed;
        const wchar_t* name;
        const char* value;
    } cases[] = {{"CLAYER Seen\n", L"CLAYER", "Seen"},
                 {"CLAYER Frozen\n", L"CLAYER", "Seen"},
                 {"CLAYER .\n", L"CLAYER", "Seen"},
                 {"DIMLTYPE Continuous\n", L"DIMLTYPE", "Continuous"},
                 {"DIMLTYPE NoSuchOne\n", L"DIMLTYPE", "Continuous"},
                 {"DIMLTYPE .\n", L"DIMLTYPE", ""},
                 {"LINE 0,0 1,0 \n-BLOCK Dot\n0,0 _ALL\n\nDIMBLK Dot\n", L"DIMBLK", "Dot"},
                 {"DIMBLK *Model_Space\n", L"DIMBLK", "Dot"},
                 {"DIMBLK .\n", L"DIMBLK", ""},
                 {"DIMTXSTY Standard\n", L"DIMTXSTY", "Standard"},
                 {"DIMTXSTY .\n", L"DIMTXSTY", "Standard"},
                 {"CMLSTYLE NoSuchOne\n", L"CMLSTYLE", "Standard"},
                 {"CMATERIAL bylayer\n", L"CMATERIAL", "ByLayer"},
                 {"VSCURRENT C\nDRAGVS conceptual\n", L"DRAGVS", "Conceptual"},
                 {"DRAGVS .\n", L"DRAGVS", ""},
                 {"INTERFEREOBJVS Realistic\n", L"INTERFEREOBJVS", "Realistic"},
                 {"INTERFEREOBJVS 2dWireframe\n", L"INTERFEREOBJVS", "Realistic"}};
    // A point empties the names that may be empty, such as DIMLTYPE, DIMBLK and DRAGVS, but leaves
    // CLAYER and DIMTXSTY as they are.
    for (const auto& [typed, name, value] : cases) {
        type(typed);
        EXPECT_EQ(variable<std::string>(name), value) << typed;
        // A refusal has to end the command too, or the next row would be read as its answer.
        EXPECT_TRUE(document()->isQuiescent()) << typed;
    }
    set(L"UCSORTHO", 1);
    // With UCSORTHO on, the view brings its own coordinate system along, whose name stands between
    // stars; the world has none.
    type("-VIEW Orthographic Front\n");
    EXPECT_EQ(variable<std::string>(L"UCSNAME"), "*FRONT*");
    type("UCS W\n");
    EXPECT_EQ(variable<std::string>(L"UCSNAME"), "");
}

TEST_F(Settings, TellTheLimitThatOthersSet)
{
    // 3 * 33 = 99 cells fit into 100, and 3 * 34 = 102 don't. The other way round, the maximum
    // can't go down to 50 while the two minimums ask for 99, so it stays at 100.
    type("FACETERMAXGRID 100\nFACETERMINVGRID 3\nFACETERMINUGRID 40\n");
    EXPECT_TRUE(hasSaid("no more than 33"));
    type("FACETERMINUGRID 33\nFACETERMAXGRID 50\n");
    EXPECT_TRUE(hasSaid("ask for 99 cells"));
    EXPECT_EQ(variable<int>(L"FACETERMAXGRID"), 100);
    type("FACETERMINUGRID 0\nFACETERMINVGRID 0\n");
}

TEST_F(Settings, FollowTheUnitsUnlessTheUserHasSetThem)
{
    type("MEASUREMENT 1\n");
    EXPECT_EQ(variable<double>(L"CENTEREXE"), 3.5);
    // Once typed, the 2 belongs to the user, and changing the units must no longer touch it.
    type("CENTEREXE 2\nMEASUREMENT 0\n");
    EXPECT_EQ(variable<double>(L"CENTEREXE"), 2);
}

// Elsewhere another unit is usual: a script without a country draws in what was chosen in the window.
TEST_F(Settings, KeepAChosenUnitAlsoWhereItIsUsual)
{
    // Typing the value it already has must still store it. Reading with 99 as the default tells a
    // kept value from one that was never written.
    type("MEASUREINIT " + std::to_string(variable<int>(L"MEASUREINIT")) + "\n");
    EXPECT_EQ(GetRegistryProfileInt(L"General", L"Measureinit", 99, true),
              static_cast<unsigned>(variable<int>(L"MEASUREINIT")));
}

// After a crash they are as the user has chosen them, not as a program has for as long as it ran.
TEST_F(Settings, AreKeptWithTheCommandThatChangesThem)
{
    const auto keptSnaps = [] { return GetRegistryProfileInt(L"General", L"Osmode", 99, false); };
    type("OSMODE 3\n");
    EXPECT_EQ(keptSnaps(), 3u);
    // The program has set 0 and has even run a command, but is still waiting for a name. Until it
    // ends, the profile keeps the user's 3; the answer below lets it finish, and only its last
    // value, 5, is stored.
    type(
        "(progn (setvar \"OSMODE\" 0) (command \"LINE\" \"0,0\" \"1,1\" \"\") (getstring \"Name: \") (setvar "
        "\"OSMODE\" 5))\n");
    EXPECT_EQ(keptSnaps(), 3u);
    type("x\n");
    EXPECT_EQ(keptSnaps(), 5u);
}

TEST_F(Settings, StayAsUndoHasLeftThemAtTheNextStart)
{
    const int box = variable<int>(L"PICKBOX"), pixels = variable<int>(L"DRAGP1");
    // Three commands and three times U: the profile has to follow undo as well, not only the
    // drawing.
    type("PICKBOX 9\nPOLARADDANG 22;45\nDRAGP1 20\nU\nU\nU\n");
    // Takes the settings from the profile again, as the next start does. Without this the checks
    // would only see what undo did in memory.
    readedprefs();
    SetRegOther();
    EXPECT_EQ(variable<int>(L"PICKBOX"), box);
    EXPECT_EQ(variable<std::string>(L"POLARADDANG"), "");
    // DRAGP1 is read straight from the profile, with the type it is wanted in given beforehand.
    resbuf kept{nullptr, RTLONG, {}};
    ASSERT_TRUE(zrrxHooks().readProfileVariable(L"DRAGP1", kept));
    EXPECT_EQ(kept.value.longValue, pixels);
}

TEST_F(Settings, NameOnlyFontsThatAreThere)
{
    // The second font doesn't exist, so the first stays; a point empties the setting.
    type("FONTALT romans.shx\nFONTALT nonsense.shx\n");
    EXPECT_EQ(variable<std::string>(L"FONTALT"), "romans.shx");
    type("FONTALT .\n");
    EXPECT_EQ(variable<std::string>(L"FONTALT"), "");
}
