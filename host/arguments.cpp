#include "host/arguments.h"

#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <string_view>

namespace
{

constexpr const char* usage =
    "usage: zorv [-t] [-s SCRIPT] [-w WIDTHxHEIGHT] [-p PROFILE_FOLDER] [DRAWING...]\n";

bool readSize(std::string_view text, HostOptions& options)
{
    const auto cross = text.find('x');
    if (cross == std::string_view::npos)
        return false;
    const auto number = [](std::string_view digits, int& value) {
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        return error == std::errc() && end == digits.data() + digits.size() && value > 0 && value <= 16384;
    };
    return number(text.substr(0, cross), options.width) && number(text.substr(cross + 1), options.height);
}

std::optional<Arguments> read(int count, char** values, std::string& profile)
{
    Arguments arguments;
    for (int i = 1; i < count; ++i) {
        const std::string_view value = values[i];
        if (value == "-t") // `./run` has chosen the terminal
            continue;
        if (!value.starts_with('-') || value == "-") {
            arguments.options.drawings.emplace_back(value);
            continue;
        }
        if (i + 1 == count)
            return std::nullopt;
        const char* const next = values[++i];
        if (value == "-s")
            arguments.script = next;
        else if (value == "-p")
            profile = next;
        else if (value != "-w" || !readSize(next, arguments.options))
            return std::nullopt;
        arguments.hasSize |= value == "-w";
    }
    return arguments;
}

// All that the program remembers goes below one folder.
void useProfile(const std::string& folder)
{
    const auto base = std::filesystem::absolute(folder);
    for (const auto& [variable, part] : {std::pair("XDG_CONFIG_HOME", "config"),
                                         {"XDG_DATA_HOME", "data"},
                                         {"XDG_STATE_HOME", "state"},
                                         {"XDG_CACHE_HOME", "cache"}})
        setenv(variable, (base / part).c_str(), 1);
}

} // namespace

std::optional<Arguments> readArguments(int count, char** values)
{
    std::string profile;
    auto arguments = read(count, values, profile);
    if (!arguments) {
        std::cerr << usage;
        return std::nullopt;
    }
    std::erase_if(arguments->options.drawings, [&](const std::string& drawing) {
        const bool isMissing = !std::filesystem::exists(drawing);
        if (isMissing)
            arguments->missing.push_back(drawing);
        return isMissing;
    });
    if (!profile.empty())
        useProfile(profile);
    return arguments;
}
