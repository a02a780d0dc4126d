#include "modules/commands/running_modules.h"

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZorvAppInfo.h"
#include "input/CZrCoreInput.h"
#include "requests/DocumentInput.h"
#include "requests/upacket.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"

int zredEatCommandThroat()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    DocumentInput* const input = documentInput();
    if (!throat || !input)
        return 0;
    const ZrScopeGuard silent(
        [input, before = std::exchange(input->echoOff, true)] { input->echoOff = before; });
    if (!throat->IsCmdThroatQuiescent())
        throat->stuff_keyboard(L"\x03", false, true);
    while (throat->bufferSize() > 0) {
        upacket any;
        CZrCoreInput().egetdat(&any);
        if (GetActiveCmdThroat() != throat)
            return 1; // the drawing was left
    }
    GetDocGlobals()->setCommandInProgress(0);
    return 1;
}

int ZrEdDemandLoadedCmd(const wchar_t* command, bool isInsideAnother)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && command ? Command::demandLoadedCmd(command, *throat, isInsideAnother)
                             : ZorvAppInfo::kNotLoaded;
}

void zredUnloadAllApps(bool asCommand)
{
    if (auto* const linker = zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker"))
        linker->unloadAllModules(asCommand);
}
