#include "support/own_home.h"

#include "application/clean_up.h"
#include "reporting/crash_handler.h"
#include "reporting/fatal_error.h"

#include <gtest/gtest.h>

#include <csignal>
#include <iterator>

namespace
{
const std::filesystem::path folder = ownHome.folder;

void saveDrawings()
{
    std::ofstream(folder / "saved") << "all";
}

void fail(void (*function)())
{
    std::filesystem::current_path(folder);
    InitExceptionHandler();
    cleanup_add_entry(saveDrawings);
    function();
}

std::string contents(const char* name)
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
        {[] { erabt(L"!TEST %d", 12); }, "INTERNAL ERROR: TEST 12"},
    };
    for (const auto& [function, note] : cases) {
        EXPECT_EXIT(fail(function), testing::ExitedWithCode(254), "");
        EXPECT_EQ(contents("saved"), "all");
        EXPECT_NE(contents("zorv.err").find(note), std::string::npos) << contents("zorv.err");
        std::filesystem::remove(folder / "saved");
        std::filesystem::remove(folder / "zorv.err");
    }
}
