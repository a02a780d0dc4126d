#include "spaceviews/MovingView.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "application/current_drawing.h"
#include "display/colour_palette.h"
#include "display/ZrDisplay.h"
#include "regeneration/segment_output.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceBackground.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"

namespace
{
constexpr std::uint32_t opaque = 0xFF000000;

// Lines on a picture that has the faces already.
class LinePainter
{
public:
    LinePainter(FacePixels& pixels, const SeenWindow& seen, const ShownFaces* faces)
        : m_pixels(pixels), m_seen(seen), m_faces(faces)
    {
    }

    void paint(const SpaceLine& line, std::uint32_t colour)
    {
        glineseg part{m_seen.projection.toDisplay(line.from, false),
                      m_seen.projection.toDisplay(line.to, false)};
        if (m_seen.projection.clipsDepth() && !zclipseg(part, m_seen.projection))
            return;
        paintSeen({m_seen.projection.projected(part.from), m_seen.projection.projected(part.to)}, colour);
    }

    void paintSeen(const glineseg& seen, std::uint32_t colour) // display coordinates
    {
        double begin = 0, end = 1;
        if (!findPartIn(m_seen.window, seen, begin, end))
            return;
        const ZrGeVector3d way = seen.to - seen.from;
        const ZrGePoint3d from = seen.from + way * begin, to = seen.from + way * end;
        const double length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) / m_seen.pixel;
        const int steps = std::max(1, static_cast<int>(std::ceil(length)));
        const ZrGeVector3d step = (to - from) / steps;
        ZrGePoint3d place = from + step / 2;
        for (int i = 0; i < steps; ++i, place += step) {
            const int column = static_cast<int>((place.x - m_seen.window.xMin) / m_seen.pixel);
            const int row =
                m_pixels.height - 1 - static_cast<int>((place.y - m_seen.window.yMin) / m_seen.pixel);
            if (column < 0 || row < 0 || column >= m_pixels.width || row >= m_pixels.height ||
                (m_faces && !m_faces->isVisible(place)))
                continue;
            m_pixels.colours[static_cast<std::size_t>(row) * static_cast<std::size_t>(m_pixels.width) +
                             static_cast<std::size_t>(column)] = opaque | colour;
        }
    }

private:
    FacePixels& m_pixels;
    const SeenWindow& m_seen;
    const ShownFaces* const m_faces;
};

std::uint32_t colourOfIndex(int index)
{
    return ComplexColor::bgr(getrgb(index)).word & ~opaque;
}
} // namespace

MovingView::MovingView() : m_viewport(GetCurVP()), m_look(m_viewport ? lookOf(*m_viewport) : FaceLook()) {}

MovingView::~MovingView()
{
    hide();
}

void MovingView::hide()
{
    ZrDisplay* const display = m_viewport ? m_viewport->display() : nullptr;
    if (display && m_shown)
        display->RemoveSegment(m_shown, kImageMode, Vrel::kDropHighlight);
    m_shown = 0;
}

void MovingView::gather()
{
    m_isGathered = true;
    const OverrideCurrentVp current(m_viewport);
    const GenerationListScope alone(std::vector{m_viewport});
    if (m_look.hidesLines) {
        const OnlyViewChanges sinceItWasDrawn;
        m_model = SpaceModel::of(*m_viewport);
    }
    m_lines = linesOf(*m_viewport);
    if (!m_lines || !m_model || m_look.edges != Edges::None)
        return;
    std::unordered_set<const ZrDbStub*> solids;
    for (const SpaceModel::Object& each : m_model->objects())
        solids.insert(each.entity);
    std::erase_if(*m_lines, [&](const SpaceLine& each) { return solids.contains(each.object); });
}

FacePixels MovingView::picture(const SeenWindow& seen) const
{
    const std::shared_ptr<const ShownFaces> faces =
        m_model ? facesOf(*m_model, *m_viewport, seen, m_look) : nullptr;
    FacePixels pixels;
    if (faces && m_look.fills) {
        pixels = faces->pixels();
    } else {
        pixels = {m_viewport->pixelWidth(), m_viewport->pixelHeight(), {}};
        pixels.colours.resize(static_cast<std::size_t>(pixels.width) *
                              static_cast<std::size_t>(pixels.height));
    }
    if (!m_lines)
        return pixels;
    LinePainter painter(pixels, seen, faces.get());
    const std::uint32_t edges = colourOfIndex(m_look.edgeColour & 255);
    const bool hasEdges = faces && m_look.edges == Edges::OneColour;
    for (const SpaceLine& each : *m_lines)
        painter.paint(each, hasEdges && faces->isSolid(each.object) ? edges : each.colour);
    constexpr int foreground = 7;
    for (std::size_t i = 0; faces && i < faces->outlines.size(); ++i)
        painter.paintSeen(faces->outlines[i].line, colourOfIndex(foreground));
    return pixels;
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
    FacePixels pixels = picture(seen);
    SpaceBackground(*m_viewport).layUnder(pixels, seen);
    hide();
    int left, bottom, right, top;
    m_viewport->windowBounds(left, bottom, right, top);
    constexpr int visible = 1;
    display->Vrel::OpenSegment(0, kImageMode, 0, visible, SegmentHints::Entity);
    // What a picture has beyond the window lies above it and to its right.
    display->AddImage(m_viewport->index(), left, bottom + pixels.height - 1, pixels.width, pixels.height,
                      pixels.colours.data(), kImageMode, {});
    m_shown = display->CloseSegment(kImageMode);
    display->ForceUpdateDisplay(false);
}
