// The configuration file: what is kept in it, how it reads, and what happens to one that can't be used.
#include <filesystem>
#include <fstream>

#include "modules/application/settings.h"
#include "runtime/utf8.h"
#include "settings/configuration_file.h"
#include "settings/configuration_sections.h"
#include "settings/configuration_start.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "settings/value_text.h"
#include "support/Drafting.h"

namespace
{

// Checks the configuration at three levels: single values turned into text and back, whole texts
// read into keys and written again, and settings changed through the program's own calls. The
// ConfigurationText tests work on strings and keys in memory. In the Configuration tests, changes
// made with setcfgvar() or rwritcfg() reach the file through closecfg() or are dropped by
// endcfg(false), so closecfg() has to come before a look at the file.
std::string rewritten(const char* text)
{
    ConfigurationKey root;
    EXPECT_TRUE(readConfiguration(zr::fromUtf8(text), root));
    return zr::toUtf8(textOfConfiguration(root));
}

std::string path()
{
    return zr::toUtf8(GetCfgFullPathname());
}

// A file that can't be opened reads as an empty string, so a search for expected text fails on it.
std::string fileText(const std::string& name = path())
{
    std::ifstream file(name);
    return {std::istreambuf_iterator<char>(file), {}};
}

} // namespace

TEST(ConfigurationText, NumbersAndBytesComeBackExactly)
{
    // The form depends on the value: 4096 is written in hexadecimal, its neighbour 4097 in
    // decimal. -4096 appears as its 32-bit pattern and must still come back negative.
    const std::pair<ConfigurationData, const wchar_t*> cases[] = {
        {-1, L"-1"},       {0, L"0"},       {4095, L"0xFFF"},
        {4096, L"0x1000"}, {4097, L"4097"}, {-4096, L"0xFFFFF000"},
        {0.1, L"0.1"},     {-1.5, L"-1.5"}, {3.0, L"3"}};
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(textOfValue(value), text);
        ConfigurationData back;
        // The second argument tells which kind of value to read: "3" has to come back as the
        // double 3.0.
        EXPECT_TRUE(valueFromText(text, value, back) && back == value) << zr::toUtf8(text);
    }
    // The texts of these numbers have a second part after a space, which the edited text below
    // keeps while its digits become 7.
    for (const double number : {1000000.0, 1.0 / 3, -1e300}) {
        const ZrString text = textOfValue(number);
        ConfigurationData back;
        EXPECT_TRUE(valueFromText(text, 0.0, back) && back == ConfigurationData(number)) << zr::toUtf8(text);
        // Changed by hand: the bytes behind it don't count any more.
        EXPECT_TRUE(valueFromText(L"7" + text.substr(text.find(L' ')), 0.0, back) &&
                    back == ConfigurationData(7.0));
    }
    const ConfigurationBytes bytes{1, 2, 3, 250, 5, 6, 7, 8};
    ZrString text = textOfValue(bytes);
    EXPECT_EQ(text.size(), 14);
    ConfigurationData back;
    EXPECT_TRUE(valueFromText(text, ConfigurationBytes(), back) && back == ConfigurationData(bytes));
    EXPECT_FALSE(valueFromText(L"!" + text.substr(1), ConfigurationBytes(), back));
    // The whole text must be a number: a trailing blank, no text at all and a letter after the
    // digit are each refused.
    EXPECT_FALSE(valueFromText(L"12 ", 0, back) || valueFromText(L"", 0, back) ||
                 valueFromText(L"1x", 0.0, back));
}

