/*
 * Checks how the model's drawing area is divided into tiles and what each tile keeps for itself.
 * The tests on Tiles start from three tiles built directly in the viewport list, those on
 * TileCommand from a single one that typed commands cut up. Input goes in as typed text, keys,
 * clicks and drags, or as direct calls run inside a command, and the results are read from the
 * viewport list, the variables, the picture or what listeners heard. The current viewport, the
 * viewport list and the generation list are shared state, so the order of the steps within a test
 * matters.
 */
#include "viewports/tiles.h"
#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/coordinates.h"
#include "modules/views/generation.h"
#include "modules/views/shared_viewports.h"
#include "modules/views/viewport_info.h"
#include "modules/views/viewport_services.h"
#include "pal/messages.h"
#include "pal/queue.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"
#include "viewports/generation_list.h"
#include "viewports/shared_viewports.h"
#include "viewports/view_history.h"
#include "viewports/viewport_info.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"
#include "views/kept_tiles.h"
#include "window/tile_border_tool.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"
#include <cmath>

namespace
{
// Corners are fractions of the drawing area, counted from the lower left. They must be set before
// the view is initialized from them; SetUp likewise follows a changed corner with a new
// initialization.
ZrViewport* addTile(ZrGePoint2d lowerLeft, ZrGePoint2d upperRight)
{
    ZrViewport* const tile = appendTile();
    tile->setWindowNumber(static_cast<short>(nextwid()));
    tile->settings().lowerLeft = lowerLeft;
    tile->settings().upperRight = upperRight;
    tile->InitFromViewDescriptor(true, false);
    return tile;
}

// Keeps the order of the list, so comparing with it checks the order as well.
std::vector<int> numbers(const std::vector<ZrViewport*>& viewports)
{
    std::vector<int> found;
    for (const ZrViewport* const each : viewports)
        found.push_back(each->windowNumber());
    return found;
}
} // namespace

using Numbers = std::vector<int>;

class Tiles : public Drafting
{
protected:
    // The left half has number 2, the right one is cut into 3 below and 4 above.
    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([] {
            // The current tile gives up the right half before the others are added, so the three
            // cover the area without overlapping.
            GetCurVP()->settings().upperRight = {0.5, 1};
            GetCurVP()->reInitFromViewDescriptor();
            addTile({0.5, 0}, {1, 0.5});
            addTile({0.5, 0.5}, {1, 1});
        });
    }
};

TEST_F(Tiles, AreFoundWherePixelsShowThem)
{
    // The left tile has half the width and the full height, so the whole area can be worked out
    // from it alone.
    const int width = GetCurVP()->pixelWidth() * 2;
    const int height = GetCurVP()->pixelHeight();
    const auto under = [](int x, int y) {
        const ZrViewport* const viewport = whichwind(x, y);
        return viewport ? viewport->windowNumber() : 0;
    };
    // Rows count from below here: y = 5 on the right is in tile 3, the lower one.
    EXPECT_EQ(under(5, 5), 2);
    EXPECT_EQ(under(width - 5, 5), 3);
    EXPECT_EQ(under(width - 5, height - 5), 4);
    EXPECT_EQ(under(width / 2, 5), 0); // the line between them

    topwind(findvport(4));
    EXPECT_EQ(GetCurVP()->windowNumber(), 4);
    key('R', Modifier::Control); // behind the last one comes the first
    EXPECT_EQ(GetCurVP()->windowNumber(), 2);
    // With 2, 3 and 4 in use the next free number is 5. Asking for it does not use it up.
    EXPECT_EQ(nextwid(), 5);
}

TEST_F(Tiles, AreEnteredByClicksAndByNumber)
{
    const Pixel lowerRight{900, 600}, left{300, 400};
    type("LINE\n");
    click(lowerRight); // chooses the viewport, and is no point yet
    EXPECT_EQ(variable<int>(L"CVPORT"), 3);
    // The same place again, now as the start of the line, since its tile has become current.
    click(lowerRight);
    click({1000, 600});
    type("\n");
    EXPECT_TRUE(hasSaid("Next point"));
    click(left);
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    // There is no tile 9, so 4 stays current and the prompt is still open until it is cancelled.
    type("CVPORT 4\nCVPORT 9\n");
    EXPECT_EQ(GetCurVP()->windowNumber(), 4);
    cancel();
    // With classic keys Ctrl+V goes to the next tile, from 4 round to 2, and LINE carries on there
    // with its second point.
    type("CLASSICKEYS 1\nLINE 1,1\n");
    key('V', Modifier::Control); // no paste now
    EXPECT_EQ(GetCurVP()->windowNumber(), 2);
    type("3,3 \nCLASSICKEYS 0\n");
    EXPECT_TRUE(hasSaid("Next point"));
}

