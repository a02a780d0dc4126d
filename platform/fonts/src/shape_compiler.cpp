/*
 * Compiles the text source of shapes into the bytes of a shape file, which is plain, Unicode or a
 * big font depending on the first line. Compiler::run reads the definitions one by one into a map
 * and then lets one of three writers lay out the bytes. Values reach a definition through next,
 * which goes on to later lines as needed, and through store, which counts down the declared
 * length. The first fault is kept with its line and value; it stops the reading and leaves the
 * result without bytes.
 */
#include "fonts/shape_compiler.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <vector>

#include "fonts/src/shape_format.h"

namespace zr
{

namespace
{

// The line limit is checked before comments are cut, so a long remark counts too. Longer names are
// cut to their limit without a fault.
constexpr std::size_t longestLine = 128, longestName = 125;
constexpr int longestDefinition = 2000;
constexpr int lastShape = 258, lastCode = 65535;

struct Definition {
    std::string name, codes;
    // Counts the zero byte between name and codes, so it must stay equal to the size of bytes().
    std::size_t length() const { return name.size() + 1 + codes.size(); }
    std::string bytes() const { return name + '\0' + codes; }
};

// Low byte first: 300 becomes 2C 01.
void put16(std::string& bytes, std::size_t value)
{
    bytes += static_cast<char>(value & 0xFF);
    bytes += static_cast<char>(value >> 8 & 0xFF);
}
void put32(std::string& bytes, std::size_t value)
{
    put16(bytes, value & 0xFFFF);
    put16(bytes, value >> 16);
}

// Lines without comments and blanks at the end. A line that is too long, or that has no end, is never valid.
class Lines
{
public:
    explicit Lines(std::string_view source) : m_rest(source) {}

    int number() const { return m_number; }
    bool next(std::string& line)
    {
        while (!m_rest.empty()) {
            ++m_number;
            const std::size_t end = m_rest.find('\n');
            line = m_rest.substr(0, end);
            const bool valid = end != std::string_view::npos && line.size() <= longestLine;
            m_rest.remove_prefix(end == std::string_view::npos ? m_rest.size() : end + 1);
            if (!valid) {
                // Neither a header nor a number, so whoever reads it reports a fault with this
                // line's number. Returning false instead would look like the end of the source.
                line = "?";
                return true;
            }
            line.resize(std::min(line.size(), line.find(';')));
            // Also takes the carriage return off lines that end in CR and LF.
            while (!line.empty() && std::isspace(static_cast<unsigned char>(line.back())))
                line.pop_back();
            if (!line.empty())
                return true;
        }
        return false;
    }

private:
    std::string_view m_rest;
    int m_number = 0;
};

// One number at the front of a text, with the comma behind it. A leading 0 makes it hexadecimal.
bool readNumber(std::string_view& text, long long& value, bool withSign)
{
    const auto skip = [&](const char* characters) {
        // When nothing else is left the search gives npos, and the minimum then removes the whole
        // text.
        text.remove_prefix(std::min(text.size(), text.find_first_not_of(characters)));
    };
    // Parentheses count as blanks, so (3,-2) reads as 3 and then -2.
    skip(" \t(");
    const bool negative = withSign && !text.empty() && text.front() == '-';
    if (withSign && !text.empty() && (text.front() == '-' || text.front() == '+'))
        text.remove_prefix(1);
    // 010 is 16 and 10 is ten; -012 is -18, as the sign is gone by now. A letter in front is no
    // number: 0A reads as ten, A fails.
    const int base = !text.empty() && text.front() == '0' ? 16 : 10;
    value = 0;
    std::size_t digits = 0;
    for (; digits < text.size(); ++digits) {
        const auto character = static_cast<unsigned char>(text[digits]);
        // Any other character gets the value of the base, which ends the number.
        const int digit = std::isdigit(character)    ? character - '0'
                          : std::isxdigit(character) ? std::toupper(character) - 'A' + 10
                                                     : base;
        if (digit >= base)
            break;
        // The cap keeps long rows of digits from overflowing, and is still far above every range
        // that is checked later.
        value = std::min(value * base + digit, 1LL << 40);
    }
    text.remove_prefix(digits);
    skip(" \t)");
    // Two numbers with only a blank between them are refused. A comma at the end of a line is
    // fine; the next value then comes from the line below.
    if (digits == 0 || (!text.empty() && text.front() != ','))
        return false;
    if (!text.empty())
        text.remove_prefix(1);
    value = negative ? -value : value;
    return true;
}

class Compiler
{
public:
    explicit Compiler(std::string_view source) : m_source(source), m_lines(source) {}

