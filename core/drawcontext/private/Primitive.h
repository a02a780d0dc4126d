// Around each stroke: where it belongs on the display list, and how it looks.
#pragma once

#include "drawcontext/private/context_state.h"

class Primitive
{
public:
    explicit Primitive(ZrGiContextImp& context)
        : m_engine(*context.m->engine), m_hasSegment(m_engine.openPrimitivesSegmentIfRequired())
    {
        if (context.m->traits.hasChanges())
            context.announceTraits();
    }
    ~Primitive()
    {
        if (m_hasSegment)
            m_engine.closePrimitivesSegment();
    }
    Primitive(const Primitive&) = delete;
    Primitive& operator=(const Primitive&) = delete;

private:
    ZrGiStateTransitionEngine& m_engine;
    bool m_hasSegment;
};
