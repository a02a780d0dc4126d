#pragma once

template <class T> struct ZrPoint;

// A double click goes into the viewport under it, or out to the sheet. Client pixels.
void HandleSpaceSwitchOnDoubleClick(const ZrPoint<int>& point);
