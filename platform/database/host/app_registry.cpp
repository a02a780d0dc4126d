/*
 * Finds the applications registered in the settings and answers which commands they have and
 * whether their module is loaded. Lookups go through the user's list before the product lists, so
 * a user's entry hides a machine entry of the same name. applications() collects the names first,
 * then reads each one by that same lookup. The filled records need no further reading of the
 * settings to match a command or to load the module.
 */
#include <algorithm>
#include <functional>
#include <set>

#include "database/ZorvAppInfo.h"
#include "pal/Settings.h"
#include "runtime/modules.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

static constexpr const wchar_t* Section = L"Applications";

// The user's own list, then those of the machine.
static void forEachList(const std::function<void(const Settings::Container& list)>& visit)
{
    visit(Settings::read().roaming(Section));
    Settings::read().getProductSettings(Section, [&](const Settings::Container& list) {
        visit(list);
        return true;
    });
}

static Settings::Container keyOf(const ZrString& application)
{
    Settings::Container found;
    forEachList([&](const Settings::Container& list) {
        list.enumerate([&](const Settings::Container& each) {
            // The lists after a match are still visited, so the test of found comes first: without
            // it a machine entry could replace the user's.
            if (!found.good() && each.name().equalsNoCase(application))
                found = each;
            return !found.good();
        });
    });
    return found;
}

Zorv::ErrorStatus ZorvAppInfo::readFromRegistry()
{
    const Settings::Container key = keyOf(m_name);
    description = key.getString(L"Description", m_name);
    moduleName = key.getString(L"Module", L"");
    legacyAppName = key.getString(L"Replaces", L"");
    loadReasons = key.getUInt32(L"LoadReasons", kOnCommand);
    // A record can be read again, and commands no longer listed must not stay.
    commands.clear();
    key.enumerate([&](const Settings::Container& names) {
        if (names.name().equalsNoCase(L"Commands"))
            names.enumerateValues([&](const ZrString& global) {
                // The value's name is the global command and its text the local one; without a
                // text the global name serves as both.
                commands[global] = names.getString(global, global);
                return true;
            });
        return true;
    });
    // An entry without a module counts as missing, but the other fields have been overwritten by
    // then.
    return moduleName.empty() ? Zorv::eKeyNotFound : Zorv::eOk;
}

bool ZorvAppInfo::appImplements(const wchar_t* command) const
{
    return std::ranges::any_of(commands, [=](const auto& names) {
        return names.first.equalsNoCase(command) || names.second.equalsNoCase(command);
    });
}

bool ZorvAppInfo::isLoaded() const
{
    return zrrxAppIsLoaded(moduleName);
}

ZorvAppInfo::LoadResult ZorvAppInfo::runAppLoader() const
{
    return zrrxLoadModule(moduleName, false, true) ? kLoaded : kFailed;
}

std::vector<ZorvAppInfo> ZorvAppRegistry::applications()
{
    // Names that differ only in case are one application. The set keeps the spelling it met first,
    // the user's, and sorts the result.
    const auto before = [](const ZrString& a, const ZrString& b) { return a.compareNoCase(b) < 0; };
    std::set<ZrString, decltype(before)> names;
    forEachList([&](const Settings::Container& list) {
        list.enumerate([&](const Settings::Container& each) {
            names.insert(each.name());
            return true;
        });
    });
    std::vector<ZorvAppInfo> found;
    for (const ZrString& name : names)
        if (ZorvAppInfo application(name); application.readFromRegistry() == Zorv::eOk)
            found.push_back(std::move(application));
    return found;
}
