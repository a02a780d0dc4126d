/*
 * Tests what a small pixel window, a selection window and the pointer find among transients.
 * Picking::markersAt turns a place into the markers reported there, and Strokes draws lines whose
 * markers and columns are known. The same Strokes serve again inside a tool, to show that it takes
 * a window before the object beneath it does. The remaining tests follow in-canvas controls and
 * hover calls while transients are shown, erased and destroyed. Adding, erasing and picking run
 * through inApplication, while type, click and move act as the user does.
 */
#include "gizmos/Transients.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "documents/ZrAxDocLock.h"
#include "gizmos/ZrTmManager.h"
#include "pal/messages.h"
#include "selected/document_selections.h"
#include "transients/transient_selection.h"
#include "transients/ZrCompoundTransient.h"
#include "transients/ZrTransientManagerService.h"
#include "transients/ZrVqInCanvasControl.h"

namespace
{
struct Picking : Transients {
    // Markers of what lies within two pixels of a place.
    std::vector<long long> markersAt(int x, int y)
    {
        std::vector<long long> markers;
        inApplication([&] {
            std::vector<ZrEdSelectedTransient> found;
            // The window reaches two pixels each way, so a place at x 102 takes in columns 100 to
            // 104. Markers keep the order in which they were found, and the tests compare whole
            // lists.
            EXPECT_EQ(zredSelectTransients({x - 2, y - 2, x + 2, y + 2}, -1, found), Zorv::eOk);
            for (const ZrEdSelectedTransient& each : found)
                markers.push_back(each.marker());
        });
        return markers;
    }
};

// Three strokes from the lower left corner of the viewport; the first two are one part.
class Strokes : public ZrDcTransient
{
public:
    // The test flips this without UpdateTransient and expects the next pick to find nothing, so
    // picking has to ask for the attributes afresh.
    bool isSelectable = true;

protected:
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override
    {
        EXPECT_EQ(traits->setSelectionFlags(isSelectable ? 0u : unsigned{ZrGiDrawableTraits::kNotSelectable}),
                  Zorv::eOk);
        return 0;
    }
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override
    {
        // Marker 5 belongs to two strokes. A window from 100 to 104 touches both of them and
        // marker 8 as well, yet 5 may be reported just once.
        for (const auto& [marker, x] : {std::pair{5, 100}, {5, 102}, {8, 104}, {9, 200}}) {
            traits.setSelectionMarker(marker);
            const ZrGePoint3d ends[] = {{double(x), 100, 0}, {double(x), 150, 0}};
            geometry.polyline(2, ends, nullptr, marker);
        }
    }
};
} // namespace

TEST_F(Picking, FindsEachPartOnce)
{
    using Markers = std::vector<long long>;
    Strokes strokes;
    auto area = square(300, 100, red);
    inApplication([&] {
        AddTransient(&strokes, kTransientTopmost);
        AddTransient(area.get(), kTransientTopmost);
    });
    EXPECT_EQ(markersAt(102, 120), (Markers{5, 8}));
    EXPECT_EQ(markersAt(200, 120), (Markers{9}));
    EXPECT_EQ(markersAt(150, 120), Markers{});
    // This window covers 308 to 312 and touches no edge, so the fill itself has to count.
    EXPECT_EQ(markersAt(310, 110).size(), 1u); // in the middle of an area
    EXPECT_EQ(markersAt(330, 110), Markers{});
    strokes.isSelectable = false;
    EXPECT_EQ(markersAt(200, 120), Markers{});
}

TEST_F(Picking, FollowsThemWhenTheyMoveAndWhenTheViewDoes)
{
    constexpr int step = 40;
    std::vector<std::unique_ptr<ZrDcPolygonTransient>> squares;
    ZrDcVectorTransient across({0, 205, 0}, {600, 205, 0}, blue); // on both sides of each line that halves
    inApplication([&] {
        for (int i = 0; i < 100; ++i) {
            // Square i stands in column i % 10 and row i / 10: number 58 has its corner at 320,
            // 200.
            squares.push_back(square(i % 10 * step, i / 10 * step, red));
            AddTransient(squares.back().get(), kTransientTopmost);
        }
        AddTransient(&across, kTransientTopmost);
    });
    const auto countAt = [&](int x, int y) { return markersAt(x, y).size(); };
    // Row 5 starts at 200, so its probes lie at 215; their window from 213 to 217 stays clear of
    // the line at 205.
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(countAt(i % 10 * step + 10, i / 10 * step + 15), 1u) << i;
    // Square 58 and the line meet here. At x 590 the last column, which starts at 360, is long
    // past and the line is alone.
    EXPECT_EQ(countAt(330, 205), 2u);
    EXPECT_EQ(countAt(590, 205), 1u);
    inApplication([&] {
        // Three ways to leave a place: moved and updated, erased, and, further down, destroyed
        // without being erased first.
        squares[0]->setPosition(kPositionOnScreen, {500, 300});
        UpdateTransient(squares[0].get());
        EraseTransient(squares[1].get());
    });
    squares[2].reset();
    for (const int x : {10, 50, 90})
        EXPECT_EQ(countAt(x, 10), 0u) << x;
    EXPECT_EQ(countAt(510, 310), 1u);
    // These places are counted in pixels, so the zoom may shift neither the moved square nor
    // number 3, which still starts at 120.
    type("ZOOM\n0.5x\n");
    EXPECT_EQ(countAt(510, 310), 1u);
    EXPECT_EQ(countAt(130, 10), 1u);
}

