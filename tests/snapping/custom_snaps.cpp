/*
 * Checks object snaps by the places they finally give. The tests type a command, put the pointer
 * on a pixel and read the end of the last line drawn, or look at the picture. Modules join in by
 * two ways: a custom mode, which asks an extension attached to the entity's class for points, or
 * an entity class that answers for itself. Mode and extension are registered separately by pointer
 * to local objects, so both have to be removed before a test returns.
 */
#include "database/custom_snaps.h"

#include "support/Drafting.h"
#include "support/lines.h"

#include "application/current_drawing.h"
#include "database/curves/snap_points.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiWorldDraw.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/queue.h"
#include "regeneration/append.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

namespace
{

// Snaps to the first quarter of lines.
struct QuarterInfo : ZrDbCustomOsnapInfo {
    // For a line from 1,1 to 9,1 this adds 3,1. Other entities are declined.
    Zorv::ErrorStatus getOsnapInfo(ZrDbEntity* entity, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                   const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&) override
    {
        const ZrDbLine* const line = ZrDbLine::cast(entity);
        if (!line)
            return Zorv::eNotApplicable;
        points.append(line->startPoint() + (line->endPoint() - line->startPoint()) / 4);
        return Zorv::eOk;
    }
};

// Counts how often it is drawn, which tells a test whether the marker was shown. The count is
// above zero after the increment, so drawing reports true.
struct Glyph : ZrGiGlyph {
    ZrGePoint3d place;
    int drawn = 0;
    Zorv::ErrorStatus setLocation(const ZrGePoint3d& location) override
    {
        place = location;
        return Zorv::eOk;
    }
    bool subWorldDraw(ZrGiWorldDraw*) override { return ++drawn; }
};

// Joins the name that users type to the class under which the extension is looked up. The glyph is
// mutable because glyph() is const and yet hands out a pointer for drawing.
struct QuarterMode : ZrDbCustomOsnapMode {
    mutable Glyph figure;
    const wchar_t* localModeString() const override { return L"QUARter"; }
    const wchar_t* globalModeString() const override { return L"QUARter"; }
    const ZrRxClass* entityOsnapClass() const override { return ZrDbCustomOsnapInfo::desc(); }
    ZrGiGlyph* glyph() const override { return &figure; }
    const wchar_t* tooltipString() const override { return L"Quarter"; }
};

} // namespace

// Of a module: its middle is where its author says.
class Plank : public ZrDbEntity
{
    ZR_RX_MEMBERS(Plank)

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        const ZrGePoint3d ends[] = {{1, 1, 0}, {9, 1, 0}};
        draw->geometry().polyline(2, ends);
        return true;
    }
    // The same segment as the one drawn. It lets end points be found without an answer for them in
    // subGetOsnapPoints.
    Zorv::ErrorStatus subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override
    {
        edges.push_back(std::make_unique<ZrGeLineSeg3d>(ZrGePoint3d(1, 1, 0), ZrGePoint3d(9, 1, 0)));
        return Zorv::eOk;
    }
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                        const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                        const ZrGeMatrix3d&) const override
    {
        // 3,2 lies neither on the drawn line nor at its middle 5,1, so no general rule could give
        // it by chance. Other modes succeed without adding a point.
        if (mode == zr::SnapCentre)
            points.append({3, 2, 0});
        return Zorv::eOk;
    }
};

ZR_RX_CLASS(Plank, L"ZrDbEntity", zrrxInstantiateClass<Plank>)

