// The screen menu as pointer and keyboard see it: one item is lit, and can be chosen.
#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "cursor/ZrCursor.h"
#include "display/ZrDisplay.h"
#include "throat/menus.h"
#include "variables/system_variables.h"

// Each level keeps its own request, and the highest level that names an item wins; the pointer's
// is used when none above it does. A level outside the range withdraws all requests at once. The
// answer is the level that was in force before the call.
int CDig::mhlreq(int level, int item)
{
    const int before = m_menuLevel;
    if (level < PointerLevel || level > ScreenMenuLevel) {
        std::fill(std::begin(m_menuRequests), std::end(m_menuRequests), noItem);
        m_menuLevel = ScreenMenuLevel;
        m_menuItem = noItem;
        return before;
    }
    m_menuRequests[level - 1] = item;
    m_menuLevel = ScreenMenuLevel;
    // A negative request counts as none. The search stops at PointerLevel even if that names no
    // item either.
    while (m_menuLevel > PointerLevel && m_menuRequests[m_menuLevel - 1] < 0)
        --m_menuLevel;
    m_menuItem = m_menuRequests[m_menuLevel - 1];
    ZrApScreenMenuImp& menu = *ZrApScreenMenuImp::current();
    // max brings whatever lies below noItem up to it, as menuchk hands on each negative answer of
    // IdentifyPoint.
    if (m_menuItem < menu.itemCount())
        menu.highlightButtonAt(std::max(m_menuItem, noItem));
    return before;
}

int CDig::menuchk(int* x, int* y, int mode)
{
    constexpr int inDrawing = -1, elsewhere = -2, lightsUpOnly = 2;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (getSysVarInt(L"TABMODE") || !display)
        return inDrawing;
    const int area = display->IdentifyPoint(x, y);
    mhlreq(PointerLevel, area);
    if (area < 0)
        return area == inDrawing ? inDrawing : elsewhere;
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
    if (mode == lightsUpOnly)
        return elsewhere;
    mhlreq(NoLevel, noItem);
    return area;
}

// After the last item comes the first one.
void CDig::lightNextItem(int way)
{
    const int count = ZrApScreenMenuImp::current()->itemCount();
    if (count > 0)
        mhlreq(ScreenMenuLevel, (std::max(m_menuItem, 0) + way + count) % count);
}

CDig::Outcome CDig::chooseByKey()
{
    // Item and level must be read before mhlreq, which resets both.
    const int item = m_menuItem;
    const int code = m_menuLevel == MenuBarLevel ? InputEventCode::MenuPick : InputEventCode::MenuKey;
    m_keysChooseInMenu = false;
    mhlreq(NoLevel, noItem);
    return finish(code, item, 0);
}

int menuchk(int* x, int* y, int mode)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<CDig>().menuchk(x, y, mode) : -1;
}

int mhlreq(int level, int item)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<CDig>().mhlreq(level, item) : 0;
}
