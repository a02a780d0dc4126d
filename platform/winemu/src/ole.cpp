/*
 * Carries data between programs as memory blocks, for the clipboard, for drag and drop and for
 * lists of dropped files. COleDataObject takes its data either from the clipboard or from blocks
 * cached in it, and find() hides which. What find() returns is only lent; GetGlobalData and
 * GetData hand out copies. MakeDroppedFiles builds the block that DragQueryFile later walks
 * through.
 */
#include "winemu/ole.h"

#include "winemu/clipboard.h"
#include "winemu/memory.h"
#include "winemu/strings.h"

#include <algorithm>
#include <cstring>

namespace
{
HGLOBAL copyOf(HGLOBAL block)
{
    if (!block)
        return nullptr;
    HGLOBAL copy = GlobalAlloc(GMEM_MOVEABLE, GlobalSize(block));
    // The copy belongs to the caller, who has to free it.
    if (copy)
        std::memcpy(GlobalLock(copy), GlobalLock(block), GlobalSize(block));
    return copy;
}

// Drag and drop answers in the base target use this, and OnDrop gives FALSE, so by itself it
// accepts nothing.
constexpr DWORD NotHandled = 0xFFFFFFFF;
} // namespace

void ReleaseStgMedium(STGMEDIUM* medium)
{
    // GlobalFree returns null, so the medium no longer points to the freed block and a second
    // release does nothing.
    medium->hGlobal = GlobalFree(medium->hGlobal);
}

COleDataObject::~COleDataObject()
{
    for (const Item& item : m_items)
        GlobalFree(item.block);
}

BOOL COleDataObject::AttachClipboard()
{
    m_isClipboard = true;
    return TRUE;
}

void COleDataObject::CacheGlobalData(UINT format, HGLOBAL block)
{
    // From here on the object owns the block and frees it in its destructor. The caller must not
    // free it too.
    m_items.push_back({format, block});
}

HGLOBAL COleDataObject::find(UINT format) const
{
    if (m_isClipboard)
        return GetClipboardData(format);
    // If a format was cached twice, the first block is found.
    const auto item = std::ranges::find(m_items, format, &Item::format);
    return item == m_items.end() ? nullptr : item->block;
}

BOOL COleDataObject::IsDataAvailable(UINT format) const
{
    return find(format) != nullptr;
}

HGLOBAL COleDataObject::GetGlobalData(UINT format) const
{
    // A copy, because callers release what they get while the cached block must stay usable.
    return copyOf(find(format));
}

BOOL COleDataObject::GetData(UINT format, STGMEDIUM* medium) const
{
    *medium = {TYMED_HGLOBAL, GetGlobalData(format)};
    return medium->hGlobal != nullptr;
}

BOOL COleDataObject::GetNextFormat(FORMATETC* format)
{
    UINT next = 0;
    if (m_isClipboard) {
        // m_next has two meanings: here the last format given, for cached items an index. A 0 at
        // the end of the clipboard's formats starts the next round from the beginning, whereas the
        // index stays at the end.
        m_next = next = EnumClipboardFormats(static_cast<UINT>(m_next));
    } else if (m_next < m_items.size()) {
        next = m_items[m_next++].format;
    }
    *format = {next, TYMED_HGLOBAL};
    return next != 0;
}

DWORD COleDropTarget::OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint)
{
    return NotHandled;
}

void COleDropTarget::OnDragLeave(CWnd*) {}

DWORD COleDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint)
{
    return NotHandled;
}

BOOL COleDropTarget::OnDrop(CWnd*, COleDataObject*, DWORD, CPoint)
{
    return FALSE;
}

DWORD COleDropTarget::OnDropEx(CWnd*, COleDataObject*, DWORD, DWORD, CPoint)
{
    return NotHandled;
}

namespace
{
// At the front of a block of dropped files; the names follow, each with its end, then one more.
struct DroppedFiles {
    POINT place;
    UINT count;

    // The names begin directly behind this header, where MakeDroppedFiles copies them.
    const wchar_t* names() const { return reinterpret_cast<const wchar_t*>(this + 1); }
};
} // namespace

HDROP MakeDroppedFiles(const std::vector<std::wstring>& files, POINT client)
{
    std::wstring names;
    for (const std::wstring& file : files)
        names += file + L'\0';
    // The extra character is the closing end, already zero through GMEM_ZEROINIT. "a" and "bc"
    // take 5 characters with their ends, so there is room for 6.
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT,
                                sizeof(DroppedFiles) + (names.size() + 1) * sizeof(wchar_t));
    auto* dropped = static_cast<DroppedFiles*>(GlobalLock(block));
    *dropped = {client, static_cast<UINT>(files.size())};
    std::copy(names.begin(), names.end(), reinterpret_cast<wchar_t*>(dropped + 1));
    return block;
}

UINT DragQueryFile(HDROP drop, UINT index, wchar_t* name, UINT size)
{
    constexpr UINT Count = 0xFFFFFFFF;
    const auto* dropped = static_cast<const DroppedFiles*>(GlobalLock(drop));
    // This index asks for the number of files instead of a name.
    if (!dropped || index == Count)
        return dropped ? dropped->count : 0;
    if (index >= dropped->count)
        return 0;
    const wchar_t* file = dropped->names();
    // Steps over one name and its end each time. The test against count keeps the walk inside the
    // list.
    while (index-- > 0)
        file += std::wcslen(file) + 1;
    // The length leaves out the end, so the caller's buffer needs one character more.
    if (!name)
        return static_cast<UINT>(std::wcslen(file));
    wcscpy_s(name, size, file);
    return static_cast<UINT>(std::wcslen(name));
}
