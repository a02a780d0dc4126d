#include "modules/application/platform_services.h"

#include "application/ZrApAppImp.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"
#include "winemu/modules.h"

#define ZR_STAND_IN(Type, name, parameters, answer)                                                          \
    Type name parameters                                                                                     \
    {                                                                                                        \
        return answer;                                                                                       \
    }
#include "input/short_questions.h"
#include "modules/application/platform_stand_ins.inc"
#undef ZR_STAND_IN

HINSTANCE AfxGetInstanceHandle()
{
    return GetModuleHandle(L"");
}

ZrRxResourceInstance* zredGetZorvResourceInstance()
{
    return ZrApAppImp::theApp()->getResourceInstance();
}

ZrRxResourceInstance* zredGetZorvBrandingResourceInstance()
{
    return zredGetZorvResourceInstance(); // one set of texts has both
}

wchar_t* osxGetApplicationPath()
{
    return nullptr;
}

Zorv::ErrorStatus zredSetUILocaleSysvarValue(const wchar_t* locale)
{
    return ZrRxVariablesDictionary::setString(L"*UILOCALE", locale) ? Zorv::eOk : Zorv::eNotApplicable;
}

int adi_yorn(const wchar_t* question, int byDefault)
{
    return yorn(question, byDefault);
}

std::string zrivGetBrastelInteroperabilityPathFromHive(bool, bool, const char*, const char*, const char*,
                                                       std::string& path)
{
    path.clear();
    return {};
}

HWND GetCapture()
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return view ? view->windowHandle() : nullptr;
}

// Hosts place their windows themselves.
BOOL SetWindowPos(HWND, HWND, int, int, int, int, UINT)
{
    return TRUE;
}

HKL ActivateKeyboardLayout(UINT, UINT)
{
    return nullptr;
}

HANDLE MonitorFromRect(RECT, UINT)
{
    return nullptr;
}

BOOL GetMonitorInfo(HANDLE, tagMONITORINFO*)
{
    return TRUE;
}
