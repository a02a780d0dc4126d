// Who clicks an arrow, a ring or a cube changes objects along it.
#include "support/lines.h"
#include "support/solids.h"
#include "support/VisualStyles.h"

#include "cursor/SnapMarker.h"
#include "database/coordinates.h"
#include "database/ZrDbLine.h"
#include "gizmos/ZrGzManager.h"
#include "gizmos/ZrTmManager.h"
#include "grips/grips.h"
#include "pal/messages.h"
#include "runtime/ZrPoint.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"

namespace
{
// Two lines in a slanting view, with their ends known, so that a test can click parts of a gizmo
// and compare lines() with moved(). SetUp turns OSMODE off, so that clicks are not drawn to the
// objects.
struct Gizmos : VisualStyles {
    void SetUp() override
    {
        VisualStyles::SetUp();
        set(L"OSMODE", 0);
        type("LINE 0,0 4,0 \nLINE 0,2,2 4,2,2 \n"); // the middle: 2,1,1
        type("VPOINT 1,-1,1\nZOOM -5,-5 9,8\n");
    }
    Pixel at(const ZrGePoint3d& world)
    {
        // The world point goes to display coordinates and from there to a pixel. Rows of a Pixel
        // count downwards, those of displayToPixel upwards, hence the turn: row 0 in a picture 600
        // high becomes 599.
        const ZrGePoint3d seen = GetCurVP()->cvwtd(world);
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        return {place.x, pictureHeight() - 1 - place.y};
    }
    // Of the gizmo, in lengths of an axis.
    Pixel part(double x, double y, double z)
    {
        // The length of an axis depends on the viewport, so 0.7 hits the arrow at whatever zoom.
        // There must be an active gizmo, as the pointer is not checked.
        const double unit = getActiveGizmo()->axisLength(*GetCurVP());
        return at(getActiveGizmo()->frame() * ZrGePoint3d(x * unit, y * unit, z * unit));
    }
    void clickPart(double x, double y, double z)
    {
        // The place is worked out once, before the pointer does anything, so that the move and the
        // click hit the same pixel even if the gizmo reacts to the first.
        const Pixel place = part(x, y, z);
        move(place);
        click(place);
    }
    Lines lines() const { return linesOf(database()); }
    // What lines() has to give once both lines of SetUp have gone by x, y and z.
    Lines moved(double x, double y, double z) const
    {
        return {{{x, y, z}, {4 + x, y, z}}, {{x, 2 + y, 2 + z}, {4 + x, 2 + y, 2 + z}}};
    }
};
} // namespace

TEST_F(Gizmos, LeaveLitWhatStaysPicked)
{
    type("VSCURRENT C\n3DMOVE ALL \n");
    // Takes the arrow along Z. The pointer then rests above the middle, and the number ends the
    // move; the lines must still be picked and lit.
    clickPart(0, 0, 0.7);
    move(at({2, 1, 3}));
    type("5\n");
    EXPECT_TRUE(hasPickedFirst());
    EXPECT_TRUE(pickedFirst().areShown());
}

TEST_F(Gizmos, MoveAlongAnAxisOrInAPlane)
{
    type("3DMOVE ALL \n");
    clickPart(0, 0, 0.7);
    // The middle lies at z = 1, so the pointer is below it and a plain 10 means -10.
    move(at({2, 1, -3}));
    type("10\n"); // to the side where the pointer is
    EXPECT_EQ(lines(), moved(0, 0, -10));
    for (const double side : {-3, 3}) {
        type("U\n3DMOVE ALL \n");
        clickPart(0, 0, 0.7);
        move(at({2, 1, side}));
        type("-10\n"); // a sign counts along the axis
        EXPECT_EQ(lines(), moved(0, 0, -10)) << side;
    }
    type("U\n3DMOVE ALL \n");
    clickPart(0.7, 0, 0);
    move(at({5, 1, 1}));
    // The gizmo stands at x = 2, so 7 gives a way of 5, and 9 and 3 are dropped.
    type("7,9,3\n"); // of a place only its share along the axis counts
    EXPECT_EQ(lines(), moved(5, 0, 0));
    type("U\n3DMOVE ALL \n");
    const double beside = 0.3 * getActiveGizmo()->axisLength(*GetCurVP());
    clickPart(0.3, 0.3, 0); // XY
    // The plane was taken at 2 + beside, 1 + beside, so this click is 1 further along X and 2
    // along Y. Pixels are whole, hence the tolerance of 0.1; Z does not leave the plane and can be
    // compared strictly.
    click(at({3 + beside, 3 + beside, 1}));
    EXPECT_NEAR(lines()[0].from.x, 1, 0.1);
    EXPECT_NEAR(lines()[0].from.y, 2, 0.1);
    EXPECT_NEAR(lines()[0].from.z, 0, 1e-9);
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_FALSE(getActiveGizmo());
    // While a part is held the coordinate system may be another; afterwards it has to be the
    // world's again.
    EXPECT_TRUE(csps->isWorld());
}

