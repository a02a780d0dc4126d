// Small questions of hosts and modules about the current document. Without one: no, or nothing.
#pragma once

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class IZrApDocManagerCloseActionHost;
class ZrDbEntity;
class ZrDbExtents;

// While a dimension is drawn, whoever draws it says so.
void zredSetIsDimensioning(bool isDimensioning);
bool zredGetIsDimensioning();

// Picked objects by whose grips the user moves them. False: there is no document.
bool zredGetPickFirstSelectionSet(ZrDbObjectIdArray& ids);
bool zredHasHotGrips(ZrDbObjectId entity);
ZrDbObjectId getSelectedTable(); // null, unless one table is picked, and nothing else

bool isArcEntity(const ZrRxClass* kind, bool splinesToo);
bool isKindOfDimension(ZrDbObjectId object); // leaders and tolerance frames, too
bool DwgContainsImageOrWipeout();            // also in drawings that it refers to

// The extents grow by those of all objects that the viewport shows.
void zredComputeVisibleExtents(ZrViewport* viewport, ZrDbExtents& extents);
void zredComputeVisibleExtentsLegacy(ZrViewport* viewport, ZrDbExtents& extents); // the same

// A module may draw documentations of models: whether references of that class are views of one, and the
// viewport that an object of one is seen through. False, or 0: it isn't there.
bool zredIsViewRepBlockReference(const ZrRxClass* kind);
int zredGetModelDocViewportId(const ZrDbEntity* entity, ZrDbObjectId& viewport);

bool zredSetCurrentCommandStatus(int status); // a ListStatus, for whoever called the command
void zredSetZrApDocManagerCloseActionHost(IZrApDocManagerCloseActionHost* host);

// A name in the folder that no file has. False: there can't be one, or the folder can't be written to.
bool UniqueName(const wchar_t* folder, const wchar_t* name, const wchar_t* extension, ZrString& path);
