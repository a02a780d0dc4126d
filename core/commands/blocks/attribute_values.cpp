#include "blocks/private/attribute_values.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/insertion.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "commandline/command_line.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "documents/DocumentActivity.h"
#include "geometry/matrices.h"
#include "requests/prompts.h"
#include "scripting/object_lists.h"
#include "settings/product_texts.h"
#include "text/paragraph_questions.h"
#include "variables/system_variables.h"

namespace
{
using Pattern = ZrDbObjectPointer<ZrDbAttributeDefinition>;

// Of other drawings there are none: what stands loose in them isn't meant for their references.
std::vector<ZrDbObjectId> patternsOf(ZrDbObjectId block)
{
    std::vector<ZrDbObjectId> found;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        !record || record->isFromExternalReference())
        return found;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(block); walk.currentStub(); walk.nextStub()) {
        const ZrDbObjectId id = walk.currentStub();
        if (id.objectClass() != ZrDbAttributeDefinition::desc())
            continue; // the block may hold a million other objects, and a preview asks for each movement
        if (const Pattern pattern(id); pattern && !pattern->isConstant())
            found.push_back(id);
    }
    return found;
}

std::unique_ptr<ZrDbAttribute> attributeBy(const ZrDbAttributeDefinition& pattern,
                                           const ZrGeMatrix3d& blockTransform)
{
    auto made = std::make_unique<ZrDbAttribute>();
    made->setAttributeFromBlock(&pattern, blockTransform);
    made->copyXData(&pattern);
    made->setVisibility(pattern.visibility());
    showAtCurrentScale(*made);
    return made;
}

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
    const ZrString shown = usual.empty() ? question : (question + L" <" + usual).substr(0, longest) + L">";
    return askTextLine(shown + L": ", typed) && (!paragraphs || askFurtherParagraphs(typed));
}

// What a field says in this drawing, on this sheet: as its block was made it said something else, and who
// types the right text instead loses the field.
void showFieldsAsHere(ZrDbAttribute& attribute, const ZrString& code)
{
    ZrDbField field;
    field.setFieldCode(code, curDwg);
    if (!attribute.isMTextAttribute() && field.evaluate(&attribute) == Zorv::eOk)
        attribute.setTextString(field.getFieldCode(ZrDbField::kEvaluatedText));
}

// Also on a locked layer, as what is drawn there with the block.
bool append(ZrDbObjectId reference, std::unique_ptr<ZrDbAttribute> attribute, ZrDbObjectId& id)
{
    ZrDbBlockReference* owner = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(owner, reference) != Zorv::eOk)
        return false;
    const bool isAppended = owner->appendAttribute(id, attribute.get()) == Zorv::eOk;
    owner->close();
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

// As the block proposes it.
bool addUsualText(ZrDbObjectId reference, const ZrGeMatrix3d& blockTransform, ZrDbObjectId of)
{
    Pattern pattern(of);
    const ZrString fields = ZrDbField::hasFields(pattern) ? zrdbTypedText(pattern) : ZrString();
    std::unique_ptr<ZrDbAttribute> attribute = attributeBy(*pattern, blockTransform);
    pattern.close();
    ZrDbObjectId id;
    return append(reference, std::move(attribute), id) && (fields.empty() || write(id, fields));
}

// --- References whose block is made anew ---

bool isAnnotative(const ZrDbAttribute& text)
{
    const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(&text);
    return kind && kind->annotative(&text);
}

ZrGePoint3d anchorOf(const ZrDbText& text)
{
    return text.isJustified() ? text.alignmentPoint() : text.position();
}

// How wide or high a text becomes between two points follows from what it says.
bool isBetweenPoints(const ZrDbText& text)
{
    return text.horizontalMode() == ZrDbText::kFit || text.horizontalMode() == ZrDbText::kAligned;
}

