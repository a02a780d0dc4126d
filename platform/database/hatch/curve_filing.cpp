/*
 * Turns flat curves into filer records and builds them again from these. A byte for the kind leads
 * each record, and the branch that readCurve picks by it takes the fields in the order in which
 * writeCurve put them, so the two have to change together. Lists of a spline carry their length in
 * front, and countIn holds that against the bytes left before a vector of that size is made.
 * Fields are read first and judged after; numbers that make no curve end in null.
 */
#include "database/hatch/curve_filing.h"

#include <cmath>

#include "database/ZrDbDwgFiler.h"
#include "geometry/curves2d.h"

namespace
{

// These numbers stand in files as the leading byte: with another value for a kind, records already
// written would be taken for something else.
enum Kind : std::uint8_t { Line = 1, Arc = 2, Ellipse = 3, Spline = 4 };

void writeSpline(ZrDbDwgFiler& filer, const ZrGeNurbCurve3d& spline)
{
    filer.writeUInt(static_cast<std::uint64_t>(spline.degree()));
    filer.writeBool(spline.isPeriodic());
    filer.writeUInt(spline.knots().values().size());
    for (const double knot : spline.knots().values())
        filer.writeReal(knot);
    filer.writeUInt(spline.points().size());
    for (const ZrGePoint3d& point : spline.points())
        filer.writePoint2d({point.x, point.y});
    filer.writeUInt(spline.weights().size());
    for (const double weight : spline.weights())
        filer.writeReal(weight);
}

std::unique_ptr<ZrGeCurve2d> readSpline(ZrDbDwgFiler& filer)
{
    const std::uint64_t degree = filer.readUInt();
    const bool isPeriodic = filer.readBool();
    std::vector<double> knots(zr::countIn(filer, sizeof(double)));
    for (double& knot : knots)
        knot = filer.readReal();
    // A point is filed with two coordinates, so the least size is that of a flat one, though the
    // vector holds points in space.
    std::vector<ZrGePoint3d> points(zr::countIn(filer, sizeof(ZrGePoint2d)));
    for (ZrGePoint3d& point : points) {
        const ZrGePoint2d flat = filer.readPoint2d();
        point = {flat.x, flat.y, 0};
    }
    std::vector<double> weights(zr::countIn(filer, sizeof(double)));
    for (double& weight : weights)
        weight = filer.readReal();
    const ZrGeKnotVector vector(std::move(knots));
    const int order = static_cast<int>(degree);
    // The degree is tested as it was read, in 64 bits: 2^32 + 3 arrives in order as 3 and could
    // pass isValid.
    if (degree < 1 || degree > ZrGeNurbCurve3d::highestDegree ||
        !ZrGeNurbCurve3d::isValid(order, vector, points, weights, isPeriodic))
        return nullptr;
    return std::make_unique<ZrGeNurbCurve2d>(
        ZrGeNurbCurve3d(order, vector, std::move(points), std::move(weights), isPeriodic));
}

void writeAngles(ZrDbDwgFiler& filer, double start, double end, bool isClockWise)
{
    filer.writeReal(start);
    filer.writeReal(end);
    filer.writeBool(isClockWise);
}

} // namespace

std::size_t zr::countIn(ZrDbDwgFiler& filer, std::size_t least)
{
    const std::uint64_t count = filer.readUInt();
    // Dividing what is left, not multiplying the count, keeps a huge count from overflowing. With
    // 100 bytes left and 8 for a value, 12 passes and 13 fails. So least must not be 0.
    if (count <= filer.bytesLeft() / least)
        return count;
    filer.setFilerStatus(Zorv::eUnreadable);
    return 0;
}

void zr::writeCurve(ZrDbDwgFiler& filer, const ZrGeCurve2d& curve)
{
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&curve)) {
        filer.writeByte(Arc);
        filer.writePoint2d(arc->center());
        filer.writeReal(arc->radius());
        filer.writePoint2d({arc->refVec().x, arc->refVec().y});
        writeAngles(filer, arc->startAng(), arc->endAng(), arc->isClockWise());
    } else if (const auto* const ellipse = dynamic_cast<const ZrGeEllipArc2d*>(&curve)) {
        filer.writeByte(Ellipse);
        filer.writePoint2d(ellipse->center());
        filer.writePoint2d({ellipse->majorAxis().x, ellipse->majorAxis().y});
        filer.writeReal(ellipse->majorRadius());
        filer.writeReal(ellipse->minorRadius());
        writeAngles(filer, ellipse->startAng(), ellipse->endAng(), ellipse->isClockWise());
    } else if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve2d*>(&curve)) {
        filer.writeByte(Spline);
        writeSpline(filer, spline->spline());
    } else {
        // What none of the casts above knows is filed as the segment between its ends, so a
        // further bent type needs a branch of its own.
        filer.writeByte(Line);
        filer.writePoint2d(curve.startPoint());
        filer.writePoint2d(curve.endPoint());
    }
}

std::unique_ptr<ZrGeCurve2d> zr::readCurve(ZrDbDwgFiler& filer)
{
    switch (filer.readByte()) {
    case Line: {
        const ZrGePoint2d from = filer.readPoint2d(), to = filer.readPoint2d();
        return std::make_unique<ZrGeLineSeg2d>(from, to);
    }
    case Arc: {
        const ZrGePoint2d center = filer.readPoint2d();
        const double radius = filer.readReal();
        const ZrGePoint2d reference = filer.readPoint2d();
        const double start = filer.readReal(), end = filer.readReal();
        const bool isClockWise = filer.readBool();
        // The comparisons are negated so that a NaN fails them too. One sum is enough for the last
        // test, as an infinite or NaN part makes the whole not finite.
        if (!(radius > 0) || !(end > start) || !std::isfinite(radius + start + end))
            return nullptr;
        return std::make_unique<ZrGeCircArc2d>(center, radius, start, end,
                                               ZrGeVector2d(reference.x, reference.y), isClockWise);
    }
    case Ellipse: {
        const ZrGePoint2d center = filer.readPoint2d(), axis = filer.readPoint2d();
        const double major = filer.readReal(), minor = filer.readReal();
        const double start = filer.readReal(), end = filer.readReal();
        // The axis turned a quarter to the left: (3, 4) gives (-4, 3). The constructor below takes
        // no direction, so a clockwise ellipse gets this axis the other way round, (4, -3).
        const ZrGeVector3d x(axis.x, axis.y, 0), y(-axis.y, axis.x, 0);
        const bool isClockWise = filer.readBool();
        if (!(major > 0) || !(minor > 0) || !(end > start) || !std::isfinite(major + minor + start + end))
            return nullptr;
        return std::make_unique<ZrGeEllipArc2d>(
            ZrGeEllipArc3d({center.x, center.y, 0}, x, isClockWise ? -y : y, major, minor, start, end));
    }
    case Spline: return readSpline(filer);
    default: return nullptr;
    }
}
