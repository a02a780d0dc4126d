// Each viewport has a sun of its own, so new ones get a copy.
#pragma once

#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrDbObjectId.h"

class ZrViewport;

struct SunProperties {
#define ZR_FIELD(type, getter, setter, initial) type getter = initial;
#include "database/sun_fields.inc"
#undef ZR_FIELD
};

ZrDbObjectId newSun(ZrDbDatabase* drawing, ZrDbObjectId like); // null: a usual one

// For whoever changes the light for a picture, and puts it back.
namespace CurSunKeeper
{
bool getCurSun(const ZrViewport& viewport, SunProperties& properties); // without a sun: a usual one, off
bool restoreCurSun(ZrViewport& viewport, const SunProperties& properties);
} // namespace CurSunKeeper
