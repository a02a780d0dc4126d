// Selection sets of modules and of the running command.
#pragma once

#include <span>

#include "base/forward.h"
#include "database/ZrDbFullSubentPath.h"
#include "geometry/points.h"
#include "runtime/resbuf.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"
#include "scripting/selection_request.h"
#include "selected/SSet.h"
#include "selection/SSetLayerIndex.h"
#include "selection/ZrEntitySelector.h"

class ZrQueryEntity;

// Of the last command.
Zorv::ErrorStatus zredGetCurrentSelectionSet(ZrDbObjectIdArray& ids);
bool zredIdIsInCurrentSelectionSet(ZrDbObjectId id);
// The selected parts of one of its objects. eKeyNotFound: it isn't selected, noPartSelected: only as a whole.
inline constexpr auto noPartSelected = static_cast<Zorv::ErrorStatus>(550);
Zorv::ErrorStatus zredGetFullSubentPathsForCurrentSelection(ZrDbObjectId id,
                                                            ZrArray<ZrDbFullSubentPath>& paths);

// Asks the user. Whole objects have a path without a part; the number of objects.
int zredMakeSelectionSet(int flags, int rejectMask, ZrArray<ZrDbFullSubentPath>& paths,
                         const ZrEntitySelectorPrompts& prompts = {});

// For those who only have the service of the running selection.
Zorv::ErrorStatus zredGetSelectionServiceVportId(const ZrEdSelectionSetService* service, int index,
                                                 ZrDbObjectId& viewport);
bool zredGetFullSubentPathArray(const ZrEdSelectionSetService* service, bool ofAnswer, int index,
                                ZrArray<ZrDbFullSubentPath>& paths);
void zredSetIgnoredEntAndDuplicatedBlkCount(ZrEdSelectionSetService* service, int ignored, int duplicated);

int zredSSCopy(const zds_name* set, zds_name* copy);
// Parts of members. A member without any part left leaves the set.
int zredSSSubentAdd(const ZrDbFullSubentPath& path, const zds_name* set, zds_name* result);
int zredSSSubentDel(const ZrDbFullSubentPath& path, const zds_name* set);

// Asks for entities inside a block reference, see zrdbSsgetAtLevelInternal. The prompt isn't shown.
int zds_ssgetNested(const wchar_t* prompt, const ZrArray<ZrDbObjectId>& containers, int level,
                    ZrArray<ZrDbObjectId>& selected);
// Which parts of objects the running command lets the user pick (ZrDb::SubentType); none: all kinds.
int zredSSSetSubentTypes(std::span<const int> types);
int zredSSClearPrevious(); // nothing is "Previous" any more

// Both listeners of selection requests at once: to their keywords, and to what their prompts don't know. See
// zredSSSetKwordCallbackPtr. ListStatus::Normal.
int zdsi_kcabtes(SelectionCallback keywords, SelectionCallback others);
int zdsi_kcabteg(SelectionCallback* keywords, SelectionCallback* others);

// Moves, turns or scales every member, or none when one can't be.
int zredXformSS(const zds_name* set, const double matrix[4][4]);

int zredGetSelectionContext(); // of the current document

// Of what the last command and the user have selected.
int eidGetCurSelLayerIndex(SSetLayerIndex& index);

// The only class of picked objects that commands may take. Empty: any.
void zredSetPickFirstHandlerFilter(const ZrString& className);

// Picks one object and, of it, the parts between two points of the user's that its application selects.
// False: there are none, or a command runs.
bool zredSubSelect(const ZrDbObjectId& entity, const ZrGePoint3d& from, const ZrGePoint3d& to);

// All or, where one isn't valid, none.
int zredSSAddMultiple(std::span<const zds_name> entities, const zds_name* set, zds_name* result,
                      bool allowsDuplicates);
int zredSSDelMultiple(std::span<const zds_name> entities, const zds_name* set);

int zredSSSubentMemb(const ZrDbFullSubentPath& path, const zds_name* set);
int zredSSSubentLength(const zds_name* set, int index, int* length);
int zredSSSubentName(const zds_name* set, int index, int part, ZrDbFullSubentPath& path);
int zredSSSubentAddMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set, zds_name* result);
int zredSSSubentDelMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set);

int zredSSSubentNameX(resbuf** list, const zds_name* set, int index, int part, int flags = 0);

// By which marker the search selects the object that it looks at now, in place of the one it has met.
void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker);
