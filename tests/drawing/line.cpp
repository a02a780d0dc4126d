/*
 * Runs LINE, and other commands that ask for points, through typed input and clicks, then reads
 * the objects back from the database. The first half covers forms of points, chains, undo,
 * tracking and transparent commands. The second half sets up views in space and clicks on faces: a
 * place is projected to a pixel, the click goes there, and the figure must lie on the face seen at
 * it. So the pixels hold only for the view in which they were worked out.
 */
#include "support/Drafting.h"
#include "support/lines.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbPoint.h"
#include "host/application.h"
#include "input/ZrEdCompletable.h"
#include "pal/messages.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "viewports/view_transforms.h"

namespace
{

class LineCommand : public Drafting
{
protected:
    Lines lines() const { return linesOf(database()); }
    // The place that belongs to a pixel in the current view. Rows count from the lower edge here,
    // while clicks count them from the top.
    PlainPoint at(Pixel p) const
    {
        double local[3] = {};
        pixelToLocal(p.x, p.y, local);
        return {local[0], local[1], local[2]};
    }
};

} // namespace

TEST_F(LineCommand, TakesPointsInEveryForm)
{
    const struct {
        const char* typed;
        // Traced for tracking: from 0,0 to 5,7 the longer way is up, which leads to 0,7, and the
        // next leg goes across to the 9 of 9,9, so the line starts at 9,7. FROM starts at 5,5 and
        // adds 1,2, and the next relative point counts from the 6,7 this gives.
        Lines expected;
    } cases[] = {
        {"LINE 0,0 10,0 \n", {{{0, 0}, {10, 0}}}},
        {"LINE 1,1 @3,4 @10<90 \n", {{{1, 1}, {4, 5}}, {{4, 5}, {4, 15}}}},
        {"LINE 1,1 #3,4 \n", {{{1, 1}, {3, 4}}}},
        {"LINE 0,0 4,0 4,3 c\n", {{{0, 0}, {4, 0}}, {{4, 0}, {4, 3}}, {{4, 3}, {0, 0}}}},
        {"LINE 0,0,1 @0,0,2 \n", {{{0, 0, 1}, {0, 0, 3}}}},
        {"LINE 0,0 nonsense 5,0 \n", {{{0, 0}, {5, 0}}}},
        {"LINE .x 2,9 7,5 9,5 \n", {{{2, 5}, {9, 5}}}},
        {"LINE 0,0 .x 2,9 7,5 \n", {{{0, 0}, {2, 5}}}},
        {"LINE .yz 1,2 7 .xy 3,4 5 \n", {{{7, 2}, {3, 4, 5}}}}, // a number, wherever the pointer is
        {"LINE m2p 0,0 10,6 20,0 \n", {{{5, 3}, {20, 0}}}},
        {"LINE tk 0,0 5,7 9,9\n\n1,1 \n", {{{9, 7}, {1, 1}}}},
        {"LINE 1,1 from 5,5 @1,2 @0,1 \n", {{{1, 1}, {6, 7}}, {{6, 7}, {6, 8}}}},
        {"LINE 3,3 3,3 \n", {{{3, 3}, {3, 3}}}},
    };
    for (const auto& c : cases) {
        type(c.typed);
        EXPECT_EQ(lines(), c.expected) << c.typed;
        // A new drawing after each case, as the whole list of lines is compared.
        newDrawing();
    }
}

TEST_F(LineCommand, GrowsOutOfThePlaneItIsDrawnIn)
{
    // Turned by 90 degrees about X, the system's Z axis points along the world's negative Y. A
    // thickness of 2 therefore reaches to y = -2, and nothing rises above z = 0.
    type("UCS X 90\nTHICKNESS 2\nLINE 0,0 3,0 \nUCS W\n");
    EXPECT_NEAR(database()->extmin().y, -2, 1e-9);
    EXPECT_NEAR(database()->extmax().z, 0, 1e-9);
}

TEST_F(LineCommand, GoesOnFromTheLastLine)
{
    type("LINE\n\n"); // nothing to go on from: it asks again
    type("0,0\n2,0\n\n");
    type("LINE\n\n5,5\n\n");
    EXPECT_EQ(lines(), (Lines{{{0, 0}, {2, 0}}, {{2, 0}, {5, 5}}}));
}

