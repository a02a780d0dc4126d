// When something may stand out under the pointer, and when the search for it begins.
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "documents/current_document.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hovering/OverlapSelectionMgr.h"
#include "hovering/private/RolloverBadges.h"
#include "hovering/private/RolloverFilters.h"
#include "hovering/private/RolloverPrompts.h"
#include "hovering/private/RolloverTip.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "input/text_editing.h"
#include "notices/ZrEditorImp.h"
#include "pal/keyboard.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/DrawingView.h"
#include "selected/pointer_highlight.h"
#include "selection/preview_filter.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr unsigned buttons = zr::KeyFlag::Left | zr::KeyFlag::Right | zr::KeyFlag::Middle;

// LEGACYCTRLPICK
constexpr int ctrlPicksWhich = 1; // of several objects; else it picks parts
constexpr int modePicksParts = 2; // without Ctrl, as SUBOBJSELECTIONMODE says

} // namespace

RolloverPrompts::RolloverPrompts(ZrApDocument* document)
{
    document->inputPointManager()->addInputContextReactor(this);
}

ZrRolloverHighlightingEngine::ZrRolloverHighlightingEngine(ZrApDocument* document)
    : m_document(document),
      m_shared(static_cast<ZrApDocImpDocument*>(document)->globals()->part<PointerHighlight>()),
      m_prompts(std::make_unique<RolloverPrompts>(document)),
      m_filters(std::make_unique<RolloverFilters>(document)), m_badges(std::make_unique<RolloverBadges>()),
      m_cycle(std::make_unique<OverlapSelectionMgr>(*this)), m_tip(std::make_unique<RolloverTip>())
{
}

// What the view tells

void ZrRolloverHighlightingEngine::onMouseMove(unsigned keyFlags, ZrPoint<int> pixel)
{
    const unsigned before = std::exchange(m_keyFlags, keyFlags);
    if (m_transient && before != keyFlags && !m_transient->RolloverHit(m_marker, keyFlags, false))
        m_transient = nullptr;
    if (keyFlags & buttons && !(before & buttons))
        resetState();
    if (pixel == m_pixel)
        return;
    m_pixel = pixel;
    hideTip();
    if (m_cycle->pointerMoved(pixel))
        resetState();
    else
        searchSoon();
}

void ZrRolloverHighlightingEngine::pictureHasMoved()
{
    resetState();
    searchSoon();
}

void ZrRolloverHighlightingEngine::onMouseLeave()
{
    if (m_cycle->isActive())
        return; // its list may lie there
    m_pixel = {-1, -1};
    resetState();
}

bool ZrRolloverHighlightingEngine::onLButtonDown(unsigned keyFlags)
{
    if (m_shared.chosen.isNear(m_pixel))
        m_shared.chosen = {}; // the click that took it is over
    const std::optional<ZrGePoint3d> place = placeUnderPointer();
    const bool isTaken =
        place && isCyclingOn() && m_cycle->press(*place, queryFlags(), shownHere(), m_pixel, keyFlags);
    onButtonDown(keyFlags);
    return isTaken;
}

void ZrRolloverHighlightingEngine::onButtonDown(unsigned keyFlags)
{
    m_keyFlags = keyFlags | buttons;
    m_shared.pressed = {shownHere(), m_pixel};
    resetState();
}

// Who moves and clicks at once means what lies there, not what the pointer has rested on before.
ZrRolloverEntityChain ZrRolloverHighlightingEngine::shownHere() const
{
    if (m_highlighted.empty() || m_highlighted != m_candidates)
        return {};
    const PointerHighlight::Press shown{m_highlighted.front(), m_searched};
    return shown.isNear(m_pixel) ? shown.object : ZrRolloverEntityChain();
}

void ZrRolloverHighlightingEngine::onButtonUp(unsigned keyFlags)
{
    m_keyFlags = keyFlags;
}

