// The programs of glyphs as shape codes. Their outlines become short lines, drawn with a pen.
#include "fonts/type1_font.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <map>
#include <utility>
#include <vector>

#include "fonts/src/shape_format.h"
#include "fonts/src/type1_reader.h"

namespace zr
{

namespace
{

constexpr std::size_t longestDefinition = 0xFFFF; // its length has 16 bits

// Whole units of the font, before its matrix is applied.
struct Place {
    long long x = 0, y = 0;
    bool operator==(const Place&) const = default;
    Place operator+(const Place& other) const { return {x + other.x, y + other.y}; }
};

// Draws in shape codes, which know only steps of up to 127 units.
class ShapePen
{
public:
    explicit ShapePen(const std::array<double, 6>& matrix) : m_matrix(matrix) {}

    // Each code is cut to one byte, in the order given. Negative steps become two's complement, so
    // -5 is written as FB (hex).
    template <class... Codes> void put(Codes... codes) { (m_codes.push_back(static_cast<char>(codes)), ...); }
    // Codes 5 and 6 save and restore the position of whoever draws the shape. `at` is not touched,
    // so callers must set it back themselves after restore().
    void save() { put(5); }
    void restore() { put(6); }
    void lower(bool isDown)
    {
        // Writes a code only when the state changes. The pen counts as down at the start, so a
        // first lower(true) writes nothing.
        if (isDown != m_isDown)
            put(isDown ? 1 : 2);
        m_isDown = isDown;
    }
    void goTo(const Place& target)
    {
        constexpr long long step = 100;
        // Both ends are scaled before the difference is taken, so rounding does not add up. At a
        // scale of 0.5, going to 1, 2 and 3 gives steps of 0, 1 and 0, never further than one unit
        // from the true place.
        const Place from = scaled(at), to = scaled(target), way{to.x - from.x, to.y - from.y};
        const long long length = std::max(std::abs(way.x), std::abs(way.y));
        if (length == 0 || isFull())
            return;
        const Place middle{at.x + (target.x - at.x) / 2, at.y + (target.y - at.y) / 2};
        // One step holds up to 127 either way. Longer lines are halved, as two unequal steps would
        // draw a bend: at scale 1, a line of 300 becomes four steps of 75. With the pen up a bend
        // does not show, so moves of up to 12700 are not divided.
        if (length <= longestStep) {
            put(8, way.x, way.y);
        } else if (middle != at && middle != target && (m_isDown || length > step * longestStep)) {
            goTo(middle);
            // goTo() can return early without setting `at`, for instance when both ends are
            // clamped to the same place. The second half must start from the middle all the same,
            // or the halving would not end.
            at = middle;
            goTo(target);
        } else {
            const auto large = [&](long long part) {
                return std::clamp(part / step, -longestStep, longestStep);
            };
            // Code 4 multiplies the scale and code 3 divides it again, so most of the way is one
            // step in hundreds and the rest follows in units. A move of 12345 is 123 hundreds and
            // 45; -250 is -2 hundreds and -50.
            put(4, step, 8, large(way.x), large(way.y), 3, step);
            if (way.x % step || way.y % step)
                put(8, way.x % step, way.y % step);
        }
        at = target;
    }
    void curve(const Place& b, const Place& c, const Place& d)
    {
        constexpr int pieces = 5;
        // A copy, because goTo() changes `at` while the later points still need the start.
        const Place a = at;
        const auto on = [](double t, long long p0, long long p1, long long p2, long long p3) {
            const auto a = static_cast<double>(p0), b = static_cast<double>(p1), c = static_cast<double>(p2),
                       d = static_cast<double>(p3);
            // The cubic Bézier curve as a polynomial in t. For 0, 0, 100, 100 at t = 0.4 it gives
            // 48 - 12.8 = 35.2, rounded to 35.
            return std::llround(a + 3 * (b - a) * t + 3 * (a - 2 * b + c) * t * t +
                                (d - 3 * c + 3 * b - a) * t * t * t);
        };
        lower(true);
        for (int i = 1; i < pieces; ++i) {
            const double t = static_cast<double>(i) / pieces;
            goTo({on(t, a.x, b.x, c.x, d.x), on(t, a.y, b.y, c.y, d.y)});
        }
        goTo(d);
        // Set even if the last piece was too short to be drawn, since what follows counts from the
        // true end of the curve.
        at = d;
    }

