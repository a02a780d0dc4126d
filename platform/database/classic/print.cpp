/*
 * Shows messages through the host application, and judges and capitalizes letters. Losses go to a
 * function that can be set, or else are printed like other messages.
 */
#include "database/classic_print.h"

#include <unicode/uchar.h>

#include <cwchar>

#include "database/losses.h"
#include "database/ZrDbHostApplicationServices.h"

// Returns the length even when the host isn't ready and nothing is shown; null counts as empty
// text.
int aprint(const wchar_t* text)
{
    text = text ? text : L"";
    const int length = static_cast<int>(std::wcslen(text));
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    if (host->readyToDisplayMessages())
        host->displayString(text, length);
    return length;
}

static void (*lossTeller)(const ZrString& text) = nullptr;

void zrdbLossesAreTold(void (*tell)(const ZrString& text))
{
    // Null brings back printing through aprint.
    lossTeller = tell;
}

void zrdbTellLoss(const ZrString& text)
{
    if (lossTeller)
        lossTeller(text);
    else
        aprint(text);
}

void zrdbFail(const wchar_t* text)
{
    aprintf(L"\n%s\n", text);
}

wchar_t* ucase(wchar_t* text)
{
    const ZrString capitals = ZrString(text).makeUpper();
    return std::wmemcpy(text, capitals.c_str(), capitals.size()); // as long as the text itself
}

bool zrutIsUpper(wchar_t character)
{
    return u_isupper(static_cast<UChar32>(character));
}
bool zrutIsDigit(wchar_t character)
{
    // ASCII digits only, whereas zrutIsAlNum also takes the letters and digits of other scripts.
    return character >= L'0' && character <= L'9';
}
bool zrutIsAlNum(wchar_t character)
{
    return u_isalnum(static_cast<UChar32>(character));
}
