#include "host/application.h"

#include "host/arguments.h"

#include "application/host_hooks.h"
#include "application/prompt_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrXrefNotificationInfo.h"
#include "commandloop/help.h"
#include "commandloop/listings.h"
#include "database/classic_print.h"
#include "documents/ZrApDocManager.h"
#include "hostui/startup_ui.h"
#include "notices/editor_notices.h"
#include "pal/crash.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/Settings.h"
#include "pal/settings_of_run.h"
#include "pal/workers.h"
#include "reporting/crash_handler.h"
#include "reporting/usage_file.h"
#include "runtime/utf8.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <limits>
#include <malloc.h>
#include <new>
#include <optional>
#include <string_view>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

namespace
{

// Questions and values come on the command line: nobody is there to see a dialog or a box at the
// pointer, and a smooth change of the view never ends on a clock that stands.
constexpr struct {
    const wchar_t* name;
    short value;
} variablesAtStart[] = {{L"FILEDIA", 0}, {L"DYNMODE", 0}, {L"VTENABLE", 0}};

// Work on a million objects takes and frees lists of many megabytes. Asking the system for each of them anew,
// page by page, costs more than the work. So what was freed is kept, and the heap begins with a range of
// large pages; those that nobody uses take no memory.
void prepareMemory()
{
    // Where the system limits the program, such a range and a heap for each worker would leave it nothing.
    if (rlimit limit{}; getrlimit(RLIMIT_AS, &limit) == 0 && limit.rlim_cur != RLIM_INFINITY) {
        mallopt(M_ARENA_MAX, 2);
        return;
    }
    constexpr int most = 1 << 30, step = 1 << 26;
    constexpr std::uintptr_t page = 1 << 21;
    mallopt(M_MMAP_THRESHOLD, most);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    mallopt(M_TOP_PAD, most);
    void* volatile first = std::malloc(step); // lets the heap grow
    const auto begin = (reinterpret_cast<std::uintptr_t>(first) + page - 1) / page * page;
    const auto end = reinterpret_cast<std::uintptr_t>(sbrk(0)) / page * page;
    std::free(first);
    if (begin < end) // else it grew elsewhere
        madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
    mallopt(M_TOP_PAD, step);
}

// An open drawing holds several files, and a job opens hundreds of drawings. Some programs of the shell go
// over all files that they might have, so there is an end to it.
void allowManyFiles()
{
    constexpr rlim_t most = 1 << 16;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur >= most)
        return;
    limit.rlim_cur = std::min(limit.rlim_max, most);
    setrlimit(RLIMIT_NOFILE, &limit);
}

const std::terminate_handler usualEnd = std::get_terminate();

// A library ends the program: a toolkit when the desktop goes away, or one of a module. That is no end of the
// user's: what he has drawn is saved as after a hang-up of a terminal.
bool isRunning = false;
void saveAtSuddenEnd()
{
    if (!isRunning)
        return;
    noteSuddenEnd();
    std::raise(SIGHUP);
}

// While the program starts no drawing has anything to save, and what a crash tells wouldn't help the user.
void endForLackOfMemory()
{
    try {
        if (const auto failure = std::current_exception())
            std::rethrow_exception(failure);
    } catch (const std::bad_alloc&) {
        constexpr std::string_view reason = "zorv: there isn't enough memory to start\n";
        [[maybe_unused]] const auto written = write(STDERR_FILENO, reason.data(), reason.size());
        zr::endSuddenly(ExitCode::StartFailed);
    } catch (...) { // a fault of the program
    }
    std::abort();
}

std::wstring absolutePath(const std::string& path)
{
    std::error_code none;
    const auto absolute = std::filesystem::absolute(path, none);
    return zr::fromUtf8(none ? path : absolute.string()).c_str();
}

} // namespace

HostApplication::HostApplication(HostOptions options, Face& face)
    : m_options(std::move(options)), m_face(face), m_driver(m_windows)
{
}

HostApplication::~HostApplication() = default;

Face& HostApplication::nobody()
{
    static Face face;
    return face;
}

int HostApplication::setupProgress(const wchar_t* what, int from, int to, bool)
{
    m_progress = {what ? what : L"", from, to};
    return progress(from);
}

