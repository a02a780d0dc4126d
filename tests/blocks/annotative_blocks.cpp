// Blocks that are as large on the sheet at every annotation scale.
#include "modules/references/inserting.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "blocks/insertion.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"

class AnnotativeBlocks : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        newDrawing();
        type("LINE\n0,0\n2,0\n\n-BLOCK\nA\nA\nY\nN\n0,0\nL\n\n");
    }
    std::string placed()
    {
        type("EXPLODE\nALL\n\n");
        const std::string lines = drawn();
        type("ERASE\nALL\n\n");
        return lines;
    }
};

TEST_F(AnnotativeBlocks, AreInsertedAtThePresentScale)
{
    type("CANNOSCALE\n1:10\n");
    type("-INSERT\nA\n5,5\n2\n\n\n");
    EXPECT_EQ(placed(), "line 5,5 45,5\n");
    type("-INSERT\nA\nB\n2,0\n0,0\n\n\n\n"); // its end lies at the point
    EXPECT_EQ(placed(), "line -20,0 0,0\n");

    type("MINSERT\nA\n");
    EXPECT_TRUE(hasSaid("can't stand in rows"));
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(AnnotativeBlocks, TakeTheirReferencesAlongWhenTheyChange)
{
    type("CANNOSCALE\n1:10\n");
    type("-INSERT\nA\n5,5\n\n\n\nCIRCLE\n0,0\n1\n-BLOCK\nA\nY\n0,0\nL\n\n"); // it stays annotative
    EXPECT_EQ(placed(), "circle 5,5 r10\n");
}

TEST_F(AnnotativeBlocks, StayAsLargeWhateverBecomesOfTheirBlock)
{
    const std::string file = std::string(ownHome.folder) + "/symbol", line = "LINE\n0,0\n2,0\n\n",
                      fromFile = "-INSERT\nA=" + file + "\nY\n\x1b";
    const std::string annotative = line + "-BLOCK\nA\nA\nY\nN\n0,0\nL\n\n-INSERT\nA\n5,5\n\n\n\n",
                      enlarged = line + "-BLOCK\nA\n0,0\nL\n\n-INSERT\nA\n5,5\n10\n\n\n",
                      makePlain = "-BLOCK\nA\nY\nA\nN\nN\n", makeAnnotative = "-BLOCK\nA\nY\nA\nY\nN\n";
    const std::string cases[] = {
        annotative + "-WBLOCK\n" + file + "\nA\n" + fromFile,
        annotative + line + "-WBLOCK\n" + file + "\nY\n\n0,0\nL\n\n" + fromFile, // says nothing of it
        annotative + line + makePlain + "0,0\nL\n\n",
        annotative + "LINE\n0,0\n20,0\n\n" + makePlain + "0,0\nL\n\n",
        enlarged + line + makeAnnotative + "0,0\nL\n\n",
        enlarged + "COPYCLIP\nALL\n\nERASE\nALL\n\n" + line + makeAnnotative + "0,0\nL\n\nPASTECLIP\n5,5\n",
    };
    for (const std::string& steps : cases) {
        newDrawing();
        type("CANNOSCALE\n1:10\n" + steps);
        EXPECT_EQ(placed(), "line 5,5 25,5\n") << steps;
    }
}

// An inch of a metric library, which counts in millimeters there, is one in drawings in inches.
TEST_F(AnnotativeBlocks, AreAsLargeOnPaperInDrawingsOfAnotherUnit)
{
    const std::string file = std::string(ownHome.folder) + "/metric", insert = "-INSERT\nM=" + file + "\n";
    newDrawing();
    type("INSUNITS 4\nLINE 0,0 25.4,0 \n-BLOCK\nM\nA\nY\nN\n0,0\nL\n\n-WBLOCK\n" + file + "\nM\n");
    const std::string cases[] = {
        insert + "5,5\n\n\n\n",
        insert + "5,5\n\n\n\nLINE 0,0 1,0 \n-BLOCK\nM\nY\n0,0\nL\n\n",
        insert + "\x1bLINE 5,0 5,10 \nDIVIDE\nL\nB\nM\nN\n2\nERASE 5,1 \n",
    };
    for (const std::string& steps : cases) {
        newDrawing();
        type("INSUNITS 1\nCANNOSCALE 1:10\n" + steps);
        EXPECT_EQ(placed(), "line 5,5 15,5\n") << steps;
    }
    newDrawing(); // in feet, for metric sheets
    type("MEASUREMENT 1\nINSUNITS 2\nCANNOSCALE 2.54:1\n" + cases[0]);
    EXPECT_EQ(placed(), "line 5,5 15,5\n");
    type("ERASE ALL \nLINE 0,0 25.4,0 \n-BLOCK\nFEET\nA\nY\nN\n0,0\nL\n\n-WBLOCK\n" + file + "2\nFEET\n");
    newDrawing();
    type("INSUNITS 4\nCANNOSCALE 1:10\n-INSERT\n" + file + "2\n5,5\n\n\n\n");
    EXPECT_EQ(placed(), "line 5,5 259,5\n") << "and the other way round";
}

TEST_F(AnnotativeBlocks, SayWhenTheyGrow)
{
    type("CANNOSCALE\n1:10\n-INSERT\nA\n5,5\n\n\n\n-INSERT\nA\n5,5\n\n\n\nEXPLODE\nL\n\n");
    type("-BLOCK\nA\nY\n5,5\nL\n\n"); // as large as in the drawing, not on paper
    EXPECT_TRUE(hasSaid("10 times as large now: 1"));
    EXPECT_EQ(placed(), "line 5,5 205,5\n");
}

TEST_F(AnnotativeBlocks, AreSoInOtherDrawings)
{
    const std::string file = std::string(ownHome.folder) + "/other";
    type("LINE\n0,0\n2,0\n\n-BLOCK\nTURNED\nA\nY\nY\n0,0\nL\n\n-WBLOCK\n" + file + "\nTURNED\n");
    for (const char* const whole : {"*", ""}) {
        newDrawing();
        type("CANNOSCALE\n1:10\n-INSERT\n" + (whole + file) + "\n5,5\n\n\n\n");
        EXPECT_EQ(placed(), "line 5,5 25,5\n") << whole;
    }
    type("-BLOCK\nother\nY\nA\nY\n");
    EXPECT_EQ(prompt(), "Match its orientation to the layout? <Y> ");
    cancel();
}

TEST_F(AnnotativeBlocks, GetTheScaleOfTheModelWhenTheyAreMadeOnASheet)
{
    type("CANNOSCALE\n1:10\nANNOAUTOSCALE\n4\nLINE\n0,0\n2,0\n\n-BLOCK\nB\n0,0\nL\n\n-INSERT\nB\n5,"
         "5\n10\n\n\n");
    type("-LAYOUT\nS\nLayout1\nLINE\n0,0\n2,0\n\n-BLOCK\nB\nY\nA\nY\nN\n0,0\nL\n\n-LAYOUT\nS\nModel\n");
    type("CANNOSCALE\n1:20\n");
    EXPECT_EQ(placed(), "line 5,5 45,5\n");
}

TEST_F(AnnotativeBlocks, LeadersTakeThemOnlyWhereTheirStyleSaysSo)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    ZrDbObjectId reference;
    type("LINE\n0,0\n1,0\n\n-BLOCK\nPLAIN\n0,0\nL\n\n");
    inCommand([&] { status = zredPromptForBlock(reference); });
    type("A\n");
    EXPECT_TRUE(hasSaid("just where their style is"));
    type("PLAIN\n1,1\n\n\n\n");
    EXPECT_EQ(status, Zorv::eOk);
    EXPECT_FALSE(reference.isNull());
}