TEST_F(Gizmos, MoveNothingBeforeThePointerMoves)
{
    set(L"OSMODE", 4133); // the pointer is on the objects
    type("3DMOVE ALL \n");
    // Keeps the pixel for the second click. Both clicks hit the same place, so the way is zero,
    // although OSMODE is on here.
    const Pixel arrow = part(0.7, 0, 0);
    clickPart(0.7, 0, 0);
    click(arrow);
    EXPECT_EQ(lines(), moved(0, 0, 0));
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Gizmos, LeavePlacesToTheCommand)
{
    // Without a click on the gizmo the command takes a base point and a second point as usual:
    // from 1,1,0 to 2,3,4 is 1,2,4.
    type("3DMOVE ALL \n1,1,0\n2,3,4\n");
    EXPECT_EQ(lines(), moved(1, 2, 4));
    type("U\n3DMOVE ALL \n");
    // A click on the middle gives the base point 2,1,1, so the place 2,1,2 moves by 1 along Z.
    clickPart(0, 0, 0); // from its middle
    type("2,1,2\n");
    EXPECT_EQ(lines(), moved(0, 0, 1));
}

TEST_F(Gizmos, StandOnlyWhereTheyAreOfUse)
{
    // Starts the command on all objects and looks for a gizmo while it still asks. The answer has
    // to be read before cancel(), which ends the command and the gizmo with it.
    const auto isShownBy = [this](const char* command) {
        type(std::string(command) + " ALL \n");
        const bool isShown = getActiveGizmo();
        cancel();
        return isShown;
    };
    EXPECT_TRUE(isShownBy("3DMOVE"));
    EXPECT_FALSE(isShownBy("MOVE"));
    EXPECT_FALSE(isShownBy("SCALE"));
    set(L"GTDEFAULT", 1);
    EXPECT_TRUE(isShownBy("MOVE"));
    EXPECT_TRUE(isShownBy("ROTATE"));
    EXPECT_TRUE(isShownBy("SCALE"));
    set(L"GTDEFAULT", 0);
    // Seen from straight above, one axis points at the viewer, and not even the commands made for
    // gizmos show one.
    type("PLAN \n");
    for (const char* command : {"3DMOVE", "3DROTATE", "3DSCALE"})
        EXPECT_FALSE(isShownBy(command)) << command;
    type("3DROTATE ALL \n");
    // Drops what was said so far, so that the hint has to come after the base point to be found.
    said();
    type("0,0,0\n");
    EXPECT_TRUE(hasSaid("the view slants (VPOINT)")) << "above the question for the angle, where it is seen";
}

TEST_F(Gizmos, TurnRoundAnAxis)
{
    type("3DROTATE ALL \n0,0,0\n");
    clickPart(0, 0, 0);                             // no axis
    // The ring of X lies in the plane of Y and Z. Equal shares of 0.8 times the root of one half
    // give a point 0.8 from the middle, halfway between the two axes.
    clickPart(0, 0.8 * M_SQRT1_2, 0.8 * M_SQRT1_2); // X
    type("90\n");
    // A quarter turn round X takes y, z to -z, y, so 2,2 becomes -2,2.
    EXPECT_EQ(lines()[1], (PlainLine{{0, -2, 2}, {4, -2, 2}}));
    type("U\n3DROTATE ALL \n0,0,0\nX\n90\n"); // by its name
    EXPECT_EQ(lines()[1], (PlainLine{{0, -2, 2}, {4, -2, 2}}));
    type("U\n3DROTATE ALL \n0,0,0\n");
    clickPart(0.8 * M_SQRT1_2, 0.8 * M_SQRT1_2, 0); // Z
    // Two places give the angle between them, here from the direction of X to that of Y, 90
    // degrees.
    type("1,0\n0,1\n");                             // from here to there
    EXPECT_EQ(lines()[0], (PlainLine{{0, 0, 0}, {0, 4, 0}}));
    EXPECT_TRUE(csps->isWorld());
}

