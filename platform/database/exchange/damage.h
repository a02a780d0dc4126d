// Objects that could only be drawn as something else: a circle without a radius, a spline without points.
#pragma once

class ZrDbEntity;

namespace zr
{
struct ObjectGroups;

bool isDamaged(const ObjectGroups& entity);
bool isHollow(const ZrDbEntity& entity); // its groups seemed right, and yet nothing came out of them
} // namespace zr
