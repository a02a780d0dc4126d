// Commands whose question a host answers in a dialog.
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/partial_opening.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/command_dialogs.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_trust.h"
#include "hostui/file_types.h"
#include "hostui/picker_dialogs.h"
#include "modules/commands/command_state.h"
#include "modules/panels/dialogs.h"
#include "modules/panels/pattern_palettes.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"
#include "throat/exported_lookup.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"

#include <functional>
#include <map>
#include <set>
#include <sstream>

namespace
{
// Shows one kind of dialog for as long as it lives.
template <class Kind, class Params> class DialogAnswers : public IZrApHostDialog
{
public:
    // The answer is stored before the object makes itself the host of Kind. From then on Kind
    // holds this address, so the object must stay where it is until it ends.
    explicit DialogAnswers(std::function<int(Params&)> answer) : m_answer(std::move(answer))
    {
        Kind::instance()->setHost(this);
    }
    // Leaves the kind without a host instead of bringing back an earlier one. Two answers for the
    // same kind therefore can't be nested: the end of the inner one would silence the outer one
    // too.
    ~DialogAnswers() { Kind::instance()->setHost(nullptr); }
    // The user's choice travels in the return code of the params; the 0 returned here is the same
    // whether the user accepts or cancels. The cast is unchecked, so Params has to be the type
    // that Kind hands to its host.
    int showDialog(ZrApHostDialogParams* params) override
    {
        params->setReturnCode(m_answer(static_cast<Params&>(*params)));
        return 0;
    }

private:
    std::function<int(Params&)> m_answer;
};
} // namespace

// A plain UCSMAN hands over -1, "+UCSMAN 2" hands over 2, and an empty answer to +UCSMAN gives 0.
// The last +UCSMAN is cancelled while it still asks for its tab, so no fourth entry is added.
TEST_F(Drafting, OpensTheManagerOfCoordinateSystemsAtATab)
{
    type("UCSMAN\n");
    EXPECT_TRUE(prompt().starts_with("Origin")) << "no host shows it";
    // The command still waits for an origin. Without this, the next UCSMAN would be taken as the
    // answer to it.
    cancel();
    std::vector<int> tabs;
    const DialogAnswers<ZrApHostDialogUcsMan, ZrApUcsManDialogParams> dialog([&](auto& question) {
        tabs.push_back(question.tabIndex());
        return ZrApHostDialogParams::kAccepted;
    });
    type("UCSMAN\n+UCSMAN 2\n+UCSMAN\n\n+UCSMAN\n");
    cancel();
    EXPECT_EQ(tabs, (std::vector{-1, 2, 0}));
}

TEST_F(Drafting, PicksColoursAndWidthsInDialogsOfTheHost)
{
    {
        // Captured by reference, so that one host can accept the first question and cancel the
        // second.
        int code = ZrApHostDialogParams::kAccepted;
        const DialogAnswers<ZrApHostDialogTrueColor, ZrApTrueColorDialogParams> dialog([&](auto& question) {
            EXPECT_TRUE(question.metaAllowed());
            question.color() = ZrCmColor::fromIndex(30);
            return code;
        });
        type("COLOR\n");
        EXPECT_EQ(variable<std::string>(L"CECOLOR"), "30");
        // Sets a colour other than the 30 that the dialog enters. After the cancelled dialog 5 is
        // still there, so what was entered has been dropped.
        type("CECOLOR 5\n");
        code = ZrApHostDialogParams::kCancelled;
        type("COLOR\n");
        EXPECT_EQ(variable<std::string>(L"CECOLOR"), "5");
    }
    const DialogAnswers<ZrApHostDialogLineweight, ZrApLineWeightDialogParams> dialog([](auto& question) {
        // The new drawing starts with the width of the layer. This also guards the end of the
        // test: if -LWEIGHT opened the dialog, it would find the width 50 here and fail.
        EXPECT_EQ(question.lineWeight(), ZrDb::kWidthByLayer);
        question.setLineWeight(ZrDb::kWidth050);
        question.setLineWeightDisplay(true);
        return ZrApHostDialogParams::kAccepted;
    });
    type("LWEIGHT\n");
    // CELWEIGHT counts in hundredths of a millimetre: the 0.50 of the dialog reads as 50, and the
    // 0.3 typed below as 30.
    EXPECT_EQ(variable<int>(L"CELWEIGHT"), 50);
    EXPECT_EQ(variable<int>(L"LWDISPLAY"), 1);
    // The answer of the dialog ends the command; nothing is left to be asked on the command line.
    EXPECT_TRUE(document()->isQuiescent());
    type("-COLOR 3\n-LWEIGHT 0.3\n"); // asked on the command line all the same
    EXPECT_EQ(variable<std::string>(L"CECOLOR"), "3");
    EXPECT_EQ(variable<int>(L"CELWEIGHT"), 30);
}

