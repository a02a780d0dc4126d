// ZOOM Dynamic: a box on an overview of the drawing becomes the view. It follows the pointer; each click
// changes between moving and resizing it.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "dragging/CTool.h"
#include "pal/messages.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/view_extents.h"
#include "window/ZrApViewImp.h"

namespace
{
using Area = OverlayPicture::Area;

Area outlined(const DisplayRect& r, int colour)
{
    return {{{r.xMin, r.yMin}, {r.xMax, r.yMin}, {r.xMax, r.yMax}, {r.xMin, r.yMax}},
            ComplexColor::index(colour)};
}

Area line(const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    constexpr int white = 7;
    return {{from, to}, ComplexColor::index(white)};
}

// Runs while zoomd() waits for it. A left click changes between moving and resizing, and the
// pointer alters the box accordingly. The right button, Enter and Space accept the box, Escape
// refuses it. Afterwards isAccepted() and box() hold the result.
class ViewBox : public CTool
{
public:
    ViewBox(const DisplayRect& box, const DisplayRect& all, std::vector<Area> marks, double aspectRatio)
        : m_box(box), m_all(all), m_marks(std::move(marks)), m_aspectRatio(aspectRatio)
    {
        show();
    }

    bool isAccepted() const { return m_isAccepted; }
    const DisplayRect& box() const { return m_box; }

private:
    void MouseMove(unsigned, ZrPoint<int> pointer, void*) override
    {
        const ZrGePoint2d place = GetCurVP()->pixelToDisplay({pointer.x, WinNormalizeY(pointer.y)});
        if (m_isResized) {
            // The box stays at least one pixel wide, so it can't vanish or turn over when the
            // pointer passes its left side.
            const double least = GetCurVP()->scale().displayPerPixel;
            // The left side stays and the pointer marks the middle: with the left side at 10 and
            // the pointer at 25 the width is 30. The inner max keeps the upper bound from falling
            // below the lower one, which std::clamp doesn't allow.
            const double width =
                std::clamp(2 * (place.x - m_box.xMin), least, std::max(m_all.xMax - m_box.xMin, least));
            const double height = width / m_aspectRatio;
            // The height follows from the width, so the box keeps the shape of the view; its
            // middle is level with the pointer.
            m_box = {m_box.xMin, place.y - height / 2, m_box.xMin + width, place.y + height / 2};
        } else {
            m_box = DisplayRect::around(place, m_box.width(), m_box.height());
        }
        // Both ways of changing the box can carry it over the edge of the overview.
        m_box = keptInside(m_box, m_all);
        show();
    }
    void LButtonDown(unsigned, ZrPoint<int>, void*) override
    {
        m_isResized = !m_isResized;
        show();
    }
    void RButtonDown(unsigned, ZrPoint<int>, void*) override { end(true); }
    bool KeyDown(unsigned key, unsigned, unsigned, void*) override
    {
        const bool accepts = key == zr::Key::Enter || key == zr::Key::Space;
        if (accepts || key == zr::Key::Escape)
            end(accepts);
        return true;
    }

    // The answer is set before the tool is marked as finished, since zoomd() reads it after the
    // wait.
    void end(bool accepts)
    {
        m_isAccepted = accepts;
        setFinished(true);
    }

    // A cross while the box moves, an arrow at its right side while that follows the pointer.
    void show()
    {
        constexpr int white = 7;
        constexpr double markShare = 40; // of the overview's height
        // Taken from the overview's height, so the marks look equally large in any drawing: 2
        // units in one that is 80 high.
        const double size = m_all.height() / markShare;
        // Starts from the fixed outlines each time, because the picture is given the whole set
        // anew.
        std::vector<Area> areas = m_marks;
        areas.push_back(outlined(m_box, white));
        const ZrGePoint2d centre = m_box.centre();
        const ZrGePoint2d tip(m_box.xMax, centre.y);
        if (m_isResized) {
            areas.push_back(line({tip.x - 2 * size, tip.y}, tip));
            areas.push_back(line({tip.x - size, tip.y - size}, tip));
            areas.push_back(line({tip.x - size, tip.y + size}, tip));
        } else {
            areas.push_back(line({centre.x - size, centre.y - size}, {centre.x + size, centre.y + size}));
            areas.push_back(line({centre.x - size, centre.y + size}, {centre.x + size, centre.y - size}));
        }
        m_picture.show(areas);
        zredUpdateDisplayNoForce();
    }

