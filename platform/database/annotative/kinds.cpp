// The classes of this layer whose objects can be annotative.
#include "database/annotative/annotation_data.h"

#include "database/clone/cloner.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/leader_data.h"
#include "database/dimensions/own_values.h"
#include "database/entity/parts.h"
#include "database/multileaders/mleader_data.h"
#include "database/symbol_records.h"
#include "database/text/place.h"
#include "database/text/text_data.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include <algorithm>

using Status = Zorv::ErrorStatus;

namespace
{

// Styles and blocks say what those that use them begin with; they have no place themselves.
class Patterns : public ZrDbAnnotativeObjectPE
{
};

ZrGeVector3d wayOf(const ZrDbText& text)
{
    // The direction in which the letters follow each other: the normal's perpendicular turned by
    // the rotation, and reversed for backward text.
    const ZrGeVector3d normal = text.normal();
    return normal.perpVector().rotateBy(text.rotation(), normal) * (text.isBackward() ? -1.0 : 1.0);
}

// As its block has it under that reference. Null: it has none.
ZrGeVector3d wayInBlock(const ZrDbAttribute& text, const ZrDbBlockReference& reference)
{
    // The definition in the block is matched by its tag, and its direction is carried into the
    // drawing by the transform of the reference.
    for (const ZrDbObjectId id : zr::entitiesOf(reference.blockTableRecord()))
        if (id.objectClass() == ZrDbAttributeDefinition::desc())
            if (const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(id);
                pattern && pattern->tag() == text.tag())
                return reference.blockTransform() * wayOf(*pattern);
    return {};
}

// What holds a text of a mirrored symbol in the block lies at its other end, or edge, where it can be read.
ZrGeVector3d toWhatHoldsIt(const ZrDbText& text)
{
    const auto* const attribute = ZrDbAttribute::cast(&text);
    const ZrDbObjectPointer<ZrDbBlockReference> reference(attribute ? text.ownerId() : ZrDbObjectId());
    // The null vector means that the text grows from its own point. That holds for plain texts,
    // unmirrored references, texts that are just one of backward and upside down, and those fitted
    // between two points.
    if (!reference || reference->blockTransform().det() > 0 || text.isBackward() != text.isUpsideDown() ||
        text.horizontalMode() == ZrDbText::kFit || text.horizontalMode() == ZrDbText::kAligned)
        return {};
    const ZrGeVector3d way = wayOf(text);
    // If the text still runs as in the block, the mirroring has swapped its top and bottom, so the
    // way across the lines counts. Otherwise its start and end are swapped, and it is the way
    // along them.
    const ZrGeVector3d across =
        wayInBlock(*attribute, *reference).dotProduct(way) > 0 ? text.normal().crossProduct(way) : way;
    const ZrGePoint3d own = text.isJustified() ? text.alignmentPoint() : text.position();
    // Twice the way to the middle leads to the opposite end: a text 10 long that starts at its own
    // point has its middle at 5, which gives 10. For a centred text it is 0 along the line.
    return across * (2 * (text.middle() - own).dotProduct(across));
}

class Texts : public ZrDbAnnotativeObjectPE
{
public:
    // Seven numbers: the position, the alignment point and the rotation. setPlace takes exactly
    // this layout.
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const auto& text = static_cast<const ZrDbText&>(object);
        const ZrGePoint3d at = text.position(), aligned = text.alignmentPoint();
        return {at.x, at.y, at.z, aligned.x, aligned.y, aligned.z, text.rotation()};
    }
    std::vector<double> enlargedPlaceOf(const ZrDbObject& object, double enlargement) const override
    {
        const auto& text = static_cast<const ZrDbText&>(object);
        // Keeps the far end where it is. With 10 to that end and an enlargement of 2, the shift is
        // 10 * (1 - 2) = -10: the text starts 10 earlier, becomes 20 long and ends where it did.
        const ZrGeVector3d shift = toWhatHoldsIt(text) * (1 - enlargement);
        std::vector<double> place = placeOf(object);
        // The alignment point moves only for justified text, and the rotation at index 6 is out of
        // reach of the loop.
        for (std::size_t i = 0; i < (text.isJustified() ? 6 : 3); ++i) // of its points
            place[i] += shift[i % 3];
        return place;
    }
    Pose poseOf(const ZrDbObject& object) const override
    {
        const auto& text = static_cast<const ZrDbText&>(object);
        const ZrGeVector3d normal = text.normal();
        // Justified text is anchored at its alignment point, other text at its position. Unlike
        // wayOf, this does not reverse backward text.
        return {text.isJustified() ? text.alignmentPoint() : text.position(),
                normal.perpVector().rotateBy(text.rotation(), normal), normal};
    }

protected:
    ZrDbObjectId styleOf(const ZrDbObject& object) const override
    {
        return static_cast<const ZrDbText&>(object).textStyle();
    }
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        auto& text = static_cast<ZrDbText&>(object);
        // The size changes even if there is no place; an empty one means a change of size alone.
        text.setHeight(text.height() * enlargement);
        static_cast<zr::TextData*>(text.impEntity())->enlargeColumn(enlargement, enlargement);
        if (place.size() != 7)
            return;
        text.setRotation(place[6]);
        text.setPosition({place[0], place[1], place[2]});
        text.setAlignmentPoint({place[3], place[4], place[5]});
    }
};

