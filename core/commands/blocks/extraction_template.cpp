#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>

#include "application/say.h"
#include "blocks/message_names.h"
#include "blocks/private/extraction.h"
#include "database/classic_print.h"
#include "database/unit_texts.h"
#include "database/written_numbers.h"
#include "drawing/new_curves.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"

namespace
{
using Reference = ExtractedReference;

// What is known of each reference, beside its texts.
struct TextOf {
    const wchar_t* name;
    ZrString Reference::*value;
};
constexpr TextOf builtInTexts[] = {
    {L"BL:NAME", &Reference::block}, {L"BL:LAYER", &Reference::layer}, {L"BL:HANDLE", &Reference::handle}};

struct NumberOf {
    const wchar_t* name;
    double (*value)(const Reference&);
};
constexpr NumberOf builtInNumbers[] = {{L"BL:LEVEL", [](const Reference& r) -> double { return r.level; }},
                                       {L"BL:NUMBER", [](const Reference& r) -> double { return r.number; }},
                                       {L"BL:X", [](const Reference& r) { return r.point.x; }},
                                       {L"BL:Y", [](const Reference& r) { return r.point.y; }},
                                       {L"BL:Z", [](const Reference& r) { return r.point.z; }},
                                       {L"BL:XSCALE", [](const Reference& r) { return r.scale.sx; }},
                                       {L"BL:YSCALE", [](const Reference& r) { return r.scale.sy; }},
                                       {L"BL:ZSCALE", [](const Reference& r) { return r.scale.sz; }},
                                       {L"BL:ORIENT", [](const Reference& r) { return r.orientation; }},
                                       {L"BL:XEXTRUDE", [](const Reference& r) { return r.extrusion.x; }},
                                       {L"BL:YEXTRUDE", [](const Reference& r) { return r.extrusion.y; }},
                                       {L"BL:ZEXTRUDE", [](const Reference& r) { return r.extrusion.z; }}};

template <class Row, std::size_t size> const Row* find(const Row (&rows)[size], const ZrString& name)
{
    const auto found = std::ranges::find_if(rows, [&](const Row& row) { return name == row.name; });
    return found == std::end(rows) ? nullptr : &*found;
}

bool isBuiltIn(const ZrString& name)
{
    return find(builtInTexts, name) || find(builtInNumbers, name);
}

// "C:QUOTE '" and the like. 0: the line is none of them.
wchar_t characterBehind(const ZrString& line, const wchar_t* word)
{
    const std::size_t length = ZrString(word).size();
    const ZrString rest = line.starts_with(word) ? line.substr(length) : ZrString();
    const std::size_t first = rest.find_first_not_of(ZrString::blanks);
    return first == 0 || first == ZrString::npos ? 0 : rest[first];
}

// Three digits that may begin with blanks.
std::optional<int> readNumber(const ZrString& text)
{
    const ZrString digits = ZrString(text).trim();
    if (digits.empty() ||
        !std::all_of(digits.begin(), digits.end(), [](wchar_t c) { return c >= L'0' && c <= L'9'; }))
        return {};
    return static_cast<int>(std::wcstol(digits, nullptr, 10));
}
} // namespace

std::optional<ExtractionTemplate> ExtractionTemplate::read(const ZrString& text)
{
    constexpr std::size_t longestLine = 80;
    ExtractionTemplate result;
    std::wistringstream lines{std::wstring(ZrString(text).trimRight())};
    int number = 0;
    for (std::wstring each; ++number, std::getline(lines, each);) {
        ZrString line = ZrString(each).makeUpper();
        if (const wchar_t quote = characterBehind(line, rcCoreMsg(Message::QuoteWord)))
            result.m_quote = quote;
        else if (const wchar_t delimiter = characterBehind(line, rcCoreMsg(Message::DelimiterWord)))
            result.m_delimiter = delimiter;
        else if (line.size() > longestLine || !result.addField(line.trimRight())) {
            const bool repeats = result.hasField(line.substr(0, line.find_first_of(ZrString::blanks)));
            say(Message::TemplateLineIsWrong, number, line,
                rcCoreMsg(repeats ? Message::TemplateLineRepeats : Message::TemplateLineForm));
            return {};
        }
    }
    if (std::ranges::all_of(result.m_fields, [](const Field& field) { return isBuiltIn(field.name); })) {
        say(Message::TemplateHasNoTag);
        return {};
    }
    return result;
}

bool ExtractionTemplate::hasField(const ZrString& name) const
{
    return std::ranges::any_of(m_fields, [&](const Field& field) { return field.name == name; });
}

// "BL:X    N010003": the name, text or number, ten characters, three decimals.
bool ExtractionTemplate::addField(const ZrString& line)
{
    constexpr std::size_t digits = 6;
    constexpr int widest = 256;
    if (line.size() < digits + 2)
        return false;
    const std::size_t kind = line.size() - digits - 1;
    const std::optional<int> width = readNumber(line.substr(kind + 1, 3)),
                             decimals = readNumber(line.substr(kind + 4));
    Field field{ZrString(line.substr(0, kind)).trimRight(), line[kind] == L'C', width.value_or(0),
                decimals.value_or(0)};
    const bool isKind = line[kind] == L'C' || line[kind] == L'N';
    const bool isRightKind =
        !isBuiltIn(field.name) || field.isText == (find(builtInTexts, field.name) != nullptr);
    if (!isKind || !width || !decimals || field.width < 1 || field.width > widest ||
        field.decimals > field.width || field.name.empty() ||
        field.name.find_first_of(ZrString::blanks) != ZrString::npos || !isRightKind || hasField(field.name))
        return false;
    m_fields.push_back(std::move(field));
    return true;
}

