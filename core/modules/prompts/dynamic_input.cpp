#include "modules/prompts/dynamic_input.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpDocument.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/box_picture.h"
#include "dynamicinput/CDynInputState.h"
#include "dynamicinput/CZrDimensionInput.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "pal/messages.h"
#include "requests/DocumentInput.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

bool zredSetDynamicInputContent(int box, const ZrString& text)
{
    if (!zredActivateDynamicInputWindow(box))
        return false;
    CZrPointerInput& boxes = *CZrPointerInput::current();
    for (const int key : {zr::Key::End, zr::Key::Delete}) // all of it
        boxes.onExternalKeyDown(static_cast<unsigned>(key));
    for (const wchar_t each : text)
        boxes.onExternalChar(static_cast<unsigned>(each));
    return boxes.focal() && boxes.focal()->value == text &&
           boxes.focal()->validity != CZrDynInputData::Invalid;
}

void zredSendDynamicInputContentToCommandLine()
{
    constexpr wchar_t enter[] = {L'\r'};
    CZrDynInput* const boxes = zredGetCurDynInputManager();
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    if (boxes && view && !boxes->onExternalChar(zr::Key::Enter))
        view->StuffKeyboardInput(enter, 1);
}

bool zredSetDynInputOverrideType(unsigned types)
{
    CZrPointerInput* const boxes = CZrPointerInput::current();
    if (!boxes)
        return false;
    boxes->setOverrideType(types);
    return zredToolTipSettingChanged();
}

bool zredSetDynInputDisplayMessage(bool on)
{
    CZrPointerInput* const boxes = CZrPointerInput::current();
    if (boxes)
        boxes->showMessages(on);
    return boxes;
}

bool zredSetDynInputCoordModifier(ZrDynInput::DiCoordModifier modifier)
{
    CZrPointerInput* const boxes = CZrPointerInput::current();
    if (!boxes || boxes->offeredModifier() == ZrDynInput::NoModifier)
        return false;
    boxes->setModifier(modifier);
    return true;
}

bool zredDynDimTextData(const ZrDbDimension*, const ZrGePoint3d& place, const wchar_t* text,
                        const wchar_t* suffix, bool hasPicture, ZrRect<int>& box)
{
    constexpr int picture = 4 + 14 + 4; // pixels, with the space around it
    const ZrViewport* const viewport = GetCurVP();
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    if (!curDynDimMgr() || !viewport || !view)
        return false;
    const Imvel::Image image = paintBoxes(*viewport, {{ZrString(text) + suffix}}, {}).image;
    const int width = image.width() + (hasPicture ? static_cast<int>(picture * zredGetDpiScalingValue()) : 0);
    const ZrGePoint3d seen = viewport->cvwtd(place);
    const ZrPoint<int> pixel = viewport->displayToPixel({seen.x, seen.y});
    const ZrPoint<int> centre = view->clientToScreen({pixel.x, view->clientAreaSize().cy - 1 - pixel.y});
    box.left = centre.x - width / 2;
    box.top = centre.y - image.height() / 2;
    box.right = box.left + width;
    box.bottom = box.top + image.height();
    return true;
}

bool isDynInputInEditMode()
{
    const CZrPointerInput* const boxes = CZrPointerInput::current();
    ZrString typed;
    return boxes && (documentInput()->sizeIsTyped || boxes->getInputWndContents(typed));
}

bool zredToolTipSettingChanged()
{
    for (CZrDynInput* const each : {zredGetCurDynInputManager(), getPointerInputManager()})
        if (each && each->isVisible())
            each->refresh();
    return true;
}

bool zredActivateDynamicInputWindow(int box)
{
    CZrPointerInput* const boxes = CZrPointerInput::current();
    if (!boxes || box < 0 || box >= std::ssize(boxes->fields()))
        return false;
    const CZrDynInputData* const wanted = &boxes->fields()[static_cast<std::size_t>(box)];
    for (int i = 0; i < std::ssize(boxes->fields()) && boxes->focal() != wanted; ++i)
        zredActivateNextDynamicInputWindow();
    return boxes->focal() == wanted;
}

bool zredIsValidDynInputOwner(const CZrDynInput* boxes)
{
    return boxes && (boxes == zredGetCurDynInputManager() || boxes == getPointerInputManager());
}

bool zredUseDarkDynInputToolTipText(const unsigned& colour)
{
    constexpr unsigned bright = 0x787879, green = 0x6E01, red = 0x6F;
    return colour >= bright || ((colour & 0xFF00) >= green && (colour & 0xFF) >= red);
}

void zredActivateNextDynamicInputWindow()
{
    if (CZrDynInput* const boxes = zredGetCurDynInputManager())
        boxes->onExternalChar(zr::Key::Tab);
}
