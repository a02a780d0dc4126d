// What a drawing holds is never typed, and nonsense in it ends no command that goes over it.
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

#include <fstream>

#include "host/application.h"

class DrawingsOfStrangers : public Drafting
{
protected:
    // "0 LINE|10 1" are two groups of an exchange file.
    void open(std::string groups)
    {
        for (std::size_t at = 0; (at = groups.find_first_of(" |", at)) != std::string::npos; ++at)
            groups[at] = '\n';
        std::ofstream(folder / "a.dxf") << groups << '\n';
        type("OPEN\n" + std::string(folder / "a.dxf") + "\n");
    }

    const TemporaryFolder folder;
};

TEST_F(DrawingsOfStrangers, SurviveTheirCommands)
{
    const struct {
        const char *groups, *typed, *listed;
    } cases[] = {
        // The group of the line has no members.
        {"0 SECTION|2 ENTITIES|0 LINE|5 A0|102 {ZORV_REACTORS|330 A1|102 }|11 5|0 ENDSEC|0 SECTION|2 OBJECTS|"
         "0 DICTIONARY|5 C|3 ZORV_GROUP|350 D|0 DICTIONARY|5 D|330 C|3 Pair|350 A1|"
         "0 GROUP|5 A1|330 D|300 x|70 0|71 1|0 ENDSEC|0 EOF",
         "COPY\nALL\n\n0,0\n1,1\n\n", "2 found"},
        // One side of the picture is too long for the other.
        {"0 SECTION|2 ENTITIES|0 IMAGE|100 ZrDbEntity|100 ZrDbRasterImage|11 1|12 0|22 1|32 -1e300|13 10|"
         "23 10|70 7|280 1|71 1|91 2|14 0|24 0|14 5|24 5|0 ENDSEC|0 EOF",
         "ZOOM\nE\n", "Height: 1.0000"},
    };
    for (const auto& [groups, typed, listed] : cases) {
        open(groups);
        type(typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
        said();
        type("LIST ALL\n\n");
        EXPECT_TRUE(hasSaid(listed)) << groups;
        EXPECT_EQ(variable<std::string>(L"DWGNAME"), "a.dxf") << groups;
        close();
        newDrawing();
    }
}

// They would have become a circle of radius 1, and a measure of nothing.
TEST_F(DrawingsOfStrangers, TellWhichObjectsSayNothing)
{
    open("0 SECTION|2 ENTITIES|0 ELLIPSE|8 0|10 0|20 0|30 0|11 3|21 0|31 3|40 0.5|0 DIMENSION|8 0|70 0|"
         "0 LINE|8 0|10 0|20 0|11 5|21 5|0 ENDSEC|0 EOF");
    const std::string told = said();
    for (const char* const word : {"can't be drawn as the file has them", "1 ELLIPSE", "1 DIMENSION"})
        EXPECT_NE(told.find(word), std::string::npos) << word << told;
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("1 found"));
}

TEST_F(DrawingsOfStrangers, NamesOfLayoutsAreNotTyped)
{
    EXPECT_FALSE(host().layouts().switchTo(L"A\nLINE\n0,0\n1,1\n\n"));
    type("\n");
    EXPECT_TRUE(linesOf(database()).empty());
    EXPECT_TRUE(host().layouts().switchTo(L"Layout1"));
}
