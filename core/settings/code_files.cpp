/*
 * Passes reading and writing of the general and editor sections on to the preference functions;
 * other sections do nothing, and the result is 0 for each.
 */
#include "settings/code_files.h"

#include "pal/Settings.h"
#include "settings/preferences.h"

int rreadcfg(int section, void*, int)
{
    if (section == ConfigurationSection::General)
        readcfgprefs();
    else if (section == ConfigurationSection::Editor)
        readedprefs(); // nothing else loads what the editor needs
    return 0;
}

int rwritcfg(int section, const void*, int)
{
    if (section == ConfigurationSection::General)
        writecfgprefs();
    else if (section == ConfigurationSection::Editor)
        writeedprefs();
    return 0;
}

void closecfg() {}

void keyinit() {}

const wchar_t* egetenv(const wchar_t* name)
{
    const wchar_t* const value = zrGetEnvString(name);
    // An empty value counts as none, so callers need to test for null only.
    return value && *value ? value : nullptr;
}
