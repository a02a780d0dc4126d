/*
 * Types drafting commands as a user would and checks the curves that come of them on solids and
 * surfaces: offset edges, curves drawn out of faces, and curves projected onto them. The checks
 * read model space, not the commands' results. Lengths are counted from a baseline that moves with
 * each reading, so the order of readings within a test matters. A second fixture first lofts a
 * wavy ground, which its tests reach through the Lisp variable ground.
 */
#include <cmath>
#include <numbers>
#include <numeric>

#include "database/ZrDbCurve.h"
#include "geometry/curves3d.h"
#include "modeler/surface.h"
#include "support/Drafting.h"
#include "support/solids.h"

namespace
{
constexpr double pi = std::numbers::pi;

// Four decimals let whole lists be compared with EXPECT_EQ: 4 * pi becomes 12.5664 on both sides.
double rounded(double value)
{
    return std::round(value * 1e4) / 1e4;
}

class CurvesOnFaces : public Drafting
{
protected:
    // Of the curves that came since the last call, in their order.
    std::vector<double> newLengths()
    {
        std::vector<double> lengths;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub)) {
            const ZrDbObjectPointer<ZrDbCurve> curve{ZrDbObjectId(stub)};
            // The curve from toGeCurve() is owned here and freed once it is measured. Entities
            // that are no curves leave the pointer empty and are passed over.
            if (curve)
                lengths.push_back(rounded(std::unique_ptr<ZrGeCurve3d>(curve->toGeCurve())->length()));
        }
        // Hands back the old count while it stores the new one. Between two calls curves may be
        // added but not taken away, or the start would lie past the end.
        const std::size_t known = std::exchange(m_known, lengths.size());
        return {lengths.begin() + static_cast<std::ptrdiff_t>(known), lengths.end()};
    }

    std::vector<double> areasOfSurfaces()
    {
        std::vector<double> areas;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub)) {
            const ZrDbObjectPointer<ZrDbSurface> surface{ZrDbObjectId(stub)};
            if (surface) {
                // The area is written straight into the new element, so a surface that fails still
                // has its entry and the count stays right.
                EXPECT_EQ(surface->getArea(areas.emplace_back()), Zorv::eOk);
            }
        }
        return areas;
    }

private:
    // How many curves the last reading found. Each test has a fixture of its own and starts from
    // 0.
    std::size_t m_known = 0;
};
using Lengths = std::vector<double>;
} // namespace

TEST_F(CurvesOnFaces, RunBesideEdges)
{
    type(
        "BOX 0,0 10,6 4\nCYLINDER 20,3 3\n4\nCYLINDER 5,3 1\n4\nSUBTRACT 0,0\n\n5,2\n\nZOOM E\nOFFSETEDGE\n");
    type("2,1,4\n1,1,4\n"); // within
    type("2,1,4\nC R\n-1,3,4\n");
    type("2,1,4\n5,1.5,4\n"); // round the hole
    // The distance is fixed at 1, and the point only tells the side. It is the middle of the lid,
    // so the radius shrinks from 3 to 2.
    type("20,3,4\nD 1\n20,3,4\n");
    type("2,1,4\n5,-1,4\n\n");
    // One within the 10 by 6 outline leaves 8 by 4, hence 24. One outside keeps the 32 of the
    // sides and adds a full turn of radius 1 at the corners. Round the hole the point is 1.5 from
    // the middle, hence 3 * pi.
    EXPECT_EQ(newLengths(),
              (Lengths{24, rounded(32 + 2 * pi), rounded(3 * pi), rounded(4 * pi), rounded(32 + 2 * pi)}));
    type("OFFSETEDGE\n2,1,4\nC S\n\nVPOINT 0,-1,0\nOFFSETEDGE\n20,0,2\n");
    EXPECT_TRUE(hasSaid("No curve can run")); // bent
    type("\n");
}

