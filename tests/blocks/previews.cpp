// Small pictures of blocks and linetypes.
#include "imaging/image.h"
#include "support/Drafting.h"
#include "support/own_home.h"

#include "database/drawing_files.h"
#include "runtime/utf8.h"

class Previews : public Drafting
{
protected:
    // Looks three columns to either side, so a thin line may lie a little off the point; the
    // column therefore has to stay at least three from both edges. Only the lowest byte counts,
    // which is the red part.
    static bool isLit(const Imvel::Image& picture, double x, double y) // parts of its size, from below
    {
        const int column = static_cast<int>(x * picture.width()),
                  row = static_cast<int>(y * picture.height());
        for (int dx = -3; dx <= 3; ++dx)
            if ((picture.row(row)[column + dx] & 0xFF) > 100)
                return true;
        return false;
    }
};

TEST_F(Previews, ShowABlockAloneWhereverItLies)
{
    // The line lies 9000 units away from the base 0,0 of its block, and the circle belongs to the
    // drawing only. The picture has to find the line and leave the circle out.
    type("LINE 9000,9000 9008,9008 \n-BLOCK\nSLOPE\n0,0\nALL\n\nCIRCLE 4,4 3\n");
    const Imvel::Image before = picture();
    const std::string file = ownHome.folder + "/slope.png";
    type("MAKEPREVIEW B\nSLOPE\n" + file + "\n");
    const Imvel::Image made = zr::decodePng(ownHome.read("slope.png"));
    ASSERT_EQ(made.width(), 256);
    EXPECT_TRUE(isLit(made, 0.25, 0.25) && isLit(made, 0.75, 0.75));
    EXPECT_FALSE(isLit(made, 0.25, 0.75) || isLit(made, 0.75, 0.25));
    EXPECT_EQ(picture(), before);
    said();
    type("MAKEPREVIEW B\nSLOPE\n/nowhere/slope.png\n");
    EXPECT_TRUE(hasSaid("No picture"));
}

TEST_F(Previews, ShowEachLinetypeInAFileOfItsName)
{
    type("-LINETYPE L DASHED\n\n\nMAKEPREVIEW L\n" + ownHome.folder + "/lines\n");
    const Imvel::Image dashed = zr::decodePng(ownHome.read("lines/DASHED.png"));
    ASSERT_FALSE(dashed.isEmpty());
    int changes = 0;
    // Counts where lit turns to dark or back between neighboring columns at half height. As isLit
    // reaches three columns to each side, a gap shows only from seven dark columns on; an unbroken
    // line would give no change at all.
    for (int x = 4; x < dashed.width() - 4; ++x)
        changes +=
            isLit(dashed, (x + 0.5) / dashed.width(), 0.5) != isLit(dashed, (x + 1.5) / dashed.width(), 0.5);
    EXPECT_GT(changes, 4) << "no dashes";
}

TEST_F(Previews, AreInDrawingsThatAreWrittenFromObjects)
{
    const std::string file = ownHome.folder + "/pictured.dwg";
    type("-LAYER\nN\nOne,Two,Three\nM\nWall\nC\n1\nWall\n\nLINE 10,0 20,10 \n");
    type("-LAYER\nM\nDoor\nC\n3\nDoor\n\nLINE 10,10 20,0 \n");
    type("-WBLOCK\n" + file + "\n\n0,0\nALL\n\n");
    const Imvel::Image made = zr::decodePng(zrdbThumbnailOf(zr::fromUtf8(file)));
    ASSERT_FALSE(made.isEmpty());
    int red = 0, green = 0;
    for (int y = 0; y < made.height(); ++y)
        for (int x = 0; x < made.width(); ++x) {
            // Red is in the lowest byte, so color 1 of layer Wall is 0x0000FF. Both lines have
            // their colors from their layers, so the picture depends on these being written too.
            red += (made.row(y)[x] & 0xFFFFFF) == 0x0000FF;
            green += (made.row(y)[x] & 0xFFFFFF) == 0x00FF00;
        }
    EXPECT_GT(red, 100);
    EXPECT_GT(green, 100);
}
