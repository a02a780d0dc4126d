// Areas whose edges a drawable hands over after it has said how they are filled: hatches, gradients, plain
// ones.
#include <algorithm>
#include <cmath>

#include "drawcontext/private/fill_definition.h"
#include "drawcontext/private/Primitive.h"
#include "drawcontext/private/sent_picture.h"
#include "geometry/curves2d.h"
#include "geometry/samples.h"
#include "gi/ZrGiFill.h"
#include "graphics/fills.h"
#include "imaging/colour_words.h"
#include "imaging/SharedPicture.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "settings/preference_block.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Copies the pattern into a record that doesn't refer back to it. The number of lines is limited
// by the HPMAXLINES preference, and a line without dashes keeps an empty list.
std::unique_ptr<VrelFillDefinition> recordOf(const ZrGiHatchPattern& pattern)
{
    auto record = std::make_unique<VrelHatchTesseDefinition>();
    record->mostLines = static_cast<int>(prefs().HPMAXLINES);
    for (const ZrGiHatchPattern::Line& line : pattern.lines) {
        VrelHatchPatLine drawn{line.angle, line.baseX, line.baseY, line.offsetX, line.offsetY, {}};
        for (const double dash : line.dashes)
            drawn.dashes.append(dash);
        record->lines.push_back(std::move(drawn));
    }
    return record;
}

// Fills in what belongs to the gradient itself. The deviation is added by the overload for any
// fill, the range by generateVrelGeometry(), as only that knows the edges.
std::unique_ptr<VrelFillDefinition> recordOf(const ZrGiGradientFill& gradient)
{
    auto record = std::make_unique<VrelGradientFillDefinition>();
    record->isGradient = 1;
    record->gradientType = gradient.type;
    record->angle = gradient.angle;
    record->shift = gradient.shift;
    record->adjustsAspect = gradient.adjustsAspect;
    // Colours that are neither true colours nor indexed are passed over, so the record may hold
    // fewer than the gradient.
    for (const ZrCmEntityColor& color : gradient.colors)
        if (color.isByRGB() || color.isByIndex())
            record->colours.push_back(ComplexColor::rgb(color.red(), color.green(), color.blue()).word);
    return record;
}

// Plot styles change its colours, too.
ZrGiGradientFill shownIn(const ZrViewport& viewport, ZrGiGradientFill gradient)
{
    // The gradient came by value, so the changes below stay in this copy, and without plot styles
    // it goes back as it came.
    ZrGiContextImp& context = regenContext();
    if (!context.useStyles())
        return gradient;
    ZrGiSubEntityTraitsImp& traits = context.traits();
    // Styles are looked up for the traits in force. Each colour is therefore put into them for a
    // moment, the result is read, and the old values return at the end.
    const ZrGiSubEntityTraitsImp::Values before = traits.values();
    traits.setDrawFlags(before.drawFlags | ZrGiDrawFlag::BehindOthers);
    for (ZrCmEntityColor& color : gradient.colors)
        if (color.isByRGB() || color.isByIndex()) {
            traits.setTrueColor(color);
            color.setRGBM(context.activeAttributesFromStyleCache(viewport).colour.word);
        }
    traits.setValues(before);
    return gradient;
}

std::unique_ptr<VrelFillDefinition> recordOf(const ZrGiFill& fill, const ZrViewport& viewport)
{
    // Patterns leave here. Whatever gets past this line has a gradient record, which the cast
    // further down depends on.
    if (const auto* const pattern = ZrGiHatchPattern::cast(&fill))
        return recordOf(*pattern);
    std::unique_ptr<VrelFillDefinition> record;
    // The colours are passed through the plot styles of this viewport first, so a record holds for
    // one viewport only. A plain fill uses the same type of record without the gradient's values.
    if (const auto* const gradient = ZrGiGradientFill::cast(&fill))
        record = recordOf(shownIn(viewport, *gradient));
    else
        record = std::make_unique<VrelGradientFillDefinition>();
    static_cast<VrelGradientFillDefinition&>(*record).deviation = fill.deviation;
    return record;
}

