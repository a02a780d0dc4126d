// When a drawing is drawn anew, and when only shown again.
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "database/classic_text.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "hostui/picker_dialogs.h"
#include "modules/graphics/seen_in_layouts.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "regeneration/append.h"
#include "regeneration/redraw.h"
#include "regeneration/regenerate.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"
#include "text/font_loading.h"
#include "text/font_substitution.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Types commands as a user would and checks what is then drawn, told or still noted as pending.
// The first tests hold full regenerations against mere redraws and against layers frozen in one
// viewport or everywhere. The fixture's two helpers build the layers and the nested block some
// tests need, each inside a command of its own. The font tests make a style or FONTALT name a file
// that can't be found, load the fonts again, and then look at the list of missing fonts and at the
// messages. FONTALT is shared by the whole program, so each test that sets it empties it again at
// its end.
class RegenerationRequests : public DrawnObjects
{
protected:
    // The first reference to it lies at 0,0.
    void insertBlock(const std::vector<ZrDbEntity*>& contents, ZrDbObjectId layer)
    {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbBlockTable> blocks(curDwg->tableId(SymbolKind::Block),
                                                           ZrDb::kForWrite);
            auto* const block = new ZrDbBlockTableRecord;
            block->setName(L"SIGN");
            blocks->add(block);
            for (ZrDbEntity* const each : contents) {
                block->appendZrDbEntity(each);
                each->close();
            }
            // The reference needs the block's id, so it is made after the block was added to its
            // table and while the block is still open.
            auto* const reference = new ZrDbBlockReference({0, 0, 0}, block->objectId());
            block->close();
            reference->setDatabaseDefaults(curDwg);
            // Set after the defaults, so that the layer asked for is the one that stays.
            reference->setLayer(layer);
            EXPECT_EQ(apndrZrDbEntity(reference), Zorv::eOk);
        });
    }
    ZrDbObjectId newLayer(const wchar_t* name)
    {
        ZrDbObjectId id;
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbLayerTable> layers(curDwg->tableId(SymbolKind::Layer),
                                                           ZrDb::kForWrite);
            auto* const layer = new ZrDbLayerTableRecord;
            layer->setName(name);
            layers->add(layer);
            // The id is taken once the table has the layer and before the layer is closed.
            id = layer->objectId();
            layer->close();
        });
        return id;
    }
};

TEST_F(RegenerationRequests, WaitForTheEndOfATransparentCommand)
{
    inCommand(noteRegenIsNeeded);
    said();
    // LINE still waits for its second point while REGENAUTO runs within it, so the pending request
    // may be carried out only when LINE ends with the next input.
    type("LINE 1,1 'REGENAUTO ON\n");
    EXPECT_FALSE(hasSaid("Regenerating model."));
    type("2,2 \n");
    EXPECT_TRUE(hasSaid("Regenerating model."));
    EXPECT_FALSE(isRegenNeeded());

    // REGENAUTO is on already by now. A request noted afterwards outlives a plain LINE and stays
    // pending.
    inCommand(noteRegenIsNeeded);
    type("LINE 3,3 4,4 \n");
    EXPECT_TRUE(isRegenNeeded()); // nobody has asked for it
}

TEST_F(RegenerationRequests, AreToldWhenTheyAreDoneUnlessNobodyWantsToHear)
{
    for (const int isQuiet : {0, 1}) {
        set(L"NOMUTT", isQuiet);
        // Takes away what was told before, or the message of the first round would still be found
        // in the second.
        said();
        type("REGEN\n");
        // With NOMUTT at 0 the right side is false, so the message must be there; with 1 it is
        // true, so the message must be absent.
        EXPECT_NE(hasSaid("Regenerating model."), isQuiet == 1);
    }
    set(L"NOMUTT", 0);
}

