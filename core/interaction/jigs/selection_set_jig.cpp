/*
 * Drags a set of objects for a ZrEdSelectionSetJig. The drag engine asks JigCallback for each
 * sample and for the change of each copy, and it passes both on to the jig. The call returns when
 * the drag is over, so the set, the callback and the constraint settings can live on the stack.
 */
#include "dragging/drag_hooks.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"
#include "input/ZrEdSelectionSetJig.h"
#include "selected/SSet.h"
#include "throat/command_state.h"

namespace
{

class JigCallback : public ZrEdDraggerCallback
{
public:
    explicit JigCallback(ZrEdSelectionSetJig& jig) : m_jig(jig) {}

private:
    ZrEdJig::DragStatus subSample(const ZrEdDragger*, ZrGePoint3d& point) override
    {
        return m_jig.sampler(point);
    }
    ZrEdJig::DragStatus subUpdateEntity(const ZrEdDragger*, ZrDbEntity* copy, int index) override
    {
        return m_jig.updateEntity(copy, index);
    }

    ZrEdSelectionSetJig& m_jig;
};

} // namespace

ZrEdSelectionSetJig::DragStatus ZrEdSelectionSetJig::drag(const ZrArray<ZrDbObjectId>& objects)
{
    ZrDragger* const engine = curDragger();
    SSet set;
    // Nothing to drag, or no engine to do it, counts as cancelled, and the jig's own set is left
    // alone.
    if (!engine || objects.isEmpty() || !set.addMultiple(objects, false))
        return Cancelled;
    m_dragSet = objects;
    constexpr unsigned relaxesConstraints = 0x10000000;
    constexpr int followAtOnce = 2, giveWay = 8, thisCommand = -1;
    AssocDraggerParams constraints;
    constraints.setAssocDraggerContext(kDragSelection);
    // The flags are 2, or 2 | 8 = 10 when the active command has the bit that relaxes constraints.
    constraints.setAssocDraggerFlags(
        followAtOnce | (zredGetActiveCommandFlags(thisCommand) & relaxesConstraints ? giveWay : 0));
    JigCallback callback(*this);
    return static_cast<DragStatus>(
        engine->start(DragFlag::AtOnce, nullptr, &set, &callback, false, &constraints, nullptr));
}
