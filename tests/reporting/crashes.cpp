/*
 * Lets child processes crash in death tests and judges them by what they leave on disk, then
 * checks the counts that outlast a session. The children share files and settings with the tests
 * but not memory, so a variable changed in a child tells the parent nothing. For the same reason
 * leftovers must go between cases, or one case would pass on the output of another. The session
 * counts are tested in the test process itself, without a crash.
 */
#include "support/own_home.h"

#include "application/clean_up.h"
#include "pal/Settings.h"
#include "reporting/crash_handler.h"
#include "reporting/crash_report.h"
#include "reporting/fatal_error.h"
#include "reporting/session_counts.h"
#include "runtime/install.h"
#include "settings/preference_block.h"

#include <gtest/gtest.h>

#include <csignal>
#include <iterator>
#include <memory>
#include <sys/resource.h>
#include <thread>

namespace
{
const std::filesystem::path folder = ownHome.folder;

// Asks for 100 MB before it writes, so the case that runs out of memory passes only if a block of
// that size can be had again by the time the cleanup entries run.
void saveDrawings()
{
    const auto work = std::make_unique_for_overwrite<char[]>(std::size_t{100} << 20);
    std::ofstream(folder / "saved") << "all";
}

// Runs in the child alone, as EXPECT_EXIT evaluates its statement there, so the working folder of
// the tests stays as it was. Handler and cleanup entry must both be in place before the function
// ends the process.
void fail(void (*function)())
{
    std::filesystem::current_path(folder);
    InitExceptionHandler();
    cleanup_add_entry(saveDrawings);
    function();
}

#ifndef __SANITIZE_ADDRESS__ // that needs more addresses than can be denied
// The failed allocation throws, and since the exception can't leave a noexcept function, running
// out of memory becomes std::terminate.
void useAllMemory() noexcept
{
    rlimit limit{};
    getrlimit(RLIMIT_AS, &limit);
    // Just the soft limit drops, to 4 GB of addresses, so that memory ends soon and without
    // burdening the machine.
    limit.rlim_cur = rlim_t{4} << 30;
    setrlimit(RLIMIT_AS, &limit);
    // The vector keeps each block of 64 KB, so hardly any room is left when an allocation fails.
    for (std::vector<std::unique_ptr<char[]>> all;;)
        all.push_back(std::make_unique_for_overwrite<char[]>(std::size_t{1} << 16));
}
#endif

const std::filesystem::path crashLog = folder / "XDG_STATE_HOME/zorv/zorv.err";

// An absolute name replaces the folder when the paths are joined, so crashLog can be passed as it
// is. A missing file reads as an empty text.
std::string contents(const std::filesystem::path& name)
{
    std::ifstream file(folder / name);
    return {std::istreambuf_iterator<char>(file), {}};
}
} // namespace

TEST(CrashesDeathTest, SaveDrawingsAndLeaveANote)
{
    // The note is what the crash log must contain. The exclamation mark in front of erabt's text
    // turns into INTERNAL ERROR, so !TEST %d with 12 is logged as INTERNAL ERROR: TEST 12.
    const struct {
        void (*function)();
        const char* note;
    } cases[] = {
        {[] { std::raise(SIGSEGV); }, "FATAL ERROR: "},
        {[] { std::raise(SIGTERM); }, "FATAL ERROR: "},
        {[] { std::terminate(); }, "FATAL ERROR: "},
#ifndef __SANITIZE_ADDRESS__
        {useAllMemory, "FATAL ERROR: "},
#endif
        {[] { erabt(L"!TEST %d", 12); }, "INTERNAL ERROR: TEST 12"},
    };
    for (const auto& [function, note] : cases) {
        EXPECT_EXIT(fail(function), testing::ExitedWithCode(254), "");
        EXPECT_EQ(contents("saved"), "all");
        EXPECT_NE(contents(crashLog).find(note), std::string::npos) << contents(crashLog);
        std::filesystem::remove(folder / "saved");
        std::filesystem::remove(crashLog);
    }
}

