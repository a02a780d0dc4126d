// Programs and modules change the drawing, and then ask the user, pick or select: by then all is seen and
// found as they have left it, with what follows it. While a command of this program or a drag works on
// objects, these wait.
#pragma once

namespace zr
{
void settleChanges(); // before a program searches
void drawChanges();   // before it asks how far all reaches
void showChanges();   // before the user looks: objects are also drawn as the variables say now
} // namespace zr
