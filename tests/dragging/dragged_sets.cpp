/*
 * Starts drags, steers them with simulated moves, clicks, keys and typed commands, and judges the
 * result mainly by comparing pictures or single pixels of the window. DraggedSet puts one line in
 * model space and its stub in a selection; drag() hands both to the current dragger together with
 * Follower, which keeps the pointer's point and shifts each copy by it. A started drag waits in
 * its command while the test goes on, so objects registered by address must last until the drag
 * has ended or they are taken off again. The later tests use whole commands on shaded boxes
 * instead.
 */
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/pixels.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "documents/ZrApDocument.h"
#include "dragging/drag_keys.h"
#include "dragging/dragger.h"
#include "dragging/DragTestEventListener.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "modules/dragging/ZrEdJigCtrlKeyHandled.h"
#include "requests/ZrEdDragStyle.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrRxClass.h"
#include "scripting/selection_sets.h"
#include "selected/SSet.h"
#include "viewports/ZrViewport.h"

namespace
{
// The pointer's point, in the world: what follows it goes there from 0,0.
class Follower : public ZrEdDraggerCallback
{
public:
    ZrGePoint3d point;

private:
    ZrEdJig::DragStatus subSample(const ZrEdDragger*, ZrGePoint3d& sample) override
    {
        // The number that the input call returns becomes the drag status by a plain cast, so both
        // sets of values have to agree.
        const int status = CZrGetUserInput(0, nullptr).GetPoint(point.data());
        sample = point;
        return static_cast<ZrEdJig::DragStatus>(status);
    }
    ZrEdJig::DragStatus subUpdateEntity(const ZrEdDragger*, ZrDbEntity* copy, int) override
    {
        // The shift is the whole vector from 0,0, not the step since the last sample: with the
        // pointer at 5,2 a fresh copy's start goes from 1,1 to 6,3. It is read from the member, so
        // whoever feeds samples by another way than subSample must set point too.
        copy->transformBy(ZrGeMatrix3d::translation(point.asVector()));
        return ZrEdJig::Unchanged;
    }
};

struct DraggedSet : Drafting {
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"CURSORTYPE", 1); // no crosshair
        // Taken before the line is drawn, since drawn() counts what differs from this picture.
        // Taken later, the line itself would count for nothing.
        m_empty = picture();
        // The space after 3,1 enters that point, and the line end is then the empty answer that
        // ends LINE.
        type("LINE 1,1 3,1 \n");
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            m_objects.add(walk.currentStub());
    }

    // Pixels that show something, from one row of the window to another.
    int drawn(int from = 0, int to = 100000) { return differentPixels(m_empty, picture(), from, to); }

    // Comes back while start() still waits for input, so the caller can move the pointer next.
    // Follower and the style live in the suspended lambda; style is captured by value because the
    // parameter is gone before the drag ends.
    void drag(ZrEdDragStyle style)
    {
        inCommand([this, style] {
            Follower follower;
            curDragger()->start(0, nullptr, &m_objects, &follower, false, nullptr, &style);
        });
    }

    Imvel::Image m_empty;
    SSet m_objects;
};
} // namespace

