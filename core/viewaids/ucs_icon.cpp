/*
 * Keeps the icons of all viewports in one display segment and makes it anew only when their
 * strokes have changed. For each viewport that may show an icon, its coordinate system is turned
 * into window pixels, and iconFigure makes the strokes from that. The strokes drawn last stay with
 * the document next to their segment, and the comparison with them decides whether the display is
 * touched at all.
 */
#include "viewaids/ucs_icon.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "viewaids/private/icon_bits.h"
#include "viewaids/private/IconFigure.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

namespace
{
// What the display holds for one document. A segment of 0 means that nothing is drawn, so there is
// nothing to remove.
struct ShownIcons {
    IconStrokes strokes;
    Vrel::Segment segment = 0;
};

// The z axis isn't compared, as it follows from the other two.
bool isSame(const UcsData& a, const UcsData& b)
{
    return a.origin.isEqualTo(b.origin) && a.xAxis.isEqualTo(b.xAxis) && a.yAxis.isEqualTo(b.yAxis);
}

bool hasIcon(const ZrViewport& viewport)
{
    if (!(viewport.settings().ucsIcon & kIconOn) || !viewport.isOnScreen() ||
        !isIconAllowed(viewport.context()))
        return false;
    // With tiles any viewport may have an icon. On a layout it is either the sheet or the windows
    // on it, depending on where the user works.
    const bool worksOnSheet = windlist->isPaperspace();
    return isTileModeOn() || viewport.isPaperspace() == worksOnSheet;
}

// One pixel along each axis of the system, as the viewport shows it.
IconView viewOf(const ZrViewport& viewport, const UcsData& ucs)
{
    const ViewScale& scale = viewport.scale();
    const ZrGeVector3d towardsUser = viewport.cvdtwv({0, 0, 1}).normal();
    const ZrGePoint3d origin = viewport.cvwtd(ucs.origin);
    IconView view;
    viewport.windowBounds(view.window.x1, view.window.y1, view.window.x2, view.window.y2);
    // The origin is put on a whole pixel: at 0.5 display units to the pixel, a place 10.3 units
    // from the left edge lies floor(20.6) = 20 pixels into the window.
    view.origin = {view.window.x1 + std::floor((origin.x - scale.window.xMin) / scale.displayPerPixel),
                   view.window.y1 + std::floor((origin.y - scale.window.yMin) / scale.displayPerPixel)};
    const ZrGeVector3d* const axes[] = {&ucs.xAxis, &ucs.yAxis, &ucs.zAxis};
    for (std::size_t i = 0; i < 3; ++i) {
        const ZrGeVector3d shown = viewport.cvwtdv(*axes[i]);
        view.axes[i] = {shown.x, shown.y};
        // For axes of length 1 this is 1 when the axis points at the user, 0 when it lies flat in
        // the picture and -1 when it points away.
        view.towardsUser[i] = towardsUser.dotProduct(*axes[i]);
    }
    view.isPerspective = viewport.settings().view.mode & ViewMode::Perspective;
    view.mayBeAtOrigin = viewport.settings().ucsIcon & kIconAtOrigin;
    return view;
}

IconStrokes allIcons()
{
    IconStrokes all;
    const UcsData current = ucsOf(*windlist);
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        if (!hasIcon(*each))
            continue;
        const UcsData ucs = ucsOf(*each);
        IconLook look;
        look.isSheet = each->isPaperspace();
        look.isWorld = isSame(ucs, UcsData());
        // Icons whose system differs from that of the first viewport in the list, the current one,
        // are pale.
        look.isPale = !isSame(ucs, current);
        const IconStrokes icon = iconFigure(viewOf(*each, ucs), look);
        all.insert(all.end(), icon.begin(), icon.end());
    }
    return all;
}

void draw(ZrDisplay& display, const IconStroke& stroke)
{
    constexpr int wholeWindow = 0;
    constexpr std::uint32_t dashes = 32u << 10;
    std::uint32_t attributes = stroke.isDashed ? dashes : 0;
    if (stroke.width > 1)
        attributes |= VrelLineAttributes::pointSize | static_cast<std::uint32_t>(stroke.width);
    // The coordinates lie in pairs of x and y, so there are half as many points as numbers.
    display.AddPolyline(wholeWindow, static_cast<int>(stroke.xy.size() / 2), stroke.xy.data(), stroke.colour,
                        kFeedbackMode, attributes, {});
}
} // namespace

bool isIconAllowed(ZrViewport::Context context)
{
    switch (context) {
    case ZrViewport::ModelSpace: return ZrRxVariablesDictionary::getBool(L"UCS2DDISPLAYSETTING", true);
    case ZrViewport::Parallel3d: return ZrRxVariablesDictionary::getBool(L"UCS3DPARADISPLAYSETTING", true);
    case ZrViewport::Perspective3d: return ZrRxVariablesDictionary::getBool(L"UCS3DPERPDISPLAYSETTING", true);
    default: return true;
    }
}

void showUcsIcons(ZrDisplay& display)
{
    constexpr std::int64_t helper = 4; // draws for no object
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !windlist)
        return;
    ShownIcons& icons = globals->part<ShownIcons>();
    IconStrokes wanted = allIcons();
    // The same strokes mean that the segment still serves, so a repaint without a change costs
    // only the comparison.
    if (wanted == icons.strokes)
        return;
    if (icons.segment)
        display.RemoveSegment(icons.segment, kFeedbackMode, Vrel::kDropHighlight);
    // The segment is set to 0 before the early return below. Otherwise, when no icon is wanted,
    // the next change would remove the old segment a second time.
    icons = {std::move(wanted), 0};
    if (icons.strokes.empty())
        return;
    display.OpenSegment(helper, kFeedbackMode, 0, 1, SegmentHints::Entity);
    for (const IconStroke& stroke : icons.strokes)
        draw(display, stroke);
    icons.segment = display.CloseSegment(kFeedbackMode);
}
