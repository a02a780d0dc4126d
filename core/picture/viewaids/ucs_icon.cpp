/*
 * Gives the viewports of a document their icons and keeps these up to date. showUcsIcons drops the
 * icons of viewports that are gone, has figureIn work out a figure for each of the others, and
 * passes only changed icons on to the transient manager. The icons live in a map in the document's
 * globals; its elements keep their addresses when others come or go, and by address an icon is
 * registered and recognised. drawIcon shares iconViewOf with that path but draws at once and
 * stores nothing.
 */
#include "viewaids/ucs_icon.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "graphics/window.h"
#include "regeneration/plot_queries.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "spaceviews/MovingView.h"
#include "spaceviews/SeenWindow.h"
#include "transients/ZrTransientManagerService.h"
#include "viewaids/icon_bits.h"
#include "viewaids/UcsIconTransient.h"
#include "viewports/graphics_view.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
// By window number.
using ShownIcons = std::map<short, ZrUcsCompoundTransient>;

// The z axis needs no comparison, as x and y determine it.
bool isSame(const UcsData& a, const UcsData& b)
{
    return a.origin.isEqualTo(b.origin) && a.xAxis.isEqualTo(b.xAxis) && a.yAxis.isEqualTo(b.yAxis);
}

// With tiles each viewport on the screen qualifies. In a layout only those of the space being
// worked in do: the sheet alone, or the windows on it without the sheet.
bool hasIcon(const ZrViewport& viewport)
{
    if (!(viewport.settings().ucsIcon & kIconOn) || !viewport.isOnScreen() || inPlotPreview() ||
        !isIconAllowed(viewport.context()))
        return false;
    const bool worksOnSheet = windlist->isPaperspace();
    return isTileModeOn() || viewport.isPaperspace() == worksOnSheet;
}

// On photos it would vanish: a rim in the colour of the background, which nobody sees without one, parts
// them.
void addRim(IconStrokes& strokes, unsigned background)
{
    // Pixels on either side: a stroke of width 1 gets a rim of width 3.
    constexpr int rim = 1;
    IconStrokes all;
    for (const IconStroke& stroke : strokes)
        if (!stroke.isFilled)
            all.push_back({stroke.xy, ComplexColor::bgr(background), false, stroke.width + 2 * rim});
    // All rims come before all strokes, so that no rim covers a neighbouring stroke.
    all.insert(all.end(), strokes.begin(), strokes.end());
    strokes = std::move(all);
}

// An empty answer means no icon; showUcsIcons then takes the old one away.
IconFigure figureIn(const ZrViewport& viewport, const UcsIconState& icon)
{
    if (!hasIcon(viewport) || icon.isHidden())
        return {};
    const UcsData ucs = ucsOf(viewport);
    IconLook look;
    look.isSheet = viewport.isPaperspace();
    look.isWorld = isSame(ucs, UcsData());
    // A default UcsData serves as the world's system.
    look.isPale = !isSame(ucs, ucsOf(*windlist));
    // Hovering lights up the icon in each viewport that shares the current coordinate system,
    // while cover and handles concern the current viewport alone.
    look.isUnderPointer = !look.isPale && icon.state == UcsIconState::Hover;
    look.isCovered = &viewport == windlist && icon.covered && icon.covered->isEqualTo(ucs.origin);
    look.hasHandles = &viewport == windlist && icon.state == UcsIconState::Selected;
    IconFigure figure = iconFigure(iconViewOf(viewport, ucs), look);
    addRim(figure.strokes, viewport.backgroundColor());
    return figure;
}
} // namespace

