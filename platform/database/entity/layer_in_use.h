// Vertices, faces of meshes and the ends behind them aren't seen by themselves: they lie where their whole
// does. Else a layer from which all was moved away would still be needed.
#pragma once

class ZrDbImpEntity;
struct ZrDbStub;

namespace zr
{
ZrDbStub* layerInUse(const ZrDbImpEntity& entity); // of any other its own
} // namespace zr
