// Small pictures of all layouts, for hosts that show them side by side.
#include <algorithm>

#include "application/current_drawing.h"
#include "database/symbol_search.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewportTableRecord.h"
#include "imaging/image.h"
#include "layouts/kept_pictures.h"
#include "layouts/ZrThumbnailCache.h"
#include "modules/plotting/layout_pictures.h"
#include "settings/preference_block.h"
#include "support/Drafting.h"

class LayoutPictures : public Drafting
{
};

// Neither the grid nor the lines round what can be printed.
TEST_F(LayoutPictures, ShowTheDrawingAlone)
{
    // Draws all layouts afresh and returns the bytes of the named one, or an empty string if it
    // has no picture. The bytes are compared undecoded, so even a single differing pixel would
    // count.
    const auto pictureOf = [&](const wchar_t* name) {
        std::string bytes;
        inApplication([&] {
            const auto layouts = iterateLayoutThumbnails(document(), kNewPictures);
            while (layouts->next())
                if (const LayoutPicture seen = layouts->thumbnail();
                    seen && layouts->name() == ZrString(name))
                    bytes.assign(reinterpret_cast<const char*>(seen->data()),
                                 static_cast<std::size_t>(seen->length()));
        });
        return bytes;
    };
    type("LINE 0,0 9,9 \nGRID OFF\n-LAYOUT S Layout1\nLINE 1,1 3,3 \nGRID OFF\n");
    set(L"PLOTROTMODE", 2);
    // The preferences outlast the drawing, so they are put back as a whole at the end.
    const PreferenceBlock before = prefs();
    prefs().ShowPaperMargins = prefs().ShowPaperBackground = false;
    // These are made with grid, margins and paper background off. The later ones, with all of that
    // switched on, must equal them byte for byte.
    const std::string model = pictureOf(L"Model"), sheet = pictureOf(L"Layout1");
    ASSERT_FALSE(model.empty() || sheet.empty());
    prefs().ShowPaperMargins = prefs().ShowPaperBackground = true;
    type("GRID ON\n-LAYOUT S Model\nGRID ON\n");
    // Making pictures must not change what the window shows, not even for the layout that is not
    // current.
    const Imvel::Image shown = picture();
    EXPECT_TRUE(pictureOf(L"Model") == model);
    EXPECT_TRUE(pictureOf(L"Layout1") == sheet);
    EXPECT_EQ(picture(), shown);
    prefs() = before;
}

// For lists of layouts and views.
TEST_F(LayoutPictures, AreKeptWhenSomebodyLeavesOrSavesAView)
{
    // Reads what is stored in the layout and draws nothing. Without a stored picture the decoded
    // image is empty.
    const auto pictureOf = [&](const wchar_t* name) {
        ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(name, curDwg);
        const ZrArray<unsigned char> kept = layout->getThumbnail();
        layout->close();
        return zr::decodeImage(
            {reinterpret_cast<const char*>(kept.data()), static_cast<std::size_t>(kept.length())});
    };
    const auto pictureOfView = [&](const wchar_t* name) {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg);
        return zr::decodeImage(ZrDbObjectPointer<ZrDbViewTableRecord>(id)->thumbnail());
    };
    type("LINE 0,0 9,9 \n");
    set(L"UPDATETHUMBNAIL", 0);
    // With the variable at 0, neither leaving a layout nor saving a view stores anything.
    type("-LAYOUT S Layout1\n-LAYOUT S Model\n-VIEW S bare\n");
    EXPECT_TRUE(pictureOf(L"Model").isEmpty());
    EXPECT_TRUE(pictureOfView(L"bare").isEmpty());
    set(L"UPDATETHUMBNAIL", 15);
    // The view gets its picture when it is saved, the model when the next command leaves it.
    type("-VIEW W corner\n0,0 4,2\n-LAYOUT S Layout1\n");
    const Imvel::Image model = pictureOf(L"Model"), view = pictureOfView(L"corner");
    ASSERT_EQ(model.width(), 128);
    ASSERT_EQ(view.width(), 128);
    // The window of 4 by 2 units gives 128 by 64 pixels, or 32 pixels per unit.
    EXPECT_EQ(view.height(), 64);
    // Row 5, column 120 is about 3.75,1.84 in the drawing, off the diagonal, and serves as
    // background. Two neighbouring columns are tried, since the line may fall on either side of
    // the pixel border.
    const auto isLineNear = [&](int x, int y) {
        return view.row(y)[x - 1] != view.row(5)[120] || view.row(y)[x] != view.row(5)[120];
    };
    // Pixel 32,32 is the point 1,1 on the line; 32,60 is about 1,0.1, well below it.
    EXPECT_TRUE(isLineNear(32, 32)) << "it leads up from the lower left corner";
    EXPECT_FALSE(isLineNear(32, 60));
    // One undo must lead back to the model, so storing the pictures may not add a step of its own.
    type("U\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Model");
}

