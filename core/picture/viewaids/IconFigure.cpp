/*
 * Works out the strokes of the icon that shows the axes of a coordinate system, and the places of
 * its handles. A Figure first chooses sizes and colours, then draws one of five forms around an
 * origin at 0, and last moves all strokes to where the icon belongs in the window. The handles are
 * computed from the corner that this move leaves behind, so they can be asked for only after
 * drawing. The strokes are moved out, so a Figure draws once.
 */
#include "viewaids/private/IconFigure.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "display/display_services.h"
#include "regeneration/fading.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"

namespace
{
enum Axis : std::size_t { X, Y, Z };
constexpr int kAcross = 2, kAlong = 5; // pixels between the end of an axis and its letter
constexpr double kParallel = 1e-10;    // of unit vectors

using Shape = std::vector<std::vector<ZrGePoint2d>>; // in a box of 1 x 1

const Shape& letter(wchar_t which)
{
    static const Shape x = {{{0, 0}, {1, 1}}, {{0, 1}, {1, 0}}};
    static const Shape y = {{{0, 1}, {0.5, 0.5}, {1, 1}}, {{0.5, 0.5}, {0.5, 0}}};
    static const Shape z = {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}};
    static const Shape w = {{{0, 1}, {0.25, 0}, {0.5, 1}, {0.75, 0}, {1, 1}}};
    // Any other character gives the W.
    return which == L'X' ? x : which == L'Y' ? y : which == L'Z' ? z : w;
}

// A sheet of paper seen from its edge, with the pencil that can't draw on it.
const Shape& edgeOnFigure()
{
    static const Shape figure = {{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}},
                                 {{0.2, 0.3}, {0.3, 0.2}, {0.5, 0.4}, {0.4, 0.5}, {0.2, 0.3}},
                                 {{0.6, 0.5}, {0.8, 0.7}, {0.7, 0.8}, {0.5, 0.6}, {0.6, 0.5}}};
    return figure;
}

class Figure
{
public:
    Figure(const IconView& view, const IconLook& look)
        : m_view(view), m_look(look),
          m_size(static_cast<int>(static_cast<float>(prefs().UcsIconSize) * zredGetDpiScalingValue())),
          m_letter(evenShare(12, 100))
    {
        chooseColours();
    }

    IconStrokes drawn()
    {
        // The view direction has length 1, so this means an eye within about one degree of the
        // plane of the system. Flat axes and letters would shrink to a line there.
        constexpr double edgeOn = 0.0175;
        const bool is3d = prefs().UcsIcon3d != 0;
        if (!is3d && !m_view.isPerspective && std::abs(m_view.towardsUser[Z]) < edgeOn)
            return drawnEdgeOn();
        if (m_look.isSheet)
            drawTriangle(is3d);
        else if (m_view.isOfBodies)
            drawArrows();
        else if (is3d)
            drawThreeAxes();
        else
            drawTwoAxes();
        place();
        return std::move(m_strokes);
    }

    // Of the one that was drawn.
    std::array<std::optional<ZrPoint<int>>, 4> handles() const
    {
        std::array<std::optional<ZrPoint<int>>, 4> places;
        // An axis that isn't drawn gets no handle; the origin at index 3 always has one.
        for (const Axis axis : {X, Y, Z})
            if (const ZrGePoint2d end = endOf(axis, m_size); isSeen(axis))
                places[axis] = {m_corner.x + static_cast<int>(std::lround(end.x)),
                                m_corner.y + static_cast<int>(std::lround(end.y))};
        places[3] = m_corner;
        return places;
    }

private:
    int share(int part, int whole) const { return part * m_size / whole; }
    // Rounds up to an even number, so that the middle of an upright letter falls on a whole pixel.
    // With m_size 60 the share 12 of 100 is 7 and becomes 8; with 50 it is 6 and stays.
    int evenShare(int part, int whole) const { return (share(part, whole) + 1) / 2 * 2; }

    // The steps build on each other: the single colour replaces the three, the highlight replaces
    // either, and paling comes last so that it also reaches a highlighted icon. The highlight
    // leaves the world colour alone.
    void chooseColours()
    {
        constexpr ComplexColor red = ComplexColor::rgb(241, 42, 42), green = ComplexColor::rgb(15, 182, 11),
                               blue = ComplexColor::rgb(0, 102, 255), yellow = ComplexColor::rgb(255, 204, 0),
                               orange = ComplexColor::rgb(255, 182, 0);
        m_axisColours = {red, green, blue};
        m_worldColour = prefs().UcsIcon3d ? orange : yellow;
        // A sheet takes its own single colour whatever the preference says. Bodies otherwise keep
        // three colours, which addSide needs.
        if (m_look.isSheet || (prefs().UcsIconApplySingleColor && !m_view.isOfBodies)) {
            const int index = m_look.isSheet ? prefs().UcsIconNonActiveColor : prefs().UcsIconActiveColor;
            m_axisColours.fill(ComplexColor::index(index));
            m_worldColour = ComplexColor::index(index);
        }
        constexpr ComplexColor highlight = ComplexColor::rgb(192, 192, 0);
        if (m_look.isUnderPointer)
            m_axisColours.fill(highlight);
        constexpr double pale = 0.4;
        if (!m_look.isPale)
            return;
        dimColor(m_worldColour, pale);
        for (ComplexColor& colour : m_axisColours)
            dimColor(colour, pale);
    }

