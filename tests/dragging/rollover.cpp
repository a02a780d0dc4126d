// What stands out under the pointer before it is clicked.
#include "selection/shown_lines.h"
#include "support/own_home.h"

#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "display/entity_segments.h"
#include "host/application.h"
#include "hovering/rollover_filters.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "pal/messages.h"
#include "requests/selection_filters.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrEdInputPointManager.h"
#include "selected/pointer_highlight.h"
#include "selection/ZrEdSelectionSetService.h"

namespace
{

// Three level lines at heights 0, 5 and 8, all from x 0 to 10, so a height is enough to name one.
struct Rollover : ShownLines {
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nLINE 0,8 10,8 \n");
    }
    // Heights of the lines that stand out.
    std::string shown() const
    {
        // Goes through the space in its order, so the lines at 0 and 5 give "0 5 ", and nothing
        // highlighted gives an empty text.
        std::string text;
        for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(); each;
             each = ZrDbSpace::next(each))
            if (ZrDisplay::curDisplay()->SegmentIsHighlighted(segmentOf(each)))
                text += std::to_string(std::lround(ZrDbObjectPointer<ZrDbLine>(each)->startPoint().y)) + ' ';
        return text;
    }
    std::uint32_t colourAt(double x, double y)
    {
        const Imvel::Image seen = picture(); // from below
        // The picture's rows count from below and those of at() from above, so the row is turned
        // round.
        return seen.row(seen.height() - 1 - at(x, y).y)[at(x, y).x];
    }
    // Ten is long enough for an object to stand out where none did, but too short for a change
    // from one to another. Tests that want the change, or want the old one gone, wait longer.
    std::string restAt(double x, double y)
    {
        move(at(x, y));
        wait(10);
        return shown();
    }
};

} // namespace

// As a module has it, under the name that makes its words wait.
class Adviser : public ZrEdInputPointMonitor
{
    ZR_RX_MEMBERS(Adviser)

public:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                        ZrEdInputPointMonitorResult& output) override
    {
        // Counted even where nothing is picked, so a test can see that the engine hasn't asked
        // yet.
        ++asked;
        output.setAdditionalTooltipString(input.pickedEntities().isEmpty() ? L"" : L"Made of oak");
        return Zorv::eOk;
    }
    int asked = 0;
};
ZR_RX_NAMED_CLASS(Adviser, L"ZrEdDelayedRolloverToolTipPointMonitor", L"ZrEdInputPointMonitor", nullptr)

TEST_F(Rollover, MarksTheObjectUnderARestingPointer)
{
    move(at(5, 0));
    EXPECT_EQ(shown(), "") << "it has only come";
    wait(10);
    EXPECT_EQ(shown(), "0 ");
    EXPECT_EQ(restAt(5, 5), "0 ") << "the old one stays for a moment";
    // Coming back in time drops the change that was due: even after the longer wait below, the
    // line at 0 stands out and not the one at 5.
    EXPECT_EQ(restAt(4, 0), "0 ");
    wait(30);
    EXPECT_EQ(shown(), "0 ") << "the pointer came back";
    restAt(5, 5);
    wait(30);
    EXPECT_EQ(shown(), "5 ");
    restAt(5, 3);
    wait(30);
    EXPECT_EQ(shown(), "");
}

TEST_F(Rollover, FollowsThePictureUnderAPointerThatStays)
{
    Pixel beside = at(5, 5);
    // Two pixels off the line are still near enough to find it. Zooming about the pointer widens
    // that gap, so the line leaves a pointer that never moved.
    beside.y += 2;
    move(beside);
    wait(10);
    EXPECT_EQ(shown(), "5 ");
    wait(700);
    EXPECT_FALSE(currentRollover()->tip().empty());
    for (int i = 0; i < 5; ++i)
        wheel(beside, 1);
    // The tip goes at once, while the highlight is checked after a further wait.
    EXPECT_TRUE(currentRollover()->tip().empty());
    wait(50);
    EXPECT_EQ(shown(), "");
}

