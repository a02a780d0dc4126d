#include "regeneration/lines_before_faces.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbDatabase.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/classic_transforms.h"
#include "modeler/shape/creases.h"
#include "modeler/shape/line_of_solid.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/joined_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/linetypes.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "spaceviews/ShownFaces.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
void put(const glineseg& part, ZrViewport& viewport)
{
    const ViewScale& scale = viewport.scale();
    const ZrPoint<int> from = scale.logical(part.from.x, part.from.y),
                       to = scale.logical(part.to.x, part.to.y);
    JoinedLines::take({from.x, from.y, to.x, to.y}, viewport);
}

// The object keeps its own where no other is wanted.
void takeColour(int colour)
{
    ZrRfSubsData& state = outputState();
    if (colour < ZrCm::indexByLayer)
        state.colour = ComplexColor::index(colour);
    else if (colour == ZrCm::indexByLayer)
        state.colour = layerCache()[state.layer].colour;
}

double lengthOf(const glineseg& line)
{
    return std::max(std::abs(line.to.x - line.from.x), std::abs(line.to.y - line.from.y));
}

// A hand that trembles: how far a stroke is off at a place. Pieces of one curve meet.
ZrGeVector3d tremor(const ZrGePoint3d& place, double pixel, int stroke, int jitter)
{
    constexpr double strength = 0.9, wave = 0.05; // pixels; radians a pixel
    const double x = place.x / pixel * wave, y = place.y / pixel * wave;
    const double off = strength * jitter * pixel;
    return {off * std::sin(1.3 * y + 0.7 * x + 2.1 * stroke),
            off * std::sin(1.1 * x - 0.6 * y + 3.7 * stroke), 0};
}

// `part` of `whole`, which goes on beyond its ends if it is a straight edge.
void drawBorder(const ShownFaces& faces, const glineseg& part, const glineseg& whole, ZrViewport& viewport)
{
    constexpr double shortest = 4; // overhangs that an edge has to have, else it belongs to a curve
    constexpr double step = 12;    // pixels, of a line drawn by hand
    const FaceLook& look = faces.look;
    const double overhang = look.overhang * faces.pixel, length = lengthOf(whole);
    glineseg drawn = part;
    if (overhang > 0 && length > shortest * overhang) {
        const ZrGeVector3d beyond = (whole.to - whole.from) * (overhang / length);
        drawn.from = part.from.isEqualTo(whole.from) ? part.from - beyond : part.from;
        drawn.to = part.to.isEqualTo(whole.to) ? part.to + beyond : part.to;
    }
    if (!look.jitter)
        return put(drawn, viewport);
    const ZrGeVector3d way = drawn.to - drawn.from;
    const int pieces = std::max(1, static_cast<int>(std::min(lengthOf(drawn) / (step * faces.pixel), 1000.)));
    for (int stroke = 0; stroke <= look.jitter; ++stroke) {
        const auto at = [&](int i) {
            const ZrGePoint3d place = drawn.from + way * i / pieces;
            return place + tremor(place, faces.pixel, stroke, look.jitter);
        };
        for (int i = 0; i < pieces; ++i)
            put({at(i), at(i + 1)}, viewport);
    }
}

bool isLineOnFace(const ZrRfSubsData& state)
{
    return !state.isOutline && regenContext().traits().drawFlags() & ZrGiDrawFlag::LineOnFace;
}

// Of a body that is drawn now; of copies nobody knows which one draws, so their lines have to touch a face.
bool isEdgeOfBody(const ShownFaces& faces, const ZrDbStub* object, const glineseg& part)
{
    if (!faces.isSolid(object))
        return false;
    if (const ZrDbStub* const drawn = regenContext().innermost())
        return faces.isBody(drawn);
    return faces.isSeenThrough(nullptr) || faces.isAtFace(part.from + (part.to - part.from) / 2) ||
           faces.isOnFace(part.from) || faces.isOnFace(part.to);
}

// Where faces turn by less than the style wants an edge to be, such as at the beginning of a rounding.
bool isTooSmooth(const FaceLook& look)
{
    const int turn = outputState().isOutline ? 0 : zr::creaseIn(regenContext().traits().drawFlags());
    return turn > 0 && turn < look.style.edgeSmooth;
}

