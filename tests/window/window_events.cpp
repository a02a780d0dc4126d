// What a drawing window does with pointer, keys and time.
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "display/CiRect.h"
#include "dragging/CTool.h"
#include "graphics/words.h"
#include "pal/messages.h"
#include "settings/preferences.h"
#include "support/Drafting.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

#include "application/current_drawing.h"

namespace
{
// Writes down what reaches it, in order, so that one comparison covers both the events and their
// sequence.
class Probe : public CTool
{
public:
    std::string seen;

    void LButtonDown(unsigned, ZrPoint<int> point, void*) override
    {
        // A press anywhere but at x = 300 leaves a question mark and spoils the comparison.
        seen += point.x == 300 ? "press " : "?";
    }
    void LButtonUp(unsigned, ZrPoint<int>, void*) override { seen += "release "; }
    void RButtonDown(unsigned, ZrPoint<int>, void*) override { seen += "right "; }
    bool KeyDown(unsigned key, unsigned, unsigned, void*) override
    {
        // This is the code of the key and not a character, so a typed "a" arrives as "A".
        seen += static_cast<char>(key);
        // Any key but Enter keeps the tool active; Enter ends it and lets SetActiveToolAndWait
        // return.
        setFinished(key == zr::Key::Enter);
        return true;
    }
};

ZrApViewImp& view()
{
    return *ZrApViewImp::getImp(curView());
}
} // namespace

TEST_F(Drafting, GivesPointerAndKeysToAToolUntilItIsDone)
{
    Probe tool;
    bool goesOn = false;
    // The command stays inside this call while the test goes on with clicks and keys. It writes to
    // goesOn and uses the tool later, so both have to live until Enter has been typed.
    inCommand([&] { goesOn = view().SetActiveToolAndWait(&tool); });
    click({300, 200});
    click({300, 200}, MouseButton::Right);
    type("a");
    EXPECT_FALSE(document()->isQuiescent());
    EXPECT_EQ(tool.seen, "press release right A");
    type("\n");
    EXPECT_TRUE(goesOn);
    EXPECT_FALSE(view().activeTool());
    EXPECT_TRUE(document()->isQuiescent());
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Drafting, CallsTimersOfItsWindow)
{
    struct Calls {
        int count = 0, most = 0;
        static bool add(void* calls, unsigned long long)
        {
            auto& own = *static_cast<Calls*>(calls);
            // The answer says whether the timer goes on. With most = 2 the first call gives 1 < 2
            // and the second 2 < 2, which ends it.
            return ++own.count < own.most;
        }
    } twice{0, 2}, always{0, 1000};
    view().addTimer(200, Calls::add, &twice, true);
    const auto timer = view().addTimer(200, Calls::add, &always, true);
    wait(1000);
    EXPECT_EQ(twice.count, 2);
    // 1000 milliseconds at intervals of 200 make five calls. The limit of 1000 calls is far away,
    // so this timer ends by removeTimer alone.
    EXPECT_EQ(always.count, 5);
    view().removeTimer(timer);
    wait(1000);
    EXPECT_EQ(always.count, 5);
}

TEST_F(Drafting, FillsAWindowOfAnotherSizeAtTheSameScale)
{
    // Drawing units per pixel. A window of another size may show more or less of the drawing, but
    // this has to come back unchanged.
    const auto scale = [] { return GetCurVP()->to_pview().height / GetCurVP()->pixelHeight(); };
    const double before = scale();
    const ZrSize<int> size = view().clientAreaSize();
    view().OnSize(0, {600, 400});
    EXPECT_EQ(GetCurVP()->pixelWidth(), 600);
    EXPECT_EQ(picture().width(), 600);
    // A minimised window reports no size. The viewport keeps its last one, since a height of 0
    // could not serve as the divisor of a scale.
    view().OnSize(1, {0, 0}); // minimised
    EXPECT_EQ(GetCurVP()->pixelWidth(), 600);
    view().OnSize(0, size);
    EXPECT_NEAR(scale(), before, 1e-9);
}

// He would step back through its wall.
TEST_F(Drafting, LeavesTheViewerInHisRoomWhenTheWindowChanges)
{
    // Cuts a box from a larger one, which leaves walls 1 unit thick with inner faces at 49. The
    // eye stands at x = -40, so moving back by more than 9 units would put it into the wall
    // behind.
    type("BOX -50,-50 50,50 30\n(setq room (entlast))\nBOX -49,-49 49,49 30\n"
         "(command \"_SUBTRACT\" room \"\" (entlast) \"\")\nUCSICON OFF\nVSCURRENT S\n"
         "DVIEW ALL \nPO 20,0,12 -40,0,12 D \n\n");
    const ZrSize<int> size = view().clientAreaSize();
    const ZrGePoint3d eye = GetCurVP()->projection().eye();
    const Imvel::Image before = picture();
    view().OnSize(0, {size.cx / 2, size.cy / 2});
    // Has the small window drawn before the size changes back, so that anything drawing does to
    // the view would show in the comparison.
    picture();
    view().OnSize(0, size);
    EXPECT_TRUE(GetCurVP()->projection().eye().isEqualTo(eye));
    EXPECT_EQ(picture(), before) << "its faces fill the window";
}

