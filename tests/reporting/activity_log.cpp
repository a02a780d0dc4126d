// Event files of the activity log, as another program finds them.
#include "modules/application/activity_log.h"
#include "modules/application/reports.h"
#include "support/Drafting.h"
#include "support/LocalService.h"
#include "support/own_home.h"
#include "support/temporary_folder.h"

#include "database/ZrDbDatabase.h"
#include "imaging/image.h"
#include "pal/http.h"
#include "pal/Process.h"
#include "pal/Settings.h"
#include "reporting/activity_notices.h"
#include "reporting/CollabGraphApiHub.h"
#include "reporting/drawing_events.h"
#include "reporting/folder_identity.h"
#include "reporting/usage_client.h"
#include "reporting/ZrTolvanMgr.h"
#include "runtime/utf8.h"

namespace fs = std::filesystem;

// Types commands into a drawing and checks the event files that the activity log writes for them
// into a temporary folder. SetUp names that folder in the settings and switches the log on;
// events() restarts the log so that pending files are complete, then reads and removes them. What
// a call returns therefore covers the time since the last one, and steps to be looked at
// separately need a call in between. Events are tied together by version ids, the source of one
// being the destination of an earlier one. Further tests attach modules, a client and companion
// programs to the log, and look at the names and identities of shared folders.
class ActivityLog : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The folder is set before the log is switched on, so that the log finds it from its first
        // event.
        Quenlark::Zorvexa::PAL::Settings::write().roaming(L"Tolvan").setString(
            L"EventsToPost", zr::fromUtf8((folder / "events").string()));
        set(L"TRAILWISESUPPORT", 1);
    }
    // The log is off before the drawing goes. The folder is a member and so outlives this call.
    void TearDown() override
    {
        set(L"TRAILWISESUPPORT", 0);
        Drafting::TearDown();
    }

    // Since the last call, by their operations; they are taken.
    std::map<std::string, std::string> events()
    {
        endTrailwise(); // waits for what is being written
        startTrailwise();
        // The paths are gathered before the loop removes files, because a directory iterator need
        // not cope with changes made while it runs. Without the folder the result is empty.
        std::vector<fs::path> files;
        if (fs::exists(folder / "events"))
            files.assign(fs::directory_iterator(folder / "events"), fs::directory_iterator());
        std::map<std::string, std::string> texts;
        for (const fs::path& path : files) {
            std::ifstream file(path);
            const std::string text(std::istreambuf_iterator<char>(file), {});
            // Two events with the same operation share one entry, and the one read later stays.
            // The size of the result thus counts operations, not files.
            texts[member(text, "Op")] = text;
            fs::remove(path);
        }
        return texts;
    }
    std::string event() // empty: there were several or none
    {
        // Several files of one operation pass as a single event here, since events() has already
        // merged them.
        const auto all = events();
        return all.size() == 1 ? all.begin()->second : "";
    }
    // Works on the text, without undoing escapes: a line with "Op" : "NEW" gives NEW. A missing
    // member and an empty one both give an empty string.
    static std::string member(const std::string& event, const std::string& name)
    {
        const std::string begin = "\"" + name + "\" : \"";
        const std::size_t from = event.find(begin);
        if (from == event.npos)
            return "";
        const std::string line =
            event.substr(from + begin.size(), event.find('\n', from) - from - begin.size());
        // Cut at the last quote of the line, not the first, so that escaped quotes inside a value
        // survive.
        return line.substr(0, line.rfind('"'));
    }
    std::string pathOf(const char* name) const { return folder / name; }

    TemporaryFolder folder;
};