// On how many sides of the line a face is seen that it belongs to, in the middle of what the window shows.
int sidesWithFaces(const ShownFaces& faces, const glineseg& part)
{
    constexpr double pixels = 2.5;
    const ZrGeVector3d whole = part.to - part.from;
    const ZrGeVector2d way(whole.x, whole.y);
    double from = 0, to = 1;
    if (!(way.length() > 0) || !findPartIn(faces.place(), part, from, to))
        return 2;
    const ZrGePoint3d middle = part.from + whole * ((from + to) / 2);
    const ZrGeVector2d across = way.normal().perpVector() * (pixels * faces.pixel);
    return faces.isFaceBeside(middle, across) + faces.isFaceBeside(middle, -across);
}

// Edges would cover the faces between them: seen from afar, a frame of thin members were nothing but dark
// lines.
bool isOfNarrowFace(const ShownFaces& faces, const glineseg& part)
{
    return sidesWithFaces(faces, part) == 0;
}

// Edges of faces may be left out, or all look alike.
void drawVisible(const ShownFaces& faces, const glineseg& part, const glineseg& whole, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    const bool isOnFace = isLineOnFace(state);
    const bool isWithinBody = isTooSmooth(faces.look) && sidesWithFaces(faces, part) == 2; // contours stay
    const bool isLeftOut = (isOnFace && !faces.look.showsLinesOnFaces()) || isWithinBody;
    const Edges edges = isLeftOut ? Edges::None : faces.look.edges;
    const bool isPlain =
        edges == Edges::Own && !faces.look.edgeWidth && !faces.look.overhang && !faces.look.jitter;
    const ZrDbStub* const object = state.entity ? state.entity->actual() : nullptr; // null: a copy
    const bool isEdge = !isPlain && (state.isOutline || isOnFace || isEdgeOfBody(faces, object, part));
    const ZrScopeGuard putBack([&, colour = state.colour] {
        state.colour = colour;
        state.isPlainBorder = state.isInColourOfStyle = false;
        state.borderWidth = 0;
    });
    if (!isEdge)
        return put(part, viewport);
    state.borderWidth = faces.look.edgeWidth;
    state.isInColourOfStyle = edges == Edges::OneColour && (faces.isSeenThrough(regenContext().innermost()) ||
                                                            !isOfNarrowFace(faces, part));
    if (state.isInColourOfStyle)
        takeColour(faces.look.edgeColour);
    state.isPlainBorder = edges == Edges::None;
    drawBorder(faces, part, whole, viewport);
}

// Dashes and spaces of lines behind faces, in half pixels, as OBSCUREDLTYPE numbers them. A dash of 0 is a
// dot.
struct Dashes {
    double dash, space;
};
constexpr Dashes obscuredDashes[] = {{0, 0},   {0, 0},    {30, 20},   {0, 20},   {25, 75}, {50, 50},
                                     {75, 25}, {50, 150}, {100, 100}, {150, 50}, {60, 40}, {0, 100}};

void drawObscured(const ShownFaces& faces, const glineseg& part, ZrViewport& viewport)
{
    constexpr int whole = 1;
    constexpr double mostDashes = 10000;
    const int type = std::clamp(faces.look.obscuredType, 0, static_cast<int>(std::size(obscuredDashes)) - 1);
    ZrRfSubsData& state = outputState();
    const ZrScopeGuard putBack([&, colour = state.colour] { state.colour = colour; });
    takeColour(faces.look.obscuredColour);
    const double length = lengthOf(part), unit = faces.pixel / 2;
    const double before = state.obscured.end == part.from ? state.obscured.length : 0;
    state.obscured = {part.to, before + length};
    const double dash = obscuredDashes[type].dash * unit, step = dash + obscuredDashes[type].space * unit;
    const ZrGeVector3d way = part.to - part.from;
    if (type == whole || length > step * mostDashes || !(before + length > dash))
        return put(part, viewport);
    const auto at = [&](double walked) {
        return part.from + way * (std::clamp(walked, 0., length) / length);
    };
    for (double start = -std::fmod(before, step); start < length; start += step)
        if (start + dash > 0 || start == 0)
            put({at(start), at(start + dash)}, viewport);
}

