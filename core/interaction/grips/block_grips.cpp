/*
 * Works out which grips a block reference offers beyond its own: those of the objects inside it,
 * if GRIPBLOCK is on, and which of its texts' grips must be left out. The constructor first
 * collects what is seen and the limit of the visible area, then tests each movable text against
 * both. hides() and addContent() only read what it has gathered.
 */
#include "grips/private/BlockGrips.h"

#include <algorithm>

#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbSpace.h"
#include "regeneration/seen_parts.h"
#include "runtime/ZrRxClass.h"
#include "variables/system_variables.h"

BlockGrips::BlockGrips(const ZrDbEntity& entity)
    : m_reference(ZrDbBlockReference::cast(&entity)), m_hasContent(m_reference && getSysVarInt(L"GRIPBLOCK"))
{
    if (!m_reference)
        return;
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*m_reference->impEntity());
    const std::vector<std::size_t> texts = data.freeAttributes();
    // With neither content nor movable texts the walk through the seen parts is spared.
    if (!m_hasContent && texts.empty())
        return;
    findSeen();
    m_limit = SeenLimit::of(*m_reference, {});
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> snapModes, geometryIds;
    m_reference->getGripPoints(points, snapModes, geometryIds);
    // Grip 0 belongs to no text. The texts follow from 1 in the order of the list, whatever their
    // own index: attributes 0 and 3 have grips 1 and 2.
    for (int number = 1; const std::size_t text : texts) {
        if (!shows(*m_reference->attributeAt(static_cast<int>(text))))
            m_unseenTexts.emplace(number, points[number]);
        ++number;
    }
}

void BlockGrips::findSeen()
{
    static constexpr WantedParts textsAlone{
        [](const ZrRxClass& kind) { return kind.isDerivedFrom(ZrDbAttribute::desc()); },
        [](ZrDbObjectId) { return true; }};
    const auto take = [this](const SeenPart& part) {
        const bool isInner = part.references.length() > 1;
        // Something nested deeper is noted by the object directly in this block that holds it,
        // since addContent() looks only at that level.
        m_seen.insert(isInner ? part.references[1] : part.entity.objectId());
        return m_hasContent || !isInner; // the reference's own texts come first
    };
    forEachSeenPart(m_reference->objectId(), take, m_hasContent ? nullptr : &textsAlone);
}

// One that is cut through can still be moved.
bool BlockGrips::shows(const ZrDbAttribute& text) const
{
    ZrArray<ZrGePoint3d> corners;
    // Without a limit the corners stay empty, and being seen is enough.
    if (m_limit)
        text.getBoundingPoints(corners);
    return m_seen.contains(text.objectId()) &&
           (corners.isEmpty() || std::ranges::any_of(corners, [this](const ZrGePoint3d& corner) {
                return m_limit->shows(corner);
            }));
}

bool BlockGrips::hides(int number, const ZrGePoint3d& place) const
{
    // The number alone does not do: a grip that now stands elsewhere is not hidden.
    const auto unseen = m_unseenTexts.find(number);
    return unseen != m_unseenTexts.end() && unseen->second.isEqualTo(place);
}

void BlockGrips::addContent(ZrArray<ZrGePoint3d>& points) const
{
    if (!m_hasContent)
        return;
    constexpr int most = 2000; // what nobody can tell apart only costs time
    const ZrGeMatrix3d toWorld = m_reference->blockTransform();
    ZrDbQuickSpaceIterator walk;
    // The limit is tested between objects, so the last one still adds all its points: from 1999,
    // ten more make 2009.
    for (walk.setSpace(m_reference->blockTableRecord()); walk.currentStub() && points.length() < most;
         walk.nextStub()) {
        const ZrDbEntity* const entity = walk.impEntity();
        ZrArray<ZrGePoint3d> own;
        ZrArray<int> snapModes, geometryIds;
        if (entity && m_seen.contains(entity->objectId()) && !ZrDbAttributeDefinition::cast(entity))
            entity->getGripPoints(own, snapModes, geometryIds);
        // Points come in the block's coordinates and are brought to the world before the limit is
        // tested.
        for (const ZrGePoint3d& point : own)
            if (const ZrGePoint3d place = toWorld * point; !m_limit || m_limit->shows(place))
                points.append(place);
    }
}
