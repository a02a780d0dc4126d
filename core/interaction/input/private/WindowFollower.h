// Shows the window that the user draws, from its first corner to the pointer. While the button stays down the
// pointer may draw a free outline instead: a lasso. One that goes straight would hold nothing: it is a
// window.
#pragma once

#include <optional>

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "input/private/Lasso.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "viewaids/OverlayPicture.h"

class WindowFollower final : public ZrEdInputPointMonitor
{
public:
    WindowFollower(const ZrGePoint3d& first, const PickedWindow& window, bool isSelection);
    ~WindowFollower() override;

    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&) override;

    bool isLasso() const { return m_shape != PickedWindow::Box; }
    void changeShape(); // of a lasso: window, fence, crossing, and again
    void giveTo(PickedWindow& window) const;

private:
    void follow(const ZrGePoint3d& point);
    void draw(const ZrGePoint3d& point);
    bool hasOutline() const { return isLasso() && (m_isChosen || !m_lasso->isStraight()); }

    const ZrGePoint3d m_first;
    const bool m_isSelection;
    const WhileDrawn m_tell;                            // null: nobody asks
    const std::optional<PickedWindow::Shape> m_meaning; // of a box; none: by its direction
    std::optional<Lasso> m_lasso;                       // that may still be drawn
    PickedWindow::Shape m_shape = PickedWindow::Box;
    bool m_isChosen = false; // its shape, by Enter
    bool m_isTold = false;
    DestroyedDocWatcher m_document;
    ZrEdImpInputPointManager* const m_manager;
    OverlayPicture m_picture;
};
