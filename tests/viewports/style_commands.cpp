// The styles of a drawing, as its users choose, change and keep them.
#include <set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbVisualStyle.h"
#include "geometry/matrices.h"
#include "modules/views/visual_styles.h"
#include "regeneration/hidden_lines.h"
#include "spaceviews/CZrVsRenderUtility.h"
#include "spaceviews/CZrVsSwatchGeoemtry.h"
#include "support/Drafting.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrVSUtil.h"

namespace
{
// Both readers ask for the current viewport at each call, so they stay right after a typed command
// has switched tiles or spaces.
struct StyleCommands : Drafting {
    static ZrString shown() { return visualStyleName(GetCurVP()->visualStyleId()); }
    static ShadeMode mode() { return shadeModeOf(*GetCurVP()); }
    bool has(const wchar_t* name) const { return !visualStyleNamed(database(), name).isNull(); }
};
} // namespace

// A variable changed under a named style gives the viewport a style of its own, and the named one
// stays as it was.
TEST_F(StyleCommands, VariablesLeaveNamedStylesAlone)
{
    type("VSCURRENT Conceptual\n");
    EXPECT_EQ(shown(), L"Conceptual");
    EXPECT_EQ(mode(), ShadeMode::SmoothWithEdges);
    type("VSEDGES 0\n");
    EXPECT_EQ(shown(), L"");
    EXPECT_EQ(mode(), ShadeMode::Smooth);
    // Taken after the first change, since that is the one that swaps the style. A second change
    // has to keep this id.
    const ZrDbObjectId own = GetCurVP()->visualStyleId();
    type("VSLIGHTINGQUALITY 0\n");
    EXPECT_EQ(mode(), ShadeMode::Flat);
    EXPECT_EQ(GetCurVP()->visualStyleId(), own) << "its own style changes in place";
    // The edges are already off from VSEDGES 0, so a style without faces would leave nothing to
    // draw. The value is refused, and the escape ends whatever still waits for an answer.
    type("VSFACESTYLE 0\n\x1b");
    EXPECT_TRUE(hasSaid("nothing would be seen"));
    EXPECT_EQ(variable<int>(L"VSFACESTYLE"), 2);

    // The split comes while a style of its own is shown. If both tiles went on sharing that style,
    // VSEDGES here would change the look of the other one too.
    type("-VPORTS 2 V\nVSEDGES 1\n");
    EXPECT_NE(GetCurVP()->visualStyleId(), GetCurVP()->next()->visualStyleId());
    EXPECT_EQ(shadeModeOf(*GetCurVP()->next()), ShadeMode::Flat) << "the other tile keeps its look";
    type("VSCURRENT Conceptual\n");
    // Conceptual still has 2, not the 0 or 1 typed above, because those went to the viewport's own
    // styles.
    EXPECT_EQ(variable<int>(L"VSEDGES"), 2);
}

TEST_F(StyleCommands, StylesAreKeptByName)
{
    type("VSSAVE\n");
    EXPECT_TRUE(hasSaid("no visual style to save"));
    // One VSSAVE gets three names in turn: Realistic is refused because it is built in, A*b is not
    // taken either, and Mine is. Afterwards the viewport shows the saved style itself.
    type("SHADEMODE Hidden\nVSOBSCUREDEDGES 1\nVSOBSCUREDCOLOR red\nVSSAVE Realistic\nA*b\nMine\n");
    EXPECT_TRUE(hasSaid("Realistic is there in every drawing"));
    EXPECT_EQ(shown(), L"Mine");
    // The new name hidden is refused although its case differs from that of the built-in style,
    // and the prompt then takes Yours. The rename happens while Shaded is shown.
    type("VSCURRENT Shaded\n-VISUALSTYLES Rename Mine\nhidden\nYours\nVSCURRENT Other Yours\n");
    EXPECT_FALSE(has(L"Mine"));
    EXPECT_EQ(shown(), L"Yours");
    // Red was set before the save and comes back as colour index 1, so the value has outlived both
    // saving and renaming.
    EXPECT_EQ(getSysVarString(L"VSOBSCUREDCOLOR"), L"1");
    type("-VISUALSTYLES Delete Yours\n\n");
    EXPECT_TRUE(hasSaid("A viewport shows"));
    // Once the viewport shows another style, nothing holds Yours any more and the deletion only
    // needs its confirmation.
    type("VSCURRENT 2dwireframe\n-VISUALSTYLES Delete Yours\nY\n");
    EXPECT_FALSE(has(L"Yours"));
    type("U\n");
    EXPECT_TRUE(has(L"Yours"));
}