bool ZrRolloverHighlightingEngine::onKeyDown(unsigned key, unsigned keyFlags)
{
    if (m_cycle->takesKey(key))
        return true;
    const bool isMeant = key == zr::Key::Control || key == zr::Key::Shift || key == zr::Key::Space;
    if (!isMeant || keyFlags & (zr::KeyStroke::HeldOn | zr::KeyStroke::WithAlt) ||
        getSysVarInt(L"LEGACYCTRLPICK") == ctrlPicksWhich)
        return false;
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    if (key == zr::Key::Control) {
        m_keyFlags |= zr::KeyFlag::Control;
        kindOfPartsHasChanged();
        searchSoon();
    } else if (key == zr::Key::Shift) {
        tellBadges();
    } else if (key == zr::Key::Space && (isKeyPressed(zr::Key::Shift) || isKeyPressed(zr::Key::Control))) {
        stepToNext();
    }
    return false;
}

void ZrRolloverHighlightingEngine::onKeyUp(unsigned key, unsigned)
{
    if (key == zr::Key::Control && m_keyFlags & zr::KeyFlag::Control) {
        m_keyFlags &= ~zr::KeyFlag::Control;
        kindOfPartsHasChanged();
        searchSoon();
    } else if (key == zr::Key::Shift) {
        tellBadges();
    }
}

void ZrRolloverHighlightingEngine::kindOfPartsHasChanged()
{
    m_badges->tellAboutParts(m_keyFlags & zr::KeyFlag::Control);
    resetState();
}

bool ZrRolloverHighlightingEngine::isCycling() const
{
    return m_cycle->isActive();
}

bool ZrRolloverHighlightingEngine::endCycling()
{
    const bool runs = isCycling();
    m_cycle->accept();
    return runs;
}

void ZrRolloverHighlightingEngine::commandStarts(const wchar_t* name)
{
    endCycling();
    if (std::wstring_view(name) == L"ERASE")
        m_badges->setErasing(true);
    resetState();
}

void ZrRolloverHighlightingEngine::commandEnds(const wchar_t* name)
{
    if (std::wstring_view(name) == L"ERASE")
        m_badges->setErasing(false);
    resetState();
}

// Whether it works

bool ZrRolloverHighlightingEngine::isOn() const
{
    const ZrViewport* const viewport = GetCurVP();
    return currentDocument() == m_document && m_shared.blocks == 0 && !m_shared.isSuspended &&
           !(m_keyFlags & buttons) && viewport && viewport->index() >= 0 && GetActiveCmdThroat() &&
           !activity().scriptAnswers && !TextEditingScope::isActive();
}

bool ZrRolloverHighlightingEngine::highlights() const
{
    const bool inCommand = !CCmdThroat::IsQuiescent();
    return isPreviewWanted(inCommand) && (!inCommand || m_prompts->isSelecting() || m_isEnabled);
}

bool ZrRolloverHighlightingEngine::isAskedForObjects() const
{
    return m_prompts->isSelecting() && m_prompts->takesGroups();
}

// The same that Ctrl and settings mean for a click.
bool ZrRolloverHighlightingEngine::usesParts() const
{
    if (m_shared.picksParts)
        return true;
    const int legacy = getSysVarInt(L"LEGACYCTRLPICK");
    const bool isHeld = m_keyFlags & zr::KeyFlag::Control;
    return legacy != ctrlPicksWhich &&
           (isHeld || (legacy == modePicksParts && getSysVarInt(L"SUBOBJSELECTIONMODE")));
}

// Shift takes objects out of a selection that clicks add to: there is nothing to choose between then.
bool ZrRolloverHighlightingEngine::isCyclingOn() const
{
    if (getSysVarInt(L"SELECTIONCYCLING") <= 0 || !isOn() || m_transient)
        return false;
    if (m_keyFlags & zr::KeyFlag::Shift && isPickaddSSetAddMode())
        return false;
    return CCmdThroat::IsQuiescent() ? !activity().picksByWindow : m_prompts->isSelecting() || m_isEnabled;
}

void ZrRolloverHighlightingEngine::tellBadges()
{
    if (!m_highlighted.empty())
        m_badges->tellAbout(&m_highlighted.front(), isSelected(m_highlighted.front()));
}

void ZrRolloverHighlightingEngine::pick(const ZrRolloverEntityChain& chain, ZrPoint<int> pixel,
                                        unsigned keyFlags)
{
    m_shared.chosen = {chain, pixel};
    DrawingView* const view = currentWindow();
    if (CCmdThroat* const throat = view ? GetActiveCmdThroat() : nullptr)
        throat->stuff_mouse(zr::WindowMessage::LeftDown, keyFlags, pixel.x,
                            view->clientAreaSize().cy - 1 - pixel.y, 0);
}

