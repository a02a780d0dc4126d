// Viewports and coordinate systems under the short names that older modules know. What each does stands where
// it is now.
#pragma once

#include "viewports/current_ucs.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/view_setup.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_records.h"

// Pass a plane that may be changed: it isn't taken as const.
int apply_cs(ZrDbUcsPlane& plane, int follow, int deferIfLocked, bool notify);
void ini_prcs();
void ini_newcs();

void popgenlist();
void pushgenlist();
void setgenlist();
// Takes the viewports from the caller, while the form without arguments takes none.
void setgenlist(const std::vector<ZrViewport*>& viewports);

ZrViewport* addvport(ZrDbObjectId entity);
void putvplist();
bool loadvports();
bool getvports();
void vportsynch();

bool to_mspace();
bool to_pspace();
void chg_space();

ZrViewport* addwind();
void delwinds(const wchar_t* name);
bool getwinds(const wchar_t* name, bool verbose);
bool trackwind(int x, int y, bool isPress);

void estcs(bool quiet);
bool iscsworld();
// The caller provides the storage: savecs gets a plane to fill, and restcs later takes that plane
// without changing it.
void savecs(ZrDbUcsPlane& saved);
void restcs(const ZrDbUcsPlane& saved);
void worldcs();

// The pixel comes back through x and y; cvptl goes the opposite way and writes to point.
bool cvltp(const double* point, int* x, int* y);
bool cvptl(int x, int y, double* point);
// One array serves as both input and output, so keep a copy if the old coordinates are still
// needed.
bool cvutd(double* point);

void uwindorder(short flags);
void uwindcfg(short mode);
void uview(const pview* view);
