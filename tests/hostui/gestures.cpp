// What fingers and pens do in a drawing.
#include "host/application.h"
#include "modules/commands/command_state.h"
#include "modules/dragging/touch.h"
#include "support/Drafting.h"
#include "support/lines.h"

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "cursor/SnapMarker.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "imaging/colour_words.h"
#include "pal/Telemetry.h"
#include "reporting/usage_client.h"
#include "scripting/application_input.h"
#include "selected/document_selections.h"
#include "throat/exported_lookup.h"
#include "viewports/pview.h"
#include "viewports/ZrViewport.h"
#include "window/gestures.h"
#include "window/tap_feedback.h"
#include "window/ZrApViewImp.h"

using namespace Quenlark::Zorvexa::ZrApGesture;

namespace
{
// Sends gestures through the message routing of the current view. SetUp turns object snap off,
// since a snap would shift the places that the tests compute, and switches touch input on;
// TearDown switches it off again for the tests that follow.
struct Gesturing : Drafting {
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"OSMODE", 0);
        set(L"TOUCHINPUTMODE", 2);
        // The drawing's 0,0 lies at pixel 600,400 and y grows upwards, so pixel x stands for (x -
        // 600) / 100 and pixel y for (400 - y) / 100. The tests rely on this until the view
        // changes.
        type("ZOOM C 0,0 8\n"); // 100 pixels a unit
    }
    void TearDown() override
    {
        set(L"TOUCHINPUTMODE", 0);
        Drafting::TearDown();
    }
    // As a host hands it over. Whether it had a meaning.
    bool send(GestureData data)
    {
        bool isTaken = false;
        // The step refers to isTaken and to data on this stack, and the message carries the
        // address of data. It must have run before send() returns, which is why wait(0) follows.
        host().driver().then([&] {
            long long result = 0;
            isTaken = ZrApViewImp::getImp(curView())->routeMessage(
                nullptr, gestureMessage, 0, reinterpret_cast<long long>(&data), result);
        });
        wait(0);
        return isTaken;
    }
    bool send(GestureType kind, Phase phase, float x, float y, float scale = 1)
    {
        return send({kind, x, y, scale, 0, phase, device, {}, 0});
    }
    // A whole tap. When a point is asked for and a drag has brought the cursor somewhere, the
    // point is taken at the cursor and not under the finger. That is why many tests tap at
    // 100,100, far from the place they mean.
    void tap(float x, float y)
    {
        send(kGestureTap, kPhaseBegan, x, y);
        send(kGestureTap, kPhaseEnded, x, y);
    }
    // Goes in one step from x to toX at a constant height. The cursor ends at toX itself, not at
    // its old place plus the distance.
    void drag(GestureType kind, float x, float toX, float y = 400)
    {
        send(kind, kPhaseBegan, x, y);
        send(kind, kPhaseChanged, toX, y);
        send(kind, kPhaseEnded, toX, y);
    }
    double centre() { return GetCurVP()->to_pview().centre.x; }
    Device device = kDeviceTouch;
};
} // namespace

TEST_F(Gesturing, MoveAndZoomTheView)
{
    // The drawing follows the fingers: 100 pixels to the right are one unit, so the centre goes
    // from 0 to -1.
    drag(kGesturePanZoom, 600, 700);
    EXPECT_NEAR(centre(), -1, 1e-6);
    send(kGesturePanZoom, kPhaseBegan, 600, 400, 1);
    send(kGesturePanZoom, kPhaseChanged, 600, 400, 1.25f);
    send(kGesturePanZoom, kPhaseEnded, 600, 400, 1.25f);
    // The height shrinks with the scale: 8 / 1.25 = 6.4.
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 6.4, 1e-6);
    type("LINE 0,0 "); // also while something is asked for
    // The view is 6.4 high now, which makes 125 pixels a unit. 100 pixels to the left move the
    // centre by 0.8, from -1 to -0.2.
    drag(kGesturePanZoom, 700, 600);
    EXPECT_NEAR(centre(), -0.2, 0.01);
    set(L"TOUCHINPUTMODE", 0);
    EXPECT_TRUE(send(kGesturePanZoom, kPhaseBegan, 600, 400)) << "swallowed";
    send(kGesturePanZoom, kPhaseChanged, 700, 400);
    send(kGesturePanZoom, kPhaseEnded, 700, 400);
    EXPECT_NEAR(centre(), -0.2, 0.01);
}