// What a menu answers had begun ERASE there.
TEST_F(StyleCommands, SheetsHaveNone)
{
    type("TILEMODE 0\nPSPACE\nLINE 1,1 5,5 \n");
    for (const char* const command : {"_VSCURRENT", "_SHADEMODE"}) {
        // In a script, E alone is short for ERASE. If the command stopped before it had taken its
        // answer, E would start ERASE, and the second call would hand it the selected objects.
        type("(progn (command \"" + std::string(command) + "\" \"_E\") (command (ssget \"_X\") \"\"))\n");
        EXPECT_TRUE(hasSaid("paper space")) << command;
        // The escape drops whatever is still open, and the count shows that the line has survived.
        type("\x1b(sslength (ssget \"_X\" '((0 . \"LINE\"))))\n");
        EXPECT_TRUE(hasSaid("\n1\n")) << command;
    }
    type("TILEMODE 1\n");
}

TEST_F(StyleCommands, ViewsOnSheetsStayWhereTheyAre)
{
    type("BOX 0,0,0 6,4,0 3\n");
    addSheetViewport();
    type("TILEMODE 0\nMSPACE\nVPOINT 1,-1,1\nVSCURRENT Conceptual\n");
    EXPECT_EQ(mode(), ShadeMode::SmoothWithEdges);
    EXPECT_TRUE(GetCurVP()->to_pview().direction.isCodirectionalTo({1, -1, 1})) << said();
}

TEST_F(StyleCommands, EachViewKeepsItsOwnLookAndSun)
{
    // The look and the sun are set before the first visit to a sheet, because a new sheet takes
    // them over from the model.
    type("SHADEMODE Gouraud\nSUNSTATUS 1\nTILEMODE 0\nMSPACE\n");
    EXPECT_EQ(mode(), ShadeMode::Smooth) << "new sheets begin with what the model shows";
    // COPY makes a second viewport that is Hidden with the sun off. Only one of the two is then
    // changed to Flat, so they differ if neither shares its style with the other.
    type(
        "SHADEMODE Hidden\nSUNSTATUS 0\nPSPACE\nCOPY ALL \n0,0 9,0\n\nMSPACE\nSHADEMODE Flat\nSUNSTATUS 1\n");
    type("TILEMODE 1\n");
    EXPECT_EQ(mode(), ShadeMode::Smooth);
    EXPECT_EQ(variable<int>(L"SUNSTATUS"), 1);
    type("TILEMODE 0\n");
    // A set, as the order of the viewports does not matter. Two viewports with the same look would
    // leave one element and fail the comparison.
    std::set<ShadeMode> looks;
    for (const ZrViewport* each : allViewports())
        if (each->isFloating())
            looks.insert(shadeModeOf(*each));
    EXPECT_EQ(looks, (std::set{ShadeMode::Flat, ShadeMode::Hidden}));

    type("PSPACE\nCOPYBASE 0,0 ALL \n");
    newDrawing(); // which has another style under the same key
    // ERASE removes the viewport that the new sheet came with, so MSPACE can only enter a pasted
    // one. Either of the two looks will do, but not Smooth, which this drawing's model has.
    type("SHADEMODE Gouraud\nTILEMODE 0\nERASE ALL \nPASTECLIP 0,0\nMSPACE\n");
    EXPECT_TRUE(looks.contains(mode()));
}

