/*
 * Steps through model space and then paper space with two separate pieces of state: the object to
 * hand out next, and the one object held open as the current one. Steps in drawing order go
 * through following() and preceding(), while entnext() merges both spaces by sequence number and
 * touches neither piece. Reading an object always closes the one before it, so at most one is open
 * here. SavedScan puts both pieces aside for a nested walk and restores them afterwards.
 */
#include "regeneration/ZrScandr.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbVertex.h"
#include "variables/asymb.h"
#include "viewports/layout_viewports.h"

ZrScandr& currentScandr()
{
    // Callers get a reference, so without a document they share this idle scanner.
    static ZrScandr noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<ZrScandr>() : noDocument;
}

namespace
{
constexpr short sequenceEnd = 17;

const ZrDbSpace* modelSpace()
{
    return curDwg ? zrdbSpaceOf(curDwg->modelSpaceId()) : nullptr;
}
const ZrDbSpace* paperSpace()
{
    return curDwg ? zrdbSpaceOf(curDwg->paperSpaceId()) : nullptr;
}
const ZrDbSpace* spaceOf(const ZrDbStub* entity)
{
    return entity->owner ? zrdbSpaceOf(entity->owner) : nullptr;
}

ZrDbStub* firstOf(const ZrDbSpace* space)
{
    return space ? space->first(true) : nullptr;
}
ZrDbStub* lastOf(const ZrDbSpace* space)
{
    return space ? space->last(true) : nullptr;
}

// Vertices and attributes follow the object that they belong to, and then the mark of their end.
// Programs ask with names of layers and dictionaries, too.
const zr::Parts* partsOf(const ZrDbStub* entity)
{
    // The cast gives null for a layer or a dictionary, which then counts as having no parts.
    const auto* const object = ZrDbEntity::cast(const_cast<ZrDbStub*>(entity)->slowObject());
    const zr::Parts* const parts = object ? object->impEntity()->parts() : nullptr;
    // An empty list counts as none, so such an object is followed by the next whole one and not by
    // an end mark.
    return parts && parts->count() > 0 ? parts : nullptr;
}

// A part is owned by another entity, a whole object by a block; the flag of the owner tells them
// apart.
const ZrDbStub* wholeOf(const ZrDbStub* part) // null: it is none
{
    return part->owner && part->owner->has(ZrDbStubFlag::Entity) ? part->owner : nullptr;
}

// Erased parts are skipped, the end mark is not: with vertices A, B, C and B erased, a walk gives
// A, C and the mark, and with all three erased just the mark.
ZrDbStub* livingPart(const zr::Parts& parts, std::size_t from)
{
    while (from < parts.count() && parts.idAt(from).isErased())
        ++from;
    return from < parts.count() ? parts.idAt(from) : parts.endId();
}

// The end mark isn't in the list, so the loop runs out on it and the walk leaves the object.
ZrDbStub* nextPart(const ZrDbStub* part)
{
    const zr::Parts* const parts = partsOf(wholeOf(part));
    for (std::size_t i = 0; parts && i < parts->count(); ++i)
        if (parts->idAt(i) == part)
            return livingPart(*parts, i + 1);
    return nullptr; // it was the mark
}

// Null: the next one lies behind the whole object.
ZrDbStub* nextInside(const ZrDbStub* entity)
{
    if (wholeOf(entity))
        return nextPart(entity);
    const zr::Parts* const parts = partsOf(entity);
    return parts ? livingPart(*parts, 0) : nullptr;
}

const ZrDbStub* outermost(const ZrDbStub* entity)
{
    const ZrDbStub* const whole = wholeOf(entity);
    return whole ? whole : entity;
}

// In drawing order; the sheet follows the model.
ZrDbStub* following(const ZrDbStub* entity)
{
    if (ZrDbStub* const part = nextInside(entity))
        return part;
    entity = outermost(entity);
    ZrDbStub* const next = ZrDbSpace::next(entity, true);
    // Only the end of model space leads on to the sheet; at the end of a block or of the sheet the
    // null stands.
    return next || spaceOf(entity) != modelSpace() ? next : firstOf(paperSpace());
}

// Null stands behind the last one.
ZrDbStub* preceding(const ZrDbStub* entity)
{
    if (!entity)
        return lastOf(paperSpace()) ? lastOf(paperSpace()) : lastOf(modelSpace());
    // Going back, a part leads to its whole, and a whole to the whole before it: parts are never
    // visited backwards.
    if (const ZrDbStub* const whole = wholeOf(entity))
        return const_cast<ZrDbStub*>(whole);
    ZrDbStub* const previous = ZrDbSpace::previous(entity, true);
    return previous || spaceOf(entity) != paperSpace() ? previous : lastOf(modelSpace());
}

// Null loses against an object, and with equal numbers `b` wins, which entnext() uses for the
// sheet.
ZrDbStub* older(ZrDbStub* a, ZrDbStub* b)
{
    return !a || (b && b->sequenceNumber() <= a->sequenceNumber()) ? b : a;
}
ZrDbStub* newer(ZrDbStub* a, ZrDbStub* b)
{
    return !a || (b && b->sequenceNumber() >= a->sequenceNumber()) ? b : a;
}

// Where the search in the other space stopped last: walks over all objects go on from there.
struct OtherPlace {
    const ZrDbSpace* space = nullptr;
    ZrDbStub* entity = nullptr;
};

// The first object of the space with a number above `number`. With 3, 5 and 9, asking for 6 stops
// at 9 and remembers 5; asking for 8 then goes on from 5, while asking for 4 has to start anew, as
// 5 is already too high.
ZrDbStub* firstAfter(const ZrDbSpace* space, std::uint32_t number)
{
    OtherPlace& last = GetDocGlobals()->part<OtherPlace>();
    // The remembered object may have left the space since, and a walk from there would lead
    // nowhere useful, hence the flag.
    const bool goesOn = last.space == space && last.entity && last.entity->has(ZrDbStubFlag::InSpace) &&
                        last.entity->sequenceNumber() <= number;
    ZrDbStub* each = goesOn ? last.entity : firstOf(space);
    while (each && each->sequenceNumber() <= number) {
        last = {space, each};
        each = ZrDbSpace::next(each, true);
    }
    return each;
}
} // namespace