TEST_F(Drafting, ShowsAllOfTheSheetInWindowsOfOtherShapes)
{
    type("CTAB Layout1\n");
    const ZrSize<int> size = view().clientAreaSize();
    const pview before = GetCurVP()->to_pview();
    // One window is a third as wide, where the width decides how much must be shown, and the other
    // a third as high, where the height decides.
    for (const ZrSize<int> other : {ZrSize<int>{size.cx / 3, size.cy}, ZrSize<int>{size.cx, size.cy / 3}}) {
        view().OnSize(0, other);
        const pview now = GetCurVP()->to_pview();
        // The view stores its height alone; the width follows from the shape of the window.
        const double width = now.height * other.cx / other.cy;
        EXPECT_GE(now.height, 210 / 25.4);
        // Millimetres turned into inches: 279.4 / 25.4 = 11.
        EXPECT_GE(width, 279.4 / 25.4);
        EXPECT_TRUE(now.centre.isEqualTo(before.centre));
    }
    view().OnSize(0, size);
    EXPECT_NEAR(GetCurVP()->to_pview().height, before.height, 1e-9);
}

TEST_F(Drafting, KeepsTheColoursOfTheInterfaceInTheProfile)
{
    // Counts notices, to tell a colour that really changed from one that was merely read again.
    struct Listener : ZrApColorSettingsReactor {
        void propertyChanged(ZrApColorSettings*, ZrApColorSettingsReactorData*) override { ++count; }
        int count = 0;
    } listener;
    ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    const ZrApColorSettings usual = colours;
    // The lowest byte is red and the third is blue, so 0xFF0000 is blue.
    constexpr unsigned blue = 0xFF0000, glyphsOfCameras = 113, commandLineText = 36;
    for (const unsigned number : {InterfaceColour::ModelBackground, glyphsOfCameras, commandLineText})
        colours.setDwordProperty(number, blue);
    SaveRegOther();
    // Back to the usual colours in memory while the profile keeps the blue ones, so that reading
    // it has something to change. The listener joins after this and hears nothing of the
    // preparations.
    colours = usual;
    colours.addReactor(&listener);
    SetRegOther();
    // Reads the same values again. The three colours are blue by now, so the count has to stay at
    // 3.
    SetRegOther();
    EXPECT_EQ(listener.count, 3) << "once for each change";
    EXPECT_EQ(colours.getDwordProperty(glyphsOfCameras), blue);
    colours.removeReactor(&listener);
    colours = usual;
    // Writes the usual colours to the profile too, or whatever reads it next would get the blue
    // ones.
    SaveRegOther();
}

TEST_F(Drafting, ShowsTheColoursOfTheInterface)
{
    ZrApColorSettings& colours = *ZrApApp::theApp()->getColorSettings();
    const ZrApColorSettings usual = colours;
    // The mask drops the highest byte, which holds no colour.
    const auto background = [&] { return picture().row(400)[300] & 0xFFFFFF; }; // on the sheet
    colours.setDwordProperty(InterfaceColour::ModelBackground, 0x0000FF);       // red
    colours.setDwordProperty(InterfaceColour::LayoutBackground, 0xFF0000);
    view().UpdateColors();
    const auto red = background();
    type("TILEMODE 0\n");
    const auto blue = background();
    type("TILEMODE 1\n");
    EXPECT_EQ(background(), red);
    // Together with the next check this proves one pure red and one pure blue without depending on
    // which end of a pixel red stands at.
    EXPECT_EQ(red | blue, 0xFF00FFu);
    EXPECT_NE(red, blue);
    colours = usual;
    view().UpdateColors();

    ComplexColor colour;
    EXPECT_TRUE(transformColor(L"1", colour));
    EXPECT_EQ(colour, ComplexColor::rgb(255, 0, 0));
    EXPECT_FALSE(transformColor(L"ByLayer", colour));
    EXPECT_FALSE(transformColor(L"no colour", colour));
    // The tolerance holds for each channel by itself and includes its limit: 0x14 - 0x0A is 10 and
    // still equal, while 0x15 - 0x0A is 11 and one such channel is enough to differ.
    EXPECT_TRUE(CompareColor(0x0A0A0A, 0x141414, 10));
    EXPECT_FALSE(CompareColor(0x0A0A0A, 0x14150A, 10));
}

TEST(CiRect, SaysWhichSidesGaveWay)
{
    const CiRect bounds{0, 0, 100, 50};
    const struct {
        CiRect rect;
        unsigned sides;
        CiRect moved;
    } cases[] = {{{10, 10, 20, 20}, 0, {10, 10, 20, 20}},
                 {{-5, 45, 5, 55}, CiRect::Left | CiRect::Bottom, {0, 40, 10, 50}},
                 {{50, 10, 250, 20}, CiRect::Right, {0, 10, 200, 20}}}; // too wide: it begins where they do
    for (const auto& [rect, sides, moved] : cases) {
        CiRect fitted = rect;
        EXPECT_EQ(fitted.Fit(bounds), sides);
        EXPECT_EQ(fitted, moved);
    }
    CiRect clipped{-5, 10, 200, 20};
    // ClipToUpper cuts where Fit would move: -5 to 200 becomes 0 to 100, and the answer names the
    // sides that were cut.
    EXPECT_EQ(clipped.ClipToUpper(bounds), CiRect::Left | CiRect::Right);
    EXPECT_EQ(clipped, (CiRect{0, 10, 100, 20}));
    // A rectangle that lies wholly beside the bounds reports no side.
    EXPECT_EQ((CiRect{200, 0, 300, 10}.ClipToUpper(bounds)), 0u);
    CiRect logical{-1, 5, 7, 900};
    // With a limit of 100, both -1 and 900 become 0, while 5 and 7 stay as they are.
    EXPECT_EQ(logical.ClipLogical(100), CiRect::Left | CiRect::Bottom);
    EXPECT_EQ(logical, (CiRect{0, 5, 7, 0}));
}