    // Keeps 32 bytes in reserve. One step of goTo() takes at most 10, and the codes that close a
    // glyph and the zeros around it must still fit into 16 bits of length.
    bool isFull() const { return m_codes.size() + 32 > longestDefinition; }
    const std::string& codes() const { return m_codes; }

    Place at; // in units of the font

private:
    static constexpr long long longestStep = 127;

    Place scaled(const Place& p) const
    {
        constexpr double farthest = 1e9;
        const auto x = static_cast<double>(p.x), y = static_cast<double>(p.y);
        const auto whole = [&](double value) {
            // Converting a double that does not fit into a long long is undefined, so values are
            // clamped first, and infinite ones or NaN become 0.
            return std::isfinite(value) ? static_cast<long long>(std::clamp(value, -farthest, farthest)) : 0;
        };
        return {whole(x * m_matrix[0] + y * m_matrix[2] + m_matrix[4]),
                whole(x * m_matrix[1] + y * m_matrix[3] + m_matrix[5])};
    }

    // Refers to the font's matrix, which must outlive the pen.
    const std::array<double, 6>& m_matrix;
    std::string m_codes;
    bool m_isDown = true;
};

// Runs the program of one glyph and writes shape codes as it goes. The stack, step count and pen
// are not reset, so each glyph needs a compiler of its own. Faults are gathered in a set shared by
// the whole font.
class GlyphCompiler
{
public:
    GlyphCompiler(const Type1Font& font, std::set<Type1Fault>& faults)
        : m_font(font), m_faults(faults), m_pen(font.matrix)
    {
    }

    std::string compile(const std::string& program)
    {
        // The result is not looked at, because false also means a regular end. After a fault the
        // codes drawn so far are still returned.
        run(program, 0);
        if (m_pen.isFull() || m_steps >= mostSteps)
            fail(Type1Fault::GlyphTooLong);
        return m_pen.codes();
    }

private:
    static constexpr int mostSteps = 100'000; // subroutines that call each other could go on for ever
    static constexpr std::size_t mostOperands = 24, mostFlexPoints = 8;
    static constexpr int deepest = 10, escape = 32, scale = 10;

    // Two bytes are one operator behind `escape`.
    enum Operator : int {
        VerticalMove = 4,
        Line = 5,
        HorizontalLine = 6,
        VerticalLine = 7,
        Curve = 8,
        Close = 9,
        Call = 10,
        Return = 11,
        Begin = 13,
        End = 14,
        Move = 21,
        HorizontalMove = 22,
        VerticalCurve = 30,
        HorizontalCurve = 31,
        // Byte 12 followed by 6 becomes 38. One-byte operators are below 32, so the two kinds
        // cannot collide.
        Accented = escape + 6,
        BeginAnywhere = escape + 7,
        Divide = escape + 12,
        CallRoutine = escape + 16,
        Pop = escape + 17,
        SetPoint = escape + 33
    };

    // The least number of operands. run() checks it before executing, and execute() relies on that
    // when it indexes its operands.
    static std::size_t operandsOf(int code)
    {
        switch (code) {
        case VerticalMove:
        case HorizontalMove:
        case HorizontalLine:
        case VerticalLine:
        case Call: return 1;
        case Line:
        case Move:
        case Begin:
        case Divide:
        case CallRoutine:
        case SetPoint: return 2;
        case VerticalCurve:
        case HorizontalCurve:
        case BeginAnywhere: return 4;
        case Accented: return 5;
        case Curve: return 6;
        default: return 0;
        }
    }

    bool fail(Type1Fault::Kind kind, long long value = 0)
    {
        // Always returns false, so a caller can report a fault and end the glyph in one statement.
        m_faults.insert(Type1Fault{kind, value});
        return false;
    }

    void push(long long value)
    {
        if (m_stack.size() <= mostOperands)
            m_stack.push_back(value);
        else
            fail(Type1Fault::StackIsFull);
    }
    long long pop()
    {
        // The stack must not be empty. run() ensures this for operators, and callRoutine() checks
        // for itself.
        const long long value = m_stack.back();
        m_stack.pop_back();
        return value;
    }

