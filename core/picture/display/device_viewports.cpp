// Viewports of the drawing and their places on the device.
#include <algorithm>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "display/drag_picture.h"
#include "display/private/display_members.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "regeneration/plot_queries.h"
#include "settings/preference_block.h"
#include "transients/transient_modes.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
// Null until setDragPictureFinder is called; until then DragSetAside does nothing.
DragPicture* (*findDragPicture)() = nullptr;

constexpr int kWholeIndex = 0; // what is seen where no viewport is
constexpr int kSheetNumber = 1;

// What is drawn for a moment, without an object behind it.
constexpr DrawingMode kAnonymousModes[] = {kImageMode, kRenderMode, kHighlightStrokeMode, kFirstContrastMode,
                                           kStrokeMode};

// Programs leave them to whoever clears the window; kept ones would return with the next picture.
void eraseAnonymousTransients(const ZrGiTransientManager::Viewports& viewports)
{
    // Without a manager nothing is erased. A mode that cannot be mapped is skipped, so mode and
    // order are read only after the mapping has filled them.
    ZrGiTransientManagerImp* const transients = currentTransients();
    ZrGiTransientDrawingMode mode;
    int order = 0;
    for (const DrawingMode shown : kAnonymousModes)
        if (transients && MapVrelModeToZrGiDrawingMode(shown, mode, order))
            transients->eraseTransients(mode, order, viewports);
}

// As users want it on paper, and so on the screen.
bool sheetLiesOver()
{
    // When the layout cannot be opened, the sheet's objects count as lying over the viewports.
    const ZrDbObjectPointer<ZrDbLayout> layout(
        ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId()));
    return !layout || layout->drawViewportsFirst();
}

// Drag graphics stand on the screen again when the drawing below them has changed.
class DragSetAside
{
public:
    // Looked up once and kept, so that dragpop goes to the same picture as dragpush, even if the
    // finder would answer differently by then.
    DragSetAside() : m_picture(findDragPicture ? findDragPicture() : nullptr)
    {
        if (m_picture)
            m_picture->dragpush();
    }
    ~DragSetAside()
    {
        if (m_picture)
            m_picture->dragpop();
    }
    // A copy would call dragpop a second time for one dragpush.
    DragSetAside(const DragSetAside&) = delete;
    DragSetAside& operator=(const DragSetAside&) = delete;

private:
    DragPicture* m_picture;
};
} // namespace

bool setDragPictureFinder(DragPicture* (*find)())
{
    findDragPicture = find;
    return true;
}

// Numbers of viewports on the device

void ZrDisplay::markIndex(int index, bool isUsed)
{
    // Indexes out of range are ignored, such as the -1 of a closed viewport.
    if (index >= 0 && index < Members::indexCount)
        m->usedIndexes[static_cast<std::size_t>(index)] = isUsed;
}

int ZrDisplay::nextIndex() const
{
    // Index 0 is the whole window and 1 the sheet, so the search starts at 2: with 2 and 3 taken
    // it gives 4. When none is free it gives 0, which winOpen takes as a reason not to open.
    constexpr int first = 2;
    const auto found = std::find(m->usedIndexes.begin() + first, m->usedIndexes.end(), false);
    return found == m->usedIndexes.end() ? 0 : static_cast<int>(found - m->usedIndexes.begin());
}

int ZrDisplay::highestIndex() const
{
    // Starts below kSheetIndex, so the second place of the sheet is not counted. The answer is at
    // least 1, even when no other viewport is open.
    for (int index = kSheetIndex - 1; index > 1; --index)
        if (m->usedIndexes[static_cast<std::size_t>(index)])
            return index;
    return 1;
}

int ZrDisplay::getIndexFromVpNumber(int number) const
{
    // Window numbers up to 1 are their own indexes. Higher ones may differ from the index, as
    // winOpen can give out any free one, so the viewport is looked up, the current one first. A
    // number that no viewport has comes back unchanged; a closed viewport gives its -1.
    if (number <= kSheetNumber)
        return number;
    const ZrViewport* const current = GetCurVP();
    const ZrViewport* const viewport =
        current && current->windowNumber() == number ? current : findvport(number);
    return viewport ? viewport->index() : number;
}

// Opening and closing