TEST_F(Rollover, WorksWhereUsersWantToSeeIt)
{
    const auto isShown = [&](const char* typed, int preview) {
        set(L"SELECTIONPREVIEW", preview);
        type(typed);
        restAt(5, 5);
        // The line at 5 is visited first, and the answer is taken at the other one.
        const bool atRest = !restAt(5, 0).empty();
        cancel();
        // Leaves the lines and waits, so that what stood out in one case isn't counted in the
        // next.
        move(at(5, 3));
        wait(50);
        return atRest;
    };
    // The setting adds up: 1 works when no command runs, 2 while a command asks for objects, and 3
    // does both.
    EXPECT_FALSE(isShown("", 0));
    EXPECT_TRUE(isShown("", 1));
    EXPECT_FALSE(isShown("MOVE\n", 1));
    EXPECT_FALSE(isShown("", 2));
    EXPECT_TRUE(isShown("MOVE\n", 2));
    EXPECT_FALSE(isShown("LINE\n", 3)) << "it asks for places";
    EXPECT_TRUE(isShown("", 3));
}

TEST_F(Rollover, SaysWhatModulesKnowOfTheObjectOnceThePointerRests)
{
    Adviser::rxInit();
    Adviser adviser;
    currentInputPointManager()->addPointMonitor(&adviser);
    restAt(5, 0);
    EXPECT_EQ(adviser.asked, 0);
    wait(700);
    // Stops the test if there is no tip, as back() must not be called on an empty list.
    ASSERT_FALSE(currentRollover()->tip().empty());
    EXPECT_EQ(currentRollover()->tip().back(), L"Made of oak");
    currentInputPointManager()->removePointMonitor(&adviser);
}

TEST_F(Rollover, SaysWhatTheObjectIsWhenNoCommandRuns)
{
    const auto tipAt = [&](double x, double y) {
        move(at(x, y));
        // The object has to stand out first; the tip takes its own, longer time after that.
        wait(10);
        wait(700);
        ZrString text;
        for (const ZrString& line : currentRollover()->tip())
            text += line + L"|";
        return text;
    };
    // All three lines become a block with its base at 0,5 and are inserted at that point, so they
    // lie where they lay. The insert is then made red, which gives the tip its colour.
    type("-BLOCK Door\n0,5\nALL\n\n-INSERT Door\n0,5\n\n\n\nCHPROP L\n\nC\nRED\n\n");
    EXPECT_EQ(tipAt(5, 0), L"Block: Door|Color: 1 (red)|Layer: 0|Linetype: ByLayer|");
    EXPECT_EQ(tipAt(5, 3), L"");
    type("MOVE\n");
    EXPECT_EQ(tipAt(5, 0), L"");
    cancel();
    click(at(5, 0));
    // A picked object still has its tip, away from the grips.
    EXPECT_NE(tipAt(6, 0), L"");
    EXPECT_EQ(tipAt(0, 5), L"") << "the grip there has sizes to show";
    cancel();
    set(L"ROLLOVERTIPS", 0);
    move(at(5, 3));
    EXPECT_EQ(tipAt(5, 5), L"");
}

TEST_F(Rollover, LeavesWhatIsPickedAsItIs)
{
    click(at(5, 0));
    restAt(5, 3);
    // Goes over the picked line and off again, which must not take its highlight along.
    restAt(5, 0);
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(shown(), "0 ");
    key(zr::Key::Escape);
    EXPECT_EQ(shown(), "");
    restAt(5, 5);
    click(at(5, 5)); // the same object stands out, now as picked
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(shown(), "5 ");
}

TEST_F(Rollover, MarksWholeGroups)
{
    set(L"PICKSTYLE", 1);
    // Puts the first and last line into a group, so that a pointer on the line at 0 marks the one
    // at 8 too and skips the one at 5.
    inCommand([&] { groupEnds(database(), L"G"); });
    EXPECT_EQ(restAt(5, 0), "0 8 ");
    set(L"PREVIEWFILTER", 32 + 7);
    move(at(5, 3));
    wait(50);
    restAt(5, 3);
    wait(50);
    // With 32 added to the filter the line stands out alone, although it is still in its group.
    EXPECT_EQ(restAt(5, 0), "0 ");
    set(L"PREVIEWFILTER", 7);
}

TEST_F(Rollover, MarksNothingOnLockedLayersUnlessAskedTo)
{
    type("-LAYER LOCK 0\n\n");
    EXPECT_EQ(restAt(5, 0), "");
    set(L"PREVIEWFILTER", 6);
    // 6 is the usual 7 without the 1 that leaves out locked layers. The pointer goes away and
    // comes back so that the line is looked at afresh.
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(restAt(5, 0), "0 ");
    set(L"PREVIEWFILTER", 7);
}