TEST_F(LineCommand, LeavesTheLastArcWithoutACorner)
{
    type("ARC C 0,0 5,0 0,5\n"); // it ends at 0,5, to the left
    // The line keeps the direction in which the arc ends, so LINE asks for a length only: 3 leads
    // to -3,5. After U the 4 is taken the same way, from the arc's end again.
    type("LINE\n\n3\nU\n4\n0,9\n\n");
    EXPECT_EQ(lines(), (Lines{{{0, 5}, {-4, 5}}, {{-4, 5}, {0, 9}}}));
    type("ARC C 0,0 5,0 0,5\nLINE\n\n");
    // The pointer has to be moved while the length is asked, and cancelling there must leave no
    // line.
    move({400, 300});
    cancel();
    EXPECT_EQ(lines().size(), 2u);
}

TEST_F(LineCommand, UndoesSegmentsWhileItRuns)
{
    // The option u takes back one segment, and the chain goes on from 1,0. U as a command
    // afterwards takes back the whole LINE at once.
    type("LINE 0,0 1,0 2,0 u 2,2 \n");
    EXPECT_EQ(lines(), (Lines{{{0, 0}, {1, 0}}, {{1, 0}, {2, 2}}}));
    type("U\n");
    EXPECT_EQ(lines(), Lines{});
}

TEST_F(LineCommand, GoesOnWhereAChainWasClosed)
{
    // Closing makes 1,2 the last point, not 1,4 where the closing side began. So @ starts there
    // and @1,0 ends at 2,2.
    type("LINE\n1,2\n3,2\n3,4\n1,4\nC\nLINE\n@\n@1,0\n\n");
    ASSERT_EQ(lines().size(), 5u);
    EXPECT_EQ(lines().back(), (PlainLine{{1, 2}, {2, 2}}));
}

// Hosts offer a button for that.
TEST_F(LineCommand, TellsWhenTheChainMayEnd)
{
    const auto state = [] { return ZrRxVariablesDictionary::getInt16(L"CompletableState"); };
    type("LINE 0,0 ");
    // A single point can't end a chain yet. From the first segment on the state is 3, and undoing
    // that segment brings back 0.
    EXPECT_EQ(state(), 0);
    type("1,0 ");
    EXPECT_EQ(state(), 3);
    // A transparent command asks its own question in between. When LINE asks again, the state must
    // be what it was.
    type("'ORTHOMODE\n0\n");
    EXPECT_EQ(state(), 3);
    type("u\n");
    EXPECT_EQ(state(), 0);
    type("2,0 ");
    EXPECT_EQ(state(), 3);
    // The state is tied to the question that is open when this runs, so LINE must be waiting at
    // that moment.
    host().driver().then(
        [] { EXPECT_TRUE(ZrEdCompletable::bindStateWithCurrentPrompt(ZrEdCompletable::kRepeat)); });
    type("");
    EXPECT_EQ(state(), 1) << "a module ties it to this question";
    type("'ORTHOMODE\n");
    EXPECT_EQ(state(), 0);
    type("0\n");
    EXPECT_EQ(state(), 1);
    type("\n");
    EXPECT_EQ(state(), 0);

    for (const char* const typed : {"AREA\n0,0\n1,0\n", "AREA\nA\n", "-HATCH\n"}) {
        type(typed);
        EXPECT_EQ(state(), 1) << typed;
        cancel();
        EXPECT_EQ(state(), 0) << typed;
    }
}

TEST_F(LineCommand, KeepsWhatWasDrawnBeforeEscape)
{
    type("LINE 0,0 1,0 2,0 ");
    // Only the chain's open end is lost. The next LINE adds to the two segments that are there.
    cancel();
    EXPECT_EQ(lines(), (Lines{{{0, 0}, {1, 0}}, {{1, 0}, {2, 0}}}));
    type("LINE 5,5 6,6 \n");
    EXPECT_EQ(lines().size(), 3u);
}

TEST_F(LineCommand, TakesPointsFromThePointer)
{
    const Pixel a{100, 700}, b{300, 600}, c{350, 500};
    // 799 is the last row of a picture 800 pixels high.
    const auto inView = [](Pixel p) { return Pixel{p.x, 799 - p.y}; }; // from its lower edge
    type("LINE\n");
    click(a);
    move({200, 150});
    click(b);
    set(L"ORTHOMODE", 1);
    // From b to c it is 50 pixels across and 100 up. With ORTHOMODE the longer way wins, so the
    // line keeps b's x and takes c's y.
    click(c);
    type("\n");
    const PlainPoint corner = at(inView(b));
    EXPECT_EQ(lines(), (Lines{{at(inView(a)), corner}, {corner, {corner.x, at(inView(c)).y}}}));
}