TEST_F(ActivityLog, TellsWhichVersionOfADrawingBecameWhich)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("a \"1\"") + "\n");
    const std::string made = event();
    EXPECT_EQ(member(made, "Op"), "NEW");
    EXPECT_EQ(member(made, "SrcVersionId"), "");
    // The name was typed with plain quotes; in the event they carry a backslash, and member()
    // leaves it there.
    EXPECT_EQ(member(made, "DstPath"), (folder / "a \\\"1\\\".dwg").string());

    type("LINE 1,0 2,0 \nQSAVE\n");
    const std::string saved = event();
    EXPECT_EQ(member(saved, "Op"), "SAVE");
    EXPECT_EQ(member(saved, "SrcVersionId"), member(made, "DstVersionId"));
    // The metadata is JSON stored as a string within the event, hence the backslashes before its
    // quotes.
    EXPECT_NE(saved.find("\\\"dbmod\\\":1"), saved.npos) << saved;

    type("SAVE\n" + pathOf("copy") + "\n"); // the drawing stays what it was
    EXPECT_EQ(member(event(), "Op"), "SAVEAS");
    type("SAVEAS\n\n" + pathOf("b") + "\n");
    const std::string renamed = event();
    EXPECT_EQ(member(renamed, "Op"), "SAVEAS");
    // The copy was written in between, but the source is still the version that QSAVE made, not
    // that of the copy.
    EXPECT_EQ(member(renamed, "SrcVersionId"), member(saved, "DstVersionId"));
    EXPECT_EQ(member(renamed, "DstVersionId"), zr::toUtf8(database()->getVersionGuid()));

    set(L"TRAILWISESUPPORT", 0);
    type("LINE 2,0 3,0 \nQSAVE\n");
    EXPECT_EQ(event(), "");
}

TEST_F(ActivityLog, TellsOfWrittenBlocksAndOpenedDrawings)
{
    type("LINE 0,0 1,0 \n-WBLOCK\n" + pathOf("part") + "\n\n0,0\nALL\n\n");
    EXPECT_EQ(event(), ""); // from a drawing without a name
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const std::string saved = event();
    type("-WBLOCK\n" + pathOf("piece") + "\n\n0,0\nALL\n\n");
    const std::string written = event();
    EXPECT_EQ(member(written, "Op"), "WBLOCK");
    // The block comes from the drawing as last saved, so that version is its source, while the
    // file gets a version of its own.
    EXPECT_EQ(member(written, "SrcVersionId"), member(saved, "DstVersionId"));
    EXPECT_EQ(member(written, "DstPath"), pathOf("piece.dwg"));

    set(L"TRAILWISEVIEWEDLOGGING", 1);
    type("OPEN\n" + pathOf("piece") + "\n");
    const std::string opened = event();
    // Opening is told because TRAILWISEVIEWEDLOGGING is 1. The source matches the version that
    // WBLOCK reported for this file.
    EXPECT_EQ(member(opened, "Op"), "OPEN");
    EXPECT_EQ(member(opened, "SrcVersionId"), member(written, "DstVersionId"));
    set(L"TRAILWISEVIEWEDLOGGING", 0);
}

TEST_F(ActivityLog, TellsWhichLayoutWasPlottedIntoWhichFile)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const std::string saved = event();
    type("-PLOT\n\n\n\nDWG To PDF\n" + pathOf("plan.pdf") + "\n\n\n");
    const std::string plotted = event();
    EXPECT_EQ(member(plotted, "Op"), "PUBLISH") << said();
    EXPECT_EQ(member(plotted, "SrcVersionId"), member(saved, "DstVersionId"));
    EXPECT_EQ(member(plotted, "SrcPath"), pathOf("plan.dwg"));
    // The whole text is compared, so the order of the keys matters as well as their values.
    EXPECT_EQ(member(plotted, "SrcMetadata"),
              "{\\\"PublishLayout\\\":\\\"Model\\\",\\\"PublishOutput\\\":\\\"" + pathOf("plan.pdf") +
                  "\\\",\\\"Storage\\\":\\\"Local\\\"}");
}

