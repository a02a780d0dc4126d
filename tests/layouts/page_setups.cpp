// Page setups, chosen and taken from other drawings on the command line.
#include "support/Drafting.h"

#include <filesystem>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/page_setups.h"
#include "runtime/utf8.h"
#include "support/temporary_folder.h"
#include "ui/UiBackend.h"
#include "variables/system_variables.h"

namespace
{

namespace fs = std::filesystem;

class PageSetups : public Drafting
{
protected:
    void TearDown() override
    {
        // Most tests write this file and some don't; removing a file that isn't there is no error.
        fs::remove(source);
        Drafting::TearDown();
    }
    // The window width has no use of its own here: it is a mark that tells later which setup of
    // that name has survived.
    static void add(const wchar_t* name, double windowWidth)
    {
        auto* const setup = new ZrDbPlotSettings(true);
        setup->setPlotSettingsName(name);
        setup->impSettings()->windowHigh.x = windowWidth;
        ASSERT_EQ(setup->addToPlotSettingsDict(curDwg), Zorv::eOk);
        // The dictionary owns the setup from here on; closing it lets others open it.
        setup->close();
    }
    // The id stays null if there is no setup of that name, and widthOf() then returns -1.
    static ZrDbObjectId idOf(const wchar_t* name)
    {
        ZrDbObjectId id;
        const ZrDbObjectPointer<ZrDbDictionary> setups(curDwg->plotSettingsDictionaryId());
        setups->getAt(name, id);
        return id;
    }
    static double widthOf(const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbPlotSettings> setup(idOf(name));
        return setup ? setup->impSettings()->windowHigh.x : -1;
    }
    void importFrom(const std::string& answers) { type("-PSETUPIN " + source.string() + "\n" + answers); }

    // Must stay before source, which is built from it: members are initialised in the order of
    // their declaration.
    const TemporaryFolder folder;
    const fs::path source = folder / "setups.dwg";
};

} // namespace

TEST_F(PageSetups, ComeFromOtherDrawings)
{
    add(L"Wide", 7);
    add(L"Tall", 8);
    add(L"Tiny", 9);
    type("SAVEAS\n\n" + source.string() + "\nNEW\n\n");
    // The new drawing has none of the three setups; they are now only in the saved file.
    ASSERT_EQ(widthOf(L"Wide"), -1) << said();
    add(L"Tall", 1);
    // The pattern takes Tall and Tiny but not Wide, and N keeps the Tall that is already here.
    importFrom("?\nT*\nN\n"); // Tall stays as it is
    EXPECT_NE(said().find("Wide"), std::string::npos);
    EXPECT_EQ(widthOf(L"Wide"), -1);
    EXPECT_EQ(widthOf(L"Tall"), 1);
    EXPECT_EQ(widthOf(L"Tiny"), 9);
    const ZrDbObjectId replaced = idOf(L"Tall");
    // The unknown name is asked for again, and "tall" finds Tall in spite of its small letter.
    importFrom("Nothing\ntall\nY\n");
    EXPECT_EQ(widthOf(L"Tall"), 8);
    // The imported setup comes as an object of its own; the old one is erased, not overwritten,
    // and undo brings it back.
    EXPECT_TRUE(replaced.isErased()) << "nothing leads to it any more";
    type("U\n");
    EXPECT_EQ(widthOf(L"Tall"), 1);
    importFrom("tall\nY\n");
    add(L"Wide", 2);
    set(L"EXPERT", 2);
    // At this EXPERT level nobody asks before replacing, so there is no Y among the answers, and
    // Wide goes from 2 to 7.
    importFrom("*\n");
    EXPECT_EQ(widthOf(L"Wide"), 7);
}

