// Turns what pointer, tablet and keyboard report into events for the input engine. One a document.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "requests/idevpkt.h"
#include "runtime/ZrPoint.h"

// What happened. The event's value says where, or which item.
namespace InputEventCode
{
inline constexpr int None = 0;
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

struct DocumentInput;

class CDig
{
public:
    // Waits for an event. Mode −1: a sample when something is dragged.
    // Keys that edit the line change `line`, too.
    int digin(upacket* packet, int* x, int* y, int mode, ZrString* line);

    void ptrack(upacket* packet, int level); // the drawing point: 1 snapped, 2 with ortho too
    void strack(upacket* packet);            // the cursor and its coordinates
    bool digpass(bool on);    // tablet coordinates instead of those of the drawing; the old value
    void readAllKeys(bool on) // also those that switch drafting aids and move the crosshair
    {
        m_readsAllKeys = on;
    }

    // A position on the tablet's part that stands for the screen, in pixels of the drawing window.
    void digtsc(int x, int y, int* sx, int* sy) const;
    // What is under a pixel: an item of the screen menu, −1 the drawing area, −2 all else. With a move (2)
    // the item only lights up.
    int menuchk(int* x, int* y, int mode);
    // Asks for a menu item to light up: for the pointer (1), or for the keyboard in the menu bar (2) and in
    // the screen menu (3), which goes first. Level 0 forgets all. Answers the level that went first before.
    int mhlreq(int level, int item);

    int x() const { return m_x; } // the crosshair, in pixels from the lower left corner of the view
    int y() const { return m_y; }

private:
    enum class Outcome { Event, Movement, Nothing };
    enum MenuLevel { NoLevel = 0, PointerLevel = 1, MenuBarLevel = 2, ScreenMenuLevel = 3 };
    static constexpr int noItem = -1;

    int m_x = 0;
    int m_y = 0;
    ZrPoint<int> m_pointer{-1, -1}; // where the mouse was seen last
    int m_code = InputEventCode::None;
    int m_valueX = 0; // of the event
    int m_valueY = 0;
    bool m_passThrough = false;
    bool m_readsAllKeys = false;
    bool m_isOnSheet = false;        // beside the current window of a layout
    bool m_keysMoveCursor = false;   // Enter picks at the crosshair
    bool m_keysChooseInMenu = false; // Enter takes the item that is lit
    int m_keyStep = 1;               // of the crosshair: nudges, or snap steps
    int m_menuRequests[3] = {noItem, noItem, noItem};
    int m_menuLevel = ScreenMenuLevel; // whose request counts
    int m_menuItem = noItem;
    int m_tabletX = 0; // where its puck was seen last
    int m_tabletY = 0;
    bool m_hasToggledPart = false; // a button has; its release means nothing
    idevpkt m_event;

    Outcome interpret(upacket* packet);
    Outcome pointerEvent(upacket* packet);
    Outcome tabletEvent(upacket* packet);
    Outcome tabletPoint(upacket* packet);
    Outcome areaEvent(upacket* packet);
    Outcome moveOnSheet(upacket* packet);
    Outcome keyEvent(upacket* packet);
    Outcome plainKey(int cursorKey);
    Outcome cursorKeyEvent(upacket* packet, int cursorKey);
    Outcome moveByKey(upacket* packet, int right, int up);
    Outcome chooseByKey();
    void lightNextItem(int way);
    Outcome buttonEvent(int firstCode);
    Outcome finish(int code, int x, int y);
    bool asksForContextMenu() const;
    void takeOver(int device);
    void release(); // nobody moves the crosshair
    void samplePoint(upacket* packet, int mode, Outcome& outcome);
    void showToWatchers(upacket* packet);
    static void snapToAids(upacket* packet, double* point);
    void track(DocumentInput& input, upacket* packet, int level);
    void trackOrtho(DocumentInput& input, upacket* packet);
};

// The same on the digitiser of the current document.
int digin(upacket* packet, int* x, int* y, int mode, ZrString* line = nullptr);
void ptrack(upacket* packet, int level);
int digpass(int on);
void digtsc(int x, int y, int* sx, int* sy);
int menuchk(int* x, int* y, int mode);
int mhlreq(int level, int item);

bool togchar(int key, int* code);    // a key that switches a drafting aid: the character for it
bool unused_key(int key, int* code); // spare keys
void set_auxbits(upacket* packet, const idevpkt* event);
void wipe_auxbits(upacket* packet);

ZrGePoint3d getTentativePointInUcs(upacket* packet); // that the pointer stands for now
void applyDynInputConstraints();

// The tablet.
int cvtatl(int x, int y, double* point); // to the current UCS; −1: this place cannot be mapped
int dgintma(int x, int y, int* cell);    // the menu area there, 1 to 4; 0: none

extern short havedig;  // a tablet answers: 0 none. Without one its events may still come from a program
extern bool digsample; // the last event came from the tablet
void dginit();         // at the start, and when devices are started anew
void dginitSecondary();
void re_init_digitizer(); // as the settings say now