// The line is drawn with CELWEIGHT -3, which means the usual width, so its picture follows
// LWDEFAULT. The value is changed while another drawing is current, and the first one has to look
// different afterwards.
TEST_F(Drafting, TheUsualWidthIsThatOfAllOpenDrawings)
{
    // Taken before the new drawing is made, the count also serves as the number of the current
    // one: with one drawing open it is 1, and the new one becomes first + 1 = 2.
    const int first = ZrApDocImpManager::zrDocMgrObj()->documentCount();
    type("LWDISPLAY 1\nCELWEIGHT -3\nLINE 1,1 9,7 \n");
    const Imvel::Image thin = picture();
    newDrawing();
    type("LWDEFAULT 200\n");
    activate(first);
    EXPECT_NE(picture(), thin);
    // Typed in the first drawing this time. The picture has to equal the early one exactly, so
    // nothing but the width may have changed in between.
    type("LWDEFAULT 25\n");
    EXPECT_EQ(picture(), thin);
    // The second drawing is made current before the close, so that the first one stays.
    activate(first + 1);
    close();
}

// Both ways to a pattern are tried: the palette that returns a code, and the dialog of types that
// changes its arguments in place.
TEST(Pickers, OfferPatterns)
{
    ZrString picked = L"old";
    EXPECT_EQ(pattern_palette(L"ANSI31", picked), -1) << "no host shows them";
    // The host gives the incoming pattern back only in toggle mode. The name that arrives in
    // picked thus shows that toggle_pattern_palette asks in that mode, and that patternOut was
    // empty before.
    const DialogAnswers<ZrApHostDialogHatchPattern, ZrApHatchPatternDialogParams> palette([](auto& question) {
        EXPECT_EQ(question.patternOut(), nullptr);
        if (question.toggleMode())
            question.setPatternOut(question.patternIn());
        return ZrApHostDialogParams::kAccepted;
    });
    EXPECT_EQ(toggle_pattern_palette(L"ANSI31", picked), 0);
    EXPECT_EQ(picked, ZrString(L"ANSI31"));

    // Both are captured or passed by reference: code decides how the next dialog ends, type is
    // read and written by pattern_palette_show.
    int code = ZrApHostDialogParams::kCancelled, type = 1;
    const DialogAnswers<ZrApHostDialogHatchPatternStyle, ZrApHatchPatternStyleDialogParams> types(
        [&](auto& question) {
            question.setPatternType(2);
            question.setPatternName(L"NET");
            return code;
        });
    // The host enters 2 and NET even when it cancels. The type stays 1, so it is copied back only
    // after an accepted dialog.
    pattern_palette_show(type, picked);
    EXPECT_EQ(type, 1);
    code = ZrApHostDialogParams::kAccepted;
    pattern_palette_show(type, picked);
    EXPECT_EQ(type, 2);
    EXPECT_EQ(picked, ZrString(L"NET"));
}

