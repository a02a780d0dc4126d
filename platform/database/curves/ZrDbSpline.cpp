/*
 * Keeps a spline as a NURBS curve together with the fit points it may come from, and edits,
 * converts, files and draws it. Both live in one ZrDbImpSpline, reached through data(), and a
 * spline counts as fitted while its list of fit points is not empty. Edits of the fit data go
 * through editFit, which has refit() work out the curve again. Edits of the control points,
 * weights and knots go through editCurve, which drops the fit data, because the curve no longer
 * follows from it. Transforming and reversing change both in step.
 */
#include "database/ZrDbSpline.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "database/curve_conversion.h"
#include "database/curves/control_hull.h"
#include "database/curves/curve_pieces.h"
#include "database/entity/setters.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpSpline.h"
#include "database/ZrDbPolyline.h"
#include "geometry/arcs.h"
#include "geometry/bending.h"
#include "geometry/lighter_splines.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbSpline, L"ZrDbCurve", zrrxInstantiateClass<ZrDbSpline>, 0, L"SPLINE")

using Status = Zorv::ErrorStatus;
using Fit = ZrDbImpSpline::Fit;

// Const splines get a writable reference too, so const methods must do no more than read through
// it.
static ZrDbImpSpline& data(const ZrDbSpline* spline)
{
    return *spline->impSpline();
}

ZrDbSpline::ZrDbSpline() : ZrDbSpline(new ZrDbImpSpline) {}
ZrDbSpline::ZrDbSpline(ZrDbImpSpline* imp) : ZrDbCurve(imp) {}
ZrDbSpline::ZrDbSpline(const ZrGeNurbCurve3d& curve) : ZrDbSpline()
{
    setCurve(curve);
}
ZrDbSpline::ZrDbSpline(const ZrArray<ZrGePoint3d>& points, int order, double tolerance)
    : ZrDbSpline(points, SplineParameters::Chord, order, tolerance)
{
}
ZrDbSpline::ZrDbSpline(const ZrArray<ZrGePoint3d>& points, SplineParameters parameters, int order,
                       double tolerance)
    : ZrDbSpline()
{
    // Callers give an order, which is one more than the degree: order 4 makes a curve of degree 3.
    setFitData(points, {}, {}, parameters, order - 1, tolerance);
}
ZrDbSpline::ZrDbSpline(const ZrArray<ZrGePoint3d>& points, const ZrGeVector3d& startTangent,
                       const ZrGeVector3d& endTangent, int order, double tolerance)
    : ZrDbSpline()
{
    setFitData(points, startTangent, endTangent, SplineParameters::Chord, order - 1, tolerance);
}

Status ZrDbSpline::subExplode(ZrArray<void*>& pieces) const
{
    ZrArray<ZrGeCurve3d*> parts;
    ZrArray<int> areNew;
    if (isNull() || !curve().explode(parts, areNew))
        return Zorv::eNotApplicable;
    ZrGePlane plane;
    const bool isFlat = curve().isPlanar(plane);
    // The direction comes from the whole curve and is shared by the pieces, since a straight piece
    // has no normal of its own. A curve that is not flat passes none.
    const ZrGeVector3d up = zr::lookingUp(plane.normal());
    for (ZrGeCurve3d* const part : parts) {
        const std::unique_ptr<const ZrGeCurve3d> owned(part);
        ZrDbCurve* piece = nullptr;
        if (const Status status = zrdbConvertGelibCurveToZrDbCurve(*part, piece, isFlat ? &up : nullptr);
            status != Zorv::eOk)
            return status;
        piece->setPropertiesFrom(this);
        pieces.append(piece);
    }
    return Zorv::eOk;
}

ZrDbImpSpline* ZrDbSpline::impSpline() const
{
    return static_cast<ZrDbImpSpline*>(imp());
}
bool ZrDbSpline::isNull() const
{
    return data(this).isNull;
}
const ZrGeNurbCurve3d& ZrDbSpline::curve() const
{
    return data(this).curve;
}
int ZrDbSpline::degree() const
{
    return curve().degree();
}

Status ZrDbSpline::setCurve(const ZrGeNurbCurve3d& curve)
{
    if (!isFreeForm())
        return Zorv::eNotApplicable;
    // A curve without control points is not valid here.
    return zr::change(this, !curve.points().empty(), [&] {
        data(this).curve = curve;
        data(this).isNull = false;
        // The old fit points say nothing about the new curve. Left in place, the next edit of them
        // would replace it by a refitted one.
        data(this).fit = {};
    });
}

// Fit points

