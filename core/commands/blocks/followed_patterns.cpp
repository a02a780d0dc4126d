/*
 * Brings the attributes of block references to where a block has them after it is made anew, and
 * leaves in place what somebody has moved. Before the change proposedTexts records by tag what the
 * block proposes; afterwards followTexts scales that record to the new numbers and gives it to
 * NewPatterns, which compares old and new and goes through the references. An attribute follows if
 * it still stands as the old pattern would have put it, missing ones are added where possible, and
 * what needs telling is gathered by tag and told at the end. Two static initializers connect this
 * to blocks made anew by programs and to copies from other drawings.
 */
#include "blocks/private/followed_patterns.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/block_units.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/attribute_patterns.h"
#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/block_values.h"
#include "database/blocks/block_contents.h"
#include "database/clone/arrivals.h"
#include "database/clone/other_units.h"
#include "database/symbol_tables.h"
#include "database/text/paragraph_codes.h"
#include "database/text/words_in_symbol.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbSpace.h"
#include "geometry/matrices.h"
#include "scripting/object_lists.h"

// The objects that the field in a text refers to, empty without a field. Their order matters: old
// and new objects are paired by it.
static std::vector<ZrDbObjectId> toldBy(const ZrDbObject& text)
{
    ZrDbField* field = nullptr;
    if (ZrDbField::getField(&text, L"TEXT", field) != Zorv::eOk)
        return {};
    const ZrDbObjectIdArray objects = field->objects();
    field->close();
    return {objects.begin(), objects.end()};
}

static ZrGeVector3d baseOf(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record ? record->origin() - ZrGePoint3d() : ZrGeVector3d();
}

static int unitOfBlock(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    return record ? unitOf(*record) : 0;
}

// Seen from the block's base point, which may be another one when it is made anew.
static ProposedText proposedBy(const ZrDbAttributeDefinition& pattern, const ZrGeVector3d& base)
{
    ProposedText text;
    // The clone is moved so that the base point becomes the origin: a pattern at 7,0 in a block
    // with its base at 5,0 is kept at 2,0. Old and new patterns can then be compared though the
    // base has moved.
    const std::shared_ptr<ZrDbAttributeDefinition> fromBase(ZrDbAttributeDefinition::cast(pattern.clone()));
    std::ignore = fromBase->transformBy(ZrGeMatrix3d::translation(-base));
    text.pattern = fromBase;
    text.unit = unitOfBlock(pattern.ownerId());
    text.named = toldBy(pattern);
    if (ZrDbField::hasFields(&pattern))
        text.fields = zrdbTypedText(&pattern);
    // Rebuilt objects have other handles even where the field says the same, so a handle is
    // replaced by its index in named: the first becomes #0. Codes that still differ mean that the
    // block proposes something else.
    for (std::size_t i = 0; i < text.named.size(); ++i)
        text.fields.replaceAll(L" " + text.named[i].handle().toString() + L">%",
                               ZrString::format(L" #%d>%%", static_cast<int>(i)));
    return text;
}

ProposedTexts proposedTexts(ZrDbObjectId block)
{
    ProposedTexts texts;
    const ZrGeVector3d base = baseOf(block);
    for (const ZrDbObjectId each : patternsOf(block))
        if (const Pattern pattern(each); pattern)
            texts[pattern->tag()] = proposedBy(*pattern, base);
    return texts;
}

// What the block proposed, in the numbers that it has now.
static ProposedTexts grown(const ProposedTexts& texts, double growth, ZrDbObjectId block)
{
    ProposedTexts all = texts;
    if (growth == 1)
        return all;
    const int unit = unitOfBlock(block);
    for (auto& [tag, text] : all) {
        // The copied map shares its patterns with the one passed in, so a clone is scaled, or the
        // caller's record would change too. The origin, round which it grows, is the base point
        // here.
        const std::shared_ptr<ZrDbAttributeDefinition> copy(
            ZrDbAttributeDefinition::cast(text.pattern->clone()));
        std::ignore = copy->transformBy(ZrGeMatrix3d::scaling(growth));
        zr::AnnotationData scales = zr::annotationOf(*copy);
        // Needs the old unit, so it comes before text.unit is overwritten.
        scales.factor *= zr::growthOfAnnotations(text.unit, *curDwg) / zr::growthOfAnnotations(unit, *curDwg);
        zr::setAnnotation(*copy, std::move(scales));
        text.unit = unit;
        text.pattern = copy;
        // isOutdated takes an empty code as nothing to compare with, so texts with fields aren't
        // reported after a change of numbers.
        text.fields.clear(); // EXPLODE has written them for the new numbers
    }
    return all;
}

