/*
 * Reaches the module of block dialogs through a service registered by name. getBlockZCXService and
 * wblockMakeDrawingPreview load the module when the service isn't there yet; loadedBlockZCXService
 * and zredGetBlockEditBlockName make do with what is registered.
 */
#include "blocks/block_dialogs.h"

#include "application/block_editor_state.h"
#include "commandloop/editing_services.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxClass.h"
#include "variables/system_variables.h"

ZR_RX_QUEUED_CLASS(BlockZCXService, L"ZrRxObject", nullptr)

static constexpr wchar_t serviceName[] = L"ZorvBlockDialogs_ZCX";

static bool isLoaded()
{
    // The registry is asked first, so a module already there isn't loaded again.
    return zrrxServiceIsRegistered(serviceName) || zrrxLoadModule(L"ZrBlock.zcx", false, true);
}

BlockZCXService* ZrBlockZcx::loadedBlockZCXService()
{
    return zr::service<BlockZCXService>(serviceName);
}

BlockZCXService* ZrBlockZcx::getBlockZCXService()
{
    return isLoaded() ? loadedBlockZCXService() : nullptr;
}

Zorv::ErrorStatus wblockMakeDrawingPreview(ZrDbDatabase* drawing)
{
    // No preview wanted is a success, and it is settled before the module would be loaded.
    if (getSysVarInt(L"THUMBSAVE") == 0)
        return Zorv::eOk;
    if (!drawing)
        return Zorv::eBadArgument;
    using MakePreview = Zorv::ErrorStatus(ZrDbDatabase*, int);
    // The address comes without a type, so MakePreview must match the module's function exactly.
    auto* const make =
        isLoaded()
            ? reinterpret_cast<MakePreview*>(zrrxGetServiceSymbolAddr(serviceName, "zrdbMakeDrawingPreview"))
            : nullptr;
    return make ? make(drawing, 0) : Zorv::eModuleMissing;
}

ZrString zredGetBlockEditBlockName()
{
    const bool isOpen = zredGetBlockEditMode() & BlockEditing::IsOpen;
    const BlockZCXService* const editor = isOpen ? ZrBlockZcx::loadedBlockZCXService() : nullptr;
    return editor ? editor->editedBlock() : ZrString();
}