// A save draws them all anew, each in its own style; whoever leaves a sheet has those of that sheet.
TEST_F(LayoutPictures, ShowViewsOfSpacesThatAreNotSeen)
{
    // Counts the pixels of the stored view picture that pass the test, taking red from the lowest
    // byte. A view without a picture gives 0.
    const auto hasColour = [](const wchar_t* name, bool (*isIt)(int red, int green, int blue)) {
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg);
        const Imvel::Image view = zr::decodeImage(ZrDbObjectPointer<ZrDbViewTableRecord>(id)->thumbnail());
        int found = 0;
        for (int y = 0; y < view.height(); ++y)
            for (int x = 0; x < view.width(); ++x) {
                const auto pixel = view.row(y)[x];
                found += isIt(pixel & 255, pixel >> 8 & 255, pixel >> 16 & 255);
            }
        return found;
    };
    // A lead of 80 over both other channels lets lighter and darker tones pass: 200,100,100 is
    // red, while greys and white never are.
    const auto isRed = [](int red, int green, int blue) { return red > green + 80 && red > blue + 80; };
    const auto isBlue = [](int red, int green, int blue) { return blue > green + 80 && blue > red + 80; };
    set(L"UPDATETHUMBNAIL", 0);
    // The same face is saved twice, once shaded and once as wireframe, while pictures are switched
    // off. Whatever is found later was therefore made by the save.
    type(
        "COLOR 1\n3DFACE 0,0 8,0 8,8 0,8 \nZOOM E\nVSCURRENT S\n-VIEW S faces\nVSCURRENT 2\n-VIEW S lines\n");
    // The sheet stays current, so the two model views have to be drawn without being on the
    // screen.
    type("-LAYOUT S Layout1\nPSPACE\nCOLOR 5\nLINE 1,1 3,3 \n-VIEW W detail\n1,1 3,2\n");
    const Imvel::Image before = picture();
    set(L"UPDATETHUMBNAIL", 31);
    inApplication([] { EXPECT_TRUE(zredCaptureThumbnailsForSave(curDwg)); });
    EXPECT_GT(hasColour(L"faces", isRed), 2000);
    EXPECT_GT(hasColour(L"lines", isRed), 50);
    // The wireframe has only the edges of the face, so it must stay well below the filled one.
    EXPECT_LT(hasColour(L"lines", isRed), 1500);
    EXPECT_GT(hasColour(L"detail", isBlue), 20);
    EXPECT_EQ(picture(), before);
    set(L"UPDATETHUMBNAIL", 10);
    // Leaving the sheet draws its view again, and without the line no blue is left in it.
    type("ERASE 2,2 \n-LAYOUT S Model\n");
    EXPECT_EQ(hasColour(L"detail", isBlue), 0);
}

// An empty array, but not a null pointer: the cache test only needs pictures that are there, not
// ones that can be decoded.
static LayoutPicture anyPicture()
{
    return std::make_shared<const ZrArray<unsigned char>>();
}

TEST_F(LayoutPictures, AreMadeWithoutATrace)
{
    type("LINE 0,0 9,9 \n-LAYOUT N Second\n");
    inCommand([] {
        ZrDbLayout* const second = zrdbLayoutManager()->findLayoutNamed(L"Second", curDwg);
        ASSERT_EQ(second->upgradeOpen(), Zorv::eOk);
        // Leaves a gap after Layout1. The walk must still count three layouts and give this one
        // last.
        second->setTabOrder(7); // as some files have it
        second->close();
    });
    type("-LAYOUT S Layout1\nLINE 1,1 3,3 \n");
    const Imvel::Image before = picture();
    inApplication([&] {
        const auto layouts = iterateLayoutThumbnails(document(), kNewPictures);
        ASSERT_TRUE(layouts);
        EXPECT_EQ(layouts->count(), 3);
        for (const wchar_t* const name : {L"Model", L"Layout1", L"Second"}) {
            ASSERT_TRUE(layouts->next());
            EXPECT_EQ(ZrString(layouts->name()), name);
            const LayoutPicture seen = layouts->thumbnail();
            // A missing picture and an empty layout must go together, in both directions.
            ASSERT_EQ(seen != nullptr, !layouts->isLayoutEmpty());
            if (!seen)
                continue;
            const Imvel::Image image = zr::decodeImage(
                {reinterpret_cast<const char*>(seen->data()), static_cast<std::size_t>(seen->length())});
            EXPECT_EQ(image.width(), 128);
        }
        EXPECT_FALSE(layouts->next());
        EXPECT_TRUE(getLayoutThumbnail(document(), L"Model"));
        // The lookup by name heeds upper and lower case.
        EXPECT_FALSE(getLayoutThumbnail(document(), L"model"));
    });
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    EXPECT_EQ(picture(), before);
    // If making the pictures had left an undo step, this would take back that one and the line
    // would still be there.
    type("U\n"); // the line on the sheet, and nothing else
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    EXPECT_NE(picture(), before);
}

