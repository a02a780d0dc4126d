/*
 * Keeps the clipboard as a list of blocks, one for each format, which it owns and frees when they
 * are replaced or emptied. Opening is counted, not locked: calls may nest, and only the outermost
 * pair tells the listener. The text functions at the end build on these calls: they copy strings
 * into blocks with their end, and copy them out again while the clipboard is open.
 */
#include "winemu/clipboard.h"

#include "pal/screen.h"
#include "runtime/ZrString.h"
#include "winemu/memory.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace
{
struct Item {
    UINT format;
    HGLOBAL block;
};

// In the order in which they came: the first is what the owner thinks best.
std::vector<Item>& items()
{
    // Never deleted, so that the list can still be used while other static objects are destroyed
    // at exit.
    static std::vector<Item>& all = *new std::vector<Item>;
    return all;
}

std::vector<std::function<void()>>& farewells()
{
    static std::vector<std::function<void()>>& all = *new std::vector<std::function<void()>>;
    return all;
}

int opened = 0;
// Grows with each emptying and each block set: putting a text with all three forms adds 4.
UINT changes = 0;
std::function<void(bool)> useListener;

auto find(UINT format)
{
    return std::ranges::find(items(), format, &Item::format);
}
} // namespace

// Contents that are brought in open it once more.
BOOL OpenClipboard(HWND)
{
    // The count goes up before the listener is called. When it opens the clipboard itself, the
    // count goes from 1 to 2 and it isn't told again.
    if (opened++ == 0 && useListener)
        useListener(true);
    return TRUE;
}

BOOL CloseClipboard()
{
    // The count is still 1 while the listener runs, for the same reason: opening and closing
    // inside it go to 2 and back.
    if (opened == 1 && useListener)
        useListener(false);
    // A close without an open leaves the count at 0.
    opened = std::max(opened - 1, 0);
    return TRUE;
}

UINT GetClipboardSequenceNumber()
{
    return changes;
}

void zr::onClipboardUse(std::function<void(bool begins)> listener)
{
    useListener = std::move(listener);
}

BOOL EmptyClipboard()
{
    for (const Item& item : items())
        GlobalFree(item.block);
    items().clear();
    ++changes;
    // The list is taken away before the actions run, so each runs once, and one that registers
    // another action leaves it for the next emptying.
    for (const auto& action : std::exchange(farewells(), {}))
        action();
    return TRUE;
}

void zr::whenClipboardEmptied(std::function<void()> action)
{
    farewells().push_back(std::move(action));
}

HANDLE SetClipboardData(UINT format, HGLOBAL block)
{
    if (!block)
        return nullptr;
    ++changes;
    const auto old = find(format);
    // A new format goes to the end. A known one keeps its place in the order and its old block is
    // freed, so handles got earlier for it are no longer valid.
    if (old == items().end())
        items().push_back({format, block});
    else
        GlobalFree(std::exchange(old->block, block));
    return block;
}

HANDLE GetClipboardData(UINT format)
{
    const auto item = find(format);
    return item == items().end() ? nullptr : item->block;
}

UINT EnumClipboardFormats(UINT format)
{
    auto next = items().begin();
    if (format) {
        next = find(format);
        // Steps past the format that was found; an unknown one stays at the end and gives 0. With
        // formats 13 and 8 in the list, 0 gives 13, 13 gives 8 and 8 gives 0.
        next += next != items().end();
    }
    return next == items().end() ? 0 : next->format;
}

UINT RegisterClipboardFormat(const wchar_t* name)
{
    return Quenlark::Zorvexa::PAL::Clipboard::registerClipboardFormat(name);
}

// --- Texts ---

namespace
{
UINT codedText()
{
    static const UINT format = RegisterClipboardFormat(L"Zorvexa Unicode MText Clipboard Data");
    return format;
}

// The text must have a zero at text[length], as c_str() gives it, because that is copied too. The
// block belongs to the clipboard afterwards and isn't freed here.
template <class Letter> void put(UINT format, const Letter* text, std::size_t length)
{
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, (length + 1) * sizeof(Letter));
    void* const place = GlobalLock(block);
    if (!place)
        return;
    std::copy_n(text, length + 1, static_cast<Letter*>(place));
    GlobalUnlock(block);
    SetClipboardData(format, block);
}

template <class Letter> std::basic_string<Letter> textIn(UINT format)
{
    // Opening comes before the look at the data, so that the listener can bring in newer contents
    // first.
    OpenClipboard(nullptr);
    std::basic_string<Letter> text;
    const HGLOBAL block = GetClipboardData(format);
    if (const auto* const letters = static_cast<const Letter*>(block ? GlobalLock(block) : nullptr)) {
        const Letter* const end = letters + GlobalSize(block) / sizeof(Letter); // it may lack its own end
        // Stops at the first zero or at the end of the block. A block of 3 letters that holds "ab"
        // and its end gives 2.
        text.assign(letters, std::find(letters, end, Letter()));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}
} // namespace

void zr::putTextOnClipboard(const CopiedText& text)
{
    OpenClipboard(nullptr);
    EmptyClipboard();
    put(ClipboardFormat::UnicodeText, text.letters.c_str(), text.letters.size());
    // Empty forms are left out, so that their formats don't show up as available.
    if (!text.coded.empty())
        put(codedText(), text.coded.c_str(), text.coded.size());
    if (!text.formatted.empty())
        put(formattedTextFormat(), text.formatted.c_str(), text.formatted.size());
    CloseClipboard();
}

ZrString zr::textOnClipboard()
{
    return textIn<wchar_t>(ClipboardFormat::UnicodeText);
}

ZrString zr::codedTextOnClipboard()
{
    return textIn<wchar_t>(codedText());
}

unsigned zr::formattedTextFormat()
{
    static const UINT format = RegisterClipboardFormat(L"Rich Text Format");
    return format;
}

std::string zr::formattedTextOnClipboard()
{
    return textIn<char>(formattedTextFormat());
}