// What is typed has nothing to do with the pointer, nor with the plane in which that moves.
TEST_F(Gizmos, TakeNumbersAsTheyAreTyped)
{
    const PlainLine quarter{{0, -2, 2}, {4, -2, 2}};
    // The two resting places lie on opposite sides of the origin, and the results must be the same
    // for both.
    for (const ZrGePoint3d& rest : {ZrGePoint3d(0, 5, 3), ZrGePoint3d(0, -5, -3)}) {
        move(at(rest));
        type("3DROTATE ALL \n0,0,0\nX\n90\n");
        EXPECT_EQ(lines()[1], quarter);
        // The turn is given by two places, from the direction of Y to that of Z, which is 90
        // degrees round X.
        type("U\n3DROTATE ALL \n0,0,0\nX\n0,1,0\n0,0,1\n");
        EXPECT_EQ(lines()[1], quarter);
        type("U\n3DROTATE ALL \n0,0,0\nY\n90\n"); // Z goes to X
        // A quarter turn round Y takes x, y, z to z, y, -x, so 4,2,2 becomes 2,2,-4.
        EXPECT_EQ(lines()[1], (PlainLine{{2, 2, 0}, {2, 2, -4}}));
        type("U\nUCS Z 90\n3DROTATE ALL \n0,0,0\nX\n90\n"); // his own X, the world's Y
        EXPECT_EQ(lines()[1], (PlainLine{{2, 2, 0}, {2, 2, -4}}));
        // U takes back only the turn of the objects; the coordinate system has to be set back
        // separately, or the next round would start askew.
        type("U\nUCS W\n");
    }
    // ANGDIR 1 turns the sense of a typed angle round Z, but not that round X when it is chosen by
    // name.
    type("ANGDIR 1\n3DROTATE ALL \n0,0,0\nX\n90\n"); // as UCS X does
    EXPECT_EQ(lines()[1], quarter);
    type("U\n3DROTATE ALL \n0,0,0\nZ\n90\n"); // as ROTATE does
    EXPECT_EQ(lines()[0], (PlainLine{{0, 0, 0}, {0, -4, 0}}));
    type("U\nANGDIR 0\n3DMOVE ALL \n");
    clickPart(0, 0, 0.7);
    type("@0,0,3\n");
    EXPECT_EQ(lines(), moved(0, 0, 3));
}

TEST_F(Gizmos, ScaleWhatCanBeStretched)
{
    type("3DSCALE ALL \n0,0,0\n");
    clickPart(0.3, 0.3, 0); // XY
    type("3\n");
    // Only X and Y grow: 4 and 2 become 12 and 6, while z stays 2.
    EXPECT_EQ(lines()[1], (PlainLine{{0, 6, 2}, {12, 6, 2}}));
    // A text cannot be stretched one way. With one among the objects, taking the Z arrow scales
    // everything evenly, so x, y and z all grow by 3.
    type("U\nTEXT 9,9 1 0 A\n\n3DSCALE ALL \n0,0,0\n");
    clickPart(0, 0, 0.7);
    type("3\n");
    EXPECT_EQ(lines()[1], (PlainLine{{0, 6, 6}, {12, 6, 6}}));
    type("U\n3DSCALE ALL \n0,0,0\nAll\n3\n"); // by name
    EXPECT_EQ(lines()[1], (PlainLine{{0, 6, 6}, {12, 6, 6}}));
    // The text must be erased first, as L means the last object, which is then the second line.
    // Alone it can be stretched along X again.
    type("U\nERASE 9,9,0 \n3DSCALE L \n0,0,0\nX\n3\n");
    EXPECT_EQ(lines()[1], (PlainLine{{0, 2, 2}, {12, 2, 2}}));
}

