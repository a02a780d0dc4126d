/*
 * Splits the text of an exchanged model into records of words, each closed by "#", and hands the
 * words out as text, numbers or pointers. SatFile reads the head for format and unit, then the
 * records up to the end mark; data() sets a SatWords behind the leading words of a record, and
 * find() follows what pointer() read. Names and words are views into the caller's text, which must
 * outlive the SatFile and its records.
 */
#include "kernel/exchange/sat_records.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace zr::kernel
{

namespace
{

constexpr std::string_view spaces = " \t\r\n", ending = "End-of-ACIS-data";

// The whole word must be the number, so "12x" is refused. from_chars takes no plus sign, hence
// that goes first.
template <class T> bool parse(std::string_view word, T& value)
{
    if (word.starts_with('+'))
        word.remove_prefix(1);
    const char* const end = word.data() + word.size();
    const auto result = std::from_chars(word.data(), end, value);
    return !word.empty() && result.ec == std::errc() && result.ptr == end;
}

// Counted strings may hold anything: "@7 unknown".
std::string_view takeWord(std::string_view& text, int& line)
{
    const std::size_t start = std::min(text.find_first_not_of(spaces), text.size());
    line += static_cast<int>(std::ranges::count(text.substr(0, start), '\n'));
    text.remove_prefix(start);
    std::size_t length = std::min(text.find_first_of(spaces), text.size());
    // The count covers the letters behind one space: in "@7 unknown" length is 2, and 7 + 2 + 1 =
    // 10 takes it all. Cutting letters to the text first keeps a huge count from overflowing the
    // sum.
    if (std::size_t letters = 0; text.starts_with('@') && parse(text.substr(1, length - 1), letters)) {
        length = std::min(letters, text.size()) + length + 1;
        length = std::min(length, text.size());
    }
    const std::string_view word = text.substr(0, length);
    text.remove_prefix(length);
    return word;
}

std::string_view takeLine(std::string_view& text, int& line)
{
    const std::size_t end = std::min(text.find('\n'), text.size());
    const std::string_view found = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    ++line;
    return found;
}

} // namespace

bool SatRecord::is(std::string_view kind) const
{
    // "plane-surface" is a "plane" and a "surface", but of "a-b-c" the middle "b" does not match.
    return name == kind ||
           (name.size() > kind.size() && name.starts_with(kind) && name[kind.size()] == '-') ||
           (name.size() > kind.size() && name.ends_with(kind) && name[name.size() - kind.size() - 1] == '-');
}

std::string_view SatWords::word()
{
    if (isAtEnd())
        fail();
    return m_record->words[m_next++];
}

bool SatWords::isNumber() const
{
    double value = 0;
    return parse(peek(), value);
}

double SatWords::number()
{
    double value = 0;
    constexpr double farthest = 1e12;
    // Asked as "not smaller", so that NaN, which from_chars can read, fails too.
    if (!parse(word(), value) || !(std::abs(value) < farthest))
        fail();
    return value;
}

int SatWords::whole()
{
    int value = 0;
    if (!parse(word(), value))
        fail();
    return value;
}

int SatWords::pointer()
{
    const std::string_view to = word();
    int record = 0;
    if (!to.starts_with('$') || !parse(to.substr(1), record))
        fail();
    return record;
}

void SatWords::skipEnds(int count)
{
    // With a count of 2, "F 0.5 I" takes three words.
    while (count-- > 0)
        if (const std::string_view end = word(); end == "F" || end == "1")
            number();
}

bool SatFile::isOne(std::string_view text)
{
    int line = 0, format = 0;
    std::string_view first = takeLine(text, line);
    constexpr int oldest = 100, unknown = 100000;
    return parse(takeWord(first, line), format) && format >= oldest && format < unknown;
}

SatFile::SatFile(std::string_view text)
{
    int line = 1;
    readHead(text, line);
    // From format 800 on records() stays empty, so ask isNewer() before using it.
    if (!isNewer())
        readRecords(text, line);
}

void SatFile::readHead(std::string_view& text, int& line)
{
    std::string_view first = takeLine(text, line);
    parse(takeWord(first, line), m_format);
    constexpr int withThreeLines = 200;
    if (m_format < withThreeLines)
        return;
    takeLine(text, line); // who wrote it
    std::string_view units = takeLine(text, line);
    if (double unit = 0; parse(takeWord(units, line), unit) && unit > 0)
        m_unit = unit;
}

void SatFile::readRecords(std::string_view text, int line)
{
    int number = 0;
    for (;;) {
        std::string_view word = takeWord(text, line);
        if (word.empty())
            throw SatFault{line}; // it was cut off
        if (word == ending || word.starts_with("Begin-of"))
            return; // older states of the bodies may follow
        if (int given = 0; word.starts_with('-') && parse(word.substr(1), given)) {
            // Records without a number count on from the one before: behind "-5" comes 6.
            number = given;
            word = takeWord(text, line);
        }
        SatRecord record;
        record.name = word;
        record.line = line;
        while ((word = takeWord(text, line)) != "#") {
            if (word.empty())
                throw SatFault{record.line};
            record.words.push_back(word);
        }
        // An index, because m_records moves its records when it grows. If a number comes twice,
        // emplace keeps the first.
        m_places.emplace(number++, m_records.size());
        m_records.push_back(std::move(record));
    }
}

const SatRecord* SatFile::find(int number) const
{
    const auto found = m_places.find(number);
    return found == m_places.end() ? nullptr : &m_records[found->second];
}

SatWords SatFile::data(const SatRecord& record) const
{
    constexpr int withNumbers = 700;
    const bool isShort = m_format < withNumbers;
    // Counted without the name: in format 700 the data of a transform begin at words[2], of others
    // at words[3]. If a record is shorter, the first word() throws.
    const std::size_t start = isShort ? 1 : record.is("transform") ? 2 : 3;
    return SatWords(record, start);
}

} // namespace zr::kernel
