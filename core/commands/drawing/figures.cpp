#include "drawing/figures.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/number_question.h"
#include "variables/system_variables.h"

namespace
{
std::unique_ptr<ZrDbPolyline> closedPolyline(const std::vector<ZrGePoint3d>& points, double bulge = 0)
{
    auto made = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(points.size()));
    made->setNormal(planeNormal());
    made->setElevation(points.front().z);
    made->setThickness(activeHeader()->thickness());
    for (unsigned i = 0; i < points.size(); ++i)
        made->addVertexAt(i, {points[i].x, points[i].y}, bulge, 0, 0);
    made->setPlinegen(activeHeader()->plinegen());
    made->setClosed(true);
    return made;
}

ZrGeVector3d turned(const ZrGeVector3d& way, double angle)
{
    const double c = std::cos(angle), s = std::sin(angle);
    return {way.x * c - way.y * s, way.x * s + way.y * c, way.z};
}

std::unique_ptr<ZrDbEntity> polygon(const ZrGePoint3d& centre, const ZrGeVector3d& corner, int sides)
{
    if (corner.isZeroLength())
        return nullptr;
    std::vector<ZrGePoint3d> points;
    for (int i = 0; i < sides; ++i)
        points.push_back(centre + turned(corner, 2 * M_PI * i / sides));
    return closedPolyline(points);
}

void polygonOnEdge(int sides)
{
    ZrGePoint3d first, second;
    if (askFirstPoint(rcCoreMsg(Message::FirstEndOfEdge), first) != UDStatus::Value)
        return;
    second = first;
    const auto made = [&] {
        const ZrGeVector3d half = (second - first) / 2;
        const ZrGePoint3d centre = first + half + turned(half, M_PI / 2) / std::tan(M_PI / sides);
        return polygon(centre, first - centre, sides);
    };
    if (askOtherPoint(rcCoreMsg(Message::SecondEndOfEdge), second, first, nullptr, made) == UDStatus::Value)
        addToDrawing(made());
}

struct LastPolygon {
    bool isOutside = false; // its edges touch the circle
};

// Corners on the circle, or edges that touch it: one comes to the point that tells the radius. A typed one
// puts the lowest edge level, as the grid is.
void polygonRoundCentre(int sides, const ZrGePoint3d& centre)
{
    enum Option { Inscribed = 1, Circumscribed };
    bool& isOutside = GetDocGlobals()->part<LastPolygon>().isOutside;
    const int kind = askKeyword(isOutside ? Message::AskPolygonKindOutside : Message::AskPolygonKind,
                                Message::PolygonKeywords);
    if (kind != UDStatus::Null && kind != Inscribed && kind != Circumscribed)
        return;
    if (kind > 0)
        isOutside = kind == Circumscribed;
    const double half = M_PI / sides, stretch = isOutside ? 1 / std::cos(half) : 1;
    double radius = 0;
    ZrGeVector3d way;
    const auto made = [&] {
        const double first = way.isZeroLength() ? angleInPlane(getSysVarReal(L"SNAPANG", 0)) - M_PI / 2 - half
                                                : angleOf(way) - (isOutside ? half : 0);
        return polygon(centre, ZrGeVector3d(std::cos(first), std::sin(first), 0) * (radius * stretch), sides);
    };
    if (askReach(rcCoreMsg(Message::AskPolygonRadius), radius, way, made, centre) == UDStatus::Value)
        addToDrawing(made());
}
} // namespace

void polygonCmd()
{
    constexpr int leastSides = 3, mostSides = 1024, edge = 1;
    int sides = getSysVarInt(L"POLYSIDES", 4);
    if (!askNumber(Message::AskSides, sides, leastSides, mostSides))
        return;
    setSysVarInt(L"POLYSIDES", sides);
    ZrGePoint3d centre;
    const int place =
        askFirstPoint(rcCoreMsg(Message::AskPolygonCentre), centre, rcCoreMsg(Message::EdgeKeyword));
    if (place == edge)
        polygonOnEdge(sides);
    else if (place == UDStatus::Value)
        polygonRoundCentre(sides, centre);
}

// Two half circles whose width fills the ring, one after another.
void donutCmd()
{
    const auto askDiameter = [](unsigned message, const wchar_t* variable, int control = 0) {
        double value = getSysVarReal(variable, 1);
        CZrGetUserInput input(static_cast<int>(InputControl::AllowNull | InputControl::NotNegative) | control,
                              nullptr);
        input.prompt(ZrString::format(rcCoreMsg(message), value));
        const int status = input.GetDistance(&value);
        if (status == UDStatus::Value)
            setSysVarReal(variable, value);
        return status == UDStatus::Value || status == UDStatus::Null;
    };
    if (!askDiameter(Message::AskInsideDiameter, L"DONUTID") ||
        !askDiameter(Message::AskOutsideDiameter, L"DONUTOD", static_cast<int>(InputControl::NotZero)))
        return;
    const auto [inside, outside] =
        std::minmax({getSysVarReal(L"DONUTID", 0.5), getSysVarReal(L"DONUTOD", 1.0)});
    setSysVarReal(L"DONUTID", inside);
    setSysVarReal(L"DONUTOD", outside);
    const double width = (outside - inside) / 2;
    const ZrGeVector3d radius((outside + inside) / 4, 0, 0);
    ZrGePoint3d centre;
    const auto ring = [&] {
        auto made = closedPolyline({centre - radius, centre + radius}, 1);
        made->setConstantWidth(width);
        return made;
    };
    while (askPoint(rcCoreMsg(Message::AskDonutCentre), centre, nullptr, ring) == UDStatus::Value)
        addToDrawing(ring());
}
