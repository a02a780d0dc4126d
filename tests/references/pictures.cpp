// Pictures and pages that a drawing shows out of their files.
#include <filesystem>
#include <fstream>

#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/save_drawing.h"
#include "imaging/image.h"
#include "imaging/jpeg.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/search_path.h"
#include "support/held_photo.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"

namespace
{
// The lowest byte is red, the next green, and the topmost one makes the pixel opaque.
constexpr Imvel::ImagePixel redPixel = 0xFF0000FF, greenPixel = 0xFF00FF00;

// Gives each test a folder of its own for picture files and drawings, with helpers that write such
// files and attach them. Colours are then sampled at drawing coordinates.
class Pictures : public DrawnObjects
{
protected:
    void SetUp() override
    {
        DrawnObjects::SetUp();
        look();
    }
    // Brings the whole area that the tests sample into view. A new or reopened drawing has a view
    // of its own, so this has to be repeated before colours are asked for.
    void look() { type("ZOOM -5,-5 35,20\n"); }

    std::string pathOf(const std::string& name) const { return folder.path() + "/" + name; }
    void paint(const std::string& name, Imvel::ImagePixel colour) const
    {
        // Twice as wide as high. That is why a picture attached with a width of 10 reaches from
        // 0,0 to 10,5.
        ASSERT_TRUE(zr::writePng(Imvel::Image(8, 4, colour), zr::fromUtf8(pathOf(name)).c_str()));
    }
    // From 0,0 to 10,5.
    void attach(const std::string& name) { type("IMAGEATTACH " + pathOf(name) + "\n0,0\n10\n0\n"); }

    // Writes a small PDF of one page. An inch has 72 points, so print(10, 5, ...) makes a page of
    // 720 by 360, and "red" is x, y, width and height of the filled rectangle.
    void print(int width, int height, const std::string& red) const // inches; where it is red in points
    {
        const std::string drawn = "1 0 0 rg " + red + " re f\n";
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete when the method returns.
        std::ofstream(pathOf("site.pdf"), std::ios::binary)
            << "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n"
               "2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj\n3 0 obj<</Type/Page/Parent 2 0 "
               "R/MediaBox[0 0 "
            << width * 72 << ' ' << height * 72 << "]/Contents 4 0 R>>endobj\n4 0 obj<</Length "
            << drawn.size() << ">>stream\n"
            << drawn << "endstream endobj\ntrailer<</Root 1 0 R>>\n%%EOF\n";
    }

    // Opens the first image of the first definition for writing and hands it to the callback, all
    // within one command. Without an image the assertion fails and the callback isn't called.
    template <class Change> void change(const Change& change)
    {
        inCommand([&] {
            const ZrDbObjectIdArray shown = zr::imagesOf(definition());
            const ZrDbObjectPointer<ZrDbImage> image(shown.isEmpty() ? ZrDbObjectId() : shown[0],
                                                     ZrDb::kForWrite);
            ASSERT_TRUE(image);
            change(*image);
        });
    }
    // Gives the first definition of the drawing, or a null id if there is none. In tests with
    // several pictures, storedPath and change therefore speak of the first one.
    ZrDbObjectId definition()
    {
        const ZrDbObjectIdArray all = zr::imageDefinitions(*database(), ZrDbImageDefinition::desc());
        return all.isEmpty() ? ZrDbObjectId() : all[0];
    }
    // Empty if the drawing has no picture.
    ZrString storedPath()
    {
        const ZrDbObjectPointer<ZrDbImageDefinition> open(definition());
        return open ? open->getSourceFileName() : ZrString();
    }

    const TemporaryFolder folder;
};
} // namespace

TEST_F(Pictures, LieBeneathWhatIsDrawnAndOverOlderOnes)
{
    // The line is 1 wide, so it covers y from 0.5 to 1.5. It is older than both pictures and still
    // has to lie over them; 5,4 is off the line and shows which picture is on top.
    type("COLOR 5\nPLINE 2,1 Width 1 1 8,1 \nCOLOR BYLAYER\n");
    paint("meadow.png", greenPixel);
    paint("house.png", redPixel);
    attach("meadow.png");
    attach("house.png");
    EXPECT_EQ(colourAt(5, 1), Seen::blue);
    EXPECT_EQ(colourAt(5, 4), Seen::red);
}

TEST_F(Pictures, LeaveHatchesToTheOutlinesThatWereTracedFromThem)
{
    paint("arms.png", redPixel);
    attach("arms.png");
    // The polyline lies exactly on the picture's edge, so the hatch could cling to either. Only
    // the polyline is scaled: 10 x 5 = 50 becomes 50 x 4 = 200 if the hatch follows it.
    type("HPPICKMODE 0\nPLINE 0,0 10,0 10,5 0,5 C\n(setq outline (entlast))\nHATCH 5,2\n\n"
         "(setq field (entlast))\nSCALE !outline  0,0 2\nAREA O !field\n");
    const std::string told = said();
    EXPECT_NE(told.find("Area = 200"), told.npos) << told;
}

TEST_F(Pictures, FadeOnLockedLayersAndInReferencesAsLinesDo)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    const Pixel inside = pixelOf(5, 2);
    // Reads the raw strength of red, since a faded picture matches none of the Seen colours. Image
    // rows run from the top, pixels from the bottom.
    const auto redThere = [&] {
        const Imvel::Image seen = picture();
        return seen.row(seen.height() - 1 - inside.y)[inside.x] & 0xFF;
    };
    // Another layer becomes current, then layer 0 with the picture on it is locked and fades by
    // half.
    type("LAYLOCKFADECTL 50\n-LAYER Make other\nLOck 0\n\n");
    EXPECT_LT(redThere(), 0xD0U);
    type("-LAYER Unlock 0\nSet 0\n\n");
    EXPECT_EQ(redThere(), 0xFFU);
    // The picture goes out into a drawing of its own, is erased here and comes back as a
    // reference. So this time the fading of references is measured.
    type("-WBLOCK " + pathOf("photo.dwg") + "\n\n0,0\nL\n\nERASE ALL\n\nXDWGFADECTL 50\n-XREF Attach " +
         pathOf("photo.dwg") + "\n0,0 1 1 0\n");
    // The lower bound tells a faded picture from one that is missing.
    EXPECT_GT(redThere(), 0x60U) << said();
    EXPECT_LT(redThere(), 0xD0U);
}

// Also those that run in colors, in all views.
TEST_F(Pictures, HideWhatTheyHideOnPaperWhereTheyArePaler)
{
    paint("photo.png", redPixel);
    const std::string photo = "IMAGEATTACH " + pathOf("photo.png") + "\n0,0\n10\n0\n",
                      gradient = "CIRCLE 5,2 5\nGRADIENT 5,3\n\n";
    const struct {
        std::string drawn, style;
    } cases[] = {{gradient, "2dwireframe"}, {photo, "2dwireframe"}, {photo, "Shaded"}};
    for (const auto& [drawn, style] : cases) {
        newDrawing();
        look();
        // The object is first seen alone on its locked layer, which gives the faded colour to
        // compare with.
        type("VSCURRENT " + style + "\nLAYLOCKFADECTL 50\n" + drawn +
             "(setq field (entlast))\n-LAYER Make other\nLOck 0\n\n");
        const Imvel::ImagePixel pale = colourAt(5, 1);
        EXPECT_NE(pale, Seen::nothing);
        type("-LAYER Unlock 0\n\nCOLOR 5\nPLINE 2,1 Width 1 1 8,1 \nCOLOR BYLAYER\n");
        EXPECT_EQ(colourAt(5, 1), Seen::blue);
        // The copy is newer than the blue line and lies over it. Faded, it must still cover the
        // line completely: a mixture with blue would differ from the colour measured before.
        type("COPY !field\n\n0,0\n0,0\n\n-LAYER LOck 0\n\n");
        EXPECT_EQ(colourAt(5, 1), pale) << drawn << style << said();
    }
}