TEST_F(ActivityLog, TellsWhatCommandsDidToADrawing)
{
    // The layer is left empty, and 0 is made current again, because a current layer cannot be
    // purged. PURGE then has one layer to take, which gives the two counts of 1 below.
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n-LAYER M spare\nS 0\n\n");
    const std::string saved = event();
    const struct {
        std::string typed;
        const char* operation;
        std::string metadata;
    } cases[] = {
        {"-PURGE\nLA\n*\n", "PURGED", "\\\"PurgedItems\\\":1,\\\"PurgedLayers\\\":1"},
        {"AUDIT\nN\n", "AUDITED", "\\\"Errors\\\":\\\"0\\\""},
        {"EXPORT\n" + pathOf("out.dxf") + "\n", "EXPORTED", pathOf("out.dxf")},
        {"IMPORT\n" + pathOf("out.dxf") + "\n", "IMPORTED", pathOf("out.dxf")},
    };
    // None of these commands saves plan.dwg, so all four events name the version of the first save
    // as their source.
    for (const auto& c : cases) {
        type(c.typed);
        const std::string told = event();
        EXPECT_EQ(member(told, "Op"), c.operation) << said();
        EXPECT_EQ(member(told, "SrcPath"), pathOf("plan.dwg"));
        EXPECT_EQ(member(told, "SrcVersionId"), member(saved, "DstVersionId"));
        EXPECT_NE(member(told, "SrcMetadata").find(c.metadata), std::string::npos) << told;
    }

    set(L"TRAILWISESUPPORT", 0);
    // Saved with the log off, as this would otherwise give an event of its own, and event()
    // returns nothing when there are two.
    type("SAVE\n" + pathOf("found") + "\n");
    set(L"TRAILWISESUPPORT", 1);
    type("RECOVER\n" + pathOf("found") + "\n");
    const std::string recovered = event();
    EXPECT_EQ(member(recovered, "Op"), "RECOVERED") << said();
    EXPECT_EQ(member(recovered, "SrcPath"), pathOf("found.dwg"));

    zrediTrailwisePublishNotification(zr::fromUtf8(pathOf("plan.dwg")), L"Layout1", L""); // by a module
    // The version is found from the path handed over, and plan.dwg still has the one from its
    // save.
    EXPECT_EQ(member(event(), "SrcVersionId"), member(saved, "DstVersionId"));
}

TEST_F(ActivityLog, TellsWhatOthersDidToAFileMeanwhile)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const std::string saved = event();
    // Closing and starting a new drawing first means that the file is really read again, so the
    // log has to compare it with what it noted earlier.
    const auto opened = [&](const char* name) {
        close();
        newDrawing();
        type("OPEN\n" + pathOf(name) + "\n");
        return event();
    };
    // Nothing happened to the file, and mere opening is not told unless TRAILWISEVIEWEDLOGGING is
    // on.
    EXPECT_EQ(opened("plan.dwg"), "");

    // The original stays in place beside the same content under a new path, which makes this a
    // copy.
    fs::copy_file(pathOf("plan.dwg"), pathOf("copy.dwg"));
    const std::string copied = opened("copy.dwg");
    EXPECT_EQ(member(copied, "Op"), "COPIED");
    EXPECT_EQ(member(copied, "SrcPath"), pathOf("plan.dwg"));
    // Nobody can tell from the file who copied it, so the user stays empty.
    EXPECT_EQ(member(copied, "Username"), "");
    EXPECT_EQ(opened("copy.dwg"), ""); // told once

    fs::remove(pathOf("copy.dwg"));
    // Now the old path is gone, so it is no copy. A new name in the same folder counts as RENAMED,
    // the same name in another folder as MOVED.
    fs::rename(pathOf("plan.dwg"), pathOf("house.dwg"));
    EXPECT_EQ(member(opened("house.dwg"), "Op"), "RENAMED");
    fs::create_directory(pathOf("old"));
    fs::rename(pathOf("house.dwg"), pathOf("old/house.dwg"));
    EXPECT_EQ(member(opened("old/house.dwg"), "Op"), "MOVED");

    set(L"TRAILWISESUPPORT", 0); // as another program would
    type("LINE 1,0 2,0 \nQSAVE\n");
    set(L"TRAILWISESUPPORT", 1);
    // A fixed time makes the event predictable: 1234567890 seconds since 1970 must come back as
    // its Datetime. last_write_time wants the file clock, hence the conversion.
    fs::last_write_time(pathOf("old/house.dwg"), std::chrono::file_clock::from_sys(std::chrono::sys_seconds(
                                                     std::chrono::seconds(1234567890))));
    const std::string changed = opened("old/house.dwg");
    EXPECT_EQ(member(changed, "Datetime"), "1234567890");
    EXPECT_EQ(member(changed, "Op"), "UNKNOWN_EDIT");
    // The source is the last version the log knew, since the QSAVE above happened while it was
    // off.
    EXPECT_EQ(member(changed, "SrcVersionId"), member(saved, "DstVersionId"));
}

