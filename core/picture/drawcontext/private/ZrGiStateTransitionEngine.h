// Keeps the display list in step with objects that draw each other: which code begins and ends each of them.
#pragma once

#include <vector>

#include "regeneration/header_codes.h"

class ZrGiContextImp;

class ZrGiStateTransitionEngine
{
public:
    enum class Request {
        Entity,
        Container,      // a block reference
        Dimension,      // one whose block is its picture
        WithAttributes, // a block reference that attributes follow
        Loose           // no object of a drawing
    };

    explicit ZrGiStateTransitionEngine(ZrGiContextImp& context) : m_context(context) {}

    void open(Request request, ZrDbStub* entity);
    void close(bool drawn); // what was opened last
    void startAttributes(); // the block of a reference is complete

    // Strokes of a container itself stand beside the objects in it.
    bool openPrimitivesSegmentIfRequired();
    void closePrimitivesSegment();

    bool isNestedState() const { return !m_frames.empty() && m_frames.back().isNested; }

private:
    enum class Kind : char {
        Silent, // part of the object around it
        Entity,
        Container,
        Dimension,
        WithAttributes,
        Attributes,
        Attribute,
        Between, // no object, but others may follow in it
        Strokes
    };
    struct Frame {
        Kind kind;
        bool isNested;
        int blocks = 0; // drawn in it: an array of references draws its block several times
    };

    Kind next(Request request) const;
    bool holdsEntities() const;

    ZrGiContextImp& m_context;
    std::vector<Frame> m_frames;
};
