/*
 * Draws the icon of a coordinate system and its grips in pixels of the viewport, and tells the
 * canvas where they can be clicked. ZrUcsCompoundTransient keeps the figure; setFigure() replaces
 * its children by one transient for the strokes and, if wanted, one for each handle that has a
 * place. The children draw from values fixed when they were made, so a change of place or hover
 * needs new ones. Click points go through worldOf(), which depends on the current viewport.
 */
#include "viewaids/UcsIconTransient.h"

#include <array>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "gi/colour.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrUcsGripTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrUcsCompoundTransient, L"ZrCompoundTransient", nullptr)

namespace
{
// The pixel counts from the viewport's lower left corner, while the conversion starts from pixels
// of the window, so the bounds are added first. Without a current viewport the result is the zero
// point.
ZrGePoint3d worldOf(const ZrPoint<int>& pixel)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    ZrGePoint3d place = viewport->cvuvtl(viewport->pixelToDisplay({pixel.x + left, pixel.y + bottom}));
    cvltw(place.data(), place.data());
    return place;
}

class StrokesTransient : public ZrDcTransient
{
public:
    explicit StrokesTransient(const IconStrokes& strokes) : m_strokes(strokes) {}

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override
    {
        drawIconStrokes(m_strokes, geometry, traits);
    }

private:
    const IconStrokes m_strokes;
};
} // namespace

// Weight, draw flags and fill type are given back as they were found, and the pattern is set to 0;
// colour and line type stay changed.
void drawIconStrokes(const IconStrokes& strokes, ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    constexpr int dashes = 32;
    const ZrDb::LineWeight weight = traits.lineWeight();
    const unsigned flags = traits.drawFlags();
    const ZrGiFillType fill = traits.fillType();
    traits.setLineType(curDwg->continuousLinetype()); // whatever layer 0 has
    for (const IconStroke& stroke : strokes) {
        ZrCmEntityColor colour;
        colour.setRGBM(stroke.colour.word);
        traits.setTrueColor(colour);
        traits.setDrawFlags(stroke.width > 1 ? flags & ~ZrGiDrawFlag::Hairline : flags);
        traits.setLineWeight(ZrDb::kWidthInPixels, static_cast<char>(stroke.width));
        traits.setLinePattern(stroke.isDashed ? dashes : 0);
        std::vector<ZrGePoint3d> points;
        // Numbers alternate between x and y; a last one without a partner is ignored, so five
        // numbers make two points.
        for (std::size_t i = 0; i + 1 < stroke.xy.size(); i += 2)
            points.emplace_back(stroke.xy[i], stroke.xy[i + 1], 0);
        const auto count = static_cast<unsigned>(points.size());
        if (stroke.isFilled) {
            traits.setDrawFlags(flags | ZrGiDrawFlag::AlwaysFills);
            traits.setFillType(kFilled);
            geometry.polygon(count, points.data());
            // Given back at once, so that the fill doesn't reach the strokes that follow.
            traits.setFillType(fill);
        } else {
            geometry.polyline(count, points.data());
        }
    }
    traits.setLinePattern(0);
    traits.setLineWeight(weight);
    traits.setDrawFlags(flags);
}

ZrUcsGripTransient::ZrUcsGripTransient(long long handle, const ZrPoint<int>& pixel, bool isUnderPointer)
    : m_handle(handle), m_pixel(pixel), m_isUnderPointer(isUnderPointer)
{
}

ZrGePoint3d ZrUcsGripTransient::clickPoint() const
{
    return worldOf(m_pixel);
}

std::unique_ptr<ZrVqInCanvasControl> ZrUcsGripTransient::newInCanvasUIControl() const
{
    return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kAutomatic);
}

