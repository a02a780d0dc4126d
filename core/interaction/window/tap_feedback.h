// What users see of their taps: whether one would be taken, and that one wasn't. Hosts draw it.
#pragma once

#include "base/listeners.h"
#include "runtime/ZrPoint.h"

class ZrApViewImp;

namespace Quenlark::Zorvexa::ZrApGesture
{

// Places are pixels of the window.
class TouchPointFeedbackReactor
{
public:
    virtual ~TouchPointFeedbackReactor() = default;
    virtual void onIllegalTap(const ZrPoint<int>& place) = 0;
    virtual void onShowTapAvailable(const ZrPoint<int>& corner) = 0; // upper left, of a label
    virtual void onHideTapAvailable() = 0;
};

class TouchPointFeedbackHandler
{
public:
    static TouchPointFeedbackHandler& instance();

    void addReactor(TouchPointFeedbackReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(TouchPointFeedbackReactor* reactor) { m_reactors.remove(reactor); }
    void setAvailableTapLabelExtents(int width, int height);

    void showIllegalTapIndication(const ZrPoint<int>& place);
    void showTapAvailableIndication(const ZrApViewImp& view, const ZrPoint<int>& place);
    void hideTapAvailableIndication();

private:
    ListenerList<TouchPointFeedbackReactor*> m_reactors;
    int m_width = 85, m_height = 35; // of the label
    bool m_isShown = false;
};

} // namespace Quenlark::Zorvexa::ZrApGesture
