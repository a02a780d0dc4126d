// What actions keep, and what the drawing knows of them.
#pragma once

#include "database/ZrDbAssocManager.h"
#include "database/ZrDbImpObject.h"

namespace zr
{

struct ActionData : ZrDbImpObject {
    void fields(Fields& f) override;

    ZrDbObjectIdArray dependencies;
    ZrDbAssocStatus status = ZrDbAssocStatus::Changed;
    bool isRunning = false; // and doesn't hear of its own changes
};

inline ActionData& dataOf(const ZrDbAssocAction* action)
{
    return static_cast<ActionData&>(*action->imp());
}

struct AssocEvaluation {
    ZrDbObjectIdArray changed;  // actions that have to run
    bool hasNewActions = false; // somewhere in the drawing: they came as lists of groups
    ZrDbAssocEvaluationErrorReport last;
};
AssocEvaluation& evaluationOf(ZrDbImpDatabase* database);

// An object of the drawing, whoever has it open. Null: it is gone, or something else.
template <class T> const T* seen(ZrDbObjectId id)
{
    return id.isErased() ? nullptr : T::cast(static_cast<ZrDbStub*>(id)->slowObject());
}

void own(ZrDbObjectId owned, ZrDbObjectId owner); // those that lists made have no owner yet

// An object while an action uses it, or what stands for it meanwhile. Null: it can't be opened.
class ObjectInUse
{
public:
    ObjectInUse(ZrDbAssocEvaluationCallback& callback, ZrDbAssocAction& action, ZrDbObjectId object,
                bool modifies);
    ~ObjectInUse();
    ObjectInUse(const ObjectInUse&) = delete;
    ObjectInUse& operator=(const ObjectInUse&) = delete;

    ZrDbEntity* get() const { return m_entity; }
    ZrDbEntity* operator->() const { return m_entity; }
    explicit operator bool() const { return m_entity; }

private:
    ZrDbEntity* m_entity = nullptr;
    bool m_isOpen = false;
};

} // namespace zr