int HostApplication::progress(int position)
{
    const int whole = std::max(m_progress.to - m_progress.from, 1);
    m_face.progressChanged(m_progress.what, static_cast<double>(position - m_progress.from) / whole);
    return 0;
}

void HostApplication::showCoordinates(const wchar_t* text)
{
    m_coordinates = text;
    m_face.coordinatesChanged(m_coordinates);
}

void HostApplication::showXrefNotification(const ZrXrefNotificationInfo& info)
{
    // In the lines of the drawing that shows it, which come back with it.
    zrutPrintf(L"\n[%s] %s\n%s\n", info.title, info.text, info.details);
    zredPostCommandPrompt();
}

void HostApplication::registerHosts(bool on)
{
    auto* app = ZrApApp::theApp();
    app->setGuiHost(on ? this : nullptr);
    app->setInputLoopHost(on ? this : nullptr);
    app->setHost(on ? this : nullptr);
    app->setProgressIndicatorHost(on ? this : nullptr);
    app->setXrefNotificationHost(on ? this : nullptr);
    ZrApAppImp::theApp()->setZorvHost(on ? this : nullptr);
    ZrApCUIManagerImp::current()->setHost(on ? &m_menus : nullptr);
    ZrApLayoutBarImp::current()->setHost(on ? &m_tabs : nullptr);
    if (m_options.questions && !m_inWindows)
        m_inWindows.emplace(*m_options.questions, m_answers);
    UiBackend* const questions = m_inWindows ? static_cast<UiBackend*>(&*m_inWindows) : &m_answers;
    setUiBackend(on ? questions : nullptr);
}

void HostApplication::watchStart()
{
    std::set_terminate(endForLackOfMemory);
}

bool HostApplication::start()
{
    std::signal(SIGXFSZ, SIG_IGN);    // a file that may not grow is told as any other that can't be written
    std::signal(SIGPIPE, [](int) {}); // work goes on when nobody reads the output; programs of the shell end
    prepareMemory();
    allowManyFiles();
    auto& seat = zr::Seat::get();
    seat.setScreen(m_options.screen);
    if (m_options.clockStands)
        seat.holdClock();
    m_windows.open(m_options.width, m_options.height);
    m_windows.onOpened = [this](ZrApDocument* document) { m_lines.watch(document); };
    registerHosts(true);

    ZrApInitParams parameters;
    std::wstring drawings;
    for (const auto& drawing : m_options.drawings)
        drawings += (drawings.empty() ? L"" : L"|") + absolutePath(drawing);
    const bool isTemplate = m_options.drawings.size() == 1 && drawings.ends_with(L".dwt");
    if (isTemplate)
        parameters.setTemplateFile(drawings.c_str());
    else if (!drawings.empty())
        parameters.setStartupFile(drawings.c_str());
    parameters.setSuppressFileMRU(m_options.clockStands); // scripts aren't what the user has worked on
    if (ZrApApp::theApp()->initialize(&parameters) != 0)
        return false;
    if (!m_options.clockStands)
        startUsageFile();
    ZrApDocManager::setHost(&m_windows);
    setVariables();
    return true;
}

void HostApplication::setVariables()
{
    if (m_options.questions)
        return;
    const Quenlark::Zorvexa::PAL::Settings::ForThisRun thisRun;
    for (const auto& [name, value] : variablesAtStart) {
        resbuf wanted{nullptr, RTSHORT, {}};
        wanted.value.shortValue = value;
        zredSetVar(name, &wanted);
    }
}

bool HostApplication::openFirst()
{
    std::atexit(saveAtSuddenEnd);
    isRunning = true;
    if (const auto notice = Quenlark::Zorvexa::PAL::Settings::takeNotice(); !notice.empty())
        m_lines.print(notice.c_str());
    const bool opens = !m_options.drawings.empty() || !GetStartInZeroDocStateFlag();
    if (opens)
        zrDocManagerPtr()->appContextNewDocument(nullptr);
    m_isStarting = false;
    std::set_terminate(usualEnd);
    zredShowStartupUi();
    return opens;
}

void HostApplication::run()
{
    ZrApApp::theApp()->run();
}