    // False: the glyph ends here.
    bool run(std::string_view program, int depth)
    {
        const auto next = [&]() -> long long {
            if (program.empty())
                return 0;
            const auto byte = static_cast<unsigned char>(program.front());
            program.remove_prefix(1);
            return byte;
        };
        while (!program.empty()) {
            // The steps count across subroutines and the parts of accented letters, so the limit
            // holds for the glyph as a whole.
            if (++m_steps >= mostSteps || m_pen.isFull())
                return false;
            const long long byte = next();
            // Bytes from 32 on start a number. 32 to 246 stand for -107 to 107, 247 and 5 for 113,
            // 251 and 5 for -113, and 255 is followed by four bytes, the highest first.
            if (byte >= 255) {
                std::uint32_t value = 0;
                for (int i = 0; i < 4; ++i)
                    value = value << 8 | static_cast<std::uint32_t>(next());
                push(static_cast<std::int32_t>(value));
            } else if (byte >= 251)
                push(-(byte - 251) * 256 - next() - 108);
            else if (byte >= 247)
                push((byte - 247) * 256 + next() + 108);
            else if (byte >= 32)
                push(byte - 139);
            else {
                const int code = static_cast<int>(byte == 12 ? escape + next() : byte);
                if (m_stack.size() < operandsOf(code))
                    return fail(Type1Fault::OperandMissing);
                // Returning true lets the caller go on after its call. Outside a subroutine there
                // is nothing to return to.
                if (code == Return)
                    return depth > 0 || fail(Type1Fault::StrayReturn);
                // False passes up through all levels, so an End within a subroutine ends the whole
                // glyph.
                if (!(code == Call ? call(pop(), depth) : execute(code)))
                    return false;
            }
        }
        return true;
    }

    bool call(long long number, int depth)
    {
        const auto found = m_font.subroutines.find(number);
        if (found == m_font.subroutines.end())
            return fail(Type1Fault::SubroutineMissing, number);
        // The stack is shared with the subroutine, which may use operands left by its caller and
        // leave some behind.
        return depth < deepest ? run(found->second, depth + 1) : fail(Type1Fault::SubroutinesTooDeep);
    }

    bool execute(int code)
    {
        switch (code) {
        case Divide: {
            const long long b = pop(), a = pop();
            // Adding half the divisor rounds positive quotients: 7 / 2 is (7 + 1) / 2 = 4.
            // Dividing by 0 yields the dividend.
            push(b ? (a + b / 2) / b : a);
            return true;
        }
        case CallRoutine: {
            // The number lies on top of the count. Popping both within one call would leave their
            // order to the compiler.
            const long long number = pop();
            callRoutine(number, pop());
            return true;
        }
        case Pop:
            // Gives 0 when there are no results, so the operator that follows still finds an
            // operand.
            push(m_results.empty() ? 0 : m_results.back());
            if (!m_results.empty())
                m_results.pop_back();
            return true;
        default: break;
        }
        // All operators below use up the whole stack, hints included. It is emptied first, so the
        // parts of an accented letter start with an empty one.
        const std::vector<long long> v = std::exchange(m_stack, {});
        const Place at = m_pen.at;
        switch (code) {
        case Begin: begin({v[0], 0}, {v[1], 0}); break;
        case BeginAnywhere: begin({v[0], v[1]}, {v[2], v[3]}); break;
        case Move: move({v[0], v[1]}); break;
        case HorizontalMove: move({v[0], 0}); break;
        case VerticalMove: move({0, v[0]}); break;
        case Line: line({v[0], v[1]}); break;
        case HorizontalLine: line({v[0], 0}); break;
        case VerticalLine: line({0, v[0]}); break;
        case Curve: curve({v[0], v[1]}, {v[2], v[3]}, {v[4], v[5]}); break;
        case VerticalCurve: curve({0, v[0]}, {v[1], v[2]}, {v[3], 0}); break;
        case HorizontalCurve: curve({v[0], 0}, {v[1], v[2]}, {0, v[3]}); break;
        case Close: close(); break;
        case SetPoint:
            // Usually the pen is already there, and a needless jump would lift it.
            if (at != Place{v[0], v[1]})
                jump({v[0], v[1]});
            break;
        case Accented: accented({v[1], v[2]}, v[3], v[4]); return false;
        case End: end(); return false;
        default: break; // hints
        }
        return true;
    }

