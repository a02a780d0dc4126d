/*
 * Collects characters typed for the focal size, draws them over it and turns them into a value. A
 * key edits the text, goes to the boxes at the pointer or is left to the caller; Enter and Tab
 * lead to take(), which sends the text to the request or stores its value in the dimension manager
 * and queues a newline. The key handlers use the manager, its focal size and the pointer input
 * without testing for null, so they may run only while current() returns the object.
 */
#include "dynamicinput/CZrDimensionInput.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_numbers.h"
#include "database/ZrDbDimData.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/box_picture.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "requests/dynamic_input_mode.h"
#include "snapping/TrackingPoints.h"
#include "throat/CCmdThroat.h"
#include "variables/typed_distance.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

namespace
{
bool isAngle(const ZrDbDimension& dimension)
{
    return dynamic_cast<const ZrDb3PointAngularDimension*>(&dimension) ||
           dynamic_cast<const ZrDb2LineAngularDimension*>(&dimension);
}

void showSizes()
{
    if (ZrDragger* const dragger = curDragger())
        dragger->handleMainFrameMoved();
}
} // namespace

CZrDimensionInput::CZrDimensionInput() = default;
CZrDimensionInput::~CZrDimensionInput() = default;

CZrDimensionInput* CZrDimensionInput::current()
{
    // Each step leans on the one before: without sizes there is no pointer, and isHere is then
    // false before sizes is used.
    const ZrDynamicDimManager* const sizes =
        dynamicInputMode() > 1 && sizesAnswer() ? curDynDimMgr() : nullptr;
    const CZrPointerInput* const pointer = sizes ? CZrPointerInput::current() : nullptr;
    const bool isHere =
        pointer && (pointer->isAskedForPoint() || pointer->isAskedForDistance()) && !pointer->hasTakenOver();
    return isHere && sizes->isActive() && sizes->focalData() ? &GetDocGlobals()->part<CZrDimensionInput>()
                                                             : nullptr;
}

bool CZrDimensionInput::hide()
{
    m_text.clear();
    m_line.toEnd();
    // Only a picture that was shown needs the sizes drawn again. It and the flag are cleared
    // first, so that showSizes finds nothing typed.
    if (std::exchange(m_picture, nullptr)) {
        documentInput()->sizeIsTyped = false;
        showSizes();
    }
    return true;
}

bool CZrDimensionInput::validateInput(double& value) const
{
    const ZrDbDimData* const data = curDynDimMgr()->focalData();
    return isAngle(*data->dimension) ? getang(m_text, AngleMode::Units, &value)
                                     : scanDistance(m_text, &value);
}

bool CZrDimensionInput::onExternalChar(unsigned character)
{
    switch (character) {
    case zr::Key::Escape: hide(); return false; // it cancels as ever
    case zr::Key::Enter:
    case zr::Key::Space:
        // The key counts as taken even if take() refuses the text; otherwise the same Enter would
        // also reach the request.
        return m_text.empty() ? CZrPointerInput::current()->acceptOption()
                              : (take(DimInputStatus::Accepted), true);
    case zr::Key::Tab: return processTabKey();
    default: break;
    }
    const auto typed = static_cast<wchar_t>(character);
    const bool isCoordinate = ZrString(L",<@#*").find(typed) != ZrString::npos;
    if (isCoordinate && CZrPointerInput::current()->isAskedForPoint()) {
        // A copy, since hide() clears m_text. After "5" a comma hands "5" and the comma to the
        // boxes at the pointer.
        const ZrString text = m_text;
        hide();
        return CZrPointerInput::current()->takeOver(text, typed);
    }
    const bool isNumber = ZrString(L"0123456789+-.").find(typed) != ZrString::npos;
    const bool isBearing = isAngle(*curDynDimMgr()->focalData()->dimension) && startsBearing(typed);
    // This holds for the first character only: once there is text, a letter is added to it.
    if (m_text.empty() && !isNumber && !isBearing)
        return false; // an option
    m_line.insert(m_text, typed);
    paint(false);
    return true;
}

bool CZrDimensionInput::onExternalKeyDown(unsigned key)
{
    if (m_text.empty())
        return CZrPointerInput::current()->onExternalKeyDown(key);
    if (!m_line.press(m_text, key))
        return false;
    if (m_text.empty())
        hide();
    else
        paint(false);
    return true;
}

// The only size that is asked for is read by the request, which has rules for it, and so is a length that
// counts from another place, along the way that the pointer follows.
static bool isAnswer(const ZrDynamicDimManager& sizes)
{
    // One held size is enough to rule the short way out, since the point then depends on several
    // sizes together.
    const auto isHeld = [](const ZrDbDimData* each) { return each && each->has(DimDataFlag::Held); };
    const ZrDbDimData& size = *sizes.focalData();
    const bool isAlongWay =
        size.has(DimDataFlag::WayToPointer) && currentTrackingPoints()->leadsFromElsewhere();
    return (CZrPointerInput::current()->isAskedForDistance() || isAlongWay) && !isAngle(*size.dimension) &&
           std::ranges::none_of(sizes.dimData(), isHeld);
}

void CZrDimensionInput::refuse()
{
    m_line.refuse();
    paint(true);
}

// The request ends with the size, and the drag's owner gets it.
bool CZrDimensionInput::take(int status)
{
    if (status == DimInputStatus::Accepted && isAnswer(*curDynDimMgr())) {
        const ZrString text = m_text;
        hide();
        CZrPointerInput::current()->send(text);
        return true;
    }
    double value = 0;
    if (!validateInput(value)) {
        // On Enter the request may still understand what is no size. The result is false even
        // then, as no value was stored.
        if (status == DimInputStatus::Accepted && CZrPointerInput::current()->passOn(m_text))
            hide();
        else
            refuse();
        return false;
    }
    ZrDynamicDimManager& sizes = *curDynDimMgr();
    // The text has at least one character here, as both callers test for it, and it must be read
    // before hide() clears it.
    sizes.focalData()->set(DimDataFlag::Bearing, startsBearing(m_text.front()));
    sizes.setEditIndex();
    sizes.setTypedValue(value);
    sizes.setInputStatus(status);
    osnpoint.typed = true;
    hide();
    // The newline comes last: what it sets going has to find the value, the status and
    // osnpoint.typed in place.
    GetActiveCmdThroat()->stuff_keyboard(L"\n", true, true);
    return true;
}

bool CZrDimensionInput::processTabKey()
{
    // Refused text keeps the focus on its size; with no text Tab just moves on.
    if (!m_text.empty() && !take(DimInputStatus::Editing))
        return true;
    ZrDynamicDimManager& sizes = *curDynDimMgr();
    Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift) ? sizes.decrementFocus()
                                                                    : sizes.incrementFocus();
    lookAgain();
    return true;
}

// Over the size.
void CZrDimensionInput::paint(bool isRefused)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    // The first character makes the overlay, and later ones draw into the same one until hide()
    // drops it.
    if (!m_picture) {
        m_picture = std::make_unique<OverlayPicture>();
        documentInput()->sizeIsTyped = true;
        showSizes(); // the measured one makes room
    }
    const ZrGePoint3d place = viewport->cvwtd(curDynDimMgr()->dimTextPosition());
    InputBox box{m_line.shown(m_text), isRefused ? InputBox::Refused : InputBox::Typing};
    box.leastWidth = 50; // most sizes vanish behind it
    OverlayPicture::Label label{{}, {place.x, place.y}, paintBoxes(*viewport, {box}, {}).image};
    label.isCentred = true;
    m_picture->show({}, label);
}
