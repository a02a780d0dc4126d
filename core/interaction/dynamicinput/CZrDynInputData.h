// One box at the pointer: its text, and whether it is an answer that the request can take.
#pragma once

#include "dynamicinput/field_codes.h"
#include "runtime/ZrString.h"

struct upacket;

class CZrDynInputData
{
public:
    enum Validity { Valid = 0, Empty = 1, SeveralKeywords = 2, OneKeyword = 3, Invalid = 4 };

    ZrDynInput::DynInputType type = ZrDynInput::Label;
    ZrDynInput::DiFieldType fieldType = ZrDynInput::NoNumber;
    ZrString value;
    ZrString protectedTextLeft, protectedTextRight; // around it
    bool isFirst = false;    // of the boxes that can be typed into: "@", "#" and "*" may stand there
    bool takesPlace = false; // a point may show the length or the angle
    Validity validity = Valid;

    ZrString text(bool withProtected) const
    {
        return withProtected ? protectedTextLeft + value + protectedTextRight : value;
    }

    // Strict: the text is complete, and not only a beginning. Without a request anything goes.
    Validity validate(const upacket* request, bool strict, bool skipKeywords);
    bool numericValue(double& number, bool strict) const; // the number stays where the text has none

private:
    Validity keywordIn(const upacket& request, bool strict) const; // Valid: none fits
    Validity integerFor(const upacket& request) const;
    bool isPlace(bool strict) const;
};

ZrDynInput::DiCoordModifier getCoordModifier(const ZrString& text);
// In its own box an angle may be a bearing, where the drawing shows such, and behind "<" everywhere.
bool startsBearing(wchar_t character);
bool isCompassPoint(wchar_t character);
