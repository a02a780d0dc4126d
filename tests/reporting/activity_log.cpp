// Event files of the activity log, as another program finds them.
#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/temporary_folder.h"

#include "database/ZrDbDatabase.h"
#include "imaging/image.h"
#include "pal/Settings.h"
#include "reporting/activity_notices.h"
#include "reporting/ZrTolvanMgr.h"
#include "runtime/utf8.h"

namespace fs = std::filesystem;

class ActivityLog : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        Quenlark::Zorvexa::PAL::Settings::write().roaming(L"Tolvan").setString(
            L"EventsToPost", zr::fromUtf8((folder / "events").string()));
        set(L"TRAILWISESUPPORT", 1);
    }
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
        std::vector<fs::path> files;
        if (fs::exists(folder / "events"))
            files.assign(fs::directory_iterator(folder / "events"), fs::directory_iterator());
        std::map<std::string, std::string> texts;
        for (const fs::path& path : files) {
            std::ifstream file(path);
            const std::string text(std::istreambuf_iterator<char>(file), {});
            texts[member(text, "Op")] = text;
            fs::remove(path);
        }
        return texts;
    }
    std::string event() // empty: there were several or none
    {
        const auto all = events();
        return all.size() == 1 ? all.begin()->second : "";
    }
    static std::string member(const std::string& event, const std::string& name)
    {
        const std::string begin = "\"" + name + "\" : \"";
        const std::size_t from = event.find(begin);
        if (from == event.npos)
            return "";
        const std::string line =
            event.substr(from + begin.size(), event.find('\n', from) - from - begin.size());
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
    EXPECT_EQ(member(made, "DstPath"), (folder / "a \\\"1\\\".dwg").string());

    type("LINE 1,0 2,0 \nQSAVE\n");
    const std::string saved = event();
    EXPECT_EQ(member(saved, "Op"), "SAVE");
    EXPECT_EQ(member(saved, "SrcVersionId"), member(made, "DstVersionId"));
    EXPECT_NE(saved.find("\\\"dbmod\\\":1"), saved.npos) << saved;

    type("SAVE\n" + pathOf("copy") + "\n"); // the drawing stays what it was
    EXPECT_EQ(member(event(), "Op"), "SAVEAS");
    type("SAVEAS\n\n" + pathOf("b") + "\n");
    const std::string renamed = event();
    EXPECT_EQ(member(renamed, "Op"), "SAVEAS");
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
    EXPECT_EQ(member(written, "SrcVersionId"), member(saved, "DstVersionId"));
    EXPECT_EQ(member(written, "DstPath"), pathOf("piece.dwg"));

    set(L"TRAILWISEVIEWEDLOGGING", 1);
    type("OPEN\n" + pathOf("piece") + "\n");
    const std::string opened = event();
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
    EXPECT_EQ(member(plotted, "SrcMetadata"),
              "{\\\"PublishLayout\\\":\\\"Model\\\",\\\"PublishOutput\\\":\\\"" + pathOf("plan.pdf") +
                  "\\\",\\\"Storage\\\":\\\"Local\\\"}");
}

TEST_F(ActivityLog, TellsWhatCommandsDidToADrawing)
{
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
    for (const auto& c : cases) {
        type(c.typed);
        const std::string told = event();
        EXPECT_EQ(member(told, "Op"), c.operation) << said();
        EXPECT_EQ(member(told, "SrcPath"), pathOf("plan.dwg"));
        EXPECT_EQ(member(told, "SrcVersionId"), member(saved, "DstVersionId"));
        EXPECT_NE(member(told, "SrcMetadata").find(c.metadata), std::string::npos) << told;
    }

    set(L"TRAILWISESUPPORT", 0);
    type("SAVE\n" + pathOf("found") + "\n");
    set(L"TRAILWISESUPPORT", 1);
    type("RECOVER\n" + pathOf("found") + "\n");
    const std::string recovered = event();
    EXPECT_EQ(member(recovered, "Op"), "RECOVERED") << said();
    EXPECT_EQ(member(recovered, "SrcPath"), pathOf("found.dwg"));

    zrediTrailwisePublishNotification(zr::fromUtf8(pathOf("plan.dwg")), L"Layout1", L""); // by a module
    EXPECT_EQ(member(event(), "SrcVersionId"), member(saved, "DstVersionId"));
}

