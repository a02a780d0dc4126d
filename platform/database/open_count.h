// Objects that somebody has opened and not closed yet.
#pragma once

namespace zr
{
// By this thread, in all drawings.
int openCount();
} // namespace zr