    DisplayRect m_box;
    const DisplayRect m_all;
    const std::vector<Area> m_marks;
    const double m_aspectRatio;
    bool m_isResized = false;
    bool m_isAccepted = false;
    OverlayPicture m_picture;
};

// All that is drawn, as far as it is kept, but no more than 25 times what is seen now.
struct Range {
    double from, to;
};
// Works on one axis. With 0 to 1000 kept, 100 to 900 drawn and 400 to 410 seen, the 800 units
// exceed 25 * 10, so half becomes 120 and the result is 285 to 525.
Range shownRange(Range drawn, Range kept, Range seen)
{
    constexpr double inside = 0.0001, most = 25;
    // Keeps the range a little inside what is kept, here by 0.1 at each end of 1000 units.
    const double margin = (kept.to - kept.from) * inside;
    const Range all{std::max(kept.from + margin, drawn.from), std::min(kept.to - margin, drawn.to)};
    const double view = seen.to - seen.from;
    if (all.to - all.from <= most * view)
        return all.from < all.to ? all : seen;
    const double half = (most - 1) / 2 * view;
    // Centred on the present view but moved to stay within the range. The bounds can't cross, as
    // the range is longer than twice half.
    const double centre = std::clamp((seen.from + seen.to) / 2, all.from + half, all.to - half);
    return {centre - half, centre + half};
}

DisplayRect overviewOf(const DisplayRect& drawn, const ViewScale& scale)
{
    const auto [kept, seen] = std::pair(scale.sheet, scale.window);
    const Range x = shownRange({drawn.xMin, drawn.xMax}, {kept.xMin, kept.xMax}, {seen.xMin, seen.xMax});
    const Range y = shownRange({drawn.yMin, drawn.yMax}, {kept.yMin, kept.yMax}, {seen.yMin, seen.yMax});
    return {x.from, y.from, x.to, y.to};
}
} // namespace

void zoomd()
{
    constexpr int blue = 5, green = 3;
    ZrViewport* const viewport = GetCurVP();
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    if (!viewport || !window)
        return;
    // These are copies of the state before the overview; the viewport's own values change as soon
    // as that is shown.
    const pview before = viewport->to_pview();
    const DisplayRect seen = viewport->scale().window, kept = viewport->scale().sheet;
    // An empty drawing has no extents, so the limits stand in; otherwise both are joined.
    const DisplayRect drawn = extentsOfSpace().value_or(limitsInView()).united(limitsInView());

    ViewChange overview;
    overview.fit(overviewOf(drawn, viewport->scale()));
    constexpr double margin = 10; // pixels, where they are kept, too
    // Adds the margin above and below: in a viewport 1000 pixels high the factor is 1.02. It is
    // left out where the larger view would reach beyond what is kept.
    const double height = overview.view.height * (1 + 2 * margin / viewport->pixelHeight());
    if (kept.contains(DisplayRect::around(overview.view.centre, overview.aspectRatio() * height, height)))
        overview.view.height = height;
    // What isn't kept of the drawing would have to be drawn anew.
    const double width = overview.aspectRatio() * overview.view.height;
    const DisplayRect wanted = DisplayRect::around(overview.view.centre, width, overview.view.height);
    overview.view.centre = keptInside(wanted, kept).centre();
    // Unrecorded, so that the overview doesn't turn up among the earlier views.
    if (!overview.showUnrecorded())
        return;
    sayLine(Message::HowToUseBox);

    // Read again after the change: the window is now the overview, within which the box may move.
    const DisplayRect all = viewport->scale().window;
    constexpr double share = 0.8; // of the overview, where the present view lies outside
    const DisplayRect box =
        all.contains(seen) ? seen
                           : DisplayRect::around(all.centre(), all.width() * share, all.height() * share);
    ViewBox tool(box, all, {outlined(drawn, blue), outlined(seen, green)}, overview.aspectRatio());
    const bool isThere = window->SetActiveToolAndWait(&tool);
    if (!isThere || !GetCurVP())
        return;
    ViewChange change;
    // The old view returns first, even if the box was refused. An accepted box is then shown from
    // there, so the step that show() records starts at the user's own view and not at the
    // overview.
    change.view = before;
    change.showUnrecorded();
    if (!tool.isAccepted())
        return;
    change.fit(tool.box());
    change.show();
}
