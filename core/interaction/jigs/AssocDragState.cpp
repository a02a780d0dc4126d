/*
 * Makes the objects tied to a drag's constrained objects follow it as copies. of() yields a state
 * if a dragged object has dependencies; copies then come in through addClone, evaluateSample runs
 * the constraint network over them and draws them, and discardClones forgets them. During that run
 * the callback at the end hands the actions copies in place of originals and tells them whether
 * constraints give way. end() has to precede destruction, as the destructor leaves the key handler
 * registered.
 */
#include "jigs/AssocDragState.h"

#include <algorithm>

#include "application/messages.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "dragging/drag_hooks.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"
#include "jigs/constraint_questions.h"
#include "jigs/message_names.h"
#include "pal/messages.h"
#include "selected/SSet.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{
constexpr auto shift = static_cast<IZrEdDraggerKeyHandler::Key>(zr::Key::Shift);

std::set<ZrDbObjectId> constrainedOf(const SSet& objects)
{
    std::set<ZrDbObjectId> constrained;
    ZrDbObjectIdArray dependencies;
    for (const ent_id& each : objects) {
        // The flag is read from the stub, so objects without reactors needn't be opened at all.
        if (!static_cast<ZrDbStub*>(each.entity)->has(ZrDbStubFlag::HasReactors))
            continue;
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        ZrDbAssocDependency::getDependenciesOnObject(entity, true, true, dependencies);
        if (!dependencies.isEmpty())
            constrained.insert(each.entity);
    }
    return constrained;
}

AssocDraggerParams purposeOf(const ZrEdDragger& dragger)
{
    const auto* const purpose = AssocDraggerParams::cast(dragger.customDragData(AssocDraggerParams::desc()));
    return purpose ? *purpose : AssocDraggerParams();
}
} // namespace

std::unique_ptr<AssocDragState> AssocDragState::of(ZrEdDragger& dragger)
{
    const SSet* const objects = curDragger() ? curDragger()->dragSet() : nullptr;
    if (!objects || dragger.flags() & DragFlag::OriginalsStay)
        return nullptr;
    std::set<ZrDbObjectId> constrained = constrainedOf(*objects);
    return std::unique_ptr<AssocDragState>(
        constrained.empty() ? nullptr : new AssocDragState(dragger, std::move(constrained)));
}

// of() lets no empty set through; followClones and goesOnAfter depend on that when they take
// begin().
AssocDragState::AssocDragState(ZrEdDragger& dragger, std::set<ZrDbObjectId> constrained)
    : m_dragger(&dragger), m_flags(purposeOf(dragger).assocDraggerFlags()),
      m_scales(purposeOf(dragger).assocDraggerContext() == kDragScale), m_constrained(std::move(constrained))
{
    m_isRelaxed = m_flags & AssocDragFlag::NeverFollow;
    if (!(m_flags & AssocDragFlag::MayRelax))
        return;
    // A driven drag starts from the variable even if NeverFollow is set: at 0 the constraints hold
    // until a Shift is counted.
    if (isDriven())
        m_isRelaxed = getSysVarInt(L"CONSTRAINTRELAX") != 0;
    zredRegDraggerKeyHandler(shift, this);
}

AssocDragState::~AssocDragState() = default;

void AssocDragState::end()
{
    zredUnregDraggerKeyHandler(this);
    discardClones();
    // From here on cloneOf has no dragger to use, while the flags and the relaxed state stay
    // readable for the edit.
    m_dragger = nullptr;
}

bool AssocDragState::KeyCountChanged(Key, int count)
{
    // The count alone decides: 1 relaxes, 2 restores, 3 relaxes again.
    m_isRelaxed = count % 2 != 0;
    return true;
}

bool AssocDragState::ProcessPromptStrForDynInput(Key, ZrString& prompt)
{
    prompt += rcCoreMsg(Message::ShiftRelaxesConstraints);
    return true;
}

// ---- A sample

void AssocDragState::addClone(ZrDbObjectId original, ZrDbEntity* clone, int index)
{
    if (!clone)
        return;
    m_clones[original] = {clone, index};
    // deferDraw now holds this copy back until drawClones, since the evaluation may still change
    // it.
    if (m_constrained.contains(original))
        m_deferred.insert(clone);
}

void AssocDragState::discardClones()
{
    m_clones.clear();
    m_deferred.clear();
}

