// DIVIDE and MEASURE set points along a curve.
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbPoint.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "selection/ZrEntitySelector.h"

namespace
{
// 0 also stands for a failed query, so callers need only test for a length above 0.
double lengthOf(const ZrDbCurve& curve)
{
    double start = 0, end = 0, length = 0;
    return curve.paramRange(start, end) == Zorv::eOk && curve.lengthAt(end, length) == Zorv::eOk ? length : 0;
}

// A copy: the curve may change while the user is asked.
std::unique_ptr<ZrDbCurve> pickCurve(unsigned question, ZrGePoint3d& at)
{
    EntityPick pick;
    if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(question)) != UDStatus::Value)
        return nullptr;
    at = inWorld(pick.point);
    // The caller owns the clone. A curve without a measurable length is refused like an object
    // that is no curve.
    if (const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity); curve && lengthOf(*curve) > 0)
        return std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(curve->clone()));
    CZrCoreInput().badinput(rcCoreMsg(Message::NoCurveToMark), false);
    return nullptr;
}

// A length that the curve cannot turn into a point is passed over without a message.
void mark(const ZrDbCurve& curve, double length)
{
    double param = 0;
    ZrGePoint3d place;
    if (curve.paramAtLength(length, param) == Zorv::eOk && curve.pointAt(param, place) == Zorv::eOk)
        addToDrawing(std::make_unique<ZrDbPoint>(place));
}
} // namespace

void divideCmd()
{
    ZrGePoint3d at;
    const std::unique_ptr<ZrDbCurve> curve = pickCurve(Message::AskToDivide, at);
    CZrGetUserInput input;
    int parts = 0;
    if (!curve)
        return;
    input.prompt(rcCoreMsg(Message::AskParts));
    if (input.GetInt(parts, 2, 32767) != UDStatus::Value)
        return;
    const double length = lengthOf(*curve);
    // Length 10 in 4 parts puts points at 2.5, 5 and 7.5. A closed curve also needs one at 0, as
    // its start separates two parts.
    for (int i = curve->isClosed() ? 0 : 1; i < parts; ++i)
        mark(*curve, i * length / parts);
}

// From the end that was picked.
void measureCmd()
{
    constexpr int mostPoints = 32767;
    ZrGePoint3d at, closest;
    const std::unique_ptr<ZrDbCurve> curve = pickCurve(Message::AskToMeasure, at);
    double step = 0, param = 0, before = 0;
    if (!curve || askDistance(rcCoreMsg(Message::AskStep), step, nullptr, {}, {}) != UDStatus::Value)
        return;
    const double length = lengthOf(*curve);
    // If either query fails, before stays 0 and measuring starts at the beginning of the curve.
    if (curve->getClosestPointTo(at, closest) == Zorv::eOk &&
        curve->getParamAtPoint(closest, param) == Zorv::eOk)
        curve->lengthAt(param, before);
    // Picked beyond the middle, an open curve is measured from its end: length 10 and step 3 give
    // 7, 4 and 1. Closed curves count from their start wherever they are picked.
    const bool isBackward = !curve->isClosed() && before > length / 2;
    // The allowance keeps a last point that falls on the end despite rounding, as with length 9
    // and step 3. The upper limit stops a tiny step from flooding the drawing.
    for (int i = 1; i <= mostPoints && i * step < length * (1 + 1e-12); ++i)
        mark(*curve, isBackward ? length - i * step : i * step);
}
