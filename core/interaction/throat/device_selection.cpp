// Chooses what a command hears next: a request, a key or the pointer. With nothing there, the host's loop
// turns.
#include "application/document_region.h"
#include "application/pointer_position.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "requests/DrawingView.h"
#include "requests/dynamic_input_mode.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/machine.h"
#include "throat/private/throat_state.h"
#include "throat/PromptLine.h"
#include "throat/script_stack.h"

constinit Notice<> eventIsAwaited;

class DeviceSelection
{
public:
    DeviceSelection(CCmdThroat& throat, idevpkt& packet, ZrString* line)
        : m_throat(throat), m(*throat.m), m_packet(packet), m_line(line)
    {
    }

    void run()
    {
        begin();
        while (!modelessSignal() && !hasRequest() && !hasKey()) {
            eventIsAwaited.tell();
            if (m_tryAgain)
                continue;
            if (hasPointerEvent() || unwindsIf(documents().returnForDocSwitchPending()) || mayNotWait() ||
                replaysMove())
                return;
            if (!wait() || unwindsIf(documents().DocSwitchPending()))
                return;
            m_packet.kind = DeviceKind::None;
            m_waited = true;
        }
    }

private:
    bool accepts(unsigned short devices) const { return m_packet.flags & devices; }

    void begin()
    {
        constexpr int busyCursor = 2, handCursor = 1;
        m.breakChecks = 0;
        if (m.cursorType == busyCursor)
            m.cursorType = handCursor;
        m_packet.kind = DeviceKind::None;
        m.waitState = CCmdThroat::WaitsForNothing;
    }

    bool modelessSignal()
    {
        if (!m.modelessInterrupt || !m_throat.AllowModelessSignal())
            return false;
        m.modelessInterrupt = false;
        m_packet.flags |= DeviceRequest::DontWait;
        m_packet.kind = DeviceKind::Modeless;
        return true;
    }

    bool hasRequest()
    {
        if (!m.bag.startupDone())
            return false;
        m.bag.setStartupDone(false);
        m_packet.kind = DeviceKind::Request;
        m_packet.key = 0;
        return true;
    }

    // Keys that edit the line change its text here; all others are the event.
    bool hasKey()
    {
        m_tryAgain = false;
        if (!accepts(DeviceRequest::Keys) || !m_throat.conrdy())
            return false;
        CCmdThroat::tagKeyboardBufItem key;
        m_throat.conin(key);
        if (!(key.flags & editingKey)) {
            m_packet.kind = DeviceKind::Key;
            m_packet.key = key.key;
            m_packet.keyFlags = key.flags;
            return true;
        }
        editLine(key);
        m_tryAgain = m_throat.conrdy() != 0;
        return false;
    }

    void editLine(const CCmdThroat::tagKeyboardBufItem& key)
    {
        PromptLine* const line = promptLineOf(m.document);
        if (!line)
            return;
        line->onKeyDownReceived(key.key, static_cast<unsigned>(key.source), static_cast<short>(key.flags));
        if (m_line)
            *m_line = line->text();
        setTypedText(line->text());
        m.flushPending = true;
    }

    bool hasPointerEvent()
    {
        for (;;) {
            m_throat.ptrinput(&m_packet);
            const bool left = m_packet.code == PointerEvent::Left;
            if (left)
                m_packet.code = PointerEvent::None;
            if (!left && !m_packet.code)
                return false;
            if (isWanted()) {
                m.replayMove = m_packet.code != PointerEvent::None;
                return true;
            }
        }
    }

    bool isWanted() const
    {
        constexpr int firstSpecialValue = 101;
        return !(m_packet.kind & ~m_packet.flags) ||
               (m_packet.code == PointerEvent::Button && m_packet.x >= firstSpecialValue) ||
               m_packet.code == PointerEvent::Character;
    }

    static ZrApDocImpManager& documents() { return *ZrApDocImpManager::zrDocMgrObj(); }

    bool unwindsIf(bool switchWaits)
    {
        if (!switchWaits && !ZrApAppImp::theApp()->isQuitting())
            return false;
        m_packet.kind = DeviceKind::Key;
        m_packet.key = DeviceKey::DocumentSwitch;
        m_packet.keyFlags = 1;
        return true;
    }

    bool mayNotWait()
    {
        if (accepts(DeviceRequest::DontWait) && m_waited) {
            m_packet.kind = DeviceKind::None;
            return true;
        }
        if (endsReadOfName()) {
            m_packet.kind = DeviceKind::Request;
            m_packet.key = 0;
            return true;
        }
        if (m.flushPending)
            m_throat.flush_tchar();
        return false;
    }

    // Whoever runs the loop in passing, as an opening drawing does, must get it back.
    bool endsReadOfName() const
    {
        const ZrEdImpInputPointManager* manager = m.document->inputPointManagerImp();
        return manager->calledFromMainCmdLoop() && !m_throat.waitsAtPrompt();
    }

    bool replaysMove()
    {
        const auto hasBoxes = [] { return dynamicInputMode() > 0; }; // which take what is typed
        if (!m.replayMove || !accepts(DeviceRequest::Tablet | DeviceRequest::Pointer) ||
            (ZrApAppImp::theApp()->hasTypedAhead() && !hasBoxes()) || hasPointerLeft())
            return false;
        m.replayMove = false;
        m_packet = m.lastMove;
        return true;
    }

    // Out of the drawing area: what is drawn at the pointer has to go.
    static bool hasPointerLeft()
    {
        const DrawingView* view = currentWindow();
        return view && !view->isPtInView(view->screenToClient(zredGetCurrentCursorPos()));
    }

    // False: the document is gone, and the throat with it.
    bool wait()
    {
        m.keys.clear();
        m.pointer.clear();
        m.waitState = somethingElseGoesOn() ? CCmdThroat::WaitsForNothing : CCmdThroat::WaitsForDevice;
        // At the prompt other work has its turn.
        const bool goesOn = GetDocGlobals()->commandInProgress() && m.waitState == CCmdThroat::WaitsForDevice;
        if (goesOn && ZrApAppImp::theApp()->typeNextWord()) {
            CCmdThroatReactor::sendPollForInputNotification(&m_throat);
            return true;
        }
        const bool wasApplicationContext = documents().isApplicationContext();
        const bool drags = isDragged();
        DestroyedDocWatcher watcher;
        watcher.setDocToWatch(m.document, true);
        documents().setApplicationContext(wasApplicationContext || !drags);
        win_event();
        documents().setApplicationContext(wasApplicationContext);
        return !watcher.isDestroyed();
    }

    bool somethingElseGoesOn() const
    {
        const CZrScriptControlStack* scripts = m_throat.scriptControl();
        return accepts(DeviceRequest::DontWait) || (scripts && scripts->isScriptActive());
    }

    CCmdThroat& m_throat;
    CCmdThroat::State& m;
    idevpkt& m_packet;
    ZrString* const m_line;
    bool m_waited = false;
    bool m_tryAgain = false;
};

int CCmdThroat::select_device(idevpkt* packet, ZrString* line)
{
    DeviceSelection(*this, *packet, line).run();
    return 0;
}
