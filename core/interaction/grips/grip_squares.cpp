/*
 * Draws the grips as two transients over the drawing: m_cold holds the plain squares, and
 * GripSquares itself holds hot and hovered squares and the figures that owners draw. show() adds
 * both, while refresh() updates only the second, so that hovering and dragging don't redraw
 * thousands of cold squares. For each grip figureOf() decides whether an owner's figure takes the
 * place of the square. Both classes read the same list of grips, and neither can be picked, as the
 * pointer looks grips up by place.
 */
#include "grips/private/grip_squares.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "application/current_drawing.h"
#include "display/display_services.h"
#include "grips/grips.h"
#include "regeneration/seen_surfaces.h"
#include "requests/DrawingView.h"
#include "transients/transient_calls.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static int pixelsOf(const wchar_t* variable, int usual)
{
    // Scaling cuts off fractions: 5 at a display scaling of 1.5 is 7.5 and gives 7 pixels.
    const auto chosen = [](const wchar_t* name, int otherwise) {
        return static_cast<int>(static_cast<float>(getSysVarInt(name, otherwise)) * zredGetDpiScalingValue());
    };
    const int pixels = chosen(variable, usual);
    // A size of zero or less falls back to PICKBOX, and the result is at least 1, because callers
    // divide by a cell made from it.
    return std::max(pixels > 0 ? pixels : chosen(L"PICKBOX", 3), 1);
}

int gripSize()
{
    return pixelsOf(L"GRIPSIZE", 5);
}

int gripReach()
{
    // A finger gets a wider reach, but the squares are drawn no larger, since drawing uses
    // gripSize().
    const DrawingView* const view = currentWindow();
    return view && view->isFinger() ? pixelsOf(L"GRIPSTOUCHAREA", 25) : gripSize();
}

void GripSquares::show()
{
    hide(); // there may be other viewports now
    // The cold squares are added first. Without grips nothing is added and m_isShown stays false,
    // which makes refresh() and hide() do nothing.
    m_isShown = !m_grips.empty() && addTransientOfSpace(&m_cold, kTransientFeedback) &&
                addTransientOfSpace(this, kTransientFeedback);
}

void GripSquares::refresh()
{
    // The cold squares are left as they were. Whoever changes the list of grips has to call show()
    // instead.
    if (ZrGiTransientManager* const manager = m_isShown ? currentTransients() : nullptr)
        manager->updateTransient(this, {});
}

void GripSquares::goAlong(const std::optional<ZrGePoint3d>& place)
{
    // Without a place the figures are no longer repeated at the pointer.
    m_pointer = place;
    refresh();
}

void GripSquares::hide()
{
    if (m_isShown) {
        EraseTransient(this);
        EraseTransient(&m_cold);
    }
    m_isShown = false;
}

