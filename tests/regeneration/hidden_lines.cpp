/*
 * Types commands into a drawing and judges hidden lines, shading and outlines by the pixels that
 * come of it. Most coordinates given to isDrawnAt, colourAt and redAt hold for a view of 8 units'
 * height around the middle, so tests set that zoom again after they have changed the view. Other
 * tests compare two whole pictures, often one that was kept through a change with one drawn anew
 * by REGEN. The tests of Silhouette and RoundedFacets call these classes directly, with corners of
 * their own and without a drawing. Many drawings begin by turning the UCS icon off, as its pixels
 * would count as drawn.
 */
#include "regeneration/hidden_lines.h"

#include "application/current_drawing.h"
#include "database/scene_objects.h"
#include "regeneration/silhouette.h"
#include "spaceviews/RoundedFacets.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "viewports/backgrounds.h"
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace
{
class HiddenLines : public Drafting
{
protected:
    // Near a point of the plan view that ZOOM C 0,0 8 shows: 100 pixels a unit, in a window of 1200 x 800.
    static constexpr int middleX = 600, middleY = 400, pixels = 100;

    // Looks at a square of 7 x 7 pixels, so a line may lie 3 pixels, or 0.03 units, beside the
    // point. False means that all 49 have the colour of the background.
    bool isDrawnAt(double x, double y)
    {
        // For -2,0.5 this is column 400 and row 450.
        const int left = static_cast<int>(std::lround(middleX + pixels * x)),
                  top = static_cast<int>(std::lround(middleY + pixels * y)); // rows go up
        // The background is whatever stands near the corner, about -5.95,-3.95 in the view.
        // Nothing may be drawn there, and a background of several colours would make empty places
        // look drawn.
        const auto background = shownPixel(5, 5);
        for (int row = top - 3; row <= top + 3; ++row)
            for (int column = left - 3; column <= left + 3; ++column)
                if (shownPixel(column, row) != background)
                    return true;
        return false;
    }
    // A single pixel, without the tolerance of isDrawnAt. The upper byte is filled so that the
    // result can be compared with opaque colours such as 0xFF00FF00.
    Imvel::ImagePixel colourAt(double x, double y) // 0xAABBGGRR
    {
        return 0xFF000000 | shownPixel(static_cast<int>(std::lround(middleX + pixels * x)),
                                       static_cast<int>(std::lround(middleY + pixels * y)));
    }
    // 0 to 255; -1: not a red one.
    int redAt(double x, double y)
    {
        // Red is the lowest byte. Any green or blue gives -1, as on a white line, while black
        // gives 0; tests that draw in colour 1 thus read brightness alone.
        const Imvel::ImagePixel pixel = colourAt(x, y);
        return (pixel & 0xFFFF00) == 0 ? static_cast<int>(pixel & 0xFF) : -1;
    }
};
} // namespace

// Bodies are cut into triangles, and some of these have all corners in one line.
TEST(Silhouettes, PassOverTrianglesWithoutWidth)
{
    const ZrGePoint3d left(0, 0, 0), middle(1, 0, 0), right(2, 0, 0);
    for (const double lower : {-1., 1.}) { // the half below the line faces the eye, or turns away from it
        // With -1 the lower half lies flat below the line and faces the eye like the upper one.
        // With 1 it is folded up behind the upper half and turns its back.
        const ZrGePoint3d below(1, lower, lower > 0 ? -1 : 0);
        // The upper half has the whole line as one edge, while the lower half has it in two
        // pieces. The second facet, left, middle, right, has no area and joins the long edge to
        // the two short ones.
        const std::vector<ZrGePoint3d> corners{left,   right, {1, 1, 0}, left,  middle, right,
                                               middle, left,  below,     right, middle, below};
        const std::vector<Silhouette::Facet> facets{
            {0, 3, false}, {3, 3, false}, {6, 3, false}, {9, 3, false}};
        Silhouette outline;
        outline.addSurface(corners, facets, 0);
        double length = 0;
        outline.forEachLine(corners, [&](const Silhouette::Line& each, std::uint32_t) {
            length += each.line.from.distanceTo(each.line.to);
        });
        // Where both halves face the eye the line is no outline, and nothing may be found. Where
        // one turns away the line counts once, with its length of 2, and not again for its two
        // pieces.
        EXPECT_EQ(length, lower > 0 ? 2 : 0);
    }
}

// Whoever looks along the side of a room within a solid looks through its wall.
TEST(Silhouettes, ShowNoRoomsWithinSolids)
{
    std::vector<ZrGePoint3d> corners; // seen from aside
    std::vector<Silhouette::Facet> facets;
    const auto addBox = [&](double half, bool isRoom) {
        // The bits of a corner's number say where it lies: 1 for x, 2 for y and 4 for z. Corner 5
        // thus has x and z at +half and y at -half.
        constexpr int sides[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4},
                                     {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}}; // they look outwards
        for (const auto& side : sides)
            for (const auto& triangle : {std::array{0, 1, 2}, std::array{0, 2, 3}}) {
                facets.push_back({static_cast<std::uint32_t>(corners.size()), 3, false});
                for (int i = 0; i < 3; ++i) {
                    // A room has its corners taken in reverse, so its sides look into the room,
                    // away from the material around it.
                    const int corner = side[triangle[static_cast<std::size_t>(isRoom ? 2 - i : i)]];
                    const double x = corner & 1 ? half : -half, y = corner & 2 ? half : -half,
                                 z = corner & 4 ? half : -half;
                    // Tilts the box so that no side is seen on edge: three of them face the eye
                    // and three turn away. The outline of such a box is a hexagon, hence the 6
                    // lines expected below.
                    corners.emplace_back(x - 0.6 * z, y - 0.4 * z, z + 0.6 * x + 0.4 * y);
                }
            }
    };
    const auto lines = [&] { // before the solid, and within it
        // A new outline for each call, since corners and facets change in between.
        Silhouette outline;
        outline.addSurface(corners, facets, 0);
        std::pair<int, int> found;
        outline.forEachLine(corners, [&](const Silhouette::Line& each, std::uint32_t) {
            ++(each.isWithin ? found.second : found.first);
        });
        return found;
    };
    addBox(2, false);
    EXPECT_EQ(lines(), std::pair(6, 0));
    addBox(1, true);
    // The room has a hexagon of its own. It is found, but marked as lying within the solid, and
    // the count before it stays at 6.
    EXPECT_EQ(lines(), std::pair(6, 6));
    // Each facet has three corners, so turning the whole list round gives triangles again, each
    // wound the other way. Their order is reversed as well: the last facet now belongs to the
    // outer box.
    std::ranges::reverse(corners); // all look the other way
    EXPECT_EQ(lines(), std::pair(6, 6));
    facets.pop_back(); // there is a way to look in
    // The triangle taken away is one of the outer box, which is then no longer closed. Without a
    // closed solid around it nothing counts as within.
    EXPECT_EQ(lines().second, 0);
}

TEST_F(HiddenLines, LieBehindFaces)
{
    // The face lies at height 0 and covers -1 to 1. One line runs below it at -1 and one above it
    // at 1; the circle, at -2, is larger than the face and shows around it.
    type("UCSICON\nOFF\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\nLINE\n-3,0.5,-1\n3,0.5,-1\n\n");
    type("LINE\n-3,-0.5,1\n3,-0.5,1\n\nCIRCLE\n0,0,-2\n1.5\nZOOM\nC\n0,0\n8\n");
    // Without this the test would also pass if the line weren't drawn at all.
    ASSERT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5)) << "below the face";
    EXPECT_TRUE(isDrawnAt(-2, 0.5));
    EXPECT_TRUE(isDrawnAt(2, 0.5));
    EXPECT_TRUE(isDrawnAt(0, -0.5)) << "above the face";
    EXPECT_TRUE(isDrawnAt(1, 0)) << "its edge";
    EXPECT_TRUE(isDrawnAt(0, 1.5)) << "the circle beside it";
    // HIDE lasts until the drawing is regenerated.
    type("REGEN\n");
    EXPECT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\nZOOM\n0.9x\n"); // another view shows all lines
    // The line at 0.5 is seen at 0.45 now, as the view has shrunk to 0.9 around the origin.
    EXPECT_TRUE(isDrawnAt(0, 0.45));
    // The zoom comes first, so that 0,0.5 is the covered part of the line again when DVIEW hides.
    type("ZOOM\nC\n0,0\n8\nDVIEW\n\nHide\n\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5));
}

