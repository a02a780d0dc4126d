/*
 * Writes text from a printf-like format and a list of values that know their own type. run copies
 * plain text and hands each conversion to convert, which parses it, fetches its value and lets
 * write choose the form. The position in the format and the index of the next value are shared by
 * all the steps, so the order of the calls decides which value goes where. Numbers get their width
 * from snprintf, other text from pad. The two functions at the end run one Formatter per call.
 */
#include "runtime/hooks.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxUnitStyle.h"
#include "runtime/ZrString.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cwchar>
#include <limits>

namespace
{

constexpr int longest = 4096; // beyond it a width or a precision is a mistake in the text

// One conversion of a text: % flags width .precision size letter.
struct Conversion {
    std::string flags;
    // Not negative once parse is done; a minus sign has become a flag by then.
    int width = 0;
    // Negative means not given, to writeText as well as to snprintf.
    int precision = -1;
    bool bytes = false; // %hs, %S
    wchar_t letter = 0;
    int unitMode = 0;
    bool unitModeGiven = false; // by a value before the real
};

class Formatter
{
public:
    // A null text formats as an empty one. The text isn't copied, so it has to outlive the run.
    Formatter(const wchar_t* text, FormatArguments arguments)
        : m_at(text ? text : L""), m_arguments(arguments)
    {
    }

    ZrString run()
    {
        while (*m_at) {
            const wchar_t* percent = std::wcschr(m_at, L'%');
            if (!percent) {
                m_out.append(m_at);
                break;
            }
            m_out.append(m_at, static_cast<std::size_t>(percent - m_at));
            m_at = percent + 1;
            // A doubled percent sign stands for one and takes no value.
            if (*m_at == L'%') {
                m_out += *m_at++;
            } else {
                convert();
            }
        }
        return m_out;
    }

private:
    void convert()
    {
        const Conversion conversion = parse();
        if (!conversion.letter)
            return; // the text ends within a conversion
        // A conversion without a value is written as if it had been given 0.
        static constexpr FormatArgument missing(0);
        // Only after parse, because each star in the conversion takes its value first: "%*d" uses
        // two, the width and then the number.
        const FormatArgument* value = next();
        write(conversion, value ? *value : missing);
    }

    Conversion parse()
    {
        Conversion conversion;
        // Before the flags and the width, since the digits of a place would otherwise be read as
        // the width.
        takePlace();
        for (; *m_at && std::wcschr(L"-+ #0", *m_at); ++m_at)
            conversion.flags += static_cast<char>(*m_at);
        conversion.width = number();
        // As in C, a width of -8 from a star means 8, aligned left.
        if (conversion.width < 0) {
            conversion.flags += '-';
            conversion.width = -conversion.width;
        }
        // A full stop without digits gives precision 0, which differs from none at all.
        if (*m_at == L'.') {
            ++m_at;
            conversion.precision = number();
        }
        takeSize(conversion);
        conversion.letter = *m_at;
        if (*m_at)
            ++m_at;
        // The unit mode stands behind the letter, as in %q2 or %q*, so it can be read only now.
        if (conversion.letter == L'q')
            takeUnitMode(conversion);
        return conversion;
    }

    // %2$s: translators may change the order.
    void takePlace()
    {
        // Looks ahead with a pointer of its own: without the dollar sign the digits are flags or a
        // width, and m_at must still stand before them.
        const wchar_t* at = m_at;
        int place = 0;
        // Stopping at `longest` keeps the place from overflowing.
        for (; *at >= L'0' && *at <= L'9' && place < longest; ++at)
            place = place * 10 + (*at - L'0');
        if (at != m_at && *at == L'$') {
            m_at = at + 1;
            // Places count from 1. Later conversions go on from here: behind %2$s, a plain %s
            // takes the third value.
            m_next = place - 1;
        }
    }

    int number()
    {
        if (*m_at == L'*') {
            ++m_at;
            const FormatArgument* value = next();
            // A star whose value is missing or isn't whole counts as 0.
            return value && value->isWhole()
                       ? static_cast<int>(std::clamp<long long>(value->whole(), -longest, longest))
                       : 0;
        }
        int result = 0;
        // Held at `longest` after each digit, so a long row of digits can't overflow.
        for (; *m_at >= L'0' && *m_at <= L'9'; ++m_at)
            result = std::min(result * 10 + (*m_at - L'0'), longest);
        return result;
    }

