// Drawings of earlier days open for ever and look as they did. Each lies beside the script that it was made
// with, and a picture that somebody has looked at.
//   To add one: SCRIPT with the whole path of drawings/NAME.scr, SAVEAS drawings/NAME.dwg, then run this with
//   ZR_STORE_PICTURES=1.
//   An exchange file beside a drawing looks as that does.
//   When a class gets a new version of its fields, the old drawings stay and a new one comes beside them.
#include "host/application.h"
#include "host/drawing_window.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include <cstdlib>
#include <filesystem>
#include <map>

namespace fs = std::filesystem;

namespace
{

class StoredDrawings : public Drafting
{
protected:
    StoredDrawings() { fs::copy(ZR_DRAWINGS, folder.path()); } // nobody writes beside the stored ones

    void SetUp() override
    {
        Drafting::SetUp();
        resize(600, 400); // drawings that come get it, too
    }
    void TearDown() override
    {
        resize(HostOptions().width, HostOptions().height);
        Drafting::TearDown();
    }

    void open(const std::string& name)
    {
        type("OPEN " + (folder / name).string() + "\n");
        EXPECT_EQ(variable<std::string>(L"DWGNAME"), name) << said();
    }
    // In a few of a thousand pixels another machine may round otherwise.
    static bool areAlike(const Imvel::Image& a, const Imvel::Image& b)
    {
        return a.width() == b.width() && a.height() == b.height() &&
               differentPixels(a, b) <= a.width() * a.height() / 1000;
    }
    // Returns a file with the picture that was seen.
    static std::string keep(const Imvel::Image& seen, const std::string& name)
    {
        const std::string file = testing::TempDir() + "zorv_" + name + ".png";
        EXPECT_TRUE(zr::writePng(seen, zr::fromUtf8(file)));
        return file;
    }

    const TemporaryFolder folder;

private:
    void resize(int width, int height)
    {
        host().driver().then([=, this] { host().windows().resize(width, height); });
        wait(0);
    }
};

} // namespace

TEST_F(StoredDrawings, OpenAndLookAsTheyDid)
{
    // What no picture shows until something moves.
    std::map<std::string, const char*> changes = {{"constraints", "MOVE 8,4\n\n0,0 1,2\n"},
                                                  {"first_fields", "MSPACE\nPLAN\n\n-VIEW R\nSIDE\n"},
                                                  {"lost_hole", "MOVE 5,7\n\n0,3 0,0\n"},
                                                  {"lost_view", "MVIEW 0,0 12,8\n"},
                                                  {"parted_area", "STRETCH _C 3,3.5 6,4.5 \n0,0 0,-.5\n"},
                                                  {"tied_dimensions", "MOVE 3,1 8,3  0,1 \n"}};
    for (const fs::path& file : fs::directory_iterator(ZR_DRAWINGS)) {
        if (file.extension() != ".dwg" && file.extension() != ".dxf")
            continue;
        const std::string name = file.stem();
        const fs::path stored = fs::path(file).replace_extension(".png");
        const auto picture = [&] {
            type(changes[name] ? changes[name] : "");
            return this->picture();
        };

        open(file.filename());
        type("SAVEAS\n\n" + (folder / "again.dwg").string() + "\n");
        const Imvel::Image seen = picture();
        if (std::getenv("ZR_STORE_PICTURES"))
            EXPECT_TRUE(zr::writePng(seen, zr::fromUtf8(stored.string())));
        else
            EXPECT_TRUE(areAlike(seen, zr::readImage(zr::fromUtf8(stored.string()))))
                << "seen: " << keep(seen, name) << ", stored: " << stored;
        close();

        open("again.dwg");
        const Imvel::Image seenAgain = picture();
        EXPECT_TRUE(areAlike(seenAgain, seen)) << "saved and opened again: " << keep(seenAgain, name);
        close();
        fs::remove(folder / "again.dwg");
    }
}