template <class Edit> static Status editFit(ZrDbSpline* spline, const Edit& edit)
{
    // This is the common way to change fit data: check, edit in place, refit. The edit itself need
    // not restore anything when it does not work out.
    if (!spline->isFreeForm())
        return Zorv::eNotApplicable;
    if (const Status status = spline->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The copy is taken before the edit, so that fit points which refit() refuses do not stay
    // behind in the spline.
    const Fit before = data(spline).fit;
    edit(data(spline).fit);
    const Status status = data(spline).refit();
    if (status != Zorv::eOk)
        data(spline).fit = before;
    return status;
}

bool ZrDbSpline::isFitted() const
{
    return !data(this).fit.points.empty();
}
int ZrDbSpline::fitPointCount() const
{
    return static_cast<int>(data(this).fit.points.size());
}
double ZrDbSpline::fitTol() const
{
    return data(this).fit.tolerance;
}

Status ZrDbSpline::setFitData(const ZrArray<ZrGePoint3d>& points, const ZrGeVector3d& startTangent,
                              const ZrGeVector3d& endTangent, SplineParameters parameters, int degree,
                              double tolerance)
{
    // An empty list of points passes this test, as all_of is true for it, and is left for refit()
    // to judge. The comparison tolerance >= 0 also turns away NaN.
    const bool valid =
        std::all_of(points.begin(), points.end(), [](const auto& p) { return zr::isFinite(p); }) &&
        zr::isFinite(startTangent) && zr::isFinite(endTangent) && tolerance >= 0 && degree >= 1 &&
        degree <= ZrGeNurbCurve3d::highestDegree;
    if (!valid)
        return Zorv::eBadArgument;
    return editFit(this, [&](Fit& fit) {
        // The whole record is replaced, and the closing false makes the fit open again, even if it
        // was periodic before.
        fit = {
            {points.begin(), points.end()}, startTangent, endTangent, parameters, degree, tolerance, false};
    });
}

Status ZrDbSpline::setFitData(const ZrArray<ZrGePoint3d>& points, bool periodic, SplineParameters parameters,
                              int degree, double tolerance)
{
    // A periodic fit takes two steps: an open one first, then the flag and a second refit. If the
    // second is refused, editFit puts back the open fit of the first step, not what was there
    // before the call.
    const Status status = setFitData(points, {}, {}, parameters, degree, tolerance);
    return status == Zorv::eOk && periodic ? editFit(this, [](Fit& fit) { fit.periodic = true; }) : status;
}

Status ZrDbSpline::getFitPoint(int index, ZrGePoint3d& point) const
{
    if (index < 0 || index >= fitPointCount())
        return Zorv::eBadIndex;
    point = data(this).fit.points[static_cast<std::size_t>(index)];
    return Zorv::eOk;
}

Status ZrDbSpline::setFitPoint(int index, const ZrGePoint3d& point)
{
    // A spline that is not fitted has a count of 0, so every index is turned away here.
    if (index < 0 || index >= fitPointCount())
        return Zorv::eBadIndex;
    return zr::isFinite(point)
               ? editFit(this, [&](Fit& fit) { fit.points[static_cast<std::size_t>(index)] = point; })
               : Zorv::eBadArgument;
}

Status ZrDbSpline::insertFitPointAt(int index, const ZrGePoint3d& point)
{
    // An index equal to the count appends. Without the isFitted() test, index 0 would pass for a
    // spline that has no fit data.
    if (index < 0 || index > fitPointCount() || !isFitted())
        return Zorv::eBadIndex;
    return zr::isFinite(point)
               ? editFit(this, [&](Fit& fit) { fit.points.insert(fit.points.begin() + index, point); })
               : Zorv::eBadArgument;
}

Status ZrDbSpline::removeFitPointAt(int index)
{
    if (index < 0 || index >= fitPointCount())
        return Zorv::eBadIndex;
    // Whether the points that remain are enough is for refit() to say. If they are not, editFit
    // brings the removed one back.
    return editFit(this, [&](Fit& fit) { fit.points.erase(fit.points.begin() + index); });
}

Status ZrDbSpline::setFitTol(double tolerance)
{
    // Lacking fit data is told apart from a bad tolerance: the first gives eNotApplicable, the
    // second eBadArgument.
    if (!isFitted() || !(tolerance >= 0 && zr::isFinite(tolerance)))
        return isFitted() ? Zorv::eBadArgument : Zorv::eNotApplicable;
    return editFit(this, [&](Fit& fit) { fit.tolerance = tolerance; });
}

Status ZrDbSpline::getFitTangents(ZrGeVector3d& start, ZrGeVector3d& end) const
{
    if (isNull())
        return Zorv::eNotApplicable;
    const ZrGeInterval range = curve().interval();
    // The tangents are measured on the curve and not taken from the stored fit, so this also works
    // for a spline without fit data. They tell directions, not the lengths of the derivatives.
    start = curve().derivative(range.lowerBound(), 1).normal();
    end = curve().derivative(range.upperBound(), 1).normal();
    return Zorv::eOk;
}

Status ZrDbSpline::setFitTangents(const ZrGeVector3d& start, const ZrGeVector3d& end)
{
    if (!isFitted())
        return Zorv::eNotApplicable;
    return editFit(this, [&](Fit& fit) {
        fit.startTangent = start;
        fit.endTangent = end;
    });
}

Status ZrDbSpline::dropFitData()
{
    // The curve keeps its shape, and just the link to the points is lost.
    return zr::change(this, true, [&] { data(this).fit = {}; });
}

Status ZrDbSpline::setType(Type type)
{
    // A null spline gives eNotApplicable even if it is of the wanted type already.
    if (type == this->type() || isNull())
        return isNull() ? Zorv::eNotApplicable : Zorv::eOk;
    if (type == kControlVertices)
        return dropFitData();
    // The places and the tangents are copied out first, because setFitData then replaces the curve
    // they come from. With a tolerance of 0, the new curve is asked to keep to these places.
    const std::vector<ZrGePoint3d> places = zr::placesThatShape(curve());
    const ZrArray<ZrGePoint3d> points(places.begin(), places.end());
    ZrGeVector3d start, end;
    getFitTangents(start, end);
    // A periodic curve has no ends, so no tangents are handed on for it.
    return isPeriodic() ? setFitData(points, true, SplineParameters::Chord, degree(), 0)
                        : setFitData(points, start, end, SplineParameters::Chord, degree(), 0);
}

// Control points

// edit(curve) answers whether it could.
template <class Edit> static Status editCurve(ZrDbSpline* spline, const Edit& edit)
{
    if (!spline->isFreeForm())
        return Zorv::eNotApplicable;
    if (const Status status = spline->assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The edit works on the live curve and nothing is put back here, unlike in editFit. An edit
    // that answers false must therefore leave the curve as it was.
    if (!edit(data(spline).curve))
        return Zorv::eBadArgument;
    // This comes after the edit has worked, so a refused one keeps the fit data.
    data(spline).fit = {};
    return Zorv::eOk;
}

int ZrDbSpline::numControlPoints() const
{
    return static_cast<int>(curve().points().size());
}

Status ZrDbSpline::getControlPointAt(int index, ZrGePoint3d& point) const
{
    if (index < 0 || index >= numControlPoints())
        return Zorv::eBadIndex;
    point = curve().points()[static_cast<std::size_t>(index)];
    return Zorv::eOk;
}

Status ZrDbSpline::setControlPointAt(int index, const ZrGePoint3d& point)
{
    if (index < 0 || index >= numControlPoints())
        return Zorv::eBadIndex;
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) {
        if (zr::isFinite(point))
            curve.setControlPoint(index, point);
        return zr::isFinite(point);
    });
}
Status ZrDbSpline::insertControlPointAt(double knot, const ZrGePoint3d& point, double weight)
{
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) {
        // The point and weight are tested first, so insertControlPoint is not reached with bad
        // ones. NaN fails weight > 0 as well.
        return zr::isFinite(point) && weight > 0 && curve.insertControlPoint(knot, point, weight);
    });
}
Status ZrDbSpline::removeControlPointAt(int index)
{
    if (index < 0 || index >= numControlPoints())
        return Zorv::eBadIndex;
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) { return curve.removeControlPoint(index); });
}
double ZrDbSpline::weightOf(int index) const
{
    const std::vector<double>& weights = curve().weights();
    // A curve without a list of weights gives 1 for its points. An index out of range gives 1 too
    // and not an error.
    return index >= 0 && index < static_cast<int>(weights.size()) ? weights[static_cast<std::size_t>(index)]
                                                                  : 1;
}
Status ZrDbSpline::setWeightAt(int index, double weight)
{
    if (index < 0 || index >= numControlPoints())
        return Zorv::eBadIndex;
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) {
        return weight > 0 && zr::isFinite(weight) && curve.setWeight(index, weight);
    });
}
Status ZrDbSpline::insertFramePointAt(double knot)
{
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) { return curve.insertFramePoint(knot); });
}
Status ZrDbSpline::insertKnot(double knot)
{
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) { return curve.insertKnot(knot); });
}
Status ZrDbSpline::rebuild(int degree, int count)
{
    // A curve needs more control points than its degree: for degree 3, a count of 4 is the least.
    if (isNull() || degree < 1 || degree > ZrGeNurbCurve3d::highestDegree || count <= degree)
        return Zorv::eBadArgument;
    // Here rebuild answers with a number, and a negative one means that it failed.
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) { return curve.rebuild(degree, count) >= 0; });
}