    // Values know their size; only %hs says something: bytes.
    void takeSize(Conversion& conversion)
    {
        for (; *m_at; ++m_at) {
            if (m_at[0] == L'I' &&
                ((m_at[1] == L'6' && m_at[2] == L'4') || (m_at[1] == L'3' && m_at[2] == L'2')))
                m_at += 2;
            else if (*m_at == L'h')
                conversion.bytes = true;
            else if (!std::wcschr(L"lLwzjt", *m_at))
                return;
        }
    }

    void takeUnitMode(Conversion& conversion)
    {
        if (*m_at == L'*') {
            ++m_at;
            const FormatArgument* mode = next();
            conversion.unitMode = mode && mode->isWhole() ? static_cast<int>(mode->whole()) : 0;
            conversion.unitModeGiven = true;
        } else if (*m_at >= L'0' && *m_at <= L'9') {
            // One digit only: in "%q25" the mode is 2 and the 5 is plain text.
            conversion.unitMode = *m_at++ - L'0';
        }
    }

    const FormatArgument* next()
    {
        // Moves on even when there is no such value, and answers null for a place before the first
        // or behind the last.
        const int place = m_next++;
        return place >= 0 && place < static_cast<int>(m_arguments.size()) ? m_arguments.begin() + place
                                                                          : nullptr;
    }

    // The conversion says how, the value says what.
    void write(const Conversion& conversion, const FormatArgument& value)
    {
        // Text, bytes and addresses are settled by their kind before the letter is looked at, so a
        // text given to %d is still written as text.
        switch (value.kind()) {
        case FormatArgument::Kind::Text: return writeText(conversion, value.text());
        case FormatArgument::Kind::Bytes: return writeText(conversion, zr::fromUtf8(value.bytes()));
        case FormatArgument::Kind::Address:
            return writeNumber(conversion, "l", 'x', reinterpret_cast<long long>(value.address()));
        default: break;
        }
        switch (conversion.letter) {
        case L's':
        case L'S':
            if (value.kind() == FormatArgument::Kind::Character)
                return writeCharacter(conversion, value.whole());
            // A number given to %s is written as a number, not read as a pointer.
            return value.isWhole() ? writeWhole(conversion, value) : writeReal(conversion, 'g', value.real());
        case L'c':
        case L'C': return writeCharacter(conversion, wholeOf(value));
        case L'e':
        case L'E':
        case L'f':
        case L'F':
        case L'g':
        case L'G':
        case L'a':
        case L'A': return writeReal(conversion, static_cast<char>(conversion.letter), realOf(value));
        case L'q': return writeInUnits(conversion, realOf(value));
        default: return writeWhole(conversion, value);
        }
    }

    static double realOf(const FormatArgument& value)
    {
        if (!value.isWhole())
            return value.real();
        // whole() is signed: without the cast the largest unsigned 64-bit value would turn into
        // -1.
        return value.kind() == FormatArgument::Kind::Unsigned
                   ? static_cast<double>(static_cast<unsigned long long>(value.whole()))
                   : static_cast<double>(value.whole());
    }

    static long long wholeOf(const FormatArgument& value)
    {
        if (value.isWhole())
            return value.whole();
        // Just inside the range of long long, as converting a larger real is undefined. NaN
        // becomes 0, and 2.9 becomes 2.
        constexpr double limit = 9.2e18;
        return std::isnan(value.real()) ? 0 : static_cast<long long>(std::clamp(value.real(), -limit, limit));
    }

    void writeWhole(const Conversion& conversion, const FormatArgument& value)
    {
        const long long whole = wholeOf(value);
        switch (conversion.letter) {
        case L'x':
        case L'X':
        case L'o':
        case L'u':
        case L'p': {
            // A negative number keeps the width of its type.
            const int bits = value.isWhole() ? value.size() * 8 : 64;
            // A four-byte -1 is cut to ffffffff instead of sixteen digits. With 64 bits nothing is
            // cut, since a shift by 64 is undefined.
            const long long cut = bits < 64 ? whole & ((1LL << bits) - 1) : whole;
            // %p would want a pointer from snprintf, but the value is a whole number here.
            const char letter = conversion.letter == L'p' ? 'x' : static_cast<char>(conversion.letter);
            return writeNumber(conversion, "ll", letter, cut);
        }
        default:
            // The value decides about the sign, not the letter: a large unsigned one given to %d
            // stays positive.
            return writeNumber(conversion, "ll", value.kind() == FormatArgument::Kind::Unsigned ? 'u' : 'd',
                               whole);
        }
    }

