// Drawings are saved by command; whatever goes wrong, the old file stays and the user is told.
#include "support/Drafting.h"
#include "support/lines.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/file.h>
#include <sys/resource.h>
#include <unistd.h>

#include "database/drawing_files.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDwgFileHandle.h"
#include "files/save_drawing.h"
#include "runtime/utf8.h"
#include "settings/internet_files.h"
#include "ui/UiBackend.h"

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
    const Imvel::Image shown = zr::decodePng(zrdbThumbnailOf(zr::fromUtf8(pathOf("my plans/a b.dwg"))));
    EXPECT_EQ(std::max(shown.width(), shown.height()), 256);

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

// Full disk, lost folder, a file that changed or that somebody else has: the user hears of it, nothing is
// lost, and the drawing can go elsewhere.
TEST_F(Saving, FailuresLeaveAllAsItWas)
{
    const std::string plan = pathOf("plans/plan.dwg");
    const auto read = [](const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    int other = -1;
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const struct {
        const char* says;
        std::function<void()> begin, end;
    } cases[] = {
        {"disk is full",
         [&] {
             const rlimit small{1024, unlimited.rlim_max};
             setrlimit(RLIMIT_FSIZE, &small);
         },
         [&] { setrlimit(RLIMIT_FSIZE, &unlimited); }},
        {"changed by another program", [&] { std::ofstream(plan, std::ios::app) << "more"; },
         [&] { fs::resize_file(plan, fs::file_size(plan) - 4); }},
    };
    fs::create_directory(pathOf("plans"));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + plan + "\nLINE 1,0 2,0 \n");
    const std::string before = read(plan);
    for (const auto& c : cases) {
        said();
        c.begin();
        type("QSAVE\n");
        c.end();
        EXPECT_TRUE(hasSaid(c.says)) << c.says;
        EXPECT_TRUE(read(plan) == before) << c.says;
        EXPECT_NE(variable<int>(L"DBMOD"), 0) << c.says;
        EXPECT_FALSE(fs::exists(plan + "-new")) << c.says;
    }

    // Somebody else works on the file that this drawing is to replace.
    fs::copy_file(plan, pathOf("other.dwg"));
    other = open(pathOf("other.DWL2").c_str(), O_RDWR | O_CREAT, 0666);
    flock(other, LOCK_EX);
    std::ofstream(pathOf("other.DWL2")) << "<username>anna</username>\n<machinename>box-7</machinename>\n";
    type("SAVEAS\n\n" + pathOf("other") + "\ny\n");
    EXPECT_TRUE(hasSaid("in use by anna on box-7"));
    EXPECT_TRUE(read(pathOf("other.dwg")) == before);
    ::close(other);

    fs::remove_all(pathOf("plans"));
    type("QSAVE\n");
    EXPECT_TRUE(hasSaid("may not write in that folder"));
    type("SAVEAS\n\n" + pathOf("safe") + "\n");
    EXPECT_EQ(linesIn("safe.dwg").size(), 2u);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

TEST_F(Saving, WritesCopiesTemplatesAndOlderFormats)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const ZrString savedVersion = database()->getVersionGuid();
    type("LINE 1,0 2,0 \nSAVE\n" + pathOf("copy") + "\n");
    EXPECT_EQ(database()->getVersionGuid(), savedVersion); // of the open drawing, not of its copy
    EXPECT_EQ(linesIn("copy.dwg").size(), 2u);
    EXPECT_EQ(linesIn("plan.dwg").size(), 1u);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");

    type("SAVEAS\nTemplate\n" + pathOf("sheet") + "\nMetric\nFor walls\n");
    ZrDbDatabase sheet(false, true);
    EXPECT_EQ(sheet.readDwgFile(zr::fromUtf8(pathOf("sheet.dwt"))), Zorv::eOk);
    EXPECT_EQ(sheet.comments(), L"For walls");
    EXPECT_EQ(sheet.measurement(), true);

    type("SAVEAS\n2004\n" + pathOf("old") + "\n");
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto old = ZrDwgFileHandle::open(zr::fromUtf8(pathOf("old.dwg")), 0, status);
    int version = 0, maintenance = 0;
    ASSERT_TRUE(old && old->getVersion(version, maintenance));
    EXPECT_EQ(version, 25);

    // A name that is taken is asked about; the answer may be no.
    type("SAVE\n" + pathOf("copy") + "\nn\n");
    type("LINE 5,5 6,6 \nSAVE\n" + pathOf("copy") + "\ny\n");
    EXPECT_EQ(linesIn("copy.dwg").size(), 3u);
}

