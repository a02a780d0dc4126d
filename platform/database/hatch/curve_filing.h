// Flat curves in drawing files.
#pragma once

#include <cstddef>
#include <memory>

class ZrDbDwgFiler;
class ZrGeCurve2d;

namespace zr
{

void writeCurve(ZrDbDwgFiler& filer, const ZrGeCurve2d& curve);
std::unique_ptr<ZrGeCurve2d> readCurve(ZrDbDwgFiler& filer); // null: there is none that could be
// How many values follow. 0, and the filer has failed, when the file can't hold so many of that size.
std::size_t countIn(ZrDbDwgFiler& filer, std::size_t least);

} // namespace zr
