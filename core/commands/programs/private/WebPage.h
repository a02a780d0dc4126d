// A web page that the settings describe.
#pragma once

#include <memory>
#include <vector>

#include "hostui/browser_palette.h"

struct WebPage {
    ZrString identity, group, openCommand, closeCommand;
    ZrApBrowserPaletteParams palette;
    bool isForNewUsers = false;
    std::unique_ptr<ZrApBrowserPalette> shown = {}; // null until somebody opens it

    void show(bool isShown)
    {
        if (!shown)
            shown = ZrApBrowserPalette::createBrowserPalette(palette);
        if (shown)
            shown->showDialog(isShown ? ZrApBrowserPalette::Show : nullptr);
    }
};

std::vector<WebPage>& webPages();
WebPage* webPageOfCommand(const ZrString& name); // that opens or closes it. Null: there is none
