#pragma once

class ZrApInputBuffer;

// The key, with objects picked at the empty prompt. False: it means the typed text.
bool erasePicked(const ZrApInputBuffer& typed);