TEST_F(Gesturing, DrawStrokesOfThePen)
{
    inApplication([] { zredInitCommandVersion(3); });
    type("SKETCH\n");
    drag(kGestureDrag, 300, 700);
    send(kGestureTap, kPhaseBegan, 200, 200);
    send(kGestureTap, kPhaseEnded, 200, 200);
    const double before = centre();
    drag(kGesturePanZoom, 600, 700);
    EXPECT_NE(centre(), before);
    type("X\nERASE ALL \n");
    // The drag and the tap account for the two objects. The pan between them moves the view and
    // may not draw.
    EXPECT_TRUE(hasSaid("2 found"));
}

TEST_F(Gesturing, LeadTheRealtimePan)
{
    type("PAN\n");
    // One finger is enough here, and it moves the view as far as two do elsewhere. The double tap
    // then ends the command.
    drag(kGestureDrag, 600, 700);
    EXPECT_NEAR(centre(), -1, 1e-6);
    send(kGestureDoubleTap, kPhaseBegan, 600, 400);
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Gesturing, AreCountedForEachPoint)
{
    // Collects one text for each finished request for a point: its outcome and then three counts,
    // of taps, of drags that began at the cursor and of other drags. It is registered for as long
    // as it lives.
    struct Counter : ZrTallyUtil {
        Counter() { zredRegisterZrTALLY(this); }
        ~Counter() override { zredRegisterZrTALLY(nullptr); }
        bool isOperational() override { return true; }
        void sendEvent(const Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent& event, Text) override
        {
            // The prefix has 17 letters, and substr(18) skips the character after it too.
            if (event.name.starts_with(L"Point Acquisition"))
                points.push_back(event.name.substr(18) + L" " + event.properties.at(L"Taps on Canvas") +
                                 event.properties.at(L"Drags Inside Crosshair") +
                                 event.properties.at(L"Drags on Canvas"));
        }
        std::vector<std::wstring> points;
    } counter;
    type("LINE 0,0 ");
    // Puts the cursor at 600. The first drag starts away from it, at 300, and brings it to 500,
    // where the second one starts. That makes one drag on the canvas and one inside the crosshair,
    // and the tap is the third 1. The cancelled request for the next point adds no entry.
    move({600, 400});
    drag(kGestureDrag, 300, 500);
    drag(kGestureDrag, 500, 600);
    tap(100, 100);
    cancel();
    EXPECT_EQ(counter.points, (std::vector<std::wstring>{L"Success 111"}));
}

TEST_F(Gesturing, BringTheCursorToAPlaceThatATapTakes)
{
    // Writes down what it is told in order, so a single comparison checks both the calls and their
    // sequence.
    struct Label : TouchPointFeedbackReactor {
        void onIllegalTap(const ZrPoint<int>&) override { said += "not taken. "; }
        void onShowTapAvailable(const ZrPoint<int>& corner) override
        {
            said += std::to_string(corner.x) + " ";
        }
        void onHideTapAvailable() override { said += "gone. "; }
        std::string said;
    } label;
    TouchPointFeedbackHandler::instance().addReactor(&label);
    type("LINE\n");
    // Without a cursor that was brought somewhere the tap gives no point, so the prompt stays.
    tap(100, 100); // nobody has moved the cursor
    EXPECT_EQ(prompt(), "First point: ");
    label.said.clear();
    drag(kGestureDrag, 500, 600);
    // The label goes as the drag begins and returns after it, with its corner 95 pixels left of
    // the cursor at 600.
    EXPECT_EQ(label.said, "gone. 505 ");
    // The reactor is a local, so it is taken out of the shared handler before the test ends.
    TouchPointFeedbackHandler::instance().removeReactor(&label);
    tap(100, 100);
    // The points are taken at the ends of the drags, 600 and 700, so the line is 1 long. If the
    // second drag moved the cursor by its own 200 pixels, it would be 2.
    drag(kGestureDrag, 500, 700);
    tap(100, 100);
    type("\n");
    ASSERT_EQ(linesOf(database()).size(), 1u);
    const PlainLine line = linesOf(database())[0];
    EXPECT_NEAR(line.to.x - line.from.x, 1, 1e-6);
}

