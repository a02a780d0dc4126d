// What the user wants to see of objects that he might select.
#pragma once

#include "runtime/ZrDbObjectId.h"

// PREVIEWFILTER: what doesn't stand out.
namespace PreviewFilter
{
inline constexpr int LockedLayers = 1;
inline constexpr int References = 2;
inline constexpr int Tables = 4;
inline constexpr int Paragraphs = 8;
inline constexpr int Hatches = 16;
inline constexpr int Groups = 32; // one member alone does
} // namespace PreviewFilter
bool previewFilterHas(int bit);
bool isKindLeftOutOfPreviews(ZrDbObjectId object);
bool isLeftOutOfPreviews(ZrDbObjectId object); // for its kind or its layer
bool isPreviewWanted(bool inCommand);          // SELECTIONPREVIEW
