// What became of the faces, edges and corners of a shape in another one that was made of it: as the kernel
// tells, not by where they lie.
#pragma once

#include <memory>
#include <optional>
#include <vector>

namespace zr
{

class Shape;
using SharedShape = std::shared_ptr<const Shape>;

struct PartsNow {
    using Numbers = std::vector<std::vector<int>>; // the new ones by the old one; none: it has gone
    Numbers faces, edges, corners;
    Numbers blends; // by the edge that was there: the faces of its rounding or chamfer
};

// Whose numbers the parts of a shape have. Copies and what was only moved share them. What they were before
// is known as long as somebody keeps the shapes from then.
struct PartNumbers {
    struct Source {
        std::weak_ptr<const PartNumbers> numbers;
        PartsNow now;
    };
    std::vector<Source> sources; // in the order given; none: they are new, or nobody has a record
};

// Where there is no record, parts go by their numbers as long as both shapes are built alike: so does what
// was made anew in another size. Nothing: nobody can tell.
std::optional<PartsNow> partsNow(const Shape& before, const Shape& after);

PartsNow unchangedParts(const Shape& shape);
PartsNow led(const PartsNow& first, const PartsNow& second); // one change after the other
// Of those from which the kernel made the shape, in that order. Empty: it doesn't tell.
std::vector<PartsNow> partsOfGiven(const std::vector<SharedShape>& given, const Shape& made);

} // namespace zr
