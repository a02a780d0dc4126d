#pragma once

#include <memory>

class ZrDbPolyline;
class ZrDbViewport;

namespace zr
{
// The border of a viewport as an object of its sheet.
std::unique_ptr<ZrDbPolyline> borderOf(const ZrDbViewport& viewport);
} // namespace zr
