// SOLID and 3DFACE: strips of areas with four corners, each from the last two corners of the one before.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/codes.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbSolid.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"

namespace
{
using Corners = std::array<ZrGePoint3d, 4>;

std::unique_ptr<ZrDbEntity> solid(const Corners& corners)
{
    auto made = std::make_unique<ZrDbSolid>();
    made->setNormal(planeNormal());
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
    for (int edge = 0; edge < 4; ++edge)
        made->showEdge(edge, !(hiddenEdges >> edge & 1));
    return made;
}
} // namespace

void drawSolids()
{
    Corners c;
    if (askFirstPoint(rcCoreMsg(Message::AskFirstOfSolid), c[0]) != UDStatus::Value)
        return;
    const double elevation = c[0].z; // of all of them
    const auto askCorner = [&](unsigned question, int corner, const CurveMaker& make = {}) {
        const int status = askPoint(rcCoreMsg(question), c[corner], nullptr, make, &c[corner - 1]);
        c[corner].z = elevation;
        return status;
    };
    if (askCorner(Message::AskSecondOfSolid, 1) != UDStatus::Value)
        return;
    for (;;) {
        const auto triangle = [&] { return solid({c[0], c[1], c[2], c[2]}); };
        c[2] = c[1];
        if (askCorner(Message::AskThirdOfSolid, 2, triangle) != UDStatus::Value)
            return;
        c[3] = c[2];
        const int status = askCorner(Message::AskFourthOfSolid, 3, [&] { return solid(c); });
        if (status == UDStatus::Null)
            c[3] = c[2];
        else if (status != UDStatus::Value)
            return;
        addToDrawing(solid(c));
        c[0] = c[2];
        c[1] = c[3];
    }
}

void draw3dFaces()
{
    constexpr int invisible = 1; // the keyword
    Corners c;
    unsigned hidden = 0; // bit n: the edge from corner n to the next
    const auto askCorner = [&](unsigned question, int corner, const CurveMaker& make = {}) {
        const ZrGePoint3d* const from = corner ? &c[corner - 1] : nullptr;
        for (;;) {
            const int status =
                askPoint(rcCoreMsg(question), c[corner], rcCoreMsg(Message::InvisibleKeyword), make, from);
            if (status != invisible)
                return status;
            hidden |= 1u << corner;
        }
    };
    if (askCorner(Message::AskFirstOfFace, 0) != UDStatus::Value ||
        askCorner(Message::AskSecondOfFace, 1) != UDStatus::Value)
        return;
    for (;;) {
        c[2] = c[1];
        const auto triangle = [&] { return face({c[0], c[1], c[2], c[2]}, hidden); };
        if (askCorner(Message::AskThirdOfFace, 2, triangle) != UDStatus::Value)
            return;
        c[3] = c[2];
        const int status = askCorner(Message::AskFourthOfFace, 3, [&] { return face(c, hidden); });
        if (status == UDStatus::Null) {
            c[3] = c[2];
            hidden |= hidden >> 2 & 1 ? 8 : 0; // a triangle's third edge counts as both
        } else if (status != UDStatus::Value)
            return;
        addToDrawing(face(c, hidden));
        c[0] = c[2];
        c[1] = c[3];
        hidden = (hidden >> 2 & 1) | (hidden & 2);
    }
}