TEST_F(DraggedSet, LooksAsItsStyleSays)
{
    // The pixels of one line are the unit for all counts below. That works while original and copy
    // don't cover each other, which the chosen pointer places see to.
    const int line = drawn();
    const struct {
        ZrEdDragStyle::StyleType original, dragged;
        // Original and copy together: Hidden with Normal leaves the copy alone, so 1; Normal with
        // Normal shows both, so 2. A faint line counts in full, as a pixel either differs from the
        // empty picture or doesn't.
        int shown; // lines
    } cases[] = {{ZrEdDragStyle::Normal, ZrEdDragStyle::Normal, 2},
                 {ZrEdDragStyle::Hidden, ZrEdDragStyle::Normal, 1},
                 {ZrEdDragStyle::Hidden, ZrEdDragStyle::Hidden, 0},
                 {ZrEdDragStyle::Deleted, ZrEdDragStyle::Faint, 2},
                 {ZrEdDragStyle::Hidden, ZrEdDragStyle::Deleted, 1},
                 {ZrEdDragStyle::Hidden, ZrEdDragStyle::Highlighted, 1}};
    for (const auto& c : cases) {
        drag({c.original, c.dragged});
        move({300, 300});
        // A second place shows whether the copy at the first was wiped; a trail would add another
        // line's pixels to the count.
        move({400, 200});
        EXPECT_EQ(drawn(), c.shown * line) << c.original << c.dragged;
        // The apostrophe runs the command inside the drag, which has to go on afterwards with the
        // same count.
        type("'PICKBOX 5\n"); // what is drawn meanwhile isn't dragged
        move({400, 250});
        EXPECT_EQ(drawn(), c.shown * line) << c.original << c.dragged;
        cancel();
        EXPECT_EQ(drawn(), line) << "it looks as before";
    }
}

TEST_F(DraggedSet, LetsATestCountItsPictures)
{
    struct Counter final : ZrCoreTest::DragTestEventListener {
        int begun = 0, ended = 0;
        void drawLoopBegins() override { ++begun; }
        // Counts the end first and then compares, so each end must follow its own beginning. Two
        // beginnings in a row would give 1 against 2 here.
        void drawLoopEnds() override { EXPECT_EQ(++ended, begun); }
    } counter;
    ZrCoreTest::setDragTestEventListener(&counter);
    drag({});
    move({300, 300});
    move({400, 300});
    cancel();
    // The listener is a local of this test, so it has to be unset before it goes out of scope.
    ZrCoreTest::setDragTestEventListener(nullptr);
    // Two moves need two pictures at least. More are allowed, as the drag may draw at other
    // moments as well.
    EXPECT_GE(counter.begun, 2);
    EXPECT_EQ(counter.ended, counter.begun);
}

TEST_F(DraggedSet, StaysHiddenWhereItsLayerIs)
{
    const int line = drawn();
    for (const char* way : {"OFF", "FREEZE"}) {
        // Thawing and turning on everything undoes the round before. Making "other" current comes
        // before layer 0 is switched, because the current layer can't be frozen.
        type(std::string("-LAYER\nT\n*\nON\n*\nM\nother\n") + way + "\n0\n\n");
        EXPECT_EQ(drawn(), 0) << way;
        drag({});
        move({300, 300});
        move({400, 200});
        EXPECT_EQ(drawn(), 0) << way;
        cancel();
    }
    // The block gets the line on layer 0 and a circle on "other", which is then turned off.
    // Defining the block takes both out of the drawing, so the insert that hangs on the pointer is
    // all there is to see: the line counts, the circle doesn't.
    type("-LAYER\nT\n*\nON\n*\nS\n0\n\n"
         "(entmake '((0 . \"CIRCLE\") (8 . \"other\") (10 2 2 0) (40 . 1)))\n"
         "-BLOCK\nB\n0,0\nALL\n\n-LAYER\nOFF\nother\n\n-INSERT\nB\n");
    move({300, 300});
    EXPECT_EQ(drawn(), line) << "so does what lies in a block";
}

