// What a typed beginning may become.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

class ZrApAutoCompleteList
{
public:
    // initialize compares for equality, so a call takes one kind.
    enum Kind { Commands = 1, Keywords = 2, Files = 4 };

    void initialize(const wchar_t* typed, Kind kind);
    int count() const { return static_cast<int>(m_values.size()); }
    // The index isn't checked; the reference lasts until the next initialize.
    const ZrString& value(int index) const { return m_values[index]; }

private:
    std::vector<ZrString> m_values;
};
