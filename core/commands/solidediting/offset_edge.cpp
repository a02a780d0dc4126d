// OFFSETEDGE: a curve that runs beside the border of a flat face.
#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "input/keyword_question.h"
#include "input/ZrEdOsnapDisabler.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/kept_size.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/solid_commands.h"
#include "trimming/OffsetOrientation.h"

namespace
{
using Edges = zr::FaceCurves;

bool isRound = false; // corners; these stay from one run to the next
double lastDistance = 0;

ZrString cornerName()
{
    return rcCoreMsg(isRound ? Message::RoundCorners : Message::SharpCorners);
}

// What a polyline can't hold becomes one spline.
Curve splineOf(const Edges& edges, const ZrGeVector3d& normal)
{
    const double tolerance = ZrGeContext::gTol.equalPoint();
    ZrGeNurbCurve3d whole = ZrGeNurbCurve3d::fromCurve(*edges.front());
    std::vector<bool> isTaken(edges.size());
    isTaken[0] = true;
    for (std::size_t round = 1; round < edges.size(); ++round)
        for (std::size_t i = 1; i < edges.size(); ++i) {
            ZrGeNurbCurve3d piece = ZrGeNurbCurve3d::fromCurve(*edges[i]);
            if (!isTaken[i])
                isTaken[i] = whole.join(piece, tolerance) || (piece.reverse(), whole.join(piece, tolerance));
        }
    return std::ranges::all_of(isTaken, std::identity()) ? curveOf(whole, &normal) : nullptr;
}

Curve joined(const Edges& edges, const ZrGeVector3d& normal)
{
    std::vector<Curve> curves = curvesOf(edges, &normal);
    if (curves.size() < 2)
        return curves.empty() ? nullptr : std::move(curves.front());
    Curve polyline = polylineOf(curves);
    return polyline ? std::move(polyline) : splineOf(edges, normal);
}

// One for each border: the outer one, and those of holes. Bent faces have none.
std::vector<Curve> bordersOf(const zr::Shape& shape, int number)
{
    const zr::ShapeTables& tables = shape.tables();
    const zr::ShapeTables::Face& face = tables.faces[static_cast<std::size_t>(number)];
    const zr::Form& surface = tables.surfaces[static_cast<std::size_t>(face.surface)];
    std::vector<Curve> borders;
    if (surface.kind != zr::Form::Plane)
        return borders;
    const ZrGeVector3d normal(surface.numbers[3], surface.numbers[4], surface.numbers[5]);
    for (const auto& loop : face.loops) {
        Edges edges;
        for (const zr::ShapeTables::Use& use : loop)
            if (auto edge = shape.edgeCurve(use.edge))
                edges.push_back(std::move(edge));
        if (Curve border = joined(edges, face.isReversed ? -normal : normal))
            borders.push_back(std::move(border));
    }
    return borders;
}

class BesideFace
{
public:
    BesideFace(const zr::Shape& shape, int face) : m_borders(bordersOf(shape, face)) {}

    bool isPossible() const
    {
        return !m_borders.empty() &&
               OffsetOrientation(*m_borders.front()).fit() == OffsetOrientation::Fit::Good;
    }
    // On the point's side of the border that is nearest to it; through the point, unless the distance is
    // given. Null: there is none.
    Curve through(const ZrGePoint3d& point, const double* distance = nullptr) const
    {
        const ZrDbCurve* nearest = nullptr;
        double offset = INFINITY;
        for (const Curve& border : m_borders) {
            const OffsetOrientation sides(*border);
            const double here = sides.signedDistanceTo(sides.inPlane(point));
            if (std::abs(here) < std::abs(offset)) {
                offset = here;
                nearest = border.get();
            }
        }
        if (!nearest || offset == 0)
            return nullptr;
        ZrArray<void*> made;
        nearest->getOffsetCurves(distance ? std::copysign(*distance, offset) : offset, made,
                                 isRound ? ZrGe::kFillet : ZrGe::kExtend);
        std::vector<Curve> curves;
        for (void* const each : made)
            curves.emplace_back(ZrDbCurve::cast(static_cast<ZrDbEntity*>(each)));
        return curves.empty() ? nullptr : std::move(curves.front());
    }

private:
    std::vector<Curve> m_borders;
};

int askSide(const BesideFace& face, unsigned question, const wchar_t* keywords, const double* distance,
            Curve& curve)
{
    ZrGePoint3d point;
    const int answer = askPoint(rcCoreMsg(question), point, keywords,
                                [&] { return face.through(inWorld(point), distance); });
    if (answer == UDStatus::Value)
        curve = face.through(inWorld(point), distance);
    return answer;
}

int askAtDistance(const BesideFace& face, Curve& curve)
{
    if (!askSizeAnew(Message::AskEdgeOffset, lastDistance))
        return UDStatus::Cancelled;
    return askSide(face, Message::AskEdgeSide, nullptr, &lastDistance, curve);
}

void askCorner()
{
    constexpr int round = 1;
    const int answer = askKeyword(ZrString::format(rcCoreMsg(Message::AskEdgeCorner), cornerName()),
                                  Message::EdgeCornerKeywords);
    if (answer > 0)
        isRound = answer == round;
}

// False: the command ends.
bool offsetFrom(const BesideFace& face)
{
    constexpr int distance = 1, corner = 2;
    for (;;) {
        Curve curve;
        int answer =
            askSide(face, Message::AskThroughPoint, rcCoreMsg(Message::ThroughPointKeywords), nullptr, curve);
        if (answer == corner) {
            askCorner();
            continue;
        }
        if (answer == distance)
            answer = askAtDistance(face, curve);
        if (answer != UDStatus::Value)
            return false;
        if (!curve || !addToDrawing(std::move(curve)))
            say(Message::NoSuchEdgeOffset);
        return true;
    }
}
} // namespace

void offsetEdgeCmd()
{
    say(Message::EdgeCornersNow, cornerName());
    const ZrEdOsnapDisabler clicksStayWhereTheyAre;
    PickedPart part;
    while (pickFace(rcCoreMsg(Message::AskFlatFace), nullptr, part, FacesOf::SurfacesToo) ==
           UDStatus::Value) {
        const zr::SharedShape shape = part.number < 0 ? nullptr : shapeOfAny(part.solid);
        if (!shape)
            continue;
        const BesideFace face(*shape, part.number);
        if (!face.isPossible())
            say(Message::NoSuchEdgeOffset);
        else if (!offsetFrom(face))
            return;
    }
}
