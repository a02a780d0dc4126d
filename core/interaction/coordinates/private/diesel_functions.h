// The functions of expressions in texts.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

inline constexpr std::size_t mostDieselText = 236; // characters of an argument list, and of a result

// A function reads only the arguments that it needs: a mistake in the other branch of IF doesn't matter.
class DieselArguments
{
public:
    explicit DieselArguments(const std::vector<ZrString>& items) : m_items(items) {}

    int count() const { return static_cast<int>(m_items.size()) - 1; }
    // False: it isn't there, or no such value.
    bool text(int index, ZrString& value) const;
    bool number(int index, double& value) const;
    bool integer(int index, int& value) const;

private:
    const std::vector<ZrString>& m_items; // the first is the function's name
};

// False: the arguments don't suit it.
using DieselFunction = bool (*)(const DieselArguments& arguments, ZrString& result);
DieselFunction findDieselFunction(const ZrString& name); // in capitals; null when there is none
