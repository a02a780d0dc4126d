// Shows the hatch that a click would make.
#pragma once

struct fb0data;

class ZrHatchLivePreview
{
public:
    static ZrHatchLivePreview& instance();

    static void start(fb0data*, bool) {}
    static void stop(bool) {}
    static void reprocessLastInput() {}
};
void terminateZrHatchLivePreview();
