/*
 * Checks how variables are read, changed and watched. Reactors are asked before a change and told
 * after it, overrules answer reads in place of the stored value, and the profile hooks load, save
 * and remove values. The tests share one dictionary and one set of hooks, so reactors, overrules
 * and hooks are taken away again before the objects behind them disappear.
 */
#include "runtime/variables.h"

#include "runtime/hooks.h"

#include <cstdlib>
#include <map>

namespace
{

using Variables = ZrRxVariablesDictionary;

resbuf shortItem(short value)
{
    resbuf item{nullptr, RTSHORT, {}};
    item.value.shortValue = value;
    return item;
}

// Adds itself to the variable for as long as it lives. What it does is set through its fields: a
// value to refuse, one to replace by 1, and another reactor to remove during the telling.
class Watcher : public ZrRxVariableReactor
{
public:
    explicit Watcher(const wchar_t* name) : variable(Variables::get()->getVariable(name))
    {
        variable->addReactor(this);
    }
    ~Watcher() override { variable->removeReactor(this); }

    void changing(const ZrRxVariable*, ZrRxVariableChangingEventArgs& question) override
    {
        if (question.newValue().value.shortValue == refused)
            question.veto(L"Not that one");
        if (question.newValue().value.shortValue == replaced)
            question.setNewValue(shortItem(1));
    }
    void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs& news) override
    {
        told += ZrString::format(L"%d to %d;", news.oldValue().value.shortValue,
                                 news.newValue().value.shortValue);
        // Changes the list of reactors while the variable is going through it; the one removed
        // must not be told any more.
        if (leaves)
            variable->removeReactor(leaves);
    }

    ZrRxVariable* variable;
    ZrRxVariableReactor* leaves = nullptr;
    // The tests below don't set -1, so by default nothing is refused or replaced.
    short refused = -1, replaced = -1;
    ZrString told;
};

struct FixedMode : ZrRxVariableOverruleShort {
    Zorv::ErrorStatus subGetValue(short& value) const override
    {
        // The read inside must not come back to this overrule, or it would never end. A stored 5
        // gives 5 | 2 = 7.
        value = static_cast<short>(Variables::getInt16(L"polarmode") | 2); // asks for the stored value
        return Zorv::eOk;
    }
};

struct FixedName : ZrRxVariableOverruleStr {
    Zorv::ErrorStatus subGetValue(wchar_t*& value) const override
    {
        // calloc clears both characters, so the second one ends the text.
        value = static_cast<wchar_t*>(std::calloc(2, sizeof(wchar_t)));
        value[0] = L'x';
        return Zorv::eOk;
    }
};

std::map<std::wstring, short> profile;

} // namespace

TEST(Variables, AskAndTellTheirListeners)
{
    Watcher first(L"MIRRORSOURCE"), second(L"MirrorSource");
    ZrRxVariable& variable = *first.variable;
    first.refused = 0;
    first.replaced = 2;
    first.leaves = &second;
    ZrString reason;
    EXPECT_EQ(variable.setValue(shortItem(0), nullptr, &reason), Zorv::eVetoed);
    EXPECT_EQ(reason, L"Not that one");
    EXPECT_EQ(variable.setValue(shortItem(3)), Zorv::eBadArgument);
    // The reactor turns 2 into 1 before it is stored, and the news speaks of the 1.
    EXPECT_EQ(variable.setValue(shortItem(2)), Zorv::eOk);
    EXPECT_EQ(Variables::getInt16(&variable), 1);
    {
        // Silence covers the question as well as the news: 0 would otherwise be vetoed by first.
        const ZrRxVariableDisableReactorEvents silence(&variable);
        EXPECT_TRUE(Variables::setInt16(&variable, 0));
    }
    EXPECT_EQ(first.told, L"0 to 1;");
    EXPECT_TRUE(second.told.empty());
}

TEST(Variables, ReadersGetADefaultAndWritersARefusal)
{
    EXPECT_EQ(Variables::getInt16(L"NOSUCHVARIABLE", 7), 7);
    EXPECT_FALSE(Variables::setInt16(L"NOSUCHVARIABLE", 7));
    EXPECT_EQ(Variables::getString(L"HPLAYER"), L".");
    EXPECT_TRUE(Variables::setString(L"HPLAYER", L"Walls"));
    resbuf item{nullptr, RTSTR, {}};
    ZrRxVariable* layer = Variables::get()->getVariable(L"hplayer");
    EXPECT_EQ(layer->getValue(item), Zorv::eOk);
    EXPECT_STREQ(item.value.stringValue, L"Walls");
    // The text in the item belongs to the caller.
    std::free(item.value.stringValue);
    EXPECT_EQ(layer->setValue(shortItem(1)), Zorv::eWrongKind);

    ZrRxVariable* state = Variables::get()->getVariable(L"CompletableState");
    EXPECT_TRUE(state->isReadOnly());
    EXPECT_EQ(state->setValue(shortItem(1)), Zorv::eRefused);
    // Read-only holds for setValue, while the program itself can still change the variable through
    // setInt16.
    EXPECT_TRUE(Variables::setInt16(state, 1));
}

TEST(Variables, OverrulesAnswerWhileEnabledAndNotSuppressed)
{
    FixedMode mode;
    FixedName name;
    Variables::setInt16(L"POLARMODE", 5);
    zrrxRegisterVariableOverrule(L"POLARMODE", &mode);
    zrrxRegisterVariableOverrule(L"ONLINEUSERNAME", &name);
    EXPECT_EQ(Variables::getInt16(L"POLARMODE"), 7);
    EXPECT_EQ(Variables::getString(L"ONLINEUSERNAME"), L"x");
    {
        // Shows the stored value until the end of the block.
        const ZrRxVariableOverruleSuppresser stored(L"POLARMODE");
        EXPECT_EQ(Variables::getInt16(L"POLARMODE"), 5);
    }
    mode.setEnabled(false);
    EXPECT_EQ(Variables::getInt16(L"POLARMODE"), 5);
    // Both overrules are locals, so they must be unregistered before the test returns.
    zrrxUnregisterVariableOverrule(L"POLARMODE");
    zrrxUnregisterVariableOverrule(L"ONLINEUSERNAME");
}

TEST(Variables, FollowTheProfile)
{
    // Looking up a missing name yields 0, so 0 stands for "not in the profile" here.
    zrrxHooks().readProfileVariable = [](const wchar_t* name, resbuf& value) {
        value = shortItem(profile[name]);
        return profile[name] != 0;
    };
    zrrxHooks().writeProfileVariable = [](const wchar_t* name, const resbuf& value) {
        profile[name] = value.value.shortValue;
    };
    zrrxHooks().removeProfileVariable = [](const wchar_t* name) { profile.erase(name); };
    profile[L"GRIPSIZE"] = 9;
    const ZrRxSysvarCache<int> size(L"GRIPSIZE", 3);
    EXPECT_EQ(size, 9);
    // Writing goes through to the profile, and the cache follows without being asked to.
    Variables::setInt16(L"GRIPSIZE", 12);
    EXPECT_TRUE(size == 12 && profile[L"GRIPSIZE"] == 12);
    Variables::get()->reset();
    // After a reset the cache shows the variable's own default 5, not the 3 given to the cache for
    // want of a value.
    EXPECT_TRUE(size == 5 && !profile.contains(L"GRIPSIZE"));
    profile[L"GRIPSIZE"] = 6; // another profile
    // The map was changed behind the dictionary's back, so it has to read the profile again.
    Variables::get()->reread();
    EXPECT_EQ(size, 6);
    zrrxHooks() = {};
}
