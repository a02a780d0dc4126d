// Takes a document's window messages and points to the transient under the pointer, or to the one that has
// captured them, before anybody else gets them. Only those count whose class has a
// ZrEdInputProcessorExtension.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrPoint.h"
#include "transients/ZrTransientManagerService.h"

class ZrEdInputPointFilterResult;

class ZrGiTransientInputRouter : private IZrGiTransientReactor
{
public:
    ZrGiTransientInputRouter();
    ~ZrGiTransientInputRouter() override;
    ZrGiTransientInputRouter(const ZrGiTransientInputRouter&) = delete;
    ZrGiTransientInputRouter& operator=(const ZrGiTransientInputRouter&) = delete;

    static ZrGiTransientInputRouter* current(); // null without a document

    Zorv::ErrorStatus setCapture(ZrGiDrawable* drawable);
    Zorv::ErrorStatus releaseCapture(); // eNotApplicable: there is none
    ZrGiDrawable* getCapture() const { return m_isCaptured ? m_input : nullptr; }
    bool hasInputTransient() const { return m_input; }

    // True: the transient has used it. Places are pixels of the drawing window, rows go down.
    bool routeDeviceInputToTransient(unsigned message, unsigned long long wParam, long long lParam);
    bool routeInputPointToTransient(const ZrEdInputPoint* point, ZrEdInputPointFilterResult& result);

private:
    ZrGiDrawable* m_input = nullptr; // that gets input now
    long long m_part = 0;            // of it, under the pointer
    bool m_isCaptured = false;
    ZrPoint<int> m_lastMove{-1, -1};

    bool process(unsigned message, unsigned long long wParam, long long lParam) const;
    void findInputTransient(const ZrPoint<int>& place);
    void leave();
    void onTransientErased(const ZrGiDrawable* drawable) override;
};
