/*
 * Reads hatch patterns from text files and works out where their lines lie once scaled, turned and
 * moved. A file name becomes one or two paths; in each, a cursor over the lines that aren't blank
 * looks for the header, and the rows below it become families of lines. Readings are kept by path
 * between calls, so asking again for the same name in an unchanged file needs no parsing. The
 * later functions only calculate, with angles in radians and offsets in the plane, as the reader
 * leaves them.
 */
#include "database/hatch_patterns.h"

#include <chrono>
#include <cmath>
#include <cwchar>
#include <filesystem>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <utility>

#include "database/classic_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

namespace
{

constexpr double degree = 0.017453292519943295;

ZrString trimmed(ZrString text)
{
    return text.trim();
}

ZrString findPatternFile(const ZrString& name)
{
    wchar_t found[1024];
    return zrdbHostApplicationServices()->findFile(found, 1024, name, nullptr,
                                                   ZrDbHostApplicationServices::kHatchPattern) == Zorv::eOk
               ? found
               : name;
}

// Of files that are named without their folder the program's own lies beneath the one that is found.
std::vector<ZrString> patternFiles(const ZrString& name)
{
    std::vector<ZrString> paths{findPatternFile(name)};
    // A name with a slash already says its folder and gets one path. Otherwise the found file
    // stands first, so its patterns win over those of the shipped one.
    if (name.find(L'/') == ZrString::npos)
        if (ZrString shipped = zr::shippedFile(paths[0]); !shipped.empty())
            paths.push_back(std::move(shipped));
    return paths;
}

// The lines of a pattern file that say something.
class PatternFile
{
public:
    explicit PatternFile(const ZrString& path) : m_file(path.empty() ? nullptr : AFILE::open(path, L"r")) {}
    ~PatternFile()
    {
        if (m_file)
            m_file->close();
    }
    PatternFile(const PatternFile&) = delete;
    PatternFile& operator=(const PatternFile&) = delete;

    bool isOpen() const { return m_file; }
    int lineNumber() const { return m_lineNumber; }
    const ZrString& line() const { return m_line; }
    bool isHeader() const { return m_line.starts_with(L"*"); }

    bool next()
    {
        if (std::exchange(m_isKept, false))
            return true;
        wchar_t part[256];
        while (true) {
            ZrString line;
            do { // long ones come in pieces
                // The last line may lack its newline: what was gathered still counts, and only an
                // end with nothing gathered returns false.
                if (!afgets(part, 256, m_file)) {
                    if (line.empty())
                        return false;
                    break;
                }
                line += part;
            } while (line.back() != L'\n');
            // Counted before blank and comment lines are skipped, so the number fits the file as
            // an editor shows it.
            ++m_lineNumber;
            m_line = trimmed(line.substr(0, line.find(L';')));
            if (!m_line.empty())
                return true;
        }
    }
    void keep() { m_isKept = true; } // the next one is this one again
    ZrString lineAfter()             // with its comment, and nothing has been read
    {
        const long long here = m_file->tell();
        wchar_t part[256];
        const ZrString line = afgets(part, 256, m_file) ? part : L"";
        m_file->seek(here);
        return line;
    }

    zr::PatternHeader header() const
    {
        // In "*ANSI31, iron" the comma is at 7, so the 6 characters after the star are the name.
        // Without a comma the name runs to the end.
        const std::size_t comma = std::min(m_line.find(L','), m_line.size());
        zr::PatternHeader header{trimmed(m_line.substr(1, comma - 1)), {}, {}};
        header.name.makeUpper();
        if (comma < m_line.size())
            header.description = trimmed(m_line.substr(comma + 1));
        return header;
    }

private:
    AFILE* m_file = nullptr;
    ZrString m_line;
    int m_lineNumber = 0;
    bool m_isKept = false;
};

// Numbers with commas between them; after a comma they may go on in the next line.
class NumberRow
{
public:
    explicit NumberRow(PatternFile& file) : m_file(file), m_rest(file.line()) {}

