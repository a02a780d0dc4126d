// SOLID and 3DFACE: strips of areas with four corners, each from the last two corners of the one before.
#include "application/current_drawing.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbSolid.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"

namespace
{
using Corners = std::array<LocalPoint, 4>;

std::unique_ptr<ZrDbEntity> solid(const Corners& corners)
{
    auto made = std::make_unique<ZrDbSolid>();
    made->setNormal(planeNormal());
    // The height of the plane along its own normal, taken from the first corner alone, so the
    // other corners must lie level with it. drawSolids sees to that.
    made->setElevation(inWorld(corners[0]).asVector().dotProduct(planeNormal()));
    made->setThickness(activeHeader()->thickness());
    for (int i = 0; i < 4; ++i)
        made->setVertexAt(i, inWorld(corners[i]));
    return made;
}

std::unique_ptr<ZrDbEntity> face(const Corners& corners, unsigned hiddenEdges)
{
    auto made = std::make_unique<ZrDbFace>(inWorld(corners[0]), inWorld(corners[1]), inWorld(corners[2]),
                                           inWorld(corners[3]));
    // A set bit hides its edge: 2 hides edge 1 and leaves 0, 2 and 3 visible.
    for (int edge = 0; edge < 4; ++edge)
        made->showEdge(edge, !(hiddenEdges >> edge & 1));
    return made;
}
} // namespace

void drawSolids()
{
    Corners c;
    if (!askPoint(Message::AskFirstOfSolid, c[0], {.layPlane = true}).isGiven())
        return;
    const double elevation = c[0].z; // of all of them
    const auto askCorner = [&](unsigned question, int corner, const CurveMaker& make = {}) {
        const Answer answer =
            askPoint(question, c[corner], {.from = c[corner - 1], .preview = make, .leavesPlane = false});
        // Done whatever the answer was, because solid reads the height from corner 0, and a corner
        // at another height would not fit that plane.
        c[corner].z = elevation;
        return answer;
    };
    if (!askCorner(Message::AskSecondOfSolid, 1).isGiven())
        return;
    for (;;) {
        const auto triangle = [&] { return solid({c[0], c[1], c[2], c[2]}); };
        // The third corner starts on the second, so the preview does not begin with a corner left
        // over from the area before.
        c[2] = c[1];
        if (!askCorner(Message::AskThirdOfSolid, 2, triangle).isGiven())
            return;
        c[3] = c[2];
        const Answer fourth = askCorner(Message::AskFourthOfSolid, 3, [&] { return solid(c); });
        // Enter makes a triangle: the third corner is stored twice, over whatever the question
        // left in the fourth.
        if (fourth.isNothing())
            c[3] = c[2];
        else if (!fourth.isGiven())
            return;
        addToDrawing(solid(c));
        // The far side becomes the near side of the next area. After a triangle both corners are
        // the same point, so the next area starts from a tip.
        c[0] = c[2];
        c[1] = c[3];
    }
}

void draw3dFaces()
{
    Corners c;
    unsigned hidden = 0; // bit n: the edge from corner n to the next
    const auto askCorner = [&](unsigned question, int corner, const CurveMaker& make = {}) {
        const auto from = corner ? std::optional(c[corner - 1]) : std::nullopt;
        for (;;) {
            const Answer answer =
                askPoint(question, c[corner], {.from = from, .preview = make, .layPlane = !from});
            if (!answer.is(L"Invisible"))
                return answer;
            // The word hides the edge that starts at the corner being asked for. The question then
            // comes again, since the corner itself is still needed.
            hidden |= 1u << corner;
        }
    };
    if (!askCorner(Message::AskFirstOfFace, 0).isGiven() || !askCorner(Message::AskSecondOfFace, 1).isGiven())
        return;
    for (;;) {
        c[2] = c[1];
        const auto triangle = [&] { return face({c[0], c[1], c[2], c[2]}, hidden); };
        if (!askCorner(Message::AskThirdOfFace, 2, triangle).isGiven())
            return;
        c[3] = c[2];
        const Answer fourth = askCorner(Message::AskFourthOfFace, 3, [&] { return face(c, hidden); });
        if (fourth.isNothing()) {
            c[3] = c[2];
            // With corners 2 and 3 in one place, edge 2 has no length, and the side back to corner
            // 0 is edge 3. So 4 becomes 12.
            hidden |= hidden >> 2 & 1 ? 8 : 0; // a triangle's third edge counts as both
        } else if (!fourth.isGiven())
            return;
        addToDrawing(face(c, hidden));
        c[0] = c[2];
        c[1] = c[3];
        // Edge 2 of this face is edge 0 of the next, so its bit moves down: 4 becomes 1.
        hidden = (hidden >> 2 & 1) | (hidden & 2);
    }
}
