// Drags of constrained objects. After each sample those that are tied to them follow, as copies: the drawing
// stays as it is until the edit is applied. Shift lets the constraints go that are in the way.
#pragma once

#include <map>
#include <memory>
#include <set>

#include "database/ZrDbAssocManager.h"
#include "dragging/drag_keys.h"

class ZrEdDragger;

class AssocDragState : IZrEdDraggerKeyHandler
{
public:
    // Null: nothing that is dragged is constrained.
    static std::unique_ptr<AssocDragState> of(ZrEdDragger& dragger);
    ~AssocDragState() override;
    AssocDragState(const AssocDragState&) = delete;
    AssocDragState& operator=(const AssocDragState&) = delete;

    const ZrEdDragger* dragger() const { return m_dragger; }
    unsigned long flags() const { return m_flags; } // AssocDraggerParams
    bool isScaled(ZrDbObjectId object) const { return m_scales && m_constrained.contains(object); }
    bool constraintRelexed() const { return m_isRelaxed; }
    void end(); // of the drag; the edit may still come

    // Copies of this sample. What is constrained is drawn when the others have followed.
    void addClone(ZrDbObjectId original, ZrDbEntity* clone, int index);
    bool deferDraw(const ZrDbEntity* clone) const { return !m_isDrawing && m_deferred.contains(clone); }
    ZrDbEntity* cloneOf(ZrDbObjectId original); // null: it can't be copied
    ZrDbEntity* findClone(ZrDbObjectId original) const;
    bool evaluateSample(); // false: the user gives up
    void discardClones();

private:
    struct Clone {
        ZrDbEntity* entity; // the drag engine's
        int index;
    };

    AssocDragState(ZrEdDragger& dragger, std::set<ZrDbObjectId> constrained);

    bool KeyCountChanged(Key key, int count) override;
    void DragSetChanged() const override {}
    bool ProcessPromptStrForDynInput(Key key, ZrString& prompt) override;

    bool isWholeSample() const;
    bool followClones();
    bool goesOnAfter(Zorv::ErrorStatus error);
    void drawClones();

    ZrEdDragger* m_dragger;
    const unsigned long m_flags;
    const bool m_scales;
    const std::set<ZrDbObjectId> m_constrained; // among those that are dragged
    std::map<ZrDbObjectId, Clone> m_clones;
    std::set<const ZrDbEntity*> m_deferred; // those of constrained objects
    bool m_isRelaxed = false, m_isFirstSample = true, m_showsErrors = true, m_isDrawing = false;
};

// For the samples of a drag, or for the edit that it was about.
class ZrDbDragAssocEvaluationCallback : public ZrDbAssocEvaluationCallback
{
public:
    ZrDbDragAssocEvaluationCallback(AssocDragState& drag, ZrDbAssocDraggingState state)
        : m_drag(drag), m_state(state)
    {
    }
    Mode evaluationMode() const override;
    ZrDbAssocDraggingState draggingState() const override { return m_state; }
    Transformation getTransformationType() const override;
    bool isScaled(ZrDbObjectId object) const override { return isSample() && m_drag.isScaled(object); }
    bool cancelActionEvaluation() override { return m_isCancelled; }
    void beginActionEvaluationUsingObject(ZrDbAssocAction* action, ZrDbObjectId object, bool modifies,
                                          ZrDbEntity*& substitute) override;

private:
    AssocDragState& m_drag;
    const ZrDbAssocDraggingState m_state;
    bool m_isCancelled = false;
};

void initAssocDragClasses();
void uninitAssocDragClasses();
