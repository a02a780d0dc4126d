/*
 * Collects copies of the lines of a dimension or multileader, which the caller owns and may
 * change. For a dimension the pieces are taken first, all but curves are dropped, and each curve
 * is lengthened to the arrow tips near it. Only when ends are looked for are straight lines also
 * moved to the measured points, and at last all lines cut at the tips.
 */
#include "database/dimensions/snapped_lines.h"

#include <algorithm>

#include "database/curves/snap_points.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/figure.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/picture.h"
#include "database/multileaders/mleader_picture.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMLeader.h"

namespace
{

using Lines = std::vector<std::unique_ptr<ZrDbCurve>>;

zr::Pieces piecesWithoutHeads(const ZrDbDimension& dimension)
{
    // Without a block to show, the picture is worked out and can be asked for lines alone. A block
    // is exploded instead, which may bring other pieces too; the caller drops those that aren't
    // curves. The pointers from explode() belong to us.
    if (!zr::dataOf(&dimension).shownBlock())
        return zr::pictureOf(dimension, zr::DimensionParts::Lines).pieces;
    ZrArray<void*> all;
    dimension.explode(all);
    zr::Pieces pieces;
    for (void* const piece : all)
        pieces.emplace_back(static_cast<ZrDbEntity*>(piece));
    return pieces;
}

// Nobody means the end of an extension line a hair beside the corner that is measured there.
void beginAtMeasured(ZrDbLine& line, const ZrDbDimension& dimension)
{
    constexpr double straight = 1e-6;
    for (int i = 0; i < dimension.pointCount(); ++i) {
        ZrGePoint3d measured;
        if (!dimension.findMeasured(i, measured))
            continue;
        const ZrGeVector3d toStart = line.startPoint() - measured, toEnd = line.endPoint() - measured;
        // The angle is zero only if the measured point lies beyond one end, in line with both;
        // between them it is 180 degrees. A line from (0, 1) to (0, 5) with (0, 0) measured now
        // starts at (0, 0). A line that already begins there has no angle to compare.
        if (toStart.isZeroLength() || toEnd.isZeroLength() || toStart.angleTo(toEnd) > straight)
            continue;
        toStart.length() < toEnd.length() ? line.setStartPoint(measured) : line.setEndPoint(measured);
        return;
    }
}

std::vector<ZrGePoint3d> tipsOf(const ZrDbDimension& dimension)
{
    zr::DimensionFigure figure;
    dimension.getFigure(figure);
    std::vector<ZrGePoint3d> tips;
    for (const std::size_t end : {0, 1})
        if (figure.hasArrowhead[end])
            tips.push_back(figure.ends[end]);
    return tips;
}

// A dimension line is drawn to the back of its arrowhead, but runs to the tip.
void reach(ZrDbCurve& line, const ZrGePoint3d& tip, double arrowhead)
{
    ZrGePoint3d start, end;
    if (line.getStartPoint(start) != Zorv::eOk || line.getEndPoint(end) != Zorv::eOk)
        return;
    const double toStart = start.distanceTo(tip), toEnd = end.distanceTo(tip);
    // With arrowheads of 2.5 and a tip at 10, a line that stops at 7.5 is drawn on to 10. One
    // whose nearer end is farther off isn't touched.
    if (std::min(toStart, toEnd) <= arrowhead)
        line.extend(toStart < toEnd, tip);
}

// An extension line runs on a little behind the arrowhead; what is meant there is its tip.
void divide(Lines& lines, const ZrGePoint3d& tip)
{
    // The count is taken before the loop, as the cut parts are appended to the same list and need
    // no second cut.
    for (std::size_t i = 0, count = lines.size(); i < count; ++i) {
        double param = 0;
        ZrArray<void*> parts;
        // A line for which either call fails stays whole. Otherwise one from 0 to 12 with the tip
        // at 10 becomes 0 to 10 and 10 to 12. The first part replaces the line, which is deleted
        // with that.
        if (lines[i]->getParamAtPoint(tip, param) != Zorv::eOk ||
            lines[i]->cutAt({param}, parts) != Zorv::eOk)
            continue;
        lines[i].reset(static_cast<ZrDbCurve*>(parts[0]));
        for (int part = 1; part < parts.length(); ++part)
            lines.emplace_back(static_cast<ZrDbCurve*>(parts[part]));
    }
}

Lines dimensionLines(const ZrDbDimension& dimension, int mode)
{
    // A line drawn exactly to the back of the arrowhead must still count as near after rounding.
    constexpr double rounded = 1 + 1e-6;
    const ZrDbHeader look = zr::lookOf(dimension);
    const double arrowhead = look.dimasz() * zr::scaleOf(look) * rounded;
    const std::vector<ZrGePoint3d> tips = tipsOf(dimension);
    Lines lines;
    for (std::unique_ptr<ZrDbEntity>& piece : piecesWithoutHeads(dimension)) {
        if (!ZrDbCurve::cast(piece.get()))
            continue;
        lines.emplace_back(static_cast<ZrDbCurve*>(piece.release()));
        for (const ZrGePoint3d& tip : tips)
            reach(*lines.back(), tip, arrowhead);
        if (auto* const line = mode == zr::SnapEnd ? ZrDbLine::cast(lines.back().get()) : nullptr)
            beginAtMeasured(*line, dimension);
    }
    // Must come after the loop above: a line that hasn't reached the tip yet can't be cut there.
    if (mode == zr::SnapEnd)
        for (const ZrGePoint3d& tip : tips)
            divide(lines, tip);
    return lines;
}

} // namespace

Lines zr::snappedLines(const ZrDbEntity& entity, int mode)
{
    if (const auto* const dimension = ZrDbDimension::cast(&entity))
        return dimensionLines(*dimension, mode);
    Lines lines;
    if (const auto* const leader = ZrDbMLeader::cast(&entity))
        for (std::unique_ptr<ZrDbEntity>& piece : linesOf(*leader))
            lines.emplace_back(static_cast<ZrDbCurve*>(piece.release()));
    return lines;
}

bool zr::isSnappedByLines(const ZrDbEntity& entity)
{
    // Keep these classes the same as in snappedLines(), which returns an empty list for others.
    return entity.isKindOf(ZrDbDimension::desc()) || entity.isKindOf(ZrDbMLeader::desc());
}
