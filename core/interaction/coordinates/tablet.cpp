// The tablet: which part of it is a menu, the screen, or the drawing that lies on it.
#include <algorithm>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "base/deferred_functions.h"
#include "coordinates/CDig.h"
#include "coordinates/tablet_state.h"
#include "cursor/ZrCursor.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "requests/DocumentInput.h"
#include "settings/configuration_sections.h"
#include "settings/small_services.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

int spawi = 0;
int spahi = 0;
short havedig = 0;
bool digsample = false;

void tabload()
{
    spawi = edcfgrec.screenRight - edcfgrec.screenLeft;
    spahi = edcfgrec.screenTop - edcfgrec.screenBottom;
}

namespace
{

// The rectangle of the tablet that stands for the screen.
struct ScreenPart {
    int left, bottom, width, height;

    // All four edges belong to the part. One without width or height holds nothing, not even its
    // own corner.
    bool holds(int x, int y) const
    {
        return width > 0 && height > 0 && x >= left && x <= left + width && y >= bottom &&
               y <= bottom + height;
    }
};

const UndoMemory recordMayBeUndone(edcfgrec);

ScreenPart fixedPart()
{
    // spawi and spahi are only derived from the record, so they are computed again before each use
    // here.
    tabload(); // the record may have been taken back
    return {edcfgrec.screenLeft, edcfgrec.screenBottom, spawi, spahi};
}

// The user lays it under the puck with a button, and takes it away again.
ScreenPart floatingPart{};

// True means that the button is used up and must not act as an ordinary one. Without a size for
// the part, its button stays ordinary.
bool togglesFloatingPart(int button, int x, int y)
{
    const int width = edcfgrec.floatingWidth, height = edcfgrec.floatingHeight;
    if (button != edcfgrec.floatingToggle || width <= 0 || height <= 0)
        return false;
    // A width other than 0 means that the part is laid out, so the second press takes it away.
    // Laid at (1000, 800) with 400 x 300, it begins at left 800, bottom 650.
    floatingPart =
        floatingPart.width ? ScreenPart{} : ScreenPart{x - width / 2, y - height / 2, width, height};
    return true;
}

// From the middle of the tablet's part to the middle of the window, and no farther than its edge.
int scaled(int place, int partSize, int scale, int size)
{
    // The product is formed in long long, so that large tablets don't overflow an int. For a part
    // of 1000, a window of 800 and scale 920, place 500 gives 400; place 1000 gives 460 + 400 =
    // 860, which is cut to 800, and place 0 gives -60, which is cut to 0.
    const long long fromMiddle = static_cast<long long>(place) - partSize / 2;
    return static_cast<int>(std::clamp(fromMiddle * scale / partSize + size / 2, 0LL, size + 0LL));
}

void toScreen(const ScreenPart& part, int& x, int& y)
{
    constexpr int percent = 115; // a little more than the window, so that its edges are easy to reach
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // Without a display or a size the coordinates stay as they came; this also keeps scaled from
    // dividing by zero.
    if (!display || part.width <= 0 || part.height <= 0)
        return;
    x = scaled(x - part.left, part.width, display->width() * percent / 100, display->width());
    y = scaled(y - part.bottom, part.height, display->height() * percent / 100, display->height());
}

} // namespace

// Sorts an event by where it happened. Buttons come first, then menu areas, then the drawing when
// TABMODE or m_passThrough says so, and last the part that stands for the screen. What lies in
// none of them is ignored.
CDig::Outcome CDig::tabletEvent(upacket* packet)
{
    if (asksForContextMenu())
        return finish(InputEventCode::ContextMenu, m_event.x, 0);
    if (m_event.code == PointerEvent::Button) {
        // A button event carries the button's number in m_event.x, not a place. The floating part
        // is therefore laid around the place that the last other event left in m_tabletX and
        // m_tabletY.
        m_hasToggledPart = togglesFloatingPart(m_event.x, m_tabletX, m_tabletY);
        return m_hasToggledPart ? Outcome::Nothing : buttonEvent(InputEventCode::TabletButton);
    }
    // The release that follows a toggling press is swallowed with it. exchange lets the flag last
    // for one event only.
    if (std::exchange(m_hasToggledPart, false) && m_event.code == PointerEvent::ButtonRelease)
        return Outcome::Nothing;
    m_tabletX = m_event.x;
    m_tabletY = m_event.y;
    int cell = 0;
    // Areas count from 1, so area 1 answers with TabletMenu itself and area 3 with TabletMenu + 2.
    // Events other than a pick only hide the cursor there.
    if (const int area = m_passThrough ? 0 : dgintma(m_event.x, m_event.y, &cell)) {
        if (ZrCursor* const cursor = currentCursor())
            cursor->clear();
        return m_event.code == PointerEvent::Pick ? finish(InputEventCode::TabletMenu - 1 + area, cell, 0)
                                                  : Outcome::Nothing;
    }
    if (m_passThrough || getSysVarInt(L"TABMODE"))
        return tabletPoint(packet);
    // Where both parts overlap, the floating one wins.
    const ScreenPart part = floatingPart.holds(m_event.x, m_event.y) ? floatingPart : fixedPart();
    if (!part.holds(m_event.x, m_event.y))
        return Outcome::Nothing;
    // From here on the event holds window coordinates instead of the tablet's, and areaEvent goes
    // on with those.
    toScreen(part, m_event.x, m_event.y);
    return areaEvent(packet);
}

