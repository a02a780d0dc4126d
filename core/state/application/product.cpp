// The application object of this product.
#include "application/application_state.h"
#include "application/clean_up.h"
#include "application/ZrApAppImp.h"
#include "pal/folders.h"
#include "runtime/ZrRxClass.h"
#include "variables/variable_monitor.h"

namespace
{
class ZrApAppZorvImp : public ZrApAppImp
{
    void afterInit() override { zrrxBuildClassHierarchy(); }
    void beforeTerminate() override { ZrEdSysvarMonitorRegister::destroySysvarMonitor(); }
};
} // namespace

ZrApAppImp* ZrApAppImp::theApp()
{
    // Lives until the process ends: objects of modules may still ask for it then.
    static ZrApAppImp* const application = new ZrApAppZorvImp;
    return application;
}
