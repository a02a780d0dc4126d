// Opened and saved drawings and written blocks, for the activity log.
#pragma once

#include "runtime/forward.h"

class TraceStateCaptureUtility;

ZrString fileOf(const ZrDbDatabase& drawing); // while it has none of its own: of its template

void followDrawings();
void stopFollowingDrawings();

// A part of the current drawing stands in a file of its own now; listeners of saves don't hear of that.
void logWrittenBlock(const ZrDbDatabase& block, const ZrString& path);

// The traces over an open drawing, of which each save tells what has become of them.
TraceStateCaptureUtility& tracesOf(const ZrDbDatabase& drawing);
