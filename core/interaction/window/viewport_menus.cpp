// What the label of a viewport offers. Its menus only send commands.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "hostui/MacroMenu.h"
#include "imaging/image.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/CZrVsRenderUtility.h"
#include "variables/system_variables.h"
#include "viewports/graphics_view.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/viewport_label.h"

namespace
{
struct Row {
    unsigned text; // 0: a line
    const wchar_t* macro;
};
// The text also serves as a name: fillWithViews marks the row whose text equals the name of the
// current view. These macros are sent as they stand.
constexpr Row views[] = {
    {Message::ViewFromTop, L"'_-VIEW _TOP "},         {Message::ViewFromBottom, L"'_-VIEW _BOTTOM "},
    {Message::ViewFromLeft, L"'_-VIEW _LEFT "},       {Message::ViewFromRight, L"'_-VIEW _RIGHT "},
    {Message::ViewFromFront, L"'_-VIEW _FRONT "},     {Message::ViewFromBack, L"'_-VIEW _BACK "},
    {Message::ViewFromSouthWest, L"'_-VIEW _SWISO "}, {Message::ViewFromSouthEast, L"'_-VIEW _SEISO "},
    {Message::ViewFromNorthEast, L"'_-VIEW _NEISO "}, {Message::ViewFromNorthWest, L"'_-VIEW _NWISO "},
};
// Written without the leading \x03\x03, which fillWithTiles puts before each macro.
constexpr Row tiles[] = {
    {Message::OneTile, L"_-VPORTS _SI "},
    {Message::TwoTilesVertical, L"_-VPORTS _MO _D _2 _V "},
    {Message::TwoTilesHorizontal, L"_-VPORTS _MO _D _2 _H "},
    {Message::ThreeTilesRight, L"_-VPORTS _MO _D _3 _R "},
    {Message::ThreeTilesLeft, L"_-VPORTS _MO _D _3 _L "},
    {Message::ThreeTilesAbove, L"_-VPORTS _MO _D _3 _A "},
    {Message::ThreeTilesBelow, L"_-VPORTS _MO _D _3 _B "},
    {Message::ThreeTilesVertical, L"_-VPORTS _MO _D _3 _V "},
    {Message::ThreeTilesHorizontal, L"_-VPORTS _MO _D _3 _H "},
    {Message::FourTilesEqual, L"_-VPORTS _MO _D _4 "},
    {Message::FourTilesRight, L"_-VPORTS _MO _D _ST _R "},
    {Message::FourTilesLeft, L"_-VPORTS _MO _D _ST _L "},
};

// A layout gets a single entry, which maximizes its viewport or restores it. The arrangements are
// offered in tile mode only.
void fillWithTiles(MacroMenu& menu)
{
    if (!isTileModeOn()) {
        const bool isFilling = getSysVarInt(L"VPMAXIMIZEDSTATE") != 0;
        return menu.add(rcCoreMsg(isFilling ? Message::RestoreViewport : Message::MaximizeViewport),
                        isFilling ? L"\x03\x03_VPMIN " : L"\x03\x03_VPMAX ");
    }
    // One command serves both ways, and only the text depends on the count: with three tiles it
    // offers to maximize, with one to restore.
    menu.add(rcCoreMsg(zredNumberOfViewports() > 1 ? Message::MaximizeViewport : Message::RestoreTiles),
             L"\x03\x03_-VPORTS _T ");
    menu.addWithin(Message::TileArrangements, [&] {
        menu.addNamed(Message::NamedTiles, namedTileSets(), L"\x03\x03_-VPORTS _R ", {});
        // The ZrString on the left makes the plus join texts; two plain literals or pointers
        // couldn't be added.
        for (const Row& row : tiles)
            menu.add(rcCoreMsg(row.text), ZrString(L"\x03\x03") + row.macro);
        menu.addLine();
        menu.add(rcCoreMsg(Message::ChooseTiles), L"\x03\x03_VPORTS ");
    });
}

// Scales the thumbnail kept with the view until its longer side has 64 pixels, smaller ones
// upwards as well: 400 by 200 becomes 64 by 32. A view that can't be opened gives an empty image.
Imvel::Image pictureOfNamedView(const ZrString& name)
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(SymUtil::kView, name, id, curDwg);
    const ZrDbObjectPointer<ZrDbViewTableRecord> view(id);
    const Imvel::Image kept = view ? zr::decodePng(view->thumbnail()) : Imvel::Image();
    constexpr int side = 64;
    const int longest = std::max(kept.width(), kept.height());
    // The test for an empty picture must come first, since the other branch divides by the longer
    // side. The lower limit of 1 keeps narrow pictures alive: of 1000 by 10, the height would come
    // out as 10 * 64 / 1000 = 0.
    return kept.isEmpty() ? kept
                          : zr::resampled(kept, std::max(kept.width() * side / longest, 1),
                                          std::max(kept.height() * side / longest, 1));
}