// Columns grow with their letters. Those of texts that came from others may have a width at each scale.
class Paragraphs : public ZrDbAnnotativeObjectPE
{
    // Position and rotation. A fifth number, if there is one, is the width of the column.
    static constexpr std::size_t sizeOfPlace = 4;

    static bool hasWidths(const ZrDbObject& text)
    {
        // One context with a width is enough for placeOf to record widths from then on.
        return std::ranges::any_of(zr::annotationOf(text).contexts, [](const ZrDbObjectContextData& each) {
            return each.place.size() > sizeOfPlace;
        });
    }

public:
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const auto& text = static_cast<const ZrDbMText&>(object);
        const ZrGePoint3d at = text.location();
        std::vector<double> place{at.x, at.y, at.z, text.rotation()};
        if (hasWidths(object))
            place.push_back(text.width());
        return place;
    }
    std::vector<double> enlargedPlaceOf(const ZrDbObject& object, double enlargement) const override
    {
        // The point and the rotation are the same at each new scale; a recorded width grows with
        // the letters, from 30 to 60 at an enlargement of 2.
        std::vector<double> place = placeOf(object);
        if (place.size() > sizeOfPlace)
            place.back() *= enlargement;
        return place;
    }
    Pose poseOf(const ZrDbObject& object) const override
    {
        const auto& text = static_cast<const ZrDbMText&>(object);
        return {text.location(), text.direction(), text.normal()};
    }

protected:
    ZrDbObjectId styleOf(const ZrDbObject& object) const override
    {
        return static_cast<const ZrDbMText&>(object).textStyle();
    }
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        auto& text = static_cast<ZrDbMText&>(object);
        // This comes before the width is set: a width kept for the scale has the last word over
        // the one that results from enlarging.
        text.enlarge(enlargement);
        if (place.size() < sizeOfPlace)
            return;
        text.setLocation({place[0], place[1], place[2]});
        text.setRotation(place[3]);
        if (place.size() > sizeOfPlace)
            text.setWidth(place.back());
    }
};

// What is mirrored may be kept as turned by half, too. Its texts, which stay readable, tell whether it stands
// or hangs.
bool isKeptUpsideDown(const ZrDbBlockReference& reference, const ZrGeVector3d& way)
{
    const ZrGeScale3d factors = reference.blockScale();
    const ZrDbAttribute* const text = reference.numAttributes() > 0 ? reference.attributeAt(0) : nullptr;
    // Without an attribute to look at, or with both factors positive, the sign of sy decides. A
    // negative sx alone does not make such a reference hang.
    if (!text || (factors.sx > 0 && factors.sy > 0))
        return factors.sy < 0;
    const ZrGeVector3d normal = text->normal(),
                       along = normal.perpVector().rotateBy(text->rotation(), normal);
    // Backed by the first attribute: for an upside-down text its direction is reversed before it
    // is compared with that of the reference.
    return !zr::isUpright(text->isUpsideDown() ? -along : along, normal, way);
}

// Block references take the annotative flag from their block and keep no decision of their own,
// but they do have their own contexts with positions.
class References : public ZrDbAnnotativeObjectPE
{
public:
    bool annotative(const ZrDbObject* object) const override
    {
        const auto* const reference = ZrDbBlockReference::cast(object);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                      : ZrDbObjectId());
        // A block that cannot be opened counts as not annotative.
        return block && zr::annotationOf(*block).isAnnotative;
    }
    Status setAnnotative(ZrDbObject* object, bool isAnnotative) override // its block decides
    {
        // Agreeing with the block is a success; asking for the opposite is refused, as the block
        // would have to be changed.
        return annotative(object) == isAnnotative ? Zorv::eOk : Zorv::eNotApplicable;
    }
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const ZrGePoint3d at = static_cast<const ZrDbBlockReference&>(object).position();
        return {at.x, at.y, at.z};
    }
    Pose poseOf(const ZrDbObject& object) const override
    {
        const auto& reference = static_cast<const ZrDbBlockReference&>(object);
        const ZrGeVector3d normal = reference.normal();
        const ZrGeVector3d way = normal.perpVector().rotateBy(reference.rotation(), normal);
        // A reference kept as turned by half reports the opposite direction, so that the pose
        // follows what is seen.
        return {reference.position(), isKeptUpsideDown(reference, way) ? -way : way, normal};
    }

