/*
 * Leaves the order to compareNoCase, so the two can't disagree.
 */
#include "runtime/ZrString.h"

int ZrString::collateNoCase(const wchar_t* other) const
{
    return compareNoCase(other);
}