// No dialog is shown here; only the params are built, with different layer colours, and asked for
// the colour of the layer.
TEST(Pickers, KnowTheColourOfTheLayer)
{
    ZrCmColor colour;
    const auto ofLayer = [&](const ZrCmColor& layer) {
        return ZrApTrueColorDialogParams(colour, true, layer, ZrCm::kAllTabs).curLayerColor();
    };
    // A plain colour passes unchanged. A layer can't take its colour from itself, so ByLayer is
    // turned into the foreground colour.
    EXPECT_TRUE(ofLayer(ZrCmColor::fromIndex(30)) == ZrCmColor::fromIndex(30));
    EXPECT_TRUE(ofLayer(ZrCmColor::fromIndex(ZrCm::indexByLayer)) ==
                ZrCmColor(ZrCmEntityColor(ZrCm::kForeground)));
}

// Three cases in order: no host, a host that cancels, a host that accepts. Only the last may give
// true.
TEST(FileTrust, IsRefusedUnlessTheUserSaysYes)
{
    EXPECT_FALSE(displayDigitalSignatureDialog(2, L"a.zrx")) << "nobody can be asked";
    int code = ZrApHostDialogParams::kCancelled;
    const DialogAnswers<ZrApHostDialogDigitalSignatureConcern, ZrApDigitalSignatureConcernDialogParams>
        dialog([&](auto& question) {
            // The prepared code is given only to a question with the expected type and file name.
            // Any other question gets 0, so both have to reach the dialog unchanged.
            return question.type() == 2 && question.fileName() == L"a.zrx" ? code : 0;
        });
    EXPECT_FALSE(displayDigitalSignatureDialog(2, L"a.zrx"));
    code = ZrApHostDialogParams::kAccepted;
    EXPECT_TRUE(displayDigitalSignatureDialog(2, L"a.zrx"));
}

// One counter runs through both hosts, so the expected numbers add up: 1 for the choice of a
// scale, none while nothing is annotative, 1 for the cancelled question, 1 for the accepted one.
TEST_F(Drafting, AsksAboutTheScaleOfAnnotations)
{
    int asked = 0;
    {
        const DialogAnswers<ZrApHostDialogAnnoSelectScale, ZrApAnnoSelectScaleDialogParams> dialog(
            [&](auto& question) {
                ++asked;
                question.setNewScale(L"1:2");
                return ZrApHostDialogParams::kAccepted;
            });
        // Both calls are made within a single command. The second finds the scale already chosen
        // and shows nothing, which keeps the count at 1.
        inCommand([] {
            zredInvokeAnnoSelectScaleDlg();
            zredInvokeAnnoSelectScaleDlg(); // the user has chosen one
        });
        EXPECT_EQ(asked, 1);
        EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:2");
    }
    // Kept so that the end of the test can put them back after setting both to 0.
    const int allVisible = variable<int>(L"ANNOALLVISIBLE"), autoScale = variable<int>(L"ANNOAUTOSCALE");
    set(L"ANNOALLVISIBLE", 0);
    set(L"ANNOAUTOSCALE", 0);
    // The empty line accepts the modes. Then follow the tag T, the prompt Text, the value ab, the
    // place, the height 3 and the rotation 0.
    type("ATTDEF\n\nT\nText\nab\n0,0\n3\n0\n");
    int code = ZrApHostDialogParams::kCancelled;
    // The plain base type of the params is enough, as the answer doesn't look at the question.
    const DialogAnswers<ZrApHostDialogAnnoConfirm, ZrApHostDialogParams> dialog([&](auto&) {
        ++asked;
        return code;
    });
    type("CANNOSCALE 1:4\n");
    EXPECT_EQ(asked, 1) << "nothing is annotative";
    // Makes the attribute definition annotative: it is where the walk through model space begins.
    // It is opened for writing because the call changes it, and closed when the pointer goes out
    // of scope.
    inCommand([&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> text(walk.currentStub(), ZrDb::kForWrite);
        ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true);
    });
    // Answered with a cancel, which settles nothing: the next change of scale asks again.
    type("CANNOSCALE 1:5\n");
    EXPECT_EQ(asked, 2);
    code = ZrApHostDialogParams::kAccepted;
    type("CANNOSCALE 1:10\n");
    type("CANNOSCALE 1:20\n"); // once confirmed, never again
    EXPECT_EQ(asked, 3);
    set(L"ANNOALLVISIBLE", allVisible);
    set(L"ANNOAUTOSCALE", autoScale);
}

