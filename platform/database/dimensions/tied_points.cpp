/*
 * Finds the point of an object that a dimension measures, writes it down as a TiedPoint, and finds
 * it again from that later. Start, end, middle and nearest points of a curve are kept as a segment
 * and a share of it. Other points, and those within blocks, are kept as a number among all points
 * of their kind on one piece, with the handles of the references that lead to it. pointThere()
 * writes such ties through PointSearch; placeOf() and arcAt() read them. Both sides must list
 * places and points in the same order, or stored numbers would mean other points.
 */
#include "database/dimensions/tied_points.h"

#include <algorithm>
#include <cmath>

#include "database/blocks/block_contents.h"
#include "database/body_extensions.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"

namespace zr
{

namespace
{

using Places = std::vector<ZrGeMatrix3d>; // a reference may show its block in rows and columns

// An object with one matrix for each time it is shown, from its own coordinates to those around
// the outermost object. A null id means that it is gone.
struct ShownPiece {
    ZrDbObjectId id;
    Places places;
};

// Parameters of polylines count their corners; other curves are measured by their length.
bool isByParameter(int place)
{
    return place == ZrDbPointRef::Start || place == ZrDbPointRef::End || place == ZrDbPointRef::Middle ||
           place == ZrDbPointRef::Nearest;
}

std::optional<ZrGePoint3d> placeOnCurve(const ZrDbCurve& curve, const ZrDbPointRef& from)
{
    constexpr double half = 0.5;
    ZrGePoint3d place;
    double start = 0, end = 0, length = 0, param = 0;
    if (curve.paramRange(start, end) != Zorv::eOk)
        return {};
    if (from.segment > 0) {
        // Segments count from 1, and segment n runs from parameter n - 1 to n. The middle of
        // segment 3 is at 2.5; a share of 0.25 on it gives 3 - 0.75 = 2.25.
        const double back = from.place == ZrDbPointRef::Start                       ? 1
                            : from.place == ZrDbPointRef::Middle                    ? half
                            : from.place == ZrDbPointRef::Nearest && from.share > 0 ? 1 - from.share
                                                                                    : 0;
        // A curve that has lost this segment has no such place any more.
        const bool isThere = from.segment <= end && curve.pointAt(from.segment - back, place) == Zorv::eOk;
        return isThere ? std::optional(place) : std::nullopt;
    }
    if (from.place == ZrDbPointRef::Start || from.place == ZrDbPointRef::End) {
        const auto status =
            from.place == ZrDbPointRef::Start ? curve.getStartPoint(place) : curve.getEndPoint(place);
        return status == Zorv::eOk ? std::optional(place) : std::nullopt;
    }
    // Without a segment the share is one of the length, not of the parameter: 0.25 on a curve of
    // length 8 is 2 along it.
    const double share = from.place == ZrDbPointRef::Middle ? half : from.share;
    const bool isThere = curve.lengthAt(end, length) == Zorv::eOk &&
                         curve.paramAtLength(length * share, param) == Zorv::eOk &&
                         curve.pointAt(param, place) == Zorv::eOk;
    return isThere ? std::optional(place) : std::nullopt;
}

Places placesIn(const ZrDbBlockReference& reference, const Places& around)
{
    const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
    Places places;
    for (const ZrGeMatrix3d& each : around)
        for (int row = 0; row < data.rows; ++row)
            for (int column = 0; column < data.columns; ++column)
                places.push_back(each * ZrGeMatrix3d::translation(data.offsetOf(column, row)) *
                                 reference.blockTransform());
    return places;
}

std::vector<ZrGePoint3d> pointsOf(const ShownPiece& piece, int kind)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(piece.id);
    ZrArray<ZrGePoint3d> own;
    ZrArray<int> ids;
    if (entity)
        entity->getOsnapPoints(kind, 0, {}, {}, {}, own, ids, {});
    std::vector<ZrGePoint3d> points;
    // All points of the first place come before those of the second. With 4 points on the object,
    // index 6 is its third point in the second place.
    for (const ZrGeMatrix3d& place : piece.places)
        for (const ZrGePoint3d& each : own)
            points.push_back(place * each);
    return points;
}

// Of what the block shows: a reference's file has handles of its own. Null: it isn't loaded.
ZrDbDatabase* drawingIn(ZrDbObjectId block)
{
    block.convertToRedirectedId(); // of a reference within another one
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record && record->isFromExternalReference() ? record->xrefDatabase() : block.database();
}

bool isReplaced(ZrDbObjectId block)
{
    block.convertToRedirectedId();
    return zr::referenceOf(block).isReplaced;
}

// Nothing: nobody knows, as a file isn't loaded. A null one: it is gone.
std::optional<ShownPiece> pieceOf(const TiedPoint& tied)
{
    // Begins with the tied object itself, in place. With neither path nor piece it is also the
    // result.
    ShownPiece shown{tied.point.geometry, {ZrGeMatrix3d()}};
    std::vector<std::uint64_t> way = tied.number.path;
    if (tied.number.piece)
        way.push_back(tied.number.piece);
    // Goes inwards, one reference for each handle. Path {A} and piece B open the object, look up A
    // in its block's drawing, then open A and look up B. Each handle is looked up in the drawing
    // that the block comes from, since handles are only unique within one.
    for (const std::uint64_t handle : way) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(shown.id);
        if (!reference || isReplaced(reference->blockTableRecord()))
            return ShownPiece();
        ZrDbDatabase* const drawing = drawingIn(reference->blockTableRecord());
        if (!drawing)
            return {};
        shown.places = placesIn(*reference, shown.places);
        // Cleared first, so that a handle that isn't found leaves a null id; the next round, or
        // the caller, then takes the piece as gone.
        shown.id = {};
        drawing->getZrDbObjectId(shown.id, false, ZrDbHandle(handle));
    }
    return shown;
}

