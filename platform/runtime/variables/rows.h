// The rows themselves, for constants that are made of them. All others include runtime/variable_rows.h.
#pragma once

#include "runtime/variable_rows.h"

#include <array>
#include <climits>
#include <numbers>

namespace zr::variables
{

template <class T>
requires std::is_arithmetic_v<T>
constexpr VariableRow::FirstValue firstOf(T number)
{
    return {.number = static_cast<double>(number)};
}
constexpr VariableRow::FirstValue firstOf(const wchar_t* text)
{
    return {.text = text};
}
constexpr VariableRow::FirstValue point(double x, double y, double z = 0)
{
    return {.point = {x, y, z}};
}
// Users see a number, and what keeps it a name.
constexpr VariableRow::FirstValue named(double number, const wchar_t* name)
{
    return {.number = number, .text = name};
}
constexpr VariableRow::FirstValue firstOf(const VariableRow::FirstValue& value)
{
    return value;
}

constexpr auto makeRows()
{
    using enum VariableKind;
    using enum VariableHome;
    using namespace VariableFlag;
    constexpr double pi = std::numbers::pi;
    constexpr int any = INT_MIN; // the macro's two columns differ in meaning
    constexpr auto greatestOf = [](int greatest) { return greatest == any ? INT_MAX : greatest; };
    return std::to_array<VariableRow>({
#define ZR_VARIABLE(name, kind, home, first, least, greatest, flags)                                         \
    {L"" #name, kind, home, firstOf(first), least, greatestOf(greatest), flags},
#include "runtime/variables/variables.inc"
#undef ZR_VARIABLE
    });
}

inline constexpr auto rows = makeRows();

} // namespace zr::variables