TEST_F(Rollover, LeavesOutClassesThatProgramsName)
{
    const ZrString lines = L"ZrDbLine";
    EXPECT_TRUE(addClassToExclusionList(lines));
    // A name that is in the list already is refused, and taking it out once is enough to make
    // lines stand out again.
    EXPECT_FALSE(addClassToExclusionList(lines));
    EXPECT_EQ(restAt(5, 0), "");
    EXPECT_TRUE(removeClassFromExclusionList(lines));
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(restAt(5, 0), "0 ");
}

TEST_F(Rollover, StaysAwayWhileBlocked)
{
    auto outer = std::make_unique<ZrRolloverBlocker>();
    auto inner = std::make_unique<ZrRolloverBlocker>();
    outer.reset(); // in any order
    // The inner blocker still holds, though the one made before it is gone. The last to go sets
    // the engine free.
    EXPECT_EQ(restAt(5, 0), "");
    inner.reset();
    const ZrRolloverBlocker keepAlive(ZrRolloverBlocker::kKeepAlive);
    // While one that keeps the engine alive exists, a blocker made after it changes nothing.
    const ZrRolloverBlocker withoutEffect;
    EXPECT_EQ(restAt(5, 5), "5 ");
}

TEST_F(Rollover, TellsWhichPartsAClickPicks)
{
    const auto badge = [] { return currentCursorBadge()->currentBadgeImage(); };
    set(L"SUBOBJSELECTIONMODE", 3);
    EXPECT_EQ(badge(), ZrSymbolLibrary::cursorBadge(CursorBadge::PickFaces));
    set(L"SUBOBJSELECTIONMODE", 2);
    EXPECT_EQ(badge(), ZrSymbolLibrary::cursorBadge(CursorBadge::PickEdges));
    set(L"SUBOBJSELECTIONMODE", 0);
    EXPECT_EQ(badge(), nullptr);
}

TEST_F(Rollover, TellsWhatIsAsLargeOnTheSheetAtEveryScale)
{
    const auto badge = [&] {
        // Visits another object first, so that the text is found anew and the badge fits its
        // present state.
        restAt(5, 5);
        move(at(2, 2.3));
        wait(50);
        return currentCursorBadge()->currentBadgeImage();
    };
    type("TEXT 1,2\n1\n0\nnote\n\n");
    EXPECT_EQ(badge(), nullptr);
    type("CHPROP 2,2.3\n\nA\nY\n\n");
    EXPECT_EQ(badge(), ZrSymbolLibrary::cursorBadge(CursorBadge::Annotative));
    set(L"ANNOAUTOSCALE", 4);
    // While the setting is 4, changing the drawing's scale adds that scale to the text. Going to
    // 1:2 and back leaves it with two, hence the other badge.
    type("CANNOSCALE 1:2\nCANNOSCALE 1:1\n");
    set(L"ANNOAUTOSCALE", 0);
    EXPECT_EQ(badge(), ZrSymbolLibrary::cursorBadge(CursorBadge::SeveralScales));
}

TEST_F(Rollover, PalesWhatWillBeErased)
{
    type("ERASE\n");
    restAt(5, 3);
    const Imvel::Image before = picture();
    EXPECT_EQ(restAt(5, 0), "") << "it doesn't glow";
    EXPECT_NE(picture(), before);
    const auto line = [&] { return colourAt(3, 0); };
    // Read at x 3, away from the pointer at 5, so the line's own colour is measured.
    const std::uint32_t pale = line();
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(picture(), before);
    click(at(5, 0));
    restAt(5, 3);
    wait(50);
    EXPECT_EQ(line(), pale) << "until the command ends";
    // A redraw and a zoom draw the line anew, and it has to stay pale. colourAt works out the
    // place afresh, so it still hits the line after the zoom.
    type("'REDRAW\n'ZOOM C 5,4 \n");
    EXPECT_EQ(line(), pale);
    type("\n");
    EXPECT_EQ(restAt(5, 0), "");
}

