// Turns what pointer, tablet and keyboard report into events for the input engine. One a document.
#pragma once

#include "base/forward.h"
#include "commands/idevpkt.h"
#include "geometry/points.h"

// What happened. The event's value says where, or which item.
namespace InputEventCode
{
inline constexpr int Character = 2;
inline constexpr int Pick = 3;
inline constexpr int MenuKey = 4;
inline constexpr int Sample = 5;
inline constexpr int TabletMenu = 7; // to 10: tablet areas 1 to 4
inline constexpr int ReleasePick = 12;
inline constexpr int MenuPick = 13;
inline constexpr int PaperPick = 14; // over paper, outside the current viewport
inline constexpr int PaperSample = 15;
inline constexpr int TabletButton = 16;  // to 19, by modifiers
inline constexpr int PointerButton = 20; // to 23
inline constexpr int MotionSample = 24;
inline constexpr int ContextMenu = 25;
inline constexpr int Flushed = 26;
inline constexpr int Modeless = 27;
} // namespace InputEventCode

class CDig
{
public:
    CDig();
    void init();

    // Waits for an event. Mode −1: a sample when something is dragged.
    int digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input);

    void ptrack(upacket* packet, int level); // 1: snapped, 2: ortho too
    void strack(upacket* packet);            // cursor and coordinates
    void raise(int device);
    void lower(int device);
    short mhlreq(int level, int item);
    int menuchk(int* x, int* y, int mode);
    int digpass(int on);
    void digscale();
    void digtsc(int x, int y, int* screenX, int* screenY) const;

    int x() const { return m_x; }
    int y() const { return m_y; }

private:
    struct Pass;

    int m_x = 0; // the crosshair, in pixels from the lower left corner of the view
    int m_y = 0;
    int m_valueX = 0; // of the event
    int m_valueY = 0;
    int m_tabletX = 0;
    int m_tabletY = 0;
    int m_code = 0;
    int m_rawX = 0;
    int m_rawY = 0;
    int m_scaleX = 0;
    int m_scaleY = 0;
    bool m_keyboardCursor = false;
    short m_highlights[3] = {-1, -1, -1}; // pointer, then keyboard
    short m_highlightCount = 3;
    short m_highlighted = -1;
    short m_candidate = -1;
    int m_device = DeviceKind::None;
    bool m_overPaper = false;
    bool m_passThrough = false;
    idevpkt m_packet;
    int m_lastDevice = DeviceKind::Key;
    bool m_choosesMenu = false;
    int m_step = 1;

    bool dodig(upacket* packet);
    bool dopen(upacket* packet);
    bool docons(upacket* packet);
    bool giact(upacket* packet);
    bool buttonEvent(int firstCode);
    bool dig_select(bool menuItem);
    bool cursorKey(upacket* packet, int key);
    void moveCrosshair(upacket* packet, int key);
};

// The same on the digitiser of the current document.
int digin(upacket* packet, int* x, int* y, int mode, CZrCoreInput* input = nullptr);
void ptrack(upacket* packet, int level);
short mhlreq(int level, int item);
int menuchk(int* x, int* y, int mode);
int digpass(int on);
void digscale();
void digtsc(int x, int y, int* screenX, int* screenY);

bool togchar(int key, int* code);
bool unused_key(int key, int* out);
void set_auxbits(upacket* packet, const idevpkt* event);
void wipe_auxbits(upacket* packet);

ZrGePoint3d getTentativePointInUcs(upacket* packet);
void applyDynInputConstraints();
int cvtatl(int x, int y, double* point); // from the tablet to the current UCS; −1: cannot be mapped
int dgintma(int x, int y, int* cell);    // the tablet's menu area; 0: none
void orpnts(double* xs, double* ys, int count, double baseX, double baseY, double angle);

void dginit();
void dginitSecondary();
void freeio();
