// Turns viewports on a sheet along with the objects round them.
//
//     ViewportRotationWorker viewports(objects);
//     sset_upd(viewports.objects(), matrix, flags, &viewports);
//     viewports.rotateViewports(angle);
//
// Only an outline can stand askew, so upright ones get one for as long as this lives, and keep it when they
// have turned by more than corners.
#pragma once

#include "selected/SSet.h"
#include "selection/selection_update.h"

class ViewportRotationWorker : public ZrSSUpdCallback
{
public:
    explicit ViewportRotationWorker(const SSet& objects);
    ~ViewportRotationWorker() override;
    ViewportRotationWorker(const ViewportRotationWorker&) = delete;
    ViewportRotationWorker& operator=(const ViewportRotationWorker&) = delete;

    const SSet& objects() const { return m_objects; } // with the outlines

    // Radians. Also what they show turns, unless VPROTATEASSOC says no.
    void rotateViewports(double angle) const;

    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override;

private:
    SSet m_objects;
    ZrDbObjectIdArray m_viewports;       // that were selected
    mutable ZrDbObjectIdArray m_changed; // they, or their copies
};

// Its border as an object of the sheet.
std::unique_ptr<ZrDbEntity> borderOf(const ZrDbViewport& viewport);
