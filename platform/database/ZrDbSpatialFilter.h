// The part of its block that a reference shows.
#pragma once

#include "database/ZrDbObject.h"
#include "gi/ZrGiClipBoundary.h"

class ZrDbBlockReference;
class ZrDbEntity;
class ZrDbExtents;

class ZrDbSpatialFilter : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSpatialFilter)

public:
    ZrDbSpatialFilter();

    const ZrGiClipBoundary& boundary() const;
    Zorv::ErrorStatus setBoundary(const ZrGiClipBoundary& boundary); // eBadArgument: it has no area
    bool isEnabled() const;
    Zorv::ErrorStatus setIsEnabled(bool enabled);
};

// Filters hang on their reference, in dictionaries that come and go with them.
namespace ZrDbIndexFilterManager
{
// The reference owns it from then on, and it stays open for writing; one that was there before is erased.
Zorv::ErrorStatus addFilter(ZrDbBlockReference* reference, ZrDbSpatialFilter* filter);
Zorv::ErrorStatus removeFilter(ZrDbBlockReference* reference); // eKeyNotFound
ZrDbObjectId getFilter(const ZrDbBlockReference* reference);   // null: it shows the whole block
} // namespace ZrDbIndexFilterManager

// What limits the reference now. Null: nothing, or what there is has been switched off.
const ZrGiClipBoundary* getClipBoundaryFromBlockReference(const ZrDbBlockReference* reference);
// Copies lose it. Those that are drawn in place of their reference, and lie in no drawing, go on being cut
// so.
void zrdbCutLike(ZrDbEntity& copy, const ZrDbEntity& reference);