namespace
{
bool isAnnotative(const ZrDbAttribute& text)
{
    const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(&text);
    return kind && kind->annotative(&text);
}

// As large as it is at that scale: what is present may be a sheet, and the text in the model.
void makeAnnotative(ZrDbAttribute& text, ZrDbObjectId scale)
{
    const auto known = zrdbAnnotationScaleOf(scale);
    ZrDbObjectContextPE::getObjectContextPE(&text)->addContext(&text, zrdbAnnotationScaleCollectionName(),
                                                               known.get());
    ZrDbAnnotativeObjectPE::of(&text)->setAnnotative(&text, true);
    showAtScale(text, scale);
}

// Those of another drawing have the same name.
bool isSameSymbol(ZrDbObjectId one, ZrDbObjectId other)
{
    if (one == other || one.database() == other.database())
        return one == other;
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> a(one), b(other);
    return a && b && a->getName().equalsNoCase(b->getName());
}

// How wide or high a text becomes between two points follows from what it says.
bool isBetweenPoints(const ZrDbText& text)
{
    return text.horizontalMode() == ZrDbText::kFit || text.horizontalMode() == ZrDbText::kAligned;
}

// Mirrored text that is turned may be backward where it was upside down, and looks the same.
double turnBetween(const ZrDbText& one, const ZrDbText& other)
{
    // Backward and turned by 180 degrees looks like upside down and not turned: the difference of
    // pi gets another pi, and standsLike takes the full turn for none.
    const bool runsOtherWay = zr::hasMirroredLetters(one) == zr::hasMirroredLetters(other) &&
                              one.isBackward() != other.isBackward();
    return one.rotation() - other.rotation() + (runsOtherWay ? std::numbers::pi : 0);
}

bool isJustifiedLike(const ZrDbText& one, const ZrDbText& other)
{
    return one.horizontalMode() == other.horizontalMode() && one.verticalMode() == other.verticalMode();
}

// Whoever has moved, turned, resized, hidden or colored one in a single place wants it so.
bool standsLike(const ZrDbText& one, const ZrDbText& other)
{
    // Relative for large values and absolute up to 1: at a coordinate of 5000 a difference of
    // 0.005 still passes, at 0.2 one of 0.000001.
    constexpr double blur = 1e-6;
    const auto isSame = [](double a, double b) {
        return std::abs(a - b) <= blur * std::max(1., std::abs(a));
    };
    const ZrGePoint3d a = zr::heldAt(one), b = zr::heldAt(other);
    // Between two points height and width follow from the words, so the starting points are
    // compared instead. Angles go through the cosine, for which a full turn is the same as none.
    return isJustifiedLike(one, other) && isSameSymbol(one.textStyle(), other.textStyle()) &&
           isSame(a.x, b.x) && isSame(a.y, b.y) && isSame(a.z, b.z) &&
           (isBetweenPoints(one)
                ? isSame(one.position().distanceTo(other.position()), 0)
                : isSame(one.height(), other.height()) && isSame(one.widthFactor(), other.widthFactor())) &&
           isSame(std::cos(turnBetween(one, other)), 1) && isSame(one.obliquing(), other.obliquing());
}

void resize(ZrDbAttribute& text, double height)
{
    // Taken while the text still has its old height. Heights written inside a multiline text are
    // multiplied by the same factor: from 2.5 to 5 they double.
    const double growth = height / text.height();
    if (isAnnotative(text) && !isBetweenPoints(text)) { // it has a place and a size for each scale
        std::ignore = text.transformBy(ZrGeMatrix3d::scaling(growth, zr::heldAt(text)));
        return;
    }
    if (text.isMTextAttribute())
        text.setTextString(zr::withHeights(text.textString(), growth));
    text.setHeight(height);
}

// Held where it was, at each of its scales; one between two points gets the other's length along its own
// line.
void justifyLike(ZrDbAttribute& text, const ZrDbAttribute& other)
{
    if (isJustifiedLike(text, other))
        return;
    zrdbChangeAtAllScales(text, [&](ZrDbEntity& atScale) {
        auto& each = static_cast<ZrDbAttribute&>(atScale);
        // Read before the modes change, since where a text is held, and whether it lies between
        // two points, depends on them.
        const ZrGePoint3d start = isBetweenPoints(each) ? each.position() : zr::heldAt(each);
        const ZrGeMatrix3d turn = ZrGeMatrix3d::rotation(turnBetween(each, other), each.normal(), {});
        // The other's span in this text's direction: 10 along x becomes 10 along y where this text
        // is turned by 90 degrees more. If the other has no two points it is zero.
        const ZrGeVector3d run =
            isBetweenPoints(other) ? turn * (other.alignmentPoint() - other.position()) : ZrGeVector3d();
        each.setHorizontalMode(other.horizontalMode());
        each.setVerticalMode(other.verticalMode());
        each.setPosition(start);
        each.setAlignmentPoint(each.isJustified() ? start + run : ZrGePoint3d());
    });
}

// To become as large, or as long between its two points.
double growthTo(const ZrDbAttribute& other, const ZrDbAttribute& text)
{
    const auto size = [](const ZrDbText& each) {
        return isBetweenPoints(each) ? each.position().distanceTo(each.alignmentPoint()) : each.height();
    };
    // Lengths of 12 and 8 give 1.5, and a text without size isn't scaled. Both must be justified
    // alike, or a length would be divided by a height.
    return size(text) > 0 ? size(other) / size(text) : 1;
}

// Its places at all scales come along.
void moveOnto(ZrDbAttribute& text, const ZrDbAttribute& other)
{
    const ZrGePoint3d anchor = zr::heldAt(text);
    // Applied from the right: scaled, turned, then shifted. The first two go round the anchor and
    // leave it in place, so the shift lands it on the other's.
    std::ignore = text.transformBy(ZrGeMatrix3d::translation(zr::heldAt(other) - anchor) *
                                   ZrGeMatrix3d::rotation(turnBetween(other, text), text.normal(), anchor) *
                                   ZrGeMatrix3d::scaling(growthTo(other, text), anchor));
}

void standLike(ZrDbAttribute& text, const ZrDbAttribute& other)
{
    text.setTextStyle(other.textStyle());
    // An annotative text is moved by a transform, which takes its places at the other scales
    // along. Justification comes first, because moveOnto starts from the held point and measures a
    // length or a height depending on it.
    if (isAnnotative(text)) {
        justifyLike(text, other);
        moveOnto(text, other);
        text.setHeight(other.height());
        text.setWidthFactor(other.widthFactor()); // turned in an uneven symbol it becomes wide or narrow
        text.setObliquing(other.obliquing());
        text.realign();
        return;
    }
    text.setHorizontalMode(other.horizontalMode());
    text.setVerticalMode(other.verticalMode());
    resize(text, other.height());
    text.setRotation(other.rotation());
    text.setWidthFactor(other.widthFactor());
    text.setObliquing(other.obliquing());
    text.setBackward(other.isBackward());
    text.setUpsideDown(other.isUpsideDown());
    text.setPosition(other.position());
    text.setAlignmentPoint(other.alignmentPoint());
    text.realign();
}

bool looksLike(const ZrDbAttribute& one, const ZrDbAttribute& other)
{
    return isSameSymbol(one.layerId(), other.layerId()) && one.color() == other.color() &&
           one.isInvisible() == other.isInvisible();
}

ZrGePoint3d middleOf(const ZrDbText& text)
{
    return text.middle();
}

ZrGePoint3d middleOfInk(const ZrDbText& text)
{
    ZrArray<ZrGePoint3d> corners; // none: it says nothing
    return text.getBoundingPoints(corners) == Zorv::eOk && corners.length() > 2
               ? corners[0] + (corners[2] - corners[0]) / 2
               : zr::heldAt(text);
}

std::unique_ptr<ZrDbAttribute> madeReadable(const ZrDbAttribute& mirrored,
                                            const ZrDbBlockReference& reference)
{
    std::unique_ptr<ZrDbAttribute> readable(ZrDbAttribute::cast(mirrored.clone()));
    makeReadable(*readable, reference);
    return readable;
}

std::unique_ptr<ZrDbAttribute> withWords(const ZrDbAttribute& text, const ZrString& words, bool hasLines)
{
    std::unique_ptr<ZrDbAttribute> same(ZrDbAttribute::cast(text.clone()));
    if (hasLines)
        zrdbiConvertIntoMTextAttribute(*same);
    same->setTextString(words);
    same->realign(curDwg);
    return same;
}

// A text that was kept readable has the middle, the line and the height of what it would be otherwise.
bool standsReadablyFor(const ZrDbAttribute& text, const ZrDbAttribute& mirrored)
{
    // The tolerance grows with the text: 0.0025 at a height of 2.5. The cross product also accepts
    // a line that runs the opposite way, as a readable text may be turned by 180 degrees.
    constexpr double near = 1e-3; // of its height
    const auto isNear = [&](auto middle) {
        return middle(text).distanceTo(middle(mirrored)) <= near * text.height();
    };
    return (isNear(middleOf) || isNear(middleOfInk)) && // as older drawings have them
           zr::baselineOf(text).crossProduct(zr::baselineOf(mirrored)).length() <= near &&
           (isBetweenPoints(text) || std::abs(text.height() - mirrored.height()) <= near * text.height());
}

// Where a reference is mirrored, once or both ways, its texts stay readable, round the same middles. False:
// somebody has moved it.
bool followReadably(ZrDbAttribute& text, const ZrDbAttribute& before, const ZrDbAttribute& now)
{
    // Unmirrored letters where the pattern gives mirrored ones, or a line that runs against the
    // pattern's, mark a text that was kept readable. Others are left to standsLike in
    // takeNewPlace.
    const bool isTurnedOver = zr::baselineOf(text).dotProduct(zr::baselineOf(before)) < 0;
    if (zr::hasMirroredLetters(text) || (!zr::hasMirroredLetters(before) && !isTurnedOver))
        return false;
    const bool hasLines = text.isMTextAttribute();
    const ZrDbObjectPointer<ZrDbBlockReference> reference(text.ownerId());
    // What the old and the new pattern give when made readable in this reference. The text has to
    // follow the difference between these two, not between the mirrored ones.
    const auto was = madeReadable(before, *reference), is = madeReadable(now, *reference);
    const double growth = now.height() / before.height(),
                 turn = zr::baselineOf(*was).angleTo(zr::baselineOf(*is), text.normal());
    // It may have got its words after it was mirrored, with those that the block proposed.
    for (const ZrString& words : {ZrString(text.textString()), ZrString(before.textString())}) {
        // Both sides get the same words, since the middle of a text shifts with its length. If
        // neither its own words nor the proposed ones fit, the loop runs out and the text counts
        // as moved.
        if (!standsReadablyFor(*withWords(text, words, hasLines), *withWords(before, words, hasLines)))
            continue;
        const bool isHeldAsProposed = isJustifiedLike(text, before);
        // What it says has made it as high and wide.
        const bool wasFitted = isHeldAsProposed && isBetweenPoints(before);
        // A width of its own is kept in proportion: 0.8 where the pattern goes from 1 to 1.2
        // becomes 0.96. A fitted text takes the new pattern's height and width instead.
        const double height = wasFitted ? now.height() : text.height() * growth,
                     width = wasFitted ? is->widthFactor()
                                       : text.widthFactor() * is->widthFactor() / was->widthFactor();
        if (isSameSymbol(text.textStyle(), before.textStyle()))
            text.setTextStyle(now.textStyle());
        if (isHeldAsProposed)
            justifyLike(text, *is);
        if (isBetweenPoints(text) && isBetweenPoints(now))
            std::ignore = text.transformBy(ZrGeMatrix3d::scaling(growthTo(now, text), text.position()));
        resize(text, height);
        text.setWidthFactor(width);
        text.setObliquing(text.obliquing() + is->obliquing() - was->obliquing());
        text.realign();
        std::ignore = text.transformBy(ZrGeMatrix3d::rotation(turn, text.normal(), zr::heldAt(text)));
        // The words were copied before resize rewrote the heights inside the text, so they grow
        // here by the same factor, once.
        const ZrString grown = hasLines ? zr::withHeights(words, growth) : words;
        const auto anew = madeReadable(*withWords(now, grown, hasLines), *reference);
        // Puts the middles on each other at the end, measured with the same words, whatever the
        // steps above did to the held point.
        return text.transformBy(ZrGeMatrix3d::translation(
                   middleOf(*anew) - middleOf(*withWords(text, grown, hasLines)))) == Zorv::eOk;
    }
    return false;
}

// False: somebody has given it a place of its own.
bool takeNewPlace(ZrDbAttribute& text, const ZrDbAttribute& before, const ZrDbAttribute& now)
{
    // Tried first, because a text that was kept readable differs from the plain proposal, and
    // standsLike would take it for one that somebody has moved.
    if (followReadably(text, before, now))
        return true;
    const bool isAsProposed = standsLike(text, before);
    if (isAsProposed)
        standLike(text, now);
    return isAsProposed;
}

// Also on locked layers, as what is drawn with it. False: it stays where it is.
bool followPattern(ZrDbObjectId id, const ZrDbAttribute& before, const ZrDbAttribute& now, int unit,
                   ZrDbObjectId scale)
{
    const bool hasMoved = !standsLike(before, now), looksOtherwise = !looksLike(before, now);
    ZrDbAttribute* text = nullptr;
    // The text is opened, as the last test, just where something has changed. One that can't be
    // opened counts as followed, so it isn't reported as moved.
    if ((!hasMoved && !looksOtherwise && isAnnotative(before) == isAnnotative(now)) ||
        zrdbForceOpenObjectOnLockedLayer(text, id) != Zorv::eOk)
        return true;
    const bool followsScales = isAnnotative(*text) == isAnnotative(before);
    if (followsScales && !isAnnotative(now))
        ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, false);
    // Annotation is taken away before the text is placed and added after it, so where the block
    // changes that choice, a text with a single place is moved. Somebody's own choice, which
    // followsScales rules out, stays.
    const bool hasFollowed = !hasMoved || takeNewPlace(*text, before, now);
    if (followsScales && isAnnotative(now) && !isAnnotative(*text)) {
        makeAnnotative(*text, scale);
        zr::countsStillIn(*text, unit);
    }
    // Judged apart from the place: a text that was moved by hand still takes the new layer, color
    // and visibility if it had the old ones.
    if (looksOtherwise && looksLike(*text, before)) {
        text->setPropertiesFrom(&now);
        text->setInvisible(now.isInvisible());
    }
    text->close();
    return hasFollowed;
}

