#include "solids/solid_making.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "dragging/ZirDDJig.h"
#include "geometry/matrices.h"
#include "input/temporary_variable.h"
#include "modeler/solid.h"
#include "solids/message_names.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

LastSolid& lastSolid()
{
    static LastSolid last;
    return last;
}

ZrGeVector3d userXAxis()
{
    ZrGeVector3d axis = ZrGeVector3d::kXAxis;
    cvutlv(axis.data(), axis.data());
    return axis;
}

// Solids

namespace
{
Zorv::ErrorStatus makeAt(const SolidPlace& place, const SolidShape& shape, ZrDb3dSolid& solid)
{
    if (const Zorv::ErrorStatus status = shape(solid); status != Zorv::eOk)
        return status;
    const ZrGeVector3d x = inWorld(place.xAxis), z = inWorld(place.axis);
    return solid.transformBy(ZrGeMatrix3d().setCoordSystem(inWorld(place.centre), x, z.crossProduct(x), z));
}
} // namespace

std::unique_ptr<ZrDbEntity> solidAt(const SolidPlace& place, const SolidShape& shape)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    return makeAt(place, shape, *solid) == Zorv::eOk ? std::move(solid) : nullptr;
}

bool addSolid(const SolidPlace& place, const SolidShape& shape)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    const Zorv::ErrorStatus status = makeAt(place, shape, *solid);
    if (status != Zorv::eOk)
        aprintf(rcCoreMsg(Message::CannotMakeSolid), zorvErrorStatusText(status));
    return status == Zorv::eOk && addToDrawing(std::move(solid));
}

// Sizes

namespace
{
constexpr double leastSize = 1e-6; // the modeller takes less for 0
}

bool isSize(double size)
{
    return std::abs(size) > leastSize;
}

double shownSize(double size)
{
    return isSize(size) ? size : 10 * leastSize;
}

int askSize(const SizeQuestion& question, GivenSize& size, const ZrGePoint3d& from, const CurveMaker& make,
            const LengthSpan& span)
{
    ZrString text = rcCoreMsg(question.text);
    text += question.last != 0 ? ZrString::format(L" <%.16q0>: ", question.last) : ZrString(L": ");
    ZrGeVector3d way;
    double value = 0;
    const auto take = [&] {
        size.value = value;
        size.isPointed = !way.isZeroLength() && std::abs(way.length() - value) <= leastSize;
        if (!way.isZeroLength())
            size.way = way;
    };
    const CurveMaker shown = [&] {
        take();
        return make ? make() : nullptr;
    };
    for (;;) {
        const int answer = askReach(text, value, way, shown, from, question.keywords, question.control, span);
        if (answer == UDStatus::Value)
            take();
        if (answer != UDStatus::Null)
            return answer;
        if (question.last != 0) {
            size = {question.last, false, size.way};
            return UDStatus::Value;
        }
        aprint(rcCoreMsg(Message::NoUsualSize));
    }
}

// Heights

namespace
{
constexpr int polarTracking = 8; // of AUTOSNAP

// From the eye to the point.
ZrGeVector3d lineOfSight(const ZrGePoint3d& point)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return ZrGeVector3d::kZAxis;
    const ViewProjection& projection = viewport->projection();
    if (!projection.isPerspective())
        return inLocal(projection.toWorld(ZrGeVector3d::kZAxis));
    return point - inLocal(projection.toWorld(ZrGePoint3d(0, 0, projection.cameraDistance())));
}

// Of a point in the plane of the base, or off it.
double heightSeen(const HeightQuestion& question, const ZrGeVector3d& way)
{
    if (std::abs(way.z) > leastSize)
        return way.dotProduct(question.axis);
    const ZrGeVector3d sight = lineOfSight(question.base + way).normal(), &axis = question.axis;
    if (std::abs(sight.z) <= leastSize)
        return 0;                                                 // the plane is seen from its side
    const ZrGeVector3d image = axis - sight * (axis.z / sight.z); // of one unit, in the plane
    if (image.length() <= leastSize)
        return way.length(); // from above
    return way.dotProduct(image) / image.lengthSqrd();
}

double heightOf(const HeightQuestion& question, const GivenSize& size)
{
    if (size.isPointed)
        return heightSeen(question, size.way) * (question.isCentred ? 2 : 1);
    const bool hangs = !size.way.isZeroLength() && ZirDDJig::canUseDynDimJig() &&
                       heightSeen(question, size.way) < 0; // a size typed beside it says how far alone
    return hangs ? -size.value : size.value;
}

int askHeightBetweenPoints(double& height, const CurveMaker& make)
{
    ZrGePoint3d from, to;
    if (const int answer = askPoint(rcCoreMsg(Message::AskHeightFrom), from); answer != UDStatus::Value)
        return answer;
    const auto shown = [&] {
        height = from.distanceTo(to);
        return make();
    };
    for (;;) {
        const int answer = askPoint(rcCoreMsg(Message::AskHeightTo), to, nullptr, shown, &from);
        height = from.distanceTo(to);
        if (answer != UDStatus::Value || isSize(height))
            return answer;
        aprint(rcCoreMsg(Message::HeightIsZero));
    }
}
} // namespace

int askHeight(const HeightQuestion& question, double& height, const CurveMaker& make)
{
    constexpr int twoPoints = 1;
    const TemporaryVariable anyWay(L"ORTHOMODE", 0),
        noTracks(L"AUTOSNAP", getSysVarInt(L"AUTOSNAP", 0) & ~polarTracking);
    GivenSize size;
    const CurveMaker shown = [&] {
        height = heightOf(question, size);
        return make();
    };
    const LengthSpan span = [&](const ZrGePoint3d&) {
        return std::pair(inWorld(question.base), inWorld(question.base + question.axis * height));
    };
    for (;;) {
        const int answer =
            askSize({question.text, lastSolid().height, question.keywords, InputControl::NotZero}, size,
                    question.base, shown, span);
        if (answer == twoPoints)
            return askHeightBetweenPoints(height, make);
        if (answer != UDStatus::Value)
            return answer;
        height = heightOf(question, size);
        if (isSize(height))
            return answer;
        aprint(rcCoreMsg(Message::HeightIsZero));
    }
}
