// Sheets, and the viewports on them that show the model.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "view/pixel_conversions.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

class Layouts : public Drafting
{
protected:
    // On the sheet from 1,1 to 5,4 lies a viewport that shows 30 units of the model's height, around 0,0.
    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([&] {
            auto* const viewport = new ZrDbViewport;
            viewport->setCenterPoint({3, 2.5, 0});
            viewport->setWidth(4);
            viewport->setHeight(3);
            viewport->setViewHeight(30);
            const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(database()->paperSpaceId(), ZrDb::kForWrite);
            ASSERT_EQ(sheet->appendZrDbEntity(viewport), Zorv::eOk);
            viewport->close();
        });
        type("LINE -10,0 10,0 \n");
    }

    bool isDrawnAt(double x, double y) // of the current viewport
    {
        const Imvel::Image seen = picture();
        ZrPoint<int> place;
        EXPECT_TRUE(CCvPixel::worldToPixel(0, {x, y, 0}, place));
        const std::uint32_t background = seen.row(5)[5];
        for (int dy = -1; dy <= 1; ++dy)
            if (seen.row(place.y + dy)[place.x] != background)
                return true;
        return false;
    }
};

TEST_F(Layouts, ShowTheModelThroughTheirViewports)
{
    type("TILEMODE 0\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
    EXPECT_TRUE(isDrawnAt(3.5, 2.5)); // the line, a tenth as long
    EXPECT_FALSE(isDrawnAt(4.5, 2.5));
    EXPECT_TRUE(isDrawnAt(1, 3)); // the border

    type("LINE 6,1 9,1 \nZOOM 1,1 4,3 "); // on the sheet
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
    EXPECT_FALSE(isDrawnAt(3.5, 2.6));

    type("MSPACE\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    EXPECT_TRUE(isDrawnAt(5, 0));
    type("ZOOM 2x\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 15, 1e-9);
    type("CIRCLE 0,-3 1\nPSPACE\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
    EXPECT_TRUE(isDrawnAt(3, 1.7));

    type("TILEMODE 1\n");
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    EXPECT_TRUE(isDrawnAt(1, -3));
    EXPECT_FALSE(isDrawnAt(7, 1)); // it lies on the sheet
    type("TILEMODE 0\nMSPACE\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 15, 1e-9); // as it was left
}

TEST_F(Layouts, AreLeftAndEnteredByUndo)
{
    type("TILEMODE 0\nU\n");
    EXPECT_TRUE(isTileModeOn());
    EXPECT_TRUE(isDrawnAt(5, 0));
    type("REDO\n");
    EXPECT_FALSE(isTileModeOn());
    EXPECT_TRUE(isDrawnAt(3.5, 2.5));
}

TEST_F(Layouts, AreEnteredByDoubleClicks)
{
    type("CTAB Layout1\n");
    ZrPoint<int> inside, outside;
    ASSERT_TRUE(CCvPixel::worldToGdi({3, 3.5, 0}, inside));
    ASSERT_TRUE(CCvPixel::worldToGdi({8, 3.5, 0}, outside));
    doubleClick({inside.x, inside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    doubleClick({inside.x, inside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 2);
    doubleClick({outside.x, outside.y});
    EXPECT_EQ(variable<int>(L"CVPORT"), 1);
}