TEST(LayoutPictureCache, IsWalkedInTheOrderOfTabs)
{
    ZrThumbnailCache cache;
    EXPECT_FALSE(cache.newIterator()->next());
    // Without a picture nothing is stored, so the next call with this name still counts as new.
    // True comes back only when an entry is replaced.
    EXPECT_FALSE(cache.setLayoutThumbnail(L"One", nullptr));
    EXPECT_FALSE(cache.setLayoutThumbnail(L"One", anyPicture())); // a new one
    EXPECT_FALSE(cache.setLayoutThumbnail(L"Two", anyPicture()));
    EXPECT_TRUE(cache.setLayoutThumbnail(L"One", anyPicture()));
    // The source is the cache itself, and its two entries must survive that.
    EXPECT_TRUE(cache.sync(*cache.newIterator())); // over itself
    ASSERT_EQ(cache.length(), 2);
    const auto each = cache.newIterator();
    // A fresh iterator stands before the first entry and has no name yet.
    EXPECT_FALSE(each->name());
    EXPECT_TRUE(each->reset() && each->next());
    EXPECT_EQ(each->index(), 1);
    EXPECT_FALSE(each->locate(L"Three"));
    // A failed search leaves nothing to go on to, although a second entry follows the one it stood
    // on.
    EXPECT_FALSE(each->next());
    LayoutDataList list(1);
    // The list has one place, so index 1 is out of range, and place 0 stays unused with its index
    // of -1.
    EXPECT_FALSE(list.AddData(L"Far", 1, false, nullptr));
    EXPECT_EQ(list[0].index, -1);
}

// Hosts ask for single ones, too.
TEST_F(LayoutPictures, AreMadeOfPiecesAndViewsThatSomebodyNames)
{
    const auto coloured = [](const Imvel::Image& seen) {
        int found = 0;
        for (int y = 0; y < seen.height(); ++y)
            found += static_cast<int>(std::count_if(seen.row(y), seen.row(y) + seen.width(), [](auto pixel) {
                return (pixel & 255) > (pixel >> 8 & 255) + 80;
            }));
        return found;
    };
    set(L"UPDATETHUMBNAIL", 0);
    // The window ends at 9,9 and the line starts at 10,10, so neither the screen nor the saved
    // view contains it.
    type("COLOR 1\nLINE 10,10 20,20 \nZOOM W 0,0 9,9\n-VIEW S empty\nCOLOR BYLAYER\n");
    const Imvel::Image before = picture();
    inApplication([&] {
        const double low[] = {10, 10, 0}, high[] = {30, 20, 0};
        const Imvel::Image piece = zredCaptureActiveModelSpaceLayout(low, high, nullptr);
        EXPECT_EQ(piece.width(), 2 * piece.height());
        // The piece is 20 by 10 units and the line climbs through its full height, so it should
        // colour about one pixel or more in each row.
        EXPECT_GT(coloured(piece), piece.height() / 2) << "it lies outside of what the window shows";
        EXPECT_EQ(zredCaptureActiveModelSpaceLayout(low, high, L"empty").width(), piece.width());
        // Two equal corners span no area, and the next call names a view that doesn't exist; both
        // give an empty image instead of failing.
        EXPECT_TRUE(zredCaptureActiveModelSpaceLayout(low, low, nullptr).isEmpty());
        EXPECT_TRUE(zredCaptureActiveModelSpaceLayout(low, high, L"none").isEmpty());
        EXPECT_TRUE(zredCaptureActivePaperSpaceLayout(low, high, nullptr).isEmpty()) << "no sheet is shown";

        const auto keepsPicture = [] {
            ZrDbObjectId id;
            SymUtil::getSymbolId(SymUtil::kView, L"empty", id, curDwg);
            return !ZrDbObjectPointer<ZrDbViewTableRecord>(id)->thumbnail().empty();
        };
        // A view of the wrong space, or one whose user wants no picture, counts as done and stays
        // without one. Only an unknown name is a failure.
        EXPECT_TRUE(zredCaptureSheetView(curDwg, L"empty", false)); // it is none
        EXPECT_TRUE(zredCaptureModelView(curDwg, L"empty", true));  // the user wants none
        EXPECT_FALSE(keepsPicture());
        EXPECT_TRUE(zredCaptureModelView(curDwg, L"empty", false));
        EXPECT_TRUE(keepsPicture());
        EXPECT_FALSE(zredCaptureModelView(curDwg, L"none", false));

        EXPECT_TRUE(zredCaptureLayoutThumbnail(L"Model"));
        EXPECT_FALSE(zredCaptureLayoutThumbnail(L"none"));
        // The width is the tighter of the two limits here, so the picture fills it.
        EXPECT_EQ(zredCaptureCurrentThumbnailOnly(100, 1000).width(), 100);
    });
    EXPECT_EQ(picture(), before);
}
