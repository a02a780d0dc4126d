// HATCH with a dialog that a host shows. This one has no window: it presses the buttons that a test names.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>

#include "database/hatch_patterns.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/HatchRun.h"
#include "hatch/ZrBHatchManager.h"
#include "runtime/utf8.h"
#include "settings/path_preferences.h"
#include "support/CurveDrafting.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

namespace
{

// Plays the part of a host's hatch dialog and checks what HATCH and HATCHEDIT make of the buttons
// pressed in it. A test sets change, which fills in the fields, and use, which presses the
// buttons, and then types the command. The command calls showHatchDialog, which builds a
// ZrBHatchManager over the run and hands it to use; the manager calls back for the data and to
// hide, show, close or cancel the dialog. Buttons that need places or objects read them from the
// text typed behind the command, so the order of presses must match that text.
struct Dialog : IZrApHostHatch, IHatchDlgHost {
    // Has to be set before a command shows the dialog: calling an empty std::function throws.
    std::function<void(ZrBHatchManager&)> use;
    std::function<void(hatchData&)> change = [](hatchData&) {};
    int timesHidden = 0;
    bool isHidden = false, isClosed = false, isCancelled = false;

    void showHatchDialog(HatchRun& run) override
    {
        // Lives only as long as this call, so use must not keep the reference for later.
        ZrBHatchManager manager(run);
        manager.SetHatchDialogHost(this);
        use(manager);
    }
    void hideDialog() override
    {
        isHidden = true;
        ++timesHidden;
    }
    void showDialog() override { isHidden = false; }
    void getHatchData(hatchData& data) override { change(data); }
    void closeDialog() override { isClosed = true; }
    void cancelDialog() override { isCancelled = true; }
};

class HatchDialog : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        // The host gets a bare pointer to a member of this fixture, which is why TearDown takes it
        // back before the member is destroyed.
        ZrApHostHatch::setHost(&dialog);
        // An outline of 8 by 6 with a hole of radius 1: a click at 1,1 yields 48 - pi, or 48 once
        // the hole is removed as an island.
        type("HPDLGMODE 1\nPLINE 0,0 8,0 8,6 0,6 _c\nCIRCLE 4,3 1\n");
    }
    void TearDown() override
    {
        ZrApHostHatch::setHost(nullptr);
        // The tests change these settings, so they are put back for the next ones.
        type("HPDLGMODE 2\nHPNAME ANSI31\nHPSCALE 1\nHPANG 0\n");
        CurveDrafting::TearDown();
    }
    ZrDbObjectPointer<ZrDbHatch> last()
    {
        return ZrDbObjectPointer<ZrDbHatch>(zrdbSpaceOf(database()->modelSpaceId())->last(true));
    }

    Dialog dialog;
};

} // namespace

TEST_F(HatchDialog, FillsWhatThePressedButtonsSay)
{
    dialog.change = [](hatchData& data) {
        data.pattern.name = L"CROSSED";
        data.pattern.scale = 3;
        data.associative = false;
    };
    // The typed "1,1" and its Enter serve OnPickPoints, "4,4" and its Enter serve OnRemoveIslands.
    // After both the dialog has to be visible again.
    dialog.use = [&](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnPickPoints());
        EXPECT_TRUE(manager.OnRemoveIslands());
        EXPECT_FALSE(dialog.isHidden);
        // Keeps the good data aside and offers an unknown pattern instead. OnOk has to refuse it
        // and leave the dialog open, so that a second OnOk with the good data can still succeed.
        const std::function<void(hatchData&)> sound =
            std::exchange(dialog.change, [](hatchData& data) { data.pattern.name = L"NO SUCH PATTERN"; });
        manager.OnOk();
        EXPECT_FALSE(dialog.isClosed);
        dialog.change = sound;
        manager.OnOk();
    };
    type("HATCH 1,1 \n4,4 \n");
    double area = 0;
    EXPECT_EQ(last()->getArea(area), Zorv::eOk);
    EXPECT_NEAR(area, 48, 1e-9);
    EXPECT_EQ(last()->patternName(), L"CROSSED");
    EXPECT_EQ(last()->patternScale(), 3);
    EXPECT_FALSE(last()->associative());
    EXPECT_TRUE(dialog.isClosed);

    // One U is enough, since picking, removing and OK belong to one command.
    type("U\n");
    EXPECT_FALSE(last());
}