TEST_F(Tiles, ChangeWhenTheLinesBetweenThemAreDragged)
{
    // Registers and removes itself, so it is gone from the list even when an ASSERT leaves the
    // test early.
    struct Listener : ZrEdViewFinalChangeReactor {
        Listener() { zredViewFinalChangeAddReactor(this, true); }
        ~Listener() override { zredViewFinalChangeAddReactor(this, false); }
        void ViewportsResized(float fromX, float, float toX, float, bool) override
        {
            moves.emplace_back(fromX, toX);
        }
        std::vector<std::pair<float, float>> moves;
        void UpdateMultiViewport() override { ++changes; }
        int changes = 0;
    } told;
    const int width = picture().width(), height = pictureHeight();
    // Takes fractions of the picture from its top left corner, whereas the corners of the tiles
    // count from below: 0.3 here lies in the upper half.
    const auto drag = [&](double x, double y, double toX, double toY) {
        Drafting::drag({static_cast<int>(x * width), static_cast<int>(y * height)}, // y down
                       {static_cast<int>(toX * width), static_cast<int>(toY * height)});
    };
    const auto edgeOf = [](int tile) { return findvport(tile)->settings().lowerLeft.x; };
    // The message is sent by hand after the move, so that the window chooses its cursor before the
    // handle is read.
    const auto cursorAt = [&](double x, double y) {
        move({static_cast<int>(x * width), static_cast<int>(y * height)});
        inApplication([] {
            constexpr int insideWindow = 1;
            ZrApViewImp& view = *ZrApViewImp::getImp(curView());
            zr::sendMessage(view.windowHandle(), zr::WindowMessage::Cursor, 0, insideWindow);
        });
        return reinterpret_cast<std::uintptr_t>(GetCursor());
    };
    EXPECT_EQ(cursorAt(0.5, 0.3), 32644u) << "to the left and right";
    EXPECT_EQ(cursorAt(0.7, 0.5), 32645u) << "up and down";
    EXPECT_EQ(cursorAt(0.7, 0.3), 0u) << "the cross is there";
    // Tiles 3 and 4 both end at this line, so both edges move together, and listeners hear of it
    // once.
    drag(0.5, 0.3, 0.25, 0.3);
    EXPECT_NEAR(edgeOf(3), 0.25, 0.01);
    EXPECT_EQ(edgeOf(3), edgeOf(4));
    ASSERT_EQ(told.moves.size(), 1u);
    EXPECT_NEAR(told.moves[0].first, 0.5, 0.01);
    EXPECT_NEAR(told.moves[0].second, 0.25, 0.01);
    // A shift of 0.002 of the width is too short for a drag, so nothing moves and nobody is told.
    drag(0.25, 0.3, 0.252, 0.3); // a click
    EXPECT_EQ(told.moves.size(), 1u);
    // The line goes up to 0.01 below the top. Tile 4 vanishes and 3 grows to the full height.
    drag(0.6, 0.5, 0.6, 0.01); // nothing is left of the upper one
    EXPECT_EQ(numbers(allViewports()), (Numbers{2, 3}));
    EXPECT_GT(told.changes, 0);
    EXPECT_EQ(findvport(3)->settings().upperRight.y, 1);
    // Pulling from the top end of the line cuts a new tile out instead of moving the line.
    drag(0.25, 0.01, 0.6, 0.4); // from the end of the line
    EXPECT_EQ(zredNumberOfViewports(), 3);
    // Three steps back undo the new tile, the lost one and the moved line. The click between them
    // has left no step.
    type("U\nU\nU\n");
    EXPECT_EQ(zredNumberOfViewports(), 3);
    EXPECT_NEAR(edgeOf(3), 0.5, 0.01);
    type("LINE\n");
    drag(0.5, 0.3, 0.25, 0.3);
    EXPECT_NEAR(edgeOf(3), 0.5, 0.01) << "a command runs";
}

