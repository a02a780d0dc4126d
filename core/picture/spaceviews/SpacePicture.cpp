/*
 * Paints lines pixel by pixel over the picture that the faces have made, or over an empty one.
 * pictureOf() takes that picture first, then adds the lines and last the outlines, so that what
 * comes later covers what came before. LinePainter brings a line into display coordinates, cuts it
 * to the window and asks the faces at each pixel whether the line is visible there.
 */
#include "spaceviews/SpacePicture.h"

#include <algorithm>
#include <cmath>

#include "regeneration/segment_output.h"
#include "spaceviews/SeenColours.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"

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
        if (m_seen.projection.clipsDepth() && !clipInDepth(part, m_seen.projection))
            return;
        paintSeen({m_seen.projection.projected(part.from), m_seen.projection.projected(part.to)}, colour);
    }

    void paintSeen(const glineseg& seen, std::uint32_t colour) // display coordinates
    {
        // Only the part within the window is walked. A line that runs far beyond it would
        // otherwise cost a step for each pixel of its whole length.
        double begin = 0, end = 1;
        if (!findPartIn(m_seen.window, seen, begin, end))
            return;
        const ZrGeVector3d way = seen.to - seen.from;
        const ZrGePoint3d from = seen.from + way * begin, to = seen.from + way * end;
        // A step is at most one pixel along the longer direction, and the place looked at is the
        // middle of the step. A way of 10 by 4 pixels takes 10 steps; one of length 0 still takes
        // one, which also keeps the division below from dividing by 0.
        const double length = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) / m_seen.pixel;
        const int steps = std::max(1, static_cast<int>(std::ceil(length)));
        const ZrGeVector3d step = (to - from) / steps;
        ZrGePoint3d place = from + step / 2;
        for (int i = 0; i < steps; ++i, place += step) {
            const int column = static_cast<int>((place.x - m_seen.window.xMin) / m_seen.pixel);
            // Rows count from the top, but y grows upwards: in a picture 100 pixels high, a place
            // half a pixel above the lower edge falls into row 99.
            const int row =
                m_pixels.height - 1 - static_cast<int>((place.y - m_seen.window.yMin) / m_seen.pixel);
            // Rounding can put a place at the very edge of the window one pixel outside the
            // picture. Visibility is asked for each pixel, so a line may vanish behind a face and
            // come out again.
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
} // namespace

FacePixels pictureOf(const ShownFaces* faces, const std::vector<SpaceLine>& lines, const SeenWindow& seen,
                     int width, int height)
{
    FacePixels pixels{width, height, {}};
    // The colours may come from a separate set of faces, but what hides a line is still asked of
    // `faces` itself, which the painter gets below.
    const ShownFaces* const filled = faces && faces->pictures ? faces->pictures.get() : faces;
    if (filled && filled->keepsColours())
        pixels = filled->pixels();
    else
        pixels.colours.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    LinePainter painter(pixels, seen, faces);
    const bool hasEdges = faces && faces->look.edges == Edges::OneColour;
    const std::uint32_t edges =
        hasEdges ? SeenColours()(ComplexColor::index(faces->look.edgeColour & 255)) : 0;
    const auto isOnFace = [&](const ZrGePoint3d& place) {
        return faces->isOnFace(seen.projection.toDisplay(place));
    };
    // Without an object the two ends and the middle are tried, and one of them on a face is
    // enough. The check for null comes first, since isOnFace() relies on it.
    const auto isEdge = [&](const SpaceLine& line) { // copies are one object: some of their lines aren't
        return faces && faces->isSolid(line.object) &&
               (line.object || isOnFace(line.from) || isOnFace(line.to) ||
                isOnFace(line.from + (line.to - line.from) / 2));
    };
    for (const SpaceLine& each : lines) {
        // Edges::None drops the edges of faces but keeps free lines. OneColour paints edges in the
        // colour of the look; otherwise they keep their own. Without faces no line counts as an
        // edge, so the look isn't read.
        const bool isOfFace = isEdge(each);
        if (!isOfFace || faces->look.edges != Edges::None)
            painter.paint(each, isOfFace && hasEdges ? edges : each.colour);
    }
    // Outlines are in display coordinates already, so they skip the projection and the cut in
    // depth. They are still tested against the faces, at the place to which `aside` has moved
    // them.
    if (faces && !faces->outlines.empty()) {
        const SeenColours colours;
        for (const ShownFaces::OutlinesOfObject& object : faces->outlines)
            for (const ShownFaces::Outline& each : object.outlines)
                if (!each.isHidden)
                    painter.paintSeen({each.line.from + each.aside, each.line.to + each.aside},
                                      colours(each.look.colour));
    }
    return pixels;
}