TEST_F(DraggedSet, TellsWhoWatchesAndLetsThemTakeOver)
{
    struct Watcher : ZrEdDraggerReactor {
        std::string log;
        void beginDrag(ZrEdDragger* dragger) override { log += dragger->document() ? "begin " : "lost "; }
        void endDrag(ZrEdDragger*, ZrEdJig::DragStatus status) override
        {
            // The status is logged as its number, so a drag that ends with status 0 leaves "end0".
            log += "end" + std::to_string(status);
            // The watcher leaves the list while it is being told of the end, so nothing points to
            // it once the test returns.
            ZrEdDragger::removeReactor(this);
        }
        void beginProcessItem(ZrEdDragger*, int index) override
        {
            log += "item" + std::to_string(index) + " ";
        }
    };
    struct Doubled : ZrEdDraggerCallbackOverrule {
        bool isApplicable(const ZrRxObject*) const override { return true; }
        ZrEdJig::DragStatus updateEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                         ZrDbEntity* entity, int index) override
        {
            // Runs the callback's own update twice on one entity. With the pointer at 2,3 the copy
            // is shifted by 4,6 in all.
            ZrEdDraggerCallbackOverrule::updateEntity(callback, dragger, entity, index);
            return ZrEdDraggerCallbackOverrule::updateEntity(callback, dragger, entity, index);
        }
    };
    Watcher watcher;
    ZrEdDragger::addReactor(&watcher);
    ZrEdDragger::addReactor(&watcher); // still one
    drag({});
    move({300, 300});
    const Imvel::Image once = picture();
    Doubled doubled;
    ZrRxOverrule::addOverrule(ZrEdDraggerCallback::desc(), &doubled);
    // Goes a pixel aside and back, so that the second picture has the pointer where the first had
    // it and any difference comes from the overrule.
    move({301, 300});
    move({300, 300});
    EXPECT_NE(picture(), once) << "twice as far";
    // The overrule applies to the class and not to this drag alone, and it is a local, so it must
    // be taken off here.
    ZrRxOverrule::removeOverrule(ZrEdDraggerCallback::desc(), &doubled);
    click({300, 300});
    // These are the first 12 characters, "begin " and "item0 ". Had the second addReactor counted,
    // they would read "begin begin ". The index is 0 as one object is dragged.
    EXPECT_EQ(watcher.log.substr(0, 12), "begin item0 ");
    EXPECT_EQ(watcher.log.substr(watcher.log.size() - 10), "item0 end0");
}

TEST_F(DraggedSet, CountsKeysThatArePressedAlone)
{
    constexpr int control = 17, letter = 81;
    struct Presses : IZrEdDraggerKeyHandler {
        int count = 0;
        bool KeyCountChanged(Key, int presses) override
        {
            // The dragger does the counting; the handler just keeps the last number it was told.
            count = presses;
            return true;
        }
        void DragSetChanged() const override {}
        bool ProcessPromptStrForDynInput(Key, ZrString&) override { return false; }
    };
    Presses presses, replaced;
    inCommand([&] {
        Follower follower;
        zredRegDraggerKeyHandler(IZrEdDraggerKeyHandler::Key(control), &replaced);
        // A later handler for the same key takes the place of the earlier one, which is why
        // replaced still has 0 at the end.
        zredRegDraggerKeyHandler(IZrEdDraggerKeyHandler::Key(control), &presses);
        curDragger()->start(0, nullptr, &m_objects, &follower, false, nullptr, nullptr);
    });
    key(control);
    key(control);
    // Control is held here for the letter, so the count stays at 2. The next press alone makes it
    // 3, so the count goes on instead of starting again.
    key(letter, Modifier::Control); // held for another key
    EXPECT_EQ(presses.count, 2);
    key(control);
    EXPECT_EQ(presses.count, 3);
    cancel();
    key(control);
    EXPECT_EQ(presses.count, 3) << "the drag is over";
    EXPECT_EQ(replaced.count, 0);
}

TEST_F(DraggedSet, LetsCtrlChangeAJig)
{
    struct Jig : ZrEdJigCtrlKeyHandled {
        DragStatus sampler() override { return acquirePoint(point); }
        bool KeyCountChanged(Key, int count) override
        {
            pressed = count;
            return true;
        }
        ZrGePoint3d point;
        int pressed = 0;
    };
    constexpr int control = 17;
    int pressed = 0;
    inCommand([&] {
        Jig jig;
        jig.drag();
        // Reached once drag() returns, which is after cancel() below. Until then the outer
        // variable is still 0, so it can't be checked earlier.
        pressed = jig.pressed;
    });
    move({300, 300});
    key(control);
    key(control);
    move({400, 200});
    cancel();
    EXPECT_EQ(pressed, 2);
}