TEST_F(HatchDialog, LeavesNothingWhenItIsCancelled)
{
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnPickPoints());
        EXPECT_TRUE(manager.OnPreview()); // a click leads back
        manager.OnCancel();
    };
    type("HATCH 1,1 \n2,2\n");
    EXPECT_FALSE(last()) << said();
    EXPECT_TRUE(dialog.isCancelled);

    // Reset, so that the check at the end tells of the second run alone.
    dialog.isClosed = false;
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnPickPoints());
        EXPECT_TRUE(manager.OnPreview());
    };
    // Enter instead of a click accepts the preview: the hatch stays and the dialog closes without
    // OnOk.
    type("HATCH 1,1 \n\n");
    EXPECT_TRUE(last()) << said();
    EXPECT_TRUE(dialog.isClosed);
}

TEST_F(HatchDialog, ChangesHatchesThatThereAre)
{
    type("-HATCH 1,1 \n");
    const ZrDbObjectId hatch = last()->objectId();
    dialog.change = [](hatchData& data) { data.pattern.name = L"CROSSED"; };
    // Removes the hole and then cancels, so neither the area nor the pattern may change, though
    // change already names another one.
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnRemoveIslands());
        manager.OnCancel();
    };
    // Rounded, so that 48 - pi = 44.86 compares as 45 and the filled hole as 48.
    const auto areaAndName = [&] {
        double area = 0;
        last()->getArea(area);
        return std::pair(std::round(area), last()->patternName());
    };
    type("HATCHEDIT L \n4,4 \n");
    EXPECT_EQ(areaAndName(), std::pair(45.0, ZrString(L"ANSI31"))) << said();
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnRemoveIslands());
        manager.OnOk();
    };
    type("HATCHEDIT L \n4,4 \n");
    EXPECT_EQ(areaAndName(), std::pair(48.0, ZrString(L"CROSSED"))) << said();
    // The hatch is changed in place. A new object put in its stead would lose what refers to it.
    EXPECT_EQ(last()->objectId(), hatch);
    type("HPNAME\n\n");
    EXPECT_TRUE(hasSaid("ANSI31")) << "what later ones get";

    // Keeps the hatch in h, draws a new outline of 14 by 10 around it and erases the first object,
    // the old outline.
    type("(setq h (entlast))\nPLINE -2,-2 12,-2 12,8 -2,8 C\nERASE (entnext) \n"); // which has bounded it
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnPickPoints());
        manager.OnOk();
    };
    type("HATCHEDIT !h \n10,5 \n");
    double area = 0;
    // Opened by its id, because the newest object is now the polyline and last() would be null.
    ZrDbObjectPointer<ZrDbHatch>(hatch)->getArea(area);
    // 14 * 10: the old 48 isn't counted twice, and the circle isn't cut out.
    EXPECT_NEAR(area, 140, 1e-9) << said();
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnRemoveIslands());
        manager.OnOk();
    };
    // Rooms of 2 by 2 and 3 by 2 make one hatch of 10. The second room's outline is erased, yet a
    // click in its area must still take its 6 away and leave 4.
    type("ERASE ALL \nPLINE 0,0 2,0 2,2 0,2 C\nPLINE 4,0 7,0 7,2 4,2 C\n(setq b (entlast))\n-HATCH 1,1 5,1 \n"
         "(setq h (entlast))\nERASE !b \nHATCHEDIT !h \n5,1 \n"); // into the area that has lost its boundary
    last()->getArea(area);
    EXPECT_NEAR(area, 4, 1e-9) << said();
}

TEST_F(HatchDialog, GivesMirroredHatchesTheSidesOfThoseThatTheyMatch)
{
    type("HPNAME HERRINGBONE\nHPSCALE 0.05\n-HATCH 1,1 \n");
    // A copy, as last() will mean the mirrored hatch from the next command on.
    const ZrDbHatchLines plain = last()->impHatch()->lines;
    // "_N" keeps the source, so the plain hatch is still there to be matched at 2,2.
    type("MIRROR L \n10,0 10,1 _N\n");
    ASSERT_TRUE(zr::isMirrored(last()->impHatch()->lines, plain)) << said();
    // OK without any change has to keep the mirrored lines and not build them anew from the
    // pattern's name.
    dialog.use = [](ZrBHatchManager& manager) { manager.OnOk(); };
    type("HATCHEDIT L \n");
    EXPECT_TRUE(zr::isMirrored(last()->impHatch()->lines, plain)) << "as it was";
    dialog.use = [](ZrBHatchManager& manager) {
        EXPECT_TRUE(manager.OnInheritHatch());
        manager.OnOk();
    };
    type("HATCHEDIT L \n2,2\n");
    EXPECT_FALSE(zr::isMirrored(last()->impHatch()->lines, plain)) << said();
}

