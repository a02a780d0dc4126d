/*
 * Checks what a point request reports about the object that was snapped to. A test types a snap
 * mode, clicks a place and then reads the shared record, first in model space and then through a
 * viewport on a sheet.
 */
#include "input/snap_data.h"

#include "input/CZrGetUserInput.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "window/viewport_services.h"

class SnapData : public Drafting
{
protected:
    // Asks for a point in a command; the user clicks that place of the plane.
    void askFor(const char* snap, double x, double y)
    {
        inCommand([this] {
            ZrGePoint3d point;
            CZrGetUserInput input;
            input.prompt(L"Point: ");
            // The record must be announced before the point is asked for and withdrawn afterwards.
            // It belongs to the fixture, so it is still there when the test reads it.
            zredSetupOsnapData(&data);
            EXPECT_EQ(input.GetPoint(point.data()), UDStatus::Value);
            zredCleanOsnapData();
        });
        type(snap);
        const double place[] = {x, y, 0};
        ZrPoint<int> pixel;
        // The click needs pixels, which depend on the view that is current at this moment.
        ASSERT_TRUE(zredCoordFromWorldToPixel(0, place, pixel));
        click({pixel.x, pixel.y});
    }
    osnapData data;
};

TEST_F(SnapData, TellsWhichObjectGaveThePointAndThroughWhichViewport)
{
    ZrDbObjectId viewport;
    double scale = 0;
    type("LINE 0,0 5,0 \nZOOM\nExtents\n");
    askFor("END ", 0, 0);
    ASSERT_EQ(data.entities.size(), 1u);
    EXPECT_FALSE(data.entities[0].entity.isNull());
    // In model space the point came through no viewport, so there is nothing to report.
    EXPECT_FALSE(validateAndGetViewportData(&data, 0, viewport, scale));
    askFor("NONE ", 3, 3);
    // A pick without a snap also clears the object left from the one before.
    EXPECT_TRUE(data.entities.empty());

    type("TILEMODE 0\n");
    addSheetViewport();
    type("REGENALL\n");
    askFor("END ", 3, 2.5); // the origin of the model lies there
    ASSERT_EQ(data.entities.size(), 1u);
    EXPECT_TRUE(validateAndGetViewportData(&data, 0, viewport, scale));
    EXPECT_EQ(scale, 10);
}
