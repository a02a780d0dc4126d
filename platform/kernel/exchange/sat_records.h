// The records of a text that modelers exchange (.sat), as words. Nothing in them is believed: whoever reads
// past the end or follows a pointer to nowhere throws SatFault.
#pragma once

#include <map>
#include <string_view>
#include <vector>

namespace zr::kernel
{

struct SatFault {
    int line; // where the record begins
};

class SatRecord
{
public:
    std::string_view name;
    std::vector<std::string_view> words;
    int line = 0;

    // "plane" of "plane-surface": the most special class comes first, the most general last.
    bool is(std::string_view kind) const;
};

// Reads the data of a record one after the other.
class SatWords
{
public:
    explicit SatWords(const SatRecord& record, std::size_t first = 0) : m_record(&record), m_next(first) {}

    bool isAtEnd() const { return m_next >= m_record->words.size(); }
    std::string_view peek() const { return isAtEnd() ? std::string_view() : m_record->words[m_next]; }
    std::string_view word();
    bool isNumber() const; // the next one
    double number();
    int whole();
    int pointer(); // -1: none
    void skip(int count)
    {
        while (count-- > 0)
            word();
    }
    // "I", or "F" and a number: so many ends of ranges.
    void skipEnds(int count);
    // False for the first of both words, or 0.
    bool isSecond(std::string_view second) { return word() == second || m_record->words[m_next - 1] == "1"; }
    [[noreturn]] void fail() const { throw SatFault{m_record->line}; }

private:
    const SatRecord* m_record;
    std::size_t m_next;
};

class SatFile
{
public:
    explicit SatFile(std::string_view text); // throws SatFault

    static bool isOne(std::string_view text); // by its first line
    bool isNewer() const { return m_format >= 800; }
    double unit() const { return m_unit; } // millimetres; 1 where nobody knows
    const std::vector<SatRecord>& records() const { return m_records; }
    const SatRecord* find(int number) const; // null: none
    // Behind what all records begin with.
    SatWords data(const SatRecord& record) const;

private:
    void readHead(std::string_view& text, int& line);
    void readRecords(std::string_view text, int line);

    int m_format = 0;
    double m_unit = 1;
    std::vector<SatRecord> m_records;
    std::map<int, std::size_t> m_places;
};

} // namespace zr::kernel