TEST_F(CurvesOnFaces, AreNoneOfFacesThatAreNotShown)
{
    type("BOX 0,0 4,4 1\n-LAYER M LID\n\nBOX 0,0,2 10,10 1\n-LAYER M REST\nOFF LID\n\n");
    type("OFFSETEDGE\n2,2\n1,2\n\n");
    // The lower box, 4 by 4, leaves a square of 2 by 2. The hidden one above it would have given
    // 32.
    EXPECT_EQ(newLengths(), Lengths{8});
}

TEST_F(CurvesOnFaces, ShowHowFacesBend)
{
    type("BOX 0,0 10,6 4\nCYLINDER 20,3 3\n4\nVPOINT -1,-1.5,1\nZOOM E\nSURFEXTRACTCURVE\nALL\n\n");
    type("20,0,2\nD\n20,0,2\n");
    // First straight up the side, 4 high, then after D once round the radius of 3.
    EXPECT_EQ(newLengths(), (Lengths{4, rounded(6 * pi)}));
    type("D\nC Y\n5,3,4\n"); // all round the box, in one plane
    const Lengths round = newLengths();
    // 2 * (6 + 4), the section across the box; lengthwise it would be 28. The sum holds however
    // many pieces the curve comes in.
    EXPECT_EQ(std::accumulate(round.begin(), round.end(), 0.), 20);
    type("C N\nS\n1,1,4\n4,5,4\n4,0,2\n"); // the last lies on another face
    EXPECT_TRUE(hasSaid("not on the face"));
    type("\n");
    // The two points that were taken lie 3 and 4 apart, so the curve is 5 long.
    EXPECT_EQ(newLengths(), Lengths{5});
    type("SURFEXTRACTCURVE\nALL\n\nS\n1,1,4\n4,1,4\n4,4,4\nC\n");
    const Lengths closed = newLengths();
    ASSERT_EQ(closed.size(), 1u);
    // The bound is the triangle through the three points, with sides 3, 3 and 3 * sqrt(2). A curve
    // that bends through them must be longer.
    EXPECT_GT(closed[0], 6 + 3 * std::sqrt(2.));
}

class CurvesOnGround : public CurvesOnFaces
{
protected:
    void SetUp() override
    {
        CurvesOnFaces::SetUp();
        // Nine sections, from x = 0 to 40 in steps of 5. The index starts at 9 and is lowered
        // before use, so 8 down to 0 are picked and neighbours follow each other in the loft.
        type("ZOOM W -5,-15 45,15\n(foreach x '(0 5 10 15 20 25 30 35 40) (command \"3DPOLY\" (list x -10 0) "
             "(list x (* 0.3 (sin x)) (+ 2 (sin x))) (list x 5 (cos x)) (list x 10 0) \"\"))\n"
             "(setq s (ssget \"X\") i 9)\n(command \"LOFT\" \"MO\" \"SU\")\n"
             "(while (> i 0) (command (ssname s (setq i (1- i)))))\n(command \"\" \"\")\n"
             "(setq ground (entlast))\nLOFT\nMO\nSO\n");
        cancel(); // the next ones make solids again
    }
};

// The middle of a road winds about the ridge of the ground.
TEST_F(CurvesOnGround, AreOneAcrossItsFaces)
{
    // The same 0.3 * sin x places the second point of each section, so the spline keeps meeting
    // the ridge where faces join.
    type("(command \"SPLINE\")\n(foreach x '(0 10 20 30 40) (command (list x (* 0.3 (sin x)))))\n"
         "(command \"\" \"\" \"\")\n");
    // Only moves the baseline, so that the sections and the spline aren't counted below.
    newLengths();
    type("PROJECTGEOMETRY (entlast)\n\n!ground\nU\n");
    EXPECT_EQ(newLengths().size(), 1u);
}

