/*
 * Draws regular polygons and filled rings as closed polylines. Each command asks for its sizes,
 * keeps them in system variables as the next defaults, and builds the figure in a small function
 * that serves both as the preview and as the final result. That function reads the variables which
 * the questions fill in, so what is added matches what was shown. Polygons and rings alike end in
 * closedPolyline.
 */
#include "drawing/figures.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "variables/system_variables.h"

std::unique_ptr<ZrDbPolyline> closedPolyline(const std::vector<LocalPoint>& points, double bulge)
{
    auto made = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(points.size()));
    made->setNormal(planeNormal());
    // The first point gives the height and the vertices take only x and y, so the list must not be
    // empty and its points should be level.
    made->setElevation(points.front().z);
    made->setThickness(activeHeader()->thickness());
    // Closing adds a segment from the last vertex to the first, which takes the last vertex's
    // bulge. That is why the last vertex gets one too.
    for (unsigned i = 0; i < points.size(); ++i)
        made->addVertexAt(i, {points[i].x, points[i].y}, bulge, 0, 0);
    made->setClosed(true);
    return made;
}

namespace
{
// Turns counter-clockwise about the Z axis: (1, 0) by a quarter turn gives (0, 1). The height
// stays as it was.
LocalVector turned(const LocalVector& way, double angle)
{
    const double c = std::cos(angle), s = std::sin(angle);
    return {way.x * c - way.y * s, way.x * s + way.y * c, way.z};
}

std::unique_ptr<ZrDbEntity> polygon(const LocalPoint& centre, const LocalVector& corner, int sides)
{
    // Without a size there is nothing to show, and addToDrawing ignores a null.
    if (corner.isZeroLength())
        return nullptr;
    std::vector<LocalPoint> points;
    for (int i = 0; i < sides; ++i)
        points.push_back(centre + turned(corner, 2 * M_PI * i / sides));
    return closedPolyline(points);
}

void polygonOnEdge(int sides)
{
    LocalPoint first, second;
    if (!askPoint(Message::FirstEndOfEdge, first, {.layPlane = true}).isGiven())
        return;
    // Until the second end is known the edge has no length, so polygon returns null for the
    // preview.
    second = first;
    const auto made = [&] {
        const LocalVector half = (second - first) / 2;
        // The centre lies to the left of the edge, half its length divided by tan(pi / sides)
        // away. For a square on (0, 0) to (2, 0) that is 1, which gives (1, 1).
        const LocalPoint centre = first + half + turned(half, M_PI / 2) / std::tan(M_PI / sides);
        return polygon(centre, first - centre, sides);
    };
    if (askPoint(Message::SecondEndOfEdge, second, {.from = first, .preview = made, .isElsewhere = true})
            .isGiven())
        addToDrawing(made());
}

struct LastPolygon {
    bool isOutside = false; // its edges touch the circle
};

// Corners on the circle, or edges that touch it: one comes to the point that tells the radius. A typed one
// puts the lowest edge level, as the grid is.
void polygonRoundCentre(int sides, const LocalPoint& centre)
{
    bool& isOutside = GetDocGlobals()->part<LastPolygon>().isOutside;
    const Answer kind =
        askWord(Message::AskPolygonKind, {.byDefault = isOutside ? L"Circumscribed" : L"Inscribed"});
    if (!kind.isOption())
        return;
    // Stored in the document's globals before the radius is asked for, so the choice stays the
    // default even if the radius is not given.
    isOutside = kind.is(L"Circumscribed");
    // Corners lie farther out than the points where the edges touch: for a square round a circle
    // of radius 1 they are at 1 / cos(45°), about 1.414.
    const double half = M_PI / sides, stretch = isOutside ? 1 / std::cos(half) : 1;
    double radius = 0;
    LocalVector way;
    const auto made = [&] {
        // For a hexagon and no snap angle the first corner is at -120° and the next at -60°, so
        // the edge between them is level. With a pointed radius, half a step back puts the middle
        // of an edge on the point.
        const double first = way.isZeroLength() ? angleInPlane(getSysVarReal(L"SNAPANG")) - M_PI / 2 - half
                                                : angleOf(way) - (isOutside ? half : 0);
        return polygon(centre, directionAt(first) * (radius * stretch), sides);
    };
    if (askDistance(Message::AskPolygonRadius, radius,
                    {.notZero = true,
                     .notNegative = true,
                     .from = centre,
                     .preview = made,
                     .way = &way,
                     .lies = LengthLies::InPlane,
                     .leavesPlane = false})
            .isGiven())
        addToDrawing(made());
}
} // namespace

void polygonCmd()
{
    int sides = 0;
    if (!askInteger(Message::AskSides, sides,
                    {.byDefault = getSysVarInt(L"POLYSIDES"), .least = 3, .most = 1024})
             .isGiven())
        return;
    // The limits of 3 to 1024 keep pi / sides between 0 and 60°, where the divisions by its
    // tangent and cosine work.
    setSysVarInt(L"POLYSIDES", sides);
    LocalPoint centre;
    const Answer place = askPoint(Message::AskPolygonCentre, centre, {.layPlane = true});
    if (place.is(L"Edge"))
        polygonOnEdge(sides);
    else if (place.isGiven())
        polygonRoundCentre(sides, centre);
}

// Two half circles whose width fills the ring, one after another.
void donutCmd()
{
    const auto askDiameter = [](unsigned message, const wchar_t* variable, bool notZero) {
        double value = 0;
        const Answer answer =
            askDistance(message, value,
                        {.byDefault = getSysVarReal(variable, 1), .notZero = notZero, .notNegative = true});
        if (answer.isGiven())
            setSysVarReal(variable, value);
        return answer.isGiven();
    };
    if (!askDiameter(Message::AskInsideDiameter, L"DONUTID", false) ||
        !askDiameter(Message::AskOutsideDiameter, L"DONUTOD", true))
        return;
    // The two diameters may come in either order: the smaller one becomes the hole, and both are
    // stored again that way.
    const auto [inside, outside] = std::minmax({getSysVarReal(L"DONUTID"), getSysVarReal(L"DONUTOD")});
    setSysVarReal(L"DONUTID", inside);
    setSysVarReal(L"DONUTOD", outside);
    // The line runs midway between the two circles. Diameters 2 and 4 give width 1 on radius 1.5,
    // which covers 1 to 2. An inside of 0 fills the whole disc.
    const double width = (outside - inside) / 2;
    const LocalVector radius((outside + inside) / 4, 0, 0);
    LocalPoint centre;
    const auto ring = [&] {
        auto made = closedPolyline({centre - radius, centre + radius}, 1);
        made->setConstantWidth(width);
        return made;
    };
    while (askPoint(Message::AskDonutCentre, centre, {.preview = ring, .layPlane = true}).isGiven())
        addToDrawing(ring());
}
