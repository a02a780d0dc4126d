// Watching system variables for the user, over the real ones.
#include "variables/variable_monitor.h"

#include "modules/variables/sysvar_records.h"
#include "pal/Settings.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "support/Drafting.h"
#include "variables/variable_reset.h"

using namespace Quenlark::Zorvexa::PAL;
using Register = ZrEdSysvarMonitorRegister;

namespace
{
// Gives each test a running monitor for which nothing differs yet, whatever earlier tests have
// left in the profile or in the variables.
class Monitoring : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // The monitor reads its list from this key when it is built. Without it the monitor starts
        // with its own eight variables.
        Settings::write().currentProfile(L"").removeKey(L"SysvarMonitor");
        set(L"SYSMON", 1);
        set(L"PICKADD", 2);
        Register::constructSysvarMonitor();
        for (auto& [name, variable] : monitor()) { // some are set for tests
            // The preferred value is copied from the current one, so that has to be brought up to
            // date first.
            variable.syncCurrentValue();
            variable.setPreferedValue(variable.currentValue());
        }
        // Registered last, so the preparation above isn't counted. The monitor gets the member
        // itself, which therefore has to outlive it.
        regSysvarMonitorAction(counter);
    }
    void TearDown() override
    {
        // The monitor goes first, while the drawing and the counter still exist.
        Register::destroySysvarMonitor();
        Drafting::TearDown();
    }

    // Needs a monitor: after destroySysvarMonitor, call this only when constructSysvarMonitor or
    // the SYSVARMONITOR command has made a new one.
    static ZrSysvarMonitor& monitor() { return *Register::sysvarMonitor(); }
    // Takes the present value for its type, then replaces its content with the preferred text in
    // stored form. The variable itself isn't touched.
    static ZrMonitoredSysvar watched(const wchar_t* name, const wchar_t* preferred)
    {
        IZrSysvarMonitorBoundaryToCore& core = monitor().core();
        ZrMonitoredSysvarValue value = core.getVar(name);
        value.setFromStoredString(preferred);
        return {name, value, core};
    }

    struct Counter final : IZrSysvarMonitorAction {
        void onOperationEnded(IZrSysvarMonitor&) override { ++runs; }
        int runs = 0;
    } counter;
};
} // namespace

TEST_F(Monitoring, TellsAtTheEndOfACommandWhatHasChanged)
{
    EXPECT_EQ(std::distance(monitor().begin(), monitor().end()), 8);
    EXPECT_EQ(monitor().differenceNumber(), 0);
    type("PICKADD 1\n");
    EXPECT_TRUE(hasSaid("one differs"));
    type("HIGHLIGHT 0\n");
    EXPECT_TRUE(hasSaid("2 differ"));
    EXPECT_EQ(ZrRxVariablesDictionary::getInt16(L"*SYSVARMONITORDIFNUMBER"), 2);
    const int before = counter.runs;
    // The quote runs PICKADD inside LINE. Its end doesn't count as the end of the operation; that
    // comes when LINE is finished below.
    type("LINE 0,0 'PICKADD 0\n"); // all inside one command
    EXPECT_EQ(counter.runs, before);
    type("1,0 \n");
    EXPECT_GT(counter.runs, before);
    const int after = counter.runs;
    // From here on the end of POINT is passed over, so the counter stands still.
    Register::regIgnorableCommand(L"POINT");
    type("POINT 1,1\n");
    EXPECT_EQ(counter.runs, after);
    // Inside a command a change alone causes no run. The pair markTestBegin and markTestEnd stands
    // for an end of its own and causes exactly one.
    inCommand([&] { // as tests of modules do that run inside a command
        const int inside = counter.runs;
        set(L"PICKADD", 1);
        EXPECT_EQ(counter.runs, inside);
        monitor().markTestBegin();
        set(L"PICKADD", 0);
        monitor().markTestEnd();
        EXPECT_EQ(counter.runs, inside + 1);
    });
    monitor().resetMonitoredSysvar(L"PICKADD");
    EXPECT_EQ(variable<int>(L"PICKADD"), 2);
    // HIGHLIGHT is the last that differs, so setting it back brings the message that all is well.
    monitor().resetMonitoredSysvar(L"HIGHLIGHT");
    EXPECT_TRUE(hasSaid("preferred values again"));

    set(L"SYSMON", 0);
    type("PICKADD 1\n");
    // With SYSMON 0 the change to PICKADD isn't noticed.
    EXPECT_EQ(monitor().differenceNumber(), 0);
    // Turns off the balloon but leaves the monitor itself on, even coming from SYSMON 0. The
    // PICKADD set in the meantime is then found and counted.
    monitor().disableBalloonAlert();
    EXPECT_TRUE(monitor().isEnabled());
    EXPECT_EQ(monitor().differenceNumber(), 1);
}

