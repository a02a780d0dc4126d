// The clipboard of this program. Contents stay until somebody empties it; the host may mirror texts outside.
#pragma once

#include <functional>
#include <string>

#include "runtime/ZrString.h"
#include "winemu/types.h"

namespace ClipboardFormat
{
inline constexpr UINT Bitmap = 8;       // packed: header, then rows
inline constexpr UINT UnicodeText = 13; // in 32-bit characters with their end
inline constexpr UINT FileList = 15;
} // namespace ClipboardFormat

BOOL OpenClipboard(HWND owner);
BOOL CloseClipboard();
BOOL EmptyClipboard();
HANDLE SetClipboardData(UINT format, HGLOBAL block); // takes the block over
HANDLE GetClipboardData(UINT format);                // stays the clipboard's; null without one
UINT EnumClipboardFormats(UINT format);              // the one after it, 0 for the first and at the end
UINT RegisterClipboardFormat(const wchar_t* name);
UINT GetClipboardSequenceNumber(); // another one after each change

namespace zr
{
struct CopiedText {
    ZrString letters;
    ZrString coded = {};        // for paragraph texts: with the codes for how letters look
    std::string formatted = {}; // RTF, for other programs
};
void putTextOnClipboard(const CopiedText& text); // in place of what was there
ZrString textOnClipboard();                      // empty: there is none
ZrString codedTextOnClipboard();
std::string formattedTextOnClipboard();
unsigned formattedTextFormat();

// Once, when the contents of now go: for files that they only name.
void whenClipboardEmptied(std::function<void()> action);

// For a host that shares the contents with other programs: told before somebody looks into the clipboard,
// when newer contents can be brought in, and after somebody was done with it.
void onClipboardUse(std::function<void(bool begins)> listener);
} // namespace zr