TEST_F(RegenerationRequests, RedrawingClearsWhatBelongsToNoObject)
{
    type("LINE 1,1 9,1 \n");
    // Draws from 1,3 to 9,3 straight on the display, with the points turned into the viewport's
    // screen coordinates first. No object stands behind the stroke, so nothing can bring it back
    // once it is cleared.
    const auto addStroke = [&] {
        inCommand([] {
            const ZrPoint<int> from = GetCurVP()->cvdtsc({1, 3}), to = GetCurVP()->cvdtsc({9, 3});
            ZrDisplay::curDisplay()->VectorLogicalNonDraw(from.x, from.y, to.x, to.y, kRenderMode);
        });
    };
    // Each command has to wipe the stroke at height 3 and keep the real line at height 1.
    for (const char* const command : {"REDRAW\n", "REDRAWALL\n", "REGEN\n"}) {
        addStroke();
        EXPECT_TRUE(isDrawnNear(5, 3));
        type(command);
        EXPECT_FALSE(isDrawnNear(5, 3)) << command;
        EXPECT_TRUE(isDrawnNear(5, 1)) << command;
    }
    addStroke();
    inCommand([] {
        // While the hold lives, a redraw is only noted as wanted. The stroke is still there after
        // the hold has gone, so letting go of it doesn't redraw by itself.
        const RedrawHold hold;
        redrawViewport();
        EXPECT_TRUE(hold.isRedrawWanted());
    });
    EXPECT_TRUE(isDrawnNear(5, 3));
}

TEST_F(RegenerationRequests, ABlockIsFrozenWithItsLayerInOneViewport)
{
    const ZrDbObjectId signs = newLayer(L"SIGNS"), walls = newLayer(L"WALLS");
    auto* const line = new ZrDbLine({1, 2, 0}, {9, 2, 0});
    line->setLayer(walls);
    insertBlock({line}, signs);
    EXPECT_TRUE(isDrawnNear(5, 2));
    // Empties the viewport's set of frozen layers before adding the one given, so each call also
    // thaws the layer of the call before.
    const auto freeze = [&](ZrDbObjectId layer) {
        inCommand([&] {
            GetCurVP()->FreeFrozenLayerBitmap();
            GetCurVP()->AddFrozenLayertoBitmap(ZrDbObjectPointer<ZrDbLayerTableRecord>(layer)->tableIndex());
            regenerate(What::Viewport);
        });
    };
    // The line itself is on WALLS, which stays thawed. It vanishes because the reference that
    // shows it is on SIGNS.
    freeze(signs);
    EXPECT_FALSE(isDrawnNear(5, 2));
    EXPECT_EQ(database()->extmax().x, 9); // it is there all the same
    // Neither the line nor its reference is on layer 0, and SIGNS is thawed by the same call, so
    // the line comes back.
    freeze(curDwg->layerZero());
    EXPECT_TRUE(isDrawnNear(5, 2));
}

TEST_F(RegenerationRequests, ABlockIsFrozenWithItsLayerAtOnce)
{
    // Builds by commands what insertBlock builds in code: a line on WALLS inside SIGN, whose
    // reference is then moved to SIGNS.
    type("-LAYER N WALLS,SIGNS\n\nLINE 1,2 9,2\n\nCHPROP L\n\nLA WALLS\n\n-BLOCK SIGN\n0,0 L\n\n");
    type("-INSERT SIGN\n0,0 1 1 0\nCHPROP L\n\nLA SIGNS\n\n");
    EXPECT_TRUE(isDrawnNear(5, 2));
    // No REGEN is typed after freezing or thawing; the layer command alone has to bring the
    // picture up to date.
    type("-LAYER F SIGNS\n\n");
    EXPECT_FALSE(isDrawnNear(5, 2));
    type("-LAYER T SIGNS\n\n");
    EXPECT_TRUE(isDrawnNear(5, 2));
}

