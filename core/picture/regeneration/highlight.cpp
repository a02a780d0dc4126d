#include "regeneration/highlight.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"

short gHighlightMode = 1;

namespace
{
constexpr int everyViewport = -1;
int turnPale[PaleObjects::KindCount] = {}; // how many want it

// 0: there is nothing to show.
Vrel::Segment shownSegment(const ZrDbStub* entity)
{
    return gHighlightMode && ZrDisplay::curDisplay() ? segmentOf(entity) : 0;
}

Vrel::eHighlightType typeOf(ZrGiHighlightStyle style)
{
    switch (style) {
    case kHighlightUnderPointer:
        return getSysVarInt(L"PRESELECTIONEFFECT") ? Vrel::kGlow : Vrel::kThickDashed;
    case kHighlightGlow: return Vrel::kGlow;
    default: return turnPale[PaleObjects::Selected] && canTurnPale() ? Vrel::kPale : Vrel::kUsual;
    }
}

// Styles that change an object itself instead of drawing over it.
Vrel::eAttributeOverride lookOf(int style)
{
    switch (style) {
    case kHighlightOverride:
    case EntityLook::Faded: return Vrel::kFaded;
    case kHighlightToDelete:
    case EntityLook::Coloured: return Vrel::kInHighlightColour;
    default: return Vrel::kOwnLook;
    }
}

void setLook(ZrDbStub* entity, Vrel::eAttributeOverride look)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    const Vrel::Segment segment = display ? segmentOf(entity) : 0;
    if (segment)
        display->SegmentAttributeOverride(segment, everyViewport, look);
}

void highlight(const ZrDbStub* entity, ZrGiHighlightStyle style)
{
    if (const Vrel::Segment segment = shownSegment(entity))
        ZrDisplay::curDisplay()->HighlightSegment(segment, typeOf(style), false);
}

// Calls with the outermost object's segment, the keys on the way, and each marker.
template <class Change>
void forEachPart(int count, ZrDbStub* const* path, int markerCount, const long long* markers,
                 const Change& change)
{
    const Vrel::Segment segment = count > 0 ? shownSegment(path[0]) : 0;
    if (!segment)
        return;
    std::vector<std::int64_t> keys;
    for (int i = 0; i < count; ++i)
        keys.push_back(segmentKey(path[i]));
    constexpr long long all = 0;
    if (markerCount == 0)
        change(*ZrDisplay::curDisplay(), segment, keys, all);
    for (int i = 0; i < markerCount; ++i)
        change(*ZrDisplay::curDisplay(), segment, keys, markers[i]);
}
} // namespace

// Whole objects

void enthilit(ZrDbStub* entity, bool)
{
    highlight(entity, kHighlightSelected);
}

void entdehilit(ZrDbStub* entity)
{
    if (const Vrel::Segment segment = shownSegment(entity))
        ZrDisplay::curDisplay()->DehighlightSegment(segment, Vrel::kDropHighlight);
}

void rementhilit(ZrDbStub* entity, bool quick)
{
    enthilit(entity, quick);
}
void mentdehilit(ZrDbStub* entity)
{
    entdehilit(entity);
}

void highlightObjects(const std::vector<ZrDbStub*>& objects, bool highlighted)
{
    std::vector<Vrel::Segment> segments;
    segments.reserve(objects.size());
    for (const ZrDbStub* const each : objects)
        if (const Vrel::Segment segment = shownSegment(each))
            segments.push_back(segment);
    if (segments.empty())
        return;
    if (highlighted)
        ZrDisplay::curDisplay()->HighlightSegments(segments, typeOf(kHighlightSelected));
    else
        ZrDisplay::curDisplay()->DehighlightSegments(segments);
}

bool isAnythingHighlighted()
{
    return ZrDisplay::curDisplay() && ZrDisplay::curDisplay()->IsAnythingHighlighted();
}

