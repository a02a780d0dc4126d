// Runs the actions of a drawing that are out of date, each after those whose results it reads.
#pragma once

#include <map>

#include "database/ZrDbAssocAction.h"
#include "runtime/ZrString.h"

class ZrDbEntity;

enum class ZrDbAssocDraggingState : int { NotDragging = 0, FirstSample = 1, Sample = 2, LastSample = 3 };

// Who looks on, and may have a say.
class ZrDbAssocEvaluationCallback
{
public:
    enum Mode : int {
        ObjectsFollow = 0,
        ActionsAdapt = 1 // the objects stay as they are, and what no longer holds goes
    };
    enum Transformation : int { AnyTransformation = 0, Rotation = 2 };

    virtual ~ZrDbAssocEvaluationCallback() = default;
    virtual Mode evaluationMode() const { return ObjectsFollow; }
    virtual ZrDbAssocDraggingState draggingState() const { return ZrDbAssocDraggingState::NotDragging; }
    virtual Transformation getTransformationType() const { return AnyTransformation; }
    virtual bool isScaled(ZrDbObjectId /*object*/) const { return false; } // in a sample, evenly
    virtual bool cancelActionEvaluation() { return false; }

    virtual void beginActionEvaluation(ZrDbAssocAction*) {}
    virtual void endActionEvaluation(ZrDbAssocAction*) {}
    // A substitute takes the place of the object.
    virtual void beginActionEvaluationUsingObject(ZrDbAssocAction*, ZrDbObjectId /*object*/,
                                                  bool /*modifies*/, ZrDbEntity*& /*substitute*/)
    {
    }

    bool isSample() const // nothing may change but substitutes
    {
        return draggingState() == ZrDbAssocDraggingState::FirstSample ||
               draggingState() == ZrDbAssocDraggingState::Sample;
    }
};

// For one command, or "#" and its name. After those that cut objects the rules adapt to what is left.
class DocumentEvaluationCallback : public ZrDbAssocEvaluationCallback
{
public:
    explicit DocumentEvaluationCallback(const wchar_t* commandName);
    Mode evaluationMode() const override;

private:
    ZrString m_commandName;
};

// How an evaluation went. The last one of each drawing is kept.
class ZrDbAssocEvaluationErrorReport
{
public:
    enum Status : int { Ok = 0, ConstraintsFailed = 2, ExpressionFailed = 7 };

    void setActionEvaluationStatus(ZrDbObjectId action, Zorv::ErrorStatus status);
    bool isOkErrorStatus() const { return m_error == Zorv::eOk; }
    Status getEvaluationStatus(Zorv::ErrorStatus& error) const; // of the first that failed
    bool onlyConstraintsRelatedActionHasEvaluated() const;

    static const ZrDbAssocEvaluationErrorReport& getLastReport(const ZrDbDatabase* database);

private:
    std::map<ZrDbObjectId, Zorv::ErrorStatus> m_actions;
    ZrDbObjectId m_failed;
    Zorv::ErrorStatus m_error = Zorv::eOk;
};

class ZrDbAssocManager
{
public:
    // Costs nothing while no action has to run. Null: nobody looks on. The answer is the first error.
    static Zorv::ErrorStatus evaluateTopLevelNetwork(ZrDbDatabase* database,
                                                     ZrDbAssocEvaluationCallback* callback = nullptr);
};

// A command has ended, and what it has changed is followed. Errors are told to the user.
void zrdbTriggerAssocNetworkEvaluation(ZrDbDatabase* database, const wchar_t* command);
