/*
 * Keeps the line and the text of a dimension where somebody has put them on paper, by going from
 * the chosen places each time. The constructor finds the one move that all measured objects share,
 * and from it the way on paper since the choice. Once the dimension has followed, follow() lays
 * its line and text from the remembered copy and records the new way and places. The choices live
 * in the document, by the id of the ties, and are also written into the ties where the present
 * places alone couldn't give them back.
 */
#include "text/places_on_paper.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <tuple>
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/following_places.h"
#include "database/dimensions/measured_space.h"
#include "database/filer/field_values.h"
#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "text/changed_views.h"
#include "text/line_beside_outline.h"

namespace
{
struct ChosenPlaces {
    std::unique_ptr<ZrRxObject> dimension; // as somebody has left it
    ZrGeMatrix3d way;                      // on paper, of what it measures since then
    std::vector<ZrGePoint3d> places;       // of the dimension since it has followed that
};
struct AllChosenPlaces {
    std::map<ZrDbObjectId, ChosenPlaces> byTies;
};
} // namespace

static std::vector<ZrGePoint3d> placesOf(const ZrDbDimension& dimension)
{
    ZrArray<ZrGePoint3d> places;
    dimension.getStretchPoints(places);
    return {places.begin(), places.end()};
}

static std::vector<ZrGePoint3d> allPointsOf(const ZrDbDimension& dimension)
{
    const zr::DimensionData& data = zr::dataOf(&dimension);
    std::vector<ZrGePoint3d> points(std::begin(data.points), std::end(data.points));
    points.push_back(data.textPlace);
    return points;
}

static std::unique_ptr<ZrRxObject> copyWith(const ZrDbDimension& dimension,
                                            const std::vector<ZrGePoint3d>& points)
{
    std::unique_ptr<ZrRxObject> copy(dimension.clone());
    zr::DimensionData& data = zr::dataOf(static_cast<const ZrDbDimension*>(copy.get()));
    // Only a full list is laid in, with the text's place last, as allPointsOf() writes it. With
    // any other count the copy keeps the places of the dimension itself.
    if (points.size() == std::size(data.points) + 1) {
        std::copy_n(points.begin(), std::size(data.points), data.points);
        data.textPlace = points.back();
    }
    return copy;
}

// Who has moved it since has chosen others.
static ChosenPlaces& chosenPlacesOf(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    ChosenPlaces& chosen = GetDocGlobals()->part<AllChosenPlaces>().byTies[ties.objectId()];
    const std::vector<ZrGePoint3d> now = placesOf(dimension);
    // The choice holds as long as the points are exactly those that follow() left behind. An entry
    // without places has not been followed yet and is normally made anew.
    if (chosen.dimension && chosen.places == now)
        return chosen;
    const zr::PlacesFromElsewhere& kept = zr::dataOf(&ties).places; // of another day, or before U
    // An empty list would equal that of a record that was never filled, so it can't prove
    // anything.
    if (!now.empty() && kept.now == now)
        chosen = {copyWith(dimension, kept.chosen), kept.way, now};
    else
        chosen = {std::unique_ptr<ZrRxObject>(dimension.clone()), {}, {}};
    return chosen;
}

// Else all can be found again from where it lies now.
static bool showsFromElsewhere(const ZrGeMatrix3d& way, const ZrGeVector3d& normal)
{
    return !way.isUniScaledOrtho() || !(way * normal).isCodirectionalTo(normal);
}

// Nothing: it has another shape.
static std::optional<ZrGeMatrix3d> moveInRound(ZrDbObjectId object, const AnnotationRound& round)
{
    // An object without an old state in this round has not changed, so it counts as moved by
    // nothing.
    return round.before.contains(object) ? moveOf(object, round.before) : std::optional(ZrGeMatrix3d());
}

// Ends that follow nothing stay.
static std::optional<ZrGeMatrix3d> moveOfAll(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension,
                                             const AnnotationRound& round)
{
    std::optional<ZrGeMatrix3d> move;
    constexpr int endsOfArc = 2; // whose centre goes with them
    const int feet =
        dimension.isKindOf(ZrDbArcDimension::desc()) ? endsOfArc : static_cast<int>(dimension.feet().size());
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        // Further points matter only if they follow something. A foot that follows nothing counts
        // as unmoved, so any real move of another foot contradicts it.
        if (!ties.follows(i) && i >= feet)
            continue;
        const auto own =
            ties.follows(i) ? moveInRound(ties.pointRef(i).geometry, round) : std::optional(ZrGeMatrix3d());
        // If one foot went 5 to the right and the other stayed, there is no common move, and the
        // places aren't kept.
        if (!own || (move && !move->isEqualTo(*own)))
            return {};
        move = own;
    }
    return move;
}