TEST_F(ActivityLog, TellsWhichPicturesASavedDrawingShows)
{
    ASSERT_TRUE(zr::writePng(Imvel::Image(4, 4, 0xFF0000FF), zr::fromUtf8(pathOf("photo.png")).c_str()));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    event();
    type("IMAGEATTACH " + pathOf("photo.png") + "\n0,0\n\n\nQSAVE\n");
    auto saved = events();
    // ATTACH and SAVE: the picture is told when the drawing is saved, not when it is attached.
    EXPECT_EQ(saved.size(), 2u);
    // Asking the map for a missing operation adds an empty text, in which nothing is found, so the
    // check fails as it should. For the same reason sizes are checked before such lookups.
    EXPECT_NE(saved["ATTACH"].find(pathOf("photo.png")), std::string::npos) << saved["ATTACH"];
    EXPECT_NE(saved["ATTACH"].find("\"PathType\\\":\\\"Relative"), std::string::npos) << saved["ATTACH"];
    type("LINE 0,0 1,0 \nQSAVE\n");
    // A picture that is still there is not told a second time.
    EXPECT_EQ(events().size(), 1u);
    // The last object is the line just drawn. The picture stays, so PURGE must not take its
    // definition and nothing is detached.
    type("ERASE L \nPURGE All *\nQSAVE\n");
    EXPECT_FALSE(events().contains("DETACH"));
    // The point lies on the left edge of the picture inserted at 0,0 and beside the remaining
    // line. Once the picture is erased, PURGE removes its definition, and the save tells of it.
    type("ERASE 0,0.1 \nPURGE All *\nQSAVE\n");
    EXPECT_TRUE(events().contains("DETACH"));
}

TEST_F(ActivityLog, TellsWhichDrawingsASavedDrawingShows)
{
    type("LINE 0,0 1,0 \nSAVE\n" + pathOf("door") + "\nSAVE\n" + pathOf("wall") + "\nSAVEAS\n\n" +
         pathOf("plan") + "\n");
    events();
    type("-XREF O " + pathOf("door.dwg") + "\n0,0\n1\n1\n0\n-XREF A " + pathOf("wall.dwg") +
         "\n0,0\n1\n1\n0\nQSAVE\n");
    auto saved = events();
    // SAVE, ATTACH and REFERENCEDBY. There are two references, but events() keeps one text for
    // each operation.
    EXPECT_EQ(saved.size(), 3u) << said();
    EXPECT_NE(saved["ATTACH"].find("\"XrefVersionId\\\""), std::string::npos) << saved["ATTACH"];
    EXPECT_NE(saved["REFERENCEDBY"].find(pathOf("plan.dwg")), std::string::npos) << saved["REFERENCEDBY"];
    // Both changes are told from either side: BIND and BOUNDTO for the door, DETACH and DETACHFROM
    // for the wall.
    type("-XREF B door\n-XREF D wall\nQSAVE\n");
    saved = events();
    EXPECT_NE(saved["BIND"].find(pathOf("door.dwg")), std::string::npos) << said();
    EXPECT_NE(saved["BOUNDTO"].find("\"BindType\\\":\\\"Bind"), std::string::npos) << saved["BOUNDTO"];
    EXPECT_NE(saved["DETACH"].find(pathOf("wall.dwg")), std::string::npos);
    EXPECT_TRUE(saved.contains("DETACHFROM"));
    type("LINE 0,0 1,0 \nQSAVE\n");
    // With no change to the references a save is told alone.
    EXPECT_EQ(events().size(), 1u);
}

