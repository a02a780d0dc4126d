/*
 * Stores settings and reads them back at three levels: containers found by section name, a tree of
 * keys kept in a folder, and calls that answer with registry numbers. The container tests share
 * one store for the whole program, so their fixture clears it after each test. The tests of the
 * tree work on folders of their own, and a second tree on the same folder plays another program or
 * a later start. Where a value must outlive its writer, it is read through a tree made afterwards.
 * The environment and the folders of the user are checked along the way.
 */
#include "pal/Settings.h"
#include "../support/own_home.h"
#include "pal/folders.h"
#include "pal/registry.h"
#include "pal/settings/tree.h"
#include "runtime/hooks.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

#include <csignal>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace Quenlark::Zorvexa::PAL;
using Settings::Container;
using zr::KeyPath;
using zr::SettingsTree;
using zr::SettingsValue;
namespace Registry = zr::Registry;

namespace
{
// Answers the path of a folder below the test's own home. An existing folder is no error and keeps
// its files, so two tests that need a fresh store must pass different names.
std::string newFolder(const char* name)
{
    const std::string folder = ownHome.folder + "/" + name;
    std::filesystem::create_directories(folder);
    return folder;
}

// The key that the tree tests write to. They can share it because the store lies in the folder
// given to the tree, not in the key.
const KeyPath place{zr::Half::User, L"Software\\Place"};

// Answers -1 for a value that doesn't exist, so the tests store positive numbers to keep the two
// apart.
int number(SettingsTree& tree, const wchar_t* name)
{
    const auto value = tree.value(place, name);
    return value ? static_cast<int>(value->number()) : -1;
}

// The names are copied into strings of their own, so the list doesn't depend on the children
// handed to the callback. Answering true asks for the next child.
std::vector<std::wstring> childNames(const Container& container)
{
    std::vector<std::wstring> names;
    container.enumerate([&](const Container& child) {
        names.push_back(std::wstring(child.name()));
        return true;
    });
    return names;
}

// Gives the tests a current profile named Mine. Afterwards the whole Profiles key goes, with what
// lies below it, so that a section written by one test can't be found by the next.
class Profiles : public testing::Test
{
protected:
    void SetUp() override { Settings::Roots::setCurrentProfileName(L"Mine"); }
    void TearDown() override { Settings::write().roaming(L"").removeKey(L"Profiles"); }
};
} // namespace

TEST_F(Profiles, KeepValuesByTheirKind)
{
    // Must come before the first write: it shows that looking for a section that isn't there gives
    // a container that isn't good, and doesn't create the section.
    EXPECT_FALSE(Settings::read().currentProfile(L"General").good()) << "reading makes no key";
    Container general = Settings::write().currentProfile(L"General");
    EXPECT_TRUE(general.setUInt32(L"MaxHatch", 100));
    // The name has letters outside ASCII, and the text holds a backslash, a line break and a
    // character beyond 16 bits. A store that escapes or converts text wrongly would change one of
    // them.
    EXPECT_TRUE(general.setString(L"Größe", L"a\\b\n𝄞"));

    const Container read = Settings::read().currentProfile(L"GENERAL");
    EXPECT_EQ(read.getUInt32(L"maxhatch", 1), 100u);
    // Names are compared without regard to case, letter by letter. GRÖSSE has six letters and
    // Größe five, so they differ and the default comes back. GRÖßE matches, because Ö folds to ö
    // and ß stays.
    EXPECT_EQ(read.getString(L"GRÖSSE", L"-"), L"-") << "folding is one character to one";
    EXPECT_EQ(read.getString(L"GRÖßE", L"-"), L"a\\b\n𝄞");
    // A value of the other kind counts as absent: the text asked for as a number gives the default
    // 7, and the number asked for as a text gives the default "?".
    EXPECT_EQ(read.getUInt32(L"Größe", 7), 7u);
    EXPECT_EQ(read.getString(L"MaxHatch", L"?"), L"?");
    // The right to write belongs to how the container was got. A copy of one that came from read()
    // still refuses.
    Container reader = read;
    EXPECT_FALSE(reader.setUInt32(L"MaxHatch", 1));
    // The value is removed through one container and looked for through another that was opened
    // earlier, so containers must not keep a copy of what they have read.
    EXPECT_TRUE(general.removeValue(L"MAXHATCH"));
    EXPECT_FALSE(read.exists(L"MaxHatch"));
}

