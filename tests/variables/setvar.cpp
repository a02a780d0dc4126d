/*
 * Checks the way variables are typed, listed and locked. Text goes in as if typed, and the tests
 * then look at the stored value, at the prompt or at what was said, and often at whether the
 * command has ended. Several tables run in one drawing and carry units and angles from row to row.
 * One test asks for the reason behind a lock directly, without a command, while it changes the
 * situation around it.
 */
#include <thread>

#include "support/Drafting.h"

#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "runtime/utf8.h"
#include "variables/AbstractSysVar.h"
#include "variables/system_variables.h"

using Setvar = Drafting;

TEST_F(Setvar, TakesValuesAsTheyAreTyped)
{
    const struct {
        const char* typed;
        const wchar_t* name;
        double value;
    } cases[] = {
        {"SETVAR PICKBOX 5\n", L"PICKBOX", 5}, {"pickbox\n\n", L"PICKBOX", 5},
        {"PICKBOX 51\n7\n", L"PICKBOX", 7}, // out of range: it asks again
        {"DIMSAH ON\n", L"DIMSAH", 1},         {"LTSCALE 1/2\n", L"LTSCALE", 0.5},
        {"CELTSCALE -1\n", L"CELTSCALE", 1}, // refused, and the command ends
        {"FRAME 7\n1\n", L"FRAME", 1},
    };
    // The second row only presses Enter and keeps the 5 of the first. A bad value either asks
    // again, as PICKBOX and FRAME do, or ends the command, as CELTSCALE does; the texts differ
    // accordingly, and the check for quiet finds a prompt left open.
    for (const auto& [typed, name, value] : cases) {
        type(typed);
        EXPECT_EQ(variable<double>(name), value) << typed;
        EXPECT_TRUE(document()->isQuiescent()) << typed;
    }
}

TEST_F(Setvar, NamesMayHaveSmallLetters)
{
    type("PLOTTOFILEPATH\n/plots\n");
    EXPECT_EQ(variable<std::string>(L"PLOTTOFILEPATH"), "/plots") << said();
    setSysVarString(L"PLOTTOFILEPATH", L"");
}

TEST_F(Setvar, WorksInsideACommandWhichGoesOn)
{
    // The apostrophe runs PICKBOX within LINE, which must then ask for its next point again.
    // Below, the blank after 5,5 enters the point and the line break ends LINE.
    type("LINE 0,0 'PICKBOX 6\n");
    EXPECT_EQ(variable<int>(L"PICKBOX"), 6);
    EXPECT_TRUE(prompt().starts_with("Next point")) << prompt();
    type("5,5 \n");
    EXPECT_TRUE(document()->isQuiescent());
}

TEST_F(Setvar, ListsWhatMatches)
{
    set(L"PICKBOX", 3);
    // A list of patterns, separated by commas. PICKB* has to leave out PICKADD, and a variable
    // that can't be set is listed with a note.
    type("SETVAR ? PICKB*,DIASTAT\n");
    const std::string lines = said();
    EXPECT_NE(lines.find("PICKBOX           3"), std::string::npos) << lines;
    EXPECT_NE(lines.find("DIASTAT           0 (can't be changed)"), std::string::npos) << lines;
    EXPECT_EQ(lines.find("PICKADD"), std::string::npos) << lines;
    type("SETVAR NOSUCHNAME\n");
    EXPECT_TRUE(hasSaid("There is no such variable"));
}