TEST(ConfigurationText, KeepsWhatPeopleWroteInIt)
{
    const char* const text = "; top\n\n[A/B]\nname=\" x \"\n; remark\nempty=\n\n[C]\n";
    // Remarks, blank lines, an empty value and a section without entries all survive. The quotes
    // stay because they guard the blanks around x.
    EXPECT_EQ(rewritten(text), text);
    // Spacing, the doubled slash, the line ends and quotes that guard nothing are brought to one
    // form.
    EXPECT_EQ(rewritten("[ a // b ]\r\n  x = '1' \r\n"), "[a/b]\nx=1\n");

    // Read again it follows the file.
    ConfigurationKey root;
    root.make(L"Old").set(L"x", 1);
    root.make(L"Kept").set(L"n", 1);
    EXPECT_TRUE(readConfiguration(L"[Kept]\nn=5\nn2=5\n; remark\n", root));
    // A second reading of the same text must not double the remark or the entries.
    EXPECT_TRUE(readConfiguration(L"[Kept]\nn=5\nn2=5\n; remark\n", root));
    EXPECT_FALSE(root.find(L"Old"));
    // Names are found whatever their case, and n is still a number, as it was before the reading.
    EXPECT_EQ(*root.find(L"kept")->data(L"N"), ConfigurationData(5));
    EXPECT_EQ(textOfConfiguration(root), L"[Kept]\nn=5\nn2=5\n; remark\n");

    // No text can begin a line of its own.
    ConfigurationKey other;
    // Line breaks inside a value become blanks. Otherwise "[Evil]" would open a section when the
    // file is read again.
    other.make(L"K").set(L"v", ZrString(L"1\n[Evil]\nx=2"));
    EXPECT_EQ(textOfConfiguration(other), L"[K]\nv=1 [Evil] x=2\n");
}

class Configuration : public Drafting
{
};

TEST_F(Configuration, KeepsSettingsOfApplicationsAndTheTablet)
{
    ZrString text;
    EXPECT_EQ(setcfgvar(L"AppData/Maker/Size", L"3"), 0);
    EXPECT_EQ(getcfgvar(L"appdata/maker/SIZE", text), 0);
    EXPECT_EQ(text, L"3");
    // A path needs a known root, no empty parts and a name at its end. Brackets and line breaks
    // are refused as well: an entry called "[1" would look like the start of a section.
    for (const wchar_t* wrong : {L"AppData", L"AppData/", L"/AppData/x", L"AppData//x", L"AppData/ x",
                                 L"AppData/[1", L"AppData/a]b/x", L"AppData/a\n/x", L"Other/x", L""})
        EXPECT_EQ(setcfgvar(wrong, L"1"), -1) << zr::toUtf8(wrong);

    TabletRecord tablet;
    tablet.dragIntervals[0] = 7;
    tablet.areas[2].width = 5;
    tablet.areas[2].cosine = 0.1234567890123;
    rwritcfg(ConfigurationSection::Editor, &tablet);
    closecfg();
    // Writing the same record again must not count as a change.
    rwritcfg(ConfigurationSection::Editor, &tablet);
    EXPECT_FALSE(configuration().isChanged());
    const std::string file = fileText();
    EXPECT_EQ(file.find("; Configuration for "), 0);
    EXPECT_NE(file.find("\n[AppData/Maker]\nSize=3\n"), std::string::npos);
    // The array counts from 0 and the file from 1, so areas[2] is TabletMenuArea3.
    EXPECT_NE(file.find("\n[Editor/TabletMenuArea3]\nMenuAreaWidth=5\n"), std::string::npos);
    // An area that was left as it was created takes up no room in the file.
    EXPECT_EQ(file.find("TabletMenuArea1"), std::string::npos);

    // Dropped changes, and values out of their range.
    setcfgvar(L"AppData/Maker/Size", L"4");
    setcfgvar(L"CfgData/Editor/DraggingSamplingInterval_1", L"-5");
    rreadcfg(ConfigurationSection::Editor, &tablet);
    // The -5 is neither passed on nor replaced by the earlier 7; 5000 takes its place.
    EXPECT_EQ(tablet.dragIntervals[0], 5000);
    // Goes back to what closecfg() stored: Size is 3 again and the interval 7.
    endcfg(false);
    EXPECT_TRUE(getcfgvar(L"AppData/Maker/Size", text) == 0 && text == L"3");
    rreadcfg(ConfigurationSection::Editor, &tablet);
    EXPECT_EQ(tablet.dragIntervals[0], 7);
    EXPECT_EQ(tablet.areas[2].cosine, 0.1234567890123);
    // An empty value removes the entry, so asking for it afterwards fails.
    EXPECT_EQ(setcfgvar(L"AppData/Maker/Size", L""), 0);
    EXPECT_EQ(getcfgvar(L"AppData/Maker/Size", text), -1);
}

