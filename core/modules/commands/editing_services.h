// The block editor, hot grips and copying as other modules steer them.
#pragma once

#include "application/block_editor_state.h"
#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrCmColor;
class ZrDbFullSubentPath;

void zredSetBlockEditMode(unsigned mode);

// Its colours for objects that are fully, partly, not or wrongly constrained, 0 to 3. Layers and blocks have
// no say in them.
Zorv::ErrorStatus zredSetBeditConstraintColor(unsigned which, const ZrCmColor& colour);
Zorv::ErrorStatus zredGetBeditConstraintColor(unsigned which, ZrCmColor& colour);

// Grips. What was hot before a change is made hot again after it.
int zredGetHotGrips(const ZrDbEntity* entity, ZrArray<ZrDbFullSubentPath>& grips);
int zredSetHotGrips(const ZrDbEntity* entity, const ZrArray<ZrDbFullSubentPath>& grips);
void zrediRecordPickfirstHotgrips(ZrArray<ZrDbFullSubentPath>& grips);
void zrediReheatPickfirstHotgrips(const ZrArray<ZrDbFullSubentPath>& grips);
void zrediShowGrips(ZrDbObjectId entity);
void zrediHideGrips(ZrDbObjectId entity);
void zredGetGravitySize(int& x, int& y); // how near the pointer has to come to one, in pixels

// Dimensions of the current document leave the end of a copy to whoever copies.
bool zrediGetDimSkipEndDeepClone();
void zrediSetDimSkipEndDeepClone(bool skip);

bool zrdbIsInHatchContourCalculation(const ZrDbDatabase* database); // it holds objects that will go again
bool zredIsTableStyleStandardName(const wchar_t* name);
Zorv::ErrorStatus zredGetLastGroupName(ZrString& name); // as the user gave it at a selection; eNull: none

const wchar_t* zredTableStyleStandardName();
std::vector<int> get_hot_grip_indices(ZrDbObjectId entity); // as the object counts them; not of its parts
void zredUnZapDrginsert(int kind); // DRGINSERT (0) or XDRGINSERT (1) is wanted once more
bool zredPasteItem();              // as PASTECLIP does. False: there was nothing, or the user cancelled
