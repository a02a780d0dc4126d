// What the program was started with.
#pragma once

#include "host/application.h"

#include <optional>
#include <string>

namespace ExitCode
{
inline constexpr int Done = 0;
inline constexpr int StartFailed = 1;
inline constexpr int NotUnderstood = 2;
} // namespace ExitCode

struct Arguments {
    HostOptions options;
    std::string script;
    bool hasSize = false;             // -w was there
    std::vector<std::string> missing; // drawings that aren't there
};

bool hasExplained(int count, char** values); // nothing else was wanted: the program needn't start

// Nothing when it can't start with them; the reason is on standard error then. Also sets where the program
// keeps its settings.
std::optional<Arguments> readArguments(int count, char** values);