// Programs save without a word, and once in the format that whoever started them wants.
TEST_F(Saving, IsAlsoDoneForPrograms)
{
    const auto versionOf = [&](const char* name) {
        Zorv::ErrorStatus status = Zorv::eOk;
        int version = 0, maintenance = 0;
        const auto file = ZrDwgFileHandle::open(zr::fromUtf8(pathOf(name)), 0, status);
        return file && file->getVersion(version, maintenance) ? version : 0;
    };
    const auto save = [&](const char* name, Zorv::ErrorStatus expected) {
        inCommand([=, this] {
            EXPECT_EQ(zredSaveCurrentDrawing(zr::fromUtf8(pathOf(name)), zrdbCurrentDwgVersion), expected);
        });
    };
    type("LINE 0,0 1,0 \n");
    setenv("SAVEHOOK_SAVEFORMAT_OVERRIDE", "24", 1);
    save("plan", Zorv::eOk);
    EXPECT_EQ(versionOf("plan.dwg"), 25);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    save("plan.dwg", Zorv::eOk);
    EXPECT_EQ(versionOf("plan.dwg"), zrdbCurrentDwgVersion);

    type("LINE 1,0 2,0 \n");
    save("nowhere/plan.dwg", Zorv::eNoAccess);
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");

    inCommand([&] {
        ZrDbDatabase aside(true, true);
        zrdbPostToDb(new ZrDbLine({0, 0, 0}, {1, 1, 0}), &aside);
        EXPECT_EQ(saveHook(&aside, zr::fromUtf8(pathOf("aside.dwg")), zrdbCurrentDwgVersion), Zorv::eOk);
    });
    type("LINE 5,5 6,6 \n"); // nothing of the other drawing waits to be shown
    EXPECT_EQ(linesIn("aside.dwg").size(), 1u);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
}

TEST_F(Saving, SendsCopiesToAddresses)
{
    struct Net : CProxyInetImp, CProxyInetImpAccessor {
        Net() { CProxyInet::RegisterProxyInetAccessor(this); }
        ~Net() override { CProxyInet::RegisterProxyInetAccessor(nullptr); }
        CProxyInetImp* GetProxyInetImp() override { return this; }
        void DeleteProxyInetImp() override {}
        bool PreProcessURL(ZrString&) override { return false; }
        bool IsInternetConnected() override { return true; }
        ZrString SwitchAwayFromInternetDir(const ZrString& from) override { return from; }
        int TransferFile(const ZrString& address, ZrString& file, int mode, bool) override
        {
            constexpr int sends = 4;
            if (mode != sends || !works)
                return kIsLocal;
            local = zr::toUtf8(file);
            fs::copy_file(local, copy, fs::copy_options::overwrite_existing);
            sentTo = address;
            return kSent;
        }
        bool IsRemoteFile(const ZrString&, ZrString&) override { return false; }
        bool AddToFilenameCache(const ZrString&, const ZrString&, bool) override { return true; }
        bool CreateInternetTempFile(const ZrString&, ZrString&) override { return true; }
        bool GetFavoritesDirectory(ZrString&) override { return false; }
        bool SupportSaveAs(const ZrString&) override { return true; }
        bool ProcessRemoteFile(const ZrString&, bool, bool) override { return true; }

        bool works = true;
        std::string copy, local;
        ZrString sentTo;
    } net;
    net.copy = pathOf("sent.dwg");
    const wchar_t* const address = L"https://plans.example/plan.dwg";
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\nLINE 1,0 2,0 \n");
    const auto save = [&](Zorv::ErrorStatus expected) {
        inCommand([=] { EXPECT_EQ(zredSaveCurrentDrawing(address, zrdbCurrentDwgVersion), expected); });
        EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dwg");
        EXPECT_NE(variable<int>(L"DBMOD"), 0);
    };
    save(Zorv::eOk);
    EXPECT_EQ(net.sentTo, address);
    EXPECT_EQ(linesIn("sent.dwg").size(), 2u);
    EXPECT_FALSE(fs::exists(net.local));
    net.works = false;
    save(Zorv::eWriteFailed);
}

TEST_F(Saving, HappensByItselfBetweenCommands)
{
    const auto automatic = [&] {
        for (const auto& file : fs::directory_iterator(folder))
            if (file.path().extension() == ".sv$")
                return file.path().string();
        return std::string();
    };
    type("SETVAR SAVEFILEPATH " + folder + "\nSETVAR SAVETIME 1\n");
    type("LINE 0,0 1,0 \n");
    wait(60000);
    type("LINE 1,0 2,0 \n");
    const std::string saved = automatic();
    ASSERT_FALSE(saved.empty());
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    type("SAVEAS\n\n" + pathOf("plan") + "\n");
    EXPECT_EQ(automatic(), "");
    type("SETVAR SAVETIME 0\n");
}

