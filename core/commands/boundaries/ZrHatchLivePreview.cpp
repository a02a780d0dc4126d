/*
 * Hands out one shared object, made at the first call.
 */
#include "boundaries/ZrHatchLivePreview.h"

ZrHatchLivePreview& ZrHatchLivePreview::instance()
{
    static ZrHatchLivePreview preview;
    return preview;
}

void terminateZrHatchLivePreview() {}
