/*
 * Reads linetype definitions from text files and turns them into linetype records of a drawing.
 * openAndLoad runs the whole path: ln_llopen finds and opens the file, fi_fnd stops at the header
 * line of a name, getRecord parses header and pattern into m_record, and addRecord makes a table
 * record from it. The steps share m_line and m_record, so getRecord has to follow a read that left
 * a header in m_line. m_path outlives the open file, because shape files are also looked for in
 * its folder. loadLinetype does it in one call, and first looks whether the drawing has the name
 * already.
 */
#include "database/LinetypeFiling.h"

#include <cmath>
#include <cwchar>

#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/text/style_fonts.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"
#include "runtime/file_names.h"
#include "runtime/install.h"

using Status = Zorv::ErrorStatus;

LinetypeFiling::LinetypeFiling(ZrDbDatabase* database) : m_database(database) {}
LinetypeFiling::~LinetypeFiling()
{
    closeFile();
}

void LinetypeFiling::fail(unsigned message)
{
    m_error = zr::databaseText(message);
}

// The file

int LinetypeFiling::ln_llopen(int, const wchar_t* name)
{
    // A file that is still open from an earlier call is closed first, so openShipped can simply
    // open another one.
    closeFile();
    ZrString file(name);
    if (file.empty())
        return 1;
    // The dot counts only after the last slash: parts.v2/iso becomes parts.v2/iso.lin, while
    // iso.txt keeps its ending.
    if (file.find(L'.', file.rfind(L'/') == ZrString::npos ? 0 : file.rfind(L'/')) == ZrString::npos)
        file += L".lin";
    wchar_t found[1024];
    const Status status = zrdbHostApplicationServices()->findFile(found, 1024, file, m_database,
                                                                  ZrDbHostApplicationServices::kAnyFile);
    // A file that the search doesn't find is still tried under the name as given. m_path stays set
    // after closeFile, since openShipped and styleFor work from it.
    m_path = status == Zorv::eOk ? ZrString(found) : file;
    m_file = AFILE::open(m_path, L"r");
    return m_file ? 0 : 1;
}

bool LinetypeFiling::openShipped()
{
    const ZrString shipped = zr::shippedFile(m_path);
    return !shipped.empty() && ln_llopen(0, shipped) == 0;
}

void LinetypeFiling::closeFile()
{
    if (m_file)
        cfclose(m_file);
    m_file = nullptr;
}

void LinetypeFiling::seek(long long offset)
{
    if (m_file)
        m_file->seek(offset);
    m_lineNumber = 0;
}

// With skip set, reads on to the next line that begins with first; without it, answers the very
// next line. m_lineStart then holds the offset where that line begins, so a reader can go back to
// it.
bool LinetypeFiling::getLine(int skip, wchar_t first)
{
    wchar_t part[256];
    while (m_file) {
        m_lineStart = m_file->tell();
        m_line = ZrString();
        do { // long lines come in pieces
            // A last line without a line break ends here: what was gathered of it still counts as
            // a line.
            if (!afgets(part, 256, m_file))
                return !m_line.empty() && (!skip || m_line[0] == first);
            m_line += part;
        } while (m_line.back() != L'\n');
        ++m_lineNumber;
        while (!m_line.empty() && std::iswspace(static_cast<wint_t>(m_line[m_line.size() - 1])))
            m_line = m_line.substr(0, m_line.size() - 1);
        if (!skip || (!m_line.empty() && m_line[0] == first))
            return true;
    }
    return false;
}

static ZrString trimmed(const ZrString& text)
{
    std::size_t from = 0, to = text.size();
    while (from < to && std::iswspace(static_cast<wint_t>(text[from])))
        ++from;
    while (to > from && std::iswspace(static_cast<wint_t>(text[to - 1])))
        --to;
    return text.substr(from, to - from);
}

// From *DASHED,Short dashes it takes the 6 characters after the star: the comma is at 7, so the
// length is 7 - 1. Without a comma the name goes to the end of the line.
static ZrString nameIn(const ZrString& header)
{
    return trimmed(
        header.substr(1, header.find(L',') == ZrString::npos ? ZrString::npos : header.find(L',') - 1));
}