    CompiledShapes run()
    {
        std::string first;
        if (!m_lines.next(first)) {
            fail(ShapeFault::NoDefinition);
            return m_result;
        }
        // Only this copy is put in capitals, for comparing; definitions are read from the source
        // as written.
        std::transform(first.begin(), first.end(), first.begin(),
                       [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
        m_isBigFont = first.starts_with("*BIGFONT ");
        m_isUnicode = first.starts_with("*UNIFONT");
        if (m_isBigFont)
            readBigFontHead(std::string_view(first).substr(9));
        else
            m_lines = Lines(m_source);
        for (std::string line; !failed() && m_lines.next(line);)
            readDefinition(line);
        if (!failed() && !m_definitions.empty()) {
            m_result.count = static_cast<int>(m_definitions.size());
            m_isBigFont ? writeBigFont() : m_isUnicode ? writeUnicode() : writeShapes();
        }
        // A writer can fail after it has put out some bytes, so they are dropped here.
        if (failed())
            m_result.bytes.clear();
        return m_result;
    }

private:
    bool failed() const { return m_result.fault != ShapeFault::None; }
    void fail(ShapeFault fault, long long value = 0)
    {
        // Later faults are mostly consequences of the first, so they don't replace it.
        if (!failed())
            m_result.fault = fault, m_result.line = m_lines.number(), m_result.value = value;
    }

    // The next value of what is being read, on this line or a later one.
    long long next()
    {
        // m_values points into m_line, so the line may be replaced only when no values are left,
        // and the view has to be set anew right after.
        if (m_values.empty()) {
            if (!m_lines.next(m_line)) {
                fail(ShapeFault::EndsInside);
                return 0;
            }
            m_values = m_line;
        }
        long long value = 0;
        if (!readNumber(m_values, value, true))
            fail(ShapeFault::BadValue);
        return value;
    }

    void readBigFontHead(std::string_view head)
    {
        m_line = head;
        m_values = m_line;
        long long count = 0, ranges = 0;
        // The declared number of letters comes first, then the number of ranges; the pairs that
        // follow may run over several lines.
        if (!readNumber(m_values, count, false) || count <= 0 || count > lastCode ||
            !readNumber(m_values, ranges, true) || ranges < 0 || ranges > lastCode)
            return fail(ShapeFault::BadBigFont);
        m_declared = static_cast<std::size_t>(count);
        // Two values for each range, its first and its last.
        for (long long i = 0; i < 2 * ranges && !failed(); ++i) {
            const long long value = next();
            if (value < 0 || value > lastCode)
                return fail(ShapeFault::BadBigFont);
            m_ranges.push_back(static_cast<std::size_t>(value));
        }
    }

    void readDefinition(std::string_view header)
    {
        if (!header.starts_with('*'))
            return fail(ShapeFault::NoDefinition);
        header.remove_prefix(1);
        const long long number = readShapeNumber(header);
        if (failed())
            return;
        if (number > (m_isBigFont || m_isUnicode ? lastCode : lastShape))
            return fail(ShapeFault::BadNumber, number);
        if (m_definitions.contains(static_cast<int>(number)))
            return fail(ShapeFault::DefinedTwice, number);

        long long length = 0;
        const bool valid = readNumber(header, length, true);
        const int least = m_isUnicode ? 6 : 4;
        // Shape 0 describes the font and has a fixed size: 4 or 5 bytes in plain files, 6 or 7 in
        // Unicode ones. In a big font it is bound only by the general limits.
        if (!valid || length < 1 || length > longestDefinition ||
            (number == 0 && !m_isBigFont && (length < least || length > least + 1)))
            return fail(ShapeFault::BadLength, length);

        Definition definition{std::string(header.substr(0, longestName)), {}};
        if (number != 0 && std::any_of(definition.name.begin(), definition.name.end(),
                                       [](unsigned char c) { return std::islower(c); }))
            definition.name.clear(); // a remark; only names in capitals can be asked for
        readCodes(definition.codes, static_cast<int>(length), number == 0);
        m_definitions[static_cast<int>(number)] = std::move(definition);
        // The map sorts by number, but places in the index of a big font depend on the order of
        // the source.
        m_order.push_back(static_cast<int>(number));
    }

    // Takes a number or one of the known names, with the comma behind it, so that the header goes
    // on with the length.
    long long readShapeNumber(std::string_view& header)
    {
        long long number = 0;
        if (header.empty() || !std::isalpha(static_cast<unsigned char>(header.front()))) {
            readNumber(header, number, false);
            return number;
        }
        static const std::map<std::string, int, std::less<>> signs{
            {"DEGREE_SIGN", 256}, {"PLUS_OR_MINUS_SIGN", 257}, {"DIAMETER_SYMBOL", 258}, {"UNIFONT", 0}};
        std::string name;
        for (const char c : header.substr(0, header.find(',')))
            name += static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
        // Without a comma, npos + 1 wraps to 0 and nothing is removed; reading the length then
        // fails on the name.
        header.remove_prefix(std::min(header.size(), header.find(',') + 1));
        const auto found = signs.find(name);
        if (found == signs.end())
            fail(ShapeFault::BadSymbol);
        // Selects the other file header in writeShapes.
        m_hasSigns = true;
        return found == signs.end() ? 0 : found->second;
    }

    void readCodes(std::string& codes, int length, bool isInformation)
    {
        // Codes begin on the line after the header, so nothing left from before may be read.
        // m_codes points to the caller's string and is set anew for each definition.
        m_values = {};
        m_left = length;
        m_codes = &codes;
        bool ended = false;
        while (m_left > 0 && !failed())
            ended = isInformation ? readInformation() : readCode();
        // Values left on this line are caught here; those on a further line fail as a header
        // without a star.
        if (!m_values.empty())
            fail(ShapeFault::TooManyValues);
        if (!ended)
            fail(ShapeFault::NoEnd);
    }

    bool readInformation()
    {
        const long long value = next();
        if (value < 0)
            fail(ShapeFault::BadValue);
        store(value);
        return value == 0;
    }

    // Bytes enter a definition only here, which keeps m_left in step with them. Negative values
    // keep their low eight bits, so -1 becomes FF, as Pen::signedByte expects. The two bytes of a
    // subshape number can take m_left below 0; the definition then fails with NoEnd.
    void store(long long value)
    {
        *m_codes += static_cast<char>(value & 0xFF);
        --m_left;
    }
    // Operands may be cut off by the end of the definition, which is then no valid end.
    long long operand(int from, int to, ShapeFault fault = ShapeFault::BadValue)
    {
        if (m_left <= 0 || failed())
            return 0;
        const long long value = next();
        // The special fault is for values that fit a byte but not the operand, such as a radius of
        // 0.
        if (value < from || value > to)
            fail(value > 255 ? ShapeFault::BadValue : fault, value);
        store(value);
        return value;
    }
    void octant()
    {
        if (m_left <= 0 || failed())
            return;
        // Unlike other operands, kept as sign and magnitude, because Pen::arc takes the top bit
        // for the direction: -012 becomes 92.
        const long long value = next(), magnitude = value < 0 ? -value : value;
        // Start and number of octants each go up to 7, so bit 3 has to be clear: 018 is refused.
        if (magnitude > 0x77 || magnitude & 0x88)
            fail(ShapeFault::BadOctant, value);
        store(value < 0 ? magnitude | 0x80 : magnitude);
    }
    // High byte first, the reverse of put16, as Pen::subshape puts the number together: 300
    // becomes 01 2C.
    void twoBytes(long long value)
    {
        if (value < 0 || value > lastCode)
            fail(ShapeFault::BadValue);
        store(value >> 8);
        store(value);
    }

    // One code with its operands; true for the end of the shape.
    bool readCode()
    {
        const long long code = next();
        if (code < 0 || code > 255)
            fail(ShapeFault::BadValue);
        store(code);
        switch (code) {
        case 0:
            // An end code before the declared length is used up is a fault of its own, or the rest
            // would be read as further codes.
            if (m_left > 0)
                fail(ShapeFault::EndsEarly);
            return true;
        case 3:
        case 4: operand(1, 255); break;
        case 7: subshape(); break;
        case 8:
            operand(-128, 127);
            operand(-128, 127);
            break;
        case 9:
            // The pair of zeros is stored as well, since the pen needs it to find the end. When
            // the length runs out, operand gives zeros and the loop ends too.
            while (m_left > 0 && !failed())
                if (const long long x = operand(-128, 127), y = operand(-128, 127); x == 0 && y == 0)
                    break;
            break;
        case 10:
            operand(1, 255, ShapeFault::BadRadius);
            octant();
            break;
        case 11:
            operand(0, 255);
            operand(0, 255);
            // High byte of the radius, then the low one: 1, 44 stands for 300.
            operand(0, 255, ShapeFault::BadRadius);
            operand(1, 255, ShapeFault::BadRadius);
            octant();
            break;
        case 12: bulge(); break;
        case 13:
            while (m_left > 0 && !failed() && bulge())
                ;
            break;
        default: break;
        }
        return false;
    }

    bool bulge() // false: it was the end of a list
    {
        const long long x = operand(-127, 127), y = operand(-127, 127);
        // No third value belongs to the closing pair, just as in Pen::bulge.
        if (x == 0 && y == 0)
            return false;
        operand(-127, 127);
        return true;
    }

    void subshape()
    {
        if (m_left <= 0 || failed())
            return;
        const long long number = next();
        if (number == 0) { // one with a place and a size of its own
            // The zero is stored as the mark of the longer form, then come two bytes of number and
            // four of corner, width and height.
            store(0);
            twoBytes(next());
            for (int i = 0; i < 4; ++i)
                operand(0, 255);
        } else if (m_isUnicode)
            twoBytes(number);
        else if (number < 1 || number > 255)
            fail(ShapeFault::BadValue);
        else
            store(number);
    }

    void writeShapes()
    {
        std::string& out = m_result.bytes;
        out = m_hasSigns ? shx::shapesWithSigns : shx::shapes;
        // First and last number come from the sorted map, which must not be empty; run calls the
        // writers only when it isn't.
        put16(out, static_cast<std::size_t>(m_definitions.begin()->first));
        put16(out, static_cast<std::size_t>(m_definitions.rbegin()->first));
        put16(out, m_definitions.size());
        // The table holds lengths but no offsets. A body is found by adding up the lengths before
        // it, so both loops have to go in the same order.
        for (const auto& [number, definition] : m_definitions) {
            put16(out, static_cast<std::size_t>(number));
            put16(out, definition.length());
        }
        for (const auto& [number, definition] : m_definitions)
            out += definition.bytes();
        out += "EOF";
    }

    void writeUnicode()
    {
        std::string& out = m_result.bytes;
        out = shx::unicode;
        put16(out, m_definitions.size());
        // There is no table here: each body stands right behind its own number and length, so a
        // reader can go from one to the next.
        for (const auto& [number, definition] : m_definitions) {
            put16(out, static_cast<std::size_t>(number));
            put16(out, definition.length());
            out += definition.bytes();
        }
    }

    // A hashed index with four slots for ten letters more, its size a prime.
    std::size_t indexSize() const
    {
        // Ten declared letters give 14, and the next prime is 17.
        const std::size_t least = 7 * m_declared / 5;
        const auto isPrime = [](std::size_t n) {
            for (std::size_t d = 2; d * d <= n; ++d)
                if (n % d == 0)
                    return false;
            return n > 0;
        };
        std::size_t size = std::max<std::size_t>(least, 1);
        // 1 passes as a prime here, so a single letter gets an index of 1; for two letters 2, 3
        // and 5 are passed over and it becomes 7.
        while (!isPrime(size) || (size > 1 && size < 7))
            ++size;
        return size;
    }

    void writeBigFont()
    {
        const std::size_t size = indexSize();
        if (size > 65535)
            return fail(ShapeFault::BadBigFont); // the file has 16 bits for it
        std::string& out = m_result.bytes;
        out = shx::bigFont;
        put16(out, shx::slotSize);
        put16(out, size);
        put16(out, m_ranges.size() / 2);
        for (const std::size_t value : m_ranges)
            put16(out, value);
        const std::size_t index = out.size();
        // The index is reserved full of zeros before any body, and slots are filled in as the
        // bodies are added behind it.
        out.append(size * shx::slotSize, '\0');
        for (const int number : m_order) {
            std::size_t step = 0, place = index;
            for (; step < size; ++step) {
                place = index + shx::bigFontSlot(number, size, step) * shx::slotSize;
                // All zeros means free. A used slot can't look like that, since the length in it
                // is at least 2: the zero byte and one code.
                if (out.compare(place, shx::slotSize, std::string(shx::slotSize, '\0')) == 0)
                    break;
            }
            // Can happen when the source defines more letters than its head declares.
            if (step == size)
                return fail(ShapeFault::NoRoom);
            const Definition& definition = m_definitions.at(number);
            std::string slot;
            put16(slot, static_cast<std::size_t>(number));
            put16(slot, definition.length());
            // The offset counts from the start of the file and has to be taken before the body is
            // added.
            put32(slot, out.size());
            out.replace(place, slot.size(), slot);
            out += definition.bytes();
        }
    }

    // A view, so the caller's text has to stay in place until run returns; the result holds bytes
    // of its own.
    std::string_view m_source;
    Lines m_lines;
    CompiledShapes m_result;
    bool m_isBigFont = false, m_isUnicode = false, m_hasSigns = false;
    std::size_t m_declared = 0;
    std::vector<std::size_t> m_ranges;
    std::map<int, Definition> m_definitions;
    std::vector<int> m_order; // as they came

    std::string m_line;
    std::string_view m_values; // what is left of the line
    std::string* m_codes = nullptr;
    int m_left = 0; // bytes of the definition still to come
};

} // namespace

CompiledShapes compileShapes(std::string_view source)
{
    return Compiler(source).run();
}

} // namespace zr
