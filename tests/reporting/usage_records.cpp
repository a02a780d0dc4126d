/*
 * Checks the ways in which the program tells of its use: attributes turned into texts, events for
 * a registered client and lines in a usage file. Typed commands and clicks drive the last two. The
 * client collects events in order and the checks address them by number, so the list is cleared
 * wherever counting has to begin at 0 again.
 */
#include "support/Drafting.h"

#include "pal/messages.h"
#include "pal/Telemetry.h"
#include "reporting/usage_client.h"
#include "reporting/usage_file.h"
#include "reporting/usage_record.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/utf8.h"
#include "settings/small_services.h"

#include <fstream>

TEST(UsageRecords, KeepNumbersAndAnswersAsTexts)
{
    // Overriding one addAttribute hides the base's overloads for numbers and answers, so the using
    // declaration brings them back. They turn their value into a text and pass it to the override,
    // which collects it.
    struct Waypoint : ZrEdTally::ZrWaypoint {
        using ZrWaypoint::addAttribute;
        void addAttribute(const wchar_t* name, const wchar_t* value) override
        {
            texts += ZrString(name) + L"=" + value + L";";
        }
        ZrString texts;
    } waypoint;
    waypoint.addAttribute(L"zoom", 1.5);
    waypoint.addAttribute(L"none", 0.0);
    waypoint.addAttribute(L"plots", true);
    waypoint.addAttribute(L"saves", false);
    EXPECT_EQ(waypoint.texts, L"zoom=1.500000e+00;none=0.000000e+00;plots=True;saves=False;");
}

namespace
{
// Registers itself for as long as it lives. The destructor must take it back, as the program would
// otherwise keep a pointer to a dead local.
struct Counter : ZrTallyUtil {
    Counter() { zredRegisterZrTALLY(this); }
    ~Counter() override { zredRegisterZrTALLY(nullptr); }
    bool isOperational() override { return isWanted; }
    void sendEvent(const Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent& event, Text) override
    {
        events.push_back(event);
    }
    // A missing property gives a dash, which keeps it apart from an empty one. A number beyond the
    // last event throws, which fails the test instead of reading past the end.
    std::wstring told(std::size_t number, const wchar_t* property) const
    {
        const auto& properties = events.at(number).properties;
        const auto found = properties.find(property);
        return found == properties.end() ? L"-" : found->second;
    }
    std::wstring names() const // of commands and gestures
    {
        std::wstring all;
        for (std::size_t i = 0; i < events.size(); ++i)
            all += (i ? L", " : L"") + told(i, L"Command Name");
        return all;
    }
    bool isWanted = true;
    std::vector<Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent> events;
};
} // namespace

TEST_F(Drafting, TellsAnInstalledClientHowCommandsWereUsed)
{
    Counter counter;
    type("LINE 0,0 1,0\n");
    click({400, 300});
    type("\n");
    // One event for the start of the command and one for each of the two segments: the first end
    // is typed, the second clicked.
    ASSERT_EQ(counter.events.size(), 3u);
    EXPECT_EQ(counter.events[0].name, L"Canvas Command Start");
    EXPECT_EQ(counter.told(0, L"Component Type"), L"Draw");
    EXPECT_EQ(counter.told(0, L"Start Point Selection Type"), L"Keyboard");
    EXPECT_EQ(counter.told(0, L"State"), L"-"); // not asked for
    EXPECT_EQ(counter.told(1, L"End Point Selection Type"), L"Keyboard");
    EXPECT_EQ(counter.told(2, L"End Point Selection Type"), L"Other");
    EXPECT_EQ(counter.told(2, L"Sticky Action Count"), L"1");
    type("CIRCLE 5,5 1\n");
    counter.events.clear();
    type("MOVE ALL \n0,0\n1,0\n");
    EXPECT_EQ(counter.names(), L"Select, Select Finish, Move, Move");
    EXPECT_EQ(counter.told(0, L"Selection Type"), L"Other");
    // The two lines and the circle make 3 objects of mixed type.
    EXPECT_EQ(counter.told(3, L"Objects Total Selected Count"), L"3");
    EXPECT_EQ(counter.told(3, L"Object Type"), L"Mixed");
    type("U\n");
    // The four events of MOVE are still in the list, so the undo is number 4.
    EXPECT_EQ(counter.told(4, L"Undo Command Name"), L"Move");
    counter.events.clear();
    type("MEASUREGEOM Distance\n0,0\n1,0\nX\nPLINE 0,9 2,9 \nPLINE 1,8 1,10 \nTRIM \n0.2,9 \nERASE L \n");
    EXPECT_EQ(counter.events[0].name, L"Measurement Tools Command Success");
    // Not every command tells as much as another: MOVE gave its name twice above, PLINE gives it
    // once for each run.
    EXPECT_EQ(counter.names(),
              L"Distance, PLINE, PLINE, Select, Select Finish, TRIM, Select, Select Finish, Erase");
    counter.events.clear();
    click({400, 300}); // picks the second line, whose end it is
    // The line is selected by now, so a click on the same spot takes hold of the grip at its end,
    // and the click after the move sets it down.
    click({400, 300});
    move({500, 300});
    click({500, 300});
    EXPECT_EQ(counter.names(), L"Select, Select Grip, Move Grip");
    EXPECT_EQ(counter.told(0, L"Selection Type"), L"Single Pick");
    EXPECT_EQ(counter.told(2, L"Grip Type"), L"Stretch");
    key(zr::Key::Escape);
    type("CHPROP ALL \nLA\n0\n\n");
    EXPECT_EQ(counter.told(counter.events.size() - 1, L"Component Name"), L"Layer");
    type("-PAN 1,0 \n");
    EXPECT_EQ(counter.told(counter.events.size() - 1, L"Action Count In Session"), L"1");
    // Cut to a known length, so that a single further event would show.
    counter.events.resize(3);
    counter.isWanted = false;
    type("LINE 0,0 1,0 \n");
    EXPECT_EQ(counter.events.size(), 3u);
}

TEST_F(Drafting, KeepsAFileOfItsUseUnlessTheUserObjects)
{
    const std::string path = zr::toUtf8(usageFile());
    // Opens the file anew at each call and so sees what was written since.
    const auto written = [&] {
        std::ifstream file(path);
        return std::string(std::istreambuf_iterator(file), {});
    };
    // A file of this length is put aside at the next start, which is why no dash may be left in
    // it.
    std::ofstream(path) << std::string(1'000'001, '-');
    startUsageFile();
    type("LINE 0,0 1,0 \n");
    // A record takes one line, so the line break within the value becomes a space.
    UsageRecord(L"Opened", L"").add(L"Name", L"two\nlines");
    zredLogNonFatalErrorHelperEx(L"source", 7, {L"reason"});
    // The file is read only after it has been ended, when the records are all in it.
    endUsageFile();
    const std::string text = written();
    const auto has = [&](const char* part) { return text.find(part) != std::string::npos; };
    EXPECT_TRUE(has(" Canvas Command Start; Command Name: LINE;")) << text;
    EXPECT_TRUE(has(" Opened; Name: two lines\n")) << text;
    EXPECT_TRUE(has(" Error 7 in source; Text: reason\n")) << text;
    EXPECT_FALSE(has("---")) << "old records go to a file of their own";

    asetenv(L"ZORVUSAGE", L"0");
    startUsageFile();
    type("LINE 0,0 1,0 \n");
    // With the variable at 0 neither the start nor the command may change the file by a single
    // character.
    EXPECT_EQ(written(), text);
    // The environment belongs to the whole process, so later tests would find the records switched
    // off.
    asetenv(L"ZORVUSAGE", L"1");
}