// Looks for the place on an object, or on what a reference shows.
class PointSearch
{
public:
    // The callback is kept by reference and has to outlive the search.
    PointSearch(const ZrDbDimension& dimension, int index, MeasuredSpace space,
                const ZrDbDimAssoc::PlaceNow& placeNow)
        : m_dimension(dimension), m_space(std::move(space)), m_isRound(measuresCircle(dimension)),
          m_placeNow(placeNow)
    {
        dimension.findOnObject(index, m_before);
    }

    std::optional<TiedPoint> find(ZrDbObjectId object, std::span<const int> kinds)
    {
        for (const int kind : kinds) {
            // A start is looked for as an end, for which findOnCurve() tries both. The kind has to
            // be set before placeNow(), which passes it on.
            m_kind = kind == ZrDbPointRef::Start ? int{ZrDbPointRef::End} : kind;
            m_place = placeNow(m_before);
            if (m_isRound) {
                m_dimension.findMeasured(1, m_end);
                m_end = placeNow(m_end);
                m_centre = placeNow(centreOfMeasured(m_dimension));
            }
            findOn({object, {ZrGeMatrix3d()}}, object);
            // The kinds are tried in the given order, and the first that finds something wins,
            // even if a later one would lie nearer.
            if (m_found)
                return m_found;
        }
        return {};
    }

private:
    // The dimension's normal, brought into the space of the object.
    ZrGeVector3d sight() const { return (m_space.toDimension.inverse() * m_dimension.normal()).normal(); }
    ZrGePoint3d placeNow(const ZrGePoint3d& before) const
    {
        // The callback works in the object's space, so the place goes there and back. Without a
        // callback nothing has moved.
        return m_placeNow ? m_space.here(m_placeNow(m_kind, m_space.there(before), sight()), before) : before;
    }