TEST_F(Saving, OpensOrRecoversDrawingsThatAreInUseOrDamaged)
{
    type("LINE 0,0 1,0 2,5 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const Lines drawn = linesOf(database());
    const int open = documentCount();
    type("OPEN " + pathOf("plan") + "\n"); // nobody agrees to read it only
    EXPECT_EQ(documentCount(), open);
    expect(L"message", UiButton::Yes);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(documentCount(), open + 1);
    EXPECT_TRUE(document()->isReadOnly());
    EXPECT_EQ(linesOf(database()), drawn);
    close();
    close();

    fs::resize_file(pathOf("plan.dwg"), fs::file_size(pathOf("plan.dwg")) - 8); // its end says where all lies
    newDrawing();
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_TRUE(linesOf(database()).empty());
    expect(L"DWGRecovery.DamagedFile", 1001);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
    close();
    newDrawing();
    type("RECOVER " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
}

TEST_F(Saving, AsksBeforeItOpensWhatAnotherProgramSaved)
{
    const ZrString path = zr::fromUtf8(pathOf("plan.dwg"));
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    const Lines drawn = linesOf(database());
    close();
    {
        ZrDbDatabase drawing(false, true);
        ASSERT_EQ(drawing.readDwgFile(path), Zorv::eOk);
        EXPECT_NE(zrdbSavingApplication(&drawing).find(L"registry_version=\"25.0\""), ZrString::npos);
        zrdbiSetSaveAppInfo(&drawing, L"Another program");
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        ASSERT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
        ASSERT_EQ(file->close(), Zorv::eOk);
    }
    newDrawing();
    set(L"DWGCHECK", 1);
    expect(L"DrawingOpen.ForeignDWGFile", 1002);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_TRUE(linesOf(database()).empty());
    expect(L"DrawingOpen.ForeignDWGFile", 1001);
    type("OPEN " + pathOf("plan") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
}

TEST_F(Saving, AuditsMendTheDrawingInOneStep)
{
    type("LINE 0,0 1,0 2,5 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    set(L"AUDITCTL", 1);
    said();
    type("AUDIT y\n");
    EXPECT_TRUE(hasSaid("0 errors found"));
    ZrDbStub* const line = zrdbSpaceOf(database()->modelSpaceId())->first();
    const auto layerOf = [](ZrDbStub* stub) -> ZrDbStub*& {
        return static_cast<ZrDbEntity*>(stub->slowObject())->impEntity()->layer;
    };
    layerOf(line) = line; // as only a fault of the program could do
    type("AUDIT n\n");
    EXPECT_TRUE(hasSaid("1 errors found, 0 mended"));
    type("AUDIT y\n");
    EXPECT_TRUE(hasSaid("1 errors found, 1 mended"));
    EXPECT_EQ(layerOf(line), static_cast<ZrDbStub*>(database()->layerZero()));
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
    set(L"AUDITCTL", 0);
    std::ifstream report(pathOf("plan.adt"));
    const std::string text{std::istreambuf_iterator<char>(report), {}};
    EXPECT_NE(text.find("no layer"), text.npos);
}

TEST_F(Saving, ExchangeFilesAreWrittenAndOpened)
{
    type("LINE 0,0 1,0 2,5 \n");
    const Lines drawn = linesOf(database());
    type("SAVEAS\nDXF\n8\n" + pathOf("plan") + "\n");
    EXPECT_TRUE(fs::exists(pathOf("plan.dxf")));
    type("CIRCLE 3,3 1\nDXFOUT\n" + pathOf("more") + "\n\n");
    EXPECT_TRUE(fs::exists(pathOf("more.dxf")));

    // What can't be written whole leaves the old file.
    const auto size = fs::file_size(pathOf("more.dxf"));
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const rlimit small{1024, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    type("DXFOUT\n" + pathOf("more") + "\ny\n\n");
    setrlimit(RLIMIT_FSIZE, &unlimited);
    EXPECT_TRUE(hasSaid("can't be written"));
    EXPECT_EQ(fs::file_size(pathOf("more.dxf")), size);
    EXPECT_FALSE(fs::exists(pathOf("more.dxf-new")));
    close();
    newDrawing();
    type("OPEN " + pathOf("plan.dxf") + "\n");
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "plan.dxf");
    EXPECT_EQ(linesOf(database()), drawn);
    type("LINE 5,5 6,6 \nU\n");
    EXPECT_EQ(linesOf(database()), drawn);

    // A damaged one: the line is named, and the drawing in front stays.
    fs::resize_file(pathOf("more.dxf"), fs::file_size(pathOf("more.dxf")) / 2);
    const int documents = documentCount();
    said();
    type("OPEN " + pathOf("more.dxf") + "\n");
    EXPECT_TRUE(hasSaid("damaged at line"));
    EXPECT_EQ(documentCount(), documents);
    EXPECT_EQ(linesOf(database()), drawn);
}