void takeScalesFor(ZrDbObjectId id, int unit)
{
    ZrDbAttribute* text = nullptr;
    if (unit == curDwg->insunits() || zrdbForceOpenObjectOnLockedLayer(text, id) != Zorv::eOk)
        return;
    zr::countsStillIn(*text, unit);
    text->close();
}

// The last ones, where the block has nothing any more that they could tell of.
void keepWords(ZrDbObjectId id)
{
    ZrDbAttribute* text = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(text, id) != Zorv::eOk)
        return;
    std::ignore = zrdbWriteText(text, ZrString(text->textString()));
    text->close();
}

class Tags
{
public:
    void add(const ZrString& tag)
    {
        // Keeps a tag once, however many references have it, in the order in which they were met.
        if (!has(tag))
            m_all.push_back(tag);
    }
    bool has(const ZrString& tag) const { return std::ranges::find(m_all, tag) != m_all.end(); }
    void tell(unsigned message) const
    {
        if (!m_all.empty())
            say(message, list());
    }
    // Nobody would look for what isn't as the block has it, so programs that work in silence tell it, too.
    void tellShortcoming(unsigned message) const
    {
        if (!m_all.empty())
            sayLoss(message, list());
    }

private:
    ZrString list() const
    {
        ZrString tags;
        for (const ZrString& tag : m_all)
            tags += (tags.empty() ? L"" : L", ") + tag;
        return tags;
    }

