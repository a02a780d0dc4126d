#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include "database/symbol_search.h"
#include "runtime/utf8.h"

using Trimming = CurveDrafting;

TEST_F(Trimming, ChangesCurvesWhereTheyArePicked)
{
    const struct {
        const char* drawing;
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nLINE\n6,1\n6,5\n\n", "TRIM\n\n5,3\n\n",
         "line 1,3 4,3\nline 4,1 4,5\nline 6,1 6,5\nline 6,3 9,3\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\n", "TRIM\n\n2,3\nU\n8,3\n\n", "line 1,3 4,3\nline 4,1 4,5\n"},
        {"CIRCLE\n4,4\n2\nLINE\n1,4\n9,4\n\n", "TRIM\n\n4,6\n\n", "arc 4,4 r2 180-0\nline 1,4 9,4\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\nLINE\n5,0\n5,6\n\n", "TRIM\n\n9,3\n\n",
         "open 5,5 1,5 1,1 5,1\nline 5,0 5,6\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\nLINE\n5,0\n5,6\n\n", "TRIM\n\n1,3\n\n", // over its start
         "open 5,1 9,1 9,5 5,5\nline 5,0 5,6\n"},
        {"LINE\n1,3\n4,3\n\nLINE\n8,1\n8,5\n\nLINE\n6,1\n6,5\n\n", "EXTEND\n\n3.5,3\n\n",
         "line 1,3 6,3\nline 8,1 8,5\nline 6,1 6,5\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n3,3\n5,3\n", "line 1,3 3,3\nline 5,3 9,3\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n3,3\nF\n4,3\n4,3\n", "line 1,3 4,3\nline 4,3 9,3\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\n9,4\n5,4\n6,4\n\n",
         "circle 6,4 r1\ncircle 6,4 r1.5\ncircle 6,4 r0.5\n"},
        {"LINE\n1,3\n9,3\n\n", "OFFSET\nT\n5,3\n5,7\n\n", "line 1,3 9,3\nline 1,7 9,7\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\nM\n10,4\n10,4\n10,4\n\n\n",
         "circle 6,4 r1\ncircle 6,4 r1.5\ncircle 6,4 r2\ncircle 6,4 r2.5\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\n9,4\n5,4\n6,4\nU\nU\nU\n\n", "circle 6,4 r1\n"},
        {"PLINE\n2,2\n8,2\n8,6\n2,6\nC\n", "OFFSET\n1\n5,2\n9,7.5\n5,2\n3,3\n\n",
         "closed 2,2 8,2 8,6 2,6\nclosed 1,1 9,1 9,7 1,7\nclosed 3,3 7,3 7,5 3,5\n"},
        {"PLINE\n6,0.999\n10,1\n10,7\n2,7\n2,1\nC\n", "OFFSET\n0.5\n6,7\n6,4\n\n", // hardly bent
         "closed 6,0.999 10,1 10,7 2,7 2,1\nclosed 6,1.499 9.5,1.5 9.5,6.5 2.5,6.5 2.5,1.5\n"},
        {"PLINE\n2,2\n8,2\n8,6\n\n", "OFFSET\nT\n5,2\n5,2\n5,2\n9,1\n\n", // first on it, then outside
         "open 2,2 8,2 8,6\nopen 2,0.586 9.414,0.586 9.414,6\n"},
        {"PLINE\n1,1\n5,1\n5,4\nC\n", "EXPLODE\nALL\n\n", "line 1,1 5,1\nline 5,1 5,4\nline 5,4 1,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nD\n2\n5,1\n\n", "line 2,1 8,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nP\n50\n3,1\n\n", "line 4,1 6,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nT\n5\n3,1\n\n", "line 1,1 6,1\n"},
        {"LINE\n1,1\n3,1\n\nLINE\n5,1\n9,1\n\n", "JOIN\nALL\n\n", "line 1,1 9,1\n"},
        {"LINE\n1,1\n5,1\n\nLINE\n5,4\n5,1\n\n", "JOIN\nALL\n\n", "open 1,1 5,1 5,4\n"},
        {"LINE\n1,1\n5,1\n5,5,3\n1,5,9\n\n", "JOIN\nALL\n\n", "polyline in space: 4\n"},
        {"ARC\nC\n5,5\n7,5\n5,7\nARC\nC\n5,5\n3,5\n5,3\n", "JOIN\nALL\n\n", "arc 5,5 r2 0-270\n"},
        {"ARC\nC\n5,5\n7,5\n3,5\nARC\nC\n5,5\n3,5\n7,5\n", "JOIN\nALL\n\nY\n", "circle 5,5 r2\n"},
        {"ARC\nC\n5,5\n7,5\n3,5\nARC\nC\n5,5\n3,5\n7,5\n", "JOIN\nALL\n\nN\n",
         "arc 5,5 r2 0-180\narc 5,5 r2 180-0\n"},
        {"LINE\n1,1\n5,1\n\nPLINE\n5,1\n5,4\n2,4\n\nLINE\n9,1\n9,4\n\n", "JOIN\n3,1\n\n5,3\n9,2\n\n",
         "open 1,1 5,1 5,4 2,4\nline 9,1 9,4\n"},
        {"LINE\n1,1\n3,1\n\nPLINE\n0,0\n4,0\nA\n4,4\n\nCIRCLE\n6,6\n1\n", "REVERSE\nALL\n\n",
         "line 3,1 1,1\nopen 4,4~-1 4,0 0,0\ncircle 6,6 r1\n"},
        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "FILLET\nR\n2\n5,1\n1,5\n",
         "line 3,1 9,1\nline 1,3 1,7\narc 3,3 r2 180-270\n"},
        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "CHAMFER\nD\n1\n2\n5,1\n1,5\n",
         "line 2,1 9,1\nline 1,3 1,7\nline 2,1 1,3\n"},
        {"LINE\n3,1\n9,1\n\nLINE\n1,2\n1,7\n\n", "FILLET\nR\n0\n5,1\n1,5\n", "line 1,1 9,1\nline 1,1 1,7\n"},
    };
    for (const int sizesShown : {0, 3})
        for (const auto& [drawing, typed, expected] : cases) {
            set(L"DYNMODE", sizesShown);
            set(L"DYNPICOORDS", 1); // what is typed isn't relative
            newDrawing();
            type(drawing);
            const std::string before = drawn();
            type(typed);
            EXPECT_EQ(drawn(), expected) << typed << sizesShown;
            EXPECT_EQ(prompt(), "Command: ") << typed << sizesShown;
            type("U\n");
            EXPECT_EQ(drawn(), before) << typed << sizesShown;
            close();
        }
    set(L"DYNMODE", 0);
    set(L"DYNPICOORDS", 0);
}

TEST_F(Trimming, OffsetsAsTheUserHasChosen)
{
    type("-LAYER M A\n\nLINE 1,3 9,3 \n-LAYER M B\n\n");
    const auto layers = [this] {
        std::string names;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            names += zr::toUtf8(ZrDbSymbolUtilities::getSymbolName(walk.impEntity()->layerId()));
        return names;
    };
    type("OFFSET 1 5,3 5,5 \n");
    EXPECT_EQ(layers(), "AA");
    type("OFFSET L C E Y 1 5,3 5,1 \n");
    EXPECT_EQ(drawn(), "line 1,4 9,4\nline 1,2 9,2\n");
    EXPECT_EQ(layers(), "AB");
    said();
    type("OFFSET L S E N 1 \n");
    EXPECT_TRUE(hasSaid("The source is erased: Yes. Layer: Current."));

    type("UCS X 90\nOFFSET 1 5,0 5,2\n\nUCS W\n"); // a line also lies in planes seen from the edge
    EXPECT_EQ(drawn(), "line 1,4 9,4\nline 1,2 9,2\n");
}