// As a curve

bool ZrDbSpline::isClosed() const
{
    return !isNull() && (curve().isPeriodic() || curve().isClosed());
}
bool ZrDbSpline::isPeriodic() const
{
    return curve().isPeriodic();
}
ZrGeCurve3d* ZrDbSpline::toGeCurve() const
{
    // The caller gets a copy, so changing it does not touch the spline.
    return isNull() ? nullptr : curve().copy();
}

// A sliver between a cut and the knot beside it would tell where the curve goes on.
static double atKnot(const ZrGeNurbCurve3d& curve, double param)
{
    const ZrGeInterval range = curve.interval();
    // A param past the end has gone once round a closed curve and is brought back for the search.
    // With a range of 0 to 10, 12 becomes place 2, and a knot found at 2.001 is answered as
    // 12.001.
    const double before = param > range.upperBound() ? range.length() : 0, place = param - before;
    const double knot =
        std::ranges::min(curve.knots().values(), {}, [=](double each) { return std::fabs(each - place); });
    const ZrGePoint3d there = curve.evalPoint(knot);
    // Nearness is judged by distance in space, because a small step of the parameter can be a long
    // way on one curve and nothing on another.
    return there.distanceTo(curve.evalPoint(place)) <= zr::roundingOnCurves(there) ? knot + before : param;
}

