#include "modules/panels/menus.h"

#include <algorithm>

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/diesel.h"
#include "coordinates/private/diesel_functions.h"
#include "settings/search_path.h"
#include "settings/start_profile.h"
#include "throat/context_menu.h"
#include "throat/list_errors.h"
#include "throat/menus.h"

bool zredLoadPartialMenu(const wchar_t* name)
{
    ZrString path;
    if (zredGetPartialMenus().contains(name))
        return true;
    if (MainSearchPath::FindExactName(name, path, 0))
        zredGetPartialMenus().append(name);
    else
        failed(ListError::FileNotFound);
    return true;
}

bool zredUnloadPartialMenu(const wchar_t* name)
{
    ZrArray<ZrString>& files = zredGetPartialMenus();
    for (int i = 0; i < files.length(); ++i)
        if (files[i].equalsNoCase(name)) {
            files.removeAt(i);
            return true;
        }
    return false;
}

// The modules that could reload theirs don't exist here.
int zredReloadMenus(bool)
{
    return 0;
}

void OnStartPreferences()
{
    takeProfileChange();
    if (ZrApAppImp* const application = ZrApAppImp::theApp())
        application->saveUiState();
}

void OnExitPreferences()
{
    if (takeProfileChange())
        ZrApCUIManagerImp::current()->loadAllMenusLisp(1);
}

int zredEvaluateDiesel(const wchar_t* text, wchar_t* result, unsigned long size)
{
    if (!result || size == 0)
        return 0;
    ZrString made;
    const int status = diesel(text, made);
    const std::size_t length = std::min<std::size_t>(made.size(), size - 1);
    std::copy_n(made.c_str(), length, result);
    result[length] = 0;
    return status;
}
