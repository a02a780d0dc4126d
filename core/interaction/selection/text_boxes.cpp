/*
 * Gives the boxes round the texts of an entity and finds the attribute of a block reference at a
 * place. For references both go through forEachSeenAttribute, which asks the display list which
 * attributes have strokes in the current viewport, so hidden ones have no box and can't be found.
 * The last two functions work without boxes: they compare the picked leaf with the entity that was
 * picked, to tell its own attributes from those of blocks inside it.
 */
#include "selection/text_boxes.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTable.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "geometry/area.h"
#include "graphics/iterator.h"
#include "regeneration/ReachingSheet.h"
#include "runtime/ZrRxClass.h"
#include "selected/picking_record.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// The reference's own texts of which the current viewport shows a stroke.
std::unordered_set<std::int64_t> seenTexts(const ZrDbBlockReference& reference)
{
    std::unordered_set<std::int64_t> seen;
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const ZrViewport* const viewport = GetCurVP();
    if (!display || !viewport || reference.numAttributes() == 0)
        return seen;
    ZorvVectorIterator vectors;
    vectors.start(*display, segmentOf(reference.objectId()), viewport->index());
    while (!vectors.atEnd()) {
        const std::vector<ZorvVectorIterator::Level>& nesting = vectors.nesting();
        // Level 1 exists just for strokes that belong to something within the reference, so the
        // size has to be tested before nesting[1] is read.
        const bool isInside = nesting.size() > 1;
        if (isInside && nesting[1].hint == SegmentHints::Attribute)
            seen.insert(nesting[1].key);
        // One stroke is enough to know that a text is seen, so the rest of that inner entity is
        // skipped.
        isInside ? vectors.nextEntity() : vectors.next();
    }
    return seen;
}

template <class Visit> void forEachSeenAttribute(const ZrDbBlockReference& reference, const Visit& visit)
{
    const std::unordered_set<std::int64_t> seen = seenTexts(reference);
    // Visits in the order of the reference's attributes, on which attributeAt relies to let the
    // last one win.
    for (int i = 0; i < reference.numAttributes() && !seen.empty(); ++i)
        if (const ZrDbAttribute* const text = reference.attributeAt(i);
            text && seen.contains(segmentKey(text->objectId())))
            visit(*text);
}

bool isSeenIn(const ZrArray<ZrGePoint3d>& corners, const ZrGePoint3d& place, const ZrViewport& viewport)
{
    // Drops the depth in the view, so that a text counts as hit when it is seen at the place,
    // however far above or below it lies.
    const auto seen = [&](const ZrGePoint3d& point) {
        const ZrGePoint3d there = viewport.cvwtd(point);
        return ZrGePoint2d(there.x, there.y);
    };
    std::vector<ZrGePoint2d> frame;
    std::ranges::transform(corners, std::back_inserter(frame), seen);
    return zr::contains(frame, seen(place));
}
} // namespace

bool canHaveTexts(const ZrRxClass* kind)
{
    static const ZrRxClass* const kinds[] = {
        ZrDbText::desc(),  ZrDbMText::desc(),          ZrDbMLeader::desc(), ZrDbDimension::desc(),
        ZrDbTable::desc(), ZrDbBlockReference::desc(), ZrDbFcf::desc()};
    // Derived classes count too, and a null class has no texts.
    return kind && std::ranges::any_of(kinds, [&](const ZrRxClass* one) { return kind->isDerivedFrom(one); });
}

ZrArray<ZrGePoint3d> textBoxesOf(const ZrDbEntity& entity, const ZrGePoint3d& place)
{
    ZrArray<ZrGePoint3d> corners;
    // An entity may come without a text object, as a leader without a note does; then nothing is
    // appended.
    const auto add = [&](const std::unique_ptr<ZrDbMText>& text) {
        ZrArray<ZrGePoint3d> own;
        if (text)
            text->getBoundingPointsByLine(own);
        corners.append(own);
    };
    if (const auto* const line = ZrDbText::cast(&entity))
        line->getBoundingPoints(corners);
    else if (const auto* const text = ZrDbMText::cast(&entity))
        text->getBoundingPointsByLine(corners);
    else if (const auto* const note = ZrDbMLeader::cast(&entity))
        add(note->mtext());
    else if (const auto* const dimension = ZrDbDimension::cast(&entity))
        add(dimension->textObject());
    else if (const auto* const tolerance = ZrDbFcf::cast(&entity))
        tolerance->getBoundingPoints(corners);
    else if (const auto* const table = ZrDbTable::cast(&entity)) {
        ZrCell cell;
        // Outside the cells cellAt fails and the table adds nothing. In a cell with three
        // contents, the boxes of 0, 1 and 2 follow each other.
        for (int content = 0; table->cellAt(place, cell) && content < table->numContents(cell); ++content)
            add(table->paragraphsOf(cell, content));
    } else if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        forEachSeenAttribute(*reference, [&](const ZrDbAttribute& text) { text.getBoundingPoints(corners); });
    return corners;
}

const ZrDbAttribute* attributeAt(const ZrDbBlockReference& reference, const ZrGePoint3d& place)
{
    const ZrDbAttribute* found = nullptr;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return found;
    const ZrGePoint3d seen = viewport->cvwtd(place);
    const ReachingSheet sheet({seen.x, seen.y, seen.x, seen.y});
    forEachSeenAttribute(reference, [&](const ZrDbAttribute& text) {
        ZrArray<ZrGePoint3d> corners;
        text.getBoundingPoints(corners);
        // No break after a hit: a later text replaces an earlier one, as it lies on top.
        if (isSeenIn(corners, place, *viewport))
            found = &text;
    });
    return found;
}

ZrDbObjectId attributePicked(const ent_id& pick)
{
    const ZrDbObjectPointer<ZrDbAttribute> text(pick.leaf);
    // An attribute of a nested reference has that one as its owner, not the picked entity, and
    // gives null here, as does a leaf that is no attribute.
    return text && text->ownerId() == pick.entity ? pick.leaf : ZrDbObjectId();
}

bool isTextOfInnerBlock(const ent_id& pick)
{
    const ZrRxClass* const kind = pick.leaf.objectClass();
    // The class is asked first, since attributePicked also gives null for leaves that aren't
    // attributes.
    return kind && kind->isDerivedFrom(ZrDbAttribute::desc()) && attributePicked(pick).isNull();
}