TEST_F(HiddenLines, ShowWhereTheViewCutsOffWhatHidThem)
{
    // The face rises with x, its height being x / 2, and the line runs below all of it at -2.
    type("UCSICON\nOFF\n3DFACE\n-2,-2,-1\n2,-2,1\n2,2,1\n-2,2,-1\n\nLINE\n-3,0,-2\n3,0,-2\n\n");
    type("ZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    EXPECT_FALSE(isDrawnAt(1, 0));
    // A front plane at 0 cuts off what is higher, which is the half of the face with x above 0. At
    // -1.6 the face lies at -0.8, is kept and still hides the line.
    type("DVIEW\n\nCL\nF\n0\n\n");
    EXPECT_TRUE(isDrawnAt(1, 0)) << "below the half that is gone";
    EXPECT_FALSE(isDrawnAt(-1.6, 0));
}

// HPMAXLINES is for what becomes lines, not for what is seen.
TEST_F(HiddenLines, BelongToPatternsOfManyDashesToo)
{
    set(L"HPMAXLINES", 100);
    // The pattern has more lines than the limit of 100 set above. The limit is put back at the
    // end.
    type(
        "UCSICON OFF PLINE -2,-2 2,-2 2,2 -2,2 C\nZOOM C 0,0 8\n-HATCH P\nANSI31\n0.1 0 0,0 \nVSCURRENT H\n");
    // The border is at 2 and -2, so what is found here belongs to the pattern.
    EXPECT_TRUE(isDrawnAt(0.5, 0));
    set(L"HPMAXLINES", 100000);
}

// Who cuts a section clips the view there, too.
TEST_F(HiddenLines, AreSeenInTheClippingPlane)
{
    // UCS X 90 stands the outline upright in the plane through the origin that the front view
    // looks at. A clipping plane at 0 then coincides with it, and rounding alone could cut it
    // away.
    type("UCSICON OFF UCS X 90\nPLINE -2.7,-2 2.7,-2 2.7,0.3 -1,2 C\n-VIEW FRONT\nZOOM C 0,0 8\n");
    for (const char* const plane : {"F\n0\n", "B\n0\n"}) {
        // The first CL turns off the plane of the round before, so front and back are each tried
        // alone.
        type("DVIEW\n\nCL\nO\nCL\n" + std::string(plane) + "\n");
        // The middle of each of the four edges: 0.85,1.15, for example, lies halfway between
        // 2.7,0.3 and -1,2.
        for (const auto& [x, y] : {std::pair(0., -2.), {2.7, -1.}, {0.85, 1.15}, {-1.85, 0.}})
            EXPECT_TRUE(isDrawnAt(x, y)) << plane << x << ',' << y;
    }
}

// As in any section, also of what stands in a block.
TEST_F(HiddenLines, RunWhereTheViewCutsThroughSolids)
{
    // The cone is 2 wide at its foot and 4 high, so a plane at height 2 cuts it in a circle of
    // radius 1. This is the coordinate of that circle at 45 degrees, where none of the lines along
    // the axes is in the way.
    const double half = std::sqrt(0.5);
    type("UCSICON\nOFF\nCONE 0,0 2 4\nZOOM C 0,0 8\nDVIEW\n\nCL\nF\n2\n\n");
    EXPECT_TRUE(isDrawnAt(half, half));
    type("VSCURRENT H\n");
    EXPECT_TRUE(isDrawnAt(half, half));
    type("-BLOCK\ncone\n0,0\nL\n\n-INSERT\ncone\n0,0 1 1 0\n-INSERT\ncone\n0,0,1 1 1 0\n");
    EXPECT_TRUE(isDrawnAt(half, half));
    // The second reference stands 1 higher, so the plane cuts it 1 above its foot, where its
    // radius is 2 * (1 - 1 / 4) = 1.5.
    EXPECT_TRUE(isDrawnAt(1.5 * half, 1.5 * half));
    // Without the plane the line of the section has to go, as it isn't part of the cone.
    type("DVIEW\n\nCL\nO\n\n");
    EXPECT_FALSE(isDrawnAt(half, half));
}

TEST_F(HiddenLines, LieBehindFacesAlsoFarFromTheOrigin)
{
    // At 5e9 neighbouring float values are 512 apart, and lines one unit above and below the face
    // would get the same depth as the face. Doubles tell them apart.
    type("UCSICON\nOFF\n3DFACE\n-1,-1,5e9\n1,-1,5e9\n1,1,5e9\n-1,1,5e9\n\n");
    type("LINE\n-3,0.5,4999999999\n3,0.5,4999999999\n\nLINE\n-3,-0.5,5000000001\n3,-0.5,5000000001\n\n");
    type("ZOOM\nC\n0,0\n8\nHIDE\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5)) << "below the face";
    EXPECT_TRUE(isDrawnAt(0, -0.5)) << "above the face";
}

TEST_F(HiddenLines, LieBehindWhatIsExtruded)
{
    type("UCSICON\nOFF\nPLINE\n-1,-1\n1,-1\n1,1\n-1,1\nC\nCHPROP\nL\n\nT\n2\n\nLINE\n-3,0,1\n3,0,1\n\n");
    type("-VIEW\nFRONT\nZOOM\nC\n0,0,0\n8\n"); // X to the right, Z up
    // Given in the front view, the line lies at height 0.5 and 3 units behind the origin. The
    // walls of the square, 2 high by its thickness, stand before it.
    type("LINE\n-3,0.5,-3\n3,0.5,-3\n\nREGEN\n");
    ASSERT_TRUE(isDrawnAt(0, 0.5));
    type("HIDE\n");
    EXPECT_FALSE(isDrawnAt(0, 0.5));
}

TEST_F(HiddenLines, SidesOfABoxDifferFromEveryCorner)
{
    type("UCSICON\nOFF\n-COLOR\n1\nBOX\n-1,-1,-1\n1,1,-1\n2\nVSCURRENT\nRealistic\n");
    for (const char* const corner : {"SWISO", "SEISO", "NEISO", "NWISO"}) {
        type(std::string("-VIEW\n") + corner + "\nZOOM\nC\n0,0\n8\n");
        // One place on each of the three sides that an isometric view shows. The order of
        // brightness has to be the same from all four corners, so the light can't be fixed to the
        // drawing.
        const int top = redAt(0, 0.8), left = redAt(-0.7, -0.4), right = redAt(0.7, -0.4);
        EXPECT_GT(top, left + 20) << corner;
        EXPECT_GT(left, right + 20) << corner;
    }
}

// Turned and scaled within a block, some of its corners lie by a rounding beside each other.
TEST_F(HiddenLines, FillsOfADrawingKeepTheirColourOnASlope)
{
    type("UCSICON OFF\n-COLOR 1\nDONUT 0 3 5,4 \nUCS 3 1,2,3 2,3,5 0,5,5\n-BLOCK\nPIN\n0.5,0.5 ALL \n");
    // The filled disc is placed on a tilted plane, turned by 30 degrees and doubled in a block.
    // ZOOM E brings it to the middle of the window.
    type("-INSERT\nPIN\n3.3,1.7 2 2 30\nUCS W\nVSCURRENT Conceptual\nVPOINT -1,-1.5,1\nZOOM E\n");
    // The full 255: the fill isn't darkened by its slope, as a face of a body would be.
    EXPECT_EQ(redAt(0, 0), 255);
}

TEST_F(HiddenLines, FlatFacesStayEvenBesideRoundOnes)
{
    type("UCSICON\nOFF\n-COLOR\n1\nBOX\n-1,-1,-1\n1,1,-1\n2\nSPHERE\n0,0,1\n1.25\nUNION\nALL\n\n");
    type("VSCURRENT\nRealistic\n-VIEW\nSWISO\nZOOM\nC\n0,0\n8\n");
    // Three places on the same flat side of the box. If the corners it shares with the sphere took
    // a mean of both directions, the shade would run across the side and these would differ.
    EXPECT_EQ(redAt(-0.4, -1), redAt(-1.2, -0.6));
    EXPECT_EQ(redAt(-0.4, -1), redAt(-0.2, -0.7));
}

TEST_F(HiddenLines, SegmentsOfABentPipeHaveEdgesBetweenThem)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DPOLY\n-3,0,0\n0,0,0\n3,0,-1.2\n\n(setq way (entlast))\nCIRCLE\n0,0\n1\n"
         "SWEEP\nMO\nSO\n(entlast)\n\n!way\nZOOM\nC\n0,0\n8\nVSCURRENT\nRealistic\n");
    // Both lie on the first, level part of the pipe and have to be equally bright along it.
    EXPECT_NEAR(redAt(-2.5, 0), redAt(-0.4, 0), 2);
    // The second part falls by 1.2 on a length of 3, about 22 degrees. Were the bend smoothed
    // over, the shades on both sides of it would come close to each other.
    EXPECT_GT(std::abs(redAt(-0.4, 0) - redAt(0.4, 0)), 10);
}

// The grind of a knife.
TEST_F(HiddenLines, BevelsBesideFreeFormFacesHaveEdges)
{
    type("UCSICON\nOFF\n-COLOR\n1\nSPLINE\n-3,-1\n0,-1.3\n3,-1\n\nLINE\n3,-1\n3,2\n-3,2\n-3,-"
         "1\n\nJOIN\nALL\n\n"
         "EXTRUDE\nL\n\n1\nCHAMFEREDGE\nD\n0.3\n2\n0,-1.3,1\n\n\nZOOM\nC\n0,0\n8\nVSCURRENT\nRealistic\n");
    // The bevel reaches 2 across the top, from -1.3 to 0.7 here, and 0.3 down. So 1.2 is on the
    // top, while -0.9 and 0.4 are both on the bevel.
    const int top = redAt(0, 1.2), bevel = redAt(0, -0.9);
    // The bevel slopes by less than 9 degrees, and still it must not be smoothed into the top.
    EXPECT_GT(std::abs(top - bevel), 3) << top << " " << bevel;
    EXPECT_NEAR(redAt(0, 0.4), bevel, 1) << "right beside the edge";
}

TEST_F(HiddenLines, FacesStayFilledUntilLinesAreWanted)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\n");
    type("3DFACE\n2,-1,0\n3,-1,1.7320508\n3,1,1.7320508\n2,1,0\n\nZOOM\nC\n0,0\n8\n"); // 60 degrees up
    type("SHADEMODE\nFlat\n");
    EXPECT_EQ(redAt(0.5, 0), 255) << "it faces the eye";
    // The face is tilted by 60 degrees, with a cosine of 0.5 and a sine of 0.866. The formula
    // gives about 198 of 255.
    EXPECT_NEAR(redAt(2.5, 0), 255 * (0.3 + 0.7 * (0.5 + 0.21 * 0.866)), 2) << "with 70 for SHADEDIF";
    EXPECT_EQ(redAt(1.5, 0), -1);
    type("ZOOM\n0.5x\n");
    // At half the size 0.5 is seen at 0.25; the fill follows the view without another SHADEMODE.
    EXPECT_EQ(redAt(0.25, 0), 255);
    // The new face lies in the gap between the two others, which was found empty above.
    type("ZOOM\n2x\n3DFACE\n1.2,-1,5\n1.8,-1,5\n1.8,1,5\n1.2,1,5\n\n");
    EXPECT_EQ(redAt(1.5, 0), 255) << "new ones, too";
    type("ERASE\n1.2,0\n\n"); // by its edge, though none is painted
    EXPECT_EQ(redAt(1.5, 0), -1) << said();
    // The same face again, now on a layer that is then turned off: its fill has to vanish with it.
    type("-LAYER\nM\nA\n\n3DFACE\n1.2,-1,5\n1.8,-1,5\n1.8,1,5\n1.2,1,5\n\n-LAYER\nS\n0\nOFF\nA\n\n");
    EXPECT_EQ(redAt(1.5, 0), -1) << said();
    // Without fills the middle is empty again and the edge at 1 is back.
    type("PLAN\n\nZOOM\nC\n0,0\n8\nSHADEMODE\n_2dwireframe\n");
    EXPECT_FALSE(isDrawnAt(0.5, 0));
    EXPECT_TRUE(isDrawnAt(1, 0));
    // Takes back the change of the style, and the fills return.
    type("U\n");
    EXPECT_EQ(redAt(0.5, 0), 255) << said();
}

TEST_F(HiddenLines, FlatFacesAreShadedInBlocksAsOutside)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DFACE\n2,-1,0\n3,-1,1.7320508\n3,1,1.7320508\n2,1,0\n\n"
         "ZOOM\nC\n0,0\n8\nSHADEMODE\nFlat\n");
    // Kept as the measure for the reference. It has to be below 255, or a fill without any shading
    // would pass as well.
    const int shaded = redAt(2.5, 0);
    EXPECT_LT(shaded, 255);
    type("-BLOCK\nA\n0,0\nALL\n\n-INSERT\nA\n0,0\n1\n1\n0\n");
    EXPECT_EQ(redAt(2.5, 0), shaded);
}

TEST_F(HiddenLines, ShadeOnceAsTheUserWantsEdges)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\n"
         "LINE\n-1,0,1\n1,0,1\n\nZOOM\nC\n0,0\n8\n");
    const struct {
        int edges;
        bool fills;
    } cases[] = {{0, true}, {1, true}, {2, false}, {3, true}};
    // The place looked at is away from the line across the face. The variable is read by SHADE, so
    // it is set before each call.
    for (const auto& [edges, fills] : cases) {
        set(L"SHADEDGE", edges);
        type("SHADE\n");
        EXPECT_EQ(redAt(0.5, 0.5) == 255, fills) << edges;
    }
    // SHADE doesn't change the style: a regeneration shows lines alone again.
    type("REGEN\n");
    EXPECT_EQ(redAt(0.5, 0.5), -1);
}

TEST_F(HiddenLines, FacesMayBeginAndEndFarOutsideTheWindow)
{
    type("UCSICON\nOFF\n-COLOR\n1\nBOX\n0,0,0\n1e9,3,2\nCYLINDER\n0,0,-9\n1e9\n2\n");
    // The view is centred on 4,2, so the place 2,2 looked at below is 6,4 in the drawing. That is
    // beside the box, which ends at y = 3, and on the upper end of the cylinder, of which the
    // window shows a tiny part.
    type("3DFACE\n3,5,0\n1e17,7,0\n1e17,7.3,0\n3,6,0\n\nZOOM\nC\n4,2\n8\n");
    for (const char* const command : {"SHADE\n", "VSCURRENT\nRealistic\n"}) {
        type(command);
        EXPECT_GT(redAt(2, 2), 50) << command;
    }
    type("VSCURRENT\n2\nHIDE\n");
    // Nor may edges that end so far away leave stray lines across the window.
    EXPECT_FALSE(isDrawnAt(2, 2));
}