protected:
    // Makes addScale enlarge at the first scale and removeScale shrink after the last.
    bool hasSheetSize(const ZrDbObject&) const override { return true; }

    // The size in the model follows from the scale; attributes have places of their own.
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        auto& reference = static_cast<ZrDbBlockReference&>(object);
        // The old position is kept, since the attributes are still arranged round it when they are
        // transformed.
        const ZrGePoint3d before = reference.position();
        if (place.size() == 3)
            reference.setPosition({place[0], place[1], place[2]});
        // The matrix on the right works first: attributes are enlarged round the old position and
        // then moved along. One that was 3 away from it ends up 6 away from the new one at an
        // enlargement of 2. The factors of the reference are not touched.
        static_cast<ZrDbImpBlockReference*>(reference.imp())
            ->transformAttributes(ZrGeMatrix3d::translation(reference.position() - before) *
                                  ZrGeMatrix3d::scaling(enlargement, before));
    }
};

// The pattern grows round its origin. Areas stay, but for the room that annotations take in them.
class Hatches : public ZrDbAnnotativeObjectPE
{
public:
    Status applyScale(ZrDbObject* object, ZrDbObjectId scale) override
    {
        // The pattern is scaled first. A failure, a null object among them, returns before the
        // hatch is used.
        const Status status = ZrDbAnnotativeObjectPE::applyScale(object, scale);
        auto* const hatch = static_cast<ZrDbHatch*>(object);
        if (status != Zorv::eOk || !hatch->impHatch()->hasAnnotativeBoundary() ||
            hatch->assertWriteEnabled() != Zorv::eOk)
            return status;
        // This is reached even if the hatch was already at that scale, so the room for annotations
        // is refreshed then as well. Its own failure does not alter the status.
        if (hatch->impHatch()->updateHatchBoundary(scale) == Zorv::eOk)
            hatch->evaluateHatch();
        return status;
    }

protected:
    void setPlace(ZrDbObject& object, const std::vector<double>&, double enlargement) const override
    {
        ZrDbImpHatch& hatch = *static_cast<ZrDbHatch&>(object).impHatch();
        hatch.patternScale *= enlargement;
        for (ZrGiHatchPattern::Line& line : hatch.lines) {
            // Base points keep their direction from the origin: with the origin at 10 and a base
            // at 12, an enlargement of 2 gives 14. Offsets and dashes are lengths and are simply
            // multiplied.
            line.baseX = hatch.origin.x + (line.baseX - hatch.origin.x) * enlargement;
            line.baseY = hatch.origin.y + (line.baseY - hatch.origin.y) * enlargement;
            line.offsetX *= enlargement;
            line.offsetY *= enlargement;
            for (double& dash : line.dashes)
                dash *= enlargement;
        }
    }
};

// What dimensions, leaders and tolerances share: their style is a dimension style, and their size
// follows from the look that it and their own values give.
template <class Object> class OfDimensionStyle : public ZrDbAnnotativeObjectPE
{
public:
    // Who makes one annotative, or fixed again, likes the size that it has.
    Status setAnnotative(ZrDbObject* object, bool isAnnotative) override
    {
        auto* const annotation = Object::cast(object);
        // A lambda because the scale is needed twice, before and after the change. If it goes from
        // 1 to 50, the sizes are multiplied by 1 / 50 and the object looks as before.
        const auto scale = [&] { return zr::scaleOf(zr::lookOf(*annotation, styleOf(*annotation))); };
        const double before = annotation ? scale() : 1;
        const Status status = ZrDbAnnotativeObjectPE::setAnnotative(object, isAnnotative);
        return status == Zorv::eOk && annotation
                   ? zr::enlargeSizes(*annotation, styleOf(*annotation), before / scale())
                   : status;
    }
    void settleCopy(ZrDbObject& copy, const ZrDbObject& original) const override
    {
        // The copy gets the style of its original set anew.
        static_cast<Object&>(copy).setDimensionStyle(styleOf(original));
    }

protected:
    ZrDbObjectId styleOf(const ZrDbObject& object) const override
    {
        return static_cast<const Object&>(object).dimensionStyle();
    }
};

