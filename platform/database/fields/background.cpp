#include "database/fields/background.h"

#include <cmath>
#include <vector>

#include "database/editor_hooks.h"
#include "database/text/text_data.h"
#include "database/text/written_line.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "gi/ZrGiWorldDraw.h"

namespace
{

using Areas = std::vector<ZrArray<ZrGePoint3d>>;

// Of each field in a line of text.
Areas areasOf(const ZrDbText& text, const ZrDbField& field)
{
    const zr::TextPlace::Frame frame = static_cast<const zr::TextData&>(*text.imp()).place.frame();
    const auto measure = [&](std::size_t length) {
        const zr::WrittenLine line(text.textString(), static_cast<int>(length), zr::Codes::Resolve);
        return line.measure(text.fonts(), 1, true);
    };
    const auto whole = measure(text.textString().size());
    const bool isVertical = std::abs(whole.advance.y) > std::abs(whole.advance.x);
    Areas areas;
    for (int i = 0; i < field.childCount(); ++i) {
        const std::size_t start = field.childStart(i);
        const ZrGeVector2d from = measure(start).advance;
        const ZrGeVector2d to = measure(start + field.childText(i).size()).advance;
        const ZrGePoint2d low =
            isVertical ? ZrGePoint2d(whole.low.x, to.y) : ZrGePoint2d(from.x, whole.low.y);
        const ZrGePoint2d high =
            isVertical ? ZrGePoint2d(whole.high.x, from.y) : ZrGePoint2d(to.x, whole.high.y);
        ZrArray<ZrGePoint3d>& corners = areas.emplace_back();
        for (const ZrGePoint2d corner : {low, ZrGePoint2d(high.x, low.y), high, ZrGePoint2d(low.x, high.y)})
            corners.append(frame.at(corner));
    }
    return areas;
}

// Paragraphs are marked as a whole: their lines may break within a field.
Areas areasOf(const ZrDbEntity& text, const ZrDbField& field)
{
    const auto* const line = ZrDbText::cast(&text);
    const auto* const paragraphs = ZrDbMText::cast(&text);
    if (line && field.getFieldCode(ZrDbField::kEvaluatedText) == line->textString() &&
        !static_cast<const zr::TextData*>(line->imp())->showsParagraphs())
        return areasOf(*line, field);
    Areas areas(1);
    if (line)
        line->getBoundingPoints(areas[0]);
    else if (paragraphs)
        paragraphs->getBoundingPoints(areas[0]);
    return areas;
}

} // namespace

bool zr::showsFieldMarks(const ZrGiWorldDraw& draw)
{
    const auto showsFields = zrdbEditorHooks().showsFields;
    return showsFields && showsFields() && !draw.isDragging() && draw.regenType() == kRegenDisplay;
}

void zr::markField(const ZrArray<ZrGePoint3d>& corners, ZrGiWorldDraw& draw)
{
    if (corners.length() != 4)
        return;
    constexpr ZrCmEntityColor grey(203, 203, 203);
    constexpr ZrCmTransparency clear(90); // letters have to stand out, white ones too
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const ZrCmEntityColor color = traits.trueColor();
    const ZrCmTransparency transparency = traits.transparency();
    const ZrGiFillType fill = traits.fillType();
    traits.setTrueColor(grey);
    traits.setTransparency(clear);
    traits.setFillType(kFilled);
    draw.geometry().polygon(4, corners.data());
    traits.setFillType(fill);
    traits.setTransparency(transparency);
    traits.setTrueColor(color);
}

void zr::markFields(const ZrDbEntity& text, ZrGiWorldDraw& draw)
{
    if (text.extensionDictionary().isNull() || !showsFieldMarks(draw))
        return;
    ZrDbField* field = nullptr;
    if (ZrDbField::getField(&text, L"TEXT", field) != Zorv::eOk)
        return;
    const Areas areas = areasOf(text, *field);
    field->close();
    for (const ZrArray<ZrGePoint3d>& corners : areas)
        markField(corners, draw);
}
