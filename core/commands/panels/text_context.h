// The text that is written in its place, for panels that are shown meanwhile. Its members do to the selected
// letters and paragraphs what keys and the menu do.
#pragma once

#include "panels/ZrDiContext.h"

struct IPEParaState {
    enum IPEParagraphAlignmentType : int {
        kAlignmentDefault,
        kAlignmentLeft,
        kAlignmentCenter,
        kAlignmentRight,
        kAlignmentJustify,
        kAlignmentDistribute
    };
};

// Values are single bits, so one int holds a whole set: bold and italic together are 1 | 2 = 3.
enum FontEffects : int { // bits
    kBoldEffect = 1,
    kItalicEffect = 2,
    kStrikethroughEffect = 4,
    kUnderlineEffect = 8,
    kOverlineEffect = 16
};

// Values are positions and not spacing factors: k15X is 2, k20X is 3 and k25X is 4. Zero is left
// for a spacing that is none of these.
enum LineSpacingType : int { kOtherSpacing = 0, k10X = 1, k15X, k20X, k25X };

enum ChangeCase : int { kUpperCase, kLowerCase, kCanNotChange, kCanChangeCase };

// Bits as well, so that several entries fit in one value: kNumberingNumber with
// kNumberingDelimiter is 2 | 256 = 258.
enum NumberingMenuType : int { // bits
    kNumberingOff = 1,
    kNumberingNumber = 2,
    kNumberingLetterLower = 4,
    kNumberingLetterUpper = 8,
    kNumberingBullet = 16,
    kNumberingRestart = 32,
    kNumberingContinue = 64,
    kNumberingAutoList = 128,
    kNumberingDelimiter = 256,
    kNumberingBullList = 512
};

struct NumberingMenuTypeAndMixedStatePair {
    NumberingMenuType numbering = kNumberingOff;
    bool isMixed = false; // the selected paragraphs differ
    // Compares both members, so the same numbering counts as different once one side is mixed and
    // the other is not.
    bool operator==(const NumberingMenuTypeAndMixedStatePair&) const = default;
};

// Numbered by position from 0, so k2Col is 3 and k6Col is 7: the value is not the number of
// columns. A new entry in the middle shifts all that follow.
enum TextColumnsType : int {
    kNoColumns,
    kAutoHeight,
    kMenuHeight,
    k2Col,
    k3Col,
    k4Col,
    k5Col,
    k6Col,
    kInsertColBreak
};

class ZrDiTextEditorContext : public ZrDiContext
{
    ZR_RX_MEMBERS(ZrDiTextEditorContext)

protected:
    bool subIsActive() const override;
    int subPriority() const override { return 30; }
};

// Whatever uses these types as values has to see these declarations first, or the general template
// would be instantiated instead.
template <> ZrRxValueType* ZrRxValueType::Desc<IPEParaState::IPEParagraphAlignmentType>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<FontEffects>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<LineSpacingType>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ChangeCase>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<NumberingMenuType>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<NumberingMenuTypeAndMixedStatePair>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<TextColumnsType>::make();