// Gives the record its way from the plane of the fill to the display. The edges themselves stay in
// plane coordinates, and the model and display matrices travel beside them.
void place(VrelTransformDefinition& record, const ZrViewport& viewport, const ZrGeMatrix3d& model)
{
    const ViewScale& scale = viewport.scale();
    const ViewProjection& projection = viewport.projection();
    // The matrix is built from where the projection puts the world's origin and its three axes.
    const ZrGePoint3d origin = projection.toDisplay(ZrGePoint3d(), false);
    ZrGeMatrix3d toDisplay;
    toDisplay.setCoordSystem(origin, projection.toDisplay(ZrGeVector3d::kXAxis),
                             projection.toDisplay(ZrGeVector3d::kYAxis),
                             projection.toDisplay(ZrGeVector3d::kZAxis));
    const DisplayRect& sheet = scale.sheet;
    record.setTransform({sheet.xMin, sheet.yMin}, {sheet.xMax, sheet.yMax}, {sheet.xMin, sheet.yMin},
                        {sheet.xMax, sheet.yMax}, {scale.unitsPerDisplay, scale.unitsPerDisplay}, &toDisplay,
                        &model);
}
} // namespace

namespace
{
// On a square. Many areas have the same, one after the other.
std::shared_ptr<const zr::SharedPicture> pictureOf(const ZrGiGradientFill& gradient)
{
    constexpr int pixels = 256; // then neighbours look alike
    // Remembers just the latest picture. Each thread has its own, so no lock is needed.
    struct Last {
        int type = 0;
        double shift = 0;
        std::vector<std::uint32_t> colours;
        std::shared_ptr<const zr::SharedPicture> picture;
    };
    thread_local Last last;
    // Built on every call, even if the old picture will do, because the colours are compared in
    // the form they have in the record.
    const auto upright = recordOf(gradient);
    auto& record = static_cast<VrelGradientFillDefinition&>(*upright);
    // A different angle is no reason for a new picture, as the turn isn't part of it.
    if (last.picture && last.type == gradient.type && last.shift == gradient.shift &&
        last.colours == record.colours)
        return last.picture;
    // Drawn upright; frameOf() does the turning when it places the picture.
    record.angle = 0;
    const Imvel::Image image = pictureOf(record, pixels);
    const auto picture = std::make_shared<zr::SharedPicture>();
    picture->width = picture->height = pixels;
    zr::PixelLevel& level = picture->levels.emplace_back(zr::PixelLevel{pixels, pixels, {}});
    // Row after row, 256 times 256 pixels. Each has red and blue exchanged and is made fully
    // opaque.
    for (int y = 0; y < pixels; ++y)
        for (int x = 0; x < pixels; ++x)
            level.pixels.push_back(zr::opaque | zr::swapRedAndBlue(image.row(y)[x]));
    // The picture is shared: whoever got the previous one keeps it alive after it is replaced
    // here.
    last = {gradient.type, gradient.shift, record.colours, picture};
    return picture;
}

// Of all its area, turned as it is.
PictureFrame frameOf(const ZrGiGradientFill& gradient, const ZrGeMatrix3d& toWorld)
{
    // Measures the range along the gradient's direction and at right angles to it. At 90 degrees,
    // along is (0, 1) and across (-1, 0), so a range from (0, 0) to (4, 2) runs from 0 to 2 along
    // and from -4 to 0 across.
    const ZrGeVector2d along(std::cos(gradient.angle), std::sin(gradient.angle)), across(-along.y, along.x);
    ZrGePoint2d low(HUGE_VAL, HUGE_VAL), high(-HUGE_VAL, -HUGE_VAL);
    for (const ZrGePoint2d& corner : gradient.range) {
        const double x = corner.asVector().dotProduct(along), y = corner.asVector().dotProduct(across);
        low = {std::min(low.x, x), std::min(low.y, y)};
        high = {std::max(high.x, x), std::max(high.y, y)};
    }
    // The way back from those two measures to the plane and then to the world. In the example, 0
    // along and -4 across is the corner (4, 0).
    const auto place = [&](double x, double y) {
        const ZrGeVector2d inPlane = along * x + across * y;
        return toWorld * ZrGePoint3d(inPlane.x, inPlane.y, 0);
    };
    return {place(low.x, low.y), place(high.x, low.y), place(high.x, high.y), place(low.x, high.y)};
}
} // namespace