ZrDbCurve* ZrDbSpline::part(double from, double to) const
{
    ZrGeNurbCurve3d piece = curve(), rest;
    piece.makeNonPeriodic();
    // Both cuts move to their knots, or neither does. If both fell on the same knot, a short part
    // would shrink to nothing.
    if (const double first = atKnot(piece, from), last = atKnot(piece, to); first < last)
        std::tie(from, to) = std::pair(first, last);
    const ZrGeInterval range = piece.interval();
    if (to > range.upperBound()) {
        // The copy has to be made before the piece is cut, since it needs the beginning of the
        // curve. With a range of 0 to 10, a part from 8 to 12 is made of 8 to 10 joined with 0 to
        // 2.
        rest = piece;
        if (!rest.setInterval({range.lowerBound(), to - range.length()}))
            return nullptr;
    }
    if (!piece.setInterval({from, std::min(to, range.upperBound())}) ||
        (to > range.upperBound() && !piece.join(rest, 1e-6)))
        return nullptr;
    auto* const made = new ZrDbSpline(piece);
    made->setPropertiesFrom(this);
    return made;
}

Status ZrDbSpline::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    if (isNull() || isClosed())
        return Zorv::eNotApplicable;
    const ZrGeInterval range = curve().interval();
    const double place = atStart ? range.lowerBound() : range.upperBound();
    const ZrGePoint3d end = curve().evalPoint(place);
    // At the start the derivative points into the curve, so it is turned round to point away from
    // it.
    const ZrGeVector3d onwards = curve().derivative(place, 1) * (atStart ? -1 : 1), way = toPoint - end;
    ZrGeTol loose;
    loose.setEqualVector(1e-6);
    // The spline is lengthened by a straight line, so the new point has to lie straight ahead of
    // the end, or there would be a corner.
    if (!way.isCodirectionalTo(onwards, loose))
        return Zorv::eBadArgument;
    return editCurve(this, [&](ZrGeNurbCurve3d& curve) {
        // The line runs the same way as the curve: towards it at the start, away from it at the
        // end. So the joined curve keeps its direction.
        ZrGeNurbCurve3d added =
            ZrGeNurbCurve3d::fromCurve(atStart ? ZrGeLineSeg3d(toPoint, end) : ZrGeLineSeg3d(end, toPoint));
        // The joining is done on a copy, as editCurve needs the curve untouched when the answer is
        // false.
        ZrGeNurbCurve3d whole = atStart ? added : curve;
        if (!whole.join(atStart ? curve : added, 1e-6))
            return false;
        curve = whole;
        return true;
    });
}

Status ZrDbSpline::reverseCurve()
{
    return zr::change(this, true, [&] {
        data(this).curve.reverse();
        // The fit data is turned round with the curve, so no refit is needed. Tangents swap and
        // change sign: a start of (1,0,0) and an end of (0,1,0) become (0,-1,0) and (-1,0,0).
        Fit& fit = data(this).fit;
        std::reverse(fit.points.begin(), fit.points.end());
        std::swap(fit.startTangent, fit.endTangent);
        fit.startTangent.negate();
        fit.endTangent.negate();
    });
}