    std::vector<ZrString> m_all;
};

// Brings a block that is made anew to where it stood before.
class NewPatterns
{
public:
    // Copies have the numbers of that unit until they are scaled.
    NewPatterns(ZrDbObjectId block, const ProposedTexts& before, int unit)
        : m_before(before), m_now(proposedTexts(block)), m_patterns(patternsOf(block)), m_unit(unit)
    {
        // The block must already be made anew, as m_now is read from it, while m_before refers to
        // the caller's record, which has to live as long. Old and new are compared without a
        // reference's transform, and bringTo then follows just the tags that changed.
        for (const auto& [tag, pattern] : m_now)
            if (const auto was = m_before.find(tag); was != m_before.end()) {
                // Done before any reference is visited, so that bringTo looks for lost objects
                // after the fields have been handed over.
                handFieldsOver(was->second, pattern);
                const auto old = attributeBy(*was->second.pattern, {}, {was->second.unit}),
                           now = attributeBy(*pattern.pattern, {}, {pattern.unit});
                if (!standsLike(*old, *now) || !looksLike(*old, *now) ||
                    isAnnotative(*old) != isAnnotative(*now))
                    m_changed.add(tag);
            }
    }

    void bringTo(ZrDbObjectId id)
    {
        ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            return;
        // The loop below reads the attributes and notes ids; they are changed after
        // reference.close(), when they are opened again by id.
        Tags own;
        std::vector<ZrDbObjectId> changed, lost;
        const bool isWithinBlock = !ZrDbObjectPointer<ZrDbBlockTableRecord>(reference->ownerId())->isLayout();
        bool isAnyKept = false;     // under another name a new one would lie on it
        bool isAnyMirrored = false; // as -INSERT left them once, and MIRRTEXT 1 does
        for (int i = 0; i < reference->numAttributes(); ++i) {
            const ZrDbAttribute& text = *reference->attributeAt(i);
            if (tellsOfWhatIsGone(text))
                lost.push_back(text.objectId());
            own.add(text.tag());
            isAnyMirrored |= zr::hasMirroredLetters(text);
            if (isOutdated(text))
                (isWithinBlock ? m_outdatedWithin : m_outdated).add(text.tag());
            if (m_changed.has(text.tag()))
                changed.push_back(text.objectId());
            if (!m_now.contains(text.tag())) {
                m_kept.add(text.tag());
                isAnyKept = true;
            }
        }
        // Patterns are kept relative to the base point, but blockTransform expects block
        // coordinates, so the present base is added first. One kept at 2,0 lies at 3,0 in a block
        // whose base is now 1,0, still 2 from the insertion point at scale 1.
        const ZrGeMatrix3d blockTransform = reference->blockTransform(),
                           fromBase = blockTransform *
                                      ZrGeMatrix3d::translation(baseOf(reference->blockTableRecord()));
        const ZrGeVector3d front = reference->normal();
        PlaceOfText place = placeOfTexts(*reference);
        reference.close();
        std::ranges::for_each(lost, keepWords);
        const auto shown = [&](const ProposedText& proposed) {
            place.unit = proposed.unit;
            auto text = attributeBy(*proposed.pattern, fromBase, place);
            faceAs(*text, front);
            return text;
        };
        for (const ZrDbObjectId text : changed) {
            const ZrString tag = ZrDbObjectPointer<ZrDbAttribute>(text)->tag();
            // Both patterns have gone through this reference's transform, so a difference from the
            // old one is what somebody changed in the drawing.
            if (!followPattern(text, *shown(m_before.at(tag)), *shown(m_now.at(tag)), m_unit, place.scale))
                m_moved.add(tag);
        }
        // A text that the block had no pattern for when the reference was mirrored.
        const auto add = [&](ZrDbObjectId pattern) {
            const ZrDbObjectId text = addUsualText(id, blockTransform, pattern);
            if (!isAnyMirrored)
                makeTextReadable(text);
            takeScalesFor(text, m_unit);
            return !text.isNull();
        };
        // If a reference has NAME and OLD and the block now has NAME and SIZE, OLD is kept and
        // SIZE is told as missing; without OLD, SIZE would be added. A failed addition counts as
        // missing, too.
        for (const ZrDbObjectId pattern : m_patterns)
            if (const ZrString tag = Pattern(pattern)->tag(); !own.has(tag))
                (!isAnyKept && add(pattern) ? m_added : m_missing).add(tag);
    }