TEST_F(Tiles, NarrowWhatIsDrawnForAWhile)
{
    EXPECT_EQ(numbers(generationViewports()), (Numbers{2, 3, 4}));
    {
        const GenerationListScope one(GenerationListScope::Viewports::Current);
        EXPECT_EQ(numbers(generationViewports()), Numbers{2});
        // Makes 3 current for the rest of the block. entdlist puts it in front of the list and
        // answers false the second time, as it is there already.
        const OverrideCurrentVp other(findvport(3));
        EXPECT_TRUE(entdlist());
        EXPECT_FALSE(entdlist());
        EXPECT_EQ(numbers(generationViewports()), (Numbers{3, 2}));
    }
    // Both scopes have ended, and the full list is back.
    EXPECT_EQ(numbers(generationViewports()), (Numbers{2, 3, 4}));

    Numbers visited;
    // The helper makes each viewport current in turn and in the end brings back the one that was
    // current before.
    for (ALLWNDSIterHelper each; !each.done(); each.next())
        visited.push_back(GetCurVP()->windowNumber());
    EXPECT_EQ(visited, (Numbers{2, 3, 4}));
    EXPECT_EQ(GetCurVP()->windowNumber(), 2);
}

TEST_F(Tiles, AreKeptWithTheDrawing)
{
    inCommand([] {
        findvport(3)->settings().gridUnit = {2, 3};
        ASSERT_TRUE(saveWindsToVpTab(L"Three"));
        // One record for each tile, and the case of the name does not count.
        EXPECT_EQ(getVpRecsByName(L"three").size(), 3u);

        // freewind drops the current viewport, so the tile to lose must be made current first.
        setCurrentViewport(findvport(4));
        freewind();
        ASSERT_TRUE(saveWindsToVpTab(L"Three"));
        // Saving under a name in use replaces its records: 2, not 3 + 2. The records of the active
        // tiles are not touched.
        EXPECT_EQ(getVpRecsByName(L"Three").size(), 2u);
        EXPECT_EQ(getVpRecsByName(activeTiles).size(), 1u);

        setCurrentViewport(findvport(3));
        freewind();
        // An unknown name fails and leaves the one remaining tile alone.
        EXPECT_FALSE(loadTiles(L"Four", false));
        EXPECT_EQ(zredNumberOfViewports(), 1);
        ASSERT_TRUE(loadTiles(L"Three", false));
        EXPECT_EQ(zredNumberOfViewports(), 2);
        // Tile 3 was dropped after the save, so its grid can only have come from the records.
        EXPECT_EQ(windlist->next()->settings().gridUnit, ZrGeVector2d(2, 3));
    });
}

TEST_F(Drafting, OpensWithTheTileThatWasCurrent)
{
    const TemporaryFolder folder;
    // Only tile 3 is zoomed to a height of 3, so reading 3 after opening shows that this tile is
    // current again.
    type("-VPORTS 2 V\nCVPORT 3\nZOOM C 7,7 3\nSAVEAS\n\n" + folder.path() + "/tiles.dwg\n");
    close();
    type("OPEN\n" + folder.path() + "/tiles.dwg\n");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 3);
}

TEST_F(Drafting, KeepsTwentyViewsToGoBackTo)
{
    inCommand([] {
        ZrViewport& viewport = *GetCurVP();
        pview view = viewport.to_pview();
        // The views are kept in a ring. The 21st takes the place of the first, and next then
        // points at the view of height 2, the oldest one left.
        for (int i = 1; i <= 21; ++i) {
            view.height = i;
            pushv(&view);
        }
        const ViewHistory& history = viewport.settings().history;
        EXPECT_EQ(history.views[history.next].height, 2); // the oldest: the first one is gone
        int taken = 0;
        // popView answers false once nothing is left, so the count is the number of views that
        // were kept.
        while (viewport.popView())
            ++taken;
        EXPECT_EQ(taken, 20);
    });
}