TEST_F(LineCommand, TracksStraightAcrossToThePointer)
{
    // The first leg goes 400 across and 30 down, so only the 500 counts. The second takes only the
    // row 400 and keeps that column, which from the lower edge is row 399.
    type("LINE tk\n");
    click({100, 100});
    click({500, 130});
    click({510, 400});
    type("\n0,0\n\n");
    const PlainPoint corner = at({500, 399});
    EXPECT_EQ(lines(), (Lines{{corner, {0, 0}}}));
}

TEST_F(LineCommand, GoesTypedWaysTowardsThePointer)
{
    type("LINE 1,1\n");
    set(L"ORTHOMODE", 1);
    move({1000, 700});
    // The pointer gives the direction and the number the length: 7 to the right leads to 8,1. <90
    // then fixes the angle for the next point only.
    type("7\n<90\n");
    move({1000, 100});
    type("2\n3\n\n"); // the angle has held once
    EXPECT_EQ(lines(), (Lines{{{1, 1}, {8, 1}}, {{8, 1}, {8, 3}}, {{8, 3}, {8, 6}}}));
}

TEST_F(LineCommand, WaitsForTransparentCommands)
{
    type("LINE 0,0\n'ORTHOMODE\n1\n");
    EXPECT_NE(prompt().find("Next point"), std::string::npos) << prompt();
    type("5,5 'ORTHOMODE\n");
    // One Escape ends the question of ORTHOMODE and the LINE that waits for it. The segment to 5,5
    // is already drawn and stays.
    cancel(); // both
    EXPECT_EQ(lines(), (Lines{{{0, 0}, {5, 5}}}));
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 1);
}

// The pixel, counted from the top as clicks are, at which a place in space is seen. It depends on
// the view, so it is worked out only after VPOINT and ZOOM.
static Pixel pixelOf(double x, double y, double z)
{
    double local[3] = {x, y, z};
    int column = 0, row = 0;
    localToPixel(local, &column, &row);
    return {column, 799 - row};
}

// The front of a box, seen from the front, right and above.
TEST_F(LineCommand, BeginsOnTheFaceUnderThePointer)
{
    type("3DFACE\n0,0,0\n10,0,0\n10,0,10\n0,0,10\n\nVPOINT 1,-1,1\nZOOM E\n");
    const Pixel low = pixelOf(2, 0, 3), high = pixelOf(8, 0, 5), beside = pixelOf(0, 30, 0);
    type("LINE\n");
    move(beside);
    move(low);
    click(low);
    type("'ORTHOMODE\n0\n"); // what runs in between changes nothing
    // Pressed twice, so that what the key switches is as it was before the second click.
    key(zr::Key::F1 + 8);
    key(zr::Key::F1 + 8);
    click(high);
    type("@0,1\n\n");
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 2u);
    // Gives a distance, not a yes or no. Clicked points may be off by 0.1, because pixels are
    // whole, while typed steps have to be exact.
    const auto isNear = [](const PlainPoint& a, const PlainPoint& b) {
        return std::hypot(a.x - b.x, a.y - b.y, a.z - b.z);
    };
    EXPECT_LT(isNear(lines[0].from, {2, 0, 3}), 0.1);
    EXPECT_LT(isNear(lines[0].to, {8, 0, 5}), 0.1);
    EXPECT_LT(isNear(lines[1].to, {lines[1].from.x, 0, lines[1].from.z + 1}), 1e-9); // up the face

    type("CIRCLE\n"); // as other figures do
    move(low);
    click(low);
    type("1\nLIST\nL\n\n");
    // The circle's centre comes from a click at height 3 and is read as 2.9 and some, as the pixel
    // lies a little lower.
    EXPECT_TRUE(hasSaid("Y=0.0000  Z=2.9"));

    type("LINE\n0,0\n1,0\n\n"); // the world again
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{0, 0}, {1, 0}}));
    set(L"UCSDETECT", 0);
    const Pixel free = pixelOf(5, 0, 2); // no line ends there
    type("LINE\n");
    move(free);
    click(free);
    type("@0,1\n\n");
    set(L"UCSDETECT", 1);
    // With UCSDETECT off the click goes through the face to the ground, and @0,1 stays on the
    // ground instead of climbing.
    EXPECT_NEAR(linesOf(database()).back().to.z, 0, 1e-9);
}

