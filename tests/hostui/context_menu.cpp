// An object describes its menu, and what is chosen changes it.
#include <gtest/gtest.h>

#include <map>

#include "database/ZrDbGripMenuContext.h"
#include "hostui/MacroMenu.h"
#include "hostui/ZrApContextMenu.h"
#include "pal/View.h"
#include "support/Drafting.h"
#include "ui/QnHostMenu.h"
#include "ui/UiBackend.h"

namespace
{

enum class Shade { Light, Middle, Dark };

// Plays the user. It makes itself the backend for as long as it lives, writes down each menu it is
// shown, and answers with the number in item, where 0 chooses nothing.
class Chosen : public UiBackend
{
public:
    Chosen() { setUiBackend(this); }
    ~Chosen() { setUiBackend(nullptr); }
    int ask(UiQuestion&) override { return 0; }
    unsigned choose(const QnHostMenuContent& menu, int, int) override
    {
        seen = textOf(menu);
        return item;
    }

    unsigned item = 0;
    std::wstring seen; // "-" a separator, "!" disabled, "+" ticked

private:
    // Puts a menu into one line, with blanks between the items: "2On+" is item 2, named On and
    // ticked. Submenus follow in brackets after their name, without a number.
    static std::wstring textOf(const QnHostMenuContent& menu)
    {
        std::wstring text;
        for (const QnHostMenuItem& each : menu.items) {
            text += text.empty() ? L"" : L" ";
            if (each.isSeparator())
                text += L"-";
            else if (each.subMenu())
                text += std::wstring(each.text()) + L"(" + textOf(*each.subMenu()) + L")";
            else
                text += (each.isEnabled() ? L"" : L"!") + std::to_wstring(each.id()) +
                        std::wstring(each.text()) + (each.isChecked() ? L"+" : L"");
        }
        return text;
    }
};

// Its members are values under their names; a method only counts its calls.
class Lamp : public ZrDbGripMenuContext
{
public:
    std::unique_ptr<ZrRxMemberIterator> newMemberIterator() const override
    {
        return std::make_unique<ZrRxMemberIterator>(members);
    }
    Zorv::ErrorStatus getValue(const ZrRxProperty& property, ZrRxValue& value) const override
    {
        // A property that was added without a value is not found here. Such an error is what keeps
        // "Unreadable" out of the menu.
        const auto found = values.find(property.name());
        if (found == values.end())
            return Zorv::eNotApplicable;
        value = found->second;
        return Zorv::eOk;
    }
    Zorv::ErrorStatus setValue(const ZrRxProperty& property, const ZrRxValue& value) override
    {
        values[property.name()] = value;
        return Zorv::eOk;
    }
    Zorv::ErrorStatus invoke(const ZrRxMethod&, ZrRxValue&) override
    {
        ++calls;
        return Zorv::eOk;
    }
    bool isDisabled(const ZrRxProperty& property) const override
    {
        return ZrString(property.name()) == L"Locked";
    }

    // Describes a member without giving it a value. The Lamp owns what it appends and deletes it
    // at its end; its iterators only walk over the same list.
    template <class T> void add(const wchar_t* name)
    {
        members.append(new ZrRxProperty(name, ZrRxValueType::Desc<T>::value()));
    }
    template <class T> void add(const wchar_t* name, const T& value)
    {
        add<T>(name);
        values[name] = value;
    }
    ~Lamp()
    {
        for (ZrRxMember* member : members)
            delete member;
    }

    ZrArray<ZrRxMember*> members;
    std::map<ZrString, ZrRxValue> values;
    int calls = 0;
};

} // namespace

// Gives the menu the names to offer for a Shade. As a specialization it must stand before the
// first use of the type, which is in the test below.
template <> ZrRxValueType* ZrRxValueType::Desc<Shade>::make()
{
    auto* type = new ZrRxEnumType<Shade>(L"Shade");
    type->append(L"Light", Shade::Light);
    type->append(L"Middle", Shade::Middle);
    type->append(L"Dark", Shade::Dark);
    return type;
}