TEST_F(Gesturing, LeaveAMarkWhereTheyHaveSnapped)
{
    // Leaves a point at pixel 600, which is 0,0, for the next command to snap to.
    type("POINT\n");
    drag(kGestureDrag, 500, 600);
    tap(100, 100);
    set(L"OSMODE", 8);
    type("LINE\n");
    drag(kGestureDrag, 500, 600);
    tap(100, 100);
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    ASSERT_TRUE(currentSnapMarker()->shown());
    EXPECT_EQ(currentSnapMarker()->shown()->snapMode, SnapMode::Node);
    // Counts the pixels that have exactly the colour of the marker. The upper byte is masked off,
    // and red and blue change places because the setting and the picture order them differently.
    const auto inFullColour = [this] { // points of the mark
        const unsigned colour =
            ZrApApp::theApp()->getColorSettings()->getDwordProperty(InterfaceColour::ModelSnapMarker);
        const Imvel::Image seen = picture();
        long count = 0;
        for (int y = 0; y < seen.height(); ++y)
            count += std::count_if(seen.row(y), seen.row(y) + seen.width(), [=](std::uint32_t each) {
                return (each & 0xFFFFFF) == zr::swapRedAndBlue(colour);
            });
        return count;
    };
    EXPECT_GT(inFullColour(), 20);
    // After 1300 ms the mark is still there but no pixel has the full colour; 500 ms later it is
    // gone.
    wait(1300);
    EXPECT_TRUE(currentSnapMarker()->shown());
    EXPECT_EQ(inFullColour(), 0) << "it fades";
    wait(500);
    EXPECT_FALSE(currentSnapMarker()->shown());
}

TEST_F(Gesturing, LeaveTheCursorAtItsPlaceWhenTheViewMoves)
{
    type("LINE 0,0 ");
    drag(kGestureDrag, 600, 700);
    // The cursor stands at 1 in the drawing. The pan moves the centre to -2, and a cursor that
    // stayed at pixel 700 would then give -1. It has to go along with the drawing, so the line
    // still ends at 1.
    drag(kGesturePanZoom, 300, 500);
    tap(100, 100);
    type("\n");
    ASSERT_EQ(linesOf(database()).size(), 1u);
    EXPECT_NEAR(linesOf(database())[0].to.x, 1, 0.1);
}

TEST_F(Gesturing, ClickWithAPenThatIsPressed)
{
    device = kDevicePen;
    set(L"STYLUSFORCETHRESHOLD", 2); // 450
    type("LINE\n");
    float x = 500;
    // The samples come at 500, 550, 600, 650 and 700. The pen clicks when the pressure reaches 450
    // from below: at 550, not again at 600, where it is still pressed, and at 700 after it was
    // eased at 650. The two points are 150 pixels apart, which is 1.5 units.
    for (const unsigned pressure : {400u, 450u, 460u, 400u, 450u}) {
        // The first sample begins the drag and the others continue it. Steps of 50 are exact in a
        // float, so the comparison holds.
        send({kGestureDrag, x, 400, 1, 0, x == 500 ? kPhaseBegan : kPhaseChanged, device, {}, pressure});
        x += 50;
    }
    send(kGestureDrag, kPhaseEnded, x, 400);
    type("\n");
    ASSERT_EQ(linesOf(database()).size(), 1u);
    const PlainLine line = linesOf(database())[0];
    EXPECT_NEAR(line.to.x - line.from.x, 1.5, 1e-6);
    set(L"STYLUSFORCETHRESHOLD", 0);
}