namespace
{
// Between corners: how near lines and arcs come depends on what they follow, not on the whole outline.
std::vector<std::unique_ptr<ZrGeCurve3d>> smoothPartsOf(const ZrGeNurbCurve3d& curve)
{
    ZrArray<ZrGeCurve3d*> pieces;
    ZrArray<int> isNew;
    std::vector<std::unique_ptr<ZrGeCurve3d>> parts;
    // A curve that cannot be taken apart counts as one smooth part. The pointers are handed over
    // to unique_ptr below, which frees them.
    if (!curve.explode(pieces, isNew))
        pieces.append(curve.copy());
    for (ZrGeCurve3d* const piece : pieces)
        parts.emplace_back(piece);
    return parts;
}

ZrGeCompositeCurve3d linesAlong(const ZrGeNurbCurve3d& curve, int precision, bool withArcs)
{
    // Precision 0 allows 0.001 of a part's length, 25 allows 0.0001 and 50 allows 0.00001. At 25,
    // a part 200 long may be missed by 0.02.
    const double share = 0.001 * std::pow(10, -precision / 25.0); // of the length
    ZrGePlane plane;
    const bool isFlat = curve.isPlanar(plane);
    ZrGeCompositeCurve3d all;
    for (const auto& part : smoothPartsOf(curve)) {
        const double tolerance = part->length() * share;
        // Arcs need a common plane, so a curve that is not flat gets chords even when arcs are
        // wanted. Straight parts stay lines.
        const bool isRound = withArcs && isFlat && part->type() != ZrGe::kLineSeg3d;
        const ZrArray<ZrGePoint3d> points =
            isRound ? ZrArray<ZrGePoint3d>() : zr::samplesOf(*part, tolerance);
        const ZrGePolyline3d chords(std::vector<ZrGePoint3d>(points.begin(), points.end()));
        const ZrGeCompositeCurve3d arcs =
            isRound ? zr::arcsAlong(*part, plane.normal(), tolerance) : ZrGeCompositeCurve3d();
        // Just one of the two was filled above. The pieces are appended in the order of the parts,
        // so they follow one another along the curve.
        for (auto& piece : piecesOf(isRound ? static_cast<const ZrGeCurve3d&>(arcs) : chords))
            all.append(std::move(piece));
    }
    return all;
}
} // namespace

Status ZrDbSpline::toPolyline(ZrDbCurve*& made, int precision, int* suggested, int mostSegments,
                              bool withArcs) const
{
    // Cleared first, so that a caller finds no stale pointer after an early return.
    made = nullptr;
    if (isNull() || precision < 0 || precision > 99)
        return isNull() ? Zorv::eNotApplicable : Zorv::eBadArgument;
    const auto chain = [&](int fineness) { return linesAlong(curve(), fineness, withArcs); };
    const auto fits = [=](const ZrGeCompositeCurve3d& lines) { return lines.numCurves() <= mostSegments; };
    const ZrGeCompositeCurve3d lines = chain(precision);
    if (!fits(lines)) {
        // Precision goes down by one until the number of segments fits, or until 0, which is then
        // suggested even if it does not fit. The call still fails, and the caller may try again
        // with the suggested value.
        while (suggested && precision > 0 && !fits(chain(precision)))
            --precision;
        if (suggested)
            *suggested = precision;
        return Zorv::eBadArgument;
    }
    made = zr::polylineFrom(lines, nullptr, ZrGeContext::gTol);
    if (!made) {
        ZrArray<ZrGePoint3d> all;
        // The start of each piece is enough, as it is the end of the one before. An open chain of
        // 3 pieces needs its last end too and gives 4 points; a closed one returns to its first.
        for (int i = 0; i < lines.numCurves(); ++i)
            all.append(lines.curveAt(i).startPoint());
        if (!isClosed())
            all.append(lines.endPoint());
        made = new ZrDb3dPolyline(ZrDb3dPolyline::kNoFit, all, isClosed());
    }
    return made->setPropertiesFrom(this);
}

Status ZrDbSpline::modifyPositionAndTangent(double param, const ZrGePoint3d& point,
                                            const ZrGeVector3d& tangent)
{
    // A copy is bent, so the spline stays as it is if bending fails. Going through setCurve also
    // drops the fit data.
    ZrGeNurbCurve3d bent = curve();
    return !isNull() && zr::bend(bent, param, point, tangent) ? setCurve(bent) : Zorv::eNotApplicable;
}

bool ZrDbSpline::showsHull() const
{
    return data(this).showsHull;
}
Status ZrDbSpline::showHull(bool shows)
{
    return zr::change(this, true, [&] { data(this).showsHull = shows; });
}

// Filing

