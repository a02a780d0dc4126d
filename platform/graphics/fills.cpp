/*
 * Turns fills, curves and images into records in logical units and adds them to the scene, each
 * with the box it covers. A fill is sampled into loops in its own plane, mapped by an Affine, then
 * given pattern lines or a gradient; a curve keeps a function that samples it again for another
 * tolerance; an image becomes the unit square mapped to its corners. These paths end in
 * State::addRecord, which opens a segment when none is open for the mode. Definitions passed as
 * raw pointers belong to the callee from the first line on.
 */
#include "graphics/fills.h"

#include <algorithm>
#include <cmath>

#include "geometry/curves2d.h"
#include "geometry/samples.h"
#include "graphics/paint/area.h"
#include "graphics/vrel.h"
#include "graphics/vrel_state.h"
#include "imaging/colour_words.h"

namespace
{

// An area 500 units wide is sampled to within 500 * 2e-5 = 0.01 units.
constexpr double chordTolerance = 2e-5; // of the size of the whole area

// Depth doesn't count on the screen. What comes from a slanting plane stays parallel.
zr::Affine planeToLogical(const VrelTransformDefinition& placement)
{
    ZrGeMatrix3d m;
    if (placement.hasModel)
        m = placement.model;
    // The model has to act first, so the display matrix is multiplied from the left.
    if (placement.hasWorldToDisplay)
        m = placement.worldToDisplay * m;
    const auto& min = placement.windowMin;
    const auto& scale = placement.scale;
    // The column for z is left out, since points of the plane have z = 0. With a shift of 12, a
    // window minimum of 10 and a scale of 4, the origin lands at (12 - 10) * 4 = 8.
    return {m(0, 0) * scale[0], m(0, 1) * scale[0], (m(0, 3) - min[0]) * scale[0],
            m(1, 0) * scale[1], m(1, 1) * scale[1], (m(1, 3) - min[1]) * scale[1]};
}

// Gives the length of the longest matrix column, that is, how far the most stretched unit vector
// of an axis reaches. AddCurve uses it to turn a logical tolerance into one in the curve's units.
double largestScale(const ZrGeMatrix3d& m)
{
    double largest = 0;
    for (int axis = 0; axis < 3; ++axis)
        largest = std::max(largest, std::hypot(m(0, axis), m(1, axis), m(2, axis)));
    return largest;
}

struct PlaneBox {
    // Starts inside out, so the first point added sets both ends. Without points size() is minus
    // infinity, which loopsOf raises to its least tolerance.
    double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};

    void add(double x, double y)
    {
        low[0] = std::min(low[0], x);
        low[1] = std::min(low[1], y);
        high[0] = std::max(high[0], x);
        high[1] = std::max(high[1], y);
    }
    double size() const { return std::max(high[0] - low[0], high[1] - low[1]); }
};

std::vector<double> sampled(const VrelFillEdgeLoops::Loop& loop, double tolerance)
{
    std::vector<double> xy;
    for (const ZrGeCurve2d* curve : loop)
        for (const ZrGePoint2d& p : zr::samplesOf(*curve, tolerance)) {
            // Where one curve begins exactly at the end of the last, the joint would appear twice.
            // Only neighbours are compared, so a closing point equal to the loop's first one
            // stays.
            const bool isRepeated = xy.size() >= 2 && xy[xy.size() - 2] == p.x && xy.back() == p.y;
            if (!isRepeated && std::isfinite(p.x + p.y))
                xy.insert(xy.end(), {p.x, p.y});
        }
    return xy;
}