void HostApplication::stop()
{
    isRunning = false;
    endUsageFile();
    zredSendQuitWillStart();
    ZrApApp::theApp()->terminate();
    registerHosts(false);
    m_windows.close();
    zr::settleWorkers();
    Quenlark::Zorvexa::PAL::Settings::close();
}

void HostApplication::enableGUI(int instruction, const GUID*)
{
    if (instruction == 1)
        ++m_disabled;
    else if (instruction == 0 && m_disabled > 0)
        --m_disabled;
}

// What a double click starts; the object is picked then.
const wchar_t* HostApplication::entityEditCommand(const wchar_t* kind, const ZrGePoint3d*)
{
    constexpr struct {
        const wchar_t *kind, *command;
    } rows[] = {{L"HATCH", L"_.HATCHEDIT\n"},
                {L"LWPOLYLINE", L"_.PEDIT\n"},
                {L"POLYLINE", L"_.PEDIT\n"},
                {L"SPLINE", L"_.SPLINEDIT\n"}};
    for (const auto& row : rows)
        if (kind && std::wstring_view(kind) == row.kind)
            return row.command;
    return L"";
}

int HostApplication::doHelp(const wchar_t* file, const wchar_t* topic, int)
{
    if (file && *file)
        m_lines.print(ZrString::format(L"%s: %s", file, topic ? topic : L"").c_str()); // a module's own
    else if (topic && *topic)
        explain(topic);
    else if (!promptHooks.mayShowDialog() || !m_face.showsCommands())
        listCommandsByPurpose();
    return 0;
}

// At the end of the input: whatever runs is cancelled, drawings close as they are.
void HostApplication::closeAll()
{
    m_driver.type(L"\x1B\x1B\x1B");
    m_driver.then([] {
        ZrApDocManager::beginExecuteInApplicationContext(
            [](void*) {
                while (auto* document = zrDocManagerPtr()->curDocument())
                    if (ZrApDocManager::appContextCloseDocument(document) != Zorv::eOk)
                        break;
            },
            nullptr);
    });
}

namespace
{
// Modules see each message first, also those for no window. Nothing: the core goes on waiting; else whether
// the program goes on.
std::optional<bool> dispatch(tagMSG& message, ZrApMessageLoopParams& parameters)
{
    parameters.preDispatch();
    if (!ZrApApp::theApp()->notifyMessagePreviewObservers(message))
        zr::dispatchMessage(message);
    bool keepGoing = true;
    return parameters.postDispatch(keepGoing) ? std::nullopt : std::optional(keepGoing);
}
} // namespace

bool HostApplication::typeNextWord()
{
    tagMSG message;
    return m_driver.typesNext() && !zr::peekMessage(message, nullptr, 0, 0, zr::Take::Look) &&
           m_driver.feed();
}

// One cycle of the loop. The core calls it from deep inside commands and wants it back as soon as its
// input has arrived. False ends the program.
bool HostApplication::runMessageLoop(ZrApMessageLoopParams* parameters)
{
    bool hasIdled = false;
    for (;;) {
        tagMSG message;
        while (zr::peekMessage(message, nullptr, 0, 0, zr::Take::Remove)) {
            if (const auto answer = dispatch(message, *parameters))
                return *answer;
            if (parameters->waitFlags() == 0)
                return true;
            hasIdled = false;
        }
        if (parameters->waitFlags() == 0)
            return true;
        if (!hasIdled) {
            ZrApApp::theApp()->onIdle();
            hasIdled = true;
            continue; // that may have posted messages or ended the wait
        }
        hasIdled = false;

        if (m_driver.feed()) {
            // A step without a message may have left work for the core, which looks for it between cycles.
            if (!zr::peekMessage(message, nullptr, 0, 0, zr::Take::Look))
                return true;
            continue;
        }
        if (m_inputEnded && m_windows.count() == 0)
            return false;
        switch (m_inputEnded ? Turn::Nothing : nextInput()) {
        case Turn::Fed: break;
        case Turn::End:
            m_inputEnded = true;
            closeAll();
            break;
        case Turn::Nothing:
            if (zr::takeMessage(message, -1))
                if (const auto answer = dispatch(message, *parameters))
                    return *answer;
        }
    }
}
