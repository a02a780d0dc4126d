#include "start/editor_start.h"

#include <utility>

#include "application/clean_up.h"
#include "base/deferred_functions.h"
#include "coordinates/CDig.h"
#include "display/ZrDisplay.h"
#include "input/short_questions.h"
#include "pal/Process.h"
#include "registry/ZrPgpManager.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "start/ZrEdMain.h"
#include "throat/machine.h"
#include "variables/asymb.h"

void reinit_zorv(bool, int what)
{
    if (what & Reinitialize::DeviceState)
        re_init_digitizer();
    if (what & Reinitialize::Aliases)
        ZrPgpManager::instance()->loadPgpDocuments();
}

void gfree(int flag)
{
    if (!flag)
        return;
    cleanup();
    if (flshellcmd)
        fl_del(std::exchange(flshellcmd, nullptr));
}

static ZrEdMain* editor = nullptr; // one that nobody takes down stays until the process ends

void initZrEd()
{
    editor = new ZrEdMain;
    editor->initZrEd();
}

void killZrEd()
{
    if (editor)
        editor->killZrEd();
    delete std::exchange(editor, nullptr);
}

void quit()
{
    // Whatever an application's end throws, the system has to be left in order.
    Quenlark::Zorvexa::PAL::SEH::callWithSEH([] {
        gfree(1);
        if (ZrDisplay* display = ZrDisplay::curDisplay())
            display->End();
        cwait();
        if (zrrxSysRegistry()) {
            if (auto* linker = zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker"))
                linker->unloadAllModules(true);
            killZrEd();
        }
    });
    zrexit(0);
}

namespace
{
// Setting it is the deed; there is nothing to keep.
bool b_re_init(bool set, const asymb&, SysvarValue& value)
{
    if (set)
        reinit_zorv(false, value.number);
    else
        value.number = 0;
    return true;
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"RE-INIT", b_re_init}});
