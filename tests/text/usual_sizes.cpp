// What is made without a size is as large as the drawing's units want it, however the drawing began.
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <fstream>

namespace
{

// Makes an MTEXT, a dimension and a table that state no text height, in drawings that became
// metric or not in six ways, and compares the heights that result. fileIn writes a DXF file and
// returns the input that opens it, so a file is one more way beside the typed ones. hasHeights
// explodes what it has made, so that the texts within can be read, and erases everything before
// the next object.
struct UsualSizes : Drafting {
    TemporaryFolder folder;

    // A file of another program that says no more than its unit.
    std::string fileIn(int unit)
    {
        const std::string path = (folder / ("plan" + std::to_string(unit) + ".dxf")).string();
        std::ofstream(path) << "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n" << unit << "\n0\nENDSEC\n0\nEOF\n";
        return "OPEN\n" + path + "\n";
    }
    bool hasHeights(const std::string& object, const char* heights)
    {
        type("(entmake '(" + object + "))\nEXPLODE ALL \n(setq e (entnext) l nil)\n");
        // cons puts each height in front, so the list runs backwards: (2.5 3.75) means that 3.75
        // was met first.
        type("(while e (if (wcmatch (cdr (assoc 0 (entget e))) \"*TEXT\") "
             "(setq l (cons (cdr (assoc 40 (entget e))) l))) (setq e (entnext e)))\n");
        said();
        type("(princ l)\nERASE ALL \n");
        return hasSaid(heights);
    }
};

} // namespace

TEST_F(UsualSizes, AreThoseOfTheDrawingsUnits)
{
    constexpr const char* table =
        "(0 . \"TABLE\") (10 0 0 0) (91 . 2) (92 . 1) (171 . 1) (1 . \"a\") (171 . 1) "
        "(1 . \"b\")";
    constexpr const char* dimension = "(0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 99 0 0) (10 0 9 0)";
    // The third way changes the units after something is drawn, the fourth takes metric back.
    const std::pair<std::string, bool> ways[] = {{"", false},
                                                 {"MEASUREMENT 1\n", true},
                                                 {"LINE 0,0 1,1 \nMEASUREMENT 1\n", true},
                                                 {"MEASUREMENT 1\nMEASUREMENT 0\n", false},
                                                 {fileIn(4), true},
                                                 {fileIn(1), false}};
    for (const auto& [way, isMetric] : ways) {
        newDrawing();
        type(way);
        EXPECT_TRUE(hasHeights("(0 . \"MTEXT\") (10 0 0 0) (1 . \"a\")", isMetric ? "(2.5)" : "(0.2)"))
            << way;
        EXPECT_TRUE(hasHeights(dimension, isMetric ? "(2.5)" : "(0.18)")) << way;
        EXPECT_TRUE(hasHeights(table, isMetric ? "(2.5 3.75)" : "(0.2 0.3)")) << way;
    }
}
