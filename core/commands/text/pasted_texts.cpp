/*
 * Turns plain text into paragraphs in the current style, height and plane, and adds them to the
 * drawing. PasteTextCreateEntity makes and measures the text while it is in no drawing, with its
 * fields already replaced by what they show. The function add() then puts it into the drawing and
 * writes the fields themselves. Both ways to paste take these two steps and differ in how they
 * find the place; the calculation of the size needs just the first step.
 */
#include "text/pasted_texts.h"

#include <algorithm>
#include <cwchar>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/usual_sizes.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"
#include "requests/last_point.h"
#include "selected/SSet.h"
#include "selection/erase.h"
#include "selection/pick_first.h"
#include "text/message_names.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr std::size_t longest = 0x3FFFE; // that paragraphs hold

// Every sign stands for itself, but characters by their number, as "\U+00B0", stay so.
ZrString literal(ZrString text)
{
    // Backslashes are doubled before the braces get theirs, or those new ones would be doubled
    // too. "a\b" becomes "a\\b", while "\U+00B0" is doubled for a moment and then taken back.
    text.replaceAll(L"\\", L"\\\\").replaceAll(L"\\\\U+", L"\\U+");
    text.replaceAll(L"{", L"\\{").replaceAll(L"}", L"\\}");
    // The pair has to go first, or one line end would make two paragraph breaks.
    text.replaceAll(L"\r\n", ZrDbMText::paragraphBreak).replaceAll(L"\r", ZrDbMText::paragraphBreak);
    return text.replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

// Fields, which may stand in one another, stay as they are.
ZrString contentsOf(const ZrString& text)
{
    if (!zrdbHasFields(text))
        return literal(text);
    const wchar_t *begin = nullptr, *end = nullptr;
    zrdbGetFieldMarkers(begin, end);
    // One length serves both markers, so they have to be equally long.
    const std::size_t length = std::wcslen(begin);
    ZrString contents;
    std::size_t from = 0;
    int depth = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const bool opens = std::wcsncmp(text.c_str() + at, begin, length) == 0;
        // Outside of a field, a closing marker is text like any other.
        if (!opens && (depth == 0 || std::wcsncmp(text.c_str() + at, end, length) != 0))
            continue;
        // An opening marker begins the next piece, a closing one ends its own. So "x", a field and
        // "y" give three pieces: "x" and "y" are made literal at depth 0, and the field is copied
        // with both its markers.
        const std::size_t to = opens ? at : at + length;
        contents += depth == 0 ? literal(text.substr(from, to - from)) : text.substr(from, to - from);
        depth += opens ? 1 : -1;
        from = to;
        // The loop adds the last 1, so the search goes on right behind the marker.
        at += length - 1;
    }
    // A field that is never closed is copied as it is, up to the end.
    return contents += depth == 0 ? literal(text.substr(from)) : text.substr(from);
}

ZrString shownBy(const ZrString& contents)
{
    if (!zrdbHasFields(contents))
        return contents;
    ZrDbField fields;
    fields.setFieldCode(contents, curDwg);
    fields.evaluate();
    return fields.getFieldCode(ZrDbField::kParagraphText);
}

ZrGePoint3d inWorldOfDisplay(double x, double y)
{
    ZrGePoint3d place(x, y, 0);
    cvdtw(place.data());
    return place;
}

// Inside of the corner, so that its grip can be seen.
ZrGePoint3d cornerOfView()
{
    int left = 0, bottom = 0, right = 0, top = 0;
    if (const ZrViewport* const viewport = GetDocGlobals()->currentViewport())
        viewport->windowBounds(left, bottom, right, top);
    // A GRIPSIZE of 5 leads 6 pixels inwards; values below 1 count as 1 and give 2.
    const int grip = std::max(getSysVarInt(L"GRIPSIZE"), 1) + 1;
    ZrGePoint3d local;
    pixelToLocal(left + grip, top - grip, local.data());
    return inWorld(LocalPoint::ofNumbers(local));
}