void takeGradient(const ZrGiGradientFill& gradient, const ZrGeMatrix3d& toWorld,
                  const std::vector<ZrGePoint3d>& outline)
{
    // One picture serves all viewports, so the styles of the first one decide its colours. With an
    // empty list there is no front() to ask and the colours stay.
    const ZrGiGradientFill shown =
        generationList().empty() ? gradient : shownIn(*generationList().front(), gradient);
    sendPicture(ZrGiImageBGRA32(pictureOf(shown)), frameOf(shown, toWorld), outline, 0, true);
}

// Keeps copies of the fill, placing and look, because the edges are drawn later, in flushFill(),
// when the drawable may have changed its traits.
FillDefinition::FillDefinition(const ZrGiFill& fill, const ZrGeMatrix3d& model,
                               const ZrGiSubEntityTraitsImp::Values& look)
    : m_fill(fill.clone()), m_model(model), m_look(look)
{
    m_look.fill = m_fill.get(); // the one of whoever draws is gone by then
}
FillDefinition::~FillDefinition() = default;

void FillDefinition::addEdgeLoop(const ZrArray<const ZrGeCurve2d*>& loop, bool isText)
{
    // Without this an empty loop would make m_loops look as if there were something to draw.
    if (loop.isEmpty())
        return;
    m_loops.push_back({{}, isText});
    // The curves belong to the caller, so copies are kept.
    for (int i = 0; i < loop.length(); ++i)
        m_loops.back().curves.emplace_back(loop[i]->copy());
}

void FillDefinition::updateExtents() const
{
    for (const Loop& loop : m_loops)
        for (const auto& curve : loop.curves) {
            // Texts lie in the area and add nothing to its size.
            if (loop.isText)
                continue;
            // Uses the box around each curve, not the curve. Its four corners are placed in the
            // world and cut at the clip boundaries, and only what is left there widens the
            // extents. A turned arc may thus count as somewhat larger than it is.
            const auto box = curve->inSpace().boundBlock();
            const ZrGePoint3d &low = box.minPoint(), &high = box.maxPoint();
            for (const auto& part : clippedPolygon({m_model * low, m_model * ZrGePoint3d(high.x, low.y, 0),
                                                    m_model * high, m_model * ZrGePoint3d(low.x, high.y, 0)}))
                for (const ZrGePoint3d& point : part)
                    growObjectExtents(point, point);
        }
}

