// Boxes, cones and the like as meshes would have so many faces: what the DIVMESH variables may be, and how
// low SMOOTHMESHMAXFACE may go.
#include <array>
#include <string_view>
#include <utility>

#include "application/say.h"
#include "surfaces/message_names.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
struct Form {
    // Null from the first unused place on, where the loop in facesOf stops. The formulas take the
    // counts in this order, and as doubles, so that large products don't overflow as ints would.
    std::array<const wchar_t*, 5> divisions; // as many as it has
    double (*faces)(const std::array<double, 5>& counts);
};

// A cylinder has two bases, a cone one: counts of 8, 3 and 3 make 8 * (3 + 2 * 3) = 72 faces for
// the first and 8 * (3 + 3) = 48 for the second.
constexpr Form forms[] = {
    {{L"DIVMESHBOXLENGTH", L"DIVMESHBOXWIDTH", L"DIVMESHBOXHEIGHT"},
     [](const auto& n) { return 2 * (n[0] * n[1] + n[0] * n[2] + n[1] * n[2]); }},
    {{L"DIVMESHCYLAXIS", L"DIVMESHCYLHEIGHT", L"DIVMESHCYLBASE"},
     [](const auto& n) { return n[0] * (n[1] + 2 * n[2]); }},
    {{L"DIVMESHCONEAXIS", L"DIVMESHCONEHEIGHT", L"DIVMESHCONEBASE"},
     [](const auto& n) { return n[0] * (n[1] + n[2]); }},
    {{L"DIVMESHSPHEREAXIS", L"DIVMESHSPHEREHEIGHT"}, [](const auto& n) { return n[0] * n[1]; }},
    {{L"DIVMESHTORUSSECTION", L"DIVMESHTORUSPATH"}, [](const auto& n) { return n[0] * n[1]; }},
    {{L"DIVMESHWEDGELENGTH", L"DIVMESHWEDGEWIDTH", L"DIVMESHWEDGEHEIGHT", L"DIVMESHWEDGESLOPE",
      L"DIVMESHWEDGEBASE"},
     [](const auto& n) { return (n[1] + 2 * n[4]) * (n[0] + n[2] + n[3]); }},
    {{L"DIVMESHPYRLENGTH", L"DIVMESHPYRHEIGHT", L"DIVMESHPYRBASE"},
     [](const auto& n) { return 4 * n[0] * (n[1] + n[2]); }}, // of four sides
};

// One of the variables is about to get another value.
double facesOf(const Form& form, const wchar_t* changed, int value)
{
    std::array<double, 5> counts{};
    // Compares pointers, not text, so changed must come from this form's own table; null matches
    // none. The new value is passed in because the variable still holds the old one.
    for (std::size_t i = 0; i < counts.size() && form.divisions[i]; ++i)
        counts[i] = changed == form.divisions[i] ? value : getSysVarInt(form.divisions[i], 1);
    return form.faces(counts);
}

// One function for each variable, since it is told the new value but not whose it is.
template <std::size_t form, std::size_t division> short checkDivision(SysvarValue& value)
{
    const Form& checked = forms[form];
    if (facesOf(checked, checked.divisions[division], value.number) <= getSysVarInt(L"SMOOTHMESHMAXFACE"))
        return 0;
    say(Message::TooManyDivisions);
    return VariableError::OutOfRange;
}

short checkMostFaces(SysvarValue& value)
{
    constexpr int most = 16000000;
    if (value.number > most)
        return VariableError::OutOfRange;
    // The limit can't go below what the present divisions need; one equal to the greatest count
    // passes.
    for (const Form& form : forms)
        if (facesOf(form, nullptr, 0) > value.number)
            return VariableError::OutOfRange;
    return 0;
}

template <std::size_t... numbers> bool watchDivisions(std::index_sequence<numbers...>)
{
    constexpr std::size_t most = std::tuple_size_v<decltype(Form::divisions)>;
    // Counts through the places of all forms: 7 is form 1, division 2, DIVMESHCYLBASE. Unused
    // places count as done, and the first failure stops the rest.
    return ((!forms[numbers / most].divisions[numbers % most] ||
             whenVariableIsSet(forms[numbers / most].divisions[numbers % most], nullptr,
                               checkDivision<numbers / most, numbers % most>)) &&
            ...);
}

// The checks are registered while this constant gets its value.
[[maybe_unused]] const bool isWatched =
    watchDivisions(
        std::make_index_sequence<std::size(forms) * std::tuple_size_v<decltype(Form::divisions)>>()) &&
    whenVariableIsSet(L"SMOOTHMESHMAXFACE", nullptr, checkMostFaces);
} // namespace
