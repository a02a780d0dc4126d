/*
 * Checks how commands are added, found and removed by name. The fixture puts an empty registry in
 * the place of the program's, so lookups of typed text see only what a test has added. Such a
 * lookup is more than a search: it drops the marks before a name, skips undefined commands and
 * moves the group it found something in to the front.
 */
#include <gtest/gtest.h>

#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
#include "runtime/registry.h"
#include "runtime/start.h"
#include "runtime/ZrRxDictionary.h"
#include "throat/command_lookup.h"

namespace
{

// The commands here are only looked up, not run.
void nothing() {}

// A registry of its own in the place of the program's.
class Registry : public testing::Test
{
protected:
    Registry()
    {
        initializeZrRx(zrrxZorvHooks());
        for (auto init : {ZrEdCommand::rxInit, ZrEdImpCommand::rxInit, ZrEdCommandStack::rxInit,
                          ZrEdImpCommandStack::rxInit, ZrEdCommandStackReactor::rxInit})
            init();
        m_programs = commandRegistry();
        setCommandRegistry(&registry);
    }
    // Runs before the members are destroyed, so the program doesn't point to a registry that is
    // gone.
    ~Registry() override { setCommandRegistry(m_programs); }

    // The status is ignored; what addCommand leaves in the pointer is the result, which is null
    // for a name that is too long.
    ZrEdCommand* add(const wchar_t* group, const wchar_t* name, unsigned flags = 0)
    {
        ZrEdCommand* command = nullptr;
        registry.addCommand(group, name, name, flags, nothing, &command);
        return command;
    }

    static ZrEdCommand* typed(const wchar_t* text) { return findCommand(FindCommandParams(text, false)); }

    ZrEdImpCommandStack registry;

private:
    ZrEdImpCommandStack* m_programs;
};

} // namespace

TEST_F(Registry, FindsACommandWhateverStandsBeforeItsName)
{
    ZrEdCommand* line = add(CommandGroups::Main, L"LINE", CommandFlag::Transparent);
    for (const wchar_t* text :
         {L"line", L"_LINE", L".LINE", L"'_.LINE", L"ZORV_MAIN.LINE", L"_.zorv_main.line"})
        EXPECT_EQ(typed(text), line) << ZrString(text).size();
    // The whole name is needed, and a group must exist and be followed by a name.
    for (const wchar_t* text : {L"LIN", L"(LINE)", L"!LINE", L"", L"'", L"OTHER.LINE", L"ZORV_MAIN."})
        EXPECT_EQ(typed(text), nullptr) << ZrString(text).size();
    ZrEdCommand* status = add(CommandGroups::Main, L"_.STATUS2"); // stored without what stands before it
    EXPECT_EQ(typed(L"STATUS2"), status);
}

// SECOND was added last and is searched first. Finding ALONE moves FIRST to the front, so the same
// text TWIN now gives another command.
TEST_F(Registry, PrefersTheModuleThatWasUsedLast)
{
    ZrEdCommand* first = add(L"FIRST", L"TWIN");
    ZrEdCommand* onlyFirst = add(L"FIRST", L"ALONE");
    ZrEdCommand* second = add(L"SECOND", L"TWIN");
    EXPECT_EQ(typed(L"TWIN"), second);
    EXPECT_EQ(typed(L"ALONE"), onlyFirst);
    EXPECT_EQ(typed(L"TWIN"), first);
    ZrEdCommand* builtIn = add(CommandGroups::Main, L"TWIN"); // the core's own come before any module's
    EXPECT_EQ(typed(L"TWIN"), builtIn);
}

// A dot asks for the built-in command, whether it is undefined or another module has one of the
// same name.
TEST_F(Registry, UndefinedCommandsGiveWayToOthersAndAnswerToTheirDot)
{
    ZrEdCommand* builtIn = add(CommandGroups::Main, L"LINE");
    builtIn->commandUndef(true);
    EXPECT_EQ(typed(L"LINE"), nullptr);
    EXPECT_EQ(typed(L".LINE"), builtIn);
    ZrEdCommand* own = add(L"OWN", L"LINE");
    EXPECT_EQ(typed(L"LINE"), own);
    EXPECT_EQ(typed(L".LINE"), builtIn);
}

TEST_F(Registry, RefusesNamesThatAreTakenOrTooLong)
{
    ZrEdCommand* line = add(L"OWN", L"LINE");
    ZrEdCommand* out = nullptr;
    // The local name is taken, although the global one is free. The caller gets the command that
    // has it, and nothing is stored under OTHER.
    EXPECT_EQ(registry.addCommand(L"OWN", L"OTHER", L"LINE", 0, nothing, &out), Zorv::eKeyExists);
    EXPECT_EQ(out, line);
    EXPECT_EQ(registry.lookupGlobalCmd(L"OTHER"), nullptr);
    // 63 characters are the most a name can have.
    EXPECT_NE(add(L"OWN", ZrString(63, L'A')), nullptr);
    EXPECT_EQ(add(L"OWN", ZrString(64, L'B')), nullptr);
}

// LI fits three commands and finds none, while LIS fits only LIST. A name typed in full wins even
// though LINETYPE begins with it.
TEST_F(Registry, ShortenedNamesMustBeTheOnlyOnes)
{
    ZrEdCommand* line = add(L"OWN", L"LINE");
    add(L"OWN", L"LINETYPE");
    ZrEdCommand* list = add(L"OWN", L"LIST");
    const auto find = [this](const wchar_t* text) { return registry.lookupCmd2(text, true, true, 0, true); };
    EXPECT_EQ(find(L"LI"), nullptr);
    EXPECT_EQ(find(L"LIS"), list);
    EXPECT_EQ(find(L"LINE"), line);
}

TEST_F(Registry, SurvivesListenersThatRemoveCommands)
{
    // Removes the same command again and then its whole group while the first removal is still
    // being told. The count shows that this brings no further notices.
    struct Remover : ZrEdCommandStackReactor {
        ZrEdImpCommandStack* registry;
        int heard = 0;
        void commandRemoved(ZrEdCommand* command, ZrEdCommandEventArgs* arguments) override
        {
            ++heard;
            registry->removeCmd(arguments->groupName(), command->globalName());
            registry->removeGroup(arguments->groupName());
        }
    } remover;
    remover.registry = &registry;
    add(L"OWN", L"ONE");
    // A weak reference turns null when its command is deleted, where a plain pointer would dangle.
    const ZrEdCommandReference reference = ZrEdImpCommand::cast(add(L"OWN", L"TWO"))->getWeakReference();
    registry.addReactor(&remover);
    // The mark before the name is ignored when removing, too.
    EXPECT_EQ(registry.removeCmd(L"OWN", L"'ONE"), Zorv::eOk);
    registry.removeReactor(&remover);
    EXPECT_EQ(remover.heard, 1);
    EXPECT_EQ(reference.command(), nullptr); // went with its group
    EXPECT_EQ(registry.findGroup(L"OWN"), nullptr);
}
