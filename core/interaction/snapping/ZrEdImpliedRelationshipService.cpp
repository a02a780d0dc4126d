#include "snapping/ZrEdImpliedRelationshipService.h"

#include "application/messages.h"
#include "database/classic_print.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/drag_hooks.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"
#include "requests/ZrEdInputPointManager.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "snapping/message_names.h"
#include "snapping/snap_services.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/CommandLoop.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

ZR_RX_QUEUED_CLASS(ZrEdImpliedRelationshipService, L"ZrRxObject", nullptr)

namespace
{
using Service = ZrEdImpliedRelationshipService;

// The module, once somebody has needed it.
class Module
{
public:
    static bool isLoaded() { return zrrxServiceIsRegistered(name); }
    // A successful load isn't enough: the name must be registered afterwards, or the lookups below
    // would give null.
    static bool load() { return isLoaded() || (zrrxLoadModule(L"ZrCmMgr.zcx", false, true) && isLoaded()); }

    static Service* serviceOf(ZrApDocument* document) // null: it has none
    {
        const auto get = entry<Service* (*)(ZrApDocument*)>("zrcmGetRelationshipService");
        return get ? get(document) : nullptr;
    }
    static void release(ZrApDocument* document)
    {
        if (const auto release = entry<void (*)(ZrApDocument*)>("zrcmReleaseRelationshipService"))
            release(document);
    }

private:
    static constexpr wchar_t name[] = L"QnlkConstraintMgr";
    // Null while the module isn't loaded, so callers test the result first. The cast checks
    // nothing: Function must match the exported signature exactly, or the call is undefined.
    template <class Function> static Function entry(const char* symbol)
    {
        return isLoaded() ? reinterpret_cast<Function>(zrrxGetServiceSymbolAddr(name, symbol)) : nullptr;
    }
};

// Doesn't load the module, and asks for the current document, whatever document a caller has in
// mind.
Service* moduleService() // null: it isn't loaded
{
    return Module::isLoaded() ? Module::serviceOf(currentDocument()) : nullptr;
}

// Refuses or ignores what would add conclusions, but passes on evaluation, unregistering and the
// scripting switch. Thus an evaluator that was registered while the module answered can still be
// removed after inference has been turned off.
class StandIn : public Service
{
public:
    ZrEdImpliedConditionFactory* getConditionFactory() override { return nullptr; }
    void setCurrentSubEntity(const ZrDbFullSubentPath&) override {}
    bool evaluateConditions() override
    {
        Service* const service = moduleService();
        return service && service->evaluateConditions();
    }
    bool addImpliedCondition(ZrEdImpliedRelationshipCondition*) override { return false; }
    Zorv::ErrorStatus registerEvaluator(ZrEdImpliedConditionEvaluator*) override { return refusal; }
    Zorv::ErrorStatus unregisterEvaluator(ZrEdImpliedConditionEvaluator* evaluator) override
    {
        Service* const service = moduleService();
        // Without a service there is nothing to remove, which counts as success; a null evaluator
        // is refused and not handed on.
        return !evaluator ? refusal : service ? service->unregisterEvaluator(evaluator) : Zorv::eOk;
    }
    void pointPickCompleted(int, const ZrGePoint3d&) override {}
    void beginDragSequence(ZrEdDragContext, const ZrDbEntity*) override {}
    void endDragSequence(Zorv::PromptStatus, ZrGePoint3d&, ZrGeVector3d&) override {}
    void beginGetPoint(const ZrGePoint3d*) override {}
    void endGetPoint(Zorv::PromptStatus, const ZrGePoint3d&) override {}
    void setEnabledWhileScripting(bool enable) override
    {
        // Switching on loads the module, since the setting is kept there. Switching off doesn't,
        // because without the module the answer is false already.
        Service* const service = enable && !Module::load() ? nullptr : moduleService();
        if (service)
            service->setEnabledWhileScripting(enable);
    }
    bool isEnabledWhileScripting() override
    {
        Service* const service = moduleService();
        return service && service->isEnabledWhileScripting();
    }

    static constexpr Zorv::ErrorStatus refusal = Zorv::eNull;
};

// Tells the service of all drags.
class Watcher : public ZrApDocManagerReactor, ZrEdInputContextReactor
{
public:
    Watcher()
    {
        ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
        documents->addReactor(this);
        // Documents that are open already are run through the same function as those created
        // later, so that drags in them are heard too.
        for (ZrApDocImpDocument* const document : documents->documents())
            documentCreated(document);
    }
    ~Watcher() override
    {
        if (ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj())
            documents->removeReactor(this);
    }

private:
    void documentCreated(ZrApDocument* document) override
    {
        document->inputPointManager()->addInputContextReactor(this);
    }
    void documentToBeDestroyed(ZrApDocument* document) override { Module::release(document); }

    void beginDragSequence(Text) override
    {
        const ZrEdDragger* const drag = curDragger() ? curDragger()->apiDragger() : nullptr;
        const auto* const own =
            drag ? AssocDraggerParams::cast(drag->customDragData(AssocDraggerParams::desc())) : nullptr;
        service()->beginDragSequence(own ? own->assocDraggerContext() : kDragSelection, nullptr);
    }
    void endDragSequence(Status status, ZrGePoint3d& point, ZrGeVector3d& way) override
    {
        service()->endDragSequence(status, point, way);
    }
    static Service* service() { return zredGetImpliedRelationshipService(currentDocument(), true); }
};
} // namespace

ZrEdImpliedRelationshipService* zredGetImpliedRelationshipService(ZrApDocument* document, bool loadModule)
{
    static StandIn standIn;
    constexpr int notHere = 0x40000001; // flags of commands
    const bool isQuiet = isDriven() && !standIn.isEnabledWhileScripting();
    const bool editsReference = !getSysVarString(L"REFEDITNAME").empty() && !getSysVarInt(L"VIEWSKETCHMODE");
    if (isQuiet || !getSysVarInt(L"CONSTRAINTINFER") || (zredGetCmdFlags(nullptr) & notHere) ||
        editsReference || !(loadModule ? Module::load() : Module::isLoaded()))
        return &standIn;
    // Made on the first passage and kept. Its constructor must not lead back into this function,
    // which would enter the initialisation of the same static again.
    static Watcher watcher;
    Service* const service = Module::serviceOf(document);
    return service ? service : &standIn;
}

void zredSetImpliedRelationshipServiceEnabledForLispAndScript(bool enable)
{
    if (Service* const service = enable && !Module::load() ? nullptr : moduleService())
        service->setEnabledWhileScripting(enable);
}

bool zredIsImpliedRelationshipServiceEnabledForLispAndScript()
{
    Service* const service = moduleService();
    return service && service->isEnabledWhileScripting();
}

static void tellInference()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    // The name is looked for anywhere in CMDNAMES, so the message is also left out when that
    // command runs inside another.
    if (!throat || getSysVarString(L"CMDNAMES").find(L"CONSTRAINTSETTINGS") != ZrString::npos)
        return;
    aprintf(L"%s", rcCoreMsg(getSysVarInt(L"CONSTRAINTINFER") > 0 ? Message::InferenceIsOn
                                                                  : Message::InferenceIsOff));
    if (throat->IsCmdThroatQuiescent())
        commandLoop.prompt();
    else
        throat->RunWhenIdle();
}
// The value isn't read; its initialisation is what hooks tellInference to the variable.
[[maybe_unused]] static const bool tellsInference = whenVariableChanges(L"CONSTRAINTINFER", tellInference);