// Its device and paper count, not those of the model here.
TEST_F(PageSetups, OfOtherDrawingsArePlottedWith)
{
    set(L"MEASUREMENT", 1);
    const std::string picture = source.string() + ".png";
    type("LINE 0,0 20,10 \n-PAGESETUP PNG\n\n_L\nN\n_E\n1=5\n3,4\n\nY\n\n");
    auto* const setup = new ZrDbPlotSettings(true);
    ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
    ASSERT_TRUE(model);
    // Takes over device, paper and plot area from the model, so that the named setup carries them
    // into the other file.
    setup->copyFrom(model);
    model->close();
    setup->setPlotSettingsName(L"Picture");
    ASSERT_EQ(setup->addToPlotSettingsDict(curDwg), Zorv::eOk);
    setup->close();
    type("SAVEAS\n\n" + source.string() + "\nNEW\n\nLINE 0,0 20,10 \n");
    // A setup in another file is given as path, bar and name. The first name doesn't exist there,
    // so the question comes again.
    type("-PLOT\n\n\n" + source.string() + "|Nobody's\n" + source.string() + "|Picture\n\n" + picture +
         "\n\n\n");
    // Removing succeeds only if the plot has written the file, so this checks and tidies up at
    // once.
    EXPECT_TRUE(fs::remove(picture)) << said();
}

TEST_F(PageSetups, LargerPaperIsSeenWhole)
{
    type("-LAYOUT S Layout1\n-PAGESETUP \nISO A1 (841.00 x 594.00 MM)\n\n\n\n\n\n\n\n\n");
    // The paper is measured in inches here: 594 mm are about 23.4, and the view must be higher
    // than that. The larger sheet needs more than 33.1.
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 594 / 25.4);
    type("-PAGESETUP \nISO A0 (1189.00 x 841.00 MM)\n\n\n\n\n\n\n\n\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 841 / 25.4) << "where nothing but the size has changed";
}

TEST_F(PageSetups, AskOnceHowTheShownViewsAreShaded)
{
    struct : UiBackend {
        int asked = 0;
        int ask(UiQuestion& question) override
        {
            // Counts this one question and gives each question its default answer, so the command
            // runs through without a user.
            asked += question.id == L"Plot.ShadePlot";
            return question.unanswered;
        }
    } user;
    type("BOX 0,0 5,5 5\n-LAYOUT S Layout1\n-LAYOUT C\n\nTwo\n-LAYOUT C\n\nThree\nMSPACE\nVSCURRENT "
         "Hidden\nPSPACE\n"
         "PAGESETUP New Mine\n\n\n\n\n\n\n\n\n\n\n\n");
    UiBackend* const before = uiBackend();
    setUiBackend(&user);
    type("PAGESETUP Layouts Mine\n*\n");
    // Put back before anything is checked, as the backend is a local of this test.
    setUiBackend(before);
    // The setup goes to three layouts, but the question may come only once.
    EXPECT_EQ(user.asked, 1) << said();
    EXPECT_TRUE(hasSaid("page setup now: 3.")) << said();
}

TEST_F(PageSetups, TellThatViewsKeepTheirHiddenLinesUntilTheyLeaveThemOut)
{
    const std::string hide = "-PAGESETUP \n\n\n\n\n\n\n\n\nY\n";
    type("-LAYOUT S Layout1\n" + hide);
    EXPECT_NE(said().find("MVIEW Hideplot"), std::string::npos) << said();
    // With hidden lines switched on in the view itself, the same answers no longer bring the hint.
    type("MVIEW _H _ON _L \n" + hide);
    EXPECT_EQ(said().find("MVIEW Hideplot"), std::string::npos) << said();
}

TEST_F(PageSetups, AreChosenWithoutPlotting)
{
    set(L"MEASUREMENT", 1);
    type("LINE 0,0 20,10 \n-PAGESETUP PNG\n\n_L\nN\n_E\n1=5\n3,4\n\nY\n\n");
    ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->getPlotCfgName(), L"PNG.pc3") << said();
    EXPECT_EQ(model->plotType(), ZrDbPlotSettings::kExtents);
    // The answer for landscape is stored as a quarter turn of the paper.
    EXPECT_EQ(model->plotRotation(), ZrDbPlotSettings::kQuarterTurn);
    model->close();
    // Escape in the middle of the questions must end the command.
    type("-PAGESETUP None\n\x1b");
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0);
}