TEST_F(Setvar, ReadsAndShowsValuesAsPeopleWriteThem)
{
    const struct {
        const char* typed;
        const char* list;
        const char* shown;
    } cases[] = {
        {"DIMSAH on\n", "DIMSAH", "On"},
        {"HPPATHALIGNMENT 4\nInside\n", "HPPATHALIGNMENT", "Inside"},
        {"CSHADOW 3\n", "CSHADOW", "Ignores shadows"},
        {"CETRANSPARENCY byb\n", "CETRANSPARENCY", "ByBlock"},
        {"HPCOLOR byl\n", "HPCOLOR", "\"ByLayer\""},
        {"HPBACKGROUNDCOLOR .\n", "HPBACKGROUNDCOLOR", "\"none\""},
        {"DIMLAYER .\n", "DIMLAYER", "\"the current one\""},
        {"ANGBASE 90\nCHAMFERD 30\n", "CHAMFERD", "30"},
        {"ANGDIR 1\nHPANG 30\n", "HPANG", "30"},
        {"(setvar \"LOFTANG1\" (/ pi 6))\n", "LOFTANG1", "30"}, // a slope
        {"DIMJOGANG 50\n", "DIMJOGANG", "50"},
        {"UCS Z 90\nSNAPANG 45\n", "SNAPANG", "45"},
        {"LASTPOINT 3,4\n", "LASTPOINT", "3.0000,4.0000,0.0000"},
        {"LUNITS 4\nLTSCALE 30\n", "LTSCALE", "30.0000"},
        {"TEXTSIZE 1'6\n", "TEXTSIZE", "1'-6\""},
        {"TEXTSIZE 0,0 0,5\n", "TEXTSIZE", "5\""}, // shown with two points
        {"ANGBASE -30\n", "ANGBASE", "330"},       // as AUDIT wants it
    };
    // Units and angles stay set from row to row. From ANGBASE 90 on, sizes of angles such as
    // CHAMFERD must ignore the base, and directions such as HPANG must come out as they were
    // typed. After LUNITS 4, 1'6 is 18 inches and is shown as 1'-6", and the points 0,0 and 0,5
    // give their distance, 5".
    for (const auto& [typed, list, shown] : cases) {
        type(typed);
        // Drops what the setting itself has said, so that only the list is searched.
        said();
        type(std::string("SETVAR ? ") + list + "\n");
        const std::string lines = said();
        // The blank before and the line break after hold the whole value: 30 would otherwise also
        // be found in 330 or 30.0000.
        EXPECT_NE(lines.find(' ' + std::string(shown) + '\n'), std::string::npos) << typed << lines;
        EXPECT_TRUE(document()->isQuiescent()) << typed;
        cancel();
    }
}

// 1/8" is an eighth of a millimeter there, and 0.705" would be written as 3/4".
TEST_F(Setvar, TellsWhatFractionsMeanInMetricDrawings)
{
    type("INSUNITS 4\nDIMDEC 2\n");
    said();
    type("LUNITS 5\n");
    EXPECT_TRUE(hasSaid("one unit of the drawing for an inch"));
    type("DIMLUNIT 5\n");
    // DIMDEC 2 stands for a smallest fraction of 1 / 2^2, a quarter.
    EXPECT_TRUE(hasSaid("rounded to 1/4"));
}

TEST_F(Setvar, CutsLongTextsInLists)
{
    type("USERS1 " + std::string(70, 'x') + "\n");
    said();
    type("SETVAR ? `*USERS1\n");
    // The quote before and the dots after pin the length: exactly 60 of the 70 letters are shown.
    EXPECT_TRUE(hasSaid("\"" + std::string(60, 'x') + "...\"\n"));
}

TEST_F(Setvar, TellsWhyAVariableIsLocked)
{
    // On paper the limits can't be set, and the command has to end instead of asking for a point.
    // Back in the model the same variable takes a value.
    type("TILEMODE 0\nPSPACE\nLIMMAX\n");
    EXPECT_TRUE(hasSaid("LIMMAX follows the paper"));
    EXPECT_TRUE(document()->isQuiescent());
    type("TILEMODE 1\nLIMMAX 30,20\nSETVAR ? LIMMAX\n");
    EXPECT_TRUE(hasSaid("30.0000,20.0000"));
}