ZrScandr::ZrScandr() = default;
ZrScandr::~ZrScandr()
{
    termScandr();
}

void ZrScandr::initScandr()
{
    termScandr();
    m_next = nullptr;
}

// The position itself stays; initScandr() clears that as well.
void ZrScandr::termScandr()
{
    clearNonDBCurrentEntity();
    closeCurrentEntity();
    m_isPositioned = false;
}

void ZrScandr::scandr()
{
    ZrDbStub* const first = firstOf(modelSpace());
    m_next = first ? first : firstOf(paperSpace());
    m_isPositioned = true;
}

void ZrScandr::bscandr()
{
    m_next = nullptr;
    m_isPositioned = true;
}

// A null `m_next` means two things: the walk is at its end, or it never began. `m_isPositioned`
// decides, and the end is expressed through the last object, since a position has no kind of its
// own for it.
ScanPosition ZrScandr::sposn() const
{
    if (m_next)
        return ScanPosition::at(m_next);
    ZrDbStub* const last = m_isPositioned ? preceding(nullptr) : nullptr;
    return last ? ScanPosition::after(last) : ScanPosition();
}

void ZrScandr::sseek(ScanPosition position)
{
    switch (position.m_kind) {
    case ScanPosition::Kind::Start: scandr(); return;
    case ScanPosition::Kind::At: m_next = position.m_entity; break;
    // What follows is looked up now and not when the position was taken.
    case ScanPosition::Kind::After: m_next = following(position.m_entity); break;
    }
    m_isPositioned = true;
}

// An object that can't be opened is passed over, because the step is made before the attempt. If
// nothing is left to try, the object read last stays current.
int ZrScandr::nxtdr()
{
    while (ZrDbStub* const entity = inxtdr1())
        if (ifreadcur(entity))
            return 0;
    return 1;
}

// If this object can't be opened, the next one that can is read instead, so 0 alone doesn't say
// which one became current.
int ZrScandr::randdr(ZrDbStub* entity)
{
    sseek(ScanPosition::at(entity));
    return nxtdr();
}

ZrDbStub* ZrScandr::inxtdr1()
{
    ZrDbStub* const entity = m_next;
    m_next = entity ? following(entity) : nullptr;
    return entity;
}

// The position moves onto the object returned, so inxtdr1() would give the same one again. At the
// beginning it stays where it is.
ZrDbStub* ZrScandr::binxtdr()
{
    ZrDbStub* const before = preceding(m_next);
    if (before)
        m_next = before;
    return before;
}

// `end`: why there is none.
static ZrDbStub* found(ZrDbStub* entity, short end)
{
    // After a success `ol_errno` keeps its old value; only a null result makes it meaningful.
    if (!entity)
        ol_errno = end;
    return entity;
}

