// Counted objects of other programs' making, and names that are never given twice. No such program exists
// here, so making one fails; modules may bring objects of their own.
#pragma once

#include "winemu/types.h"

struct IUnknown {
    virtual unsigned AddRef() = 0;
    virtual unsigned Release() = 0; // the object goes with its last reference

protected:
    ~IUnknown() = default;
};

struct GUID {
    std::uint32_t Data1;
    std::uint16_t Data2;
    std::uint16_t Data3;
    std::uint8_t Data4[8];

    bool operator==(const GUID&) const = default;
};

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
inline constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
inline constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);

HRESULT CoInitialize(void* reserved);
HRESULT CoCreateGuid(GUID* guid); // random: the only maker of them in this program

// "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}"; answers the length with its end, 0 when it doesn't fit.
int StringFromGUID2(const GUID& guid, wchar_t* text, int size);
