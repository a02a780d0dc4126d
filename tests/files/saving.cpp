// Drawings are saved by command; whatever goes wrong, the old file stays and the user is told.
#include "support/Drafting.h"
#include "support/lines.h"

#include <filesystem>
#include <fstream>
#include <sys/resource.h>

#include "database/ZrDwgFileHandle.h"
#include "runtime/utf8.h"

namespace fs = std::filesystem;

class Saving : public Drafting
{
protected:
    Saving() { folder = mkdtemp(folder.data()); }
    ~Saving() override { fs::remove_all(folder); }

    std::string pathOf(const char* name) const { return folder + "/" + name; }
    Lines linesIn(const char* name) const
    {
        ZrDbDatabase drawing(false, true);
        EXPECT_EQ(drawing.readDwgFile(zr::fromUtf8(pathOf(name))), Zorv::eOk);
        return linesOf(&drawing);
    }
    std::size_t fileCount() const
    {
        return static_cast<std::size_t>(
            std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }

    std::string folder = "/tmp/zorv-saving-XXXXXX";
};

TEST_F(Saving, KeepsTheDrawingAndItsBackup)
{
    fs::create_directory(pathOf("my plans"));
    set(L"ISAVEBAK", 1);
    type("LINE 0,0 1,0 \n");
    type("SAVEAS\n\n" + pathOf("my plans/a b") + "\n");
    EXPECT_EQ(linesIn("my plans/a b.dwg"), linesOf(database()));
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "a b.dwg");

    type("LINE 1,0 2,0 \nQSAVE\n");
    EXPECT_EQ(linesIn("my plans/a b.dwg").size(), 2u);
    EXPECT_EQ(linesIn("my plans/a b.bak").size(), 1u);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

TEST_F(Saving, OpensWhatWasSaved)
{
    type("LINE 0,0 1,0 2,5 \n");
    const Lines drawn = linesOf(database());
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    close();
    newDrawing();
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    EXPECT_EQ(linesOf(database()), drawn);
    type("LINE 5,5 6,6 \nQSAVE\n");
    EXPECT_EQ(linesIn("plan.dwg").size(), 3u);
}