TEST_F(ActivityLog, IsSteeredByModules)
{
    type("LINE 0,0 1,0 \nSAVE\n" + pathOf("door") + "\nSAVEAS\n\n" + pathOf("plan") + "\n");
    events();
    // The function answers with a format name of its own for plan.dwg and with an empty text for
    // other paths. Setting it returns the previous one, which is null at first.
    const DrawingFormatName before =
        zredSetZrTrailmarkSaveFileFormatString([](const ZrDbDatabase&, const wchar_t* path) -> ZrString {
            return ZrString(path).ends_with(L"plan.dwg") ? L"OWN 7" : L"";
        });
    EXPECT_EQ(before, nullptr);
    type("-XREF A " + pathOf("door.dwg") + "\n0,0\n1\n1\n0\n");
    // This makes the present references the known state, so the door attached a moment ago is not
    // told at the next save.
    inApplication([] { zrediTrailwiseEndOfDrawingOpen(); }); // it brings the door to each drawing
    EXPECT_TRUE(zredTrailwiseLogEvent(L"SIGNED", {L"", L"/a.dwg", {}}, {L"", L"/b.dwg", {}}));
    type("QSAVE\n");
    auto told = events();
    // SIGNED and SAVE; an ATTACH for the door would make it more.
    EXPECT_EQ(told.size(), 2u);
    EXPECT_EQ(member(told["SIGNED"], "DstPath"), "/b.dwg");
    EXPECT_NE(told["SAVE"].find("OWN 7"), std::string::npos) << told["SAVE"];
    // Null removes the function, and the one set above is handed back.
    EXPECT_NE(zredSetZrTrailmarkSaveFileFormatString(nullptr), nullptr);

    // The switch returns its former state, true here and false two lines on. The events are read
    // after it is on again, which shows that those of the meantime were dropped and not merely
    // held back.
    EXPECT_TRUE(zrediTrailwiseEnableSendingActivities(false));
    type("LINE 0,0 1,0 \nQSAVE\n");
    EXPECT_FALSE(zrediTrailwiseEnableSendingActivities(true));
    EXPECT_TRUE(events().empty());
}