// Whoever has moved, turned, resized, hidden or colored one in a single place wants it so.
bool standsLike(const ZrDbText& one, const ZrDbText& other)
{
    constexpr double blur = 1e-6;
    const auto isSame = [](double a, double b) {
        return std::abs(a - b) <= blur * std::max(1., std::abs(a));
    };
    const ZrGePoint3d a = anchorOf(one), b = anchorOf(other);
    return one.horizontalMode() == other.horizontalMode() && one.verticalMode() == other.verticalMode() &&
           one.textStyle() == other.textStyle() && isSame(a.x, b.x) && isSame(a.y, b.y) && isSame(a.z, b.z) &&
           (isBetweenPoints(one)
                ? isSame(one.position().distanceTo(other.position()), 0)
                : isSame(one.height(), other.height()) && isSame(one.widthFactor(), other.widthFactor())) &&
           isSame(std::cos(one.rotation() - other.rotation()), 1) &&
           isSame(one.obliquing(), other.obliquing());
}

void standLike(ZrDbAttribute& text, const ZrDbAttribute& other)
{
    if (isAnnotative(text)) { // it has a place and a size for each scale
        std::ignore = text.transformBy(ZrGeMatrix3d::translation(anchorOf(other) - anchorOf(text)));
        return;
    }
    text.setTextStyle(other.textStyle());
    text.setHorizontalMode(other.horizontalMode());
    text.setVerticalMode(other.verticalMode());
    text.setHeight(other.height());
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
    return one.layerId() == other.layerId() && one.color() == other.color() &&
           one.isInvisible() == other.isInvisible();
}

ZrGePoint3d middleOf(const ZrDbText& text)
{
    ZrArray<ZrGePoint3d> corners; // none: it says nothing
    return text.getBoundingPoints(corners) == Zorv::eOk && corners.length() > 2
               ? corners[0] + (corners[2] - corners[0]) / 2
               : anchorOf(text);
}

// Where a reference is mirrored its texts stay readable, round the same middles. False: somebody has moved
// it.
bool followMirrored(ZrDbAttribute& text, const ZrDbAttribute& before, const ZrDbAttribute& now)
{
    const auto isMirrored = [](const ZrDbText& each) { return each.isBackward() != each.isUpsideDown(); };
    if (isMirrored(text) || !isMirrored(before) || text.isMTextAttribute() || isAnnotative(text))
        return false;
    const auto middleWithItsWords = [&](const ZrDbAttribute& proposed) {
        const std::unique_ptr<ZrRxObject> copy(proposed.clone());
        auto& same = *ZrDbAttribute::cast(copy.get());
        same.setTextString(text.textString());
        same.realign(curDwg);
        return middleOf(same);
    };
    constexpr double near = 1e-3; // of its height
    if (middleOf(text).distanceTo(middleWithItsWords(before)) > near * text.height())
        return false;
    text.setHeight(text.height() * now.height() / before.height());
    if (isBetweenPoints(text))
        text.setAlignmentPoint(text.position() + (text.alignmentPoint() - text.position()).normal() *
                                                     now.position().distanceTo(now.alignmentPoint()));
    text.realign();
    return text.transformBy(ZrGeMatrix3d::translation(middleWithItsWords(now) - middleOf(text))) == Zorv::eOk;
}

// Also on locked layers, as what is drawn with it.
void followPattern(ZrDbObjectId id, const ZrDbAttribute& before, const ZrDbAttribute& now)
{
    const bool hasMoved = !standsLike(before, now), looksOtherwise = !looksLike(before, now);
    ZrDbAttribute* text = nullptr;
    if ((!hasMoved && !looksOtherwise) || zrdbForceOpenObjectOnLockedLayer(text, id) != Zorv::eOk)
        return;
    if (hasMoved && !followMirrored(*text, before, now) && standsLike(*text, before))
        standLike(*text, now);
    if (looksOtherwise && looksLike(*text, before)) {
        text->setPropertiesFrom(&now);
        text->setInvisible(now.isInvisible());
    }
    text->close();
}

struct Verification {
    ZrString question;
    ZrDbObjectId attribute;
};

