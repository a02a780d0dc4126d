/*
 * Turns the attribute definitions of a block into attributes of a reference, with texts that are
 * usual, typed, entered in a dialog or taken from another reference. For a reference in the
 * database, the attribute is built in memory, appended, and then written to by its id, since
 * fields need the reference. Objects are closed before a question on the command line. Separate
 * steps turn the attributes of mirrored references so that they can be read.
 */
#include "blocks/private/attribute_values.h"
#include "blocks/private/attribute_patterns.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/block_references.h"
#include "blocks/insertion.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "commandline/command_line.h"
#include "database/annotation_scales.h"
#include "database/annotative/annotation_data.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/text/place.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "documents/DocumentActivity.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "requests/prompts.h"
#include "settings/product_texts.h"
#include "text/paragraph_questions.h"
#include "variables/system_variables.h"

std::vector<ZrDbObjectId> patternsOf(ZrDbObjectId block)
{
    std::vector<ZrDbObjectId> found;
    // A null block, or one from an external reference, gives an empty list.
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        !record || record->isFromExternalReference())
        return found;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub()) {
        const ZrDbObjectId id = walk.currentStub();
        if (id.objectClass() != ZrDbAttributeDefinition::desc())
            continue; // the block may hold a million other objects, and a preview asks for each movement
        // Constant texts belong to the block itself, so a reference gets no attribute for them.
        if (const Pattern pattern(id); pattern && !pattern->isConstant())
            found.push_back(id);
    }
    return found;
}

// A reference on a sheet, or one only shown while a sheet is worked on, has texts at 1:1. One in
// the model takes the model's scale even then, and otherwise the scale in use counts.
ZrDbObjectId scaleOfTexts(const ZrDbBlockReference& reference)
{
    const ZrDbObjectId owner = reference.ownerId(); // null: it is only shown
    if (owner.isNull() ? workingInPaperSpace() : zr::liesOnSheet(*curDwg, owner))
        return zrdbGetUnitScaleContext(curDwg);
    // The model keeps its own while somebody works on a sheet.
    return owner == curDwg->modelSpaceId() && workingInPaperSpace() ? curDwg->cannoscaleId()
                                                                    : annotationScaleInUse();
}

std::unique_ptr<ZrDbAttribute> attributeBy(const ZrDbAttributeDefinition& pattern,
                                           const ZrGeMatrix3d& blockTransform, ZrDbObjectId scale)
{
    auto made = std::make_unique<ZrDbAttribute>();
    made->setAttributeFromBlock(&pattern, blockTransform);
    made->copyXData(&pattern);
    made->setVisibility(pattern.visibility());
    showAtScale(*made, scale);
    return made;
}