TEST_F(ActivityLog, TellsWhatBecameOfTraces)
{
    using namespace std::chrono_literals;
    using Traces = TraceStateCaptureUtility::Traces;
    using Edits = TraceStateCaptureUtility::Edits;
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    events();
    const std::chrono::system_clock::time_point begin(1000000000s);
    const Edits first{{L"old", L"Create", begin}};
    // The last argument is true for the state to start from: it has the traces old and gone, and
    // nothing is told of them yet.
    zrTolvanCaptureTraceData(document(), Traces{{L"old", L"Door", L"Model"}, {L"gone", L"Wall", L"Model"}},
                             first, true);
    zrTolvanMarkupCreation(document(), L"new", zr::fromUtf8(pathOf("notes.pdf")).c_str());
    const Traces now{{L"old", L"Gate", L"Model"}, {L"new", L"Roof", L"A1"}};
    const Edits edits{{L"old", L"Edit", begin + 9s},
                      {L"new", L"Edit", begin + 8s}, // while it was made
                      {L"new", L"Create", begin + 7s},
                      first[0]};
    // Compared with the first state, old has changed its name from Door to Gate, gone is missing
    // and new has appeared. The edit in first[0] was known before and is not told again.
    zrTolvanCaptureTraceData(document(), now, edits, false);
    type("LINE 1,0 2,0 \nQSAVE\n");
    auto saved = events();
    // The save itself and one event each for the trace created, edited, renamed and deleted.
    EXPECT_EQ(saved.size(), 5u);
    EXPECT_EQ(member(saved["TRACECREATED"], "Datetime"), "1000000007");
    EXPECT_NE(saved["TRACECREATED"].find(pathOf("notes.pdf")), std::string::npos) << saved["TRACECREATED"];
    EXPECT_EQ(member(saved["TRACEEDITED"], "Datetime"), "1000000009");
    EXPECT_NE(saved["TRACERENAMED"].find("OldName\\\":\\\"Door"), std::string::npos) << saved["TRACERENAMED"];
    EXPECT_NE(saved["TRACEDELETED"].find("Wall"), std::string::npos) << saved["TRACEDELETED"];

    type("LINE 2,0 3,0 \nQSAVE\n"); // the module says nothing
    EXPECT_EQ(events().size(), 1u);
    // The same state handed over again holds no difference, so just the save is told.
    zrTolvanCaptureTraceData(document(), now, edits, false);
    type("LINE 3,0 4,0 \nQSAVE\n");
    EXPECT_EQ(events().size(), 1u);
}

TEST_F(ActivityLog, GoesToAModuleThatKeepsDrawingsOnline)
{
    struct Online : IOnlineDrawings {
        // A path belongs to this module if it contains "online" anywhere, so the names of the
        // files below decide where events go.
        bool keeps(const ZrString& path) const override { return path.find(L"online") != ZrString::npos; }
        int sendEvent(const ActivityEvent& event) override
        {
            operations += zr::toUtf8(event.operation) + " ";
            return 1;
        }
        int sendQueuedEventsProcessing() override { return 2; }
        std::string operations;
    } online;
    CollabGraphApiHub::instance().drawings = &online;
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("online") + "\nLINE 0,0 1,0 \nQSAVE\n");
    auto left = events();
    type("SAVE\n" + pathOf("here") + "\n");
    // The files were taken in two portions. merge() keeps the entry already there if both have the
    // same operation.
    left.merge(events());
    // The hub holds a bare pointer to a local object, so it has to be cleared before the test
    // ends.
    CollabGraphApiHub::instance().drawings = nullptr;
    // The plain SAVE of the online file goes to the module alone. NEW and SAVEAS are told to it
    // and also written to the folder.
    EXPECT_EQ(online.operations, "NEW SAVE SAVEAS ");
    EXPECT_EQ(left.size(), 2u) << "what also concerns files of this machine";
    EXPECT_FALSE(left.contains("SAVE"));
}

TEST_F(ActivityLog, IsToldToAnInstalledClient)
{
    struct Client : ZrTallyUtil {
        // Registered for as long as the object lives, so that leaving the test early does not
        // leave a dangling pointer behind.
        Client() { zredRegisterZrTALLY(this); }
        ~Client() override { zredRegisterZrTALLY(nullptr); }
        bool isOperational() override { return true; }
        void waypointReachedWithAttributes(Text name, Text, const WideTexts* attributes) override
        {
            // Comparing the name inside the loop condition skips waypoints of other kinds without
            // copying anything.
            for (int i = 0; i < attributes->length() && std::wcscmp(name, L"WTrailwiseEvent") == 0; ++i)
                told[(*attributes)[i].first] = (*attributes)[i].second;
        }
        std::map<std::wstring, std::wstring> told;
    } client;
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    EXPECT_EQ(client.told.size(), 13u);
    EXPECT_EQ(client.told[L"ZTWOperation"], L"NEW");
    EXPECT_EQ(client.told[L"ZTWDstPath"], zr::fromUtf8(pathOf("plan.dwg")).c_str());
}