bool verify(const Verification& each)
{
    std::unique_ptr<ZrRxObject> copy; // nothing stays open while the user thinks
    if (const ZrDbObjectPointer<ZrDbAttribute> attribute(each.attribute); attribute)
        copy.reset(attribute->clone());
    ZrString typed;
    return copy && askValue(each.question, *ZrDbAttribute::cast(copy.get()), typed) &&
           (typed.empty() || write(each.attribute, typed));
}
} // namespace

void showAttributes(ZrDbBlockReference& reference)
{
    for (const ZrDbObjectId each : patternsOf(reference.blockTableRecord())) {
        auto attribute = attributeBy(*Pattern(each), reference.blockTransform());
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
    if (const ZrDbObjectPointer<ZrDbBlockReference> shown(reference); shown) {
        block = shown->blockTableRecord();
        blockTransform = shown->blockTransform();
    }
    const bool asksUser = asks == AsksValues::AsUsual && getSysVarInt(L"ATTREQ") != 0;
    std::vector<Verification> toVerify;
    bool isAnnounced = false;
    for (const ZrDbObjectId each : patternsOf(block)) {
        Pattern pattern(each);
        const bool isSeen = pattern->visibility() == ZrDb::kVisible; // in this state of a dynamic block
        const bool isAsked = asksUser && isSeen && !pattern->isPreset();
        const bool isVerified = asksUser && isSeen && pattern->isVerified();
        const ZrString question = questionOf(*pattern);
        std::unique_ptr<ZrDbAttribute> attribute = attributeBy(*pattern, blockTransform);
        ZrString typed, usual = ZrDbField::hasFields(pattern) ? zrdbTypedText(pattern) : ZrString();
        pattern.close(); // nothing stays open while the user thinks
        if (isAsked) {
            if (!std::exchange(isAnnounced, true))
                say(Message::AttributesFollow);
            if (!usual.empty())
                showFieldsAsHere(*attribute, usual);
            if (!askValue(question, *attribute, typed))
                return false;
        }
        ZrDbObjectId id;
        if (!append(reference, std::move(attribute), id))
            return false;
        if (const ZrString& text = typed.empty() ? usual : typed; !text.empty() && !write(id, text))
            return false;
        if (isVerified)
            toVerify.push_back({question, id});
    }
    if (!toVerify.empty())
        say(Message::VerifyAttributes);
    return std::ranges::all_of(toVerify, verify);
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
    const bool hasQuestions =
        std::ranges::any_of(patternsOf(block), [](ZrDbObjectId each) { return !Pattern(each)->isPreset(); });
    auto* const dialog = hasQuestions ? dialogForTexts() : nullptr;
    if (!dialog)
        return insatt(reference);
    const ZrDbObjectPointer<ZrDbBlockReference> open(reference, ZrDb::kForWrite);
    return open && dialog(open);
}

ProposedTexts proposedTexts(ZrDbObjectId block)
{
    ProposedTexts texts;
    for (const ZrDbObjectId each : patternsOf(block))
        if (const Pattern pattern(each); pattern)
            texts[pattern->tag()].reset(ZrDbAttributeDefinition::cast(pattern->clone()));
    return texts;
}

namespace
{
class Tags
{
public:
    void add(const ZrString& tag)
    {
        if (!has(tag))
            m_all.push_back(tag);
    }
    bool has(const ZrString& tag) const { return std::ranges::find(m_all, tag) != m_all.end(); }
    void tell(unsigned message) const
    {
        ZrString list;
        for (const ZrString& tag : m_all)
            list += (list.empty() ? L"" : L", ") + tag;
        if (!list.empty() && muttering())
            say(message, list);
    }

private:
    std::vector<ZrString> m_all;
};

// Brings a block that is made anew to where it stood before.
class NewPatterns
{
public:
    NewPatterns(ZrDbObjectId block, const ProposedTexts& before)
        : m_before(before), m_now(proposedTexts(block)), m_patterns(patternsOf(block))
    {
        for (const auto& [tag, pattern] : m_now)
            if (const auto was = m_before.find(tag); was != m_before.end()) {
                const auto old = attributeBy(*was->second, {}), now = attributeBy(*pattern, {});
                if (!standsLike(*old, *now) || !looksLike(*old, *now))
                    m_changed.add(tag);
            }
    }

    void bringTo(ZrDbObjectId id)
    {
        ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference)
            return;
        Tags own;
        std::vector<ZrDbObjectId> changed;
        bool isAnyKept = false; // under another name a new one would lie on it
        for (int i = 0; i < reference->numAttributes(); ++i) {
            const ZrDbAttribute& text = *reference->attributeAt(i);
            own.add(text.tag());
            if (isOutdated(text))
                m_outdated.add(text.tag());
            if (m_changed.has(text.tag()))
                changed.push_back(text.objectId());
            if (!m_now.contains(text.tag())) {
                m_kept.add(text.tag());
                isAnyKept = true;
            }
        }
        const ZrGeMatrix3d blockTransform = reference->blockTransform();
        reference.close();
        for (const ZrDbObjectId text : changed) {
            const ZrString tag = ZrDbObjectPointer<ZrDbAttribute>(text)->tag();
            followPattern(text, *attributeBy(*m_before.at(tag), blockTransform),
                          *attributeBy(*m_now.at(tag), blockTransform));
        }
        for (const ZrDbObjectId pattern : m_patterns)
            if (const ZrString tag = Pattern(pattern)->tag(); !own.has(tag))
                (!isAnyKept && addUsualText(id, blockTransform, pattern) ? m_added : m_missing).add(tag);
    }

    void tell() const
    {
        m_added.tell(Message::TextsAreAdded);
        m_missing.tell(Message::TextsAreMissing);
        m_kept.tell(Message::TextsAreKept);
        m_outdated.tell(Message::TextsAreOutdated);
    }

private:
    bool isOutdated(const ZrDbAttribute& text) const // nobody chose it, and the block says otherwise
    {
        const auto was = m_before.find(text.tag()), is = m_now.find(text.tag());
        if (was == m_before.end() || is == m_now.end())
            return false;
        const ZrString& proposed = was->second->textString();
        return proposed != is->second->textString() && !proposed.empty() && text.textString() == proposed;
    }

    const ProposedTexts& m_before;
    const ProposedTexts m_now;
    const std::vector<ZrDbObjectId> m_patterns;
    Tags m_changed, m_added, m_missing, m_kept, m_outdated;
};
} // namespace