ZrDbEntity* AssocDragState::findClone(ZrDbObjectId original) const
{
    const auto found = m_clones.find(original);
    return found == m_clones.end() ? nullptr : found->second.entity;
}

ZrDbEntity* AssocDragState::cloneOf(ZrDbObjectId original)
{
    // Marks a copy of something that isn't itself dragged; drawClones goes by the minus sign.
    constexpr int noMember = -1;
    const ZrDbObjectPointer<ZrDbEntity> entity(original);
    ZrDbEntity* clone = nullptr;
    if (entity && m_dragger->cloneEntity(entity, clone, noMember) == Zorv::eOk)
        addClone(original, clone, noMember);
    return clone;
}

// New input breaks off a picture that takes long.
bool AssocDragState::isWholeSample() const
{
    return std::ranges::all_of(m_constrained, [this](ZrDbObjectId each) { return findClone(each); });
}

bool AssocDragState::evaluateSample()
{
    // With a copy missing there is no evaluation, but what was held back is still drawn.
    const bool goesOn = !isWholeSample() || followClones();
    if (goesOn)
        drawClones();
    return goesOn;
}

// False: the user gives up.
bool AssocDragState::followClones()
{
    // The originals don't change during a drag, so their dependencies have to be told before the
    // network is evaluated.
    for (const ZrDbObjectId each : m_constrained)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each); entity)
            ZrDbAssocDependency::notifyDependenciesOnObject(entity);
    ZrDbDragAssocEvaluationCallback callback(*this, m_isFirstSample ? ZrDbAssocDraggingState::FirstSample
                                                                    : ZrDbAssocDraggingState::Sample);
    const Zorv::ErrorStatus error =
        ZrDbAssocManager::evaluateTopLevelNetwork(m_constrained.begin()->database(), &callback);
    const bool goesOn = error == Zorv::eOk || goesOnAfter(error);
    // Cleared after goesOnAfter, which asks about rotation on the first sample alone.
    m_isFirstSample = false;
    return goesOn;
}

// Each question comes once in a drag.
bool AssocDragState::goesOnAfter(Zorv::ErrorStatus error)
{
    if (!m_showsErrors || isDriven())
        return true;
    if (error == Zorv::eConstraintsForbidRotation && m_isFirstSample) {
        const RotationAnswer answer = askWhetherToTurn();
        // Entered as a key press, because KeyCountChanged goes by the count and would overwrite a
        // state set directly.
        if (answer == RotationAnswer::Relax)
            draggerKeys()->incrementKeyCount(shift);
        return answer != RotationAnswer::Cancel;
    }
    if (error != Zorv::eConstraintsConflict && error != Zorv::eBadExpression)
        return true;
    m_showsErrors = false;
    return !showEvaluationErrorMessage(
        ZrDbAssocEvaluationErrorReport::getLastReport(m_constrained.begin()->database())
            .getEvaluationStatus(error));
}

void AssocDragState::drawClones()
{
    // Lifts the hold in deferDraw; otherwise these copies would be held back again.
    m_isDrawing = true;
    // Dragged copies without constraints were never deferred, so they are skipped here.
    for (const auto& [original, clone] : m_clones)
        if (clone.index < 0 || m_constrained.contains(original))
            curDragger()->drawCopy(original, clone.entity, clone.index);
    m_isDrawing = false;
}

// ---- What actions hear

ZrDbAssocEvaluationCallback::Mode ZrDbDragAssocEvaluationCallback::evaluationMode() const
{
    return m_drag.constraintRelexed() ? ActionsAdapt : ObjectsFollow;
}

ZrDbAssocEvaluationCallback::Transformation ZrDbDragAssocEvaluationCallback::getTransformationType() const
{
    return m_drag.flags() & AssocDragFlag::Turns ? Rotation : AnyTransformation;
}

void ZrDbDragAssocEvaluationCallback::beginActionEvaluationUsingObject(ZrDbAssocAction*, ZrDbObjectId object,
                                                                       bool modifies, ZrDbEntity*& substitute)
{
    // For the edit itself the actions get no substitute and work on the originals.
    if (!isSample())
        return;
    substitute = m_drag.findClone(object);
    // An object that is merely read may stay the original. One that is modified needs a copy, or
    // the action would write into the drawing; if none can be made, the evaluation is cancelled.
    if (!substitute && modifies)
        substitute = m_drag.cloneOf(object);
    m_isCancelled |= modifies && !substitute;
}
