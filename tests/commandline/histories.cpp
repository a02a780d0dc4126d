/*
 * Fills three stores of typed text and compares what they give back: numbered lines with an upper
 * limit, the inputs a user walks through with up and down, and a log file on disk. The log tests
 * share a fixture that deletes the file before and after each test, so no test reads what another
 * has written.
 */
#include "commandline/CHistoryList.h"
#include "commandline/CZrCommandLineDatabase.h"
#include "pal/FileSystem.h"

#include <sstream>

namespace
{

CLineDatabase linesOf(std::initializer_list<const wchar_t*> texts)
{
    CLineDatabase lines;
    lines.SetMaxLines(25);
    for (const wchar_t* text : texts)
        lines.AddLine(text);
    return lines;
}

TEST(LineStore, KeepsTheNewestLines)
{
    CLineDatabase lines;
    EXPECT_EQ(lines.SetMaxLines(19), -1);
    lines.SetMaxLines(25);
    // Rows 0 to 25 are one more than fit, so "0" falls out. Of the 25 left, the even numbers 2 to
    // 24 have text, which makes 12, and index 0 is the empty row of i = 1.
    for (int i = 0; i < 26; ++i)
        lines.AddLine(i % 2 ? L"" : ZrString::format(L"%d", i).c_str());
    EXPECT_EQ(lines.lineCount(), 25);
    EXPECT_EQ(lines.nonEmptyLineCount(), 12);
    EXPECT_EQ(lines.GetLine(1), L"2");
    EXPECT_EQ(lines.lastNonEmptyLine(), L"24");
    EXPECT_EQ(lines.GetLine(25), L"");
}

TEST(LineStore, GivesWhatTheUserHasMarked)
{
    const CLineDatabase lines = linesOf({L"first", L"", L"second", L"third"});
    // The order is first row, last row, first column, end column, and the end column is excluded:
    // "third" from 2 to 4 gives "ir". With true, empty rows are left out.
    EXPECT_EQ(lines.getContents(0, 3, 2, 4, true), (ZrArray<ZrString>{L"rst", L"second", L"thir"}));
    EXPECT_EQ(lines.getContents(3, 3, 2, 4, false), (ZrArray<ZrString>{L"ir"}));
    EXPECT_EQ(lines.getContents(-1, -1, -1, -1, false).length(), 4);
}

TEST(InputHistory, WalksThroughEarlierInputs)
{
    CHistoryList inputs;
    for (const wchar_t* text : {L"LINE", L"CIRCLE", L"CIRCLE", L"ERASE"})
        inputs.enter(text);
    // CIRCLE was entered twice in a row but takes one step.
    EXPECT_EQ(inputs.up(), L"ERASE");
    EXPECT_EQ(inputs.up(), L"CIRCLE");
    EXPECT_EQ(inputs.up(), L"LINE");
    EXPECT_EQ(inputs.up(), L""); // beyond the oldest
    EXPECT_EQ(inputs.down(), L"LINE");
    EXPECT_EQ(inputs.down(), L"CIRCLE");

    inputs.enter(L"CIRCLE"); // recalled: the walk goes on from its old place
    EXPECT_EQ(inputs.up(), L"CIRCLE");
    EXPECT_EQ(inputs.up(), L"LINE");
}

class Log : public testing::Test
{
protected:
    Log() : name(Quenlark::Zorvexa::PAL::FileSystem::temp_directory_path() + L"/log_test.log") { clean(); }
    ~Log() override { clean(); }

    void clean() const { Quenlark::Zorvexa::PAL::FileSystem::remove(name); }
    std::string withoutHeaders() const
    {
        std::string bytes, text;
        zr::readFile(name, bytes);
        std::istringstream lines(bytes);
        // Headers shrink to "[]", so their changing part isn't compared.
        for (std::string line; std::getline(lines, line);)
            text += line.starts_with("[ ") ? "[]\n" : line + "\n";
        return text;
    }

    const ZrString name;
    CZrCommandLineDatabase lines;
};

TEST_F(Log, GetsEachLineAsItWasShown)
{
    lines.SetMaxLines(25);
    lines.setWrapWidth(40);
    lines.skipLoggingNextNChars(3);
    ASSERT_TRUE(lines.LogFileOpen(name));
    ASSERT_TRUE(lines.LogFileOpen(name)); // still the same: no second header
    const std::string longLine(300, 'x');
    lines.AddLine(L"12345");
    lines.AddLine(std::wstring(longLine.begin(), longLine.end()).c_str());
    // The loop also passes the literal's closing zero, which leaves no trace in the log.
    for (const wchar_t character : L"ab\bc")
        lines.LogFilePutChar(character);
    lines.LogFileClose();
    EXPECT_EQ(withoutHeaders(), "[]\n45\n" + longLine + "\nac\n");
    // Wrapping splits the stored text, not the log: 300 characters at 40 a row make 8 rows.
    EXPECT_EQ(lines.lineCount(), 1 + 8);
}

TEST_F(Log, StaysClosedWhenItCantBeWritten)
{
    EXPECT_FALSE(lines.LogFileOpen(L"/nowhere/at/all.log"));
    EXPECT_FALSE(lines.logFileIsOpen());
}

} // namespace
