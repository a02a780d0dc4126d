#include "scripting/private/told_places.h"

#include <functional>
#include <optional>

#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "runtime/ZrRxClass.h"
#include "scripting/object_lists.h"

namespace
{
bool isOf(ZrDbObjectId id, const ZrRxClass* kind)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(kind);
}

// Of the loops, or of the points that are measured. Nothing: the list names none.
std::optional<std::size_t> hashOfPlaces(ZrDbObjectId object, const resbuf* list)
{
    constexpr int extendedData = -3, loops = 91, behindLoops = 75, firstMeasured = 13, lastMeasured = 16;
    const bool isHatch = isOf(object, ZrDbHatch::desc());
    if (!isHatch && !isOf(object, ZrDbDimension::desc()))
        return {};
    std::optional<std::size_t> hash;
    const auto add = [&](double number) { hash = hash.value_or(0) * 31 + std::hash<double>()(number); };
    bool isInLoops = false;
    for (; list && list->restype != extendedData; list = list->next) {
        const int code = list->restype;
        isInLoops = isHatch && code != behindLoops && (isInLoops || code == loops);
        const bool isPoint =
            isHatch ? isInLoops && code >= 10 && code < 20 : code >= firstMeasured && code <= lastMeasured;
        if (isPoint) {
            add(list->value.pointValue[0]);
            add(list->value.pointValue[1]);
        } else if (isInLoops && code >= 40 && code < 60)
            add(list->value.realValue);
    }
    return hash;
}

void takeArea(ZrDbImpHatch& hatch, const ZrDbImpHatch& from)
{
    hatch.loops = from.loops;
    hatch.lostLoops = from.lostLoops;
    hatch.wholeLoops = from.wholeLoops;
    hatch.seedPoints = from.seedPoints;
    hatch.extruded.set(from.extruded.normal(), from.extruded.thickness());
    hatch.elevation = from.elevation;
    if (hatch.patternName != from.patternName || hatch.patternScale != from.patternScale ||
        hatch.patternAngle != from.patternAngle || hatch.isDouble != from.isDouble)
        return;
    hatch.origin = from.origin;
    hatch.lines = from.lines;
}
} // namespace

ToldPlaces& ToldPlaces::ofDocument()
{
    return GetDocGlobals()->part<ToldPlaces>();
}

void ToldPlaces::note(ZrDbObjectId object, const resbuf* list)
{
    if (const auto hash = hashOfPlaces(object, list))
        m_hashes[object].insert(*hash);
}

bool ToldPlaces::has(ZrDbObjectId object, const resbuf* list)
{
    const auto hash = hashOfPlaces(object, list);
    const auto told = hash ? m_hashes.find(object) : m_hashes.end();
    if (told == m_hashes.end())
        return false;
    const bool isTold = told->second.contains(*hash);
    if (!isTold) // who writes the first list back afterwards takes that change back
        m_hashes.erase(told);
    return isTold;
}

static std::unique_ptr<ZrRxObject> copyOfHatch(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(isOf(id, ZrDbHatch::desc()) ? id : ZrDbObjectId());
    return std::unique_ptr<ZrRxObject>(hatch ? hatch->clone() : nullptr);
}

PlaceKeeper::PlaceKeeper(ZrDbObjectId object, const resbuf* list)
    : m_object(ToldPlaces::ofDocument().has(object, list) ? object : ZrDbObjectId()),
      m_before(copyOfHatch(m_object))
{
}

PlaceKeeper::~PlaceKeeper() = default;

void PlaceKeeper::keepArea(ZrDbObject& object) const
{
    ZrDbHatch* const hatch = m_before ? ZrDbHatch::cast(&object) : nullptr;
    const ZrDbHatch* const before = ZrDbHatch::cast(m_before.get());
    if (hatch && before && hatch->associative() && before->associative())
        takeArea(*hatch->impHatch(), *before->impHatch());
}

void PlaceKeeper::followTies() const
{
    ZrDbObjectId ties;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(m_object); dimension)
        ties = zrdbAttached(&*dimension, ZrDbDimAssoc::dictionaryKey);
    if (const ZrDbObjectPointer<ZrDbDimAssoc> own(ties, ZrDb::kForWrite); own)
        own->updateDimension();
}