TEST_F(Profiles, ListTheirKeysByNameAndLoseThemWithAllBelow)
{
    // The section b\c makes two keys, b and c below it. The list of the profile therefore shows b
    // alone, and sorted by name, though b was made before A.
    for (const wchar_t* section : {L"b\\c", L"A", L"ä"})
        Settings::write().currentProfile(section);
    // An empty section name means the profile itself. Removing B then takes b and the c below it.
    Container profile = Settings::write().currentProfile(L"");
    EXPECT_EQ(childNames(profile), (std::vector<std::wstring>{L"A", L"b", L"ä"}));
    EXPECT_TRUE(profile.removeKey(L"B"));
    EXPECT_FALSE(Settings::read().currentProfile(L"b\\c").good());
}

TEST_F(Profiles, SurviveAnImportThatFails)
{
    Container general = Settings::write().currentProfile(L"General");
    general.setUInt32(L"Old", 1);
    {
        // From here to commit() or the end of the block, writes belong together. This block ends
        // without a commit, so the removed profile comes back and the imported section vanishes.
        // Inside the block the changes are already visible, also to a container opened before it.
        Settings::Change import;
        Settings::write().roaming(L"Profiles").removeKey(L"Mine");
        Settings::write().currentProfile(L"Imported").setUInt32(L"Half", 1);
        EXPECT_FALSE(general.exists(L"Old"));
    }
    // The container still works although its key was removed and restored in between.
    EXPECT_EQ(general.getUInt32(L"Old", 0), 1u);
    EXPECT_FALSE(Settings::read().currentProfile(L"Imported").good());
    {
        Settings::Change import;
        general.setUInt32(L"Old", 2);
        EXPECT_TRUE(import.commit());
    }
    EXPECT_EQ(general.getUInt32(L"Old", 0), 2u);
}

TEST_F(Profiles, StoreFoldersOfTheUserSoThatTheyFitOthers)
{
    // Puts a variable in place of the home folder when a text is stored, and a different home in
    // place of the variable when it is read. The path /home/me/a is kept as %UserProfile%/a and
    // read as /home/you/a. This happens to Path, which is stored with true as the last argument,
    // while Plain comes back as it was.
    struct Home : Settings::IUserProfileVariableExpander {
        void substituteString(ZrString& text) override { text.replaceAll(L"/home/me", L"%UserProfile%"); }
        void expandString(ZrString& text) override { text.replaceAll(L"%UserProfile%", L"/home/you"); }
    } home;
    Container general = Settings::write().currentProfile(L"General");
    Settings::regUserProfileVariableExpander(&home);
    general.setString(L"Path", L"/home/me/a", true);
    general.setString(L"Plain", L"/home/me/a");
    EXPECT_EQ(general.getString(L"Path", L""), L"/home/you/a");
    EXPECT_EQ(general.getString(L"Plain", L""), L"/home/me/a");
    // The settings hold a pointer to a local object, so it has to be taken back before the
    // function ends. The checks above are EXPECT, since a failed ASSERT would return without
    // reaching this line.
    Settings::unregUserProfileVariableExpander(&home);
}

TEST_F(Profiles, HoldTheNamedVariablesThatBelongToThem)
{
    const ZrRtHooks& hooks = zrrxHooks();
    // The type in the buffer is set before reading, because it tells which kind of value is
    // wanted.
    resbuf value{nullptr, RT3DPOINT, {}};
    EXPECT_FALSE(hooks.readProfileVariable(L"PLACE", value));
    // These numbers would be changed by a detour through float or a short decimal text. The
    // comparison below is exact.
    value.value = {.pointValue = {0.1, -2e300, 3}};
    hooks.writeProfileVariable(L"PLACE", value);
    resbuf read{nullptr, RT3DPOINT, {}};
    ASSERT_TRUE(hooks.readProfileVariable(L"place", read));
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(read.value.pointValue[i], value.value.pointValue[i]);
    resbuf mode{nullptr, RTSHORT, {.shortValue = -3}};
    hooks.writeProfileVariable(L"MODE", mode);
    // Cleared first, so that the -3 below can come from the store alone.
    mode.value.shortValue = 0;
    ASSERT_TRUE(hooks.readProfileVariable(L"MODE", mode));
    EXPECT_EQ(mode.value.shortValue, -3);
    hooks.removeProfileVariable(L"MODE");
    EXPECT_FALSE(hooks.readProfileVariable(L"MODE", mode));
}

