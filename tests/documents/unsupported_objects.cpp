/*
 * Checks what the user is told about objects whose class is no longer registered. Two gadgets are
 * saved, their class is removed, and the file is opened with PROXYNOTICE at 0 and then at 1.
 * Finally a module registers the class again, and the program has to say that 2 objects are known
 * now.
 */
#include <filesystem>

#include "database/drawing_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbXrecord.h"
#include "runtime/modules.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

// What a module that is gone has left in drawings.
class Gadget : public ZrDbXrecord
{
    ZR_RX_MEMBERS(Gadget)
};
ZR_RX_CLASS(Gadget, L"ZrDbXrecord", zrrxInstantiateClass<Gadget>)

class UnsupportedObjects : public Drafting
{
};

TEST_F(UnsupportedObjects, AreToldOfWhenTheirDrawingIsOpened)
{
    const TemporaryFolder own;
    const std::string file = own / "gadgets.dwg";
    Gadget::rxInit();
    inApplication([&] {
        const ZrDbObjectPointer<ZrDbDictionary> all(database()->namedObjectsDictionaryId(), ZrDb::kForWrite);
        ZrDbObjectId id;
        for (const wchar_t* name : {L"A", L"B"}) {
            auto* const gadget = new Gadget;
            ASSERT_EQ(all->setAt(name, gadget, id), Zorv::eOk);
            gadget->close();
        }
    });
    type("SAVEAS\n\n" + file + "\n");
    close();
    newDrawing();
    // The class goes after the drawing with the gadgets has been closed, so that OPEN has to read
    // them without it.
    deleteZrRxClass(Gadget::desc());
    set(L"PROXYNOTICE", 0);
    said();
    type("OPEN\n" + file + "\n");
    EXPECT_TRUE(hasSaid("can only keep"));
    set(L"PROXYNOTICE", 1);
    close();
    newDrawing();
    // This has to be set up before OPEN, since the notice comes while the file is being opened.
    expect(L"Zorvexa.UnsupportedObjects", 1002);
    type("OPEN\n" + file + "\n");
    EXPECT_EQ(variable<int>(L"PROXYSHOW"), 2);
    zrrxAddBuiltInModule(L"gadgets.zrx", [](ZrRx::AppMsgCode message, void*) {
        if (message == ZrRx::kInitAppMsg)
            Gadget::rxInit();
        return 0;
    });
    inCommand([] { EXPECT_TRUE(zrrxLoadModule(L"gadgets.zrx", false, true)); });
    EXPECT_TRUE(hasSaid("Gadget are known now: 2. Open gadgets.dwg again"));
    set(L"PROXYSHOW", 1);
    std::filesystem::remove(file);
}
