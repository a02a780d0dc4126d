/*
 * Checks which badge image appears beside the pointer when several are registered with different
 * priorities. The tests add and remove images inside the application, then read one pixel of the
 * painted window and compare its colour. That reading assumes the pointer at 400,300, so a test
 * that moves it has to bring it back first.
 */
#include "support/Drafting.h"

#include "cursor/ZrSupplementalCursorBadge.h"
#include "imaging/ZrGiImageBGRA32.h"

namespace
{
struct CursorBadges : Drafting {
    // Of one colour, 8 pixels wide.
    struct Image {
        explicit Image(ZrGiPixelBGRA32 colour) : pixels(64, colour) {}
        // Has to stay declared before image, which takes the address of these 64 pixels while it
        // is initialised.
        std::vector<ZrGiPixelBGRA32> pixels;
        ZrGiImageBGRA32 image{8, 8, pixels.data()};
    };
    Image red{{0, 0, 255, 255}}, green{{0, 255, 0, 255}};

    void SetUp() override
    {
        Drafting::SetUp();
        set(L"CURSORTYPE", 1); // no crosshair
        move({400, 300});
    }
    void TearDown() override
    {
        inApplication([&] {
            zredRemoveSupplementalCursorImage(&red.image);
            zredRemoveSupplementalCursorImage(&green.image);
        });
        set(L"CURSORBADGE", 0);
        set(L"CURSORTYPE", 0);
        Drafting::TearDown();
    }

    bool add(const Image& image, int priority)
    {
        bool isAdded = false;
        inApplication([&] { isAdded = zredAddSupplementalCursorImage(&image.image, priority); });
        return isAdded;
    }
    unsigned shown() // beside the pointer, 0x00BBGGRR
    {
        const Imvel::Image seen = picture();
        // Rows count from below, the pointer's y from above: in a window 800 high, y 300 is row
        // 499, so this reads row 507, column 408, 8 pixels up and to the right.
        return seen.row(seen.height() - 1 - 300 + 8)[400 + 8] & 0xFFFFFF;
    }
};
} // namespace

TEST_F(CursorBadges, ShowTheMostImportantOne)
{
    const unsigned empty = shown();
    EXPECT_TRUE(add(red, 10));
    EXPECT_FALSE(add(red, 10));
    EXPECT_EQ(shown(), 0x0000FFu);
    EXPECT_TRUE(add(green, 12));
    EXPECT_EQ(shown(), 0x00FF00u);
    move({300, 200});
    move({400, 300}); // it goes with the pointer
    EXPECT_EQ(shown(), 0x00FF00u);
    inApplication([&] { zredRemoveSupplementalCursorImage(&green.image); });
    EXPECT_EQ(shown(), 0x0000FFu);
    inApplication([&] { zredRemoveSupplementalCursorImage(&red.image); });
    EXPECT_EQ(shown(), empty);
}

TEST_F(CursorBadges, ThatOnlyNameTheCommandMayBeSwitchedOff)
{
    set(L"CURSORBADGE", 1);
    const unsigned empty = shown();
    // With CURSORBADGE at 1 this priority is refused outright, while a problem is still shown.
    EXPECT_FALSE(add(red, BadgePriority::Editing));
    EXPECT_EQ(shown(), empty);
    EXPECT_TRUE(add(red, BadgePriority::Problem));
    EXPECT_EQ(shown(), 0x0000FFu);
}
