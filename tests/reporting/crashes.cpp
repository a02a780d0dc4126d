#include "support/own_home.h"

#include "application/clean_up.h"
#include "pal/Settings.h"
#include "reporting/crash_handler.h"
#include "reporting/crash_report.h"
#include "reporting/fatal_error.h"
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

void saveDrawings()
{
    const auto work = std::make_unique_for_overwrite<char[]>(std::size_t{100} << 20);
    std::ofstream(folder / "saved") << "all";
}

void fail(void (*function)())
{
    std::filesystem::current_path(folder);
    InitExceptionHandler();
    cleanup_add_entry(saveDrawings);
    function();
}

#ifndef __SANITIZE_ADDRESS__ // that needs more addresses than can be denied
void useAllMemory() noexcept
{
    rlimit limit{};
    getrlimit(RLIMIT_AS, &limit);
    limit.rlim_cur = rlim_t{4} << 30;
    setrlimit(RLIMIT_AS, &limit);
    for (std::vector<std::unique_ptr<char[]>> all;;)
        all.push_back(std::make_unique_for_overwrite<char[]>(std::size_t{1} << 16));
}
#endif

const std::filesystem::path log = folder / "XDG_STATE_HOME/zorv/zorv.err";

std::string contents(const std::filesystem::path& name)
{
    std::ifstream file(folder / name);
    return {std::istreambuf_iterator<char>(file), {}};
}
} // namespace

TEST(CrashesDeathTest, SaveDrawingsAndLeaveANote)
{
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
        EXPECT_NE(contents(log).find(note), std::string::npos) << contents(log);
        std::filesystem::remove(folder / "saved");
        std::filesystem::remove(log);
    }
}

TEST(CrashesDeathTest, StartTheReporterThatTheSettingsName)
{
    namespace Settings = Quenlark::Zorvexa::PAL::Settings;
    const std::string program =
        ownHome.write("tell", "#!/bin/sh\necho \"$@\" >> " + (folder / "told").string() + "\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    Settings::Container reporter = Settings::write().roaming(L"MiniDump");
    reporter.setString(L"SendAppPath", zr::fromUtf8(program));
    reporter.setString(L"SendAppArgs", L"--quiet --to anna");
    const auto fail = [](int signal, short reports = 1) {
        prefs().ReportError = reports;
        std::filesystem::current_path(folder);
        InitExceptionHandler();
        InitializeQVD();
        std::raise(signal);
    };
    EXPECT_EXIT(fail(SIGTERM), testing::ExitedWithCode(254), "");    // that is no crash
    EXPECT_EXIT(fail(SIGSEGV, 0), testing::ExitedWithCode(254), ""); // the user wants none
    EXPECT_EXIT(fail(SIGSEGV), testing::ExitedWithCode(254), "");
    for (int i = 0; i < 100 && contents("told").empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    const std::string told = contents("told");
    EXPECT_TRUE(told.starts_with("--quiet --to anna --appxml <ProductInformation")) << told;
    EXPECT_EQ(told.find("--quiet"), told.rfind("--quiet")) << "once, for the crash";
    EXPECT_NE(told.find("--extra " + log.string() + " --forcequit false"), told.npos) << told;
    Settings::write().roaming(L"").removeKey(L"MiniDump");
}