void fillWithViews(MacroMenu& menu, const ZrViewport& viewport)
{
    // A locked viewport loses the named views from its menu, while the fixed ones stay listed and
    // get this flag. The two projections below don't depend on it.
    const bool isFree = !activeViewportIsLocked();
    ZrString current;
    getCurrentViewName(&viewport, current);
    if (isFree)
        menu.addNamed(Message::NamedViews, getCustomViews(false), L"_-VIEW _R ", current, pictureOfNamedView);
    for (const Row& row : views)
        menu.add(rcCoreMsg(row.text), row.macro, current == rcCoreMsg(row.text), isFree);
    menu.addLine();
    const bool isPerspective = getSysVarInt(L"PERSPECTIVE") == 1;
    menu.add(rcCoreMsg(Message::ParallelView), L"'_PERSPECTIVE 0 ", !isPerspective);
    menu.add(rcCoreMsg(Message::PerspectiveView), L"'_PERSPECTIVE 1 ", isPerspective);
}

void fillWithStyles(MacroMenu& menu, const ZrViewport& viewport)
{
    CZrVsRenderUtility samples;
    // Refers to samples, which lives on the stack of this function, so it may be called only until
    // fillWithStyles returns.
    const MacroMenu::PictureOf sample = [&](const ZrString& name) {
        return samples.GetRenderedImage(name, 48, 36);
    };
    const ZrString now = shortened(visualStyleName(viewport.visualStyleId()));
    std::vector<ZrString> usual = visualStyleNames(*curDwg);
    // Moves the usual styles to the front and leaves own at the first of the others. Being stable,
    // it keeps the order within both groups: with usual ones at places 2 and 4 of four, the result
    // is 2, 4, 1, 3, and own points at 1.
    const auto own = std::stable_partition(usual.begin(), usual.end(),
                                           [](const ZrString& name) { return isUsualVisualStyle(name); });
    menu.addNamed(Message::NamedStyles, {own, usual.end()}, L"\x03\x03_VSCURRENT _O ", now, sample);
    // The last function gives the text to show for a name: the flat style has a message of its
    // own, the others appear under their names.
    menu.addNames({usual.begin(), own}, L"\x03\x03_VSCURRENT _O ", now, sample, [](const ZrString& name) {
        return name == flatVisualStyle ? ZrString(rcCoreMsg(Message::NameOf2dWireframe)) : name;
    });
}
} // namespace

// The menu is filled at each call, so its marks and texts fit the state at the click. For None it
// returns before anything is shown.
void showLabelMenu(const ZrVportApprCtrl& label, LabelPart part)
{
    MacroMenu menu;
    switch (part) {
    case LabelPart::Viewport: fillWithTiles(menu); break;
    case LabelPart::View: fillWithViews(menu, *label.viewport()); break;
    case LabelPart::Style: fillWithStyles(menu, *label.viewport()); break;
    case LabelPart::None: return;
    }
    menu.show(label.menuCorner(part));
}
