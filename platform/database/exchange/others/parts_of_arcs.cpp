#include "database/exchange/others/parts_of_arcs.h"

#include <algorithm>

#include "database/exchange/others/others_forms.h"
#include "database/ZrDbDimension.h"

namespace zr
{

namespace
{
constexpr int className = 100, mark = 70, from = 40, to = 41;

// Behind the name of its own class: all dimensions have groups of these codes.
std::span<const Group> partIn(const ObjectGroups& came)
{
    const std::span<const Group> fields = came.fields();
    const auto last = std::ranges::find(fields.rbegin(), fields.rend(), className, &Group::code).base();
    return {last, fields.end()};
}

bool isOfPart(const ObjectGroups& came)
{
    return std::ranges::any_of(partIn(came),
                               [](const Group& group) { return group.code == mark && group.integer != 0; });
}

bool liesAsItCame(const ZrDbArcDimension& now, const ObjectGroups& came)
{
    constexpr int firstEnd = 13, otherEnd = 14, centre = 15, normal = 210;
    const auto placeOf = [&](int code) {
        ZrGePoint3d place;
        for (const Group& group : came.fields())
            for (int axis = 0; axis < 3; ++axis)
                if (group.code == code + 10 * axis)
                    place[axis] = group.real;
        return place;
    };
    const auto isSameWay = [&](const ZrGePoint3d& end, int code) {
        return (end - now.centerPoint()).isCodirectionalTo(placeOf(code) - placeOf(centre));
    };
    const ZrGeVector3d up = placeOf(normal).asVector();
    return isSameWay(now.xLine1Point(), firstEnd) && isSameWay(now.xLine2Point(), otherEnd) &&
           now.normal().isCodirectionalTo(up.isZeroLength() ? ZrGeVector3d::kZAxis : up);
}
} // namespace

void writePartOfArc(FieldWriter& f, const ZrDbEntity& arcLength)
{
    const WrittenGroups came(numbersOfOriginal(arcLength));
    if (!isOfPart(came) || !liesAsItCame(static_cast<const ZrDbArcDimension&>(arcLength), came))
        return;
    for (const Group& group : partIn(came))
        if (group.code == mark || group.code == from || group.code == to)
            f.out.copy(group);
}

bool losesPartOfArc(const ZrDbEntity& entity)
{
    const auto* const arcLength = ZrDbArcDimension::cast(&entity);
    const WrittenGroups came(arcLength ? numbersOfOriginal(entity) : std::string());
    return arcLength && isOfPart(came) && !liesAsItCame(*arcLength, came);
}

} // namespace zr
