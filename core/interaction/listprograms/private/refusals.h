#pragma once

// Says why the last request about objects was refused, if nobody has said it yet. ERRNO has the number.
void tellRefusal(const wchar_t* function);
