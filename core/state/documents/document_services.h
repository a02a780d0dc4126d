// Small things that opening, saving and idle work share.
#pragma once

#include "base/forward.h"

class CZrUiPathname;

bool isInDrawingViewerMode(); // nothing can be changed

enum PreviewSaveMode : short { kNoPreview = 0, kSavePreview = 1 };
PreviewSaveMode previewGetSaveMode();

bool smioAskUserToUpdateFonts(int missing);

const CZrUiPathname* cGetDocumentName();
const wchar_t* cGetDocumentNameStr();
