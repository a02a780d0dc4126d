#include "measuring/measure.h"

#include <cmath>
#include <vector>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbCurve.h"
#include "geometry/area.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "measuring/message_names.h"
#include "selection/ZrEntitySelector.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr unsigned anyPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;

// The next one of a path, with a line from the one before.
int askNext(unsigned question, ZrGePoint3d& point, const ZrGePoint3d& before, const ZrString& keywords = {})
{
    const unsigned control = anyPoint | InputControl::FromLastPoint | InputControl::AllowNull |
                             (keywords.empty() ? 0 : InputControl::MatchKeywords);
    setLastInputPoint(before);
    CZrGetUserInput input(static_cast<int>(control), keywords);
    input.prompt(rcCoreMsg(question));
    return input.GetPointApplyOrtho(point.data());
}

// What the corners enclose so far, over the drawing, until its measuring has ended.
class AreaShade
{
public:
    void show(const std::vector<ZrGePoint3d>& path)
    {
        constexpr int green = 3;
        constexpr int quarter = 64;
        OverlayPicture::Area area{.corners = {}, .colour = ComplexColor::index(green)};
        area.fill = quarter;
        for (const ZrGePoint3d& corner : path) {
            const ZrGePoint3d seen = GetCurVP()->cvltd(corner);
            area.corners.emplace_back(seen.x, seen.y);
        }
        m_picture.show({area});
    }

private:
    OverlayPicture m_picture;
};

// False: cancelled.
bool askPath(unsigned question, std::vector<ZrGePoint3d>& path, AreaShade* shade = nullptr)
{
    for (;;) {
        if (shade)
            shade->show(path);
        ZrGePoint3d point;
        const int status = askNext(question, point, path.back());
        if (status != UDStatus::Value)
            return status == UDStatus::Null;
        path.push_back(point);
    }
}

double lengthOf(const std::vector<ZrGePoint3d>& path)
{
    double length = 0;
    for (std::size_t i = 1; i < path.size(); ++i)
        length += path[i - 1].distanceTo(path[i]);
    return length;
}

void report(ZrGeVector3d way)
{
    cvltuv(way.data(), way.data());
    aprintf(rcCoreMsg(Message::DistanceReport), way.length(), fixangle(std::atan2(way.y, way.x)),
            fixangle(std::atan2(way.z, std::hypot(way.x, way.y))));
    aprintf(rcCoreMsg(Message::DeltaReport), way.x, way.y, way.z);
}
} // namespace

void distcm()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    constexpr int multiple = 1;
    ZrGePoint3d first, second;
    CZrGetUserInput input(anyPoint, nullptr);
    input.prompt(rcCoreMsg(Message::AskFirstPoint));
    if (input.GetPoint(first.data()) != UDStatus::Value)
        return;
    const int status = askNext(Message::AskSecondPoint, second, first, rcCoreMsg(Message::MultipleKeyword));
    if (status == multiple) {
        std::vector<ZrGePoint3d> path{first};
        if (!askPath(Message::AskNextPoint, path))
            return;
        GetDocGlobals()->SetDistance(lengthOf(path), 0);
        aprintf(rcCoreMsg(Message::TotalDistance), lengthOf(path));
    } else if (status == UDStatus::Value) {
        GetDocGlobals()->SetDistance(first.distanceTo(second), 0);
        report(second - first);
    }
}

namespace
{
struct Measured {
    double area = 0;
    double length = 0;
    unsigned lengthName = Message::Perimeter;
};

bool measureCorners(const ZrGePoint3d& first, Measured& measured)
{
    std::vector<ZrGePoint3d> path{first};
    AreaShade shade;
    if (!askPath(Message::AskNextCorner, path, &shade))
        return false;
    std::vector<ZrGePoint2d> corners;
    for (const ZrGePoint3d& corner : path)
        corners.emplace_back(corner.x, corner.y);
    path.push_back(first);
    measured = {std::abs(zr::signedArea(corners)), lengthOf(path)};
    return true;
}

bool measure(const ZrDbCurve& curve, Measured& measured)
{
    double start = 0, end = 0;
    if (curve.getArea(measured.area) != Zorv::eOk || curve.paramRange(start, end) != Zorv::eOk ||
        curve.lengthAt(end, measured.length) != Zorv::eOk)
        return false;
    measured.area = std::abs(measured.area);
    measured.lengthName = ZrDbCircle::cast(&curve) ? Message::Circumference
                          : curve.isClosed()       ? Message::Perimeter
                                                   : Message::Length;
    return true;
}

// False: the user wants no more.
bool measureObject(Measured& measured)
{
    for (;;) {
        EntityPick pick;
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskMeasuredObject)) != UDStatus::Value)
            return false;
        if (pick.entry.entity.isNull())
            continue;
        const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
        if (curve && measure(*curve, measured))
            return true;
        CZrCoreInput().badinput(rcCoreMsg(Message::HasNoArea), false);
    }
}
} // namespace

// One area, or a sum of areas to which others are added or from which they are taken.
std::optional<double> measureArea()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    enum Option { Object = 1, Add, Subtract };
    int sign = 0;
    std::optional<double> total;
    for (;;) {
        CZrGetUserInput input(
            static_cast<int>(anyPoint | InputControl::AllowNull | InputControl::MatchKeywords),
            rcCoreMsg(Message::AreaKeywords));
        input.prompt(rcCoreMsg(sign > 0   ? Message::AskCornerToAdd
                               : sign < 0 ? Message::AskCornerToSubtract
                                          : Message::AskCorner));
        ZrGePoint3d first;
        const int answer = input.GetPoint(first.data());
        if (answer == Add || answer == Subtract) {
            sign = answer == Add ? 1 : -1;
            continue;
        }
        const bool isObject = answer == Object || (answer == UDStatus::Null && sign == 0);
        if (!isObject && answer != UDStatus::Value)
            return total;
        // Sums take one object after another.
        for (Measured measured; isObject ? measureObject(measured) : measureCorners(first, measured);) {
            total = total.value_or(0) + (sign ? sign * measured.area : measured.area);
            GetDocGlobals()->SetArea(*total, 0);
            GetDocGlobals()->SetPerimeter(measured.length, 0);
            aprintf(rcCoreMsg(Message::AreaReport), measured.area, rcCoreMsg(measured.lengthName),
                    measured.length);
            if (sign == 0)
                return total;
            aprintf(rcCoreMsg(Message::TotalReport), *total);
            if (!isObject)
                break;
        }
        if (sign == 0)
            return total;
    }
}

void area()
{
    measureArea();
}