TEST_F(Picking, PassesOverWhatFollowsThePointer)
{
    auto mark = square(100, 100, red);
    inApplication([&] {
        AddTransient(mark.get(), kTransientFeedback, 127);
        std::vector<ZrEdSelectedTransient> found;
        // The 77 stands where markersAt passes -1, and is refused.
        EXPECT_EQ(zredSelectTransients({0, 0, 9, 9}, 77, found), Zorv::eBadArgument);
    });
    EXPECT_TRUE(markersAt(110, 110).empty());
}

// The strokes are handles of a line, which the same window would pick.
TEST_F(Picking, GivesWindowsToToolsThatLieInThem)
{
    // A tool that lends its drawing to Strokes, so the markers it selects are theirs. It can be
    // shown once served names an object, and heard counts the changes of its selection.
    struct Handles : ZrTmTool {
        Strokes strokes;
        ZrDbObjectIdArray served;
        int heard = 0;

        void viewportDraw(ZrGiViewportDraw* draw) override { strokes.viewportDraw(draw); }
        ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
        ZrDbObjectIdArray entities() const override { return served; }
        void onSelectionChanged() override { ++heard; }
    } handles;
    const auto drawWindow = [this] {
        // Clicks count rows from the top, so these lie 90 and 160 pixels up. The window spans 90
        // to 190 across and holds the strokes at 100, 102 and 104, but not the one at 200.
        click({90, 709});
        click({190, 639});
    };
    type("LINE 1.2,1.2 1.5,1.5 \n");
    const SSet& picked = documentSelections()->picked;
    inApplication([&] {
        EXPECT_FALSE(handles.show()); // for nobody
        handles.served.append(zrdbSpaceOf(database()->modelSpaceId())->last());
        EXPECT_TRUE(handles.show());
    });
    drawWindow();
    EXPECT_EQ(handles.getSelection(), (ZrTmTool::Markers{5, 8}));
    EXPECT_TRUE(picked.is_empty());
    key(zr::Key::Escape);
    EXPECT_TRUE(handles.getSelection().empty());
    // One change came from the window and one from Escape.
    EXPECT_EQ(handles.heard, 2);
    inApplication([&] { EXPECT_TRUE(handles.hide()); });
    // With the tool hidden, the same two clicks now reach the line.
    drawWindow();
    EXPECT_EQ(picked.count(), 1);
    inApplication([&] { EXPECT_TRUE(handles.show()); });
    type("ERASE\n");
    inApplication([&] { EXPECT_FALSE(handles.hide()); }); // it has gone with its line

    type("OOPS\n");
    // The id in served is valid again after OOPS, so the tool can be shown without being set up
    // anew.
    inApplication([&] { EXPECT_TRUE(handles.show()); });
    EXPECT_FALSE(markersAt(102, 120).empty());
    const ZrApDocument* const first = document();
    type("NEW\n.\n");
    inApplication([&] {
        // The line belongs to a document that is no longer the current one, so that document is
        // locked before the line is opened for writing.
        const ZrAxDocLock lock(handles.served[0].database());
        ZrDbObjectPointer<ZrDbEntity>(handles.served[0], ZrDb::kForWrite)->erase();
    });
    type("CLOSE\n");
    ASSERT_EQ(document(), first);
    EXPECT_TRUE(markersAt(102, 120).empty()) << "also from behind another document";
}