// The model goes on in the tile where it was left, with the view that it had there.
TEST_F(Drafting, ShowsEachTileAsItWasHoweverMuchIsTakenBackAndRedone)
{
    const auto seen = [this] { return std::pair(variable<int>(L"CVPORT"), variable<double>(L"VIEWSIZE")); };
    constexpr const char* steps[] = {"-VPORTS 2\nV\n", "ZOOM 2\n",     "CVPORT 3\n",
                                     "ZOOM 0.3\n",     "TILEMODE 0\n", "TILEMODE 1\n",
                                     "ZOOM 3\n",       "-VPORTS SI\n", "ZOOM 0.5\n"};
    // Begins with the state before any step, so that states[n] is what is seen after n steps.
    std::vector states{seen()};
    for (const char* step : steps) {
        type(step);
        states.push_back(seen());
    }
    // With nine steps there are ten states: one step back is states[8], nine back is states[0].
    // Redoing everything brings each round to the same end before the next one goes further back.
    // Each step must count as one for UNDO.
    for (std::size_t back = 1; back <= std::size(steps); ++back) {
        type("UNDO " + std::to_string(back) + "\n");
        EXPECT_EQ(seen(), states[states.size() - 1 - back]) << back << " steps back";
        type("MREDO A\n");
        EXPECT_EQ(seen(), states.back()) << back << " steps back and forth";
    }
}

TEST_F(Tiles, ShareListsOfThemselves)
{
    const SharedViewports all = all_to_viewports();
    EXPECT_EQ(numbers(*all).size(), 3u);
    // The same viewports in another order give the same list.
    EXPECT_EQ(get_shared_viewports({(*all)[2], (*all)[0], (*all)[1]}), all);
    const SharedViewports current = cur_to_viewports();
    EXPECT_TRUE(viewports_contains(current, GetCurVP()));
    EXPECT_FALSE(viewports_contains(current, GetCurVP()->next()));
    viewports_to_gen(current);
    EXPECT_EQ(gen_to_viewports(), current);
    // The narrowed list would otherwise outlast this test's checks.
    setGenerationList();
}

TEST_F(Tiles, HaveCoordinateSystemsOfTheirOwn)
{
    const auto origin = [] { return ZrGePoint2d(csps->origin().x, csps->origin().y); };
    // Tile 2 gets its origin at 2,3. Tile 3 has a system of its own, still at 0,0.
    type("UCS 2,3 \nCVPORT 3\n");
    EXPECT_EQ(origin(), ZrGePoint2d());
    type("UCS 1,1 \nCVPORT 2\n");
    EXPECT_EQ(origin(), ZrGePoint2d(2, 3));
    // UCSVP 0 lets tile 2 take over the system of the tile it is entered from, here the 1,1 of
    // tile 3.
    type("UCSVP 0\nCVPORT 3\nCVPORT 2\n"); // 2 goes on with any
    EXPECT_EQ(origin(), ZrGePoint2d(1, 1));
    ZrArray<UcsData> systems;
    zrediGetVportsUcsData(systems);
    ASSERT_EQ(systems.length(), 3);
    EXPECT_EQ(systems[2].origin, ZrGePoint3d::kOrigin);
    type("CVPORT 4\n");
    EXPECT_EQ(origin(), ZrGePoint2d());
    // The system is saved with the tiles: UCS W moves away from 5,5 and restoring KEPT brings it
    // back.
    type("UCSVP 1\nUCS 5,5 \n-VPORTS S KEPT\nUCS W\n-VPORTS R KEPT\n");
    EXPECT_EQ(origin(), ZrGePoint2d(5, 5));
}

