// Keys as the drawing gets them: characters, drafting aids, and the crosshair moved from the keyboard.
#include "application/current_drawing.h"
#include "commandline/text_window.h"
#include "coordinates/CDig.h"
#include "requests/DocumentInput.h"
#include "snapping/grid_and_ortho.h"
#include "throat/CCmdThroat.h"
#include "throat/menus.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{

// What CCmdThroat::curskey makes of a key.
enum CursorKey {
    TextWindow = -1,
    Ordinary = 0,
    Insert = 2,
    Up = 3,
    Down = 4,
    Left = 5,
    Right = 6,
    PageUp = 7,
    PageDown = 8,
    End = 9,
    Choose = 15,
    Delete = 18
};

} // namespace

CDig::Outcome CDig::keyEvent(upacket* packet)
{
    const bool isEnd = m_event.key == L'\r' || m_event.key == L'\n' || m_event.key == L' ';
    const int key = m_keysMoveCursor && isEnd
                        ? Choose
                        : GetActiveCmdThroat()->curskey(static_cast<short>(std::min(m_event.key, 0x7FFFu)));
    if (m_readsAllKeys)
        return plainKey(key);
    int code = 0;
    if (key == Ordinary)
        return finish(InputEventCode::Character, static_cast<int>(m_event.key), 0);
    if (togchar(key, &code) || unused_key(key, &code))
        return finish(InputEventCode::Character, code, 0);
    return key > Ordinary && key <= Choose ? cursorKeyEvent(packet, key) : Outcome::Nothing;
}

// For a program that reads every key itself.
CDig::Outcome CDig::plainKey(int cursorKey)
{
    constexpr int rubout = 127;
    int code = static_cast<int>(m_event.key);
    if (cursorKey == TextWindow) {
        closeTextWindow();
        code = -1;
    } else if (cursorKey >= Up && cursorKey <= Right)
        code = -1 - cursorKey;
    else if (cursorKey == Delete)
        code = rubout;
    else
        togchar(cursorKey, &code);
    return finish(InputEventCode::Character, code, 0);
}

// With Ctrl held the cursor keys move the crosshair, and Enter picks there.
CDig::Outcome CDig::cursorKeyEvent(upacket* packet, int cursorKey)
{
    constexpr int farthest = 100;
    takeOver(DeviceKind::Key);
    m_keysMoveCursor = true;
    switch (cursorKey) {
    case Up:
    case Down:
        m_keysChooseInMenu = m_keysChooseInMenu || m_menuItem >= 0;
        if (m_keysChooseInMenu) {
            lightNextItem(cursorKey == Up ? -1 : 1);
            return Outcome::Nothing;
        }
        return moveByKey(packet, 0, cursorKey == Up ? 1 : -1);
    case Left:
    case Right:
        if (m_keysChooseInMenu) {
            lightNextItem(cursorKey == Left ? -1 : 1);
            return Outcome::Nothing;
        }
        return moveByKey(packet, cursorKey == Right ? 1 : -1, 0);
    case PageUp: m_keyStep = std::min(m_keyStep * 10, farthest); return Outcome::Nothing;
    case PageDown: m_keyStep = std::max(m_keyStep / 10, 1); return Outcome::Nothing;
    case Insert:
        if (m_keysChooseInMenu)
            return chooseByKey();
        if (ZrApScreenMenuImp::current()->itemCount() > 0) {
            m_keysChooseInMenu = true;
            mhlreq(ScreenMenuLevel, std::max(m_menuItem, 0));
        }
        return Outcome::Nothing;
    case End: release(); return Outcome::Nothing;
    case Choose: return m_keysChooseInMenu ? chooseByKey() : finish(InputEventCode::Pick, m_x, m_y);
    default: return Outcome::Nothing;
    }
}

// By steps of the snap grid, or by a few pixels.
CDig::Outcome CDig::moveByKey(upacket* packet, int right, int up)
{
    constexpr int nudge = 3;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return Outcome::Nothing;
    double point[3];
    if (pixelToLocal(m_x, m_y, point) && stepOnGrid(point, right * m_keyStep, up * m_keyStep)) {
        localToPixel(point, &m_x, &m_y);
    } else {
        m_x += right * m_keyStep * nudge;
        m_y += up * m_keyStep * nudge;
    }
    int left, bottom, rightEdge, top;
    viewport->windowBounds(left, bottom, rightEdge, top);
    m_x = std::clamp(m_x, left, rightEdge);
    m_y = std::clamp(m_y, bottom, top);
    documentInput()->trackingLevel = 0;
    ptrack(packet, 1);
    strack(packet);
    return Outcome::Movement;
}

bool togchar(int key, int* code)
{
    static constexpr struct {
        int key;
        int code;
    } toggles[] = {{10, 2}, {11, 15}, {12, 7},   {13, 20}, {14, 4}, {16, 5},
                   {24, 6}, {25, 21}, {26, 151}, {27, 31}, {62, 25}};
    for (const auto& toggle : toggles) {
        if (toggle.key == key) {
            *code = toggle.code;
            return true;
        }
    }
    return false;
}

bool unused_key(int key, int* code)
{
    const bool isSpare = key == 19 || key == 21 || key == 23;
    if (isSpare)
        *code = key;
    return isSpare;
}