    void writeReal(const Conversion& conversion, char letter, double value)
    {
        writeNumber(conversion, "", letter, value);
    }

    // Digits come from the C library, which keeps the full stop as nobody ever sets a locale.
    template <class Number>
    void writeNumber(const Conversion& conversion, const char* size, char letter, Number value)
    {
        // Gives "%-*.*lld" for a left-aligned whole number; width and precision go in through the
        // stars. `size` and `letter` have to match the type of `value`, which the callers see to.
        const std::string format = '%' + conversion.flags + "*.*" + size + letter;
        const auto print = [&](char* digits, std::size_t room) {
            return std::snprintf(digits, room, format.c_str(), conversion.width, conversion.precision, value);
        };
        char digits[128];
        // snprintf returns the length it needs even when the room is too small; a failure counts
        // as no digits.
        const int length = std::max(print(digits, sizeof digits), 0);
        if (length < static_cast<int>(sizeof digits))
            return appendAscii(digits, length);
        // A width of 200 comes here: it is printed again into 201 characters, one of them for the
        // closing zero.
        std::string more(static_cast<std::size_t>(length) + 1, '\0');
        print(more.data(), more.size());
        appendAscii(more.data(), length);
    }

    void appendAscii(const char* digits, int length)
    {
        m_out.reserve(m_out.size() + static_cast<std::size_t>(length));
        for (int i = 0; i < length; ++i)
            m_out += static_cast<wchar_t>(digits[i]);
    }

    void writeCharacter(const Conversion& conversion, long long code)
    {
        pad(conversion, ZrString(1, static_cast<wchar_t>(code)));
    }

    void writeText(const Conversion& conversion, const ZrString& text)
    {
        // Precision limits a text: "%.3s" writes "lay" for "layer".
        pad(conversion, conversion.precision >= 0
                            ? text.substr(0, static_cast<std::size_t>(conversion.precision))
                            : text);
    }

    // The same digit means another thing behind a word than in the text: the style tells them apart.
    void writeInUnits(const Conversion& conversion, double value)
    {
        const ZrRxUnitStyle* style = zrrxHooks().unitStyle;
        // Without a style the value gets four decimals from a Formatter of its own, and the width
        // is still applied out here.
        if (!style)
            pad(conversion, Formatter(L"%.4f", {FormatArgument(value)}).run());
        else if (conversion.unitModeGiven)
            pad(conversion, style->writeByWord(value, conversion.unitMode));
        else
            pad(conversion, style->write(value, conversion.unitMode));
    }

    void pad(const Conversion& conversion, const ZrString& text)
    {
        const auto width = static_cast<std::size_t>(conversion.width);
        // Compared first, as the sizes are unsigned: a text longer than the width would give a
        // huge count. Nothing is cut here.
        const std::size_t blanks = width > text.size() ? width - text.size() : 0;
        // One of the two appends below gets a count of 0. Blanks are used even with the 0 flag,
        // which only snprintf heeds.
        const bool left = conversion.flags.find('-') != std::string::npos;
        m_out.append(left ? 0 : blanks, L' ')
            .append(text.c_str(), text.size())
            .append(left ? blanks : 0, L' ');
    }

    const wchar_t* m_at;
    FormatArguments m_arguments;
    // Counts from 0; takePlace sets it and next moves it on.
    int m_next = 0;
    ZrString m_out;
};

} // namespace

ZrString ZrString::formatV(const wchar_t* text, FormatArguments arguments)
{
    return Formatter(text, arguments).run();
}

std::size_t zr::formatInto(wchar_t* buffer, std::size_t size, const wchar_t* text, FormatArguments arguments)
{
    // Not even the closing zero has room, so the buffer isn't touched.
    if (size == 0)
        return 0;
    const ZrString whole = Formatter(text, arguments).run();
    // Keeps one place for the closing zero: of "layer", a size of 4 holds "lay" and the answer is
    // 3. The answer doesn't tell whether anything was cut.
    const std::size_t length = std::min(whole.size(), size - 1);
    std::copy_n(whole.c_str(), length, buffer);
    buffer[length] = L'\0';
    return length;
}
