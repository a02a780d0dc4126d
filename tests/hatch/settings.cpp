// What the settings of new hatches make of hatches, and hatches that are drawn instead of picked.
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_band.h"
#include "hatch/hatch_settings.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "support/CurveDrafting.h"

using std::numbers::pi;

namespace
{
// Fixture for the tests below. They type settings as a user would, then run hatch code through
// inCommand and compare areas or variables with numbers worked out by hand.
class Hatching : public CurveDrafting
{
protected:
    // Runs after a failed assertion too, so the path and island settings typed by a test are put
    // back either way. It comes before the base TearDown because type() works through the base
    // fixture.
    void TearDown() override
    {
        type("HPDRAWMODE A\nHPPATHWIDTH 0.25\nHPPATHALIGNMENT C\nHPISLANDDETECTION 1\n");
        CurveDrafting::TearDown();
    }

    // Yields −1 both for no hatch and for a hatch whose area can't be computed. No real area is
    // negative, so a test can expect −1 to mean that nothing was filled.
    static double areaOf(const ZrDbHatch* hatch)
    {
        double area = -1;
        return hatch && hatch->getArea(area) == Zorv::eOk ? area : -1;
    }
    static double areaOf(ZrDbObjectId id) { return areaOf(ZrDbObjectPointer<ZrDbHatch>(id).object()); }
};
} // namespace

TEST_F(Hatching, PatternNamesAreThoseThatFilesHave)
{
    // The temporary stream closes at the end of this statement, so the pattern is on disk before
    // the loop looks it up as Custom.
    std::ofstream("own_pattern.pat") << "*OWN_PATTERN\n0,0,0,0,1\n";
    // Case doesn't matter, a leading _ or * is accepted, and a style such as Outer may follow a
    // comma. An unknown or empty style makes the whole name invalid.
    const std::pair<const wchar_t*, int> names[] = {
        {L"Solid", PatternKind::Solid},         {L"_SOLID", PatternKind::Solid},
        {L"u", PatternKind::UserDefined},       {L"_USER", PatternKind::UserDefined},
        {L"ansi31", PatternKind::Predefined},   {L"*ANSI31,Outer", PatternKind::Predefined},
        {L"own_pattern", PatternKind::Custom},  {L"ANSI31,X", PatternKind::Invalid},
        {L"ANSI31,", PatternKind::Invalid},     {L"", PatternKind::Invalid},
        {L"no_such_one", PatternKind::Invalid},
    };
    for (const auto& [name, kind] : names)
        EXPECT_EQ(ZrHatchPatternAcquisition::valid_hpname(name), kind) << ZrString(name).c_str();
    std::filesystem::remove("own_pattern.pat");

    EXPECT_EQ(variable<std::string>(L"HPNAME"), "ANSI31");
    // The refused name must leave the old value in place.
    type("HPNAME no_such_one\n");
    cancel();
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "ANSI31");
    // The part after the comma goes to HPISLANDDETECTION (ignore gives 2), and only the pattern
    // name is kept, in capitals.
    type("HPNAME dots,ignore\n");
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "DOTS");
    EXPECT_EQ(variable<int>(L"HPISLANDDETECTION"), 2);
    EXPECT_EQ(variable<std::string>(L"HPLASTPATTERN"), "DOTS");
    type("HATCH _P\n_S\n\n");
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "SOLID");
}

TEST_F(Hatching, SettingsShapeNewHatches)
{
    type("UCS _z 90\nHPNAME _USER\nHPSPACE 0.5\nHPANG 10\nHPCOLOR 3\nHPTRANSPARENCY 45\nHPLAYER Filled\n"
         "HPORIGINMODE 5\n");
    fb0data settings;
    inCommand([&] {
        ZrDbHatch hatch;
        hatch.appendLoop(0, {{0, 0}, {10, 0}, {10, 4}, {0, 4}}, {});
        // The loop has to be there first: origin mode 5 takes the middle of its extents, here (5,
        // 2) for a 10 by 4 rectangle.
        zredGetHatchInfoFromSysvar(&hatch);
        EXPECT_EQ(hatch.patternType(), ZrDbHatch::kUserDefined);
        EXPECT_EQ(hatch.patternScale(), 0.5);
        // HPANG 10 plus the 90 degrees by which the UCS is turned gives 100.
        EXPECT_NEAR(hatch.patternAngle(), 100 * pi / 180, 1e-9); // from the user's X axis
        EXPECT_EQ(hatch.colorIndex(), 3);
        EXPECT_EQ(trans_to_int(hatch.transparency()), 45);
        EXPECT_EQ(ZrDbObjectPointer<ZrDbLayerTableRecord>(hatch.layerId())->getName(), L"Filled");
        EXPECT_TRUE(hatch.originPoint().isEqualTo({5, 2}));
        ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    });

    // What was read can be set again.
    type("HPNAME SOLID\nHPSPACE 2\nHPANG 0\nHPCOLOR .\nHPTRANSPARENCY .\nHPLAYER .\nHPORIGINMODE 0\n");
    inCommand([&] { ZrBoundaryHatchCmd::setHatchInfoToSysvar(settings, false); });
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "_USER");
    EXPECT_EQ(variable<double>(L"HPSPACE"), 0.5);
    EXPECT_EQ(variable<std::string>(L"HPCOLOR"), "3");
    EXPECT_EQ(variable<std::string>(L"HPTRANSPARENCY"), "45");
    EXPECT_EQ(variable<std::string>(L"HPLAYER"), "Filled");
    // TearDown doesn't reset these.
    type("HPCOLOR .\nHPTRANSPARENCY .\nHPLAYER .\nHPORIGINMODE 0\n");
}