// The upper left corner of the only picked text, which is erased. False: others are picked, or none.
bool takePlaceOfPicked(ZrGePoint3d& place)
{
    if (!hasPickedFirst())
        return false;
    const SSet picked = pickedForPrograms();
    // The class is asked for only if exactly one object is picked; else the null sends the caller
    // to the corner of the view.
    const ZrRxClass* const kind = picked.count() == 1 ? picked.ids()[0].objectClass() : nullptr;
    ZrGePoint2d low, high;
    if (!kind || !kind->isDerivedFrom(ZrDbMText::desc()) || !picked.pextents(low, high))
        return false;
    // The place is taken while the text still exists. If erasing it fails, the place is filled in
    // nevertheless, so callers have to go by the result.
    place = inWorldOfDisplay(low.x, high.y);
    return erase_entity(false);
}

void add(std::unique_ptr<ZrDbMText> made, const ZrString& text, bool selects)
{
    setLastPoint(LocalPoint::fromWorld(made->location()));
    // Ownership goes to the drawing, so this pointer is used only once the drawing has taken the
    // text.
    const ZrDbMText* const added = made.get();
    if (!addToDrawing(std::move(made)))
        return;
    // The text was made with the values of its fields; their codes replace these now that it has
    // an id to open it by. Without fields it is complete already.
    if (const ZrString contents = contentsOf(text.substr(0, longest)); zrdbHasFields(contents)) {
        const ZrDbObjectPointer<ZrDbMText> open(added->objectId(), ZrDb::kForWrite);
        zrdbWriteText(open, contents);
    }
    if (!selects)
        return;
    SSet only;
    only.grow(ent_id(added->objectId()));
    pickedFirst().replaceAndTell(only);
    pickedFirst().show();
}
} // namespace

bool PasteText(const ZrString& text, bool selects)
{
    // The place is provisional: the picked text may be erased only after the user has agreed to
    // the length.
    std::unique_ptr<ZrDbMText> made = PasteTextCreateEntity(text, {}, true);
    if (!made)
        return false; // and what is picked stays
    ZrGePoint3d place;
    const bool isReplaced = takePlaceOfPicked(place);
    made->setLocation(isReplaced ? place : cornerOfView());
    add(std::move(made), text, selects);
    return true;
}

bool PasteText(const ZrString& text, const ZrGePoint3d& world, bool selects)
{
    std::unique_ptr<ZrDbMText> made = PasteTextCreateEntity(text, world, true);
    if (!made)
        return false;
    add(std::move(made), text, selects);
    return true;
}

void CalcPasteTextSize(const ZrString& text, double& width, double& height)
{
    // Without a question the result is never null. Too long a text is measured as it would be cut.
    const std::unique_ptr<ZrDbMText> made = PasteTextCreateEntity(text, {}, false);
    width = made->actualWidth();
    height = made->actualHeight();
}

std::unique_ptr<ZrDbMText> PasteTextCreateEntity(const ZrString& text, const ZrGePoint3d& world, bool asks)
{
    constexpr int okAndCancel = 1, cancelled = 2;
    // Of 262150 signs, the question names the 8 that don't fit. If nobody is to be asked, they are
    // cut without a word.
    if (text.size() > longest && asks &&
        msg_box(okAndCancel, 0,
                ZrString::format(rcCoreMsg(Message::TextIsTooLong),
                                 static_cast<int>(text.size() - longest))) == cancelled)
        return nullptr;
    constexpr double spare = 1.05; // so that no line breaks at its own width
    auto made = std::make_unique<ZrDbMText>();
    made->setNormal(planeNormal());
    made->setRotation(angleInPlane(0));
    made->setLocation(world);
    made->setTextStyle(activeHeader()->textstyle());
    made->setTextHeight(zr::heightOfNewTexts(*curDwg));
    made->setContents(shownBy(contentsOf(text.substr(0, longest))));
    // The measured width depends on style, height and contents, so these are set before. A width
    // of 100 becomes 105.
    made->setWidth(spare * made->actualWidth());
    return made;
}