namespace
{
// Stands before the registry text because that text contains its port; objects of one source file
// are initialized from top to bottom.
LocalService companion;

const std::string companions = ownHome.folder + "/companions";
// Written during static initialization, so the entries are there before the first test starts.
// They name the two scripts in the companions folder, and the reader's ports include the one at
// which the local service answers.
const std::string administrator =
    ownHome.write("XDG_CONFIG_DIRS/zorv/companions.reg",
                  "[HKEY_LOCAL_MACHINE\\SOFTWARE\\Quenlark\\Zorvexa Trail Wise\\Relayon]\n\"exe\"=\"" +
                      companions + "/reader\"\n\"ports\"=\"1," + companion.port +
                      "\"\n\"IdleQuitDuration\"=dword:258\n"
                      "[HKEY_LOCAL_MACHINE\\SOFTWARE\\Quenlark\\Zorvexa Trail Wise\\Relayon\\Overrides]\n"
                      "\"IdleQuitDuration\"=dword:ffffffff\n"
                      "[HKEY_LOCAL_MACHINE\\SOFTWARE\\Quenlark\\Zorvexa Trail Wise\\Tarnex]\n\"exe\"=\"" +
                      companions + "/carrier\"\n\"ports\"=\"2,3\"\n");
} // namespace

// They note how they were started, one argument a line.
class CompanionPrograms : public ActivityLog
{
protected:
    void SetUp() override
    {
        ActivityLog::SetUp();
        write("reader", "exit 0");
        write("carrier", "exit 0");
    }
    void TearDown() override
    {
        std::error_code isStillWritten; // by one that has just been started
        // A script may add its .told file after the folder was emptied, so that removing the
        // folder fails. The error code then counts as true, and the loop tries again.
        do
            fs::remove_all(companions, isStillWritten);
        while (isStillWritten);
        ActivityLog::TearDown();
    }
    // The script adds its arguments to a file named after itself with .told, and END after them,
    // so the starts can be counted. For --ports 2,3 it writes the lines --ports, 2,3 and END. The
    // last line of the script, end, sets its exit status.
    static void write(const std::string& name, const std::string& end)
    {
        const std::string program = ownHome.write(
            "companions/" + name, "#!/bin/sh\nprintf '%s\\n' \"$@\" END >> $0.told\n" + end + "\n");
        fs::permissions(program, fs::perms::owner_all);
    }
    static std::string told(const std::string& name) { return ownHome.read("companions/" + name + ".told"); }
    // Gives up after 3000 rounds with 10 ms of sleep in each, at least 30 seconds of real time,
    // and then asks once more.
    template <class Condition> bool comes(Condition isThere)
    {
        for (int tries = 0; tries < 3000 && !isThere(); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            wait(100);
        }
        return isThere();
    }
};

