// The words that are understood at a selection prompt.
#pragma once

#include "runtime/ZrString.h"

#include <vector>

enum class SelectionWay {
#define ZR_WAY(way, letters, name, message) way,
#include "selection/selection_ways.inc"
#undef ZR_WAY
    OfCommand // a word of the command's own
};

class SelectionWays
{
public:
    // Without those that one of the letters stands for; the command's words follow.
    SelectionWays(const ZrString& letters, const ZrString& ofCommand);

    const ZrString& keywords() const { return m_keywords; }
    SelectionWay at(int keyword) const; // as a request numbers them, from 1

private:
    std::vector<SelectionWay> m_ways;
    ZrString m_keywords;
};