// Roofs had been drawn as high above the ridge as ELEVATION said, and the next point higher still.
TEST_F(LineCommand, FiguresLieOnFacesWhateverTheElevationIs)
{
    type("BOX 0,0,0 10,10,3\n-VIEW SWISO\nUCS W\nZOOM E\nVSCURRENT H\nOSMODE 0\n");
    // Below, within and at the height of the box's top: none of these may be added to the 3 of the
    // face.
    for (const double elevation : {0., 2., 3., -1.}) {
        set(L"ELEVATION", elevation);
        type("LINE\n");
        move(pixelOf(3, 4, 3));
        click(pixelOf(3, 4, 3));
        click(pixelOf(7, 5, 3));
        type("@1,0\n\n");
        const Lines lines = linesOf(database());
        ASSERT_GE(lines.size(), 2u);
        // Lines of the earlier rounds are still in the drawing, so only the last two belong to
        // this one.
        const PlainLine &first = lines[lines.size() - 2], &last = lines.back();
        EXPECT_NEAR(first.from.x, 3, 0.1) << elevation;
        for (const PlainPoint& each : {first.from, first.to, last.to})
            EXPECT_NEAR(each.z, 3, 1e-9) << elevation;
    }
    set(L"ELEVATION", 0);
}

// Paths in space had begun on the ground behind the box.
TEST_F(LineCommand, AllFiguresBeginOnTheFaceUnderThePointer)
{
    type("BOX 0,0,0 10,10,3\n-VIEW SWISO\nZOOM E\nVSCURRENT Conceptual\nOSMODE 0\n");
    for (const char* const command :
         {"3DPOLY\n", "SPLINE\n", "MLINE\n", "3DFACE\n", "DONUT\n0\n1\n", "POINT\n"}) {
        type(command);
        for (const Pixel place : {pixelOf(3, 4, 3), pixelOf(7, 5, 3), pixelOf(6, 7, 3)}) {
            move(place);
            click(place);
        }
        // Enter ends the chains. The cancel is for commands that still ask something after it, so
        // the next one starts at the command prompt.
        type("\n");
        cancel();
        const ZrDbObjectPointer<ZrDbEntity> made(zrdbSpaceOf(database()->modelSpaceId())->last());
        ZrDbExtents box;
        ASSERT_TRUE(made && made->getGeomExtents(box) == Zorv::eOk) << command;
        // Lowest and highest point are both checked, as a figure that begins on the face could
        // still lean away from it.
        EXPECT_NEAR(box.minPoint().z, 3, 1e-6) << command;
        EXPECT_NEAR(box.maxPoint().z, 3, 1e-6) << command;
    }
}

// Clicks behind these words had gone through the box, and the point lay beside it.
TEST_F(LineCommand, PointsOnFacesAreCountedFromOthersThere)
{
    type("BOX 0,0,0 10,10,3\n-VIEW SWISO\nZOOM E\nVSCURRENT Conceptual\nOSMODE 0\n");
    // Both ways lead to 5,5,3: FROM adds 2,1 to 3,4, and the middle between 3,4 and 7,6 is the
    // same place.
    const Pixel one = pixelOf(3, 4, 3), other = pixelOf(7, 6, 3), wall = pixelOf(5, 0, 1);
    for (const std::string way : {"FROM", "MTP"}) {
        type("POINT\n" + way + "\n");
        move(one);
        click(one);
        if (way == "FROM") {
            // The wall is another face with another plane. Had the pointer's rest there counted,
            // @2,1 would run along the wall.
            for (const Pixel& place : {one, wall, wall}) // where the pointer rests doesn't matter
                move(place);
            type("@2,1\n");
        } else {
            move(other);
            click(other);
        }
        const ZrDbObjectPointer<ZrDbPoint> made(zrdbSpaceOf(database()->modelSpaceId())->last());
        ASSERT_TRUE(made) << way;
        EXPECT_LT(made->position().distanceTo({5, 5, 3}), 0.1) << way;
    }
    type("-BLOCK DOT\n0,0 L \n-INSERT DOT\nREFPoint\n"); // also while something hangs at the pointer
    move(one);
    click(one);
    for (const Pixel& place : {one, wall, wall})
        move(place);
    // The insertion point is stored in the insert's own coordinates, so it is brought to the
    // world's before measuring. Rounded to whole units, "off: 0" means less than half a unit away.
    type("@2,1\n1\n1\n0\n(setq place (trans (cdr (assoc 10 (entget (entlast)))) (entlast) 0))\n"
         "(strcat \"off: \" (rtos (distance place '(5 5 3)) 2 0))\n");
    EXPECT_TRUE(hasSaid("off: 0")) << said();
}