TEST_F(Gesturing, SelectObjects)
{
    type("LINE -1,0 1,0 \n");
    const auto picked = [] { return documentSelections()->picked.count(); };
    set(L"PICKAUTO", 1);
    // The line runs through this pixel, so the tap selects it, and ERASE then takes what is
    // selected without asking.
    tap(600, 400);
    EXPECT_EQ(picked(), 1);
    type("ERASE\n");
    EXPECT_TRUE(linesOf(database()).empty());
    send(kGestureTwoFingerTap, kPhaseBegan, 600, 400); // takes it back
    EXPECT_EQ(linesOf(database()).size(), 1u);
    type("ERASE\n");
    // The selection is broken off by the double tap, so ERASE may not remove the line.
    drag(kGestureDrag, 400, 800, 300); // a window needs two corners
    send(kGestureDrag, kPhaseBegan, 800, 300);
    send(kGestureDoubleTap, kPhaseBegan, 900, 700); // Escape
    EXPECT_EQ(linesOf(database()).size(), 1u);
}

TEST_F(Gesturing, CountOnceForEachTap)
{
    type("LINE -1,0 1,0 \nLINE 0,-1 0,1 \nFILLET\n");
    // This is 0.5,0 on the first line. If the beginning and the end of the tap both counted, the
    // question for the second line would get an answer too.
    tap(650, 400);
    EXPECT_TRUE(prompt().starts_with("Second")) << prompt();
    tap(600, 350);
    // Takes the fillet back and leaves two lines. Two more commands make four, and one two-finger
    // tap undoes one of them. Three remain; two would mean that it counted twice.
    type("U\n");
    type("LINE 2,2 3,2 \nLINE 2,3 3,3 \n");
    send(kGestureTwoFingerTap, kPhaseBegan, 600, 400);
    send(kGestureTwoFingerTap, kPhaseEnded, 600, 400);
    EXPECT_EQ(linesOf(database()).size(), 3u);
}

TEST_F(Gesturing, LeadLinesFromPointToPoint)
{
    set(L"TOUCHPROTOTYPES", 1);
    type("LINE\n");
    // No tap is needed in this mode: each drag gives a point where it ends. Those are 600 and 700,
    // hence a single line of length 1.
    drag(kGestureDrag, 500, 600);
    drag(kGestureDrag, 600, 700);
    type("\n");
    set(L"TOUCHPROTOTYPES", 0);
    ASSERT_EQ(linesOf(database()).size(), 1u);
    EXPECT_NEAR(linesOf(database())[0].to.x - linesOf(database())[0].from.x, 1, 1e-6);
}

TEST_F(Gesturing, SelectLettersOfATextThatIsEdited)
{
    set(L"IPEMODE", 1);
    type("TEXT -3,0 1 0\nabcd");
    // The text starts at pixel 300 and y 360 is inside its letters, so the drag covers all four.
    // The x then replaces them instead of being added.
    drag(kGestureDrag, 290, 800, 360);
    type("x\n\n");
    set(L"IPEMODE", 0);
    const ZrDbObjectPointer<ZrDbText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    ASSERT_TRUE(text);
    EXPECT_EQ(text->textString(), L"x");
}

