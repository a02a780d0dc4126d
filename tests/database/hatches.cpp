// Hatches: which loops count, how pattern lines are cut, and the files that define patterns.
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "database/curves/snap_points.h"
#include "database/hatch/strips.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing.h"
#include "geometry/matrices.h"
#include "support/temporary_folder.h"

using std::numbers::pi;

namespace
{

using Corners = ZrArray<ZrGePoint2d>;

// The corners run counterclockwise when from is less than to.
Corners square(double from, double to)
{
    return {{from, from}, {to, from}, {to, to}, {from, to}};
}

double areaOf(const ZrDbHatch& hatch)
{
    double area = -1;
    // If there is no area, the -1 from above is likely to fail the caller's comparison too.
    EXPECT_EQ(hatch.getArea(area), Zorv::eOk);
    return area;
}

// Owns the entities that explode() makes and deletes them at the end. The status is kept, so that
// a refused explosion can be told from an empty one.
struct Pieces : ZrArray<void*> {
    explicit Pieces(const ZrDbHatch& hatch) { status = hatch.explode(*this); }
    ~Pieces()
    {
        for (void* const piece : *this)
            delete static_cast<ZrDbEntity*>(piece);
    }
    // Adds up lines only; the dots of a pattern are points and have no length. It hides length()
    // of the array, which count() therefore calls by its full name.
    double length() const
    {
        double sum = 0;
        for (void* const piece : *this)
            if (const auto* const line = ZrDbLine::cast(static_cast<ZrDbEntity*>(piece)))
                sum += line->startPoint().distanceTo(line->endPoint());
        return sum;
    }
    int count() const { return ZrArray<void*>::length(); }
    Zorv::ErrorStatus status;
};

} // namespace

TEST_F(Drawing, HatchesCountTheLoopsOfTheirStyle)
{
    ZrDbHatch hatch;
    // The squares have sides 6, 10, 8 and 4. Every second ring is filled: 100 - 64 + 36 - 16 = 56.
    // The outer style stops after the first ring at 36, and the ignoring one fills the whole 100.
    for (const double inset : {2.0, 0.0, 1.0, 3.0}) // in no order
        ASSERT_EQ(hatch.appendLoop(0, square(inset, 10 - inset), {}), Zorv::eOk);
    ASSERT_EQ(hatch.evaluateHatch(), Zorv::eOk);
    EXPECT_NEAR(areaOf(hatch), 100 - 64 + 36 - 16, 1e-9);
    hatch.setHatchStyle(ZrDbHatch::kOuter);
    EXPECT_NEAR(areaOf(hatch), 100 - 64, 1e-9);
    hatch.setHatchStyle(ZrDbHatch::kIgnore);
    EXPECT_NEAR(areaOf(hatch), 100, 1e-9);
    // Loops keep the order in which they were appended: number 1 is the largest square, number 2
    // the one just inside it.
    EXPECT_EQ(hatch.loopTypeAt(1) & ZrDbHatch::kExternal, ZrDbHatch::kExternal);
    EXPECT_EQ(hatch.loopTypeAt(2) & ZrDbHatch::kOutermost, ZrDbHatch::kOutermost);
    EXPECT_EQ(hatch.appendLoop(0, {{0, 0}, {1, 1}}, {}), Zorv::eNotApplicable); // no area
}