    void findOn(const ShownPiece& piece, ZrDbObjectId object)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(piece.id);
        if (!entity || ZrDbHatch::cast(entity.object())) // whose lines end wherever they meet an edge
            return;
        const auto* const curve = ZrDbCurve::cast(entity.object());
        // Parameters serve only for the object itself, as placeOf() reads them from the tied
        // object without following a path. A curve within a block gets a number instead. A
        // reference is asked for points of its own first, then for what its block shows.
        if (m_isRound)
            findArc(*entity, piece, object);
        else if (curve && piece.id == object && isByParameter(m_kind))
            findOnCurve(*curve);
        else
            findNumbered(piece, object);
        if (const auto* const reference = ZrDbBlockReference::cast(entity.object()))
            findIn(*reference, piece, object);
    }

    void findIn(const ZrDbBlockReference& reference, const ShownPiece& around, ZrDbObjectId object)
    {
        if (BlockDepth::isTooDeep())
            return;
        // Counts as one level until this call returns, which ends the descent into nested blocks.
        const BlockDepth deeper;
        const Places places = placesIn(reference, around.places);
        // The path leaves out the tied object, as pieceOf() starts from it. It is taken off again
        // below, so that neighbours of this reference don't inherit it.
        if (around.id != object)
            m_path.push_back(around.id.handle().value());
        ZrDbQuickSpaceIterator walk;
        if (walk.setSpace(reference.blockTableRecord()))
            do {
                if (const ZrDbEntity* const entity = walk.impEntity(); entity && mayBeOn(*entity, places))
                    findOn({walk.currentStub(), places}, object);
            } while (walk.nextStub());
        if (around.id != object)
            m_path.pop_back();
    }

    // There may be very many.
    bool mayBeOn(const ZrDbEntity& piece, const Places& places) const
    {
        ZrDbExtents box;
        // Boxes are compared in X and Y only, which needs a dimension that lies flat. A circle may
        // have its centre or measured place outside of the box of an arc, and without a box
        // nothing can be ruled out: such pieces are searched.
        if (m_isRound || !m_dimension.normal().isParallelTo(ZrGeVector3d::kZAxis) ||
            piece.getGeomExtents(box) != Zorv::eOk || !box.isValid())
            return true;
        const double blur = blurAt(m_place);
        return std::ranges::any_of(places, [&](const ZrGeMatrix3d& place) {
            ZrDbExtents there = box;
            there.transformBy(m_space.toDimension * place);
            return m_place.x >= there.minPoint().x - blur && m_place.x <= there.maxPoint().x + blur &&
                   m_place.y >= there.minPoint().y - blur && m_place.y <= there.maxPoint().y + blur;
        });
    }

    // Dimensions lie in a plane, and what they measure above or below it: the nearest one counts.
    void see(const ZrGePoint3d& point, TiedPoint tied)
    {
        const ZrGeVector3d way = m_space.here(point, m_place) - m_place, normal = m_dimension.normal();
        const double height = way.dotProduct(normal), blur = blurAt(m_place);
        // What is left without the height must be within the blur. A later point replaces the one
        // found only if it is nearer to the plane by more than the blur: after one at height 3,
        // one at -2 wins, but another at 3 doesn't.
        if ((way - normal * height).length() > blur || (m_found && std::abs(height) >= m_height - blur))
            return;
        m_found = std::move(tied);
        m_height = std::abs(height);
    }

    void findOnCurve(const ZrDbCurve& curve)
    {
        const ZrDbObjectId id = curve.objectId();
        if (m_kind == ZrDbPointRef::Nearest)
            return findBetweenEnds(curve);
        const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(&curve);
        const int count = segments ? static_cast<int>(segments->interval().upperBound()) : 0;
        // Four sides give segments 1 to 4. A curve without segments gets a single round with 0,
        // which placeOnCurve() takes as the whole curve.
        for (int i = count > 0 ? 1 : 0; i <= count; ++i)
            seeOnCurve(curve, {.geometry = id, .place = m_kind, .segment = i});
        // The ends of all segments are all corners but the first: an open polyline of 3 segments
        // has 4. On a closed one both fall together, and see() keeps the end it found before.
        if (m_kind == ZrDbPointRef::End)
            seeOnCurve(curve, {.geometry = id, .place = ZrDbPointRef::Start, .segment = count > 0 ? 1 : 0});
    }
    void seeOnCurve(const ZrDbCurve& curve, const ZrDbPointRef& point)
    {
        if (const auto place = placeOnCurve(curve, point))
            see(*place, {point});
    }

    void findBetweenEnds(const ZrDbCurve& curve)
    {
        const ZrGePoint3d there = m_space.there(m_place);
        ZrGePoint3d place;
        double param = 0, start = 0, end = 0, length = 0, whole = 0;
        // Closest as seen along the sight, so that a curve far above or below the dimension is
        // still met at the right place.
        if (curve.getClosestPointTo(there, sight(), place) != Zorv::eOk ||
            curve.getParamAtPoint(place, param) != Zorv::eOk || curve.paramRange(start, end) != Zorv::eOk)
            return;
        ZrDbPointRef point{.geometry = curve.objectId(), .place = ZrDbPointRef::Nearest};
        if (zrdbSegmentsOf(&curve)) {
            // Parameter 2.25 becomes segment 3 with a share of 0.25, which placeOnCurve() turns
            // back into 2.25.
            point.segment = std::max(static_cast<int>(std::ceil(param)), 1);
            point.share = param - (point.segment - 1);
        } else if (curve.lengthAt(param, length) == Zorv::eOk && curve.lengthAt(end, whole) == Zorv::eOk &&
                   whole > 0) {
            point.share = length / whole;
        }
        see(place, {point});
    }

    void findNumbered(const ShownPiece& piece, ZrDbObjectId object)
    {
        const std::vector<ZrGePoint3d> points = pointsOf(piece, m_kind);
        // The number of points is kept beside the index, as placeOf() trusts the index only while
        // that number is the same.
        for (std::size_t i = 0; i < points.size(); ++i)
            see(points[i], numbered(piece, object, static_cast<int>(i), static_cast<int>(points.size())));
    }
    TiedPoint numbered(const ShownPiece& piece, ZrDbObjectId object, int index, int count) const
    {
        // Handle 0 stands for the tied object itself.
        const std::uint64_t handle = piece.id == object ? 0 : piece.id.handle().value();
        return {{.geometry = object, .place = m_kind}, {handle, m_kind, index, count, m_path}};
    }

    // The centre and a place on it tell which one is meant.
    void findArc(const ZrDbEntity& entity, const ShownPiece& piece, ZrDbObjectId object)
    {
        const int count = static_cast<int>(piece.places.size());
        // Unlike see(), this takes the first place that fits, whatever its height. The index and
        // count stored here are those of places, not of points.
        for (int i = 0; i < count && !m_found; ++i) {
            // Compared in the piece's own coordinates, where its arcs are still round even if the
            // block is stretched.
            const ZrGeMatrix3d toPiece = piece.places[static_cast<std::size_t>(i)].inverse();
            const ZrGePoint3d centre = toPiece * m_space.there(m_centre),
                              end = toPiece * m_space.there(m_end);
            const int segment = segmentWithArc(entity, centre, end);
            const auto arc = arcOf(entity, segment);
            if (!arc || !isAbout(*arc, centre) || !isOnArc(*arc, end))
                continue;
            m_found = numbered(piece, object, i, count);
            m_found->point.segment = segment;
        }
    }

    const ZrDbDimension& m_dimension;
    const MeasuredSpace m_space;
    const bool m_isRound;
    const ZrDbDimAssoc::PlaceNow& m_placeNow;
    ZrGePoint3d m_before, m_place, m_centre, m_end;
    int m_kind = 0;
    std::vector<std::uint64_t> m_path;
    std::optional<TiedPoint> m_found;
    double m_height = 0;
};

} // namespace

