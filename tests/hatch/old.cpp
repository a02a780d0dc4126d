// Hatches of old drawings: blocks of lines that remember what bounds them.
#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "support/CurveDrafting.h"
#include "support/temporary_folder.h"

namespace
{

// A square with a hole, and its hatch H: lines, 2 apart and level.
constexpr const char* oldDrawing =
    "0 SECTION 2 TABLES 0 TABLE 2 APPID 70 1 0 APPID 5 A0 2 ZORV 70 0 0 ENDTAB 0 ENDSEC "
    "0 SECTION 2 BLOCKS 0 BLOCK 5 A1 8 0 2 *X1 70 1 10 0 20 0 30 0 3 *X1 "
    "0 LINE 5 A2 8 0 10 0 20 2 30 0 11 8 21 2 31 0 0 ENDBLK 5 A3 8 0 0 ENDSEC "
    "0 SECTION 2 ENTITIES "
    "0 CIRCLE 5 B1 8 0 10 4 20 4 30 0 40 1 1001 ZORV 1000 ASC_BOUNDS 1002 { 1070 19 1005 B3 1002 } "
    "0 POLYLINE 5 B2 8 0 66 1 10 0 20 0 30 0 70 1 1001 ZORV 1000 ASC_BOUNDS 1002 { 1070 19 1005 B3 1002 } "
    "0 VERTEX 5 C1 8 0 10 0 20 0 30 0 0 VERTEX 5 C2 8 0 10 8 20 0 30 0 "
    "0 VERTEX 5 C3 8 0 10 8 20 8 30 0 0 VERTEX 5 C4 8 0 10 0 20 8 30 0 0 SEQEND 5 C5 8 0 "
    "0 INSERT 5 B3 8 0 62 3 2 *X1 10 0 20 0 30 0 1001 ZORV 1000 HATCH 1002 { 1070 19 1000 _U 1040 2 1040 0 "
    "1070 0 1000 ASC_BOUNDS 1070 1 1070 1 1070 2 1005 B1 1005 B2 1000 ASC_SEEDPOINT 1010 1 1020 1 1030 0 "
    "1002 } "
    "0 ENDSEC 0 EOF ";

// Opens the old drawing for each test and looks for its hatch under the handle B3. At first that
// is a block reference, so hatch() is null; a conversion puts a real hatch under the same handle,
// and the same lookup then finds it. The square of 8 by 8 with a hole of radius 1 gives 64 - pi.
class OldHatches : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        openOld(oldDrawing);
    }
    void openOld(std::string groups)
    {
        // DXF wants each group code and each value on a line of its own. The texts above use
        // spaces for that, so no value in them may contain one.
        std::ranges::replace(groups, ' ', '\n');
        const std::string path = folder / "old.dxf";
        // The stream is a temporary and closes here, before OPEN reads the file.
        std::ofstream(path) << groups;
        close();
        newDrawing();
        // ZOOM E brings the whole drawing into view before the tests click in it.
        type("OPEN " + path + "\nZOOM E\n");
    }
    ZrDbObjectPointer<ZrDbHatch> hatch()
    {
        ZrDbObjectId id;
        database()->getZrDbObjectId(id, false, ZrDbHandle(0xB3));
        return ZrDbObjectPointer<ZrDbHatch>(id);
    }
    double area()
    {
        // Stays -1 as long as the hatch is not a real one.
        double area = -1;
        if (const auto found = hatch())
            found->getArea(area);
        return area;
    }

    TemporaryFolder folder;
};

} // namespace

TEST_F(OldHatches, BecomeRealOnesWhenTheyAreEdited)
{
    EXPECT_FALSE(hatch());
    // Gives the hatch a user pattern at angle 0 with a spacing of 1 instead of 2, without crossing
    // lines. The click at 2,2 hits one of its lines.
    type("-HATCHEDIT 2,2\n\nP\nU\n0\n1\nN\n");
    ASSERT_TRUE(hatch()) << said();
    EXPECT_NEAR(area(), 64 - 3.14159265358979, 1e-9);
    EXPECT_EQ(hatch()->patternScale(), 1);
    // The block reference's colour, group 62, has to survive the conversion.
    EXPECT_EQ(hatch()->color().colorIndex(), 3);
    // Scales the square alone to 16 by 16 and leaves the hole as it is: 256 - pi. This shows that
    // the new hatch follows its boundary.
    type("SCALE 8,5.5  0,0 2\n");
    EXPECT_NEAR(area(), 256 - 3.14159265358979, 1e-9);
    type("U\nU\n");
    EXPECT_FALSE(hatch());
}

TEST_F(OldHatches, AreConvertedWithOldPolylines)
{
    type("CONVERT\n\n\n");
    EXPECT_TRUE(hasSaid("Hatches converted: 1"));
    EXPECT_NEAR(area(), 64 - 3.14159265358979, 1e-9);
    // Takes the conversion back and locks the layers first, so the hatch is counted but left
    // alone.
    type("U\n-LAYER LO *\n\nCONVERT\n\n\n");
    EXPECT_TRUE(hasSaid("Hatches on locked or frozen layers, left as they are: 1"));
    // Converts polylines only, so the hatch remains a block.
    type("U\nU\nCONVERT P S ALL \n");
    EXPECT_FALSE(hatch());
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(OldHatches, FollowTheirBoundaryUnlessTheyAreMovedAlone)
{
    type("MOVE 5,4  0,0 1,0\n"); // the hole
    // The hole stays within the square, so the area is the usual one. What matters is that it
    // isn't -1: moving the boundary has turned the block into a real hatch.
    EXPECT_NEAR(area(), 64 - 3.14159265358979, 1e-9) << said();
    type("U\n");
    EXPECT_FALSE(hatch());
    // Moved away by itself first, the hatch is no longer tied to the hole and must not be
    // converted when that moves.
    type("MOVE 2,2  0,0 20,0\nMOVE 5,4  0,0 1,0\n");
    EXPECT_FALSE(hatch()) << said();
}

TEST_F(OldHatches, AreMirroredAsRealOnesAre)
{
    std::string slanted = oldDrawing;
    const auto replace = [&](const std::string& before, const std::string& now) {
        // A text that isn't found makes replace throw, so a change to the drawing above can't
        // silently skip this step.
        slanted.replace(slanted.find(before), before.size(), now);
    };
    replace("_U 1040 2 1040 0", "GRAVEL 1040 0.1 1040 0.4");
    replace("1010 1 1020 1 1030 0", "1011 1 1021 1 1031 0"); // moves along
    // Opens the drawing afresh each time and returns the last line family of the hatch, or an
    // empty one if there is no hatch.
    const auto afterwards = [&](const std::string& commands) {
        openOld(slanted);
        type(commands);
        const auto found = hatch();
        const ZrGiHatchPattern::Line line =
            found ? found->impHatch()->lines.back() : ZrGiHatchPattern::Line();
        // The cosine instead of the angle, since the two ways may arrive at angles a full turn
        // apart.
        return std::array{std::cos(line.angle), line.baseX, line.baseY, line.offsetX, line.offsetY};
    };
    const std::string mirror = "MIRROR ALL \n9,0 9,1 Y\n", convert = "CONVERT\n\n\n";
    // Converting and then mirroring has to give the same lines as mirroring the old block and
    // converting it afterwards.
    const auto expected = afterwards(convert + mirror), mirrored = afterwards(mirror + convert);
    // Guards the comparison below: two missing hatches would agree as well.
    EXPECT_NE(expected[3], 0) << said();
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(mirrored[i], expected[i], 1e-9) << i;
}