TEST_F(Setvar, TellsWhatASituationForbids)
{
    // Gives one of three answers: "free" if the variable can be set, "-" if it is locked and the
    // text was left untouched, or else the reason.
    const auto reason = [](const wchar_t* name) {
        ZrString text = L"-";
        return AbstractSysVar::isReadOnlySpecial(name, &text) ? text : ZrString(L"free");
    };
    const auto contains = [&](const wchar_t* name, const wchar_t* words) {
        return reason(name).find(words) != ZrString::npos;
    };
    EXPECT_EQ(reason(L"ConstraintRelax"), L"-") << "always, and there is nothing to explain";
    // Free to begin with, so that the locks further down come from the situation and not from the
    // variable.
    for (const wchar_t* each : {L"PERSPECTIVE", L"LIMMIN", L"TILEMODE", L"EXPVALUE", L"VSEDGES", L"PICKBOX"})
        EXPECT_EQ(reason(each), L"free") << zr::toUtf8(each);

    set(L"TRACEMODE", 2);
    EXPECT_TRUE(contains(L"TILEMODE", L"Close the trace"));
    set(L"VIEWSKETCHMODE", 1);
    // The name is given in small letters: it has to be found all the same, and the reason repeats
    // it as it was given.
    EXPECT_TRUE(contains(L"tilemode", L"Leave the sketch to change tilemode"));
    set(L"VIEWSKETCHMODE", 0);
    set(L"TRACEMODE", 0);

    // Set in the database itself, not by a command.
    inApplication([&] { database()->setLightingunits(0); });
    for (const wchar_t* each : {L"EXPVALUE", L"EXPWHITEBALANCE", L"LOGEXPDAYLIGHT"})
        EXPECT_TRUE(contains(each, L"lights have no units")) << zr::toUtf8(each);

    // A layout locks several at once, each with a reason of its own.
    type("LAYOUT Set Layout1\n");
    EXPECT_TRUE(contains(L"PERSPECTIVE", L"no perspective"));
    EXPECT_TRUE(contains(L"VSEDGES", L"no visual style"));
    EXPECT_TRUE(contains(L"LIMMAX", L"LIMMAX follows the paper"));
}

TEST_F(Setvar, ADrawingOfAnnotativeObjectsIsNotAnnotativeItself)
{
    // Set to 1 while this is still allowed, so that the 0 at the end shows that the annotative
    // text has changed it.
    type("ANNOTATIVEDWG 1\n");
    EXPECT_EQ(variable<int>(L"ANNOTATIVEDWG"), 1);
    type("TEXT 0,0 1 0 Words\n\n");
    inApplication([&] {
        // The text is the only object in the model, so the first one the iterator stands on is the
        // right one. It is closed again when the block ends, before the next command runs.
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbObject> text(walk.currentStub(), ZrDb::kForWrite);
        ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true);
    });
    type("ANNOTATIVEDWG\n");
    EXPECT_TRUE(hasSaid("can't be changed"));
    EXPECT_EQ(variable<int>(L"ANNOTATIVEDWG"), 0);
}

TEST_F(Setvar, TimersOfADrawingRunAndCanBeStopped)
{
    // The timers count in days, so a second is 1 / 86400.
    constexpr double second = 1 / 86400.0;
    const auto passes = [&](const wchar_t* name) {
        const double before = variable<double>(name);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return variable<double>(name) - before;
    };
    // The pause is at least 20 milliseconds; 19 are asked for, which leaves room for rounding in
    // the clock.
    EXPECT_GE(passes(L"TDINDWG"), 0.019 * second);
    EXPECT_EQ(passes(L"TDUSRTIMER"), 0) << "it is off";
    type("TIME On\n\n");
    EXPECT_GE(passes(L"TDUSRTIMER"), 0.019 * second);
    type("TIME OFf\n\n");
    // Switching off keeps the time that has run, and it must stand still from then on. Only Reset
    // brings it to 0, and as the timer is off it stays there.
    const double stopped = variable<double>(L"TDUSRTIMER");
    EXPECT_GT(stopped, 0);
    EXPECT_EQ(passes(L"TDUSRTIMER"), 0);
    type("TIME Reset\n\n");
    EXPECT_EQ(variable<double>(L"TDUSRTIMER"), 0);
}
