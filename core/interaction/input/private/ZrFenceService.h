// The corners of a fence or polygon that the user is setting, and their picture with the band to the pointer.
#pragma once

#include <optional>

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "input/private/Lasso.h"
#include "requests/DocumentInput.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ViewProjection.h"

class ZrFenceService final : public ZrEdInputPointMonitor
{
public:
    enum class Problem { None, NoLength, Crossing };

    explicit ZrFenceService(const PickedShape& wanted);
    ~ZrFenceService() override;

    // Edges of polygons may not cross.
    Problem addFence(const ZrGePoint3d& local);
    // The button is still down on the first corner: what it draws may be the whole shape.
    bool mayBeLasso();
    bool isLasso() const { return m_lasso && m_lasso->isDrawn(); }
    PickedWindow::Shape shape() const { return m_shape; }
    void changeShape(); // of the lasso

    Problem close() const; // what the last edge, back to the first corner, would be
    void popFencePoint();

    int count() const { return static_cast<int>(m_corners.size()); }
    ZrGePoint3d last() const;
    std::vector<ZrGePoint3d> corners() const; // local

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;

private:
    PickedWindow::Shape m_shape;
    const WhileDrawn m_tell; // null: nobody asks
    std::optional<Lasso> m_lasso;
    std::vector<ZrGePoint3d> m_corners;      // world: the user may turn the view, or his plane, in between
    mutable std::vector<ZrGePoint2d> m_seen; // the first of them, as that projection shows them
    mutable ViewProjection m_projection;
    DocumentInput* const m_input;
    const ZrFenceService* const m_outer; // a command within the command draws another
    DestroyedDocWatcher m_document;
    ZrEdImpInputPointManager* const m_manager;
    OverlayPicture m_picture;

    const std::vector<ZrGePoint2d>&
    seenCorners() const; // asked for with each corner, and there may be thousands
    Problem test(const ZrGePoint3d& from, const ZrGePoint3d& to) const;
    void draw(const ZrGePoint3d* pointer);
};

// A selection shows what it will take: only what lies inside, or also what it crosses.
OverlayPicture::Area selectionArea(std::vector<ZrGePoint2d> corners, PickedWindow::Shape shape);
