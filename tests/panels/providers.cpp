// What panels are told of the drawing, and change in it.
#include "panels/ZrDataItemHost.h"

#include "application/current_drawing.h"
#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "modules/panels/editor_queries.h"
#include "modules/panels/search_pictures.h"
#include "panels/selection_context.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <cstring>
#include <filesystem>
#include <fstream>

namespace
{
using Camera = ZrDataItemViewportHost::Camera;

// Adds to the drafting fixture a way to read the pick back as plain text, so a test can state
// layers and their order in one comparison.
struct Panels : Drafting {
    ZrDataItemHost& panels() { return *ZrDataItemHost::GetDataItemHost(); }
    // Asks the host for the pickfirst set and joins the layer names in the order of the ids, with
    // a blank after each one: three lines on layer 0 give "0 0 0 ". The parts of objects are
    // fetched because the call wants them, but they don't show in the text.
    std::string layersOfPicked()
    {
        ZrDbObjectIdArray ids;
        ZrArray<ZrDbFullSubentPath> parts;
        panels().getSelectionHost().getPickfirstSelectionSet(ids, parts);
        std::string layers;
        for (const ZrDbObjectId each : ids)
            layers += zr::toUtf8(ZrDbObjectPointer<ZrDbEntity>(each)->layer()) + " ";
        return layers;
    }
    void fiveLinesOfWhichTwoAreLocked()
    {
        // Making the layer with M also makes it current, so the first two lines lie on "fixed".
        // CLAYER 0 puts the other three on layer 0. The lock comes after the drawing, and
        // sssetfirst picks all five lines, locked ones included.
        type("-LAYER M fixed\n\nLINE 1,1 2,1 \nLINE 1,2 2,2 \nCLAYER 0\nLINE 1,3 2,3 \nLINE 1,4 2,4 \n"
             "LINE 1,5 2,5 \n-LAYER LO fixed\n\n(sssetfirst nil (ssget \"X\"))\n");
    }
};
} // namespace

TEST_F(Panels, LeaveObjectsOnLockedLayersAlone)
{
    fiveLinesOfWhichTwoAreLocked();
    expect(L"Properties.ObjectsOnLockedLayers", 1);
    // The total counts what was picked before the removal, 5, and the locked ones are 2. The host
    // also narrows the pick itself, which is why the pick is read again below and holds 5 - 2 = 3
    // lines.
    const auto removed = panels().getSelectionHost().removeNonEditableObjects(true);
    EXPECT_EQ(removed.total, 5);
    EXPECT_EQ(removed.locked.length(), 2);
    EXPECT_EQ(layersOfPicked(), "0 0 0 ");
}

TEST_F(Panels, ShowAndChangeHowPickedObjectsLook)
{
    ZrDiContext& selection = *ZrDiManager::getContextManager().getContext(L"SELECTION");
    // The property is found by its name on the context of the selection, and that one object
    // serves both reading and writing. The context itself is what gets passed in, not the picked
    // entities.
    const auto& layer = *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(&selection, L"Layer"));
    const auto shown = [&] {
        ZrRxValue value;
        layer.getValue(&selection, value);
        return zr::toUtf8(value.toString());
    };
    const auto change = [&](const wchar_t* name) {
        inApplication([&] { layer.setValue(&selection, ZrString(name)); });
    };
    type("-LAYER N walls\n\nLINE 1,1 2,1 \n");
    change(L"walls"); // nothing is picked: new objects lie there
    EXPECT_EQ(shown(), "walls");
    // Takes back only the change of the current layer. If the panel's change had joined the step
    // of the LINE command, the line would vanish too and the count below would be 0.
    type("U\n");
    EXPECT_EQ(shown(), "0");
    EXPECT_EQ(zr::entitiesOf(database()->modelSpaceId()).length(), 1) << "the line before is another step";
    // Sets the layer for new objects again, so the next line lies on "walls" while the first one
    // is still on 0. Picking both gives two different values, which the property shows as empty
    // text.
    change(L"walls");
    type("LINE 1,2 2,2 \n(sssetfirst nil (ssget \"X\"))\n");
    EXPECT_EQ(shown(), "") << "they differ";
    change(L"walls");
    EXPECT_EQ(layersOfPicked(), "walls walls ");
    // One U undoes the change to both picked lines together. The first goes back to 0; the second
    // had been drawn on "walls" and stays there.
    type("U\n(sssetfirst nil (ssget \"X\"))\n");
    EXPECT_EQ(layersOfPicked(), "0 walls ");
}