// A plate, its hole and what stands on it stay together.
TEST_F(Gizmos, StretchCirclesAndSolidsWithTheRest)
{
    type("CIRCLE 5,2 1\nBOX 1,0 2,1 1\n3DSCALE ALL \n0,0,0\nX\n3\nLIST ALL \n");
    EXPECT_EQ(lines()[1], (PlainLine{{0, 2, 2}, {12, 2, 2}}));
    // The circle becomes an ellipse: its centre goes from 5 to 15 and its half axis along X from 1
    // to 3.
    EXPECT_TRUE(hasSaid("Center: X=15.0000  Y=2.0000  Z=0.0000\n        Major axis: 3.0000"));
    EXPECT_EQ(volumesOf(database()), Volumes{3});
    // Two steps back, as LIST ran after the scaling. With Copy the box of volume 1 stays beside
    // the stretched one of volume 3.
    type("U\nU\n3DSCALE ALL \n0,0,0\nX\nCopy\n3\n");
    EXPECT_EQ(volumesOf(database()), (Volumes{1, 3}));
    type("U\nTEXT 9,9 1 0 A\n\n3DSCALE ALL \n0,0,0\nX\n");
    EXPECT_TRUE(hasSaid("keep their proportions"));
    type("3\n");
    // An even scaling by 3 multiplies the volume by 3 * 3 * 3 = 27, although X was asked for.
    EXPECT_EQ(volumesOf(database()), Volumes{27});
}

TEST_F(Gizmos, ShowObjectsAsWiresWhereThatIsPossible)
{
    inCommand([&] { flat = add(L"Wireframe"); });
    const SpaceKernel kernel(flat);
    type("3DMOVE ALL \n");
    // The view is switched only for as long as the command runs, and cancelling must bring the
    // flat one back.
    EXPECT_TRUE(GetCurVP()->is3dZrGsView());
    cancel();
    EXPECT_FALSE(GetCurVP()->is3dZrGsView());
}

TEST_F(Gizmos, ChangeWithEnter)
{
    type("3DMOVE ALL \n");
    clickPart(0, 0, 0.7);
    // An empty answer while a part is held goes on to the next kind, from moving to turning to
    // scaling, without letting go of the axis.
    type("\n");
    EXPECT_TRUE(ZrGzRotate::cast(getActiveGizmo()));
    type("\n");
    EXPECT_TRUE(ZrGzScale::cast(getActiveGizmo()));
    type("2\n"); // along Z, from the middle
    // The middle is at z = 1, so a factor of 2 takes 0 to -1 and 2 to 3.
    EXPECT_EQ(lines(), (Lines{{{0, 0, -1}, {4, 0, -1}}, {{0, 2, 3}, {4, 2, 3}}}));
    type("U\n3DMOVE ALL \n");
    clickPart(0, 0, 0.7);
    move(at({2, 1, 5}));
    cancel();
    // The move was only shown under the pointer, so cancelling leaves the lines as they were.
    EXPECT_EQ(lines(), moved(0, 0, 0));
    EXPECT_TRUE(csps->isWorld());
}

TEST_F(Gizmos, AreDraggedWithTheButtonDown)
{
    type("3DMOVE ALL \n");
    const Pixel arrow = part(0, 0, 0.7);
    move(arrow);
    // Pressing on the arrow and letting go 100 pixels higher is a whole move, without a second
    // click. How far depends on the zoom, so only the direction is checked.
    drag(arrow, {arrow.x, arrow.y - 100});
    EXPECT_GT(lines()[0].from.z, 1);
    EXPECT_EQ(lines()[0].from.x, 0);
    EXPECT_EQ(prompt(), "Command: ");
}

// They begin a command by its name, which nobody typed.
TEST_F(Gizmos, ShowOnlyWhatTheyAsk)
{
    type("ERASE ALL \nBOX 0,0,0 4,4,4\nVSCURRENT C\n");
    click(at({4, 0, 2}));
    // Forgets what was said before, so that shown below holds only the move itself.
    said();
    clickPart(0, 0, 0.7);
    move(at({2, 2, 5}));
    type("3\n");
    const std::string shown = said();
    EXPECT_NE(shown.find("** MOVE **"), std::string::npos) << shown;
    EXPECT_EQ(shown.find("ZRGZ"), std::string::npos) << shown;
}

