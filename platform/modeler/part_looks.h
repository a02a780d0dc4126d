// Faces and edges of a solid that look different from the rest of it.
#pragma once

#include <vector>

#include "gi/colour.h"
#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

namespace zr
{

struct PartLook {
    enum Kind : std::uint8_t { Face, Edge };
    Kind kind = Face;
    int number = 0;                     // in the tables of the shape
    ZrCmEntityColor colour = byLayer(); // by layer: that of the solid
    ZrDbObjectId material;              // null: that of the solid

    static constexpr ZrCmEntityColor byLayer() { return ZrCmEntityColor::fromIndex(256); }
};
using PartLooks = std::vector<PartLook>;

const PartLook* findLook(const PartLooks& looks, PartLook::Kind kind, int number);
PartLook& lookFor(PartLooks& looks, PartLook::Kind kind, int number); // made when there is none

// After a change of one body. Where nobody tells what became of faces and edges, they are known by their
// surface and their middle.
PartLooks carriedLooks(const PartLooks& looks, const Shape& before, const Shape& after);

struct DressedShape {
    SharedShape shape;
    PartLooks looks;
};
// What bodies were combined to, or one was cut into: faces look as those on which they lie, the first body's
// where several do; new ones as the whole. Where faces that look different have become one, they are parted.
DressedShape dressedAs(const SharedShape& made, const std::vector<DressedShape>& bodies);

void writeLooks(ZrDbDwgFiler& filer, const PartLooks& looks);
PartLooks readLooks(ZrDbDwgFiler& filer, const SharedShape& shape);

} // namespace zr
