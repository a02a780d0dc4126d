/*
 * Checks that the table of preferences, the values in prefs() and the stored profile agree. Each
 * Preferences test starts with an emptied profile and defaults in memory. Values then come in
 * through readedprefs, go out through writeedprefs, or pass one at a time by name through
 * getprefImp and setprefImp. editor() looks straight into storage, so a test can tell what was
 * saved from what is merely in memory.
 */
#include "pal/Settings.h"
#include "pal/settings_of_run.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"
#include "settings/start_profile.h"
#include "support/own_home.h"

namespace
{
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

class Preferences : public testing::Test
{
protected:
    // Runs anew before each test of the fixture, so nothing that an earlier one stored under Test
    // or left in the table carries over.
    Preferences()
    {
        SetValidRegTblFlag(false);
        Settings::Roots::setCurrentProfileName(L"Test");
        Settings::write().roaming(L"Profiles").removeKey(L"Test");
        Settings::write().roaming(L"").removeKey(L"FixedProfile");
        for (RegTblStruct& row : regtbl())
            setdefault(row);
    }

    static Settings::Container editor() { return Settings::write().currentProfile(L"Editor Configuration"); }
};

TEST_F(Preferences, HaveDefaultsInTheirRange)
{
    for (const RegTblStruct& row : regtbl()) {
        if (row.isText())
            continue;
        // A row without a lower limit is compared with itself and passes; the same goes for the
        // upper limit, where a negative maximum also counts as none.
        const long long least = row.flags & PreferenceFlag::Min ? row.minimum : numberOf(row);
        const bool hasGreatest = row.flags & PreferenceFlag::Max && row.maximum >= 0;
        EXPECT_GE(numberOf(row), least) << zr::toUtf8(row.key);
        EXPECT_LE(numberOf(row), hasGreatest ? row.maximum : numberOf(row)) << zr::toUtf8(row.key);
    }
    EXPECT_GT(prefs().PICKBOX, 0);
}

TEST_F(Preferences, MeasureAsTheUsersCountryDoes)
{
    const struct {
        const char *language, *measures;
        bool isMetric;
    } countries[] = {
        {"de_AT.UTF-8", "", true}, {"en_US.UTF-8", "", false}, {"en_US.UTF-8", "de_DE.UTF-8", true}};
    // LC_ALL would override both variables set below.
    unsetenv("LC_ALL");
    for (const auto& [language, measures, isMetric] : countries) {
        setenv("LANG", language, 1);
        setenv("LC_MEASUREMENT", measures, 1);
        // The defaults follow the environment at the moment setdefault runs, so they must be taken
        // again for each country.
        for (RegTblStruct& row : regtbl())
            setdefault(row);
        EXPECT_EQ(prefs().MEASUREINIT, isMetric);
        EXPECT_EQ(prefs().INSUNITSDEFSOURCE, isMetric ? 4 : 1);
    }
}

TEST_F(Preferences, TakeFromTheProfileOnlyWhatIsValid)
{
    // 600 is the last value accepted. The refused 601 comes right after a valid 0 and yet gives
    // 10, so a bad value brings back the default, not the value before it.
    const struct {
        unsigned stored;
        int value;
    } cases[] = {{600, 600}, {0, 0}, {601, 10}, {static_cast<unsigned>(-1), 10}};
    for (const auto& test : cases) {
        editor().setUInt32(L"AutomaticSaveMinutes", test.stored);
        readedprefs();
        EXPECT_EQ(prefs().SAVETIME, test.value) << test.stored;
    }
    editor().setUInt32(L"CmdInputHistoryMax", 0);
    editor().setString(L"AutomaticSaveMinutes", L"soon");
    readedprefs();
    SetRegOther();
    EXPECT_EQ(prefs().CMDINPUTHISTORYMAX, 20);
    EXPECT_EQ(prefs().SAVETIME, 10);
}

TEST_F(Preferences, LeaveInTheProfileWhatDiffersFromTheDefault)
{
    readedprefs();
    prefs().SAVETIME = 20;
    prefs().PICKBOX = 7;
    writeedprefs();
    EXPECT_EQ(editor().getUInt32(L"AutomaticSaveMinutes", 0), 20u);
    EXPECT_EQ(GetRegistryProfileInt(L"Editor Configuration", L"PickBox", 0, true), 7u);
    // 10 is the default, and writing it removes the entry instead of storing it.
    prefs().SAVETIME = 10;
    writeedprefs();
    EXPECT_FALSE(editor().exists(L"AutomaticSaveMinutes"));

    prefs().PICKBOX = 1;
    readedprefs();
    EXPECT_EQ(prefs().PICKBOX, 7);
}

// Two programs with one profile, and a run that wants something for itself.
TEST_F(Preferences, LeaveAloneWhatWasNotChangedHere)
{
    readedprefs();
    // SAVETIME is still 10 in memory and was not changed since reading, so writeedprefs must not
    // put that 10 over the 25.
    editor().setUInt32(L"AutomaticSaveMinutes", 25); // by another program
    prefs().ZOOMFACTOR = 40;
    {
        // What is reported by UpdatePreferences while this object lives stays out of the profile,
        // even though writeedprefs runs after its end.
        const Settings::ForThisRun thisRun;
        prefs().MBUTTONPAN = 0;
        UpdatePreferences(&prefs().MBUTTONPAN);
    }
    writeedprefs();
    EXPECT_EQ(editor().getUInt32(L"AutomaticSaveMinutes", 0), 25u);
    EXPECT_EQ(editor().getUInt32(L"ZoomFactor", 0), 40u);
    EXPECT_FALSE(editor().exists(L"MiddleButtonPan"));
    EXPECT_EQ(prefs().MBUTTONPAN, 0);
}

TEST_F(Preferences, AnswerToTheirNamesBeforeAndAfterTheyAreLoaded)
{
    const auto text = [](const wchar_t* name) {
        // The question mark would show up if the call succeeded without filling the buffer.
        wchar_t buffer[40] = L"?";
        int size = 40;
        return getprefImp(name, kRegText, &size, buffer) ? ZrString(buffer) : ZrString(L"unknown");
    };
    EXPECT_EQ(text(L"AutomaticSaveMinutes"), L"10");
    // Before the table is flagged as valid, a name is answered from storage, and prefs() keeps its
    // 10.
    editor().setUInt32(L"AutomaticSaveMinutes", 20);
    EXPECT_EQ(text(L"AutomaticSaveMinutes"), L"20");
    EXPECT_EQ(prefs().SAVETIME, 10);

    // From here on, setting by name changes prefs() too.
    SetValidRegTblFlag(true);
    EXPECT_TRUE(setprefImp(L"Editor Configuration\\AutomaticSaveMinutes", kRegText, 0, L"30", true));
    EXPECT_EQ(prefs().SAVETIME, 30);
    const short minutes = 40;
    EXPECT_TRUE(setprefImp(L"AutomaticSaveMinutes", kRegInt16, 2, &minutes, true));
    EXPECT_EQ(text(L"AutomaticSaveMinutes"), L"40");
    EXPECT_EQ(editor().getUInt32(L"AutomaticSaveMinutes", 0), 40u);

    // The same name has its own colour under each prefix: 0x007DFA is answered as 32250.
    EXPECT_EQ(text(L"Light\\Model glyphs color"), ZrString::format(L"%d", 0x007DFA));
    EXPECT_EQ(text(L"Camera\\Model glyphs color"), ZrString::format(L"%d", 0x9C6630));
    EXPECT_EQ(text(L"Camera\\"), L"unknown");
    EXPECT_EQ(text(L"NoSuchThing"), L"unknown");
}

TEST(ProfileNames, CantLeaveTheProfilesFolder)
{
    // An empty name passes, and 150 characters are the most allowed; 151 are refused below.
    for (const ZrString& name : {ZrString(L"a<b>"), ZrString(), ZrString(L"Büro"), ZrString(150, L'x')})
        EXPECT_TRUE(ValidProfileName(name)) << zr::toUtf8(name);
    for (const ZrString& name :
         {ZrString(L"a/b"), ZrString(L"a\\b"), ZrString(L".."), ZrString(L"."), ZrString(L"a:b"),
          ZrString(L"a\tb"), ZrString(L"what?"), ZrString(151, L'x')})
        EXPECT_FALSE(ValidProfileName(name)) << zr::toUtf8(name);
}

} // namespace
