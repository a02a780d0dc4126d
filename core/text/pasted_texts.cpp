#include "text/pasted_texts.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "selection/erase.h"
#include "selection/pick_first.h"
#include "selection/SSet.h"
#include "text/message_names.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{
// Every sign stands for itself, but characters by their number, as "\U+00B0", stay so.
ZrString contentsOf(const ZrString& text)
{
    ZrString contents = text;
    contents.replaceAll(L"\\", L"\\\\").replaceAll(L"\\\\U+", L"\\U+");
    contents.replaceAll(L"{", L"\\{").replaceAll(L"}", L"\\}");
    contents.replaceAll(L"\r\n", ZrDbMText::paragraphBreak).replaceAll(L"\r", ZrDbMText::paragraphBreak);
    return contents.replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

double heightOfNewTexts()
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(activeHeader()->textstyle());
    return style && style->textSize() > 0 ? style->textSize() : activeHeader()->textsize();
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
    const int grip = std::max(getSysVarInt(L"GRIPSIZE", 5), 1) + 1;
    ZrGePoint3d local;
    cvptl(left + grip, top - grip, local.data());
    return inWorld(local);
}

// The upper left corner of the only picked text, which is erased. False: others are picked, or none.
bool takePlaceOfPicked(ZrGePoint3d& place)
{
    if (!hasPickedFirst())
        return false;
    const SSet picked = pickedForPrograms();
    const ZrRxClass* const kind = picked.count() == 1 ? picked.ids()[0].objectClass() : nullptr;
    ZrGePoint2d low, high;
    if (!kind || !kind->isDerivedFrom(ZrDbMText::desc()) || !picked.pextents(low, high))
        return false;
    place = inWorldOfDisplay(low.x, high.y);
    return erase_entity(false);
}
} // namespace

bool PasteText(const ZrString& text, bool selects)
{
    ZrGePoint3d place;
    const bool isReplaced = takePlaceOfPicked(place);
    return PasteText(text, isReplaced ? place : cornerOfView(), selects);
}

bool PasteText(const ZrString& text, const ZrGePoint3d& world, bool selects)
{
    std::unique_ptr<ZrDbMText> made = PasteTextCreateEntity(text, world, true);
    if (!made)
        return false;
    const ZrDbMText* const added = made.get();
    if (!addToDrawing(std::move(made)) || !selects)
        return true;
    SSet only;
    only.grow(ent_id(added->objectId()));
    pickfirst(PickFirst::Drop, &only, nullptr);
    pickfirst(PickFirst::Show, nullptr, nullptr);
    return true;
}

void CalcPasteTextSize(const ZrString& text, double& width, double& height)
{
    const std::unique_ptr<ZrDbMText> made = PasteTextCreateEntity(text, {}, false);
    width = made->actualWidth();
    height = made->actualHeight();
}

std::unique_ptr<ZrDbMText> PasteTextCreateEntity(const ZrString& text, const ZrGePoint3d& world, bool asks)
{
    constexpr std::size_t longest = 0x3FFFE;
    constexpr int okAndCancel = 1, cancelled = 2;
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
    made->setTextHeight(heightOfNewTexts());
    made->setContents(contentsOf(text.substr(0, longest)));
    made->setWidth(spare * made->actualWidth());
    return made;
}
