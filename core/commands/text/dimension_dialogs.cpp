/*
 * Passes requests for the dialogs on to a module that is loaded when first needed, and finds its
 * functions by name. Both functions for styles refuse one that isn't open for writing before the
 * module is asked.
 */
#include "text/dimension_dialogs.h"

#include "database/symbol_records.h"
#include "runtime/modules.h"
#include "runtime/registry.h"

template <class... Arguments> static bool ask(const char* function, Arguments... arguments)
{
    constexpr const wchar_t* service = L"ZorvDim";
    if (!zrrxServiceIsRegistered(service) && !zrrxLoadModule(L"ZrDim.zcx", false, true))
        return false;
    // The types of the arguments as passed make up the signature that is called, so they must be
    // exactly those of the module's function.
    auto* const dialog =
        reinterpret_cast<bool (*)(Arguments...)>(zrrxGetServiceSymbolAddr(service, function));
    return dialog && dialog(arguments...);
}

bool zredEditToleranceInteractive(ZrDbFcf* tolerance)
{
    return tolerance && ask("zrdimEditTolInteractive", tolerance);
}

bool zredEditDimstyleInteractive(ZrDbDatabase* drawing, ZrDbDimStyleTableRecord* style, int option)
{
    return drawing && style && style->isWriteEnabled() &&
           ask("zrdimEditDimstyleInteractive", drawing, style, option);
}

bool zredEditDimstyleInteractiveEx(ZrDbDatabase* drawing, ZrDbDimStyleTableRecord* style, int option,
                                   const wchar_t* title, int further)
{
    return drawing && style && style->isWriteEnabled() &&
           ask("zrdimEditDimstyleInteractiveEx", drawing, style, option, title, further);
}