// A box, also in a block, seen from the right, the front and above. The pointer is on a face, away from
// edges.
TEST_F(Drafting, SnapsToFacesOfSolids)
{
    type("VPOINT 1,-1,1\nBOX 0,0 4,4\n4\nZOOM E\nOSMODE 0\n");
    const auto pixelOf = [](double x, double y, double z) {
        const ZrGePoint3d seen = GetCurVP()->cvltd({x, y, z});
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        // Rows are counted from the opposite edge here, so row 0 becomes 799.
        return Pixel{place.x, 799 - place.y};
    };
    // The line comes from 9,9,9. Its perpendicular to the top meets the plane at 9,9,4, outside
    // the box, so the foot isn't confined to the face. The last case has no snap and gives the
    // place under the pointer.
    const struct {
        const char* typed;
        Pixel pointer;
        PlainPoint expected;
    } cases[] = {
        {"-3DOSNAP ZCEN\n", pixelOf(4, 1, 1), {4, 2, 2}},
        {"-3DOSNAP ZPER\n", pixelOf(1, 3, 4), {9, 9, 4}},
        {"-3DOSNAP ZVERT\n", pixelOf(4, 0.1, 0), {4, 0, 0}},
        {"-3DOSNAP OFF\nUCSDETECT 0\n", pixelOf(4, 2, 0), {4, 2, 0}},
    };
    // Goes through the cases twice, first with the plain box and then with the same box as a
    // block, which must give the same places.
    for (std::size_t i = 0; i < 2 * std::size(cases); ++i) {
        const auto& c = cases[i % std::size(cases)];
        if (i == std::size(cases))
            type("ERASE ALL \nBOX 0,0 4,4\n4\n-BLOCK CUBE\n0,0,0 L \n-INSERT CUBE\n0,0,0 1 1 0\n");
        type(c.typed);
        type("LINE 9,9,9\n");
        click(c.pointer);
        type("\n");
        const PlainPoint end = linesOf(database()).back().to;
        // The tenth character is the O of OFF in the case without a snap, which is exact only to a
        // pixel.
        EXPECT_LT(std::hypot(end.x - c.expected.x, end.y - c.expected.y, end.z - c.expected.z),
                  c.typed[9] == 'O' ? 0.1 : 1e-9)
            << c.typed << end.x << " " << end.y << " " << end.z;
    }
    EXPECT_EQ(variable<int>(L"3DOSMODE"), 0);
}

// The pointer is on the side that is seen.
TEST_F(Drafting, SnapsToBentFacesOfSolids)
{
    type("UCS W OSMODE 0\n-VIEW FRONT UCS W ZOOM C 0,0,0 16\n"); // 50 pixels a unit
    // The click lies at x 1 and z 1. On the cylinder of radius 2 the nearest place there has y =
    // -√(4 - 1). The perpendicular starts at 6,-8,0.5, which is 10 from the axis, so its foot is a
    // fifth of the way out: 1.2,-1.6,0.5. The cone's surface is 8 - z from its axis, which puts
    // the foot at a radius of 8.75 and z -0.75. The block is moved and turned so that the pipe
    // ends up around the origin again.
    const struct {
        const char *solid, *snap;
        PlainPoint expected;
    } cases[] = {{"CYLINDER 0,0,-2 2 4\n", "ZNEA", {1, -std::sqrt(3.), 1}},
                 {"CYLINDER 0,0,-2 2 4\n", "ZCEN", {0, 0, 0}},
                 {"CYLINDER 0,0,-2 2 4\n", "ZPER", {1.2, -1.6, 0.5}},
                 {"SPHERE 0,0,0 2\n",
                  "ZPER",
                  {2 * 6 / std::sqrt(100.25), -2 * 8 / std::sqrt(100.25), 1 / std::sqrt(100.25)}},
                 {"CONE 0,0,-8 16 16\n", "ZPER", {5.25, -7, -0.75}},
                 {"CYLINDER 0,0,-2 2 4\n-BLOCK PIPE\n5,0,0 L \n-INSERT PIPE\n0,5,0 1 1 90\n",
                  "ZPER",
                  {1.2, -1.6, 0.5}}};
    for (const auto& c : cases) {
        type(std::string("ERASE ALL \n") + c.solid + "-3DOSNAP " + c.snap + "\nLINE 6,-8,0.5\n");
        click({650, 350});
        type("\n");
        const PlainPoint end = linesOf(database()).back().to;
        // Only the nearest place depends on the exact pixel; the others are the same anywhere on
        // the face.
        EXPECT_LT(std::hypot(end.x - c.expected.x, end.y - c.expected.y, end.z - c.expected.z),
                  c.snap[1] == 'N' ? 0.05 : 0.001) // half a pixel
            << c.solid << c.snap << end.x << " " << end.y << " " << end.z;
    }
    type("-3DOSNAP OFF\n");
}

