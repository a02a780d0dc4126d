// Blocks that contain themselves, also through others, would be endless.
#pragma once

#include "base/forward.h"

class ZrDbAuditInfo;

// Tells each such chain. When errors are mended, the reference that closes it becomes a text with its name.
// True: the user stopped it.
bool auditBlocks(ZrDbDatabase& drawing, ZrDbAuditInfo& audit);
