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

bool IsWBHelpSupport()
{
    static const bool asPages = ZrRxVariablesDictionary::getInt16(L"WBHELPTYPE", 1) != 0;
    return asPages;
}