    // Two axes may fall on one line of the screen and to the same side: the shorter one is left out.
    bool isSeen(Axis axis) const
    {
        const auto& v = m_view.towardsUser;
        // Seen end on, the axis shrinks to a point.
        if (1 - std::abs(v[axis]) < kParallel)
            return false;
        for (std::size_t flat = 0; flat < 3; ++flat) {
            const std::size_t b = (flat + 1) % 3, c = (flat + 2) % 3;
            if (flat == axis || std::abs(v[flat]) > kParallel)
                continue;
            // When the view direction has no part along one axis, the other two fall on one line
            // of the screen, and these are their signed lengths on it. For (0, -0.6, 0.8) Y gets
            // 0.8 and Z gets 0.6: same side, so Z is left out. For (0, 0.6, 0.8) the signs differ
            // and both stay.
            const double alongB = v[c], alongC = -v[b];
            const double difference = std::abs(alongB) - std::abs(alongC);
            // At equal lengths the earlier axis gives way, so exactly one of the two remains.
            const std::size_t shorter = std::abs(difference) < kParallel ? std::min(b, c)
                                        : difference < 0                 ? b
                                                                         : c;
            if (alongB * alongC >= 0 && shorter == axis)
                return false;
        }
        return true;
    }

    // So many pixels along the axes; the system's origin is at 0.
    ZrGePoint2d at(double x, double y) const
    {
        return ZrGePoint2d() + m_view.axes[X] * x + m_view.axes[Y] * y;
    }
    ZrGePoint2d endOf(Axis axis, double length) const { return ZrGePoint2d() + m_view.axes[axis] * length; }

    void add(std::span<const ZrGePoint2d> corners, ComplexColor colour, bool isDashed = false, int width = 1)
    {
        IconStroke& stroke = m_strokes.emplace_back(IconStroke{{}, colour, isDashed, width});
        // Numbers are rounded only here; all geometry before this keeps its fractions.
        for (const ZrGePoint2d& corner : corners)
            for (const double value : {corner.x, corner.y})
                stroke.xy.push_back(static_cast<int>(std::lround(value)));
    }

    void addAxis(Axis axis, double length, int width)
    {
        // Only Z is dashed, when the plane is seen from below.
        const bool pointsAway = axis == Z && m_view.towardsUser[Z] < 0;
        add(std::array{ZrGePoint2d(), endOf(axis, length)}, m_axisColours[axis], pointsAway, width);
    }

    // right and up span the box of the shape. Axes of the system make it lie in the plane and be
    // distorted with it; plain screen directions keep it upright.
    void addShape(const Shape& shape, const ZrGePoint2d& corner, const ZrGeVector2d& right,
                  const ZrGeVector2d& up, ComplexColor colour)
    {
        for (const auto& line : shape) {
            std::vector<ZrGePoint2d> corners;
            for (const ZrGePoint2d& point : line)
                corners.push_back(corner + right * point.x + up * point.y);
            add(corners, colour);
        }
    }

    // Lies in the plane of the system.
    void addFlatLetter(wchar_t which, double x, double y, ComplexColor colour)
    {
        addShape(letter(which), at(x, y), m_view.axes[X] * m_letter, m_view.axes[Y] * m_letter, colour);
    }

    void addLetter(Axis axis)
    {
        constexpr wchar_t names[] = L"XYZ";
        const ZrGeVector2d gap = axis == Y ? ZrGeVector2d(kAcross, kAlong) : ZrGeVector2d(kAlong, kAcross);
        const double size = m_letter;
        addShape(letter(names[axis]), endOf(axis, m_size) + gap, {size, 0}, {0, size}, m_axisColours[axis]);
    }

    void drawThreeAxes()
    {
        const int width = prefs().UcsIconLineWidth;
        for (const Axis axis : {X, Y, Z})
            if (isSeen(axis)) {
                addAxis(axis, m_size, width);
                addLetter(axis);
            }
        if (!m_look.isWorld)
            return;
        // A square around the origin: for a size of 50, outer is 5 and inner is -4.
        const double outer = share(5, 50), inner = 1 - outer;
        add(std::array{at(inner, inner), at(outer, inner), at(outer, outer), at(inner, outer),
                       at(inner, inner)},
            m_worldColour, false, width);
    }