TEST(CrashesDeathTest, StartTheReporterThatTheSettingsName)
{
    namespace Settings = Quenlark::Zorvexa::PAL::Settings;
    // The reporter is a shell script that appends its arguments to one file and copies any
    // argument file with -crash- in its name to another. Appending matters: a second start would
    // show as a second line.
    const std::string program =
        ownHome.write("tell", "#!/bin/sh\necho \"$@\" >> " + (folder / "told").string() +
                                  "\nfor file in \"$@\"; do case $file in *-crash-*) cat \"$file\" >> " +
                                  (folder / "details").string() + ";; esac; done\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    Settings::Container reporter = Settings::write().roaming(L"MiniDump");
    reporter.setString(L"SendAppPath", zr::fromUtf8(program));
    reporter.setString(L"SendAppArgs", L"--quiet --to anna");
    std::filesystem::create_directories(folder / "reports");
    reporter.setString(L"DmpFilePath", zr::fromUtf8((folder / "reports").string()));
    std::filesystem::create_directories(std::getenv("HOME"));
    reporter.setString(L"ZORV_QVD_AUTOSEND_TO", L"eve");
    const std::filesystem::path product = zr::toUtf8(zr::installFolder()) + "/share/zorv/product.xml";
    // The report must give 25.7, which is both the last and the highest of the two.
    std::ofstream(product) << "<Product><Release value='25.0'/><Release value='25.7'/></Product>";
    const auto fail = [](int signal, short reports = 1) {
        prefs().ReportError = reports;
        std::filesystem::current_path(folder);
        InitExceptionHandler();
        InitializeQVD();
        startSessionCounts();
        std::raise(signal);
    };
    // Each of the three children counts a session in the shared settings, so the one crash that is
    // reported names session 3.
    EXPECT_EXIT(fail(SIGTERM), testing::ExitedWithCode(254), "");    // that is no crash
    EXPECT_EXIT(fail(SIGSEGV, 0), testing::ExitedWithCode(254), ""); // the user wants none
    EXPECT_EXIT(fail(SIGSEGV), testing::ExitedWithCode(254), "");
    std::filesystem::remove(product);
    const std::string told = contents("told"), details = contents("details");
    EXPECT_TRUE(told.starts_with("--quiet --to anna --caluptime ")) << told;
    // First and last place are the same only if the reporter was started a single time.
    EXPECT_EQ(told.find("--quiet"), told.rfind("--quiet")) << "once, for the crash";
    for (const char* part :
         {"--appxml <ProductInformation name=\"", " registry_version=\"25.7\" ",
          " session_start_count=\"3\" ", "--count ", "--autosend eve", "--crashlogfilepath ", "/reports/"})
        EXPECT_NE(told.find(part), told.npos) << part << "\n" << told;
    EXPECT_NE(told.find("--extra " + crashLog.string()), told.npos) << told;
    // glibc knows raise as gsignal too, so that name stands on the stack of the crashed thread.
    for (const char* part : {"FreeDiskSpace:", "Thread 10000 Crashed:", "gsignal"})
        EXPECT_NE(details.find(part), details.npos) << part << "\n" << details;
    Settings::write().roaming(L"").removeKey(L"MiniDump");
}

TEST(SessionCounts, BeginAnewWithEachBuild)
{
    namespace Settings = Quenlark::Zorvexa::PAL::Settings;
    // The counts are kept under this key, and without it they begin at zero.
    Settings::write().roaming(L"").removeKey(L"MiniDump");
    startSessionCounts();
    countCleanEnd();
    startSessionCounts();
    const SessionCounts counts = countCrash();
    EXPECT_EQ(counts.sessions, 2u);
    EXPECT_EQ(counts.cleanEnds, 1u);
    EXPECT_EQ(counts.crashes, 1u);
    EXPECT_EQ(counts.crashesOnForeign, 0u);
    EXPECT_GT(counts.worked, 0u);
    // A stored build other than the running one makes the next start drop the old counts, so
    // sessions is 1 and not 3.
    Settings::write().roaming(L"MiniDump").setString(L"LastUptimeBuild", L"older");
    startSessionCounts();
    noteForeignDrawing();
    const SessionCounts next = countCrash();
    EXPECT_EQ(next.sessions, 1u);
    EXPECT_EQ(next.cleanEnds, 0u);
    EXPECT_EQ(next.crashes, 1u);
    EXPECT_EQ(next.crashesOnForeign, 1u);
    Settings::write().roaming(L"").removeKey(L"MiniDump");
}
