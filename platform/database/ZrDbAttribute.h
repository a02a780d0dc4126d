// Texts that belong to a block reference, each under a tag, and their patterns in the block.
#pragma once

#include <memory>

#include "database/ZrDbText.h"

class ZrDbMText;

// What both have in common.
class ZrDbTaggedText : public ZrDbText
{
    ZR_RX_MEMBERS(ZrDbTaggedText)

public:
    const ZrString& tag() const;
    bool isInvisible() const;
    bool isConstant() const;          // the same in all references
    bool isVerified() const;          // the user is asked twice
    bool isPreset() const;            // not asked for, but can be changed
    bool lockPositionInBlock() const; // it moves with the reference only

    // One with paragraphs has codes in its text, as ZrDbMText::contents() has.
    bool isMTextAttribute() const;
    std::unique_ptr<ZrDbMText> getMTextAttribute() const; // a copy; null: a single line
    ZrString plainText() const;                           // in one line, without codes of paragraphs
    // Text, place and look. Null: a single line again.
    Zorv::ErrorStatus setMTextAttribute(const ZrDbMText* text);

    Zorv::ErrorStatus setTag(const wchar_t* tag); // in capitals; eBadArgument: empty, or with a blank
    Zorv::ErrorStatus setInvisible(bool on);
    Zorv::ErrorStatus setConstant(bool on);
    Zorv::ErrorStatus setVerified(bool on);
    Zorv::ErrorStatus setPreset(bool on);
    Zorv::ErrorStatus setLockPositionInBlock(bool on);

protected:
    explicit ZrDbTaggedText(ZrDbImpEntity* imp);
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
};

// Its text stays the same, and in its place.
Zorv::ErrorStatus zrdbiConvertIntoMTextAttribute(ZrDbTaggedText& attribute);
// Place and look, but not the text.
Zorv::ErrorStatus zrdbiSetTextPropsFromMTextForMATT(ZrDbTaggedText& attribute, const ZrDbMText& text);

class ZrDbAttributeDefinition : public ZrDbTaggedText
{
    ZR_RX_MEMBERS(ZrDbAttributeDefinition)

public:
    ZrDbAttributeDefinition(); // its text is the value that attributes begin with

    const ZrString& prompt() const;
    Zorv::ErrorStatus setPrompt(const wchar_t* prompt);
};

class ZrDbAttribute : public ZrDbTaggedText
{
    ZR_RX_MEMBERS(ZrDbAttribute)

public:
    ZrDbAttribute();

    // As its pattern is, in the place where the reference shows it.
    Zorv::ErrorStatus setAttributeFromBlock(const ZrDbAttributeDefinition* definition,
                                            const ZrGeMatrix3d& blockTransform);
    Zorv::ErrorStatus setAttributeFromBlock(const ZrGeMatrix3d& change); // the reference moved by it
};
