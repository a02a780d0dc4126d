// What a tablet reports: cells of its menus, the screen on it, and the drawing that lies on it.
#include <cmath>

#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "coordinates/tablet_state.h"
#include "host/application.h"
#include "pal/messages.h"
#include "requests/idevpkt.h"
#include "requests/upacket.h"
#include "settings/configuration_sections.h"
#include "support/Drafting.h"
#include "throat/CCmdThroat.h"
#include "throat/menus.h"

namespace
{

// Both numbers go to stuff_mouse: the first message sets the mode, the second brings the place.
constexpr unsigned modeMessage = 0x407, eventMessage = 0x408;
enum TabletMode { Moves = 2, Picks = 3, Presses = 5 };

// Feeds tablet input to the drawing and looks at what comes of it, either as an event of digin or
// as what a command does with it. Menu areas and calibration are kept outside the fixture, in
// edcfgrec and the document's globals, so they would reach the next test if TearDown didn't put
// them back.
class Digitiser : public Drafting
{
protected:
    void TearDown() override
    {
        // The resets stand before Drafting::TearDown, since the calibration is reached through the
        // document's globals.
        edcfgrec = {};
        updedcfg(0);
        GetDocGlobals()->part<TabletCalibration>() = {};
        tabload();
        Drafting::TearDown();
    }

    // "code x y" of the next event that a command reads from the devices.
    std::string reads(const std::function<void()>& act, bool readsAllKeys = false, int mode = 0)
    {
        std::string event;
        // The command waits in digin until act below supplies input. It writes to event by
        // reference, so act has to complete the read: otherwise an empty text is returned and the
        // command is left with a variable that is gone.
        inCommand([&] {
            upacket packet;
            int x = 0, y = 0;
            CDig& devices = GetDocGlobals()->part<CDig>();
            devices.readAllKeys(readsAllKeys);
            const int code = devices.digin(&packet, &x, &y, mode, nullptr);
            devices.readAllKeys(false);
            event = std::to_string(code) + " " + std::to_string(x) + " " + std::to_string(y);
        });
        act();
        return event;
    }
    void pick(int x, int y)
    {
        // The coordinates are captured by value, so it doesn't matter when the driver runs the
        // step.
        host().driver().then([=] { pickOnTablet(x, y); });
        type("");
    }
    void send(int mode, int x, int y, int value = 0)
    {
        host().driver().then([=] {
            // The mode goes first because the event after it holds a place and nothing else. For
            // Presses, value is the number of the button.
            GetActiveCmdThroat()->stuff_mouse(modeMessage, 0, mode, value, 0);
            GetActiveCmdThroat()->stuff_mouse(eventMessage, 0, x, y, 0);
        });
        type("");
    }
    void special(int virtualKey)
    {
        host().driver().then([=] {
            // The key's code is handed over first; the keyboard event after it just says that a
            // special key came.
            GetActiveCmdThroat()->stuff_spchar(static_cast<unsigned short>(virtualKey));
            GetActiveCmdThroat()->stuff_kbd(DeviceKey::Special, 0, true, 0);
        });
        type("");
    }
};

// Has three items, remembers which one was lit last, and is the host for as long as it lives.
class ScreenMenu : public IZrApZorvScreenMenu
{
public:
    ScreenMenu() { ZrApScreenMenuImp::current()->setHost(this); }
    // Without this the application would keep a pointer to a local object of a finished test.
    ~ScreenMenu() { ZrApScreenMenuImp::current()->setHost(nullptr); }
    void redraw() override {}
    void initialize() override {}
    void processQueuedMenuMessages() override {}
    void show(bool) override {}
    void update() override {}
    int setLabelAt(int, const wchar_t*) override { return 0; }
    const wchar_t* getLabelAt(unsigned) override { return L""; }
    void highlightButtonAt(int index) override { lit = index; }
    const wchar_t* getCommandAt(unsigned) override { return L""; }
    int itemCount() override { return 3; }
    void* createStack() override { return nullptr; }
    void deleteStack(void*) override {}

    int lit = -1;
};

} // namespace

