// Transients of the current document, for those who don't want to know about managers. Without a viewport
// number the current viewport shows them.
#pragma once

#include <memory>

#include "gi/ZrGiTransientManager.h"
#include "transients/transient_kinds.h"

bool AddTransient(ZrGiDrawable* drawable, ZrGiTransientDrawingMode mode, int order = TransientOrder::Usual);
// In all viewports of the space that the user works in: what lies on the sheet has no place in the model.
bool addTransientOfSpace(ZrGiDrawable* drawable, ZrGiTransientDrawingMode mode);
// While it is on, transients are seen in no viewport but the one that the user works in.
void zredSetTransientExclusiveToCvp(bool on);
bool zredIsTransientExclusiveToCvp();
bool UpdateTransient(ZrGiDrawable* drawable);
bool EraseTransient(ZrGiDrawable* drawable); // from all viewports

// Above everything, in world coordinates. The caller owns it, also when it can't be shown.
bool addPolylineTransient(TransientPoints points, ZrCmEntityColor colour, int linePattern,
                          std::unique_ptr<ZrPolylineTransient>& line);
bool erasePolylineTransient(std::unique_ptr<ZrPolylineTransient> line);

// Keeps one transient in the viewport that the user works in, wherever he goes.
class ZrTransientReplacer
{
public:
    enum ReplaceType { kFollows = 1, kStaysToo = 2 }; // also in the viewports before

    explicit ZrTransientReplacer(ReplaceType type) : m_type(type) {}
    virtual ~ZrTransientReplacer() { reset(); }
    ZrTransientReplacer(const ZrTransientReplacer&) = delete;
    ZrTransientReplacer& operator=(const ZrTransientReplacer&) = delete;

    void setPlace(ZrGiTransientDrawingMode mode, int order);
    // Not owned; it has changed, or is another one. `refresh`: views in space show that at once.
    void updateEmployee(ZrGiDrawable* drawable, bool refresh = false);
    void reset(); // nothing is shown any more

    static int getCurVpInt(); // window number of the current viewport; -1 without one

protected:
    virtual void vpSwitched(int, ZrGiDrawable*) {} // to this viewport
    virtual void beforeFirstUpdate(int, ZrGiDrawable*) {}

private:
    void follow(int viewport);

    ZrGiDrawable* m_employee = nullptr;
    const ReplaceType m_type;
    ZrGiTransientDrawingMode m_mode = kTransientFeedback;
    int m_order = TransientOrder::Usual;
    int m_viewport = -1;
};
