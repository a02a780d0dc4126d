/*
 * Translates the toolkit's key events into the codes and characters the core works with, and into
 * commands. seatKey() looks through the named keys, then the function keys, then the typed text,
 * and the first that fits decides. shortcutOf() and keyFor() read one table from opposite ends, so
 * the shortcut shown for a command is one that works.
 */
#include "window/keys.h"

#include "input/text_editing.h"
#include "pal/keyboard.h"
#include "pal/messages.h"

#include <QKeyEvent>

namespace
{

namespace Key = zr::Key;

// Several keys may share a code: both Enter keys do, and Tab with Backtab.
constexpr struct {
    int toolkit, code;
} keys[] = {{Qt::Key_Escape, Key::Escape}, {Qt::Key_Tab, Key::Tab},
            {Qt::Key_Backtab, Key::Tab},   {Qt::Key_Backspace, Key::Backspace},
            {Qt::Key_Return, Key::Enter},  {Qt::Key_Enter, Key::Enter},
            {Qt::Key_Insert, Key::Insert}, {Qt::Key_Delete, Key::Delete},
            {Qt::Key_Home, Key::Home},     {Qt::Key_End, Key::End},
            {Qt::Key_Left, Key::Left},     {Qt::Key_Up, Key::Up},
            {Qt::Key_Right, Key::Right},   {Qt::Key_Down, Key::Down},
            {Qt::Key_PageUp, Key::PageUp}, {Qt::Key_PageDown, Key::PageDown},
            {Qt::Key_Space, Key::Space}};

constexpr int control = Qt::ControlModifier, shift = Qt::ShiftModifier;

// Order matters where a command has two rows: keyFor() names the first, so PASTECLIP is shown with
// Ctrl+V, not Shift+Insert.
constexpr struct {
    int modifiers, key;
    const wchar_t* command;
} shortcuts[] = {{control, Qt::Key_C, L"COPYCLIP"},
                 {control, Qt::Key_X, L"CUTCLIP"},
                 {control, Qt::Key_V, L"PASTECLIP"},
                 {shift, Qt::Key_Insert, L"PASTECLIP"},
                 {control, Qt::Key_Z, L"U"},
                 {control, Qt::Key_Y, L"REDO"},
                 {control | shift, Qt::Key_Z, L"REDO"},
                 {control, Qt::Key_N, L"NEW"},
                 {control, Qt::Key_O, L"OPEN"},
                 {control, Qt::Key_S, L"QSAVE"},
                 {control | shift, Qt::Key_S, L"SAVEAS"},
                 {control, Qt::Key_P, L"PLOT"},
                 {control, Qt::Key_W, L"CLOSE"},
                 {control, Qt::Key_F4, L"CLOSE"},
                 {control, Qt::Key_Q, L"QUIT"},
                 {control, Qt::Key_A, L"SELECT"}};

// Many keypads have a comma there, which would part the coordinates of a point.
bool isDecimalKey(const QKeyEvent& event)
{
    // So 2,5 from such a keypad arrives as 2.5, while in a text being edited the comma stays one.
    return event.modifiers().testFlag(Qt::KeypadModifier) && event.text() == QLatin1String(",") &&
           !TextEditingScope::isActive();
}

} // namespace

// 0 for a key that is no modifier.
int modifierKey(int toolkitKey)
{
    switch (toolkitKey) {
    case Qt::Key_Shift: return Key::Shift;
    case Qt::Key_Control: return Key::Control;
    case Qt::Key_Alt: return Key::Alt;
    default: return 0;
    }
}

SeatKey seatKey(const QKeyEvent& event)
{
    const int key = event.key();
    // Before the text is looked at, since Space is printable and would otherwise pass for a typed
    // character.
    for (const auto& row : keys)
        if (row.toolkit == key)
            return {row.code};
    // Needs codes without gaps on both sides: F3 becomes Key::F1 + 2.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return {Key::F1 + key - Qt::Key_F1};
    const QString text = event.text();
    const bool isTyped = !text.isEmpty() && text[0].isPrint();
    // In this range the toolkit's codes equal the characters, so Ctrl+C is looked up as "C"; other
    // keys give 0.
    if (!isTyped) // with Ctrl held there is no text, but the core wants to know the key
        return {key > Qt::Key_Space && key <= Qt::Key_AsciiTilde
                    ? zr::Keyboard::keyFor(static_cast<wchar_t>(key))
                    : 0};
    // Just the first character counts if the event brings several.
    const wchar_t character = isDecimalKey(event) ? L'.' : text.toStdWString()[0];
    return {zr::Keyboard::keyFor(character), character};
}

const wchar_t* shortcutOf(const QKeyEvent& event)
{
    // Whether the key is on the keypad doesn't matter. Alt is kept although no row has it, so that
    // Ctrl+Alt+C isn't taken for COPYCLIP.
    const int held = event.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier);
    for (const auto& row : shortcuts)
        if (row.key == event.key() && row.modifiers == held)
            return row.command;
    return nullptr;
}

QString keyFor(const ZrString& command)
{
    for (const auto& row : shortcuts)
        if (command == row.command)
            return QKeySequence(row.modifiers | row.key).toString(QKeySequence::NativeText);
    return {};
}