void ZrDisplay::winOpen(ZrViewport& viewport)
{
    const int number = viewport.windowNumber();
    const bool takesFreeIndex = number > kSheetNumber && prefs().LAYOUTREGENCTL != 0;
    // An index that the viewport already has is kept. Otherwise window number 5 takes the lowest
    // free index, perhaps 2, if LAYOUTREGENCTL is not 0, and index 5 if it is.
    const int index = viewport.index() >= 0 ? viewport.index() : takesFreeIndex ? nextIndex() : number;
    if (index < 1)
        return; // all are taken: it stays dark
    markIndex(index, true);
    viewport.setIndex(index);
    int left, bottom, right, top;
    viewport.windowBounds(left, bottom, right, top);
    Vrel::OpenViewport(index, left, bottom, right, top);
    if (isTileModeOn())
        return;
    if (number == kSheetNumber) {
        // The paper lies below all, also below a viewport that was opened before: one comes back into that
        // first.
        Vrel::OpenViewport(kSheetIndex, left, bottom, right, top);
        // The paper goes directly above the whole window. If the sheet's objects do not lie over
        // the viewports, index 1 follows right above the paper, and other viewports are then put
        // above index 1.
        Vrel::SetViewportDraworder(kSheetIndex, kWholeIndex, kAbove);
        if (!sheetLiesOver())
            Vrel::SetViewportDraworder(kSheetNumber, kSheetIndex, kAbove);
    } else {
        Vrel::SetViewportDraworder(index, kSheetNumber, sheetLiesOver() ? kBelow : kAbove);
    }
    UpdateViewportBackgroundColor(viewport);
}

void ZrDisplay::stackOnSheet(const std::vector<ZrViewport*>& fromBelow)
{
    // If the sheet's objects lie over the viewports, the stack begins on the paper and stays under
    // index 1; otherwise it begins on index 1 itself. Each viewport then becomes the base of the
    // next: indexes 4 and 2 end with 4 above the start and 2 above 4. Closed ones are skipped and
    // never serve as a base.
    int below = sheetLiesOver() ? kSheetIndex : kSheetNumber;
    for (const ZrViewport* const each : fromBelow)
        if (each->index() >= 1) {
            Vrel::SetViewportDraworder(each->index(), below, kAbove);
            below = each->index();
        }
}

void ZrDisplay::winReopen(ZrViewport& viewport)
{
    int left, bottom, right, top;
    viewport.windowBounds(left, bottom, right, top);
    SetViewportScreenBounds(viewport.windowNumber(), left, bottom, right, top);
}

void ZrDisplay::winUpdate(ZrViewport& viewport)
{
    if (viewport.index() < 1)
        return;
    const auto [x1, y1, x2, y2] = viewport.logicalView();
    SetViewportLogicalView(viewport.windowNumber(), x1, y1, x2, y2);
    // The sheet takes its lineweight scale from the layout's plot settings. Other viewports matter
    // only when current, because recomputeLineweightScale reads GetCurVP() and not the viewport
    // given here.
    if (!isTileModeOn() && viewport.isPaperspace())
        updateLineweightTransform(*this, viewport);
    else if (&viewport == GetCurVP())
        recomputeLineweightScale();
    // The device is up to date by now; only the notices are left out when plotting or before the
    // editor is ready.
    const ZrEditorImp* const editor = zredGetEditorImp();
    if (drawsForPlotter || !editor || !editor->isEditorReady()) // nobody looks at it
        return;
    zredSendViewChanged();
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::ViewFinalChange);
}

void ZrDisplay::winClose(bool destroy3d, bool keepAnonymous)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || viewport->index() < 1)
        return;
    // Reactors hear of it first, while the viewport still has its index and graphics. The index is
    // needed for all that follows, so it is given up last.
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportBeginClose, viewport);
    if (destroy3d)
        viewport->destroyZrGsView();
    if (!keepAnonymous)
        RemoveAnonymousGraphics(*viewport);
    removeDrawingGraphics(*viewport);
    Vrel::CloseViewport(viewport->index());
    if (viewport->windowNumber() == kSheetNumber)
        Vrel::CloseViewport(kSheetIndex);
    markIndex(viewport->index(), false);
    // With -1, winOpen chooses an index anew, and the methods that test for an index below 1 leave
    // the viewport alone.
    viewport->setIndex(-1);
}

void ZrDisplay::winPort(bool)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    // Has to come before winUpdate, which passes the logical view on as it finds it.
    viewport->RecomputeVP();
    winUpdate(*viewport);
}

int ZrDisplay::winRedraw(int x1, int y1, int x2, int y2)
{
    Vrel::RedrawScreenBounded(x1, y1, x2, y2);
    return 0;
}

// By window number. The sheet of a layout has two places.

void ZrDisplay::SetViewportScreenBounds(int number, int x1, int y1, int x2, int y2)
{
    Vrel::SetViewportScreenBounds(getIndexFromVpNumber(number), x1, y1, x2, y2);
    // Window number 1 stands for index 1 and kSheetIndex. If just one of them were moved, the
    // paper and what is drawn on it would part; the methods below keep the two together in the
    // same way.
    if (number == kSheetNumber)
        Vrel::SetViewportScreenBounds(kSheetIndex, x1, y1, x2, y2);
}