// Each command is run three ways or fewer: without a host, with one, and, for RENAME, with a host
// but as a script would run it.
TEST_F(Drafting, RunsWholeCommandsInTheDialogsOfTheHost)
{
    // One object is host of five kinds at once. It only counts and sets no return code, since the
    // commands do their whole work in the dialog.
    struct Dialog : IZrApHostDialog {
        int showDialog(ZrApHostDialogParams*) override
        {
            ++shown;
            return 0;
        }
        int shown = 0;
    } dialog;
    ZrApHostDialog* const kinds[] = {ZrApHostDialogRename::instance(), ZrApHostDialogLinetype::instance(),
                                     ZrApHostDialogXbind::instance(), ZrApHostDialogGroup::instance(),
                                     ZrApHostDialogAboutBox::instance()};
    const auto runInDialogs = [&] {
        dialog.shown = 0;
        for (const char* const command : {"RENAME\n", "LINETYPE\n", "XBIND\n", "GROUP\n", "ABOUT\n"}) {
            // Asks for the interactive form of the next command. It holds for one command only, so
            // it is repeated in each round; the RENAME below goes without it and asks on the
            // command line in spite of its host.
            zredInitCommandVersion(2);
            type(command);
            // Ends a command that still asks on the command line, as happens in the run without a
            // host. Otherwise the next name would be taken as its answer.
            cancel();
        }
        return dialog.shown;
    };
    EXPECT_EQ(runInDialogs(), 0);
    for (ZrApHostDialog* const kind : kinds)
        kind->setHost(&dialog);
    EXPECT_EQ(runInDialogs(), 5);
    type("RENAME\n"); // as scripts run it
    EXPECT_NE(prompt(), "Command: ");
    cancel();
    EXPECT_EQ(dialog.shown, 5);
    // The kinds outlive the local dialog, so they have to let go of it by hand. Only EXPECT stands
    // between the two loops, so a failure there doesn't skip this one.
    for (ZrApHostDialog* const kind : kinds)
        kind->setHost(nullptr);
    type("ABOUT\n");
    EXPECT_TRUE(hasSaid(variable<std::string>(L"ZORVVER")));
}