TEST_F(CurvesOnGround, CutItLikeThoseThatWereThrownOnIt)
{
    // 22,1 picks the part to trim. It lies 1 from the middle of the circle, and below the line,
    // which passes x = 22 at about y = 3.27.
    const auto areaAfter = [this](const char* cutter) {
        type(std::string("SURFTRIM\n!ground\n\n") + cutter + "\n\n22,1\n\n");
        return areasOfSurfaces().at(0);
    };
    for (const char* const curve : {"LINE 8,-12 30,12\n", "CIRCLE 21,1 4"}) {
        // The leading line break ends LINE, but for CIRCLE it enters the radius.
        type(std::string(curve) +
             "\n(setq c (entlast))\nPROJECTGEOMETRY !c\n\n!ground\nU\n(setq p (entlast))\n");
        const double byCurve = areaAfter("!c");
        // Takes back the trimming alone, so both cutters meet the same whole ground, and !p is
        // still there.
        type("U\n");
        EXPECT_NEAR(areaAfter("!p"), byCurve, 1e-3) << curve;
        type("U\n");
    }
}

// A fence over surveyed ground had come in as many pieces as the ground has faces.
TEST_F(CurvesOnFaces, StayOneOverGroundOfFlatPieces)
{
    type("3DMESH 3 3 0,0 0,5 0,10 5,0 5,5,2 5,10 10,0 10,5 10,10\nZOOM E\n(setq m (entlast))\n"
         "PLINE 1,2 9,7\n\n(setq c (entlast))\nPROJECTGEOMETRY !c\n\n!m\n");
    // A mesh isn't taken as a target; the message names the command that converts it, which is
    // done next.
    EXPECT_TRUE(hasSaid("CONVTOSURFACE"));
    cancel();
    type("(command \"CONVTOSURFACE\" m \"\")\n(setq g (entlast))\n");
    newLengths();
    type("PROJECTGEOMETRY !c\n\n!g\nU\n");
    const Lengths fence = newLengths();
    ASSERT_EQ(fence.size(), 1u);
    // Seen from above the fence is about 9.43 long. It climbs over the raised middle, so it must
    // be longer.
    EXPECT_GT(fence[0], std::hypot(8, 5));
    // The ground spans 0 to 10 each way. Only outlines that pass x = 10 reach beyond it; a line
    // that ends just on the border doesn't.
    for (const auto& [drawn, reachesBeyond] :
         {std::pair("PLINE 1,2 9,2 9,8 1,8 C\n", false), std::pair("PLINE 1,2 11,2 11,8 1,8 C\n", true),
          std::pair("CIRCLE 5,5 4\n", false), std::pair("LINE 0,3 10,3 \n", false),
          std::pair("LINE 5,3 14,3 \n", true)}) {
        type(std::string(drawn) + "PROJECTGEOMETRY L \n!g\nU\n");
        EXPECT_EQ(hasSaid("reach beyond it: 1"), reachesBeyond) << drawn << said();
    }
}

TEST_F(CurvesOnFaces, AreThrownThere)
{
    type("CYLINDER 0,0 3\n4\nLINE -5,0,9 5,0,9\n\nZOOM E\nPROJECTGEOMETRY\nPRO\n0,0,-1\nL\n\n0,3\n");
    // The 10 is the drawn line itself. Of it only the 6 over the cylinder's width land on each
    // end.
    EXPECT_EQ(newLengths(), (Lengths{10, 6, 6})); // above and below
    type(
        "PLANESURF 10,0 20,10\nCIRCLE 15,5,7 2\nSURFACEAUTOTRIM 1\nZOOM E\nPROJECTGEOMETRY L\n\n10,5\nUcs\n");
    EXPECT_TRUE(hasSaid("cut the surface: 1"));
    // The circle that was drawn and its image on the surface, both of radius 2.
    EXPECT_EQ(newLengths(), (Lengths{rounded(4 * pi), rounded(4 * pi)}));
    const std::vector<double> areas = areasOfSurfaces();
    ASSERT_EQ(areas.size(), 1u);
    EXPECT_NEAR(areas[0], 100 - 4 * pi, 1e-6);
    type("LINE 0,-5 3,-5 \nPROJECTGEOMETRY L\n\n2,-5\n");
    EXPECT_TRUE(hasSaid("no solid, surface or region"));
    // The refusal leaves the command waiting for another target.
    cancel();
}
