/*
 * Writes the groups that define a helix behind those of its spline, and builds a helix shape from
 * them again on reading. Reading takes the groups behind the last class mark as the helix's own
 * and the last control point before them as the end of the curve. That end settles what the
 * numbers leave open: the starting direction of a helix that begins on its axis, and another top
 * radius where the given one misses the end. Outside of lists, a shape that still ends elsewhere
 * is given up.
 */
#include "database/exchange/kinds/helix_fields.h"

#include <algorithm>

#include "database/exchange/fields.h"
#include "geometry/matrices.h"

namespace zr
{
namespace
{
namespace Code
{
constexpr int Class = 100, Base = 10, Start = 11, Axis = 12, TopRadius = 40, Turns = 41, TurnHeight = 42,
              ControlPoint = 10, IsRightHanded = 290, Keeps = 280, Release = 90,
              Maintenance = 91; // of the helix's own fields
}

// The groups behind the last name of a class. The same codes mean other things before it.
std::span<const Group> ownGroups(const ObjectGroups& groups)
{
    // Without a class mark the search reaches 0, and every group counts as the helix's own.
    const auto all = groups.fields();
    std::size_t begin = all.size();
    while (begin > 0 && all[begin - 1].code != Code::Class)
        --begin;
    return all.subspan(begin);
}

const Group* find(std::span<const Group> groups, int code)
{
    const auto found = std::ranges::find(groups, code, &Group::code);
    return found == groups.end() ? nullptr : &*found;
}

double numberAt(std::span<const Group> groups, int code)
{
    const Group* const group = find(groups, code);
    return group ? group->real : 0;
}

ZrGePoint3d pointAt(std::span<const Group> groups, int code)
{
    return {numberAt(groups, code), numberAt(groups, code + 10), numberAt(groups, code + 20)};
}

// The last control point.
std::optional<ZrGePoint3d> endOfCurve(const ObjectGroups& groups)
{
    const auto all = groups.fields();
    // The helix's base has code 10 too, so its groups are cut off before the search for a control
    // point.
    const auto curve = all.first(all.size() - ownGroups(groups).size());
    for (std::size_t i = curve.size(); i > 0; --i)
        if (curve[i - 1].code == Code::ControlPoint)
            return pointAt(curve.subspan(i - 1), Code::ControlPoint);
    return {};
}
} // namespace

void writeHelix(FieldWriter& f, const HelixShape& shape)
{
    constexpr int turns = 1;
    f.out.text(Code::Class, "ZrDbHelix");
    if (f.out.names()) {
        f.put(Code::Release, 29);
        f.put(Code::Maintenance, 63);
    }
    f.put(Code::Base, shape.base);
    f.put(Code::Start, shape.startPoint());
    f.put(Code::Axis, shape.axis);
    f.put(Code::TopRadius, shape.topRadius);
    f.put(Code::Turns, shape.turns);
    f.put(Code::TurnHeight, shape.turnHeight());
    f.put(Code::IsRightHanded, !shape.isClockwise);
    f.put(Code::Keeps, turns);
}

std::optional<HelixShape> helixIn(const ObjectGroups& groups)
{
    const auto own = ownGroups(groups);
    const Group* const sense = find(own, Code::IsRightHanded);
    if (!sense || !find(own, Code::Base) || !find(own, Code::Start) || !find(own, Code::Turns))
        return {};
    HelixShape shape;
    shape.base = pointAt(own, Code::Base);
    shape.axis = pointAt(own, Code::Axis).asVector();
    shape.start = pointAt(own, Code::Start) - shape.base;
    shape.baseRadius = shape.start.length();
    shape.topRadius = numberAt(own, Code::TopRadius);
    shape.turns = numberAt(own, Code::Turns);
    // The file has the height of one turn: 5 turns of 2 are 10 high.
    shape.height = shape.turns * numberAt(own, Code::TurnHeight);
    shape.isClockwise = !sense->integer;

    const bool isList = groups.angleUnit != degree; // there the user changes these numbers alone
    const std::optional<ZrGePoint3d> end = endOfCurve(groups);
    if (!end || shape.axis.isZeroLength())
        return shape.tidy() ? std::optional(shape) : std::nullopt;
    // out is the part of the way to the end that stands at right angles to the axis; its length is
    // the radius there.
    const ZrGeVector3d up = shape.axis.normal(), way = *end - shape.base;
    const ZrGeVector3d out = way - up * up.dotProduct(way);
    // Turning the end's direction back by all turns gives the start: 2.25 turns counterclockwise
    // go back by 810 degrees, which is a quarter turn. baseRadius was taken before and stays 0.
    if (shape.start.isZeroLength()) // it begins on its axis: only its end tells how it is turned
        shape.start = ZrGeMatrix3d::rotation(2 * M_PI * shape.turns * (shape.isClockwise ? 1 : -1), up) * out;
    const auto endsThere = [&] {
        // With radii of 10 and 10 and a height of 80, the end may be off by 0.1.
        constexpr double nearEnough = 1e-3; // of its size
        const double size = shape.baseRadius + shape.topRadius + shape.height;
        return shape.endPoint().distanceTo(*end) <= nearEnough * size;
    };
    if (!shape.tidy())
        return {};
    if (isList || endsThere())
        return shape;
    shape.topRadius = out.length(); // others write another radius
    return endsThere() ? std::optional(shape) : std::nullopt;
}

} // namespace zr
