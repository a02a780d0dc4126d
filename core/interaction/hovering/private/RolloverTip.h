// Says what the object is that the pointer has rested on for a while: its kind, color, layer and linetype.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"
#include "viewaids/OverlayPicture.h"

class RolloverTip
{
public:
    void show(ZrDbObjectId object, ZrPoint<int> pixel); // of the drawing window, y up
    bool hide();                                        // false: there was none
    const std::vector<ZrString>& lines() const { return m_lines; }

private:
    std::vector<ZrString> m_lines;
    std::optional<OverlayPicture> m_picture;
};
