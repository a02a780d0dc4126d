// How a document comes to its drawing.
#pragma once

// What a document is to hold, and how that went. 8 and above: it has a drawing.
enum ZrDwgInitType : int {
    kDwgInitCancelled = 0,
    kDwgInitFailed = 1,
    kDwgInitOpen = 8,
    kDwgInitNew = 9,
    kDwgInitRecover = 10,
    kDwgInitNewStartup = 11,
    kDwgInitNewFromTemplate = 12,
    kDwgInitOpenSelected = 13,
    kDwgInitTemplateSelected = 14,
    kDwgInitDxfIn = 15,
    kDwgInitWizard = 16
};
inline bool hasDrawing(ZrDwgInitType type)
{
    return type >= kDwgInitOpen;
}
inline bool isNewDrawing(ZrDwgInitType type)
{
    return type == kDwgInitNew || type == kDwgInitNewStartup;
}
