/*
 * Checks what remains visible of a block reference that XCLIP has cut, and what becomes of its
 * boundary when the reference is moved, exploded, nested, pasted or shown in a layout. Commands
 * are typed or clicked as a user would give them, and the result is read from drawn pixels, from
 * the height of the view or from the polyline that a boundary gives back. Where the cross is
 * probed at its five places, m_moved has to hold the distance it has been moved since it was
 * inserted.
 */
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpatialFilter.h"
#include "modules/references/clipped_objects.h"
#include "support/CurveDrafting.h"
#include "support/seen_colours.h"

namespace
{
// Of a cross of two lines, 10 long and 10 high, round 5,5.
class ClippedReferences : public DrawnObjects
{
protected:
    // The lines go into the block, so "all" then finds just the reference. It is inserted at 0,0
    // with factor 1, which makes block and world coordinates equal. The frame is switched off,
    // since its lines could be taken for parts of the cross.
    void insertCross()
    {
        type("LINE 0,5 10,5 \nLINE 5,0 5,10 \n-BLOCK Cross\n0,0 all\n\n");
        type("-INSERT Cross\n0,0 1 1 0\nXCLIPFRAME 0\n");
    }
    // Where it shows: left, right, low and high ends, and the middle.
    std::string shown()
    {
        // The letters come in the order of the array, so a whole cross reads "lrdum" and expected
        // strings must keep that order.
        std::string places;
        const std::pair<ZrGePoint2d, char> all[] = {
            {{1, 5}, 'l'}, {{9, 5}, 'r'}, {{5, 1}, 'd'}, {{5, 8}, 'u'}, {{5, 5}, 'm'}};
        for (const auto& [place, name] : all)
            if (isDrawnNear(place.x + m_moved.x, place.y + m_moved.y))
                places += name;
        return places;
    }
    // Added to each probed place; a test sets it after a MOVE and clears it when the move is taken
    // back.
    ZrGeVector2d m_moved;
};

TEST_F(ClippedReferences, ShowWhatLiesInTheirBoundary)
{
    insertCross();
    EXPECT_EQ(shown(), "lrdum");
    // The box holds 9,5 and 5,5, while 1,5 and 5,1 and 5,8 lie outside, hence "rm".
    type("XCLIP all\n\nNew Rectangular 4,4 11,6\n");
    EXPECT_EQ(shown(), "rm");

    type("MOVE all\n\n0,0 1,0.5\n"); // it goes along
    m_moved = {1, 0.5};
    EXPECT_EQ(shown(), "rm");
    type("U\n");
    m_moved = {};
    type("XCLIP all\n\nOFF\n");
    EXPECT_EQ(shown(), "lrdum");
    type("U\n");
    EXPECT_EQ(shown(), "rm");
    type("XCLIP all\n\nDelete\nU\n");
    EXPECT_EQ(shown(), "rm");
    // The pieces of an exploded reference are whole lines, as the boundary belongs to the
    // reference and not to them.
    type("EXPLODE all\n\n");
    EXPECT_EQ(shown(), "lrdum");
    // What U has taken back no longer counts, so the two steps are EXPLODE and the XCLIP that made
    // the boundary. That leaves the reference uncut.
    type("UNDO 2\n");
    EXPECT_EQ(shown(), "lrdum");
}

TEST_F(ClippedReferences, HideWhatLiesInAnInvertedOne)
{
    insertCross();
    type("XCLIP all\n\nNew Invert Polygonal 4,4 12,4 12,6 4,6 \n");
    EXPECT_EQ(shown(), "ldu");
    inCommand([&] {
        const ZrDbObjectId id = zrdbSpaceOf(database()->modelSpaceId())->first(true);
        const ZrDbObjectPointer<ZrDbSpatialFilter> clip(
            ZrDbIndexFilterManager::getFilter(ZrDbObjectPointer<ZrDbBlockReference>(id).object()),
            ZrDb::kForWrite);
        // The filter is rewritten from an inverted boundary to an ordinary one that must show the
        // same. REGEN then draws from the new form, and "ldu" has to stay.
        EXPECT_TRUE(isInvertedClip(clip.object()));
        EXPECT_EQ(decomposeInvertedClip(clip.object(), id), Zorv::eOk);
        EXPECT_FALSE(isInvertedClip(clip.object()));
    });
    type("REGEN\n");
    EXPECT_EQ(shown(), "ldu") << "in one polygon";
    // The empty answer takes the default, a new boundary, and Yes gives up the old one. This one
    // isn't inverted: x from -1 to 6 holds 1,5 and 5,5, hence "lm".
    type("XCLIP all\n\n\nYes Rectangular -1,4 6,6\n");
    EXPECT_EQ(shown(), "lm");
}

// Far above the user's plane, which isn't what was clicked. The other one is seen in the same place, but lies
// lower.
TEST_F(ClippedReferences, ShowWhatWasFramedAslant)
{
    insertCross();
    // The copy is shifted by -30,30,-30, which is -30 times the view direction 1,-1,1. So both
    // crosses cover each other on the screen, and one outline has to cut both.
    type("MOVE all \n0,0,0 0,0,300\nCOPY all \n0,0,0 -30,30,-30\n\n-VIEW Save Above\nVPOINT 1,-1,1\nZOOM "
         "E\nZOOM .5X\n"
         "XCLIP all \nNew Polygonal\n");
    for (const ZrGePoint3d& corner : {ZrGePoint3d(4, 4, 300), {12, 4, 300}, {12, 6, 300}, {4, 6, 300}}) {
        // Corners are given in world coordinates at the height of the upper cross and turned into
        // pixels, because a click only knows its place on the screen.
        const ZrGePoint3d seen = GetCurVP()->cvwtd(corner);
        const Pixel place = pixelOf(seen.x, seen.y);
        move(place);
        click(place);
    }
    type("\n-VIEW Restore Above\n");
    EXPECT_EQ(shown(), "rm");
    // A window round the copy, which spans -30,30 to -20,40 from above.
    type("ZOOM W -31,29 -18,42\n");
    m_moved = {-30, 30};
    EXPECT_EQ(shown(), "rm");
}

TEST_F(ClippedReferences, FollowRoundOutlines)
{
    insertCross();
    // For instance, the circle of radius 2 reaches neither 5,8 nor 9,5 and leaves only the middle.
    // The arc that CL closes makes the same circle, and the last outline crosses itself right at
    // 5,5.
    for (const auto& [outline, left] : {std::pair("CIRCLE 5,5 2\n", "m"),
                                        {"ELLIPSE 0.5,5 9.5,5 1\n", "lrm"},
                                        {"SPLINE 5,0.2 6,5 5,9 4,5 C \n", "dum"},
                                        {"PLINE 3,5 A 7,5 CL\n", "m"},
                                        {"PLINE 0.5,3 9.5,7 9.5,3 0.5,7 C\n", "lrm"}}) { // it crosses itself
        // The outline is erased after use, or its own curve could be seen at a probed place. The
        // cross is picked at 0,5, so each round must end with Delete to make that end visible
        // again.
        type(std::string(outline) + "XCLIP 0,5 \nNew Select Last\nERASE Last\n\n");
        EXPECT_EQ(shown(), left) << outline << said();
        type("XCLIP all\n\nDelete\n");
    }
    type("SPLINE 0,0 6,5 5,9 \nXCLIP 0,5 \nNew Select Last\n");
    EXPECT_TRUE(hasSaid("no polyline or closed curve"));
}

using ClipOutlines = CurveDrafting;

TEST_F(ClippedReferences, TakeNoMoreRoomInATurnedBlock)
{
    insertCross();
    // Turned by 30 degrees, the square of 2 needs 2 * (cos 30 + sin 30), about 2.73 in height, and
    // the whole cross would need 8.66. The limit of 3.5 lies between them.
    type("XCLIP all\n\nNew Rectangular 4,4 6,6\n-BLOCK Part\n0,0 ALL \n-INSERT Part\n0,0 1 1 30\nZOOM E\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 3.5);
    // A boundary larger than the cross mustn't add room: the turned lines are 8.66 high, but a box
    // of 20 would need about 27.3.
    type("ERASE all\n\n-INSERT Cross\n0,0 1 1 0\nXCLIP all\n\nNew Rectangular -5,-5 15,15\n");
    type("-BLOCK Whole\n0,0 ALL \n-INSERT Whole\n0,0 1 1 30\nZOOM E\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 9) << "nothing is cut off";
}

// By the corner of what is seen, also along axes that are turned.
TEST_F(ClippedReferences, ArePastedWhereTheUserPoints)
{
    insertCross();
    // Along the turned axes the square reaches 1.366 from its middle. With its lower left corner
    // at 0,0 the middle is at 1.366,1.366 there, which is 0.5,1.866 in the world.
    type("XCLIP all\n\nNew Rectangular 4,4 6,6\nUCS Z 30\nCOPYCLIP all\n\nPASTECLIP 0,0\n");
    EXPECT_TRUE(isDrawnNear(0.5, 1.866)) << "its middle";
    type("ERASE all\n\nUCS W\n-INSERT Cross\n0,0 1 1 0\nXCLIP all\n\nNew Rectangular -5,-5 15,15\n");
    // Here the lines count and not the larger boundary. They reach 4.33 from the middle along both
    // turned axes, which gives 1.585,5.915 in the world.
    type("UCS Z 30\nCOPYCLIP all\n\nERASE all\n\nPASTECLIP 0,0\n");
    EXPECT_TRUE(isDrawnNear(1.585, 5.915)) << "where nothing is cut off";
}

TEST_F(ClippedReferences, StayCutInViewsWhereTheyAreReadAlongThePaper)
{
    type("LINE 0,5 10,5 \nLINE 5,0 5,10 \n-BLOCK Cross\nAnnotative\nYes\nYes\n0,0 all\n\n");
    type("-INSERT Cross\n0,0 1 1 0\nXCLIPFRAME 0\nXCLIP all\n\nNew Rectangular 4,4 6,6\n");
    type("-LAYOUT Set Layout1\nMSPACE\nZOOM C 5,5 12\n");
    // No line of the cross passes 2,2 even when it is uncut, so this is the bare background.
    const std::uint32_t paper = colourAt(2, 2);
    EXPECT_NE(colourAt(5, 5), paper);
    for (const ZrGePoint2d& hidden : {ZrGePoint2d(1, 5), {9, 5}, {5, 1}, {5, 8}})
        EXPECT_EQ(colourAt(hidden.x, hidden.y), paper);
}

TEST_F(ClipOutlines, HaveTheirCornersOnTheGrid)
{
    // Object snap is off so that only the grid moves the clicks: 0.6,0.7 becomes 1,1 and 3.4,2.3
    // becomes 3,2. Both settings must be made before XCLIP starts asking for points.
    type("CIRCLE 2,2 2\n-BLOCK Round\n0,0 all\n\n-INSERT Round\n0,0 1 1 0\nZOOM C 2,2 10\n"
         "OSMODE 0\nSNAPUNIT 1,1\nSNAPMODE 1\nXCLIP all\n\nNew Polygonal\n");
    for (const auto& [x, y] : {std::pair(0.6, 0.7), {3.4, 0.7}, {3.4, 2.3}})
        clickAt(x, y);
    type("\nXCLIP all\n\nPolyline\n");
    EXPECT_EQ(drawn(), "\nclosed 1,1 3,1 3,2\n") << said();
}

// A polyline gives its outline, and gets one back that lies where the reference has gone since.
TEST_F(ClipOutlines, ComeFromPolylinesAndBecomeSome)
{
    type("CIRCLE 2,2 1\n-BLOCK Round\n0,0 all\n\n-INSERT Round\n0,0 1 1 0\nPLINE 0,0 3,0 3,2 \n");
    // The open polyline is closed when it becomes a boundary. Moving the reference by 1,2 takes
    // its corner 0,0 to 1,2, where the new polyline starts.
    type("XCLIP all\n\nNew Select Last\nERASE Last\n\nMOVE all\n\n0,0 1,2\n");
    EXPECT_EQ(drawn(), "\n");
    type("XCLIP all\n\nPolyline\n");
    EXPECT_EQ(drawn(), "\nclosed 1,2 4,2 4,4\n");
    type("XCLIP Last\n\n");
    EXPECT_TRUE(hasSaid("no block reference"));
    // This reference has no boundary to give back, and a rectangle from 1,1 to 1,1 is refused, so
    // the command goes on asking.
    type("-INSERT Round\n0,0 1 1 0\nXCLIP Last\n\nPolyline\nNew Rectangular 1,1 1,1\n");
    EXPECT_TRUE(hasSaid("are shown whole"));
    EXPECT_TRUE(prompt().starts_with("[Select polyline")); // that was no area
}

TEST_F(ClippedReferences, GiveAwayWhatLiesOutsideWhenTheyAreTakenApart)
{
    insertCross();
    type("XCLIP all\n\nNew Rectangular 4,4 11,6\nCIRCLE 6,5 0.5\nCIRCLE 1,1 0.5\n");
    const ZrDbSpace& model = *zrdbSpaceOf(database()->modelSpaceId());
    // Found by the order of making: the reference, then the circle in the boundary, then the one
    // at 1,1. The circles stand in for pieces of an exploded reference.
    const ZrDbObjectId reference(model.first(true)), outside(model.last()),
        inside(ZrDbSpace::next(reference, true));
    ZrDbObjectIdArray pieces{inside, outside};
    std::vector<ZrGePoint3d> outline;
    inApplication([&] {
        const ZrDbObjectPointer<ZrDbBlockReference> clipped(reference);
        // What lies outside is erased and also taken out of the array, so the caller keeps only
        // the pieces that are left.
        removeClippedEntities(clipped, pieces);
        EXPECT_TRUE(HatchCmd::getClipBoundaryVertices(clipped, outline));
    });
    ASSERT_EQ(outline.size(), 4u);
    EXPECT_EQ(outline[2], ZrGePoint3d(11, 6, 0));
    EXPECT_EQ(pieces, ZrDbObjectIdArray{inside});
    EXPECT_TRUE(outside.isErased());
    // Inverting the same box turns the choice round, and now the circle within it has to go.
    type("XCLIP all\n\nNew Yes Invert Rectangular 4,4 11,6\n");
    inApplication([&] { removeClippedEntities(ZrDbObjectPointer<ZrDbBlockReference>(reference), pieces); });
    EXPECT_TRUE(inside.isErased());
    type("XCLIP all\n\nOFF\n");
    inApplication([&] {
        // A boundary that is switched off counts as none, though it is still kept.
        EXPECT_FALSE(
            HatchCmd::getClipBoundaryVertices(ZrDbObjectPointer<ZrDbBlockReference>(reference), outline));
    });
}
} // namespace