TEST_F(DraggedSet, FollowsSamplesOfItsOwner)
{
    Follower follower;
    ZrEdAsynchronousDragger dragger;
    dragger.setCallback(&follower);
    dragger.setFlags(DragFlag::AtOnce);
    // Without a drag under way a sample is answered with Cancelled instead of being used.
    EXPECT_EQ(dragger.processSample({}), ZrEdJig::Cancelled) << "it hasn't begun";
    zds_name set{};
    inApplication([&] {
        *newSelectionSet(set) = m_objects;
        dragger.setDragSelectionSet(set);
        ZrEdDraggerManager::instance()->drag(document(), &dragger);
        // The samples come from the test here, not from the pointer, so the point that
        // subUpdateEntity reads is set by hand. It takes the copy from height 1 to 4, clear of the
        // original.
        follower.point = {0, 3, 0};
        dragger.processSample(follower.point);
    });
    // Half of what is drawn stands for one line. The next check fails on an odd count, and the one
    // after it on an empty picture, where 0 would equal 2 times 0.
    const int line = drawn() / 2;
    EXPECT_EQ(drawn(), 2 * line);
    EXPECT_GT(line, 10);
    inApplication([&] {
        // The drag ends before the set it was given is freed.
        dragger.end();
        zredSSFree(&set);
    });
    EXPECT_EQ(drawn(), line);
    EXPECT_FALSE(dragger.document());
    EXPECT_FALSE(ZrEdDraggerManager::instance()->currentDragger(document()));
}

// As large as the box, which its edges alone wouldn't be.
TEST_F(Drafting, ShowsFacesOfWhatIsDraggedWhereTheyAreShaded)
{
    set(L"CURSORTYPE", 1); // no crosshair
    type("BOX 1,1 2,2 1\nVPOINT -1,-1,1\nSHADEMODE L\nZOOM 0.2x\n");
    const struct {
        const char* command;
        const char* base;
    } cases[] = {{"MOVE L \n", "1,1\n"}, {"ROTATE L \n", "4,4\n"}};
    for (const auto& c : cases) {
        type(c.command);
        // Taken while the command asks for its base point, with the box already chosen, so what
        // differs later comes from the drag.
        const Imvel::Image before = picture();
        type(c.base);
        move({300, 200});
        move({310, 200});
        EXPECT_GT(differentPixels(before, picture()), 5000) << c.command;
        cancel();
    }
}

TEST_F(Drafting, ShowsWhatIsPulledBehindWhatStandsBeforeIt)
{
    // Seen from above, the tops lie at 5 for the large box, at 21 for the one that floats over it
    // and at 7 for the last. Pulled by ten, the large one reaches 15: above 7, so it hides the
    // last box, but below the floating one, which must keep its colour.
    type("BOX 0,0 10,10 5\nCOLOR 1\nBOX 6,6,20 9,9,20 1\nCOLOR 3\nBOX 1,6 4,9 7\nVSCURRENT C\n");
    type("ZOOM C 5,5 30\n");
    const auto colourAt = [&](double x, double y) {
        const ZrPoint<int> place = GetCurVP()->displayToPixel({x, y});
        return shownPixel(place.x, place.y);
    };
    const std::uint32_t before = colourAt(7.5, 7.5), pulled = colourAt(5, 1);
    type("PRESSPULL\n");
    for (const double y : {2, 12}) { // ten up
        const ZrPoint<int> place = GetCurVP()->displayToPixel({5, y});
        // displayToPixel counts rows from below, as shownPixel does, while the pointer's rows
        // count from above. In a window 600 high, row 100 becomes 499.
        move({place.x, pictureHeight() - 1 - place.y});
        // Just the first place is clicked. The second stays a move, so the pull is still going on
        // when the pixels are read.
        if (y == 2)
            click({place.x, pictureHeight() - 1 - place.y});
    }
    EXPECT_EQ(colourAt(7.5, 7.5), before);
    EXPECT_EQ(colourAt(2.5, 7.5), pulled) << "the pulled face has come before it";
    cancel();
}