    bool hasMore() const { return m_hasMore; }
    std::optional<double> next()
    {
        if (!m_hasMore)
            return std::nullopt;
        // The line ended behind a comma, so the row goes on in the next one. A header or the end
        // of the file there means that a number is missing: a fault, not the end of the row.
        if (trimmed(m_rest).empty()) {
            if (!m_file.next() || m_file.isHeader()) {
                m_file.keep();
                return std::nullopt;
            }
            m_rest = m_file.line();
        }
        const wchar_t* const text = m_rest.c_str();
        wchar_t* end = nullptr;
        const double value = std::wcstod(text, &end);
        // Refuses text without a number, values too large for a double such as 1e999, and numbers
        // with something stuck to them such as 12x.
        if (end == text || !std::isfinite(value) || !(*end == 0 || std::wcschr(L", \t", *end)))
            return std::nullopt;
        const ZrString after = trimmed(end);
        m_hasMore = after.starts_with(L",");
        m_rest = m_hasMore ? after.substr(1) : ZrString();
        return value;
    }

private:
    PatternFile& m_file;
    ZrString m_rest;
    bool m_hasMore = true;
};

ZrGeVector2d turned(ZrGeVector2d v, double angle)
{
    const double c = std::cos(angle), s = std::sin(angle);
    return {v.x * c - v.y * s, v.x * s + v.y * c};
}

zr::PatternFault readLine(PatternFile& file, ZrGiHatchPattern::Line& line)
{
    NumberRow numbers(file);
    double first[5];
    for (double& value : first) {
        const std::optional<double> number = numbers.next();
        if (!number)
            return zr::PatternFault::BadNumber;
        value = *number;
    }
    line.angle = first[0] * degree;
    line.baseX = first[1];
    line.baseY = first[2];
    // In the file the offset is told along and across the line; here it is turned into the plane.
    // At 45 degrees 0, 0.125 becomes about -0.088, 0.088.
    const ZrGeVector2d offset = turned({first[3], first[4]}, line.angle);
    line.offsetX = offset.x;
    line.offsetY = offset.y;
    while (numbers.hasMore()) {
        const std::optional<double> dash = numbers.next();
        if (!dash)
            return zr::PatternFault::BadNumber;
        if (line.dashes.size() == zr::mostHatchDashes)
            return zr::PatternFault::TooManyDashes;
        line.dashes.push_back(*dash);
    }
    return zr::PatternFault::None;
}

} // namespace

