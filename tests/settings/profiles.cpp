// Profiles travel in files and are copied; the one in use is never lost.
#include "modules/application/settings.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "settings/profile_files.h"
#include "settings/start_profile.h"
#include "settings/ZorvProfileManager.h"
#include "support/Drafting.h"
#include "support/own_home.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

// Each test finds Old filled with a text, a path and a number, while New and Third don't exist.
// The profile in use is another one, and a test that switches must go back to it, since the
// program keeps it from one test to the next.
class Profiles : public Drafting
{
protected:
    Profiles()
    {
        for (const wchar_t* name : {L"Old", L"New", L"Third"})
            Settings::write().roaming(L"Profiles").removeKey(name);
        Settings::Container general = of(L"Old");
        general.setString(L"Greeting", greeting);
        general.setString(L"TemplatePath", home + L"/templates");
        general.setUInt32(L"Size", 10);
        of(GetRegProfileName()).setUInt32(L"Size", 10); // a test before may have emptied it
    }
    // Opens the General section of any profile for writing, whether or not it is the one in use.
    static Settings::Container of(const wchar_t* profile)
    {
        return Settings::write().roaming(ZrString(L"Profiles\\") + profile + L"\\General");
    }

    // Quotes, a backslash before an n and a real line break: if escaping went wrong on the way to
    // the file or back, \new would turn into a line break and "ew".
    const ZrString greeting = L"say \"hi\" \\ C:\\new\nthen bye";
    const ZrString home = zr::fromUtf8(getenv("HOME"));
    const ZrString file = zr::fromUtf8(ownHome.folder + "/old.ARG");
    ZorvProfileManager& profiles = ZorvProfileManager::theOne();
};

TEST_F(Profiles, TravelInFilesWithOrWithoutTheirPaths)
{
    ASSERT_EQ(profiles.ProfileExport(L"Old", file), Zorv::eOk);
    const std::string text = ownHome.read("old.ARG");
    EXPECT_TRUE(text.starts_with("REGEDIT4\n\n[HKEY_CURRENT_USER\\Software\\")) << text.substr(0, 200);
    // Numbers are written as eight hexadecimal digits, so 10 becomes 0000000A.
    EXPECT_NE(text.find("\"Size\"=dword:0000000A\n"), text.npos);
    EXPECT_EQ(text.find("\"TemplatePath\"=\"" + zr::toUtf8(home)), text.npos)
        << "only this user has that folder";
    ZrString name;
    EXPECT_TRUE(ExtractProfileName(file, name));
    EXPECT_EQ(name, L"Old");

    // The order matters. The first round leaves a TemplatePath in New, and the second expects
    // none, so an import must replace the profile and not merge into it. With paths kept, the
    // folder comes back under this user's home although the file doesn't spell it out.
    for (const bool keepsPaths : {true, false}) {
        ASSERT_EQ(profiles.ProfileImport(L"New", file, L"from afar", keepsPaths), Zorv::eOk);
        EXPECT_EQ(of(L"New").getString(L"Greeting", L""), greeting);
        EXPECT_EQ(of(L"New").getUInt32(L"Size", 0), 10u);
        EXPECT_EQ(of(L"New").getString(L"TemplatePath", L"none"),
                  keepsPaths ? home + L"/templates" : L"none");
        // The description lies on the profile's own key, not in General.
        EXPECT_EQ(Settings::read().roaming(L"Profiles\\New").getString(L"", L""), L"from afar");
    }
}

TEST_F(Profiles, AreNotReplacedByWhatIsNone)
{
    const ZrString current = GetRegProfileName();
    EXPECT_EQ(profiles.ProfileExport(L"Nobody", file), Zorv::eKeyNotFound);
    EXPECT_EQ(profiles.ProfileExport(L"Old", file + L".txt"), Zorv::eBadFileName);
    EXPECT_EQ(profiles.ProfileDelete(current), Zorv::eInUse);
    // The target comes first in ProfileCopy: this would overwrite the current profile with Old.
    EXPECT_EQ(profiles.ProfileCopy(current, L"Old", L""), Zorv::eInUse);
    EXPECT_EQ(profiles.ProfileCopy(L"a/b", L"Old", L""), Zorv::eBadName);
    // The extension is fine here, but there is no such file.
    EXPECT_EQ(profiles.ProfileImport(L"Old", file + L".arg", L"", true), Zorv::eCannotOpenFile);
    const std::string header =
        "[HKEY_CURRENT_USER\\Software\\Quenlark\\Zorvexa\\R25.0\\Profiles\\Old\\General]\n";
    // No header, a key of another program, a number of two digits, and a text without its closing
    // quote. The last two go wrong after a valid header, so a file that fails late must not leave
    // Old half replaced.
    const std::string files[] = {
        "no profile\n", "REGEDIT4\n[HKEY_CURRENT_USER\\Software\\Others\\Profiles\\Old]\n",
        "REGEDIT4\n" + header + "\"Size\"=dword:12\n", "REGEDIT4\n" + header + "\"Greeting\"=\"half\n"};
    for (const std::string& text : files) {
        ownHome.write("old.ARG", text);
        EXPECT_EQ(profiles.ProfileImport(L"Old", file, L"", true), Zorv::eUnreadable) << text;
        EXPECT_EQ(of(L"Old").getString(L"Greeting", L""), greeting) << text;
    }
}

