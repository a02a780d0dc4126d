/*
 * Breaks a block reference up into loose entities that show what its clips leave visible. It walks
 * the block and the references nested in it, and carries along the matrix to the space of the
 * outermost reference, the layer, linetype and colour inherited so far, and a stack of the clips
 * in force. What it finds is reduced to classes that the caller's test accepts, transformed, and
 * cut by one clip after the other. Curves are cut edge by edge and filled areas into strips, while
 * texts and other forms stay whole or go. What can't be converted is left out without an error.
 */
#include "database/exchange/old/clipped_forms.h"

#include <algorithm>
#include <cmath>

#include "database/blocks/block_contents.h"
#include "database/blocks/pieces.h"
#include "database/clone/cloner.h"
#include "database/curve_conversion.h"
#include "database/curves/curve_pieces.h"
#include "database/curves/round_data.h"
#include "database/exchange_files.h"
#include "database/hatch/strips.h"
#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/text/fonts_of_pieces.h"
#include "database/text/text_data.h"
#include "database/xref/references.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "geometry/composite.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"

namespace zr
{

namespace
{

using Entity = std::unique_ptr<ZrDbEntity>;
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Null if the curve can't be converted: callers then try smaller pieces or leave it out.
Entity entityAlong(const ZrGeCurve3d& edge, const ZrDbEntity& from)
{
    ZrDbCurve* made = nullptr;
    if (zrdbConvertGelibCurveToZrDbCurve(edge, made) != Zorv::eOk)
        return nullptr;
    made->setPropertiesFrom(&from);
    return Entity(made);
}

// Pieces that go on where another one ended are one, also where the curve begins.
std::vector<Edges> runsOf(const ZrDbEntity& curve, const SeenLimit& limit)
{
    Edges edges;
    std::ignore = curve.getEdges(edges);
    std::vector<Edges> runs;
    const auto goesOn = [](const Edges& run, const ZrGeCurve3d& next) {
        return run.back()->endPoint().isEqualTo(next.startPoint());
    };
    for (const auto& edge : edges)
        for (auto& piece : limit.shownOf(*edge)) {
            if (runs.empty() || !goesOn(runs.back(), *piece))
                runs.emplace_back();
            runs.back().push_back(std::move(piece));
        }
    // A closed curve may begin in the middle of a visible stretch. If side B of a square A, B, C,
    // D is hidden, the runs are A and C-D. D ends where A begins, so they become the single run
    // C-D-A.
    if (runs.size() > 1 && goesOn(runs.back(), *runs.front().front())) {
        std::ranges::move(runs.front(), std::back_inserter(runs.back()));
        runs.erase(runs.begin());
    }
    return runs;
}

std::unique_ptr<ZrDbPolyline> lightFormOf(const ZrDbEntity& entity) // null: no polyline with vertices
{
    const auto* const polyline = ZrDb2dPolyline::cast(&entity);
    return polyline ? polyline->drawnPolyline() : nullptr;
}

// Where circles are squeezed, widths only follow straight pieces.
std::unique_ptr<ZrDbPolyline> inChords(const ZrDbPolyline& bent)
{
    constexpr double tolerance = 1e-4; // of the size of each arc
    auto made = std::make_unique<ZrDbPolyline>();
    made->setPropertiesFrom(&bent);
    made->setNormal(bent.normal());
    made->setElevation(bent.elevation());
    made->setThickness(bent.thickness());
    // Linetypes then run on through the many short chords instead of starting anew at each vertex.
    made->setPlinegen(true);
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(bent.normal());
    Edges edges;
    std::ignore = bent.getEdges(edges);
    const auto add = [&](const ZrGePoint3d& place, double from, double to) {
        const ZrGePoint3d flat = toPlane * place;
        made->addVertexAt(made->numVerts(), {flat.x, flat.y}, 0, from, to);
    };
    for (std::size_t i = 0; i < edges.size(); ++i) {
        double start = 0, end = 0;
        bent.getWidthsAt(static_cast<unsigned>(i), start, end);
        const ZrGeBoundBlock3d box = edges[i]->orthoBoundBlock();
        const auto points = samplesOf(*edges[i], tolerance * box.minPoint().distanceTo(box.maxPoint()));
        const int chords = static_cast<int>(points.length()) - 1;
        // The width changes evenly from chord to chord: an arc that widens from 0 to 2 in four
        // chords gets 0 to 0.5, 0.5 to 1, 1 to 1.5 and 1.5 to 2. The last point isn't added here,
        // as the next edge begins with it.
        for (int chord = 0; chord < chords; ++chord)
            add(points[chord], start + (end - start) * chord / chords,
                start + (end - start) * (chord + 1) / chords);
        // No edge follows to add the end of an open polyline. A closed one returns to its first
        // vertex.
        if (i + 1 == edges.size() && !bent.isClosed())
            add(edges[i]->endPoint(), end, end);
    }
    made->setClosed(bent.isClosed());
    return made;
}

void addCut(const ZrDbEntity& curve, const SeenLimit& limit, OldForms& shown)
{
    const std::unique_ptr<ZrDbPolyline> source = lightFormOf(curve);
    const bool isWide = source && source->hasWidth();
    for (const Edges& run : runsOf(curve, limit)) {
        ZrGeCompositeCurve3d whole;
        // Copies, because the pieces themselves are needed below if the whole can't be converted.
        for (const auto& piece : run)
            whole.append(std::unique_ptr<ZrGeCurve3d>(piece->copy()));
        // A single piece is converted as what it is, say a line or an arc. With widths even one
        // piece goes through the composite curve, since widths are handed on just where the result
        // is a polyline.
        const bool isPlain = run.size() == 1 && !isWide;
        if (Entity made = entityAlong(isPlain ? *run.front() : whole, curve)) {
            if (auto* const polyline = ZrDbPolyline::cast(made.get()); polyline && isWide)
                takeWidths(*polyline, *source);
            shown.push_back(std::move(made));
            continue;
        }
        for (const auto& piece : run)
            if (Entity made = entityAlong(*piece, curve))
                shown.push_back(std::move(made));
    }
}

// Of a filled area what lies within the outline, or beside it.
void addCut(const ZrDbFilledArea& area, const SeenLimit& limit, OldForms& shown)
{
    const ZrGeMatrix3d toWorld = limit.toOutline.inverse();
    CrossingLoop filled{{}, false}, hidden{limit.outline, true};
    double left = HUGE_VAL, low = HUGE_VAL, right = -HUGE_VAL, high = -HUGE_VAL, height = 0;
    const auto reach = [&](ZrGePoint2d place) {
        left = std::min(left, place.x), right = std::max(right, place.x);
        low = std::min(low, place.y), high = std::max(high, place.y);
    };
    // The corners of a solid are numbered in a zigzag. Taken as 0, 1, 3, 2 they run round the
    // area, as an outline must; the strips below are put back by the same order.
    for (const int corner : {0, 1, 3, 2}) {
        ZrGePoint3d place;
        std::ignore = area.getVertexAt(corner, place);
        place = limit.toOutline * place;
        height = place.z;
        filled.outline.emplace_back(place.x, place.y);
        reach(filled.outline.back());
    }
    if (!limit.showsHeight(height, roundingAt({0, 0, height})))
        return;
    std::ranges::for_each(limit.outline, reach);
    if (!limit.hidesInside) { // a ring round the outline, which begins at its leftmost corner
        // What is hidden here lies outside the outline, so the loop has to cover that instead. It
        // runs round the outline, out along a seam to the left, round a larger rectangle and back
        // along the seam, which encloses nothing. With an outline from 0 to 10 and an area from 0
        // to 20 in X, `aside` is 20 and the rectangle reaches from -20 to 40, beyond both. The
        // seam starts at the leftmost corner so that it doesn't cross the outline.
        const double aside = right - left;
        std::ranges::rotate(hidden.outline, std::ranges::min_element(hidden.outline, {}, &ZrGePoint2d::x));
        const ZrGePoint2d begin = hidden.outline.front(), seam(left - aside, begin.y);
        hidden.outline.insert(hidden.outline.end(), {begin,
                                                     seam,
                                                     {seam.x, high + aside},
                                                     {right + aside, high + aside},
                                                     {right + aside, low - aside},
                                                     {seam.x, low - aside},
                                                     seam});
    }
    for (const Strip& strip : stripsBetween({filled, hidden})) {
        auto piece = std::make_unique<ZrDbSolid>();
        piece->setPropertiesFrom(&area);
        piece->setNormal(area.normal());
        piece->setElevation(area.elevation());
        constexpr int corners[] = {0, 1, 3, 2};
        for (std::size_t i = 0; i < strip.size(); ++i)
            piece->setVertexAt(corners[i], toWorld * ZrGePoint3d(strip[i].x, strip[i].y, height));
        shown.push_back(std::move(piece));
    }
}

// The ends are compared, not the shapes: a piece of this very edge with both its ends is the edge
// itself.
bool isWhole(const ZrGeCurve3d& edge, const Edges& shown)
{
    return shown.size() == 1 && shown[0]->startPoint().isEqualTo(edge.startPoint()) &&
           shown[0]->endPoint().isEqualTo(edge.endPoint());
}

void addShown(Entity form, const SeenLimit& limit, OldForms& shown)
{
    Edges edges;
    std::ignore = form->getEdges(edges);
    const auto* const area = ZrDbFilledArea::cast(form.get());
    if (!area && !ZrDbCurve::cast(form.get())) {
        // Neither curve nor area, so it can't be cut: the centre of its box decides for the whole.
        // Without extents it is dropped.
        ZrDbExtents box;
        if (form->getGeomExtents(box) == Zorv::eOk &&
            limit.shows(box.minPoint() + (box.maxPoint() - box.minPoint()) / 2))
            shown.push_back(std::move(form));
    } else if (area) {
        addCut(*area, limit, shown);
    } else if (std::ranges::all_of(edges,
                                   [&](const auto& edge) { return isWhole(*edge, limit.shownOf(*edge)); })) {
        // Nothing is cut off, so the form keeps its class: a circle stays a circle. A curve that
        // gives no edges gets here as well.
        shown.push_back(std::move(form));
    } else {
        addCut(*form, limit, shown);
    }
}

// MIRRTEXT keeps texts readable that are mirrored on their own. Blocks show them mirrored.
Entity mirroredAsSeen(const ZrDbText& text, const ZrGeMatrix3d& matrix)
{
    Entity copy(ZrDbEntity::cast(text.clone()));
    auto& data = static_cast<TextData&>(*copy->impEntity());
    // The alignment point is kept in the text's own frame across the change, then put back through
    // the new frame, so it stays where it was relative to the letters. Changing the data directly
    // goes round the entity's own way of being mirrored.
    const ZrGePoint2d aligned = data.place.frame().from(data.alignment);
    if (!data.transformBy(matrix))
        return nullptr;
    data.alignment = data.place.frame().at(aligned);
    return copy;
}

// As they lie in the block around it.
OldForms piecesInBlock(const ZrDbEntity& entity, const ZrGeMatrix3d& toBlock)
{
    if (std::unique_ptr<ZrDbPolyline> light = lightFormOf(entity)) { // others lose their widths
        // Arcs that are squeezed out of round can't stay arcs of a polyline, and would lose their
        // widths. Straight chords keep them, so they have to be made before the matrix is applied.
        if (light->isBent() && light->hasWidth() && !keepsCirclesRound(toBlock, light->normal()))
            light = inChords(*light);
        light->copyXData(&entity);
        return piecesUnder(*light, toBlock);
    }
    const auto* const text = ZrDbText::cast(&entity);
    if (!text)
        return piecesUnder(entity, toBlock);
    OldForms seen;
    if (Entity made = mirroredAsSeen(*text, toBlock))
        seen.push_back(std::move(made));
    return seen;
}

// The share of lines along the text, from its lower to its upper edge, that no outline hides.
double shareSeen(const ZrDbText& text, const std::vector<SeenLimit>& limits)
{
    constexpr int lines = 8;
    ZrArray<ZrGePoint3d> corners;
    if (text.getBoundingPoints(corners) != Zorv::eOk || corners.length() != 4)
        return 0;
    const ZrGeVector3d along = corners[1] - corners[0], rise = corners[3] - corners[0];
    double seen = 0;
    // Eight lines at 1/16, 3/16 and so on up to 15/16 of the height stand for the whole text. If a
    // clip hides its lower half, four of them remain in full, which gives 0.5. Each outline cuts
    // what the one before has left.
    for (int i = 0; i < lines; ++i) {
        const ZrGePoint3d start = corners[0] + rise * ((i + 0.5) / lines);
        Edges pieces;
        pieces.push_back(std::make_unique<ZrGeLineSeg3d>(start, start + along));
        for (const SeenLimit& limit : limits) {
            Edges shown;
            for (const auto& piece : pieces)
                std::ranges::move(limit.shownOf(*piece), std::back_inserter(shown));
            pieces = std::move(shown);
        }
        for (const auto& piece : pieces)
            seen += piece->length();
    }
    // A text without width counts as hidden, as does one whose corners aren't known.
    return along.length() > 0 ? seen / lines / along.length() : 0;
}

// What its own reference says in its place.
Entity asText(const ZrDbTaggedText& attribute)
{
    auto text = std::make_unique<ZrDbText>(attribute.position(), attribute.plainText(), attribute.textStyle(),
                                           attribute.height(), attribute.rotation());
    text->setPropertiesFrom(&attribute);
    text->setNormal(attribute.normal());
    text->setPosition(attribute.position());
    text->setWidthFactor(attribute.widthFactor());
    text->setObliquing(attribute.obliquing());
    text->setBackward(attribute.isBackward());
    text->setUpsideDown(attribute.isUpsideDown());
    if (const ZrFontDescription* const fonts = ownFontsOf(attribute))
        setOwnFonts(*text, *fonts);
    return text;
}

// Entities come in through `add`, nested references go back to `addReference`, and whatever can be
// drawn passes `addPlain` and `addShownOf` on its way to the result. The forms belong to no
// drawing, though their layers and linetypes are those of `m_drawing`.
class ShownForms
{
public:
    ShownForms(ZrDbImpDatabase& drawing, bool (*isOld)(const ZrRxClass* aClass))
        : m_drawing(drawing), m_isOld(isOld)
    {
    }