TEST_F(HatchDialog, LeavesAPatternAsItIsWhoseFileIsMissing)
{
    // The temporary stream closes at the end of the statement, so the file is complete before
    // HATCH reads it.
    std::ofstream("NETTING.pat") << "*NETTING\n60,0,0,0,0.5\n120,0,0,0,0.5\n";
    type("HPNAME NETTING\nHPSCALE 1\n-HATCH 1,1 \n");
    std::filesystem::remove("NETTING.pat");
    const ZrDbHatchLines before = last()->impHatch()->lines;
    ASSERT_EQ(before.size(), 2u) << said();
    dialog.use = [](ZrBHatchManager& manager) { manager.OnOk(); };
    // Another current pattern, so that falling back to it would show in the name and the lines.
    type("HPNAME DOTS\nHATCHEDIT L \n");
    EXPECT_EQ(last()->patternName(), ZrString(L"NETTING")) << said();
    EXPECT_EQ(last()->impHatch()->lines, before);
    type("HPNAME ANSI31\n");
}

TEST_F(HatchDialog, OffersWhatTheBoxesShow)
{
    dialog.use = [](ZrBHatchManager& manager) {
        ZrBHatchManager::Strings texts;
        // The return value is the index of the current entry. An angle that the list lacks is put
        // in front, which makes 25 of 24.
        EXPECT_EQ(manager.GetAngleStrings(texts, false), 0); // 10 isn't among them
        EXPECT_EQ(texts.size(), 25U);
        EXPECT_EQ(texts[0], L"10");
        EXPECT_EQ(manager.GetScaleStrings(texts), 3);
        EXPECT_EQ(texts.size(), 8U);
        const std::string own = zr::toUtf8(GetSupportPath() + L"Cobbles.PAT");
        std::ofstream(own) << "*COBBLES\n0,0,0,0,1\n";
        // The index is computed before operator[] runs, so texts is already filled when it is
        // read.
        EXPECT_EQ(texts[manager.GetPatternNames(texts)], L"CROSSED");
        EXPECT_EQ(std::ranges::count(texts, ZrString(L"COBBLES")), 1) << own;
        std::filesystem::remove(own);
        manager.GetLayerNames(texts);
        EXPECT_EQ(texts.size(), 3U);
        manager.OnCancel();
    };
    // These are set before HATCH because the dialog shows the current values.
    type("HPNAME CROSSED\nHPANG 10\nHPSCALE 1\n-LAYER N WALLS,OLD\nF OLD\n\nHATCH\n");
    EXPECT_TRUE(dialog.isCancelled) << said();

    EXPECT_TRUE(ZrBHatchManager::validateScale(L"1.5"));
    for (const wchar_t* const wrong : {L"0", L"-1", L"x", L""})
        EXPECT_FALSE(ZrBHatchManager::validateScale(wrong)) << wrong;
    // 5000 is itself still allowed.
    EXPECT_TRUE(ZrBHatchManager::validateGapTol(L"5000"));
    EXPECT_FALSE(ZrBHatchManager::validateGapTol(L"5000.1"));
    EXPECT_TRUE(ZrBHatchManager::validateAngle(L"30"));
    EXPECT_FALSE(ZrBHatchManager::validateAngle(L"north by"));
}

// Surveyors count from the north. The dialog reads its texts again, also where nobody has changed them.
TEST_F(HatchDialog, ShowsAnglesAsTheyAreTyped)
{
    // Zero now points north and angles grow clockwise, so a text that ignored either would read
    // back as another angle.
    type("ANGBASE 90\nANGDIR 1\nHPANG 30.25\n");
    int times = 0;
    dialog.use = [&](ZrBHatchManager& manager) {
        ZrBHatchManager::Strings texts;
        double angle = 0;
        const int now = manager.GetAngleStrings(texts, false);
        EXPECT_EQ(zrdbAngToF(texts[now].c_str(), -1, &angle), ListStatus::Normal);
        // The cosine makes angles equal that differ by full turns. Within 1e-12 of 1 means within
        // about 1.4e-6 radians.
        EXPECT_NEAR(std::cos(angle - getSysVarReal(L"HPANG")), 1, 1e-12) << zr::toUtf8(texts[now]);
        EXPECT_EQ(texts[now + 1], L"0");
        ++times;
        manager.OnCancel();
    };
    type("HATCH\nANGBASE 0\nANGDIR 0\n");
    // Without this count the test would pass even if the dialog never came up and none of the
    // checks above ran.
    EXPECT_EQ(times, 1);
}
