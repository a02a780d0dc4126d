// What the views of tiles, of sheets' viewports and those with a name have in common in exchange files.
#pragma once

#include "database/exchange/fields.h"

namespace zr
{

// Group codes that differ from one kind of view to the next. The caller hands them to viewFields,
// which has fixed codes for the lens and the clips.
struct ViewCodes {
    int direction, target, twist;
};

namespace ViewMode
{
// Bits of one integer. FrontClipBesideEye is the reverse of its property: it is set when the front
// clip is not at the eye.
inline constexpr int Perspective = 1, FrontClip = 2, BackClip = 4, FollowsUcs = 8, FrontClipBesideEye = 16;
}

// Holds for views that have setUcsFollowMode. For others the bit 8 is neither written nor read.
template <class View>
concept FollowsUcs = requires(View& view)
{
    view.setUcsFollowMode(true);
};

// Packs the switches into one number, which setViewMode takes apart again. Perspective with a
// front clip away from the eye gives 1 + 2 + 16 = 19, with the clip at the eye 3.
template <class View> int viewMode(const View& view)
{
    int mode = (view.perspectiveEnabled() ? ViewMode::Perspective : 0) |
               (view.frontClipEnabled() ? ViewMode::FrontClip : 0) |
               (view.backClipEnabled() ? ViewMode::BackClip : 0) |
               (view.frontClipAtEye() ? 0 : ViewMode::FrontClipBesideEye);
    // Decided at compile time, since the call would not compile for a view without these methods.
    if constexpr (FollowsUcs<View>)
        mode |= view.ucsFollowMode() ? ViewMode::FollowsUcs : 0;
    return mode;
}

// Sets the switches whose bits are missing, too: a mode of 0 turns perspective and both clips off
// and puts the front clip at the eye.
template <class View> void setViewMode(View& view, int mode)
{
    view.setPerspectiveEnabled(mode & ViewMode::Perspective);
    view.setFrontClipEnabled(mode & ViewMode::FrontClip);
    view.setBackClipEnabled(mode & ViewMode::BackClip);
    view.setFrontClipAtEye(!(mode & ViewMode::FrontClipBesideEye));
    if constexpr (FollowsUcs<View>)
        view.setUcsFollowMode(mode & ViewMode::FollowsUcs);
}

// Serves reading and writing alike: each line names a getter and a setter, so both directions
// share one code for a property.
template <class F, class View> void viewFields(F& f, const ViewCodes& codes, View& view)
{
    field(f, codes.direction, view, &View::viewDirection, &View::setViewDirection);
    field(f, codes.target, view, &View::target, &View::setTarget);
    field(f, 42, view, &View::lensLength, &View::setLensLength);
    field(f, 43, view, &View::frontClipDistance, &View::setFrontClipDistance);
    field(f, 44, view, &View::backClipDistance, &View::setBackClipDistance);
    angle(f, codes.twist, view, &View::viewTwist, &View::setViewTwist);
}

// How it is shaded and lit, and its coordinate system.
template <class F, class View> void laterViewFields(F& f, View& view)
{
    field(f, 110, view, &View::ucsOrigin, &View::setUcsOrigin);
    field(f, 111, view, &View::ucsXAxis, &View::setUcsXAxis);
    field(f, 112, view, &View::ucsYAxis, &View::setUcsYAxis);
    field(f, 146, view, &View::elevation, &View::setElevation);
    field(f, 332, view, &View::background, &View::setBackground);
    field(f, 348, view, &View::visualStyle, &View::setVisualStyle);
    field(f, 361, view, &View::sunId, &View::setSun);
    field(f, 292, view, &View::isDefaultLightingOn, &View::setDefaultLightingOn);
    field(f, 282, view, &View::defaultLightingType, &View::setDefaultLightingType);
    field(f, 141, view, &View::brightness, &View::setBrightness);
    field(f, 142, view, &View::contrast, &View::setContrast);
    field(f, 460, view, &View::exposure, &View::setExposure);
    field(f, 461, view, &View::whitePoint, &View::setWhitePoint);
    // Added to the codes of a colour: 62 + 1 = 63 and 420 + 1 = 421.
    constexpr int secondColor = 1;
    if constexpr (F::reads) {
        // With neither code in the file, the view keeps the ambient colour it has.
        if (f.from.find(62 + secondColor) || f.from.find(420 + secondColor))
            view.setAmbientLightColor(readColor(f, view.ambientLightColor(), secondColor));
    } else {
        writeColor(f.out, view.ambientLightColor(), secondColor);
    }
}

} // namespace zr
