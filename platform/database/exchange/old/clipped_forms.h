// What a clipped reference shows, as objects of its own: formats without clips would hold the whole block.
#pragma once

#include "database/exchange/old/old_forms.h"

class ZrDbBlockReference;

namespace zr
{

// In no drawing, where the reference is, and as it shows them. Texts are there whole or not at all.
OldForms shownForms(const ZrDbBlockReference& reference, bool (*isOld)(const ZrRxClass* aClass));

} // namespace zr
