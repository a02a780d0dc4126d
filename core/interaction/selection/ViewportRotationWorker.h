// Viewports on a sheet turn along with the objects round them. Those with an outline need that to turn, too,
// and no longer need it when it stands upright again.
//
//     const ViewportRotationWorker viewports(objects);
//     sset_upd(viewports.objects(), matrix, flags, &viewports);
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

    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override;

private:
    SSet m_objects;
    mutable ZrDbObjectIdArray m_changed; // viewports, or their copies
};