TEST_F(Digitiser, GivesMenuCellsButtonsAndPoints)
{
    edcfgrec.areaCount = 2;
    edcfgrec.areas[0].right = edcfgrec.areas[0].top = 30000; // damaged: its cells have no size
    // Cells are 250 wide and 100 high, which makes 4 columns and 5 rows. The area before this one
    // reaches over the same points, so the search has to pass it by.
    edcfgrec.areas[1] = {1000, 1000, 2000, 1500, 1000, 1000, 500, 1000, 1, 0, 100, 250};
    // Cells count from 0 at the upper left: column (1300 - 1000) / 250 = 1 in row 0 is cell 1.
    // Code 8 belongs to the second area.
    EXPECT_EQ(reads([&] { send(Picks, 1300, 1450); }), "8 1 0");
    // The lower edge still belongs to the last row: 500 / 100 would be row 5, but the cell is 4 *
    // 4 + 0 = 16.
    EXPECT_EQ(reads([&] { send(Picks, 1000, 1000); }), "8 16 0");
    // A button gives its own number, even above a menu cell.
    EXPECT_EQ(reads([&] { send(Presses, 1300, 1450, 3); }), "16 3 0");

    // All of the tablet stands for the window, with a margin around.
    int x = 0, y = 0;
    // digtsc supplies the expected place, so the size of the window doesn't matter here.
    digtsc(10240, 10240, &x, &y);
    const std::string middle = "3 " + std::to_string(x) + " " + std::to_string(y);
    EXPECT_EQ(reads([&] { send(Picks, 10240, 10240); }), middle);
    digtsc(0, 20480, &x, &y);
    EXPECT_EQ(x, 0);
    EXPECT_GT(y, 0);

    // A button lays a small part under the puck that stands for all of it.
    edcfgrec.floatingWidth = edcfgrec.floatingHeight = 100;
    edcfgrec.floatingToggle = 3;
    // The press comes with 0,0, so the small part is laid around the last move. The pick at
    // 5000,5000 is then in its middle. What is read is the pick: this button isn't reported as an
    // event.
    EXPECT_EQ(reads([&] {
                  send(Moves, 5000, 5000);
                  send(Presses, 0, 0, 3);
                  send(Picks, 5000, 5000);
              }),
              middle);
    // The same button takes the part away again, and its state lasts from one command to the next.
    EXPECT_NE(reads([&] {
                  send(Presses, 0, 0, 3);
                  send(Picks, 5000, 5000);
              }),
              middle);
}

TEST_F(Digitiser, RunsWhatTheMenusHaveForItsCells)
{
    struct Menus : IZrApZorvACUIManager {
        Menus() { ZrApCUIManagerImp::current()->setHost(this); }
        ~Menus() { ZrApCUIManagerImp::current()->setHost(nullptr); }
        int loadAllMenusLisp(int) override { return 0; }
        int loadBaseMenu(const wchar_t*, bool, bool, bool, bool, ZrString*, CZrMenuGroup**, bool,
                         bool) override
        {
            return 0;
        }
        int getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*) override
        {
            // The macro starts a line at a point made of the menu's number and the cell, so the
            // command line shows what was asked for: 7 for the first area, and its cell 1.
            macro = ZrString::format(L"^C^C_LINE %d,%d;", menu, item);
            return 1;
        }
        int getAuxMenuCommandAt(unsigned, int, ZrString&, ZrString*, int*) override { return 0; }
        int getButtonMenuCommandAt(unsigned, int, ZrString&, ZrString*, int*) override { return 0; }
        int evaluateMenuTag(const wchar_t*) override { return 0; }
        int modifyMenuRequest(const wchar_t*, const ZrString*) override { return 0; }
        int processOldPopDollarCommand(const wchar_t*, ZrString&) override { return 0; }
    } menus;
    edcfgrec.areaCount = 1;
    edcfgrec.areas[0] = {1000, 1000, 2000, 1500, 1000, 1000, 500, 1000, 1, 0, 100, 250};
    move({300, 200});
    send(Picks, 1300, 1450);
    EXPECT_TRUE(hasSaid("First point: 7,1"));
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    set(L"SHORTCUTMENU", 0);
    click({300, 200}, MouseButton::Right); // Enter
    set(L"SHORTCUTMENU", 11);
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Digitiser, DrawsFromWhatLiesOnIt)
{
    // Drawn at half its size, and 1 to the right.
    double paper[3][3] = {{2, 0, 1}, {0, 2, 0}, {0, 0, 1}}, normal[3] = {};
    // By this matrix a point x,y of the tablet is 2x + 1, 2y of the drawing. A first argument of 1
    // sets the calibration, 0 asks for it.
    EXPECT_EQ(gtabcal(1, paper, normal), TabletStatus::NoTablet);
    edcfgrec.isPossible = 1;
    EXPECT_EQ(gtabcal(0, paper, normal), TabletStatus::NotCalibrated);
    set(L"TABMODE", 1);
    // Without a calibration the mode can't be switched on.
    EXPECT_EQ(variable<int>(L"TABMODE"), 0);
    EXPECT_EQ(gtabcal(1, paper, normal), TabletStatus::Done);
    set(L"TABMODE", 1);
    type("UCS 1,2 \nDIST ");
    // 3,4 is 7,8 of the drawing and 6,8 is 13,16: they are 6 and 8 apart, which makes 10.
    send(Picks, 3, 4);
    send(Picks, 6, 8);
    EXPECT_DOUBLE_EQ(variable<double>(L"DISTANCE"), 10);
    type("ID ");
    send(Picks, 3, 4);
    // This is 7,8 of the world, seen from the origin 1,2.
    EXPECT_TRUE(hasSaid("X = 6.0000     Y = 6.0000"));
    type("ZOOM C 0,0 2000 DIST 0,0 ");
    send(Picks, 500, 3); // beside the level way through the first point: the paper counts
    // 500,3 is 1001,6 of the world, and the first point 0,0 is 1,2 there.
    EXPECT_NEAR(variable<double>(L"DISTANCE"), std::hypot(1000, 4), 1e-6);

    type("(tablet 0)\n");
    EXPECT_TRUE(hasSaid("(1 (2.0 0.0 1.0) (0.0 2.0 0.0) (0.0 0.0 1.0) (0.0 0.0 1.0))"));
    type("(tablet 1 '(4.0 0.0 0.0) '(0.0 4.0 0.0) '(0.0 0.0 1.0))\n(getvar \"ERRNO\")\n");
    EXPECT_TRUE(hasSaid("\n70\n")) << "the normal is missing";

    // The plane stands on edge.
    type("UCS X 90 ID ");
    send(Picks, 3, 4);
    // ID gets its point by typing, and after the pick the tablet mode is off.
    type("0,0\n");
    EXPECT_EQ(variable<int>(L"TABMODE"), 0);
}

