#include "database/ZrDbAttribute.h"

#include "database/annotative/annotation_data.h"
#include "database/text/justification.h"
#include "database/ZrDbDwgFiler.h"

ZR_RX_CLASS(ZrDbTaggedText, L"ZrDbText", nullptr)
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

    ZrString tag;
    int modes = 0;
};

class DefinitionData : public TaggedData
{
public:
    int tcode() const override { return 15; }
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

void ZrDbTaggedText::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbText::dwgOutFields(filer);
    filer->writeText(data(this).tag);
    filer->writeByte(static_cast<std::uint8_t>(data(this).modes));
}

Status ZrDbTaggedText::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbText::dwgInFields(filer);
    data(this).tag = filer->readText();
    data(this).modes = filer->readByte();
    return filer->filerStatus();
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

void ZrDbAttributeDefinition::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbTaggedText::dwgOutFields(filer);
    filer->writeText(prompt());
}

Status ZrDbAttributeDefinition::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbTaggedText::dwgInFields(filer);
    promptOf(this) = filer->readText();
    return filer->filerStatus();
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
    return setAttributeFromBlock(blockTransform);
}

// A mirrored block shows its attributes mirrored, whatever MIRRTEXT says of single texts.
Status ZrDbAttribute::setAttributeFromBlock(const ZrGeMatrix3d& change)
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    TaggedData& text = data(this);
    if (!text.place.transformBy(change, zr::TextPlace::Mirrored::Shown))
        return Zorv::eSingular;
    text.alignment = change * text.alignment;
    return realign();
}