namespace
{

// These values are filed, so they have to keep their meaning.
enum Part : std::uint8_t {
    IsNull = 1,
    IsPeriodic = 2,
    HasWeights = 4,
    HasFit = 8,
    FitIsPeriodic = 16,
    ShowsHull = 32
};

template <class T> void writeList(ZrDbDwgFiler& filer, const std::vector<T>& values)
{
    filer.writeUInt(values.size());
    // The values are written as raw memory, so this suits just types without pointers or other
    // owned data.
    if (!values.empty())
        filer.writeBytes(values.data(), values.size() * sizeof(T));
}

template <class T> std::vector<T> readList(ZrDbDwgFiler& filer)
{
    const std::uint64_t count = filer.readUInt();
    // A count that the remaining bytes cannot hold is refused before any memory is taken for it.
    // The caller gets an empty list and has to look at the filer's status to tell it from one that
    // was filed empty.
    if (count > filer.bytesLeft() / sizeof(T)) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return {};
    }
    std::vector<T> values(count);
    filer.readAll(values);
    return values;
}

} // namespace

void ZrDbSpline::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbCurve::dwgOutFields(filer);
    const ZrDbImpSpline& own = data(this);
    filer->writeByte(
        static_cast<std::uint8_t>((own.isNull ? IsNull : 0) | (own.curve.isPeriodic() ? IsPeriodic : 0) |
                                  (own.curve.isRational() ? HasWeights : 0) | (isFitted() ? HasFit : 0) |
                                  (own.fit.periodic ? FitIsPeriodic : 0) | (own.showsHull ? ShowsHull : 0)));
    // A null spline files nothing after the byte, and dwgInFields stops at the same place.
    if (own.isNull)
        return;
    filer->writeInt(own.curve.degree());
    writeList(*filer, own.curve.knots().values());
    writeList(*filer, own.curve.points());
    if (own.curve.isRational())
        writeList(*filer, own.curve.weights());
    if (!isFitted())
        return;
    writeList(*filer, own.fit.points);
    filer->writeVector(own.fit.startTangent);
    filer->writeVector(own.fit.endTangent);
    filer->writeInt(static_cast<int>(own.fit.parameters));
    filer->writeInt(own.fit.degree);
    filer->writeReal(own.fit.tolerance);
}

Status ZrDbSpline::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbCurve::dwgInFields(filer);
    ZrDbImpSpline& own = data(this);
    const std::uint8_t parts = filer->readByte();
    own.isNull = parts & IsNull;
    own.showsHull = parts & ShowsHull;
    // The old fit goes at once, so a spline filed without one, or one that cannot be read, does
    // not keep it.
    own.fit = {};
    if (own.isNull) {
        own.curve = ZrGeNurbCurve3d();
        return filer->filerStatus();
    }
    const int degree = static_cast<int>(filer->readInt());
    ZrGeKnotVector knots(readList<double>(*filer));
    auto points = readList<ZrGePoint3d>(*filer);
    auto weights = parts & HasWeights ? readList<double>(*filer) : std::vector<double>();
    const bool periodic = parts & IsPeriodic;
    // The lists are read without looking at the status in between, so it is checked once here,
    // before the curve is built from them. Values that were read well may still not match each
    // other in number or order.
    if (filer->filerStatus() == Zorv::eOk &&
        !ZrGeNurbCurve3d::isValid(degree, knots, points, weights, periodic))
        filer->setFilerStatus(Zorv::eUnreadable);
    if (filer->filerStatus() != Zorv::eOk) {
        // The spline becomes null, so that drawing, edges and toGeCurve leave it alone.
        own.isNull = true;
        return filer->filerStatus();
    }
    own.curve = ZrGeNurbCurve3d(degree, std::move(knots), std::move(points), std::move(weights), periodic);
    if (!(parts & HasFit))
        return filer->filerStatus();
    own.fit.points = readList<ZrGePoint3d>(*filer);
    own.fit.startTangent = filer->readVector();
    own.fit.endTangent = filer->readVector();
    // The filed number is kept within 0 to 2 before it becomes an enum value: 7 would be taken as
    // 2.
    own.fit.parameters = static_cast<SplineParameters>(std::clamp<std::int64_t>(filer->readInt(), 0, 2));
    own.fit.degree = static_cast<int>(filer->readInt());
    own.fit.tolerance = filer->readReal();
    own.fit.periodic = parts & FitIsPeriodic;
    return filer->filerStatus();
}

// As an entity

bool ZrDbSpline::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (isNull())
        return true;
    // The allowed deviation is asked for at the start point and used for the whole curve.
    const auto points = zr::samplesOf(curve(), draw->deviation(kDeviationOfCurves, curve().startPoint()));
    draw->geometry().polyline(static_cast<unsigned>(points.length()), points.data());
    if (showsHull()) {
        std::vector<ZrGePoint3d> hull = curve().points();
        // The hull of a periodic curve is closed by repeating its first point. This is why a copy
        // of the points is made.
        if (curve().isPeriodic())
            hull.push_back(hull.front());
        zr::drawControlHull(*draw, hull);
    }
    return true;
}