    // The result is moved out, and the look and matrix start afresh: no reference around this one,
    // and its own space as the target.
    OldForms of(const ZrDbBlockReference& reference)
    {
        addReference(reference, {}, nullptr);
        return std::move(m_forms);
    }

private:
    // How the reference around it looks where the object leaves that to it.
    struct Look {
        ZrDbObjectId layer, linetype;
        ZrCmColor color;
    };

    static ZrDbObjectId standInOf(ZrDbStub* record) // here, of one in a referenced drawing
    {
        return record ? record->actual() : nullptr;
    }

    Look lookOf(const ZrDbEntity& entity, const Look* around) const
    {
        // What is around has been resolved already, so one step outward is enough at any depth: an
        // entity on layer 0, in a nested reference on layer 0, in a reference on layer A, ends up
        // on A. A colour by layer is kept, and so follows the layer found here.
        Look look{standInOf(entity.layerId()), standInOf(entity.linetypeId()), entity.color()};
        if (around && look.layer == m_drawing.layerZero)
            look.layer = around->layer;
        if (around && look.linetype == m_drawing.linetypeByBlock)
            look.linetype = around->linetype;
        if (around && look.color.isByBlock())
            look.color = around->color;
        return look;
    }

    void addReference(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toOwner, const Look* around)
    {
        const Look look = lookOf(reference, around);
        // This is the resolved layer, so a nested reference on layer 0 vanishes with the frozen
        // layer of the one around it.
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(look.layer);
        if (BlockDepth::isTooDeep() || (layer && layer->isFrozen()))
            return;
        const BlockDepth deeper;
        // The stack is cut back to this size at the end, so that the clip doesn't reach the
        // neighbours of this reference. The return above comes before anything is pushed.
        const std::size_t limits = m_limits.size();
        // Taken once, outside the loops: rows and columns share one clip, which isn't moved along
        // with them.
        if (std::optional<SeenLimit> limit = SeenLimit::of(reference, toOwner))
            m_limits.push_back(std::move(*limit));
        const auto& data = static_cast<const ZrDbImpBlockReference&>(*reference.impEntity());
        for (int row = 0; row < data.rows; ++row)
            for (int column = 0; column < data.columns; ++column) {
                // The offset applies in the space the reference lies in. Entities of the block
                // need its transform first; attributes lie in that space already and get the step
                // alone.
                const ZrGeMatrix3d step = toOwner * ZrGeMatrix3d::translation(data.offsetOf(column, row));
                for (const ZrDbObjectId id : entitiesAsDrawn(blockShownBy(reference.blockTableRecord())))
                    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
                        add(*entity, step * reference.blockTransform(), look);
                for (int i = 0; i < reference.numAttributes(); ++i)
                    if (const ZrDbAttribute* const attribute = reference.attributeAt(i))
                        add(*attribute, step, look);
            }
        m_limits.resize(limits);
    }

