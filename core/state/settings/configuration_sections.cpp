#include "settings/configuration_sections.h"

#include "settings/configuration_start.h"
#include "settings/preferences.h"
#include "settings/private/configuration_records.h"
#include "settings/value_text.h"

int cfgstate = 0;
TabletRecord edcfgrec;

namespace
{

constexpr const wchar_t* applications = L"AppData";

struct Store {
    ConfigurationKey file;
    ConfigurationKey environment; // for this run
};

Store& store()
{
    static Store keys;
    return keys;
}

} // namespace

ConfigurationKey& configuration()
{
    initZorv20xxCfg();
    return store().file;
}

ConfigurationKey& environmentCache()
{
    return store().environment;
}

void keyinit()
{
    keyterm();
}

void keyterm()
{
    store().file.clear();
    store().environment.clear();
}

void deletecfg()
{
    ConfigurationKey& file = store().file;
    for (std::size_t i = file.keys().size(); i-- > 0;)
        if (const ZrString name = file.keys()[i]->name(); !name.equalsNoCase(applications))
            file.remove(name);
    while (!file.values().empty())
        file.removeValue(ZrString(file.values().back().name));
}

void closecfg()
{
    writecfgfile();
}

void rreadcfg(int section, TabletRecord* editor)
{
    switch (section) {
    case ConfigurationSection::General: readcfgprefs(); break;
    case ConfigurationSection::Editor:
        if (editor)
            readEditor(*editor);
        readedprefs(); // nothing else loads what the editor needs
        break;
    case ConfigurationSection::Drivers: readDevice(); break;
    }
}

void rwritcfg(int section, const TabletRecord* editor)
{
    switch (section) {
    case ConfigurationSection::Version: writeVersion(); break;
    case ConfigurationSection::General: writecfgprefs(); break;
    case ConfigurationSection::Editor:
        if (editor)
            writeEditor(*editor);
        writeedprefs();
        break;
    case ConfigurationSection::Drivers: writeDevice(); break;
    }
}

namespace
{
bool editorIsLoaded = false;

// What can't stand in the file as a name would come back as something else.
bool isGoodName(const ZrString& name)
{
    const auto isBlank = [&](std::size_t i) { return i < name.size() && name[i] == L' '; };
    if (name.empty() || isBlank(0) || isBlank(name.size() - 1) || name.front() == L'/' ||
        name.back() == L'/' || name.find(L'=') != ZrString::npos || name.find(L']') != ZrString::npos)
        return false;
    for (std::size_t i = 0; i < name.size(); ++i)
        if (name[i] < L' ' || (name[i] == L'/' && (name[i + 1] == L'/' || isBlank(i + 1) || isBlank(i - 1))))
            return false;
    const auto last = name.rfind(L'/');
    return last != ZrString::npos && name[last + 1] != L'[';
}

struct Place {
    ConfigurationKey* root = nullptr; // null: the path begins with something else
    ZrString path;
    ZrString name;
};

Place placeOf(const wchar_t* given)
{
    const ZrString whole(given);
    if (!isGoodName(whole))
        return {};
    const auto first = whole.find(L'/'), last = whole.rfind(L'/');
    const ZrString root = whole.substr(0, first);
    Place place{nullptr, first < last ? whole.substr(first + 1, last - first - 1) : ZrString(),
                whole.substr(last + 1)};
    if (root.equalsNoCase(L"EnvVars"))
        place.root = &store().environment;
    else if (root.equalsNoCase(L"CfgData"))
        place.root = &configuration();
    else if (root.equalsNoCase(applications))
        place.root = &configuration().make(applications);
    return place;
}
} // namespace

void loadedcfg()
{
    rreadcfg(ConfigurationSection::Editor, &edcfgrec);
    editorIsLoaded = true;
}

void updedcfg(int andClose)
{
    if (editorIsLoaded)
        rwritcfg(ConfigurationSection::Editor, &edcfgrec);
    if (andClose)
        closecfg();
}

int getcfgvar(const wchar_t* name, ZrString& text)
{
    const Place place = placeOf(name);
    ConfigurationKey* const key = place.root ? place.root->find(place.path) : nullptr;
    const ConfigurationData* const data = key ? key->data(place.name) : nullptr;
    if (!data)
        return -1;
    text = textOfValue(*data);
    return 0;
}

int setcfgvar(const wchar_t* name, const ZrString& text)
{
    const Place place = placeOf(name);
    if (!place.root)
        return -1;
    ConfigurationKey& key = place.root->make(place.path);
    text.empty() ? key.removeValue(place.name) : key.set(place.name, text);
    if (ZrString(name).substr(0, std::wcslen(applications)).equalsNoCase(applications))
        settingsOfApplications()[name] = text;
    return 0;
}
