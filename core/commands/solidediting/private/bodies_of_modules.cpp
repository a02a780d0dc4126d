/*
 * Combines a body with others through the extension that its class provides, and holds the results
 * in memory. Callers run the combinations first, then fetch the results with `take`, which also
 * closes the original, and finally pass them to `replaceBodies`, which adds them to the drawing
 * and erases the old bodies.
 */
#include "solidediting/private/bodies_of_modules.h"

#include <iterator>
#include <utility>

#include "database/extensions.h"
#include "drawing/new_curves.h"

const ZrDbCombinePE* combinerOf(zr::Combination how, ZrDbObjectId body)
{
    switch (how) {
    case zr::Combination::Unite: return extensionOf<ZrDbUnionPE>(body);
    case zr::Combination::Intersect: return extensionOf<ZrDbIntersectPE>(body);
    default: return extensionOf<ZrDbSubtractPE>(body);
    }
}

const ZrDbEntity* CombinedBody::body() const
{
    if (!m_isCombined)
        return m_original.object();
    return m_made.empty() ? nullptr : m_made.front().get();
}

bool CombinedBody::with(zr::Combination how, const ZrDbEntity& other)
{
    const ZrDbEntity* const before = body();
    if (!before)
        return true; // nothing stays nothing
    const ZrDbCombinePE* const combiner = combinerOf(how, m_id);
    NewBodies made;
    m_status = combiner ? combiner->combine(*before, other, made) : Zorv::eNotApplicable;
    if (m_status != Zorv::eOk)
        return false;
    // `before` points into this element once something was combined, so it may go only after
    // `combine` has read it. A failed step returns earlier and leaves the last result intact.
    if (m_isCombined)
        m_made.erase(m_made.begin());
    m_isCombined = true;
    m_made.insert(m_made.begin(), std::make_move_iterator(made.begin()), std::make_move_iterator(made.end()));
    return true;
}

bool CombinedBody::withAll(zr::Combination how, const std::vector<ZrDbObjectId>& others, std::size_t from)
{
    // Ids that can't be opened are passed over. With `from` 1, three ids give two steps.
    for (std::size_t i = from; i < others.size(); ++i)
        if (const ZrDbObjectPointer<ZrDbEntity> other(others[i]); other && !with(how, *other))
            return false;
    return true;
}

NewBodies CombinedBody::take()
{
    m_original.close();
    // Empty if nothing was combined.
    return std::move(m_made);
}

bool replaceBodies(const std::vector<ZrDbObjectId>& before, NewBodies made)
{
    // Heirs come first because they are modelled on the first old body, which must still be there.
    // With no results, the old ones are just erased.
    for (std::unique_ptr<ZrDbEntity>& each : made)
        if (const ZrDbObjectPointer<ZrDbEntity> like(before.front());
            !like || !addHeirOf(*like, std::move(each)))
            return false;
    for (const ZrDbObjectId id : before)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    return true;
}