TEST_F(Picking, ControlsTellWhereTheyAreUntilTheyEnd)
{
    struct Listener : ZrVqInCanvasControlReactor {
        int told = 0;
        void controlInvalid(const ZrVqInCanvasControl*) override
        {
            ++told;
            // The listener leaves while it is being called, so the service has to bear a change of
            // its list during the notification.
            ZrVqInCanvasControlService::service().removeReactor(this);
        }
    } listener;
    ZrVqInCanvasControlService::service().addReactor(&listener);
    type("ZOOM\nWindow\n0,0\n10,10\n");
    ZrGePoint3d corner;
    auto blip = std::make_unique<ZrDcBlipTransient>();
    blip->addVector({100, 100, 0}, {200, 100, 0}, red);
    blip->addVector({150, 50, 0}, {150, 150, 0}, red);
    ZrDcBlipTransient other;
    ZrVqInCanvasControls controls;
    type("VPCONTROL\n0\n"); // the label is one, too
    inApplication([&] {
        AddTransient(blip.get(), kTransientFeedback);
        controls = ZrVqInCanvasControlService::service().getInCanvasControls(document());
        ASSERT_EQ(controls.size(), 1u);
        const ZrDbExtents bounds = controls[0]->bounds();
        // The vectors span 100 to 200 across, which makes the bounds 100 pixels wide. The zoom
        // shows ten units over the height of the picture, hence 10.0 / pictureHeight() for one
        // pixel.
        const double pixel = (bounds.maxPoint().x - bounds.minPoint().x) / 100;
        EXPECT_NEAR(pixel, 10.0 / pictureHeight(), 0.001);
        EXPECT_NEAR(bounds.maxPoint().y, 150 * pixel, 2 * pixel);
    });
    // The other blip was never added, yet it has a control too, numbered right after the first.
    EXPECT_EQ(ZrVqInCanvasControl::getControl(&other)->Id(), controls[0]->Id() + 1);
    ZrCompoundTransient both; // its parts have places of their own
    auto part = std::make_unique<ZrDcBlipTransient>(), next = std::make_unique<ZrDcBlipTransient>();
    // Taken before the move below, which hands the part over to the compound.
    const ZrGiDrawable* const second = next.get();
    part->addVector({0, 0, 0}, {100, 100, 0}, red);
    next->addVector({0, 0, 0}, {50, 50, 0}, red);
    both.addChildTransient(std::move(part));
    both.addChildTransient(std::move(next));
    both.setPosition(kPositionOnScreen, {200, 200});
    inApplication([&] {
        AddTransient(&both, kTransientFeedback);
        const ZrDbExtents bounds = ZrVqInCanvasControl::getControl(second)->bounds();
        const double pixel = 10.0 / pictureHeight();
        EXPECT_NEAR(bounds.maxPoint().y - bounds.minPoint().y, 50 * pixel, pixel);
        // The part starts at 0 in its own coordinates and the compound stands at 200, so the
        // bounds must include the position of the owner.
        EXPECT_NEAR(bounds.minPoint().y, 200 * pixel, 2 * pixel);
    });
    EXPECT_EQ(ZrVqInCanvasControl::getControl(square(0, 0, red).get()), nullptr);
    blip.reset();
    // The control outlives its transient: it can still be asked, but it is no longer valid and has
    // no bounds.
    EXPECT_FALSE(controls[0]->valid());
    EXPECT_FALSE(controls[0]->bounds().isValid());
    EXPECT_EQ(listener.told, 1);
}

TEST_F(Picking, CursorAndGridAreControls)
{
    set(L"CURSORTYPE", 0);
    type("ZOOM C 5,5 10\n");
    set(L"GRIDMODE", 1);
    move({600, 400});
    picture();
    inApplication([&] {
        std::map<long long, ZrDbExtents> places;
        for (const auto& control : ZrVqInCanvasControlService::service().getInCanvasControls(document()))
            if (control->visible())
                places[control->Id()] = control->bounds();
        // The operator adds default extents for a control that was not visible, so a missing one
        // shows up in the checks below and not here.
        const ZrDbExtents cursor = places[ZrVqInCanvasControl::kCursor],
                          grid = places[ZrVqInCanvasControl::kGrid];
        EXPECT_NEAR((cursor.minPoint().y + cursor.maxPoint().y) / 2, 5, 0.1);
        EXPECT_GT(grid.maxPoint().y - grid.minPoint().y, 9);
    });
    set(L"GRIDMODE", 0);
}

// Whoever is under the pointer hears when it leaves; one that has gone hears nothing.
TEST_F(Picking, ForgetsWhatGoesUnderThePointer)
{
    struct Handle : ZrDcPolygonTransient {
        using ZrDcPolygonTransient::ZrDcPolygonTransient;
        bool RolloverHit(long long, unsigned, bool leaves) override
        {
            ++(leaves ? left : entered);
            return true;
        }
        int entered = 0, left = 0;
    };
    const TransientPoints corners{{300, 100, 0}, {320, 100, 0}, {320, 120, 0}, {300, 120, 0}};
    auto handle = std::make_unique<Handle>(corners, red);
    // The pointer counts rows from the top and transients count from the bottom, so this is the
    // middle of the handle at 310, 110.
    const Pixel there{310, pictureHeight() - 110}, elsewhere{400, 300};
    // Each visit shows the handle, moves onto it, runs the given step while the pointer rests
    // there, and then leaves.
    const auto visit = [&](const std::function<void()>& meanwhile) {
        inApplication([&] { AddTransient(handle.get(), kTransientTopmost); });
        picture();
        move(there);
        wait(10);
        inApplication(meanwhile);
        move(elsewhere);
        wait(10);
    };
    visit([] {});
    EXPECT_EQ(handle->entered, 1);
    EXPECT_EQ(handle->left, 1);
    visit([&] { EraseTransient(handle.get()); });
    EXPECT_EQ(handle->entered, 2);
    EXPECT_EQ(handle->left, 1);
    // The counters go with the handle, so nothing is compared: moving away simply must not call
    // it. This has to be the last visit, as there is nothing left to show.
    visit([&] { handle.reset(); });
}