TEST_F(Drafting, SnapsWhereModulesFindPlaces)
{
    QuarterInfo info;
    QuarterMode mode;
    ZrDbCustomOsnapManager& manager = *zrdbCustomOsnapManager();
    // The extension hangs on the class of lines, so all lines answer to it, while other entities
    // have none.
    ZrDbLine::desc()->addX(ZrDbCustomOsnapInfo::rxInit(), &info);
    ASSERT_EQ(manager.addCustomOsnapMode(&mode), Zorv::eOk);
    EXPECT_EQ(manager.addCustomOsnapMode(&mode), Zorv::eDuplicateRecord);

    const auto pixelOf = [](double x, double y) {
        const ZrGePoint3d seen = GetCurVP()->cvltd({x, y, 0});
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        return Pixel{place.x, 799 - place.y};
    };
    set(L"OSMODE", 0);
    type("LINE 1,1 9,1 \n");
    // The second case shows that a word typed for one point doesn't last, the third that a running
    // snap does.
    const struct {
        const char* before; // the request
        const char* word;   // for this point
        bool isFound;
    } cases[] = {{"", "_quarter\n", true},
                 {"", "", false},
                 {"-OSNAP quarter\n", "", true},
                 {"-OSNAP OFF\n", "", false}};
    for (const auto& c : cases) {
        type(c.before);
        type(std::string("LINE 3,8\n") + c.word);
        // The marker appears while the pointer rests, so the picture is made before the click.
        move(pixelOf(5, 1));
        picture();
        EXPECT_EQ(mode.figure.drawn > 0, c.isFound);
        click(pixelOf(5, 1));
        type("\n");
        EXPECT_EQ(linesOf(database()).back().to == (PlainPoint{3, 1}), c.isFound) << c.before << c.word;
        // Takes back the test line, so the next case again finds just the one from 1,1 to 9,1.
        type("U\n");
        mode.figure.drawn = 0;
    }
    set(L"OSMODE", 4133);
    EXPECT_EQ(manager.removeCustomOsnapMode(&mode), Zorv::eOk);
    ZrDbLine::desc()->delX(ZrDbCustomOsnapInfo::desc());
}

TEST_F(Drafting, SnapsWhereObjectsOfModulesSay)
{
    // The class has to be registered before a Plank can be made.
    Plank::rxInit();
    inCommand([] {
        auto* const plank = new Plank;
        setEntityDefaultProps(plank);
        EXPECT_EQ(apndrZrDbEntity(plank), Zorv::eOk);
    });
    type("(osnap '(4 1 0) \"CEN\")\n");
    EXPECT_TRUE(hasSaid("(3.0 2.0 0.0)"));
    // From 4,1 the end at 1,1 is 3 away and the other one 5.
    type("(osnap '(4 1 0) \"END\")\n"); // of its edge
    EXPECT_TRUE(hasSaid("(1.0 1.0 0.0)"));
}

// The search for a crossing is given up where the pointer goes on meanwhile.
TEST_F(Drafting, SnapsToTheCrossingWhereAHastyPointerStops)
{
    // Plays a user who moves on during the search. It is asked for lines while snaps are being
    // looked for, takes its time, and posts one pointer move if a place is waiting. It adds no
    // points, so it can't change the result itself.
    struct Hurry : ZrDbCustomOsnapInfo {
        std::optional<Pixel> next;
        Zorv::ErrorStatus getOsnapInfo(ZrDbEntity*, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                       const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>&, ZrArray<int>&) override
        {
            zr::sleep(5);
            // Emptied as it is read, or the search started by the posted move would post another
            // one. The message carries x in the low 16 bits and y above them.
            if (const std::optional<Pixel> place = std::exchange(next, {}))
                zr::postMessage(ZrApViewImp::getImp(curView())->windowHandle(), zr::WindowMessage::MouseMove,
                                0, place->x | (place->y << 16));
            return Zorv::eOk;
        }
    } info;
    QuarterMode mode;
    ZrDbLine::desc()->addX(ZrDbCustomOsnapInfo::rxInit(), &info);
    ASSERT_EQ(zrdbCustomOsnapManager()->addCustomOsnapMode(&mode), Zorv::eOk);
    // Four lines meet at 5,5. The custom mode runs beside the intersection snap so that Hurry is
    // asked at all.
    type("ZOOM C 5,5 10\nLINE 1,1 9,9 \nLINE 1,9 9,1 \nLINE 5,1 5,9 \nLINE 1,5 9,5 \n"
         "-OSNAP int,quarter\nLINE 0,0\n");
    const auto pictureAt = [&](Pixel place) {
        move(place);
        wait(50);
        return picture();
    };
    // The last two are close to the crossing and one pixel apart in each direction.
    const Pixel away{300, 200}, there{603, 402}, beside{602, 401};
    for (const Pixel last : {there, beside}) {
        // No move is waiting yet, so this is the picture of an undisturbed search.
        const Imvel::Image wanted = pictureAt(last);
        EXPECT_NE(pictureAt(away), wanted);
        // The search at there is now interrupted by a move to last. The picture must be the same
        // as if the pointer had gone to last directly, even where last is the very same pixel.
        info.next = last;
        EXPECT_EQ(pictureAt(there), wanted);
    }
    // Ends the LINE that has been waiting for its second point all along.
    cancel();
    set(L"OSMODE", 4133);
    zrdbCustomOsnapManager()->removeCustomOsnapMode(&mode);
    ZrDbLine::desc()->delX(ZrDbCustomOsnapInfo::desc());
}