std::set<ZrString> ExtractionTemplate::unknownTags() const
{
    std::set<ZrString> unknown;
    for (const Field& field : m_fields)
        if (!field.isMet && !isBuiltIn(field.name))
            unknown.insert(field.name);
    return unknown;
}

void ExtractionTemplate::tellRemarks() const
{
    if (m_cut.count)
        sayLoss(Message::RowsAreCut, m_cut.count, m_cut.firstRow);
    if (m_narrow.count)
        sayLoss(Message::ColumnsAreNarrow, m_narrow.count, m_narrow.firstRow);
    if (m_noNumbers.count)
        sayLoss(Message::ValuesAreNoNumbers, m_noNumbers.count, m_noNumbers.firstRow);
    if (m_sharedTags.count)
        sayLoss(Message::TagsAreShared, m_sharedTags.count, m_sharedTags.firstRow);
    if (m_resized.count)
        sayLoss(Message::SizesAreAsDrawn, m_resized.count, m_resized.firstRow);
    if (!isUcsWorld() && (hasField(L"BL:X") || hasField(L"BL:Y") || hasField(L"BL:Z")))
        say(Message::PlacesOfWorld); // who drills by the list counts from where ID and LIST do
    constexpr int grads = 2, radians = 3;
    const int units = getSysVarInt(L"AUNITS");
    if (hasField(L"BL:ORIENT") &&
        (getSysVarInt(L"ANGDIR") || angleFromBase(0) != 0 || units == grads || units == radians))
        say(Message::AnglesOfWorld);
}

// Numbers of a column that count in one unit may leave it out.
static bool agrees(ZrString& unit, const ZrString& other)
{
    if (unit.empty())
        unit = other;
    return other.empty() || other == unit;
}

void ExtractionTemplate::readStyles(const ExtractedReference& reference)
{
    for (const ExtractedReference::Text& text : reference.texts)
        for (Field& field : m_fields) {
            if (text.tag != field.name)
                continue;
            field.isMet = true;
            if (field.isText)
                continue;
            if (const std::optional<zr::WrittenNumber> number = zr::numberWritten(text.value))
                field.style |= number->style;
        }
}

// Cut off like a text it would be another number. Between delimiters there is room for all of it.
ZrString ExtractionTemplate::numberIn(const Field& field, double number, Layout layout, int row)
{
    const auto isTooWide = [&](const ZrString& value) {
        return layout == Layout::Columns && value.size() > static_cast<std::size_t>(field.width);
    };
    const auto withDecimals = [&](int decimals) {
        const double rounded = halvesUp(number, std::pow(10, decimals));
        return ZrString::format(L"%*.*f", field.width, decimals, rounded == 0 ? 0 : rounded); // 0 has no sign
    };
    ZrString value = withDecimals(field.decimals);
    if (isTooWide(value))
        m_narrow.add(row);
    for (int decimals = field.decimals; isTooWide(value) && decimals > 0;)
        value = withDecimals(--decimals);
    return isTooWide(value) ? ZrString(field.width, L'#') : value;
}

ZrString ExtractionTemplate::write(const ExtractedReference& reference, Layout layout, int row)
{
    const ZrString quote(1, m_quote);
    ZrString line;
    bool hasText = false, isCut = false;
    for (Field& field : m_fields) {
        ZrString value;
        double number = 0;
        if (const TextOf* const text = find(builtInTexts, field.name))
            value = reference.*text->value;
        else if (const NumberOf* const known = find(builtInNumbers, field.name))
            number = known->value(reference);
        else if (const auto own = std::ranges::find_if(
                     reference.texts, [&](const auto& text) { return text.tag == field.name; });
                 own != reference.texts.end()) {
            hasText = true;
            value = own->value;
            if (own->isResized)
                m_resized.add(row);
            if (std::any_of(std::next(own), reference.texts.end(), [&](const auto& text) {
                    return text.tag == own->tag && text.value != own->value;
                }))
                m_sharedTags.add(row);
            const std::optional<zr::WrittenNumber> known =
                field.isText ? std::nullopt
                             : zr::numberWritten(
                                   value, field.style | (own->isField ? zr::NumberStyle::DecimalPoint : 0));
            if (known && !std::isnan(known->value) && agrees(field.unit, known->unit))
                number = known->value;
            else if (!field.isText)
                m_noNumbers.add(row);
        }
        if (!field.isText)
            value = numberIn(field, number, layout, row);
        else if (value.size() > static_cast<std::size_t>(field.width)) {
            isCut = true;
            value = value.substr(0, field.width);
        }
        if (layout == Layout::Columns) {
            line += value + ZrString(field.width - value.size(), L' ');
            continue;
        }
        if (!line.empty())
            line += m_delimiter;
        if (field.isText)
            line += quote + value.trimRight().replaceAll(quote, quote + quote) + quote;
        else
            line += value.starts_with(L" ") && value.find(L'-') == ZrString::npos ? L" " + value.trimLeft()
                                                                                  : value.trimLeft();
    }
    if (!hasText)
        return {};
    if (isCut)
        m_cut.add(row);
    return line + L"\n";
}