TEST_F(Digitiser, IsCalibratedByPoints)
{
    type("TABLET\n");
    EXPECT_TRUE(hasSaid("no tablet"));
    // From the first pick on there is a tablet, which the commands below need.
    pick(1, 1);

    // Two points: turned by a right angle, and at half the size.
    type("TABLET ON ");
    // 2000 to the right on the tablet is 1000 upwards in the drawing, beginning at 10,10.
    pick(1000, 1000), type("10,10\n"), pick(3000, 1000), type("@0,1000\n\n");
    EXPECT_EQ(variable<int>(L"TABMODE"), 1) << said();
    type("ID ");
    pick(1000, 3000);
    // 2000 upwards on the tablet becomes 1000 to the left: 10 - 1000 = -990, still at the height
    // 10.
    EXPECT_TRUE(hasSaid("X = -990.0000     Y = 10.0000")) << said();
    type("TABLET OFF ");
    EXPECT_EQ(variable<int>(L"TABMODE"), 0);

    // A photo taken aslant: only the third way leads through five points.
    type("TABLET CAL ");
    for (const auto& [x, y] : {std::pair(0, 0), {2000, 0}, {2000, 1000}, {0, 1000}, {500, 500}}) {
        // A divisor that changes with the place makes this a perspective. Four pairs of points fix
        // one, so the fifth puts it to the test.
        const double weight = 1 + x / 4000.0 + y / 8000.0;
        pick(x, y);
        type(std::to_string(x / weight) + "," + std::to_string(y / weight) + "\n");
    }
    type("\n");
    EXPECT_TRUE(hasSaid("Largest error")) << said();
    type("P ID ");
    pick(1000, 1000);
    // The divisor is 1 + 0.25 + 0.125 = 1.375 here, and 1000 / 1.375 = 727.2727.
    EXPECT_TRUE(hasSaid("X = 727.2727     Y = 727.2727")) << said();

    type("TABLET CAL "); // on one line
    pick(0, 0), type("0,0\n"), pick(10, 10), type("1,1\n"), pick(20, 20), type("2,2\n\n");
    EXPECT_TRUE(hasSaid("impossible")) << said();
    // The escape \x1B takes in all hexadecimal digits that follow, so a command beginning with A
    // to F couldn't stand right behind it. The calibration is undone along with the commands.
    type("\x1BUNDO 8\nTABLET ON \x1B"); // before all of that
    EXPECT_TRUE(hasSaid("must be calibrated first")) << said();
}

