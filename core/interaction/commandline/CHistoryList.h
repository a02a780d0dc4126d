// Earlier inputs, newest first, and where the arrow keys stand among them. The first step up after an
// input gives that input; past either end lies one empty place.
#pragma once

#include <deque>

#include "runtime/ZrString.h"

class CHistoryList
{
public:
    static constexpr int kMostEntries = 400;

    ZrString current() const;
    ZrString up();   // older
    ZrString down(); // newer
    void enter(const ZrString& text);

    ZrString top() const { return m_entries.empty() ? ZrString() : m_entries.back(); }
    ZrString bottom() const { return m_entries.empty() ? ZrString() : m_entries.front(); }

private:
    ZrString atEnd(bool& beyond);

    std::deque<ZrString> m_entries;
    int m_position = 0;
    bool m_justEntered = false;
    bool m_belowNewest = false;
    bool m_aboveOldest = false;
};
