// CVADD, CVREMOVE and CVREBUILD: more control points for a spline or a surface, fewer, or evenly spread new
// ones.
#include <algorithm>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/meant_places.h"
#include "splines/message_names.h"
#include "splines/private/editable_splines.h"
#include "splines/private/surface_points.h"
#include "splines/splines.h"
#include "variables/system_variables.h"

namespace
{
int nearestControlPoint(const ZrDbSpline& spline, const ZrGePoint3d& place)
{
    const std::vector<ZrGePoint3d> points = spline.curve().points();
    // Nearness is judged by isMeantNearer instead of plain distance. Of equally near points the
    // first in the frame wins.
    const auto isNearer = [&](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        return isMeantNearer(place, a, b);
    };
    return static_cast<int>(std::ranges::min_element(points, isNearer) - points.begin());
}

// Click after click, each shown before. The change answers false when it can't be made.
template <class Change> Answer changeAtClicks(ZrDbObjectId id, unsigned question, const Change& change)
{
    for (;;) {
        LocalPoint local;
        // Starts from a fresh copy each time it is called. The preview calls it for one place
        // after another, and changes made to a shared copy would pile up.
        const auto changed = [&]() -> std::unique_ptr<ZrDbEntity> {
            std::unique_ptr<ZrDbSpline> spline = splineOf(id);
            return spline && change(*spline, inWorld(local)) ? std::move(spline) : nullptr;
        };
        const Answer answer = askPoint(question, local, {.preview = changed});
        // An option, an empty answer or a cancelled one goes to the caller, who knows whether it
        // means anything.
        if (!answer.isGiven())
            return answer;
        // The click is made with the same function as its preview, so the user gets what was
        // shown. If the change or the writing back fails, the click is refused and the question
        // comes again.
        if (const std::unique_ptr<ZrDbEntity> spline = changed(); !spline || !reshape(id, *spline))
            refuseAnswer(Message::NoFewerPoints);
    }
}

double farthestFrom(const ZrDbSpline& other, const ZrDbSpline& spline)
{
    constexpr int samplesOfEach = 64, mostSamples = 2000;
    // 10 control points give 640 samples; from 32 on the limit of 2000 holds.
    const int samples = std::min(samplesOfEach * spline.numControlPoints(), mostSamples);
    const ZrGeNurbCurve3d curve = spline.curve();
    const ZrGeInterval range = curve.interval();
    double farthest = 0;
    for (int i = 0; i <= samples; ++i) {
        // The steps are even in the parameter, not in length, and both ends of the curve are among
        // them.
        const ZrGePoint3d place = curve.evalPoint(range.lowerBound() + range.length() * i / samples);
        // A place for which no closest point is found is left out and doesn't count as a distance.
        if (ZrGePoint3d there; other.getClosestPointTo(place, there) == Zorv::eOk)
            farthest = std::max(farthest, place.distanceTo(there));
    }
    return farthest;
}

// What is cut or sewn along it has another shape then, by more than one sees.
void tellChange(const ZrDbSpline& former, const ZrDbSpline& rebuilt)
{
    // Measured both ways, because one way can miss a difference: a curve that covers just half of
    // the other lies on it everywhere, yet the other half is far from it.
    tellDistance(Message::CurveLiesBeside,
                 std::max(farthestFrom(former, rebuilt), farthestFrom(rebuilt, former)));
}
} // namespace

void ccCVADD()
{
    const ZrDbObjectId id = askSpline(Message::AskSplineForPoints);
    if (isSplineSurface(id))
        return addSurfacePoints(id);
    if (id.isNull())
        return;
    bool keepsShape = false;
    const auto add = [&](ZrDbSpline& spline, const ZrGePoint3d& place) {
        // The click arrives in world coordinates, while parameterAt wants a local point.
        const double param = parameterAt(spline, LocalPoint::fromWorld(place));
        // A new knot adds a control point and leaves the curve as it was; a point put into the
        // frame may change it.
        return (keepsShape ? spline.insertKnot(param) : spline.insertFramePointAt(param)) == Zorv::eOk;
    };
    // add holds keepsShape by reference, so the switch takes effect with the next click. Any
    // answer other than the option ends the command.
    while (changeAtClicks(id, keepsShape ? Message::AskNewKnot : Message::AskNewControlPoint, add).isOption())
        keepsShape = !keepsShape; // the other one was wanted
}

void ccCVREMOVE()
{
    const ZrDbObjectId id = askSpline(Message::AskSplineForPoints);
    if (isSplineSurface(id))
        return removeSurfacePoints(id);
    if (id.isNull())
        return;
    changeAtClicks(id, Message::AskControlPointToRemove, [](ZrDbSpline& spline, const ZrGePoint3d& place) {
        return spline.removeControlPointAt(nearestControlPoint(spline, place)) == Zorv::eOk;
    });
}

void ccCVREBUILD()
{
    const ZrDbObjectId id = askSpline(Message::AskSplineToRebuild);
    if (isSplineSurface(id))
        return rebuildSurface(id);
    // Two separate copies: one is rebuilt, the other stays as it was for the comparison at the
    // end.
    const std::unique_ptr<ZrDbSpline> spline = splineOf(id), former = splineOf(id);
    if (!spline)
        return;
    constexpr int mostPoints = 32767, highestDegree = 5;
    int count = spline->numControlPoints(), degree = spline->degree();
    if (!askInteger(Message::AskPointCount, count, {.byDefault = count, .least = 2, .most = mostPoints})
             .isGiven() ||
        !askInteger(Message::AskDegree, degree, {.byDefault = degree, .least = 1, .most = highestDegree})
             .isGiven())
        return;
    // Degree 3 needs at least 4 points, so 3 are refused. rebuild touches the copy alone; the
    // drawing changes with reshape, which is reached only if the rebuilding succeeded.
    if (count <= degree || spline->rebuild(degree, count) != Zorv::eOk || !reshape(id, *spline))
        return refuseAnswer(Message::TooFewForDegree);
    tellChange(*former, *spline);
}

// As the REBUILD variables say. The rebuilt spline is a new one.
void ccCVREBUILDNODIALOG()
{
    const ZrDbObjectId id = askSpline(Message::AskSplineToRebuild);
    if (isSplineSurface(id))
        return rebuildSurfaceAsSet(id);
    std::unique_ptr<ZrDbSpline> spline = splineOf(id);
    const std::unique_ptr<ZrDbSpline> former = splineOf(id);
    if (!spline)
        return;
    const int count = getSysVarInt(L"REBUILD2DCV"), degree = getSysVarInt(L"REBUILD2DDEGREE");
    if (count <= degree || spline->rebuild(degree, count) != Zorv::eOk)
        return refuseAnswer(Message::TooFewForDegree);
    // Has to come before the spline is handed over below, as the pointer is empty after that.
    tellChange(*former, *spline);
    // With 1 the picked spline takes the new shape. With any other value it stays, and the rebuilt
    // one is added beside it.
    const bool isInPlace = getSysVarInt(L"REBUILD2DOPTION") == 1;
    if (isInPlace)
        reshape(id, *spline);
    else
        addToDrawing(std::move(spline));
}