    void add(const ZrDbEntity& entity, const ZrGeMatrix3d& toOwner, const Look& around)
    {
        if (entity.visibility() != ZrDb::kVisible || !isSeenInReferences(entity, &m_drawing))
            return;
        if (const auto* const reference = ZrDbBlockReference::cast(&entity))
            return addReference(*reference, toOwner, &around);
        const Look look = lookOf(entity, &around);
        if (const auto* const attribute = ZrDbAttribute::cast(&entity); attribute) {
            for (const auto& line : oldLinesOf(*attribute))
                addPlain(*asText(*line), toOwner, look);
        } else if (ZrDbDimension::cast(&entity)) { // its picture would be a block
            ZrArray<void*> parts;
            std::ignore = entity.explode(parts);
            // The parts belong to the caller, hence the temporary owner that deletes each one.
            // They take the full way through `add`, since a part may be a reference or need
            // converting.
            for (void* const part : parts)
                add(*Entity(static_cast<ZrDbEntity*>(part)), toOwner, look);
        } else if (m_isOld(entity.isA())) {
            addPlain(entity, toOwner, look);
        } else { // before they are stretched: paragraphs would have other lines
            for (const Entity& form : oldFormsOf(entity, m_isOld))
                addPlain(*form, toOwner, look);
        }
    }

