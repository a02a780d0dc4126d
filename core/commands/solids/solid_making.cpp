#include "solids/solid_making.h"

#include <cmath>

#include "application/messages.h"
#include "commandloop/exported_lookup.h"
#include "database/classic_print.h"
#include "geometry/matrices.h"
#include "modeler/solid.h"
#include "solids/message_names.h"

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

ZrGeVector3d levelAcross(const ZrGeVector3d& axis)
{
    const ZrGeVector3d across = ZrGeVector3d::kZAxis.crossProduct(axis);
    return across.isZeroLength() ? userXAxis() : across.normal();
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

bool turnsWithPointer()
{
    constexpr int firstThatTurns = 2;
    return zredGetCommandVersion() >= firstThatTurns;
}

int askSize(const SizeQuestion& question, GivenSize& size, const ZrGePoint3d& from, const CurveMaker& make)
{
    const bool hasLast = question.last != 0 || !(question.wishes.control & InputControl::NotZero);
    const ZrString text = rcCoreMsg(question.text) +
                          (hasLast ? ZrString::format(L" <%.16q0>: ", question.last) : ZrString(L": "));
    ZrGeVector3d way; // null: typed
    double value = 0;
    const auto take = [&] {
        const bool isPointed = !way.isZeroLength() && !isSize(way.length() - value);
        size = {value, isPointed ? GivenSize::Pointed : GivenSize::Typed,
                way.isZeroLength() ? size.way : way};
    };
    const CurveMaker shown = [&] {
        take();
        return make();
    };
    for (;;) {
        const int answer = askReach(text, value, way, shown, from, question.wishes);
        if (answer == UDStatus::Value) {
            take();
            if (!isSize(value) && question.wishes.control & InputControl::NotZero) {
                aprint(rcCoreMsg(Message::SizeIsZero));
                continue;
            }
        }
        if (answer != UDStatus::Null)
            return answer;
        if (hasLast) {
            size = {question.last, GivenSize::Last, size.way};
            return UDStatus::Value;
        }
        aprint(rcCoreMsg(Message::NoUsualSize));
    }
}

int askDiameter(unsigned text, double lastRadius, GivenSize& radius, const ZrGePoint3d& from,
                const CurveMaker& make)
{
    const CurveMaker shown = [&] {
        radius.value /= 2;
        return make();
    };
    const int answer = askSize({text, 2 * lastRadius}, radius, from, shown);
    if (answer == UDStatus::Value)
        radius.value /= 2;
    return answer;
}

int askBetweenPoints(double& size, const CurveMaker& make)
{
    ZrGePoint3d from, to;
    if (const int answer = askPoint(rcCoreMsg(Message::AskFirstPoint), from); answer != UDStatus::Value)
        return answer;
    const auto shown = [&] {
        size = from.distanceTo(to);
        return make();
    };
    for (;;) {
        const int answer = askPoint(rcCoreMsg(Message::AskSecondPoint), to, nullptr, shown, &from);
        size = from.distanceTo(to);
        if (answer != UDStatus::Value || isSize(size))
            return answer;
        aprint(rcCoreMsg(Message::SizeIsZero));
    }
}
