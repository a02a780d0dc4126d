/*
 * Turns the words of the command line into an Arguments value, or prints why it can't.
 * hasExplained looks for a wish for help or the version; readArguments does the real reading, then
 * moves drawings that don't exist to their own list, and last points the settings folders into the
 * profile. That last step sets environment variables, so it has to come before anything looks its
 * folders up.
 */
#include "host/arguments.h"

#include "runtime/utf8.h"
#include "settings/product_texts.h"

#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <span>
#include <string_view>

namespace
{

constexpr const char* usage =
    "usage: zorv [-t] [-s SCRIPT] [-w WIDTHxHEIGHT] [-p PROFILE_FOLDER] [--] [DRAWING...]\n";
constexpr const char* options =
    "\n"
    "  -t                 stays at the terminal\n"
    "  -s SCRIPT          runs the commands of a file in each drawing, or with - those that come in\n"
    "  -w WIDTHxHEIGHT    size of the drawing in pixels\n"
    "  -p PROFILE_FOLDER  keeps settings there\n"
    "  -h, --help         shows this text\n"
    "  --version          names the program's version\n";

// The first "x" divides the text: "800x600" gives 800 and 600, while "800x600x2" fails at the
// second "x". The width may already be written when the height turns out wrong, so the options are
// of no use after false.
bool readSize(std::string_view text, HostOptions& options)
{
    const auto cross = text.find('x');
    if (cross == std::string_view::npos)
        return false;
    const auto number = [](std::string_view digits, int& value) {
        // Digits must fill the whole part: "80a" stops early, and an empty part is an error. A
        // minus sign is read, but then the value isn't above 0.
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        return error == std::errc() && end == digits.data() + digits.size() && value > 0 && value <= 16384;
    };
    return number(text.substr(0, cross), options.width) && number(text.substr(cross + 1), options.height);
}

std::optional<Arguments> read(int count, char** values, std::string& profile)
{
    Arguments arguments;
    bool areOptionsOver = false; // behind "--" drawings may begin with "-", too
    for (int i = 1; i < count; ++i) {
        const std::string_view value = values[i];
        if (!areOptionsOver && value == "--") {
            areOptionsOver = true;
            continue;
        }
        if (!areOptionsOver && value == "-t") // `./run` has chosen the terminal
            continue;
        // A lone "-" counts as a drawing here; it means standard input only as the value of -s.
        if (areOptionsOver || !value.starts_with('-') || value == "-") {
            arguments.options.drawings.emplace_back(value);
            continue;
        }
        // Each option that gets this far needs a value, so one in last place can't be understood,
        // known or not.
        if (i + 1 == count)
            return std::nullopt;
        // The next word is taken whatever it looks like: "-s --" names a script and doesn't end
        // the options.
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
    // Made absolute, so that the folders stay the same when the working directory changes later.
    const auto base = std::filesystem::absolute(folder);
    for (const auto& [variable, part] : {std::pair("XDG_CONFIG_HOME", "config"),
                                         {"XDG_DATA_HOME", "data"},
                                         {"XDG_STATE_HOME", "state"},
                                         {"XDG_CACHE_HOME", "cache"}})
        setenv(variable, (base / part).c_str(), 1);
}

} // namespace

bool hasExplained(int count, char** values)
{
    // Skips the program's name, so count must be at least 1. The first match decides, even behind
    // "--".
    for (const std::string_view value : std::span(values, count).subspan(1)) {
        if (value == "-h" || value == "--help")
            return static_cast<bool>(std::cout << usage << options);
        if (value == "--version")
            return static_cast<bool>(std::cout << zr::toUtf8(thisProduct()) << ' '
                                               << zr::toUtf8(versionNameFull()) << '\n');
    }
    return false;
}

std::optional<Arguments> readArguments(int count, char** values)
{
    std::string profile;
    auto arguments = read(count, values, profile);
    if (!arguments) {
        std::cerr << usage;
        return std::nullopt;
    }
    std::erase_if(arguments->options.drawings, [&](const std::string& drawing) {
        std::error_code none; // nor is one in a folder that nobody may enter
        const bool isMissing = !std::filesystem::exists(drawing, none);
        if (isMissing)
            arguments->missing.push_back(drawing);
        return isMissing;
    });
    if (!profile.empty())
        useProfile(profile);
    return arguments;
}