void highlightEntity(const ZrDbFullSubentPath& path, int style)
{
    if (path.objectIds().length() != 1 || !path.subentId().isNull())
        return highlightPath(path, style != 0);
    ZrDbStub* const entity = path.objectIds()[0];
    if (gHighlightMode && (style == kHighlightNone || lookOf(style) != Vrel::kOwnLook))
        setLook(entity, lookOf(style));
    if (style == kHighlightNone)
        entdehilit(entity);
    else if (lookOf(style) == Vrel::kOwnLook)
        highlight(entity, static_cast<ZrGiHighlightStyle>(style));
}

// Parts

void highlightPath(const ZrDbFullSubentPath& path, bool highlighted)
{
    std::vector<ZrDbStub*> objects;
    for (const ZrDbObjectId object : path.objectIds())
        objects.push_back(object);
    const long long marker = path.subentId().index();
    const int count = static_cast<int>(objects.size());
    if (highlighted)
        menthilit_sub(count, objects.data(), 1, &marker, kHighlightSelected);
    else
        mentdehilit_sub(count, objects.data(), 1, &marker);
}

void menthilit_sub(int count, ZrDbStub* const* path, int markerCount, const long long* markers,
                   ZrGiHighlightStyle style)
{
    if (count == 1 && markerCount == 0)
        return highlight(path[0], style);
    forEachPart(count, path, markerCount, markers,
                [&](ZrDisplay& display, Vrel::Segment segment, const auto& keys, long long marker) {
                    display.HighlightSubsegment(segment, count, keys.data(), marker, everyViewport,
                                                typeOf(style), false);
                });
}

void mentdehilit_sub(int count, ZrDbStub* const* path, int markerCount, const long long* markers)
{
    if (count == 1 && markerCount == 0)
        return entdehilit(path[0]);
    forEachPart(count, path, markerCount, markers,
                [&](ZrDisplay& display, Vrel::Segment segment, const auto& keys, long long marker) {
                    display.DehighlightSubsegment(segment, count, keys.data(), marker, everyViewport);
                });
}

PaleObjects::PaleObjects(Which which) : m_which(which)
{
    ++turnPale[which];
}
PaleObjects::~PaleObjects()
{
    --turnPale[m_which];
}

bool canTurnPale()
{
    const ZrViewport* const viewport = GetCurVP();
    return !viewport || !fillsFaces(*viewport);
}

MarkedPath::MarkedPath(ZrDbFullSubentPath path) : m_path(std::move(path))
{
    m_isPale = turnPale[PaleObjects::UnderPointer] && canTurnPale() && m_path.subentId().isNull() &&
               m_path.objectIds().length() == 1;
    if (m_isPale) {
        addEntHighlightOverride(m_path.objectIds().first(), EntityLook::Faded);
        return;
    }
    if (!m_path.subentId().isNull())
        if (const ZrDbObjectPointer<ZrDbEntity> entity(m_path.objectIds().first()); entity)
            entity->getGsMarkersAtSubentPath(m_path, m_markers);
    const std::vector<ZrDbStub*> way = objects();
    menthilit_sub(static_cast<int>(way.size()), way.data(), m_markers.length(), m_markers.begin(),
                  kHighlightUnderPointer);
}

void MarkedPath::takeBack() const
{
    if (m_isPale)
        return removeEntHighlightOverride(m_path.objectIds().first());
    const std::vector<ZrDbStub*> way = objects();
    mentdehilit_sub(static_cast<int>(way.size()), way.data(), m_markers.length(), m_markers.begin());
}

std::vector<ZrDbStub*> MarkedPath::objects() const
{
    return {m_path.objectIds().begin(), m_path.objectIds().end()};
}

void addEntHighlightOverride(ZrDbStub* entity, int style)
{
    setLook(entity, lookOf(style));
}
void removeEntHighlightOverride(ZrDbStub* entity)
{
    setLook(entity, Vrel::kOwnLook);
}
