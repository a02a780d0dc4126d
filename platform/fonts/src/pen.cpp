/*
 * Runs the byte codes of a stroke shape and collects the polylines they draw, with the last pen
 * position as the advance. Pen::follow takes codes from the front of m_codes and step carries each
 * out with its operands; straight moves and arcs alike end in go, which scales them and adds the
 * points. A subshape enters follow again with other codes, while position, scale, pen state,
 * remembered positions and the step count are shared by all levels. A Pen serves one glyph: follow
 * first, then finish once.
 */
#include "fonts/src/pen.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace zr
{

namespace
{

// The outermost shape counts as one, so a shape that calls itself stops after eight levels.
constexpr int deepest = 8;               // shapes inside shapes
constexpr std::size_t mostPositions = 4; // that can be remembered at a time
constexpr int mostSteps = 100000;        // a shape may repeat others many times over
constexpr double octant = std::numbers::pi / 4;
// 11.25 degrees, which makes a full circle 32 edges.
constexpr double arcStep = octant / 4;

enum Code : int {
    End = 0,
    PenDown = 1,
    PenUp = 2,
    Divide = 3,
    Multiply = 4,
    Remember = 5,
    Return = 6,
    Subshape = 7,
    Move = 8,
    Moves = 9,
    OctantArc = 10,
    FractionalArc = 11,
    BulgeArc = 12,
    BulgeArcs = 13,
    VerticalOnly = 14
};

// Sixteen ways, as steps of a square grid.
constexpr double ways[16][2] = {{1, 0},  {1, 0.5},  {1, 1},  {0.5, 1},   {0, 1},   {-0.5, 1},
                                {-1, 1}, {-1, 0.5}, {-1, 0}, {-1, -0.5}, {-1, -1}, {-0.5, -1},
                                {0, -1}, {0.5, -1}, {1, -1}, {1, -0.5}};

class Pen
{
public:
    Pen(const PenRules& rules, const ShapeSource& others) : m_rules(rules), m_others(others) {}

    void follow(std::string_view codes, int depth = 0)
    {
        m_codes = codes;
        // The count runs on through nested shapes and is not reset, so it bounds the whole glyph;
        // what was drawn up to the limit is kept.
        while (!m_codes.empty() && ++m_steps < mostSteps) {
            const int code = byte();
            if (code == End)
                return;
            // The prefix governs just the one code behind it. That code goes through step even
            // when it doesn't apply, or its operands would be taken for codes.
            const bool applies = code != VerticalOnly || m_rules.vertical;
            if (code == VerticalOnly)
                step(byte(), applies, depth);
            else
                step(code, true, depth);
        }
    }

    // Moves the glyph out, so a second call would not find it again.
    PenGlyph finish()
    {
        m_glyph.advance = {m_at.x, m_at.y};
        m_glyph.measure();
        return std::move(m_glyph);
    }

private:
    int byte()
    {
        // Codes that break off read as zeros, which ends lists and makes missing operands 0.
        if (m_codes.empty())
            return 0;
        const int value = static_cast<unsigned char>(m_codes.front());
        m_codes.remove_prefix(1);
        return value;
    }
    int signedByte() { return static_cast<signed char>(byte()); }

    // Operands are read also where the code doesn't apply.
    void step(int code, bool applies, int depth)
    {
        switch (code) {
        // Comes here only behind VerticalOnly, and ends the shape whether that applies or not.
        case End: m_codes = {}; break;
        case PenDown:
        case PenUp:
            if (applies)
                m_isDown = code == PenDown;
            break;
        case Divide:
        case Multiply: {
            // A factor of 0 counts as 1, which also keeps the division defined. The scale outlives
            // a subshape, so a shape that changes it has to change it back.
            const int factor = std::max(byte(), 1);
            if (applies)
                m_scale = code == Divide ? m_scale / factor : m_scale * factor;
            break;
        }
        case Remember:
            // A fifth position is dropped, and the next Return then goes to the fourth.
            if (applies && m_remembered.size() < mostPositions)
                m_remembered.push_back(m_at);
            break;
        case Return:
            if (applies && !m_remembered.empty()) {
                m_at = m_remembered.back();
                m_remembered.pop_back();
                // The jump draws nothing; the next stroke has to open a new polyline at the
                // restored position.
                m_isDrawing = false;
            }
            break;
        case Subshape: subshape(applies, depth); break;
        case Move: {
            const double x = signedByte(), y = signedByte();
            if (applies)
                go(x, y);
            break;
        }
        case Moves:
            while (!m_codes.empty()) {
                const double x = signedByte(), y = signedByte();
                if (x == 0 && y == 0)
                    break;
                if (applies)
                    go(x, y);
            }
            break;
        case OctantArc: {
            // Read in a statement of its own because the order in which arguments are evaluated is
            // not fixed.
            const double radius = byte();
            arc(radius, byte(), 0, 0, applies);
            break;
        }
        case FractionalArc: {
            const int from = byte(), to = byte();
            const double radius = 256.0 * byte();
            const double low = byte();
            arc(radius + low, byte(), from, to, applies);
            break;
        }
        case BulgeArc: bulge(applies); break;
        case BulgeArcs:
            while (!m_codes.empty() && bulge(applies))
                ;
            break;
        default:
            // The high four bits are the length, the low four the way: 0x24 goes two up. Slanted
            // ways are longer than 1, as 0x12 goes to (1, 1).
            if (applies)
                go(ways[code & 15][0] * (code >> 4), ways[code & 15][1] * (code >> 4));
        }
    }

    void go(double x, double y)
    {
        const ZrGePoint2d to{m_at.x + x * m_scale * m_stretch.x, m_at.y + y * m_scale * m_stretch.y};
        if (m_isDown) {
            // A polyline opens only with its first stroke, from the position before it, so moves
            // with the pen up leave no empty entries. Two strokes in a row give three points and a
            // count of 3.
            if (!m_isDrawing) {
                m_glyph.counts.push_back(1);
                m_glyph.points.push_back(m_at);
            }
            m_glyph.points.push_back(to);
            ++m_glyph.counts.back();
        }
        m_isDrawing = m_isDown;
        m_at = to;
    }

    // Offsets are 256ths of an octant, from its start on.
    void arc(double radius, int span, int from, int to, bool applies)
    {
        // The top bit turns clockwise, the next three give the first octant and the low three the
        // number of octants, 0 meaning all eight. 0x12 runs from 45 to 135 degrees.
        const double way = span & 0x80 ? -1 : 1;
        const int octants = span & 7 ? span & 7 : 8;
        const double start = (span >> 4 & 7) * octant + way * from / 256.0 * octant;
        // An end offset lies within the last octant, and 0 means all of it. With from 128, to 64
        // and span 0x02 the arc runs from 22.5 to 56.25 degrees.
        const double end =
            (span >> 4 & 7) * octant + way * (to ? octants - 1 + to / 256.0 : octants) * octant;
        if (applies)
            turn(radius, start, end);
    }

    void turn(double radius, double start, double end)
    {
        // The small amount taken off keeps rounding from adding an edge: a quarter turn stays at
        // 8.
        const int steps = std::max(1, static_cast<int>(std::ceil(std::fabs(end - start) / arcStep - 1e-9)));
        // The pen is already on the circle, so only differences between its points are drawn and
        // the centre is never needed.
        double x = radius * std::cos(start), y = radius * std::sin(start);
        for (int i = 1; i <= steps; ++i) {
            const double angle = start + (end - start) * i / steps;
            const double nextX = radius * std::cos(angle), nextY = radius * std::sin(angle);
            go(nextX - x, nextY - y);
            x = nextX;
            y = nextY;
        }
    }

    // To a point, with 127 times the tangent of a quarter of the angle. False at the end of a list.
    bool bulge(bool applies)
    {
        const double x = signedByte(), y = signedByte();
        // The closing pair has no third byte, so it must be seen before the tangent is read.
        if (x == 0 && y == 0)
            return false;
        const double tangent = signedByte() / 127.0;
        if (!applies)
            return true;
        // A straight edge; the radius below would divide by zero.
        if (tangent == 0) {
            go(x, y);
            return true;
        }
        const double angle = 4 * std::atan(tangent), chord = std::hypot(x, y);
        const double radius = chord / (2 * std::fabs(std::sin(angle / 2)));
        // Half the angle back from the chord is the direction at the start, and a right angle from
        // that is the radius. (2, 0) with 127 gives a radius of 1 and runs from -180 to 0 degrees,
        // below the chord.
        const double start = std::atan2(y, x) - angle / 2 - (angle > 0 ? 1 : -1) * std::numbers::pi / 2;
        turn(radius, start, start + angle);
        return true;
    }

    void subshape(bool applies, int depth)
    {
        int number = byte();
        ZrGePoint2d corner;
        ZrGeVector2d size;
        const bool isWide = m_rules.kind == StrokeFont::Unicode;
        if (isWide)
            number = number << 8 | byte();
        // Number 0 announces the longer form, with the real number, a corner, a width and a height
        // behind it.
        const bool isFitted = number == 0;
        if (isFitted) {
            number = isWide ? byte() : byte() << 8;
            if (!isWide)
                number |= byte();
            const double x = byte(), y = byte(), width = byte(), height = byte();
            corner = {x, y};
            size = {width, height};
        }
        // Left only after all operands are read, so that the next code is found in its place.
        if (!applies || depth + 1 >= deepest)
            return;
        const std::string_view codes = m_others(number);
        // The nested follow uses up m_codes; without this copy the calling shape would end with
        // the inner one.
        const std::string_view rest = m_codes;
        const ZrGeVector2d stretch = m_stretch;
        const ZrGePoint2d origin = m_at;
        if (isFitted && m_rules.above > 0) {
            m_isDown = false;
            // Goes to the corner with the stretch of the outer shape, before the part's own is
            // set. With above at 20, a height of 10 then halves the part.
            go(corner.x, corner.y);
            m_isDown = true;
            m_stretch = {stretch.x * size.x / m_rules.above, stretch.y * size.y / m_rules.above};
        }
        follow(codes, depth + 1);
        m_codes = rest;
        // A plain subshape instead leaves the pen where it ended, and the caller draws on from
        // there.
        if (isFitted) { // parts of one letter, each placed from its corner
            m_stretch = stretch;
            m_at = origin;
            m_isDrawing = false;
        }
    }

    const PenRules& m_rules;
    const ShapeSource& m_others;
    std::string_view m_codes;
    PenGlyph m_glyph;
    ZrGePoint2d m_at;
    ZrGeVector2d m_stretch{1, 1};
    double m_scale = 1;
    bool m_isDown = true, m_isDrawing = false;
    int m_steps = 0;
    std::vector<ZrGePoint2d> m_remembered;
};

} // namespace

void PenGlyph::measure()
{
    // Starting from a real point keeps the origin out of the bounds when the glyph doesn't touch
    // it.
    if (!points.empty())
        low = high = points.front();
    for (const ZrGePoint2d& point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
}

PenGlyph drawShape(std::string_view codes, const PenRules& rules, const ShapeSource& others)
{
    Pen pen(rules, others);
    pen.follow(codes);
    return pen.finish();
}

} // namespace zr