void ZrRolloverHighlightingEngine::setEnabledByApplication(bool enabled)
{
    m_isEnabled = enabled;
}

// Timers of the view. One that comes after its document has gone finds nobody.

void ZrRolloverHighlightingEngine::start(Timer timer)
{
    constexpr int milliseconds[timerCount] = {10, 30, 700};
    stop(timer);
    if (DrawingView* const view = currentWindow())
        m_timers[timer] = view->addTimer(milliseconds[timer], timerIsDue, m_document, false);
}

void ZrRolloverHighlightingEngine::stop(Timer timer)
{
    const unsigned long long id = std::exchange(m_timers[timer], 0);
    if (DrawingView* const view = id ? windowOf(m_document) : nullptr)
        view->removeTimer(id);
}

bool ZrRolloverHighlightingEngine::timerIsDue(void* document, unsigned long long id)
{
    ZrRolloverHighlightingEngine* const engine = rolloverOf(static_cast<const ZrApDocument*>(document));
    if (!engine)
        return false;
    for (const Timer timer : {Search, Change, Tip})
        if (engine->m_timers[timer] == id) {
            engine->m_timers[timer] = 0;
            if (!engine->isOn())
                engine->resetState();
            else
                timer == Search   ? engine->search()
                : timer == Change ? engine->changeIsDue()
                                  : engine->tipIsDue();
            break;
        }
    return false;
}

// Each document has one from its first day

namespace
{

struct RolloverOfDocument {
    std::unique_ptr<ZrRolloverHighlightingEngine> engine;
};

class NewDocuments : public ZrApDocManagerReactor
{
public:
    void documentCreated(ZrApDocument* document) override
    {
        ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
        globals->part<RolloverOfDocument>().engine = std::make_unique<ZrRolloverHighlightingEngine>(document);
    }
    void documentToBeDeactivated(ZrApDocument* document) override
    {
        if (ZrRolloverHighlightingEngine* const engine = rolloverOf(document))
            engine->resetState();
    }
};

class Commands : public ZrEditorReactor
{
public:
    Commands() { ZrEditorImp::zrEditorObj()->addReactor(this); }
    ~Commands() override { ZrEditorImp::zrEditorObj()->removeReactor(this); }

    void commandWillStart(const wchar_t* name) override
    {
        tell(&ZrRolloverHighlightingEngine::commandStarts, name);
    }
    void commandEnded(const wchar_t* name) override
    {
        tell(&ZrRolloverHighlightingEngine::commandEnds, name);
    }
    void commandCancelled(const wchar_t* name) override
    {
        tell(&ZrRolloverHighlightingEngine::commandEnds, name);
    }
    void commandFailed(const wchar_t* name) override
    {
        tell(&ZrRolloverHighlightingEngine::commandEnds, name);
    }

private:
    static void tell(void (ZrRolloverHighlightingEngine::*notice)(const wchar_t*), const wchar_t* name)
    {
        if (ZrRolloverHighlightingEngine* const engine = currentRollover())
            (engine->*notice)(name);
    }
};

std::unique_ptr<NewDocuments> newDocuments;
std::unique_ptr<Commands> commands;

} // namespace

void startRollover()
{
    newDocuments = std::make_unique<NewDocuments>();
    zrDocManagerPtr()->addReactor(newDocuments.get());
    commands = std::make_unique<Commands>();
}

void stopRollover()
{
    commands.reset();
    newDocuments.reset();
}

ZrRolloverHighlightingEngine* rolloverOf(const ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    ZrDocGlobals* const globals = static_cast<const ZrApDocImpDocument*>(document)->globals();
    return globals ? globals->part<RolloverOfDocument>().engine.get() : nullptr;
}

ZrRolloverHighlightingEngine* currentRollover()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? globals->part<RolloverOfDocument>().engine.get() : nullptr;
}

[[maybe_unused]] static const bool givesWay = highlightIsUnwanted.follow([] {
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->resetState();
});
