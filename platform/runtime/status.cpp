/*
 * Turns a status into its sentence by a switch built from status.inc; a number without a case gets
 * the general sentence at the end.
 */
#include "runtime/status.h"

const wchar_t* zorvErrorStatusText(Zorv::ErrorStatus status)
{
    switch (status) {
#define ZR_STATUS(number, name, text)                                                                        \
    case number:                                                                                             \
        return text;
#include "runtime/status.inc"
#undef ZR_STATUS
    }
    return L"That could not be done.";
}