// Without the gap at ends that lie inside the line. Nothing: the gaps meet.
std::optional<glineseg> withGaps(const glineseg& part, const glineseg& whole, double gap)
{
    if (gap == 0)
        return part;
    const double length = lengthOf(part);
    const double from = part.from.isEqualTo(whole.from) ? 0 : gap, to = part.to.isEqualTo(whole.to) ? 0 : gap;
    if (from + to == 0)
        return part;
    if (from + to >= length)
        return {};
    const ZrGeVector3d way = (part.to - part.from) / length;
    return glineseg{part.from + way * from, part.to - way * to};
}
} // namespace

// The ends of the line are kept to the last bit.
static std::vector<glineseg> visibleParts(const ShownFaces& faces, const glineseg& seen,
                                          const ZrGeVector3d& aside)
{
    const glineseg beside{seen.from + aside, seen.to + aside};
    const bool isOutline = !aside.isZeroLength();
    std::vector<glineseg> parts = faces.visibleParts(beside, isOutline ? DepthPicture::LineKind::Outline
                                                                       : DepthPicture::LineKind::Edge);
    for (glineseg& each : parts) {
        each.from = each.from == beside.from ? seen.from : each.from - aside;
        each.to = each.to == beside.to ? seen.to : each.to - aside;
    }
    return parts;
}

// What the visible parts leave of the line is obscured.
static void drawInParts(const ShownFaces& faces, const glineseg& seen, const std::vector<glineseg>& visible,
                        ZrViewport& viewport)
{
    const FaceLook& look = faces.look;
    const double gap = look.gap * faces.pixel;
    for (const glineseg& each : visible)
        if (const auto part = withGaps(each, seen, gap))
            drawVisible(faces, *part, seen, viewport);
    if (!look.obscuredType || isTooSmooth(look) || (isLineOnFace(outputState()) && !look.showsLinesOnFaces()))
        return;
    ZrGePoint3d from = seen.from;
    const auto drawUpTo = [&](const ZrGePoint3d& to) {
        const glineseg behind{from, to};
        const bool goesOn = outputState().obscured.end == from; // from a piece that may be as short
        if (const auto part = withGaps(behind, seen, gap);
            part && lengthOf(behind) > (goesOn ? 0 : faces.pixel))
            drawObscured(faces, *part, viewport);
    };
    for (const glineseg& each : visible) {
        drawUpTo(each.from);
        from = each.to;
    }
    drawUpTo(seen.to);
}

namespace
{
// A solid that the view cuts open, or around the viewer, shows lines that it hides from outside.
bool mayLookInto(const ZrGeBoundBlock3d& solid, const ZrGePoint3d& eye, const ZrViewport& viewport)
{
    const bool isCut = viewport.settings().view.mode & (ViewMode::FrontClipping | ViewMode::BackClipping);
    return isCut || !regenBoundaryList().empty() ||
           (viewport.projection().isPerspective() && solid.contains(eye));
}

// Of a line that is drawn on a solid, the part whose faces look at the viewer. Nothing: the solid hides it.
std::optional<glineseg> partBeforeItsSolid(const glineseg& seen, const ZrViewport& viewport)
{
    const zr::LineOfSolid* const line = outputState().isOutline ? nullptr : zr::LineOfSolid::drawn();
    if (!line)
        return seen;
    const ViewProjection& projection = viewport.projection();
    const ZrGeMatrix3d toSolid = toMatrix(mp).inverse();
    const ZrGePoint3d eye = toSolid * projection.eye();
    if (mayLookInto(line->room(), eye, viewport))
        return seen;
    const ZrGeVector3d way = seen.to - seen.from,
                       towardsEye = toSolid * projection.toWorld(ZrGeVector3d::kZAxis);
    const auto isSeenAt = [&](double share) {
        const ZrGePoint3d at = seen.from + way * share;
        const ZrGePoint3d place =
            toSolid * projection.toWorld(projection.unprojected({at.x, at.y, projection.depthBefore(at.z)}));
        return !line->isTurnedAway(place, projection.isPerspective() ? eye - place : towardsEye);
    };
    const bool isStartSeen = isSeenAt(0), isEndSeen = isSeenAt(1);
    if (isStartSeen == isEndSeen)
        return isStartSeen || isSeenAt(0.5) ? std::optional(seen) : std::nullopt;
    double first = 0, second = 1; // a round face turns away between them
    for (constexpr double exact = 1e-3; second - first > exact;) {
        const double middle = (first + second) / 2;
        (isSeenAt(middle) == isStartSeen ? first : second) = middle;
    }
    const ZrGePoint3d turn = seen.from + way * first;
    return isStartSeen ? glineseg{seen.from, turn} : glineseg{turn, seen.to};
}

// A thin wall lies too close before what is behind it for depths to tell.
void leaveBeforeItsSolid(std::vector<glineseg>& parts, const ZrViewport& viewport)
{
    std::erase_if(parts, [&](glineseg& part) {
        const std::optional<glineseg> before = partBeforeItsSolid(part, viewport);
        part = before.value_or(part);
        return !before;
    });
}
} // namespace