// Leaves the matching header in m_line, where getRecord expects it. Without fromStart the search
// goes on from the current place, so repeated calls walk through the matches.
bool LinetypeFiling::fi_fnd(const wchar_t* name, int wildcards, int fromStart)
{
    if (fromStart)
        seek(0);
    // A plain name may hold signs that wcmatch would read as a pattern; escaped, they stand for
    // themselves.
    const ZrString pattern = wildcards ? ZrString(name) : EscapeSpecialChars(name);
    while (getLine(1, L'*'))
        if (wcmatch(nameIn(m_line), pattern, true)) {
            m_found = m_lineStart;
            return true;
        }
    return false;
}

// Definitions

bool LinetypeFiling::getRecord(bool)
{
    // An earlier definition must leave nothing behind, since parseFigure appends to the record.
    m_record = {};
    m_error = ZrString();
    if (m_line.empty() || m_line[0] != L'*')
        return false;
    m_record.name = nameIn(m_line);
    const auto comma = m_line.find(L',');
    m_record.hasDescription = comma != ZrString::npos;
    if (m_record.hasDescription)
        m_record.description = trimmed(m_line.substr(comma + 1));
    ZrString pattern;
    // A pattern that ends with a comma goes on in the next line. Blank lines and those that begin
    // with a semicolon are passed over.
    do {
        do
            if (!getLine(0, 0))
                return false;
        while (m_line.empty() || m_line[0] == L';');
        // Going back to the start of this header lets the next search find it.
        if (m_line[0] == L'*')
            return m_file->seek(m_lineStart), false; // it has no pattern
        pattern += trimmed(m_line);
    } while (pattern.back() == L',');
    return !m_record.name.empty() && parsePattern(pattern);
}

// Where the part that begins there ends: commas in brackets and quotes don't count.
static std::size_t endOfPart(const ZrString& text, std::size_t from)
{
    // In A,.5,["GAS",STANDARD,S=.1],-.2 the part that begins at the bracket ends behind it, as the
    // commas inside are at depth 1. Without a further comma the end is the size of the text.
    bool quoted = false;
    int depth = 0;
    for (std::size_t i = from; i < text.size(); ++i) {
        const wchar_t c = text[i];
        if (c == L'"')
            quoted = !quoted;
        else if (!quoted && c == L'[')
            ++depth;
        else if (!quoted && c == L']')
            --depth;
        else if (!quoted && depth <= 0 && c == L',')
            return i;
    }
    return text.size();
}

static bool toNumber(const ZrString& text, double& value)
{
    // The number has to fill the text: .5 passes, while .5x leaves an x behind and fails. wcstod
    // also reads inf and nan, which isfinite turns away.
    wchar_t* end = nullptr;
    value = std::wcstod(text.c_str(), &end);
    return !text.empty() && *end == 0 && std::isfinite(value);
}

// Reads the alignment letter, then numbers and bracketed figures in their order.
// A,.5,-.2,["GAS",STANDARD,S=.1],-.25 gives the dashes .5, -.2 and -.25, and the figure gets dash
// 1, the gap written before it.
bool LinetypeFiling::parsePattern(const ZrString& pattern)
{
    std::size_t from = endOfPart(pattern, 0);
    const ZrString alignment = trimmed(pattern.substr(0, from)).makeUpper();
    if (alignment != L"A" && alignment != L"S")
        return false;
    m_record.alignment = alignment[0];
    int count = 0;
    while (from < pattern.size()) {
        // from stands on the comma before the part, so the part itself begins one further.
        const std::size_t to = endOfPart(pattern, from + 1);
        const ZrString part = trimmed(pattern.substr(from + 1, to - from - 1));
        from = to;
        if (!part.empty() && part[0] == L'[') {
            // A figure belongs to the dash before it, so it can't come first. When parseFigure
            // answers true it has appended the figure, which back() relies on.
            if (count == 0 || !parseFigure(part))
                return false;
            m_record.figures.back().dash = count - 1;
            continue;
        }
        double length = 0;
        if (count == ZrDbLinetypeTableRecord::mostDashes || !toNumber(part, length))
            return false;
        m_record.dashes[count++] = length;
    }
    m_record.dashCount = count;
    return faultOfPattern() == 0;
}

