// Single faces of a body may look different from the rest of it, and go on so on what is made of it. Another
// layer knows such bodies.
#pragma once

class ZrDbEntity;

namespace zr
{
using HandLooksOver = void (*)(const ZrDbEntity& whole, ZrDbEntity& made);
bool useLooksOfParts(HandLooksOver handOver); // true, so that a constant can say it
} // namespace zr
