// What is known of referenced files, and what programs may do with it.
#include <filesystem>
#include <fstream>

#include "references/tray.h"
#include "references/watch_data.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

namespace
{
// Each test works on real files in a temporary folder of its own, so sizes and times come from the
// file system and not from made-up values.
class WatchedFiles : public Drafting
{
protected:
    // A file of that size, last written so many minutes before it was loaded.
    ZrEdXrefPollingData recordOf(const char* name, int bytes, int minutes)
    {
        const std::string path = folder.path() + "/" + name;
        std::ofstream(path) << std::string(static_cast<std::size_t>(bytes), 'x');
        // The time is set last: writing the bytes stamps the file with the present, and the
        // temporary stream has closed it by the end of its statement.
        writeTime(path, minutes);
        ZrEdXrefPollingData record;
        record.name = zr::fromUtf8(name);
        record.fullFilename = zr::fromUtf8(path);
        record.resolutionTime = ZrDbDate(ZrDbDate::kLocalNow);
        EXPECT_TRUE(record.updateFileInfo());
        // updateFileInfo has just filled fileSize. Copying it makes the record describe a file
        // that has not changed since it was loaded.
        record.resolvedSize = record.fileSize;
        return record;
    }
    void writeTime(const std::string& path, int minutesAgo)
    {
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() -
                                                   std::chrono::minutes(minutesAgo));
    }

    const TemporaryFolder folder;
};

TEST_F(WatchedFiles, AreOthersWhenSizeOrTimeSaysSoButNotWhenTheClockWentBack)
{
    // A case of loaded - 30 was written 570 minutes ago, later than the recorded time but before
    // the load, and counts as unchanged. Minus 5 lies after the load and counts as changed. Of the
    // older times, 60 and 123 minutes back are tolerated, 3 and 130 are not.
    constexpr int loaded = 600; // minutes ago it was written
    const struct {
        int bytes, minutesAgo;
        bool isChanged;
    } cases[] = {
        {10, loaded, false},      {11, loaded, true},       {0, loaded, false}, // somebody is writing it
        {10, -5, true},           {10, loaded + 60, false}, {10, loaded + 123, false},
        {10, loaded + 130, true}, {10, loaded + 3, true},   {10, loaded - 30, false},
    };
    for (const auto& each : cases) {
        ZrEdXrefPollingData record = recordOf("a.dwg", 10, loaded);
        // The letters differ from those that were recorded, so the first case also shows that
        // other content of equal size and time goes unnoticed.
        std::ofstream(folder.path() + "/a.dwg") << std::string(static_cast<std::size_t>(each.bytes), 'y');
        writeTime(folder.path() + "/a.dwg", each.minutesAgo);
        EXPECT_EQ(isXrefModified(record, true), each.isChanged) << each.bytes << ' ' << each.minutesAgo;
    }
}

TEST_F(WatchedFiles, KeepTheirRecordsThroughRemovalAndReturn)
{
    inApplication([&] {
        ZrEdXrefNotificationTaskData all;
        // Removing a database that was never added succeeds, whereas adding one twice fails at the
        // second attempt.
        EXPECT_TRUE(all.removeDatabase(database()));
        ASSERT_TRUE(all.addDatabase(database()));
        EXPECT_FALSE(all.addDatabase(database()));
        ZrEdXrefPollingDatabaseData& drawing = *all.getPollingDatabaseData(database());
        const ZrEdXrefPollingData first = recordOf("a", 10, 5), second = recordOf("b", 20, 5);
        EXPECT_TRUE(drawing.addPollingData(first));
        EXPECT_TRUE(drawing.addPollingData(second));
        ZrEdXrefNotificationData notice;
        notice.xrefName = L"a";
        all.getResults(database())->addNotificationData(notice);
        EXPECT_TRUE(all.removeNotificationAndPollingDatabaseData(database(), L"a"));
        EXPECT_EQ(drawing.activeCount(), 1);
        EXPECT_FALSE(all.getResults(database())->hasNotificationData(L"a"));
        EXPECT_FALSE(drawing.getPollingData(L"a"));
        // The second argument asks for removed records too, which is how this one is still found.
        EXPECT_TRUE(drawing.getPollingData(L"a", true));
        EXPECT_FALSE(drawing.addPollingData(first)); // the old record lives again
        EXPECT_EQ(drawing.activeCount(), 2);
    });
}

TEST_F(WatchedFiles, TellStatusBarsWhatToOffer)
{
    ZrEdXrefTrayItemState state;
    state.setXrefCommand(L"x");
    // A null command brings back the standard one in place of "x".
    state.setXrefCommand(nullptr);
    EXPECT_EQ(state.xrefCommand(), L"^C^C_.externalreferences ");
    const wchar_t *title = L"", *text = L"";
    EXPECT_EQ(state.getBubbleTextOverride(title, text), Zorv::eNotApplicable);
    state.setBubbleTextOverride(nullptr, L"new");
    EXPECT_EQ(state.getBubbleTextOverride(title, text), Zorv::eOk);
    // The empty title from above is overwritten with the null that was set, so callers must expect
    // a null title beside a valid text.
    EXPECT_EQ(title, nullptr);
    EXPECT_EQ(ZrString(text), L"new");

    ZrString command;
    const ZrString usual = L"^C^C_.-xref _reload * \n ^C^C_.xcompare ";
    state.setXrefNames({L"A"});
    // A single name is followed by two line ends, several names by one.
    EXPECT_EQ(state.xrefReloadAllAndCompareCommand(command), usual + L"A\n\n");
    state.setXrefNames({L"A", L"x\nerase all", L"y erase", L"B"}); // a drawing must not type commands
    // Names with a line end or a space are left out whole, not shortened, as either would finish
    // an input at the command line.
    EXPECT_EQ(state.xrefReloadAllAndCompareCommand(command), usual + L"A,B\n");
    // A copy of the state starts without the names.
    EXPECT_TRUE(ZrEdXrefTrayItemState(state).xrefNames().empty());
}
} // namespace