namespace zr
{

static PatternReading readPattern(const ZrString& path, const ZrString& name)
{
    PatternReading reading;
    PatternFile file(path);
    if (!file.isOpen()) {
        reading.fault = PatternFault::NoFile;
        return reading;
    }
    bool isFound = false;
    while (!isFound && file.next())
        isFound = file.isHeader() && file.header().name.equalsNoCase(trimmed(name));
    if (!isFound) {
        reading.fault = PatternFault::NotFound;
        return reading;
    }
    // After a fault nothing more is read, so the number and text below are those of the line where
    // reading stopped. The family at fault stays in the list half filled: look at the fault before
    // using the lines.
    while (reading.fault == PatternFault::None && file.next() && !file.isHeader()) {
        reading.lines.emplace_back();
        reading.fault = readLine(file, reading.lines.back());
    }
    if (reading.fault == PatternFault::None && reading.lines.empty())
        reading.fault = PatternFault::NoLines;
    reading.lineNumber = file.lineNumber();
    reading.line = file.line();
    return reading;
}

// Each hatch asks for its pattern several times: the last one of each file is kept until that changes.
static PatternReading readKeptPattern(const ZrString& path, const ZrString& name)
{
    using Time = std::filesystem::file_time_type;
    struct Kept {
        ZrString name;
        Time changed;
        std::uintmax_t size = 0;
        PatternReading reading;
    };
    static std::map<ZrString, Kept> all;
    Kept& kept = all[path];
    std::error_code error;
    // Time and size are taken before reading, so a change made meanwhile differs from what is kept
    // and leads to a new reading. If either can't be had, nothing is kept or reused.
    const Time changed = std::filesystem::last_write_time(toUtf8(path), error);
    const std::uintmax_t size = error ? 0 : std::filesystem::file_size(toUtf8(path), error);
    constexpr std::chrono::seconds again(2); // another change may bear the same time
    const bool isSettled = !error && Time::clock::now() - changed > again;
    if (isSettled && kept.name == name && kept.changed == changed && kept.size == size)
        return kept.reading;
    PatternReading reading = readPattern(path, name);
    if (isSettled)
        kept = {name, changed, size, reading};
    return reading;
}

PatternReading readHatchPattern(const ZrString& fileName, const ZrString& name)
{
    PatternReading reading;
    for (const ZrString& path : patternFiles(fileName)) {
        reading = readKeptPattern(path, name);
        // Only a missing name leads on to the next file. A pattern with a fault ends the search
        // and is reported, not replaced by a namesake.
        if (reading.fault != PatternFault::NotFound)
            break;
    }
    return reading;
}

ZrString hatchPatternFile(const ZrDbDatabase* drawing)
{
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    for (const wchar_t* const setting :
         {drawing && drawing->measurement() ? L"ISOHatch" : L"ANSIHatch", L"Hatch"})
        if (const wchar_t* const file = host->getEnv(setting); file && *file)
            return file;
    return ZrString(host->program()) + L".pat";
}

PatternReading findHatchPattern(const ZrString& name, const ZrDbDatabase* drawing, bool& isOfItsOwnFile)
{
    isOfItsOwnFile = false;
    PatternReading reading = readHatchPattern(hatchPatternFile(drawing), name);
    if (reading.fault != PatternFault::NoFile && reading.fault != PatternFault::NotFound)
        return reading;
    const bool hasNoFile = reading.fault == PatternFault::NoFile;
    reading = readHatchPattern(name + L".pat", name);
    isOfItsOwnFile = reading.fault != PatternFault::NoFile && reading.fault != PatternFault::NotFound;
    // NoFile is reported only when neither file is there. If the first one was read and just lacks
    // the name, the answer is NotFound.
    if (reading.fault == PatternFault::NoFile && !hasNoFile)
        reading.fault = PatternFault::NotFound;
    return reading;
}

bool forEachHatchPattern(const ZrString& fileName, const std::function<bool(const PatternHeader&)>& take)
{
    std::set<ZrString> taken; // those of files below are hidden
    bool isThere = false;
    for (const ZrString& path : patternFiles(fileName)) {
        PatternFile file(path);
        isThere |= file.isOpen();
        while (file.isOpen() && file.next()) {
            if (!file.isHeader())
                continue;
            PatternHeader header = file.header();
            header.nextLine = file.lineAfter();
            // The name is entered before it is offered, so a namesake further down or in the
            // second file is passed over. Stopping early still answers true, as the file is there.
            if (!header.name.empty() && taken.insert(header.name).second && !take(header))
                return true;
        }
    }
    return isThere;
}

ZrDbHatchLines placedPattern(ZrDbHatchLines lines, double scale, double angle, ZrGePoint2d origin)
{
    for (ZrGiHatchPattern::Line& line : lines) {
        // Scaled first, then turned about zero, then moved. With scale 2, a quarter turn and
        // origin (10, 5) a base of (1, 0) comes to (10, 7). Offsets are steps between lines, so
        // the origin isn't added to them.
        const ZrGeVector2d base = turned({line.baseX * scale, line.baseY * scale}, angle),
                           offset = turned({line.offsetX * scale, line.offsetY * scale}, angle);
        line.angle += angle;
        line.baseX = origin.x + base.x;
        line.baseY = origin.y + base.y;
        line.offsetX = offset.x;
        line.offsetY = offset.y;
        for (double& dash : line.dashes)
            dash *= scale;
    }
    return lines;
}

ZrDbHatchLines movedPattern(ZrDbHatchLines lines, const PatternPlace& from, const PatternPlace& to)
{
    // Taking off the old origin first makes the turn and the scaling go round it. From scale 2 to
    // 6 the lines grow by 3, so the old scale must not be 0.
    for (ZrGiHatchPattern::Line& line : lines) {
        line.baseX -= from.origin.x;
        line.baseY -= from.origin.y;
    }
    return placedPattern(std::move(lines), to.scale / from.scale, to.angle - from.angle, to.origin);
}

// The cross product of the line's direction and its offset: positive if the next line lies to the
// left, negative if to the right. Turning, and scaling by a positive factor, keep the sign, which
// isMirrored relies on.
static double sideOfNext(const ZrGiHatchPattern::Line& line)
{
    return std::cos(line.angle) * line.offsetY - std::sin(line.angle) * line.offsetX;
}

bool isMirrored(const ZrDbHatchLines& placed, const ZrDbHatchLines& pattern)
{
    return !placed.empty() && !pattern.empty() &&
           sideOfNext(placed.front()) * sideOfNext(pattern.front()) < 0;
}

ZrDbHatchLines mirrored(ZrDbHatchLines pattern)
{
    // Flips about the X axis, so X values stay. An angle of 45 degrees with offset (-0.088, 0.088)
    // becomes -45 with (-0.088, -0.088), whose next line lies on the other side.
    for (ZrGiHatchPattern::Line& line : pattern)
        for (double* const value : {&line.angle, &line.baseY, &line.offsetY})
            *value = -*value;
    return pattern;
}

ZrDbHatchLines evenLines(double spacing, double angle, bool isDouble, ZrGePoint2d origin)
{
    ZrDbHatchLines lines;
    for (int i = 0; i <= (isDouble ? 1 : 0); ++i) {
        const double own = angle + i * std::numbers::pi / 2;
        // The offset stands square to the line: angle 0 and spacing 2 give (0, 2), and the
        // crossing family at 90 degrees gives (-2, 0).
        lines.push_back({own, origin.x, origin.y, -std::sin(own) * spacing, std::cos(own) * spacing, {}});
    }
    return lines;
}

void crossLines(ZrDbHatchLines& even, bool isDouble, ZrGePoint2d origin)
{
    // Drops an older crossing family. The new one is the first family turned a quarter about the
    // origin, so it keeps the spacing and dashes of that one.
    even.resize(1);
    if (isDouble)
        even.push_back(movedPattern(even, {1, 0, origin}, {1, std::numbers::pi / 2, origin}).front());
}

} // namespace zr
