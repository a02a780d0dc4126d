#include "database/exchange/damage.h"

#include <algorithm>
#include <cmath>

#include "database/exchange/fields.h"
#include "database/exchange/kinds/helix_fields.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbSpline.h"

namespace zr
{
namespace
{
enum class Needs {
    Any,      // the group has to be there
    Positive, // with a number above 0
    Size,     // the same, but what leaves it out means the usual one
    Ratio,    // above 0 and not above 1; the same
    Direction // three coordinates that aren't all 0
};

constexpr struct {
    std::string_view type;
    int code;
    Needs needs;
} rules[] = {
    {"CIRCLE", 40, Needs::Positive}, {"ARC", 40, Needs::Positive},      {"ELLIPSE", 11, Needs::Direction},
    {"ELLIPSE", 40, Needs::Ratio},   {"RAY", 11, Needs::Direction},     {"XLINE", 11, Needs::Direction},
    {"LWPOLYLINE", 10, Needs::Any},  {"HATCH", 91, Needs::Positive},    {"MTEXT", 40, Needs::Size},
    {"MLINE", 11, Needs::Any},       {"TABLE", 91, Needs::Positive},    {"TABLE", 92, Needs::Positive},
    {"TEXT", 40, Needs::Size},       {"LEADER", 10, Needs::Any},        {"IMAGE", 11, Needs::Direction},
    {"IMAGE", 12, Needs::Direction}, {"WIPEOUT", 11, Needs::Direction}, {"WIPEOUT", 12, Needs::Direction}};

double numberOf(const Group& group)
{
    return group.kind == GroupKind::Real ? group.real : static_cast<double>(group.integer);
}

ZrGeVector3d directionOf(const ObjectGroups& entity, int code, const ZrGeVector3d& byDefault = {})
{
    constexpr int nextAxis = 10;
    double parts[] = {byDefault.x, byDefault.y, byDefault.z};
    for (int axis = 0; axis < 3; ++axis)
        if (const Group* const part = entity.find(code + axis * nextAxis))
            parts[axis] = part->real;
    return {parts[0], parts[1], parts[2]};
}

bool isDirection(const ObjectGroups& entity, int code)
{
    const ZrGeVector3d direction = directionOf(entity, code);
    const double length = std::hypot(direction.x, direction.y, direction.z); // others give huge ones
    return std::isfinite(length) && length > 0;
}

// Nobody can say which of both is meant.
bool leavesItsPlane(const ObjectGroups& ellipse)
{
    constexpr double rounded = 1e-3; // of the axis
    const ZrGeVector3d axis = directionOf(ellipse, 11),
                       normal = directionOf(ellipse, 210, ZrGeVector3d::kZAxis).normal(ZrGeTol());
    return !(std::fabs(axis.dotProduct(normal)) <= rounded * axis.length());
}

bool holds(const ObjectGroups& entity, int code, Needs needs)
{
    constexpr double roundedRatio = 1 + 1e-10;
    if (needs == Needs::Direction)
        return isDirection(entity, code);
    const Group* const group = entity.find(code);
    if (!group)
        return needs == Needs::Size || needs == Needs::Ratio;
    const double value = needs == Needs::Any ? 1 : numberOf(*group);
    return std::isfinite(value) && value > 0 && (needs != Needs::Ratio || value <= roundedRatio);
}
} // namespace

bool isDamaged(const ObjectGroups& entity)
{
    const std::string_view type = entity.type();
    if (type == "SPLINE") // control points, or those that it goes through
        return !entity.find(10) && !entity.find(11);
    if (type == "HELIX")
        return !helixIn(entity);
    if (type == "ELLIPSE" && leavesItsPlane(entity))
        return true;
    if (type == "DIMENSION") // it measures nothing
        return !entity.find(13) && !entity.find(14) && !entity.find(15);
    return std::ranges::any_of(
        rules, [&](const auto& rule) { return rule.type == type && !holds(entity, rule.code, rule.needs); });
}

bool isHollow(const ZrDbEntity& entity)
{
    const auto* const spline = ZrDbSpline::cast(&entity);
    const auto* const hatch = ZrDbHatch::cast(&entity);
    return (spline && spline->isNull()) || (hatch && hatch->numLoops() == 0);
}
} // namespace zr
