// What panels, hosts and modules ask about patterns and hatches.
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "hatch/pattern_favourites.h"
#include "hatch/pattern_lists.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "modules/geometry/trace_export.h"
#include "modules/hatches/hatch_preview.h"
#include "modules/hatches/hatch_tools.h"
#include "modules/hatches/pattern_favourites.h"
#include "modules/panels/palette_states.h"
#include "modules/panels/pattern_palettes.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include <algorithm>

using HatchPanels = CurveDrafting;

TEST_F(HatchPanels, ReadPatternsOneAfterTheOther)
{
    // Two patterns and a header without a name, which must not be offered as a third.
    ownHome.write("few.pat", "*NET,lines\n0,0,0,0,1\n*ZORV_ISO02W100\n;%TYPE=MODEL\n0,0,0,0,2\n*\n");
    const std::string before = said();
    type("(setenv \"Hatch\" \"" + ownHome.folder + "/few.pat\")(setenv \"ANSIHatch\" \"\")\n");
    ZrString name;
    int type = 0;
    // Counts from 0, so reading starts behind NET.
    ASSERT_TRUE(zredHatchUtilStartPat(1));
    EXPECT_TRUE(zredHatchUtilNextPat(name, type));
    EXPECT_EQ(name, L"ZORV_ISO02W100");
    EXPECT_EQ(type, -1);
    EXPECT_FALSE(zredHatchUtilNextPat(name));
    zredHatchUtilEndPat();
    std::vector<ZrString> names;
    EXPECT_TRUE(OPMFillPatternList([&](const ZrString& each) { names.push_back(each); }));
    // The list for the panel drops the prefix that zredHatchUtilNextPat returns.
    EXPECT_EQ(names, (std::vector<ZrString>{L"NET", L"ISO02W100"}));
    EXPECT_FALSE(OPMGetPatName(2, name));
    // The local int named type hides the method, hence this->.
    this->type("(setenv \"Hatch\" \"\")\n");
}

TEST_F(HatchPanels, OfferFavouritesFirst)
{
    ZrStringArray liked;
    EXPECT_EQ(zredGetFavoriteHatchPatterns(liked), Zorv::eNotApplicable);
    const auto file = zr::fromUtf8(ownHome.folder + "/liked.txt");
    ownHome.write("liked.txt", "TILES\nnonsense\nDOTS\nBRICKS\n");
    EXPECT_EQ(zredImportFavoriteHatchPatterns(file), Zorv::eOk);
    EXPECT_EQ(allPatterns().front(), L"TILES");
    // "nonsense" was dropped on import, which leaves TILES, DOTS and BRICKS, so 3 is already past
    // the end.
    EXPECT_EQ(zredRemoveFavoriteHatchPattern(3), Zorv::eKeyNotFound);
    EXPECT_EQ(zredRemoveFavoriteHatchPattern(0), Zorv::eOk);
    EXPECT_EQ(zredRemoveFavoriteHatchPattern(1), Zorv::eOk) << "BRICKS, as the list is now";
    EXPECT_EQ(zredExportFavoriteHatchPatterns(file), Zorv::eOk);
    EXPECT_EQ(ownHome.read("liked.txt"), "DOTS\n");
    // Starts as true, so that the false below must come from the prompt.
    bool isKnown = true;
    ZrString name;
    inCommand([&] { isKnown = promptForFavoriteHatchPatternName(name); });
    type("nonsense\n");
    EXPECT_FALSE(isKnown);
    EXPECT_EQ(zredRemoveAllFavoriteHatchPatterns(), Zorv::eOk);
    // With nothing left to remove the answer is the same as for an empty list at the start.
    EXPECT_EQ(zredRemoveAllFavoriteHatchPatterns(), Zorv::eNotApplicable);
}

