/*
 * Sets and reads system variables by name, by typed commands and by the classes offered to
 * modules, and checks that these ways agree. Most tests use a fixture that builds result buffers,
 * passes them to zredSetVar and leaves the reason of a refusal in ol_errno. Values are then read
 * back with variable or zredGetVar. Some tests open a second drawing and return to the first, to
 * see which values travel along.
 */
#include "modules/variables/ZrSysVar.h"
#include "notices/ZrEditorImp.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "support/Drafting.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "variables/ZrEdSysVarIterator.h"

namespace
{
// Its set hides the one of Drafting, so tests that want the other call Drafting::set by its full
// name.
struct Variables : Drafting {
    static bool set(const wchar_t* name, resbuf value)
    {
        // Cleared so that a value that is taken can be expected to leave 0.
        ol_errno = 0;
        return zredSetVar(name, &value) == ListStatus::Normal;
    }
    static resbuf whole(short value)
    {
        resbuf buffer{nullptr, RTSHORT, {}};
        buffer.value.shortValue = value;
        return buffer;
    }
    static resbuf real(double value)
    {
        resbuf buffer{nullptr, RTREAL, {}};
        buffer.value.realValue = value;
        return buffer;
    }
};

// Listens from construction to destruction and writes down what it hears in order: "<" before a
// change, ">" after one that was done, "!" after one that failed.
class Notices : public ZrEditorReactor
{
public:
    Notices() { zredGetEditorImp()->addReactor(this); }
    ~Notices() override { zredGetEditorImp()->removeReactor(this); }
    void sysVarWillChange(const wchar_t* name) override { heard += ZrString(L"<") + name; }
    void sysVarChanged(const wchar_t* name, bool done) override
    {
        heard += (done ? ZrString(L">") : ZrString(L"!")) + name;
    }
    ZrString heard;
};
} // namespace

TEST_F(Variables, RefuseWhatDoesntFitAndSayWhy)
{
    // The buffer's type matters less than the value: APERTURE takes the real 3 but not 3.5, and
    // CELTSCALE takes the short 2. Zero has an error of its own, apart from the one for negative
    // numbers.
    const struct {
        const wchar_t* name;
        resbuf value;
        short error; // 0: taken
    } cases[] = {
        {L"APERTURE", whole(51), VariableError::OutOfRange},
        {L"APERTURE", real(3.5), VariableError::WrongType},
        {L"APERTURE", real(3), 0},
        {L"CELTSCALE", real(0), VariableError::Zero},
        {L"CELTSCALE", real(-1), VariableError::OutOfRange},
        {L"CELTSCALE", whole(2), 0},
        {L"DIASTAT", whole(1), VariableError::NotNow},
        {L"POLYSIDES", whole(2), VariableError::OutOfRange},
        {L"POLYSIDES", whole(6), 0},
    };
    for (const auto& [name, value, error] : cases) {
        EXPECT_EQ(set(name, value), error == 0) << zr::toUtf8(name);
        EXPECT_EQ(ol_errno, error) << zr::toUtf8(name);
    }
    // The values that were taken last; no refusal has touched them.
    EXPECT_EQ(variable<int>(L"APERTURE"), 3);
    EXPECT_EQ(variable<double>(L"CELTSCALE"), 2);
}

TEST_F(Variables, TellTheLastErrorUntilItIsSetBack)
{
    set(L"APERTURE", whole(51));
    EXPECT_EQ(variable<int>(L"ERRNO"), VariableError::OutOfRange);
    // A value that is taken doesn't clear the error. Drafting::set is used for it, as the set of
    // this fixture zeroes ol_errno before each call.
    Drafting::set(L"APERTURE", 10);
    EXPECT_EQ(variable<int>(L"ERRNO"), VariableError::OutOfRange);
    Drafting::set(L"ERRNO", 0);
    EXPECT_EQ(variable<int>(L"ERRNO"), 0);
}