// Sheets of others name printers that aren't here, in drawings that never said whether they are metric.
TEST_F(PageSetups, OfMissingPrintersKeepTheSizeOfTheSheet)
{
    set(L"MEASUREMENT", 0);
    // Returns the layout open, so each caller has to close it before the next command needs it.
    const auto sheet = [] { return zrdbLayoutManager()->findLayoutNamed(L"Layout1", curDwg); };
    ZrDbLayout* layout = sheet();
    layout->upgradeOpen();
    ZrDbImpPlotSettings& data = *layout->impSettings();
    data.setPlotCfgName(L"Their printer.pc3");
    data.setPlotPaperSize(594, 841);
    data.plotPaperUnits = ZrDbPlotSettings::kMillimetres;
    layout->close();
    type("-LAYOUT Set Layout1\n-PLOT\n\n\n\n");
    // The printer named in the sheet isn't there, so the prompt offers the PDF device instead.
    EXPECT_EQ(prompt(), "Plot device, or ? <DWG To PDF.pc3>: ");
    type("\n" + source.string() + ".pdf\nYes\n\n");
    EXPECT_TRUE(fs::remove(source.string() + ".pdf")) << said();
    layout = sheet();
    double width = 0, height = 0;
    layout->getPlotPaperSize(width, height);
    // Plotting on the other device must leave the size and units stored in the sheet alone.
    EXPECT_EQ(width, 594);
    EXPECT_EQ(layout->plotPaperUnits(), ZrDbPlotSettings::kMillimetres);
    layout->close();
}

TEST_F(PageSetups, TellWhereAnnotationsHaveNoSizeForAView)
{
    type("CANNOSCALE 1:2\nTEXT 1,1 1 0 note\n\nCHPROP L\n\nAnnotative Y\n\n-LAYOUT Set Layout1\n");
    type("VPEDIT ALL\n\nS\n1:2 \n");
    EXPECT_FALSE(hasSaid("no size")) << "it has this one, and the blank behind is a slip";
    // The text knows only 1:2, which was current when it became annotative, so 1:4 has to bring
    // the message.
    type("VPEDIT ALL\n\nS\n1:4\n");
    EXPECT_TRUE(hasSaid("no size for 1:4"));
    // Now the text is given the new scale by itself, so there is nothing to tell.
    type("U\nANNOAUTOSCALE 4\nVPEDIT ALL\n\nS\n1:4\nANNOAUTOSCALE -4\n");
    EXPECT_FALSE(hasSaid("no size"));
    type("ATTDEF \nPART\nPart\nA1\n1,1 1 0\n-BLOCK S\nA Y N\n1,1 L\n\n-INSERT S 1,1 1 1 0 \n");
    type("VPEDIT ALL\n\nS\n1:2\n");
    EXPECT_FALSE(hasSaid("no size")) << "what lies on the sheet itself needs none";
}

