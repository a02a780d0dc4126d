// What the tables of a shape hold, in the order in which it is written and read.
#pragma once

#include <cmath>

#include "modeler/shape.h"

namespace zr
{

// Beyond this the kernel's sums overflow, and it crashes. Neither infinity nor what is no number is sane.
inline bool isSane(double number)
{
    return std::abs(number) < 1e100;
}

// The same walk for both ways: `f` takes or fills numbers and lists. The box isn't part of it.
template <class F, class Tables> void fields(F& f, Tables& tables)
{
    const auto number = [&](auto& value) { f.number(value); };
    const auto form = [&](auto& value) {
        f.number(value.kind);
        f.list(value.numbers, number);
    };
    f.list(tables.curves, form);
    f.list(tables.flatCurves, form);
    f.list(tables.surfaces, form);
    f.list(tables.vertices, [&](auto& vertex) {
        f.number(vertex.point);
        f.number(vertex.tolerance);
    });
    f.list(tables.edges, [&](auto& edge) {
        f.number(edge.curve);
        f.number(edge.first);
        f.number(edge.last);
        f.number(edge.start);
        f.number(edge.end);
        f.number(edge.tolerance);
    });
    f.list(tables.faces, [&](auto& face) {
        f.number(face.surface);
        f.number(face.isReversed);
        f.number(face.tolerance);
        f.list(face.loops, [&](auto& loop) {
            f.list(loop, [&](auto& use) {
                f.number(use.edge);
                f.number(use.flatCurve);
                f.number(use.turn);
            });
        });
    });
    f.list(tables.shells, [&](auto& shell) {
        f.list(shell.faces, number);
        f.number(shell.isClosed);
    });
    f.list(tables.lumps, [&](auto& lump) { f.list(lump, number); });
    f.list(tables.isolines, [&](auto& line) {
        f.number(line.face);
        f.list(line.points, number);
    });
    f.number(tables.isolineCount);
}

// Whether all indices lead somewhere, and each form has its numbers.
bool isSound(const ShapeTables& tables);

} // namespace zr
