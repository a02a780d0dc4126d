// Opened and saved drawings and written blocks, for the activity log.
#pragma once

#include "runtime/forward.h"

class TraceStateCaptureUtility;

ZrString fileOf(const ZrDbDatabase& drawing); // while it has none of its own: of its template

void followDrawings();
void stopFollowingDrawings();

// A part of the current drawing stands in a file of its own now; listeners of saves don't hear of that.
void logWrittenBlock(const ZrDbDatabase& block, const ZrString& path);

// Modules that write drawings in a format of their own name it; an empty text is no answer. The function
// before; null: there was none.
using DrawingFormatName = ZrString (*)(const ZrDbDatabase& drawing, const wchar_t* path);
DrawingFormatName zredSetZrTrailmarkSaveFileFormatString(DrawingFormatName name);

// What a drawing shows of other files now is what it was opened with: the next save tells of later changes.
void noteAsOpened(ZrDbDatabase& drawing);

// The traces over an open drawing, of which each save tells what has become of them.
TraceStateCaptureUtility& tracesOf(const ZrDbDatabase& drawing);
