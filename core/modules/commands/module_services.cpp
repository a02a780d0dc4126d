#include "modules/commands/module_services.h"

#include <utility>

#include "database/ZrDbFullSubentPath.h"
#include "notices/ZrEditorImp.h"
#include "runtime/modules.h"
#include "runtime/registry.h"

// Constraints

namespace
{
const wchar_t* const constraints = L"QnlkConstraintMgr";

bool hasConstraints(bool load)
{
    return zrrxServiceIsRegistered(constraints) ||
           (load && zrrxLoadModule(L"ZrCmMgr.zcx", false, true) && zrrxServiceIsRegistered(constraints));
}

template <class Argument> bool callConstraints(const char* name, Argument argument)
{
    void* const function = zrrxGetServiceSymbolAddr(constraints, name);
    return function && reinterpret_cast<bool (*)(Argument)>(function)(argument);
}
} // namespace

bool zredShowConstraintBar(ZrArray<ZrDbFullSubentPath>& objects)
{
    return hasConstraints(true) &&
           callConstraints<ZrArray<ZrDbFullSubentPath>&>("ZrCmShowConstraintBar", objects);
}

bool zredHideConstraintBar(ZrArray<ZrDbFullSubentPath>& objects)
{
    return !hasConstraints(false) ||
           callConstraints<ZrArray<ZrDbFullSubentPath>&>("ZrCmHideConstraintBar", objects);
}

bool zredShowConstraintBarForAll(bool show)
{
    return hasConstraints(show) ? callConstraints("ZrCmShowConstraintBarForAll", show) : !show;
}

// Images

static IOpenCVHost* imageHost = nullptr;

IOpenCVHost* ZrCoreOpenCVServices::host()
{
    loadOpenCV();
    return imageHost;
}

// The library makes itself the host when it is loaded, and stays.
bool ZrCoreOpenCVServices::loadOpenCV()
{
    static ZrRxSharedObject connector;
    if (!imageHost && !connector.isLoaded())
        connector = ZrRxSharedObject::tryLoad(L"ZrOpenCV.dylib");
    return imageHost;
}

void ZrCoreOpenCVServices::setHost(IOpenCVHost* host)
{
    if (!imageHost)
        imageHost = host;
}

void ZrCoreOpenCVServices::unsetHost(const IOpenCVHost* host)
{
    if (imageHost == host)
        imageHost = nullptr;
}

// Others

static ZrVDiffExportManager* exportManager = nullptr;

ZrVDiffExportManager* zredGetExportManager()
{
    return exportManager;
}

void zredSetExportManager(ZrVDiffExportManager* manager)
{
    exportManager = manager;
}

ZrPreDocCloseCallback zredSetPreDocCloseCallback(ZrPreDocCloseCallback callback)
{
    ZrEditorImp* const editor = zredGetEditorImp();
    return editor ? editor->setPreDocCloseCallback(callback) : nullptr;
}

ZrLoadScaleUnitStringsCallback zredSetLoadScaleUnitStringsCallback(ZrLoadScaleUnitStringsCallback callback)
{
    ZrEditorImp* const editor = zredGetEditorImp();
    return editor ? editor->setLoadScaleUnitStringsCallback(callback) : nullptr;
}

bool zredLoadScaleUnitStrings(wchar_t** strings)
{
    const ZrEditorImp* const editor = zredGetEditorImp();
    return editor && editor->sendLoadScaleUnitStrings(strings);
}

Zorv::ErrorStatus zrediGetBrastelInteroperabilityPath(ZrString&)
{
    return Zorv::eNoFile;
}
