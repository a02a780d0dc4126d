// What is set for the program and its user, not for a drawing.
#pragma once

#include <map>

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"
#include "settings/preference_block.h"

class ProgramSettings
{
public:
    ProgramSettings(); // as they are now
    void restore() const;

private:
    struct Value {
        resbuf number;
        ZrString text;
        bool operator==(const Value& other) const;
    };
    static std::map<ZrString, Value> variables();

    std::map<ZrString, Value> m_variables;
    PreferenceBlock m_preferences;
};
