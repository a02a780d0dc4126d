// Plot styles by name.
#include "modules/plotting/plot_settings.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include <filesystem>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "files/exchange_files.h"
#include "hostui/picker_dialogs.h"
#include "layouts/plot_style_lists.h"
#include "layouts/plot_style_names.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "ui/UiBackend.h"

namespace
{

// These tests need a drawing whose plot styles go by name. A drawing gets that from PSTYLEPOLICY
// when it is made, so the fixture changes the policy and then starts a drawing of its own for each
// test.
class PlotStyles : public Drafting
{
protected:
    void SetUp() override
    {
        // The order counts: the base class first, then the policy, then the drawing. A change of
        // the policy does nothing to a drawing that is there already.
        Drafting::SetUp();
        set(L"PSTYLEPOLICY", 0);
        newDrawing();
    }
    void TearDown() override
    {
        set(L"PSTYLEPOLICY", 1);
        Drafting::TearDown();
    }

    static ZrString current(bool display = false)
    {
        ZrString name;
        EXPECT_EQ(getCurrentPlotStyleName(name, display), Zorv::eOk);
        return name;
    }
};

} // namespace

TEST_F(PlotStyles, NewObjectsGetTheCurrentOne)
{
    EXPECT_EQ(current(), ZrString(L"ByLayer"));
    type("-PLOTSTYLE _set normal\n\n");
    EXPECT_EQ(current(), ZrString(L"Normal"));
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "Normal");
    EXPECT_TRUE(plotStyleNameExistsInDictionary(L"NORMAL"));
    type("LINE 0,0 1,1 \n");
    ZrDbQuickSpaceIterator objects;
    objects.setSpace(database()->modelSpaceId());
    ZrDbObjectId style;
    // A style with a name of its own is kept as an id, so the kind is kPlotStyleById and the id
    // isn't null. ByLayer and ByBlock are kinds by themselves.
    EXPECT_EQ(objects.impEntity()->getPlotStyleNameId(style), ZrDb::kPlotStyleById);
    EXPECT_FALSE(style.isNull());
    // The unknown name is refused and the question comes again, so BYBLOCK answers the same
    // command.
    type("-PLOTSTYLE _set Unheard of\nBYBLOCK\n_?\n\n");
    EXPECT_TRUE(hasSaid("doesn't know this one"));
    EXPECT_EQ(current(), ZrString(L"ByBlock"));
    // Three steps back: the second -PLOTSTYLE, the line and the first -PLOTSTYLE. That the last
    // one brings back ByLayer shows that setting the current style can be undone.
    type("U\nU\nU\n");
    EXPECT_EQ(current(), ZrString(L"ByLayer"));

    addUniqueToPlotStyleNameDictionary(L"ByLayer"); // belongs to no drawing
    EXPECT_FALSE(plotStyleNameExistsInDictionary(L"ByLayer"));
    EXPECT_EQ(setCurrentPlotStyleName(L"a|b*"), Zorv::eBadArgument);

    setCurrentPlotStyleName(L"Pale");
    // The current style is the one that is renamed, and it has to follow to the new name.
    type("RENAME P\nPale\nFaint\n");
    EXPECT_EQ(current(), ZrString(L"Faint")) << said();
}

TEST_F(PlotStyles, AreSavedWithTheDrawing)
{
    // The process id in the name keeps test runs apart that go on at the same time and share the
    // folder.
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("styles" + std::to_string(::getpid()) + ".dwg");
    type("-PLOTSTYLE _set normal\n\nSAVEAS\n\n" + file.string() + "\n");
    // The file is read into a database of its own, so the dictionary that is checked comes from
    // the disk and not from the open drawing.
    const std::unique_ptr<ZrDbDatabase> saved = readDrawing(file.wstring().c_str());
    ASSERT_TRUE(saved) << said();
    const ZrDbObjectPointer<ZrDbDictionary> names(saved->plotStyleNameDictionaryId());
    EXPECT_TRUE(names && names->has(L"Normal"));
    std::filesystem::remove(file);
}

// The current layer was still being read.
TEST_F(PlotStyles, OfLayersAreSetByCommand)
{
    // Setting a name that the drawing hasn't got yet also adds it, so the -LAYER command below
    // finds "Pale" in the dictionary.
    setCurrentPlotStyleName(L"Pale");
    type("-LAYER PS\nPale\n\n\n");
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(database()->clayer());
    EXPECT_EQ(zrdbKeyOf(layer->plotStyleNameId()), L"Pale") << said();
}