namespace
{
ZrString questionOf(const ZrDbAttributeDefinition& pattern)
{
    constexpr std::size_t longest = 80;
    return (pattern.prompt().empty() ? pattern.tag() : pattern.prompt()).substr(0, longest);
}

// Indented, and broken where the window of the command line would.
void showParagraphs(const ZrDbMText& text)
{
    constexpr int indent = 4, most = 20, usualWidth = 80;
    const ZrApCommandLineEditor* const editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    const int width = (editor ? editor->history()->lineLengthWrap() : usualWidth) - indent;
    const ZrString all = text.text();
    int count = 0;
    // The end is included, so that an empty last paragraph gets its turn: with an a and a line
    // break, size 2, from is 0, then 2, then 3, which ends the loop.
    for (std::size_t from = 0, end = 0; from <= all.size(); from = end + 1) {
        end = std::min(all.find(L'\n', from), all.size());
        for (const ZrString& line : ZrCoreStringUtils::wrapString(all.substr(from, end - from), width))
            if (++count <= most)
                aprintf(L"    %s\n", line);
    }
    aprint(count > most ? L"    ...\n\n" : L"\n");
}

// Nothing typed: it keeps its text. False: cancelled.
bool askValue(const ZrString& question, const ZrDbAttribute& attribute, ZrString& typed)
{
    constexpr std::size_t longest = 160;
    const std::unique_ptr<ZrDbMText> paragraphs = attribute.getMTextAttribute();
    if (paragraphs) {
        aprint(L"\n" + question + rcCoreMsg(Message::ParagraphsNow) + L"\n");
        showParagraphs(*paragraphs);
    }
    const ZrString usual = paragraphs ? rcCoreMsg(Message::KeepParagraphs) : attribute.textString();
    // The cut shortens the question alone; the attribute keeps its whole text.
    const ZrString shown = usual.empty() ? question : (question + L" <" + usual).substr(0, longest) + L">";
    return askTextLine(shown + L": ", typed) && (!paragraphs || askFurtherParagraphs(typed));
}

// Also on a locked layer, as what is drawn there with the block.
bool append(ZrDbObjectId reference, std::unique_ptr<ZrDbAttribute> attribute, ZrDbObjectId& id)
{
    ZrDbBlockReference* owner = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(owner, reference) != Zorv::eOk)
        return false;
    const bool isAppended = owner->appendAttribute(id, attribute.get()) == Zorv::eOk;
    owner->close();
    // If appending failed, the pointer still owns the attribute and deletes it. Otherwise the
    // drawing owns it, and it has to be closed, not deleted.
    return isAppended && attribute.release()->close() == Zorv::eOk;
}

// Fields may ask for the reference, so the attribute has to belong to it.
bool write(ZrDbObjectId id, const ZrString& typed)
{
    ZrDbAttribute* attribute = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(attribute, id) != Zorv::eOk)
        return false;
    const bool isWritten = zrdbWriteText(attribute, typed) == Zorv::eOk;
    attribute->close();
    return isWritten;
}

struct AskedText {
    ZrString question;
    ZrDbObjectId attribute;
};

bool ask(const AskedText& each)
{
    std::unique_ptr<ZrRxObject> copy; // nothing stays open while the user thinks
    if (const ZrDbObjectPointer<ZrDbAttribute> attribute(each.attribute); attribute)
        copy.reset(attribute->clone());
    ZrString typed;
    // An empty line counts as success and changes nothing; cancelling or a failed write gives
    // false.
    return copy && askValue(each.question, *ZrDbAttribute::cast(copy.get()), typed) &&
           (typed.empty() || write(each.attribute, typed));
}
} // namespace

ZrDbObjectId addUsualText(ZrDbObjectId reference, const ZrGeMatrix3d& blockTransform, ZrDbObjectId of)
{
    Pattern pattern(of);
    // The codes of fields are taken from the pattern now, and written after the attribute is
    // appended.
    ZrString fields = ZrDbField::hasFields(pattern) ? zrdbTypedText(pattern) : ZrString();
    const ZrDbObjectId scale = scaleOfTexts(*ZrDbObjectPointer<ZrDbBlockReference>(reference));
    std::unique_ptr<ZrDbAttribute> attribute = attributeBy(*pattern, blockTransform, scale);
    // Paragraph codes may carry heights of their own, which have to grow with the block: a pattern
    // 2.5 high and an attribute 5 high give a factor of 2.
    if (attribute->isMTextAttribute())
        fields = zr::withHeights(fields, attribute->height() / pattern->height());
    pattern.close();
    ZrDbObjectId id;
    const bool isWhole = append(reference, std::move(attribute), id) && (fields.empty() || write(id, fields));
    return isWhole ? id : ZrDbObjectId();
}

// As the vector stood before its reference was mirrored, which was upright.
static ZrGeVector3d beforeMirroring(const ZrGeVector3d& vector, const ZrDbBlockReference& reference,
                                    const ZrGeVector3d& reader)
{
    const ZrGeVector3d x = reference.blockTransform() * ZrGeVector3d::kXAxis, normal = reference.normal();
    const ZrGeVector3d across = zr::runsBack(reader, x, normal, reader) ? x : normal.crossProduct(x);
    // For directions the place of the mirror does not matter, so it goes through the origin.
    return ZrGeMatrix3d::mirroring(ZrGePlane({}, across)) * vector;
}

