#include "regeneration/lines_before_faces.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/ZrScopeGuard.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "regeneration/joined_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "spaceviews/ShownFaces.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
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

bool isOfBody(const ShownFaces& faces)
{
    const ZrDbStub* const drawn = regenContext().innermost();
    return !drawn || faces.isBody(drawn);
}

// Edges of faces may be left out, or all look alike.
void drawVisible(const ShownFaces& faces, const glineseg& part, const glineseg& whole, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    const bool isOnFace = isLineOnFace(state);
    const Edges edges = isOnFace && !faces.look.showsLinesOnFaces() ? Edges::None : faces.look.edges;
    const bool isPlain =
        edges == Edges::Own && !faces.look.edgeWidth && !faces.look.overhang && !faces.look.jitter;
    const ZrDbStub* const object = state.entity ? state.entity->actual() : nullptr; // null: a copy
    const bool isEdge =
        !isPlain && (state.isOutline || isOnFace ||
                     (faces.isSolid(object) && isOfBody(faces) &&
                      (faces.isSeenThrough(object) || faces.isAtFace(part.from + (part.to - part.from) / 2) ||
                       faces.isOnFace(part.from) || faces.isOnFace(part.to))));
    const ZrScopeGuard putBack([&, colour = state.colour] {
        state.colour = colour;
        state.isPlainBorder = false;
        state.borderWidth = 0;
    });
    if (!isEdge)
        return put(part, viewport);
    state.borderWidth = drawsForPlotter ? 0 : faces.look.edgeWidth;
    if (edges == Edges::OneColour)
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
    const double dash = obscuredDashes[type].dash * unit, step = dash + obscuredDashes[type].space * unit;
    const ZrGeVector3d way = part.to - part.from;
    if (type == whole || !(length > dash) || length > step * mostDashes)
        return put(part, viewport);
    for (double at = 0; at < length; at += step)
        put({part.from + way * (at / length), part.from + way * (std::min(at + dash, length) / length)},
            viewport);
}

// Without the gap at ends that lie inside the line. Nothing: the gaps meet.
std::optional<glineseg> withGaps(const glineseg& part, const glineseg& whole, double gap)
{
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
    std::vector<glineseg> parts = faces.visibleParts(beside);
    for (glineseg& each : parts) {
        each.from = each.from == beside.from ? seen.from : each.from - aside;
        each.to = each.to == beside.to ? seen.to : each.to - aside;
    }
    return parts;
}

void drawBefore(const ShownFaces& faces, const glineseg& seen, ZrViewport& viewport,
                const ZrGeVector3d& aside)
{
    const FaceLook& look = faces.look;
    if (TextShownWhole::isInForce() && !look.fills)
        return put(seen, viewport);
    if (look.style.isolinesOnTop && isLineOnFace(outputState()))
        return drawVisible(faces, seen, seen, viewport);
    const double gap = look.gap * faces.pixel;
    const std::vector<glineseg> visible = visibleParts(faces, seen, aside);
    for (const glineseg& each : visible)
        if (const auto part = withGaps(each, seen, gap))
            drawVisible(faces, *part, seen, viewport);
    if (!look.obscuredType)
        return;
    ZrGePoint3d from = seen.from;
    const auto drawUpTo = [&](const ZrGePoint3d& to) {
        const glineseg behind{from, to};
        if (const auto part = withGaps(behind, seen, gap); part && lengthOf(behind) > faces.pixel)
            drawObscured(faces, *part, viewport);
    };
    for (const glineseg& each : visible) {
        drawUpTo(each.from);
        from = each.to;
    }
    drawUpTo(seen.to);
}

void drawOutlines(ShownFaces& faces, ZrViewport& viewport)
{
    const JoinedLines joined;
    outputState().isOutline = true;
    for (const auto& [line, aside, colour] : std::exchange(faces.outlines, {})) {
        outputState().colour = colour;
        drawBefore(faces, line, viewport, aside);
    }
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