TEST_F(Hatching, CirclesAreFilledWhileTheyAreDragged)
{
    type("HPNAME SOLID\n");
    // The drawing function waits for input, so id is filled in only once the typed answers have
    // finished it.
    const auto draw = [&](const char* typed) {
        ZrDbObjectId id;
        inCommand([&id] { id = drawHatchedCircle(); });
        type(typed);
        return id;
    };
    // Done without draw, because the picture has to be examined between the centre and the radius.
    ZrDbObjectId id;
    inCommand([&id] { id = drawHatchedCircle(); });
    type("5,4\n");
    // About 0.7 from the centre (5, 4), so it is covered once the cursor at (7, 4) makes the
    // radius 2.
    const Pixel inside = pixelAt(5.5, 4.5);
    const auto shownInside = [&] { return picture().row(inside.y)[inside.x]; };
    const auto before = shownInside();
    moveTo(7, 4);
    EXPECT_NE(shownInside(), before);
    type("2\n");
    EXPECT_NEAR(areaOf(id), 4 * pi, 1e-9);

    type("HPDRAWMODE P\nHPPATHWIDTH 1\n");
    // A centred band of width 1 on radius 2 runs from 1.5 to 2.5.
    EXPECT_NEAR(areaOf(draw("5,4\n2\n")), pi * (2.5 * 2.5 - 1.5 * 1.5), 1e-9);
    type("HPPATHALIGNMENT O\n");
    // The two points are 4 apart, giving radius 2, and the outside band reaches from there to 3.
    EXPECT_NEAR(areaOf(draw("_2P\n1,1\n5,1\n")), pi * (9 - 4), 1e-9);
    EXPECT_TRUE(draw("5,4\n\x1b").isNull());
    // Radius 2 was used above, yet these circles don't leave it behind as the default radius.
    EXPECT_EQ(variable<double>(L"CIRCLERAD"), 0);
}

TEST_F(Hatching, BandsFollowTheirPaths)
{
    using Corners = std::vector<ZrGePoint2d>;
    // The offsets are the two edges of the band, measured from the path. At the corner, what the
    // outer edge gains the inner one loses, so the area is length times width: 12 × 1.
    const struct {
        const char* what;
        Corners corners;
        bool isClosed;
        double first, second, area; // −1: there is none
    } cases[] = {
        {"straight", {{0, 0}, {8, 0}}, false, 0.5, -0.5, 8},
        {"a corner", {{0, 0}, {8, 0}, {8, 4}}, false, 0.5, -0.5, 12},
        {"a ring", {{0, 0}, {8, 0}, {8, 4}, {0, 4}}, true, 0, 1, 10 * 6 - 32},
        {"back at its start", {{0, 0}, {8, 0}, {8, 4}, {0, 4}, {0, 0}}, false, 0.5, -0.5, 9 * 5 - 7 * 3},
        {"without length", {{1, 1}, {1, 1}}, false, 0.5, -0.5, -1},
    };
    inCommand([&] {
        for (const auto& [what, corners, isClosed, first, second, area] : cases) {
            ZrDbPolyline path;
            for (const ZrGePoint2d corner : corners)
                path.addVertexAt(path.numVerts(), corner);
            path.setClosed(isClosed);
            ZrDbHatch* hatch = nullptr;
            // The new hatch belongs to the caller, hence the unique_ptr, which also copes with the
            // null left when there is no band.
            zrediMakeHatchWithPolylineAndOrOffsets(&path, true, first, second, hatch);
            EXPECT_NEAR(areaOf(std::unique_ptr<ZrDbHatch>(hatch).get()), area, 1e-9) << what;
        }
    });

    // Outside is outside, whichever way round the corners go; a band too wide for inside leaves the area.
    type("HPDRAWMODE P\nHPPATHWIDTH 1\nHPPATHALIGNMENT O\n");
    const auto rectangle = [&](bool isClockwise) {
        ZrDbPolyline outline;
        for (const ZrGePoint2d corner : Corners{{0, 0}, {8, 0}, {8, 4}, {0, 4}})
            outline.addVertexAt(isClockwise ? 0 : outline.numVerts(), corner);
        outline.setClosed(true);
        ZrDbHatch* hatch = nullptr;
        EXPECT_EQ(zrediMakeHatchWithRectangle(&outline, hatch), Zorv::eOk);
        return areaOf(std::unique_ptr<ZrDbHatch>(hatch).get());
    };
    inCommand([&] {
        // 10 × 6 around 8 × 4 leaves 28.
        EXPECT_NEAR(rectangle(true), 28, 1e-9);
        EXPECT_NEAR(rectangle(false), 28, 1e-9);
    });
    type("HPPATHALIGNMENT I\nHPPATHWIDTH 3\n");
    // Insets of 3 from both long sides need 6, but the height is 4, so no hole remains and all 8 ×
    // 4 is filled.
    inCommand([&] { EXPECT_NEAR(rectangle(true), 32, 1e-9); });
}