// As the dimension is seen.
static bool isMirrored(const ZrGeMatrix3d& way, const ZrGeVector3d& normal)
{
    // The two axes and the normal are right-handed, so their images show whether the way keeps
    // that.
    const ZrGeVector3d x = normal.perpVector(), y = normal.crossProduct(x);
    // With the normal (0,0,1), a mirroring that turns (1,0,0) into (-1,0,0) and keeps (0,1,0)
    // gives the product -1: mirrored. A half turn reverses both axes and gives 1.
    return (way * x).normal().crossProduct((way * y).normal()).dotProduct(normal) <
           -ZrGeContext::gTol.equalVector();
}

// An arc's ends change places when it is mirrored, so those of an aligned length may, too.
static zr::Seen sideOfLine(const ZrGeMatrix3d& way, const ZrDbDimension& before, const ZrDbDimension& now)
{
    const auto* const length = ZrDbLinearDimension::cast(&now);
    if (!length)
        return zr::Seen::AsBefore;
    const auto asideOf = [](const ZrDbLinearDimension& line) {
        return line.normal().crossProduct(line.direction());
    };
    // The remembered dimension is a copy of the same one, so it is linear if the present one is.
    const ZrGeVector3d aside = way * asideOf(static_cast<const ZrDbLinearDimension&>(before));
    // The side it had, carried along, is compared with the side it has now. With the normal
    // (0,0,1), the direction (1,0,0) has the side (0,1,0); if the present side is (0,-1,0), the
    // product is -1 and the line counts as mirrored.
    return aside.normal().dotProduct(asideOf(*length)) < -ZrGeContext::gTol.equalVector()
               ? zr::Seen::Mirrored
               : zr::Seen::AsBefore;
}

// The drawing may be closed before its view looks from there again.
static void keep(ZrDbDimAssoc& ties, const ChosenPlaces& chosen)
{
    const auto& before = static_cast<const ZrDbDimension&>(*chosen.dimension);
    const zr::PlacesFromElsewhere places =
        showsFromElsewhere(chosen.way, before.normal())
            ? zr::PlacesFromElsewhere{allPointsOf(before), chosen.places, chosen.way}
            : zr::PlacesFromElsewhere();
    zr::PlacesFromElsewhere& kept = zr::dataOf(&ties).places;
    // The ties are opened for writing only if the record differs. An empty record replaces an old
    // one that is no longer needed.
    if (!(kept == places) && ties.upgradeOpen() == Zorv::eOk)
        std::ignore = zr::changeField(&ties, kept, places);
}

PlacesOnPaper::PlacesOnPaper(ZrDbDimAssoc& ties, const AnnotationRound& round) : m_ties(ties), m_round(round)
{
    // Without document globals the id is null, no move is found, and areKept() stays false.
    const ZrDbObjectPointer<ZrDbDimension> dimension(GetDocGlobals() ? ties.dimObjId() : ZrDbObjectId());
    m_move = dimension ? moveOfAll(ties, *dimension, round) : std::nullopt;
    if (!m_move)
        return;
    // Read from the right: from the old paper back into the model, along with the move, and onto
    // the paper of the present view. A view that goes from scale 1 to 2 over unmoved objects gives
    // a doubling.
    if (const auto view = zr::throughView(zr::viewOf(ties, *dimension)))
        m_way = view->toDimension * *m_move * spaceBefore(*view, ties, round.before).toDimension.inverse();
    else if (dimension->isKindOf(ZrDbAlignedDimension::desc()) && isMirrored(*m_move, dimension->normal()))
        m_way = m_move;
    // The new step is put in front of the way so far, so a doubling after a halving leads back to
    // the chosen size. This has to happen before the dimension follows, while its points still
    // match the remembered ones; it also fills the entry that follow() relies on.
    if (m_way)
        m_way = *m_way * chosenPlacesOf(ties, *dimension).way;
}

void PlacesOnPaper::follow() const
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(areKept() ? m_ties.dimObjId() : ZrDbObjectId(),
                                                     ZrDb::kForWrite);
    if (!dimension)
        return;
    // The entry is taken directly, since chosenPlacesOf() would compare points that have moved by
    // now and could drop the choice.
    ChosenPlaces& chosen = GetDocGlobals()->part<AllChosenPlaces>().byTies[m_ties.objectId()];
    const auto& before = static_cast<const ZrDbDimension&>(*chosen.dimension);
    zr::layLineOnPaper(*dimension, before, sideOfLine(*m_way, before, *dimension));
    LineBesideOutline(m_ties, before, [this](ZrDbObjectId object) {
        const auto own = moveInRound(object, m_round);
        // Only objects that went along, or made the same move, are carried by the way on paper.
        return m_round.wentAlong(object) || (own && own->isEqualTo(*m_move)) ? m_way : std::nullopt;
    }).follow(*dimension, m_round.shown);
    zr::layTextOnPaper(*dimension, before);
    chosen.way = *m_way;
    // The points are read after everything is laid, so a difference next time means that somebody
    // has moved them.
    chosen.places = placesOf(*dimension);
    keep(m_ties, chosen);
}
