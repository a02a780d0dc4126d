// Dimensions on a sheet measure the model through a view, which may show it elsewhere now, or be gone.
#pragma once

#include "geometry/matrices.h"
#include "runtime/ZrString.h"
#include "text/old_states.h"

class ZrDbDimAssoc;
namespace zr
{
struct MeasuredSpace;
}

bool isView(ZrDbObjectId id);
bool knowsView(ZrDbObjectId ties, ZrDbObjectId view); // it measures through that one

// What lies on a sheet was put there through the view as it was, or the one that is gone.
zr::MeasuredSpace spaceBefore(zr::MeasuredSpace space, const ZrDbDimAssoc& ties, const OldStates& before);
// On the sheet. Nothing: the one through which it measures shows the same there.
std::optional<ZrGeMatrix3d> wayOfView(ZrDbObjectId ties, const ChangedObjects& changed,
                                      const OldStates& before);

// They measure along the sheet, also where the view of a slanted wall was laid straight, or the plan was
// turned. Empty: neither was, or what they measure has changed as well.
ZrString toldThroughView(ZrDbObjectId ties, const ChangedObjects& changed, const OldStates& before);

void keepLostViews(ZrDbObjectId ties, const ChangedObjects& changed, const OldStates& before);
// It stays tied, and follows again once another view shows that there.
bool hasLostView(ZrDbObjectId ties, const ChangedObjects& changed);