// On a dark background colors have white paper, which plots leave out.
TEST_F(Pictures, OfColorfulPagesHideNothingBelowTheirPaper)
{
    // The red rectangle is 360 points or 5 inches wide, so the left half of the page is red and
    // the right half is bare paper.
    print(10, 5, "0 0 360 360");
    paint("photo.png", greenPixel);
    attach("photo.png");
    // The photo is cut to x from 7 to 8.5. Cutting the page and pasting it in place makes it the
    // newest object, above the line and the photo.
    type("INSUNITS 1\nXCLIP L \nN R 7,0 8,5\nCOLOR 5\nPLINE 2,1 Width 1 1 9,1 \nCOLOR BYLAYER\nPDFATTACH\n" +
         pathOf("site.pdf") + "\n1\n0,0\n\n\nCUTCLIP L \nPASTEORIG\n");
    // Red ink hides the line, while bare paper at 6,1 lets it through, and at 7.5,4 the photo.
    EXPECT_EQ(colourAt(3, 1), Seen::red);
    EXPECT_EQ(colourAt(6, 1), Seen::blue);
    EXPECT_EQ(colourAt(7.5, 4), Seen::green);
    // Nothing lies under the paper here, so this is the colour of the paper itself.
    const Imvel::ImagePixel paper = colourAt(6, 4);
    EXPECT_NE(paper, Seen::nothing) << said();
    type("PLINE 5,4 7,4 \n");
    EXPECT_NE(colourAt(6, 4), paper) << "white lines are seen on it";
}

TEST_F(Pictures, AreDraggedWholeOrAsFrames)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    // Moved by 15, the picture reaches from 15 to 25, so 20,2 is inside it while the original,
    // which ends at 10, doesn't touch this spot.
    const Pixel to = pixelOf(15, 0), inside = pixelOf(20, 2);
    for (const bool isWhole : {true, false}) {
        set(L"IMAGEDRAGPREVIEW", isWhole);
        type("MOVE L\n\n0,0\n");
        move(to);
        // Gives the drag time to be drawn before the picture is taken.
        wait(50);
        const Imvel::Image seen = picture();
        // The pixel is compared together with its topmost byte, hence redPixel and not Seen::red.
        EXPECT_EQ(seen.row(seen.height() - 1 - inside.y)[inside.x] == redPixel, isWhole);
        cancel();
    }
    set(L"IMAGEDRAGPREVIEW", 1);
}

TEST_F(Pictures, AreTurnedOnceWithTheCoordinateSystem)
{
    paint("photo.png", redPixel);
    // The angle is once typed and once left to Enter; both have to mean the same direction.
    for (const char* const angle : {"0", ""}) {
        type("UCS Z 90\nIMAGEATTACH " + pathOf("photo.png") + "\n0,0\n10\n" + angle + "\nUCS World\n");
        // Turned once, the picture covers x from -5 to 0 and y from 0 to 10. Turned twice it would
        // cover x from -10 to 0 and y from -5 to 0, where the next check looks.
        EXPECT_EQ(colourAt(-3, 8), Seen::red) << angle;
        EXPECT_EQ(colourAt(-8, -3), Seen::nothing) << angle;
        type("ERASE L\n\n");
    }
    // With the zero direction at 90, an unturned picture lies at 0 - 90, which is shown as 270.
    type("ANGBASE 90\nIMAGEATTACH " + pathOf("photo.png") + "\n0,0\n10\n");
    EXPECT_EQ(prompt(), "Rotation <270>: ") << "upright, as it is without an answer";
    type("\nANGBASE 0\n");
}

// Whoever brightens such a photograph saves it upright, and what is traced from it lies there already.
TEST_F(Pictures, StandUprightHoweverThePhoneWasHeld)
{
    // One quarter is red.
    const auto photo = [](int width, int height, bool isRight, bool isLow, const std::string& colour) {
        // Builds three bytes for each pixel, row by row from the top. column * 2 / width is 0 in
        // the left half and 1 in the right, and the rows are halved in the same way.
        std::string rows;
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column)
                rows += column * 2 / width == isRight && row * 2 / height == isLow
                            ? "\xFF" + std::string(2, '\0')
                            : colour;
        return zr::encodeJpeg(width, height, rows);
    };
    const auto write = [&](const std::string& bytes) {
        std::ofstream(pathOf("held.jpg"), std::ios::binary) << bytes;
    };
    // The lengths are given because these strings contain zero bytes, at which a plain literal
    // would end.
    const std::string green("\0\xFF\0", 3), blue("\0\0\xFF", 3), lying = photo(32, 16, false, false, green);
    // The unturned photograph is 10 by 5 with red at the upper left, so the middle of the red
    // quarter is 2.5,3.75. For 6 and 8 the sides change places: 10 wide means 20 high, and with 6
    // the red quarter is at the upper right, around 7.5,15.
    const struct {
        int turn;
        double x, y; // the middle of the red quarter, where the photograph is ten units wide
    } cases[] = {{1, 2.5, 3.75}, {3, 7.5, 1.25}, {6, 7.5, 15}, {8, 2.5, 5}, {2, 7.5, 3.75}};
    const std::string partners = pathOf("partners.dxf");
    std::ofstream(partners) << "0\nSECTION\n2\nHEADER\n9\n$XXVER\n1\nXX1024\n0\nENDSEC\n0\nEOF\n";
    for (const auto& [turn, x, y] : cases) {
        type("OPEN\n" + partners + "\n");
        look();
        write(heldPhoto(lying, turn));
        attach("held.jpg");
        EXPECT_NEAR(static_cast<double>(colourAt(x, y)), Seen::red, 8) << turn; // nearly: it is a JPEG
        said();
        type("LIST L\n\n");
        const std::string listed = said();
        // However the photograph is turned, the insertion point and the width must be listed as
        // they were typed.
        EXPECT_NE(listed.find("Point: X=0.0000  Y=0.0000"), listed.npos) << turn << listed;
        EXPECT_NE(listed.find("Width: 10.0000"), listed.npos) << turn;

        const std::string file = pathOf("plan" + std::to_string(turn));
        // Clears the stored turn before saving, while the file is still the turned one. On
        // opening, the drawing has to find the turn out from the file, and the QSAVE keeps it.
        inCommand([&] { ZrDbObjectPointer<ZrDbImageDefinition>(definition(), ZrDb::kForWrite)->setTurn(0); });
        type("SAVEAS\n\n" + file + ".dwg\nCLOSE\nOPEN\n" + file + ".dwg\nQSAVE\n"); // an older one
        const bool isHigh = turn > 4;
        // Replaces the file by one whose pixels already lie upright, with red in the quarter where
        // it was seen. The rest is blue now, which proves that the new file is shown.
        write(photo(isHigh ? 16 : 32, isHigh ? 32 : 16, x > 5, y < (isHigh ? 10 : 2.5), blue));
        type("DXFOUT " + file + ".dxf\n\n"); // partners take the pixels as they lie in the file now
        for (const char* const kind : {".dwg", ".dxf"}) {
            type("CLOSE\nOPEN\n" + file + kind + "\n");
            look();
            type("QSAVE\n");
            EXPECT_NEAR(static_cast<double>(colourAt(x, y)), Seen::red, 8) << turn << kind;
            // Looks into the quarter beside the red one. Blue is the third byte, so a deviation of
            // 8 in it is 8 x 0x10000 = 0x80000.
            EXPECT_NEAR(static_cast<double>(colourAt(10 - x, y)), Seen::blue, 0x80000) << turn << kind;
            EXPECT_FALSE(hasSaid("another shape"));
        }
        newDrawing();
        look();
    }
}

