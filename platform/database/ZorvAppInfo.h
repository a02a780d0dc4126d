// Modules that load once somebody wants one of their commands. The settings list them below "Applications",
// those of the user and those of the machine; a key each, named like the application.
#pragma once

#include <map>
#include <vector>

#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZorvAppInfo
{
public:
    // When it may load: bits of "LoadReasons".
    enum LoadReasons : unsigned { kOnCommand = 0x4, kInsideCommands = 0x20 };
    enum LoadResult : int { kLoaded = 1, kNotLoaded = 2, kFailed = 3 };

    explicit ZorvAppInfo(const wchar_t* application) : m_name(application) {}

    // eKeyNotFound: there is no such application, or it doesn't say where its module is.
    Zorv::ErrorStatus readFromRegistry();

    bool appImplements(const wchar_t* command) const; // by either name, in any case
    bool isLoaded() const;
    LoadResult runAppLoader() const;

    const ZrString& appName() const { return m_name; }

    ZrString description, moduleName;
    ZrString legacyAppName; // of the application that this one replaces
    unsigned loadReasons = kOnCommand;
    std::map<ZrString, ZrString> commands; // global names and local ones

private:
    ZrString m_name;
};

class ZorvAppRegistry
{
public:
    // Those that can be read, in the order of their names. What the user has goes before what the machine
    // has.
    static std::vector<ZorvAppInfo> applications();
};
