// Viewports on a sheet that aren't upright rectangles: an object of the sheet is their border.
#pragma once

#include <optional>

#include "application/FailureText.h"
#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbViewport;
struct TileArea;

std::optional<TileArea> areaOf(ZrDbObjectId outline); // none: it encloses nothing
FailureText whyNoOutline(ZrDbObjectId object);        // empty: it can be one
// A viewport would lose its outline with the object: no single one of these could take its place. It stays.
bool isNeededAsOutline(ZrDbObjectId object, const ZrDbObjectIdArray& heirs);

// The viewport gets as large as the outline, now and whenever that changes.
void clipViewport(ZrDbObjectId viewport, ZrDbObjectId outline);
void dropNeedlessOutline(ZrDbObjectId viewport); // which stands upright again, as turned ones can't without
void watchOutline(const ZrDbViewport& viewport); // those out of older and others' drawings don't yet
