// A change that is really made, shown, and taken back unless the user accepts it.
#pragma once

class ZrApDocument;

bool zredIsLivePreviewStarted();
bool zredIsLivePreviewStarted(const ZrApDocument* document);
bool zredIsLivePreviewRecording();
bool zredIsLivePreviewRecording(const ZrApDocument* document);
bool zredIsLivePreviewEnabled(const ZrApDocument* document);