TEST_F(Gizmos, HaveMenus)
{
    // Opens the menu of the gizmo with a right click. The answer has to be laid ready by expect()
    // beforehand, because the menu asks for it during the click.
    const auto choose = [this](GizmoItem item) {
        const Pixel arrow = part(0, 0, 0.7);
        expect(L"menu", static_cast<int>(item));
        move(arrow);
        click(arrow, MouseButton::Right);
    };
    type("3DMOVE ALL \n");
    choose(GizmoItem::Relocate);
    type("1,1,1\n");
    EXPECT_EQ(getActiveGizmo()->position(), ZrGePoint3d(1, 1, 1));
    // An axis from the menu counts as taken by a click, so the pointer beside it and a number
    // finish the move.
    choose(GizmoItem::Y);
    move(at({1, 9, 1}));
    type("3\n");
    EXPECT_EQ(lines(), moved(0, 3, 0));
    type("U\n3DMOVE ALL \n");
    clickPart(0, 0, 0.7);
    type("B\nGM\n5,5,5\n"); // without a menu; nothing else moves
    EXPECT_EQ(lines(), moved(0, 0, 0));
    EXPECT_EQ(prompt(), "Command: ");
    type("3DMOVE ALL \n");
    choose(GizmoItem::Realign);
    // An origin, a point along the new X and one on the side of the new Y. The gizmo's X now runs
    // along the world's Y, so a move of 3 along X shifts the lines by 0,3,0.
    type("0,0,0\n0,1,0\n-1,0,0\n");
    choose(GizmoItem::X);
    move(at({0, 9, 0}));
    type("3\n");
    EXPECT_EQ(lines(), moved(0, 3, 0));
}

TEST_F(Gizmos, AreTurnedAndReplacedByTheirMenus)
{
    const auto choose = [this](GizmoItem item) {
        const Pixel arrow = part(0, 0, 0.7);
        expect(L"menu", static_cast<int>(item));
        move(arrow);
        click(arrow, MouseButton::Right);
    };
    type("UCS Z 90\n3DMOVE ALL \n");
    // A turned coordinate system alone does not turn the gizmo; it starts along the world's axes
    // until the menu aligns it.
    EXPECT_EQ(getActiveGizmo()->axis(0), ZrGeVector3d::kXAxis);
    choose(GizmoItem::AlignWithUcs); // while a place is asked for
    EXPECT_EQ(getActiveGizmo()->axis(0), ZrGeVector3d::kYAxis);
    choose(GizmoItem::X);
    choose(GizmoItem::AlignWithWorld); // ends what follows along X
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(lines(), moved(0, 0, 0));
    type("3DMOVE ALL \n");
    EXPECT_EQ(getActiveGizmo()->axis(0), ZrGeVector3d::kXAxis);
    choose(GizmoItem::Rotate);
    EXPECT_EQ(prompt(), "Command: ");
    // Choosing another kind ends the running move and is remembered as the kind to show from then
    // on.
    EXPECT_EQ(variable<int>(L"DEFAULTGIZMO"), 1);
    set(L"DEFAULTGIZMO", 0);
}

