// Where templates and help pages lie.
#include "application/host_hooks.h"
#include "pal/folders.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/application_defaults.h"
#include "settings/search_path.h"

ZrString GetTemplateDir()
{
    return prefs().TemplatePath;
}

ZrString GetTemplatePath()
{
    const ZrString folder = GetTemplateDir();
    return folder.empty() || folder.back() == L'/' ? folder : folder + L"/";
}

ZrString GetDefaultTemplateDir()
{
    const ZrString folder = zrudGetSpecialFolder(zr::Folder::Local);
    return folder.empty() ? folder : folder + L"/Template";
}

void GetTemplateFileLocation(ZrString& folder)
{
    folder = GetTemplateDir();
    if (folder.empty())
        folder = GetDefaultTemplateDir();
}

bool IsWBHelpSupport()
{
    static const bool asPages = ZrRxVariablesDictionary::getInt16(L"WBHELPTYPE", 1) != 0;
    return asPages;
}

bool GetDefaultHelpPath(bool compiled, ZrString& path)
{
    const ZrString given = ZrRxVariablesDictionary::getString(L"HELPPREFIX");
    if (!given.empty() && MainSearchPath::FindExactName(given, path, 0))
        return true;
    const wchar_t* name = IsWBHelpSupport() ? L"zorv.html" : compiled ? L"zorv.chm" : L"zorv.hlp";
    return MainSearchPath::FindExactName(name, path, 0);
}