TEST_F(Gesturing, DrawFencesAndLassos)
{
    // The lines stand at the pixels 700, 800 and 900 and reach from y 300 to 500.
    type("LINE 1,-1 1,1 \nLINE 2,-1 2,1 \nLINE 3,-1 3,1 \n");
    set(L"PICKAUTO", 1);
    type("ERASE F ");
    drag(kGestureDrag, 650, 750); // across the first
    // The fence goes on from 750, where the first drag ended. Up to 850 it crosses the line at 800
    // but not the one at 900.
    drag(kGestureDrag, 780, 850); // on, across the second
    type("\n\n");
    EXPECT_EQ(linesOf(database()).size(), 1u);

    type("U ");
    set(L"PICKAUTO", 5);
    type("ERASE WP ");
    send(kGestureDrag, kPhaseBegan, 750, 250);
    wait(600); // long enough for a lasso
    // The way encloses 750 to 850 and 250 to 550, so the line at 800 is wholly inside and is the
    // one that goes.
    for (const auto& [x, y] : {std::pair{750, 550}, {850, 550}, {850, 250}})
        send(kGestureDrag, kPhaseChanged, x, y);
    send(kGestureDrag, kPhaseEnded, 800, 250);
    type("\n");
    EXPECT_EQ(linesOf(database()).size(), 2u);

    // U brings back the line, so there are three again. The fence runs from 650 to 850 across two
    // of them and leaves the last.
    type("U ERASE WP ");
    send(kGestureDrag, kPhaseBegan, 650, 400);
    wait(600);
    send(kGestureDrag, kPhaseChanged, 750, 400);
    type("\n");                                // a fence, while the finger stays down
    send(kGestureDrag, kPhaseEnded, 850, 400); // it ends here, behind the second line
    type("\n");
    EXPECT_EQ(linesOf(database()).size(), 1u);
}

TEST_F(Gesturing, AreToldApartByModules)
{
    // Asks for a point as a module does. The dragger sample belongs to the moving cursor, the
    // other to the point that is taken, so after the drag the first is from touch while the second
    // isn't yet.
    const auto ask = [] {
        double place[3];
        zredGetPoint(nullptr, L"Place: ", place);
    };
    inCommand(ask);
    EXPECT_FALSE(zredIsLastDraggerSampleFromTouchOrStylus());
    drag(kGestureDrag, 500, 600);
    EXPECT_TRUE(zredIsLastDraggerSampleFromTouch());
    EXPECT_FALSE(zredIsLastSampleFromTouchOrStylus());
    tap(100, 100);
    EXPECT_TRUE(zredIsLastSampleFromTouch());
    device = kDevicePen;
    inCommand(ask);
    drag(kGestureDrag, 600, 700);
    tap(100, 100);
    EXPECT_TRUE(zredIsLastDraggerSampleFromStylus());
    // The pen's tap replaces what the finger left before.
    EXPECT_FALSE(zredIsLastSampleFromTouch());
    EXPECT_TRUE(zredIsLastSampleFromTouchOrStylus());
    cancel();

    device = kDeviceTouch;
    tap(100, 100);
    // Tells where the pointer stands once the command has run and been cancelled. The taps before
    // it put the pointer at 100, and 600 is the middle of the view, where it is moved for commands
    // that need a place.
    const auto pointerAfter = [this](const char* command) {
        type(command);
        cancel();
        return ZrApViewImp::getImp(curView())->lastPointer().x;
    };
    EXPECT_EQ(pointerAfter("ID\n"), 600) << "it asks for a place";
    tap(100, 100);
    EXPECT_EQ(pointerAfter("REGEN\n"), 100);
    zredsetRepositionTouchCursorOnCommandWillStart(L"REGEN");
    EXPECT_EQ(pointerAfter("REGEN\n"), 600);
    // The set is shared, so the entry must go or REGEN would move the pointer in later tests.
    commandsWithOwnCursor().erase(L"REGEN");
}

TEST_F(Gesturing, FollowTheDeviceThatWasThereFirst)
{
    type("LINE 0,0 ");
    device = kDevicePen;
    send(kGestureDrag, kPhaseBegan, 500, 400);
    device = kDeviceTouch; // the hand that holds the pen
    // The pen is still down, so the gesture of the hand is taken but has no effect: 200 pixels
    // would have moved the centre to -2.
    EXPECT_TRUE(send(kGesturePanZoom, kPhaseBegan, 600, 400));
    send(kGesturePanZoom, kPhaseChanged, 800, 400);
    send(kGesturePanZoom, kPhaseEnded, 800, 400);
    EXPECT_NEAR(centre(), 0, 1e-6);
    device = kDevicePen;
    // Lifts the pen. The finger's gesture has ended as well, so nothing is in contact any more.
    send(kGestureDrag, kPhaseEnded, 500, 400);
    inApplication([] { EXPECT_FALSE(zredIsPointerInContact()); });
}
