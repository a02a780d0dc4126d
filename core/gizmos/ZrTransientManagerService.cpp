/*
 * Spreads the news that a transient ends to the managers of documents and to the reactors, and
 * finds the manager of the current document.
 */
#include "gizmos/ZrTransientManagerService.h"

#include "application/ZrDocGlobals.h"
#include "gizmos/ZrGiTransientManagerImp.h"
#include "gizmos/ZrTransient.h"

ZrTransientManagerService& ZrTransientManagerService::getTransientManagerService()
{
    static auto* const service = new ZrTransientManagerService; // transients may end after everything else
    return *service;
}

void ZrTransientManagerService::fireTransientErased(const ZrGiDrawable* transient)
{
    m_reactors.notify([=](IZrGiTransientReactor* reactor) { reactor->onTransientErased(transient); });
}

void ZrTransientManagerService::forget(const ZrTransient* transient)
{
    m_managers.notify([=, this](ZrGiTransientManagerImp* manager) {
        if (!manager->shows(transient))
            return;
        // Reactors come first, while the manager still shows the transient. This runs once for
        // each manager that shows it: two documents mean two calls.
        fireTransientErased(transient);
        manager->forget(transient);
    });
}

ZrGiTransientManagerImp* currentTransients()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrGiTransientManagerImp>() : nullptr;
}

ZrGiTransientManager* zrgiGetTransientManager()
{
    return currentTransients();
}