    void begin(const Place& start, const Place& advance)
    {
        m_pen.save();
        // A part saves only the position, since accented() has already placed it and the advance
        // belongs to the whole letter.
        if (m_isPart)
            return;
        // Draws in tenths for finer steps. end() multiplies by 10 again, so the scale is unchanged
        // for the next letter.
        m_pen.put(3, scale);
        m_pen.at = {};
        m_start = start;
        m_advance = advance;
        jump(start);
    }

    void end()
    {
        // Goes back to the origin saved by begin(), from which the advance counts. `at` is set to
        // match, and the pen is lifted so that the way to the next letter is not drawn.
        m_pen.restore();
        m_pen.at = {};
        m_pen.lower(false);
        if (m_isPart)
            return;
        m_pen.goTo(m_advance);
        m_pen.put(4, scale);
    }

    // A letter and its accent are glyphs of their own.
    void accented(const Place& accent, long long letter, long long mark)
    {
        // An accented letter within another one is not drawn, so parts cannot nest.
        if (m_isPart)
            return end();
        m_isPart = true;
        part(letter);
        // Back to the origin of the whole letter, which is saved again because the last end()
        // restores it once more.
        m_pen.restore();
        m_pen.save();
        m_pen.at = {};
        jump({accent.x + m_start.x, accent.y});
        // The accent's program counts from its own origin, so the place just reached becomes zero.
        m_pen.at = {};
        part(mark);
        m_isPart = false;
        end();
    }
    void part(long long code)
    {
        // Codes outside 0 to 255 are looked up as 0. If the font lacks the glyph, this part is
        // left out and the other is still drawn.
        const auto found = m_font.glyphs.find(
            std::string(standardGlyphName(code >= 0 && code < 256 ? static_cast<int>(code) : 0)));
        if (found != m_font.glyphs.end())
            run(found->second, 0);
    }

    void jump(const Place& to)
    {
        m_pen.lower(false);
        m_pen.goTo(to);
    }
    void move(const Place& way)
    {
        if (m_isInFlex) {
            // Within a flex, moves only shift the point being gathered, while the pen stays where
            // the curve begins.
            m_flexAt = m_flexAt + way;
            return;
        }
        jump(m_pen.at + way);
        m_pathStart = m_pen.at;
        m_isOpen = true;
    }
    void line(const Place& way)
    {
        m_pen.lower(true);
        m_pen.goTo(m_pen.at + way);
    }
    void curve(const Place& b, const Place& c, const Place& d)
    {
        // Each pair counts from the point before it. From (0, 0), the pairs (10, 0), (10, 10), (0,
        // 10) give (10, 0), (20, 10), (20, 20).
        const Place first = m_pen.at + b, second = first + c;
        m_pen.curve(first, second, second + d);
    }
    void close()
    {
        if (!std::exchange(m_isOpen, false))
            return;
        const Place before = m_pen.at;
        // Closing a path in Type 1 does not move the current point, so the next move counts from
        // where the pen was and not from the start of the path.
        m_pen.save();
        m_pen.lower(true);
        m_pen.goTo(m_pathStart);
        m_pen.restore();
        m_pen.at = before;
    }

    // Nearly flat curves come as moves between these calls.
    void callRoutine(long long number, long long count)
    {
        enum Routine : int {
            EndFlex = 0,
            BeginFlex = 1,
            FlexPoint = 2,
            ChangeHints = 3,
            Counters = 12,
            LastCounters = 13
        };
        // The count comes from the font, so this stops when the stack is empty.
        std::vector<long long> v;
        while (count-- > 0 && !m_stack.empty())
            v.push_back(pop()); // the last one first
        m_results.clear();
        switch (number) {
        case BeginFlex:
            m_isInFlex = true;
            m_flexAt = m_pen.at;
            m_flex = {m_pen.at};
            break;
        case FlexPoint:
            if (m_flex.size() < mostFlexPoints)
                m_flex.push_back(m_flexAt);
            break;
        case EndFlex:
            m_isInFlex = false;
            // The start and seven gathered points make eight. Point 1 is only a reference for the
            // others and is not drawn. With fewer points nothing is drawn.
            if (m_flex.size() == mostFlexPoints) {
                if (m_pen.at != m_flex[0])
                    jump(m_flex[0]);
                m_pen.curve(m_flex[2], m_flex[3], m_flex[4]);
                m_pen.curve(m_flex[5], m_flex[6], m_flex[7]);
            }
            if (v.size() == 3)
                m_results = {v[0], v[1]};
            break;
        // The program pops this and calls subroutine 3 instead of the one that would change the
        // hints.
        case ChangeHints: m_results = {3}; break;
        case Counters:
        case LastCounters: break;
        // Hands the operands back so that popping them restores their old order, and the glyph
        // goes on after the fault is noted.
        default: m_results = std::move(v); fail(Type1Fault::UnknownRoutine, number);
        }
    }

