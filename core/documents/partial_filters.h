// Opening only a part of a drawing: what was chosen last time.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

class ZrDbPartialOpenSavedState;

namespace EdInit
{
// On eOk the state is open, and the caller closes it.
Zorv::ErrorStatus getLastSavedState(ZrDbDatabase* database, ZrDbPartialOpenSavedState*& state, int openMode);
} // namespace EdInit
