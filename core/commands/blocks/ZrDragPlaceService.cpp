/*
 * Leads one drag through its talk with the placement engine. A call of predict asks for a
 * prediction if none is held, and later calls apply it to the entity once it counts as shown. The
 * ready callback decides that; it holds the state weakly and asks the cursor to sample again.
 * While a proposal is applied, object snaps are suspended by a bit in OSMODE, and the destructor
 * gives them back.
 */
#include "blocks/ZrDragPlaceService.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "blocks/ZrPlaceService.h"
#include "cursor/cursor_services.h"
#include "reporting/usage_record.h"
#include "runtime/registry.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "snapping/DizuDive.h"
#include "throat/application_services.h"
#include "variables/system_variables.h"
#include "winemu/messages.h"

ZR_RX_QUEUED_CLASS(ZrPlaceService, L"ZrRxObject", nullptr)

struct ZrDragPlaceService::State {
    ZrPlaceService* engine = nullptr;
    std::shared_ptr<ZrPlacePrediction> prediction;
    bool isShown = false;
    bool takesNextSample = false;
    bool hasSuspendedSnaps = false;
    int seen = 0;
    bool isConfirmed = false;

    void show()
    {
        isShown = true;
        ++seen;
        zredUpdateCursor(); // the drag samples again
    }
};

ZrDragPlaceService::ZrDragPlaceService(bool startsSwitchedOff) : m(std::make_shared<State>())
{
    m->engine = zr::service<ZrPlaceService>(L"PLACESERVICE");
    // Overwrites what a former drag left here. isValid reads the variable anew at each call, so a
    // change during the drag works from the next sample on.
    ZrRxVariablesDictionary::setInt16(L"PLACEMENTSWITCH", startsSwitchedOff ? 0 : 1);
}

ZrDragPlaceService::~ZrDragPlaceService()
{
    // clear leaves OSMODE alone, so the snaps need their own call; without it they would stay off
    // after the drag.
    clear();
    switchOsnap(false);
}

bool ZrDragPlaceService::isValid() const
{
    return m->engine && ZrRxVariablesDictionary::getInt16(L"PLACEMENTMODE", 0) != 0 &&
           ZrRxVariablesDictionary::getInt16(L"PLACEMENTSWITCH", 0) != 0;
}

void ZrDragPlaceService::beginPlace(const wchar_t* name)
{
    if (m->engine && !isDisableMode())
        m->engine->beginPlace(name);
}

void ZrDragPlaceService::endPlace()
{
    if (m->engine)
        m->engine->endPlace();
}

int ZrDragPlaceService::suggestionCount() const
{
    // Three shown and one taken give 3, three shown and none taken -3.
    return m->isConfirmed ? m->seen : -m->seen;
}

// Proposals that come and go with each movement would flicker.
void ZrDragPlaceService::predict(const ZrGePoint3d& place, ZrDbEntity& entity)
{
    static constexpr DWORD shortest = 101; // milliseconds
    constexpr int redrawAfter = 230;
    if (!isValid()) {
        clear();
        switchOsnap(false);
        return;
    }
    const std::weak_ptr<State> drag = m;
    if (!m->prediction && (m->prediction = m->engine->requestPrediction(place, entity))) {
        switchOsnap(false);
        // The prediction is stored before this call, so the comparison below holds even if the
        // engine answers within it. An answer less than 101 ms after the request returns false and
        // is called again; the unsigned subtraction survives a wrap of GetTickCount.
        m->prediction->registerReadyCallback([drag, asked = GetTickCount()](const ZrPlacePrediction& answer) {
            const std::shared_ptr<State> state = drag.lock();
            if (!state || state->prediction.get() != &answer || !answer.hasProposal())
                return true;
            if (GetTickCount() - asked < shortest)
                return false;
            state->show();
            return true;
        });
    }
    // Until the callback has called show, the entity stays where the pointer put it.
    if (!m->isShown || !confirmWithSuggestion() || !m->prediction->applyToEntity(entity))
        return;
    m->prediction->setApplied(true);
    m->prediction->scheduleCallback(redrawAfter, [drag](const ZrPlacePrediction&) {
        if (!drag.expired())
            zredUpdateCursor();
        return true;
    });
    switchOsnap(true);
}

bool ZrDragPlaceService::confirm(ZrDbEntity& entity)
{
    if (!m->isShown || !m->prediction || !m->prediction->applyToEntity(entity))
        return false;
    return m->isConfirmed = true;
}

bool ZrDragPlaceService::confirmWithSuggestion() const
{
    return m->prediction && m->prediction->hasProposal();
}

void ZrDragPlaceService::clear()
{
    m->prediction.reset();
    m->isShown = false;
}

void ZrDragPlaceService::switchOsnap(bool suspends)
{
    const int modes = getSysVarInt(L"OSMODE");
    // If the user had the bit set already, nothing is marked as suspended, and so the other branch
    // will not switch on snaps that he had off.
    if (suspends && !(modes & SnapMode::SwitchedOff)) {
        GetDocGlobals()->part<DizuDive>().ResetAsnap();
        setSysVarInt(L"OSMODE", modes | SnapMode::SwitchedOff);
        m->hasSuspendedSnaps = m->takesNextSample = true;
    } else if (!suspends && std::exchange(m->hasSuspendedSnaps, false))
        setSysVarInt(L"OSMODE", modes & ~SnapMode::SwitchedOff);
}

bool ZrDragPlaceService::isShown() const
{
    return m->isShown;
}

bool ZrDragPlaceService::takesNextSample()
{
    return std::exchange(m->takesNextSample, false);
}

bool ZrDragPlaceService::isDisableMode()
{
    return getSysVarInt(L"BLOCKEDITOR") == 1 || inRefEdit() || workingInPaperSpace() ||
           zredGetTraceMode() > 0;
}

void logBlockPlaceTALLY(const wchar_t* attribute, int value)
{
    UsageRecord(L"WayPoint.BlockPlacement", L"State.BlockPlacement").add(attribute, value);
}

bool inRefEdit()
{
    return !getSysVarString(L"REFEDITNAME").empty();
}