TEST_F(HiddenLines, ShowAsVariablesSay)
{
    type("UCSICON\nOFF\n-COLOR\n2\n3DFACE\n-2,-2,0\n2,-2,0\n2,2,0\n-2,2,0\n\n");
    type("LINE\n-4,0.5,-1\n4,0.5,-1\n\nZOOM\nC\n0,0\n8\nHIDE\n");
    ASSERT_FALSE(isDrawnAt(0, 0.5));
    set(L"OBSCUREDLTYPE", 1);
    set(L"OBSCUREDCOLOR", 1);
    type("HIDE\n");
    // The object is yellow, so pure red can come from the colour for hidden lines alone.
    EXPECT_EQ(redAt(0, 0.5), 255);
    // The line leaves the face at 2 and keeps its own yellow beyond, for which redAt gives -1.
    EXPECT_EQ(redAt(3, 0.5), -1) << "not where it is seen";
    set(L"OBSCUREDLTYPE", 11); // dots, 50 pixels apart
    type("HIDE\n");
    // Halfway between two dots.
    EXPECT_FALSE(isDrawnAt(0.25, 0.5));
    set(L"OBSCUREDLTYPE", 0);

    // Looked at before the gap is set, to show that the line is drawn here without it.
    EXPECT_TRUE(isDrawnAt(2.2, 0.5));
    set(L"HALOGAP", 40);
    type("HIDE\n");
    // The face ends at 2 and the gap of 40 pixels at 2.4, so 2.2 is within it and 2.6 beyond.
    EXPECT_FALSE(isDrawnAt(2.2, 0.5)) << "40 pixels beside the face";
    EXPECT_TRUE(isDrawnAt(2.6, 0.5));

    // The height of this face equals its x, and the other one lies at 0, so they meet along x = 0.
    type("3DFACE\n-1,-1,-1\n1,-1,1\n1,1,1\n-1,1,-1\n\nHIDE\n"); // comes through the first one at x = 0
    EXPECT_FALSE(isDrawnAt(0, 0.2));
    set(L"INTERSECTIONDISPLAY", 1);
    set(L"INTERSECTIONCOLOR", 1);
    type("HIDE\n");
    EXPECT_TRUE(isDrawnAt(0, 0.2));
    // The second face ends at y = 1, and so does the line in which both meet.
    EXPECT_FALSE(isDrawnAt(0, 1.3));
    type("-BLOCK\nBOTH\n0,0\nALL\n\n-INSERT\nBOTH\n0,0\n\n\n\nHIDE\n");
    EXPECT_TRUE(isDrawnAt(0, 0.2)) << "also in one block";
    // Makes single objects of the block again before the text is added.
    type("EXPLODE\nL\n\n");

    type("TEXT\n-1.8,-1.8,-1\n1\n0\nI\n\nHIDE\n");
    const auto isTextDrawn = [&] {
        // The row crosses the letter at less than half its height. Steps of 5 pixels are narrower
        // than the 7 that isDrawnAt looks at, so its stem can't be passed over.
        for (double x = -1.8; x < -1.2; x += 0.05)
            if (isDrawnAt(x, -1.4))
                return true;
        return false;
    };
    EXPECT_FALSE(isTextDrawn());
    set(L"HIDETEXT", 0);
    type("HIDE\n");
    EXPECT_TRUE(isTextDrawn());
}

TEST_F(HiddenLines, RoundObjectsHaveAnOutline)
{
    type("UCSICON\nOFF\nSPHERE\n0,0,0\n2\n-VIEW\n_SWISO\nZOOM\nC\n0,0\n8\nREGEN\n");
    // The outline has a radius of 2, and this is its coordinate at 45 degrees.
    const double side = std::sqrt(0.5) * 2; // where no isoline is
    EXPECT_FALSE(isDrawnAt(side, side));
    type("HIDE\n");
    EXPECT_TRUE(isDrawnAt(side, side));

    // Wherever one looks from, also where facets are seen on edge.
    type("ERASE\nALL\n\nCYLINDER\n0,0,-2\n1.5\n4\n");
    // A cylinder with a radius of 1.5 reaches 1.5 to either side from wherever it is seen. Several
    // of these directions are taken so that the border falls on facets in different ways.
    for (const char* const from : {"1,-1", "1,-1.4", "-1,0.3", "0.2,1", "1,1", "-1,-0.77"}) {
        type(std::string("VPOINT\n") + from + ",0.8\nZOOM\nC\n0,0\n8\nHIDE\n");
        EXPECT_TRUE(isDrawnAt(-1.5, 0) && isDrawnAt(1.5, 0)) << from;
    }
}

// A pipe.
TEST_F(HiddenLines, OutlinesWithinSolidsAreObscured)
{
    // The outer pipe has a wall from 1.96 to 2 and, within it, a second pipe reaches from 0.5 to
    // 1. VPOINT 1,-2,0 looks at them from the side.
    type("UCSICON\nOFF\nCYLINDER\n0,0,-2\n2\n4\nCYLINDER\n0,0,-2\n1.96\n4\nZOOM\nC\n0,0\n8\n");
    type("SUBTRACT\n2,0,-2\n\n1.96,0,-2\n\nCYLINDER\n0,0,-2\n1\n4\nCYLINDER\n0,0,-2\n0.5\n4\n");
    type("SUBTRACT\n1,0,-2\n\n0.5,0,-2\n\nVPOINT\n1,-2,0\nZOOM\nC\n0,0\n8\nHIDE\n");
    EXPECT_TRUE(isDrawnAt(2, 0));
    // The bore of the inner pipe lies behind two walls.
    EXPECT_FALSE(isDrawnAt(0.5, 0));
    set(L"OBSCUREDLTYPE", 1);
    type("HIDE\n");
    // Found again once hidden lines are shown: the outlines at 1 and 0.5 exist and had been
    // hidden, not lost.
    EXPECT_TRUE(isDrawnAt(1, 0) && isDrawnAt(0.5, 0));
    set(L"OBSCUREDLTYPE", 0);
}

// As the back of a cupboard, or a door's glass.
TEST_F(HiddenLines, ThinPanelsHideWhatIsRightBehindThem)
{
    type("UCSICON OFF BOX -1,-1,-1 1,1,0 1\nBOX -2,-2,0 2,2,0 0.005\nLINE -1.5,1.5,0.005 1.5,1.5,0.005 \n"
         "CHPROP L  C 1 \nZOOM C 0,0 8\n");
    for (const char* const hidden : {"HIDE\n", "VSCURRENT E\n"}) {
        type(hidden);
        // The edge of the box below is at x = 1, just 0.005 under the top of the panel. It looks
        // like the empty place at 0.5 if it is hidden.
        EXPECT_EQ(colourAt(1, 0.5), colourAt(0.5, 0.5)) << hidden;
        EXPECT_NE(colourAt(0.5, 1.5), colourAt(0.5, 0.5)) << hidden << "what lies on it";
    }
}

// As the lining of a pipe. What lies on the round face itself is seen.
TEST_F(HiddenLines, RoundWallsHideWhatIsRightBehindThem)
{
    type("UCSICON OFF CYLINDER 0,0,-2 2 4\nCYLINDER 0,0,-1 1.992 2\nCIRCLE 0,0,0.5 2\nVPOINT 0.3,-1,0\nZOOM "
         "C 0,0 8\n");
    for (const char* const hidden : {"HIDE\n", "VSCURRENT E\n"}) {
        type(hidden);
        // The inner cylinder ends at height 1 and lies 0.008 within the outer one. Nothing is
        // drawn at 0.8, so the colours are equal if that end is hidden.
        EXPECT_EQ(colourAt(0.5, 1), colourAt(0.5, 0.8)) << hidden;
        // The circle at height 0.5 has the radius of the outer cylinder itself, and so must not be
        // taken as lying behind it.
        EXPECT_NE(colourAt(0.5, 0.5), colourAt(0.5, 0.8)) << hidden;
    }
}

// The bore of a pipe has a step, and the wall is thinner than a pixel.
TEST_F(HiddenLines, ThinWallsHideWhatIsWithinThem)
{
    // The bore has a radius of 1.998 below and 1.995 above, so the walls are 0.2 and 0.5 pixels
    // thick. The step between both is at height 0.
    type("UCSICON\nOFF\nCYLINDER\n0,0,-2\n2\n4\nCYLINDER\n0,0,-2\n1.998\n2\nCYLINDER\n0,0,0\n1.995\n2\n"
         "ZOOM\nC\n0,0\n8\nSUBTRACT\n2,0,-2\n\n1.998,0,-2\n1.995,0,0\n\nVPOINT\n0.3,-1,0\nZOOM\nC\n0,0\n8\n");
    // Once as it is, and once with a distance, which turns on perspective.
    for (const char* const hidden : {"HIDE\n", "DVIEW\n\nD\n\n\nHIDE\n"}) {
        type(hidden);
        EXPECT_FALSE(isDrawnAt(0.5, 0)) << hidden;
        EXPECT_TRUE(isDrawnAt(-2, 0) && isDrawnAt(2, 0)) << hidden;
    }
    // The same in a pipe that is no circle.
    type(
        "DVIEW\n\nO\n\nERASE\nALL\n\nUCS W\nPLAN\n\nZOOM C 0,0 8\nELLIPSE C 0,0,-2 2,0,-2 1.9\nEXTRUDE L "
        "\n4\n"
        "(setq p (entlast))\nELLIPSE C 0,0,-2 1.998,0,-2 1.898\nEXTRUDE L \n2\n(setq a (entlast))\n"
        "ELLIPSE C 0,0,0 1.995,0,0 1.895\nEXTRUDE L \n2\nSUBTRACT !p \n!a L \nVPOINT 0.3,-1,0\nZOOM C 0,0 8\n"
        "HIDE\n");
    EXPECT_FALSE(isDrawnAt(0.5, 0));
    // The pipe stands from -2 to 2, so its end is still drawn though the step at 0 isn't.
    EXPECT_TRUE(isDrawnAt(0.5, 2)) << "its upper end";
    type("-VIEW\n_TOP\n");
    // From above a wall that becomes a rounding ends at a line that no face looks up from.
    type("ERASE\nALL\n\n-VIEW\n_TOP\nBOX\n-2,-2,0\n2,2,1\nZOOM\nC\n0,0\n8\n"
         "FILLETEDGE\nR\n0.5\n2,0,1\n\n\nHIDE\n");
    // The rounding of 0.5 begins at 1.5, where it leaves the top, and ends at 2, where the box
    // does.
    EXPECT_TRUE(isDrawnAt(2, 0.5) && isDrawnAt(1.5, 0.5));
    // The round side of a half column ends where it turns away, and its flat back looks away.
    type("ERASE\nALL\n\nCYLINDER\n0,0,-1\n2\n2\nSLICE\n2,0\n\nZX\n0,0\n0,-2\n-VIEW\n_FRONT\nZOOM\nC\n0,"
         "0\n8\nHIDE\n");
    // The half in front is kept, so its round side faces the viewer. At 2 and -2 this side ends on
    // the flat back, and at height 1 the upper end is seen on edge.
    EXPECT_TRUE(isDrawnAt(-2, 0) && isDrawnAt(2, 0) && isDrawnAt(0, 1));
}

