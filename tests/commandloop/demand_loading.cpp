// Modules that the settings list with their commands: they load when one of these is typed.
#include "support/Drafting.h"
#include "support/own_home.h"

#include "database/classic_print.h"
#include "database/ZorvAppInfo.h"
#include "hostui/command_dialogs.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/Settings.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "runtime/modules.h"
#include "runtime/utf8.h"
#include "throat/Command.h"
#include "throat/command_completion.h"

namespace
{
// Writes what the settings need to know of an application before one of its commands is typed: the
// module, the reasons to load it, the application it replaces and, under Commands, one command
// name.
void list(const ZrString& application, const wchar_t* module, const wchar_t* command, unsigned reasons = 4,
          const wchar_t* replaces = L"")
{
    namespace Settings = Quenlark::Zorvexa::PAL::Settings;
    Settings::Container key = Settings::write().roaming(L"Applications\\" + application);
    key.setString(L"Module", module);
    key.setUInt32(L"LoadReasons", reasons);
    key.setString(L"Replaces", replaces);
    Settings::write().roaming(L"Applications\\" + application + L"\\Commands").setString(command, command);
}

// Each has a command that says its own number.
template <int Number> int entry(ZrRx::AppMsgCode message, void*)
{
    if (message == ZrRx::kInitAppMsg) {
        // The name serves as group and as command. Number 2 puts SAY2 and SAYIT into the group
        // SAY2, so removing that group takes both away.
        const ZrString name = ZrString::format(L"SAY%d", Number);
        for (const wchar_t* const command : {name.c_str(), L"SAYIT"})
            commandRegistry()->addCommand(name, command, command, CommandFlag::Transparent,
                                          [] { aprintf(L"\nThis is %d.\n", Number); });
    }
    return 0;
}

// Answers the program's dialogs for as long as it lives. The destructor leaves no host behind, so
// a choice is possible only within the scope of such an object.
struct Choice : IZrApHostDialog {
    explicit Choice(int chosen) : chosen(chosen) { ZrApHostDialogZrxApp::instance()->setHost(this); }
    ~Choice() { ZrApHostDialogZrxApp::instance()->setHost(nullptr); }
    int showDialog(ZrApHostDialogParams* params) override
    {
        auto& question = static_cast<ZrApZrxAppDialogParams&>(*params);
        // The names are kept in the order offered, which is also the order that the chosen index
        // counts in.
        for (const ZorvAppInfo* const each : *question.getArray())
            offered += each->appName() + L" ";
        question.setResultIndex(chosen);
        question.setReturnCode(ZrApHostDialogParams::kAccepted);
        return 0;
    }
    int chosen;
    ZrString offered;
};
} // namespace

using DemandLoading = Drafting;

