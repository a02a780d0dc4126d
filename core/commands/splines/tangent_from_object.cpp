#include "splines/tangent_from_object.h"

#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/extensions.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "splines/message_names.h"
#include "splines/ZrGetTangentPE.h"

ZR_RX_QUEUED_CLASS(ZrGetTangentPE, L"ZrRxObject", nullptr)

namespace
{
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Null: there is none.
const ZrGeCurve3d* nearestEdge(const Edges& edges, const ZrGePoint3d& place)
{
    const ZrGeCurve3d* nearest = nullptr;
    double least = HUGE_VAL;
    for (const auto& edge : edges)
        if (const double distance = edge->distanceTo(place); distance < least) {
            least = distance;
            nearest = edge.get();
        }
    return nearest;
}

// Segments of a polyline are edges of their own: a corner has the direction of the one that was picked.
Edges piecesOf(const ZrDbEntity& entity)
{
    Edges edges, pieces;
    entity.getEdges(edges);
    for (auto& edge : edges) {
        ZrArray<ZrGeCurve3d*> parts;
        ZrArray<int> isNew;
        if (!edge->explode(parts, isNew)) {
            pieces.push_back(std::move(edge));
            continue;
        }
        for (int i = 0; i < parts.length(); ++i)
            pieces.emplace_back(isNew[i] ? parts[i] : parts[i]->copy());
    }
    return pieces;
}

// The shorter way round on a closed one.
bool liesAhead(const ZrGeCurve3d& curve, double from, double to)
{
    if (!curve.isClosed())
        return to >= from;
    const double whole = curve.length();
    const double way =
        curve.length(curve.interval().lowerBound(), to) - curve.length(curve.interval().lowerBound(), from);
    return std::fmod(way + whole, whole) <= whole / 2;
}

ZrGeVector3d squareTo(const ZrGeVector3d& tangent, const ZrGeCurve3d& curve)
{
    ZrGeLine3d line;
    ZrGePlane plane;
    const bool isStraight = curve.isLinear(line);
    ZrGeVector3d normal = inWorld(localUp);
    if (!isStraight && curve.isPlanar(plane))
        normal = plane.normal();
    const ZrGeVector3d square = normal.crossProduct(tangent);
    return square.isZeroLength() ? tangent.perpVector() : square;
}
} // namespace

int getTangentFromEntity(ZrDbObjectId object, const ZrGePoint3d& snapPoint, bool isStart,
                         bool isPerpendicular, const ZrGePoint3d& basePoint, ZrGeVector3d& tangent)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    if (!entity)
        return TangentStatus::NotOpened;
    if (auto* const own = extensionOf<ZrGetTangentPE>(object);
        own && own->getTangent(*entity, snapPoint, isStart, isPerpendicular, basePoint, tangent) == Zorv::eOk)
        return TangentStatus::Found;
    const Edges edges = ZrDbBlockReference::cast(entity) ? Edges() : piecesOf(*entity);
    const ZrGeCurve3d* const edge = nearestEdge(edges, snapPoint);
    double base = 0, snapped = 0;
    ZrGeVector3d along;
    if (edge) {
        edge->closestPointTo(basePoint, base);
        edge->closestPointTo(snapPoint, snapped);
        along = edge->derivative(base, 1);
    }
    if (along.isZeroLength()) {
        say(Message::NoTangentThere);
        return TangentStatus::NoTangent;
    }
    tangent = (isPerpendicular ? squareTo(along, *edge) : along).normal();
    const bool leadsThere =
        isPerpendicular ? tangent.dotProduct(snapPoint - basePoint) >= 0 : liesAhead(*edge, base, snapped);
    if (leadsThere == isStart)
        tangent.negate();
    return TangentStatus::Found;
}