namespace
{
using Draw = ZrDbGripOperations::DrawType;

Draw drawTypeOf(const grip& place)
{
    return place.mode == grip::kHot ? Draw::Hot : place.mode == grip::kHover ? Draw::Hover : Draw::Cold;
}

// The owner points into the grip's own list of gripees, so a Figure is good only until that list
// changes.
struct Figure {
    const gripee* owner = nullptr; // null: the grip is a square
    bool isOneOfSeveral = false;
};

Figure figureOf(const grip& place)
{
    Figure figure;
    for (const gripee& claim : place.gripees) {
        // Owners without data or figure don't count, nor do those that want a plain square where
        // several share the grip.
        if (!claim.data || !claim.data->hasFigure() ||
            (place.gripees.size() > 1 && claim.data->has(GripFlag::PlainWhenShared)))
            continue;
        // This has to come before the owner is set: it is false for the first figure found and
        // true from the second on. The first figure wins, unless it is disabled and another
        // follows.
        figure.isOneOfSeveral = figure.owner;
        if (!figure.owner || figure.owner->data->has(GripFlag::Disabled))
            figure.owner = &claim;
    }
    return figure;
}

struct GripColours {
    // Both arrays are indexed by grip::Mode, so the order of the colours in gripColours() has to
    // match the values of that enum. Hot and hovered grips have an edge in the colour of their
    // filling.
    std::array<unsigned short, 4> fill, edge; // by mode
};

GripColours gripColours()
{
    const auto colour = [](const wchar_t* name, int usual) {
        return static_cast<unsigned short>(getSysVarInt(name, usual));
    };
    const unsigned short hot = colour(L"GRIPHOT", 12), hover = colour(L"GRIPHOVER", 11),
                         edge = colour(L"GRIPCONTOUR", 251);
    return {{edge, hot, colour(L"GRIPCOLOR", 150), hover}, {edge, hot, edge, hover}};
}

using Outline = std::vector<ZrGePoint3d>; // in display coordinates, closed

Outline circleOf(const grip& place, const ZrViewport& viewport, double radius)
{
    constexpr int corners = 16;
    const ZrGePoint3d at = viewport.cvwtd(place.pt);
    Outline outline;
    // One step more than there are corners repeats the first point and closes the outline: 17
    // points for 16 corners.
    for (int i = 0; i <= corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        outline.emplace_back(at.x + radius * std::cos(angle), at.y + radius * std::sin(angle), 0);
    }
    return outline;
}

// One that is seen from the edge faces the user.
Outline squareOf(const grip& place, const ZrViewport& viewport, double half)
{
    constexpr double steepest = 0.17; // the cosine of 80 degrees
    const auto& view = viewport.settings().view;
    const ZrGeVector3d normal = place.xAxis.crossProduct(place.yAxis);
    const ZrGePoint3d at = viewport.cvwtd(place.pt);
    ZrGeVector3d x(half, 0, 0), y(0, half, 0);
    // The square is laid into the grip's plane only in a parallel view that doesn't see the plane
    // nearly from its edge; otherwise it keeps the screen's axes. The normal is compared without
    // being normalized, so the limit holds for unit axes at right angles.
    if (!normal.isZeroLength() && !(view.mode & ViewMode::Perspective) &&
        std::abs(normal.dotProduct(view.direction.normal())) > steepest) {
        x = viewport.cvwtd(place.pt + place.xAxis * half) - at;
        y = viewport.cvwtd(place.pt + place.yAxis * half) - at;
        x.z = y.z = 0;
    }
    const ZrGePoint3d flat(at.x, at.y, 0);
    return {flat - x - y, flat + x - y, flat + x + y, flat - x + y, flat - x - y};
}

// Outlines may have thousands of corners within a few pixels: one square shows them all. Among very many,
// squares that half cover each other are seen as a band anyway.
class TakenPlaces
{
public:
    // Divides the window, with a margin of one grip size for squares that reach in from outside,
    // into cells of one pixel, or of one grip size above 2000 grips. For 1000 by 800 pixels and a
    // grip size of 5 that is 1011 by 811 cells, or 203 by 163 when there are many. The added 1
    // gives the far border a cell too.
    TakenPlaces(const ZrViewport& viewport, std::size_t grips)
        : m_window(viewport.scale().window), m_isCrowded(grips > veryMany),
          m_cell(viewport.scale().displayPerPixel * (grips > many ? gripSize() : 1)),
          m_margin(gripSize() * viewport.scale().displayPerPixel),
          m_columns(static_cast<std::size_t>((m_window.width() + 2 * m_margin) / m_cell) + 1),
          m_isTaken(m_columns * (static_cast<std::size_t>((m_window.height() + 2 * m_margin) / m_cell) + 1))
    {
    }

    bool
    take(const ZrGePoint3d& at) // in display coordinates. False: a square stands there, or nobody sees it
    {
        const double x = at.x - m_window.xMin + m_margin, y = at.y - m_window.yMin + m_margin;
        // Written as a negation so that coordinates that are not numbers fail as well, before they
        // are cast to an index.
        if (!(x >= 0 && y >= 0 && x <= m_window.width() + 2 * m_margin &&
              y <= m_window.height() + 2 * m_margin))
            return false;
        const auto place =
            static_cast<std::size_t>(y / m_cell) * m_columns + static_cast<std::size_t>(x / m_cell);
        // The first grip in a cell gets the square, and later ones find it taken.
        const bool isFree = !m_isTaken[place];
        m_isTaken[place] = true;
        return isFree;
    }

    bool isCrowded() const { return m_isCrowded; } // they touch each other nearly everywhere

private:
    static constexpr std::size_t many = 2000, veryMany = 20000;
    // These are initialized in the order of their declaration, and the later ones are computed
    // from the earlier ones, so the order has to stay.
    const DisplayRect m_window;
    const bool m_isCrowded;
    const double m_cell, m_margin;
    const std::size_t m_columns;
    std::vector<bool> m_isTaken;
};

// Up to the right of a grip that has several figures.
void drawPlus(ZrGiViewportGeometry& geometry, const ZrGePoint3d& at, double half)
{
    const std::array<ZrGePoint3d, 2> across{
        {{at.x + half, at.y + 2 * half, 0}, {at.x + 3 * half, at.y + 2 * half, 0}}},
        up{{{at.x + 2 * half, at.y + half, 0}, {at.x + 2 * half, at.y + 3 * half, 0}}};
    geometry.polylineDc(2, across.data());
    geometry.polylineDc(2, up.data());
}
} // namespace

