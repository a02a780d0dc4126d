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

enum FontEffects : int { // bits
    kBoldEffect = 1,
    kItalicEffect = 2,
    kStrikethroughEffect = 4,
    kUnderlineEffect = 8,
    kOverlineEffect = 16
};

enum LineSpacingType : int { kOtherSpacing = 0, k10X = 1, k15X, k20X, k25X };

class ZrDiTextEditorContext : public ZrDiContext
{
    ZR_RX_MEMBERS(ZrDiTextEditorContext)

protected:
    bool subIsActive() const override;
    int subPriority() const override { return 30; }
};

template <> ZrRxValueType* ZrRxValueType::Desc<IPEParaState::IPEParagraphAlignmentType>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<FontEffects>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<LineSpacingType>::make();