// What is measured stays; the dimension line and the text have a place at each scale.
class Dimensions : public OfDimensionStyle<ZrDbDimension>
{
public:
    // Seven numbers: the point of the dimension line, that of the text, and 1 or 0 for whether the
    // text was placed by hand. Without that the text point is a mere filler.
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const zr::DimensionData& data = dataOf(object);
        const ZrGePoint3d& line = data.points[linePoint(object)];
        const ZrGePoint3d text =
            data.isTextPlaced ? data.textPlace : ZrGePoint3d(); // else it follows from the line
        return {line.x, line.y, line.z, text.x, text.y, text.z, data.isTextPlaced ? 1.0 : 0.0};
    }

protected:
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        auto& dimension = static_cast<ZrDbDimension&>(object);
        zr::enlargeWords(dimension, enlargement);
        dimension.recomputeDimBlock(true); // a picture is that of one scale
        // An empty place stops here: the words have grown, but line and text stay where they are.
        if (place.size() != 7)
            return;
        zr::DimensionData& data = dataOf(object);
        data.points[linePoint(object)] = {place[0], place[1], place[2]};
        data.textPlace = {place[3], place[4], place[5]};
        data.isTextPlaced = place[6] != 0;
    }

private:
    static zr::DimensionData& dataOf(const ZrDbObject& object)
    {
        // Takes a const object yet gives data that can be changed, which is what setPlace writes
        // through.
        return zr::dataOf(static_cast<const ZrDbDimension*>(&object));
    }
    static int linePoint(const ZrDbObject& object)
    {
        // Which of the points carries the dimension line depends on the kind of dimension, so the
        // index is asked for each time.
        return zr::linePointOf(static_cast<const ZrDbDimension&>(object));
    }
};

// The arrow stays; the other vertices go with the note.
class Leaders : public OfDimensionStyle<ZrDbLeader>
{
public:
    // The offset to the annotation comes first, then all vertices, the arrow's among them: a
    // leader with 3 vertices has 3 * (3 + 1) = 12 numbers.
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const zr::LeaderData& data = zr::dataOf(static_cast<const ZrDbLeader*>(&object));
        std::vector<double> place{data.toAnnotation.x, data.toAnnotation.y, data.toAnnotation.z};
        for (const ZrGePoint3d& vertex : data.vertices)
            place.insert(place.end(), {vertex.x, vertex.y, vertex.z});
        return place;
    }

protected:
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double) const override
    {
        zr::LeaderData& data = zr::dataOf(static_cast<const ZrDbLeader*>(&object));
        // An empty place fails this test too, so a leader is not changed by a call that is about
        // size alone.
        if (place.size() != 3 * (data.vertices.size() + 1)) // a vertex was added meanwhile
            return;
        data.toAnnotation = {place[0], place[1], place[2]};
        // Vertex 0, the arrow, is skipped although the place holds it. Numbers 0 to 2 are the
        // offset and 3 to 5 the arrow, so vertex 1 begins at 3 * 1 + 3 = 6.
        for (std::size_t i = 1; i < data.vertices.size(); ++i)
            data.vertices[i] = {place[3 * i + 3], place[3 * i + 4], place[3 * i + 5]};
    }
};

class Tolerances : public OfDimensionStyle<ZrDbFcf>
{
public:
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        const ZrGePoint3d at = static_cast<const ZrDbFcf&>(object).location();
        return {at.x, at.y, at.z};
    }

protected:
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        // The words grow with or without a place; the location is set only from one with three
        // numbers.
        zr::enlargeWords(static_cast<ZrDbFcf&>(object), enlargement);
        if (place.size() == 3)
            static_cast<ZrDbFcf&>(object).setLocation({place[0], place[1], place[2]});
    }
};

