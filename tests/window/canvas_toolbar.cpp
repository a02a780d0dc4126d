// A row of words over the drawing, as modules add it.
#include "support/Drafting.h"
#include "support/pixels.h"

#include "modules/panels/ZrInCanvasToolbarSetting.h"

namespace
{
// Records what the toolbar asks of its settings. The flags are changed by the test, which then
// forces an update so that they are read again.
struct Words : ZrInCanvasToolbarSetting {
    enum { Draw = 1, Never };

    Words() { addControls({{Draw, L"Draw a circle", L"3 units"}, {Never, L"Never", {}, 40}}); }
    bool isAvailable() override { return isWanted; }
    bool isControlEnable(unsigned id) override { return id != Never; }
    bool onControlClick(unsigned id, const ZrPoint<int>&) override
    {
        clicked = static_cast<int>(id);
        // The space at the end acts as Enter and finishes the radius, so the command runs to its
        // end.
        if (id == Draw)
            sendCommandToExecute(L"CIRCLE 5,5 3 ");
        return true;
    }

    bool updateLabelString(unsigned id, ZrString& text) override
    {
        if (id == Draw && hasDrawn)
            text = L"Draw a third and a fourth circle there";
        return hasDrawn;
    }
    void getPropTooltip(unsigned id, ZrPropertyToolTipInfo& tip) override
    {
        if (id == Never)
            tip = {L"Not now", {{L"Reason", L"none"}}};
    }
    void beginAddToolbar() override { told += "comes "; }
    void endAddToolbar() override { told += "is there "; }
    void beginRemoveToolbar(bool) override { told += "goes "; }

    bool isWanted = true, hasDrawn = false;
    // -1 is no control, so a click that reports 0 can be told from no click at all.
    int clicked = -1;
    std::string told;
};

struct CanvasToolbar : Drafting {
    bool isInkAt(int fromX, int toX) // in the row of the words
    {
        const Imvel::Image seen = painted();
        // Image rows count from the bottom and the pointer's from the top, so this is the row of
        // the clicks at y = 13.
        const int y = seen.height() - 14;
        // The pixel at five sixths of the width serves as background; no word may reach that far.
        for (int x = fromX; x < toX; ++x)
            if (seen.row(y)[x] != seen.row(y)[5 * seen.width() / 6])
                return true;
        return false;
    }
};
} // namespace

TEST_F(CanvasToolbar, RunsWhatIsClicked)
{
    const int middle = painted().width() / 2;
    {
        Words words;
        zredICTBConfig(&words);
        ASSERT_TRUE(zredICTBStartUp());
        // A second start is refused while the row is there.
        EXPECT_FALSE(zredICTBStartUp());
        EXPECT_TRUE(isInkAt(middle - 60, middle + 60));
        EXPECT_FALSE(isInkAt(middle + 14, middle + 40)) << "kept free";
        long x = 0, y = 0;
        ASSERT_TRUE(zredICTBGetStartOffset(x, y));
        EXPECT_TRUE(isInkAt(static_cast<int>(x), static_cast<int>(x) + 30));
        EXPECT_FALSE(isInkAt(static_cast<int>(x) - 30, static_cast<int>(x)));
        EXPECT_EQ(zredICTBGetControlOffset(Words::Draw), 0);
        // An unknown control also gives 0, so 0 doesn't tell whether a control exists.
        EXPECT_EQ(zredICTBGetControlOffset(999), 0);
        move({middle - 30, 13});
        click({middle - 30, 13});
        EXPECT_EQ(words.clicked, Words::Draw);
        EXPECT_TRUE(hasSaid("CIRCLE"));
        click({middle + 70, 13});
        // A click on a disabled control still arrives, but with 0 in place of its number.
        EXPECT_EQ(words.clicked, 0) << "it can't be clicked";
        // Taken before the pointer rests on the word, so the difference after the wait is the tip.
        const Imvel::Image without = picture();
        move({middle - 30, 13});
        wait(1300);
        EXPECT_GT(differentPixels(without, picture()), 500) << "its tip";
        move({300, 300});
        words.isWanted = false;
        EXPECT_FALSE(zredICTBForceUpdate());
        EXPECT_FALSE(isInkAt(middle - 60, middle + 60));
        words.isWanted = true;
        EXPECT_TRUE(zredICTBForceUpdate());
        // Being unavailable for a while only hides the row: nothing was told about removing or
        // adding it.
        EXPECT_EQ(words.told, "comes is there ");
        words.hasDrawn = true;
        zredICTBForceUpdate();
        // The row stays centred, so a longer text also spreads to the left.
        EXPECT_TRUE(isInkAt(middle - 130, middle - 80)) << "a longer text";
        zredICTBForceClose();
        EXPECT_FALSE(isInkAt(middle - 130, middle + 130));
        zredICTBForceOpen();
        EXPECT_TRUE(isInkAt(middle - 130, middle - 80));
        // Closing and opening by force, in contrast, do take the row away and add it anew.
        EXPECT_EQ(words.told, "comes is there goes comes is there ");
    }
    EXPECT_FALSE(isInkAt(middle - 60, middle + 60)) << "it went with its words";
    // Shutting down still succeeds, although the row has gone with its settings.
    EXPECT_TRUE(zredICTBShutDown());
}
