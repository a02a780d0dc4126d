/*
 * Makes one text with columns out of several texts that extended data links together. A first pass
 * collects the texts that have extended data, a second reads the column settings and the handles
 * of the other texts from it. The contents of those are then appended to the first text, and they
 * are removed from the drawing. This has to run when all texts are loaded, since others are found
 * by handle and those not found are left out.
 */
#include "database/exchange/linked_columns.h"

#include <vector>

#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "runtime/resbuf.h"

namespace zr
{

namespace
{

namespace DataCode
{
constexpr int Text = 1000, Handle = 1005, Real = 1040, Short = 1070;
}

// What one text's extended data tells. A height of 0 means that none was given; others has the
// handles of the texts to append, in their order.
struct LinkedColumns {
    TextColumns columns;
    double height = 0;
    std::vector<std::uint64_t> others;
};

bool isMark(const resbuf& item, const wchar_t* mark) // behind letters of the program that wrote it
{
    return item.restype == DataCode::Text && ZrString(item.value.stringValue).ends_with(mark);
}

// Numbers come in pairs: which one, and its value.
void takePair(LinkedColumns& linked, int what, const resbuf& value)
{
    TextColumns& columns = linked.columns;
    const bool isReal = value.restype == DataCode::Real;
    // A value of another type counts as 0 here; width, gutter and height are then left alone.
    const double real = isReal ? value.value.realValue : 0;
    const int whole = value.restype == DataCode::Short ? value.value.shortValue : 0;
    constexpr int kind = 75, count = 76, width = 48, gutter = 49, definedHeight = 46;
    // Other kinds leave the default, and joinLinkedColumns passes over a text whose kind is None.
    if (what == kind && (whole == TextColumns::Static || whole == TextColumns::Dynamic))
        columns.kind = static_cast<TextColumns::Kind>(whole);
    else if (what == count)
        columns.count = whole;
    else if (what == width && isReal)
        columns.width = real;
    else if (what == gutter && isReal)
        columns.gutter = real;
    else if (what == definedHeight && isReal)
        linked.height = real;
}

// Reads the stretches between a begin mark and the next text. Handles and lone reals are taken as
// they come; a short starts a pair, whose second item is consumed with it. So 48 and 2.5 set the
// width, and 2.5 doesn't end up among the heights.
LinkedColumns linkedColumnsOf(const resbuf* data)
{
    LinkedColumns linked;
    constexpr int heightCount = 50;
    for (const resbuf* item = data; item; item = item->next) {
        if (!isMark(*item, L"MTEXT_COLUMN_INFO_BEGIN") && !isMark(*item, L"MTEXT_COLUMNS_BEGIN") &&
            !isMark(*item, L"MTEXT_DEFINED_HEIGHT_BEGIN"))
            continue;
        for (item = item->next; item && item->restype != DataCode::Text; item = item->next) {
            if (item->restype == DataCode::Handle)
                linked.others.push_back(ZrDbHandle(item->value.stringValue).value());
            if (item->restype == DataCode::Real)
                linked.columns.heights.push_back(item->value.realValue);
            // A short with nothing behind it, or only the closing text, is no pair.
            if (item->restype != DataCode::Short || !item->next || item->next->restype == DataCode::Text)
                continue;
            const int what = item->value.shortValue;
            item = item->next;
            // The number of heights isn't needed, as the heights follow as lone reals: 50, 2, 4.0,
            // 3.0 gives the heights 4.0 and 3.0.
            if (what != heightCount)
                takePair(linked, what, *item);
        }
        // At the end of the list the outer loop must not step on from null.
        if (!item)
            break;
    }
    return linked;
}

// Gathers everything first and changes the drawing only once the columns prove possible; otherwise
// all texts stay as they were.
void join(ZrDbImpDatabase& drawing, ZrDbMText& text, LinkedColumns linked)
{
    ZrString contents = text.contents();
    std::vector<ZrDbStub*> others;
    for (const std::uint64_t handle : linked.others) {
        ZrDbStub* const stub = drawing.find(handle);
        const auto* const other =
            stub && !stub->isErased() ? ZrDbMText::cast(stub->objectInMemory()) : nullptr;
        // Skips handles that lead to no living text, and the text itself, which would otherwise be
        // doubled and then discarded.
        if (!other || other == &text)
            continue;
        contents += other->contents();
        others.push_back(stub);
    }
    // Only dynamic columns keep heights of their own; they are dropped before the check below.
    if (linked.columns.kind != TextColumns::Dynamic)
        linked.columns.heights.clear();
    if (!linked.columns.isPossible())
        return;
    text.setContents(contents);
    text.setColumns(linked.columns);
    if (linked.height > 0)
        text.setHeight(linked.height);
    for (ZrDbStub* const other : others) {
        // Out of its space first, so that the space doesn't go on listing a discarded object.
        if (ZrDbSpace* const space = zrdbSpaceOf(other->owner))
            space->remove(other);
        drawing.discard(other);
    }
}

} // namespace

void joinLinkedColumns(ZrDbImpDatabase& drawing)
{
    // Collected beforehand, because join discards objects, which must not happen while the stubs
    // are being walked.
    std::vector<ZrDbStub*> texts;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const auto* const text = ZrDbMText::cast(stub.objectInMemory());
        if (text && text->imp()->extras() && !text->imp()->extras()->xdata.empty())
            texts.push_back(&stub);
    });
    for (ZrDbStub* const stub : texts) {
        if (stub->isErased()) // it was one of the others
            continue;
        const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(stub), ZrDb::kForWrite);
        if (!text)
            continue;
        const ValueList data(text->xData());
        LinkedColumns linked = linkedColumnsOf(data.get());
        if (linked.columns.kind != TextColumns::None)
            join(drawing, *text, std::move(linked));
    }
}

} // namespace zr