TEST(ContextMenu, ShowsAndChangesWhatTheObjectDescribes)
{
    Lamp lamp, inner, nameless;
    inner.add(L"Glows", true);
    // Points back to the lamp that holds this one. The menu leaves it out, or it would go round
    // without end.
    inner.add<ZrRxObject*>(L"Back", &lamp);
    nameless.add(L"Hums", false);
    lamp.add<ZrString>(L"Lamp");
    lamp.add<void>(L"Line");
    lamp.add(L"On", true);
    lamp.add(L"Locked", false);
    lamp.add<bool>(L"Unreadable");
    lamp.add(L"Shade", Shade::Dark);
    lamp.add<ZrRxObject*>(L"Bulb", &inner);
    // A blank name makes no submenu, so "Hums" stands among the items of the lamp itself.
    lamp.add<ZrRxObject*>(L" ", &nameless);
    lamp.members.append(new ZrRxMethod(L"Polish", ZrRxValueType::Desc<void>::value()));

    Chosen chosen;
    const auto choose = [&](unsigned item) {
        chosen.item = item;
        ZrApContextMenu(&lamp).show(1, 2, {});
    };
    choose(0);
    // The heading and the locked item have numbers too, though they can't be chosen. The
    // unreadable member takes none, and each value of Shade has its own, so Shade::Dark is 6.
    EXPECT_EQ(chosen.seen, L"!1Lamp - 2On+ !3Locked 4Light 5Middle 6Dark+ Bulb(7Glows+) 8Hums 9Polish");
    EXPECT_TRUE(lamp.values[L"On"] == ZrRxValue(true) && lamp.calls == 0);

    // Every round builds the menu anew from the current values. 2, 7 and 8 switch their values
    // over, 5 sets the middle shade and 9 calls the method. 3 is disabled and 10 is past the end,
    // so neither does anything.
    for (const unsigned item : {2u, 3u, 5u, 7u, 8u, 9u, 10u})
        choose(item);
    EXPECT_EQ(lamp.values[L"On"], ZrRxValue(false));
    EXPECT_EQ(lamp.values[L"Locked"], ZrRxValue(false));
    EXPECT_EQ(lamp.values[L"Shade"], ZrRxValue(1));
    EXPECT_EQ(inner.values[L"Glows"], ZrRxValue(false));
    EXPECT_EQ(nameless.values[L"Hums"], ZrRxValue(true));
    EXPECT_EQ(lamp.calls, 1);

    chosen.seen = L"none";
    // This object describes no menu, so the backend is not even asked and "seen" stays as it was.
    ZrApContextMenu(ZrRxObject::desc()).show(1, 2, {});
    EXPECT_EQ(chosen.seen, L"none");
}

TEST(HostMenu, SwitchesItemsAndOffersTextsWhileThePointerRests)
{
    const QnHostMenu::WindowHandle window;
    Chosen user;
    QnHostMenu menu;
    menu.enableItem(0, false, true); // there is none yet
    menu.createContextMenu();
    for (const unsigned id : {11u, 12u, 13u})
        menu.appendItem(QnHostMenuItem(id, L"", false, true));
    // Here 0 is a place, as the last argument says, and means item 11. The next call names item 13
    // by its number instead.
    menu.enableItem(0, false, true);
    menu.enableItem(13, false, false);
    user.item = 13;
    EXPECT_EQ(menu.show(1, 1, window, true), 0) << "it can't be chosen";
    EXPECT_EQ(user.seen, L"!11 12 !13");

    int chosen = 7;
    user.item = 2;
    // The menu counts from 1 but the result from 0, so item 2 gives 1. Choosing nothing gives -1,
    // not the value from before.
    qnTrackHoverMenu(window, {L"Stretch", L"Lengthen"}, 0, 1, 1, 5, chosen);
    EXPECT_EQ(chosen, 1);
    user.item = 0;
    qnTrackHoverMenu(window, {L"Stretch"}, 0, 1, 1, 5, chosen);
    EXPECT_EQ(chosen, -1);
}

TEST_F(Drafting, ChoosesNamesWithBlanksFromMenus)
{
    // The view is 7 high when it is saved. The later ZOOM and UCS lead away from both, so that
    // only the macros can bring them back.
    type("ZOOM C 0,0 7\n-VIEW S \"Eye level\"\nUCS S \"Roof 2\"\n");
    MacroMenu menu;
    // The items are numbered through all three calls, from 1 to 3. A blank in a macro ends an
    // entry, yet the names must arrive whole: "Eye level" may not be cut after "Eye".
    menu.addNames({L"Eye level"}, L"_-VIEW _R ", {});
    menu.addNames({L"Roof 2"}, L"_UCS _R ", {});
    menu.addNames({L"Shades of Gray"}, L"\x03\x03_VSCURRENT _O ", {});
    type("ZOOM 0.5x\nUCS W\n");
    for (const int id : {1, 2, 3}) {
        inApplication([&] { menu.run(id); });
        type("");
    }
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 7, 1e-9);
    EXPECT_EQ(variable<std::string>(L"UCSNAME"), "Roof 2");
    EXPECT_EQ(prompt(), "Command: ") << "no word is left over";
}
