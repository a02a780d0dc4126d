/*
 * Lets users drag the borders between the tiles of model space. A press looks for a border and
 * starts a BorderTool, whose moves only draw outlines of the result. The release works out the
 * change once more and applies it through dropBorder(), which zredViewportResize() also uses,
 * without a pointer. Places travel as shares of the drawing area, counted from below.
 */
#include "window/tile_border_tool.h"

#include <algorithm>
#include <memory>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandline/command_prompt.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "display/ZrDisplay.h"
#include "dragging/CTool.h"
#include "pal/messages.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/tile_borders.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"
#include "window/message_names.h"
#include "window/ZrApViewImp.h"
#include "winemu/bitmaps.h"

using mviews::TileChange;

namespace
{
// Needs a current display; callers test for one first. The casts keep the division from being one
// of integers: x = 200 of 800 gives 0.25, not 0.
ZrGePoint2d shareAt(const ZrPoint<int>& point)
{
    const ZrDisplay& display = *ZrDisplay::curDisplay();
    return {static_cast<double>(point.x) / display.width(),
            static_cast<double>(WinNormalizeY(point.y)) / display.height()};
}

bool dropBorder(const mviews::BorderDrag& drag, const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    // The change follows from the start of the drag and this last place alone, so the moves
    // between don't matter. A drop that changes nothing is neither applied nor announced.
    const TileChange change = changeBy(drag, to);
    if (change.kind == TileChange::Kind::None)
        return false;
    uscan(true, rcCoreMsg(Message::TilesAreDragged));
    apply(change);
    uscan(false, nullptr);
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::ViewportsResized,
                                                  static_cast<float>(from.x), static_cast<float>(from.y),
                                                  static_cast<float>(to.x), static_cast<float>(to.y),
                                                  change.kind == TileChange::Kind::Cut && !drag.isFromEnd);
    return true;
}

class BorderTool : public CTool
{
public:
    BorderTool(ZrApViewImp& view, const mviews::BorderDrag& drag, const ZrGePoint2d& from, HCURSOR cursor)
        : m_view(view), m_drag(drag), m_from(from)
    {
        m_cursor = cursor;
    }

private:
    void MouseMove(unsigned, ZrPoint<int> point, void*) override { show(changeBy(m_drag, shareAt(point))); }
    void LButtonUp(unsigned, ZrPoint<int> point, void*) override
    {
        // The outlines go before the tiles change. The members can still be read after end(),
        // since LastDrag keeps the tool alive.
        end();
        if (dropBorder(m_drag, m_from, shareAt(point)))
            promptForCommand();
    }
    // Swallows the keys during a drag. Escape needs nothing undone, because the tiles don't change
    // before the release.
    bool KeyDown(unsigned key, unsigned, unsigned, void*) override
    {
        if (key == zr::Key::Escape)
            end();
        return true;
    }

    void end()
    {
        m_pictures.clear();
        setFinished(true);
        m_view.SetActiveTool(nullptr, false);
    }

    // The outlines of the tiles that change, each tile showing its part of them.
    void show(const TileChange& change)
    {
        m_pictures.clear();
        constexpr int grey = 8, green = 3, white = 7;
        // Grey is also for a drag that changes nothing yet.
        const int colour = change.kind == TileChange::Kind::Cut    ? green
                           : change.kind == TileChange::Kind::Join ? white
                                                                   : grey;
        const ZrDisplay& display = *ZrDisplay::curDisplay();
        for (ALLWNDSIterHelper each; !each.done(); each.next()) {
            // Pixels become display coordinates through the current viewport, so each round of the
            // loop has to convert the same corners again.
            const auto cornerAt = [&](double x, double y) {
                return GetCurVP()->pixelToDisplay(
                    {static_cast<int>(x * display.width()), static_cast<int>(y * display.height())});
            };
            std::vector<OverlayPicture::Area> areas;
            for (const auto& [tile, area] : change.places) {
                OverlayPicture::Area outline{{cornerAt(area.x0, area.y0), cornerAt(area.x1, area.y0),
                                              cornerAt(area.x1, area.y1), cornerAt(area.x0, area.y1)},
                                             ComplexColor::index(colour)};
                outline.pixels = 3;
                areas.push_back(std::move(outline));
            }
            m_pictures.push_back(std::make_unique<OverlayPicture>());
            m_pictures.back()->show(std::move(areas));
        }
        zredUpdateDisplayNoForce();
    }

    ZrApViewImp& m_view;
    const mviews::BorderDrag m_drag;
    const ZrGePoint2d m_from; // as a share of the drawing area
    std::vector<std::unique_ptr<OverlayPicture>> m_pictures;
};

struct LastDrag { // the view may still be busy with a tool that has ended
    std::unique_ptr<BorderTool> tool;
};
} // namespace

// Empty unless a drag may begin: tile mode, two tiles or more, no lock, a display for shareAt()
// and a throat without a running command.
static std::optional<mviews::BorderDrag> borderUnder(const ZrApViewImp& view, const ZrPoint<int>& point,
                                                     bool cuts)
{
    const CCmdThroat* const throat = view.GetCmdThroat();
    if (!isTileModeOn() || zredNumberOfViewports() < 2 || windlocked() || !ZrDisplay::curDisplay() ||
        !throat || !throat->IsCmdThroatQuiescent())
        return {};
    return mviews::borderAt(shareAt(point), cuts);
}

// Asks neither windlocked() nor the throat, unlike a press, so that a running command doesn't
// prevent it.
void zredViewportResize(float x0, float y0, float x1, float y1, bool cuts)
{
    if (!isTileModeOn() || zredNumberOfViewports() < 2 || !ZrDisplay::curDisplay())
        return;
    // Only the target is clamped: x1 = 1.2 ends at the edge, 1. The start has to lie on a border,
    // else nothing happens.
    const ZrGePoint2d from(x0, y0), to(std::clamp(x1, 0.F, 1.F), std::clamp(y1, 0.F, 1.F));
    if (const auto drag = mviews::borderAt(from, cuts))
        dropBorder(*drag, from, to);
}

unsigned tileBorderCursor(const ZrApViewImp& view, const ZrPoint<int>& point)
{
    // The standard Windows cursors IDC_SIZEWE, IDC_SIZENS and IDC_SIZEALL, which LoadCursor()
    // finds with a null instance.
    constexpr unsigned leftRight = 32644, upDown = 32645, fourWays = 32646;
    const auto drag = borderUnder(view, point, false);
    // Where borders of both directions meet, the drag moves both, hence the cursor for all four
    // ways.
    return !drag ? 0 : drag->x && drag->y ? fourWays : drag->x ? leftRight : upDown;
}

bool pressTileBorder(ZrApViewImp& view, unsigned keyFlags, const ZrPoint<int>& point)
{
    // With Control held, the press asks for a cut.
    const auto drag = borderUnder(view, point, keyFlags & zr::KeyFlag::Control);
    if (!drag)
        return false;
    std::unique_ptr<BorderTool>& tool = GetDocGlobals()->part<LastDrag>().tool;
    // The tool of the drag before is destroyed here, at the next press, and not when it ends. The
    // view gets a bare pointer; the document's globals own the tool.
    tool = std::make_unique<BorderTool>(view, *drag, shareAt(point),
                                        LoadCursor(nullptr, tileBorderCursor(view, point)));
    view.SetActiveTool(tool.get(), true);
    return true;
}
