// Where two pieces of curves meet.
#pragma once

#include "geometry/src/spans.h"

namespace zr
{

struct SpanCrossing {
    double first, second; // places from 0 to 1
    enum Kind { Crosses, Touches, BeginsToLieOn } kind = Crosses;
};

// Places where two pieces are no farther apart than the tolerance; across an axis if one is given. Where they
// lie on each other, only the ends of that are told.
void crossSpans(const Span& first, const Span& second, const ZrGeVector3d* axis, double tolerance,
                std::vector<SpanCrossing>& found);

// The same for pieces whose degree leaves nothing better than searching.
void searchCrossings(const Span& first, const Span& second, const ZrGeVector3d* axis, double tolerance,
                     std::vector<SpanCrossing>& found);

// False: they surely don't.
bool mayMeet(const Span& a, const Span& b, const ZrGeVector3d* axis, double tolerance);

} // namespace zr
