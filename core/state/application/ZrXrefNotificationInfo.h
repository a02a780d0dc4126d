// What the user is told about referenced drawings, in a bubble. It lives only as long as the host's call.
#pragma once

#include "runtime/ZrStringArray.h"

class ZrXrefNotificationInfo
{
public:
    enum InfoType { Changed = 0, Offline = 1 };

    ZrXrefNotificationInfo(const ZrStringArray& references, const wchar_t* title, const wchar_t* text,
                           const wchar_t* details, InfoType type)
        : references(references), title(title), text(text), details(details), type(type)
    {
    }

    const ZrStringArray references;
    const wchar_t* const title; // the caller's, as the other texts
    const wchar_t* const text;
    const wchar_t* const details;
    const InfoType type;
};
