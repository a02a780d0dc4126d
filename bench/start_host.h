// A host with an empty drawing for programs that measure. It leaves the user's own settings alone.
#pragma once

#include "host/application.h"

#include <cstdlib>
#include <filesystem>
#include <memory>

inline const std::filesystem::path benchFolder = std::filesystem::temp_directory_path() / "zorv-bench";

inline std::unique_ptr<HostApplication> startHost(const HostOptions& options = {})
{
    std::filesystem::create_directories(benchFolder);
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"})
        setenv(variable, benchFolder.c_str(), 1);
    auto host = std::make_unique<HostApplication>(options);
    host->nextInput = [] { return Turn::End; };
    if (!host->start())
        std::exit(1);
    host->openFirst();
    return host;
}