    void tellOfCopies() const // what they say is as it was
    {
        m_added.tell(Message::CopiesGetTexts);
        m_missing.tellShortcoming(Message::CopiesLackTexts);
    }
    void tell() const
    {
        m_added.tell(Message::TextsAreAdded);
        m_missing.tellShortcoming(Message::TextsAreMissing);
        m_kept.tellShortcoming(Message::TextsAreKept);
        m_moved.tell(Message::MovedTextsStay);
        m_outdated.tellShortcoming(Message::TextsAreOutdated);
        m_outdatedWithin.tellShortcoming(Message::TextsWithinAreOutdated);
    }

private:
    // They tell of the outline that has come in the place of the old one.
    static void handFieldsOver(const ProposedText& before, const ProposedText& now)
    {
        // Paired by position: with A erased and B still there, and C and D in the new text, the
        // fields of A go to C and those of B stay.
        for (std::size_t i = 0; i < std::min(before.named.size(), now.named.size()); ++i)
            if (before.named[i].isErased())
                zrdbHandFieldsOver(before.named[i], now.named[i]);
    }

    bool tellsOfWhatIsGone(const ZrDbAttribute& text) const
    {
        const auto was = m_before.find(text.tag());
        // An erased object counts if the block's old text named it, too; a field that somebody
        // made for something else is left alone.
        return was != m_before.end() && std::ranges::any_of(toldBy(text), [&](ZrDbObjectId id) {
                   return id.isErased() &&
                          std::ranges::find(was->second.named, id) != was->second.named.end();
               });
    }

