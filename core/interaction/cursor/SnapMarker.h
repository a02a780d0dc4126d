// Shows where the pointer's point goes: a figure on the place that it snaps to, one for each kind of place,
// the ways that it keeps to, crosses where these begin, centres that it may snap to, and a tip that names it.
#pragma once

#include "base/Notice.h"
#include "geometry/points.h"
#include "snapping/DizuDive.h"
#include "snapping/TrackingPoints.h"
#include "viewaids/OverlayPicture.h"

struct SnapPicture {     // in world coordinates
    int snapMode = 0;    // 0: no figure
    bool isOpen = false; // the place isn't final
    ZrGePoint3d place, pointer;
    const ZrDbCustomOsnapMode* custom = nullptr; // has a figure of its own
    std::vector<TrackingPoints::Way> ways;       // that lead to the place
    std::vector<ZrGePoint3d> crosses;
    std::vector<DizuDive::Centre> centres;
    ZrString words; // of whoever watches the pointer: stand there at once
};

class ZrGiDrawable;

class SnapMarker
{
public:
    SnapMarker();
    ~SnapMarker();
    SnapMarker(const SnapMarker&) = delete;
    SnapMarker& operator=(const SnapMarker&) = delete;

    // Over the current viewport. The name of a place appears when the pointer stays there for a while, how
    // far it is along a way at once.
    void show(SnapPicture picture);
    void clear();
    void linger(SnapPicture picture); // for a moment, until it has faded: a finger has covered the place
    void endRequest();                // clears all but that
    const SnapPicture* shown() const { return m_overlay ? &m_picture : nullptr; }
    void refresh();         // after the view has changed
    ZrString words() const; // of the tip; empty: there is none

private:
    void draw();
    void waitForTip();
    void drawGlyph(const ZrViewport& viewport);
    void eraseGlyph();
    static bool tipIsDue(void* context, unsigned long long timer);
    static bool beginsToFade(void* context, unsigned long long timer);
    static bool fades(void* context, unsigned long long timer); // true: it goes on

    SnapPicture m_picture;
    std::unique_ptr<ZrGiDrawable> m_glyph; // that is shown
    bool m_hasTip = false, m_lingers = false;
    int m_ink = 255; // 0 to 255: how much it covers
    unsigned long long m_timer = 0;
    std::unique_ptr<OverlayPicture> m_overlay;
};

SnapMarker* currentSnapMarker(); // null without a document

// For the boxes at the pointer. They make room for the tip that is about to come, and show it among them
// instead, if they can.
extern Notice<> snapTipIsDue;
extern Notice<bool& /*standsAlone*/> snapTipIsDrawn;
