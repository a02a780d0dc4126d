#pragma once

// While it lives, a bare number answers a question for a point as an angle: the point lies that way from the
// last one, wherever the pointer rests. For points of which nothing counts but where they lead.
class NumbersAreDirections
{
public:
    NumbersAreDirections();
    ~NumbersAreDirections();
    NumbersAreDirections(const NumbersAreDirections&) = delete;
    NumbersAreDirections& operator=(const NumbersAreDirections&) = delete;

    bool wereGiven() const; // the answer was such a number

    static bool isSo();
    static void note(); // for who reads the answer
};
