#include "drawing/OpenEnd.h"

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/curves/snap_points.h"
#include "database/ZrDbEntity.h"
#include "drawing/message_names.h"
#include "geometry/curves3d.h"
#include "requests/request_bits.h"
#include "snapping/DizuDive.h"

OpenEndsAllowed::OpenEndsAllowed(unsigned also)
{
    osnpoint.deferral = SnapMode::Perpendicular | SnapMode::Tangent | also;
}
OpenEndsAllowed::~OpenEndsAllowed()
{
    osnpoint.deferral = 0;
}

OpenEnd OpenEnd::ofLastPoint(const ZrGePoint3d& world)
{
    constexpr unsigned modes = SnapMode::Perpendicular | SnapMode::Tangent;
    if (!osnpoint.deferred)
        return {nullptr, {}, 0, world};
    return {GetDocGlobals()->part<DizuDive>().openCurve(), osnpoint.entity,
            static_cast<int>(osnpoint.type & modes), world};
}

std::optional<ZrGePoint3d> OpenEnd::placeFrom(const ZrGePoint3d& other) const
{
    if (!curve)
        return pick;
    ZrArray<ZrGePoint3d> places;
    zr::snapPoints(*curve, snapMode == SnapMode::Tangent ? zr::SnapTangent : zr::SnapPerpendicular, pick,
                   other, places);
    const ZrGePoint3d* nearest = nullptr; // to where the user clicked
    for (const ZrGePoint3d& place : places)
        if (!nearest || (place - pick).length() < (*nearest - pick).length())
            nearest = &place;
    return nearest ? std::optional(*nearest) : std::nullopt;
}

// Each end in turn moves to where the other one wants it. Near a solution every round doubles the digits.
// Between two that lie equally near to a click the search would go to and fro: after a while an end stays on
// its side.
std::optional<LineEnds> lineBetween(OpenEnd from, OpenEnd to)
{
    constexpr int mostRounds = 200, undecidedRounds = 20;
    constexpr double tolerance = 1e-13;
    LineEnds ends{from.pick, to.pick};
    for (int round = 0; round < mostRounds; ++round) {
        const std::optional<ZrGePoint3d> start = from.placeFrom(ends.to);
        const std::optional<ZrGePoint3d> end = start ? to.placeFrom(*start) : std::nullopt;
        if (!end)
            return {};
        const double moved = (*start - ends.from).length() + (*end - ends.to).length();
        ends = {*start, *end};
        if (round >= undecidedRounds) {
            from.pick = *start;
            to.pick = *end;
        }
        if (moved <= tolerance * (1 + ends.from.asVector().length() + ends.to.asVector().length()))
            return ends;
    }
    return {};
}

// From far away in that direction the curve is met where the line has to leave it.
std::optional<LineEnds> lineAlong(OpenEnd from, const ZrGeVector3d& way)
{
    constexpr int mostRounds = 20;
    constexpr double distance = 1e4, tolerance = 1e-12;
    if (!from.curve || !from.curve->interval().isBounded() || way.isZeroLength())
        return {};
    const ZrGeBoundBlock3d box = from.curve->orthoBoundBlock();
    const double size = box.minPoint().distanceTo(box.maxPoint());
    const ZrGeVector3d farAway = way.normal() * (distance * size);
    ZrGePoint3d start = from.pick;
    for (int round = 0; round < mostRounds; ++round) {
        const std::optional<ZrGePoint3d> next = from.placeFrom(start + farAway);
        if (!next)
            return {};
        const double moved = (*next - start).length();
        start = from.pick = *next; // of two that lie equally near to the click, one
        if (moved <= tolerance * distance * size)
            return LineEnds{start, start + way};
    }
    return {};
}

std::optional<LineEnds> lineToLastPoint(const OpenEnd& from, const ZrGePoint3d& world, unsigned how)
{
    const auto along = how & InputResult::Relative ? lineAlong(from, world - from.pick) : std::nullopt;
    const auto line = along ? along : lineBetween(from, OpenEnd::ofLastPoint(world));
    if (!line || line->from != line->to)
        return line;
    // Nothing leaves a wall squarely for its own corner: he goes along it, from where he has clicked.
    return from.snapMode == SnapMode::Perpendicular ? std::optional(LineEnds{from.pick, line->to})
                                                    : std::nullopt;
}

Answer askLineFrom(const OpenEnd& touched, const Question& question, LocalPoint& start, LocalPoint& end,
                   const CurveMaker& preview)
{
    const LocalPoint picked = LocalPoint::fromWorld(touched.pick);
    LocalPoint point = end;
    unsigned how = 0;
    const auto find = [&] {
        const auto line = lineToLastPoint(touched, inWorld(point), how);
        start = line ? LocalPoint::fromWorld(line->from) : picked;
        end = line ? LocalPoint::fromWorld(line->to) : point;
        return line.has_value();
    };
    const OpenEndsAllowed allowed;
    for (;;) {
        const Answer answer =
            askPoint(question, point, {.preview = [&] { return find() ? preview() : nullptr; }, .how = &how});
        if (!answer.isGiven())
            start = picked;
        if (!answer.isGiven() || find())
            return answer;
        refuseAnswer(Message::NoSuchLine);
    }
}