// The mirror in which a text stands as its reference stood: by MIRROR it becomes readable there.
static ZrGeMatrix3d mirrorBehind(const ZrDbText& mirrored, const ZrDbBlockReference& reference,
                                 const ZrGeVector3d& reader)
{
    const ZrGeVector3d& normal = mirrored.normal();
    // Backward letters run against the rotation, so at rotation 0 the text is read towards 180
    // degrees.
    const double angle = mirrored.rotation() + (mirrored.isBackward() ? std::numbers::pi : 0);
    const ZrGeVector3d along =
        ZrGeMatrix3d::planeToWorld(normal) * ZrGeVector3d(std::cos(angle), std::sin(angle), 0);
    const bool isTurned = zr::runsBack(beforeMirroring(along, reference, reader), along, normal, reader);
    // A plane whose normal runs along the line reverses the reading direction, the other one top
    // and bottom.
    return ZrGeMatrix3d::mirroring(ZrGePlane({}, isTurned ? along : normal.crossProduct(along)));
}

void faceAs(ZrDbAttribute& text, const ZrGeVector3d& front)
{
    if (text.normal().dotProduct(front) >= 0)
        return;
    // Taken before the normal changes, as the rotation counts in the plane of the old one.
    const ZrGeVector3d along = ZrGeMatrix3d::planeToWorld(text.normal()) *
                               ZrGeVector3d(std::cos(text.rotation()), std::sin(text.rotation()), 0);
    text.setNormal(-text.normal());
    const ZrGeVector3d inPlane = ZrGeMatrix3d::planeToWorld(text.normal()).inverse() * along;
    text.setRotation(std::atan2(inPlane.y, inPlane.x));
    // The line keeps its direction in the world, but with the reversed normal its up side changes,
    // so this flag has to change too, or top and bottom would change places.
    text.setUpsideDown(!text.isUpsideDown());
    text.realign();
}

void makeReadable(ZrDbAttribute& text, const ZrDbBlockReference& reference)
{
    faceAs(text, reference.normal());
    const ZrGeScale3d scale = reference.blockScale();
    const auto reader = zr::readerOf(curDwg);
    // Two negative factors, -1 and -1, are a half turn and no mirroring; their product 1 leaves
    // the text alone.
    if (!reader || scale.sx * scale.sy > 0)
        return;
    const ZrGeMatrix3d mirror = mirrorBehind(text, reference, *reader);
    // A mirroring is its own inverse, so the two steps bring the text back to its place. If the
    // first fails, the second is left out, as it would move the text to the other side.
    if (text.setAttributeFromBlock(mirror) == Zorv::eOk) // back
        std::ignore = text.transformBy(mirror);
}

void makeTextReadable(ZrDbObjectId id)
{
    ZrDbAttribute* text = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(text, id) != Zorv::eOk)
        return;
    // Expects the text to belong to a reference that can be opened.
    makeReadable(*text, *ZrDbObjectPointer<ZrDbBlockReference>(text->ownerId()));
    text->close();
}

void makeTextsReadable(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    for (int i = 0; reference && i < reference->numAttributes(); ++i)
        makeTextReadable(reference->attributeAt(i)->objectId());
}

// Works on the object itself, without ids or questions, and so also for a reference that is only
// shown.
void showAttributes(ZrDbBlockReference& reference)
{
    for (const ZrDbObjectId each : patternsOf(reference.blockTableRecord())) {
        auto attribute = attributeBy(*Pattern(each), reference.blockTransform(), scaleOfTexts(reference));
        makeReadable(*attribute, reference);
        // Once appended, the attribute belongs to the reference, and a second owner would delete
        // it twice.
        if (reference.appendAttribute(attribute.get()) == Zorv::eOk)
            attribute.release();
    }
}

void addUsualTexts(ZrDbObjectId reference)
{
    insatt(reference, AsksValues::Never);
}

