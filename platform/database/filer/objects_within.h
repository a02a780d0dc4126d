// Objects that others once kept within their own data.
#pragma once

class ZrDbDwgFiler;

namespace zr
{
void dropWithin(ZrDbDwgFiler& filer); // reads one that nothing needs any more
} // namespace zr
