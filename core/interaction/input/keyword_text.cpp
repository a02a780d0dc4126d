/*
 * Splits keyword lists at spaces: words before a lone underscore are local names, those after it
 * global ones.
 */
#include "input/keyword_text.h"

KeywordHalves splitKeywords(const wchar_t* list)
{
    KeywordHalves halves;
    const ZrString text = list;
    bool isGlobal = false;
    for (int position = 0; position >= 0;) {
        const ZrString word = text.tokenize(L" ", position);
        if (word.empty())
            break;
        if (word == L"_")
            isGlobal = true;
        else
            (isGlobal ? halves.global : halves.local).push_back(word);
    }
    // A list without an underscore uses the same names for both.
    if (!isGlobal)
        halves.global = halves.local;
    return halves;
}

ZrString nthGlobalKeyword(const wchar_t* list, int n)
{
    const std::vector<ZrString> names = splitKeywords(list).global;
    if (n < 1 || n > static_cast<int>(names.size()))
        return {};
    const ZrString& name = names[n - 1];
    // Names count from 1, and a comma cuts off the rest: "LAYER,LA" gives "LAYER".
    return name.substr(0, name.find(L','));
}

bool asksForList(const ZrString& answer)
{
    return answer == L"?" || answer == L"_?";
}
