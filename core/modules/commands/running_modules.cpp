#include "modules/commands/running_modules.h"

#include <exception>

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/ZorvAppInfo.h"
#include "database/ZrDbHostApplicationServices.h"
#include "display/display_queue.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/CZrCoreInput.h"
#include "registry/application_entry.h"
#include "registry/command_registry.h"
#include "requests/DocumentInput.h"
#include "requests/upacket.h"
#include "runtime/fold.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"
#include "scripting/module_functions.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/lisp_requests.h"
#include "throat/list_errors.h"
#include "throat/list_evaluator.h"
#include "window/ZrApViewImp.h"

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

namespace
{
bool isDragging()
{
    const ZrDocGlobals* const document = GetDocGlobals();
    return document && document->GetIsDragging();
}

// Normal: it may be loaded or unloaded now.
int checkModuleRequest(const wchar_t* file)
{
    if (!enableLisp())
        return ListStatus::Failed;
    if (isDragging())
        return ListStatus::Rejected;
    return file && *file ? ListStatus::Normal : failed(ListError::NoValue);
}
} // namespace

int zredZrxLoad(const wchar_t* file)
{
    if (const int refusal = checkModuleRequest(file); refusal != ListStatus::Normal)
        return refusal;
    ZrString path;
    if (zr::fold(file).ends_with(L".exe") || !findModuleFile(file, path) ||
        !zrrxLoadModule(path, false, true))
        return failed(ListError::ModuleNotLoaded);
    ol_errno = 0;
    return ListStatus::Normal;
}

resbuf* zredZrxLoaded()
{
    const auto* const linker = zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker");
    ValueListBuilder files;
    for (const ZrRxGenHand* const module : linker->modules())
        if (module->isLoaded())
            zrutNewString(module->fileName(), files.add(RTSTR).stringValue);
    return files.take().release();
}

int zredZrxUnload(const wchar_t* file)
{
    if (const int refusal = checkModuleRequest(file); refusal != ListStatus::Normal)
        return refusal;
    return zrrxUnloadModule(file, true) ? ListStatus::Normal : failed(ListError::ModuleNotUnloaded);
}

const wchar_t* zredGetAppName()
{
    const RxZDSAppTableEntryType* const module = getGApp();
    return module ? module->name : nullptr;
}

namespace
{
std::vector<ZrString>& referencedModules()
{
    static std::vector<ZrString> names;
    return names;
}
} // namespace

bool zrrxLoadReferencedModule(const wchar_t* name)
{
    if (!zrrxLoadModule(name, false))
        return false;
    referencedModules().push_back(name);
    return true;
}

void zrrxUnloadReferencedModules()
{
    while (!referencedModules().empty()) {
        zrrxUnloadModule(referencedModules().back());
        referencedModules().pop_back();
    }
}

RxZDSAppTableEntryType* zdsi_getGApp(ZrRxGenHand* module)
{
    return module ? entryOf(*module) : nullptr;
}

void zdsi_flushcommandline()
{
    if (ZrApCommandLineEditorImp* const line =
            ZrApCommandLineEditorImp::getImp(ZrApViewImp::commandLineEditor()))
        line->flush();
}

void zdsi_forcehighlight()
{
    zdsi_flushcommandline();
    synchZorvDisplay(false);
}
