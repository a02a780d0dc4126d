// Which places of objects a search may find. The user's own choice of them is OSMODE.
#pragma once

namespace SnapMode
{
inline constexpr int Endpoint = 0x1;
inline constexpr int Midpoint = 0x2;
inline constexpr int Centre = 0x4;
inline constexpr int Node = 0x8;
inline constexpr int Quadrant = 0x10;
inline constexpr int Intersection = 0x20;
inline constexpr int Insertion = 0x40;
inline constexpr int Perpendicular = 0x80;
inline constexpr int Tangent = 0x100;
inline constexpr int Nearest = 0x200;
inline constexpr int GeometricCentre = 0x400;
inline constexpr int ApparentIntersection = 0x800;
inline constexpr int Extension = 0x1000;
inline constexpr int Parallel = 0x2000;
inline constexpr int SwitchedOff = 0x4000; // in OSMODE
inline constexpr int BasePointKnown = 0x10000;
inline constexpr int Custom = 0x2000000;

inline constexpr int All = 0x3FFF;
inline constexpr int Crossings = Intersection | ApparentIntersection;
} // namespace SnapMode
