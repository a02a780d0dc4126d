// Named views for a dialog of the host, and for -VIEW. Records are open for writing.
#pragma once

#include "base/forward.h"
#include "database/ZrDbUcsPlane.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbViewTableRecord;

namespace ZrViewMgrDlg
{
bool restoreView(const wchar_t* name); // its small picture is made anew
bool setIsoView(const ZrGeVector3d& direction);
bool setOrthoView(ZrDb::OrthographicView side);
bool getCurrentViewName(ZrString& name);
// Under which programs file new views of a drawing. False: there is no drawing.
bool zrdbDefaultViewCategory(const ZrDbDatabase* drawing, ZrString& category);
bool updateFromViewport(ZrDbViewTableRecord* view);
void saveViewLayerState(ZrDbViewTableRecord& view); // as layers are now
void dropViewLayerState(ZrDbViewTableRecord& view);
// The user sees the view with its surroundings and picks windows until he takes one with Enter. False: it
// can't be done.
bool editViewBoundaries(ZrDbViewTableRecord* view);
} // namespace ZrViewMgrDlg