TEST_F(Panels, MoveTheCameraOfTheView)
{
    const ZrDataItemViewportHost& view = panels().getViewportHost();
    type("ZOOM C 5,5 10\n");
    const ZrGePoint3d target = view.getCurrentLocation(Camera::Target);
    EXPECT_TRUE(target.isEqualTo({5, 5, 0}));
    const double height = variable<double>(L"VIEWSIZE");
    const double distance = view.getCurrentLocation(Camera::Position).distanceTo(target);
    // An eye at the target leaves no direction to look in, so the call is refused. The next call
    // starts from the same view.
    EXPECT_FALSE(view.updateView(target, Camera::Position)) << "the eye can't be where it looks";
    // The eye moves to the negative y side at twice the distance. The lens stays as it is, so the
    // visible height doubles too: a view 10 high becomes 20 high. The target must not move along.
    EXPECT_TRUE(view.updateView(target + ZrGeVector3d(0, -2 * distance, 0), Camera::Position));
    EXPECT_TRUE(view.getCurrentLocation(Camera::Target).isEqualTo(target));
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 2 * height, 1e-9);

    const double lens = view.getLensLength();
    // Twice the focal length halves the visible height, which brings it from 2 * height back to
    // height.
    EXPECT_TRUE(view.setLensLength(2 * lens));
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, 1e-9) << "a longer lens shows less";
    // A lens that is too short isn't refused: the call succeeds and sets the smallest length,
    // 0.786.
    EXPECT_TRUE(view.setLensLength(0.5));
    EXPECT_NEAR(variable<double>(L"LENSLENGTH"), 0.786, 1e-9);
}

TEST_F(Panels, HearWhatChanges)
{
    // Writes one word for each notice into a single string, so a test can look for a name or
    // compare the whole text. An update that isn't forced adds nothing.
    struct Panel : ZrDiHostReactor {
        std::string heard;
        void sysVarChanged(const wchar_t* name, bool) override { heard += zr::toUtf8(name) + " "; }
        void layoutSwitched(const wchar_t*) override { heard += "layout "; }
        void plotStyleTableChanged(const wchar_t* table, ZrDbObjectId) override
        {
            heard += zr::toUtf8(table) + " ";
        }
        void update(bool force) override { heard += force ? "forced " : ""; }
    } panel;
    // Empties the text first, so the result holds just what the deed caused. This works only for
    // notices that arrive before the deed returns.
    const auto heard = [&](const std::function<void()>& deed) {
        panel.heard.clear();
        deed();
        return panel.heard;
    };
    panels().addReactor(&panel);
    const ZrDataItemPlotHost& plots = panels().getPlotHost();
    type("-LAYOUT\nN\nsecond\n");
    // The renamed layout isn't the current one, so the value of CTAB stays the same and must not
    // be announced.
    EXPECT_EQ(heard([&] { type("-LAYOUT\nR\nsecond\nthird\n"); }).find("CTAB"), std::string::npos);
    type("CTAB\nthird\n");
    EXPECT_NE(heard([&] {
                  // Despite its name this call renames the current layout instead of switching to
                  // another: "third" becomes "plan", and CTAB follows. That is also why "Layout1"
                  // is refused below, since that name is taken.
                  inApplication([&] { EXPECT_TRUE(plots.setCurrentActiveLayout(L"plan")); });
              }).find("CTAB"),
              std::string::npos);
    EXPECT_EQ(variable<std::string>(L"CTAB"), "plan");
    EXPECT_FALSE(plots.setCurrentActiveLayout(L"Layout1")) << "another one has that name";
    EXPECT_EQ(heard([] { zredUpdateDataItems(true); }), "forced ");
    // Writes the layer back with the data it already has. That alone must make the panels update
    // by force.
    EXPECT_NE(heard([&] { type("(entmod (entget (tblobjname \"LAYER\" \"0\")))\n"); }).find("forced"),
              std::string::npos)
        << "lists of layers show their colours";
    // The reactor lives on the stack of this test, so it has to be taken off the host before the
    // test ends. The last check shows that nothing reaches it afterwards.
    panels().removeReactor(&panel);
    EXPECT_EQ(heard([] { zredUpdateDataItems(true); }), "");
}