TEST(ProductSettings, AreWhatAnAdministratorWrote)
{
    // The second file is laid over the first: n is 10 here and 11 there, and 11 counts, though the
    // key and the name are written in another case and the lines end in CRLF. The inner quotes of
    // text aren't escaped, so the last quote on the line ends it. The line with @ sets the value
    // without a name, and a backslash carries the bytes of b over to the next line.
    ownHome.write("etc/zorv/10.reg",
                  "REGEDIT4\n\n[HKEY_LOCAL_MACHINE\\Software\\A]\n"
                  "\"text\"=\"C:\\\\a \"b\"\"\n@=\"own\"\n\"n\"=dword:0000000A\n"
                  "\"b\"=hex:01,02,\\\n  ff\n[HKEY_CURRENT_USER\\Software\\A]\n\"n\"=dword:1\n");
    ownHome.write("etc/zorv/20.reg",
                  "REGEDIT4\r\n[HKEY_LOCAL_MACHINE\\software\\a]\r\n\"N\"=dword:0000000b\r\n");
    setenv("XDG_CONFIG_DIRS", (ownHome.folder + "/etc").c_str(), 1);
    SettingsTree tree(newFolder("machine"));
    const KeyPath key{zr::Half::Machine, L"Software\\A"};
    EXPECT_EQ(tree.value(key, L"n")->number(), 11u);
    EXPECT_EQ(tree.value(key, L"")->text(), L"own");
    EXPECT_EQ(tree.value(key, L"text")->text(), L"C:\\a \"b\"");
    EXPECT_EQ(tree.value(key, L"b")->data, "\x01\x02\xff");
    // The machine's half can be read by the program but not written.
    EXPECT_EQ(tree.setValue(key, SettingsValue::ofNumber(L"n", 1)), Registry::Refused);
}

TEST(SettingsFile, KeepsWhatAKilledProgramWrote)
{
    const std::string folder = newFolder("killed");
    const pid_t program = fork();
    // The child kills itself right after the fiftieth write. No destructor runs and nothing can be
    // flushed, so the 50 found below must have been handed over by setValue itself. The parent
    // opens its tree after waitpid, when the writer is gone.
    if (program == 0) {
        SettingsTree tree(folder);
        for (int i = 1;; ++i) {
            tree.setValue(place, SettingsValue::ofNumber(L"count", i));
            if (i == 50)
                raise(SIGKILL);
        }
    }
    waitpid(program, nullptr, 0);
    SettingsTree tree(folder);
    EXPECT_EQ(number(tree, L"count"), 50);
    // A program that was killed must not make the file look damaged to the next one.
    EXPECT_TRUE(tree.takeNotice().empty());
}

TEST(SettingsFile, IsSharedByRunningPrograms)
{
    const std::string folder = newFolder("shared");
    SettingsTree one(folder);
    SettingsTree other(folder);
    // The two writers use different value names in one key, so both must end at 200 if no write
    // overwrites the other's. ASSERT_EQ leaves just this lambda, which is why the lambda returns
    // nothing.
    const auto count = [](SettingsTree& tree, const wchar_t* name) {
        for (int i = 1; i <= 200; ++i)
            ASSERT_EQ(tree.setValue(place, SettingsValue::ofNumber(name, i)), Registry::Done);
    };
    std::thread thread([&] { count(one, L"one"); });
    count(other, L"other");
    thread.join();
    one.removeKey({zr::Half::User, L"Software\\Gone"}, SettingsTree::Children::Remove);
    // A tree may answer from what it knows for a short while. The test asks that changes of the
    // other one show after this wait, not at once.
    std::this_thread::sleep_for(std::chrono::milliseconds(110));
    EXPECT_EQ(number(one, L"other"), 200);
    EXPECT_EQ(number(other, L"one"), 200);

    // The first tree has used this key and isn't told that it is gone. Its next write must make
    // the key again without bringing back the old values, hence the -1 for one.
    other.removeKey(place, SettingsTree::Children::Remove);
    EXPECT_EQ(one.setValue(place, SettingsValue::ofNumber(L"new", 1)), Registry::Done)
        << "a key that another program removed is made again";
    EXPECT_EQ(number(one, L"one"), -1);
}

