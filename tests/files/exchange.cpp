// Exchange files as users read and write them.
#include "support/Drafting.h"
#include "support/lines.h"

#include <filesystem>
#include <fstream>

class Exchange : public Drafting
{
protected:
    Exchange() { folder = mkdtemp(folder.data()); }
    ~Exchange() override { std::filesystem::remove_all(folder); }

    std::string pathOf(const char* name) const { return folder + "/" + name; }

    std::string folder = "/tmp/zorv-exchanged-XXXXXX";
};

TEST_F(Exchange, ReplacesANewDrawingAndComesIntoOthers)
{
    type("LTSCALE 2.5\n-LAYOUT _New SHEET\nLINE 0,0 1,0 \nDXFOUT\n" + pathOf("a.dxf") + "\n16\n");
    const Lines one = linesOf(database());
    newDrawing();
    type("DXFIN\n" + pathOf("a.dxf") + "\n");
    EXPECT_EQ(linesOf(database()), one);
    EXPECT_EQ(variable<double>(L"LTSCALE"), 2.5);
    type("-LAYOUT ?\n");
    EXPECT_TRUE(hasSaid("SHEET"));
    type("DXFIN\n" + pathOf("a.dxf") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 2U) << "it has content now, which stays";
    type("U\n");
    EXPECT_EQ(linesOf(database()), one);
}