// On the drawing that lies on the tablet.
CDig::Outcome CDig::tabletPoint(upacket* packet)
{
    if (m_event.code < PointerEvent::Move || m_event.code == PointerEvent::ContextMenu) {
        release();
        return Outcome::Nothing;
    }
    double point[3] = {static_cast<double>(m_event.x), static_cast<double>(m_event.y), 0};
    if (!m_passThrough) {
        // Nonzero means that the calibration gives no point for this place, so the event is
        // dropped with a beep.
        if (cvtatl(m_event.x, m_event.y, point)) {
            errbeep();
            return Outcome::Nothing;
        }
        // cvtatl answers in the user's system, but drawingPoint and localToPixel work with local
        // coordinates.
        cvutl(point, point);
        snapToAids(packet, point);
    }
    takeOver(DeviceKind::Tablet);
    DocumentInput& input = *documentInput();
    input.drawingPoint = {point[0], point[1], point[2]};
    input.pointerPoint = input.drawingPoint;
    // Level 1 tells CDig::track that the point is already there. Otherwise it would compute it
    // again from the pixel and lose the tablet's finer place.
    input.trackingLevel = 1;
    // The pixel only serves the cursor and the answers below; the exact point stays in the input.
    localToPixel(point, &m_x, &m_y);
    strack(packet);
    switch (m_event.code) {
    case PointerEvent::Move:
    case PointerEvent::PickRelease: return Outcome::Movement;
    case PointerEvent::ButtonRelease: return finish(InputEventCode::ReleasePick, m_x, m_y);
    default: return finish(InputEventCode::Pick, m_x, m_y);
    }
}

void pickOnTablet(int x, int y)
{
    // gtabcal and TABMODE refuse to work until this is set.
    edcfgrec.isPossible = 1;
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->stuffTablet(PointerEvent::Pick, x, y);
}

void CDig::digtsc(int x, int y, int* sx, int* sy) const
{
    // Only the fixed part counts here, even while a floating one is laid out.
    toScreen(fixedPart(), x, y);
    *sx = x;
    *sy = y;
}

// Answers the number of the first area that holds the place, counted from 1, so that 0 can mean
// none. cell is written only when an area is found.
int dgintma(int x, int y, int* cell)
{
    for (int i = 0; i < edcfgrec.areaCount; ++i) {
        const TabletMenuArea& area = edcfgrec.areas[i];
        if (x < area.left || x > area.right || y < area.bottom || y > area.top || area.rowHeight <= 0 ||
            area.columnWidth <= 0)
            continue;
        // Turns the distance from the origin into the area's own directions. For an area turned by
        // a quarter, with cosine 0 and sine 1, dx = 0 and dy = 50 give across = 50 and up = 0.
        const double dx = x - area.originX, dy = y - area.originY;
        const int across = static_cast<int>(dx * area.cosine + dy * area.sine);
        const int up = static_cast<int>(dy * area.cosine - dx * area.sine);
        if (across < 0 || across > area.width || up < 0 || up >= area.height - 1)
            continue;
        const int rows = area.height / area.rowHeight, columns = area.width / area.columnWidth;
        // Cells count from the top left, while up is measured from the bottom. With height 100,
        // rows of 25, width 200 and columns of 50, across 60 and up 30 give row 3 - 1 = 2 and cell
        // 2 * 4 + 1 = 9. max puts a strip left over above the last whole row into row 0.
        const int row = std::max(rows - 1 - up / area.rowHeight, 0);
        *cell = row * columns + across / area.columnWidth;
        return i + 1;
    }
    return 0;
}

void digtsc(int x, int y, int* sx, int* sy)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<CDig>().digtsc(x, y, sx, sy);
}

// Drivers for tablets of their makers don't exist here: who sends a tablet's events puts them into the
// throat.
void dginit()
{
    if (!pointingDevice.isExternal)
        dginitSecondary();
}

void dginitSecondary()
{
    havedig = 0;
    if (!flshellcmd)
        flshellcmd = fl_new();
    // Level 0 lies below the valid ones, so this withdraws all requests for the screen menu.
    mhlreq(0, 0);
}

void re_init_digitizer()
{
    loadedcfg();
    dginit();
    // Comes last because it computes from the record as it stands then.
    tabload();
}
