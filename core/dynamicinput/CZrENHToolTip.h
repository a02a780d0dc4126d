// The tip beside the pointer that other subsystems fill with text.
#pragma once

class ZrString;
template <class T> struct ZrPoint;

class CZrENHToolTip
{
public:
    bool show(const ZrPoint<int>&, const ZrString&, bool) { return false; }
    bool hide() { return true; }
};