TEST_F(DemandLoading, ATypedCommandBringsItsModule)
{
    // The modules get their names here without any files. The listing for Broken names one that
    // isn't among them, so its loading fails.
    zrrxAddBuiltInModule(L"one.zrx", entry<1>);
    zrrxAddBuiltInModule(L"two.zrx", entry<2>);
    zrrxAddBuiltInModule(L"three.zrx", entry<3>);
    zrrxAddBuiltInModule(L"four.zrx", entry<4>);
    list(L"One", L"one.zrx", L"SAY1");
    // As Two replaces Old, the SAYIT of Old is not offered below, though it is listed.
    list(L"Two", L"two.zrx", L"SAYIT", 4, L"Old");
    list(L"Old", L"three.zrx", L"SAYIT");
    list(L"Four", L"four.zrx", L"SAYIT");
    list(L"Broken", L"missing.zrx", L"BREAKS");

    // No module is loaded yet, so the names come from the settings: SAY1, and SAYIT once although
    // three applications list it.
    EXPECT_EQ(zredCmdCompletionReactorChain().complete({.prefixes = {}, .name = L"SAY"}).size(), 2U);
    type("SAY1\n");
    EXPECT_TRUE(hasSaid("This is 1."));
    // Empties the collected output, so that the exact comparison below sees nothing but BREAKS.
    said();
    type("BREAKS\n");
    EXPECT_EQ(said(),
              "Command: BREAKS\nThe application Broken (Broken) can't be loaded from missing.zrx.\n\n");
    EXPECT_EQ(prompt(), "Command: ");

    // A command of several modules: whoever is replaced isn't offered, and nobody chooses for the user.
    commandRegistry()->removeGroup(L"SAY1");
    // SAY1 had loaded a module that registers SAYIT too; with its group still there, that command
    // would run and no module be looked for. Now two applications are left to choose from and no
    // dialog host is set, so the command stays unknown.
    type("SAYIT\n");
    EXPECT_TRUE(hasSaid("Unknown command \"SAYIT\""));
    {
        // Index 1 of "Four Two " is Two, whose module says 2.
        Choice choice(1);
        type("SAYIT\n");
        EXPECT_EQ(choice.offered, L"Four Two ");
    }
    EXPECT_TRUE(hasSaid("This is 2."));

    EXPECT_TRUE(Command::getDemandLoadAppInfoObjects(L"SAYIT", true).empty()); // none loads inside commands
    EXPECT_TRUE(hasSaid("can't be loaded while another command runs"));
    for (const wchar_t* const each : {L"SAY2", L"SAY1"})
        commandRegistry()->removeGroup(each);
}

TEST_F(DemandLoading, CompletesNamesOfEveryKind)
{
    using namespace CommandCompletion;
    // Joins the proposals in the order they come, each followed by a space, so one string shows
    // both what is offered and in which order.
    const auto completed = [](const wchar_t* typed, unsigned kinds = Kind::Commands) {
        ZrString all;
        for (const Item& each : complete(typed, kinds))
            all += each.text + L" ";
        return all;
    };
    EXPECT_EQ(completed(L"_UNDEF"), L"_UNDEFINE ");
    EXPECT_EQ(completed(L"ZORV_MAIN.UNDEF"), L"ZORV_MAIN.UNDEFINE ");
    // The spaces on both sides let only the whole name LA match, also if it comes first.
    EXPECT_NE((L" " + completed(L"L")).find(L" LA "), ZrString::npos); // an alias
    // After an apostrophe only commands that may run inside others are offered: ZOOM is, ERASE is
    // not.
    EXPECT_NE(completed(L"'Z").find(L"'ZOOM "), ZrString::npos);
    EXPECT_EQ(completed(L"'ERAS"), L"");

    const ZrString file = zr::fromUtf8(ownHome.write("Plans (1).dwg", ""));
    const ZrString folder = file.substr(0, file.rfind(L'/') + 1);
    // Small letters find the capital P, and the opening quote is answered with a closing one, as
    // the name contains a space.
    EXPECT_EQ(completed(L"\"" + folder + L"pla", Kind::Files), L"\"" + file + L"\" ");
    // A name has to begin with what was typed; a parenthesis further inside doesn't count.
    EXPECT_EQ(completed(folder + L"(", Kind::Files), L"");

    // It proposes its name whatever the request says.
    struct Own : ZrEdCmdCompletionReactor {
        Own() : ZrEdCmdCompletionReactor(Kind::Commands) {}
        std::vector<Item> candidates(const Request&) const override
        {
            return {{L"UNDEFEATED", L"UNDEFEATED"}};
        }
    } own;
    // The chain gets the address of a local object, which therefore has to be removed before the
    // test ends.
    zredCmdCompletionReactorChain().addReactor(&own);
    EXPECT_EQ(completed(L"UNDEF"), L"UNDEFEATED UNDEFINE ");
    zredCmdCompletionReactorChain().removeReactor(&own);
    EXPECT_EQ(completed(L"UNDEF"), L"UNDEFINE ");
}