// The origin is a square, ends of axes are round.
void ZrUcsGripTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    const double size = getSysVarInt(L"GRIPSIZE");
    const double x = m_pixel.x, y = m_pixel.y;
    // The square is twice GRIPSIZE wide. Its first corner is repeated for the polyline; the
    // polygon takes four of the five points.
    const ZrGePoint3d centre(x, y, 0),
        square[] = {
            {x - size, y - size, 0}, {x + size, y - size, 0}, {x + size, y + size, 0},
            {x - size, y + size, 0}, {x - size, y - size, 0},
        };
    const auto colour = [&](short index) { traits.setTrueColor(ZrCmEntityColor::fromIndex(index)); };
    const ZrGiFillType fill = traits.fillType();
    const unsigned flags = traits.drawFlags();
    // Ties what is drawn next to this handle, so that a hit on it can be told from one on the
    // lines.
    traits.setSelectionMarker(m_handle);
    traits.setDrawFlags(flags | ZrGiDrawFlag::AlwaysFills);
    traits.setFillType(kFilled);
    colour(m_isUnderPointer ? prefs().GRIPHOVER : prefs().GRIPCOLOR);
    const bool isSquare = m_handle == UcsHandle::Origin;
    std::array<ZrGePoint3d, 24> disc; // as an area it is found in its middle, too
    for (std::size_t i = 0; i < disc.size(); ++i) {
        // The 24 corners are 15 degrees apart: i = 6 lies at 90 degrees, straight above the
        // centre.
        const double angle = 2 * std::numbers::pi * static_cast<double>(i) / disc.size();
        disc[i] = {x + size * std::cos(angle), y + size * std::sin(angle), 0};
    }
    isSquare ? geometry.polygon(4, square) : geometry.polygon(disc.size(), disc.data());
    traits.setFillType(kNotFilled);
    colour(prefs().GRIPCONTOUR);
    if (!m_isUnderPointer)
        isSquare ? geometry.polyline(5, square, nullptr, m_handle)
                 : geometry.circle(centre, size, ZrGeVector3d::kZAxis);
    traits.setFillType(fill);
    traits.setDrawFlags(flags);
    traits.setSelectionMarker(UcsHandle::None);
}

// The index of a handle in the figure gives its number: 0 becomes X, which is 1, and 3 becomes
// Origin, which is 4. A handle without a place is skipped and leaves the numbers of the others
// alone.
bool ZrUcsCompoundTransient::setFigure(IconFigure figure, bool hasHandles, long long underPointer)
{
    // Compared before figure is moved from; an equal figure keeps its children.
    if (figure == m_figure && hasHandles == m_hasHandles && underPointer == m_underPointer)
        return false;
    m_figure = std::move(figure);
    m_hasHandles = hasHandles;
    m_underPointer = underPointer;
    emptyChildTransients();
    // Built from m_figure, since figure has been moved from by now.
    addChildTransient(std::make_unique<StrokesTransient>(m_figure.strokes));
    // The origin comes last: it lies over the axes, and is found first.
    for (std::size_t i = 0; hasHandles && i < m_figure.handles.size(); ++i)
        if (const auto& place = m_figure.handles[i])
            addChildTransient(std::make_unique<ZrUcsGripTransient>(
                UcsHandle::X + static_cast<long long>(i), *place,
                underPointer == UcsHandle::X + static_cast<long long>(i)));
    return true;
}

ZrGePoint3d ZrUcsCompoundTransient::clickPoint() const
{
    // front() needs a stroke, so an empty figure is sorted out first; a first stroke without
    // points gives the zero point, too.
    const std::vector<int> first = isEmpty() ? std::vector<int>() : m_figure.strokes.front().xy;
    return first.empty() ? ZrGePoint3d() : worldOf({first[0], first[1]});
}

ZrVqInCanvasControls ZrUcsCompoundTransient::getChildControls() const
{
    ZrVqInCanvasControls controls;
    // A child for which no control comes back adds nothing to the list.
    for (const ZrGiDrawable* child : getChildTransients())
        if (auto control = ZrVqInCanvasControl::getControl(child))
            controls.push_back(std::move(control));
    return controls;
}

std::unique_ptr<ZrVqInCanvasControl> ZrUcsCompoundTransient::newInCanvasUIControl() const
{
    return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kUcsIcon);
}
