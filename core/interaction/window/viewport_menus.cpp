// What the label of a viewport offers. Its menus only send commands.
#include <algorithm>
#include <map>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/shown_space.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"
#include "selection/pick_first.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/viewport_label.h"
#include "window/viewport_names.h"
#include "window/ZrApViewImp.h"

namespace
{
struct Row {
    unsigned text; // 0: a line
    const wchar_t* macro;
};
constexpr Row views[] = {
    {Message::ViewFromTop, L"'_-VIEW _TOP "},         {Message::ViewFromBottom, L"'_-VIEW _BOTTOM "},
    {Message::ViewFromLeft, L"'_-VIEW _LEFT "},       {Message::ViewFromRight, L"'_-VIEW _RIGHT "},
    {Message::ViewFromFront, L"'_-VIEW _FRONT "},     {Message::ViewFromBack, L"'_-VIEW _BACK "},
    {Message::ViewFromSouthWest, L"'_-VIEW _SWISO "}, {Message::ViewFromSouthEast, L"'_-VIEW _SEISO "},
    {Message::ViewFromNorthEast, L"'_-VIEW _NEISO "}, {Message::ViewFromNorthWest, L"'_-VIEW _NWISO "},
};
constexpr Row tiles[] = {
    {Message::OneTile, L"_-VPORTS _SI "},
    {Message::TwoTilesVertical, L"_-VPORTS _2 _V "},
    {Message::TwoTilesHorizontal, L"_-VPORTS _2 _H "},
    {Message::ThreeTilesRight, L"_-VPORTS _3 _R "},
    {Message::ThreeTilesLeft, L"_-VPORTS _3 _L "},
    {Message::ThreeTilesAbove, L"_-VPORTS _3 _A "},
    {Message::ThreeTilesBelow, L"_-VPORTS _3 _B "},
    {Message::ThreeTilesVertical, L"_-VPORTS _3 _V "},
    {Message::ThreeTilesHorizontal, L"_-VPORTS _3 _H "},
    {Message::FourTilesEqual, L"_-VPORTS _4 "},
};

// Each item sends its macro.
class MacroMenu
{
public:
    MacroMenu() { m_menu.createContextMenu(); }

    void add(const ZrString& text, const ZrString& macro, bool isChecked = false, bool isEnabled = true)
    {
        m_macros.push_back(macro);
        m_menu.appendItem(
            QnHostMenuItem(static_cast<unsigned>(m_macros.size()), text.c_str(), isChecked, isEnabled));
    }
    void addLine() { m_menu.appendItem(QnHostMenuSeparator()); }
    // Names that users gave, in a menu of their own.
    void addNamed(unsigned title, const std::vector<ZrString>& names, const wchar_t* macro,
                  const ZrString& current)
    {
        if (names.empty())
            return;
        QnHostMenu within;
        within.createContextMenu();
        for (const ZrString& name : names) {
            m_macros.push_back(macro + name + L"\n");
            within.appendItem(QnHostMenuItem(static_cast<unsigned>(m_macros.size()), shortened(name).c_str(),
                                             shortened(name) == current, true));
        }
        m_menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(title)));
        addLine();
    }
    ZrString ask(const ZrPoint<int>& corner) const // empty: nothing was chosen
    {
        const ZrApViewImp& view = *ZrApViewImp::getImp(curView());
        const ZrPoint<int> place = view.clientToScreen(corner);
        const int chosen = m_menu.show(place.x, place.y, view.deviceDependentView()->windowHandle(), true);
        return chosen > 0 ? m_macros[static_cast<std::size_t>(chosen - 1)] : ZrString();
    }

private:
    QnHostMenu m_menu;
    std::vector<ZrString> m_macros;
};

void fillWithTiles(MacroMenu& menu)
{
    if (!isTileModeOn())
        return;
    menu.addNamed(Message::NamedTiles, namedTileSets(), L"\x03\x03_-VPORTS _R ", {});
    for (const Row& row : tiles)
        menu.add(rcCoreMsg(row.text), ZrString(L"\x03\x03") + row.macro);
}

void fillWithViews(MacroMenu& menu, const ZrViewport& viewport)
{
    const bool isFree = !activeViewportIsLocked();
    ZrString current;
    getCurrentViewName(&viewport, current);
    if (isFree)
        menu.addNamed(Message::NamedViews, getCustomViews(false), L"_-VIEW _R ", current);
    for (const Row& row : views)
        menu.add(rcCoreMsg(row.text), row.macro, current == rcCoreMsg(row.text), isFree);
    menu.addLine();
    const bool isPerspective = getSysVarInt(L"PERSPECTIVE", 0) == 1;
    menu.add(rcCoreMsg(Message::ParallelView), L"'_PERSPECTIVE 0 ", !isPerspective);
    menu.add(rcCoreMsg(Message::PerspectiveView), L"'_PERSPECTIVE 1 ", isPerspective);
}

void fillWithStyles(MacroMenu& menu, const ZrViewport& viewport)
{
    for (const ShadeModeName& each : shadeModeNames)
        menu.add(rcCoreMsg(each.text), ZrString(L"\x03\x03_SHADEMODE ") + each.word + L" ",
                 each.mode == shadeModeOf(viewport));
}
} // namespace

void showLabelMenu(const ZrVportApprCtrl& label, LabelPart part)
{
    MacroMenu menu;
    switch (part) {
    case LabelPart::Viewport: fillWithTiles(menu); break;
    case LabelPart::View: fillWithViews(menu, *label.viewport()); break;
    case LabelPart::Style: fillWithStyles(menu, *label.viewport()); break;
    case LabelPart::None: return;
    }
    if (const ZrString macro = menu.ask(label.menuCorner(part)); !macro.empty())
        zredSendCommandToExecute(zrDocManagerPtr()->curDocument(), macro.c_str(), true, false, true);
}