TEST_F(PlotStyles, OfObjectsAreSetByListsThatNameThemAlone)
{
    // Group 390 of the first line holds its style. The list for the second line has nothing but
    // the entity and that group, without group 380, which tells the kind of style. Changing the
    // object has to set that as well: 3 means a style by id.
    type("-PLOTSTYLE _set normal\n\nLINE 0,0 1,1 \n(setq style (assoc 390 (entget (entlast))))\n"
         "-PLOTSTYLE _set bylayer\n\nLINE 0,0 2,2 \n(entmod (list (cons -1 (entlast)) style))\n");
    // Called for its effect alone: it takes away what was said so far, so that the check sees only
    // the answer to the next input.
    said();
    type("(assoc 380 (entget (entlast)))\n");
    EXPECT_TRUE(hasSaid("(380 . 3)"));
}

TEST_F(PlotStyles, OfACornerBetweenTwoOfThemIsTheCurrentOne)
{
    // The two lines have the styles Normal and ByLayer. As they disagree, the arc between them
    // takes neither, but the current style ByBlock, which is kind 1 in group 380.
    type("-PLOTSTYLE _set normal\n\nLINE 0,0 9,0 \n-PLOTSTYLE _set bylayer\n\nLINE 9,0 9,9 \n"
         "-PLOTSTYLE _set byblock\n\nFILLET R 1 5,0 9,5\n");
    said();
    type("(assoc 380 (entget (entlast)))\n");
    EXPECT_TRUE(hasSaid("(380 . 1)"));
}

TEST_F(PlotStyles, ListsAreSorted)
{
    ZrArray<ZrString> sorted;
    // "A" and "a" are the same name. The first spelling stays, so four names become the three A, b
    // and C, sorted without regard to case.
    sortPlotStyleList({L"b", L"A", L"a", L"C"}, sorted);
    ASSERT_EQ(sorted.length(), 3);
    EXPECT_EQ(sorted[0] + sorted[1] + sorted[2], ZrString(L"AbC"));
}

// The user's answer becomes the form that drawings store.
TEST_F(PlotStyles, QuestionsTakeKnownNames)
{
    ZrString answer = L"Normal";
    // The status starts at 1, so the 0 expected below must come from the prompt. The answers are
    // typed after the command has begun: the first is no known name, the second asks for the list,
    // the third is taken.
    int status = 1;
    inCommand([&] { status = plotStyleNamePrompt(answer); });
    type("Nothing\n?\nbyblock\n");
    EXPECT_EQ(status, 0);
    EXPECT_EQ(answer, ZrString(L"ByBlock"));
    EXPECT_EQ(getLastPlotStyleName(), ZrString(L"ByBlock"));
}

TEST_F(PlotStyles, OfNewDrawingsAreTheUsers)
{
    EXPECT_EQ(variable<std::string>(L"DEFPLSTYLE"), "ByLayer");
    // Only the first of the three is accepted. ByLayer is no style for a layer, and "Unheard" is
    // unknown, so ByBlock stays the default that the next drawing takes over.
    type("DEFPLSTYLE byblock\nDEFLPLSTYLE bylayer\nDEFPLSTYLE Unheard\n");
    newDrawing();
    EXPECT_EQ(variable<std::string>(L"DEFPLSTYLE"), "ByBlock");
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "ByBlock");
    EXPECT_EQ(variable<std::string>(L"DEFLPLSTYLE"), "Normal") << "a layer can't have that";
    EXPECT_TRUE(plotStyleNameExistsInDictionary(L"Normal")) << "the layer has it";
    type("DEFPLSTYLE ByLayer\n");
    EXPECT_EQ(variable<int>(L"PSTYLEMODE"), 0);
    set(L"PSTYLEPOLICY", 1);
    EXPECT_EQ(variable<int>(L"PSTYLEMODE"), 0) << "the drawing is there already";
    newDrawing();
    EXPECT_EQ(variable<int>(L"PSTYLEMODE"), 1);
}

