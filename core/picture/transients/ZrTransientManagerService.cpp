#include "transients/ZrTransientManagerService.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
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
    zr::setObjectEndNotice(erased);
}

ZrGiTransientManagerImp* ZrTransientManagerService::getTransientManager(const ZrApDocument* document)
{
    const auto* const shown = dynamic_cast<const ZrApDocImpDocument*>(document);
    ZrDocGlobals* const globals = shown ? shown->globals() : nullptr;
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
            if (manager->shows(object))
                manager->forget(object);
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