// Between its rim and the chords of a coarse outline a click went through to the ground.
TEST_F(LineCommand, FiguresLieOnRoundFacesUpToTheRim)
{
    type("CYLINDER 0,0 10 5\n-VIEW SWISO\nZOOM Extents\nVSCURRENT Conceptual\nOSMODE 0\n");
    for (const double angle : {0.1, 0.2, 1.0, 2.0, 3.0}) {
        // Just within the radius of 10. In an outline of 16 chords the middle of each would be
        // only 10 * cos(pi / 16) = 9.81 from the axis, and this place would fall outside.
        const Pixel rim = pixelOf(9.9 * std::cos(angle), 9.9 * std::sin(angle), 5);
        type("CIRCLE\n");
        move(rim);
        click(rim);
        type("1\n(caddr (trans (cdr (assoc 10 (entget (entlast)))) (entlast) 0))\n");
        EXPECT_TRUE(hasSaid("5.0")) << angle << said();
    }
}

// Tracking had led straight up from there: what is flat had no length, or was refused.
TEST_F(LineCommand, TypedLengthsOfFlatFiguresLieInTheirPlaneWhereverThePointerRests)
{
    type("AUTOSNAP 63\nVPOINT -1,-1,1\nZOOM C 0,0 30\n");
    // Seen straight above the origin. A direction taken towards it in space would leave the plane
    // of the figure.
    const Pixel above = pixelOf(0, 0, 8);
    // The last entry is the group that holds the result: the long half axis, the radius or a
    // vertex. Each case is built to give 5; the circle over a diameter of 10, for instance, has
    // that radius.
    const std::tuple<const char*, const char*, const char*> cases[] = {{"ELLIPSE\nC\n0,0\n", "5\n3\n", "11"},
                                                                       {"CIRCLE\n2P\n5,0\n", "10\n", "40"},
                                                                       {"PLINE\n0,0\n", "5\n\n", "10"},
                                                                       {"ARC\nC\n0,0\n", "5\nA\n90\n", "40"}};
    for (const auto& [begin, typed, group] : cases) {
        type(begin);
        move({above.x + 9, above.y});
        move(above);
        type(typed);
        // A polyline has one group 10 per vertex and assoc finds the first, so the list is
        // reversed to get the last. Points are turned into their distance from 0,0, numbers are
        // taken as they are.
        type(std::string("(setq v (cdr (assoc ") + group +
             " (reverse (entget (entlast))))))\n(rtos (if (listp v) (distance '(0 0) v) v))\n");
        EXPECT_TRUE(hasSaid("\"5.0000\"")) << begin << said();
    }
}

// They had landed on the ground behind it, unseen. Typed numbers mean the same as before the click.
TEST_F(LineCommand, FiguresBeginWhereABentFaceIsClicked)
{
    type("CYLINDER 0,0 10 20\nVPOINT -1,-1.4,0.9\nZOOM Extents\nVSCURRENT Conceptual\nOSMODE 0\n");
    // A place on the round side, at height 8 and on the side that faces the viewer.
    const PlainPoint wall{10 * std::cos(4.2), 10 * std::sin(4.2), 8};
    const Pixel seen = pixelOf(wall.x, wall.y, wall.z);
    type("LINE\n");
    move({seen.x + 20, seen.y});
    click(seen);
    type("0,0\n\n");
    const PlainLine line = linesOf(database()).back();
    EXPECT_LT(std::hypot(line.from.x - wall.x, line.from.y - wall.y, line.from.z - wall.z), 0.1);
    // Typed coordinates keep counting from the world's origin. Only the height is taken from the
    // click.
    EXPECT_EQ(line.to, (PlainPoint{0, 0, line.from.z}));
    type("LINE\n0,0\n1,0\n\n"); // the ground again
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{0, 0}, {1, 0}}));
}

