// The viewports of a layout: the sheet, which is the drawing's first viewport, and those that lie on it and
// show the model. Each is an entity of the sheet, too.
#pragma once

#include <vector>

#include "base/forward.h"
#include "database/ZrDbObject.h"

bool loadViewports();         // of the space that the drawing is in; false: one new viewport shows it
void storeViewports();        // what the user sees of that space goes into the drawing
bool loadViewportsOfLayout(); // of the layout in use
void keepViewsOfViewports();  // what they show goes back to their entities
// Who shows viewports in another way for a while exchanges their views for that moment. Called twice: before
// and after.
void exchangeViewsWhileKept(void (*exchange)());

void keepFloatingViewport(const ZrViewport& viewport); // one of them
void keepChangedViews(); // those that don't show any more what their entities tell lists, programs and undo

struct DisplayRect;
void fitStoredSheet(ZrDbObjectId layout, const DisplayRect& paper); // who turns to it finds the whole paper

struct TileArea;
TileArea usableSheet();  // with room round it for a frame and what stands beside
TileArea printedSheet(); // up to its margins, so that pages plotted 1:1 meet
ZrDbObjectId newSheetViewport(const TileArea& area,
                              ZrDbObjectId tile = {}); // shows the model as it was seen last
void makeFirstViewport();      // on a sheet that was never shown: it shows the model as it was seen last
void followViewportEntities(); // after users have moved, copied or erased some
// After the view of the sheet has changed: each finds its place, or goes from the screen.
void placeViewports();
// Faces are filled as fine as the screen shows them, and end where the window did.
bool hasOldFaces(const ZrViewport& viewport);

bool isSheetItself(const ZrDbObject* object); // the first viewport of a layout: it has no border
int countViewsOnSheets();
// Of the layout in use, also of a drawing that isn't shown.
ZrDbObjectIdArray viewportsOfLayout(const ZrDbDatabase* drawing = nullptr); // null: the current one
ZrDbObjectId vportEntityId(const ZrDbDatabase* drawing, int number);

ZrViewport* addFloatingViewport(ZrDbObjectId entity); // null: it is off, or there are too many
// While one lives, the layout shows all that are on: MAXACTVP is for the screen, and paper has room for more.
class EachViewportShown
{
public:
    EachViewportShown();
    ~EachViewportShown();
    EachViewportShown(const EachViewportShown&) = delete;
    EachViewportShown& operator=(const EachViewportShown&) = delete;

private:
    std::vector<ZrDbObjectId> m_added;
};
ZrViewport* findvport(ZrDbObjectId entity);
// The newest one, if the window doesn't show it, and still shows the same of the sheet. Null: it does.
ZrViewport* viewportMadeOutOfSight();
ZrDbObjectId zredGetCurViewportObjectId(); // null in model space