TEST_F(Monitoring, SetsBackWhatDiffersWhenAsked)
{
    // N only reports what differs and changes nothing.
    type("PICKADD 1\nSYSVARMONITOR N\n");
    EXPECT_TRUE(hasSaid("is 1, and should be 2"));
    EXPECT_EQ(variable<int>(L"PICKADD"), 1);
    Register::destroySysvarMonitor(); // the command starts it where nobody else has
    type("SYSVARMONITOR Y\n");
    EXPECT_EQ(variable<int>(L"PICKADD"), 2);
    EXPECT_EQ(monitor().differenceNumber(), 0);
}

TEST_F(Drafting, TheStatusLineShowsNoMoreThanFiveAndABalloonWhenTheyGrow)
{
    // Stands in for the core, so that the number of differing variables can be chosen freely.
    struct Store final : IZrSysvarMonitorBoundaryToCore {
        short getSYSMON() const override { return 2; }
        bool setSYSMON(short) override { return false; }
        ZrMonitoredSysvarValue getVar(const ZrString& name) const override
        {
            ZrMonitoredSysvarValue value(VariableType::Short);
            // Everything is preferred at 0, and the first names of the alphabet answer 1: with
            // different = 3 these are A, B and C.
            value.setFromStoredString(name[0] - L'A' < different ? L"1" : L"0");
            return value;
        }
        bool setVar(const ZrString&, const ZrMonitoredSysvarValue&) override { return false; }
        std::optional<ZrRxVariable::Range> getRange(const ZrString&) const override { return {}; }
        std::vector<ZrMonitoredSysvar> getAllSysvars() override { return {}; }
        bool isInputBufferEmpty() const override { return true; }
        int different = 0;
    } store;
    ZrSysvarMonitor monitor(store);
    monitor.readMonitoredSysvars(
        {{L"A", L"0"}, {L"B", L"0"}, {L"C", L"0"}, {L"D", L"0"}, {L"E", L"0"}, {L"F", L"0"}, {L"G", L"0"}});
    ZrSysvarMonitorActionUIStatusUpdate status;
    monitor.regAction(status);
    // The balloon follows the number shown, not the true one. From 6 to 7 the line stays at 5 and
    // nothing is told; from 3 to 4 it grows, and the balloon comes again.
    const struct {
        int number, shown;
        bool isTold;
    } steps[] = {{6, 5, true}, {7, 5, false}, {3, 3, false}, {4, 4, true}, {0, 0, false}};
    for (const auto& step : steps) {
        // Cleared before each step, or a balloon from an earlier one would pass for a new one.
        ZrRxVariablesDictionary::setInt16(L"*SYSVARMONITORSHOWBUBBLE", 0);
        store.different = step.number;
        // Only A is named, yet the number covers all seven.
        monitor.onSysvarChanged(L"A");
        EXPECT_EQ(ZrRxVariablesDictionary::getInt16(L"*SYSVARMONITORDIFNUMBER"), step.shown) << step.number;
        EXPECT_EQ(ZrRxVariablesDictionary::getBool(L"*SYSVARMONITORSHOWBUBBLE"), step.isTold) << step.number;
    }
}

TEST_F(Monitoring, KeepsWhatIsWatchedInTheProfile)
{
    monitor().removeMonitoredSysvar(L"SDI");
    monitor().addMonitoredSysvar(watched(L"TEXTSIZE", L"0.5"));
    Register::destroySysvarMonitor();
    const Settings::Container profile = Settings::read().currentProfile(L"SysvarMonitor");
    // Stored with many decimals, whatever precision the user has set for display.
    EXPECT_EQ(profile.getString(L"TEXTSIZE", L""), L"0.500000000000000000");
    EXPECT_FALSE(profile.exists(L"SDI"));
    // As if edited by hand: blanks round the name, and a number where the monitor itself writes
    // text. Both must be understood.
    Settings::write().currentProfile(L"SysvarMonitor").setUInt32(L" PICKBOX ", 7);
    Settings::write().currentProfile(L"SysvarMonitor").setString(L"NOSUCHNAME", L"x");
    Register::constructSysvarMonitor();
    ASSERT_TRUE(monitor().isSysvarMonitored(L"PICKBOX"));
    EXPECT_EQ(monitor().findMonitoredSysvar(L"PICKBOX")->prefered_value().toString(), L"7");
    const ZrMonitoredSysvar limited = watched(L"PICKADD", L"2");
    // The limits come with the value from the core: PICKADD allows 3 but not 4.
    EXPECT_TRUE(limited.isValidValue(watched(L"PICKADD", L"3").prefered_value()));
    EXPECT_FALSE(limited.isValidValue(watched(L"PICKADD", L"4").prefered_value()));
    // TEXTSIZE is preferred at 0.5 and differs until it is set to that, so the number drops by
    // one.
    const int different = monitor().differenceNumber();
    set(L"TEXTSIZE", 0.5);
    EXPECT_EQ(monitor().differenceNumber(), different - 1);
    // Eight at first, less SDI, plus TEXTSIZE, PICKBOX and NOSUCHNAME: 10.
    EXPECT_EQ(monitor().writeMonitoredSysvars().size(), 10u) << "unknown names stay for modules that return";
}