// They had landed on the ground behind these, as if they were flat. Places of the plan go on to count.
TEST_F(LineCommand, FiguresBeginOnThickObjects)
{
    const std::string table = "SOLID 0,0 5,0 0,5 5,5 \n", room = "PLINE 0,0 W 1 1 6,0 6,6 0,6 C\n",
                      block = "-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n5,0\n-1\n1\n0\n";
    const struct {
        std::string drawn;
        const char* style;
        PlainPoint seen;
        // The polyline is 1 wide, so its walls reach from -0.5 to 0.5 around y = 0.
        bool isMet = true; // else the ground below
    } cases[] = {{table, "2", {2, 3, 3}},
                 {table, "H", {2, 3, 3}},
                 {table, "H", {2, 0, 1}},
                 {table + block, "2", {2, 3, 3}},
                 {"CIRCLE 3,3 3\n", "2", {2, 3, 3}},
                 {"CIRCLE 3,3 3\n", "H", {3, 0, 1}},
                 {room, "2", {2, 0.2, 3}},
                 {room, "2", {2, 0.5, 1}, false}, // one looks through its walls at the floor
                 {room, "H", {2, -0.5, 1}}};
    for (const auto& c : cases) {
        newDrawing();
        // The thickness goes back to 0 before LINE starts, so that only the object to be met is
        // thick.
        type("THICKNESS 3\n" + c.drawn + "THICKNESS 0\n-VIEW SWISO\nUCS W\nZOOM E\nVSCURRENT " + c.style +
             "\nOSMODE 0\nLINE\n");
        const Pixel place = pixelOf(c.seen.x, c.seen.y, c.seen.z);
        move({place.x + 1, place.y});
        click(place);
        type("7,0\n\n");
        const PlainLine line = linesOf(database()).back();
        const double away =
            std::hypot(line.from.x - c.seen.x, line.from.y - c.seen.y, line.from.z - c.seen.z);
        // In the case that isn't met, the line has to begin elsewhere, so being near would be the
        // failure there.
        EXPECT_EQ(away < 0.1, c.isMet) << c.drawn << c.style << line;
        EXPECT_EQ(line.to, (PlainPoint{7, 0, line.from.z})) << c.drawn << c.style;
    }
}

// There is nothing under the pointer, or the frame behind the plate.
TEST_F(LineCommand, FiguresLieOnTheFaceWhoseHoleTheyBeginIn)
{
    type("OSMODE 4\nUCS X 75\nBOX 0,0 12,12 -1\nCYLINDER 3,6,1 1 -3\nCYLINDER 9,6,1 1 -3\n"
         "SUBTRACT 0,0\n\n3,6,1 9,6,1\n\nUCS World\nBOX 7,3,0 11,5,9\n"
         "-VPOINT -1,-2,0.5\nZOOM Extents\nVSCURRENT Conceptual\n");
    // The middle of a hole is 6 up the tilted plate, which in the world is 6 * cos 75 back and 6 *
    // sin 75 high.
    const double up = 6 * std::sin(75 * M_PI / 180), back = 6 * std::cos(75 * M_PI / 180);
    for (const double x : {3., 9.}) {
        type("CIRCLE\n");
        // The pointer passes over the rim first, so that the centre snap of OSMODE 4 finds the
        // hole before the click into its empty middle.
        move(pixelOf(x + 1, back, up)); // its edge
        click(pixelOf(x, back, up));
        // Group 210 is the circle's normal, and its Y is -sin 75 = -0.9659 if the circle lies on
        // the plate. On the front of the upright box behind the second hole it would be -1.
        type("1\n(princ (caddr (assoc 210 (entget (entlast)))))\n");
        EXPECT_TRUE(hasSaid("-0.9659")) << x;
    }
}

// Of the floor below a cut-out no line is seen near the pointer.
TEST_F(LineCommand, FiguresLieOnWhatIsSeenThroughAnOpening)
{
    for (const char* const floor : {"BOX 0,0,0 60,40,1\n", "PLANESURF 0,0,1 60,40\n"}) {
        // Each round clears the drawing and goes back to the top view, as the boxes are typed and
        // picked there.
        type("ERASE ALL \n-VIEW TOP\n" + std::string(floor) +
             "BOX 0,0,10 60,40,11\nBOX 15,10,9 45,30,12\nSUBTRACT 0,0,11\n\n15,10,12\n\n"
             "VPOINT -1,-1,1\nZOOM Extents\nVSCURRENT Conceptual\nOSMODE 0\nCIRCLE\n");
        // The line of sight from 40,30,1 towards the viewer passes the upper plate's top at
        // 30,20,11, which is inside the opening from 15,10 to 45,30.
        const Pixel seen = pixelOf(40, 30, 1);
        move({seen.x + 3, seen.y});
        click(seen);
        type("1\n(rtos (caddr (cdr (assoc 10 (entget (entlast))))) 2 1)\n");
        EXPECT_TRUE(hasSaid("\"1.0\"")) << floor << said();
    }
}

