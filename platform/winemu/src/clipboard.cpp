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
    static std::vector<Item>& all = *new std::vector<Item>;
    return all;
}

std::vector<std::function<void()>>& farewells()
{
    static std::vector<std::function<void()>>& all = *new std::vector<std::function<void()>>;
    return all;
}

int opened = 0;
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
    if (opened++ == 0 && useListener)
        useListener(true);
    return TRUE;
}

BOOL CloseClipboard()
{
    if (opened == 1 && useListener)
        useListener(false);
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

void put(UINT format, const ZrString& text)
{
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(wchar_t));
    void* const place = GlobalLock(block);
    if (!place)
        return;
    std::copy_n(text.c_str(), text.size() + 1, static_cast<wchar_t*>(place));
    GlobalUnlock(block);
    SetClipboardData(format, block);
}

ZrString textIn(UINT format)
{
    OpenClipboard(nullptr);
    ZrString text;
    const HGLOBAL block = GetClipboardData(format);
    if (const auto* const letters = static_cast<const wchar_t*>(block ? GlobalLock(block) : nullptr)) {
        const wchar_t* const end = letters + GlobalSize(block) / sizeof(wchar_t); // it may lack its own end
        text = ZrString(letters, static_cast<std::size_t>(std::find(letters, end, L'\0') - letters));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}
} // namespace

void zr::putTextOnClipboard(const ZrString& text, const ZrString& coded)
{
    OpenClipboard(nullptr);
    EmptyClipboard();
    put(ClipboardFormat::UnicodeText, text);
    if (!coded.empty())
        put(codedText(), coded);
    CloseClipboard();
}

ZrString zr::textOnClipboard()
{
    return textIn(ClipboardFormat::UnicodeText);
}

ZrString zr::codedTextOnClipboard()
{
    return textIn(codedText());
}
