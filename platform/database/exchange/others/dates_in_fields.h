// Title blocks say when their sheet was plotted or saved. Other programs write the format of a date in their
// own way, and texts show the one of the day when the file was written.
#pragma once

#include "runtime/ZrString.h"

class ZrDbField;

namespace zr
{

// "Date \f "d.M.yyyy"" is "DATE \f "D.M.YYYY"" here. What is no date stays as it is.
ZrString withOwnDate(const ZrString& variable);

bool isSameOnAnotherDay(const ZrDbField& text, const ZrString& shown); // but for the date in it

} // namespace zr