bool GripSquares::goesAlong(const grip& place, const gripee& owner) const
{
    // Callers pass an owner from figureOf(), which has data.
    return m_pointer && place.mode == grip::kHot && owner.data->has(GripFlag::FollowsPointer);
}

bool GripSquares::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    const GripColours colours = gripColours();
    for (const auto& each : m_grips) {
        const gripee* const owner = figureOf(*each).owner;
        if (!viewport || !owner || !owner->data->worldDraw)
            continue;
        draw->subEntityTraits().setColor(colours.fill[each->mode]);
        // The size goes to worldDraw in display units, whereas viewportDraw below gets it in
        // pixels.
        owner->data->worldDraw(*owner->data, *draw, owner->ent, drawTypeOf(*each), each->pt,
                               gripSize() * viewport->scale().displayPerPixel);
        if (goesAlong(*each, *owner))
            owner->data->worldDraw(*owner->data, *draw, owner->ent, Draw::AtPointer, *m_pointer,
                                   gripSize() * viewport->scale().displayPerPixel);
    }
    return false;
}

static void drawSquare(ZrGiViewportDraw* draw, const grip& place, const ZrViewport& viewport,
                       const GripColours& colours, grip::Mode mode, bool hasEdge = true)
{
    const double half = gripSize() * viewport.scale().displayPerPixel;
    const Outline outline = place.isRound ? circleOf(place, viewport, half) : squareOf(place, viewport, half);
    // The outline repeats its first point at the end: the polygon is given the corners without it,
    // the polyline all points.
    const int corners = static_cast<int>(outline.size()) - 1;
    draw->subEntityTraits().setFillType(kFilled);
    draw->subEntityTraits().setColor(colours.fill[mode]);
    draw->geometry().polygonDc(corners, outline.data());
    if (!hasEdge)
        return;
    draw->subEntityTraits().setColor(colours.edge[mode]);
    draw->geometry().polylineDc(corners + 1, outline.data());
}

void ColdSquares::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const GripColours colours = gripColours();
    TakenPlaces taken(*viewport, m_grips.size());
    // take() comes last because it marks the cell. Asked earlier, a grip with a figure or one that
    // is cut away would keep a visible neighbour from being drawn. Hot and hovered grips get a
    // cold square here too, and theirs is drawn by the other transient.
    for (const auto& each : m_grips)
        if (!figureOf(*each).owner && !isCutAway(*viewport, each->pt) &&
            taken.take(viewport->cvwtd(each->pt)))
            drawSquare(draw, *each, *viewport, colours, grip::kCold, !taken.isCrowded());
}

void GripSquares::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    constexpr unsigned short plusColour = 252;
    const double half = gripSize() * viewport->scale().displayPerPixel;
    const GripColours colours = gripColours();
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    for (const auto& each : m_grips) {
        if (isCutAway(*viewport, each->pt))
            continue;
        const Figure figure = figureOf(*each);
        if (!figure.owner) {
            // Cold squares are left to ColdSquares.
            if (each->mode != grip::kCold)
                drawSquare(draw, *each, *viewport, colours, each->mode);
            continue;
        }
        // Set anew for each figure, because the one before, or its plus, may have left other
        // traits behind.
        traits.setFillType(kFilled);
        traits.setColor(colours.fill[each->mode]);
        if (figure.owner->data->viewportDraw)
            figure.owner->data->viewportDraw(*figure.owner->data, *draw, figure.owner->ent, drawTypeOf(*each),
                                             each->pt, gripSize());
        if (figure.owner->data->viewportDraw && goesAlong(*each, *figure.owner))
            figure.owner->data->viewportDraw(*figure.owner->data, *draw, figure.owner->ent, Draw::AtPointer,
                                             *m_pointer, gripSize());
        traits.setColor(plusColour);
        if (figure.isOneOfSeveral)
            drawPlus(draw->geometry(), viewport->cvwtd(each->pt), half);
    }
}

// The pointer finds grips by their places.
static unsigned withoutPicks(ZrGiDrawableTraits* traits)
{
    traits->setSelectionFlags(ZrGiDrawableTraits::kNotSelectable);
    return 0;
}

unsigned ColdSquares::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return withoutPicks(traits);
}

unsigned GripSquares::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return withoutPicks(traits);
}