TEST_F(RegenerationRequests, MissingFontsAreReplacedByTheAlternateOne)
{
    const auto load = [&] {
        inCommand([] { smextrac(true); });
        type("REGEN\n");
    };
    // Both the font file and the big font are missing, which is why two names are expected further
    // down.
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database()->textstyle(), ZrDb::kForWrite);
        style->setFileName(L"nowhere.shx");
        style->setBigFontFileName(L"farther.shx");
    });
    prefs().FONTALT = ZrString();
    load();
    EXPECT_EQ(zrdbMissingFonts().length(), 0); // without an alternate font nothing is looked for
    prefs().FONTALT = L"txt.shx";
    load();
    ASSERT_EQ(zrdbMissingFonts().length(), 2);
    EXPECT_EQ(zrdbMissingFonts()[0], L"nowhere.shx");
    EXPECT_FALSE(hasSaid("nowhere.shx")) << "no text has it";
    // The same load that only listed the fonts before must now tell of them, since a text needs
    // one.
    type("(entmake '((0 . \"TEXT\") (10 1 1 0) (40 . 1.0) (1 . \"A\")))\n");
    load();
    EXPECT_TRUE(hasSaid("The font nowhere.shx is missing. txt.shx stands in for it."));
    for (const bool isThere : {true, false}) {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database()->textstyle(), ZrDb::kForWrite);
            style->setFileName(isThere ? L"arialbd.ttf" : L"nowhere.ttf"); // one has a twin of equal widths
            style->setBigFontFileName(L"");
        });
        load();
        EXPECT_EQ(hasSaid(".ttf is missing"), !isThere);
    }
    prefs().FONTALT = ZrString();
}

TEST_F(RegenerationRequests, MissingFontsAreToldWhicheverWayTextsCome)
{
    const TemporaryFolder folder;
    const std::string plan = folder.path() + "/plan.dwg", plot = folder.path() + "/plan.pdf";
    // COMPILE turns this into signs.shx, from which the linetype FENCE takes its shape CROSS.
    std::ofstream(folder.path() + "/signs.shp") << "*65,4,CROSS\n014,018,01C,0\n";
    std::ofstream(folder.path() + "/fence.lin") << "*FENCE,\nA,1,-1,[CROSS,signs.shx,S=0.1],-1\n";
    prefs().FONTALT = L"txt.shx";
    // Makes a text in the style OFFICE, an MTEXT that names its own face, and a line with the
    // linetype FENCE. The list in place is appended to each: unset at first, it adds nothing, and
    // later it sends the same three objects to Layout1.
    const std::string texts = R"((mapcar '(lambda (data) (entmake (append data place)))
        '(((0 . "TEXT") (10 1 1 0) (40 . 1.0) (7 . "OFFICE") (1 . "A"))
          ((0 . "MTEXT") (10 1 3 0) (40 . 1.0) (1 . "{\\fNo Such Face|b0;A}"))
          ((0 . "LINE") (10 1 4 0) (11 9 4 0) (6 . "FENCE")))))"
                              "\n";
    // The order matters: signs.shx must be compiled before the linetype that refers to it is
    // loaded, and the style and linetype must exist before the objects that use them.
    type("SAVEAS\n\n" + plan + "\nCOMPILE\n" + folder.path() + "/signs.shp\n-LINETYPE L FENCE\n" +
         folder.path() + "/fence.lin\n\n" +
         R"((entmake '((0 . "STYLE") (2 . "OFFICE") (70 . 0) (3 . "office.shx"))))"
         "\n" +
         texts + "(setq place '((67 . 1) (410 . \"Layout1\")))\n" + texts + "QSAVE\n");
    close();
    // Removed only after the plan was saved and closed, so the plan now refers to shapes that
    // can't be found.
    std::filesystem::remove(folder.path() + "/signs.shx");
    // The first way opens the plan itself; the others start a new drawing and bring the plan into
    // it. The copied layout is reached as "Layout1 (2)", as the new drawing has a Layout1 of its
    // own.
    const std::pair<const char*, std::string> ways[] = {
        {"opened", "OPEN\n" + plan + "\n"},
        {"a block", "NEW\n\n-INSERT\n" + plan + "\n0,0 1 1 0\n"},
        {"a reference", "NEW\n\n-XREF A " + plan + "\n0,0 1 1 0\n"},
        {"a layout", "NEW\n\n-LAYOUT T " + plan + "\nLayout1\n-LAYOUT S\nLayout1 (2)\n"}};
    for (const auto& [way, steps] : ways) {
        said();
        type(steps);
        // Kept in a string, because three messages are looked for in the same output.
        const std::string told = said();
        for (const char* const words :
             {"font office.shx is missing. txt.shx stands in", "font No Such Face is",
              "signs.shx is missing. Its shapes are left out"})
            EXPECT_NE(told.find(words), std::string::npos) << way << ": " << words << "\n" << told;
        type("-PLOT\n\n\n\n\n" + plot + "\n\n\n");
        const std::string remarks = said();
        // The plot names the missing fonts once more, this time together in one remark.
        EXPECT_NE(remarks.find("fonts are missing: No Such Face, office.shx"), std::string::npos)
            << way << remarks;
        EXPECT_NE(remarks.find("these shapes can't be found: "), std::string::npos) << way;
        close();
        std::filesystem::remove(plot);
    }
    prefs().FONTALT = ZrString();
}

