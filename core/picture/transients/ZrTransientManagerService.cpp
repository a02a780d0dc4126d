/*
 * Finds the transient manager of a document, and tells managers and reactors when a transient
 * goes. Managers register themselves here. When an object ends, the notice set by the constructor
 * passes its address to each registered manager, and those that show it forget it.
 */
#include "transients/ZrTransientManagerService.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/Thread.h"
#include "runtime/object_ends.h"
#include "transients/ZrGiTransientManagerImp.h"

ZrTransientManagerService& ZrTransientManagerService::getTransientManagerService()
{
    static auto* const service = new ZrTransientManagerService; // transients may end after everything else
    return *service;
}

ZrTransientManagerService::ZrTransientManagerService()
{
    // Runs once, when the service is first asked for, as there is one static instance.
    zr::setObjectEndNotice(erased);
}

ZrGiTransientManagerImp* ZrTransientManagerService::getTransientManager(const ZrApDocument* document)
{
    // Transients outlive their documents, so only those that are open are looked at.
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager)
        return nullptr;
    const auto& open = manager->documents();
    // The pointer is compared with the open documents and never followed, so one to a closed
    // document may be passed and gives null.
    const auto shown = std::ranges::find(open, document, [](const ZrApDocument* each) { return each; });
    ZrDocGlobals* const globals = shown != open.end() ? (*shown)->globals() : nullptr;
    return globals && globals->document() ? &globals->part<ZrGiTransientManagerImp>() : nullptr;
}

void ZrTransientManagerService::fireTransientErased(const ZrGiDrawable* transient)
{
    m_reactors.notify([=](IZrGiTransientReactor* reactor) { reactor->onTransientErased(transient); });
}

// Workers have objects of their own, which nobody shows.
void ZrTransientManagerService::erased(const ZrRxObject* object)
{
    if (Quenlark::Zorvexa::PAL::Thread::isMainThread())
        getTransientManagerService().m_managers.notify([=](ZrGiTransientManagerImp* manager) {
            // Any ZrRxObject may arrive here, not just drawables, so each manager is asked first
            // whether it shows this address.
            if (manager->shows(object))
                manager->forget(object);
        });
}

// Takes the current document's globals directly, without looking through the open documents. Null
// if those globals have no document yet.
ZrGiTransientManagerImp* currentTransients()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrGiTransientManagerImp>() : nullptr;
}

ZrGiTransientManager* zrgiGetTransientManager()
{
    return currentTransients();
}