TEST_F(Tiles, KeepPlacesOfACommandThatGoesOnInAnotherSystem)
{
    // Turned by 90 degrees about X, tile 2 has its y axis along the world's z, so 0,3,0 starts the
    // line at 0,0,3. After the click, what is typed counts in the world system of tile 3.
    type("UCS X 90\nCVPORT 3\nUCS W\nCVPORT 2\nLINE 0,3,0\n");
    click({900, 600});
    type("5,5,0\n@0,0,2\n\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0, 3}, {5, 5, 0}}, {{5, 5, 0}, {5, 5, 2}}}));
    EXPECT_TRUE(csps->isWorld());
    type("CVPORT 2\n");
    EXPECT_EQ(csps->zAxis(), -ZrGeVector3d::kYAxis);

    // A star means world coordinates. In the first case @0,0,2 counts in tile 3; tile 2 would have
    // gone to 0,-2,0. With .XY the filter stays in the system of tile 2: *1,1,2 is x 1, y 2 there,
    // and *5,6,7 gives z -6, which together are 1,6,2 in the world. Typing -6 gives the same z.
    const struct {
        const char* typed; // behind the start of a line
        PlainPoint end;
    } ways[] = {
        {"'CVPORT 3\n@0,0,2\n", {0, 0, 2}},
        {"MTP\n*1,1,0\n'CVPORT 3\n*3,3,4\n", {2, 2, 2}},
        {"FROM\n*1,1,0\n'CVPORT 3\n@1,0,0\n", {2, 1, 0}},
        {"TK\n*1,1,0\n'CVPORT 3\n*1,4,0\n\n", {1, 4, 0}},
        {".XY\n*1,1,2\n'CVPORT 3\n*5,6,7\n", {1, 6, 2}}, // all three as they count where it began
        {".XY\n*1,1,2\n'CVPORT 3\n-6\n", {1, 6, 2}},
    };
    for (const auto& each : ways) {
        // Goes back to tile 2 each time, as the case before has ended in 3.
        type(std::string("CVPORT 2\nLINE *0,0,0\n") + each.typed + "\n");
        EXPECT_EQ(linesOf(database()).back(), (PlainLine{{}, each.end})) << each.typed;
    }

    // The circle around 3,3 with radius 1 reaches 4,4. The height is 4 even though its point is
    // given in tile 2, where the plane is turned.
    type("ERASE ALL\n\nCVPORT 3\nPLAN W\nCVPORT 2\nPLAN C\nCVPORT 3\nCIRCLE 3,3 1\nEXTRUDE L\n\n'CVPORT 2\n"
         "*3,3,4\nEXTMAX\n");
    EXPECT_TRUE(hasSaid("EXTMAX = 4.0000,4.0000,4.0000"));
}

TEST_F(Tiles, ShowWhichOneIsCurrent)
{
    const auto isFramed = [&](Pixel p) { // rows from below; there, or a few pixels to the right
        const Imvel::Image seen = picture();
        // Compares the third byte of the colour with the lowest: blue must exceed red by more than
        // 60, so greys never count.
        const auto isBlue = [](std::uint32_t colour) { return (colour >> 16 & 0xFF) > (colour & 0xFF) + 60; };
        return std::any_of(seen.row(p.y) + p.x, seen.row(p.y) + p.x + 6, isBlue);
    };
    // Six pixels are read from each place, on the right those from 1194 to 1199.
    const Pixel atLeft{0, 400}, atRight{1194, 200};
    EXPECT_TRUE(isFramed(atLeft));
    EXPECT_FALSE(isFramed(atRight));
    type("CVPORT 3\n");
    EXPECT_FALSE(isFramed(atLeft));
    EXPECT_TRUE(isFramed(atRight));
    type("CVPORT 2\nUCS M 3,3\n"); // the icon that shows the place asks for the picture first
    EXPECT_TRUE(isFramed(atLeft));

    // Ticks in the middle of the band between them show that it can be dragged.
    const Imvel::Image seen = picture();
    const auto brightest = [&](int row) {
        std::uint32_t found = 0;
        for (int x = 598; x <= 602; ++x)
            found = std::max(found, seen.row(row)[x] & 0xFF);
        return found;
    };
    // Row 200 crosses a tick, row 300 only the plain band.
    EXPECT_GT(brightest(200), brightest(300) + 40);
}

class TileCommand : public Drafting
{
protected:
    // Number: lower left and upper right corner, in hundredths of the drawing area.
    std::string tiles()
    {
        // Follows the list, so the text also shows its order, which changes with the current tile.
        std::string all;
        for (const ZrViewport* each = windlist; each; each = each->next()) {
            const ViewportSettings& s = each->settings();
            for (const double share : {s.lowerLeft.x, s.lowerLeft.y, s.upperRight.x, s.upperRight.y})
                all += std::to_string(std::lround(100 * share)) + " ";
            // The blank after the last number becomes the mark between tiles.
            all.back() = ';';
        }
        return all;
    }
};

TEST_F(TileCommand, CutsAndJoins)
{
    const std::string one = "0 0 100 100;";
    // The cases build on each other and cannot be reordered: each starts from the tiles that the
    // one before left. Joining 3 and 4, for example, makes 0 0 50 100 out of the two left
    // quarters. WROK is asked for again until WORK is given, and once W* has deleted the saved
    // tiles, restoring them changes nothing.
    const struct {
        const char* typed;
        std::string tiles;
    } cases[] = {
        {"-VPORTS 3 \n", "50 0 100 100;0 50 50 100;0 0 50 50;"},
        {"U\n", one},
        {"REDO\n", "50 0 100 100;0 50 50 100;0 0 50 50;"},
        {"-VPORTS J 3 4\n", "50 0 100 100;0 0 50 100;"},
        {"-VPORTS J 3 3\n\x1b", "50 0 100 100;0 0 50 100;"},
        {"-VPORTS 2 H\n", "50 50 100 100;0 0 50 100;50 0 100 50;"},
        {"-VPORTS SI\n", one},
        {"-VPORTS T\n", "50 50 100 100;0 0 50 100;50 0 100 50;"},
        {"-VPORTS MO D 4\n", "50 0 100 50;50 50 100 100;0 50 50 100;0 0 50 50;"},
        {"-VPORTS S WORK\n-VPORTS SI\n-VPORTS R WORK\n", "50 0 100 50;50 50 100 100;0 50 50 100;0 0 50 50;"},
        {"-VPORTS SI\n-VPORTS R WROK\nWORK\n", "50 0 100 50;50 50 100 100;0 50 50 100;0 0 50 50;"},
        {"-VPORTS D W*\n-VPORTS SI\n-VPORTS R WORK\n\n", one},
    };
    for (const auto& each : cases) {
        type(each.typed);
        EXPECT_EQ(tiles(), each.tiles) << each.typed;
    }
    EXPECT_TRUE(hasSaid("no such"));
    // Each cut halves the current tile. Six of them would leave 1/64 of the width, and a cut is
    // refused before that gets too narrow.
    for (int i = 0; i < 6; ++i)
        type("-VPORTS 2 V\n");
    EXPECT_TRUE(hasSaid("too small"));
}

TEST_F(TileCommand, TakesClicksForTiles)
{
    // The second tile to join is left open, and the click answers for it.
    type("-VPORTS 2 V\n-VPORTS J 3\n");
    click({900, 400});
    EXPECT_EQ(tiles(), "0 0 100 100;");
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0);
}