TEST_F(StyleCommands, ViewportsOnLockedLayersKeepTheirLookAndSayWhy)
{
    // With LAYOUTCREATEVIEWPORT 0 the sheet gets no viewport by itself, so the one that MVIEW puts
    // on layer V is the one entered. Its height of 7 is set after the layer is locked.
    type("LAYOUTCREATEVIEWPORT 0\nTILEMODE 0\n-LAYER M V\n\nMVIEW 0,0 4,3\n-LAYER LO V\n\nMSPACE\nZOOM C 5,5 "
         "7\n");
    for (const char* const command :
         {"SHADEMODE Flat\n", "VSCURRENT Hidden\n", "VSHALOGAP 5\n", "SUNSTATUS 1\n", "VPLAYER F 0\nA\n\n"}) {
        // The result is dropped on purpose: a refusal of the command before must not pass for that
        // of this one.
        said();
        type(command);
        EXPECT_TRUE(hasSaid("locked layer")) << command;
    }
    EXPECT_EQ(shown(), L"2dWireframe");
    type("TILEMODE 1\nTILEMODE 0\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 7, 1e-9) << "where they look is free";
}

TEST_F(StyleCommands, SamplesShowHowStylesLook)
{
    constexpr int width = 96, height = 72;
    std::vector<Imvel::Image> seen;
    // OTHER becomes current first, because the current layer cannot be frozen.
    type("-LAYER\nN\nOTHER\nS\nOTHER\nF\n0\n\n"); // samples lie on no layer
    CZrVsRenderUtility samples;
    for (const ZrString& name : visualStyleNames(*database())) {
        inApplication([&] { seen.push_back(samples.GetRenderedImage(name, width, height)); });
        const Imvel::Image& sample = seen.back();
        ASSERT_EQ(sample.width(), width);
        int drawn = 0;
        // The top left pixel stands for the background. Of 96 x 72 = 6912 pixels, 300 are a good 4
        // percent, which thin wires must reach as well.
        for (int y = 0; y < height; ++y)
            drawn += static_cast<int>(std::count_if(sample.row(y), sample.row(y) + width,
                                                    [&](auto pixel) { return pixel != sample.row(0)[0]; }));
        EXPECT_GT(drawn, 300) << name.c_str();
    }
    EXPECT_GT(seen.size(), 8u);
    int alike = 0;
    // Each picture is compared only with those behind it, so a pair counts once. Three equal
    // pictures would count 2 + 1 = 3.
    for (std::size_t i = 0; i < seen.size(); ++i)
        alike += static_cast<int>(
            std::count(seen.begin() + static_cast<std::ptrdiff_t>(i) + 1, seen.end(), seen[i]));
    EXPECT_LE(alike, 3) << "wires, hidden lines and plain shades have two names each";
}

TEST_F(StyleCommands, ModulesShowStylesOnSolidsOfTheirChoice)
{
    using enum CZrVsRenderUtility::PreviewShape;
    constexpr int side = 60;
    const std::pair<CZrVsRenderUtility::PreviewShape, double> shapes[] = {// the share of the picture it fills
                                                                          {Cubes, 0.45},
                                                                          {Cylinder, 0.6},
                                                                          {Sphere, 0.67}};
    inApplication([&] {
        for (const auto& [shape, share] : shapes) {
            CZrVsRenderUtility samples(shape);
            const Imvel::Image seen = samples.GetRenderedImage(L"Shaded", side, side);
            int filled = 0;
            for (int y = 0; y < side; ++y)
                filled += static_cast<int>(std::count_if(
                    seen.row(y), seen.row(y) + side, [&](auto pixel) { return pixel != seen.row(0)[0]; }));
            // For the cubes, 0.45 of 3600 pixels give or take 0.05 means 1440 to 1800 filled ones.
            EXPECT_NEAR(filled / (1. * side * side), share, 0.05);
            // An unknown name gives an empty picture and no substitute style.
            EXPECT_TRUE(samples.GetRenderedImage(L"Nobody's", side, side).isEmpty());
        }
    });

    CZrVsSwatchGeoemtry ring;
    ZrDbExtents extents;
    // Before a shape is created there is nothing to measure, and the status says so.
    EXPECT_EQ(ring.getGeomExtents(extents), Zorv::eNoExtents);
    ring.createTorus(3, 1);
    ring.transformBy(ZrGeMatrix3d::translation({10, 0, 0}));
    EXPECT_EQ(ring.getGeomExtents(extents), Zorv::eOk);
    // The ring reaches 3 + 1 = 4 from its centre and the tube 1 up and down. Moved by 10 along x,
    // it spans 6 to 14.
    EXPECT_TRUE(extents.minPoint().isEqualTo({6, -4, -1}));
    EXPECT_TRUE(extents.maxPoint().isEqualTo({14, 4, 1}));
}

TEST_F(StyleCommands, ModulesFindStylesByNameAndKind)
{
    using namespace ZrVSUtil;
    type("VSCURRENT Shaded\n");
    ZrDbObjectId flat, shaded, found;
    EXPECT_EQ(getVSIdByName(flat, L"2dWireframe"), Zorv::eOk);
    EXPECT_EQ(getVSIdByName(shaded, L"shaded"), Zorv::eOk);
    EXPECT_EQ(getVSIdByName(found, L"Mine"), NotThere);
    EXPECT_EQ(isVSExisting(L"Mine"), No);
    EXPECT_EQ(isVS2dType(flat), Yes);
    EXPECT_EQ(isVS3dType(shaded), Yes);
    // An id of some other object is an error of its own, not a No.
    for (const auto& isKind : {isVS2dType, isVS3dType})
        EXPECT_EQ(isKind(database()->modelSpaceId()), Zorv::eNotThatClass) << "no style";
    EXPECT_EQ(getVSIdByType(found, FlatType), Zorv::eOk);
    EXPECT_EQ(found, flat);
    EXPECT_EQ(isVSAnonymous(shaded), No);
    type("VSEDGES 1\n");
    EXPECT_EQ(isVSAnonymous(GetCurVP()->visualStyleId()), Yes);
}

TEST_F(StyleCommands, ModulesMakeChangeAndShowStyles)
{
    type("VSCURRENT Conceptual\n");
    inApplication([&] {
        using namespace ZrVSUtil;
        ZrDbObjectId conceptual, own, made;
        ASSERT_EQ(getCvpVSId(conceptual), Zorv::eOk);
        EXPECT_EQ(isZorvDefault(conceptual), Yes);
        EXPECT_EQ(isVSInUse(L"Conceptual"), Yes);
        short edges = 0;
        // The call below replaces the id it is given by that of the new style, so it gets a copy
        // and conceptual stays usable for the comparison.
        own = conceptual;
        EXPECT_EQ(vsedges(true, &edges, own, true), HasOwnNow);
        EXPECT_EQ(vsedges(false, &edges, conceptual, true), Zorv::eOk);
        EXPECT_EQ(edges, 2) << "named styles keep their look";
        EXPECT_EQ(setCvpVSId(own), Zorv::eOk);
        EXPECT_EQ(getCvpVSId(made), Zorv::eOk);
        EXPECT_EQ(made, own);

        // made and own are the same id here. The second call fails on the name alone.
        EXPECT_EQ(duplicateVS(L"Mine", made, own), Zorv::eOk);
        EXPECT_EQ(duplicateVS(L"Mine", made, own), NameIsTaken);
        EXPECT_EQ(setVSDescription(L"Mine", L"for plans"), Zorv::eOk);
        // The new name comes first, the old one second.
        EXPECT_EQ(renameVS(L"Ours", L"Mine"), Zorv::eOk);
        EXPECT_EQ(setCvpVSName(L"Ours"), Zorv::eOk);
        // The viewport has to leave own for Ours first, since the purge takes only unnamed styles
        // that nothing shows. Reading own afterwards finds nothing.
        PurgeUnUsedAnonymousVS();
        EXPECT_EQ(vsedges(false, &edges, own, false), NotThere);
        ZrString text;
        EXPECT_EQ(getVSDescription(L"Ours", text), Zorv::eOk);
        EXPECT_EQ(text, L"for plans");
        EXPECT_EQ(deleteVS(L"Mine"), NotThere);
        EXPECT_EQ(shademode(2, own, made), Zorv::eOk);
        EXPECT_EQ(isVSAnonymous(own), Yes);
        EXPECT_EQ(shademode(0, own, made), Zorv::eOk);
        EXPECT_EQ(isVS2dType(own), Yes);
    });
    // The last shademode call gave a 2D style, yet the viewport still looks like Ours, without
    // edges. Those calls only hand out ids.
    EXPECT_EQ(mode(), ShadeMode::Smooth);
}