TEST_F(ActivityLog, TellsWhatOthersDidToAFileMeanwhile)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const std::string saved = event();
    const auto opened = [&](const char* name) {
        close();
        newDrawing();
        type("OPEN\n" + pathOf(name) + "\n");
        return event();
    };
    EXPECT_EQ(opened("plan.dwg"), "");

    fs::copy_file(pathOf("plan.dwg"), pathOf("copy.dwg"));
    const std::string copied = opened("copy.dwg");
    EXPECT_EQ(member(copied, "Op"), "COPIED");
    EXPECT_EQ(member(copied, "SrcPath"), pathOf("plan.dwg"));
    EXPECT_EQ(member(copied, "Username"), "");
    EXPECT_EQ(opened("copy.dwg"), ""); // told once

    fs::remove(pathOf("copy.dwg"));
    fs::rename(pathOf("plan.dwg"), pathOf("house.dwg"));
    EXPECT_EQ(member(opened("house.dwg"), "Op"), "RENAMED");
    fs::create_directory(pathOf("old"));
    fs::rename(pathOf("house.dwg"), pathOf("old/house.dwg"));
    EXPECT_EQ(member(opened("old/house.dwg"), "Op"), "MOVED");

    set(L"TRAILWISESUPPORT", 0); // as another program would
    type("LINE 1,0 2,0 \nQSAVE\n");
    set(L"TRAILWISESUPPORT", 1);
    fs::last_write_time(pathOf("old/house.dwg"), std::chrono::file_clock::from_sys(std::chrono::sys_seconds(
                                                     std::chrono::seconds(1234567890))));
    const std::string changed = opened("old/house.dwg");
    EXPECT_EQ(member(changed, "Datetime"), "1234567890");
    EXPECT_EQ(member(changed, "Op"), "UNKNOWN_EDIT");
    EXPECT_EQ(member(changed, "SrcVersionId"), member(saved, "DstVersionId"));
}

TEST_F(ActivityLog, TellsWhichPicturesASavedDrawingShows)
{
    ASSERT_TRUE(zr::writePng(Imvel::Image(4, 4, 0xFF0000FF), zr::fromUtf8(pathOf("photo.png")).c_str()));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    event();
    type("IMAGEATTACH " + pathOf("photo.png") + "\n0,0\n\n\nQSAVE\n");
    auto saved = events();
    EXPECT_EQ(saved.size(), 2u);
    EXPECT_NE(saved["ATTACH"].find(pathOf("photo.png")), std::string::npos) << saved["ATTACH"];
    EXPECT_NE(saved["ATTACH"].find("\"PathType\\\":\\\"Relative"), std::string::npos) << saved["ATTACH"];
    type("LINE 0,0 1,0 \nQSAVE\n");
    EXPECT_EQ(events().size(), 1u);
    type("ERASE L \nPURGE All *\nQSAVE\n");
    EXPECT_FALSE(events().contains("DETACH"));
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
    EXPECT_EQ(saved.size(), 3u) << said();
    EXPECT_NE(saved["ATTACH"].find("\"XrefVersionId\\\""), std::string::npos) << saved["ATTACH"];
    EXPECT_NE(saved["REFERENCEDBY"].find(pathOf("plan.dwg")), std::string::npos) << saved["REFERENCEDBY"];
    type("-XREF B door\n-XREF D wall\nQSAVE\n");
    saved = events();
    EXPECT_NE(saved["BIND"].find(pathOf("door.dwg")), std::string::npos) << said();
    EXPECT_NE(saved["BOUNDTO"].find("\"BindType\\\":\\\"Bind"), std::string::npos) << saved["BOUNDTO"];
    EXPECT_NE(saved["DETACH"].find(pathOf("wall.dwg")), std::string::npos);
    EXPECT_TRUE(saved.contains("DETACHFROM"));
    type("LINE 0,0 1,0 \nQSAVE\n");
    EXPECT_EQ(events().size(), 1u);
}
