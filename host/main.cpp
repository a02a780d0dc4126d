// zorv: the drawing program for terminals and scripts.
#include "host/application.h"
#include "host/script.h"
#include "host/terminal.h"

#include "runtime/utf8.h"
#include "variables/system_variables.h"

#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>

namespace
{

enum ExitCode { Done = 0, StartFailed = 1, NotUnderstood = 2 };

constexpr const char* usage = "usage: zorv [-s SCRIPT] [-w WIDTHxHEIGHT] [-p PROFILE_FOLDER] [DRAWING...]\n";

struct Arguments {
    HostOptions options;
    std::string script;
    std::string profile;
};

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

std::optional<Arguments> readArguments(int count, char** values)
{
    Arguments arguments;
    for (int i = 1; i < count; ++i) {
        const std::string_view value = values[i];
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
            arguments.profile = next;
        else if (value != "-w" || !readSize(next, arguments.options))
            return std::nullopt;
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

int runTerminal(HostApplication& host)
{
    Terminal terminal(host);
    host.lines().onLine = [&](const std::wstring& line) { terminal.printLine(line); };
    host.answers().person = [&](const std::wstring& prompt) { return terminal.ask(prompt).value_or(L""); };
    host.nextInput = [&] { return terminal.next(); };
    host.openFirst();
    host.run();
    host.lines().onLine = nullptr;
    host.answers().person = nullptr;
    return Done;
}

int runScript(HostApplication& host, std::istream& input, const std::string& name, bool wantsFile)
{
    Script script(host, input, name);
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // a crash leaves each line that led to it
    std::string opening;
    host.lines().onLine = [&](const std::wstring& line) { opening += zr::toUtf8(line) + '\n'; };
    const bool isOpen = host.openFirst();
    const bool runs =
        !wantsFile || getSysVarInt(L"DWGTITLED", 0) != 0; // never on another drawing than was meant
    (runs ? std::cout : std::cerr) << opening;
    if (!runs)
        std::cerr << "zorv: the drawing can't be opened, so the script doesn't run\n";

    host.lines().onLine = [](const std::wstring& line) { std::cout << zr::toUtf8(line) << '\n'; };
    host.nextInput = [&] { return runs && script.next() ? Turn::Fed : Turn::End; };
    if (!isOpen)
        host.lines().print(L"No drawing is open: type :new, or :open and its name.");
    host.run();
    host.lines().onLine = nullptr;
    std::cout.flush();
    return !runs || script.hasFailed() ? NotUnderstood : Done;
}

} // namespace

int main(int count, char** values)
{
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow is told as any other that can't be written
    auto arguments = readArguments(count, values);
    if (!arguments) {
        std::cerr << usage;
        return NotUnderstood;
    }
    std::ifstream file;
    if (!arguments->script.empty()) {
        file.open(arguments->script);
        if (!file) {
            std::cerr << "zorv: the script " << arguments->script << " can't be read\n";
            return NotUnderstood;
        }
    }
    for (const auto& drawing : arguments->options.drawings)
        if (!std::filesystem::exists(drawing)) {
            std::cerr << "zorv: there is no drawing " << drawing << '\n';
            return NotUnderstood;
        }
    if (!arguments->profile.empty())
        useProfile(arguments->profile);

    const bool isTerminal = arguments->script.empty() && Terminal::isOne();
    arguments->options.clockStands = !isTerminal;
    const auto& drawings = arguments->options.drawings;
    const bool wantsFile =
        !drawings.empty() && !drawings.front().ends_with(".dwt"); // those only lend a start
    HostApplication host(std::move(arguments->options));
    int code = StartFailed;
    if (!host.start())
        std::cerr << "zorv: the program could not start\n";
    else if (isTerminal)
        code = runTerminal(host);
    else if (file.is_open())
        code = runScript(host, file, arguments->script, wantsFile);
    else
        code = runScript(host, std::cin, "standard input", wantsFile);
    host.stop();
    return code;
}
