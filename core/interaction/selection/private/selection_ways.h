// The words that are understood at a selection prompt.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

enum class SelectionWay {
#define ZR_WAY(way, letters, name, message) way,
#include "selection/selection_ways.inc"
#undef ZR_WAY
    QuickFence, // the border of a window
    OfCommand   // a word of the command's own
};

class SelectionWays
{
public:
    // Without those that one of the letters stands for; the command's words follow. A capital asks for one
    // way at once and offers no others: C crossing, B box, F fence, Q quick fence. With a point, places
    // aren't taken. Who types something else reads the command's words as its prompt has them in brackets.
    SelectionWays(const ZrString& letters, const ZrString& ofCommand, const ZrString& prompt);
    static const SelectionWays& outlines(); // what a window that is being drawn can become

    const ZrString& keywords() const { return m_keywords; }
    const ZrString& expected() const { return m_expected; } // for who types something else
    SelectionWay at(int keyword) const;                     // as a request numbers them, from 1
    const SelectionWay* demanded() const { return m_isDemanded ? &m_demanded : nullptr; }
    bool takePlaces() const { return m_takePlaces; }

private:
    SelectionWays() = default;
    void offer(SelectionWay way, unsigned message, const wchar_t* name);
    void showWords(const std::vector<ZrString>& words);

    std::vector<SelectionWay> m_ways;
    ZrString m_local, m_global;
    ZrString m_keywords, m_expected;
    SelectionWay m_demanded{};
    bool m_isDemanded = false;
    bool m_takePlaces = true;
};