TEST_F(Digitiser, IsSetUpByItsCorners)
{
    pick(1, 1);
    type("TABLET _CFG 1 ");
    // The left edge is upright, but 2000,1200 isn't level with its foot at 1000,1000, so there is
    // no right angle.
    pick(1000, 1500), pick(1000, 1000), pick(2000, 1200); // askew
    EXPECT_TRUE(hasSaid("aren't corners"));
    pick(1000, 1500), pick(1000, 1000), pick(2000, 1000);
    // Columns come first, then rows: 1000 / 4 = 250 and 500 / 5 = 100 for a cell.
    type("4\n5\n");
    EXPECT_EQ(edcfgrec.areaCount, 0) << "all or nothing";
    type("Y ");
    pick(3000, 0), pick(9000, 6000);
    type("N ");
    ASSERT_EQ(edcfgrec.areaCount, 1) << said();
    EXPECT_EQ(edcfgrec.screenLeft, 3000);
    int cell = 0;
    EXPECT_EQ(dgintma(1300, 1450, &cell), 1);
    EXPECT_EQ(cell, 1);
    // Undoing takes the areas back as well, though they are kept in edcfgrec.
    type("U\n");
    EXPECT_EQ(edcfgrec.areaCount, 0);
}

TEST_F(Digitiser, KeysMoveTheCrosshairAndChooseInTheScreenMenu)
{
    type("SNAP .1 DIST 0,0 ");
    move({300, 200});
    const auto crosshair = [&] { return GetDocGlobals()->part<CDig>().x(); };
    const int before = crosshair();
    // PageUp makes the steps of the arrow keys ten times as long, and PageDown reverses that.
    special(zr::Key::PageUp);
    special(zr::Key::Right);
    const int ten = crosshair() - before;
    EXPECT_GT(ten, 10);
    special(zr::Key::PageDown);
    special(zr::Key::Right);
    // Positions are whole numbers, so a tenth of the long step may be off by one.
    EXPECT_NEAR(crosshair() - before - ten, ten / 10.0, 1);
    type("\n"); // picks there
    EXPECT_NE(variable<double>(L"DISTANCE"), 0);

    ScreenMenu menu;
    EXPECT_EQ(reads([&] {
                  // Insert takes the keys into the menu, Down goes on to item 1, and Enter reports
                  // that item with code 4.
                  special(zr::Key::Insert);
                  special(zr::Key::Down);
                  EXPECT_EQ(menu.lit, 1);
                  type("\n");
              }),
              "4 1 0");
}

TEST_F(Digitiser, KeysLeaveTheCrosshairThereUntilTheMouseMoves)
{
    const int aids = variable<int>(L"DIZUDIVE");
    set(L"DIZUDIVE", 31); // tracking looks again where the pointer rests
    type("LINE\n");
    move({300, 300});
    const auto crosshair = [&] { return GetDocGlobals()->part<CDig>().x(); };
    const int mouse = crosshair();
    key(zr::Key::Right, Modifier::Control);
    const int moved = crosshair();
    EXPECT_NE(moved, mouse);
    // Gives tracking the time to look again, which mustn't pull the crosshair back to the resting
    // mouse.
    wait(900);
    EXPECT_EQ(crosshair(), moved);
    move({301, 300});
    // The mouse gives places and not distances, so what the keys added is dropped.
    EXPECT_EQ(crosshair(), mouse + 1);
    cancel();
    set(L"DIZUDIVE", aids);
}

TEST_F(Digitiser, KeysMoveTheCrosshairOnFromWhereItIs)
{
    type("LINE\n");
    move({300, 300});
    std::vector<int> heights;
    for (int press = 0; press < 3; ++press) {
        // If each press counted from the resting mouse, all three heights would be equal.
        key(zr::Key::Up, Modifier::Control); // let go each time
        heights.push_back(GetDocGlobals()->part<CDig>().y());
    }
    EXPECT_LT(heights[0], heights[1]);
    EXPECT_LT(heights[1], heights[2]);
}

TEST_F(Digitiser, GivesProgramsEachKeyAsItIs)
{
    // Code 2 is a key. A letter comes as its character code, and the line end that is typed below
    // arrives as 13.
    EXPECT_EQ(reads([&] { type("a"); }, true), "2 97 0");
    EXPECT_EQ(reads([&] { special(zr::Key::Left); }, true), "2 -6 0");
    EXPECT_EQ(reads([&] { special(zr::Key::F1 + 7); }, true), "2 15 0"); // F8
    EXPECT_EQ(reads([&] { type("\n"); }, true), "2 13 0");

    // Beside the window of a layout the pointer is on the sheet.
    set(L"TILEMODE", 0);
    addSheetViewport();
    type("MSPACE\n");
    // With mode 1 a move is an event too. Here it has code 15, and code 5 once the sheet itself is
    // being drawn on; y is left out of the comparison.
    EXPECT_EQ(reads([&] { move({5, 5}); }, true, 1).substr(0, 5), "15 5 ");
    type("PSPACE\n");
    EXPECT_EQ(reads([&] { move({5, 5}); }, true, 1).substr(0, 4), "5 5 ");
}