std::vector<ZrGePoint2d> FillDefinition::outlineOf(const Loop& loop) const
{
    // For a curve whose box has a diagonal of 50, chords may stray by 0.005.
    constexpr double share = 1e-4; // of a curve's size, by which its chords may leave it
    std::vector<ZrGePoint2d> outline;
    // Points are strung together in the order of the curves, so a loop has to be handed over in
    // sequence.
    for (const auto& curve : loop.curves) {
        const auto box = curve->inSpace().boundBlock();
        const auto points = zr::samplesOf(*curve, box.minPoint().distanceTo(box.maxPoint()) * share);
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

// Clipping happens in the world, the edges live in the plane of the fill. Each loop is therefore
// turned into points, placed, cut, and brought back by the inverse of the model.
std::vector<FillDefinition::Loop> FillDefinition::loopsWithinBoundaries() const
{
    std::vector<Loop> kept;
    ZrGeMatrix3d toPlane = m_model;
    if (!toPlane.invert())
        return kept; // it has no area
    for (const Loop& loop : m_loops) {
        std::vector<ZrGePoint3d> world;
        for (const ZrGePoint2d& point : outlineOf(loop))
            world.push_back(m_model * ZrGePoint3d(point.x, point.y, 0));
        // One loop may fall into several pieces. Each becomes a loop of its own and stays a text
        // if it was one.
        for (const auto& part : clippedPolygon(std::move(world))) {
            kept.push_back({{}, loop.isText});
            for (std::size_t i = 0; i < part.size(); ++i) {
                // The remainder closes the piece: of four points, the last segment runs from point
                // 3 back to point 0.
                const ZrGePoint3d from = toPlane * part[i], to = toPlane * part[(i + 1) % part.size()];
                kept.back().curves.push_back(
                    std::make_unique<ZrGeLineSeg2d>(ZrGePoint2d(from.x, from.y), ZrGePoint2d(to.x, to.y)));
            }
        }
    }
    return kept;
}

void FillDefinition::generateVrelGeometry() const
{
    if (m_loops.empty())
        return;
    updateExtents();
    const bool isCut = !regenBoundaryList().empty();
    // Edges further down only borrow the curves, so this must live at least as long as they are in
    // use.
    const std::vector<Loop> left = isCut ? loopsWithinBoundaries() : std::vector<Loop>();
    // A gradient runs on under what is cut off, and texts that reach beyond its area don't widen it.
    std::vector<ZrGePoint2d> range;
    // If neither holds, the range stays empty. Otherwise it is taken from the uncut loops in
    // m_loops, not from those left after clipping.
    const bool isLimited = isCut || std::ranges::any_of(m_loops, &Loop::isText);
    for (const Loop& loop : m_loops)
        if (isLimited && !loop.isText)
            for (const ZrGePoint2d& point : outlineOf(loop))
                range.push_back(point);
    VrelFillEdgeLoops edges;
    // Loops of the area are marked 0 and texts are numbered from 1, so an area with two texts
    // gives 0, 1, 2. A text cut into two pieces takes two numbers.
    std::uint32_t text = 0;
    for (const Loop& loop : isCut ? left : m_loops) {
        VrelFillEdgeLoops::Loop borrowed;
        for (const auto& curve : loop.curves)
            borrowed.append(curve.get());
        edges.loops.append(borrowed);
        edges.textBoundary.append(loop.isText ? ++text : 0u);
    }
    for (ZrViewport* const each : generationList()) {
        if (!outputState().isSeenIn(*each))
            continue;
        // A new record for each viewport, because plot styles and projection differ between them
        // and the record is given away at the end of the round. The edges are copied into each.
        std::unique_ptr<VrelFillDefinition> record = recordOf(*m_fill, *each);
        record->edges = edges;
        // Hatch patterns have no range, and for them the cast gives null.
        if (auto* const gradient = dynamic_cast<VrelGradientFillDefinition*>(record.get()))
            gradient->range = range;
        place(*record, *each, m_model);
        rfvtakeArea(std::move(record), *each);
    }
}

bool ZrGiContextImp::edge(const ZrArray<const ZrGeCurve2d*>& loop)
{
    if (m->traits.hasChanges())
        announceTraits(); // another fill ends the one before
    // Read after the changes are announced, so it is the fill that holds for this loop. False
    // tells the caller that there is none and the loop wasn't taken.
    const ZrGiFill* const fill = m->traits.fill();
    if (!fill)
        return false;
    // The first loop fixes fill, placing and look for the whole area. Those that follow are only
    // added, until flushFill() ends it.
    if (!m->pendingFill)
        m->pendingFill = std::make_unique<FillDefinition>(*fill, toMatrix(mp), m->traits.values());
    // Looked at for every loop, as one area can mix its own edges with those of texts. The loop
    // that carries TextBoundaryEnd doesn't count as a text.
    const unsigned flags = m->traits.drawFlags();
    m->pendingFill->addEdgeLoop(loop, flags & ZrGiDrawFlag::TextBoundary &&
                                          !(flags & ZrGiDrawFlag::TextBoundaryEnd));
    return true;
}

void ZrGiContextImp::flushFill()
{
    // Taken out before anything else, so nothing is pending while it is drawn, and a regeneration
    // that was stopped drops it.
    const std::unique_ptr<FillDefinition> ended = std::move(m->pendingFill);
    if (!ended || regenAbort())
        return;
    const ZrGiSubEntityTraitsImp::Values before = m->traits.values();
    // Draws with the look from the time of the first edge, whatever the traits say by now.
    m->traits.setValues(ended->look());
    {
        // In a block of its own so that it ends while the look of the fill is still set.
        const Primitive primitive(*this);
        ended->generateVrelGeometry();
    }
    // The look points to the fill owned by the definition, so the old values have to be back
    // before that is destroyed at the end of this method.
    m->traits.setValues(before);
}