TEST_F(Gizmos, StandAtPickedObjectsInViewsInSpace)
{
    const SpaceKernel kernel(shaded);
    // Picks the first object in model space, the line from 0,0,0 to 4,0,0, without a command. Its
    // middle is 2,0,0.
    const auto pickFirstLine = [this] {
        SSet first;
        first.add(zrdbSpaceOf(database()->modelSpaceId())->first());
        inApplication([&] { pickedFirst().replaceAndTell(first); });
    };
    pickFirstLine();
    // In a flat view nothing stands at picked objects; the same pick in the shaded view shows the
    // gizmo.
    EXPECT_FALSE(getActiveGizmo());
    ASSERT_EQ(show(shaded), Zorv::eOk);
    pickFirstLine();
    ASSERT_TRUE(ZrGzMove::cast(getActiveGizmo()));
    EXPECT_EQ(getActiveGizmo()->position(), ZrGePoint3d(2, 0, 0));
    set(L"DEFAULTGIZMO", 2);
    // The variable acts at once on what is already picked: 2 exchanges the gizmo, 3 takes it away,
    // and 0 brings it back to the same place.
    EXPECT_TRUE(ZrGzScale::cast(getActiveGizmo()));
    set(L"DEFAULTGIZMO", 3);
    EXPECT_FALSE(getActiveGizmo());
    set(L"DEFAULTGIZMO", 0);
    EXPECT_EQ(getActiveGizmo()->position(), ZrGePoint3d(2, 0, 0));
    type("3DMOVE\n");
    // Chooses the X part directly instead of by a click.
    getActiveGizmo()->makeHot(ZrGzTransform::kX);
    type("0,0\n1,0\n");
    EXPECT_EQ(documentSelections()->picked.count(), 1); // to go on with
    key(zr::Key::Escape);
    EXPECT_FALSE(getActiveGizmo());
    EXPECT_EQ(show(flat), Zorv::eOk);
}

// A tool of a module moves one end alone.
TEST_F(Gizmos, AreLentByToolsThatChangeObjectsInTheirWay)
{
    // Names one line as its object and applies the matrix of the gizmo to the end point alone. It
    // counts how often its gizmo goes away, so that the test sees each move end once.
    struct EndTool : ZrTmTool {
        ZrArray<ZrDbObjectId> entities() const override { return {line}; }
        ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
        bool worldDraw(ZrGiWorldDraw*) override { return true; }
        bool transformEntity(ZrDbEntity* entity, const ZrDbObjectId& original,
                             const ZrGeMatrix3d& matrix) override
        {
            EXPECT_EQ(original, line);
            auto* const changed = ZrDbLine::cast(entity);
            return changed->setEndPoint(matrix * changed->endPoint()) == Zorv::eOk;
        }
        void onGizmoHidden(ZrGzGizmo*) override { ++ends; }
        ZrDbObjectId line;
        int ends = 0;
    };
    EndTool tool;
    // Must be set before show(), because entities() hands out this id.
    tool.line = ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first());
    inApplication([&] {
        EXPECT_TRUE(tool.show());
        EXPECT_FALSE(tool.showGizmoAt(ZrGzMove::GizmoName(), {4, 0, 0})) << "no faces are shown";
    });
    // The tool may show a gizmo only where faces are shaded, so the refusal above turns into
    // success after this.
    type("VSCURRENT C\n");
    inApplication([&] { ASSERT_TRUE(tool.showGizmoAt(ZrGzMove::GizmoName(), {4, 0, 0})); });
    clickPart(0, 0, 0.7);
    move(at({4, 0, 3}));
    type("2\n");
    // The pointer is above the end, so 2 goes upwards: 4,0,0 becomes 4,0,2, while the start stays.
    EXPECT_EQ(lines()[0], (PlainLine{{0, 0, 0}, {4, 0, 2}}));
    EXPECT_EQ(tool.ends, 1);
    // The gizmo has gone with the finished move, so there is nothing left to hide.
    EXPECT_FALSE(tool.hideGizmo());
    // The tool lives in this function, so it is taken down before it ends.
    inApplication([&] { tool.hide(); });
    type("U\nVSCURRENT 2\n");
}

namespace
{
// In a view that the program shades itself.
struct GizmosOnBodies : Drafting {
    // Turns the row over as a Pixel counts from the top, while displayToPixel counts from the
    // bottom.
    Pixel at(const ZrGePoint3d& world)
    {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(world);
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        return {place.x, pictureHeight() - 1 - place.y};
    }
};
} // namespace