TEST_F(Variables, NameTheLayoutOfTheSpaceInWhichOneWorks)
{
    // Kept whole, because the part after the star is needed to come back to this layout by name.
    const std::string model = variable<std::string>(L"CLAYOUT");
    EXPECT_TRUE(model.starts_with("Model*"));
    type("CLAYOUT Layout1\n");
    EXPECT_TRUE(variable<std::string>(L"CLAYOUT").starts_with("Layout1*"));
    type("CLAYOUT " + model + "\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Model");
    // No name, a number that belongs to no layout, and one star too many: each must leave the
    // layout as it is.
    for (const char* const none : {"*", "Model*99999", "Model*1*2"}) {
        type("CLAYOUT " + std::string(none) + "\n");
        // Ends whatever prompt the refused answer has left open, before the next one is typed.
        cancel();
        EXPECT_EQ(variable<std::string>(L"CLAYOUT"), model) << none;
    }
}

TEST_F(Variables, BelongToTheDocumentTheDrawingOrTheUser)
{
    Drafting::set(L"POLYSIDES", 7);
    Drafting::set(L"ORTHOMODE", 1);
    Drafting::set(L"PICKBOX", 9);
    // PICKBOX goes along into the new drawing with its 9, while the other two start there with 4
    // and 0.
    newDrawing();
    EXPECT_EQ(variable<int>(L"POLYSIDES"), 4);
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 0);
    EXPECT_EQ(variable<int>(L"PICKBOX"), 9);
    // The last index is the drawing that was left: its 7 and 1 are found again.
    activate(documentCount() - 1);
    EXPECT_EQ(variable<int>(L"POLYSIDES"), 7);
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 1);
}

TEST_F(Variables, OfModulesStayWithTheirDrawing)
{
    resbuf none{nullptr, RTSTR, {}};
    none.value.stringValue = const_cast<wchar_t*>(L"none");
    static ZrRxVariablesDictionary& all = *ZrRxVariablesDictionary::get();
    ASSERT_TRUE(all.addVariable(L"DOORMAKER", RTSTR, ZrRxVariable::Drawing, none));
    // Each setvar is a step of its own, so U takes back "Carl" only and "Anna & Bert" stays.
    type("(setvar \"DOORMAKER\" \"Anna & Bert\")\n(setvar \"DOORMAKER\" \"Carl\")\nU\n");
    EXPECT_EQ(variable<std::string>(L"DOORMAKER"), "Anna & Bert");
    newDrawing();
    // Another drawing begins with the default given to addVariable.
    EXPECT_EQ(variable<std::string>(L"DOORMAKER"), "none");
    activate(documentCount() - 1);
    EXPECT_EQ(variable<std::string>(L"DOORMAKER"), "Anna & Bert");
}

TEST_F(Variables, TellBeforeAndAfterEachChange)
{
    // Done before anyone listens, so that setting 3 again below is no change and this one isn't
    // heard.
    Drafting::set(L"PICKBOX", 3);
    Notices notices;
    set(L"PICKBOX", whole(3)); // nothing changes
    set(L"PICKBOX", whole(4));
    set(L"PICKBOX", whole(99)); // refused before anything is touched
    // Only the 4 is heard, once before and once after. The refused 99 doesn't even leave a "!".
    EXPECT_EQ(notices.heard, L"<PICKBOX>PICKBOX");
}

TEST_F(Variables, AreListedForPrograms)
{
    ZrStringArray names, deprecated;
    EXPECT_EQ(zredGetSysvarList(L"PICK*", names), 6);
    EXPECT_EQ(names[0], L"PICKADD");
    const int visible = zredGetSysvarList(nullptr, names);
    // The back quote makes the first star a plain character, so this pattern takes names that
    // begin with a star as well as all others. Those are missing from the plain list.
    EXPECT_GT(zrediGetSysvarList(L"`**,*", names, deprecated), visible);

    int count = 0;
    bool isRangeKnown = false;
    for (ZrEdSysVarIterator each; !each.done(); each.step()) {
        const ZrRxVariable* variable = each.getSysVar();
        // Without a variable the count stays short, and the comparison below fails instead of a
        // null being followed.
        if (!variable)
            break;
        ++count;
        // The 50 agrees with the refusal of 51 in the first test.
        if (ZrString(variable->name()) == L"APERTURE")
            isRangeKnown = variable->primaryType() == RTSHORT && variable->range()->maximum == 50;
    }
    EXPECT_EQ(count, visible);
    EXPECT_TRUE(isRangeKnown);

    ZrRxVariable::Range range{};
    short type = 0;
    EXPECT_TRUE(GetSysvarInfo(range, type, L"DIMALTU"));
    EXPECT_EQ(range.minimum, 1);
    // False for a variable that has no range to tell.
    EXPECT_FALSE(GetSysvarInfo(range, type, L"LTSCALE"));
}

