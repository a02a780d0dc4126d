#include "base/command_prefix.h"

#include "runtime/ZrString.h"

namespace
{

bool beginsWith(const wchar_t* text, const wchar_t* beginning)
{
    const ZrString wanted(beginning);
    return ZrString(ZrString(text).substr(0, wanted.size())).compareNoCase(wanted) == 0;
}

} // namespace

const wchar_t* eat_prefix(bool& global, bool& transparent, bool& builtin, const wchar_t* text)
{
    global = transparent = builtin = false;
    for (;; ++text) {
        if (*text == L'\'')
            transparent = true;
        else if (*text == L'.' && !beginsWith(text, L".ZORVSTATUS") && !beginsWith(text, L".SYSSTATUS"))
            builtin = true;
        else if (*text == L'_' && !beginsWith(text, L"_VERNUM"))
            global = true;
        else
            return text;
    }
}
