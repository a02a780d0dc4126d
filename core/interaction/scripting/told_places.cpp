/*
 * Recognizes when a program writes back places it was told earlier, for hatches, dimensions,
 * leaders and viewports. ToldPlaces keeps hashes of the coordinates for each object of a document:
 * note adds them when a list is told, has and hasLine compare a written list with them.
 * PlaceKeeper asks these once, when it is made, and must be made before the object changes, as it
 * copies the hatch then. keepArea afterwards puts the area of that copy back, and follow brings
 * the other kinds up to date with what they are tied to.
 */
#include "scripting/private/told_places.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <optional>

#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbViewport.h"
#include "runtime/ZrRxClass.h"
#include "scripting/object_lists.h"
#include "scripting/private/list_checks.h"

namespace
{
bool isOf(ZrDbObjectId id, const ZrRxClass* kind)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(kind);
}

// The hashes stop here, so extended data have no influence on them.
constexpr int extendedData = -3;

class Hash
{
public:
    // The order counts: 1, 2 gives h(1) * 31 + h(2), another value than 2, 1 as a rule. Numbers
    // are taken exactly, without a tolerance.
    void add(double number) { m_value = m_value.value_or(0) * 31 + std::hash<double>()(number); }
    void add(const resbuf& item)
    {
        // Codes from 40 on are read as one real, lower ones as a point of which x and y count but
        // not the height. Callers must pass no codes of other kinds.
        if (item.restype >= 40)
            return add(item.value.realValue);
        add(item.value.pointValue[0]);
        add(item.value.pointValue[1]);
    }
    std::optional<std::size_t> value() const { return m_value; } // nothing: the list names none

private:
    std::optional<std::size_t> m_value;
};

std::optional<std::size_t> hashOfLoops(const resbuf* list)
{
    constexpr int loops = 91, behindLoops = 75;
    Hash hash;
    bool isInLoops = false;
    for (; list && list->restype != extendedData; list = list->next) {
        const int code = list->restype;
        // Of the codes 10, 91, 10, 40, 75, 10 only the second 10 and the 40 are hashed: 91 turns
        // the state on, 75 turns it off, and what stands before or behind is no part of the loops.
        isInLoops = code != behindLoops && (isInLoops || code == loops);
        if (isInLoops && ((code >= 10 && code < 20) || (code >= 40 && code < 60)))
            hash.add(*list);
    }
    return hash.value();
}

// Groups are hashed in the order of the list, not of codes. If none of them is there, the result
// is empty and not a hash of nothing.
std::optional<std::size_t> hashOfGroups(const resbuf* list, std::initializer_list<int> codes)
{
    Hash hash;
    for (; list && list->restype != extendedData; list = list->next)
        if (std::ranges::count(codes, list->restype) > 0)
            hash.add(*list);
    return hash.value();
}

// The others are the leader's own.
std::optional<std::size_t> hashOfEnd(const resbuf* list)
{
    // Each group 10 replaces the one before, so of (0,0), (5,5), (9,5) only (9,5) is hashed.
    const resbuf* end = nullptr;
    for (; list && list->restype != extendedData; list = list->next)
        if (list->restype == 10)
            end = list;
    Hash hash;
    if (end)
        hash.add(*end);
    return hash.value();
}

// Of what others say.
std::optional<std::size_t> hashOfPlaces(ZrDbObjectId object, const resbuf* list)
{
    if (isOf(object, ZrDbHatch::desc()))
        return hashOfLoops(list);
    if (isOf(object, ZrDbDimension::desc()))
        return hashOfGroups(list, {13, 14, 15, 16});
    if (isOf(object, ZrDbLeader::desc()))
        return hashOfEnd(list);
    if (isOf(object, ZrDbViewport::desc()))
        return hashOfGroups(list, {10, 40, 41});
    return {};
}

// Kept apart from hashOfPlaces, so that a program may move the line of a dimension and its other
// points still count as told.
std::optional<std::size_t> hashOfLine(ZrDbObjectId object, const resbuf* list)
{
    return isOf(object, ZrDbDimension::desc()) ? hashOfGroups(list, {10}) : std::nullopt;
}

constexpr int textCode = 11, flagsCode = 70;
constexpr short placedText = 128; // else it lies by itself

bool isTextPlaced(const resbuf* list)
{
    // A list without flags counts as not placed. 160 has the bit for 128, 32 has not.
    const resbuf* const flags = itemOf(list, flagsCode);
    return flags && (flags->value.shortValue & placedText);
}

bool hasSamePoint(const resbuf* one, const resbuf* other, int code) // or one has none
{
    const resbuf *const a = itemOf(one, code), *const b = itemOf(other, code);
    return !a || !b || std::ranges::equal(a->value.pointValue, b->value.pointValue);
}