Status ZrDbSpline::subTransformBy(const ZrGeMatrix3d& matrix)
{
    data(this).curve.transformBy(matrix);
    Fit& fit = data(this).fit;
    for (ZrGePoint3d& point : fit.points)
        point = matrix * point;
    fit.startTangent = matrix * fit.startTangent;
    fit.endTangent = matrix * fit.endTangent;
    // The tolerance is a distance and grows with the points: a scale of 2 makes 0.1 into 0.2.
    fit.tolerance *= matrix.scale();
    // Uneven scaling has no single factor for the tolerance, so a fit that merely comes near its
    // points is given up. The transformed curve itself stays.
    if (isFitted() && !matrix.isUniScaledOrtho() && !data(this).goesThroughFit())
        fit = {};
    return Zorv::eOk;
}

Status ZrDbSpline::subGetEdges(bool extended, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    if (isNull())
        return Zorv::eNotApplicable;
    edges.emplace_back(curve().copy());
    if (!extended || isClosed())
        return Zorv::eOk;
    const ZrGeInterval range = curve().interval();
    // The extensions leave both ends outwards: along the derivative at the end, against it at the
    // start.
    edges.push_back(
        std::make_unique<ZrGeRay3d>(curve().endPoint(), curve().derivative(range.upperBound(), 1)));
    edges.push_back(
        std::make_unique<ZrGeRay3d>(curve().startPoint(), -curve().derivative(range.lowerBound(), 1)));
    return Zorv::eOk;
}

Status ZrDbSpline::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // Fit points come first and control points after them, and subMoveGripPointsAt counts on this
    // order. With 4 fit points and 6 control points, grips 0 to 3 are fit points and 4 to 9
    // control points.
    for (const ZrGePoint3d& point : data(this).fit.points)
        points.append(point);
    for (const ZrGePoint3d& point : curve().points())
        points.append(point);
    return Zorv::eOk;
}

namespace
{
// Control points through which the curve goes: its ends, and where it may have a corner.
std::vector<std::size_t> cornersOf(const ZrGeNurbCurve3d& curve)
{
    if (curve.isPeriodic())
        return {};
    const std::vector<double>& knots = curve.knots().values();
    const auto degree = static_cast<std::size_t>(curve.degree());
    std::vector<std::size_t> corners{0};
    // The search goes from one run of equal knots to the next, after the first degree + 1 knots.
    // For degree 3 and knots 0 0 0 0 1 1 1 2 2 2 2, the runs begin at 4 and 7 and give the control
    // points 0, 3 and 6.
    for (std::size_t knot = degree + 1, next = knot; knot < knots.size(); knot = next) {
        while (next < knots.size() && knots[next] == knots[knot])
            ++next;
        // A knot repeated as often as the degree pins the curve to a control point, so it may turn
        // sharply there.
        if (next - knot >= degree)
            corners.push_back(knot - 1);
    }
    return corners;
}

// Moves control points. Lines that were joined into the curve stay straight when one of their ends goes
// elsewhere.
void movePoints(ZrGeNurbCurve3d& curve, const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const std::vector<ZrGePoint3d> before = curve.points();
    const auto isStraight = [&](std::size_t first, std::size_t last) {
        const ZrGeLineSeg3d line(before[first], before[last]);
        const double allowed = 1e-9 * before[first].distanceTo(before[last]);
        return std::all_of(before.begin() + static_cast<std::ptrdiff_t>(first),
                           before.begin() + static_cast<std::ptrdiff_t>(last),
                           [&](const ZrGePoint3d& point) { return line.distanceTo(point) <= allowed; });
    };
    // New places are worked out from the old ones, so an index listed twice still moves its point
    // once.
    for (const int index : indices)
        curve.setControlPoint(index, before[static_cast<std::size_t>(index)] + offset);
    const auto degree = static_cast<std::size_t>(curve.degree()); // a line has no more spans than one
    const std::vector<std::size_t> corners = cornersOf(curve);
    for (std::size_t corner = 1; corner < corners.size(); ++corner) {
        const std::size_t first = corners[corner - 1], last = corners[corner];
        const ZrGePoint3d start = curve.points()[first], end = curve.points()[last];
        const ZrGeVector3d way = before[last] - before[first];
        // Just a single span that was straight and had an end moved is straightened. If neither
        // end moved, an inner point that was dragged stays where it was put.
        if (last - first != degree || (start == before[first] && end == before[last]) ||
            !isStraight(first, last))
            continue;
        for (std::size_t i = first + 1; i < last; ++i) {
            // The share is how far along the old line the point lay, and it keeps that on the new
            // one. On a line from (0,0) to (3,0) whose end goes to (3,3), the point at (1,0) has a
            // share of 1/3 and goes to (1,1).
            const double share = (before[i] - before[first]).dotProduct(way) / way.lengthSqrd();
            curve.setControlPoint(static_cast<int>(i), start + (end - start) * share);
        }
    }
}

// An end that was moved back past the points before it would fold the curve. They go along, the less the
// farther they lie from it.
void unfoldEnd(ZrGeNurbCurve3d& curve, const std::vector<ZrGePoint3d>& before, const ZrArray<int>& moved,
               const ZrGeVector3d& offset, bool atStart)
{
    const int count = static_cast<int>(before.size());
    // Points are counted from the end in question, so the same code serves both ends.
    const auto indexOf = [=](int fromEnd) { return atStart ? fromEnd : count - 1 - fromEnd; };
    const auto point = [&](int fromEnd) { return before[static_cast<std::size_t>(indexOf(fromEnd))]; };
    int first = 0; // that stayed
    while (first < count && moved.contains(indexOf(first)))
        ++first;
    // This leads from the first point that stayed to its moved neighbour, as they lay before. It
    // is zero if the end did not move or everything did, and then the test below returns.
    const ZrGeVector3d way = first > 0 && first < count ? point(first - 1) - point(first) : ZrGeVector3d();
    // A negative product means the neighbour has passed behind the point that stayed. With a way
    // of (2,0,0), an offset of (-5,0,0) gives -3 * 2 = -6, while (-1,0,0) gives 2 and needs
    // nothing.
    if ((way + offset).dotProduct(way) >= 0)
        return;
    std::vector<double> lengths{0}; // along the frame
    // The move is spread over twice its length along the frame, or over as much frame as there is.
    // At least one length is added, because a zero offset has already returned.
    for (int i = first; i < count && lengths.back() < 2 * offset.length(); ++i)
        lengths.push_back(lengths.back() + point(i - 1).distanceTo(point(i)));
    for (std::size_t i = 1; i < lengths.size(); ++i) {
        const int behind = first - 1 + static_cast<int>(i);
        // For an offset 5 long and points 2 apart, the lengths run to 10. The first point that
        // stayed gets 0.8 of the offset, the next 0.6, and the last one reached gets 0, so the
        // pull fades out without a jump.
        curve.setControlPoint(indexOf(behind), point(behind) + offset * (1 - lengths[i] / lengths.back()));
    }
}

void moveFrame(ZrGeNurbCurve3d& curve, const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Taken before the move, because unfoldEnd compares with where the points were.
    const std::vector<ZrGePoint3d> before = curve.points();
    movePoints(curve, indices, offset);
    for (const bool atStart : {true, false})
        if (!curve.isPeriodic())
            unfoldEnd(curve, before, indices, offset, atStart);
}
} // namespace