TEST_F(RegenerationRequests, MissingFontsStandInTheLogOfPlotsWhereNobodyIsThere)
{
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database()->textstyle(), ZrDb::kForWrite);
        style->setFileName(L"nowhere.shx");
    });
    prefs().FONTALT = L"txt.shx";
    // Loads the fonts with a log of its own attached and tells whether a warning reached it. The
    // flag is a reference into the program's own parameters, so it is put back right after the
    // load. The logger is detached before the log, a local object, goes out of scope.
    const auto isLogged = [this](bool inBackground) {
        ZorvPlotFileLogger log;
        get_plot_environment()->host_services().logger().setExtraLogger(&log);
        bool& background = ZrApAppImp::theApp()->initParamsImp()->background;
        background = inBackground;
        inCommand([] { smextrac(true); });
        background = false;
        get_plot_environment()->host_services().logger().setExtraLogger(nullptr);
        return log.warningHasHappenedInJob();
    };
    EXPECT_TRUE(isLogged(true));
    EXPECT_FALSE(isLogged(false));
    prefs().FONTALT = ZrString();
}

TEST_F(RegenerationRequests, WhoIsThereChoosesAnotherFontForAMissingOne)
{
    const auto load = [&] { inCommand([] { smextrac(true); }); };
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database()->textstyle(), ZrDb::kForWrite);
        style->setBigFontFileName(L"faraway.shx");
    });
    prefs().FONTALT = L"txt.shx";
    // Gives back the former setting, which is restored below; that second call returns true, the
    // value set here. While the question is suppressed the font simply stays in the list.
    const bool before = zredSupressFontSubstitutionDialog(true);
    load();
    EXPECT_EQ(zrdbMissingFonts().length(), 1);
    EXPECT_TRUE(zredSupressFontSubstitutionDialog(before));

    // Prepared before the load, since the question comes up during it.
    expect(L"Zorv.UnresolvedFontFiles", 1001);
    load();
    EXPECT_TRUE(hasSaid("\"faraway.shx\""));
    EXPECT_EQ(prompt(), "The font faraway.shx is missing. File to use in its place <none>: ");
    // An empty answer takes the default, none. The font stays missing, so the next load asks
    // again.
    type("\n");
    EXPECT_EQ(zrdbMissingFonts().length(), 1);
    expect(L"Zorv.UnresolvedFontFiles", 1001);
    load();
    type("txt.shx\n");
    EXPECT_EQ(zrdbMissingFonts().length(), 0);
    // No dialog is expected this time: a load that asked again would show that the answer had been
    // lost.
    load(); // the answer holds
    EXPECT_EQ(zrdbMissingFonts().length(), 0);
    prefs().FONTALT = ZrString();
}

TEST_F(RegenerationRequests, DrawingsThatOpenAskForFontsOnlyWithADialog)
{
    // Stands in as the host's font dialog for as long as it lives. It notes which font was asked
    // for and answers with txt.shx.
    struct Dialog : IZrApHostDialog {
        Dialog() { ZrApHostDialogFontSelect::instance()->setHost(this); }
        ~Dialog() { ZrApHostDialogFontSelect::instance()->setHost(nullptr); }
        int showDialog(ZrApHostDialogParams* params) override
        {
            auto& request = static_cast<ZrApFontSelectDialogParams&>(*params);
            missing = request.unfoundFont();
            request.setSelectedFont(L"txt.shx");
            request.setReturnCode(ZrApHostDialogParams::kAccepted);
            return 0;
        }
        ZrString missing;
    };
    const TemporaryFolder own;
    const std::string file = own / "zorv-fonts.dwg";
    type("SAVEAS\n\n" + file + "\n");
    close();
    const auto open = [&] {
        prefs().FONTALT = ZrString(); // nothing to ask for in the empty one
        newDrawing();
        // Set only after the new drawing is there and before OPEN, so that any question about
        // lost.shx belongs to the drawing being opened.
        prefs().FONTALT = L"lost.shx";
        type("OPEN\n" + file + "\n");
        EXPECT_EQ(variable<std::string>(L"DWGNAME"), "zorv-fonts.dwg");
    };
    open();
    // Without a dialog the drawing opens all the same, and the preference keeps the name that
    // can't be found.
    EXPECT_EQ(prefs().FONTALT, L"lost.shx");
    close();
    const Dialog dialog;
    open();
    EXPECT_EQ(dialog.missing, L"lost.shx");
    // The font chosen in the dialog replaces the preference itself, not just the font of this
    // drawing.
    EXPECT_EQ(prefs().FONTALT, L"txt.shx");
    prefs().FONTALT = ZrString();
    // Written after FONTALT was emptied, so that the dialog's choice isn't what is kept.
    writecfgprefs();
    std::filesystem::remove(file);
}