double blurAt(const ZrGePoint3d& place)
{
    constexpr double typed = 1e-6, share = 1e-9; // of the coordinates, which went through several matrices
    // A million units from the origin this is 0.001001, near it about a millionth.
    return typed + share * place.asVector().length();
}

std::optional<ZrGePoint3d> placeOf(const TiedPoint& tied)
{
    const NumberedPoint& number = tied.number;
    // A reference isn't a curve, so an end found within a block goes on to the numbers below,
    // though its kind is one of these.
    if (const ZrDbObjectPointer<ZrDbCurve> curve(tied.point.geometry);
        curve && isByParameter(tied.point.place))
        return placeOnCurve(*curve, tied.point);
    const std::optional<ShownPiece> piece = number.count > 0 ? pieceOf(tied) : std::nullopt;
    const std::vector<ZrGePoint3d> points =
        piece ? pointsOf(*piece, number.kind) : std::vector<ZrGePoint3d>();
    // If the object now has 5 points of this kind and had 4, the index may mean another one, so
    // there is no answer.
    const bool isThere =
        std::ssize(points) == number.count && number.index >= 0 && number.index < number.count;
    return isThere ? std::optional(points[static_cast<std::size_t>(number.index)]) : std::nullopt;
}

std::optional<ZrGeCircArc3d> arcAt(const TiedPoint& tied)
{
    const std::optional<ShownPiece> piece = pieceOf(tied);
    const ZrDbObjectPointer<ZrDbEntity> entity(piece ? piece->id : ZrDbObjectId());
    const auto arc = entity ? arcOf(*entity, tied.point.segment) : std::nullopt;
    const auto index = static_cast<std::size_t>(std::max(tied.number.index, 0));
    // The place may be gone, as when a reference has fewer rows or columns than before.
    if (!arc || index >= piece->places.size())
        return {};
    const std::unique_ptr<ZrGeCurve3d> there(arc->transformedCopy(piece->places[index]));
    const bool isRound = there && there->type() == ZrGe::kCircArc3d; // else it was stretched in one direction
    return isRound ? std::optional(static_cast<const ZrGeCircArc3d&>(*there)) : std::nullopt;
}