TEST_F(Drafting, ArrangesTilesInADialogOfTheHost)
{
    set(L"FILEDIA", 1); // scripts have no dialogs otherwise
    // The host reads these when it is shown, so they have to be set before VPORTS is typed. An
    // empty name saves nothing, and an empty newName renames nothing.
    ZrString wanted, name, newName;
    int view = 0;
    const DialogAnswers<ZrApHostDialogViewports, ZrApViewportsDialogParams> dialog([&](auto& question) {
        for (CObject* const each : *question.getViewportConfigurations())
            if (auto* const offered = static_cast<VportCfgObj*>(each); offered->name == wanted) {
                // The choice is made by name from the list on offer, which holds the saved
                // arrangements beside the built-in ones. That is how MINE can be picked later on.
                question.setSelectedViewportConfig(offered);
                offered->newName = newName;
                for (VportObj& tile : offered->tiles)
                    tile.view = view;
                // Gives the last tile the last visual style on the list, so that it differs from
                // its neighbours. The arrangement needs at least one tile for this.
                offered->tiles.back().style = static_cast<int>(question.styleNames().size()) - 1;
            }
        question.setNewConfigurationName(name.c_str());
        return ZrApHostDialogParams::kAccepted;
    });
    const auto tilesAfter = [&](const wchar_t* offered, const wchar_t* savedAs) {
        wanted = offered;
        name = savedAs;
        type("VPORTS\n");
        return zredNumberOfViewports();
    };
    // Saved as MINE and replaced by a single tile, the four come back under that name.
    EXPECT_EQ(tilesAfter(L"Four", L"MINE"), 4);
    EXPECT_EQ(tilesAfter(L"One", L""), 1);
    EXPECT_EQ(tilesAfter(L"MINE", L""), 4);
    // A name that can't be used stops only the saving: a message appears, but the four tiles still
    // become one.
    EXPECT_EQ(tilesAfter(L"One", L"not*valid"), 1);
    EXPECT_TRUE(hasSaid("name"));
    // Chosen together with a new name, MINE is renamed: afterwards OURS is the only saved
    // arrangement.
    newName = L"OURS";
    EXPECT_EQ(tilesAfter(L"MINE", L""), 4);
    EXPECT_EQ(namedTileSets(), std::vector<ZrString>{L"OURS"});
    // Cleared, as the host would otherwise write it to the next arrangement too.
    newName = L"";
    constexpr int front = 3, above = 1;
    view = front;
    EXPECT_EQ(tilesAfter(L"Two side by side", L""), 2);
    std::multiset<int> directions;
    std::set<ZrDbObjectId> styles;
    for (const ZrViewport* const each : allViewports()) {
        // To look from the front is to have the viewer at negative y, hence (0, -1, 0). Any other
        // direction is counted as above and would spoil the comparison below.
        directions.insert(each->to_pview().direction.normal().isEqualTo({0, -1, 0}) ? front : above);
        styles.insert(each->visualStyleId());
    }
    EXPECT_EQ(directions, (std::multiset{front, front}));
    // Two tiles, two styles: only the last one was given the last style, the other kept its own.
    EXPECT_EQ(styles.size(), 2U) << "each has its own";
    set(L"FILEDIA", 0);
}

// As drawings of machines have them: at one scale, so that edges lie in line with each other.
TEST_F(Drafting, ShowsABodyFromAllSidesOnTheSheet)
{
    const DialogAnswers<ZrApHostDialogViewports, ZrApViewportsDialogParams> dialog([&](auto& question) {
        EXPECT_TRUE(question.isForSheet());
        for (CObject* const each : *question.getViewportConfigurations())
            if (auto* const offered = static_cast<VportCfgObj*>(each); offered->name == L"Four")
                question.setSelectedViewportConfig(offered);
        // Each tile gets the view that suits its own place. The line needs "Four" to be among
        // those offered, since the selected arrangement is used without a check.
        for (VportObj& each : question.selectedViewportConfig()->tiles)
            each.view = each.viewFromItsSide;
        question.setSpacing(1);
        return ZrApHostDialogParams::kAccepted;
    });
    // The three sides differ in length, so the views differ in size. ERASE clears the sheet of the
    // viewports it begins with, so that the undo at the end can leave it empty.
    type("BOX 0,0 60,40 30\nTILEMODE 0\nERASE ALL \n");
    set(L"FILEDIA", 1);
    // With a gap of 1 the area of 11 by 9 gives viewports (11 - 1) / 2 = 5 wide and (9 - 1) / 2 =
    // 4 high. Their centres lie at x 2.5 and 8.5 and at y 2 and 7.
    type("VPORTS\n0,0 11,9\n");
    set(L"FILEDIA", 0);
    std::map<std::string, ZrGePoint3d> directions; // by the place of their viewport
    std::set<double> scales;
    const ZrDbSpace& sheet = *zrdbSpaceOf(database()->currentSpaceId());
    // The width of 5 picks out the new viewports and passes over others on the sheet.
    for (ZrDbStub* each = sheet.first(true); each; each = ZrDbSpace::next(each, true))
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(each); viewport && viewport->width() == 5) {
            const ZrGePoint3d place = viewport->centerPoint();
            const ZrGeVector3d direction = viewport->viewDirection().normal();
            std::ostringstream seen;
            seen << place.x << ' ' << place.y;
            directions[seen.str()] = {direction.x, direction.y, direction.z};
            scales.insert(viewport->customScale());
        }
    // Top left is seen from above, below it from the front, and beside that from the right. The
    // fourth looks down at a slant; an isometric direction has a z of about 0.58.
    EXPECT_EQ(directions["2.5 7"], ZrGePoint3d(0, 0, 1));
    EXPECT_EQ(directions["2.5 2"], ZrGePoint3d(0, -1, 0));
    EXPECT_EQ(directions["8.5 2"], ZrGePoint3d(1, 0, 0));
    EXPECT_GT(directions["8.5 7"].z, 0.5);
    // A set keeps equal numbers once, so a size of 1 means that all of them share exactly the same
    // scale.
    EXPECT_EQ(scales.size(), 1U);
    type("U\n");
    EXPECT_EQ(sheet.first(true), nullptr) << "all in one step";
}

