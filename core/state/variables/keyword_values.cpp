/*
 * Translates between the words people use and the values variables hold, by finding the variable's
 * name in small constant tables. Variables without a row fall back to general rules, such as on
 * and off for switches. A keyword's number is its place in the row, so the values must stand in
 * the same order as the words of the keyword message. The tables hold message numbers, and the
 * texts are fetched when they are asked for.
 */
#include "variables/keyword_values.h"

#include <sstream>

#include "application/messages.h"
#include "variables/message_names.h"

namespace
{
// Serves every table here, as each row type has a member called variable. Names must match
// exactly, and null means there is no row.
template <class Row, std::size_t count>
const Row* rowOf(const Row (&rows)[count], const AbstractSysVar& variable)
{
    // Kept in a local so that the view has characters to point at throughout the search.
    const ZrString name = variable.name();
    const Row* const found =
        std::ranges::find(rows, std::wstring_view(name.c_str()), [](const Row& row) { return row.variable; });
    return found == std::end(rows) ? nullptr : found;
}

// The word of a list such as "ByBlock ByLayer _ …", counted from 1.
ZrString wordAt(unsigned list, int place)
{
    // For "ByBlock ByLayer _ …" and place 2 the loop reads twice and leaves "ByLayer". Place 0
    // gives empty text.
    std::wistringstream words(rcCoreMsg(list).c_str());
    std::wstring word;
    while (place-- > 0)
        words >> word;
    return word.c_str();
}

// For CETRANSPARENCY keyword 1 stands for -2 and keyword 2 for -1; other numbers have no word.
struct CodedNumber {
    std::wstring_view variable;
    NumberWords words;
    std::vector<int> values; // in the order of the keywords
};

const CodedNumber codedNumbers[] = {
    {L"CETRANSPARENCY", {0, Message::BlockLayerKeywords, Message::TransparencyExpected.message}, {-2, -1}},
    {L"HPDRAWMODE", {Message::AskDrawMode, Message::DrawModeKeywords, Message::DrawModeExpected}, {0, 1}},
    {L"HPPATHALIGNMENT",
     {Message::AskPathAlignment, Message::PathAlignmentKeywords, Message::PathAlignmentExpected},
     {1, 2, 3}}};

// Subscripted by the value of CSHADOW: 0 casts and receives, 3 ignores shadows.
constexpr unsigned shadows[] = {Message::CastsAndReceives, Message::CastsShadows, Message::ReceivesShadows,
                                Message::IgnoresShadows};

// A word of 0 means that "." is shown as itself, as for DIMBLK.
struct Dot {
    std::wstring_view variable;
    unsigned explanation;
    unsigned word = 0;
};

constexpr Dot dots[] = {{L"CENTERLAYER", Message::DotForCurrent, Message::UsesCurrent},
                        {L"CENTERLTYPE", Message::DotForCurrent, Message::UsesCurrent},
                        {L"DIMBLK", Message::DotForArrowhead},
                        {L"DIMBLK1", Message::DotForArrowhead},
                        {L"DIMBLK2", Message::DotForArrowhead},
                        {L"DIMLAYER", Message::DotForCurrent, Message::UsesCurrent},
                        {L"DIMLDRBLK", Message::DotForArrowhead},
                        {L"HPBACKGROUNDCOLOR", Message::DotForNone, Message::NoColour},
                        {L"HPCOLOR", Message::DotForCurrent, Message::UsesCurrent},
                        {L"HPLAYER", Message::DotForCurrent, Message::UsesCurrent},
                        {L"HPTRANSPARENCY", Message::DotForCurrent, Message::UsesCurrent},
                        {L"MLEADERLAYER", Message::DotForCurrent, Message::UsesCurrent},
                        {L"MTEXTED", Message::DotForOwnEditor},
                        {L"TEXTLAYER", Message::DotForCurrent, Message::UsesCurrent},
                        {L"XREFLAYER", Message::DotForCurrent, Message::UsesCurrent}};

// The values are fixed texts for the variable itself; what the user types comes from the keywords
// message and may differ.
struct CodedText {
    std::wstring_view variable;
    unsigned keywords;
    std::vector<const wchar_t*> values;
};

const CodedText codedTexts[] = {{L"HPBACKGROUNDCOLOR", Message::NoColourKeyword, {L"."}},
                                {L"HPCOLOR", Message::BlockLayerKeywords, {L"ByBlock", L"ByLayer"}},
                                {L"HPTRANSPARENCY", Message::BlockLayerKeywords, {L"ByBlock", L"ByLayer"}}};
} // namespace

NumberWords numberWords(const AbstractSysVar& variable)
{
    if (const CodedNumber* row = rowOf(codedNumbers, variable))
        return row->words;
    return {0, variable.isSwitch() ? Message::SwitchKeywords : 0u, 0};
}

// Keywords must be at least 1. The value counts only when the answer is true, for it is also
// written for variables that are no switches.
bool valueOfKeyword(const AbstractSysVar& variable, int keyword, int& value)
{
    const CodedNumber* row = rowOf(codedNumbers, variable);
    if (!row) {
        // Keyword 1 gives 1, 2 gives 0 and 3 gives 1 again, so a list may repeat the pair in other
        // words.
        value = keyword % 2; // on and off in turns
        return variable.isSwitch();
    }
    if (keyword > static_cast<int>(row->values.size()))
        return false;
    value = row->values[static_cast<std::size_t>(keyword) - 1];
    return true;
}

ZrString wordOfValue(const AbstractSysVar& variable, int value)
{
    // CSHADOW is only shown in words, so it has no row; the range test keeps the subscript inside
    // the list.
    if (variable.name() == L"CSHADOW" && value >= 0 && value < static_cast<int>(std::size(shadows)))
        return rcCoreMsg(shadows[value]);
    const CodedNumber* row = rowOf(codedNumbers, variable);
    if (!row)
        return variable.isSwitch() ? rcCoreMsg(value ? Message::SwitchedOn : Message::SwitchedOff)
                                   : ZrString();
    // A value that isn't found gives a place equal to the size, and so empty text. For
    // CETRANSPARENCY, -1 is at place 1 and takes word 2, while 50 stays a number.
    const auto place = std::ranges::find(row->values, value) - row->values.begin();
    return place < std::ssize(row->values) ? wordAt(row->words.keywords, static_cast<int>(place) + 1)
                                           : ZrString();
}

ZrString explanationOfDot(const AbstractSysVar& variable)
{
    if (!variable.has(VariableFlag::DotIsEmpty))
        return {};
    const Dot* row = rowOf(dots, variable);
    // A variable that takes "." but has no row is explained as having none.
    return rcCoreMsg(row ? row->explanation : Message::DotForNone);
}

ZrString wordForDot(const AbstractSysVar& variable)
{
    const Dot* row = rowOf(dots, variable);
    return row && row->word ? rcCoreMsg(row->word) : ZrString(L".");
}

unsigned textKeywords(const AbstractSysVar& variable)
{
    const CodedText* row = rowOf(codedTexts, variable);
    return row ? row->keywords : 0;
}

// Call only where textKeywords isn't 0, with a keyword from 1 to the number of values: neither is
// tested here.
ZrString textOfKeyword(const AbstractSysVar& variable, int keyword)
{
    const CodedText* row = rowOf(codedTexts, variable);
    return row->values[static_cast<std::size_t>(keyword) - 1];
}
