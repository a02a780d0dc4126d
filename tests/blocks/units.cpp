// Sizes of what comes in, where drawings count in different units.
#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

namespace
{
class Units : public Drafting
{
protected:
    // Gives 0 when the last entity is no block reference, which none of the expected factors
    // equals.
    double factorOfLast() const
    {
        const ZrDbObjectPointer<ZrDbBlockReference> last(zr::entitiesOf(database()->modelSpaceId()).last());
        return last ? last->blockScale().sx : 0;
    }
    void drawInMetres(const std::string& more = {})
    {
        newDrawing();
        type("INSUNITS 6\nLINE 0,0 2,0 \n" + more);
    }

    // The folder stands before the paths because members are initialized in the order of their
    // declaration, and both paths are made from it.
    const TemporaryFolder m_folder;
    const std::string m_plan = m_folder.path() + "/plan.dwg", m_site = m_folder.path() + "/site.dwg";
};
} // namespace

TEST_F(Units, GiveWhatComesInTheFactorBetweenThem)
{
    // The same line of two meters is saved twice, to be inserted from one file and referred to
    // from the other, and is copied for pasting. The clipboard has to outlast newDrawing.
    drawInMetres("SAVEAS\n\n" + m_site + "\nSAVEAS\n\n" + m_plan + "\nCOPYBASE 0,0 ALL \n");
    // A drawing in millimeters needs 1000 for each meter. The last one has no unit, so
    // INSUNITSDEFTARGET stands in with centimeters and gives 100.
    const struct {
        const char *settings, *told;
        double factor;
    } cases[] = {{"INSUNITS 4\n", "Meters   Factor: 1000", 1000},
                 {"INSUNITS 6\n", "Meters   Factor: 1", 1},
                 {"INSUNITS 0\nINSUNITSDEFTARGET 5\n", "Meters   Factor: 100", 100}};
    for (const auto& [settings, told, factor] : cases) {
        newDrawing();
        type(settings);
        said();
        type("-INSERT\n" + m_plan + "\n0,0 1 1 0\n");
        EXPECT_TRUE(hasSaid(told)) << settings;
        EXPECT_NEAR(factorOfLast(), factor, 1e-9) << settings;
        type("-XREF A " + m_site + "\n0,0 1 1 0\n");
        EXPECT_NEAR(factorOfLast(), factor, 1e-9) << "a reference: " << settings;
        type("ERASE ALL \nPASTECLIP 0,0\n");
        // ERASE ran before, so the first line is the pasted one; its end at 2 moves to 2000, 2 or
        // 200.
        EXPECT_NEAR(linesOf(database()).front().to.x, 2 * factor, 1e-9) << "pasted: " << settings;
        // Set after every case, so that the choice of the last one doesn't stay behind.
        type("INSUNITSDEFTARGET 1\n");
    }
    newDrawing();
    type("LINE 0,0 2,0 \nINSUNITS 0\n-BLOCK B\n0,0 ALL \nINSUNITS 4\nINSUNITSDEFSOURCE 5\n-INSERT B\n"
         "0,0 1 1 0\nINSUNITSDEFSOURCE 1\n");
    // Here the source lacks a unit: INSUNITSDEFSOURCE says centimeters, the drawing counts in
    // millimeters, and that makes 10.
    EXPECT_NEAR(factorOfLast(), 10, 1e-9) << "the block has no unit";
}

TEST_F(Units, DontCountForAnnotativeBlocks)
{
    drawInMetres("-BLOCK SIGN\nA Y N\n0,0 ALL \n-WBLOCK\n" + m_plan + "\nSIGN\n");
    newDrawing();
    type("INSUNITS 4\nCANNOSCALE 1:1\n-INSERT\n" + m_plan + "\n0,0 1 1 0\n");
    // From meters to millimeters an ordinary block would get 1000.
    EXPECT_NEAR(factorOfLast(), 1, 1e-9) << said();
}

// What is there stays as it is, whatever the drawing counts in from then on.
TEST_F(Units, AreForWhatIsInsertedFromNowOn)
{
    type("INSUNITS 6\nLINE 0,0 2,0 \n-BLOCK B\n0,0 L \n-INSERT B\n0,0 1 1 0\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 32) (10 0 -2 0) (13 0 0 0) (14 2 0 0)))\n(setq size "
         "(entlast))\n"
         "INSUNITS 4\nSCALE !size \n0,0 1000\n");
    const ZrDbObjectPointer<ZrDbDimension> size(zr::entitiesOf(database()->modelSpaceId()).last());
    ASSERT_TRUE(size);
    // The length of 2 was scaled by 1000. The change of INSUNITS between drawing and scaling adds
    // no factor of its own.
    EXPECT_EQ(size->shownText(), L"2000.0000") << "it shows what it measures";
    type("-INSERT B\n0,9 1 1 0\n");
    EXPECT_NEAR(factorOfLast(), 1000, 1e-9) << "the block was made in meters";
}
