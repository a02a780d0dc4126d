// Drags and edits of constrained objects, from where the drag engine tells of them.
#include <memory>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"
#include "input/ZrEdSelectionSetJig.h"
#include "jigs/AssocDragState.h"
#include "reporting/usage_record.h"
#include "selection/selection_update.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

namespace
{
// Of one document.
struct AssocDrags {
    // The innermost drag stands at the back, the only place where stateOf looks and where endDrag
    // removes one.
    std::vector<std::unique_ptr<AssocDragState>> running; // one inside the other
    std::unique_ptr<AssocDragState> last;                 // until its edit has been applied
};

AssocDrags* drags(ZrDocGlobals* globals = GetDocGlobals())
{
    return globals ? &globals->part<AssocDrags>() : nullptr;
}

// Knows only the innermost drag of the current document. Any other dragger, such as an outer one
// or one without constrained objects, gets null, and the callers then do no more than the usual.
AssocDragState* stateOf(const ZrEdDragger* dragger)
{
    AssocDrags* const own = drags();
    return own && !own->running.empty() && own->running.back()->dragger() == dragger
               ? own->running.back().get()
               : nullptr;
}

// Only there while constrained objects are dragged.
class AssocDraggerCallbackOverrule : public ZrEdDraggerCallbackOverrule
{
public:
    // Applies to every object it is asked about, because stateOf decides by the dragger instead.
    bool isApplicable(const ZrRxObject*) const override { return true; }

    ZrDbEntity* cloneEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                            const ZrDbEntity* entity, int index) override
    {
        ZrDbEntity* const clone = ZrEdDraggerCallbackOverrule::cloneEntity(callback, dragger, entity, index);
        // The clone is noted under the id of the entity it was made from. The caller still
        // receives it as the base class made it.
        if (AssocDragState* const state = stateOf(dragger))
            state->addClone(entity->objectId(), clone, index);
        return clone;
    }

    Zorv::ErrorStatus drawEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                 const ZrDbEntity* entity, int index) override
    {
        // A deferred entity is answered with success although the base class hasn't drawn it.
        const AssocDragState* const state = stateOf(dragger);
        return state && state->deferDraw(entity)
                   ? Zorv::eOk
                   : ZrEdDraggerCallbackOverrule::drawEntity(callback, dragger, entity, index);
    }
};

class AssocDraggerReactor : public ZrEdDraggerReactor
{
public:
    void beginDrag(ZrEdDragger* dragger) override
    {
        AssocDrags* const own = drags();
        if (!own)
            return;
        // Cleared ahead of the test for a new state, so that even a drag without constrained
        // objects removes what an earlier one left. Otherwise followEdit would evaluate the next
        // edit with the wrong drag.
        own->last.reset();
        std::unique_ptr<AssocDragState> state = AssocDragState::of(*dragger);
        if (!state)
            return;
        curDragger()->drawEachObject();
        // One reactor serves all documents, while the list of running drags belongs to one. The
        // count therefore spans them: with two nested drags it goes 0, 1, 2, 1, 0, and the
        // overrule is added at the first step and removed at the last.
        if (m_running++ == 0)
            ZrRxOverrule::addOverrule(ZrEdDraggerCallback::desc(), &m_overrule);
        own->running.push_back(std::move(state));
    }

    void endSample(ZrEdDragger* dragger, ZrEdJig::DragStatus) override
    {
        AssocDragState* const state = stateOf(dragger);
        if (!state)
            return;
        // The answer is kept until the clones are gone, since they have to go after each sample,
        // whether the drag goes on or is cancelled.
        const bool goesOn = state->evaluateSample();
        state->discardClones();
        if (!goesOn)
            dragger->cancel();
    }

    void endDrag(ZrEdDragger* dragger, ZrEdJig::DragStatus status) override
    {
        // A state found here also proves that the document's part exists and that the list isn't
        // empty, which the lines below rely on.
        if (!stateOf(dragger))
            return;
        AssocDrags& own = *drags();
        // The state outlives its drag here, because the edit comes later. It is told of the end in
        // any case, and only then dropped if the drag was cancelled, as no edit follows that.
        own.last = std::move(own.running.back());
        own.running.pop_back();
        own.last->end();
        if (status == ZrEdJig::Cancelled)
            own.last.reset();
        if (--m_running == 0)
            ZrRxOverrule::removeOverrule(ZrEdDraggerCallback::desc(), &m_overrule);
    }

private:
    AssocDraggerCallbackOverrule m_overrule;
    int m_running = 0;
};

// After the edit that a drag was about constraints are met for good. False: they can't be, and the user knows
// why.
bool followEdit(AssocDrags& own, ZrDbDatabase* drawing)
{
    // Taking the state out makes sure that a drag is followed once: a later call finds nothing in
    // `last`. The local owner keeps it alive for the callback, which works on it.
    const std::unique_ptr<AssocDragState> drag = std::move(own.last);
    ZrDbDragAssocEvaluationCallback callback(*drag, ZrDbAssocDraggingState::LastSample);
    const Zorv::ErrorStatus error = ZrDbAssocManager::evaluateTopLevelNetwork(drawing, &callback);
    UsageRecord(L"WConstraintDrag", L"SConstraintDrag").add(L"AConstraintRelax", drag->constraintRelexed());
    if (error != Zorv::eOk)
        aprintf(L"\n%s\n", zorvErrorStatusText(error));
    return error == Zorv::eOk;
}

// Edits of selected objects are taken back then.
class EditedConstraints : public ZrSSUpdReactor
{
public:
    void beginUpdate() override
    {
        // Written ahead of the edit, so that endUpdate has a boundary to go back to with
        // undoSubCommand. Updates that no drag led to get none.
        if (const AssocDrags* const own = drags(); own && own->last)
            curDocUndoController()->writeBoundary(UndoBoundary::SubCommand);
    }
    void endUpdate() override
    {
        AssocDrags* const own = drags();
        // The order matters: followEdit does the evaluation and runs only when a drag is waiting,
        // and the report is read only after that has failed.
        if (own && own->last && !followEdit(*own, curDwg) &&
            ZrDbAssocEvaluationErrorReport::getLastReport(curDwg).onlyConstraintsRelatedActionHasEvaluated())
            undoSubCommand();
    }
};

AssocDraggerReactor dragReactor;
EditedConstraints editReactor;
} // namespace

void zredLastSampleAssocUpdateForSset(const ZrApDocument* document, const ZrArray<ZrDbObjectId>& objects)
{
    // Works on the given document, which needn't be the current one, so both the globals and the
    // database come from it.
    const auto* const imp = static_cast<const ZrApDocImpDocument*>(document);
    AssocDrags* const own = imp ? drags(imp->globals()) : nullptr;
    if (!own || !own->last)
        return;
    // Dependencies have to hear of the changed objects before the network is evaluated. Objects
    // that can't be opened as entities are passed over.
    for (const ZrDbObjectId each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each); entity)
            ZrDbAssocDependency::notifyDependenciesOnObject(entity);
    // The answer isn't used: a failure has been printed by then, and nothing is undone here.
    followEdit(*own, imp->database());
}

void initAssocDragClasses()
{
    ZrEdDragger::addReactor(&dragReactor);
    ZrSSUpdReactorManager::addReactor(&editReactor);
}

void uninitAssocDragClasses()
{
    // Removed in the reverse order of adding.
    ZrSSUpdReactorManager::removeReactor(&editReactor);
    ZrEdDragger::removeReactor(&dragReactor);
}
