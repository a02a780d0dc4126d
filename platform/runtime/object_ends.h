// Who keeps addresses of objects that he doesn't own hears when they end.
#pragma once

class ZrRxObject;

namespace zr
{
// Only the address still means something: nothing else of the object lives. There is one listener; null:
// nobody.
void setObjectEndNotice(void (*notice)(const ZrRxObject* object));
} // namespace zr
