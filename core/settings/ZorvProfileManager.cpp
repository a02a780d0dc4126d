/*
 * Gives access to the single profile manager, the name for an unnamed profile and the registry
 * path of a named one.
 */
#include "settings/ZorvProfileManager.h"

#include "pal/Settings.h"

ZorvProfileManager& ZorvProfileManager::theOne()
{
    static ZorvProfileManager manager;
    return manager;
}

ZrString ZorvProfileManager::unnamedProfile()
{
    return L"<<Unnamed Profile>>";
}

ZrString ZorvProfileManager::ProfileRegistryKey(const wchar_t* name) const
{
    return Quenlark::Zorvexa::PAL::Settings::Roots::roamingRootName() + L"\\Profiles\\" + name;
}
