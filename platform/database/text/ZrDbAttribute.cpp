#include "database/ZrDbAttribute.h"

#include "database/annotative/annotation_data.h"
#include "database/field_versions.h"
#include "database/held_fields.h"
#include "database/text/justification.h"
#include "database/text/paragraph_codes.h"
#include "database/text/used_style.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTextStyleTableRecord.h"

ZR_RX_CLASS(ZrDbTaggedText, L"ZrDbText", nullptr)
ZR_FIELD_VERSION(ZrDbTaggedText, 2)
ZR_RX_CLASS(ZrDbAttributeDefinition, L"ZrDbTaggedText", zrrxInstantiateClass<ZrDbAttributeDefinition>, 0,
            L"ATTDEF")
ZR_RX_CLASS(ZrDbAttribute, L"ZrDbTaggedText", zrrxInstantiateClass<ZrDbAttribute>, 0, L"ATTRIB")

using Status = Zorv::ErrorStatus;

namespace
{

enum Mode : int { Invisible = 1, Constant = 2, Verified = 4, Preset = 8, Locked = 16 };

class TaggedData : public zr::TextData
{
public:
    int tcode() const override { return 16; }
    void fields(zr::Fields& f) override
    {
        zr::TextData::fields(f);
        f(0, tag);
        f.byte(0, modes);
        bool hasColumn = paragraphs != nullptr;
        if (f.since(ZrDbTaggedText::desc(), 2))
            f(0, hasColumn);
        if (f.reads())
            paragraphs = hasColumn ? std::make_unique<zr::TextColumn>() : nullptr;
        if (!hasColumn)
            return;
        f(0, paragraphs->width);
        f(0, paragraphs->height);
        f(0, paragraphs->spacing);
        f(0, paragraphs->isExact);
    }
    zr::TextColumn* column() const override { return paragraphs.get(); }

    std::unique_ptr<zr::TextColumn> paragraphs; // null: a single line
    ZrString tag;
    int modes = 0;
};

class DefinitionData : public TaggedData
{
public:
    int tcode() const override { return 15; }
    void fields(zr::Fields& f) override
    {
        TaggedData::fields(f);
        f(0, prompt);
    }
    const ZrString& shownText() const override { return modes & Constant ? text : tag; }

    ZrString prompt;
};

TaggedData& data(const ZrDbTaggedText* text)
{
    return static_cast<TaggedData&>(*text->imp());
}
ZrString& promptOf(const ZrDbAttributeDefinition* definition)
{
    return static_cast<DefinitionData*>(definition->imp())->prompt;
}

Status setMode(ZrDbTaggedText* text, Mode mode, bool on)
{
    const Status status = text->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(text).modes = on ? data(text).modes | mode : data(text).modes & ~mode;
    return status;
}

} // namespace

ZrDbTaggedText::ZrDbTaggedText(ZrDbImpEntity* imp) : ZrDbText(imp) {}

const ZrString& ZrDbTaggedText::tag() const
{
    return data(this).tag;
}
bool ZrDbTaggedText::isInvisible() const
{
    return data(this).modes & Invisible;
}
bool ZrDbTaggedText::isConstant() const
{
    return data(this).modes & Constant;
}
bool ZrDbTaggedText::isVerified() const
{
    return data(this).modes & Verified;
}
bool ZrDbTaggedText::isPreset() const
{
    return data(this).modes & Preset;
}
bool ZrDbTaggedText::lockPositionInBlock() const
{
    return data(this).modes & Locked;
}
Status ZrDbTaggedText::setInvisible(bool on)
{
    return setMode(this, Invisible, on);
}
Status ZrDbTaggedText::setConstant(bool on)
{
    return setMode(this, Constant, on);
}
Status ZrDbTaggedText::setVerified(bool on)
{
    return setMode(this, Verified, on);
}
Status ZrDbTaggedText::setPreset(bool on)
{
    return setMode(this, Preset, on);
}
Status ZrDbTaggedText::setLockPositionInBlock(bool on)
{
    return setMode(this, Locked, on);
}

Status ZrDbTaggedText::setTag(const wchar_t* tag)
{
    ZrString wanted(tag);
    if (wanted.empty() || wanted.find_first_of(ZrString::blanks) != ZrString::npos)
        return Zorv::eBadArgument;
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    data(this).tag = wanted.makeUpper();
    return realign();
}

bool ZrDbTaggedText::isMTextAttribute() const
{
    return data(this).column();
}

std::unique_ptr<ZrDbMText> ZrDbTaggedText::getMTextAttribute() const
{
    const TaggedData& from = data(this);
    const zr::TextPlace& place = from.place;
    if (!from.column())
        return nullptr;
    auto text = std::make_unique<ZrDbMText>();
    text->setPropertiesFrom(this);
    text->setContents(from.text);
    text->setTextStyle(textStyle());
    text->setNormal(normal() * (place.isBackward != place.isUpsideDown ? -1.0 : 1.0)); // seen from behind
    text->setDirection(place.direction() * (place.isBackward ? -1.0 : 1.0));
    text->setLocation(isJustified() ? alignmentPoint() : position());
    text->setTextHeight(height());
    text->setAttachment(static_cast<ZrDbMText::AttachmentPoint>(zr::attachmentOf(from)));
    text->setWidth(from.column()->width);
    text->setHeight(from.column()->height);
    text->setLineSpacingFactor(from.column()->spacing);
    text->setLineSpacingStyle(from.column()->isExact ? ZrDbMText::kExactly : ZrDbMText::kAtLeast);
    return text;
}