// The parts in the brackets go by place: first a shape or a quoted text, then its style or shape
// file, then options such as S=.1 in whatever order.
bool LinetypeFiling::parseFigure(const ZrString& text)
{
    using Direction = ZrDbLinetypeTableRecord::Figure::Direction;
    if (text.back() != L']')
        return false;
    const ZrString inside = text.substr(1, text.size() - 2);
    Figure figure;
    int number = 0;
    // The <= gives an empty part after a last comma its turn; as an option without an equals sign
    // it then fails.
    for (std::size_t from = 0; from <= inside.size(); ++number) {
        const std::size_t to = endOfPart(inside, from);
        const ZrString part = trimmed(inside.substr(from, to - from));
        from = to + 1;
        if (number == 0) {
            figure.isText = part.size() > 1 && part[0] == L'"';
            figure.name = figure.isText ? part.substr(1, part.size() - 2) : part;
            continue;
        }
        if (number == 1) {
            figure.style = part;
            continue;
        }
        const auto equals = part.find(L'=');
        double value = 0;
        if (equals == ZrString::npos || !toNumber(trimmed(part.substr(equals + 1)), value))
            return false;
        switch (std::towupper(static_cast<wint_t>(part[0]))) {
        case L'S': figure.scale = value; break;
        case L'X': figure.offset.x = value; break;
        case L'Y': figure.offset.y = value; break;
        case L'A':
        case L'U':
            // A, U and R all bring an angle in degrees that is kept in radians: R=90 becomes about
            // 1.571. R leaves the direction at its default.
            figure.direction = part[0] == L'U' || part[0] == L'u' ? Direction::Readable : Direction::InPlane;
            [[fallthrough]];
        case L'R': figure.rotation = value * 3.14159265358979323846 / 180; break;
        default: return false;
        }
    }
    m_record.figures.push_back(figure);
    return !figure.name.empty() && figure.scale != 0;
}

bool LinetypeFiling::checkDashSpec(int scanned, wchar_t next, int index)
{
    // index is the place that the next dash would take, so mostDashes is already one too many.
    // With more than one item scanned, a sign followed the number, and it has to be a comma.
    if (index >= ZrDbLinetypeTableRecord::mostDashes)
        fail(Message::LinetypeTooLong);
    else if (scanned < 1 || (scanned > 1 && next != L','))
        fail(Message::LinetypeDashNotANumber);
    else
        return true;
    return false;
}

// 0 means no fault, also for a pattern without dashes. Otherwise it takes two entries or more, the
// first not negative, and a length above zero: 0,-.25 passes with .25, while 0,0 fails.
unsigned LinetypeFiling::faultOfPattern() const
{
    const int count = m_record.dashCount;
    double length = 0;
    for (int i = 0; i < count; ++i)
        length += std::fabs(m_record.dashes[i]);
    if (count == 0) // a continuous line
        return 0;
    if (count < 2 || m_record.dashes[0] < 0)
        return Message::LinetypeNeedsDashes;
    return length > 0 ? 0 : Message::LinetypeHasNoLength;
}

void LinetypeFiling::setPatternDashCount(int count)
{
    // The check looks at just this many dashes, so the count is set first, and the dashes have to
    // be in the record by then.
    m_record.dashCount = count;
    if (const unsigned fault = faultOfPattern())
        fail(fault);
}

int LinetypeFiling::get_code_page_id(const wchar_t* line)
{
    constexpr int utf8 = 65001; // all that is written
    return ZrString(line).find(L"[CODE_PAGE]") != ZrString::npos ? utf8 : 0;
}

// Into the drawing