    const Type1Font& m_font;
    std::set<Type1Fault>& m_faults;
    ShapePen m_pen;
    std::vector<long long> m_stack, m_results;
    Place m_start, m_advance, m_pathStart, m_flexAt;
    std::vector<Place> m_flex;
    int m_steps = 0;
    bool m_isOpen = false, m_isInFlex = false, m_isPart = false;
};

// Low byte first, as the reader expects. Bits above 16 are dropped, so callers must keep values
// within 0xFFFF.
void put16(std::string& bytes, std::size_t value)
{
    bytes += static_cast<char>(value & 0xFF);
    bytes += static_cast<char>(value >> 8 & 0xFF);
}

} // namespace

// Compiles the 256 codes of the font's encoding into one shape file in memory. Faults in single
// glyphs are collected in the result and do not stop the others.
CompiledFont compileType1(std::string_view file)
{
    CompiledFont result;
    Type1Font font;
    if (!readType1(file, font, result))
        return result;
    const auto programOf = [&](const std::string& name) -> const std::string* {
        const auto found = font.glyphs.find(name);
        return found == font.glyphs.end() ? nullptr : &found->second;
    };
    constexpr int questionMark = 63, blank = 32, lineFeed = 10, degree = 127, diameter = 129, signs = 256;
    std::map<int, std::string> definitions;
    for (int code = 0; code < signs; ++code) {
        const std::string& name = font.encoding[static_cast<std::size_t>(code)];
        const std::string* program = name.empty() ? nullptr : programOf(name);
        if (!program && name == "emptyset")
            program = programOf("Oslash");
        // A named code without a glyph shows the question mark, or else the blank. Codes without a
        // name are left out.
        for (const int other : {questionMark, blank})
            if (!program && !name.empty())
                program = programOf(font.encoding[static_cast<std::size_t>(other)]);
        if (!program)
            continue;
        // The leading zero ends an empty name and the last one ends the codes, so 3 bytes of codes
        // make a definition of 5.
        if (const std::string codes = GlyphCompiler(font, result.faults).compile(*program); !codes.empty())
            definitions[code] = '\0' + codes + '\0'; // without a name
        // The signs at 127 to 129 are stored again at 256 to 258, where StrokeFont looks first.
        if (code >= degree && code <= diameter && definitions.contains(code))
            definitions[signs + code - degree] = definitions[code];
    }
    // Heights above and below the line, and a step to the next one.
    definitions[0] = {0, 100, 16, 0, 0};
    // Set after the loop, so it replaces any glyph the font has at 10. With the pen up and the
    // scale times 10, the step of -12 goes 120 units down, a little more than the 116 of the full
    // height.
    definitions[lineFeed] = {0, 2, 4, 10, 8, 0, '\xF4', 14, 8, 12, 12, 3, 10, 0};

    std::string& out = result.bytes;
    out = shx::shapes;
    put16(out, 0);
    // The map is sorted and holds at least shapes 0 and 10, so its last key exists and is the
    // highest number.
    put16(out, static_cast<std::size_t>(definitions.rbegin()->first));
    put16(out, definitions.size());
    for (const auto& [code, definition] : definitions) {
        put16(out, static_cast<std::size_t>(code));
        put16(out, definition.size());
    }
    // Must run in the same order as the index above, which gives only lengths and no places.
    for (const auto& [code, definition] : definitions)
        out += definition;
    out += "EOF";
    return result;
}

} // namespace zr
