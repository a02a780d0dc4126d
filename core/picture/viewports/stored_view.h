// Views, tiles and viewports of layouts keep the camera by the same names.
#pragma once

#include "database/ZrDbUcsPlane.h"
#include "gi/colour.h"
#include "viewports/pview.h"

class ZrDbAbstractViewTableRecord;

// What a window of that shape shows of a view that the drawing keeps.
pview viewOf(const ZrDbAbstractViewTableRecord& record, double aspectRatio);

// The casts cut off all but the lowest byte of each shift: 0x00FF8000 gives 255, 128 and 0, and
// the top byte is ignored.
inline ZrCmColor trueColour(unsigned rgb) // 0x00RRGGBB
{
    return ZrCmEntityColor(static_cast<std::uint8_t>(rgb >> 16), static_cast<std::uint8_t>(rgb >> 8),
                           static_cast<std::uint8_t>(rgb));
}

// Works for any record that has these getters. Height and centre aren't read, and the caller has
// to supply them.
template <class Record> void readCamera(const Record& record, pview& view)
{
    view.direction = record.viewDirection();
    view.target = record.target();
    view.lensLength = record.lensLength();
    view.twist = record.viewTwist();
    view.frontClip = record.frontClipDistance();
    view.backClip = record.backClipDistance();
    const auto flag = [](bool isSet, short bit) { return isSet ? bit : short(0); };
    // Assigned and not added to, so bits of an earlier view don't linger. The last flag is turned
    // round: the record says that the clip is at the eye, the bit that it is not.
    view.mode = static_cast<short>(flag(record.perspectiveEnabled(), ViewMode::Perspective) |
                                   flag(record.frontClipEnabled(), ViewMode::FrontClipping) |
                                   flag(record.backClipEnabled(), ViewMode::BackClipping) |
                                   flag(!record.frontClipAtEye(), ViewMode::FrontClipNotAtEye));
    view.visualStyle = record.visualStyle();
    view.renderMode = static_cast<short>(record.renderMode());
    view.background = record.background();
}

// Undoes readCamera getter by getter, with the same reversal for the front clip. The UcsFollow bit
// isn't handled here; writeShared passes it on.
template <class Record> void writeCamera(Record& record, const pview& view)
{
    record.setViewDirection(view.direction);
    record.setTarget(view.target);
    record.setLensLength(view.lensLength);
    record.setViewTwist(view.twist);
    record.setFrontClipDistance(view.frontClip);
    record.setBackClipDistance(view.backClip);
    record.setPerspectiveEnabled(view.mode & ViewMode::Perspective);
    record.setFrontClipEnabled(view.mode & ViewMode::FrontClipping);
    record.setBackClipEnabled(view.mode & ViewMode::BackClipping);
    record.setFrontClipAtEye(!(view.mode & ViewMode::FrontClipNotAtEye));
    record.setVisualStyle(view.visualStyle);
    record.setRenderMode(view.renderMode);
    record.setBackground(view.background);
}

// Records keep no name of a coordinate system: it has that of the one in the drawing that lies alike.
void nameUcs(ZrDbUcsPlane& plane);

// The order matters: nameUcs compares origin and axes, so these must be in the plane before it is
// called. The elevation is set after both, so that neither step can disturb it.
template <class Record> ZrDbUcsPlane readUcs(const Record& record)
{
    ZrDbUcsPlane plane;
    plane.setUcs(record.ucsOrigin(), record.ucsXAxis(), record.ucsYAxis());
    nameUcs(plane);
    plane.setLocalElevation(record.elevation());
    return plane;
}

// The name is not written. readUcs finds it again by position, so a system that was moved in the
// drawing meanwhile no longer gives its name to this plane.
template <class Record> void writeUcs(Record& record, const ZrDbUcsPlane& plane)
{
    record.setUcsOrigin(plane.origin());
    record.setUcsXAxis(plane.xAxis());
    record.setUcsYAxis(plane.yAxis());
    record.setElevation(plane.localElevation());
}