TEST_F(Monitoring, WritesAndReadsValuesAsUsersDo)
{
    set(L"LUPREC", 2);
    set(L"AUPREC", 2);
    set(L"ANGBASE", 0.5);
    set(L"ANGDIR", 1);
    // Two decimals are shown because of the precisions set above. 40000 doesn't fit a short. The
    // angles must show 30 again in spite of the turned base and direction. A value of 0 means that
    // the number isn't compared.
    const struct {
        const wchar_t *name, *typed, *shown; // null: refused
        double value;
    } rows[] = {{L"PICKBOX", L"+12", L"12", 12},        {L"PICKBOX", L"1.5", nullptr, 0},
                {L"PICKBOX", L"40000", nullptr, 0},     {L"TEXTSIZE", L"2.5", L"2.50", 2.5},
                {L"SNAPANG", L"30", L"30.00", 0},       {L"HPANG", L"30", L"30.00", 0},
                {L"GRIDUNIT", L"1,2", L"1.00,2.00", 1}, {L"GRIDUNIT", L"1,2,3", nullptr, 0},
                {L"USERS1", L"a, b", L"a, b", 0}};
    for (const auto& row : rows) {
        ZrMonitoredSysvarValue value = monitor().core().getVar(row.name);
        ASSERT_EQ(value.setFromString(row.typed), row.shown != nullptr) << zr::toUtf8(row.typed);
        if (!row.shown)
            continue;
        EXPECT_EQ(value.toString(), row.shown);
        // Starts with nothing but the type, so equality proves that the stored text alone carries
        // the value.
        ZrMonitoredSysvarValue stored(*value.type());
        stored.setFromStoredString(value.toStoredString());
        EXPECT_TRUE(stored.isEqualTo(value)) << zr::toUtf8(row.typed);
        if (row.value) {
            const ValueList given = value.toResbuf();
            // For GRIDUNIT the real read here is the x of the point, 1.
            EXPECT_EQ(row.value,
                      value.type() == VariableType::Short ? given->value.shortValue : given->value.realValue);
        }
    }
    // A value without content equals nothing, not even another one like it.
    EXPECT_FALSE(ZrMonitoredSysvarValue().isEqualTo({}));
}

TEST_F(Monitoring, ChangesWhatItWatchesWhenTheUserAcceptsIt)
{
    struct Output final : ZrResetSysvarsCommandOutput {
        void added(const ZrString& name, bool) override { text += L"+" + name; }
        void removed(const ZrString& name, bool) override { text += L"-" + name; }
        void reset(const ZrString& name, bool) override { text += L"=" + name; }
        ZrString text;
    } output;
    type("PICKADD 1\n");
    const auto edit = [&](bool accepts) {
        // Works on a copy of the list: what is added or removed here reaches the monitor only
        // through apply.
        ZrResetSysvarsCommandHandler copy(monitor(), &output);
        copy.addMonitoredSysvarExtend(watched(L"PICKBOX", L"5"));
        copy.removeMonitoredSysvar(L"SDI");
        copy.removeMonitoredSysvar(L"CMDDIA");
        // Removed and added again, CMDDIA stays watched, now with 0 preferred.
        copy.addMonitoredSysvar(watched(L"CMDDIA", L"0"));
        copy.resetMonitoredSysvar(L"PICKADD");
        copy.enableBalloonAlert();
        for (const ZrMonitoredSysvar* other : copy.getNonMonitoredSysvars())
            EXPECT_TRUE(!copy.isSysvarMonitored(other->name()) && other->name() != L"SYSMON");
        if (accepts)
            copy.apply();
    };
    edit(false);
    // PICKADD is set back even without apply, while the list and the balloon are as before.
    EXPECT_EQ(variable<int>(L"PICKADD"), 2);
    EXPECT_TRUE(monitor().isSysvarMonitored(L"SDI"));
    EXPECT_FALSE(monitor().isBalloonAlertEnabled());
    inCommand([&] { edit(true); });
    // CMDDIA doesn't appear, as it is still watched, and PICKADD is named once although both edits
    // reset it.
    EXPECT_EQ(output.text, L"=PICKADD+PICKBOX-SDI");
    EXPECT_TRUE(monitor().isBalloonAlertEnabled());
    EXPECT_FALSE(monitor().isSysvarMonitored(L"SDI"));
    // The 1 is CMDDIA, which isn't at its new preferred value. PICKBOX adds another unless it
    // happens to be 5.
    EXPECT_EQ(monitor().differenceNumber(), 1 + (variable<int>(L"PICKBOX") != 5));
    // The edit ran inside one command, so a single U takes the whole change of the list back.
    type("U\n");
    EXPECT_TRUE(monitor().isSysvarMonitored(L"SDI"));
    EXPECT_FALSE(monitor().isSysvarMonitored(L"PICKBOX"));
    type("REDO\n");
    EXPECT_TRUE(monitor().isSysvarMonitored(L"PICKBOX"));
}
