/*
 * Reads radial dimensions with a jogged line, which have a centre besides the point where their
 * line begins, as plain ZrDbRadialDimension objects. makeRadius builds the object from the file's
 * groups, and tellWholeRadius then scales its length factor so that it tells the radius from the
 * true centre. forgetFactor takes the same scaling out of extended data, and
 * leaveOutTiesOfPlainRadii gathers the associations of radii that have no original for a release.
 */
#include "database/exchange/others/jogged_radii.h"

#include "database/dimensions/dimension_data.h"
#include "database/dimensions/own_values.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/originals.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrecord.h"
#include "runtime/resbuf.h"

namespace zr
{

namespace
{
constexpr int centre = 10, onArc = 13, beginning = 14;
}

// With 50 from the centre to the arc and a measurement of 20, the factor is 2.5. A length of zero
// gives 1, which changes nothing and avoids a division by zero.
static double factorOf(const ZrDbRadialDimension& radius, const ZrGePoint3d& centreOfArc)
{
    const double whole = centreOfArc.distanceTo(radius.chordPoint()), shown = radius.measurement();
    return whole > 0 && shown > 0 ? whole / shown : 1;
}

// Its own points have other codes than those of plain ones.
std::unique_ptr<ZrDbEntity> makeRadius(const ObjectGroups& jogged, ObjectFinder& finder)
{
    const FieldReader f(jogged, finder);
    auto radius = std::make_unique<ZrDbRadialDimension>();
    FieldReader all(jogged, finder);
    findExchangeClass(ZrDbRadialDimension::desc())->read(all, *radius);
    DimensionData& data = dataOf(radius.get());
    // Has to follow the general reading, which would otherwise overwrite these points with those
    // under the plain codes.
    data.points[0] = f.valueOr(beginning, ZrGePoint3d());
    data.points[1] = f.valueOr(onArc, ZrGePoint3d());
    data.leaderLength = 0; // the group means an angle there
    return radius;
}

void tellWholeRadius(ZrDbEntity& entity, const ObjectGroups& jogged, ObjectFinder& finder)
{
    const auto& radius = static_cast<const ZrDbRadialDimension&>(entity);
    const double factor = factorOf(radius, FieldReader(jogged, finder).valueOr(centre, ZrGePoint3d()));
    // Multiplies the factor already in force instead of replacing it: 2 becomes 5 where the radius
    // is 2.5 times as long as the line drawn.
    setOwnValue(entity, L"DIMLFAC", lookOf(radius).dimlfac() * factor);
}

void forgetFactor(resbuf* data, const ZrDbEntity& radius, std::string_view jogged)
{
    ZrGePoint3d whole;
    GroupReader groups(jogged);
    // Codes 10, 20 and 30 become the places 0, 1 and 2.
    for (Group group; groups.next(group);)
        if (group.code == centre || group.code == centre + 10 || group.code == centre + 20)
            whole[group.code / 10 - 1] = group.real;
    constexpr int codeMark = 1070, realCode = 1040, lengthFactor = 144;
    // The data holds pairs, a code and then its value. Only a real right behind the length
    // factor's code is divided, so 5 becomes 2 again at a factor of 2.5.
    for (resbuf* item = data; item && item->next; item = item->next)
        if (item->restype == codeMark && item->value.shortValue == lengthFactor &&
            item->next->restype == realCode)
            item->next->value.realValue /= factorOf(static_cast<const ZrDbRadialDimension&>(radius), whole);
}

// They lie in a dictionary of their dimension.
static const ZrDbRadialDimension* radiusTiedBy(const ZrDbXrecord& record)
{
    const ZrDbStub* const dictionary =
        foreignTypeOf(record) == L"DIMASSOC" ? static_cast<ZrDbStub*>(record.ownerId()) : nullptr;
    // Two steps up: the record's owner is the dictionary, and that one's owner is the dimension.
    ZrDbStub* const owner = dictionary ? dictionary->owner : nullptr;
    return owner && !owner->isErased() ? ZrDbRadialDimension::cast(owner->slowObject()) : nullptr;
}

void leaveOutTiesOfPlainRadii(ZrDbImpDatabase& drawing, std::string_view release,
                              std::set<const ZrDbStub*>& leftOut)
{
    drawing.forEachOf<ZrDbXrecord>([&](ZrDbStub& stub) {
        const auto* const record = stub.isErased() ? nullptr : ZrDbXrecord::cast(stub.slowObject());
        const ZrDbRadialDimension* const radius = record ? radiusTiedBy(*record) : nullptr;
        // Only whether an original is found matters here; what it writes is thrown away. The
        // drawing keeps the records, and leftOut merely names them.
        GroupWriter groups(true, 16);
        if (radius && !findOriginal(*radius, release, groups))
            leftOut.insert(&stub);
    });
}

} // namespace zr