Status ZrDbSpline::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const int fitCount = fitPointCount();
    ZrArray<int> fitPoints;
    for (const int index : indices)
        if (index < fitCount)
            fitPoints.append(index);
    // If any fit point is among the grips, the chosen control points are ignored, since refitting
    // makes new ones anyway. Negative indices end up here too and are refused there.
    if (!fitPoints.isEmpty())
        return subMoveStretchPointsAt(fitPoints, offset);
    ZrArray<int> framePoints;
    for (const int index : indices) {
        // All indices are at least fitCount by now, so just the upper bound is left to check.
        // Nothing has moved yet when a bad one is found.
        if (index - fitCount >= numControlPoints())
            return Zorv::eBadIndex;
        framePoints.append(index - fitCount);
    }
    moveFrame(data(this).curve, framePoints, offset);
    // Control points moved by hand no longer follow from the fit points.
    data(this).fit = {};
    return Zorv::eOk;
}

Status ZrDbSpline::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // One kind of point is handed out, not both as for the grips, and subMoveStretchPointsAt
    // chooses its list by the same test.
    for (const ZrGePoint3d& point : isFitted() ? data(this).fit.points : curve().points())
        points.append(point);
    return Zorv::eOk;
}

Status ZrDbSpline::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const int count = isFitted() ? fitPointCount() : numControlPoints();
    // The indices are checked before anything moves, so a bad one does not leave the spline half
    // stretched.
    for (const int index : indices)
        if (index < 0 || index >= count)
            return Zorv::eBadIndex;
    // Moving every point is a plain shift, which keeps the curve's exact shape and its fit data
    // without a refit.
    if (indices.length() == count)
        return subTransformBy(ZrGeMatrix3d::translation(offset));
    if (isFitted())
        return editFit(this, [&](Fit& fit) {
            for (const int index : indices)
                fit.points[static_cast<std::size_t>(index)] += offset;
        });
    // The spline has no fit data here, so there is none to drop as after a grip move.
    moveFrame(data(this).curve, indices, offset);
    return Zorv::eOk;
}
