#include "support/Drafting.h"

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
    type("LINE 0,0 'PICKBOX 6\n");
    EXPECT_EQ(variable<int>(L"PICKBOX"), 6);
    EXPECT_TRUE(prompt().starts_with("Next point")) << prompt();
    type("5,5 \n");
    EXPECT_TRUE(document()->isQuiescent());
}

TEST_F(Setvar, ListsWhatMatches)
{
    set(L"PICKBOX", 3);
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
        {"UCS Z 90\nSNAPANG 45\n", "SNAPANG", "45"},
        {"LASTPOINT 3,4\n", "LASTPOINT", "3.0000,4.0000,0.0000"},
        {"LUNITS 4\nLTSCALE 30\n", "LTSCALE", "30.0000"},
        {"TEXTSIZE 1'6\n", "TEXTSIZE", "1'-6\""},
        {"TEXTSIZE 0,0 0,5\n", "TEXTSIZE", "5\""}, // shown with two points
    };
    for (const auto& [typed, list, shown] : cases) {
        type(typed);
        said();
        type(std::string("SETVAR ? ") + list + "\n");
        const std::string lines = said();
        EXPECT_NE(lines.find(' ' + std::string(shown) + '\n'), std::string::npos) << typed << lines;
        EXPECT_TRUE(document()->isQuiescent()) << typed;
        cancel();
    }
}

TEST_F(Setvar, CutsLongTextsInLists)
{
    type("USERS1 " + std::string(70, 'x') + "\n");
    said();
    type("SETVAR ? `*USERS1\n");
    EXPECT_TRUE(hasSaid("\"" + std::string(60, 'x') + "...\"\n"));
}

TEST_F(Setvar, TellsWhyAVariableIsLocked)
{
    type("TILEMODE 0\nPSPACE\nLIMMAX\n");
    EXPECT_TRUE(hasSaid("LIMMAX follows the paper"));
    EXPECT_TRUE(document()->isQuiescent());
    type("TILEMODE 1\nLIMMAX 30,20\nSETVAR ? LIMMAX\n");
    EXPECT_TRUE(hasSaid("30.0000,20.0000"));
}
