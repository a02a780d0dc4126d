/*
 * Takes one option logger through two rounds of writing and reads its file back, which must hold
 * just the lines of the latest round and last no longer than the logger.
 */
#include "reporting/crash_options.h"

#include <filesystem>
#include <iterator>
#include <optional>

#include <gtest/gtest.h>

#include "runtime/utf8.h"

TEST(CrashOptions, StandInAFileWhileTheirLoggerLives)
{
    std::optional<QnlkQVDOptionLogger> logger(std::in_place);
    EXPECT_TRUE(logger->logFilename().empty());
    for (int i = 0; i < 2; ++i) { // the second time begins anew
        ASSERT_TRUE(logger->openLogfile());
        EXPECT_TRUE(logger->logOption(L"Renderer", L"plain"));
        // Smooth brings its own line break and gets no second one.
        EXPECT_TRUE(logger->logOption(L"Lines", L"smooth\n"));
    }
    // Copied now, since a reset logger can't be asked.
    const std::string path = zr::toUtf8(logger->logFilename());
    std::ifstream file(path);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), "Renderer plain\nLines smooth\n");
    EXPECT_TRUE(logger->closeLogfile());
    EXPECT_TRUE(std::filesystem::exists(path));
    logger.reset();
    EXPECT_FALSE(std::filesystem::exists(path));
}