TEST_F(GizmosOnBodies, LeaveTheSquaresToClicks)
{
    set(L"SOLIDHIST", 1);
    type("BOX 0,0,0 4,4,4\nVPOINT 1,-1,1\nZOOM -8,-8 12,12\nVSCURRENT C\n");
    set(L"SOLIDHIST", 0);
    const ZrGePoint3d square(2, 0, 2); // in the middle of a side
    // Picks the whole box by an edge, away from the square. The pointer then has to rest on the
    // square for a while before the gizmo comes there.
    click(at({4, 0, 2}));
    move(at(square));
    wait(500);
    ASSERT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo(square));
    said();
    // Square and gizmo are now at the same place, and the click has to go to the square, which
    // starts STRETCH.
    click(at(square));
    EXPECT_TRUE(hasSaid("STRETCH"));
    type("\x1b\x1b");

    set(L"SOLIDHIST", 1);
    type("ERASE ALL\n\nBOX 0,0,0 4,1,4\n");
    set(L"SOLIDHIST", 0);
    click(at({4, 0, 2}));
    move(at(square));
    wait(500);
    ASSERT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo(square));
    said();
    // This is the middle of the far side of a box only 1 deep, so its square lies on the gizmo's Y
    // axis and must win there too.
    click(at({2, 1, 2})); // on the gizmo's axis
    EXPECT_TRUE(hasSaid("STRETCH"));
}

// The gizmo has stood there since the face was picked.
TEST_F(GizmosOnBodies, LeaveClicksToTheSquaresOfFaces)
{
    enum { Faces = 3 };
    set(L"OSMODE", 0);
    type("BOX 0,0,0 4,4,4\nVPOINT 1,-1,1\nZOOM -8,-8 12,12\nVSCURRENT C\n");
    set(L"SUBOBJSELECTIONMODE", Faces);
    // Beside the middle 4,2,2 of the face, where its square and the gizmo will stand.
    click(at({4, 3, 1}));
    const ZrGePoint3d square(4, 2, 2);
    ASSERT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo(square));
    move(at(square));
    wait(500);
    said();
    click(at(square));
    EXPECT_TRUE(hasSaid("STRETCH"));
    move(at({6, 2, 3})); // beside the way of the face
    type("2\n");
    // The face moves only along its normal, so the pointer's height of 3 doesn't count: 4 + 2 = 6.
    EXPECT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo({6, 2, 2}));

    // A number goes outwards where the pointer stands still, and where it is on the other side.
    type("\x1b\x1b");
    // The box is 6 long by now, so the middle of its front is at x = 3.
    click(at({3, 0, 1}));
    const ZrGePoint3d front(3, 0, 2);
    ASSERT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo(front));
    move(at(front));
    wait(500);
    click(at(front));
    type("2\n");
    const ZrGePoint3d pulled(3, -2, 2);
    ASSERT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo(pulled));
    move(at(pulled));
    wait(500);
    click(at(pulled));
    // The pointer is behind the front, inside the box, and a plain 1 still pulls it outwards from
    // -2 to -3. This differs from the arrows of 3DMOVE, where the pointer gives the side.
    move(at({3, 3, 2}));
    type("1\n");
    EXPECT_TRUE(getActiveGizmo() && getActiveGizmo()->position().isEqualTo({3, -3, 2}));
}