// Null for a tie to the object itself, for a piece that is gone, and while its file isn't loaded.
ZrDbObjectId pieceIn(const TiedPoint& tied)
{
    const std::optional<ShownPiece> piece = tied.number.piece ? pieceOf(tied) : std::nullopt;
    return piece ? piece->id : ZrDbObjectId();
}

bool hasPoint(const ZrDbDimension& dimension, const TiedPoint& tied)
{
    return measuresCircle(dimension) ? arcAt(tied).has_value() : placeOf(tied).has_value();
}

bool isThere(const ZrDbDimension& dimension, int index, const TiedPoint& tied)
{
    ZrGePoint3d foot;
    // Circles always give false here, as their ends don't stay in one place.
    const auto place =
        !measuresCircle(dimension) && dimension.findMeasured(index, foot) ? placeOf(tied) : std::nullopt;
    const auto space = place ? measuredSpace(dimension, tied.point.geometry, foot) : std::nullopt;
    if (!space)
        return false;
    const ZrGeVector3d way = space->here(*place, foot) - foot, normal = dimension.normal();
    // The same measure as in see(): heights along the normal don't count.
    return (way - normal * way.dotProduct(normal)).length() <= blurAt(foot);
}

bool waitsForFile(const TiedPoint& tied)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(tied.point.geometry);
    // The reference's own drawing is asked for separately, since pieceOf() doesn't look at it when
    // the tie has no path or piece. A piece that is gone comes back as a null one, not as nothing,
    // so it isn't waited for.
    return reference && (!drawingIn(reference->blockTableRecord()) || !pieceOf(tied));
}

bool outlastsNewShape(const TiedPoint& tied)
{
    const std::optional<ShownPiece> piece = pieceOf(tied);
    const ZrDbObjectPointer<ZrDbEntity> entity(piece ? piece->id : ZrDbObjectId());
    // Segment numbers are kept only in ties to the object itself, and shift when corners come or
    // go.
    const bool namesSide = entity && !tied.number.piece && zrdbSegmentsOf(entity.object());
    const ZrRxClass* const kind = entity ? entity->isA() : nullptr;
    const bool isBody =
        kind && (kind->queryX(ZrDbComputeVolumePE::desc()) || kind->queryX(ZrDbComputeAreaPE::desc()));
    // False also if the object can't be opened.
    return entity && !namesSide && !isBody;
}

std::optional<TiedPoint> pointThere(const ZrDbDimension& dimension, int index, ZrDbObjectId object,
                                    std::span<const int> kinds, const ZrDbDimAssoc::PlaceNow& placeNow)
{
    ZrGePoint3d place;
    // No search if the dimension measures nothing at this index or has no space in common with the
    // object.
    const auto space =
        dimension.findMeasured(index, place) ? measuredSpace(dimension, object, place) : std::nullopt;
    return space ? PointSearch(dimension, index, *space, placeNow).find(object, kinds) : std::nullopt;
}

} // namespace zr