    // The one that points away from the user lies behind the others.
    void drawArrows()
    {
        std::array<Axis, 3> axes{X, Y, Z};
        // Sorted from the farthest to the nearest, so that later arrows cover earlier ones. An
        // axis seen end on still gets its arrow, because its point may face the user, but no
        // letter.
        std::ranges::sort(axes, {}, [&](Axis axis) { return m_view.towardsUser[axis]; });
        for (const Axis axis : axes) {
            addArrow(axis);
            if (isSeen(axis))
                addLetter(axis);
        }
    }

    // A tube with a pointed end, as the sides of it that face the user.
    void addArrow(Axis axis)
    {
        constexpr int sides = 12;
        constexpr double thickness = 0.0625, tip = 0.05; // of the axis: radius, and length of the point
        const std::size_t b = (axis + 1) % 3, c = (axis + 2) % 3;
        // Works for the projected axes as for the parts of the view direction: both are indexed by
        // axis, and the sum runs round the circle across this one.
        const auto around = [&](const auto& values, double angle) {
            return values[b] * std::cos(angle) + values[c] * std::sin(angle);
        };
        const double radius = thickness * m_size;
        const ZrGePoint2d end = endOf(axis, m_size), point = endOf(axis, (1 + tip) * m_size);
        for (int side = 0; side < sides; ++side) {
            constexpr double step = 2 * std::numbers::pi / sides;
            const ZrGeVector2d from = around(m_view.axes, side * step) * radius,
                               to = around(m_view.axes, (side + 1) * step) * radius;
            // How far the middle of a side faces the user, from -1 to 1. The point slopes inwards,
            // so its normal also leans along the axis. Seen end on from the front, facing is 0 and
            // ofTip is 0.0625 / 0.08, about 0.78: only the point appears. From behind it is
            // negative and nothing does.
            const double facing = around(m_view.towardsUser, (side + 0.5) * step),
                         ofTip = (tip * facing + thickness * m_view.towardsUser[axis]) /
                                 std::hypot(tip, thickness);
            addSide(std::array{ZrGePoint2d() + from, end + from, end + to, ZrGePoint2d() + to}, axis, facing);
            addSide(std::array{end + from, point, end + to}, axis, ofTip);
        }
    }

    void addSide(std::span<const ZrGePoint2d> corners, Axis axis, double facing)
    {
        constexpr double darkest = 0.45;
        // Dropping the sides that face away means no tube needs to hide its own back.
        if (facing <= 0)
            return;
        // The more a side faces the user, the lighter it is. At 0.5 the light is 0.725, and a red
        // of 241 becomes 174.
        const double light = darkest + (1 - darkest) * facing;
        const unsigned colour = m_axisColours[axis].word;
        const auto part = [&](int bits) { return static_cast<int>(light * (colour >> bits & 0xFF)); };
        add(corners, ComplexColor::rgb(part(16), part(8), part(0)));
        // Marks the stroke that add() has just appended, so nothing may come between the two.
        m_strokes.back().isFilled = true;
    }

    void drawTwoAxes()
    {
        if (isSeen(X)) {
            addAxis(X, m_size, 1);
            addFlatLetter(L'X', m_size + kAlong, kAcross, m_axisColours[X]);
        }
        if (isSeen(Y)) {
            addAxis(Y, m_size, 1);
            addFlatLetter(L'Y', kAcross, m_size + kAlong, m_axisColours[Y]);
        }
        if (m_look.isWorld)
            addFlatLetter(L'W', kAcross, kAcross, m_worldColour);
    }

    // A set square; its letters lie inside.
    void drawTriangle(bool is3d)
    {
        // Gives the set square an angle of 60 degrees at the end of X; the letters below are
        // fitted to that slope.
        const double height = m_size * std::numbers::sqrt3;
        const bool seesX = isSeen(X), seesY = isSeen(Y);
        if (seesX)
            addAxis(X, m_size, 1);
        if (seesY)
            addAxis(Y, height, 1);
        // With one axis missing the triangle has no area for letters or a third side.
        if (!seesX || !seesY)
            return;
        constexpr double slope = std::numbers::inv_sqrt3 / 2;
        const double box = m_letter, gap = 2;
        // Keeps the upper right corner of each letter below the slanting side. With m_size 50 and
        // m_letter 6 these are 12 and 21. X starts at 38 and its corner is (44, 8), where the side
        // is at 45.4. Y starts at about 65.6 and its corner is (8, 71.6), where the side is at
        // 72.7.
        const double besideX = std::floor(2 * (gap + box) * slope + box + 2);
        const double besideY = std::floor(box + (gap + box) / slope / 2 + 2);
        const ComplexColor colour = m_axisColours[X];
        addFlatLetter(L'X', m_size - besideX, kAcross, colour);
        if (is3d || m_look.isWorld)
            addFlatLetter(is3d ? L'Y' : L'W', kAcross, height - besideY, colour);
        add(std::array{endOf(X, m_size), endOf(Y, height)}, colour);
        const double mark = share(is3d ? 8 : 16, 50);
        // In 3D the square at the origin is what marks the world system; flat, it is there anyway
        // and the W marks it.
        if (!is3d || m_look.isWorld)
            add(std::array{at(0, mark), at(mark, mark), at(mark, 0)}, colour);
    }