TEST_F(TileCommand, KeepsWhatIsSeen)
{
    type("ZOOM C 50,25 80\n");
    // Each command works on the tiles of the one before, so the view has to pass through cutting,
    // joining and cutting again.
    for (const char* const typed : {"-VPORTS 2 V\n", "-VPORTS 2 H\n", "-VPORTS SI\n", "-VPORTS 4\n"}) {
        type(typed);
        for (const ZrViewport* each = windlist; each; each = each->next()) {
            const pview& view = each->settings().view;
            EXPECT_NEAR(view.height, 80, 1e-9) << typed;
            EXPECT_TRUE(view.centre.isEqualTo({50, 25})) << typed;
        }
    }
}

TEST_F(TileCommand, TellsListeners)
{
    struct Listener : ZrViewportReactor {
        void zrZrViewportSplitted(ZrViewport*, ZrViewport*) override { heard += "split "; }
        void zrZrViewportBeginClose(ZrViewport*) override { heard += "close "; }
        std::string heard;
    } listener;
    zredZrViewportAddReactor(&listener);
    type("-VPORTS 2 V\n");
    EXPECT_EQ(listener.heard, "split ");
    // Of two tiles one stays, so only one is closed.
    type("-VPORTS SI\n");
    EXPECT_EQ(listener.heard, "split close ");
    // The listener lives on the stack and must be taken out before the test ends. The cut after
    // this shows that it hears no more.
    zredZrViewportRemoveReactor(&listener);
    type("-VPORTS 2 V\n");
    EXPECT_EQ(listener.heard, "split close ");
}

TEST_F(TileCommand, MayBePutAsideAndMovedByModules)
{
    type("-VPORTS 2 V\n");
    // Moves the line between the tiles from 0.5 to 0.7 of the width.
    zredViewportResize(0.5F, 0.5F, 0.7F, 0.5F, false);
    const std::string moved = tiles();
    EXPECT_EQ(moved, "70 0 100 100;0 0 70 100;");
    // True puts the tiles aside for a single one, false brings them back. Either call answers
    // false when there is nothing left to change.
    EXPECT_TRUE(zredSetWindowConfig(true));
    EXPECT_EQ(tiles(), "0 0 100 100;");
    EXPECT_FALSE(zredSetWindowConfig(true));
    EXPECT_TRUE(zredSetWindowConfig(false));
    EXPECT_EQ(tiles(), moved);
    EXPECT_FALSE(zredSetWindowConfig(false)) << "they are back";
    type("TILEMODE 0\n");
    // The two tiles are written to the table even while a sheet is shown.
    EXPECT_EQ(zredVports2VportTableRecords(), 2);
}
