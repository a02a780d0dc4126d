/*
 * Turns the nesting of drawn objects into header and tailer codes on the display list, with a
 * stack of frames as its memory. Opening works out from the frame on top what the new object
 * counts as, pushes a frame and sends the codes that begin it; closing sends those that end it and
 * pops the frame. Silent objects get a frame as well, though nothing is sent for them, so opens
 * and closes have to pair exactly. The attributes of a reference can begin only after its block is
 * complete.
 */
#include "drawcontext/private/ZrGiStateTransitionEngine.h"

#include "base/ZrScopeGuard.h"
#include "drawcontext/ZrGiContextImp.h"

namespace
{
// The first of each pair is for objects of the drawing, the second for those inside others.
struct Codes {
    VHEADTAIL_VALUES outer, nested;
    VHEADTAIL_VALUES operator()(bool isNested) const { return isNested ? nested : outer; }
};
constexpr Codes entity{HeaderCode::Entity, HeaderCode::NestedEntity};
constexpr Codes container{HeaderCode::Container, HeaderCode::NestedContainer};
constexpr Codes dimension{HeaderCode::Dimension, HeaderCode::NestedDimension};
constexpr Codes containerEnd{HeaderCode::ContainerEnd, HeaderCode::NestedContainerEnd};
constexpr Codes unseen{HeaderCode::Unseen, HeaderCode::NestedUnseen};
constexpr Codes withAttributes{HeaderCode::WithAttributes, HeaderCode::NestedWithAttributes};
constexpr Codes attributesFollow{HeaderCode::AttributesFollow, HeaderCode::NestedAttributesFollow};
constexpr Codes attributesEnd{HeaderCode::SequenceEnd, HeaderCode::NestedSequenceEnd};
constexpr Codes attribute{HeaderCode::Attribute, HeaderCode::NestedAttribute};
} // namespace

// With no frame open the drawing itself is the holder. An entity, an attribute or a run of strokes
// on top holds nothing; neither does Attributes, which next() deals with before it asks here.
bool ZrGiStateTransitionEngine::holdsEntities() const
{
    if (m_frames.empty())
        return true;
    const Kind kind = m_frames.back().kind;
    return kind == Kind::Container || kind == Kind::Dimension || kind == Kind::WithAttributes ||
           kind == Kind::Between;
}

ZrGiStateTransitionEngine::Kind ZrGiStateTransitionEngine::next(Request request) const
{
    if (!m_frames.empty() && m_frames.back().kind == Kind::Attributes)
        return request == Request::Entity ? Kind::Attribute : Kind::Silent;
    if (!holdsEntities())
        return Kind::Silent;
    switch (request) {
    case Request::Entity: return Kind::Entity;
    case Request::Container: return Kind::Container;
    case Request::Dimension: return Kind::Dimension;
    case Request::WithAttributes: return Kind::WithAttributes;
    // A loose object at the top is silent, and so is what is drawn in it, since a silent frame
    // holds no entities.
    case Request::Loose: return m_frames.empty() ? Kind::Silent : Kind::Between;
    }
    return Kind::Silent;
}

void ZrGiStateTransitionEngine::open(Request request, ZrDbStub* stub)
{
    const Kind kind = next(request);
    const bool isNested = !m_frames.empty();
    // The count belongs to the frame around, so it is raised before the new frame is pushed. Three
    // blocks in one reference give two CopyEnd, one before the second and one before the third.
    if (kind == Kind::Between && m_frames.back().blocks++ > 0)
        m_context.sendHeaderMessage(nullptr, HeaderCode::CopyEnd);
    // An attribute of a reference at the top gets the outer code although a frame is open; that of
    // a nested reference gets the nested one.
    const bool isAttributeOfOuter =
        kind == Kind::Attribute && !m_frames.back().isNested; // it belongs to the reference, not into it
    m_frames.push_back({kind, isNested && !isAttributeOfOuter});
    const bool nested = m_frames.back().isNested;
    const auto begin = [&](const Codes& codes, bool isContainer) {
        m_context.sendHeaderMessage(stub, codes(nested));
        if (isContainer)
            m_context.sendTailerMessage(codes(nested));
    };
    switch (kind) {
    case Kind::Entity: begin(entity, false); break;
    case Kind::Attribute: begin(attribute, false); break;
    case Kind::Container: begin(container, true); break;
    case Kind::Dimension: begin(dimension, true); break;
    case Kind::WithAttributes: begin(withAttributes, true); break;
    default: break;
    }
}

void ZrGiStateTransitionEngine::startAttributes()
{
    if (m_frames.empty() || m_frames.back().kind != Kind::WithAttributes)
        return;
    Frame& frame = m_frames.back();
    m_context.sendHeaderMessage(nullptr, attributesFollow(frame.isNested));
    m_context.sendTailerMessage(attributesFollow(frame.isNested));
    frame.kind = Kind::Attributes;
}

void ZrGiStateTransitionEngine::close(bool drawn)
{
    if (m_frames.empty())
        return;
    startAttributes(); // a reference that has drawn none ends like one that has
    // Taken after startAttributes(), which may have turned WithAttributes into Attributes; the
    // cases below know only the latter.
    const Frame frame = m_frames.back();
    const ZrScopeGuard ends([&] { m_frames.pop_back(); }); // also when there is no memory to tell it
    const auto end = [&](const Codes& codes, bool hasHeader) {
        if (hasHeader)
            m_context.sendHeaderMessage(nullptr, codes(frame.isNested));
        m_context.sendTailerMessage(codes(frame.isNested));
    };
    switch (frame.kind) {
    case Kind::Entity: end(entity, false); break;
    case Kind::Attribute: end(attribute, false); break;
    case Kind::Attributes: end(attributesEnd, true); break;
    case Kind::Container:
    // An undrawn container ends with a tailer alone, without the header that a drawn one gets.
    case Kind::Dimension: end(drawn ? containerEnd : unseen, drawn); break;
    case Kind::Strokes: m_context.sendTailerMessage(HeaderCode::OwnStrokes); break;
    default: break;
    }
}

bool ZrGiStateTransitionEngine::openPrimitivesSegmentIfRequired()
{
    // Only a result of true has pushed a frame. After false, closePrimitivesSegment() would close
    // the object that is open around the strokes.
    if (m_frames.empty() || !holdsEntities())
        return false;
    m_frames.push_back({Kind::Strokes, m_frames.back().isNested});
    m_context.sendHeaderMessage(nullptr, HeaderCode::OwnStrokes);
    return true;
}

void ZrGiStateTransitionEngine::closePrimitivesSegment()
{
    close(true);
}