TEST_F(HatchPanels, TurnFilledAreasIntoHatchesAndFitTheirLines)
{
    // SOLID takes its corners crosswise, so these four make a rectangle of 8 by 4.
    type("SOLID 0,0 8,0 0,4 8,4 \n\n");
    const ZrDbObjectId id = zrdbSpaceOf(database()->modelSpaceId())->last();
    double area = 0;
    inApplication([&] {
        ZrDbHatch copy;
        // With false the solid stays in the drawing and only the copy becomes a hatch. This is why
        // the next zredHPFixScale fails: the id still belongs to a solid.
        EXPECT_EQ(zredConvertEntityToHatch(&copy, id, false), Zorv::eOk);
        EXPECT_EQ(copy.getArea(area), Zorv::eOk);
        EXPECT_NE(zredHPFixScale(id, 4), Zorv::eOk);
        // With true the hatch takes the solid's place and id in the database, which then owns it.
        // It is therefore closed and not deleted, and it has to be closed before zredHPFixScale
        // opens it by its id.
        auto* const hatch = new ZrDbHatch;
        EXPECT_EQ(zredConvertEntityToHatch(hatch, id, true), Zorv::eOk);
        EXPECT_EQ(hatch->objectId(), id);
        hatch->setPattern(ZrDbHatch::kPreDefined, L"ANSI31");
        hatch->evaluateHatch();
        hatch->close();
        EXPECT_EQ(zredHPFixScale(id, 16), Zorv::eOk);
    });
    EXPECT_NEAR(area, 32, 1e-9);
    // 16 lines over the longer side of 8 are 0.5 apart. The lines of ANSI31 are 0.125 apart at
    // scale 1, which makes the scale 4.
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbHatch>(id)->patternScale(), 8. / 16 / 0.125, 1e-6);
}

TEST_F(HatchPanels, AreSeenInVariablesWhileTheyAreOpen)
{
    inApplication([] { OPMActiveState(1); });
    EXPECT_EQ(variable<int>(L"OPMSTATE"), 1);
    type("OPMSTATE 0\n");
    EXPECT_EQ(variable<int>(L"OPMSTATE"), 1) << "hosts alone set it";
    inApplication([] { OPMActiveState(0); });
    EXPECT_EQ(variable<int>(L"OPMSTATE"), 0);
}

TEST_F(HatchPanels, WriteWhatWasTraced)
{
    type("LINE 0,0 4,0 4,4 C\nCIRCLE 3,1.5 .5\n");
    inApplication([] {
        // The place lies in the triangle but outside the circle, so the circle is traced as an
        // island. The name given ends in .txt, yet the result is written as .json.
        EXPECT_TRUE(export_vertex_chain_list(traceArea({3.5, 0.5, 0}).loops, ownHome.folder + "/chains.txt"));
    });
    const std::string text = ownHome.read("chains.json");
    EXPECT_EQ(std::ranges::count(text, '{'), std::ranges::count(text, '}'));
    EXPECT_NE(text.find("_ZrDbCircle\"],\"curves\":[{\"type\":\"circle\""), text.npos) << text;
}

TEST_F(HatchPanels, SeeWhatTheUserChoosesToBeHatched)
{
    // No Enter follows the place, so HATCH is still open when the next line asks.
    type("HPNAME SOLID\nCIRCLE 0,0 1\nCIRCLE 9,0 2\nHATCH 0,0\n");
    EXPECT_TRUE(zredHatchLoopsHaveBeenSelected());
    type("\n");
    EXPECT_FALSE(zredHatchLoopsHaveBeenSelected());

    const ZrDbObjectId hatch = zrdbSpaceOf(database()->modelSpaceId())->last();
    const auto area = [=] {
        double area = 0;
        ZrDbObjectPointer<ZrDbHatch>(hatch)->getArea(area);
        return area;
    };
    EXPECT_FALSE(zredPreviewHachSelectionStart(document(), {}));
    ASSERT_TRUE(zredPreviewHachSelectionStart(document(), hatch));
    EXPECT_FALSE(zredHatchLoopsHaveBeenSelected());
    type("SELECT 9,2\n");
    // 4 * pi and not 5 * pi: the first selected object replaces the circle that the hatch had
    // before. The unit circle, selected next, adds its pi.
    EXPECT_NEAR(area(), 4 * M_PI, 1e-9);
    type("0,1\n");
    EXPECT_NEAR(area(), 5 * M_PI, 1e-9);
    type("_R 9,2\n");
    EXPECT_NEAR(area(), M_PI, 1e-9);
    EXPECT_TRUE(zredHatchLoopsHaveBeenSelected());
    EXPECT_EQ(zredPreviewHachSelectionSet(document())->length(), 1);
    type("\n");
    EXPECT_TRUE(zredPreviewHachSelectionStop(document()));
    EXPECT_FALSE(zredPreviewHachSelectionStop(document()));
    // After the stop a selection must leave the hatch as it is.
    type("SELECT 9,2\n\n");
    EXPECT_NEAR(area(), M_PI, 1e-9);
}
