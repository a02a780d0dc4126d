// Objects of a module that isn't there any more.
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include "database/classic_names.h"
#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEntity.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/append.h"
#include "runtime/ZrRxClass.h"
#include "scripting/object_lists.h"

#include <filesystem>

// Checks what becomes of an entity when the module that defines it is gone. Plank serves as such
// an entity: a test registers it, draws and saves one, closes the drawing and deletes the class,
// so that the next opening has to manage without it. The second test then registers it anew and
// reads back exchange files that were written meanwhile. A class may be deleted only while no open
// drawing holds its objects, hence the close() before each deletion.
class Plank : public ZrDbEntity // from 1,1 to 7,3, in red
{
    ZR_RX_MEMBERS(Plank)

public:
    void dwgOutFields(ZrDbDwgFiler* filer) const override
    {
        ZrDbEntity::dwgOutFields(filer);
        filer->writeHardPointerId(nailedTo);
    }
    // Reads in the order in which dwgOutFields writes, base class first; otherwise the pointer
    // would be taken from bytes of the base. The filer's status also covers the read of the
    // pointer.
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override
    {
        ZrDbEntity::dwgInFields(filer);
        nailedTo = filer->readHardPointerId();
        return filer->filerStatus();
    }

    ZrDbObjectId nailedTo;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        // Five points for four corners: the first is repeated to close the outline.
        const ZrGePoint3d corners[] = {{1, 1, 0}, {7, 1, 0}, {7, 3, 0}, {1, 3, 0}, {1, 1, 0}};
        draw->subEntityTraits().setColor(1);
        draw->geometry().polyline(5, corners);
        return true;
    }
};
ZR_RX_CLASS(Plank, L"ZrDbEntity", zrrxInstantiateClass<Plank>, 0, L"PLANK", L"A module")

class MissingModules : public Drafting
{
protected:
    // Gives a null id when the drawing has no entity or the name leads to no object.
    static ZrDbObjectId last()
    {
        zds_name name;
        ZrDbObjectId id;
        return zrdbEntLast(&name) == ListStatus::Normal && zrdbGetObjectId(id, name) == Zorv::eOk
                   ? id
                   : ZrDbObjectId();
    }
};

TEST_F(MissingModules, LeavePicturesOfTheirObjects)
{
    Plank::rxInit();
    // Has to follow rxInit, which only adds the class; this links it to its parent.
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

TEST_F(MissingModules, GetTheirObjectsBackFromExchangeFiles)
{
    const TemporaryFolder folder;
    const std::string drawing = (folder / "nailed.dwg").string();
    const std::string files[] = {(folder / "nailed.dxf").string(), (folder / "binary.dxf").string()};
    Plank::rxInit();
    zrrxBuildClassHierarchy();
    type("CIRCLE 4,2 1\n");
    inCommand([] {
        auto* const plank = new Plank;
        // Asked before the plank is appended, so the last entity is still the circle.
        plank->nailedTo = last();
        std::ignore = apndrZrDbEntity(plank);
    });
    type("SAVEAS\n\n" + drawing + "\n");
    close();
    deleteZrRxClass(Plank::desc());
    type("OPEN\n" + drawing + "\n");
    // The class is gone here, so both files are written from what the drawing kept of the plank,
    // once as text and once in binary.
    type("DXFOUT\n" + files[0] + "\n16\n");
    type("DXFOUT\n" + files[1] + "\nB\n");
    close();

    Plank::rxInit();
    zrrxBuildClassHierarchy();
    for (const std::string& file : files) {
        type("OPEN\n" + file + "\n");
        // The plank was appended behind the circle and is last again, provided that the file keeps
        // the order.
        const ZrDbObjectPointer<Plank> plank(last());
        ASSERT_TRUE(plank) << file;
        // Handles are resolved anew in each reading, so it is the class of the target that shows
        // whether the pointer survived.
        EXPECT_EQ(plank->nailedTo.objectClass(), ZrDbCircle::desc()) << file;
    }
    close();
    deleteZrRxClass(Plank::desc());
}