    void addPlain(const ZrDbEntity& entity, const ZrGeMatrix3d& toOwner, const Look& around)
    {
        // The object's own look is what is around its forms now. One that brings a layer or colour
        // of its own keeps it, and one by block or on layer 0 takes the object's. For the object
        // itself this changes nothing.
        const Look look = lookOf(entity, &around);
        for (Entity& piece : piecesInBlock(entity, toOwner)) {
            piece->setLayer(look.layer);
            piece->setLinetype(look.linetype);
            piece->setColor(look.color);
            addShownOf(std::move(piece));
        }
    }

    void addMostlySeen(Entity text)
    {
        // Half is enough: a text cut exactly through the middle of its height stays, whole.
        if (shareSeen(*ZrDbText::cast(text.get()), m_limits) >= 0.5)
            m_forms.push_back(std::move(text));
    }

    void addShownOf(Entity piece)
    {
        if (ZrDbText::cast(piece.get()))
            return addMostlySeen(std::move(piece));
        // The matrix may have changed the class, for instance where a circle was stretched, so
        // this is asked again before the cut.
        OldForms forms;
        if (m_isOld(piece->isA()))
            forms.push_back(std::move(piece));
        else
            forms = oldFormsOf(*piece, m_isOld);
        // Each clip works on what the last one left, so a form has to be visible in all the
        // references around it. Without clips the forms pass unchanged.
        for (const SeenLimit& limit : m_limits) {
            OldForms shown;
            for (Entity& form : forms)
                addShown(std::move(form), limit, shown);
            forms = std::move(shown);
        }
        // Cutting can make classes that the test refuses, such as the joined curve of a run. These
        // are converted once more.
        for (Entity& form : forms)
            if (m_isOld(form->isA()))
                m_forms.push_back(std::move(form));
            else
                std::ranges::move(oldFormsOf(*form, m_isOld), std::back_inserter(m_forms));
    }

    ZrDbImpDatabase& m_drawing;
    bool (*const m_isOld)(const ZrRxClass* aClass);
    // Of the references that are being walked now, outermost first.
    std::vector<SeenLimit> m_limits;
    OldForms m_forms;
};

} // namespace

// The reference has to be in a drawing, whose layers and linetypes are needed to resolve the look.
OldForms shownForms(const ZrDbBlockReference& reference, bool (*isOld)(const ZrRxClass* aClass))
{
    return ShownForms(*reference.database()->imp(), isOld).of(reference);
}

} // namespace zr
