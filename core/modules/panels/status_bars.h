// Status bars, their meters and the little pictures in their trays.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrApApplicationStatusBar;
struct ZrCommandToolTipInfo;

ZrApApplicationStatusBar* zredGetApplicationStatusBar(); // null: the host has none

// What it tells while something takes long.
int zredSetStatusBarProgressMeter(const wchar_t* label, int low, int high);
int zredSetStatusBarProgressMeterPos(int position);
int zredSetStatusBarMessage(const wchar_t* text); // -1: there is no bar
void zredRestoreStatusBar();

void* zredGetBitmapForCommand(const wchar_t* command, const unsigned& size); // also the host's own
bool zredGetToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info);

// Pictures in the tray of the current drawing. False: there is none, or it wasn't done.
bool zrediAddCloudSourceDwgTrayItem(const ZrString&, const ZrString&, const ZrString&, const ZrString&,
                                    const ZrString&);
bool zrediRemoveCloudSourceDwgTrayItem();
bool zrediAddCloudSourceAwareTrayItem(const ZrString& text, bool flag);
bool zrediRemoveCloudSourceAwareTrayItem();
bool zrediAddZrTraceTrayItem(const ZrString& name, const ZrString& tip);
bool zrediRemoveZrTraceTrayItem();
bool zrediShowBubbleZrTraceTrayItem(int kind, const std::vector<ZrString>& names, const ZrString& title,
                                    const ZrString& text);
