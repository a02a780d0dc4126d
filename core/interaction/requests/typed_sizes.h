#pragma once

#include <optional>

// While it lives, a bare number answers a question for a point as a size of what the point shows, such as how
// far off a curve runs: it counts wherever the pointer rests.
class NumbersAreSizes
{
public:
    enum class Sign { Counts, IsOfPointer }; // that one alone tells the side

    explicit NumbersAreSizes(Sign sign = Sign::IsOfPointer);
    ~NumbersAreSizes();
    NumbersAreSizes(const NumbersAreSizes&) = delete;
    NumbersAreSizes& operator=(const NumbersAreSizes&) = delete;

    std::optional<double> given() const; // the answer was such a number

    static bool areSo();
    static bool note(double size); // for who reads the answer; false: it can't be that
};