// Annotations follow the scale that is given, whichever way. Who takes back the making of a view,
// and does it again, sees the same there.
TEST_F(PageSetups, ViewsKeepTheScaleThatTheyWereGiven)
{
    type("CIRCLE 3,3 2\n-LAYOUT Set Layout1\nERASE ALL \nMVIEW 1,4.5 5,7.5\nMSPACE\nZOOM 1/4XP\n");
    const double height = variable<double>(L"VIEWSIZE");
    // The four steps are MVIEW, MSPACE, ZOOM and PSPACE, so the view itself is taken back and made
    // again.
    type("PSPACE\nUNDO 4\nMREDO 4\nMSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9) << said();
    type("ZOOM 1/10XP\n");
    EXPECT_EQ(getSysVarString(L"CANNOSCALE"), L"1:10") << said();
    // Going back to the previous zoom must take the annotation scale along, not just the view.
    type("ZOOM 1/20XP\nZOOM Previous\n");
    EXPECT_EQ(getSysVarString(L"CANNOSCALE"), L"1:10") << said();
    for (const std::string scale : {"75", "500000", "400000"}) { // also for symbols that are still to come
        type("ZOOM 1/" + scale + "XP\n");
        EXPECT_EQ(zr::toUtf8(getSysVarString(L"CANNOSCALE")), "1:" + scale) << said();
    }
    type("PSPACE\nVPEDIT ALL \n_Scale 1:20\nMSPACE\n");
    EXPECT_EQ(getSysVarString(L"CANNOSCALE"), L"1:20") << said();
}

TEST_F(PageSetups, PagesAreAsLargeOnTheSheetAsOnPaper)
{
    const std::string page = (folder / "page.pdf").string();
    set(L"MEASUREMENT", 1);
    // The unit of the drawing is changed to metres after the export; the attached page must still
    // measure 297 on the sheet.
    type("LINE 0,0 180,0 \nEXPORT\n" + page + "\nINSUNITS 6\n-LAYOUT Set Layout1\n");
    type("PDFATTACH\n" + page + "\n1\n0,0\n\n\nLIST L\n\n");
    EXPECT_TRUE(hasSaid("Width: 297.0"));
}

TEST_F(PageSetups, HaveNamesThatLayoutsShare)
{
    set(L"MEASUREMENT", 1);
    const auto paperOf = [this](const wchar_t* layout) {
        ZrDbLayout* const found = zrdbLayoutManager()->findLayoutNamed(layout, curDwg);
        const std::string paper = found ? zr::toUtf8(found->getCanonicalMediaName()) : "";
        if (found)
            found->close();
        // Six characters are enough to tell the sizes apart, such as "ISO_A4". An unknown layout
        // gives an empty string.
        return paper.substr(0, 6);
    };
    const std::string rest = "M\nL\nN\nL\n1=1\n.\nY\n\n";
    type("-LAYOUT N Other\n-LAYOUT S Other\n-LAYOUT S Layout1\n");
    // Names with blanks are quoted, since a blank would otherwise end the answer.
    type("PAGESETUP N\nPlan\n\"DWG To PDF.pc3\"\n\"ISO A3 (420.00 x 297.00 MM)\"\n" +
         rest); // as lists show them
    // Making a setup changes no layout; only setting it does.
    EXPECT_EQ(paperOf(L"Layout1"), "ISO_A4");
    type("PAGESETUP S\nplan\n");
    EXPECT_EQ(paperOf(L"Layout1"), "ISO_A3") << said();
    type("PAGESETUP R\nPlan\nWall\nPAGESETUP M\nWall\n\nISO A2 (594.00 x 420.00 MM)\n" + rest);
    // Layout1 uses the setup and follows it through the new name and the new paper, while Other
    // never took it.
    EXPECT_EQ(paperOf(L"Layout1"), "ISO_A2") << said();
    EXPECT_EQ(paperOf(L"Other"), "ISO_A4");
    // None matches no layout, and the pattern after the comma finds Other.
    type("PAGESETUP L\nWall\nNone,Ot*\n");
    EXPECT_EQ(paperOf(L"Other"), "ISO_A2") << said();
    type("MODEL\nPAGESETUP S\nWall\n");
    EXPECT_TRUE(hasSaid("settings for layouts"));
    type("PAGESETUP D\nWall\nPAGESETUP S\nWall\n");
    EXPECT_TRUE(hasSaid("no \"Wall\""));
    // Deleting the setup leaves the paper of the layouts that used it.
    EXPECT_EQ(paperOf(L"Layout1"), "ISO_A2");
    type("-LAYOUT S Other\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 420) << "the larger paper is seen whole here, too";
}