TEST_F(Drafting, SeesThroughShadedObjectsThatAreDraggedAway)
{
    // The line lies at height -2 under the box, so from above it can't be seen until the box is
    // away.
    type("BOX 2,2 6,6 1\nLINE 3,3,-2 5,3,-2 \nZOOM C 5,5 12\nVSCURRENT S\n");
    const auto colourAt = [&](double x, double y) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(ZrGePoint3d(x, y, 0));
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        return shownPixel(place.x, place.y);
    };
    const std::uint32_t face = colourAt(4, 4), ground = colourAt(9, 9);
    ASSERT_NE(face, ground);
    // The filter picks the solid alone, so the line stays where it is. The empty line ends the
    // selection and 4,4 is the base point.
    type("(setq b (ssget \"X\" '((0 . \"3DSOLID\"))))\nMOVE\n!b\n\n4,4\n");
    move({1000, 100});
    move({1001, 101});
    // Both places were covered by the box. 4,5 has nothing below it, while 4,3 lies on the line
    // from 3,3 to 5,3.
    EXPECT_EQ(colourAt(4, 5), ground);
    EXPECT_NE(colourAt(4, 3), ground) << "the line behind it";
    cancel();
    EXPECT_EQ(colourAt(4, 5), face);
    EXPECT_EQ(colourAt(4, 3), face);
}

TEST_F(Drafting, ShowsAllEdgesOfSolidsThatAreDraggedAway)
{
    type("BOX 2,2 6,3 2\n-VIEW SWISO\nZOOM .4X\n");
    const auto colourAt = [this](const ZrGePoint3d& world) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(world);
        const ZrPoint<int> place = GetCurVP()->displayToPixel({seen.x, seen.y});
        return shownPixel(place.x, place.y);
    };
    // The first point is on the lower back edge, which the box itself hides from the south-west.
    // The second is on the bottom face, level with the first on the screen but off the edge.
    const ZrGePoint3d onHiddenEdge(3, 3, 0), beside(3.5, 2.5, 0);
    for (const char* const style : {"S", "E"}) {
        type(std::string("VSCURRENT ") + style + "\n");
        const std::uint32_t face = colourAt(onHiddenEdge);
        type("MOVE\nALL\n\n4,4\n");
        for (const int x : {1000, 900}) {
            move({x, 100});
            EXPECT_NE(colourAt(onHiddenEdge), face) << style;
            // Without this, a change of colour over the whole area would pass for an edge.
            EXPECT_NE(colourAt(onHiddenEdge), colourAt(beside)) << style;
        }
        cancel();
        EXPECT_EQ(colourAt(onHiddenEdge), face) << style;
    }
}

TEST_F(Drafting, WhatWasPickedBeforeStandsOutWhileCommandsAsk)
{
    type("BOX 2,2 6,3 2\nZOOM E\n");
    const Imvel::Image plain = picture();
    for (const char* const command :
         {"MOVE", "3DMOVE", "3DROTATE", "3DSCALE", "SLICE", "SECTION", "CUTBASE"}) {
        type("(sssetfirst nil (ssget \"X\"))\n" + std::string(command) + "\n");
        EXPECT_GT(differentPixels(plain, picture()), 5000) << command;
        cancel();
        // The picture can match the plain one only when both the command and the earlier selection
        // are gone.
        cancel();
        EXPECT_LT(differentPixels(plain, picture()), 1000) << command;
    }
}

// One that fills the window has the background of the model.
TEST_F(Drafting, TheCrosshairIsSeenInAViewportThatFillsTheWindow)
{
    // Opens a layout, enters its viewport and enlarges it to the window. LINE then asks for a
    // point, which brings up the crosshair.
    type("TILEMODE 0\nMSPACE\nVPMAX\nLINE\n");
    move({500, 300});
    // Ten pixels to the right of the pointer and in its row, hence on the horizontal hair and off
    // its centre. The lowest byte of the colour must be over 200 of 255, a bright hair.
    EXPECT_GT(shownPixel(510, pictureHeight() - 1 - 300) & 0xFF, 200U);
}