TEST_F(HiddenLines, OutlinesLookLikeOtherLinesOfTheirObject)
{
    const auto gapsAlong = [&](double x) { // from -1 to 1
        // 40 places along 2 units, 5 pixels apart. They overlap, so an unbroken line gives 0.
        int gaps = 0;
        for (double y = -1; y < 1; y += 0.05)
            gaps += !isDrawnAt(x, y);
        return gaps;
    };
    type("UCSICON\nOFF\nCYLINDER\n0,0,-2\n1.5\n4\n-VIEW\n_FRONT\nZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    // 7 pixels beside the outline, while isDrawnAt reaches 3. A thin line isn't found there, a
    // wide one is.
    EXPECT_FALSE(isDrawnAt(-1.57, 0));
    type("LWDISPLAY\n1\nCHPROP\nL\n\nLW\n2.11\n\n");
    EXPECT_TRUE(isDrawnAt(-1.57, 0)) << "as wide as its edges";
    EXPECT_EQ(gapsAlong(-1.5), 0);
    type("-LINETYPE\nL\nDASHED\n\n\nCHPROP\nL\n\nLT\nDASHED\nLW\n0\n\n");
    EXPECT_GT(gapsAlong(-1.5), 2);

    type("CHPROP\nL\n\nLT\nByLayer\n\nBOX\n-2,-3,-3\n2,3,3\n6\n-VIEW\n_TOP\nZOOM\nC\n0,0\n8\n"
         "VSOBSCUREDEDGES\n1\nVSOBSCUREDLTYPE\n2\n"); // a circle behind a face: of short pieces
    // Goes once round the circle in about 126 steps. If the dashes began anew with each short
    // piece of the circle, there would be hardly any gaps, or hardly any line.
    int gaps = 0;
    for (double angle = 0; angle < 6.28; angle += 0.05)
        gaps += !isDrawnAt(1.5 * std::cos(angle), 1.5 * std::sin(angle));
    EXPECT_GT(gaps, 8);
    EXPECT_LT(gaps, 100);
}

TEST_F(HiddenLines, RoundedCornersEndAtALineWhereverTheyStandInTheWindow)
{
    type("UCSICON\nOFF\nPLINE\n-7,-4\n7,-4\n7,4\n-7,4\nC\nFILLET\nR\n0.8\nP\n0,-4\nEXTRUDE\nL\n\n4.5\n");
    addSheetViewport();
    type("TILEMODE\n0\nMSPACE\nUCSICON\nOFF\n-VIEW\nFRONT\nVSCURRENT\nH\n");
    // About 16 steps, each a fraction of a pixel, so that the lines fall on the pixels in
    // different ways.
    for (double aside = 0; aside < 0.2; aside += 0.013) { // two pixels
        // The asterisk gives the point in world coordinates, whatever coordinate system the front
        // view has set.
        type("ZOOM\nC\n*" + std::to_string(aside) + ",0,0\n20\n");
        const Imvel::Image seen = picture();
        constexpr int row = 255, left = 115, right = 460; // within the viewport, above the ground
        int lines = 0;
        // Counts pixels that differ from the first of the row, which therefore has to be
        // background. Each line may be one pixel wide.
        for (int column = left; column < right; ++column)
            lines += seen.row(row)[column] != seen.row(row)[left];
        // Two lines where the block ends at either side, and two where the roundings in front
        // begin, 0.8 further in.
        EXPECT_EQ(lines, 4) << aside;
    }
}

// The upper edge lies where the rounding turns away from the viewer.
TEST_F(HiddenLines, RoundedBlocksHaveAnUpperEdgeAtEachScale)
{
    type(
        "UCSICON OFF UCS 3 0,0,0 1,0,0 0,0,1\nPLINE 200,0 1000,0 1000,200 A 880,320 L 320,320 A 200,200 L C\n"
        "EXTRUDE ALL \n-230\nUCS W\n-VIEW RIGHT VSCURRENT H\n");
    for (int height = 4900; height < 5400; height += 25) {
        type("ZOOM C 115,160 " + std::to_string(height) + "\n");
        const Imvel::Image seen = picture();
        const int column = seen.width() / 2;
        int lines = 0;
        // Counts changes from row to row, not pixels, so a line may be one or more pixels wide and
        // still gives two: into it and out of it.
        for (int row = seen.height() / 4; row < seen.height() * 3 / 4; ++row)
            lines += seen.row(row)[column] != seen.row(row - 1)[column];
        EXPECT_EQ(lines, 6) << height; // two changes of colour each
    }
}

// As on turned pieces: the rounding turns away from the viewer where the neck or the top above it begins, or
// a little before.
TEST_F(HiddenLines, RoundingsEndInALineAtEachScale)
{
    type("UCSICON OFF VSCURRENT H\n");
    const struct {
        const char* above;
        // The profile's arc has a radius of 3 around 14,4.5. In the first case a neck rises from
        // its top at 14,7.5; in the others it goes on a little past this point and then meets the
        // flat top.
        int lines;
    } cases[] = {{"14,7.5 L 14,9.5 0,9.5", 4}, {"13.997,7.5 L 0,7.5", 3}, {"13.94,7.4994 L 0,7.4994", 3}};
    for (const auto& [above, lines] : cases) {
        type("ERASE ALL \nUCS W\nUCS X 90\nPLINE 0,0 17,0 17,4.5 A CE 14,4.5 " + std::string(above) +
             " C\nREVOLVE L  0,0 0,10 360\nUCS W\n-VIEW FRONT ");
        // In 68 steps, as an outline and an edge that nearly coincide fall on the same or on
        // different rows depending on the scale.
        for (double height = 220; height < 254; height += 0.5) {
            type("ZOOM C 0,5 " + std::to_string(height) + "\n");
            const Imvel::Image seen = picture();
            const int column = seen.width() / 2;
            int changes = 0;
            for (int row = seen.height() / 4; row < seen.height() * 3 / 4; ++row)
                changes += seen.row(row)[column] != seen.row(row - 1)[column];
            // In the last case the edge lies 0.0006 below the highest point of the rounding, far
            // less than a pixel. The outline and this edge have to appear as one line.
            EXPECT_EQ(changes, 2 * lines) << above << ", " << height;
        }
    }
}

TEST_F(HiddenLines, RoundObjectsAreLitWithoutFacetsWhereTheUserWantsIt)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DMESH\n3\n2\n-2,-1,0\n-2,1,0\n0,-1,1\n0,1,1\n2,-1,0\n2,1,0\n"
         "ZOOM\nC\n0,0\n8\nSHADEMODE\nFlat\n");
    // Both places lie on the same flat half of the ridge, one near its top and one near its foot.
    EXPECT_EQ(redAt(0.1, 0), redAt(1.9, 0));
    type("SHADEMODE\nGouraud\n");
    EXPECT_EQ(redAt(0.1, 0), redAt(1.9, 0)) << "53 degrees make an edge";
    type("ERASE\nL\n\n3DMESH\n3\n2\n-2,-1,0\n-2,1,0\n0,-1,0.5\n0,1,0.5\n2,-1,0\n2,1,0\n");
    // The ridge is half as high now and bends by 28 degrees. That is smoothed, so the half is
    // brighter near the top, where its direction is close to the eye's.
    EXPECT_GT(redAt(0.1, 0), redAt(1.9, 0) + 2);
    type("ERASE\nALL\n\nSPHERE\n0,0\n0.00005\nZOOM\nE\n"); // however small
    // Such offsets round to the middle pixel of the window, where ZOOM E has put the sphere.
    EXPECT_GT(redAt(0.00002, 0.00001), 100);
}

TEST_F(HiddenLines, FacesFollowTheVisualStyleAlsoWhenAChangeIsUndone)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\nZOOM\nC\n0,0\n8\n");
    type("SHADEMODE\nFlat\nVSMONOCOLOR\n100,0,0\n");
    // The single colour is set, but faces don't use it until the colour mode says so.
    EXPECT_EQ(redAt(0.5, 0), 255);
    type("VSFACECOLORMODE\n1\n");
    EXPECT_EQ(redAt(0.5, 0), 100);
    type("U\n");
    EXPECT_EQ(redAt(0.5, 0), 255);
    type("REDO\n");
    EXPECT_EQ(redAt(0.5, 0), 100);
}

TEST_F(HiddenLines, FacesLetOthersThrough)
{
    // Red and blue may be off by 2, as mixing rounds: half of 255 may come out as 127 or 128.
    const auto isMixed = [this](double x, double y, int red, int blue) {
        const Imvel::ImagePixel seen = colourAt(x, y);
        return std::abs(static_cast<int>(seen & 255) - red) < 3 &&
               std::abs(static_cast<int>(seen >> 16 & 255) - blue) < 3;
    };
    type("UCSICON\nOFF\n-COLOR\n5\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\n"
         "-COLOR\n1\n3DFACE\n-2,-2,1\n0,-2,1\n0,2,1\n-2,2,1\n\nCHPROP\nL\n\nTR\n50\n\n"
         "LINE\n-2,0,0.5\n-1,0,0.5\n\nZOOM\nC\n0,0\n8\nSHADEMODE\nFlat\n");
    // The red face lets half of the blue one through, so each gives half of its 255.
    EXPECT_TRUE(isMixed(-0.5, 0.5, 127, 128)) << "the red one lies above the blue one";
    EXPECT_TRUE(isMixed(0.5, 0.5, 0, 255));
    EXPECT_NE(colourAt(-1.5, 0), colourAt(-1.5, 0.5)) << "the line below";
    type("CHPROP\nALL\n\nTR\n0\n\nVSFACEOPACITY\n25\n");
    const Imvel::ImagePixel background = colourAt(3, 0);
    const int red = static_cast<int>(background & 255), blue = static_cast<int>(background >> 16 & 255);
    // At 25 percent the blue face adds 255 / 4, about 64, and three quarters of the background
    // remain. The transparency of the objects is back at 0, so the view alone causes this.
    EXPECT_TRUE(isMixed(0.5, 0.5, red * 3 / 4, blue * 3 / 4 + 64)) << "the view's faces, all of them";
}

TEST_F(HiddenLines, FacesWithHolesAreCutOffWhereTheViewIs)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\n-COLOR\n1\nPLINE\n-3,-3\n3,-3\n3,3\n-3,3\nC\nPLINE\n-1,-1\n1,-1\n1,"
         "1\n-1,1\nC\n"
         "REGION\nALL\n\nSUBTRACT\n2,-3\n\n0,-1\n\nSHADEMODE\nGouraud\n");
    EXPECT_EQ(redAt(0, 0), -1);
    EXPECT_EQ(redAt(2, 2), 255);
    // The eye is placed over the hole at height 0.5 and looks at 0,2.5,0, so part of the face lies
    // behind it.
    type("DVIEW\nALL\n\nPO\n0,2.5,0\n0,0,0.5\n\n"); // one stands in the hole, before the rest of the face
    // The target is in the middle of the view and lies on the face, between the hole that ends at
    // 1 and the border at 3.
    EXPECT_GT(redAt(0, 0), 0) << said();
}

