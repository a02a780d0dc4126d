/*
 * Keeps the cuts of multilines in step with the multilines that cross them. The constructor notes
 * which ends of cuts lie on a crossing with another multiline of the list, and keep() later works
 * out the same crossings from the current geometry and moves those ends there. So the object has
 * to be made before the multilines change and keep() called afterwards.
 */
#include "database/multilines/mline_meetings.h"

#include <cmath>
#include <optional>
#include <utility>

#include "database/multilines/mline_data.h"
#include "database/open_objects.h"

using zr::MlineCut, zr::MlineGeometry;

// Along the line that is cut. Nothing: the other one doesn't cross it.
static std::optional<double> meetingOf(const MlineGeometry& own, const MlineCut& cut,
                                       const MlineGeometry& other, int segment, int line)
{
    if (cut.segment >= own.segments() || cut.line >= std::ssize(own.offsets))
        return {}; // of a style that has more
    const double offset = own.offsets[cut.line],
                 place = zr::meeting(own, cut.segment, offset, other, segment, other.offsets[line]);
    const auto isWithin = [near = ZrGeContext::gTol.equalPoint()](MlineGeometry::Span span, double along) {
        return along >= span.from - near && along <= span.to + near;
    };
    // zr::meeting gives a place along own's line, which must fall within that segment and, turned
    // into a point and measured along the other line, within the other segment too. Both spans are
    // widened by the tolerance, so lines that just touch at a corner still meet.
    return isWithin(own.span(cut.segment, offset), place) &&
                   isWithin(other.span(segment, other.offsets[line]),
                            other.along(segment, own.at(cut.segment, place, offset)))
               ? std::optional(place)
               : std::nullopt;
}

static MlineGeometry geometryOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbMline> mline(id);
    return mline ? zr::geometryOf(mline.object(), zr::lookOf(mline.object())) : MlineGeometry();
}

static bool lieAlike(ZrDbObjectId one, ZrDbObjectId other)
{
    return ZrDbObjectPointer<ZrDbMline>(one)->normal() == ZrDbObjectPointer<ZrDbMline>(other)->normal();
}

zr::MlineMeetings::MlineMeetings(const std::vector<ZrDbObjectId>& mlines)
{
    // Each geometry is worked out once here, as every pair of multilines is compared below.
    std::map<ZrDbObjectId, MlineGeometry> all;
    for (const ZrDbObjectId id : mlines)
        all[id] = ::geometryOf(id);
    const auto add = [&](ZrDbObjectId id, std::size_t cut, ZrDbObjectId other, int segment, int line) {
        const MlineGeometry& own = all[id];
        const auto meeting = meetingOf(own, own.cuts[cut], all[other], segment, line);
        // The member pointer records which end lies on the crossing, so keep() can write to that
        // same end. For a cut from 4 to 6, a meeting at 6 records only its to.
        for (double MlineCut::*const place : {&MlineCut::from, &MlineCut::to})
            if (meeting && std::abs(own.cuts[cut].*place - *meeting) <= ZrGeContext::gTol.equalPoint())
                m_ends[id].push_back({cut, own.cuts.size(), place, other, segment, line});
    };
    for (const auto& [id, own] : all)
        for (const auto& [other, across] : all)
            for (std::size_t cut = 0; other != id && lieAlike(id, other) && cut < own.cuts.size(); ++cut)
                for (int segment = 0; segment < across.segments(); ++segment)
                    for (int line = 0; line < std::ssize(across.offsets); ++line)
                        add(id, cut, other, segment, line);
}

void zr::MlineMeetings::keep() const
{
    for (const auto& [id, ends] : m_ends) {
        const MlineGeometry own = ::geometryOf(id);
        const ZrDbObjectPointer<ZrDbMline> mline(id, ZrDb::kForWrite);
        // The ends refer to cuts by index, which holds only while their number is unchanged. The
        // write check is made here because dataOf below changes the cuts directly.
        if (!mline || own.cuts.size() != ends.front().cuts || mline->assertWriteEnabled() != Zorv::eOk)
            continue; // some have met, or closed
        std::vector<MlineCut> cuts = own.cuts;
        // An end whose crossing is gone keeps its present place. The other multiline is never the
        // one open for writing, since the constructor skips pairing a multiline with itself.
        for (const End& end : ends)
            if (const auto place =
                    meetingOf(own, own.cuts[end.cut], ::geometryOf(end.other), end.segment, end.line))
                cuts[end.cut].*end.place = *place;
        MlineGeometry kept;
        // Ends can change sides when they move: a cut whose from goes to 7 and to goes to 5 is
        // kept as 5 to 7.
        for (const MlineCut& cut : cuts)
            kept.addCut({cut.segment, cut.line, std::min(cut.from, cut.to), std::max(cut.from, cut.to)});
        dataOf(mline.object()).cuts = kept.cuts;
    }
}
