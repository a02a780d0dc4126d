#include "commands/ZrEditorImp.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
struct Variables : Drafting {
    static bool set(const wchar_t* name, resbuf value)
    {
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
    EXPECT_EQ(variable<int>(L"APERTURE"), 3);
    EXPECT_EQ(variable<double>(L"CELTSCALE"), 2);
}

TEST_F(Variables, BelongToTheDocumentTheDrawingOrTheUser)
{
    Drafting::set(L"POLYSIDES", 7);
    Drafting::set(L"ORTHOMODE", 1);
    Drafting::set(L"PICKBOX", 9);
    newDrawing();
    EXPECT_EQ(variable<int>(L"POLYSIDES"), 4);
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 0);
    EXPECT_EQ(variable<int>(L"PICKBOX"), 9);
    activate(documentCount() - 1);
    EXPECT_EQ(variable<int>(L"POLYSIDES"), 7);
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 1);
}

TEST_F(Variables, TellBeforeAndAfterEachChange)
{
    Drafting::set(L"PICKBOX", 3);
    Notices notices;
    set(L"PICKBOX", whole(3)); // nothing changes
    set(L"PICKBOX", whole(4));
    set(L"PICKBOX", whole(99)); // refused before anything is touched
    EXPECT_EQ(notices.heard, L"<PICKBOX>PICKBOX");
}