TEST_F(PlotStyles, StandInTheTableOfFurtherSheets)
{
    // The sheet is made and then made current, because the function that is tested reads the table
    // of the active one.
    const auto tableOfNewSheet = [&](const std::string& name) {
        type("-LAYOUT N " + name + "\n-LAYOUT S " + name + "\n");
        ZrString table;
        getCurrentActivePlotStyleTable(table);
        return table;
    };
    prefs().NewStyleSheet = L"monochrome.ctb";
    newDrawing();
    EXPECT_EQ(tableOfNewSheet("First"), ZrString(L"None")) << "it is for colors";
    // The sheet "First" gets a table of named styles by its page setup. "Second" then starts with
    // that one, although the preference still names a .ctb table, which doesn't fit this drawing.
    type("-PAGESETUP\n\n\n\n\n\n\n\nmonochrome.stb\n\n\n");
    EXPECT_EQ(tableOfNewSheet("Second"), ZrString(L"monochrome.stb")) << said();
    const TemporaryFolder folder;
    const std::string byColour = (folder / "color.dwg").string();
    set(L"PSTYLEPOLICY", 1);
    newDrawing();
    type("SAVEAS\n\n" + byColour + "\nCLOSE\n"); // its sheet has monochrome.ctb
    set(L"PSTYLEPOLICY", 0);
    // The sheet brings monochrome.ctb from a drawing that goes by colors. Here, where styles have
    // names, it must end up with a .stb table. It is called "Layout1 (2)" because this drawing has
    // a Layout1 already.
    type("-LAYOUT T " + byColour + "\nLayout1\n-LAYOUT S\nLayout1 (2)\n");
    ZrString table;
    getCurrentActivePlotStyleTable(table);
    EXPECT_EQ(table, ZrString(L"monochrome.stb")) << said();
    prefs().NewStyleSheet = L"monochrome.stb";
    newDrawing();
    EXPECT_EQ(tableOfNewSheet("First"), ZrString(L"monochrome.stb"));
    prefs().NewStyleSheet = L"";
}

TEST_F(PlotStyles, ShowOnTheScreenWhereTheLayoutWantsThem)
{
    // Sets the table of Layout1 together with the switch that shows it, then regenerates. The
    // layout has to be closed before REGEN, since that reads it.
    const auto showStyles = [&](bool show) {
        inCommand([&] {
            ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(L"Layout1", curDwg);
            ASSERT_EQ(layout->upgradeOpen(), Zorv::eOk);
            layout->setShowPlotStyles(show);
            ZrDbPlotSettingsValidator().setCurrentStyleSheet(layout, L"monochrome.stb");
            layout->close();
        });
        type("REGEN\n");
    };
    type("-LAYOUT _set Layout1\nERASE ALL \n");
    showStyles(false);
    type("CPLOTSTYLE Black\nCECOLOR 1\nLINE 1,1 8,1 \n");
    const Imvel::Image red = picture();
    showStyles(true);
    const Imvel::Image black = picture();
    EXPECT_GT(differentPixels(red, black), 50);
    showStyles(false);
    EXPECT_EQ(picture(), red);

    const TemporaryFolder folder;
    const std::string plan = folder.path() + "/thick.dwg"; // the reference's own names count
    showStyles(true);
    // The line goes out as a block into a file and comes back as a reference. The reference itself
    // is ByLayer and fading is off, so the picture can equal the black one only if the style of
    // the line inside counts.
    type("XDWGFADECTL 0\n-BLOCK B\n0,0 ALL \nCPLOTSTYLE ByLayer\n-WBLOCK " + plan +
         "\nB\nERASE ALL \n-XREF _A " + plan + "\n0,0 1 1 0\n");
    EXPECT_EQ(picture(), black) << said();
    showStyles(false);
    type("ERASE ALL \nCECOLOR 7\nLINE 1,1 8,1 \n");
    EXPECT_EQ(picture(), black);

    // A text with a yellow background, 63 being the group of its color. Were the style Black used
    // for the background too, the picture would be a black rectangle like the solid drawn below.
    const char* const label = "(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (67 . 1) (8 . \"0\") "
                              "(100 . \"ZrDbMText\") (10 1 6 0) (40 . 1) (41 . 8) (71 . 1) (90 . 1) "
                              "(63 . 2) (45 . 1.5) (1 . \"Kitchen\")))\n";
    showStyles(true);
    type("ERASE ALL \nCPLOTSTYLE Black\n" + std::string(label));
    const Imvel::Image readable = picture();
    type("ERASE ALL \nSOLID 1,6 9,6 1,4 9,4 \n");
    EXPECT_GT(differentPixels(readable, picture()), 1000) << "its background isn't black";

    const auto sizeOn = [&](const char* colour) {
        type(std::string("ERASE ALL \nDIMTXT 1\nDIMTFILL 2\nDIMTFILLCLR ") + colour +
             "\n(entmake '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 1 6 0) (13 1 4 0) (14 9 4 0)))\n");
        return picture();
    };
    const Imvel::Image onYellow = sizeOn("2");
    EXPECT_GT(differentPixels(onYellow, sizeOn("7")), 200) << "nor that of a size";
}