TEST_F(Pictures, LieBeneathTheCopiesOfWhatLayOverThem)
{
    // The line is drawn before the picture is attached. Copies made simply in the order of age
    // would therefore put the picture on top.
    type("COLOR 5\nPLINE 2,1 Width 1 1 8,1 \nCOLOR BYLAYER\n");
    paint("meadow.png", greenPixel);
    attach("meadow.png");
    type("COPYCLIP ALL \n");
    // Two ways to copy: through the clipboard into a new drawing, and by a block that takes the
    // originals in and is inserted again.
    for (const char* const copies : {"PASTECLIP 0,0\n", "-BLOCK A\n0,0 ALL \n-INSERT A\n0,0 1 1 0\n"}) {
        if (*copies == 'P') {
            newDrawing();
            look();
        }
        type(copies);
        EXPECT_EQ(colourAt(5, 1), Seen::blue) << copies;
        EXPECT_EQ(colourAt(5, 4), Seen::green) << copies;
    }
}

TEST_F(Pictures, AreSeenUntilTheirFileIsGone)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    // Erasing, undoing and moving each have to change the screen at once, both at the old place
    // and at the new one.
    type("ERASE L\n\n");
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    type("U\n");
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    type("MOVE L\n\n0,0 20,0\n");
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    EXPECT_EQ(colourAt(22, 2), Seen::red);

    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\nCLOSE\n");
    // The file changes while the drawing is closed, so opening has to read it anew.
    paint("photo.png", greenPixel);
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(22, 2), Seen::green) << "somebody has changed it";
    type("CLOSE\n");
    std::filesystem::remove(pathOf("photo.png"));
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(22, 1), Seen::nothing);
    EXPECT_TRUE(isDrawnNear(22, 0)) << "its frame";
    // The strokes of the letters are thin and leave gaps, so ink near one of three places is
    // enough.
    EXPECT_TRUE(isDrawnNear(21.2, 2.7) || isDrawnNear(21.6, 2.7) || isDrawnNear(22, 2.7)) << "its name";
    said();
    type("LIST L\n\n");
    EXPECT_TRUE(hasSaid("Found: No"));

    // The file exists again but holds a drawing, which must be told apart from a file that is
    // missing.
    std::filesystem::copy(pathOf("plan.dwg"), pathOf("photo.png"));
    attach("photo.png");
    EXPECT_TRUE(hasSaid("holds no picture"));
}

TEST_F(Pictures, AreNotSqueezedWhenTheirFileGetsOtherProportions)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    // A square file takes the place of one that was 10 by 5. It keeps the height of 5 and stands
    // in the middle, from 2.5 to 7.5. So 3,2 is covered while 2,2 and 8,2 are bare.
    ASSERT_TRUE(zr::writePng(Imvel::Image(16, 16, greenPixel), zr::fromUtf8(pathOf("photo.png")).c_str()));
    type("REGEN\n");
    EXPECT_EQ(colourAt(5, 4), Seen::green);
    EXPECT_EQ(colourAt(3, 2), Seen::green);
    EXPECT_EQ(colourAt(2, 2), Seen::nothing); // beside it
    EXPECT_EQ(colourAt(8, 2), Seen::nothing);
}

// Inches.
TEST_F(Pictures, OfPagesKeepTheirScaleWhenTheseComeOnOtherPaper)
{
    const std::string inside = "72 72 72 72"; // from 1,1 to 2,2
    // Checks two spots just inside the red square and two just outside, so that a wrong scale or a
    // shift would show.
    const auto isToScale = [&] {
        return colourAt(1.2, 1.2) == Seen::red && colourAt(1.8, 1.8) == Seen::red &&
               colourAt(0.8, 0.8) == Seen::nothing && colourAt(2.3, 2.3) == Seen::nothing;
    };
    print(10, 5, inside);
    type("INSUNITS 1\nPDFATTACH\n" + pathOf("site.pdf") + "\n1\n0,0\n\n\nXCLIP L \nN R 0,0 6,4\n");
    EXPECT_TRUE(isToScale());
    // The paper doubles both ways, but the red square stays 1 inch from the corner. Fitting the
    // page into its old frame would halve it.
    print(20, 10, inside);
    type("REGEN\n");
    EXPECT_TRUE(isToScale());
    EXPECT_TRUE(isDrawnNear(6, 3)) << "cut off there, as before";
    EXPECT_FALSE(isDrawnNear(12, 3));
    // Without the clip, the frame has to be that of the new paper, 20 wide.
    type("XCLIP L \nD\n");
    EXPECT_TRUE(isDrawnNear(20, 3));
    // The page shrinks from 20 by 10 to 10 by 5. Red then lies between 0.5 and 1, so 0.7,0.7 is
    // inside.
    change([](ZrDbImage& page) { // by its upper right corner
        EXPECT_EQ(page.moveGripPointsAt({2}, {-10, -5, 0}), Zorv::eOk);
    });
    EXPECT_TRUE(isDrawnNear(10, 3));
    EXPECT_EQ(colourAt(0.7, 0.7), Seen::red);
    type("U\nSAVEAS\n\n" + pathOf("plan.dwg") + "\nCLOSE\n");
    print(5, 10, inside);
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_TRUE(isToScale());
    EXPECT_TRUE(isDrawnNear(5, 8)) << "its frame is that of the paper";
    type("COPYCLIP ALL\n\n");
    newDrawing();
    look();
    // The same file is attached first in the size of the present paper. The pasted page must not
    // take over that size, as it still has the scale of the paper it was attached on.
    type("INSUNITS 1\nPDFATTACH\n" + pathOf("site.pdf") + "\n1\n20,0\n\n\nPASTECLIP 0,0\n");
    EXPECT_TRUE(isToScale()) << "beside one that was attached on this paper";
}

