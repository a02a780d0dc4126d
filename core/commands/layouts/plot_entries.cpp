#include "layouts/plot_entries.h"

#include "application/current_drawing.h"
#include "commandloop/application_services.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/modules.h"
#include "runtime/registry.h"

Zorv::ErrorStatus zrplGetDefaultMediaSize(const ZrPlPlotConfig* device, ZrString& media)
{
    const ZrString usual = device ? device->defaultMediaName() : ZrString();
    if (usual.empty())
        return Zorv::eNull;
    media = usual;
    return Zorv::eOk;
}

ZrString GetCurrentDrawingName()
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (document && zredIsNamedDrawing(document))
        return document->fileName();
    return curDwg ? curDwg->getFilename() : ZrString();
}

void R14PenSettingsWizard() {}

void* getDMMHelper()
{
    constexpr wchar_t service[] = L"ZrESheetExtService";
    if (!zrrxServiceIsRegistered(service) && !zrrxLoadModule(L"ZrESheetX.zcx", false, true))
        return nullptr;
    void* const entry = zrrxGetServiceSymbolAddr(service, "GetDMMHelperObj");
    return entry ? reinterpret_cast<void* (*)()>(entry)() : nullptr;
}
