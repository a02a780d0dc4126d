// What a typed beginning may become, the best first.
#pragma once

#include <vector>

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrApAutoCompleteList
{
public:
    enum Kind { Commands = 1, Keywords = 2, Files = 4 };

    // Keywords: those that may answer the prompt.
    void initialize(const ZrString& typed, Kind kind, const ZrArray<ZrString>& keywords);
    int count() const { return static_cast<int>(m_values.size()); }
    const ZrString& value(int index) const { return m_values[static_cast<std::size_t>(index)].text; }
    // That it runs; empty for all else.
    const ZrString& command(int index) const { return m_values[static_cast<std::size_t>(index)].command; }

private:
    struct Value {
        ZrString text, command;
    };
    static std::vector<Value> completionsOf(const ZrString& typed, unsigned kinds);

    std::vector<Value> m_values;
};