// Its floor and its top reach from behind the viewer to the far end.
TEST_F(HiddenLines, AWallBesideTheViewerHidesItsOtherFaces)
{
    type("UCSICON\nOFF\n-COLOR\n1\nBOX\n0,0,0\n7000,-200,0\n2800\nSHADEMODE\nGouraud\n"
         "DVIEW\nALL\n\nPO\n2300,2000,1000\n6800,400,1650\nD\n4820\nZ\n24\n\n");
    // The number of pixels for each shade of pure red. A flat side has one shade, so the shades
    // that fill larger areas tell how many sides are seen.
    std::map<Imvel::ImagePixel, int> reds;
    const Imvel::Image now = picture();
    for (int y = 0; y < now.height(); ++y)
        for (int x = 0; x < now.width(); ++x)
            if (const Imvel::ImagePixel pixel = now.row(y)[x]; (pixel & 0xFFFF00) == 0)
                ++reds[pixel];
    constexpr int rims = 100; // pixels, which are paler there
    // One shade alone: a floor or top drawn through the wall would add another.
    EXPECT_EQ(std::ranges::count_if(reds, [](const auto& each) { return each.second > rims; }), 1);
}

// Much of the drawing lies behind the viewer.
TEST_F(HiddenLines, NewFacesHideWhatIsBehindThemInPerspective)
{
    type("UCSICON\nOFF\nLINE\n1,2900,2000\n1,3900,2000\n\nPOINT\n27000,0\nSHADEMODE\nGouraud\n"
         "DVIEW\nALL\n\nPO\n2300,2000,1000\n6800,400,1650\nD\n4820\nZ\n24\n\n"
         "BOX\n10,3000,1800\n300,3800,1800\n400\n");
    const Imvel::Image now = picture();
    type("REGEN\n");
    // The box came into a picture that existed already. It has to hide the same as when everything
    // is drawn together.
    EXPECT_EQ(now, picture());
}

TEST_F(HiddenLines, SomethingStandsBehindFaces)
{
    type("UCSICON\nOFF\n-COLOR\n1\n3DFACE\n-1,-1,0\n1,-1,0\n1,1,0\n-1,1,0\n\nSHADEMODE\nFlat\n"
         "DVIEW\nALL\n\nPO\n0,0,1\n0,-9,1.5\nD\n9\n\n"); // the eye stands above the ground
    // The green byte stands for brightness, as the grounds are not red.
    const auto brightness = [this](double x, double y) { return colourAt(x, y) >> 8 & 255; };
    const Imvel::ImagePixel ground = colourAt(4, -3.5);
    EXPECT_GT(brightness(4, 3.5), brightness(4, -3.5) + 30) << "the sky, and the ground";
    type("VSBACKGROUNDS\n0\n");
    const Imvel::ImagePixel plain = colourAt(4, 3.5);
    EXPECT_EQ(plain, colourAt(4, -3.5));
    EXPECT_NE(plain, ground);

    type("VSBACKGROUNDS\n1\n");
    inCommand([] {
        auto* const green = new ZrDbSolidBackground;
        green->setColorSolid(ZrCmEntityColor(0, 200, 0));
        ZrDbObjectId id;
        // The viewport refers to its background by an id, so the new object has to be added to the
        // drawing first.
        ASSERT_TRUE(ViewportBackground::appendBackground(curDwg, green, nullptr, id));
        GetCurVP()->setBackground(id);
    });
    EXPECT_EQ(colourAt(4, 3.5) & 0xFFFFFF, 0x00C800u);
    type("-VIEW\nS\nGARDEN\n");
    // An empty id takes the background away from the viewport, while the view saved as GARDEN
    // keeps it. Restoring that view has to bring it back.
    inCommand([] { GetCurVP()->setBackground({}); });
    EXPECT_NE(colourAt(4, 3.5) & 0xFFFFFF, 0x00C800u);
    type("-VIEW\nR\nGARDEN\n");
    EXPECT_EQ(colourAt(4, 3.5) & 0xFFFFFF, 0x00C800u) << said();
}

TEST_F(HiddenLines, SolidsShowTheirShapeOnPaper)
{
    // How many different colours a grid of every fourth pixel finds. Few do where there are lines
    // alone; a shaded body adds one for each side.
    const auto shades = [this] {
        std::set<Imvel::ImagePixel> seen;
        const Imvel::Image now = picture();
        for (int y = 0; y < now.height(); y += 4)
            for (int x = 0; x < now.width(); x += 4)
                seen.insert(now.row(y)[x]);
        return seen.size();
    };
    type("BOX\n-2,-2,0\n2,2,0\n4\n");
    addSheetViewport();
    type("TILEMODE\n0\nMSPACE\n-VIEW\nSEISO\n");
    const std::size_t plain = shades();
    type("VSCURRENT\nShaded\n");
    // The view from a corner shows three sides of the box, each in its own shade.
    EXPECT_GE(shades(), plain + 3) << "though lines are black there";
}

// What single changes leave of the picture is kept: it has to be as if all of it were drawn anew.
TEST_F(HiddenLines, FacesThatChangeLeaveTheOthersAsTheyAre)
{
    // The picture as it is against the one after REGEN. As this regenerates, the next change
    // starts from a fresh picture.
    const auto differences = [&] {
        const Imvel::Image kept = picture();
        type("REGEN\n");
        const Imvel::Image anew = picture();
        int count = 0;
        for (int row = 0; row < kept.height(); ++row)
            for (int column = 0; column < kept.width(); ++column)
                count += kept.row(row)[column] != anew.row(row)[column];
        return count;
    };
    constexpr int smoothing = 100; // pixels, where lines are cut in other places
    type("UCSICON\nOFF\nBOX\n0,0,0\n4,4,2\nCYLINDER\n8,1,0\n2\n5\nLINE\n-2,1,1\n12,1,1\n\n");
    type("-VIEW\nSEISO\nZOOM\nE\nZOOM\n0.7x\n");
    // The order matters, as L is the newest object: CHPROP meets the sphere and ERASE the circle,
    // which U then brings back. The second style goes on with what the first has left.
    const char* const changes[] = {"SPHERE\n6,4,2\n2\n",     "MOVE\n2,0,0\n\n0,0,0\n0,-3,1\n",
                                   "CHPROP\nL\n\nTR\n50\n",  "CIRCLE\n3,3,1\n3\n",
                                   "ERASE\nL\n\n",           "U\n",
                                   "ROTATE\nALL\n\n0,0\n5\n"};
    for (const char* const style : {"Conceptual", "Hidden"}) {
        type(std::string("VSCURRENT\n") + style + "\n");
        for (const char* const each : changes) {
            // Makes sure that there is a finished picture which the change then has to alter.
            picture(); // somebody looks
            type(each);
            EXPECT_LT(differences(), smoothing) << style << each;
        }
    }
}

TEST_F(HiddenLines, FacesFollowTheirLayerAlsoWhenAProgramChangesIt)
{
    type("BOX -1,-1 1,1 1\nVPOINT -1,-1.5,1\nVSCURRENT C\n");
    const Imvel::Image before = picture();
    // Sets the layer's colour to red through entmod, with no command that would regenerate.
    type("(setq l (entget (tblobjname \"LAYER\" \"0\")))(entmod (subst '(62 . 1) (assoc 62 l) l))\n");
    const Imvel::Image changed = picture();
    // The faces have to change at once. That REGENALL then alters nothing shows that they changed
    // completely.
    EXPECT_NE(changed, before);
    type("REGENALL\n");
    EXPECT_EQ(picture(), changed);
}

TEST_F(HiddenLines, FacesAreWholeWhenAZoomIsUndone)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nVSCURRENT\nS\nSOLID\n-2,-2\n2,-2\n-2,2\n2,2\n\n");
    const Imvel::Image drawn = picture();
    // Twice the size puts the corners of the area outside the window, and this picture is drawn
    // before the zoom is taken back.
    type("ZOOM\n2x\n");
    picture(); // somebody looks
    type("U\n");
    EXPECT_EQ(differentPixels(picture(), drawn), 0);
}

TEST_F(HiddenLines, LieToTheLastPixelWhereAnotherRegenerationHasThem)
{
    // The lines are regenerated while 9000 units fit into the view, where few pieces do for a
    // circle. Then the view comes close.
    type("LINE 1,1 9,6 \nCIRCLE 5,4 2.7\nBOX 3,3 5,5 2\nZOOM C 5,4 9000\nREGENALL\nZOOM C 5,4 13\n");
    type("VSCURRENT Hidden\n"); // lines were kept as coarsely as the far view needed them
    const Imvel::Image first = picture();
    type("REGENALL\n");
    EXPECT_EQ(differentPixels(first, picture()), 0);
}

TEST_F(HiddenLines, FacesAreWhereTheyWereWhenMoveAndStyleAreUndoneAtOnce)
{
    // UNDO 2 takes back the style and the move in one step, before faces are shown again.
    type("UCSICON OFF 3DFACE -1,-1,0 1,-1,0 1,1,0 -1,1,0 \nZOOM C 0,0 8 MOVE L \n0,0 3,0\n"
         "VSCURRENT R UNDO 2 SHADEMODE Flat\n");
    // 0,2 is an empty place. The face is at the origin again, and nothing of it is left at 3.
    EXPECT_NE(colourAt(0, 0.5), colourAt(0, 2));
    EXPECT_EQ(colourAt(3, 0.5), colourAt(0, 2));
}

TEST_F(HiddenLines, EndlessLinesLeaveNothingBehindWhereAnObjectStandsOut)
{
    constexpr int belowNames = 30, abovePointer = 100; // rows
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nVSCURRENT\nS\nXLINE\n3,0\n3.1,1\n\nCIRCLE\n0,0\n2\n");
    wait(200);
    move({middleX + 5, middleY + 5});
    wait(200);
    type("ERASE\nALL\n\n");
    const Imvel::Image left = picture();
    newDrawing();
    // An emptied drawing has to look like a new one, down to single pixels in the rows compared.
    EXPECT_EQ(differentPixels(left, picture(), belowNames, abovePointer), 0);
}

TEST_F(HiddenLines, AreasLeaveNothingBehindWhereAClickMeetsSeveralObjects)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    type("PLINE\n-5,0\nW\n1\n1\n5,0\n\nLINE\n-3,-3\n3,3\n\nBREAK\n");
    // One unit to the right and half a unit off the middle: on the border of the polyline, which
    // is 1 wide.
    click({middleX + pixels, middleY - pixels / 2});
    // The second point is beyond the end at 5, so everything from the first one on is cut off.
    type("9,0\n");
    EXPECT_FALSE(isDrawnAt(3, 0));
}

TEST_F(HiddenLines, ACommandThatGoesOnShowsWhatItHasDone)
{
    type("UCSICON\nOFF\nBOX\n-2,-2\n2,2\n2\nPOLYGON\n4\n0,0,2\nC\n1\nZOOM\nC\n0,0\n8\nVSCURRENT\nE\n");
    const Imvel::ImagePixel background = colourAt(3, 3), edge = colourAt(1, 0.5);
    // The top of the box fills this place before; otherwise the hole couldn't be told from it.
    ASSERT_NE(colourAt(0.5, 0.5), background);
    // PRESSPULL isn't finished yet: it waits for another area. The hole, as deep as the box is
    // high, has to be seen already.
    type("PRESSPULL\n0.5,0.5,2\n-2\n");
    move({200, 200}); // while the pointer is watched, nothing of the drawing is drawn loosely
    EXPECT_EQ(colourAt(0.5, 0.5), background) << "the hole goes all the way through";
    type("\n");
    EXPECT_EQ(colourAt(0.5, 0.5), background);
    EXPECT_EQ(colourAt(1, 0.5), edge) << "its edge stays"; // beside the cursor
}