ZrDbObjectId LinetypeFiling::styleFor(const Figure& figure) const
{
    if (!figure.isText) {
        const bool isFound = !zr::findFonts(zr::FontNames{{}, figure.style, {}}, m_database).isStandIn;
        return zrdbStyleOfShapeFile(
            m_database, isFound ? figure.style : zr::fontFileFrom(zr::folderOf(m_path), figure.style));
    }
    ZrDbObjectId id;
    const bool isThere = SymUtil::getSymbolId(SymUtil::kTextStyle, figure.style, id, m_database) == Zorv::eOk;
    return isThere ? id : zr::styleOfHeight(m_database->textstyle(), 0); // its own multiplies that of letters
}

static int numberOfShape(ZrDbObjectId file, const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(file);
    return style && style->fonts().strokes && !style->fonts().isStandIn
               ? std::max(0, style->fonts().strokes->find(name))
               : 0;
}

ZrString LinetypeFiling::missingShape() const
{
    for (const Figure& figure : m_record.figures)
        if (!figure.isText && numberOfShape(styleFor(figure), figure.name) == 0)
            return figure.name + L" (" + figure.style + L")";
    return {};
}

Status LinetypeFiling::setFromRecord(ZrDbLinetypeTableRecord* linetype) const
{
    ZrArray<double> dashes;
    for (int i = 0; i < m_record.dashCount; ++i)
        dashes.append(m_record.dashes[i]);
    linetype->setComments(m_record.description);
    linetype->setFitsEnds(m_record.alignment == L'S');
    linetype->removeFigures();
    // Figures come after the dashes, since setFigureAt addresses them by the index of a dash.
    Status status = linetype->setDashes(dashes);
    for (const Figure& from : m_record.figures) {
        ZrDbLinetypeTableRecord::Figure figure;
        figure.style = styleFor(from);
        figure.scale = from.scale;
        figure.rotation = from.rotation;
        figure.offset = from.offset;
        figure.direction = from.direction;
        if (from.isText)
            figure.text = from.name;
        else
            figure.shape = numberOfShape(figure.style, from.name);
        // The other figures are still set after one fails, and the first fault is the one
        // answered.
        if (const Status one = linetype->setFigureAt(from.dash, figure); status == Zorv::eOk)
            status = one;
    }
    return status;
}

Status LinetypeFiling::addRecord(ZrDbObjectId& id)
{
    id = {};
    if (!m_database)
        return Zorv::eNoDatabase;
    // The record is filled before the table is opened for writing; when something fails, the
    // unique_ptr deletes it.
    auto made = std::make_unique<ZrDbLinetypeTableRecord>();
    Status status = zr::giveName(*made, m_record.name);
    if (status == Zorv::eOk)
        status = setFromRecord(made.get());
    const ZrDbObjectPointer<ZrDbLinetypeTable> linetypes(m_database->tableId(SymbolKind::Linetype),
                                                         ZrDb::kForWrite);
    if (status == Zorv::eOk)
        status = linetypes ? linetypes->add(made.get()) : linetypes.openStatus();
    if (status != Zorv::eOk)
        return status;
    id = made->objectId();
    // The table has the record now, so the pointer gives it up, and it is closed rather than
    // deleted.
    return made.release()->close();
}

Status LinetypeFiling::openAndLoad(const wchar_t* name, const wchar_t* file, ZrDbObjectId& id)
{
    id = {};
    if (ln_llopen(8, file) != 0)
        return Zorv::eNoFile;
    Status status = Zorv::eKeyNotFound;
    // A name that is missing in the file gets a second try in the shipped one.
    if (fi_fnd(name, 0, 1) || (openShipped() && fi_fnd(name, 0, 1)))
        status = getRecord(false) ? addRecord(id) : Zorv::eUnreadable;
    closeFile();
    return status;
}

// A linetype that the table has already is answered without a look at the file, so its definition
// in the drawing stays as it is.
Status loadLinetype(const wchar_t* name, const wchar_t* file, ZrDbObjectId& id, ZrDbDatabase* database)
{
    if (!database)
        return Zorv::eNoDatabase;
    ZrDbObjectPointer<ZrDbLinetypeTable> linetypes(database->tableId(SymbolKind::Linetype));
    if (linetypes && linetypes->getAt(name, id) == Zorv::eOk)
        return Zorv::eOk;
    linetypes.close(); // it gets a new record
    return LinetypeFiling(database).openAndLoad(name, file, id);
}
