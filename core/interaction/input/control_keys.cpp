// Function keys and control characters that switch drafting aids while a command waits.
#include <optional>

#include "application/messages.h"
#include "commandline/command_prompt.h"
#include "coordinates/status_line.h"
#include "documents/ZrApDocImpManager.h"
#include "input/CZrCoreInput.h"
#include "input/message_names.h"
#include "input/private/RawInput.h"
#include "requests/prompts.h"
#include "snapping/snap_modes.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/tiles.h"

namespace
{

constexpr int polarTracking = 0x8;
constexpr int snapTracking = 0x10;

struct Aid {
    wchar_t key;
    const wchar_t* lock; // the name under which the document is locked; null: not needed
    const wchar_t* variable;
    int bit;
    bool onWhenClear;
    unsigned name;
};
constexpr Aid aids[] = {
    {1, L"GROUP_PICKSTYLE", L"PICKSTYLE", 1, false, Message::GroupSelection},
    {2, L"SNAP", L"SNAPMODE", 1, false, Message::Snap},
    {4, nullptr, L"UCSDETECT", 1, false, Message::DynamicUcs},
    {6, nullptr, L"OSMODE", SnapMode::SwitchedOff, true, Message::ObjectSnap},
    {7, L"GRID", L"GRIDMODE", 1, false, Message::Grid},
    {15, L"ORTHO", L"ORTHOMODE", 1, false, Message::Ortho},
    {20, L"TABLET", L"TABMODE", 1, false, Message::Tablet},
    {21, nullptr, L"DIZUDIVE", polarTracking, false, Message::Polar},
    {25, nullptr, L"3DOSMODE", 1, true, Message::ObjectSnap3d},
    {151, nullptr, L"DIZUDIVE", snapTracking, false, Message::SnapTracking},
};

class DocumentLock
{
public:
    explicit DocumentLock(const wchar_t* name)
        : m_manager(*ZrApDocImpManager::zrDocMgrObj()),
          m_locked(name && m_manager.lockCurDocument(name, ZrAp::kWrite, false, true) == Zorv::eOk)
    {
    }
    ~DocumentLock()
    {
        if (m_locked)
            m_manager.unlockCurDocument();
    }
    DocumentLock(const DocumentLock&) = delete;
    DocumentLock& operator=(const DocumentLock&) = delete;
    bool isLocked() const { return m_locked; }

private:
    ZrApDocImpManager& m_manager;
    const bool m_locked;
};

void clearBit(const wchar_t* variable, int bit)
{
    const int value = getSysVarInt(variable, 0);
    if (value & bit)
        setSysVarInt(variable, value & ~bit);
}

bool asksForSnaps()
{
    const CommandStackItem* const running = GetCurrentCommand();
    return running && running->globalName() == L"-OSNAP";
}

// Switching on a snap of which no kind is chosen asks for one instead; the same key leaves the question.
bool opensSnapSettings(const Aid& aid)
{
    if (getSysVarInt(L"OSMODE") & SnapMode::All)
        return false;
    if (aid.name == Message::ObjectSnap)
        clearBit(L"OSMODE", SnapMode::SwitchedOff);
    if (!asksForSnaps())
        GetActiveCmdThroat()->stuff_keyboard(L"'_-osnap ", false, false);
    else if (CZrCoreInput::commandLineInputBufferIsEmpty())
        GetActiveCmdThroat()->stuff_keyboard(L"\n", false, true);
    return true;
}

// A drawing may bring ortho along: the user's polar tracking rests as long as that is on.
void endOrthoForPolar()
{
    const DocumentLock lock(L"ORTHO");
    if (lock.isLocked() && getSysVarInt(L"ORTHOMODE")) {
        setSysVarInt(L"ORTHOMODE", 0);
        clearBit(L"DIZUDIVE", polarTracking); // to be switched on
    }
}

// Within a command it is a part of that one's step.
class StepOfKey
{
public:
    explicit StepOfKey(const wchar_t* name)
    {
        if (isBetweenSteps())
            m_step.emplace(name);
    }

private:
    std::optional<UndoScope> m_step;
};

void switchAid(const Aid& aid)
{
    const StepOfKey step(aid.lock ? aid.lock : aid.variable);
    if (aid.name == Message::Polar)
        endOrthoForPolar();
    const DocumentLock lock(aid.lock);
    if (aid.lock && !lock.isLocked())
        return;
    const int value = getSysVarInt(aid.variable, 0) ^ aid.bit;
    const bool isOn = ((value & aid.bit) != 0) != aid.onWhenClear;
    if (aid.name == Message::ObjectSnap && opensSnapSettings(aid))
        return;
    if (!setSysVarInt(aid.variable, value))
        return;
    if (aid.name == Message::SnapTracking && (isOn || asksForSnaps()) && opensSnapSettings(aid))
        return;
    PrintToggledVariableOnCommandLine(isOn, rcCoreMsg(aid.name));
}

// Below 0 such a variable is off and keeps what it was. Answers the new value.
int switchBySign(const wchar_t* variable, int usual)
{
    const int value = getSysVarInt(variable, 0);
    setSysVarInt(variable, value ? -value : usual);
    return getSysVarInt(variable, 0);
}

} // namespace

void PrintToggledVariableOnCommandLine(short on, const wchar_t* name)
{
    const ZrString state = rcCoreMsg(on ? Message::On : Message::Off);
    const ZrString text = ZrString::format(L" <%s %s> ", name, state);
    CCmdThroat* throat = GetActiveCmdThroat();
    throat->osstring(text, static_cast<int>(text.size()));
    modelupd(0);
    if (throat->IsCmdThroatQuiescent() && CZrCoreInput::commandLineInputBufferIsEmpty())
        promptForCommand();
}

int zredChangeSnapPair(int pair)
{
    static constexpr unsigned names[] = {Message::LeftPlane, Message::TopPlane, Message::RightPlane};
    if (pair < 0 || pair > 2)
        return 3;
    const StepOfKey step(L"ISOPLANE");
    const DocumentLock lock(L"ISO");
    if (!lock.isLocked() || !setSysVarInt(L"SNAPISOPAIR", pair))
        return 0;
    const ZrString text = rcCoreMsg(names[pair]);
    GetActiveCmdThroat()->osstring(text, static_cast<int>(text.size()));
    if (CCmdThroat::IsQuiescent() && CZrCoreInput::commandLineInputBufferIsEmpty())
        promptForCommand();
    return 0;
}

bool switchDraftingAid(wchar_t key, upacket& packet)
{
    constexpr wchar_t nextIsoPlane = 5, controlR = 18, nextViewport = 22, selectionCycling = 23,
                      dynamicInput = 31;
    packet.resultBits &= ~0x200u;
    if (key >= L' ' && key < 0x7F)
        return false;
    if (key == nextIsoPlane) {
        zredChangeSnapPair((getSysVarInt(L"SNAPISOPAIR") + 1) % 3);
        return true;
    }
    if (key == nextViewport || key == controlR) { // keyboards paste with the former
        zredViewportCycle();
        return true;
    }
    if (key == dynamicInput) {
        switchBySign(L"DYNMODE", 1);
        return true;
    }
    if (key == selectionCycling) {
        const bool isOn = switchBySign(L"SELECTIONCYCLING", 2) > 0;
        PrintToggledVariableOnCommandLine(isOn, rcCoreMsg(Message::SelectionCycling));
        return true;
    }
    for (const Aid& aid : aids) {
        if (aid.key == key) {
            switchAid(aid);
            return true;
        }
    }
    return false;
}