TEST_F(HiddenLines, FacesThatTurnWithThePointerHideEachOther)
{
    type("UCSICON\nOFF\n-COLOR\n1\nBOX\n-1,-1,0\n1,1,0\n3\n-COLOR\n5\nBOX\n-1,-1,-3\n1,1,-3\n1\n");
    type("ZOOM\nC\n0,0\n8\nVSCURRENT\nRealistic\nROTATE\nALL\n\n0,0\n");
    move({middleX + 300, middleY - 300}); // by 45 degrees
    // Turned by 45 degrees the corner of the box reaches 1.41 along the axis, so 1.2 is covered.
    EXPECT_GT(redAt(1.2, 0), 0) << "a corner has come there, and the blue box lies below the red one";
    cancel();
    // Unturned the box ends at 1, and nothing may remain beside it.
    EXPECT_EQ(redAt(1.2, 0), -1);
}

TEST_F(HiddenLines, RoundSolidsShowTheirOutlineInEveryViewIfTheUserWantsIt)
{
    type("UCSICON\nOFF\nISOLINES\n0\nSPHERE\n0,0,0\n2\nZOOM\nC\n0,0\n8\n");
    // Without isolines and outlines nothing marks the border of the sphere from above.
    EXPECT_FALSE(isDrawnAt(2, 0));
    type("DISPSILH\n1\nREGEN\n");
    for (const char* const view : {"TOP", "SEISO"}) {
        type(std::string("-VIEW\n") + view + "\nZOOM\nC\n0,0\n8\n");
        EXPECT_TRUE(isDrawnAt(2, 0) && isDrawnAt(0, -2)) << view;
        // Halfway to the border: no other line has come with the outline.
        EXPECT_FALSE(isDrawnAt(1, 0)) << view;
    }
}

TEST_F(HiddenLines, OutlinesAreWholeWhereTheyRunAlongASeamOrToATip)
{
    type("UCSICON\nOFF\nISOLINES\n0\nDISPSILH\n1\nZOOM\nC\n0,0\n8\nTORUS\n0,0\n2\n1\n");
    // The tube has a radius of 1 around a circle of 2, so from above its borders are circles of 1
    // and 3.
    EXPECT_TRUE(isDrawnAt(1, 0) && isDrawnAt(3, 0) && isDrawnAt(0, 3));
    type("ERASE\nALL\n\nCONE\n0,0,-2\n2\n4\n");
    // From above the whole side of the cone faces the viewer, so no outline runs to the tip.
    EXPECT_FALSE(isDrawnAt(0, 0)) << "the tip, from above";
    for (const char* const view : {"FRONT", "BACK", "LEFT"}) {
        type(std::string("-VIEW\n") + view + "\nZOOM\nC\n0,0,0\n8\n");
        for (const double height : {-1.5, 0., 1.5})
            EXPECT_TRUE(isDrawnAt(1 - height / 2, height) && isDrawnAt(height / 2 - 1, height))
                << view << ' ' << height;
    }
}

TEST_F(HiddenLines, LinesOnRingsShowHowWideTheyAre)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nELLIPSE\nC\n2,0\n3,0\n0.5\nREVOLVE\nL\n\n0,-1\n0,1\n\n");
    type("-VIEW\nFRONT\nZOOM\nC\n0,0,0\n8\n");
    // The ellipse reaches from 1 to 3 beside the axis, so the ring's widest circle has a radius of
    // 3. It is met here at 45 degrees.
    EXPECT_TRUE(isDrawnAt(3 * std::sqrt(0.5), 3 * std::sqrt(0.5)));
}

// A box seen from above, 2 units wide: how its style draws it shows beside its borders.
TEST_F(HiddenLines, StylesDrawBordersAndShadowsAsTheirVariablesSay)
{
    type("UCSICON\nOFF\nCOLOR\n1\nBOX\n-1,-1,0\n1,1,2\nZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    EXPECT_FALSE(isDrawnAt(1.15, 1));
    type("VSEDGEOVERHANG\n20\n");
    // The edges go on for 20 pixels beyond the corner at 1,1: 1.15 lies on that part, 1.3 beyond
    // it.
    EXPECT_TRUE(isDrawnAt(1.15, 1));
    EXPECT_FALSE(isDrawnAt(1.3, 1));
    type("VSCURRENT\nSK\n"); // several strokes that don't lie on each other
    const auto strokes = [this] {
        // A band 17 pixels wide along 100 rows of the right edge. A single thin line would give
        // about 100.
        const Imvel::Image seen = picture();
        int lit = 0;
        for (int y = middleY - 50; y < middleY + 50; ++y)
            for (int x = middleX + pixels - 8; x <= middleX + pixels + 8; ++x)
                lit += seen.row(y)[x] != seen.row(5)[5];
        return lit;
    };
    EXPECT_GT(strokes(), 250);

    type("VSCURRENT\nS\n");
    const auto ground = colourAt(1.4, 1.2);
    // The shadow has to fall to the upper right, and the opposite side keeps the colour of the
    // ground.
    type("VSSHADOWS\n1\n"); // the light comes from the lower left
    EXPECT_NE(colourAt(1.4, 1.2), ground);
    EXPECT_EQ(colourAt(-1.4, -1.2), ground);
    // The plane for shadows now lies at the height of the box's top, so nothing stands above it.
    type("SHADOWPLANELOCATION\n2\n");
    EXPECT_EQ(colourAt(1.4, 1.2), ground);

    type("VSSHADOWS\n0\nVSSILHCOLOR\n3\nVSSILHWIDTH\n9\nVSSILHEDGES\n1\n");
    constexpr Imvel::ImagePixel green = 0xFF00FF00;
    // 3 pixels outside the box: a border 9 pixels wide, centred on its edge, reaches there.
    EXPECT_EQ(colourAt(1.03, 0), green);
    type("MOVE\nL\n\n0,0\n2,0\n");
    EXPECT_EQ(colourAt(1.03, 0), green);
    EXPECT_EQ(colourAt(3.03, 0), green);
    // The box stands between 1 and 3 now. Where its left border was, the ground has to be clean
    // again.
    EXPECT_EQ(colourAt(-1, 0), ground);

    type("VSCURRENT\nH\nVSSILHCOLOR\n3\nVSSILHWIDTH\n9\nVSSILHEDGES\n1\n");
    EXPECT_EQ(colourAt(1.03, 0), green) << "also where nothing is filled";
    type("MOVE\nL\n\n0,0\n-2,0\n");
    EXPECT_EQ(colourAt(-1.03, 0), green);
    EXPECT_EQ(colourAt(3.03, 0), ground);

    // The edge at 1 lies between two columns, so either may have the colour.
    type("VSCURRENT\nE\nVSEDGECOLOR\n3\nVSFACEOPACITY\n50\n");
    EXPECT_TRUE(colourAt(1, 0) == green || colourAt(0.99, 0) == green)
        << "edges of faces that are seen through";
}

TEST_F(HiddenLines, WidePolylinesAreFilledWhereFacesAre)
{
    type("UCSICON\nOFF\nCOLOR\n1\nPLINE\n-2,0\nW\n1\n1\n2,0\n\nVPOINT\n0,-1,1\nZOOM\nC\n0,0\n8\n");
    EXPECT_FALSE(isDrawnAt(0, 0)) << "lines alone";
    type("VSCURRENT\nS\n");
    // The same polyline is filled as soon as the style has faces, unless FILLMODE is off.
    EXPECT_GT(redAt(0, 0), 100);
    type("FILLMODE\n0\nREGEN\n");
    EXPECT_FALSE(isDrawnAt(0, 0));
}

TEST_F(HiddenLines, FlatFillsLieOnFacesInTheirDrawOrder)
{
    const auto isBluest = [&](double x, double y) {
        const Imvel::ImagePixel seen = colourAt(x, y);
        return (seen >> 16 & 255) > 100 && (seen & 0xFFFF) == 0;
    };
    // The top of the box, the green area and the blue polyline all lie at height 1. Depth can't
    // decide between them, so the one drawn last has to be seen.
    type("UCSICON\nOFF\nCOLOR\n1\nBOX\n-2,-2,0\n2,2,0\n1\nELEVATION\n1\nCOLOR\n3\nSOLID\n-1,-1\n1,-1\n-1,1\n"
         "1,1\n\nCOLOR\n5\nPLINE\n-.5,0\nW\n1\n1\n1.5,0\n\nELEVATION\n0\nVSCURRENT\nRealistic\n");
    const auto expectAll = [&](const char* what) {
        for (const char* const view : {"VPOINT\n0,0,1\n", "VPOINT\n1,-2,.5\n"}) {
            type(std::string(view) + "ZOOM\nC\n0,0,1\n8\n");
            // Many places, as two areas at the same depth would show through each other in
            // patches.
            for (double x = -0.3; x < 0.5; x += 0.05)
                EXPECT_TRUE(isBluest(x, 0)) << what << ", " << view << x;
        }
        type("VPOINT\n0,0,-1\nZOOM\nC\n0,0,1\n8\n");
        // From below the box hides both fills, whatever their order is.
        EXPECT_GT(redAt(0, 0), 50) << what << ", from below";
    };
    expectAll("objects");
    // In a block the order of its parts has to count in the same way.
    type("-BLOCK\nall\n0,0\nALL\n\n-INSERT\nall\n0,0\n1\n1\n0\n");
    expectAll("parts of a reference");
    type("VPOINT\n0,0,1\nZOOM\nC\n0,0,1\n8\nVSCURRENT\nX\n");
    const Imvel::ImagePixel through = colourAt(0, 0);
    // The colours mix here, so the later one just has to be the stronger.
    EXPECT_GT(through >> 16 & 255, through >> 8 & 255)
        << "the later one, also where faces let others through";
}

TEST_F(HiddenLines, EdgesLookAlikeWhereverTheFaceBesideGoes)
{
    const auto whitePixels = [this] {
        const Imvel::Image seen = picture();
        int white = 0;
        // Counts pure white in the whole picture. Neither of the drawings may have any, though
        // their faces reach far outside the window or turn away there.
        for (int y = 0; y < seen.height(); ++y)
            white += static_cast<int>(std::count(seen.row(y), seen.row(y) + seen.width(), 0xFFFFFFFF));
        return white;
    };
    type("UCSICON OFF\nBOX 0,0 100,10 5\nVSCURRENT C\nZOOM C 3,0 8\n"); // most of it is beside the window
    EXPECT_EQ(whitePixels(), 0);
    type("ERASE ALL \nCYLINDER 0,0 50 10\nVPOINT 0,-1,0\nZOOM C 50,0,5 18\n"); // it turns away there
    EXPECT_EQ(whitePixels(), 0);
}

// The first viewport draws nothing of what the box hides there.
TEST_F(HiddenLines, ObjectsKeepTheirOrderInEachOfSeveralViewports)
{
    // The last expression makes the other one of viewports 2 and 3 current, so both have been
    // worked in before the pictures are compared.
    type("UCSICON OFF\nLWDISPLAY 1\nCELWEIGHT 200\nCOLOR 1\nPLINE 3,3.3 W .3 .3 3,4 \nCOLOR 3\nLINE 2,3.7 "
         "9,3.7 \nBOX 1,1 4,3 2\nVPOINT -1,-1.5,1\nVSCURRENT C\n-VPORTS 2 V\n-VPOINT 1,2,3\n"
         "(setvar \"CVPORT\" (if (= (getvar \"CVPORT\") 2) 3 2))\n");
    const Imvel::Image before = picture();
    type("REGENALL\n");
    EXPECT_EQ(picture(), before);
}

TEST_F(HiddenLines, EdgesAreHiddenWithTheLettersOfTheirLinetype)
{
    type("UCSICON\nOFF\n-LINETYPE\nL\nWATER_LINE\n\n\nCELTYPE\nWATER_LINE\nBOX\n-2.5,-2.5,0\n2.5,2.5,0\n3\n"
         "-VIEW\nSWISO\nZOOM\nC\n0,0,3\n8\n");
    // Counts places within the top of the box. Without hiding, lines and letters of edges behind
    // it run across; afterwards none may be left.
    const auto drawnInTop = [this] {
        int drawn = 0;
        for (double x = -0.8; x < 0.8; x += 0.05)
            for (double y = -0.8; y < 0.8; y += 0.05)
                drawn += isDrawnAt(x, y);
        return drawn;
    };
    EXPECT_GT(drawnInTop(), 0);
    type("VSCURRENT\nH\n");
    EXPECT_EQ(drawnInTop(), 0);
}

TEST_F(HiddenLines, FillsWithHolesAreSeenAsFarAsNothingHidesThem)
{
    type(
        "UCSICON\nOFF\nZOOM\nC\n0,0\n8\nPLINE\n-3,-3\n3,-3\n3,3\n-3,3\nC\nCIRCLE\n1,1\n1\nCIRCLE\n-1.5,1\n1\n"
        "COLOR\n1\n-HATCH\nP\nS\n2.5,2.5\n\nBOX\n-2.5,-2.5\n0,-1\n2\n");
    for (const char* const style : {"Hidden", "Realistic"}) {
        // L is the box, the newest object. Without it the fill below has to be seen, and U puts it
        // back.
        type(std::string("VSCURRENT\n") + style + "\nERASE\nL\n\n");
        EXPECT_GT(redAt(-1.2, -1.7), 100) << style;
        type("U\n");
        for (const auto& [x, y] : {std::pair(2.5, 2.5), {-2.8, 2.8}, {2., -2.}, {-2.8, -2.}, {0., 2.}})
            EXPECT_GT(redAt(x, y), 100) << style << x << ' ' << y;
        // The middles of both circles, which are a unit away from their lines.
        for (const auto& [x, y] : {std::pair(1., 1.), {-1.5, 1.}})
            EXPECT_FALSE(isDrawnAt(x, y)) << style << x;
    }
    type("VSCURRENT\nHidden\n");
    EXPECT_FALSE(isDrawnAt(-1.2, -1.7)) << "the box lies on it";
}

// The same colours as where no faces are shown, and nothing in its hole.
TEST_F(HiddenLines, GradientsRunAcrossFacesToo)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nPLINE\n-3,-3\n3,-3\n3,3\n-3,3\nC\nCIRCLE\n1,1\n1\n"
         "-HATCH\nP\nG\nLinear\n30\nYes\n2.5,2.5\n\n");
    const std::pair<double, double> places[] = {{-2.8, -2.8}, {-1, 0}, {0, -1}, {2.8, 0}, {2.8, 2.8}};
    // What the flat view shows is the measure for both styles.
    std::vector<Imvel::ImagePixel> flat;
    for (const auto& [x, y] : places)
        flat.push_back(colourAt(x, y));
    // Without a gradient the comparison below would prove little.
    EXPECT_NE(flat.front(), flat.back());
    for (const char* const style : {"Hidden", "Conceptual"}) {
        type(std::string("VSCURRENT\n") + style + "\n");
        for (std::size_t i = 0; i < flat.size(); ++i)
            for (const int shift : {0, 8, 16})
                EXPECT_NEAR(colourAt(places[i].first, places[i].second) >> shift & 255,
                            flat[i] >> shift & 255, 4)
                    << style << i;
        EXPECT_FALSE(isDrawnAt(1, 1)) << style;
    }
    type("VSCURRENT\n2dwireframe\nPERSPECTIVE\n1\n");
    EXPECT_NE(colourAt(-1.5, -1.5), colourAt(1.5, -1.5)) << "in perspective, too";
}