TEST_F(GizmosOnBodies, StandAtWhatIsPicked)
{
    const auto gizmoAt = [&](const ZrGePoint3d& world) {
        return getActiveGizmo() && getActiveGizmo()->position().isEqualTo(world);
    };
    set(L"OSMODE", 0);
    type("BOX 0,0,0 4,4,4\nVPOINT 1,-1,1\nZOOM -8,-8 12,12\n");
    click(at({4, 0, 2}));
    EXPECT_FALSE(getActiveGizmo());
    key(zr::Key::Escape);
    type("VSCURRENT C\n");
    click(at({4, 0, 2}));
    ASSERT_TRUE(gizmoAt({2, 2, 2}));
    const Pixel middle = at({2, 2, 2});
    move(middle);
    // Dragging the middle carries the gizmo alone. The pick further down finds it at 2,2,2 again,
    // so the box has not moved.
    drag(middle, at({0, 0, 0}));
    const ZrGePoint3d taken = getActiveGizmo()->position();
    EXPECT_FALSE(gizmoAt({2, 2, 2}));
    // The place it was carried to must outlast a renewal of the grips; it is forgotten only once
    // the selection ends.
    inApplication(renewGrips); // as whatever changes the picture does
    EXPECT_TRUE(gizmoAt(taken));
    key(zr::Key::Escape);
    click(at({4, 0, 2}));
    EXPECT_TRUE(gizmoAt({2, 2, 2})); // as at first
    key(zr::Key::Escape);

    enum { Edges = 2, Faces = 3 };
    set(L"SUBOBJSELECTIONMODE", Faces);
    set(L"DEFAULTGIZMO", 3);
    click(at({4, 3, 1}));
    EXPECT_FALSE(getActiveGizmo());
    move(at({9, 9, 9})); // the face stays the one that was picked
    set(L"DEFAULTGIZMO", 0);
    EXPECT_TRUE(gizmoAt({4, 2, 2}));
    key(zr::Key::Escape);
    set(L"SUBOBJSELECTIONMODE", Edges);
    click(at({4, 0, 1}));
    click(at({4, 4, 1}));
    // The middles of the two edges are 4,0,2 and 4,4,2. With GRIPSUBOBJMODE at 0 the gizmo goes to
    // the middle of both, 4,2,2.
    EXPECT_TRUE(gizmoAt({4, 0, 2})); // the first part holds it
    set(L"GRIPSUBOBJMODE", 0);
    inApplication(renewGrips);
    EXPECT_TRUE(gizmoAt({4, 2, 2}));
    set(L"GRIPSUBOBJMODE", 1);
    set(L"SUBOBJSELECTIONMODE", 0);
    key(zr::Key::Escape);
    set(L"DEFAULTGIZMO", 2);
    type("3DMOVE ALL \n");
    cancel();
    // Starting 3DMOVE makes moving the kind to show, even if the command is cancelled.
    EXPECT_EQ(variable<int>(L"DEFAULTGIZMO"), 0);
}

TEST_F(GizmosOnBodies, StandOnRoundWallsAlsoWhereALineRunsDownThem)
{
    type("CYLINDER 0,0,0 4 4\nVPOINT 1,-1,1\nZOOM -8,-8 12,12\nVSCURRENT C\n");
    set(L"SUBOBJSELECTIONMODE", 3);
    // All three places lie on the wall of radius 4, as 3 * 3 + 7 = 16, and at half its height.
    for (const ZrGePoint3d& place :
         {ZrGePoint3d(3, -std::sqrt(7), 2), ZrGePoint3d(4, 0, 2), ZrGePoint3d(0, -4, 2)}) {
        click(at(place));
        EXPECT_TRUE(getActiveGizmo()) << place.x;
        type("\x1b\x1b");
    }
    set(L"SUBOBJSELECTIONMODE", 0);
}

TEST_F(GizmosOnBodies, GoOnWithTheFaceThatTheyHavePulled)
{
    set(L"OSMODE", 0);
    type("BOX 0,0,0 4,4,4\nVPOINT 1,-1,1\nZOOM -8,-8 12,12\nVSCURRENT C\nFILLETEDGE R 1 4,0,2\n\n\n");
    set(L"SUBOBJSELECTIONMODE", 3);
    click(at({4, 3, 1}));
    ASSERT_TRUE(getActiveGizmo());
    // Kept to measure from, since the gizmo goes along with the face.
    const ZrGePoint3d before = getActiveGizmo()->position();
    const ZrGePoint3d arrow = before + ZrGeVector3d(0.7 * getActiveGizmo()->axisLength(*GetCurVP()), 0, 0);
    move(at(arrow));
    click(at(arrow));
    move(at(arrow + ZrGeVector3d(2, 0, 0)));
    // The words beside the pointer have to be read before the click, which ends the pull that they
    // describe.
    const ZrString tip = currentSnapMarker()->words();
    click(at(arrow + ZrGeVector3d(2, 0, 0)));
    ASSERT_TRUE(getActiveGizmo());
    const ZrGeVector3d way = getActiveGizmo()->position() - before; // the gizmo stands on what is selected
    // The pull goes from pixel to pixel, so 2 is met only roughly. The words must nevertheless
    // name the exact way that the face went, so they are compared with way.x and not with 2.
    EXPECT_NEAR(way.x, 2, 0.1);
    EXPECT_NEAR(std::hypot(way.y, way.z), 0, 1e-6);
    EXPECT_NE(tip.find(ZrString::format(L" %.12q0 <", way.x)), ZrString::npos) << zr::toUtf8(tip);
    key(zr::Key::Escape);
    set(L"SUBOBJSELECTIONMODE", 0);
}
