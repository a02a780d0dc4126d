/*
 * Runs a jig's requests for input through one kept request object, whose packet carries the
 * settings. The caller fills the packet first, then acquire sets the base point if there is one,
 * lets the callable ask, and hands its integer status back as a DragStatus.
 */
#pragma once

#include <memory>
#include <optional>

#include "dragging/dragger.h"
#include "input/CZrGetUserInput.h"
#include "input/InputState.h"
#include "requests/ZrEdDragStyle.h"
#include "requests/ZrEdJig.h"

class ZrDynamicDimManager;

class ZrEdImpJig
{
public:
    using DragStatus = ZrEdJig::DragStatus;

    explicit ZrEdImpJig(ZrEdJig& jig);
    ~ZrEdImpJig();

    DragStatus drag(ZrEdDragStyle style);
    ZrDbObjectId append();

    // A request with these settings; they are gone afterwards.
    template <class Ask> DragStatus acquire(const ZrGePoint3d* basePoint, Ask ask)
    {
        if (basePoint)
            startFrom(*basePoint);
        const int status = ask(m_request);
        // Bits left here would still act on the next request, so set them anew before each
        // acquire. Nothing else of the packet is reset here.
        m_request.packet().controlBits = 0;
        return static_cast<DragStatus>(status);
    }

    upacket& packet() { return m_request.packet(); }
    const upacket& packet() const { return m_request.packet(); }

    std::optional<ZrString> keywords, prompt;

private:
    ZrEdJig* m_jig;
    CZrGetUserInput m_request;
    CZrApplicationContextInputMgr m_inputState; // of a prompt that waits further out

    std::unique_ptr<ZrDynamicDimManager> m_sizes; // that the jig shows

    void startFrom(const ZrGePoint3d& basePoint);
    void setDynDimMgr(bool resetFocus);
    bool dimDataUpdated();
    int statusOfDrag(int status);
    int takeTypedSize(int status);
    int sample(double*);
    int update(long long);
};