// Parts come right after their whole, whatever their numbers. Then the space's own successor
// competes with the first later object of the other space: with 1 and 4 in the model and 2 and 3
// on the sheet, the order is 1, 2, 3, 4.
ZrDbStub* ZrScandr::entnext(ZrDbStub* entity)
{
    if (!entity)
        return found(older(firstOf(modelSpace()), firstOf(paperSpace())), ScanEnd::Drawing);
    if (ZrDbStub* const part = nextInside(entity))
        return part;
    entity = const_cast<ZrDbStub*>(outermost(entity));
    const ZrDbSpace* const space = spaceOf(entity);
    if (!space)
        return found(nullptr, ScanEnd::NoBlock);
    ZrDbStub* const next = ZrDbSpace::next(entity, true);
    if (space == modelSpace())
        return found(older(next, firstAfter(paperSpace(), entity->sequenceNumber())), ScanEnd::Drawing);
    if (space == paperSpace())
        return found(older(firstAfter(modelSpace(), entity->sequenceNumber()), next), ScanEnd::Drawing);
    return found(next, ScanEnd::Block); // blocks are walked alone
}

ZrDbStub* ZrScandr::eidlast()
{
    ZrDbStub* onSheet = lastOf(paperSpace());
    while (onSheet && isSheetItself(onSheet->slowObject()))
        onSheet = ZrDbSpace::previous(onSheet, true);
    return newer(lastOf(modelSpace()), onSheet);
}

// The current object

ZrDbStub* ZrScandr::currentEntityId() const
{
    return m_isInDrawing && m_record.entity ? static_cast<ZrDbStub*>(m_record.entity->objectId()) : nullptr;
}

bool ZrScandr::isAtSequenceEnd() const
{
    return m_record.typeCode == sequenceEnd;
}

// `m_isInDrawing` must be set before this call, as currentEntityId() depends on it. The global
// gets null for an object that is in no drawing.
void ZrScandr::makeCurrent(ZrDbEntity* entity)
{
    m_record = {entity, entity ? static_cast<short>(entity->impEntity()->tcode()) : short{0}};
    gCurEntAdr = currentEntityId();
}

// The previous object is closed first, so after a failure there is no current object at all. The
// position isn't touched.
bool ZrScandr::ifreadcur(ZrDbStub* stub)
{
    closeCurrentEntity();
    ZrDbEntity* entity = nullptr;
    if (zrdbOpenObject(entity, stub, ZrDb::kForRead, true) != Zorv::eOk)
        return false;
    m_isInDrawing = true;
    makeCurrent(entity);
    return true;
}

// Three cases: an object of the drawing is closed, an owned one deleted, and a borrowed one merely
// forgotten.
void ZrScandr::closeCurrentEntity()
{
    if (m_isInDrawing && m_record.entity)
        m_record.entity->close();
    m_isInDrawing = false;
    m_ownEntity.reset();
    makeCurrent(nullptr);
}

// Without `owned` the caller keeps the object and has to keep it alive while it is current.
void ZrScandr::makeNonDBEntityCurrent(ZrDbEntity* entity, bool owned)
{
    closeCurrentEntity();
    if (owned)
        m_ownEntity.reset(entity);
    makeCurrent(entity);
}

void ZrScandr::clearNonDBCurrentEntity()
{
    if (!m_isInDrawing)
        closeCurrentEntity();
}

// Id and position are read before the closing, which would clear the id. An object that is in no
// drawing has no id here and doesn't come back.
SavedScan::SavedScan()
    : m_scanner(currentScandr()), m_current(m_scanner.currentEntityId()), m_position(m_scanner.sposn())
{
    m_scanner.closeCurrentEntity();
}

SavedScan::~SavedScan()
{
    // Whatever the inner walk left open goes first. Reading the old object again doesn't move the
    // position, so the order of seeking and reading is free.
    m_scanner.closeCurrentEntity();
    m_scanner.sseek(m_position);
    if (m_current)
        m_scanner.ifreadcur(m_current);
}

// For the current document

void scandr()
{
    currentScandr().scandr();
}
int nxtdr()
{
    return currentScandr().nxtdr();
}
int randdr(ZrDbStub* entity)
{
    return currentScandr().randdr(entity);
}
ZrDbStub* entnext(ZrDbStub* entity)
{
    return ZrScandr::entnext(entity);
}
ZrDbStub* eidlast()
{
    return ZrScandr::eidlast();
}
