// Drawings that show others, as a user sees them.
#include <filesystem>
#include <thread>

#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "references/watch_data.h"
#include "runtime/utf8.h"
#include "support/seen_colours.h"

namespace
{
class References : public DrawnObjects
{
protected:
    References() { folder = mkdtemp(folder.data()); }
    ~References() override { std::filesystem::remove_all(folder); }

    std::string pathOf(const std::string& name) const { return folder + "/" + name; }

    // The drawing in front becomes that file, and a new one comes.
    void keepAs(const std::string& name)
    {
        type("SAVEAS\n\n" + pathOf(name) + "\n");
        close();
        newDrawing();
    }

    // Somebody else works on the file.
    void lengthen(const std::string& name)
    {
        const ZrString path = zr::fromUtf8(pathOf(name));
        ZrDbDatabase drawing(false, true);
        ASSERT_EQ(drawing.readDwgFile(path), Zorv::eOk);
        ASSERT_EQ(zrdbPostToDb(new ZrDbLine({0, 5, 0}, {20, 5, 0}), &drawing), Zorv::eOk);
        drawing.setLastSavedBy(L"anna");
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        ASSERT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
        ASSERT_EQ(file->close(), Zorv::eOk);
    }

    // To the drawing before the newest one. Workers look at the files, so the notice may take a moment.
    // Empty: none came.
    std::string noticeAfterReturn(int patience)
    {
        activate(documentCount());
        activate(documentCount() - 1);
        std::string all;
        for (int i = 0; i < patience && all.find("Changed: ") == std::string::npos; ++i) {
            wait(1);
            all += said();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        const std::size_t start = all.find("Changed: ");
        return start == std::string::npos ? "" : all.substr(start, all.find('\n', start) - start);
    }

    std::string folder = "/tmp/zorv-references-XXXXXX";
};

TEST_F(References, AreDrawnWithTheirLayersAndFollowThemHere)
{
    type("-LAYER Make Walls\nColor 1 Walls\n\n");
    type("LINE 0,5 10,5 \nCLAYER 0\nLINE 5,0 5,10 \n");
    keepAs("site.dwg");
    inCommand([&] {
        ZrDbObjectId block;
        EXPECT_EQ(zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site"), Zorv::eOk);
    });
    type("-INSERT Site\n0,0 1 1 0\n");
    EXPECT_NE(colourAt(2, 5), Seen::red); // paler
    type("XDWGFADECTL 0\n");
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    type("-LAYER Color 3 Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
    EXPECT_EQ(colourAt(5, 2), Seen::white);
    type("-LAYER Freeze Site|Walls\n\nREGEN\n");
    EXPECT_EQ(colourAt(2, 5), Seen::nothing);
    type("-LAYER Thaw Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);

    keepAs("plan.dwg");
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);

    close();
    std::filesystem::remove(pathOf("site.dwg"));
    said();
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_TRUE(hasSaid("Not reached: Site"));
}

TEST_F(References, ChangeWhatIsSeenAndComeBackByUndo)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    ZrDbObjectId block;
    inCommand([&] { zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site"); });
    type("-INSERT Site\n0,0 1 1 0\n");
    inCommand([&] { EXPECT_EQ(zrdbUnloadXref(block), Zorv::eOk); });
    EXPECT_FALSE(isDrawnNear(2, 5));
    type("U\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("REDO\n");
    EXPECT_FALSE(isDrawnNear(2, 5));
    inCommand([&] { EXPECT_EQ(zrdbReloadXref(block), Zorv::eOk); });
    EXPECT_TRUE(isDrawnNear(2, 5));
    inCommand([&] { EXPECT_EQ(zrdbDetachXref(block), Zorv::eOk); });
    EXPECT_FALSE(isDrawnNear(2, 5));
    type("U\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    type("EXPLODE all\n\n");
    EXPECT_TRUE(isDrawnNear(2, 5));
    EXPECT_FALSE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->xrefDatabase() == nullptr);
}

TEST_F(References, AreToldOnceWhenTheirFileHasChanged)
{
    type("LINE 0,5 10,5 \n");
    keepAs("site.dwg");
    ZrDbObjectId block;
    inCommand([&] { zrdbAttachXref(block, database(), zr::fromUtf8(pathOf("site.dwg")), L"Site"); });
    newDrawing();
    EXPECT_EQ(noticeAfterReturn(20), "");
    lengthen("site.dwg");
    EXPECT_EQ(noticeAfterReturn(500), "Changed: Site - anna");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isXrefNotified());
    EXPECT_EQ(noticeAfterReturn(20), "");
    inCommand([&] { EXPECT_EQ(zrdbReloadXref(block), Zorv::eOk); });
    EXPECT_EQ(noticeAfterReturn(20), "");

    lengthen("site.dwg"); // by a program that says so
    inCommand([&] { EXPECT_EQ(zredSkipXrefNotification(database(), L"Site"), Zorv::eOk); });
    EXPECT_EQ(noticeAfterReturn(20), "");
    lengthen("site.dwg");
    type("XREFNOTIFY 0\n");
    EXPECT_EQ(noticeAfterReturn(20), "");
    type("XREFNOTIFY 2\n");
}
} // namespace
