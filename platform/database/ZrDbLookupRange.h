// Values and intervals in one line, as lookup tables of blocks hold them: "3,7,[10,20),(30,]". A square
// bracket takes the end in, a round one leaves it out; an end that isn't there is none.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "runtime/ZrString.h"

struct ZrDbLookupInterval {
    std::optional<double> from, to;
    bool hasFrom = true, hasTo = true; // their ends belong to it
    bool isValue = false;              // from alone

    // Plain decimal numbers, so long that nothing is lost. What isn't one counts as 0.
    static double doubleFromString(const ZrString& text);
    static ZrString doubleToString(double value);
};

class ZrDbLookupRange
{
public:
    void FromString(const ZrString& text, const std::function<double(const ZrString&)>& read);
    ZrString ToString(const std::function<ZrString(double)>& show) const;

    std::vector<ZrDbLookupInterval> intervals;
};