TEST_F(Drafting, OpensThePartOfADrawingThatIsChosenInDialogs)
{
    using Accepted = ZrApHostDialogParams;
    const TemporaryFolder folder;
    const std::string path = folder.path() + "/parts.dwg";
    // Draws one line on the first layer and one on "other", and saves a view of height 2 around
    // the second as "near". The zoom after it makes the saved drawing open elsewhere unless that
    // view is asked for.
    type("-LAYER N other\n\nLINE 1,1 2,2 \nCLAYER other\nLINE 3,3 4,4 \nZOOM C 3,3 2\n-VIEW S near\n"
         "ZOOM E\nSAVEAS\n\n" +
         path + "\n");
    close();
    const DialogAnswers<ZrApHostDialogFileSelect, ZrApFileSelectDialogParams> file([&](auto& question) {
        auto* const wishes = dynamic_cast<ZrApOpenDrawingExtraData*>(question.extraData());
        EXPECT_TRUE(wishes);
        // These two wishes make OPEN go on to the dialogs for the view and for the part, which the
        // next two hosts answer.
        wishes->asksView = wishes->opensPart = true;
        question.setFilePath(zr::fromUtf8(path));
        return Accepted::kAccepted;
    });
    const DialogAnswers<ZrApHostDialogDwgInitialView, ZrApDwgInitialViewDialogParams> view(
        [](auto& question) {
            // The saved view comes second on the list, after an entry that is there anyway.
            EXPECT_EQ(question.viewNames()[1], L"near");
            question.setInitialViewIndex(1);
            return Accepted::kAccepted;
        });
    const DialogAnswers<ZrApHostDialogPartialOpen, ZrApPartialOpenDialogParams> part([](auto& question) {
        question.layerFilter()->add(L"other");
        return Accepted::kAccepted;
    });
    const DialogAnswers<ZrApHostDialogPartialLoad, ZrApPartialLoadDialogParams> more([](auto& question) {
        question.setLoadAllLayers(true);
        return Accepted::kAccepted;
    });
    newDrawing();
    set(L"FILEDIA", 1);
    type("OPEN\n");
    wait(10);
    // The height of the view "near", as set by ZOOM C 3,3 2.
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 2);
    // Asks for the database anew each time, because OPEN brings in another drawing.
    const auto lines = [&] { return linesOf(database()).size(); };
    // Only the line on "other" has been loaded. PARTIALOAD then fetches the remaining layers, and
    // with them the second line.
    EXPECT_EQ(lines(), 1u);
    type("PARTIALOAD\n");
    EXPECT_EQ(lines(), 2u);
}