// Texts alone may be annotative, in a block that isn't.
TEST_F(AnnotativeBlocks, GiveTheirTextsTheSizeOfThePresentScale)
{
    type("ATTDEF\n\nT\nText\nab\n0,0\n3\n0\n");
    inCommand([&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> text(walk.currentStub(), ZrDb::kForWrite);
        ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true);
    });
    type("-BLOCK\nT\n0,0\nL\n\nCANNOSCALE\n1:2\n-INSERT\nT\n0,0\n\n\n\n\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbObjectPointer<ZrDbBlockReference> reference(walk.currentStub());
    ASSERT_TRUE(reference && reference->numAttributes() == 1);
    EXPECT_EQ(reference->attributeAt(0)->height(), 6);
}

TEST_F(AnnotativeBlocks, ShowTheTextsInThemAtANewScaleAtOnce)
{
    const std::string folder = ownHome.folder;
    type("CANNOSCALE 1:2\nANNOAUTOSCALE 4\nTEXT 0,0 1 0 note\n\nCHPROP ALL \nAN Y \nCANNOSCALE 1:1\n"
         "SAVEAS\n\n" +
         folder +
         "/notes.dwg\n-BLOCK note\n0,0\nALL \n-INSERT note\n1,1 1 1 0\n"
         "-BLOCK row\n0,0\nALL \n-INSERT row\n0,0 1 1 0\n-XREF A " +
         folder + "/notes.dwg\n1,5 1 1 0\nZOOM C 4,4 9\n");
    constexpr int rounding = 50;
    for (const char* const scale : {"1:2", "1:1"}) {
        const Imvel::Image before = picture();
        type(std::string("CANNOSCALE ") + scale + "\n");
        const Imvel::Image changed = picture();
        EXPECT_GT(differentPixels(changed, before), 10 * rounding) << said();
        type("REGENALL\n");
        EXPECT_LT(differentPixels(picture(), changed), rounding) << scale;
    }
}