    bool isOutdated(const ZrDbAttribute& text) const // nobody chose it, and the block says otherwise
    {
        const auto was = m_before.find(text.tag()), is = m_now.find(text.tag());
        if (was == m_before.end() || is == m_now.end())
            return false;
        if (ZrDbField::hasFields(&text))
            return !was->second.fields.empty() && was->second.fields != is->second.fields;
        // Proposed was M8 and now is M10: a text that says M8 is outdated, one that says M12 was
        // chosen. An empty proposal can't be told from a text left empty on purpose.
        const ZrString& proposed = was->second.pattern->textString();
        return proposed != is->second.pattern->textString() && !proposed.empty() &&
               text.textString() == proposed;
    }

    const ProposedTexts& m_before;
    const ProposedTexts m_now;
    const std::vector<ZrDbObjectId> m_patterns;
    const int m_unit;
    Tags m_changed, m_added, m_missing, m_kept, m_moved, m_outdated, m_outdatedWithin;
};
} // namespace

void followTexts(ZrDbObjectId block, const ProposedTexts& before, double growth)
{
    // The record must have been made while the block was still the old one; growth is the factor
    // from its numbers to the present ones. NewPatterns keeps a reference to asNow, so both live
    // here side by side.
    const ProposedTexts asNow = grown(before, growth, block);
    NewPatterns patterns(block, asNow, curDwg->insunits());
    ZrDbObjectIdArray references;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record)
        record->getBlockReferenceIds(references);
    for (const ZrDbObjectId each : references)
        patterns.bringTo(each);
    patterns.tell();
    if (before.empty() && zr::definitionsToFill(block).empty())
        return; // thousands of dimensions and notes needn't be asked
    Tags unseen;
    for (const ZrString& tag : zr::handValuesOver(block))
        if (before.contains(tag)) // else it was told when the block lost it
            unseen.add(tag);
    unseen.tellShortcoming(Message::NotesLackTexts);
}

