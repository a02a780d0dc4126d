#include "support/Drafting.h"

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
        {"ORTHOMODE ON\n", L"ORTHOMODE", 1},   {"LTSCALE 1/2\n", L"LTSCALE", 0.5},
        {"CELTSCALE -1\n", L"CELTSCALE", 1}, // refused, and the command ends
        {"FRAME 7\n1\n", L"FRAME", 1},
    };
    for (const auto& [typed, name, value] : cases) {
        type(typed);
        EXPECT_EQ(variable<double>(name), value) << typed;
        EXPECT_TRUE(document()->isQuiescent()) << typed;
    }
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