// Mirrored paragraphs have their front behind, as files tell them.
Status ZrDbTaggedText::subTransformBy(const ZrGeMatrix3d& matrix)
{
    const Status status = ZrDbText::subTransformBy(matrix);
    const bool isSeenFromBehind = status == Zorv::eOk && isBackward() != isUpsideDown();
    const std::unique_ptr<ZrDbMText> paragraphs = isSeenFromBehind ? getMTextAttribute() : nullptr;
    return paragraphs ? zrdbiSetTextPropsFromMTextForMATT(*this, *paragraphs) : status;
}

ZrString ZrDbTaggedText::plainText() const
{
    const std::unique_ptr<ZrDbMText> paragraphs = getMTextAttribute();
    return paragraphs ? paragraphs->text().replaceAll(L"\n", L" ") : textString();
}

Status ZrDbTaggedText::setMTextAttribute(const ZrDbMText* text)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    if (!text) {
        data(this).text = plainText();
        data(this).paragraphs.reset();
        return realign();
    }
    data(this).text = text->contents();
    return zrdbiSetTextPropsFromMTextForMATT(*this, *text);
}

Status zrdbiConvertIntoMTextAttribute(ZrDbTaggedText& attribute)
{
    const Status status = attribute.assertWriteEnabled();
    if (status != Zorv::eOk || attribute.isMTextAttribute())
        return status;
    data(&attribute).text = zr::asContents(attribute.textString());
    data(&attribute).paragraphs = std::make_unique<zr::TextColumn>();
    return attribute.realign();
}

Status zrdbiSetTextPropsFromMTextForMATT(ZrDbTaggedText& attribute, const ZrDbMText& text)
{
    if (const Status status = attribute.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    TaggedData& to = data(&attribute);
    const bool keepsLook = to.column() && attribute.textStyle() == text.textStyle();
    const ZrDbTextStyleTableRecord* const style =
        keepsLook ? nullptr : zr::usedStyle(text.textStyle(), zr::drawingOf(attribute));
    if (style) {
        attribute.setWidthFactor(style->xScale());
        attribute.setObliquing(style->obliquingAngle());
    }
    to.paragraphs =
        std::make_unique<zr::TextColumn>(zr::TextColumn{text.width(), text.height(), text.lineSpacingFactor(),
                                                        text.lineSpacingStyle() == ZrDbMText::kExactly});
    attribute.setNormal(text.normal());
    attribute.setTextStyle(text.textStyle());
    attribute.setHeight(text.textHeight());
    attribute.setRotation(text.rotation());
    attribute.setBackward(false);
    attribute.setUpsideDown(false);
    to.alignment = text.location();
    zr::setAttachment(to, text.attachment());
    return attribute.realign();
}

ZrDbAttributeDefinition::ZrDbAttributeDefinition() : ZrDbTaggedText(new DefinitionData) {}

const ZrString& ZrDbAttributeDefinition::prompt() const
{
    return promptOf(this);
}

Status ZrDbAttributeDefinition::setPrompt(const wchar_t* prompt)
{
    const Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        promptOf(this) = prompt;
    return status;
}

ZrDbAttribute::ZrDbAttribute() : ZrDbTaggedText(new TaggedData) {}

Status ZrDbAttribute::setAttributeFromBlock(const ZrDbAttributeDefinition* definition,
                                            const ZrGeMatrix3d& blockTransform)
{
    if (!definition)
        return Zorv::eNullObject;
    if (const Status status = setPropertiesFrom(definition); status != Zorv::eOk)
        return status;
    const TaggedData& from = data(definition);
    TaggedData& to = data(this);
    to.place.copy(from.place);
    to.alignment = from.alignment;
    to.text = from.text;
    to.style = from.style;
    to.horizontal = from.horizontal;
    to.vertical = from.vertical;
    to.tag = from.tag;
    to.modes = from.modes;
    if (const zr::AnnotationData& shown = zr::annotationOf(*definition); shown.isAnnotative) {
        zr::AnnotationData own{true, shown.followsPaper, shown.shown, shown.factor, {}};
        if (!own.shown.isNull())
            own.contexts.push_back({own.shown, {}}); // it has no other place yet
        zr::setAnnotation(*this, std::move(own));
    }
    to.paragraphs = from.column() ? std::make_unique<zr::TextColumn>(*from.column()) : nullptr;
    return setAttributeFromBlock(blockTransform);
}

// A mirrored block shows its attributes mirrored, whatever MIRRTEXT says of single texts.
Status ZrDbAttribute::setAttributeFromBlock(const ZrGeMatrix3d& change)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    TaggedData& text = data(this);
    if (!text.transformBy(change))
        return Zorv::eSingular;
    if (isJustified())
        text.alignment = change * text.alignment;
    return realign();
}
