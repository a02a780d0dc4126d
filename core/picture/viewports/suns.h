// Each viewport has a sun of its own, so new ones get a copy; a copied viewport gets it with its first
// change.
#pragma once

#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/sky.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbSun;
class ZrViewport;

struct SunProperties {
#define ZR_FIELD(type, getter, setter, initial) type getter = initial;
#include "database/sun_fields.inc"
#undef ZR_FIELD
    ZrGiSkyParameters skyParameters;
    bool operator==(const SunProperties& other) const = default;
};

ZrDbObjectId newSun(ZrDbDatabase* drawing, ZrDbObjectId like); // null: a usual one
ZrDbObjectId ownSun(const ZrViewport& viewport);               // to be changed. Null: the viewport can't be

// Where it stands in the sky over the drawing's place on the earth: world, of unit length. One without a date
// shines at noon in midsummer, and null from the south.
ZrGeVector3d towardsSun(ZrDbObjectId sun);

bool zredIsEqualSun(const ZrDbSun* a, const ZrDbSun* b);
Zorv::ErrorStatus zredCopyZrDbSun(const ZrDbSun* source, ZrDbSun* target);   // which is open for writing
Zorv::ErrorStatus zredCopyZrDbSun(ZrDbObjectId source, ZrDbObjectId target); // writes only what differs

// For whoever changes the light for a picture, and puts it back.
namespace CurSunKeeper
{
bool getCurSun(const ZrViewport& viewport, SunProperties& properties); // without a sun: a usual one, off
bool restoreCurSun(ZrViewport& viewport, const SunProperties& properties);
} // namespace CurSunKeeper