TEST_F(Drawing, HatchesOfLoopsThatMeetHaveTheAreaThatIsFilled)
{
    const Corners plain = square(0, 10), beside = {{10, 0}, {20, 0}, {20, 10}, {10, 10}};
    // A place is filled if an odd number of loops surrounds it. Two squares of 100 that share 25
    // give 200 - 2 * 25 = 150. A loop laid on itself cancels out to 0. The circle of radius 10
    // shares a quarter with the square: 100 + 100 pi - 2 * 25 pi = 100 + 50 pi.
    const struct {
        const char* what;
        std::vector<std::pair<Corners, ZrArray<double>>> loops;
        double area;
    } cases[] = {
        {"crossing", {{plain, {}}, {square(5, 15), {}}}, 150},
        {"three of them", {{plain, {}}, {square(5, 15), {}}, {square(8, 12), {}}}, 142},
        {"side by side", {{plain, {}}, {beside, {}}}, 200},
        {"touching inside", {{plain, {}}, {{{0, 2}, {5, 2}, {5, 8}, {0, 8}}, {}}}, 70},
        {"one on the other", {{plain, {}}, {plain, {}}}, 0},
        {"a bow", {{{{0, 0}, {10, 10}, {10, 0}, {0, 10}}, {}}}, 50},
        {"an arc that the next side crosses",
         {{{{0, 0}, {10, 0}, {0, -5}}, {1, 0, 0}}},
         12.5 * (pi - 2 * std::atan2(4, 3)) + 5},
        {"circle at a corner", {{plain, {}}, {{{-10, 0}, {10, 0}}, {1, 1}}}, 100 + 50 * pi},
    };
    for (const auto& [what, loops, area] : cases) {
        ZrDbHatch hatch;
        for (const auto& [corners, bulges] : loops)
            ASSERT_EQ(hatch.appendLoop(0, corners, bulges), Zorv::eOk);
        EXPECT_NEAR(areaOf(hatch), area, 1e-6) << what;

        std::vector<zr::CrossingLoop> crossing;
        for (const auto& [corners, bulges] : loops)
            if (bulges.isEmpty())
                crossing.push_back({{corners.begin(), corners.end()}, false});
        double inStrips = 0;
        // Half the cross product of its diagonals is the area of a strip with four corners.
        for (const auto& [a, b, c, d] : zr::stripsBetween(crossing))
            inStrips += ((c - a).crossProduct(d - b)) / 2;
        // Loops with arcs were left out above, so the strips are compared only where each loop is
        // straight.
        if (crossing.size() == loops.size()) {
            EXPECT_NEAR(inStrips, area, 1e-9) << what;
        }
    }
    // The flag marks a loop that only takes away. The part of the text from x = 4 to 6 lies
    // outside the square and must stay empty, whereas an ordinary loop would be filled there.
    const std::vector<zr::Strip> left =
        zr::stripsBetween({{{{0, 0}, {4, 0}, {4, 4}, {0, 4}}, false}, // a text lies across its edge
                           {{{3, 1}, {6, 1}, {6, 2}, {3, 2}}, true}});
    for (const zr::Strip& strip : left)
        for (const ZrGePoint2d corner : strip)
            EXPECT_LE(corner.x, 4);
    EXPECT_EQ(left.size(), 3u);
}

TEST_F(Drawing, HatchesOfOneCurveHaveItsAreaAlsoWhereItCrossesItself)
{
    ZrDbObjectId id;
    auto* const fish =
        new ZrDbSpline({{0, 5, 0}, {4, 7, 0}, {9, 4, 0}, {9, 6, 0}, {4, 3, 0}, {0, 5, 0}}, 4, 0);
    zrdbPostToDb(fish, &database, true, &id);
    double area = 0;
    // The curve's own area is the measure here, so both ways of reckoning have to agree on a curve
    // that crosses itself.
    ASSERT_EQ(ZrDbObjectPointer<ZrDbSpline>(id)->getArea(area), Zorv::eOk);
    ZrDbHatch hatch;
    ASSERT_EQ(hatch.appendLoop(0, ZrDbObjectIdArray{id}), Zorv::eOk);
    EXPECT_NEAR(areaOf(hatch), area, 1e-6 * area); // its tail isn't taken off
}

TEST_F(Drawing, HatchesTakeCurvesInAnyOrderAndDirection)
{
    // Four sides of a rectangle of 8 by 6, out of order and partly against each other. They have
    // to be joined by their ends to enclose 48.
    const ZrDbObjectIdArray sides{addLine(1, 1, 9, 1), addLine(1, 7, 1, 1), addLine(9, 7, 9, 1),
                                  addLine(9, 7, 1, 7)};
    ZrDbObjectId hole;
    zrdbPostToDb(new ZrDbCircle({5, 4, 0}, ZrGeVector3d::kZAxis, 1), &database, true, &hole);
    ZrDbHatch hatch;
    hatch.setAssociative(true);
    ASSERT_EQ(hatch.appendLoop(ZrDbHatch::kExternal, sides), Zorv::eOk);
    ASSERT_EQ(hatch.appendLoop(0, ZrDbObjectIdArray{hole}), Zorv::eOk);
    ASSERT_EQ(hatch.evaluateHatch(), Zorv::eOk);
    EXPECT_NEAR(areaOf(hatch), 48 - pi, 1e-9);
    // Two sides don't close. The refused loop must not be kept, hence still 2 loops.
    EXPECT_EQ(hatch.appendLoop(0, ZrDbObjectIdArray{sides[0], sides[1]}), Zorv::eNotApplicable);
    EXPECT_EQ(hatch.numLoops(), 2);

    // It takes the new shape of what it follows.
    {
        const ZrDbObjectPointer<ZrDbCircle> circle(hole, ZrDb::kForWrite);
        circle->setRadius(2);
    }
    // The hole grows from radius 1 to 2, so pi gives way to 4 pi. The circle was closed before, at
    // the end of the braces.
    EXPECT_EQ(hatch.evaluateHatch(true), Zorv::eOk);
    EXPECT_NEAR(areaOf(hatch), 48 - 4 * pi, 1e-9);
}