// Notes with leaders grow from where their lines end.
class Multileaders : public ZrDbAnnotativeObjectPE
{
public:
    // Who makes one annotative, or fixed again, likes the size that it has.
    Status setAnnotative(ZrDbObject* object, bool isAnnotative) override
    {
        auto* const leader = ZrDbMLeader::cast(object);
        const double before = leader ? leader->size() : 1;
        const Status status = ZrDbAnnotativeObjectPE::setAnnotative(object, isAnnotative);
        // How much the base method changed the size. From 1 to 50 this is 50, and both steps below
        // divide by it; at 1 there is nothing to make up for.
        const double grown = leader ? leader->size() / before : 1;
        if (status != Zorv::eOk || grown == 1)
            return status;
        zr::dataOf(leader).enlargeRoundEnd(1 / grown);
        ZrMLeaderLook look = leader->look();
        // A scale of 0 or less in the look counts as 1, so that there is something to divide.
        look.scale = (look.scale > 0 ? look.scale : 1) / grown;
        return leader->setLook(look);
    }
    std::vector<double> placeOf(const ZrDbObject& object) const override
    {
        return zr::dataOf(static_cast<const ZrDbMLeader*>(&object)).place();
    }
    std::vector<double> enlargedPlaceOf(const ZrDbObject& object, double enlargement) const override
    {
        // Growing changes the data, so it is tried on a clone and the object stays as it is.
        const std::unique_ptr<ZrRxObject> copy(object.clone());
        zr::MLeaderData& data = zr::dataOf(static_cast<const ZrDbMLeader*>(copy.get()));
        data.enlargeRoundEnd(enlargement);
        return data.place();
    }
    void settleCopy(ZrDbObject& copy, const ZrDbObject& original) const override
    {
        // Written straight into the data of the copy, with no setter in between.
        zr::dataOf(static_cast<const ZrDbMLeader*>(&copy)).style = styleOf(original);
    }

protected:
    bool hasSheetSize(const ZrDbObject&) const override { return true; }
    ZrDbObjectId styleOf(const ZrDbObject& object) const override
    {
        return static_cast<const ZrDbMLeader&>(object).MLeaderStyle();
    }
    void setPlace(ZrDbObject& object, const std::vector<double>& place, double enlargement) const override
    {
        zr::MLeaderData& data = zr::dataOf(static_cast<const ZrDbMLeader*>(&object));
        // Only if the data does not take the place is the enlargement applied. A place from
        // enlargedPlaceOf was read after the growth.
        if (!data.setPlace(place))
            data.enlargeRoundEnd(enlargement);
    }
};

// Hangs one extension on several classes, after making sure that each is initialised. As they
// share it, an extension must not keep anything about a single object.
template <class... Classes> void attach(ZrRxClass* protocol, const ZrRxObject& extension)
{
    (Classes::rxInit()->addX(protocol, const_cast<ZrRxObject*>(&extension)), ...);
}

// Runs once while the module's statics are initialised, so the extensions are there without a call
// from outside. They are static because the classes keep pointers to them.
[[maybe_unused]] const bool attached = [] {
    static const Patterns patterns;
    static const Texts texts;
    static const Paragraphs paragraphs;
    static const References references;
    static const Hatches hatches;
    static const Dimensions dimensions;
    static const Leaders leaders;
    static const Tolerances tolerances;
    static const Multileaders multileaders;
    static const ZrDbPaperOrientationPE orientation;
    static const ZrDbObjectContextPE contexts;
    ZrRxClass* const annotative = ZrDbAnnotativeObjectPE::rxInit();
    // Styles and blocks get an extension here but no contexts below, so setAnnotative merely sets
    // their flag.
    attach<ZrDbTextStyleTableRecord, ZrDbDimStyleTableRecord, ZrDbMLeaderStyle, ZrDbBlockTableRecord>(
        annotative, patterns);
    attach<ZrDbText>(annotative, texts);
    attach<ZrDbMText>(annotative, paragraphs);
    attach<ZrDbBlockReference>(annotative, references);
    attach<ZrDbHatch>(annotative, hatches);
    attach<ZrDbDimension>(annotative, dimensions);
    attach<ZrDbLeader>(annotative, leaders);
    attach<ZrDbFcf>(annotative, tolerances);
    attach<ZrDbMLeader>(annotative, multileaders);
    // Only these four have an orientation to the paper; for others the lookup gives null and
    // resetToStyle skips that step.
    attach<ZrDbTextStyleTableRecord, ZrDbBlockTableRecord, ZrDbText, ZrDbMText>(
        ZrDbPaperOrientationPE::rxInit(), orientation);
    // The parent class is initialised before ZrDbObjectContextPE, which is declared as derived
    // from it.
    ZrDbObjectContextInterface::rxInit();
    attach<ZrDbText, ZrDbMText, ZrDbBlockReference, ZrDbHatch, ZrDbDimension, ZrDbLeader, ZrDbFcf,
           ZrDbMLeader>(ZrDbObjectContextPE::rxInit(), contexts);
    return true;
}();

} // namespace