// Projects are copied from each other, and have files of the same names.
TEST_F(Pictures, AndReferencesAreThoseOfTheDrawingWhereverTheProgramWasStarted)
{
    const std::filesystem::path before = std::filesystem::current_path();
    // Changes the working folder of the whole process and builds the search path anew from there.
    // The test has to end with startIn(before), or later tests would start in this folder.
    const auto startIn = [&](const std::filesystem::path& place) {
        std::filesystem::current_path(place);
        inCommand([] { MainSearchPath::Init(); });
    };
    // Both projects get a picture and a drawing of the same names. In "old" they are green, in
    // "new" red, so a colour tells which project a file came from.
    for (const std::string house : {"old", "new"}) {
        std::filesystem::create_directory(pathOf(house));
        paint(house + "/photo.png", house == "old" ? greenPixel : redPixel);
        newDrawing();
        type("COLOR " + std::string(house == "old" ? "3" : "1") +
             "\nSOLID 20,0 30,0 20,5 30,5 \nCOLOR BYLAYER\nSAVEAS\n\n" + pathOf(house + "/part.dwg") + "\n");
    }
    newDrawing();
    look();
    // The program now stands in "old" while the drawing is saved in "new", so looking in the
    // working folder first would give green.
    startIn(pathOf("old"));
    type("SAVEAS\n\n" + pathOf("new/plan.dwg") + "\nXDWGFADECTL 0\n-XREF Attach part.dwg\n0,0 1 1 0\n");
    attach("new/photo.png");
    type("QSAVE\n");
    const auto seen = [&] { return std::pair(colourAt(5, 2), colourAt(25, 2)); };
    EXPECT_EQ(seen(), std::pair(Seen::red, Seen::red));
    type("CLOSE\n");
    // After this, files of these names exist in "old" alone, which is still the working folder.
    for (const char* const name : {"new/photo.png", "new/part.dwg"})
        std::filesystem::remove(pathOf(name));
    type("OPEN\n" + pathOf("new/plan.dwg") + "\n");
    EXPECT_EQ(seen(), std::pair(Seen::nothing, Seen::nothing)) << "missed rather than another project's";
    paint("photo.png", redPixel);
    type("REFPATHTYPE 0\n");
    attach("photo.png");
    type("REFPATHTYPE 1\n");
    EXPECT_EQ(storedPath(), L"./photo.png"); // the missing one
    EXPECT_EQ(colourAt(5, 2), Seen::red) << "of this one the drawing keeps the name alone";
    // Here the path is typed by hand, so it counts from the working folder: green from "old".
    type("IMAGEATTACH photo.png\n0,10\n10\n0\n-XREF Attach other=./part.dwg\n0,0 1 1 0\n");
    EXPECT_EQ(colourAt(5, 12), Seen::green) << "what is typed counts from there";
    EXPECT_EQ(colourAt(25, 2), Seen::green) << said();
    const ZrString found = zr::fromUtf8(pathOf("old/part.dwg")), own = zr::fromUtf8(pathOf("new/"));
    // The found file is the same in these three checks. While "old" is the working folder, its
    // bare name isn't enough; a path that leads to it is.
    EXPECT_TRUE(zrdbIsOtherThanNamed(found, L"part.dwg", own)) << "a name alone doesn't mean this folder";
    EXPECT_FALSE(zrdbIsOtherThanNamed(found, L"../old/part.dwg", own));
    startIn(before);
    EXPECT_FALSE(zrdbIsOtherThanNamed(found, L"part.dwg", own)) << "but that of the office";
}

TEST_F(Pictures, AreMissedOnPaperWhereTheyWouldBeSeen)
{
    paint("photo.png", redPixel);
    // The picture gets a layer of its own, so that it can be frozen in viewports at the end.
    type("-LAYER M Photo\n\n");
    attach("photo.png");
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\nCLOSE\n");
    std::filesystem::remove(pathOf("photo.png"));
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    type("-LAYOUT S Layout1\n");
    int plotted = 0;
    // Applies a change, plots to a new file and tells whether missing pictures were reported.
    // Checking that the file exists keeps a plot that failed from passing as "nothing missed".
    const auto isMissed = [&](const std::string& change) {
        type(change + "-PLOT\n\n\n\n\n" + pathOf(std::to_string(++plotted) + ".pdf") + "\n\n\n");
        EXPECT_TRUE(std::filesystem::exists(pathOf(std::to_string(plotted) + ".pdf"))) << said();
        return hasSaid("empty frames on paper: ./photo.png");
    };
    EXPECT_TRUE(isMissed(""));
    // The viewport looks at a place far from the picture, so its empty frame isn't plotted and no
    // warning is due.
    EXPECT_FALSE(isMissed("MSPACE\nZOOM C 500,500 10\nPSPACE\n")) << "it lies beside the view";
    EXPECT_TRUE(isMissed("MSPACE\nZOOM C 5,5 10\nPSPACE\n"));
    // Freezing the layer in the viewports hides the frame as well, though it lies within the view.
    EXPECT_FALSE(isMissed("VPLAYER F Photo\nA\n\n"));
}

TEST_F(Pictures, OfReferencesAreListedForWhoSendsThemAll)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    type("SAVEAS\n\n" + pathOf("stand.dwg") + "\n");
    newDrawing();
    type("-XREF Attach " + pathOf("stand.dwg") + "\n0,0 1 1 0\n-XREF ? \n");
    const std::string listed = said();
    EXPECT_NE(listed.find("in stand     ./photo.png\n"), std::string::npos) << listed;
    // Two: the attached drawing and the picture inside it.
    EXPECT_NE(listed.find("References: 2"), std::string::npos) << listed;
}

