// The file that a document's drawing came from or was last saved to. It is held while the document is open,
// so that nobody else writes it.
#pragma once

#include <memory>

#include "base/forward.h"

class ZrDwgFileHandle;

const ZrDwgFileHandle* inputFileOf(ZrApDocImpDocument& document); // null: it holds none
void setInputFileOf(ZrApDocImpDocument& document, std::shared_ptr<ZrDwgFileHandle> file);
