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
    // Explodes what was inserted, so that its true size shows as plain lines, and empties the
    // drawing for the next insertion.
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
    // The line of 2 is enlarged by the typed factor 2 and by 10 for the scale 1:10, so it reaches
    // from 5 to 5 + 40.
    EXPECT_EQ(placed(), "line 5,5 45,5\n");
    // The new base point 2,0 is scaled as well: 2 times 10 puts the start at -20.
    type("-INSERT\nA\nB\n2,0\n0,0\n\n\n\n"); // its end lies at the point
    EXPECT_EQ(placed(), "line -20,0 0,0\n");

    type("MINSERT\nA\n");
    EXPECT_TRUE(hasSaid("can't stand in rows"));
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(AnnotativeBlocks, TakeTheirReferencesAlongWhenTheyChange)
{
    type("CANNOSCALE\n1:10\n");
    // The reference stands before its block is defined again with a circle of radius 1, which must
    // then appear in it with radius 10.
    type("-INSERT\nA\n5,5\n\n\n\nCIRCLE\n0,0\n1\n-BLOCK\nA\nY\n0,0\nL\n\n"); // it stays annotative
    EXPECT_EQ(placed(), "circle 5,5 r10\n");
}

TEST_F(AnnotativeBlocks, AreSoInOtherDrawings)
{
    const std::string file = std::string(ownHome.folder) + "/other";
    type("LINE\n0,0\n2,0\n\n-BLOCK\nTURNED\nA\nY\nY\n0,0\nL\n\n-WBLOCK\n" + file + "\nTURNED\n");
    // With the star the file's contents are inserted as loose objects, without it as a block. A
    // new drawing each time makes sure that the definition comes from the file.
    for (const char* const whole : {"*", ""}) {
        newDrawing();
        type("CANNOSCALE\n1:10\n-INSERT\n" + (whole + file) + "\n5,5\n\n\n\n");
        EXPECT_EQ(placed(), "line 5,5 25,5\n") << whole;
    }
    type("-BLOCK\nother\nY\nA\nY\n");
    // The default Y shows that the orientation setting came along with the file.
    EXPECT_EQ(prompt(), "Match its orientation to the layout? <Y> ");
    cancel();
}

TEST_F(AnnotativeBlocks, LeadersTakeThemOnlyWhereTheirStyleSaysSo)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    ZrDbObjectId reference;
    type("LINE\n0,0\n1,0\n\n-BLOCK\nPLAIN\n0,0\nL\n\n");
    // The command is still waiting for input when this returns. The answers typed below finish it,
    // so status and reference must live until then.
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
    // Height 3 at the scale 1:2 gives 6.
    EXPECT_EQ(reference->attributeAt(0)->height(), 6);
}

TEST_F(AnnotativeBlocks, ShowTheTextsInThemAtANewScaleAtOnce)
{
    const std::string folder = ownHome.folder;
    // The note is shown in three ways: in a block, in a block within a block, and through a
    // reference to the saved drawing.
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
        // The new scale must show at once, in more than 500 pixels; REGENALL may then change fewer
        // than 50, or the first picture was out of date.
        EXPECT_GT(differentPixels(changed, before), 10 * rounding) << said();
        type("REGENALL\n");
        EXPECT_LT(differentPixels(picture(), changed), rounding) << scale;
    }
}
