// Drawings that show others, as a user sees them.
#include <filesystem>

#include "database/external_references.h"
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
    EXPECT_EQ(colourAt(2, 5), Seen::red);
    type("-LAYER Color 3 Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
    EXPECT_EQ(colourAt(5, 2), Seen::white);
    type("-LAYER Freeze Site|Walls\n\n");
    EXPECT_EQ(colourAt(2, 5), Seen::nothing);
    type("U\n");
    EXPECT_EQ(colourAt(2, 5), Seen::red);

    type("-LAYER Color 3 Site|Walls\n\n");
    keepAs("plan.dwg");
    type("OPEN\n" + pathOf("plan.dwg") + "\n");
    EXPECT_EQ(colourAt(2, 5), Seen::green);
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
} // namespace