void drawBefore(const ShownFaces& faces, const glineseg& seen, ZrViewport& viewport,
                const ZrGeVector3d& aside)
{
    const FaceLook& look = faces.look;
    if (TextShownWhole::isInForce() && !look.fills)
        return put(seen, viewport);
    if (look.style.isolinesOnTop && isLineOnFace(outputState()))
        return drawVisible(faces, seen, seen, viewport);
    std::vector<glineseg> visible = visibleParts(faces, seen, aside);
    if (!faces.isSeenThrough(regenContext().innermost()))
        leaveBeforeItsSolid(visible, viewport);
    drawInParts(faces, seen, visible, viewport);
}

namespace
{
// What is drawn from now on looks like lines of that object.
void takeLook(const OutlineLook& wanted)
{
    ZrGiContextImp& context = regenContext();
    ZrGiSubEntityTraitsImp::Values asBlock;
    asBlock.color = ZrCmEntityColor(ZrCm::kByBlock);
    asBlock.linetype = curDwg->byBlockLinetype();
    asBlock.lineWeight = ZrDb::kWidthByBlock;
    asBlock.transparency = ZrCmTransparency(ZrCmTransparency::kByBlock);
    context.traits().setBlockLook(wanted.look, true);
    context.traits().setValues(asBlock);
    context.announceTraits();
    outputState().colour = wanted.colour;
}

// Pieces of one line: each begins where the one before it ends.
void drawOutline(const ShownFaces& faces, std::span<const ShownFaces::Outline> pieces, ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    const auto inWorld = [&](const ZrGePoint3d& seen) {
        return projection.toWorld(projection.unprojected({seen.x, seen.y, projection.depthBefore(seen.z)}));
    };
    const OutlineLook& look = pieces.front().look;
    ZrLineTypeEngine pattern(look.look.linetype, look.dashes);
    for (const auto& [line, aside, same, isHidden] : pieces)
        pattern.measure(inWorld(line.from), inWorld(line.to));
    for (const auto& [line, aside, same, isHidden] : pieces)
        pattern.paint(inWorld(line.from), inWorld(line.to), [&](double start, double end) {
            const ZrGeVector3d way = line.to - line.from;
            const glineseg dash{start > 0 ? line.from + way * start : line.from,
                                end < 1 ? line.from + way * end : line.to};
            isHidden ? drawInParts(faces, dash, {}, viewport) : drawBefore(faces, dash, viewport, aside);
        });
}
} // namespace

void drawOutlines(const ShownFaces& faces, ZrViewport& viewport)
{
    outputState().isOutline = true;
    mp_set(idmat);
    for (const auto& [entity, seen, all] : faces.outlines)
        for (std::size_t first = 0, end = 0; first < all.size(); first = end) {
            while (++end < all.size() && all[end].look == all[first].look &&
                   all[end].line.from == all[end - 1].line.to)
                ;
            takeLook(all[first].look);
            const JoinedLines joined;
            drawOutline(faces, std::span(all).subspan(first, end - first), viewport);
        }
    mp_pop();
    outputState().isOutline = false;
}

TextShownWhole::TextShownWhole()
    : m_before(std::exchange(outputState().showsTextWhole,
                             outputState().showsTextWhole ||
                                 (!outputState().drawsLettersOfLine && !getSysVarInt(L"HIDETEXT"))))
{
}

TextShownWhole::~TextShownWhole()
{
    outputState().showsTextWhole = m_before;
}

bool TextShownWhole::isInForce()
{
    return outputState().showsTextWhole;
}

LettersOfLine::LettersOfLine() : m_before(std::exchange(outputState().drawsLettersOfLine, true)) {}

LettersOfLine::~LettersOfLine()
{
    outputState().drawsLettersOfLine = m_before;
}
