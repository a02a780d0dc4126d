// Objects that could only be drawn as something else: a circle without a radius, a spline without points.
#pragma once

namespace zr
{
struct ObjectGroups;

bool isDamaged(const ObjectGroups& entity);
} // namespace zr