// Loops that cut come last.
zr::Loops loopsOf(const VrelFillEdgeLoops& edges)
{
    // The tolerance comes from the box of all loops together, so a small hole is sampled as finely
    // as the outline around it.
    PlaneBox box;
    for (const auto& loop : edges.loops)
        for (const ZrGeCurve2d* curve : loop) {
            const ZrGeBoundBlock2d block = curve->boundBlock();
            ZrGePoint2d min, max;
            block.getMinMaxPoints(min, max);
            box.add(min.x, min.y);
            box.add(max.x, max.y);
        }
    // The lower limit keeps the tolerance above 0 when there are no curves or all shrink to one
    // point.
    const double tolerance = std::max(box.size() * chordTolerance, 1e-12);
    zr::Loops loops;
    // The first pass takes the ordinary loops, the second those that cut. With textBoundary 0, 1,
    // 0 the loops are stored in the order 0, 2, 1 and cutsFrom is 2.
    for (const bool cuts : {false, true}) {
        if (cuts)
            loops.cutsFrom = static_cast<int>(loops.counts.size());
        for (int i = 0; i < edges.loops.length(); ++i) {
            // textBoundary may be shorter than the loops; a loop without an entry doesn't cut.
            if ((i < edges.textBoundary.length() && edges.textBoundary[i] > 0) != cuts)
                continue;
            const auto xy = sampled(edges.loops[i], tolerance);
            loops.xy.insert(loops.xy.end(), xy.begin(), xy.end());
            // A loop that gave no points is still counted, with 0, so that counts and cutsFrom
            // agree.
            loops.counts.push_back(static_cast<int>(xy.size() / 2));
        }
    }
    return loops;
}

void addPattern(zr::AreaRecord& area, const VrelHatchTesseDefinition& hatch, const zr::Affine& toLogical)
{
    area.mostLines = hatch.mostLines;
    for (const VrelHatchPatLine& line : hatch.lines) {
        const zr::Affine place{line.offsetX, std::cos(line.angle), line.baseX,
                               line.offsetY, std::sin(line.angle), line.baseY};
        zr::PatternLines lines{toLogical.after(place), {}};
        for (int i = 0; i < line.dashes.length(); ++i)
            lines.dashes.push_back(line.dashes[i]);
        const bool isFromTheSide = toLogical.area() == 0; // nothing is drawn, but windows find the area
        // Zero area means that the offset runs along the line itself, so the family covers no
        // surface and is dropped. Seen from the side each family has zero area; those are kept, or
        // AddHatch would find the pattern empty and add nothing.
        if (lines.place.isFinite() && (lines.place.area() != 0 || isFromTheSide))
            area.pattern.push_back(std::move(lines));
    }
}

void addGradient(zr::AreaRecord& area, const VrelGradientFillDefinition& fill, const zr::Loops& inPlane,
                 const zr::Affine& toLogical)
{
    // Returning here leaves the area without gradient colours. A mapping of zero area has no
    // inverse, which the last step needs.
    if (!fill.isGradient || fill.colours.empty() || toLogical.area() == 0)
        return;
    for (const std::uint32_t colour : fill.colours)
        area.colours.push_back(colour & 0xFFFFFF);
    area.gradient = static_cast<int>(fill.gradientType);
    const double c = std::cos(fill.angle), s = std::sin(fill.angle);
    // Turns the plane back by the angle, so that the direction of the gradient becomes the x axis
    // and the box is measured along it.
    const zr::Affine turned{c, s, 0, -s, c, 0};
    PlaneBox box;
    const auto add = [&](double x, double y) { box.add(turned.atX(x, y), turned.atY(x, y)); };
    // The edges set the extent only if no range is given; otherwise the range alone does.
    for (std::size_t i = 0; fill.range.empty() && i + 1 < inPlane.xy.size(); i += 2)
        add(inPlane.xy[i], inPlane.xy[i + 1]);
    for (const ZrGePoint2d& point : fill.range)
        add(point.x, point.y);
    // Keeps the divisions below from dividing by 0 when the extent is flat in one direction.
    const double width = std::max(box.high[0] - box.low[0], 1e-300),
                 height = std::max(box.high[1] - box.low[1], 1e-300);
    const double moved = std::clamp(fill.shift, 0.0, 1.0) / 4; // towards the upper left
    // A shift of 1 gives moved = 0.25, so the middle (0.5, 0.5) of the unit square lies at 0.25 of
    // the width and 0.75 of the height.
    const zr::Affine toUnit{1 / width, 0,          -box.low[0] / width + moved,
                            0,         1 / height, -box.low[1] / height - moved};
    // Runs from logical units back to the plane, then turns, then scales to the unit square, so a
    // painter can ask for the colour at a logical point.
    area.toGradient = toUnit.after(turned).after(toLogical.inverse());
}