bool insatt(ZrDbObjectId reference, AsksValues asks)
{
    ZrDbObjectId block;
    ZrGeMatrix3d blockTransform;
    // The reference is closed after this, because append opens it for writing.
    if (const ZrDbObjectPointer<ZrDbBlockReference> shown(reference); shown) {
        block = shown->blockTableRecord();
        blockTransform = shown->blockTransform();
    }
    const bool asksUser = asks == AsksValues::AsUsual && getSysVarInt(L"ATTREQ") != 0;
    std::vector<AskedText> toVerify;
    bool isAnnounced = false;
    for (const ZrDbObjectId each : patternsOf(block)) {
        Pattern pattern(each);
        const bool isSeen = pattern->visibility() == ZrDb::kVisible; // in this state of a dynamic block
        const bool isAsked = asksUser && isSeen && !pattern->isPreset();
        // A preset text isn't asked for in the first round, but if it is to be verified, the user
        // meets it in the second.
        const bool isVerified = asksUser && isSeen && pattern->isVerified();
        const ZrString question = questionOf(*pattern);
        pattern.close(); // nothing stays open while the user thinks
        // Its fields say something else in this drawing, on this sheet and with this reference than in the
        // block, and who types the right text instead loses them: so it is there before he is asked.
        const ZrDbObjectId id = addUsualText(reference, blockTransform, each);
        if (id.isNull())
            return false;
        if (isAsked && !std::exchange(isAnnounced, true))
            say(Message::AttributesFollow);
        // Cancelling ends the round at once. The texts added until then stay with the reference.
        if (isAsked && !ask({question, id}))
            return false;
        if (isVerified)
            toVerify.push_back({question, id});
    }
    if (!toVerify.empty())
        say(Message::VerifyAttributes);
    // The second round reads each attribute anew, so it offers what was typed in the first. It
    // stops at the first cancelled one; an empty list gives true.
    return std::ranges::all_of(toVerify, ask);
}

// It makes the texts itself. Scripts see no dialogs.
static bool (*dialogForTexts())(ZrDbBlockReference*)
{
    const bool isWanted =
        getSysVarInt(L"ATTREQ") != 0 && getSysVarInt(L"ATTDIA") != 0 && !activity().scriptAnswers;
    return isWanted ? attributeDialog<bool(ZrDbBlockReference*)>("MFCAttributeEnter") : nullptr;
}

bool diratt(ZrDbObjectId reference)
{
    ZrDbObjectId block;
    if (const ZrDbObjectPointer<ZrDbBlockReference> shown(reference); shown)
        block = shown->blockTableRecord();
    // If there is nothing but presets, the dialog would have no question, and insatt adds the
    // texts.
    const bool hasQuestions =
        std::ranges::any_of(patternsOf(block), [](ZrDbObjectId each) { return !Pattern(each)->isPreset(); });
    auto* const dialog = hasQuestions ? dialogForTexts() : nullptr;
    if (!dialog)
        return insatt(reference);
    const ZrDbObjectPointer<ZrDbBlockReference> open(reference, ZrDb::kForWrite);
    return open && dialog(open);
}

void takeTexts(ZrDbObjectId from, ZrDbObjectId to)
{
    const ZrDbObjectPointer<ZrDbBlockReference> source(from), target(to);
    for (int i = 0; source && target && i < target->numAttributes(); ++i)
        for (int j = 0; j < source->numAttributes(); ++j) {
            const ZrDbAttribute* const mine = target->attributeAt(i);
            const ZrDbAttribute* const other = source->attributeAt(j);
            // Matched by tag, not by order. If the source has a tag twice, the later one wins, as
            // it overwrites the earlier.
            if (!mine || !other || mine->tag() != other->tag())
                continue;
            write(mine->objectId(), zrdbTypedText(other));
            // write has closed the attribute again, so it can be opened once more here.
            ZrDbObjectPointer<ZrDbAttribute>(mine->objectId(), ZrDb::kForWrite)
                ->setInvisible(other->isInvisible());
        }
}