TEST_F(Drawing, PatternLinesEndOnTheEdges)
{
    ZrDbHatch hatch;
    // The lines lie 0.01 apart, so the length of one family times 0.01 is nearly the area.
    // Doubling adds a second family across, hence the division by 2.
    hatch.setPatternScale(0.01);
    hatch.setPatternAngle(0.3);
    hatch.setPatternDouble(true);
    ASSERT_EQ(hatch.setPattern(ZrDbHatch::kUserDefined, L"_USER"), Zorv::eOk);
    hatch.appendLoop(0, square(-5, 5), {});
    hatch.appendLoop(0, {{-2, 0}, {2, 0}}, {1, 1}); // a circle
    ASSERT_EQ(hatch.evaluateHatch(), Zorv::eOk);
    const Pieces lines(hatch);
    EXPECT_NEAR(lines.length() * 0.01 / 2, 100 - 4 * pi, 1e-2); // both families cover the area
    for (void* const piece : lines) {
        const auto* const line = ZrDbLine::cast(static_cast<ZrDbEntity*>(piece));
        for (const ZrGePoint3d& end : {line->startPoint(), line->endPoint()}) {
            // One of the two distances has to be 0: each end lies on the square or on the circle.
            const double toSquare = 5 - std::max(std::fabs(end.x), std::fabs(end.y)),
                         toCircle = std::hypot(end.x, end.y) - 2;
            ASSERT_LT(std::min(std::fabs(toSquare), std::fabs(toCircle)), 1e-9);
        }
    }

    // Scaled, turned and mirrored, the lines stay where they were in the area.
    const int count = lines.count();
    // Spacing and area grow alike, so the number of lines stays, while lengths and the pattern
    // scale double.
    ASSERT_EQ(hatch.transformBy(ZrGeMatrix3d::scaling({-2, 2, 2}) *
                                ZrGeMatrix3d::rotation(1, ZrGeVector3d::kZAxis)),
              Zorv::eOk);
    EXPECT_EQ(Pieces(hatch).count(), count);
    EXPECT_NEAR(Pieces(hatch).length(), 2 * lines.length(), 1e-6);
    EXPECT_NEAR(hatch.patternScale(), 0.02, 1e-12);
    // Pressed flat, the circle is an ellipse.
    ASSERT_EQ(hatch.transformBy(ZrGeMatrix3d::scaling({1, 0.5, 1})), Zorv::eOk);
    // Doubling both sides makes the area 4 times as large, pressing it flat halves that, so 2
    // times remains.
    EXPECT_NEAR(areaOf(hatch), (100 - 4 * pi) * 2, 1e-6);
    EXPECT_EQ(Pieces(hatch).count(), count);
}

// One of them lies on an edge.
TEST_F(Drawing, PatternLinesStayAsManyWhenAHatchIsTurned)
{
    ZrDbHatch hatch;
    ASSERT_EQ(hatch.appendLoop(0, square(3, 13), {}), Zorv::eOk);
    hatch.setPatternScale(1);
    ASSERT_EQ(hatch.setPattern(ZrDbHatch::kUserDefined, L"_USER"), Zorv::eOk);
    ASSERT_EQ(hatch.evaluateHatch(), Zorv::eOk);
    const int count = Pieces(hatch).count();
    // The square is 10 high and the lines are 1 apart, with one on an edge. Counting both edges
    // would give 11, counting neither 9.
    EXPECT_EQ(count, 10);
    for (const double angle : {M_PI_2, 0.7})
        for (int turns = 1; turns < 40; ++turns) {
            hatch.transformBy(ZrGeMatrix3d::rotation(angle, ZrGeVector3d::kZAxis, {6.3, 4.7, 0}));
            EXPECT_EQ(Pieces(hatch).count(), count) << angle << " turned " << turns << " times";
        }
}

