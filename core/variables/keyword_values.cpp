/*
 * Translates between the numbers of variables and the words that people type and read for them. A
 * small table covers variables with words of their own; others that are switches or range from 0
 * to 1 take the common on and off words. The words come from messages, and the position of a word
 * in its message is what ties it to a number.
 */
#include "variables/private/keyword_values.h"

#include <sstream>

#include "application/messages.h"
#include "variables/message_names.h"

namespace
{
struct Words {
    const wchar_t* variable;
    unsigned keywords;
    std::vector<int> values; // in the order of the keywords
};

const Words* wordsOf(const AbstractSysVar& variable)
{
    // The values must stand in the order of the words in the message: for CETRANSPARENCY the first
    // word means -2, the second -1.
    static const Words table[] = {{L"CETRANSPARENCY", Message::BlockLayerKeywords, {-2, -1}},
                                  {L"HPPATHALIGNMENT", Message::PathAlignmentKeywords, {1, 2, 3}},
                                  {L"HPDRAWMODE", Message::DrawModeKeywords, {0, 1}}};
    for (const Words& row : table)
        if (variable.name() == row.variable)
            return &row;
    return nullptr;
}

bool takesOnAndOff(const AbstractSysVar& variable)
{
    return variable.isSwitch() || (variable.least() == 0 && variable.greatest() == 1);
}
} // namespace

ZrString keywordsOfValues(const AbstractSysVar& variable)
{
    const Words* words = wordsOf(variable);
    return words                     ? rcCoreMsg(words->keywords)
           : takesOnAndOff(variable) ? rcCoreMsg(Message::SwitchKeywords)
                                     : ZrString();
}

bool valueOfKeyword(const AbstractSysVar& variable, int keyword, int& value)
{
    const Words* words = wordsOf(variable);
    if (!words) {
        // Keywords 1, 2 and 3 give 1, 0 and 1. Keyword 0, no match, returns false but has already
        // set `value` to 0.
        value = keyword % 2; // on and off in turns
        return keyword > 0 && takesOnAndOff(variable);
    }
    if (keyword < 1 || keyword > static_cast<int>(words->values.size()))
        return false;
    value = words->values[static_cast<std::size_t>(keyword) - 1];
    return true;
}

ZrString wordOfValue(const AbstractSysVar& variable, int value)
{
    const Words* words = wordsOf(variable);
    // A variable from 0 to 1 that isn't a switch accepts the words but is shown as a number.
    if (!words)
        return variable.isSwitch() ? rcCoreMsg(value ? Message::SwitchedOn : Message::SwitchedOff)
                                   : ZrString();
    const auto found = std::find(words->values.begin(), words->values.end(), value);
    if (found == words->values.end())
        return {};
    std::wistringstream list(rcCoreMsg(words->keywords).c_str());
    std::wstring word;
    // Reads a word before it compares, so the word at the position of `found` is the last one
    // read. For -1 of CETRANSPARENCY that is the second.
    for (auto each = words->values.begin(); list >> word && each != found; ++each) {
    }
    return word.c_str();
}
