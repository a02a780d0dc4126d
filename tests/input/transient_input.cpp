/*
 * Checks who gets the pointer's messages when a temporary square lies over the drawing. Set-up
 * shows the square and leaves LINE waiting for its second point, so a click either goes to the
 * square's handler or draws a line. Whether the drawing changed tells which of them got it.
 */
#include "gizmos/Transients.h"
#include "pal/messages.h"
#include "requests/ZrEdInputProcessorExtension.h"

using Input = ZrEdInputProcessorExtension;

namespace
{
// What the square hears, and whether it uses it.
struct Handle : Input {
    bool onDeviceInput(ZrGiDrawable*, long long, unsigned message, unsigned long long, long long) override
    {
        heard.push_back(message);
        // Returning true uses up the message, so the command doesn't see it.
        return true;
    }
    void onCaptured(ZrGiDrawable*) override { ++captures; }
    // Counting down again lets a test see at 0 that captures and releases match.
    void onCaptureReleased(ZrGiDrawable*) override { --captures; }

    bool hasHeard(unsigned message) const { return std::ranges::count(heard, message) > 0; }

    std::vector<unsigned> heard;
    int captures = 0;
};

class TransientInput : public Transients
{
protected:
    void SetUp() override
    {
        Transients::SetUp();
        handle = square(300, 100, red);
        // Pixels count from the top and the square's place from the bottom, so this lies 10 pixels
        // inside its corner.
        place = {310, pictureHeight() - 110};
        inApplication([&] { AddTransient(handle.get(), kTransientTopmost); });
        type("LINE 0,0 ");
    }
    void TearDown() override
    {
        // The handler is registered with the class, not with one square, and must be removed
        // before this fixture's member dies.
        ZrDcPolygonTransient::desc()->delX(Input::desc());
        Transients::TearDown();
    }
    void process() { ZrDcPolygonTransient::desc()->addX(Input::desc(), &input); }
    bool lineWasDrawn()
    {
        // Enter ends LINE; bit 1 of DBMOD is set only if something was drawn.
        type("\n");
        return variable<int>(L"DBMOD") & 1;
    }

    Handle input;
    std::unique_ptr<ZrDcPolygonTransient> handle;
    Pixel place;
};
} // namespace

TEST_F(TransientInput, WhatLiesUnderThePointerGetsClicksBeforeTheCommand)
{
    process();
    click(place);
    EXPECT_TRUE(input.hasHeard(zr::WindowMessage::LeftDown));
    EXPECT_FALSE(input.hasHeard(zr::WindowMessage::MouseLeave));
    EXPECT_FALSE(lineWasDrawn());
    type("LINE 0,0 ");
    click({place.x + 100, place.y});
    // The pointer left the square on its way, so that is the last message it hears.
    EXPECT_EQ(input.heard.back(), zr::WindowMessage::MouseLeave);
    EXPECT_TRUE(lineWasDrawn());
}

TEST_F(TransientInput, WhoCapturesItGetsAllUntilItLetsGoOrEnds)
{
    EXPECT_EQ(Input::setCapture(handle.get()), Zorv::eBadArgument); // nobody processes its input
    process();
    EXPECT_EQ(Input::setCapture(handle.get()), Zorv::eOk);
    // This lies outside the square, but the capture brings the click to it.
    click({place.x + 100, place.y});
    EXPECT_TRUE(input.hasHeard(zr::WindowMessage::LeftDown));
    EXPECT_EQ(Input::releaseCapture(), Zorv::eOk);
    EXPECT_EQ(Input::releaseCapture(), Zorv::eNotApplicable);
    EXPECT_EQ(input.captures, 0);
    EXPECT_EQ(Input::setCapture(handle.get()), Zorv::eOk);
    // Destroying the square ends its capture, so the click at its old place reaches the command.
    handle.reset();
    EXPECT_EQ(Input::getCapture(), nullptr);
    click(place);
    EXPECT_TRUE(lineWasDrawn());
}
