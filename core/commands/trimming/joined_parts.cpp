/*
 * Works out what parts give up in look and width when they are joined. PartsToJoin has to be built
 * before the join, while the parts can still be opened. Afterwards lostIn compares that record
 * with what has been erased, and add sums several results for one report.
 */
#include "trimming/joined_parts.h"

#include <algorithm>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/wide_lines.h"
#include "database/ZrDbSpline.h"
#include "trimming/message_names.h"

void LostByJoining::add(const LostByJoining& other)
{
    looks += other.looks;
    isWidth |= other.isWidth;
}

void LostByJoining::report() const
{
    if (looks > 0)
        sayLoss(Message::PartsTakeLook, looks);
    if (isWidth)
        sayLoss(Message::SplinesAreThin);
}

PartsToJoin::PartsToJoin(const ZrDbObjectIdArray& parts)
{
    for (const ZrDbObjectId id : parts)
        if (const ZrDbObjectPointer<ZrDbEntity> part(id); part)
            m_parts.push_back({id, zrdbLookOf(*part), zrdbIsWide(*part)});
}

LostByJoining PartsToJoin::lostIn(ZrDbObjectId whole) const
{
    LostByJoining lost;
    const auto own = std::ranges::find(m_parts, whole, &Part::id);
    if (own == m_parts.end())
        return lost;
    const bool isThin = ZrDbObjectPointer<ZrDbSpline>(whole);
    const auto isGone = [&](const Part& part) { return part.id != whole && part.id.isErased(); };
    // The whole is counted too: its look can't differ from itself, but if it was wide and is a
    // spline now, that width is lost.
    for (const Part& part : m_parts)
        if (part.id == whole || isGone(part)) {
            lost.looks += !(part.look == own->look);
            lost.isWidth |= isThin && part.isWide;
        }
    return lost;
}