void ZrDisplay::SetViewportLogicalView(int number, int x1, int y1, int x2, int y2)
{
    Vrel::SetViewportLogicalView(getIndexFromVpNumber(number), x1, y1, x2, y2);
    if (number == kSheetNumber)
        Vrel::SetViewportLogicalView(kSheetIndex, x1, y1, x2, y2);
}

void ZrDisplay::HideViewport(int number)
{
    Vrel::HideViewport(getIndexFromVpNumber(number));
    if (number == kSheetNumber)
        Vrel::HideViewport(kSheetIndex);
}

void ZrDisplay::ShowViewport(int number)
{
    Vrel::ShowViewport(getIndexFromVpNumber(number));
    if (number == kSheetNumber)
        Vrel::ShowViewport(kSheetIndex);
}

bool ZrDisplay::IsViewportVisible(int number) const
{
    // One place is enough to ask, even for the sheet, as HideViewport and ShowViewport change both
    // of its places together.
    return Vrel::IsViewportVisible(getIndexFromVpNumber(number));
}

void ZrDisplay::SetViewportClipRegion(int number, int loops, const int* counts, const float* xyz)
{
    Vrel::SetViewportClipRegion(getIndexFromVpNumber(number), loops, counts, xyz);
    if (number == kSheetNumber)
        Vrel::SetViewportClipRegion(kSheetIndex, loops, counts, xyz);
}

void ZrDisplay::RemoveViewportClipRegion(int number)
{
    Vrel::RemoveViewportClipRegion(getIndexFromVpNumber(number));
    if (number == kSheetNumber)
        Vrel::RemoveViewportClipRegion(kSheetIndex);
}

// Clearing

void ZrDisplay::clearCurWindow()
{
    // Made first and so destroyed last: the drag graphics come back after the clearing, also on
    // the early return below.
    const DragSetAside drag;
    statusLineChanges(StatusLinePart::Coordinates);
    statusLineChanges(StatusLinePart::UsersLineAlsoUnchanged);
    if (m->keepsAnonymousGraphics)
        return;
    ZrViewport* const viewport = GetCurVP();
    // With several viewports only the current one is cleared; with one or none the whole display
    // is.
    if (viewport && zredNumberOfViewports() > 1)
        RemoveAnonymousGraphics(*viewport);
    else
        RemoveAnonymousGraphics();
}

void ZrDisplay::clearAllWindows()
{
    const DragSetAside drag;
    statusLineChanges(StatusLinePart::Coordinates);
    statusLineChanges(StatusLinePart::UsersLineAlsoUnchanged);
    if (!m->keepsAnonymousGraphics)
        RemoveAnonymousGraphics();
}

void ZrDisplay::maintainAnonymousGraphicsOnClear(bool maintain)
{
    // Stays in force until the next call. It holds back only the two clearing methods; winClose
    // and direct calls of RemoveAnonymousGraphics remove the graphics all the same.
    m->keepsAnonymousGraphics = maintain;
}

void ZrDisplay::RemoveAnonymousGraphics()
{
    // The transients belong to the current drawing, so a display that is not the current one must
    // not erase them. The graphics on its own device are removed in either case.
    if (curDisplay() == this)
        eraseAnonymousTransients({});
    for (const DrawingMode mode : kAnonymousModes)
        Vrel::RemoveGraphics(mode);
}

void ZrDisplay::RemoveAnonymousGraphics(ZrViewport& viewport)
{
    // Transients are addressed by window number, the device by index; the two may differ for the
    // same viewport.
    if (curDisplay() == this)
        eraseAnonymousTransients({viewport.windowNumber()});
    // A viewport without an open index, -1 or 0, is treated as index 1.
    for (const DrawingMode mode : kAnonymousModes)
        Vrel::RemoveGraphics(std::max(viewport.index(), 1), mode);
}

void ZrDisplay::removeDrawingGraphics(ZrViewport& viewport)
{
    // Takes away only what is drawn in kMainMode; anonymous graphics are left to
    // RemoveAnonymousGraphics.
    if (viewport.index() >= 1)
        Vrel::RemoveGraphics(viewport.index(), kMainMode);
}

int ZrDisplay::IdentifyPoint(int* x, int* y)
{
    constexpr int inCurrentViewport = -1, aboveDrawingArea = -2, elsewhere = -6;
    // At a height of 600, y = 600 already counts as above the drawing area, and the cursor is not
    // moved. Below the lower edge the point is pulled back instead: y = -3 becomes 0, also for the
    // caller, as y is written through the pointer.
    if (*y >= height())
        return aboveDrawingArea;
    *y = std::max(*y, 0);
    Vrel::setCursorLocation(*x, *y);
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->PointInViewport(*x, *y) ? inCurrentViewport : elsewhere;
}