TEST_F(Rollover, ShowsWhatAWindowWillTake)
{
    const auto drawTo = [&](double x, double y) {
        move(at(x, y));
        wait(100);
        return shown();
    };
    click(at(11, 6)); // before a command
    // From right to left the window takes what it touches. From 11,6 to 5,4 it meets the line at
    // 5, and down to -1 the one at 0 as well.
    EXPECT_EQ(drawTo(5, 4), "5 ") << "it crosses";
    EXPECT_EQ(drawTo(5, -1), "0 5 ");
    EXPECT_EQ(drawTo(5, 3), "5 ");
    key(zr::Key::Escape);
    EXPECT_EQ(shown(), "");
    type("MOVE\n");
    click(at(-1, -1));
    // From left to right a line has to lie wholly inside. Up to x 11 both fit; up to x 5 they
    // stick out and none is taken.
    EXPECT_EQ(drawTo(11, 6), "0 5 ");
    EXPECT_EQ(drawTo(5, 6), "") << "none lies inside";
    set(L"SELECTIONPREVIEWLIMIT", 1);
    // Two lines would be taken, which is over the limit of 1, so none is shown rather than a part
    // of them.
    EXPECT_EQ(drawTo(11, 6), "") << "too many";
    set(L"SELECTIONPREVIEWLIMIT", 2000);
    cancel();
    type("MOVE CP\n");
    click(at(1, -1));
    click(at(3, -1));
    // The polygon is the triangle 1,-1 3,-1 2,6. It crosses the lines at 0 and 5 and ends below
    // the one at 8.
    EXPECT_EQ(drawTo(2, 6), "0 5 ");
    cancel();
    EXPECT_EQ(shown(), "");
}

TEST_F(Rollover, ShowsNothingThatAnApplicationWillRefuse)
{
    struct : ZrEdSSGetFilter {
        using ZrEdSSGetFilter::ssgetAddFilter;
        void ssgetAddFilter(int, ZrEdSelectionSetService& service, const ZrDbObjectIdArray&,
                            const ZrDbObjectIdArray& found) override
        {
            // Takes the line at height 0 out of what was found, by its index in that list. The
            // window holds the lines at 0 and 5, so the preview must show 5 alone.
            for (int i = 0; i < found.length(); ++i)
                if (ZrDbObjectPointer<ZrDbLine>(found[i])->startPoint().y == 0)
                    service.remove(i);
        }
    } filter;
    addSSgetFilterInputContextReactor(document(), &filter, SelectionFilterRole::AddAndRemove);
    type("MOVE\n");
    click(at(-1, -1));
    move(at(11, 6));
    wait(100);
    EXPECT_EQ(shown(), "5 ");
    cancel();
    // The filter is a local, so it is taken off before the test returns.
    removeSSgetFilterInputContextReactor(document(), &filter);
}

TEST_F(Rollover, ShowsWhichEdgesAWindowWithCtrlWillTake)
{
    type("ERASE ALL \nPLINE 0,0 5,0 5,5 0,5 \n");
    const auto plain = colourAt(2, 5), below = colourAt(2, 0);
    host().driver().hold(zr::Key::Control);
    // The window runs from 6,-1 to -1,1 and crosses the lower edge but stays well below the upper
    // one at 5, so one polyline shows both colours.
    click(at(6, -1));
    move(at(-1, 1));
    wait(100);
    EXPECT_EQ(colourAt(2, 5), plain);
    EXPECT_NE(colourAt(2, 0), below);
    host().driver().release(zr::Key::Control);
}

TEST_F(Rollover, LeavesAttachedDrawingsAsTheyAre)
{
    const std::string file = ownHome.folder + "/attached.dwg";
    // The line at 8 is left and written to a file, then attached at 0,-5. It shows at 8 - 5 = 3,
    // where the pointer rests below.
    type("ERASE 0,0 0,5 \n-WBLOCK " + file + "\n\n0,0 ALL \n-XREF A " + file + "\n0,-5 1 1 0\n");
    const auto isShown = [&] {
        move(at(5, 1));
        wait(50);
        move(at(5, 3));
        wait(50);
        return ZrDisplay::curDisplay()->SegmentIsHighlighted(
            segmentOf(zrdbSpaceOf(database()->modelSpaceId())->last()));
    };
    EXPECT_FALSE(isShown());
    set(L"PREVIEWFILTER", 5);
    // 5 is the usual 7 without the 2 that leaves out attached drawings.
    EXPECT_TRUE(isShown());
    set(L"PREVIEWFILTER", 7);
}