static ZrDbObjectId outlineOf(ZrDbObjectId id)
{
    ZrDbObjectId outline;
    // Looks for the one closed curve whose box is that of the whole block, such as a rectangle
    // round a smaller circle. If two fit, it can't be told which is meant, and the result is null.
    const ZrDbExtents whole = zr::extentsOfBlock(id);
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(id); walk.currentStub(); walk.nextStub()) {
        const ZrDbObjectPointer<ZrDbCurve> curve(walk.currentStub());
        ZrDbExtents box;
        if (!curve || !curve->isClosed() || curve->getGeomExtents(box) != Zorv::eOk ||
            !box.minPoint().isEqualTo(whole.minPoint()) || !box.maxPoint().isEqualTo(whole.maxPoint()))
            continue;
        if (!outline.isNull())
            return {};
        outline = walk.currentStub();
    }
    return outline;
}

FormerOutline::FormerOutline(ZrDbObjectId block) : m_outline(outlineOf(block)) {}

void FormerOutline::handOverTo(ZrDbObjectId block) const
{
    // Nothing is handed over while the old outline is still there, or when the new block has no
    // single one.
    if (const ZrDbObjectId now = m_outline.isErased() ? outlineOf(block) : ZrDbObjectId(); !now.isNull())
        zrdbHandFieldsOver(m_outline, now);
}

