#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>

#include "application/say.h"
#include "blocks/message_names.h"
#include "blocks/private/extraction.h"
#include "database/classic_print.h"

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

void ExtractionTemplate::tellLosses() const
{
    for (const auto& [loss, message] :
         {std::pair(&m_cut, Message::ValuesAreCut), {&m_noNumbers, Message::ValuesAreNoNumbers}})
        if (loss->count)
            sayLoss(message, loss->count, loss->tag, loss->row);
}

// Whole: 10A is none.
static std::optional<double> numberOf(const ZrString& value)
{
    const ZrString digits = ZrString(value).trim();
    wchar_t* end = nullptr;
    const double number = std::wcstod(digits, &end);
    return digits.empty() || *end || !std::isfinite(number) ? std::nullopt : std::optional(number);
}

ZrString ExtractionTemplate::write(const ExtractedReference& reference, Layout layout, int row)
{
    const ZrString quote(1, m_quote);
    ZrString line;
    bool hasText = false;
    for (const Field& field : m_fields) {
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
            const std::optional<double> known = field.isText ? 0 : numberOf(value);
            number = known.value_or(0);
            if (!known)
                m_noNumbers.add(field.name, row);
        }
        if (!field.isText) {
            const double smallest = std::pow(10, -field.decimals) / 2;
            value = ZrString::format(L"%*.*f", field.width, field.decimals,
                                     std::abs(number) < smallest ? 0 : number); // which has no sign
        }
        // Between delimiters there is room for all of a number.
        if (value.size() > static_cast<std::size_t>(field.width) &&
            (field.isText || layout == Layout::Columns)) {
            m_cut.add(field.name, row);
            // Without its last digits a number would be another one.
            value = field.isText ? ZrString(value.substr(0, field.width)) : ZrString(field.width, L'#');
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
    return hasText ? line + L"\n" : ZrString();
}
