/*
 * Works out how many times point marks in a block would be enlarged only because the block came in
 * another unit. Each ShownReference puts itself on a chain for its thread while its block is
 * drawn, so enlargedByUnits can multiply the factors of the references around the point. Blocks
 * treated this way carry a mark in their extended data, which takeMarksAsHere writes;
 * enlargedForOthers answers for blocks with the mark and enlargedInOldBlock for those without it.
 */
#include "database/blocks/marks_in_blocks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "database/annotative_objects.h"
#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/clone/other_units.h"
#include "database/dynamic_blocks.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPoint.h"

namespace
{

thread_local zr::ShownReference* innermost = nullptr;

// In extended data, so that copies, files and U know it as well.
constexpr wchar_t markOfBlock[] = L"ZORV_POINTS";
constexpr int programName = 1001, wholeNumber = 1070;

using Known = std::map<ZrDbObjectId, bool>;

// Also in blocks within.
bool showsPoints(ZrDbObjectId block, Known& known)
{
    const auto [found, isNew] = known.try_emplace(block, false); // a circle ends with that
    if (!isNew)
        return found->second;
    const auto isOrShowsOne = [&](ZrDbObjectId id) {
        const ZrRxClass* const kind = id.objectClass();
        const bool isReference = kind->isDerivedFrom(ZrDbBlockReference::desc());
        // Opened with a null id for anything but a reference, so that inner stays empty and only
        // real references lead into further blocks.
        const ZrDbObjectPointer<ZrDbBlockReference> inner(isReference ? id : ZrDbObjectId());
        return kind->isDerivedFrom(ZrDbPoint::desc()) ||
               (inner && showsPoints(inner->blockTableRecord(), known));
    };
    return known[block] = std::ranges::any_of(zr::entitiesOf(block), isOrShowsOne);
}

// What its numbers are multiplied with to be those of the drawing.
double growthIn(const ZrDbBlockTableRecord* block, const ZrDbDatabase& drawing)
{
    return block && !block->isLayout() ? zr::growthOfUnit(block->blockInsertUnits(), drawing) : 1;
}

// Divides the block's growth by that of its holder: if the numbers of both grow 25.4 times, the
// quotient is 1, as nothing changes between them. A holder that is a layout or can't be opened
// counts as 1.
double enlargedByUnit(const ZrDbBlockReference& reference, const ZrDbBlockTableRecord& block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> holder(reference.ownerId());
    const ZrDbDatabase& drawing = *block.database();
    const double factor = growthIn(&block, drawing) / growthIn(holder ? holder.object() : nullptr, drawing);
    // Where the unit was only a name, the user has brought the block to its size by hand.
    return zr::isRatherLarger(std::abs(reference.blockScale().sx), 1, factor) ? factor : 1;
}

} // namespace

namespace zr
{

// The exchange keeps the former innermost as m_outer, so objects have to end in the reverse order
// of their making and on the same thread. The reference is only referred to and must outlive this
// object.
ShownReference::ShownReference(const ZrDbBlockReference& reference)
    : m_reference(reference), m_outer(std::exchange(innermost, this))
{
}

ShownReference::~ShownReference()
{
    innermost = m_outer;
}

double ShownReference::enlargedByUnits(SizeOfMarks size)
{
    return innermost ? innermost->enlarged(size) : 1;
}

double ShownReference::enlarged(SizeOfMarks size)
{
    std::optional<double>& known = m_enlarged[static_cast<int>(size)];
    return known ? *known : known.emplace(findEnlarged(size));
}

// Goes outwards by recursion: 10 from the outer reference and 25.4 here make 254. With InDrawing
// an external reference ends this with 1, so that nothing further out counts; with InView its own
// factor and the outer ones go in.
double ShownReference::findEnlarged(SizeOfMarks size) const
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(m_reference.blockTableRecord());
    const bool isOtherDrawing = block && block->isFromExternalReference();
    if (!block || (isOtherDrawing && size == SizeOfMarks::InDrawing))
        return 1;
    return (m_outer ? m_outer->enlarged(size) : 1) *
           (isOtherDrawing ? enlargedByUnit(m_reference, *block) : enlargedForOthers(m_reference));
}

double enlargedForOthers(const ZrDbBlockReference& reference)
{
    // The mark is looked up at the original block, as the reference may show a representation of a
    // dynamic block.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(
        ZrDbBlockRepresentation::originalBlockTableRecord(reference.blockTableRecord()));
    return block && hasMarksAsHere(*block) && !zrdbIsAnnotative(block.object())
               ? enlargedByUnit(reference, *block)
               : 1;
}

double enlargedInOldBlock(const ZrDbBlockReference& reference)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(
        ZrDbBlockRepresentation::originalBlockTableRecord(reference.blockTableRecord()));
    Known known;
    return block && !block->isFromExternalReference() && !hasMarksAsHere(*block) &&
                   !zrdbIsAnnotative(block.object()) && showsPoints(block->objectId(), known)
               ? enlargedByUnit(reference, *block)
               : 1;
}

bool hasMarksAsHere(const ZrDbBlockTableRecord& block)
{
    // Only the presence of the data counts; the number stored with it isn't read.
    return ValueList(block.xData(markOfBlock)).get() != nullptr;
}

void takeMarksAsHere(const ZrDbObjectIdArray& blocks)
{
    Known known;
    for (const ZrDbObjectId id : blocks) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        // Opening for writing comes last, so that blocks which need no mark are never upgraded.
        if (!block || block->isLayout() || hasMarksAsHere(*block) || !showsPoints(id, known) ||
            block->upgradeOpen() != Zorv::eOk)
            continue;
        block->database()->registerApp(markOfBlock);
        ValueListBuilder list;
        list.add(programName).stringValue = strsave(markOfBlock);
        list.add(wholeNumber).shortValue = 1;
        block->setXData(list.take().get());
    }
}

} // namespace zr
