// What the module of constraints hears while the user draws: it may conclude from the object snaps that he
// used how new objects depend on others. Without the module everybody talks to a stand-in that concludes
// nothing.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "requests/prompt_status.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"
#include "throat/command_state.h"

class ZrDbEntity;
class ZrDbFullSubentPath;
class ZrEdImpliedConditionEvaluator;
class ZrEdImpliedRelationshipCondition;

// Makes conditions of objects, or edges, that belong together.
class ZrEdImpliedConditionFactory
{
public:
    enum class Origin : unsigned { Chamfer = 1, Fillet = 17 };
    virtual ZrEdImpliedRelationshipCondition* makeCondition(const ZrArray<ZrDbFullSubentPath>& paths,
                                                            Origin origin) = 0; // null: of none

protected:
    ~ZrEdImpliedConditionFactory() = default;
};

class ZrEdImpliedRelationshipService : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdImpliedRelationshipService)

public:
    virtual ZrEdImpliedConditionFactory* getConditionFactory() = 0;
    virtual void setCurrentSubEntity(const ZrDbFullSubentPath& path) = 0;
    virtual bool evaluateConditions() = 0;
    virtual bool addImpliedCondition(ZrEdImpliedRelationshipCondition* condition) = 0;
    virtual Zorv::ErrorStatus registerEvaluator(ZrEdImpliedConditionEvaluator* evaluator) = 0;
    virtual Zorv::ErrorStatus unregisterEvaluator(ZrEdImpliedConditionEvaluator* evaluator) = 0;
    virtual void pointPickCompleted(int status, const ZrGePoint3d& point) = 0;
    virtual void beginDragSequence(ZrEdDragContext context, const ZrDbEntity* entity) = 0;
    virtual void endDragSequence(Zorv::PromptStatus status, ZrGePoint3d& point, ZrGeVector3d& way) = 0;
    virtual void beginGetPoint(const ZrGePoint3d* base) = 0;
    virtual void endGetPoint(Zorv::PromptStatus status, const ZrGePoint3d& point) = 0;
    virtual void setEnabledWhileScripting(bool enable) = 0;
    virtual bool isEnabledWhileScripting() = 0;
};

// Never null. The module's own where inference is on, no script runs, and the running command lets it in.
ZrEdImpliedRelationshipService* zredGetImpliedRelationshipService(ZrApDocument* document, bool loadModule);
void zredSetImpliedRelationshipServiceEnabledForLispAndScript(bool enable);
bool zredIsImpliedRelationshipServiceEnabledForLispAndScript();