TEST_F(Configuration, KeepsWhatOtherProgramsWroteMeanwhile)
{
    setcfgvar(L"AppData/Maker/Size", L"3");
    setcfgvar(L"AppData/Maker/Gone", L"1");
    closecfg();
    std::string text = fileText();
    const std::string size = "Size=3\n";
    // Opening the stream empties the file, so its text had to be read before. The stream closes at
    // the end of this statement, which puts the new text in place before closecfg() runs.
    std::ofstream(path()) << text.replace(text.find(size), size.size(), "Size=4\nColor=5\n");
    setcfgvar(L"AppData/Maker/Width", L"6");
    setcfgvar(L"AppData/Maker/Gone", L"");
    // Joins both sides entry by entry: Size and Color come from the file, Width from here, and
    // Gone goes although the file still has it.
    closecfg();
    for (const auto& [name, value] : {std::pair{L"Size", L"4"}, {L"Color", L"5"}, {L"Width", L"6"}}) {
        ZrString kept;
        EXPECT_EQ(getcfgvar(L"AppData/Maker/" + ZrString(name), kept), 0);
        EXPECT_EQ(kept, value);
    }
    EXPECT_EQ(fileText().find("Gone"), std::string::npos);
    for (const wchar_t* const name : {L"Size", L"Color", L"Width"})
        setcfgvar(L"AppData/Maker/" + ZrString(name), L"");
    // Without this the removals would not be stored, and the entries would stay in the file.
    closecfg();
}

TEST_F(Configuration, ReplacesAFileThatItCantUse)
{
    setcfgvar(L"AppData/Maker/Size", L"3");
    closecfg();
    const std::string backup = path().substr(0, path().rfind('.')) + ".bak";
    const std::string good = fileText();
    // Each case starts from a fresh copy of the good text, so it differs from it in one place.
    const auto changed = [&](const std::string& from, const std::string& to) {
        std::string text = good;
        return text.replace(text.find(from), from.size(), to);
    };
    const std::string cases[] = {changed("FileVersion=8", "FileVersion=7"),
                                 changed("; Configuration for", "; For"),
                                 changed("Platform=", "Platform=Other")};
    for (const std::string& text : cases) {
        std::ofstream(path()) << text;
        AssureCfgFileExists(false);
        // The refused file is kept whole under the .bak name, where each round replaces the one
        // before.
        EXPECT_EQ(fileText(backup), text);
        const std::string now = fileText();
        EXPECT_NE(now.find("MenuName=Current System Pointing Device\nPathName=internal\n"),
                  std::string::npos);
        EXPECT_NE(now.find("Link=0\n"), std::string::npos);
        EXPECT_NE(now.find("\n[AppData/Maker]\nSize=3\n"), std::string::npos); // not ours to lose
    }
    const auto made = fileText();
    // The file just made is usable, so a second call must leave it exactly as it is.
    AssureCfgFileExists(false);
    EXPECT_EQ(fileText(), made);
    expect(L"message", 1);
    AssureCfgFileExists(true);
}

TEST_F(Configuration, AsksTheEnvironmentOnce)
{
    setenv("ZORVTESTSETTING", "one", 1);
    EXPECT_STREQ(egetenv(L"ZORVTESTSETTING"), L"one");
    // The last argument lets setenv() replace the value. The change is real, but egetenv() keeps
    // its first answer, so the name must be one that nothing asked for earlier.
    setenv("ZORVTESTSETTING", "two", 1);
    EXPECT_STREQ(egetenv(L"ZORVTESTSETTING"), L"one");
    // An unknown name gives an empty string, not a null pointer.
    EXPECT_STREQ(egetenv(L"ZORVNOSUCHSETTING"), L"");
    ZrString text;
    EXPECT_EQ(getcfgvar(L"EnvVars/ZORVCFG", text), 0);
}

TEST_F(Configuration, ProgramSaysWhichOneItIs)
{
    const std::string text = zr::toUtf8(banner(true));
    // Position 0 means that the text begins with the name, blanks included.
    EXPECT_EQ(text.find("     Z O R V E X A (R)\nCopyright 2024 "), 0);
    EXPECT_EQ(banner(false), L"");
    EXPECT_TRUE(hasSaid(text));
}