zr::LogicalBox boxOf(const zr::Loops& loops)
{
    // The limits lie just inside the range of int, so rounding and the cast can't overflow for a
    // far or infinite coordinate.
    const auto whole = [](double value) {
        return static_cast<int>(std::lround(std::clamp(value, -2147483000.0, 2147483000.0)));
    };
    zr::LogicalBox box;
    for (std::size_t i = 0; i + 1 < loops.xy.size(); i += 2)
        box.add(whole(loops.xy[i]), whole(loops.xy[i + 1]));
    return box;
}

// Reads four bytes for each pixel, rows without gaps, and packs them into words with alpha on top
// and byte 0 lowest. Modes other than the two named keep the alpha as it comes.
zr::PixelLevel levelOf(int width, int height, const std::uint8_t* bytes, int transparencyMode)
{
    enum { Opaque = 0, OneBit = 1 };
    zr::PixelLevel level{width, height, {}};
    const auto count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    level.pixels.resize(count);
    for (std::size_t i = 0; i < count; ++i, bytes += 4) {
        std::uint32_t alpha = bytes[3];
        if (transparencyMode == Opaque)
            alpha = 255;
        else if (transparencyMode == OneBit)
            alpha = alpha >= 128 ? 255 : 0;
        // Colours are multiplied by alpha, with 127 added for rounding: 200 at alpha 128 gives
        // 25727 / 255 = 100. At alpha 0 the whole word is 0.
        const auto part = [&](int channel) { return (bytes[channel] * alpha + 127) / 255; };
        level.pixels[i] = alpha << 24 | part(2) << 16 | part(1) << 8 | part(0);
    }
    return level;
}

} // namespace

void VrelTransformDefinition::setTransform(const double (&newAcceptedMin)[2],
                                           const double (&newAcceptedMax)[2], const double (&newWindowMin)[2],
                                           const double (&newWindowMax)[2], const double (&newScale)[2],
                                           const ZrGeMatrix3d* toDisplay, const ZrGeMatrix3d* ofModel)
{
    for (int axis = 0; axis < 2; ++axis) {
        acceptedMin[axis] = newAcceptedMin[axis];
        acceptedMax[axis] = newAcceptedMax[axis];
        windowMin[axis] = newWindowMin[axis];
        windowMax[axis] = newWindowMax[axis];
        scale[axis] = newScale[axis];
    }
    // A null matrix only clears its flag; the stored matrix keeps its old value and planeToLogical
    // doesn't read it.
    hasWorldToDisplay = toDisplay;
    hasModel = ofModel;
    if (toDisplay)
        worldToDisplay = *toDisplay;
    if (ofModel)
        model = *ofModel;
}

void Vrel::State::addRecord(int viewport, DrawingMode mode, const zr::Pen& pen, zr::Record record,
                            const zr::LogicalBox& box)
{
    // Remembered before opening, so that only a segment opened here is closed again. Closing one
    // that the caller opened would cut off its later records.
    const bool isLoose = !scene.isOpen(mode);
    if (isLoose)
        scene.open(0, mode, 0, true, SegmentHints::Entity);
    scene.addRecord(viewport, mode, pen, std::move(record), box);
    if (isLoose)
        scene.close(mode);
}

Imvel::Image pictureOf(const VrelGradientFillDefinition& fill, int pixels)
{
    // The unit square stands in for the edges, so the picture gets its colours by the same
    // addGradient as a fill in a drawing.
    const zr::Loops square{{0, 0, 1, 0, 1, 1, 0, 1}, {4}};
    zr::AreaRecord area;
    addGradient(area, fill, square, {});
    Imvel::Image picture(pixels, pixels);
    // Without colours there is nothing to compute and the picture stays as it was constructed.
    for (int y = 0; y < pixels && !area.colours.empty(); ++y)
        for (int x = 0; x < pixels; ++x) {
            // Colours are taken at pixel centres: with 4 pixels the first is at 0.125. Row 0 is
            // the lower edge of the square.
            const double inX = (x + 0.5) / pixels, inY = (y + 0.5) / pixels;
            const std::uint32_t colour =
                zr::gradientColour(area, area.toGradient.atX(inX, inY), area.toGradient.atY(inX, inY));
            picture.row(y)[x] = zr::opaque | zr::swapRedAndBlue(colour);
        }
    return picture;
}

