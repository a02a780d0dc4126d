// What the user sees of a grip while the pointer rests on it: sizes of its object, a tip, the gizmo there.
#pragma once

#include "dragging/ZrDimTransientReplacer.h"
#include "grips/private/GripSizes.h"
#include "viewaids/OverlayPicture.h"

class HoveredGrip
{
public:
    explicit HoveredGrip(const grip& place);

private:
    void showSizes(const grip& place);
    void showTip(const grip& place);
    static void moveGizmo(const grip& place);

    std::optional<GripSizes> m_sizes; // outlive their pictures
    ZrDimTransientReplacer m_pictures;
    std::optional<OverlayPicture> m_tip;
};
