// FILLET and CHAMFER between two lines: each keeps the part on which it was picked.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/append.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/trim_commands.h"
#include "variables/system_variables.h"

namespace
{
// One picked line as seen from the corner. outwards has unit length, so dot products with it are
// distances along the line.
struct Side {
    ZrDbObjectId entity;
    ZrGePoint3d kept;      // the end that stays, local
    ZrGeVector3d outwards; // from the corner along what stays
    bool keepsStart = false;
};

struct Corner {
    Side sides[2];
    ZrGePoint3d point; // where both lines meet
};

ZrGePoint3d inPlane(ZrGePoint3d world)
{
    cvwtl(world.data(), world.data());
    return world;
}

// Works in local coordinates and looks at x and y to find where the endless lines cross; the
// crossing may lie outside both segments.
bool findCorner(const EntityPick (&picks)[2], const ZrDbLine* const (&lines)[2], Corner& corner)
{
    const ZrGePoint3d a = inPlane(lines[0]->startPoint()), b = inPlane(lines[1]->startPoint());
    const ZrGeVector3d u = inPlane(lines[0]->endPoint()) - a, v = inPlane(lines[1]->endPoint()) - b;
    const double area = u.x * v.y - u.y * v.x;
    // area is the product of both lengths and the sine of the angle between them. Scaling the
    // limit by the lengths makes it a test of the angle alone; a line without length fails too.
    if (std::abs(area) <= 1e-12 * u.length() * v.length())
        return false;
    // With a = (0,0), u = (4,0), b = (2,1) and v = (0,3), area is 12 and the factor 6 / 12, so the
    // corner is (2,0).
    corner.point = a + u * (((b.x - a.x) * v.y - (b.y - a.y) * v.x) / area);
    for (int i = 0; i < 2; ++i) {
        Side& side = corner.sides[i];
        const ZrGePoint3d start = inPlane(lines[i]->startPoint()), end = inPlane(lines[i]->endPoint());
        const ZrGeVector3d way = (end - start).normal();
        // Negative if the pick lies on the start's side of the corner. On a line from (0,0) to
        // (4,0) with the corner at (2,0), a pick at (1,0) gives -1: the start stays and outwards
        // is (-1,0).
        const double pick = (picks[i].point - corner.point).dotProduct(way);
        side.entity = picks[i].entry.entity;
        side.keepsStart = pick < 0;
        side.kept = side.keepsStart ? start : end;
        side.outwards = side.keepsStart ? -way : way;
    }
    return true;
}

// The line ends so far from the corner. False: nothing would be left of it.
bool mayEnd(const Corner& corner, int i, double distance)
{
    const Side& side = corner.sides[i];
    return (side.kept - corner.point).dotProduct(side.outwards) > distance;
}

// Moves the end that isn't kept, which also lengthens a line that stopped before the corner. Call
// mayEnd for both sides first, as this changes the drawing.
ZrGePoint3d shorten(const Corner& corner, int i, double distance)
{
    const Side& side = corner.sides[i];
    const ZrGePoint3d end = corner.point + side.outwards * distance;
    if (const ZrDbObjectPointer<ZrDbLine> line(side.entity, ZrDb::kForWrite); line)
        side.keepsStart ? line->setEndPoint(inWorld(end)) : line->setStartPoint(inWorld(end));
    return end;
}

// Looks like the first line.
void add(std::unique_ptr<ZrDbEntity> piece, const Corner& corner)
{
    if (const ZrDbObjectPointer<ZrDbEntity> first(corner.sides[0].entity); first)
        piece->setPropertiesFrom(first);
    // release() gives up ownership here, so piece must not be used afterwards.
    apndrZrDbEntity(piece.release());
}

bool round(const Corner& corner, double radius)
{
    const ZrGeVector3d &a = corner.sides[0].outwards, &b = corner.sides[1].outwards;
    // Rounding can push the product slightly past 1, where acos would give NaN; hence the clamp.
    const double half = std::acos(std::clamp(a.dotProduct(b), -1.0, 1.0)) / 2;
    // From the corner to where the arc touches each line. At a right angle tan(half) is 1, so
    // radius 5 takes 5 off each line and puts the centre about 7.07 away.
    const double distance = radius / std::tan(half);
    if (!mayEnd(corner, 0, distance) || !mayEnd(corner, 1, distance))
        return false;
    const ZrGePoint3d first = shorten(corner, 0, distance), second = shorten(corner, 1, distance);
    // With radius 0 both lines now end at the corner itself, and no arc is needed.
    if (radius == 0)
        return true;
    const ZrGePoint3d centre = corner.point + (a + b).normal() * (radius / std::sin(half));
    const ZrGeVector3d from = first - centre, to = second - centre;
    // The arc runs counterclockwise from start to end. If the second point lies clockwise of the
    // first, the angles are swapped, or the long way round would be drawn.
    const bool isForwards = from.x * to.y - from.y * to.x > 0;
    double start = std::atan2(from.y, from.x), end = std::atan2(to.y, to.x);
    if (!isForwards)
        std::swap(start, end);
    add(std::make_unique<ZrDbArc>(inWorld(centre), inWorld(ZrGeVector3d::kZAxis), radius, start, end),
        corner);
    return true;
}

bool cut(const Corner& corner, double first, double second)
{
    if (!mayEnd(corner, 0, first) || !mayEnd(corner, 1, second))
        return false;
    const ZrGePoint3d from = shorten(corner, 0, first), to = shorten(corner, 1, second);
    // Two distances of 0 bring both ends to the corner, which leaves no room for a line between
    // them.
    if (from.distanceTo(to) > 0)
        add(std::make_unique<ZrDbLine>(inWorld(from), inWorld(to)), corner);
    return true;
}

bool askValue(unsigned question, const wchar_t* variable)
{
    double value = getSysVarReal(variable, 0);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
    input.prompt(ZrString::format(rcCoreMsg(question), value));
    const int status = input.GetDistance(&value);
    if (status == UDStatus::Value)
        setSysVarReal(variable, value);
    // Enter counts as success and leaves the variable as it is; any other status stops the
    // command.
    return status == UDStatus::Value || status == UDStatus::Null;
}

// The frame of both commands: askSettings runs after each keyword at the first pick, and make
// changes the lines once the corner is known. make returns false before changing anything if a
// line is too short.
template <class Settings, class Make>
void makeCorner(unsigned question, unsigned keywords, const Settings& askSettings, const Make& make)
{
    EntityPick picks[2];
    std::unique_ptr<ZrDbCurve> curves[2];
    for (int keyword = 1; keyword > 0;) {
        if (!pickCurve(question, picks[0], curves[0], &keyword, rcCoreMsg(keywords)))
            return;
        if (keyword > 0 && !askSettings())
            return;
    }
    if (!curves[0] || !pickCurve(Message::AskSecondCorner, picks[1], curves[1]))
        return;
    const ZrDbLine* const lines[] = {ZrDbLine::cast(curves[0].get()), ZrDbLine::cast(curves[1].get())};
    Corner corner;
    if (!lines[0] || !lines[1])
        say(Message::OnlyLines);
    else if (!findCorner(picks, lines, corner) || !make(corner))
        say(Message::NoSuchCorner);
}
} // namespace

void filletCmd()
{
    makeCorner(
        Message::AskFirstCorner, Message::RadiusKeyword,
        [] { return askValue(Message::AskFilletRadius, L"FILLETRAD"); },
        [](const Corner& corner) { return round(corner, getSysVarReal(L"FILLETRAD", 0)); });
}

void chamferCmd()
{
    makeCorner(
        Message::AskFirstChamfer, Message::DistanceKeyword,
        [] {
            // The second distance is asked only if the first wasn't cancelled; a first one already
            // given stays stored.
            return askValue(Message::AskFirstDistance, L"CHAMFERA") &&
                   askValue(Message::AskSecondDistance, L"CHAMFERB");
        },
        [](const Corner& corner) {
            return cut(corner, getSysVarReal(L"CHAMFERA", 0), getSysVarReal(L"CHAMFERB", 0));
        });
}