TEST(SettingsFile, IsMovedAsideWhenItIsDamaged)
{
    const std::string folder = newFolder("damaged");
    // The stream is a temporary, so the file is complete and closed before the tree opens it.
    std::ofstream(folder + "/settings.db") << std::string(5000, 'x');
    SettingsTree tree(folder);
    EXPECT_EQ(tree.setValue(place, SettingsValue::ofNumber(L"n", 1)), Registry::Done);
    // The notice names the file that was moved aside and is handed out once; the second call finds
    // nothing. The value written meanwhile is in the new file, as another tree on the folder
    // shows.
    const ZrString notice = tree.takeNotice();
    EXPECT_NE(notice.find(L"settings.db.damaged-"), ZrString::npos) << notice.c_str();
    EXPECT_TRUE(tree.takeNotice().empty());
    SettingsTree again(folder);
    EXPECT_EQ(number(again, L"n"), 1);
}

TEST(SettingsFile, ThatCantBeWrittenLetsTheProgramRun)
{
    // A plain file stands where the folder should be. Nothing can be created below it, not even by
    // root, whom missing permissions wouldn't stop.
    std::ofstream(ownHome.folder + "/no folder");
    SettingsTree tree(ownHome.folder + "/no folder");
    EXPECT_EQ(tree.setValue(place, SettingsValue::ofNumber(L"n", 1)), Registry::Done);
    // Without a file, changes must still be undone in memory: the key is removed, the change is
    // given up, and the 1 is back.
    tree.beginChange();
    tree.removeKey(place, SettingsTree::Children::Remove);
    tree.endChange(false);
    EXPECT_EQ(number(tree, L"n"), 1);
    EXPECT_FALSE(tree.takeNotice().empty());
}

TEST(RegistryCalls, AnswerWithTheirNumbers)
{
    void* user = Registry::root(Registry::UserRoot);
    void* key = nullptr;
    unsigned disposition = 0;
    EXPECT_EQ(zrRegOpenKeyEx(user, L"Test", 0, Registry::Read, &key), Registry::Missing);
    EXPECT_EQ(key, nullptr);
    ASSERT_EQ(zrRegCreateKeyEx(user, L"Test", 0, nullptr, 0, 0x2001F, nullptr, &key, &disposition),
              Registry::Done);
    EXPECT_EQ(disposition, 1u);
    const wchar_t text[] = L"größer";
    ASSERT_EQ(zrRegSetValueEx(key, L"b", 0, Registry::Text, reinterpret_cast<const unsigned char*>(text),
                              sizeof text),
              Registry::Done);

    // Sizes are counted in bytes and include the closing zero. The text has 6 letters, so with it
    // 7 characters of 4 bytes, 28 in all. Without a buffer the call just tells the size.
    unsigned type = 0;
    unsigned size = 0;
    wchar_t buffer[20];
    EXPECT_EQ(zrRegQueryValueEx(key, L"B", nullptr, &type, nullptr, &size), Registry::Done);
    EXPECT_EQ(size, 4u * 7);
    // Room for two characters is too little. The failed call must put the needed size into the
    // same variable, or the second call would fail like the first.
    size = 8;
    EXPECT_EQ(zrRegGetValue(key, nullptr, L"b", 0xFFFF, &type, buffer, &size), Registry::TooSmall);
    EXPECT_EQ(zrRegGetValue(key, nullptr, L"b", 0xFFFF, &type, buffer, &size), Registry::Done);
    EXPECT_STREQ(buffer, text);

    void* sub = nullptr;
    zrRegCreateKeyEx(key, L"Sub", 0, nullptr, 0, Registry::Write, nullptr, &sub, nullptr);
    EXPECT_EQ(zrRegDeleteKey(user, L"Test"), Registry::Refused) << "it has keys below it";
    // Here the length counts characters: 20 fit, and 3 come back for Sub, without the closing
    // zero.
    unsigned length = 20;
    EXPECT_EQ(zrRegEnumKeyEx(key, 0, buffer, &length, nullptr, nullptr, nullptr, nullptr), Registry::Done);
    EXPECT_EQ(length, 3u);
    EXPECT_EQ(zrRegEnumKeyEx(key, 1, buffer, &length, nullptr, nullptr, nullptr, nullptr), Registry::NoMore);

    void* reader = nullptr;
    EXPECT_EQ(zrRegOpenKeyEx(user, L"Test", 0, Registry::Read, &reader), Registry::Done);
    EXPECT_EQ(zrRegDeleteValue(reader, L"b"), Registry::Refused);
    // The key below goes first, as Test can't be deleted before it. That a handle to it is still
    // open doesn't matter.
    EXPECT_EQ(zrRegDeleteKey(key, L"sub"), Registry::Done);
    EXPECT_EQ(zrRegCloseKey(key), Registry::Done);
    EXPECT_EQ(zrRegCloseKey(key), Registry::BadHandle);
    EXPECT_EQ(zrRegDeleteKey(user, L"Test"), Registry::Done);
    // The handle outlives its key: it is still valid, but what is asked through it is missing. It
    // has to be closed like the others.
    EXPECT_EQ(zrRegQueryValueEx(reader, L"b", nullptr, nullptr, nullptr, nullptr), Registry::Missing);
    zrRegCloseKey(reader);
    zrRegCloseKey(sub);
}