IconView iconViewOf(const ZrViewport& viewport, const UcsData& ucs)
{
    const SeenWindow seen = MovingView::seenIn(viewport);
    const ZrGeVector3d towardsUser = seen.projection.toWorld(ZrGeVector3d(0, 0, 1)).normal();
    const ZrGePoint3d origin = seen.projection.toDisplay(ucs.origin);
    IconView view;
    view.window = {0, 0, viewport.pixelWidth() - 1, viewport.pixelHeight() - 1};
    // Whole pixels from the lower left corner of the window: 2.5 units to the right at 0.2 units a
    // pixel is 12.5, so 12. Rounding down rather than towards 0 keeps an origin just outside at -1
    // instead of moving it to 0.
    view.origin = {std::floor((origin.x - seen.window.xMin) / seen.pixel),
                   std::floor((origin.y - seen.window.yMin) / seen.pixel)};
    const ZrGeVector3d* const axes[] = {&ucs.xAxis, &ucs.yAxis, &ucs.zAxis};
    for (std::size_t i = 0; i < 3; ++i) {
        const ZrGeVector3d shown = seen.projection.toDisplay(*axes[i]);
        view.axes[i] = {shown.x, shown.y};
        // For an axis of length 1: 1 when it points at the user, 0 when it lies in the screen,
        // below 0 when it points away.
        view.towardsUser[i] = towardsUser.dotProduct(*axes[i]);
    }
    view.isPerspective = viewport.settings().view.mode & ViewMode::Perspective;
    view.isOfBodies = VsUtil::showsBodies(&viewport);
    view.place = viewport.settings().ucsIcon & kIconAtOrigin ? IconView::AtOriginIfSeen : IconView::InCorner;
    return view;
}

// Uses the view of the current viewport, but the coordinate system and place of the caller. The
// figure has the plain look and gets no rim.
void drawIcon(const UcsData& ucs, IconView::Place place, ZrGiViewportDraw& draw)
{
    IconView view = iconViewOf(*GetCurVP(), ucs);
    view.place = place;
    // Must be matched by the pop below, or what is drawn next would be placed on the screen too.
    draw.geometry().pushPositionTransform(kPositionOnScreen, ZrGePoint2d());
    drawIconStrokes(iconFigure(view, {}).strokes, draw.geometry(), draw.subEntityTraits());
    draw.geometry().popModelTransform();
}

bool isIconAllowed(ZrViewport::Context context)
{
    switch (context) {
    case ZrViewport::ModelSpace: return ZrRxVariablesDictionary::getBool(L"UCS2DDISPLAYSETTING", true);
    case ZrViewport::Parallel3d: return ZrRxVariablesDictionary::getBool(L"UCS3DPARADISPLAYSETTING", true);
    case ZrViewport::Perspective3d: return ZrRxVariablesDictionary::getBool(L"UCS3DPERPDISPLAYSETTING", true);
    // Other contexts, such as layouts, have no switch here.
    default: return true;
    }
}

void showUcsIcons()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    ZrGiTransientManager* const transients = zrgiGetTransientManager();
    if (!globals || !transients || !windlist)
        return;
    const UcsIconState& state = globals->part<UcsIconState>();
    ShownIcons& icons = globals->part<ShownIcons>();
    std::erase_if(icons, [](const auto& icon) { return !findvport(icon.first); });
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        // Creates an empty icon for a viewport met for the first time.
        ZrUcsCompoundTransient& icon = icons[each->windowNumber()];
        const bool hasHandles = each == windlist && state.state == UcsIconState::Selected;
        // Nothing new to show: the manager keeps what it has.
        if (!icon.setFigure(figureIn(*each, state), hasHandles, state.handleUnderPointer))
            continue;
        if (icon.isEmpty())
            transients->eraseTransient(&icon, {});
        else
            transients->addTransient(&icon, kTransientFeedback, TransientOrder::Usual,
                                     {each->windowNumber()});
    }
}

// Compares addresses only, and looks up with find so that asking adds no icon. Needs an open
// document and a current viewport.
bool isUcsIconOfCurrentViewport(const ZrGiDrawable* icon)
{
    const ShownIcons& icons = GetDocGlobals()->part<ShownIcons>();
    const auto own = icons.find(windlist->windowNumber());
    return own != icons.end() && &own->second == icon;
}