void Vrel::AddHatch(int viewport, VrelFillDefinition* fill, std::int64_t, ComplexColor colour,
                    DrawingMode mode, VrelLineAttributes attributes, VrelTransparency transparency)
{
    // Taken over before the first check, so each return deletes the definition.
    const std::unique_ptr<VrelFillDefinition> owned(fill);
    if (!fill)
        return;
    const zr::Affine toLogical = planeToLogical(*fill);
    if (!toLogical.isFinite())
        return;
    // Kept in the plane as well, because addGradient measures its extent there and not in logical
    // units.
    const zr::Loops inPlane = loopsOf(fill->edges);
    zr::AreaRecord area;
    area.loops = inPlane.mapped(toLogical);
    if (const auto* hatch = dynamic_cast<const VrelHatchTesseDefinition*>(fill)) {
        addPattern(area, *hatch, toLogical);
        // An area with neither pattern nor gradient stands for a fill of one colour, so a hatch
        // without usable lines must not be added.
        if (area.pattern.empty())
            return;
    } else if (const auto* graded = dynamic_cast<const VrelGradientFillDefinition*>(fill))
        addGradient(area, *graded, inPlane, toLogical);
    // Computed before the call, since the area is moved from there and the order in which
    // arguments are evaluated isn't fixed.
    const auto box = boxOf(area.loops);
    m_state->addRecord(viewport, mode, {colour, attributes, transparency, 0}, std::move(area), box);
}

void Vrel::AddCurve(int viewport, VrelCurve3dDefinition* definition, ComplexColor colour, DrawingMode mode,
                    VrelLineAttributes attributes, VrelTransparency transparency)
{
    const std::unique_ptr<VrelCurve3dDefinition> owned(definition);
    if (!definition || !definition->curve)
        return;
    // The record outlives the definition, so the sampler shares the curve and captures matrix,
    // scale and window by value.
    const std::shared_ptr<const ZrGeCurve3d> curve = definition->curve;
    ZrGeMatrix3d toDisplay = definition->hasModel ? definition->model : ZrGeMatrix3d();
    if (definition->hasWorldToDisplay)
        toDisplay = definition->worldToDisplay * toDisplay;
    const double scale[2] = {definition->scale[0], definition->scale[1]},
                 min[2] = {definition->windowMin[0], definition->windowMin[1]};
    // Logical units for one unit of the curve, where it is stretched most. It is a divisor below,
    // so zero, infinite and NaN values end the call.
    const double unit = largestScale(toDisplay) * std::max(std::fabs(scale[0]), std::fabs(scale[1]));
    if (!std::isfinite(unit) || !(unit > 0))
        return;
    // Takes a tolerance in logical units: with unit = 50, a tolerance of 0.5 asks the curve for
    // 0.01 of its own units.
    const auto sample = [=](double tolerance) {
        std::vector<double> xy;
        for (const ZrGePoint3d& point : zr::samplesOf(*curve, tolerance / unit)) {
            const ZrGePoint3d shown = toDisplay * point;
            xy.insert(xy.end(), {(shown.x - min[0]) * scale[0], (shown.y - min[1]) * scale[1]});
        }
        return xy;
    };
    zr::CurveRecord record(sample);
    constexpr double coarse = 1e-3; // of the curve's size: enough for its box
    const auto block = curve->boundBlock();
    const double size = (block.maxPoint() - block.minPoint()).length() * unit;
    // The limit of 1e-6 keeps the tolerance positive for a curve of no size.
    const zr::Loops rough{sample(std::max(size * coarse, 1e-6)), {}};
    zr::LogicalBox box = boxOf(rough);
    if (box.isEmpty() ||
        !std::all_of(rough.xy.begin(), rough.xy.end(), [](double v) { return std::isfinite(v); }))
        return;
    // Rough chords can cut inside the true curve by about the tolerance, so the box grows by that
    // and one more: a size of 5000 gives 5 + 1 = 6.
    const auto margin = static_cast<int>(std::min(size * coarse + 1, 1e9));
    const auto within = [](std::int64_t value) {
        return static_cast<int>(std::clamp<std::int64_t>(value, INT_MIN + 1, INT_MAX));
    };
    // Added up in 64 bits and then clamped, because a box near the end of the range of int would
    // overflow.
    box.add(within(std::int64_t{box.x1} - margin), within(std::int64_t{box.y1} - margin));
    box.add(within(std::int64_t{box.x2} + margin), within(std::int64_t{box.y2} + margin));
    m_state->addRecord(viewport, mode, {colour, attributes, transparency, 0}, std::move(record), box);
}

