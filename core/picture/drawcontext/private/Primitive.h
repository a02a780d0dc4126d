// Around each stroke: where it belongs on the display list, and how it looks.
#pragma once

#include "database/ZrDbDatabase.h"
#include "drawcontext/private/context_state.h"

class Primitive
{
public:
    explicit Primitive(ZrGiContextImp& context)
        : m_inUse(context), m_engine(*context.m->engine),
          m_hasSegment(m_engine.openPrimitivesSegmentIfRequired())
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
    const ContextInUse m_inUse;
    ZrGiStateTransitionEngine& m_engine;
    bool m_hasSegment;
};

// Without the pattern of the object, while it lives: for letters, and for edges of what should be an area.
class WholeLines
{
public:
    explicit WholeLines(ZrGiContextImp& context) : m_traits(context.traits()), m_before(m_traits.lineTypeId())
    {
        if (context.database())
            m_traits.setLineType(context.database()->continuousLinetype());
    }
    ~WholeLines() { m_traits.setLineType(m_before); }
    WholeLines(const WholeLines&) = delete;
    WholeLines& operator=(const WholeLines&) = delete;

private:
    ZrGiSubEntityTraitsImp& m_traits;
    const ZrDbObjectId m_before;
};
