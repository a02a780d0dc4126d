/*
 * Passes calls made under short names on to the functions that do the work, with the arguments
 * unchanged and whatever they return handed straight back. Nothing is checked or remembered here,
 * so preconditions, failures and side effects are those of the function called. A change of
 * behaviour belongs there, where callers of either name get it.
 */
#include "modules/views/old_names.h"

// The plane goes on by reference and isn't const, so applyUcs can write to the caller's own
// object.
int apply_cs(ZrDbUcsPlane& plane, int follow, int deferIfLocked, bool notify)
{
    return applyUcs(plane, follow, deferIfLocked, notify);
}

void ini_prcs()
{
    forgetPreviousUcs();
}

void ini_newcs()
{
    rememberUcs();
}

void popgenlist()
{
    popGenerationList();
}

void pushgenlist()
{
    pushGenerationList();
}

void setgenlist()
{
    setGenerationList();
}

// Overload for a list the caller has put together; the one without arguments leaves the choice to
// setGenerationList().
void setgenlist(const std::vector<ZrViewport*>& viewports)
{
    setGenerationList(viewports);
}

ZrViewport* addvport(ZrDbObjectId entity)
{
    return addFloatingViewport(entity);
}

void putvplist()
{
    keepViewsOfViewports();
}

bool loadvports()
{
    return loadViewports();
}

bool getvports()
{
    return loadViewportsOfLayout();
}

void vportsynch()
{
    placeViewports();
}

bool to_mspace()
{
    return enterModel();
}

bool to_pspace()
{
    return enterSheetOfLayout();
}

void chg_space()
{
    followSpace();
}

ZrViewport* addwind()
{
    return appendTile();
}

void delwinds(const wchar_t* name)
{
    deleteTiles(name);
}

bool getwinds(const wchar_t* name, bool verbose)
{
    return loadTiles(name, verbose);
}

bool trackwind(int x, int y, bool isPress)
{
    return trackTiles(x, y, isPress);
}

void estcs(bool quiet)
{
    establishUcs(quiet);
}

bool iscsworld()
{
    return isUcsWorld();
}

void savecs(ZrDbUcsPlane& saved)
{
    keepUcs(saved);
}

void restcs(const ZrDbUcsPlane& saved)
{
    putUcsBack(saved);
}

void worldcs()
{
    useWorldUcs();
}

bool cvltp(const double* point, int* x, int* y)
{
    return localToPixel(point, x, y);
}

bool cvptl(int x, int y, double* point)
{
    return pixelToLocal(x, y, point);
}

bool cvutd(double* point)
{
    return userToDisplay(point);
}

void uwindorder(short flags)
{
    keepTileOrderForUndo(flags);
}

void uwindcfg(short mode)
{
    keepTilesForUndo(mode);
}

// The pointer goes on as it is, without a test for null.
void uview(const pview* view)
{
    keepViewForUndo(view);
}