// Lines that lie on each other differ in their colour only.
struct Overlapping : Rollover {
    void SetUp() override
    {
        Rollover::SetUp();
        // All reach x 10 but begin at 0, 1 and 2, so the start tells them apart. The last one
        // drawn lies on top.
        type("ERASE ALL \nLINE 0,5 10,5 \nLINE 1,5 10,5 \nLINE 2,5 10,5 \n");
    }
    // Where each line begins that is left.
    std::string left() const
    {
        std::string text;
        for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(); each;
             each = ZrDbSpace::next(each))
            if (!each->isErased())
                text += std::to_string(std::lround(ZrDbObjectPointer<ZrDbLine>(each)->startPoint().x)) + ' ';
        return text;
    }
};

TEST_F(Overlapping, StandOutInTurnWithShiftAndSpace)
{
    restAt(5, 5);
    type("ERASE\n");
    restAt(5.1, 5);
    key(zr::Key::Space, Modifier::Shift);
    click(at(5.1, 5));
    type("\n");
    // The top line is the one from 2. Shift and space pass on to the next below, and the click
    // takes that one, from 1.
    EXPECT_EQ(left(), "0 2 ") << "the one below the top";
}

// Else a wall is missed for its hatch, on which the pointer has rested.
TEST_F(Overlapping, AreTakenWhereTheClickIsNotWhereThePointerWas)
{
    restAt(0.5, 5); // there is only the lowest
    wait(50);
    // Clicked without a rest, so the highlight may still be on the line from 0. The click has to
    // go by its own place and take the top one, from 2.
    move(at(5, 5));
    click(at(5, 5));
    type("ERASE\n");
    EXPECT_EQ(left(), "0 1 ");
}

TEST_F(Overlapping, ArePickedInTurnByClicks)
{
    set(L"SELECTIONCYCLING", 1);
    // Clicks on the same place go down the pile: the lines from 2, 1 and 0 in turn. The space then
    // accepts the third.
    for (int i = 0; i < 3; ++i)
        click(at(5, 5));
    key(zr::Key::Space);
    type("ERASE\n");
    EXPECT_EQ(left(), "1 2 ");
    type("U\n");
    click(at(5, 5));
    // Escape drops the choice instead of accepting it, so ERASE finds nothing picked and has to
    // ask.
    key(zr::Key::Escape);
    type("ERASE\n");
    EXPECT_EQ(prompt(), "Select objects: ") << "nothing is picked";
    click(at(5, 5));
    click(at(5, 5));
    key(zr::Key::Enter);
    type("\n");
    // Two clicks reach the line from 1, which Enter accepts. It isn't brought back, so the list
    // below offers the lines from 2 and 0.
    EXPECT_EQ(left(), "0 2 ");
    set(L"SELECTIONCYCLING", 2);
    const Pixel place = at(5, 5);
    move(place);
    const Imvel::Image before = picture();
    click(place);
    // The second row of the list, whose place is reckoned from the click. It stands for the line
    // from 0, so 2 is left each time.
    const Pixel second{place.x + 30, place.y + 18 + 30}; // in the list beside it
    // A spot in the same row but off the pointer, so that the row's background is read and not the
    // cursor.
    const auto line = [&] { return shownPixel(second.x + 40, pictureHeight() - 1 - second.y - 7); };
    const std::uint32_t usual = line();
    move(second);
    EXPECT_NE(line(), usual) << "it stands out";
    click(second);
    type("ERASE\n");
    EXPECT_EQ(left(), "2 ");
    type("U\nERASE\n");
    click(place);
    click(second);
    type("\n");
    EXPECT_EQ(left(), "2 ") << "what the list has chosen, not the top";
    // The pause hands the choice to the user, and the list has to give its answer to the waiting
    // command. U first brings back the line that was just erased.
    type("U\n(command \"_ERASE\" pause \"\")\n");
    click(place);
    click(second);
    EXPECT_EQ(left(), "2 ") << "also for a program";
    type("U\n(entdel (car (entsel)))\n");
    click(place);
    click(second);
    EXPECT_EQ(left(), "2 ") << "that asks itself";
    move(place);
    set(L"SELECTIONCYCLING", 0);
}