TEST_F(PlotStyles, AndTheirTablesAreOfferedByPanels)
{
    const auto joined = [](const ZrArray<ZrString>& names) {
        ZrString all;
        for (const ZrString& name : names)
            all += name + L" ";
        return all;
    };
    inCommand([&] {
        ZrArray<ZrString> names, tables;
        ZrString table = L"monochrome.stb", layout;
        const short mode = activeHeader()->plotStyleMode();
        activeHeader()->setPlotStyleMode(0);
        const int count = GetListOfPlotStyles(names, table, layout, false);
        EXPECT_EQ(count, names.length());
        EXPECT_EQ(joined(names), ZrString(L"Normal ByLayer ByBlock Black Half "));
        EXPECT_EQ(GetListOfPlotStyleTables(tables, true, false), 2);
        EXPECT_EQ(GetPlotStyleTableType(L"monochrome.stb"), PlotStyleTableType::ByName);
        EXPECT_EQ(GetPlotStyleTableType(L"monochrome.ctb"), PlotStyleTableType::ByColour);
        EXPECT_EQ(GetPlotStyleTableType(L"lost.ctb"), PlotStyleTableType::None);
        // Both sheets get the same table that doesn't exist, yet it may be listed only once.
        for (const wchar_t* const each : {L"Layout1", L"Layout2"}) {
            ZrDbLayout* const sheet = zrdbLayoutManager()->findLayoutNamed(each, curDwg);
            if (!sheet)
                continue;
            ASSERT_EQ(sheet->upgradeOpen(), Zorv::eOk);
            ZrDbPlotSettingsValidator().setCurrentStyleSheet(sheet, L"lost.stb");
            sheet->close();
        }
        EXPECT_EQ(joined(getMissingPlotStyleTables(curDwg)), ZrString(L"lost.stb "));
        // In the other mode no names are offered at all. The mode that the drawing had is put back
        // right after.
        activeHeader()->setPlotStyleMode(1);
        EXPECT_EQ(GetListOfPlotStyles(names, table, layout, false), 0);
        activeHeader()->setPlotStyleMode(mode);
    });
}

TEST_F(PlotStyles, AreChosenInDialogsOfTheHost)
{
    // One host for two dialogs, the one for new objects and the one for picked objects. It enters
    // itself in the constructor and leaves in the destructor, so that a test that stops early
    // doesn't leave a pointer to it behind.
    struct Answers : IZrApHostDialog {
        Answers()
        {
            ZrApHostDialogPlotStyle::instance()->setHost(this);
            ZrApHostDialogLayerPlotStyle::instance()->setHost(this);
        }
        ~Answers()
        {
            ZrApHostDialogPlotStyle::instance()->setHost(nullptr);
            ZrApHostDialogLayerPlotStyle::instance()->setHost(nullptr);
        }
        int showDialog(ZrApHostDialogParams* params) override
        {
            if (auto* const ofNew = dynamic_cast<ZrApPlotStyleDialogParams*>(params)) {
                offered = ofNew->getPlotStyleName();
                ofNew->setPlotStyleName(L"Normal");
            } else if (auto* const ofPicked = dynamic_cast<ZrApLayerPlotStyleDialogParams*>(params)) {
                offered = ofPicked->getPlotStyle();
                ofPicked->setPlotStyle(L"ByBlock");
            }
            params->setReturnCode(ZrApHostDialogParams::kAccepted);
            return 0;
        }
        // Starts with a word that no dialog offers, so an empty name, which stands for objects
        // that differ, can be told from a dialog that never came.
        ZrString offered = L"nothing";
    };
    type("LINE 0,0 1,1 \nCPLOTSTYLE Normal\nLINE 2,2 3,3 \nCPLOTSTYLE ByLayer\n"
         "-LAYER _M Fixed\n\nLINE 4,4 5,5 \n-LAYER _LO Fixed\n\n");
    Answers host;
    type("PLOTSTYLE\n");
    EXPECT_EQ(host.offered, ZrString(L"ByLayer"));
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "Normal");

    set(L"EXPERT", 0);
    expect(L"message", UiButton::Ok); // of the locked one
    inCommand([] {
        zds_name all{};
        ASSERT_EQ(zredSSGet(L"_X", nullptr, nullptr, nullptr, &all), ListStatus::Normal);
        // The set becomes the selection that the next PLOTSTYLE works on. Without one, as above,
        // the command sets the current style.
        zredSSSetFirst(&all, nullptr);
        zredSSFree(&all);
    });
    type("PLOTSTYLE\n");
    EXPECT_EQ(host.offered, ZrString()) << "they differ";
    ZrDbQuickSpaceIterator objects;
    std::vector<int> types;
    for (objects.setSpace(database()->modelSpaceId()); objects.currentStub(); objects.nextStub()) {
        ZrDbObjectId style;
        types.push_back(objects.impEntity()->getPlotStyleNameId(style));
    }
    // The two free lines got the style from the dialog, and the one on the locked layer kept its
    // own.
    EXPECT_EQ(types,
              (std::vector<int>{ZrDb::kPlotStyleByBlock, ZrDb::kPlotStyleByBlock, ZrDb::kPlotStyleByLayer}));
    inCommand([] { zredSSSetFirst(nullptr, nullptr); });
}
