#include "transform/doubled_objects.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbText.h"
#include "geometry/rounding.h"
#include "selected/SSet.h"
#include "transform/message_names.h"

namespace
{

bool isSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= zr::roundingOnCurves(other);
}

// What lies on another thing has it at the same place, whichever way round either was drawn.
std::optional<ZrGePoint3d> placeOf(const ZrDbCurve& curve)
{
    double start = 0, end = 0;
    if (curve.paramRange(start, end) != Zorv::eOk || !std::isfinite(end - start))
        return std::nullopt;
    ZrGePoint3d place;
    if (!curve.isClosed())
        return curve.pointAt((start + end) / 2, place) == Zorv::eOk ? std::optional(place) : std::nullopt;
    constexpr int ofRound = 8;
    const double sides = std::round(end - start); // polylines count by them
    const int samples = ZrDbPolyline::cast(&curve) && sides >= 1 ? static_cast<int>(sides) : ofRound;
    ZrGeVector3d sum;
    for (int i = 0; i < samples; ++i) {
        if (curve.pointAt(start + (end - start) * i / samples, place) != Zorv::eOk)
            return std::nullopt;
        sum += place.asVector();
    }
    return ZrGePoint3d() + sum / samples;
}

// Symbols and texts at the same place look the same, or nearly so.
std::optional<ZrGePoint3d> placeOf(const ZrDbEntity& entity)
{
    if (const auto* const curve = ZrDbCurve::cast(&entity))
        return placeOf(*curve);
    ZrDbExtents extents;
    if (!(ZrDbBlockReference::cast(&entity) || ZrDbText::cast(&entity) || ZrDbMText::cast(&entity)) ||
        entity.getGeomExtents(extents) != Zorv::eOk)
        return std::nullopt;
    return extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2;
}

bool liesOn(const ZrDbCurve& curve, const ZrGeMatrix3d& toCopy, const ZrDbCurve& other)
{
    constexpr int samples = 8;
    double start = 0, end = 0;
    if (curve.paramRange(start, end) != Zorv::eOk)
        return false;
    for (int i = 0; i <= samples; ++i) {
        ZrGePoint3d place, closest;
        if (curve.pointAt(start + (end - start) * i / samples, place) != Zorv::eOk ||
            other.getClosestPointTo(toCopy * place, closest) != Zorv::eOk || !isSame(toCopy * place, closest))
            return false;
    }
    return true;
}

bool areAlike(const ZrDbEntity& copied, const ZrGeMatrix3d& toCopy, const ZrDbEntity& other)
{
    const auto *const curve = ZrDbCurve::cast(&copied), *const there = ZrDbCurve::cast(&other);
    if (curve && there)
        return liesOn(*curve, toCopy, *there) && liesOn(*there, toCopy.inverse(), *curve);
    const auto *const symbol = ZrDbBlockReference::cast(&copied), *const symbolThere =
                                                                      ZrDbBlockReference::cast(&other);
    return copied.isA() == other.isA() &&
           (!symbol || !symbolThere || symbol->blockTableRecord() == symbolThere->blockTableRecord());
}

// Things stand in rows and columns; along this slant way each has a place of its own.
double alongSlant(const ZrGePoint3d& place)
{
    return place.asVector().dotProduct({0.6180, 0.7321, 0.2868});
}

struct Placed {
    ZrGePoint3d place;
    ZrDbObjectId object;
    bool isDoubled = false;
};

std::vector<Placed> placesOf(const SSet& objects)
{
    std::vector<Placed> placed;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (const std::optional<ZrGePoint3d> place = entity ? placeOf(*entity) : std::nullopt)
            placed.push_back({*place, each.entity});
    }
    std::ranges::sort(placed, {}, [](const Placed& each) { return alongSlant(each.place); });
    return placed;
}

void markWhereCopyLies(const Placed& copied, const ZrGeMatrix3d& toCopy, std::vector<Placed>& all)
{
    const ZrGePoint3d place = toCopy * copied.place;
    const double nearness = zr::roundingOnCurves(place);
    const auto along = [](const Placed& each) { return alongSlant(each.place); };
    for (auto at = std::ranges::lower_bound(all, alongSlant(place) - nearness, {}, along);
         at != all.end() && along(*at) <= alongSlant(place) + nearness; ++at) {
        if (at->isDoubled || !isSame(at->place, place))
            continue;
        const ZrDbObjectPointer<ZrDbEntity> entity(copied.object), there(at->object);
        at->isDoubled = entity && there && areAlike(*entity, toCopy, *there);
    }
}

} // namespace

void tellOfDoubled(const SSet& objects, const std::vector<ZrGeMatrix3d>& toCopies)
{
    std::vector<Placed> placed = placesOf(objects);
    for (const ZrGeMatrix3d& toCopy : toCopies)
        for (const Placed& each : placed)
            markWhereCopyLies(each, toCopy, placed);
    if (const auto count = std::ranges::count_if(placed, &Placed::isDoubled))
        sayLoss(Message::CopiesLieOnOriginals, static_cast<int>(count));
}
