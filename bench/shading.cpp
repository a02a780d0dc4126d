// A hundred thousand faces while their view turns.
#include "start_host.h"
#include "stopwatch.h"

#include "application/current_drawing.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "display/display_queue.h"
#include "spaceviews/MovingView.h"
#include "viewports/graphics_view.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"

#include <cmath>

namespace
{
// Builds a wavy surface of 316 by 316 = 99,856 faces and times how fast it is shown from a new
// direction. One measurement changes the view as a finished step, the other through a MovingView
// that stays alive between rounds. Both take their views from turnedBy and continue the same
// angle.
constexpr int side = 316; // of a square of faces

double heightAt(int x, int y)
{
    // The decimal points matter: whole-number division would turn the waves into steps.
    return 15 * std::sin(x / 20.) * std::cos(y / 15.);
}

void addFaces()
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
    // Neighbouring faces compute a shared corner from the same whole numbers, so they meet without
    // gaps.
    const auto corner = [](int x, int y) { return ZrGePoint3d(x, y, heightAt(x, y)); };
    for (int x = 0; x < side; ++x)
        for (int y = 0; y < side; ++y) {
            auto* const face =
                new ZrDbFace(corner(x, y), corner(x + 1, y), corner(x + 1, y + 1), corner(x, y + 1));
            face->setDatabaseDefaults(curDwg);
            (void)space->appendZrDbEntity(face);
            face->close();
        }
}

pview turnedBy(double angle)
{
    ViewChange change;
    change.view.target = {side / 2., side / 2., 0};
    change.view.centre = {};
    change.view.height = side;
    // The horizontal part has length 1 and so has the height, so the view looks down at 45 degrees
    // from any angle.
    change.view.direction = {std::cos(angle), std::sin(angle), 1};
    return change.view;
}
} // namespace

int main()
{
    const auto host = startHost();
    addFaces();
    generateQueuedGraphics(true);
    GetCurVP()->setVisualStyleId(visualStyleNamed(curDwg, L"Shaded"));
    double angle = 0;
    report("a hundred thousand faces seen from elsewhere", [&] {
        ViewChange change;
        // Every round turns further, so no round shows the picture that is already there.
        change.view = turnedBy(angle += 0.1);
        change.showUnrecorded();
    });
    {
        MovingView moving;
        // The first picture is shown outside the measurement, which leaves out the cost of
        // starting.
        moving.show(turnedBy(angle));
        report("the same while the view turns", [&] { moving.show(turnedBy(angle += 0.1)); });
    }
    host->stop();
}
