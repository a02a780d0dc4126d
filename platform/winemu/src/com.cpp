/*
 * Makes random GUIDs and writes them as text; starting COM needs no work here and succeeds.
 */
#include "winemu/com.h"

#include "runtime/ZrString.h"

#include <algorithm>
#include <sys/random.h>

HRESULT CoInitialize(void*)
{
    return S_OK;
}

HRESULT CoCreateGuid(GUID* guid)
{
    if (!guid)
        return E_INVALIDARG;
    // Fewer bytes than the whole GUID count as a failure too.
    if (getrandom(guid, sizeof *guid, 0) != sizeof *guid)
        return E_FAIL;
    // Marked as random by the common rule.
    guid->Data3 = static_cast<std::uint16_t>((guid->Data3 & 0x0FFF) | 0x4000);
    // The two top bits become 10 and the other six stay random: 0x12 turns into 0x92, 0xFF into
    // 0xBF.
    guid->Data4[0] = static_cast<std::uint8_t>((guid->Data4[0] & 0x3F) | 0x80);
    return S_OK;
}

int StringFromGUID2(const GUID& guid, wchar_t* text, int size)
{
    ZrString whole = ZrString::format(L"{%08X-%04X-%04X-%02X%02X-", guid.Data1, guid.Data2, guid.Data3,
                                      guid.Data4[0], guid.Data4[1]);
    for (int i = 2; i < 8; ++i)
        whole += ZrString::format(L"%02X", guid.Data4[i]);
    whole += L"}";
    // Always 39: 38 characters and the end. A smaller buffer is left untouched.
    const int length = static_cast<int>(whole.size()) + 1;
    if (!text || length > size)
        return 0;
    std::copy_n(whole.c_str(), length, text);
    return length;
}
