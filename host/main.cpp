// zorv: the drawing program for terminals and scripts.
#include "host/arguments.h"
#include "host/script.h"
#include "host/terminal.h"
#include "host/terminal_line.h"
#include "host/transcript.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "files/save_path.h"
#include "pal/files_of_run.h"
#include "pal/Process.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"
#include "variables/system_variables.h"

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace
{

int runTerminal(HostApplication& host)
{
    Terminal terminal(host);
    host.lines().onLine = [&](std::wstring_view line, auto) { terminal.printLine(std::wstring(line)); };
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
    if (!document || !document->database())
        return false;
    const ZrString& kept = GetDocGlobals()->part<KeptWork>().file;
    const ZrString file = kept.empty() ? ZrString(document->database()->getFilename()) : kept;
    std::error_code none;
    return std::filesystem::equivalent(zr::toUtf8(file), drawing, none);
}

// Never on another drawing than was meant; without a name on any.
int runScript(HostApplication& host, std::istream& input, const std::string& name, const std::string& drawing)
{
    Script script(host, input, name);
    Transcript transcript;
    std::string opening;
    // Names and texts of drawings must not steer the terminal that a script may run in.
    host.lines().onLine = [&](std::wstring_view line, auto) {
        opening += zr::toUtf8(printable(std::wstring(line))) + '\n';
    };
    host.nextInput = [&] { return script.leavesQuestionAtStart() ? Turn::Fed : Turn::Nothing; };
    const bool hasDrawing = host.openFirst();
    const bool runs = drawing.empty() || isOpen(drawing);
    (runs ? std::cout : std::cerr) << opening;
    if (!runs)
        std::cerr << "zorv: the drawing can't be opened, so the script doesn't run\n";

    host.lines().onLine = [&](std::wstring_view line, auto) { transcript.print(line); };
    host.nextInput = [&] {
        Transcript::catchUp(); // whoever writes the script may wait for what it says
        return runs && script.next() ? Turn::Fed : Turn::End;
    };
    if (!hasDrawing)
        host.lines().print(L"No drawing is open: type :new, or :open and its name.");
    zr::onShellRuns([](bool) { Transcript::catchUp(); }); // what it prints comes behind what led to it
    host.run();
    zr::onShellRuns({});
    host.lines().onLine = nullptr;
    return runs ? script.exitCode() : ExitCode::NotUnderstood;
}

constexpr int stops[] = {SIGHUP, SIGINT, SIGTERM};
volatile std::sig_atomic_t stoppedBy = 0, worker = 0; // the process of one drawing

// Who stops the job means that drawing, too: it would be saved all the same.
void stopJob(int signal)
{
    stoppedBy = signal;
    if (worker > 0)
        kill(worker, signal);
}

void listenToStops(void (*take)(int))
{
    for (const int each : stops)
        if (std::signal(each, take) == SIG_IGN) // nohup
            std::signal(each, SIG_IGN);
}

// Its exit code; what is told of it comes behind its name.
int waitFor(pid_t process, std::string& told)
{
    worker = process;
    if (stoppedBy)
        kill(process, stoppedBy); // that came in between
    int status = 0;
    const bool hasEnded = waitpid(process, &status, 0) == process && WIFEXITED(status);
    worker = 0;
    const int code = hasEnded ? WEXITSTATUS(status) : ExitCode::NotUnderstood;
    told = hasEnded ? "exit code " + std::to_string(code) : "the script was broken off";
    return code;
}

// A program of its own, so that what stops one drawing leaves the others alone. The highest exit code counts.
// Nothing: this is the program of one drawing.
std::optional<int> runForEachDrawing(HostOptions& options, const std::vector<std::string>& missing)
{
    int code = missing.empty() ? ExitCode::Done : ExitCode::NotUnderstood;
    std::string left; // to do by hand
    for (const std::string& drawing : missing)
        left += "  " + drawing + ": it isn't there\n";
    zr::shareFilesOfRun();
    listenToStops(stopJob);
    for (const std::string& drawing : options.drawings) {
        const pid_t child = stoppedBy ? -1 : fork();
        if (child == 0) {
            listenToStops(SIG_DFL);
            prctl(PR_SET_PDEATHSIG, SIGTERM); // also when the job is killed
            options.drawings = {std::string(drawing)};
            return {};
        }
        std::string told = "the script hasn't begun";
        const int own = child > 0 ? waitFor(child, told) : ExitCode::NotUnderstood;
        if (own != ExitCode::Done)
            left += "  " + drawing + ": " + told + '\n';
        code = std::max(code, own);
    }
    if (!left.empty())
        std::cerr << "zorv: the script isn't done, or not wholly, with\n" << left;
    listenToStops(SIG_DFL);
    if (stoppedBy)
        std::raise(stoppedBy);
    return code;
}

std::string rest(std::istream& input)
{
    return {std::istreambuf_iterator<char>(input), {}};
}

// In whatever encoding its author's editor wrote it. What comes through a pipe may wait for answers, so that
// it is read line by line.
std::unique_ptr<std::istream> openScript(const std::string& path)
{
    auto file = std::make_unique<std::ifstream>(path);
    std::error_code none;
    if (!std::filesystem::is_regular_file(path, none))
        return file;
    std::string bytes = rest(*file);
    if (std::ranges::all_of(bytes, [](char each) { return each > 0; })) // the same in nearly all encodings
        return std::make_unique<std::istringstream>(std::move(bytes));
    if (const ZrString encoding = zr::guessedEncoding(bytes); !encoding.empty())
        std::cerr << "zorv: " << path << " doesn't say how its letters are encoded. They are read as "
                  << zr::toUtf8(encoding) << ", the old encoding of your language.\n";
    return std::make_unique<std::istringstream>(zr::toUtf8(zr::decodedText(bytes)));
}

} // namespace

int main(int count, char** values)
{
    if (hasExplained(count, values))
        return ExitCode::Done;
    HostApplication::watchStart();
    auto arguments = readArguments(count, values);
    if (!arguments)
        return ExitCode::NotUnderstood;
    const std::vector<std::string>& missing = arguments->missing;
    if (!missing.empty() && arguments->options.drawings.empty()) {
        std::cerr << "zorv: there is no drawing " << missing[0] << '\n';
        return ExitCode::NotUnderstood;
    }
    const bool readsInput = arguments->script.empty() || arguments->script == "-";
    if (!readsInput && !std::ifstream(arguments->script)) {
        std::cerr << "zorv: the script " << arguments->script << " can't be read\n";
        return ExitCode::NotUnderstood;
    }

    const bool isTerminal = arguments->script.empty() && Terminal::isOne();
    if (isTerminal && !missing.empty())
        std::cerr << "zorv: there is no drawing " << missing[0] << '\n';
    std::istringstream wholeInput;
    const bool hasSeveral = !isTerminal && arguments->options.drawings.size() + missing.size() > 1;
    std::error_code none;
    const bool isWhole =
        !isTerminal && readsInput && (hasSeveral || std::filesystem::is_regular_file("/dev/stdin", none));
    if (isWhole)
        wholeInput.str(rest(std::cin));
    if (const auto code = hasSeveral ? runForEachDrawing(arguments->options, missing) : std::nullopt)
        return *code;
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
    else if (!readsInput)
        code = runScript(host, *openScript(arguments->script), arguments->script, drawing);
    else
        code = runScript(host, isWhole ? wholeInput : std::cin, "standard input", drawing);
    host.stop();
    return code;
}
