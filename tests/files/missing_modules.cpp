// Objects of a module that isn't there any more.
#include "support/Drafting.h"

#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEntity.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/append.h"
#include "runtime/ZrRxClass.h"

#include <filesystem>

class Plank : public ZrDbEntity // from 1,1 to 7,3, in red
{
    ZR_RX_MEMBERS(Plank)

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        const ZrGePoint3d corners[] = {{1, 1, 0}, {7, 1, 0}, {7, 3, 0}, {1, 3, 0}, {1, 1, 0}};
        draw->subEntityTraits().setColor(1);
        draw->geometry().polyline(5, corners);
        return true;
    }
};
ZR_RX_CLASS(Plank, L"ZrDbEntity", zrrxInstantiateClass<Plank>, 0, L"PLANK", L"A module")

using MissingModules = Drafting;

TEST_F(MissingModules, LeavePicturesOfTheirObjects)
{
    Plank::rxInit();
    zrrxBuildClassHierarchy();
    const auto file = std::filesystem::temp_directory_path() / "planks.dwg";
    inCommand([] { std::ignore = apndrZrDbEntity(new Plank); });
    const Imvel::Image seen = picture();
    type("SAVEAS\n\n" + file.string() + "\n");
    close();
    deleteZrRxClass(Plank::desc());

    type("OPEN\n" + file.string() + "\n");
    EXPECT_EQ(picture(), seen);
    type("ZOOM\n0.5x\nPROXYSHOW\n0\n");
    const Imvel::Image without = picture();
    type("PROXYSHOW\n2\n");
    EXPECT_NE(picture(), without);
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("Plank"));
    type("PROXYSHOW\n1\n");
    std::filesystem::remove(file);
}
