/*
 * Shows quick pictures of the current viewport while its view changes. Faces and lines are
 * gathered once, at the first call that needs them; show then makes a picture for each view and
 * puts it on the display as a segment in place of the last. The static pointer `moving` tells
 * seenIn whose picture is up, so that what lies over the viewport can follow the same view. hide,
 * also called by the destructor, takes the picture away.
 */
#include "spaceviews/MovingView.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "regeneration/hidden_lines.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceBackground.h"
#include "spaceviews/SpaceModel.h"
#include "spaceviews/SpacePicture.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"

MovingView::MovingView(DrawCopies draw)
    : m_viewport(GetCurVP()), m_look(m_viewport ? lookOf(*m_viewport) : FaceLook()), m_draw(std::move(draw))
{
}

MovingView::~MovingView()
{
    hide();
}

void MovingView::hide()
{
    ZrDisplay* const display = m_viewport ? m_viewport->display() : nullptr;
    if (display && m_shown)
        display->RemoveSegment(m_shown, kImageMode, Vrel::kDropHighlight);
    // The number is forgotten even without a display, so a second call does nothing more. `moving`
    // is cleared just by its own view, as another may have taken over.
    m_shown = 0;
    if (moving == this)
        moving = nullptr;
}

SeenWindow MovingView::seenIn(const ZrViewport& viewport)
{
    // `moving` is set after m_seen, so there is a window to copy whenever it isn't null.
    return moving && moving->m_viewport == &viewport ? *moving->m_seen : SeenWindow(viewport);
}

void MovingView::gather()
{
    // Set before the work: after an interruption the gathering isn't started again by each show,
    // which then finds neither faces nor lines and leaves.
    m_isGathered = true;
    followChangedFaces();
    const OverrideCurrentVp current(m_viewport);
    const GenerationListScope alone(std::vector{m_viewport});
    if (m_draw) {
        if (m_look.hidesLines)
            m_model = SpaceModel::ofCopies(*m_viewport, kImageMode, m_draw);
        m_lines =
            std::make_shared<const std::vector<SpaceLine>>(linesOfCopies(*m_viewport, kImageMode, m_draw));
        return;
    }
    if (m_look.hidesLines) {
        const OnlyViewChanges sinceItWasDrawn;
        m_model = SpaceModel::of(*m_viewport);
    }
    m_lines = linesOf(*m_viewport);
    // From here on it is about filled faces without edges. Lines of objects that have faces would
    // draw those edges after all, so they are dropped; lines of other objects, such as plain
    // curves, stay.
    if (!m_lines || !m_model || m_look.edges != Edges::None)
        return;
    std::unordered_set<const ZrDbStub*> solids;
    for (const SpaceModel::Object& each : m_model->objects())
        solids.insert(each.entity);
    auto others = std::make_shared<std::vector<SpaceLine>>();
    std::ranges::copy_if(*m_lines, std::back_inserter(*others),
                         [&](const SpaceLine& each) { return !solids.contains(each.object); });
    m_lines = std::move(others);
}

// The depth is the median of line ends and face corners inside the window, so a few far objects
// hardly shift it. A line that crosses the window with both ends outside doesn't count.
std::optional<double> MovingView::depthInWindow()
{
    if (!m_viewport)
        return {};
    if (!m_isGathered)
        gather();
    const pview view = m_viewport->to_pview();
    const double aspectRatio = m_viewport->settings().aspectRatio;
    const ViewProjection projection(view, aspectRatio);
    const DisplayRect window = DisplayRect::around(view.centre, view.height * aspectRatio, view.height);
    std::vector<double> depths;
    const auto take = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d seen = projection.toDisplay(place);
        // The rectangle has no size: it is the point itself.
        if (window.contains({seen.x, seen.y, seen.x, seen.y}))
            depths.push_back(seen.z);
    };
    for (const SpaceLine& line : m_lines ? *m_lines : std::vector<SpaceLine>()) {
        take(line.from);
        take(line.to);
    }
    if (m_model)
        for (const SpaceModel::Object& object : m_model->objects())
            for (const SpaceModel::Face& face : m_model->faces(object))
                std::ranges::for_each(m_model->corners(face), take);
    if (depths.empty())
        return {};
    // With an even count this is the upper of the two in the middle: for 1, 2, 8 and 9 it is 8. A
    // partial sort is enough to find it.
    const auto middle = depths.begin() + static_cast<std::ptrdiff_t>(depths.size() / 2);
    std::ranges::nth_element(depths, middle);
    return *middle;
}

void MovingView::show(const pview& view)
{
    ZrDisplay* const display = m_viewport ? m_viewport->display() : nullptr;
    if (!display)
        return;
    if (!m_isGathered)
        gather();
    if (!m_model && !m_lines)
        return;
    SeenWindow seen(*m_viewport, view);
    seen.isMoving = true;
    const auto faces = m_model ? facesOf(*m_model, seen, m_look) : nullptr;
    FacePixels pixels = pictureOf(faces.get(), m_lines ? *m_lines : std::vector<SpaceLine>(), seen,
                                  m_viewport->pixelWidth(), m_viewport->pixelHeight());
    SpaceBackground(*m_viewport).layUnder(pixels, seen);
    // The old picture goes once the new one is ready, which keeps the gap short. It has to be
    // before `moving` is set below, as hide clears that.
    hide();
    int left, bottom, right, top;
    m_viewport->windowBounds(left, bottom, right, top);
    constexpr int visible = 1;
    display->Vrel::OpenSegment(0, kImageMode, 0, visible, SegmentHints::Entity);
    // What a picture has beyond the window lies above it and to its right.
    display->AddImage(m_viewport->index(), left, bottom + pixels.height - 1, pixels.width, pixels.height,
                      pixels.colours.data(), kImageMode, {});
    m_shown = display->CloseSegment(kImageMode);
    // This copy outlives the call for seenIn, and must be in place before `moving` points here.
    m_seen = std::make_unique<const SeenWindow>(seen);
    moving = this;
    display->ForceUpdateDisplay(false);
}
