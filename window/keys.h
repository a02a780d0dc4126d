// Keys of the toolkit as the core knows them.
#pragma once

#include "runtime/ZrString.h"

#include <QString>

class QKeyEvent;

struct SeatKey {
    int code = 0;          // 0: only the character counts
    wchar_t character = 0; // 0: what the key gives by itself
};

SeatKey seatKey(const QKeyEvent& event);
int modifierKey(int toolkitKey); // Shift, Ctrl, Alt; 0 for all others

// What a key does when no command runs: "COPYCLIP" for Ctrl+C. Null: nothing of its own.
const wchar_t* shortcutOf(const QKeyEvent& event);
QString keyFor(const ZrString& command); // "Ctrl+C" for "COPYCLIP"; empty: it has none