// A program may only have given its objects another layer, in the numbers that they had: of another unit,
// too.
static bool countsAsBefore(ZrDbObjectId block, double sizeBefore)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    double growth = 1;
    // Without a unit, or with a factor of 1, there is nothing to decide. Otherwise the size now is
    // set against the size before and the factor between the units.
    return record && record->blockInsertUnits() &&
           zredGetUnitsConversion(record->blockInsertUnits(), growth) && growth != 1 &&
           !zr::isRatherLarger(sizeOfBlock(block), sizeBefore, growth);
}

// A library of devices is a list program, too.
[[maybe_unused]] static const bool followsPrograms =
    blockIsMadeAnew.follow([](ZrDbObjectId block, bool isDone) {
        // The handler runs twice, before the block is made anew and after. These carry the record
        // from the first call to the second, so the calls have to come in pairs, one block at a
        // time.
        static ProposedTexts before;
        static double size = 0;
        if (!isDone) {
            before = proposedTexts(block);
            size = sizeOfBlock(block);
            return;
        }
        const double growth = countsAsBefore(block, size) ? 1 : countAsDrawing(block);
        // The exchange leaves the record empty, so the cloned patterns aren't held until the next
        // block.
        followTexts(block, std::exchange(before, {}), growth);
    });

static double growthFrom(ZrDbObjectId before, ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> was(before), is(block);
    return was && is ? zr::factorBetween(*is, *was) : 1;
}

// Symbols that come from another drawing, where their block had other texts.
[[maybe_unused]] static const bool followsCopies = [] {
    zr::arrivalHooks().fieldsAreTexts = [](int count) { sayLoss(Message::FieldsAreTexts, count); };
    zr::arrivalHooks().showOtherBlock = [](const std::vector<ZrDbObjectId>& references, ZrDbObjectId before) {
        // The list mustn't be empty, and its first reference speaks for the others: the block that
        // it shows is the one whose texts they are given.
        ZrDbObjectId block;
        if (const ZrDbObjectPointer<ZrDbBlockReference> first(references.front()); first)
            block = first->blockTableRecord();
        if (block.isNull() || block.database() != curDwg)
            return;
        // The former block can still be read in its own drawing, so its record is made here and
        // not beforehand, and scaled to the numbers of the block shown now.
        const ProposedTexts texts = grown(proposedTexts(before), growthFrom(before, block), block);
        NewPatterns patterns(block, texts, before.database()->insunits());
        for (const ZrDbObjectId each : references)
            patterns.bringTo(each);
        patterns.tellOfCopies();
    };
    return true;
}();
