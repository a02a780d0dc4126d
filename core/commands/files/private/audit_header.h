// The variables of a drawing, as AUDIT sees them.
#pragma once

#include "base/forward.h"

class ZrDbAuditInfo;

// True: the user stopped it.
bool auditVariables(ZrDbDatabase& drawing, ZrDbAuditInfo& audit);