    IconStrokes drawnEdgeOn()
    {
        constexpr double size = 47;
        addShape(edgeOnFigure(), {}, {size, 0}, {0, size}, m_axisColours[X]);
        // Goes straight to the lower left corner without place(), so the wish for a place at the
        // origin doesn't count here.
        moveBy(m_view.window.x1 + margin(), m_view.window.y1 + margin());
        return std::move(m_strokes);
    }

    int margin() const
    {
        constexpr double part = 0.02;
        const int width = m_view.window.x2 - m_view.window.x1, height = m_view.window.y2 - m_view.window.y1;
        // Cut to whole pixels: a window of 800 x 600 gives 12, one whose smaller side is below 50
        // gives 0.
        return static_cast<int>(part * std::min(width, height));
    }

    // At the origin if all of it is seen there, otherwise in the lower left corner.
    void place()
    {
        const PixelRect& window = m_view.window;
        const int room = m_look.hasHandles ? getSysVarInt(L"GRIPSIZE") : 0;
        // Starts at the origin itself, so the bounds include it even if no stroke touches it.
        PixelRect bounds{0, 0, 0, 0};
        for (const IconStroke& stroke : m_strokes)
            for (std::size_t i = 0; i < stroke.xy.size(); i += 2) {
                bounds.x1 = std::min(bounds.x1, stroke.xy[i]);
                bounds.x2 = std::max(bounds.x2, stroke.xy[i]);
                bounds.y1 = std::min(bounds.y1, stroke.xy[i + 1]);
                bounds.y2 = std::max(bounds.y2, stroke.xy[i + 1]);
            }
        // Handles reach beyond the strokes, so their size is added on all sides before the test.
        bounds = {bounds.x1 - room, bounds.y1 - room, bounds.x2 + room, bounds.y2 + room};
        const ZrGePoint2d& origin = m_view.origin;
        // AtOrigin holds even outside the window. The margin is demanded only at the left and at
        // the bottom.
        const bool fits =
            m_view.place == IconView::AtOrigin ||
            (m_view.place == IconView::AtOriginIfSeen && origin.x + bounds.x1 >= window.x1 + margin() &&
             origin.y + bounds.y1 >= window.y1 + margin() && origin.x + bounds.x2 <= window.x2 &&
             origin.y + bounds.y2 <= window.y2);
        // Only an icon at the origin can be covered; one that moved to the corner is still drawn.
        if (fits && m_look.isCovered)
            return m_strokes.clear();
        if (fits)
            return moveBy(pixelAt(origin.x), pixelAt(origin.y));
        const int gap = std::max(margin(), 1);
        // Puts the outermost stroke on the gap, not the origin. With the window at 0, a gap of 12
        // and bounds from -4, the origin comes to 16 and the stroke to 12.
        moveBy(window.x1 + gap - bounds.x1, window.y1 + gap - bounds.y1);
    }

    // Zoomed in far from the origin, it lies beyond all numbers of pixels.
    static int pixelAt(double place)
    {
        constexpr double farthest = 1e9;
        // Casting a double beyond the range of int is undefined. The limit also leaves room to add
        // the strokes' own coordinates.
        return static_cast<int>(std::clamp(place, -farthest, farthest));
    }

    void moveBy(int x, int y)
    {
        // Replaces the corner but adds to the strokes, so the two agree only if the figure is
        // moved once.
        m_corner = {x, y};
        for (IconStroke& stroke : m_strokes)
            for (std::size_t i = 0; i < stroke.xy.size(); i += 2) {
                stroke.xy[i] += x;
                stroke.xy[i + 1] += y;
            }
    }

    // Held by reference: both must outlive the Figure.
    const IconView& m_view;
    const IconLook& m_look;
    // Must stay declared before m_letter, whose starting value is computed from it.
    const int m_size;   // of an axis, pixels
    const int m_letter; // its width and height, pixels
    std::array<ComplexColor, 3> m_axisColours;
    ComplexColor m_worldColour;
    IconStrokes m_strokes;       // from the origin, until they are placed
    ZrPoint<int> m_corner{0, 0}; // where the origin came to
};
} // namespace

IconFigure iconFigure(const IconView& view, const IconLook& look)
{
    Figure figure(view, look);
    IconStrokes strokes = figure.drawn();
    return {std::move(strokes), figure.handles()};
}
