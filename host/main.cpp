// zorv: the drawing program for terminals and scripts.
#include "host/arguments.h"
#include "host/script.h"
#include "host/terminal.h"
#include "host/terminal_line.h"

#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "pal/Process.h"
#include "runtime/utf8.h"
#include "variables/system_variables.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>

namespace
{

int runTerminal(HostApplication& host)
{
    Terminal terminal(host);
    host.lines().onLine = [&](const std::wstring& line, auto) { terminal.printLine(line); };
    host.answers().person = [&](const std::wstring& prompt) { return terminal.ask(prompt).value_or(L""); };
    host.answers().personInSecret = [&](const std::wstring& prompt) {
        return terminal.ask(prompt, Terminal::Shows::Stars);
    };
    host.nextInput = [&] { return terminal.next(); };
    host.openFirst();
    host.run();
    host.lines().onLine = nullptr;
    host.answers().person = nullptr;
    host.answers().personInSecret = nullptr;
    return ExitCode::Done;
}

// Backups and automatic saves are read, but have no name of their own.
bool isOpen(const std::string& drawing)
{
    if (getSysVarInt(L"DWGTITLED"))
        return true;
    const ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    std::error_code none;
    return document && document->database() &&
           std::filesystem::equivalent(zr::toUtf8(document->database()->getFilename()), drawing, none);
}

// Never on another drawing than was meant; without a name on any.
int runScript(HostApplication& host, std::istream& input, const std::string& name, const std::string& drawing)
{
    Script script(host, input, name);
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // a crash leaves each line that led to it
    std::string opening;
    // Names and texts of drawings must not steer the terminal that a script may run in.
    host.lines().onLine = [&](const std::wstring& line, auto) {
        opening += zr::toUtf8(printable(line)) + '\n';
    };
    const bool hasDrawing = host.openFirst();
    const bool runs = drawing.empty() || isOpen(drawing);
    (runs ? std::cout : std::cerr) << opening;
    if (!runs)
        std::cerr << "zorv: the drawing can't be opened, so the script doesn't run\n";

    host.lines().onLine = [](const std::wstring& line, auto) {
        std::cout << zr::toUtf8(printable(line)) << '\n';
    };
    host.nextInput = [&] { return runs && script.next() ? Turn::Fed : Turn::End; };
    if (!hasDrawing)
        host.lines().print(L"No drawing is open: type :new, or :open and its name.");
    zr::onShellRuns([](bool) { std::cout.flush(); }); // what it prints comes behind what led to it
    host.run();
    zr::onShellRuns({});
    host.lines().onLine = nullptr;
    std::cout.flush();
    return runs ? script.exitCode() : ExitCode::NotUnderstood;
}

} // namespace

int main(int count, char** values)
{
    if (hasExplained(count, values))
        return ExitCode::Done;
    auto arguments = readArguments(count, values);
    if (!arguments)
        return ExitCode::NotUnderstood;
    if (!arguments->missing.empty()) {
        std::cerr << "zorv: there is no drawing " << arguments->missing[0] << '\n';
        return ExitCode::NotUnderstood;
    }
    std::ifstream file;
    if (!arguments->script.empty()) {
        file.open(arguments->script);
        if (!file) {
            std::cerr << "zorv: the script " << arguments->script << " can't be read\n";
            return ExitCode::NotUnderstood;
        }
    }

    const bool isTerminal = arguments->script.empty() && Terminal::isOne();
    arguments->options.clockStands = !isTerminal;
    const auto& drawings = arguments->options.drawings;
    const bool wantsFile =
        !drawings.empty() && !drawings.front().ends_with(".dwt"); // those only lend a start
    const std::string drawing = wantsFile ? drawings.front() : std::string();
    HostApplication host(std::move(arguments->options));
    int code = ExitCode::StartFailed;
    if (!host.start())
        std::cerr << "zorv: the program could not start\n";
    else if (isTerminal)
        code = runTerminal(host);
    else if (file.is_open())
        code = runScript(host, file, arguments->script, drawing);
    else
        code = runScript(host, std::cin, "standard input", drawing);
    host.stop();
    return code;
}