TEST_F(Drawing, PatternsComeFromFiles)
{
    const TemporaryFolder own;
    const std::filesystem::path path = own / "hatches of a test.pat";
    // The stream is a temporary, so the file is complete and closed before it is read.
    std::ofstream(path)
        << "; a comment\n*First, with words\n0, 0,0, 0,1\n*DASHED\n 0, 0, 0, 0, 2, 1, -1, 0,\n-1\n"
           "90,0,0,0,5 ; "
           "upright\n*TOO_MANY\n0,0,0,0,1,1,-1,1,-1,1,-1,1\n*WRONG\n0,0,0,1x,1\n*SHORT\n0,0,0\n*EMPTY";
    const ZrString file = zr::fromUtf8(path.string());
    // Names are found whatever the case of their letters, and what follows the comma after a name
    // isn't part of it.
    const auto faultOf = [&](const wchar_t* name) { return zr::readHatchPattern(file, name).fault; };
    const zr::PatternReading dashed = zr::readHatchPattern(file, L"dashed");
    ASSERT_EQ(dashed.lines.size(), 2u);
    // The comma at the end of the line makes the dashes go on in the next one, which brings the
    // last -1.
    EXPECT_EQ(dashed.lines[0].dashes, (std::vector<double>{1, -1, 0, -1}));
    // The offset (0, 5) is meant along and across the line. Turned by 90 degrees it becomes (-5,
    // 0).
    EXPECT_NEAR(dashed.lines[1].offsetX, -5, 1e-12); // turned with the line
    EXPECT_EQ(faultOf(L"FIRST"), zr::PatternFault::None);
    // Five numbers describe the line, and the seven after them are dashes. SHORT has just three
    // numbers, which counts as a bad one.
    EXPECT_EQ(faultOf(L"TOO_MANY"), zr::PatternFault::TooManyDashes);
    EXPECT_EQ(faultOf(L"WRONG"), zr::PatternFault::BadNumber);
    EXPECT_EQ(faultOf(L"SHORT"), zr::PatternFault::BadNumber);
    EXPECT_EQ(faultOf(L"EMPTY"), zr::PatternFault::NoLines);
    EXPECT_EQ(faultOf(L"NOBODY"), zr::PatternFault::NotFound);
    EXPECT_EQ(zr::readHatchPattern(L"/no/such/file.pat", L"FIRST").fault, zr::PatternFault::NoFile);
    std::filesystem::remove(path);
}

TEST_F(Drawing, DashesAndDotsKeepTheirPlaces)
{
    ZrDbHatch hatch;
    hatch.appendLoop(0, square(0, 10), {});
    pd_pat pattern;
    // The rows lie at y = 0.5 to 9.5, each with dashes from x = 0.5 to 1.5, 2.5 to 3.5 and so on:
    // 10 rows of 5. The third entry gives as many, the second two rows of 5 dots.
    pattern.lines.push_back({0, 0.5, 0.5, 0, 1, {1, -1}});
    pattern.lines.push_back({0, 0, 0.25, 0, 5, {0, -2}});
    // The sliver of 1e-8 at the left edge must not become a piece, or the count below would be too
    // high.
    pattern.lines.push_back({0, 1 + 1e-8, 0.75, 0, 1, {1, -1}}); // one ends where the area begins, rounded
    // The pattern is set directly instead of through setPattern(), so the hatch has to be told
    // separately that it isn't solid.
    hatch.impHatch()->setHatchPattern(pattern, 0);
    hatch.impHatch()->isSolid = false;
    ASSERT_EQ(hatch.evaluateHatch(), Zorv::eOk);
    hatch.setDatabaseDefaults(&database); // the dashes of the linetype ByLayer aren't added to them
    const Pieces pieces(hatch);
    EXPECT_NEAR(pieces.length(), 2 * 10 * 5, 1e-6);
    int dots = 0;
    for (void* const piece : pieces) {
        dots += ZrDbPoint::cast(static_cast<ZrDbEntity*>(piece)) != nullptr;
        EXPECT_EQ(static_cast<ZrDbEntity*>(piece)->linetypeId(), database.continuousLinetype());
    }
    EXPECT_EQ(dots, 2 * 5);
    // 100 dashes of length 1 and 10 dots make 110 pieces.
    EXPECT_EQ(pieces.count(), 2 * 10 * 5 + dots);

    // Snaps find the dash that is near.
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> ids;
    // On the row y = 3.5 the dash next to x = 4.4 begins at 4.5.
    hatch.getOsnapPoints(zr::SnapEnd, 0, {4.4, 3.5, 0}, {}, {}, points, ids, {});
    EXPECT_TRUE(points.contains(ZrGePoint3d(4.5, 3.5, 0)));

    // Rows 1e-6 apart would be ten million in a square of 10. Evaluating and exploding both have
    // to refuse that instead of drawing it.
    hatch.impHatch()->lines[0].offsetY = 1e-6;
    EXPECT_EQ(hatch.evaluateHatch(), Zorv::eHatchTooDense);
    EXPECT_EQ(Pieces(hatch).status, Zorv::eHatchTooDense);
}