TEST_F(Pictures, AreFoundWhereTheDrawingBesideThemIs)
{
    std::filesystem::create_directory(pathOf("old"));
    paint("old/photo.png", greenPixel);
    type("LINE 20,0 25,5 \nSAVEAS\n\n" + pathOf("old/part.dwg") + "\n");
    newDrawing();
    look();
    // The same picture is also attached directly, beside the drawing that is referenced from its
    // folder.
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\n-XREF _Attach " + pathOf("old/part.dwg") + "\n0,0 1 1 0\n");
    attach("old/photo.png");
    type("QSAVE\nCLOSE\n");
    // Renaming the folder breaks the paths of the drawing and of the picture together.
    std::filesystem::rename(pathOf("old"), pathOf("new"));
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    // Only the drawing gets a new path. The picture has to be found beside it, and its stored path
    // must follow.
    type("-XREF _Path part\n" + pathOf("new/part.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 2), Seen::green);
    EXPECT_EQ(storedPath(), L"./new/photo.png");
}

TEST_F(Pictures, AreFoundInTheirNewFolderTogether)
{
    // One of the names has a space in it, so the list has to show it in quotes.
    for (const char* const name : {"photo 1.png", "photo2.png"})
        paint(name, greenPixel);
    attach("photo 1.png");
    attach("photo2.png");
    type("MOVE L\n\n0,0 20,0\nSAVEAS\n\n" + pathOf("plan.dwg") + "\nCLOSE\n");
    std::filesystem::create_directory(pathOf("scans"));
    for (const char* const name : {"photo 1.png", "photo2.png"})
        std::filesystem::rename(pathOf(name), pathOf(std::string("scans/") + name));
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    said();
    type("-XREF ? \n");
    EXPECT_TRUE(
        hasSaid("photo2.png\"                      Picture      ./photo2.png  (the file can't be found)"));
    // The star stands for whatever is missing, but the path names just the first picture. The
    // second is looked for in the same folder.
    type("-XREF _Path *\n" + pathOf("scans/photo 1.png") + "\n");
    EXPECT_EQ(colourAt(2, 2), Seen::green);
    EXPECT_EQ(colourAt(22, 2), Seen::green) << "it lay beside the first one";
    EXPECT_EQ(storedPath(), L"./scans/photo 1.png");
    // One step back has to return the stored path, and with it the missing picture.
    type("U\n");
    EXPECT_EQ(storedPath(), L"./photo 1.png");
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
}

TEST_F(Pictures, OfReferencedDrawingsLieBesideTheseAndBeneathTheirLines)
{
    std::filesystem::create_directory(pathOf("base"));
    paint("base/photo.png", greenPixel);
    type("COLOR 5\nPLINE 2,1 Width 1 1 8,1 \nCOLOR BYLAYER\nSAVEAS\n\n" + pathOf("base/part.dwg") + "\n");
    // Attached after the line and saved in the drawing that will be referenced. The order within a
    // reference has to be kept just as in the drawing itself.
    attach("base/photo.png");
    type("QSAVE\n");
    newDrawing();
    look();
    type("XDWGFADECTL 0\nSAVEAS\n\n" + pathOf("plan.dwg") + "\n-XREF _Attach " + pathOf("base/part.dwg") +
         "\n0,0 1 1 0\n");
    EXPECT_EQ(colourAt(5, 4), Seen::green);
    EXPECT_EQ(colourAt(5, 1), Seen::blue);
}

TEST_F(Pictures, ShowThePartThatIsWanted)
{
    paint("photo.png", redPixel);
    type("LINE 5,-1 5,8 \n");
    attach("photo.png");
    // Taken with the frame on, so that switching it off must change the picture.
    const Imvel::Image framed = picture();
    type("IMAGEFRAME 0\n");
    EXPECT_NE(picture(), framed);
    // Corners are fractions of the picture, and two of them stand for a rectangle. Here it ends at
    // x = 0.5 x 10 = 5.
    const std::vector<ZrGePoint2d> leftHalf{{0, 0}, {0.5, 1}};
    change([&](ZrDbImage& image) { EXPECT_EQ(image.setClip({leftHalf}), Zorv::eOk); });
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    EXPECT_EQ(colourAt(8, 2), Seen::nothing);
    // The second member turns the clip round: what was inside is cut away.
    change([&](ZrDbImage& image) { image.setClip({leftHalf, true}); });
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    EXPECT_EQ(colourAt(8, 2), Seen::red);
    // Three points make a triangle below the diagonal. 2,1 is 0.2,0.2 and lies inside, while 8,4
    // is 0.8,0.8 and lies beyond it.
    change([&](ZrDbImage& image) { image.setClip({{{0, 0}, {1, 0}, {0, 1}}}); }); // the lower left corner
    EXPECT_EQ(colourAt(2, 1), Seen::red);
    EXPECT_EQ(colourAt(8, 4), Seen::nothing);
    change([&](ZrDbImage& image) {
        image.setClip({});
        // Faded fully, the picture no longer hides the line that runs beneath it at x = 5.
        image.setLook({.fade = 100});
    });
    EXPECT_EQ(colourAt(2, 2), Seen::nothing);
    EXPECT_TRUE(isDrawnNear(5, 2));
    inCommand([&] { // a patch in its place
        auto patch = std::make_unique<ZrDbWipeout>();
        // A corner and two sides: the patch covers 4,1 to 6,3. It hides the line at 5,2 but not at
        // 5,4.
        patch->setPlace({{4, 1, 0}, {2, 0, 0}, {0, 2, 0}});
        ASSERT_EQ(zrdbPostToDb(patch.get(), database()), Zorv::eOk);
        // Once the database has taken the patch, it owns it. Until then the unique_ptr does, so a
        // failed assertion doesn't leak it.
        patch.release();
    });
    type("WIPEOUTFRAME 0\n");
    EXPECT_EQ(colourAt(5, 2), Seen::nothing);
    EXPECT_TRUE(isDrawnNear(5, 4));
}

TEST_F(Pictures, LieAmongFacesWhereTheseAreShown)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    // The picture lies at height 0. The first box reaches from -1 to 2 and encloses it; the top of
    // the second, at -2 + 2 = 0, lies in the same plane, where the picture has to win.
    type("COLOR\n3\nBOX\n6,0,-1\n10,5,-1\n3\nBOX\n0,0,-2\n4,5,-2\n2\n");
    for (const char* const style : {"Hidden", "Realistic"}) {
        type(std::string("VSCURRENT\n") + style + "\n");
        EXPECT_EQ(colourAt(2, 2), Seen::red) << "on a face, " << style;
        EXPECT_NE(colourAt(8, 2), Seen::red) << "in a box, " << style;
    }
    change([](ZrDbImage& image) { image.setClip({{{0, 0}, {0.5, 1}}}); });
    EXPECT_EQ(colourAt(2, 2), Seen::red);
    // This spot lies beyond the clip at x = 5 and in the gap between the boxes, which runs from 4
    // to 6.
    EXPECT_EQ(colourAt(5.5, 2), Seen::nothing) << "cut off";
}

TEST_F(Pictures, AreFoundFromWhereTheDrawingGoes)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    type("SAVEAS\n\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(storedPath(), L"./photo.png");
    std::filesystem::create_directory(pathOf("later"));
    // While this is 1, saving into another folder rewrites the paths so that they lead to the same
    // file. That turns ./photo.png into ../photo.png.
    ZrRxVariablesDictionary::setInt16(L"*UPDATEXREFPATHFORSAVE", 1);
    type("SAVEAS\n\n" + pathOf("later/plan.dwg") + "\n");
    ZrRxVariablesDictionary::setInt16(L"*UPDATEXREFPATHFORSAVE", 0);
    EXPECT_EQ(storedPath(), L"../photo.png");

    // Both to another place: what came along counts, not what stayed.
    type("CLOSE\n");
    std::filesystem::create_directory(pathOf("moved"));
    // The drawing is copied as a file, so its stored path stays ./photo.png. It must now mean the
    // green one beside the copy, though the red one still exists.
    std::filesystem::copy(pathOf("plan.dwg"), pathOf("moved/plan.dwg"));
    paint("moved/photo.png", greenPixel);
    type("OPEN\n" + pathOf("moved/plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 2), Seen::green);

    // Two of the same name stay two.
    type("COPYCLIP ALL\n\n");
    newDrawing();
    look();
    attach("photo.png");
    type("PASTECLIP 20,0\n");
    // The two pictures share a name but not a folder. They must stay apart right after pasting,
    // after a save that changes paths, and when files are read again.
    for (const char* const next : {"", "SAVEAS\n\n", "REGEN\n"}) {
        type(next + (*next == 'S' ? pathOf("both.dwg") + "\n" : "")); // beside the red one
        EXPECT_EQ(colourAt(2, 2), Seen::red) << next;
        EXPECT_EQ(colourAt(22, 2), Seen::green) << next;
    }
}

// Partners write names alone, and their plans are saved where the project has pictures of these names.
TEST_F(Pictures, AndReferencesNamedWithoutAFolderAreTheSameWhereTheirDrawingGoes)
{
    for (const std::string folder : {"mail", "project"}) {
        // Red comes from "mail", green from "project", so green in the checks below means that the
        // wrong file was taken.
        const bool isMail = folder == "mail";
        std::filesystem::create_directory(pathOf(folder));
        paint(folder + "/photo.png", isMail ? redPixel : greenPixel);
        type(std::string("COLOR ") + (isMail ? "1" : "3") + "\nPLINE 20,2 Width 4 4 30,2 \nSAVEAS\n\n" +
             pathOf(folder + "/site.dwg") + "\n");
        newDrawing();
    }
    look();
    type("REFPATHTYPE 0\nSAVEAS\n\n" + pathOf("mail/plan.dwg") + "\n");
    attach("mail/photo.png");
    EXPECT_EQ(storedPath(), L"photo.png");
    // The stored name has no folder, and the new place of the drawing has a file of that name too.
    // The saved path has to go on leading to the one in "mail".
    type("SAVEAS\n\n" + pathOf("project/plan.dwg") + "\nCLOSE\nOPEN " + pathOf("project/plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 2), Seen::red) << said();
    type("ERASE ALL \n");
    attach("mail/photo.png");
    EXPECT_EQ(colourAt(2, 2), Seen::red) << "nor is it the one beside the drawing";
    type("-XREF Attach " + pathOf("mail/site.dwg") + "\n0,0 1 1 0\nREFPATHTYPE 1\nXDWGFADECTL 0\n");
    // Reloading looks the file up again. It must come from "mail", although a site.dwg lies beside
    // this drawing.
    type("-XREF Reload site\n");
    EXPECT_EQ(colourAt(25, 2), Seen::red);
    newDrawing();
    look();
    type("REFPATHTYPE 0\n-XREF Attach " + pathOf("mail/site.dwg") + "\n0,0 1 1 0\nREFPATHTYPE 1\n");
    // Writing out the whole drawing and saving it under a new name both put it beside the other
    // site.dwg. Both files are opened and checked below.
    type("-WBLOCK\n" + pathOf("project/copy.dwg") + "\n*\n");
    type("SAVEAS\n\n" + pathOf("project/first.dwg") + "\n");
    for (const std::string file : {"first", "copy"}) {
        type("CLOSE\nOPEN " + pathOf("project/" + file + ".dwg") + "\n");
        EXPECT_EQ(colourAt(25, 2), Seen::red) << file << said();
    }
}

// Each project has its "photo.png".
TEST_F(Pictures, OfChosenObjectsAreNoOthersOfTheirNamesAboveThem)
{
    std::filesystem::create_directories(pathOf("plans/sent"));
    paint("photo.png", redPixel);
    paint("plans/photo.png", greenPixel);
    // Saved in the folder of the green picture, so that this one is stored relative to the
    // drawing.
    type("SAVEAS\n\n" + pathOf("plans/plan.dwg") + "\n");
    attach("plans/photo.png");
    // The chosen objects go one folder deeper, so the path must gain one step up. Left as it was,
    // or counted from elsewhere, it would miss the green picture or end at the red one.
    type("DXFOUT\n" + pathOf("plans/sent/part.dxf") + "\nO ALL \n16\nOPEN " + pathOf("plans/sent/part.dxf") +
         "\n");
    look();
    EXPECT_EQ(colourAt(2, 2), Seen::green) << said();
    EXPECT_EQ(storedPath(), L"../photo.png");
}

TEST_F(Pictures, AndReferencesAreFoundFromWhereverTheirDrawingIsSaved)
{
    const std::string plan = pathOf("a/plan.dwg"), there = pathOf("b/plan.dwg"),
                      template_ = pathOf("a/office.dwt");
    std::filesystem::create_directory(pathOf("a"));
    std::filesystem::create_directory(pathOf("b"));
    paint("a/photo.png", redPixel);
    type("PLINE 20,2 Width 4 4 30,2 \nSAVEAS\n\n" + pathOf("a/part.dwg") + "\n");
    newDrawing();
    type("SAVEAS\n\n" + plan + "\n");
    attach("a/photo.png");
    type("-XREF Attach " + pathOf("a/part.dwg") + "\n0,0 1 1 0\nQSAVE\n");

    const std::string go = "SAVEAS\n\n" + there + "\n";
    // Each way starts from the same saved plan and ends with a drawing in folder b. What differs
    // is how undo, unloading or a template comes between the change of folder and the stored
    // paths.
    const struct {
        const char* name;
        std::string steps;
    } ways[] = {
        {"a copy", "SAVE\n" + there + "\n"},
        {"a step taken back there", "LINE 0,9 9,9 \n" + go + "U\nU\nQSAVE\n"},
        {"a change of both taken back there",
         "-XREF Unload part\n(command \"_ERASE\" \"_ALL\" \"\")\n" + go + "UNDO 3\nREDO\nUNDO 3\nQSAVE\n"},
        {"not loaded", "-XREF Unload part\n" + go + "-XREF Reload part\nQSAVE\n"},
        {"a template", "SAVEAS\nT\n" + template_ + "\n\n\nNEW\n" + template_ + "\n" + go},
    };
    for (const auto& way : ways) {
        type("OPEN\n" + plan + "\n" + way.steps);
        // Leaves one drawing open, so the files are read anew and not taken from a document that
        // still shows them.
        while (documentCount() > 1)
            close();
        // The plan left behind must still work too: paths adapted for b must not get into the file
        // in a.
        for (const std::string& file : {there, plan}) {
            type("OPEN\n" + file + "\n");
            look();
            EXPECT_EQ(colourAt(2, 2), Seen::red) << way.name << ": " << file;
            // The exact colour is left open because references can be faded.
            EXPECT_NE(colourAt(25, 2), Seen::nothing) << way.name << ": " << file;
            close();
        }
        // The next way has to find this name free, or saving would ask one question more.
        std::filesystem::remove(there);
    }
}

TEST_F(Pictures, AndReferencesAreFoundFromWorkThatACrashHasLeft)
{
    std::filesystem::create_directory(pathOf("a"));
    paint("a/photo.png", redPixel);
    type("PLINE 20,2 Width 4 4 30,2 \nSAVEAS\n\n" + pathOf("a/part.dwg") + "\n");
    newDrawing();
    type("SAVEAS\n\n" + pathOf("a/plan.dwg") + "\n");
    attach("a/photo.png");
    type("-XREF Attach " + pathOf("a/part.dwg") + "\n0,0 1 1 0\n");
    // Saves into the temporary file, which the drawing asks for by itself below, and which needn't
    // lie in the folder of the plan.
    ASSERT_TRUE(SaveDrawingCommands(kAutoSave, SaveCaller::Command));
    const std::string kept = zr::toUtf8(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()->temporaryFile());
    // Put aside while the drawing is saved regularly and put back afterwards, so that it exists as
    // it would after a crash.
    std::filesystem::rename(kept, pathOf("kept.sv$"));
    type("QSAVE\n");
    std::filesystem::rename(pathOf("kept.sv$"), kept);
    type("OPEN\n" + kept + "\n");
    look();
    EXPECT_EQ(colourAt(2, 2), Seen::red) << said();
    EXPECT_NE(colourAt(25, 2), Seen::nothing);
}

TEST_F(Pictures, OfTemplatesAreFoundByTheDrawingsThatBeginWithThem)
{
    for (const char* const each : {"office", "project"})
        std::filesystem::create_directory(pathOf(each));
    paint("office/logo.png", greenPixel);
    paint("project/logo.png", redPixel);
    type("SAVEAS\n\n" + pathOf("office/frame.dwg") + "\n");
    attach("office/logo.png");
    // The template is saved beside its logo, and the drawing begun from it has no folder of its
    // own yet.
    type("SAVEAS\nT\n" + pathOf("office/office.dwt") + "\n\n\nNEW\n" + pathOf("office/office.dwt") + "\n");
    look();
    type("IMAGEATTACH " + pathOf("project/logo.png") + "\n20,0\n10\n0\n");
    // Saved where a logo of the same name lies. The one from the template must stay green, and the
    // project's own must stay red.
    type("SAVEAS\n2018\n" + pathOf("project/plan.dwg") + "\nCLOSE\nOPEN\n" + pathOf("project/plan.dwg") +
         "\n");
    EXPECT_EQ(colourAt(5, 2), Seen::green) << said();
    EXPECT_EQ(colourAt(25, 2), Seen::red);
}

TEST_F(Pictures, FollowTheirGrips)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    // Moves a single grip, as dragging it with the pointer would.
    const auto drag = [&](int grip, const ZrGeVector3d& way) {
        change([&](ZrDbImage& image) {
            ZrArray<int> one;
            one.append(grip);
            EXPECT_EQ(image.moveGripPointsAt(one, way), Zorv::eOk);
        });
    };
    constexpr int lowerLeft = 0, upperRight = 2, middle = 4;
    // The upper right corner goes from 10,5 to 20,10, so the picture doubles and 19,9 is covered.
    drag(upperRight, {10, 5, 0}); // keeps its shape
    EXPECT_EQ(colourAt(19, 9), Seen::red);
    // The opposite corner stays at 20,10. The picture now covers 10,5 to 20,10, so 9,4 is bare.
    drag(lowerLeft, {10, 5, 0});
    EXPECT_EQ(colourAt(9, 4), Seen::nothing);
    EXPECT_EQ(colourAt(11, 6), Seen::red);
    // The middle grip moves the picture without changing its size, back to 0,0.
    drag(middle, {-10, -5, 0});
    EXPECT_EQ(colourAt(1, 1), Seen::red);
    change([](ZrDbImage& image) { image.setClip({{{0, 0}, {0.5, 1}}}); });
    // Clipped to its left half, the picture shows up to 5,5, and the grip is there. Moved by 2,-2
    // it gives an edge at 7,3: 6,2 lies inside, 6,4 above it and 8,2 to the right.
    drag(upperRight, {2, -2, 0}); // of what shows
    EXPECT_EQ(colourAt(6, 2), Seen::red);
    EXPECT_EQ(colourAt(6, 4), Seen::nothing);
    EXPECT_EQ(colourAt(8, 2), Seen::nothing);
}

TEST_F(Pictures, ThatComeIntoTheHatchedRoomOfABlockAreLeftOut)
{
    // The room is 38 by 38 and is drawn far off, around its base point 100,0. Inserted at 0,0 it
    // surrounds the origin, where it is hatched.
    const std::string room = "PLINE 91,-9 129,-9 129,29 91,29 C\n", made = "100,0 W 85,-15 135,35 \n";
    paint("photo.png", greenPixel);
    // The block is then defined anew with a picture of 10 by 5 in the room. The hatch has to
    // follow and leave 50 out of 38 x 38 = 1444.
    type("ZOOM -50,-50 150,50\n" + room + "-BLOCK hall\n" + made +
         "-INSERT hall\n0,0 1 1 0\n-HATCH Properties Solid\n-5,-5\n\n(setq h (entlast))\n" + room +
         "IMAGEATTACH " + pathOf("photo.png") + "\n100,0\n10\n0\n-BLOCK hall\nY\n" + made + "AREA O !h\n");
    EXPECT_NEAR(variable<double>(L"AREA"), 38 * 38 - 50, 1e-6) << said();
}

TEST_F(Pictures, AreClippedAndClickedAsOthers)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    type("ROTATE L \n0,0 90\nMOVE L \n0,0 10,0\n"); // from 5,0 to 10,10
    // Together with the picture's own limits this leaves x from 5 to 8 and y from 2 to 5 visible.
    type("XCLIP L \nN R 4,2 8,5\n");
    EXPECT_EQ(colourAt(7, 4), Seen::red);
    EXPECT_EQ(colourAt(7, 1), Seen::nothing);
    EXPECT_EQ(colourAt(9, 4), Seen::nothing);
    type("XCLIP L \nOFF\n");
    EXPECT_EQ(colourAt(9, 4), Seen::red);
    // The line makes the block larger than the picture, so that a click within the block's extents
    // but beside the picture must find nothing.
    type("XCLIP L \nD\nLINE 0,18 30,18 \n-BLOCK Scan\n0,0 ALL \n-INSERT Scan\n0,0 1 1 0\n");
    // LIST asks for objects, the click answers, and cancel ends the command whether something was
    // found or not.
    const auto clickedAt = [&](double x, double y) {
        type("LIST ");
        click(pixelOf(x, y));
        cancel();
        return hasSaid("1 found");
    };
    EXPECT_TRUE(clickedAt(7, 8));
    EXPECT_FALSE(clickedAt(12, 8));
    type("XCLIP L \nN R 4,2 8,5\n");
    EXPECT_TRUE(clickedAt(7, 4));
    EXPECT_FALSE(clickedAt(7, 8));
    // One row and two columns 10 apart: the second picture covers x from 15 to 20.
    type("ERASE ALL \nMINSERT Scan\n0,0 1 1 0\n1\n2\n10\n");
    EXPECT_TRUE(clickedAt(17, 8)) << "the second of a row";
}

TEST_F(Pictures, AreCutAlongCurvesAlsoInBlocksThatAreCut)
{
    paint("photo.png", redPixel);
    attach("photo.png");
    // Returns a letter for each sampled place that is red, so one comparison shows what is visible
    // and what is cut off.
    const auto redAt = [&] {
        std::string places;
        const std::pair<ZrGePoint2d, char> all[] = {
            {{5, 2.5}, 'm'}, {{5, 4}, 'u'}, {{1, 1}, 'l'}, {{9, 4}, 'r'}};
        for (const auto& [place, name] : all)
            if (colourAt(place.x, place.y) == Seen::red)
                places += name;
        return places;
    };
    // The circle serves as the edge of the clip and is erased afterwards. Around 5,2.5 with radius
    // 2 it holds the middle and 5,4, which is 1.5 away.
    type("CIRCLE 5,2.5 2\nXCLIP 0,1 \nNew Select Last\nERASE Last\n\n");
    EXPECT_EQ(redAt(), "mu");
    type("CIRCLE 5,2.5 2\nXCLIP ALL \nNew Yes Invert Select Last\nERASE Last\n\n");
    EXPECT_EQ(redAt(), "lr");
    // Two clips work together: the inverted circle still cuts out the middle, and the rectangle
    // ending at x = 6 takes away the right one.
    type("-BLOCK Scan\n0,0 ALL \n-INSERT Scan\n0,0 1 1 0\nXCLIP L \nNew Rectangular -1,-1 6,6\n");
    EXPECT_EQ(redAt(), "l");
}

TEST_F(Pictures, OfPaperAreOfferedAsWideAsThatWas)
{
    const std::vector<Imvel::ImagePixel> row(600, 0xFF0000FF);
    constexpr double dotsPerMetre = 300 / 0.0254;
    // The same row serves for each of the 30. 600 dots at 300 to the inch are 2 inches, or 50.8
    // mm, which must be offered as the width.
    ASSERT_TRUE(zr::writePng(
        600, 30, [&](int) { return row.data(); }, zr::fromUtf8(pathOf("scan.png")).c_str(), dotsPerMetre));
    type("INSUNITS 4\nIMAGEATTACH " + pathOf("scan.png") + "\n0,0\n\n\nLIST L \n");
    EXPECT_TRUE(hasSaid("Width: 50.8000"));
    type("ROTATE L \n0,0\n30\nLIST L \n");
    EXPECT_TRUE(hasSaid("Rotation: 30")) << said();

    // A fax has half as many rows in an inch.
    std::fstream file(pathOf("scan.png"), std::ios::in | std::ios::out | std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    // In a PNG the density follows the letters pHYs: four bytes for x, four for y, highest byte
    // first. Eight bytes on is therefore y, and two more lead to its lower half. 0x2E23 is 11811
    // dots in a metre, or 300 to the inch.
    constexpr int rows = 8, dots = 0x2E23 / 2; // in a metre
    file.seekp(static_cast<std::streamoff>(bytes.find("pHYs")) + rows + 2);
    // Flushed because the file is read by the next command while this stream is still open.
    file.put(dots >> 8).put(static_cast<char>(dots & 0xFF)).flush();
    type("IMAGEATTACH " + pathOf("scan.png") + "\n0,0\n\n\nLIST L \n");
    // 30 rows at 150 to the inch are 0.2 inches, or 5.08 mm.
    EXPECT_TRUE(hasSaid("Height: 5.08")) << said();
}

// Photos are delivered anew with a strip more, and what was traced lies beside them then.
TEST_F(Pictures, TellWhenTheirFileHasAnotherShape)
{
    const auto repaint = [&](int width, int height) {
        ASSERT_TRUE(
            zr::writePng(Imvel::Image(width, height, redPixel), zr::fromUtf8(pathOf("air.png")).c_str()));
    };
    const std::string told = "another shape", plan = pathOf("plan.dwg");
    // Closes the drawing, opens it again and tells whether the change of shape was reported on
    // opening.
    const auto open = [&] {
        close();
        said();
        type("OPEN " + plan + "\n");
        return hasSaid(told);
    };
    repaint(800, 400);
    attach("air.png");
    type("XCLIP L \nN R 1,1 9,4\nSAVEAS\n\n" + plan + "\n");
    // 1601 by 800 isn't exactly 2 to 1, but differs by less than one pixel. Such rounding must not
    // count as another shape.
    repaint(1601, 800);
    EXPECT_FALSE(open()) << "more pixels alone";
    repaint(800, 410);
    EXPECT_TRUE(open());
    look();
    const Imvel::Image before = picture();
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid(told));
    // Naming the same file again accepts its new shape. It is still told this once, and the
    // picture must not move.
    type("-XREF Path *\n" + pathOf("air.png") + "\nQSAVE\n");
    EXPECT_TRUE(hasSaid(told));
    EXPECT_EQ(picture(), before);
    type("U\nU\n-XREF ? \n"); // also the save
    EXPECT_TRUE(hasSaid(told));
    EXPECT_EQ(picture(), before);
    // The saved drawing knows the shape of 800 by 410 now, so opening it is silent.
    EXPECT_FALSE(open()) << "it was named as it is";
    repaint(700, 410); // cropped, while it is shown
    // The first regeneration finds the cropped file and tells; the second finds nothing new.
    for (const bool isNews : {true, false}) {
        type("REGEN\n");
        EXPECT_EQ(hasSaid(told), isNews);
    }
    // Just the beginning of a GIF. It has no shape to compare, so another message is due than for
    // a changed one.
    std::ofstream(pathOf("air.png")) << "GIF89a";
    EXPECT_FALSE(open());
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("can't be shown here"));
}

// Each project has its "site.dwg".
TEST_F(Pictures, AndDrawingsTellWhenOthersOfTheirNamesAreShown)
{
    const std::string plans = pathOf("plans/");
    std::filesystem::create_directory(plans);
    paint("site.png", redPixel);
    paint("plans/site.png", greenPixel);
    // Both folders get a site.dwg beside their site.png, so either can be mistaken for the other.
    for (const std::string& each : {pathOf(""), plans}) {
        type("LINE 0,0 9,9 \nSAVEAS\n\n" + each + "site.dwg\n");
        newDrawing();
    }
    type("SAVEAS\n\n" + pathOf("host.dwg") + "\n-XREF Attach " + plans + "site.dwg\n0,0 1 1 0\n");
    attach("plans/site.png");
    type("QSAVE\n");
    close();
    // The referenced folder disappears, and files of the same names remain beside the host. These
    // are shown, but the message has to name both paths.
    std::filesystem::rename(plans, pathOf("away"));
    said();
    type("OPEN " + pathOf("host.dwg") + "\n");
    const std::string told = said();
    for (const std::string name : {"site.dwg", "site.png"})
        EXPECT_NE(told.find(pathOf(name) + " for ./plans/" + name), told.npos) << told;
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("./plans/site.dwg  (not there; shown is " + pathOf("site.dwg")));

    // Partners mostly write names alone.
    type("REFPATHTYPE 0\n");
    paint("logo.png", redPixel);
    attach("logo.png");
    // The name without its ending is the same, so this file may stand in, and that has to be told
    // as well.
    std::filesystem::rename(pathOf("logo.png"), pathOf("logo.bmp"));
    said();
    type("-XREF ? \n");
    EXPECT_TRUE(hasSaid("logo.png  (not there; shown is " + pathOf("logo.bmp")));

    // For a path that is typed anew no other file may stand in: the command ends and says that it
    // can't be found.
    for (const std::string& typed :
         {"-XREF Attach " + plans + "site.dwg\n", "IMAGEATTACH " + plans + "site.png\n"}) {
        type(typed);
        EXPECT_TRUE(hasSaid("can't be found")) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

// Other systems pass over capitals, part folders by "\", and have drives.
TEST_F(Pictures, AndReferencesAreNoOthersWhereOnlyTheSpellingOfTheirPathsDiffers)
{
    const std::string house = pathOf("House/");
    std::filesystem::create_directories(house + "plans");
    paint("House/plans/FOTO.PNG", redPixel);
    // The number before the space is the height of the line drawn in that file. It later tells
    // which of the three drawings is shown.
    for (const std::string file : {"5 plans/site.dwg", "10 site.dwg", "15 near.dwg"}) {
        const std::size_t space = file.find(' ');
        const std::string y = file.substr(0, space);
        type("LINE 0," + y + " 9," + y + " \nSAVEAS\n\n" + house + file.substr(space + 1) + "\n");
        newDrawing();
    }
    // Now the file has capitals while the path typed below has none, and lacks its ending too.
    std::filesystem::rename(house + "plans/site.dwg", house + "plans/SITE.DWG");
    type("SAVEAS\n\n" + house + "host.dwg\nIMAGEATTACH plans/foto.png\n20,0\n10\n0\n" +
         "-XREF Attach plans/site\n0,0 1 1 0\n");
    // The last path names a drive that isn't there, so the file is found by its name beside the
    // host. A wrong site.dwg would show its line at 10.
    for (const auto& [path, y] : {std::pair<std::string, int>{"plans/site.dwg", 5},
                                  {".\\Plans\\Site.dwg", 5},
                                  {"X:\\Work\\HOUSE\\Near.dwg", 15}}) {
        type("-XREF Path site\n" + path + "\nQSAVE\n");
        close();
        type("OPEN " + house + "host.dwg\n-XREF ? \n");
        const std::string told = said();
        EXPECT_NE(told.find(path), told.npos) << told;
        // Words from the three kinds of warning; a difference in spelling alone must raise none of
        // them.
        for (const char* const trouble : {"can't be found", "Others of their names", "not there"})
            EXPECT_EQ(told.find(trouble), told.npos) << told;
        look();
        EXPECT_TRUE(isDrawnNear(5, y)) << path;
        EXPECT_TRUE(isDrawnNear(25, 2)) << path;
    }
}