TEST_F(Profiles, AreCopiedRenamedResetAndChosen)
{
    // Writes down the notifications in the order they arrive, to be compared as one text at the
    // end.
    struct Listener : ZrApProfileManagerReactor {
        void currentProfileWillChange(const wchar_t* name) override
        {
            heard += ZrString(L"will ") + name + L";";
        }
        void currentProfileChanged(const wchar_t* name) override { heard += ZrString(L"is ") + name + L";"; }
        void profileReset(const wchar_t* name) override { heard += ZrString(L"reset ") + name + L";"; }
        ZrString heard;
    } listener;
    profiles.addReactor(&listener);
    const ZrString before = GetRegProfileName();
    EXPECT_EQ(profiles.ProfileCopy(L"New", L"Old", L"a copy"), Zorv::eOk);
    EXPECT_EQ(of(L"New").getString(L"Greeting", L""), greeting);
    EXPECT_EQ(profiles.ProfileSetCurrent(L"New"), Zorv::eOk);
    // The new name comes first here too. New is the current profile, so the program must go on
    // under the name Third.
    EXPECT_EQ(profiles.ProfileRename(L"Third", L"New", L"renamed"), Zorv::eOk);
    EXPECT_EQ(GetRegProfileName(), L"Third");
    EXPECT_FALSE(ProfileExists(L"New"));
    EXPECT_EQ(of(L"Third").getUInt32(L"Size", 0), 10u);
    EXPECT_EQ(profiles.ProfileReset(L"Old"), Zorv::eOk);
    EXPECT_EQ(of(L"Old").getString(L"Greeting", L"gone"), L"gone");
    // zredSwitchToProfile tells only that the profile has changed; the warning beforehand is sent
    // by its caller.
    zredSendProfileWillChangeNotification(before);
    EXPECT_EQ(zredSwitchToProfile(before, false), Zorv::eOk);
    EXPECT_EQ(zredSwitchToProfile(L"Nobody", false), Zorv::eKeyNotFound);
    EXPECT_EQ(GetRegProfileName(), before);
    // The listener lives on the stack, so it has to be taken out before the test returns.
    profiles.removeReactor(&listener);
    // Copying, renaming and the failed switch to Nobody add nothing to this text.
    EXPECT_EQ(listener.heard, L"will New;is New;reset Old;will " + before + L";is " + before + L";");
    ZrArray<ZrString> names;
    const int count = profiles.ProfileListNames(names);
    EXPECT_EQ(count, names.length());
    EXPECT_TRUE(names.contains(L"Third"));
    // Possible now that Third is no longer the current profile.
    EXPECT_EQ(zredDeleteProfile(L"Third"), Zorv::eOk);
    EXPECT_FALSE(ProfileExists(L"Third"));
}

TEST_F(Profiles, AreWrittenAndReadWhenAModuleWants)
{
    // Stands for a module that adds its own values just before the profile is saved.
    struct Palette : ZrApProfileManagerReactor {
        void currentProfileWillBeSaved(const wchar_t* name) override
        {
            of(name).setUInt32(L"PaletteWidth", 7);
        }
    } palette;
    const ZrString current = GetRegProfileName();
    profiles.addReactor(&palette);
    set(L"DELOBJ", 2);
    // A null name means the current profile.
    EXPECT_EQ(zredSaveProfileStorage(nullptr), Zorv::eOk);
    profiles.removeReactor(&palette);
    EXPECT_EQ(of(current).getUInt32(L"Delobj", 0), 2u);
    EXPECT_EQ(of(current).getUInt32(L"PaletteWidth", 0), 7u);
    // Changed behind the program's back: DELOBJ stays 2 until the profile is reloaded.
    of(current).setUInt32(L"Delobj", 1);
    EXPECT_EQ(zredReloadProfileStorage(current), Zorv::eOk);
    EXPECT_EQ(variable<int>(L"DELOBJ"), 1);
    EXPECT_EQ(zredSaveProfileStorage(L"Nobody"), Zorv::eKeyNotFound);
    EXPECT_EQ(zredReloadProfileStorage(L"Nobody"), Zorv::eKeyNotFound);
}

TEST_F(Profiles, BringTheHabitsOfDrawing)
{
    // For each variable, the first value goes with the copy New and the second with the profile
    // that was in use before.
    const std::pair<const wchar_t*, std::array<int, 2>> habits[] = {
        {L"OSMODE", {5, 33}}, {L"PICKSTYLE", {3, 0}}, {L"DELOBJ", {0, 2}},   {L"ATTREQ", {0, 1}},
        {L"COORDS", {2, 0}},  {L"DRAGMODE", {1, 2}},  {L"GRIPSIZE", {7, 9}},
    };
    const ZrString before = GetRegProfileName();
    const auto take = [&](std::size_t which) {
        for (const auto& [name, values] : habits)
            set(name, values[which]);
    };
    take(0);
    // Copied while the first values are in force, so New must hold OSMODE 5 although 33 is set
    // right afterwards.
    ASSERT_EQ(profiles.ProfileCopy(L"New", before, L""), Zorv::eOk);
    take(1);
    // Switching to New must not lose the second values: OSMODE reads 5 in the first round and 33
    // again in the second. Ending on the old profile also allows New to be deleted.
    for (const std::size_t which : {0, 1}) {
        ASSERT_EQ(profiles.ProfileSetCurrent(which ? before.c_str() : L"New"), Zorv::eOk);
        for (const auto& [name, values] : habits)
            EXPECT_EQ(variable<int>(name), values[which]) << zr::toUtf8(name);
    }
    EXPECT_EQ(profiles.ProfileDelete(L"New"), Zorv::eOk);
}
