// Tables of variables, whose rows begin with the name.
#pragma once

#include <map>
#include <string_view>

#include "variables/asymb.h"

// Null: the table doesn't have the variable.
template <class Row, std::size_t count> const Row* rowOf(const Row (&rows)[count], const asymb& variable)
{
    static const std::map<std::wstring_view, const Row*> byName = [&] {
        std::map<std::wstring_view, const Row*> map;
        for (const Row& row : rows)
            map[variableRow(row.name).name] = &row; // a name that no variable has ends the program
        return map;
    }();
    const auto found = byName.find(variable.name);
    return found == byName.end() ? nullptr : found->second;
}
