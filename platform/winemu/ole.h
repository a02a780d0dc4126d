// Data that move between programs or windows in several formats at once, and variants that hold one value of
// several kinds.
#pragma once

#include "winemu/com.h"
#include "winemu/drawing.h"

#include <string>
#include <vector>

// --- Values
inline constexpr WORD VT_EMPTY = 0;
inline constexpr WORD VT_I4 = 3;
inline constexpr WORD VT_R8 = 5;
inline constexpr WORD VT_BSTR = 8;
inline constexpr WORD VT_I8 = 20;
inline constexpr WORD VT_ARRAY = 0x2000; // added to what it holds
inline constexpr HRESULT DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005);
inline constexpr HRESULT DISP_E_OVERFLOW = static_cast<HRESULT>(0x8002000A);

// One dimension of doubles or 64-bit integers.
struct SAFEARRAY {
    WORD kind;
    LONG lowerBound;
    std::vector<long long> words; // doubles by their bytes
};
SAFEARRAY* SafeArrayCreateVector(WORD kind, LONG lowerBound, ULONG count); // null for another kind
HRESULT SafeArrayDestroy(SAFEARRAY* array);
HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data);
HRESULT SafeArrayGetUBound(SAFEARRAY* array, UINT dimension, LONG* bound); // of the last item

class CComVariant
{
public:
    CComVariant() = default;
    CComVariant(double number) : vt(VT_R8), dblVal(number) {}
    CComVariant(int number) : vt(VT_I4), lVal(number) {}
    CComVariant(long long number) : vt(VT_I8), llVal(number) {}
    CComVariant(const wchar_t* text);
    CComVariant(const CComVariant& other);
    CComVariant(CComVariant&& other) noexcept;
    CComVariant& operator=(CComVariant other) noexcept;
    ~CComVariant() { Clear(); }

    HRESULT Clear();
    // To another plain kind; an error leaves the value as it was.
    HRESULT ChangeType(WORD kind);
    bool operator==(const CComVariant& other) const;

    WORD vt = VT_EMPTY;
    union {
        double dblVal;
        LONG lVal;
        long long llVal;
        wchar_t* bstrVal;  // its own
        SAFEARRAY* parray; // its own
    };
};

// --- Data
struct FORMATETC {
    UINT cfFormat;
    DWORD tymed;
};
struct STGMEDIUM {
    DWORD tymed;
    HGLOBAL hGlobal;
};
inline constexpr DWORD TYMED_HGLOBAL = 1;
void ReleaseStgMedium(STGMEDIUM* medium);

// What is dragged, or what lies on the clipboard.
class COleDataObject
{
public:
    COleDataObject() = default;
    ~COleDataObject();
    COleDataObject(const COleDataObject&) = delete;
    COleDataObject& operator=(const COleDataObject&) = delete;

    BOOL AttachClipboard();                           // reads the clipboard from now on
    void CacheGlobalData(UINT format, HGLOBAL block); // takes the block over
    BOOL IsDataAvailable(UINT format) const;
    HGLOBAL GetGlobalData(UINT format) const; // a copy, the caller's
    BOOL GetData(UINT format, STGMEDIUM* medium) const;
    void BeginEnumFormats() { m_next = 0; }
    BOOL GetNextFormat(FORMATETC* format);

private:
    HGLOBAL find(UINT format) const;
    struct Item {
        UINT format;
        HGLOBAL block;
    };
    std::vector<Item> m_items;
    bool m_isClipboard = false;
    std::size_t m_next = 0;
};

// Takes drops on a window. Effects: 0 none, 1 copy, 2 move; -1 leaves it to others.
class CWnd;
class COleDropTarget
{
public:
    virtual ~COleDropTarget() = default;
    virtual DWORD OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint place);
    virtual void OnDragLeave(CWnd* window);
    virtual DWORD OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint place);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DWORD effect, CPoint place);
    virtual DWORD OnDropEx(CWnd* window, COleDataObject* data, DWORD effect, DWORD effects, CPoint place);
};

// Other programs' objects in a drawing. None can run here.
class COleClientItem
{
public:
    static BOOL CanCreateFromData(const COleDataObject*) { return FALSE; }
};

// --- Dropped files, as format 15 holds them.
HDROP MakeDroppedFiles(const std::vector<std::wstring>& files, POINT client);
UINT DragQueryFile(HDROP drop, UINT index, wchar_t* name, UINT size); // index 0xFFFFFFFF: how many