TEST(Environment, HoldsWhatTheProgramSetsOverWhatItWasStartedWith)
{
    setenv("ZRTEST", "outer", 1);
    EXPECT_STREQ(zrGetEnvString(L"ZRTEST"), L"outer");
    // The program's own value hides the one it was started with, and the environment of the
    // process stays as it was, as getenv shows.
    Settings::envVars().setString(L"ZRTEST", L"own");
    EXPECT_EQ(Settings::envVars().getString(L"ZRTEST", L""), L"own");
    EXPECT_STREQ(std::getenv("ZRTEST"), "outer");
    // No variable is named a, so %a stays as it is, and the percent sign after it may begin
    // %ZRTEST%. The last percent sign has no partner and stays too.
    EXPECT_EQ(Settings::expandEnvVars(L"%a%ZRTEST%/100%"), L"%aown/100%");
    EXPECT_EQ(zrGetEnvString(L"ZRMISSING"), nullptr);
}

TEST(Folders, OfTheUserAreMadeForTheUserAlone)
{
    const ZrString roaming = zrudGetSpecialFolder(zr::Folder::Roaming);
    EXPECT_TRUE(roaming.ends_with(L"XDG_DATA_HOME/zorv"));
    const std::filesystem::path folder = ownHome.folder + "/XDG_DATA_HOME/zorv";
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
    EXPECT_TRUE(std::filesystem::exists(folder / "AutoCorrectUserDb.pgp"));
    // The path needs more than five characters, so the call must fail rather than cut it short.
    wchar_t small[5];
    EXPECT_FALSE(zrudGetSpecialFolder(zr::Folder::Roaming, small, 5));
    EXPECT_FALSE(zrudGetSpecialFolder(99, small, 5));
}

TEST(SettingsFile, HoldsAllAfterTheEnd)
{
    const std::string folder = newFolder("closed"), copy = newFolder("copied");
    SettingsTree tree(folder);
    tree.setValue(place, SettingsValue::ofNumber(L"Before", 1));
    tree.close();
    // Writing after close() still works and must reach settings.db. That file alone is copied
    // while the tree still exists, so a value left in memory or in a file beside it would be
    // missing in the copy.
    tree.setValue(place, SettingsValue::ofNumber(L"Later", 2)); // whatever ends last
    EXPECT_EQ(number(tree, L"Before"), 1);
    std::filesystem::copy_file(folder + "/settings.db", copy + "/settings.db");
    SettingsTree copied(copy);
    EXPECT_EQ(number(copied, L"Before"), 1);
    EXPECT_EQ(number(copied, L"Later"), 2);
}