TEST_F(Panels, AskSmallQuestionsAboutTheEditor)
{
    const TemporaryFolder folder;
    const ZrString place = zr::fromUtf8(folder.path());
    ZrString path;
    // Only finds a free name and doesn't create the file, so the folder is still empty. Once
    // plan.dwg exists, the same question must give another path, and a folder that doesn't exist
    // gives false.
    ASSERT_TRUE(UniqueName(place.c_str(), L"plan", L"dwg", path));
    EXPECT_EQ(path, place + L"/plan.dwg");
    EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
    std::ofstream(folder / "plan.dwg") << "x";
    ASSERT_TRUE(UniqueName(place.c_str(), L"plan", L"dwg", path));
    EXPECT_NE(path, place + L"/plan.dwg");
    EXPECT_FALSE(UniqueName((place + L"/nowhere").c_str(), L"plan", L"dwg", path));

    // Set in the drawing that is current now. The new drawing takes its place and must not inherit
    // the flag.
    zredSetIsDimensioning(true);
    newDrawing();
    EXPECT_FALSE(zredGetIsDimensioning()) << "in that drawing alone";

    // The first line lies inside the window and the second far outside it. The extents of what is
    // visible therefore end at 4,5 and not at 60,60, whichever of the two functions is asked.
    type("ZOOM W 0,0 10,7\nLINE 1,1 4,5 \nLINE 50,50 60,60 \n");
    ZrDbExtents seen;
    zredComputeVisibleExtents(GetCurVP(), seen);
    EXPECT_TRUE(seen.maxPoint().isEqualTo({4, 5, 0}));
    zredComputeVisibleExtentsLegacy(GetCurVP(), seen);
    EXPECT_TRUE(seen.maxPoint().isEqualTo({4, 5, 0}));
    EXPECT_FALSE(DwgContainsImageOrWipeout());
    type("(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") (10 9 5 0) (11 1 0 0) "
         "(12 0 1 0)))\n");
    EXPECT_TRUE(DwgContainsImageOrWipeout());

    type("(sssetfirst nil (ssget \"X\" '((0 . \"LINE\"))))\n");
    ZrDbObjectIdArray ids;
    // True doesn't mean that there are ids: two lines are picked, and the array still comes back
    // empty.
    EXPECT_TRUE(zredGetPickFirstSelectionSet(ids));
    EXPECT_TRUE(ids.isEmpty()) << "nothing is moved";
    EXPECT_TRUE(getSelectedTable().isNull());
}

TEST_F(Panels, KnowViewsOfModelsFromTheModuleThatDrawsThem)
{
    ZrDbObjectId viewport;
    EXPECT_FALSE(zredIsViewRepBlockReference(ZrDbEntity::desc()));
    EXPECT_EQ(zredGetModelDocViewportId(nullptr, viewport), 0);
    // Defines a module inside the test with one exported function, which says yes to exactly the
    // class ZrDbEntity. The same question was answered with false before loading, so the true
    // below can only come from the module.
    zrrxAddBuiltInModule(
        L"ZrViews.zcx",
        [](ZrRx::AppMsgCode message, void*) {
            if (message == ZrRx::kInitAppMsg)
                zrrxRegisterService(L"ZRMELVANEOBJ");
            return 0;
        },
        {{"IsDerivedFromViewRepBlockReference",
          reinterpret_cast<void*>(+[](const ZrRxClass* kind) { return kind == ZrDbEntity::desc(); })}});
    zrrxLoadModule(L"ZrViews.zcx", false, true);
    EXPECT_TRUE(zredIsViewRepBlockReference(ZrDbEntity::desc()));
    // Still 0 with the module loaded, as it exports nothing that could answer this question.
    EXPECT_EQ(zredGetModelDocViewportId(nullptr, viewport), 0);
    zrrxUnloadModule(L"ZrViews.zcx");
}

TEST_F(Panels, ShowWhatSearchesHaveFound)
{
    // Takes the first pixel of the top row as background and counts the pixels that differ from
    // it, so that corner has to be free of drawing.
    const auto seen = [](const Imvel::Image& picture) { // points that aren't background
        int count = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                count += std::memcmp(picture.row(y) + x, picture.row(0), sizeof *picture.row(0)) != 0;
        return count;
    };
    // Draws a circle and turns it into the block "ring", with L choosing the last object and the
    // empty line ending the choice.
    type("CIRCLE 5,5 2 -BLOCK\nring\n0,0\nL\n\n");
    Imvel::Image picture;
    // openSymbol hands the record over open, so the test has to close it once the thumbnail is
    // made.
    ZrDbBlockTableRecord* ring = nullptr;
    ZrDbSymbolUtilities::openSymbol(ring, L"ring", ZrDb::kForRead, SymUtil::kBlock, database());
    ASSERT_TRUE(ring);
    EXPECT_EQ(getBlockTableRecordThumbnail(ring, picture), Zorv::eOk);
    ring->close();
    EXPECT_EQ(picture.width(), 190);
    EXPECT_GT(seen(picture), 200);
    EXPECT_EQ(getBlockTableRecordThumbnail(nullptr, picture), Zorv::eBadArgument);

    const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(database()->dimstyle());
    ASSERT_EQ(getDimStyleThumbnail(&*style, picture), Zorv::eOk);
    EXPECT_GT(seen(picture), 800);
}
