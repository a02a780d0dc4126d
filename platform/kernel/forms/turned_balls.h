// Domes are parts of balls, whose pole mostly lies in their middle. The kernel finds no faces beside those
// that are moved then: so the ball is turned until its poles and its seam lie elsewhere.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// With its faces in the same order. The body itself where there is nothing to turn.
TopoDS_Shape withTurnedBalls(const TopoDS_Shape& body);
} // namespace zr::kernel