int Vrel::AddLgscImage(int viewport, const std::int64_t (&corners)[17], int count, int width, int height,
                       const void* pixels, DrawingMode mode, int transparencyMode, int filter,
                       VrelTransparency transparency, int contours, const int* counts, const int* xy)
{
    constexpr int mostSide = 30000, mostPixels = 400'000'000;
    // Dividing avoids forming the product. 20000 by 20000 just passes; 30000 by 20000 doesn't, as
    // 400'000'000 / 20000 is 20000.
    if (!pixels || width <= 0 || height <= 0 || width > mostSide || height > mostSide ||
        width > mostPixels / height)
        return 0;
    auto picture = std::make_shared<zr::SharedPicture>();
    // The pixels are copied here, so the caller's buffer is needed only during the call.
    picture->levels.push_back(
        levelOf(width, height, static_cast<const std::uint8_t*>(pixels), transparencyMode));
    const bool isSmooth = filter != 0;
    if (isSmooth)
        addSmallerLevels(*picture);
    return AddSharedImage(viewport, corners, count, std::move(picture), mode, isSmooth, transparency, 1,
                          contours, counts, xy);
}

int Vrel::AddSharedImage(int viewport, const std::int64_t (&corners)[17], int count,
                         std::shared_ptr<const zr::SharedPicture> picture, DrawingMode mode, bool isSmooth,
                         VrelTransparency transparency, double strength, int contours, const int* counts,
                         const int* xy)
{
    if (count != 4 || !picture || picture->levels.empty())
        return 0;
    zr::ImageRecord image;
    image.picture = std::move(picture);
    // Converted before subtracting, so that distant 64-bit corners can't overflow.
    const auto at = [&](int i) { return static_cast<double>(corners[i]); };
    // Maps (0, 0) to the first corner, (1, 0) to the second and (0, 1) to the fourth. The third
    // isn't read: the image is always a parallelogram.
    image.toLogical = {at(2) - at(0), at(6) - at(0), at(0), at(3) - at(1), at(7) - at(1), at(1)};
    image.isSmooth = isSmooth;
    image.strength = strength;
    // The contours lie one after another in xy, two numbers a point. With counts 4 and 3 the
    // second begins 8 numbers in.
    for (int i = 0; i < contours; ++i) {
        image.contours.counts.push_back(counts[i]);
        image.contours.xy.insert(image.contours.xy.end(), xy,
                                 xy + 2 * static_cast<std::ptrdiff_t>(counts[i]));
        xy += 2 * static_cast<std::ptrdiff_t>(counts[i]);
    }
    const auto box = boxOf(zr::Loops{{0, 0, 1, 0, 1, 1, 0, 1}, {4}}.mapped(image.toLogical));
    const zr::Pen pen{ComplexColor(ComplexColor::Foreground << 24), {}, transparency, 0};
    m_state->addRecord(viewport, mode, pen, std::move(image), box);
    return 1;
}

Vrel::Segment Vrel::CloneAndOffsetSegment(Segment after, Segment from, Segment old, std::int64_t key,
                                          int count, const int* viewports, const int* dx, const int* dy)
{
    const Segment copy = m_state->scene.copyMoved(after, from, key, count, viewports, dx, dy);
    // The old segment goes only once the copy exists, so a failed copy leaves it in place.
    if (copy && old)
        m_state->scene.remove(old);
    return copy;
}

bool Vrel::CloneAndOffsetSubsegment(Segment outer, int length, const std::int64_t* path, std::int64_t key,
                                    int count, const int* viewports, const int* dx, const int* dy)
{
    return m_state->scene.copyPartMoved(outer, {path, path + length}, key, count, viewports, dx, dy);
}