TEST_F(Variables, AreReadAndSetByTheirPlainTypes)
{
    // 65539 is 65536 + 3, so 3 is left of it.
    EXPECT_EQ(CZrSysInt().setInt(L"AUPREC", 65539), ListStatus::Normal);
    EXPECT_EQ(ShareZRSysVar::getAUPREC(), 3) << "the low 16 bits";
    EXPECT_EQ(ShareZRSysVar::setLUNITS(9), ListStatus::Error);
    EXPECT_EQ(ShareZRSysVar::getLUNITS(), 2);
    ShareZRSysVar::setSNAPANG(0.5);
    EXPECT_EQ(CZrSysReal().getReal(L"SNAPANG"), 0.5);
    // LUNITS is 2 here, and anything but 0 counts as true.
    EXPECT_TRUE(CZrSysBool().getBool(L"LUNITS"));
    EXPECT_EQ(CZrSysLong().getLong(L"NOSUCHNAME"), 0);
    CZrSysStr text;
    text.setStr(L"USERS2", L"kept");
    // A name that isn't known leaves the text read or set before.
    text.getStr(L"NOSUCHNAME");
    EXPECT_EQ(text.getStr(), L"kept");
}

TEST_F(Variables, TellHowUndoWorks)
{
    type("UNDO Begin\n");
    constexpr int isOn = 1, keepsOneStep = 2, groupsMacros = 4, isInGroup = 8, all = 15;
    // The mask drops any higher bits. What must be left is 1 + 4 + 8 = 13.
    EXPECT_EQ(variable<int>(L"UNDOCTL") & all, isOn | groupsMacros | isInGroup);
    type("UNDO End\nUNDO Mark\nUNDO Mark\n");
    EXPECT_EQ(variable<int>(L"UNDOMARKS"), 2);
    type("UNDO Control One\n");
    // Whether macros are grouped is left open here; the rest must be 1 + 2 = 3.
    EXPECT_EQ(variable<int>(L"UNDOCTL") & all & ~groupsMacros, isOn | keepsOneStep);
}

TEST_F(Variables, GiveTheLastPointInTheUsersSystem)
{
    // In the turned system the line ends at 4,4. A quarter turn takes x,y to -y,x, so back in the
    // world the last point is -4,4.
    type("UCS Z 90\nLASTPOINT 3,4\nLINE @ @1,0 \nUCS World\n");
    resbuf point;
    ASSERT_EQ(zredGetVar(L"LASTPOINT", &point), ListStatus::Normal);
    EXPECT_NEAR(point.value.pointValue[0], -4, 1e-9);
    EXPECT_NEAR(point.value.pointValue[1], 4, 1e-9);
}

TEST_F(Variables, TakeTheElevationWhereAPointHasNone)
{
    type("ELEVATION 5\n");
    // RTPOINT carries two coordinates. The z in the buffer is 0, and the 5 read back can only come
    // from ELEVATION.
    resbuf point{nullptr, RTPOINT, {}};
    point.value.pointValue[0] = 1;
    ASSERT_TRUE(set(L"LASTPOINT", point));
    ASSERT_EQ(zredGetVar(L"LASTPOINT", &point), ListStatus::Normal);
    EXPECT_EQ(point.value.pointValue[2], 5);
}

TEST_F(Variables, TellThatTheyAreAngles)
{
    const struct {
        const wchar_t* name;
        short type;
    } rows[] = {{L"ANGBASE", RTANG}, {L"SNAPANG", RTORINT}, {L"TEXTSIZE", RTREAL}};
    for (const auto& row : rows) {
        resbuf value;
        ASSERT_EQ(zredGetVar(row.name, &value), ListStatus::Normal);
        EXPECT_EQ(value.restype, row.type) << zr::toUtf8(row.name);
        // The buffer goes back with the type it came with, so whatever zredGetVar hands out,
        // zredSetVar must take.
        value.value.realValue = 0.5;
        EXPECT_EQ(zredSetVar(row.name, &value), ListStatus::Normal) << zr::toUtf8(row.name);
        EXPECT_EQ(variable<double>(row.name), 0.5);
    }
}