TEST_F(HiddenLines, LinesBesideABodyInAReferenceAreNoEdges)
{
    // The line lies 2 units beside the box and belongs to no body. A style that treats the edges
    // of bodies in its own way has to draw it still.
    type("UCSICON\nOFF\nCOLOR\n1\nBOX\n-2,-2,0\n-1,2,0\n1\nLINE\n1,0\n3,0\n\n");
    type("-BLOCK\nboth\n0,0\nALL\n\n-INSERT\nboth\n0,0\n1\n1\n0\nZOOM\nC\n0,0\n8\n");
    for (const char* const style : {"X", "Realistic", "Conceptual"}) {
        type(std::string("VSCURRENT\n") + style + "\n");
        EXPECT_TRUE(isDrawnAt(2, 0)) << style;
    }
}

TEST_F(HiddenLines, FlatDrawingsKeepTheirLinesWhereFacesHaveNone)
{
    // The first piece of the polyline widens from 0 to 1 as the head of an arrow; the shaft has no
    // width and so no area to fill.
    type("UCSICON\nOFF\nCOLOR\n1\nPLINE\n-3,2\nW\n0\n1\n-2,2\nW\n0\n0\n3,2\n\nELLIPSE\nC\n0,-2\n2,-"
         "2\n1\nVSEDGES\n0\n");
    type("ZOOM\nC\n0,0\n8\nVSCURRENT\nRealistic\n");
    EXPECT_TRUE(isDrawnAt(1, 2)) << "the shaft of an arrow";
    EXPECT_TRUE(isDrawnAt(2, -2));
    EXPECT_FALSE(isDrawnAt(0, -2)) << "a disc would hide what lies behind";
}

TEST_F(HiddenLines, FlatDrawingsLookTheSameInShadedViews)
{
    type("UCSICON\nOFF\nZOOM\nC\n0,0\n8\nPDMODE\n35\nPDSIZE\n2\nPOINT\n-3,2\nDONUT\n0\n2\n0,2\n\n"
         "LINE\n2,1\n4,3\n\n"
         "(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") (10 2.5 1.5 0) (11 1 0 "
         "0) "
         "(12 0 1 0)))\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 -4 -2.6 0) (13 -4 -2 0) (14 1 -2 "
         "0)))\nBOX\n3,-3\n4,-2\n1\n"
         "-BLOCK\nPART\n0,0\nC\n-5,-3.5\n5,-1.5\n\n-INSERT\nPART\n0,0\n1\n1\n0\n");
    // Drawn places and empty ones: 3,2, for instance, lies on the line but within the wipeout that
    // reaches from 2.5,1.5 to 3.5,2.5, while 2.2,1.2 is on the line in front of it.
    const std::pair<double, double> places[] = {{-3, 2.4},  {-2, 2}, {0, 2},    {0.5, 2.5},
                                                {2.2, 1.2}, {3, 2},  {-3, -2.6}};
    std::vector<bool> seen;
    for (const auto& [x, y] : places)
        seen.push_back(isDrawnAt(x, y));
    type("VSCURRENT\nC\n");
    for (std::size_t i = 0; i < seen.size(); ++i)
        EXPECT_EQ(isDrawnAt(places[i].first, places[i].second), seen[i]) << places[i].first;
}

// Adds up the triangles that the face is cut into, each as half the length of a cross product.
// Parts left out make the sum too small, and parts filled twice make it too large.
static double filledArea(const std::vector<ZrGePoint3d>& face)
{
    RoundedFacets facets;
    facets.add(face, {});
    double area = 0;
    for (const RoundedFacets::Facet& each : facets.take()) {
        const auto& [a, b, c] = each.corners;
        area += (b - a).crossProduct(c - a).length() / 2;
    }
    return area;
}

// As a hatch between lines has it that meet at a point of its border, wherever that begins.
TEST(RoundedFacets, FillOutlinesThatTouchThemselves)
{
    std::vector<ZrGePoint3d> square{{0, -2, 0}, {2, -2, 0}, {2, 2, 0},   {-2, 2, 0}, {-2, -2, 0},
                                    {0, -2, 0}, {-1, 0, 0}, {0, 0.5, 0}, {1, 0, 0}}; // a kite is left out
    for (std::size_t begin = 0; begin < square.size(); ++begin) {
        // The square has an area of 16. The kite is 2 wide and 2.5 high, which makes 2.5.
        EXPECT_NEAR(filledArea(square), 16 - 2.5, 1e-9) << begin;
        // Nine rounds, so each point is the first one once.
        std::ranges::rotate(square, square.begin() + 1);
    }
}

TEST(RoundedFacets, LeaveOutHolesWhicheverWayTheyTurn)
{
    std::vector<ZrGePoint3d> hole{{1, 1, 0}, {2, 1, 0}, {2, 2, 0}, {1, 2, 0}};
    for (int i = 0; i < 2; ++i) {
        std::vector<ZrGePoint3d> face{{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 0}};
        face.insert(face.end(), hole.begin(), hole.end());
        // The face goes round its border back to 0,0, then round the hole and back to that one's
        // start. Both are thus joined by a cut that is passed twice and has no area.
        face.push_back(hole.front());
        EXPECT_NEAR(filledArea(face), 16 - 1, 1e-9) << i;
        std::ranges::reverse(hole);
    }
}

TEST_F(HiddenLines, WhatLiesInOnePlaneLiesThereAsItWasDrawn)
{
    type("UCSICON OFF TRANSPARENCYDISPLAY 1 LWDISPLAY 1 ZOOM C 0,0 8 COLOR 1 DONUT 0 2 -2,0 \n"
         "COLOR 2 LINE -1.8,-0.4 0,-0.4 \nCHPROP L \nLW 2 \nCOLOR 5 DONUT 0 2 -1,0 \nCHPROP L \nTR 50 "
         "\nCOLOR 3 DONUT 0 2 0,0 \n"
         "COLOR 7 LINE -3,2 3,2 \nPLINE 0,1 2,1 2,3 0,3 C -HATCH P\nG\nLinear\n30\nYes\n1,1.5\n\n");
    // Places where one disc lies alone, where discs overlap, on lines, and where a line runs below
    // the gradient or the half transparent disc.
    const std::pair<double, double> places[] = {{-2.5, 0}, {-1.5, 0}, {-0.5, 0},   {-0.8, 0.5},
                                                {-1, 2},   {1, 2},    {-1.2, -0.4}};
    const auto colours = [&] {
        std::vector<Imvel::ImagePixel> seen;
        for (const auto& [x, y] : places)
            seen.push_back(colourAt(x, y));
        return seen;
    };
    const std::vector<Imvel::ImagePixel> flat = colours();
    const auto expectTheSame = [&](const std::string& what) {
        const std::vector<Imvel::ImagePixel> seen = colours();
        for (std::size_t i = 0; i < flat.size(); ++i)
            for (const int shift : {0, 8, 16})
                EXPECT_NEAR(seen[i] >> shift & 255, flat[i] >> shift & 255, 4) << what << ", place " << i;
    };
    for (const std::string style : {"Conceptual", "Hidden"}) {
        type("VSCURRENT " + style + "\n");
        expectTheSame(style);
        // Erases the red disc, the oldest object. After U it has to lie below the later ones
        // again, not on top as if it were new.
        type("ERASE -2.9,0 \n");
        picture(); // somebody looks
        type("U\n");
        expectTheSame(style + ", one is back");
    }
}