TEST_F(CompanionPrograms, RunWhileThereIsALogAndHearOfEvents)
{
    write("reader", "exit 3"); // which wants to be started again
    EXPECT_TRUE(startTrailwise());
    companion.answerWith("nobody");
    // Each start leaves one END line. Moving on by one character keeps find from meeting the same
    // line again.
    const auto starts = [](const std::string& name) {
        const std::string text = told(name);
        int count = 0;
        for (std::size_t at = 0; (at = text.find("END\n", at)) != text.npos; ++at)
            ++count;
        return count;
    };
    // The reader, ending with 3, is started three times in all; the carrier, ending with 0, once.
    EXPECT_TRUE(comes([&] { return starts("reader") == 3 && starts("carrier") == 1; }));
    // The ports are passed on as registered. No idle time is registered for the carrier, and it is
    // told -1.
    EXPECT_EQ(told("carrier"), "--ports\n2,3\n--idleDuration\n-1\nEND\n");
    const std::string arguments = told("reader");
    EXPECT_NE(arguments.find("--inFolder\n" + pathOf("events") + "\n"), std::string::npos) << arguments;
    // A further wait shows that no fourth start follows.
    wait(10000);
    EXPECT_EQ(starts("reader"), 3);

    // Saves under a name and returns the requests this caused, shortened to method and path. The
    // search starts at 5 to get past the space after the method: "GET /hello HTTP/1.1" becomes
    // "GET /hello".
    const auto saveAs = [&](const char* name) {
        type("LINE 0,0 1,0 \nSAVE\n" + pathOf(name) + "\n");
        events();
        std::string all;
        for (const std::string& request : companion.requests())
            all += request.substr(0, request.find(' ', 5)) + " ";
        return all;
    };
    companion.requests(); // of earlier tests
    companion.answerWith(R"({"userId": "somebody else"})");
    // The service belongs to another user, so nothing is put there.
    EXPECT_EQ(saveAs("a").find("PUT"), std::string::npos);
    // The right answer is the SHA-1 of the name of the current user. After it the greeting is
    // followed by PUT /syncState.
    companion.answerWith("{\"userId\": \"" + zr::sha1(Quenlark::Zorvexa::PAL::Platform::userName()) + "\"}");
    EXPECT_NE(saveAs("b").find("GET /hello PUT /syncState "), std::string::npos);

    set(L"TRAILWISESUPPORT", 0);
    EXPECT_FALSE(startTrailwise());
}

TEST_F(ActivityLog, KnowsTheCommonFolderByItsIdentity)
{
    fs::create_directories(folder / "our plans");
    // A folder that does not exist is not accepted, and cancel() ends whatever the command still
    // asks. The next name contains a space and is therefore typed in quotes.
    type("TRAILWISEPATH\n" + pathOf("missing") + "\n");
    cancel();
    type("TRAILWISEPATH\n\"" + pathOf("our plans") + "\"\n");
    EXPECT_EQ(variable<std::string>(L"TRAILWISEPATH"), pathOf("our plans"));
    events(); // all is done now
    const auto identity = [] {
        ZrString text;
        zrediGetLANCommonFolderId(text);
        return zr::toUtf8(text);
    };
    const std::string made = identity();
    // 36 characters of a GUID and the two braces around them.
    EXPECT_EQ(made.size(), 38u);
    // The key file has to be complete before the command looks at the folder. The stream is a
    // temporary, so it is closed at the end of its statement.
    const auto moveTo = [&](const char* name, const std::string& keyFile) {
        fs::create_directories(folder / name);
        std::ofstream(folder / name / "TrailwisePathID") << keyFile;
        type("TRAILWISEPATH\n" + pathOf(name) + "\n");
        events();
        return identity();
    };
    const std::string other = "{0123ABCD-0123-0123-0123-0123456789ab}";
    // substr(1, 36) drops the braces, which makes the key unusable, and the folder gets the
    // identity already in use.
    EXPECT_EQ(moveTo("damaged", "{\"ID\": \"" + other.substr(1, 36) + "\"}"), made);
    // A well-formed key in the new folder wins over the identity used so far, and its other
    // version does not matter.
    EXPECT_EQ(moveTo("theirs", "{\"ID\": \"" + other + "\", \"Version\": \"2\"}"), other);
}

TEST(SharedFiles, HaveOneNameWhereverTheShareIsMounted)
{
    const ZrString name = L"\\\\server\\plans\\a\\b.dwg";
    // The mount point /mnt gives way to the name of the share, and the slashes are turned:
    // /a/b.dwg follows \\server\plans.
    EXPECT_EQ(pathOnShare({L"/mnt", L"//server/plans", L"cifs"}, L"/mnt/a/b.dwg"), name);
    // A user before the @ is left out, so that everyone gets the same name for a file.
    EXPECT_EQ(pathOnShare({L"/media/x", L"//anna@server/plans", L"smb3"}, L"/media/x/a/b.dwg"), name);
    // A file on a local disk keeps its path.
    EXPECT_EQ(getTrailwiseCanonicalPath(L"/tmp/a.dwg"), L"/tmp/a.dwg");
}
