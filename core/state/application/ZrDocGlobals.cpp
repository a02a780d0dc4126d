#include "application/ZrDocGlobals.h"

#include "application/private/doc_globals_state.h"
#include "application/ZrApAppImp.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "pal/clock.h"
#include "runtime/abort.h"

ZrMemLocker::Ptr<ZrDocGlobals*> gpDocGlobals;

bool IsDocGlobalsNull()
{
    return !gpDocGlobals;
}
void SetDocGlobals(ZrDocGlobals* globals)
{
    gpDocGlobals = globals;
}

ZrDocGlobals::ZrDocGlobals(ZrApDocImpDocument* document, std::shared_ptr<ZrViewport> sheet)
    : m(std::make_unique<State>(this, document, std::move(sheet)))
{
    m->switched.swinddata = m->switched.windlist = m->currentViewport = m->sheet.get();
    ResetLastAutoSaveMSecs();
}

ZrDocGlobals::~ZrDocGlobals()
{
    if (isCurrent()) {
        SetDocGlobals(nullptr);
        InitContextSwitchedDocGlobals();
    }
    while (!m_partsInOrder.empty()) {
        const auto [place, last] = std::move(m_partsInOrder.back());
        m_partsInOrder.pop_back();
        m_parts[place] = nullptr;
    }
}

ZrApDocImpDocument* ZrDocGlobals::document() const
{
    return m->document;
}
ZrRegenGlobals* ZrDocGlobals::regenGlobals()
{
    return &m->regen;
}
bool ZrDocGlobals::isCurrent() const
{
    return gpDocGlobals == this;
}

std::size_t zr::newDocumentPart()
{
    static std::size_t count = 0;
    if (count == mostDocumentParts)
        zrrx_abort(L"There are more kinds of parts of documents than places");
    return count++;
}

void ZrDocGlobals::keepPart(std::size_t place, std::shared_ptr<void> part)
{
    m_partsInOrder.emplace_back(place, std::move(part)); // if memory is missing for it, the part goes
    m_parts[place] = m_partsInOrder.back().second.get();
}

// The document switch

Zorv::ErrorStatus ZrDocGlobals::toGlobals()
{
    m->switched.load();
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDocGlobals::fromGlobals()
{
    m->switched.save();
    return Zorv::eOk;
}

void ZrDocGlobals::InitContextSwitchedDocGlobals()
{
    static SwitchedState noDocument; // keeps its place: geometry points into it
    noDocument = SwitchedState();
    noDocument.load();
}

// Each switched value has one place at a time.
namespace
{
template <class T> T& live(bool isCurrent, T& variable, T& own)
{
    return isCurrent ? variable : own;
}
} // namespace
#define ZR_LIVE(name) live(isCurrent(), ::name, m->switched.name)

double ZrDocGlobals::GetIntersectionX() const
{
    return ZR_LIVE(ix);
}
void ZrDocGlobals::SetIntersectionX(double x)
{
    ZR_LIVE(ix) = x;
}
void ZrDocGlobals::SetIntersectionY(double y)
{
    ZR_LIVE(iy) = y;
}
short ZrDocGlobals::GetIsDragging() const
{
    return ZR_LIVE(dragging);
}
void ZrDocGlobals::SetIsDragging(short state)
{
    ZR_LIVE(dragging) = state;
}
signed char ZrDocGlobals::GetDragReturn() const
{
    return ZR_LIVE(dragret);
}
ZrDbStub* ZrDocGlobals::GetCurrentEntityAddress() const
{
    return ZR_LIVE(gCurEntAdr);
}
void ZrDocGlobals::SetCurrentEntityAddress(ZrDbStub* entity)
{
    ZR_LIVE(gCurEntAdr) = entity;
}
short ZrDocGlobals::GetRegenInterrupt() const
{
    return ZR_LIVE(rgbrk);
}
ZrViewport* ZrDocGlobals::GetViewportWindowList() const
{
    return ZR_LIVE(windlist);
}
void ZrDocGlobals::SetViewportWindowList(ZrViewport* list)
{
    ZR_LIVE(windlist) = list;
}
ZrViewport* ZrDocGlobals::GetViewportWindowDataPtr() const
{
    return ZR_LIVE(swinddata);
}
#undef ZR_LIVE

ZrViewport* ZrDocGlobals::currentViewport() const
{
    return m->currentViewport;
}
void ZrDocGlobals::SetCurrentViewportWorker(ZrViewport* viewport)
{
    m->currentViewport = viewport;
}

// Commands

short ZrDocGlobals::commandInProgress() const
{
    return m->commandInProgress;
}
void ZrDocGlobals::setCommandInProgress(short level)
{
    m->commandInProgress = level;
}
int ZrDocGlobals::programInput() const
{
    return m->programInput;
}
void ZrDocGlobals::setProgramInput(int state)
{
    m->programInput = state;
    activityOf(*this).programAnswers = state == ProgramInput::Supplies;
}
const ZrString& ZrDocGlobals::GetMenuCommand() const
{
    return m->menuCommand;
}
void ZrDocGlobals::SetMenuCommand(const wchar_t* command)
{
    m->menuCommand = command;
}

// Where the drawing came from and goes

const ZrString& ZrDocGlobals::associatedUrl() const
{
    return m->associatedUrl;
}
void ZrDocGlobals::setAssociatedUrl(const wchar_t* url)
{
    m->associatedUrl = url;
}
const ZrString& ZrDocGlobals::commandUrl() const
{
    return m->commandUrl;
}
void ZrDocGlobals::setCommandUrl(const wchar_t* url)
{
    m->commandUrl = url;
}
bool ZrDocGlobals::savedToAssociatedUrl() const
{
    return m->savedToAssociatedUrl;
}
void ZrDocGlobals::setSavedToAssociatedUrl(bool saved)
{
    m->savedToAssociatedUrl = saved;
}
const ZrString& ZrDocGlobals::saveFileName() const
{
    return m->saveFileName;
}
void ZrDocGlobals::setSaveFileName(const wchar_t* name)
{
    m->saveFileName = name;
}
long long ZrDocGlobals::lastAutoSave() const
{
    return m->lastAutoSave;
}
void ZrDocGlobals::ResetLastAutoSaveMSecs()
{
    m->lastAutoSave = static_cast<long long>(zr::clockNow());
}

void ZrDocGlobals::resetForNextDrawing()
{
    m->associatedUrl.clear();
    m->commandUrl.clear();
    m->savedToAssociatedUrl = false;
    m->variables.sysvarOverruleFlags = 0;
    clearDefaultNames();
}

void ZrDocGlobals::clearDefaultNames()
{
    m->variables.GetLastInsertBlockName.clear();
    m->variables.GetLastShapeName.clear();
}

bool ZrDocGlobals::messagesAreDisplayed() const
{
    return m->messagesAreDisplayed;
}
void ZrDocGlobals::enableMessageDisplay(bool enable)
{
    m->messagesAreDisplayed = enable;
}
bool ZrDocGlobals::GetSelectionRejectWarning() const
{
    return m->selectionRejectWarning;
}
void ZrDocGlobals::SetSelectionRejectWarning(bool warn)
{
    m->selectionRejectWarning = warn;
}