// Their length belongs to the sheet, whatever the view was when their faces were gathered.
TEST_F(HiddenLines, FillsLeaveTheLineAtTheFootOfAWall)
{
    type("UCSICON OFF ARC 2,2 4,4 6,2 CHPROP L \nT 3 \nVPOINT -1,-1.5,1\nZOOM C 5,4,1 13 VSCURRENT H ");
    const Imvel::Image wall = picture();
    type("COLOR 2 DONUT 0 3 5,4 \n");
    const Imvel::Image filled = picture();
    int line = 0, covered = 0;
    // Compares both pictures pixel by pixel: how many were white without the disc, and how many of
    // those aren't any more.
    for (int y = 0; y < wall.height(); ++y)
        for (int x = 0; x < wall.width(); ++x) {
            constexpr Imvel::ImagePixel white = 0xFFFFFFFF;
            line += wall.row(y)[x] == white;
            covered += wall.row(y)[x] == white && filled.row(y)[x] != white;
        }
    // Makes sure that the disc is seen at all; otherwise it could cover nothing.
    EXPECT_GT(differentPixels(wall, filled), 1000);
    // Less than 2 percent of the white pixels may be lost.
    EXPECT_LT(covered, line / 50);
}

TEST_F(HiddenLines, DashesOfWideLinesFollowTheScaleOfShadedViews)
{
    type("UCSICON OFF -LINETYPE L DASHED\n\n\nPLINE 0,0 W 0.3 0.3 20,0 \nCHPROP L \nLT DASHED\n\n");
    addSheetViewport();
    // The view within the sheet is shaded first and zoomed after that, then the sheet itself. The
    // dashes have to fit the final scale without REGENALL.
    type("TILEMODE 0 MSPACE ZOOM E VSCURRENT C ZOOM C 10,0 60\nPSPACE ZOOM E\n");
    const Imvel::Image seen = picture();
    type("REGENALL\n");
    EXPECT_EQ(picture(), seen);
}

TEST_F(HiddenLines, WideWallsHaveTheirEdgesFromAllSides)
{
    type("UCSICON OFF THICKNESS 2 PLINE -2,0 W 1 1 2,0 \nVSCURRENT Hidden ZOOM C 0,0 8\n");
    for (double x = -1.8; x < 1.9; x += 0.2)
        EXPECT_TRUE(isDrawnAt(x, 0.5)) << "from above, " << x;
    type("VPOINT 0,-1,1 ZOOM C 0,0,0 8\n");
    // Seen at 45 degrees, a point is at (y + z) * sqrt(0.5) in the window. The upper edge in front
    // has y = -0.5 and z = 2.
    EXPECT_TRUE(isDrawnAt(0, (2 - 0.5) * std::sqrt(0.5))) << "the upper one in front";
}

TEST_F(HiddenLines, ThickFilledAreasHideTheGroundFromAbove)
{
    type("UCSICON OFF COLOR 3\nTHICKNESS 2 SOLID -2,-2 2,-2 -2,2 2,2 \nTHICKNESS 0 COLOR 1\n");
    type("LINE -3,0,1 3,0,1 \nLINE -3,1,2.5 3,1,2.5 \nVSCURRENT Hidden ZOOM C 0,0 8\n");
    // The line runs at height 1, below the top at 2. Green is seen there, for which redAt gives
    // -1.
    EXPECT_LT(redAt(0, 0), 50) << "in it";
    EXPECT_GT(redAt(-2.5, 0), 200) << "beside it";
    // This line is at 2.5, above the area.
    EXPECT_GT(redAt(0, 1), 200) << "over it";
}

TEST_F(HiddenLines, WallsOfThickObjectsAreFacesAndHaveNoEdgesWhereTheyAreRound)
{
    type("UCSICON\nOFF\nCOLOR\n1\nTHICKNESS\n2\nCIRCLE\n0,0\n1\nPLINE\n2,0\nW\n.2\n.2\n4,0\n\n");
    type("-VIEW\nFRONT\nZOOM\nC\n0,0,0\n8\nVSCURRENT\nE\n"); // X to the right, Z up
    EXPECT_GT(redAt(3, 1), 50) << "beside a wide polyline";
    const Imvel::Image seen = picture();
    // The row at height 1, halfway up the walls. The pointer leads into the picture, which
    // therefore has to be kept as long as it is used.
    const auto* const row = seen.row(middleY + pixels);
    // Nearly the whole width of the cylinder. A dark edge between two facets of its wall would
    // fall below 50.
    for (int x = middleX - 80; x <= middleX + 80; ++x)
        EXPECT_GT(row[x] & 0xFF, 50u) << x;
}

// They had lost their walls, or arcs as a whole, until the next REGEN.
TEST_F(HiddenLines, ThickObjectsLookAlikeWhereverTheViewWasBefore)
{
    // All pixels that don't have the colour of the picture's first one, which is taken as
    // background.
    const auto drawnPixels = [this] {
        const Imvel::Image seen = picture();
        std::ptrdiff_t empty = 0;
        for (int y = 0; y < seen.height(); ++y)
            empty += std::count(seen.row(y), seen.row(y) + seen.width(), seen.row(0)[0]);
        return seen.width() * seen.height() - static_cast<int>(empty);
    };
    type("UCSICON OFF THICKNESS 2 CIRCLE 0,0 1\nARC -3,0 -2,2 0,3\nSOLID 2,-1 4,-1 2,1 4,1 \nPLINE -3,-1 W "
         ".3 .3 -1,-3 \n");
    for (const char* const style : {"VSCURRENT R\n", "VSCURRENT H\n"}) {
        type(style);
        for (const char* const view : {"VPOINT -1,-1.5,1\n", "VPOINT 0,0,1\n"}) {
            type(std::string(view) + "ZOOM C 0,0 10\n");
            const int before = drawnPixels();
            type("REGEN\n");
            // The view was changed without a regeneration. If walls or arcs were lost by that,
            // REGEN would add far more than 100 pixels.
            EXPECT_NEAR(drawnPixels(), before, 100) << style << view;
        }
    }
}

TEST_F(HiddenLines, ClippedBlocksHaveTheWallsOfThickObjects)
{
    type(
        "UCSICON OFF CIRCLE 0,0 1\nCHPROP L \nT 2 \nPLINE 1,0 3,0 \nCHPROP L \nT 1 \n-BLOCK Tower\n0,0 ALL \n"
        "-INSERT Tower\n0,0 1 1 0\nVPOINT -1,-1.5,1\nZOOM C 0,0 8\n");
    for (const char* const style : {"VSCURRENT C\n", "VSCURRENT H\n"}) {
        type(style);
        const Imvel::Image whole = picture();
        // The boundary is much larger than the block, so clipping takes nothing away and the
        // picture has to stay the same.
        type("XCLIP ALL \nN\nR -20,-20 20,20\n");
        EXPECT_LT(differentPixels(picture(), whole), 20) << style;
        // Takes the boundary away, so that the next style begins with the whole block again.
        type("U\n");
    }
}

// The outline runs through facets that the boundary cuts, also where the reference is turned.
TEST_F(HiddenLines, ClippedPipesKeepTheirOutline)
{
    type("UCSICON OFF CYLINDER -3,0,0 1 A 3,0,0\n-BLOCK Pipe\n0,0 ALL \n-INSERT Pipe\n0,0 1 1 0\n"
         "XCLIP ALL \nN\nR -2,-2 2,2\nVSCURRENT H\nZOOM C 0,0 8\n");
    // The outline runs at 1 and -1. Beyond the boundary at 2 the pipe, which goes on to 3, is
    // gone.
    EXPECT_TRUE(isDrawnAt(0, 1) && isDrawnAt(1.5, -1));
    EXPECT_FALSE(isDrawnAt(2.5, 1));
    // The view is turned along with the reference, so the same coordinates apply.
    type("ROTATE ALL  0,0 30\nUCS Z 30\nPLAN \nZOOM C 0,0 8\n");
    EXPECT_TRUE(isDrawnAt(0, 1) && isDrawnAt(1.5, -1));
}

TEST_F(HiddenLines, RoundFacesShineAndHaveLinesAsTheStyleSays)
{
    type("UCSICON\nOFF\nCOLOR\n1\nSPHERE\n0,0,0\n2\nZOOM\nC\n0,0\n8\nVSCURRENT\nE\n");
    const auto isBright = [&](double x, double y) { return redAt(x, y) > 100; };
    EXPECT_FALSE(isBright(0.5, 0)) << "a line on the face, seen from above";
    type("VSEDGES\n2\n");
    EXPECT_TRUE(isBright(0.5, 0));
    // The green byte: a red sphere has none, so what is found comes from the white of the
    // highlight.
    const auto shine = [&] { return colourAt(-0.2, 0.35) >> 8 & 255; }; // towards the light
    EXPECT_EQ(shine(), 0u);
    type("VSFACEHIGHLIGHT\n30\n");
    EXPECT_GT(shine(), 150u);
    // On the side away from the light there is no highlight.
    EXPECT_EQ(colourAt(1.2, -1.2) >> 8 & 255, 0u);
}

TEST_F(HiddenLines, WhatFollowsThePointerHasItsOutlinesAndLeavesNothingBehind)
{
    type("UCSICON\nOFF\nSPHERE\n0,0,0\n0.5\nLINE\n-3,-3\n-2,-3\n\nZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    type("MOVE\nALL\n\n0,0\n");
    move({middleX + 200, middleY}); // two units to the right
    // The sphere has a radius of 0.5 and follows the pointer to 2,0, where its upper border is at
    // 2,0.5.
    EXPECT_TRUE(isDrawnAt(2, 0.5)) << "an outline";
    EXPECT_TRUE(isDrawnAt(-0.5, -3)) << "the line";
    cancel();
    ASSERT_TRUE(isDrawnAt(-2.5, -3));
    type("DVIEW\nALL\n\nTW\n");
    move({middleX, middleY - 300}); // a quarter turn
    // The line turns away with the view, while the sphere in the middle keeps its outline.
    EXPECT_FALSE(isDrawnAt(-2.5, -3));
    EXPECT_TRUE(isDrawnAt(0, 0.5));
}

TEST_F(HiddenLines, AreNotWhereFacesHardlyTurn)
{
    type("UCSICON\nOFF\nBOX\n-1,-1,0\n1,1,2\nFILLETEDGE\nR 0.5\n1,0,2\n\n\nZOOM\nC\n0,0\n8\nVSCURRENT\nH\n");
    // The rounding of 0.5 begins that far from the side at 1. Both faces meet there without a
    // bend.
    EXPECT_TRUE(isDrawnAt(0.5, 0)) << "where the rounding begins";
    type("VSEDGESMOOTH 2\n");
    EXPECT_FALSE(isDrawnAt(0.5, 0));
    EXPECT_TRUE(isDrawnAt(-1, 0));
    EXPECT_TRUE(isDrawnAt(1, 0));
    type("VSEDGESMOOTH 120\n");
    // The corner turns by 90 degrees, less than the 120 asked for, but the box ends here in this
    // view.
    EXPECT_TRUE(isDrawnAt(-1, 0)) << "its contour";
    // One step for each of the two changes, back to the first setting.
    type("U\nU\n");
    EXPECT_TRUE(isDrawnAt(0.5, 0));
}