// Nothing of the model was drawn before.
TEST_F(RegenerationRequests, ShowTheModelInTheFirstViewOnASheetThatWasOpened)
{
    const TemporaryFolder own;
    const std::string file = own / "zorv-sheet.dwg";
    // The line goes to the model, then the emptied Layout1 is made current, so the drawing is
    // saved showing a sheet without any view of the model.
    type("LINE 0,0 9,9 \n-LAYOUT S Layout1\nERASE ALL \nSAVEAS\n\n" + file + "\n");
    close();
    newDrawing();
    type("OPEN\n" + file + "\n");
    ASSERT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    const ZrDbObjectId line(zrdbSpaceOf(curDwg->modelSpaceId())->first());
    // The line is in the database but has no segment yet; the view made by MVIEW has to cause it
    // to be drawn.
    EXPECT_FALSE(segmentOf(line));
    type("MVIEW F\n");
    EXPECT_TRUE(segmentOf(line));
}

TEST_F(RegenerationRequests, FindWhatShowsAnObjectInsideBlocks)
{
    auto* const inside = new ZrDbLine({0, 0, 0}, {1, 1, 0});
    insertBlock({inside}, newLayer(L"SIGNS"));
    const ZrDbObjectId line = inside->objectId();
    type("BLOCK OUTER\n0,0 ALL \nINSERT OUTER\n5,5 1 1 0\n"); // SIGN is only seen through it now
    // UNUSED takes this line out of the model and is never inserted, so nothing shows the line.
    // The LINE after it stays in the model as an object of its own.
    type("LINE 1,1 2,2 \nBLOCK UNUSED\n0,0 L \n");
    type("LINE 1,1 2,2 \n");
    const auto contents = [](ZrDbObjectId block) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        std::vector<ZrDbObjectId> objects;
        for (ZrDbBlockTableRecordIterator each(record->space(), true, true); !each.done(); each.step())
            objects.push_back(each.getEntityId());
        return objects;
    };
    // After the commands above the model holds the reference to OUTER first and the last line
    // second.
    const ZrDbObjectId model = curDwg->modelSpaceId(), outer = contents(model)[0], own = contents(model)[1];
    ZrDbObjectId block;
    ASSERT_EQ(SymUtil::getSymbolId(SymUtil::kBlock, L"UNUSED", block, curDwg), Zorv::eOk);
    const ZrDbObjectId unused = contents(block)[0];

    ZrArray<LayoutEntityGroup> groups;
    ZrDbObjectIdArray unseen;
    ASSERT_EQ(zredGroupEntitiesForRegen(curDwg, {line, own, unused}, groups, &unseen), Zorv::eOk);
    ASSERT_EQ(groups.length(), 2); // the model and a sheet
    // Looked up by its space, so the test doesn't depend on the order of the groups.
    const auto seen = std::ranges::find(groups, model, &LayoutEntityGroup::space);
    // Each object is mapped to what shows it directly in that space. The line lies in SIGN, which
    // lies in OUTER, so it leads to the outermost reference; an object that lies in the model
    // itself leads to itself.
    EXPECT_EQ(seen->entities, (std::map<ZrDbObjectId, ZrDbObjectId>{{line, outer}, {own, own}}));
    ASSERT_EQ(unseen.length(), 1);
    EXPECT_EQ(unseen[0], unused);
}
