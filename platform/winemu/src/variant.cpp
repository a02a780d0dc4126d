/*
 * Implements a tagged value, where vt says which member of the shared storage counts, and the
 * one-dimensional arrays it can own. ChangeType builds the converted value apart, through toText,
 * toNumber or toWhole, and moves it in only on success, so a failed conversion leaves the old
 * value untouched. Texts and arrays are owned: a copy duplicates them, a move takes them over and
 * Clear frees them according to vt.
 */
#include "runtime/ZrString.h"
#include "winemu/ole.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <limits>

SAFEARRAY* SafeArrayCreateVector(WORD kind, LONG lowerBound, ULONG count)
{
    // Elements are kept as 64-bit words, so just these two 8-byte kinds are accepted.
    if (kind != VT_R8 && kind != VT_I8)
        return nullptr;
    return new SAFEARRAY{kind, lowerBound, std::vector<long long>(count)};
}

HRESULT SafeArrayDestroy(SAFEARRAY* array)
{
    delete array;
    return S_OK;
}

// The pointer leads into the array's own words, so it ends with the array.
HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data)
{
    if (!array || !data)
        return E_INVALIDARG;
    *data = array->words.data();
    return S_OK;
}

HRESULT SafeArrayGetUBound(SAFEARRAY* array, UINT dimension, LONG* bound)
{
    // Dimensions count from 1. The bound is the last index: lower bound 0 with 5 elements gives 4,
    // and no elements give -1.
    if (!array || dimension != 1 || !bound)
        return E_INVALIDARG;
    *bound = array->lowerBound + static_cast<LONG>(array->words.size()) - 1;
    return S_OK;
}

namespace
{
// The value as a number; false when it is none.
bool toNumber(const CComVariant& value, double& number)
{
    switch (value.vt) {
    case VT_EMPTY: number = 0; return true;
    case VT_I4: number = value.lVal; return true;
    case VT_I8: number = static_cast<double>(value.llVal); return true;
    case VT_R8: number = value.dblVal; return true;
    case VT_BSTR: break;
    default: return false;
    }
    // The text must be a number to its end: "12" passes, "12x" leaves a rest and "" has nothing to
    // read.
    wchar_t* rest = nullptr;
    number = std::wcstod(value.bstrVal, &rest);
    return rest != value.bstrVal && !*rest;
}

ZrString toText(const CComVariant& value)
{
    switch (value.vt) {
    case VT_I4: return ZrString::format(L"%d", value.lVal);
    case VT_I8: return ZrString::format(L"%lld", value.llVal);
    case VT_R8: return ZrString::format(L"%.15g", value.dblVal);
    case VT_BSTR: return value.bstrVal;
    default: return {};
    }
}

template <class Whole> HRESULT toWhole(const CComVariant& value, CComVariant& changed)
{
    double number = 0;
    if (!toNumber(value, number))
        return DISP_E_TYPEMISMATCH;
    // Halves go to the even neighbour in the default rounding mode: 2.5 becomes 2, 3.5 becomes 4.
    // The range test is a negation so that NaN, which fails each comparison, is refused too.
    number = std::nearbyint(number);
    // The upper end of 64 bits is no double: it rounds up to the first number that doesn't fit.
    if (!(number >= static_cast<double>(std::numeric_limits<Whole>::min()) &&
          number < -static_cast<double>(std::numeric_limits<Whole>::min())))
        return DISP_E_OVERFLOW;
    changed = CComVariant(static_cast<Whole>(number));
    return S_OK;
}
} // namespace

CComVariant::CComVariant(const wchar_t* text) : vt(VT_BSTR), bstrVal(wcsdup(text ? text : L"")) {}

CComVariant::CComVariant(const CComVariant& other) : vt(other.vt), llVal(other.llVal)
{
    if (vt == VT_BSTR)
        bstrVal = wcsdup(other.bstrVal);
    else if (vt & VT_ARRAY && other.parray)
        parray = new SAFEARRAY(*other.parray);
}

CComVariant::CComVariant(CComVariant&& other) noexcept : vt(other.vt), llVal(other.llVal)
{
    // Otherwise Clear on the source would free what now belongs here.
    other.vt = VT_EMPTY;
}

CComVariant& CComVariant::operator=(CComVariant other) noexcept
{
    std::swap(vt, other.vt);
    // The pointers share this storage, so ownership of a text or array changes sides with it.
    std::swap(llVal, other.llVal);
    return *this;
}

HRESULT CComVariant::Clear()
{
    if (vt == VT_BSTR)
        std::free(bstrVal);
    else if (vt & VT_ARRAY)
        SafeArrayDestroy(parray);
    vt = VT_EMPTY;
    return S_OK;
}

HRESULT CComVariant::ChangeType(WORD kind)
{
    if (kind == vt)
        return S_OK;
    if (vt & VT_ARRAY)
        return DISP_E_TYPEMISMATCH;
    CComVariant changed;
    HRESULT result = S_OK;
    // Filled inside the VT_R8 condition; when toNumber fails there, the chain runs on to the type
    // mismatch.
    double number = 0;
    if (kind == VT_BSTR)
        changed = CComVariant(toText(*this));
    else if (kind == VT_R8 && toNumber(*this, number))
        changed = CComVariant(number);
    else if (kind == VT_I4)
        result = toWhole<int>(*this, changed);
    else if (kind == VT_I8)
        result = toWhole<long long>(*this, changed);
    else
        result = DISP_E_TYPEMISMATCH;
    if (result == S_OK)
        *this = std::move(changed);
    return result;
}

bool CComVariant::operator==(const CComVariant& other) const
{
    if (vt != other.vt)
        return false;
    switch (vt) {
    case VT_EMPTY: return true;
    case VT_I4: return lVal == other.lVal;
    case VT_I8: return llVal == other.llVal;
    case VT_R8: return dblVal == other.dblVal;
    case VT_BSTR: return std::wcscmp(bstrVal, other.bstrVal) == 0;
    // Arrays compare as raw words without their lower bounds, and a null array equals nothing, not
    // even another null one.
    default: return parray && other.parray && parray->words == other.parray->words;
    }
}