void followTexts(ZrDbObjectId block, const ProposedTexts& before)
{
    NewPatterns patterns(block, before);
    ZrDbObjectIdArray references;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record)
        record->getBlockReferenceIds(references);
    for (const ZrDbObjectId each : references)
        patterns.bringTo(each);
    patterns.tell();
}

// A library of devices is a list program, too.
[[maybe_unused]] static const bool followsPrograms =
    blockIsMadeAnew.follow([](ZrDbObjectId block, bool isDone) {
        static ProposedTexts before;
        if (isDone)
            followTexts(block, std::exchange(before, {}));
        else
            before = proposedTexts(block);
    });

void takeTexts(ZrDbObjectId from, ZrDbObjectId to)
{
    const ZrDbObjectPointer<ZrDbBlockReference> source(from), target(to);
    for (int i = 0; source && target && i < target->numAttributes(); ++i)
        for (int j = 0; j < source->numAttributes(); ++j) {
            const ZrDbAttribute* const mine = target->attributeAt(i);
            const ZrDbAttribute* const other = source->attributeAt(j);
            if (!mine || !other || mine->tag() != other->tag())
                continue;
            write(mine->objectId(), zrdbTypedText(other));
            ZrDbObjectPointer<ZrDbAttribute>(mine->objectId(), ZrDb::kForWrite)
                ->setInvisible(other->isInvisible());
        }
}