void takeArea(ZrDbImpHatch& hatch, const ZrDbImpHatch& from)
{
    hatch.loops = from.loops;
    hatch.seedPoints = from.seedPoints;
    hatch.extruded.set(from.extruded.normal(), from.extruded.thickness());
    hatch.elevation = from.elevation;
    // Origin and lines belong to the pattern. If one of its settings has changed, the new ones
    // stay and only the area is taken over.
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
    // Both hashes go into one set, and objects of other kinds get no entry.
    for (const auto hash : {hashOfPlaces(object, list), hashOfLine(object, list)})
        if (hash)
            m_hashes[object].insert(*hash);
    if (!isOf(object, ZrDbDimension::desc()))
        return;
    // Only the place of a text that isn't marked as placed is remembered. Once a dimension is told
    // as placed, or without a text point, the program can know it, and the mark that placeText
    // left is dropped.
    if (const auto text = hashOfGroups(list, {textCode}); text && !isTextPlaced(list))
        m_texts[object].insert(*text);
    else
        m_placed.erase(object);
}

bool ToldPlaces::has(ZrDbObjectId object, const resbuf* list)
{
    const auto hash = hashOfPlaces(object, list);
    const auto told = hash ? m_hashes.find(object) : m_hashes.end();
    if (told == m_hashes.end())
        return false;
    // Read before the erase, which destroys the set it is read from.
    const bool isTold = told->second.contains(*hash);
    if (!isTold) // who writes the first list back afterwards takes that change back
        m_hashes.erase(told);
    return isTold;
}

// Sets the flag for a placed text where a program has moved the text but not the flag. The list is
// changed in place, so this must come before it is applied to the dimension.
void ToldPlaces::placeText(ZrDbObjectId dimension, const resbuf* present, resbuf* list)
{
    constexpr int points[] = {10, 13, 14, 15, 16}; // who moves these, too, lets the text lie by itself
    const auto stays = [=](int code) { return hasSamePoint(present, list, code); };
    const auto text = hashOfGroups(list, {textCode});
    // The list stays as it is when it has no text point, has the flag already, gives a place that
    // was told before, or moves one of the other points.
    if (!text || isTextPlaced(list) || m_texts[dimension].contains(*text) ||
        !std::ranges::all_of(points, stays))
        return;
    // The text hasn't moved here. The flag is set again only if it was set by this method before,
    // since the program may still hold a list from before that.
    if (stays(textCode) && !m_placed.contains(dimension)) // a placed text is to go home
        return;
    // Flags of 32 become 160. Without a flags group nothing is set and nothing remembered.
    if (auto* const flags = const_cast<resbuf*>(itemOf(list, flagsCode))) {
        flags->value.shortValue |= placedText;
        m_placed.insert(dimension);
    }
}

// Unlike has, this forgets nothing when the line is another one.
bool ToldPlaces::hasLine(ZrDbObjectId dimension, const resbuf* list) const
{
    const auto hash = hashOfLine(dimension, list);
    const auto told = m_hashes.find(dimension);
    return hash && told != m_hashes.end() && told->second.contains(*hash);
}

// A copy of its own, so later changes to the hatch don't reach it. Null for objects of other
// kinds.
static std::unique_ptr<ZrRxObject> copyOfHatch(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(isOf(id, ZrDbHatch::desc()) ? id : ZrDbObjectId());
    return std::unique_ptr<ZrRxObject>(hatch ? hatch->clone() : nullptr);
}

// The other two members are worked out from m_object, so it must be declared before them. If the
// places are not the told ones it is null, and keepArea and follow then do nothing.
PlaceKeeper::PlaceKeeper(ZrDbObjectId object, const resbuf* list)
    : m_object(ToldPlaces::ofDocument().has(object, list) ? object : ZrDbObjectId()),
      m_hasItsLine(!ToldPlaces::ofDocument().hasLine(m_object, list)), m_before(copyOfHatch(m_object))
{
}

PlaceKeeper::~PlaceKeeper() = default;

void PlaceKeeper::keepArea(ZrDbObject& object) const
{
    ZrDbHatch* const hatch = m_before ? ZrDbHatch::cast(&object) : nullptr;
    const ZrDbHatch* const before = ZrDbHatch::cast(m_before.get());
    // Both must be associative: a hatch that the program has cut loose keeps the area it was
    // given.
    if (hatch && before && hatch->associative() && before->associative())
        takeArea(*hatch->impHatch(), *before->impHatch());
}

void PlaceKeeper::follow() const
{
    if (isOf(m_object, ZrDbLeader::desc()) || isOf(m_object, ZrDbViewport::desc()))
        return zrdbFollow(m_object);
    ZrDbObjectId ties;
    // The dimension is open only within this statement, so it is closed again before its ties are
    // opened for writing.
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(m_object); dimension)
        ties = zrdbAttached(&*dimension, ZrDbDimAssoc::dictionaryKey);
    // A line that differs from the told ones was moved by the program and stays. One that was
    // merely written back moves along.
    if (const ZrDbObjectPointer<ZrDbDimAssoc> own(ties, ZrDb::kForWrite); own)
        own->updateDimension(m_hasItsLine ? ZrDbDimAssoc::Line::Stays : ZrDbDimAssoc::Line::Moves);
}
