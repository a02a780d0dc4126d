// UCS: the plane in which the user draws.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/message_names.h"
#include "database/coordinates.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "viewports/current_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
int askWorldPoint(unsigned question, ZrGePoint3d& point, const wchar_t* keywords = nullptr)
{
    const unsigned control = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck |
                             InputControl::AllowNull | (keywords ? InputControl::MatchKeywords : 0);
    CZrGetUserInput input(static_cast<int>(control), keywords);
    input.prompt(rcCoreMsg(question));
    const int status = input.GetPoint(point.data());
    if (status == UDStatus::Value) {
        setLastInputPoint(point);
        cvltw(point.data(), point.data());
    }
    return status;
}

bool turn(ZrDbUcsPlane& plane, const ZrGeVector3d& axis)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskUcsAngle));
    double angle = M_PI / 2;
    const int status = input.GetAngle(&angle);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return false;
    const ZrGeMatrix3d matrix = ZrGeMatrix3d::rotation(angle, axis, plane.origin());
    return plane.setUcs(plane.origin(), matrix * plane.xAxis(), matrix * plane.yAxis()) == Zorv::eOk;
}

bool faceScreen(ZrDbUcsPlane& plane)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const ZrGePoint3d corner = viewport->cvdtw({0, 0, 0});
    return plane.setUcs(plane.origin(), (viewport->cvdtw({1, 0, 0}) - corner).normal(),
                        (viewport->cvdtw({0, 1, 0}) - corner).normal()) == Zorv::eOk;
}
} // namespace

bool askAxes(ZrDbUcsPlane& plane, const ZrGePoint3d& origin)
{
    ZrGePoint3d onX, onPlane;
    const int first = askWorldPoint(Message::AskXAxis, onX);
    if (first != UDStatus::Value && first != UDStatus::Null)
        return false;
    const ZrGeVector3d x = first == UDStatus::Value ? onX - origin : plane.xAxis();
    int second = UDStatus::Null;
    if (first == UDStatus::Value)
        second = askWorldPoint(Message::AskXyPlane, onPlane);
    if (second != UDStatus::Value && second != UDStatus::Null)
        return false;
    const ZrGeVector3d y = second == UDStatus::Value       ? onPlane - origin
                           : x.isParallelTo(plane.zAxis()) ? plane.yAxis()
                                                           : plane.zAxis().crossProduct(x);
    if (plane.setUcs(origin, x.normal(), y.normal()) == Zorv::eOk)
        return true;
    CZrCoreInput().badinput(rcCoreMsg(Message::PointsInLine), false);
    return false;
}

void setucs()
{
    enum Option { World = 1, Previous, View, X, Y, Z };
    ZrDbUcsPlane plane = *csps;
    ZrGePoint3d origin;
    bool isNew = false, isPrevious = false;
    switch (askWorldPoint(Message::AskUcs, origin, rcCoreMsg(Message::UcsKeywords))) {
    case UDStatus::Value: isNew = askAxes(plane, origin); break;
    case UDStatus::Null:
    case World:
        plane = {};
        isNew = true;
        break;
    case Previous:
        isPrevious = previousUcs(plane);
        if (!isPrevious)
            CZrCoreInput().badinput(rcCoreMsg(Message::NoPreviousUcs), false);
        break;
    case View: isNew = faceScreen(plane); break;
    case X: isNew = turn(plane, plane.xAxis()); break;
    case Y: isNew = turn(plane, plane.yAxis()); break;
    case Z: isNew = turn(plane, plane.zAxis()); break;
    default: break;
    }
    if (isPrevious)
        ini_prcs();
    else if (isNew)
        ini_newcs();
    else
        return;
    apply_cs(plane, 1, 0, true);
}
