// Tables of variables, whose rows begin with the name.
#pragma once

#include <algorithm>
#include <vector>

#include "variables/asymb.h"

inline std::size_t numberOf(const asymb& variable)
{
    return static_cast<std::size_t>(&variable - bagvar());
}

// Null: the table doesn't have the variable.
template <class Row, std::size_t count> const Row* rowOf(const Row (&rows)[count], const asymb& variable)
{
    static const std::vector<const Row*> byNumber = [&] {
        std::vector<const Row*> found;
        for (const Row& row : rows) {
            const asymb* const user =
                findSysvar(variableRow(row.name).name, true); // an unknown name ends the program
            if (!user)
                continue; // nobody can type it
            const std::size_t number = numberOf(*user);
            found.resize(std::max(found.size(), number + 1));
            found[number] = &row;
        }
        return found;
    }();
    const std::size_t number = numberOf(variable);
    return number < byNumber.size() ? byNumber[number] : nullptr;
}