// A worktop is one whether or not it belongs to a block. Where nothing of it is seen, the floor is meant.
TEST_F(LineCommand, FiguresLieOnFacesWithinBlocks)
{
    // Turned by 90 degrees and moved to 9,1,5, the worktop covers x 1 to 9 and y 1 to 5, with its
    // top at 6. It sits in a block within a block and alone is on layer TOPS, so switching that
    // off hides nothing else.
    type("BOX 0,0,0 12,6,1\n-LAYER M TOPS\n\nBOX 0,0,0 4,8,1\n-LAYER S 0\n\n-BLOCK TOP\n0,0,0 L \n"
         "-INSERT TOP\n9,1,5 1 1 90\n-BLOCK KITCHEN\n0,0,0 L \n-INSERT KITCHEN\n0,0,0 1 1 0\n"
         "VSCURRENT Conceptual\nZOOM Extents\nOSMODE 0\n");
    // The height at which a circle clicked at this place comes to lie. The circle is erased again,
    // also because the later XCLIP picks the last object, which has to be the insert.
    const auto heightAt = [&](double x, double y) {
        const Pixel place = pixelOf(x, y, 0);
        type("CIRCLE\n");
        move({place.x + 3, place.y});
        move(place);
        click(place);
        type("0.5\n");
        said();
        type("(rtos (caddr (cdr (assoc 10 (entget (entlast))))) 2 1)\nERASE L \n");
        return said();
    };
    const auto expectHeight = [&](const char* height, double x) {
        const std::string told = heightAt(x, 3);
        EXPECT_NE(told.find(height), std::string::npos) << x << told;
    };
    expectHeight("\"6.0\"", 3);
    // Clipped to x 5 to 12, the worktop is cut away at 3, where the box below with its top at 1 is
    // met, but is still there at 7.
    type("XCLIP L  N R 5,0 12,6\n");
    expectHeight("\"1.0\"", 3);
    expectHeight("\"6.0\"", 7);
    type("-LAYER OFF TOPS\n\n");
    expectHeight("\"1.0\"", 7);
}

// The hip end of a roof: a window in it stands along the eaves, though a hip lies more level in the picture.
TEST_F(LineCommand, FiguresOnASlopeKeepToItsLevelEdge)
{
    type("3DFACE 10,0,0 10,8,0 6,4,4 \n\nVPOINT 1,1.5,1\nZOOM Extents\nVSCURRENT Conceptual\nLINE\n");
    const Pixel slope = pixelOf(9, 4, 1);
    move({slope.x + 5, slope.y});
    move(slope);
    click(slope);
    type("@1,0\n\n");
    const PlainLine line = linesOf(database()).back();
    // The eaves run along Y at x = 10, so a step along the face's X axis changes neither height
    // nor x. Along a hip both would change.
    EXPECT_NEAR(line.to.z, line.from.z, 1e-9);
    EXPECT_NEAR(line.to.x, line.from.x, 1e-9);
}

TEST_F(LineCommand, LeavesNoSystemOfAFaceBehindInAnotherTile)
{
    type("3DFACE\n0,0,0\n10,0,0\n10,0,10\n0,0,10\n\n-VPORTS\n2\nV\nVPOINT 1,-1,1\nZOOM E\n");
    const int tile = variable<int>(L"CVPORT");
    const Pixel face = pixelOf(2, 0, 3);
    // A column in whichever half of the screen the face isn't in, so that the click falls into the
    // other tile.
    const Pixel other{face.x < 500 ? 900 : 100, 300};
    type("LINE\n");
    move({face.x + 100, face.y});
    move(face);
    click(face);
    click(other); // makes that tile current
    EXPECT_NE(variable<int>(L"CVPORT"), tile);
    type("\n");
    set(L"CVPORT", tile);
    type("LINE\n0,0\n1,0\n\n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{0, 0}, {1, 0}}));
}
