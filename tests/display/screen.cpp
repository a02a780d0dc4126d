// What a user sees of the drawing.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "view/pixel_conversions.h"

class Screen : public Drafting
{
protected:
    void drawIn(short colour)
    {
        inCommand([&] { database()->setCecolor(ZrCmColor::fromIndex(colour)); });
    }

    // 0x00RRGGBB
    std::uint32_t colourAt(double x, double y)
    {
        const Imvel::Image seen = picture();
        ZrPoint<int> place;
        EXPECT_TRUE(CCvPixel::worldToPixel(0, {x, y, 0}, place));
        const std::uint32_t pixel = seen.row(place.y)[place.x];
        return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
    }
};

constexpr std::uint32_t red = 0xFF0000, yellow = 0xFFFF00, white = 0xFFFFFF;

TEST_F(Screen, KeepsWhatLiesBelowBelow)
{
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    drawIn(7);
    type("LINE 5,1 5,7 \n");
    EXPECT_EQ(colourAt(2, 4), red);
    EXPECT_EQ(colourAt(5, 4), white);

    inCommand([&] {
        const ZrDbObjectId lower = zrdbSpaceOf(database()->modelSpaceId())->first();
        const ZrDbObjectPointer<ZrDbEntity> line(lower, ZrDb::kForWrite);
        line->setColorIndex(2);
    });
    EXPECT_EQ(colourAt(2, 4), yellow);
    EXPECT_EQ(colourAt(5, 4), white);
}

TEST_F(Screen, CutsLinesAtItsEdgeAndShowsTheRestLater)
{
    drawIn(1);
    type("LINE 1,4 100,4 \n");
    const Imvel::Image seen = picture();
    ZrPoint<int> start;
    ASSERT_TRUE(CCvPixel::worldToPixel(0, {1, 4, 0}, start));
    const auto* const row = seen.row(start.y);
    EXPECT_NE(row[start.x - 2], row[start.x + 2]);
    EXPECT_EQ(row[seen.width() - 1], row[start.x + 2]);

    type("ZOOM 0.1x\n");
    EXPECT_EQ(colourAt(50, 4), red);
    type("ZOOM P\n");
    EXPECT_EQ(picture(), seen);
}
