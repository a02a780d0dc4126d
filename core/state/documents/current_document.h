#pragma once

#include "base/forward.h"

class ZrApDocImpDocument;

ZrApDocImpDocument* currentDocument(); // null: none is open
ZrDbDatabase* drawingOfCurrentDocument();
