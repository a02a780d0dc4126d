#include "host/document_windows.h"

#include "host/drawing_window.h"
#include "host/face.h"

#include "commandloop/program_input.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "pal/Seat.h"
#include "window/ZrApView.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace
{

// Off the screen's corner, so that mixed-up client and screen points show.
constexpr tagPOINT frameCorner{40, 60};

// What opens or closes drawings waits until the running command has ended: below it, documents would
// change under its feet.
Zorv::ErrorStatus later(void (*function)(void*), void* data = nullptr)
{
    return ZrApDocManager::beginExecuteInApplicationContext(function, data);
}

} // namespace

DocumentWindows::DocumentWindows(Face& face) : m_face(face) {}
DocumentWindows::~DocumentWindows()
{
    close();
}

void DocumentWindows::open(int width, int height)
{
    m_width = width;
    m_height = height;
    m_frame = zr::Seat::get().makeWindow(
        nullptr, {frameCorner.x, frameCorner.y, frameCorner.x + width, frameCorner.y + height});
}

void DocumentWindows::close()
{
    m_windows.clear();
    m_active = nullptr;
    if (m_frame)
        zr::Seat::get().destroyWindow(std::exchange(m_frame, nullptr));
}

DrawingWindow* DocumentWindows::windowOf(const ZrApDocument* document) const
{
    const auto found = std::find_if(m_windows.begin(), m_windows.end(),
                                    [&](const auto& window) { return window->document() == document; });
    return found == m_windows.end() ? nullptr : found->get();
}

void* DocumentWindows::activeWindow() const
{
    return m_active ? m_active->handle() : nullptr;
}
ZrApDocument* DocumentWindows::activeDocument() const
{
    return m_active ? m_active->document() : nullptr;
}

bool DocumentWindows::activate(int number)
{
    if (number < 1 || number > count())
        return false;
    bringToFront(m_windows[static_cast<std::size_t>(number - 1)].get());
    return true;
}

void DocumentWindows::bringToFront(DrawingWindow* window)
{
    if (window == m_active)
        return;
    if (m_active)
        m_active->document()->view()->onActivate(false);
    m_active = window;
    m_face.cameToFront(window);
    if (!window)
        return;
    resize(m_width, m_height);
    zr::Seat::get().setFocus(window->handle());
    window->document()->view()->onActivate(true);
}

const DrawingWindow& DocumentWindows::window(int number) const
{
    return *m_windows[static_cast<std::size_t>(number - 1)];
}

void DocumentWindows::resize(int width, int height)
{
    m_width = width;
    m_height = height;
    if (!m_active)
        return;
    zr::Seat::get().setRectangle(m_active->handle(), {0, 0, width, height});
    zredSendDocFrameMovedOrResized(reinterpret_cast<std::intptr_t>(m_active->handle()), false);
}

void DocumentWindows::frameChanged(bool hasMoved) const
{
    zredSendMainFrameMovedOrResized(reinterpret_cast<std::intptr_t>(m_frame), hasMoved);
}

Imvel::Image DocumentWindows::picture()
{
    zredUpdateDisplay(); // what has changed may still wait for the next frame
    return m_active ? m_active->picture() : Imvel::Image();
}

DocumentWindows::Status DocumentWindows::createDocView(const wchar_t*)
{
    auto* document = zrDocManagerPtr()->curDocument();
    if (!document)
        return Zorv::eNoDocument;
    auto& window = *m_windows.emplace_back(
        std::make_unique<DrawingWindow>(m_frame, m_width, m_height, document, m_face));
    if (const int status = window.start())
        return static_cast<Status>(status);
    if (onOpened)
        onOpened(document);
    bringToFront(&window);
    return Zorv::eOk;
}

DocumentWindows::Status DocumentWindows::deleteDocView()
{
    auto* window = windowOf(zrDocManagerPtr()->curDocument());
    if (!window)
        return Zorv::eOk;
    if (window == m_active) {
        m_active = nullptr;
        m_face.cameToFront(nullptr); // before it is gone
    }
    std::erase_if(m_windows, [&](const auto& other) { return other.get() == window; });
    if (!m_active && !m_windows.empty())
        bringToFront(m_windows.back().get());
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    if (m_windows.empty() && documents.closeAllIsImminent() == ZrApDocImpManager::kClosingAll)
        documents.setCloseAllIsImminent(ZrApDocImpManager::kNoClose); // the next ones stay open
    if (documents.closeAllIsImminent() != ZrApDocImpManager::kNoClose)
        closeNext();
    return Zorv::eOk;
}

// Drawings with changes come first, so that whoever cancels their question still has those that nobody has
// asked about.
bool DocumentWindows::showChanged()
{
    const auto changed = std::find_if(m_windows.begin(), m_windows.end(), [](const auto& window) {
        return static_cast<const ZrApDocImpDocument*>(window->document())->hasUnsavedChanges();
    });
    if (changed != m_windows.end())
        bringToFront(changed->get());
    return changed != m_windows.end();
}

// As its user would: whatever runs there is cancelled, and the drawing asks about its changes.
void DocumentWindows::closeNext()
{
    showChanged();
    if (m_active)
        zredSendMenuStringToExecute(m_active->document(), L"^C^C_.CLOSE\n", false); // nobody has typed it
}

DocumentWindows::Status DocumentWindows::newDocument(bool)
{
    return later([](void*) { ZrApDocManager::appContextPromptNewDocument(); });
}

DocumentWindows::Status DocumentWindows::openDocument(bool)
{
    return later([](void*) { ZrApDocManager::appContextPromptOpenDocument(); });
}

DocumentWindows::Status DocumentWindows::newDocumentQuick()
{
    return later([](void*) { zrDocManagerPtr()->appContextNewDocument(nullptr); });
}

// The current drawing has been asked about; if it still has changes, nobody wants them. Each other one is
// asked once the one before it has closed; the first "cancel" keeps the rest.
DocumentWindows::Status DocumentWindows::closeAllDocuments(bool quit)
{
    if (quit && (zredSendBeginQuit() == Zorv::eVetoed || zredSendBeginCloseAll() == Zorv::eVetoed)) {
        zredSendQuitAborted();
        return Zorv::eVetoed;
    }
    return later(
        [](void* self) {
            auto& windows = *static_cast<DocumentWindows*>(self);
            auto* const document = static_cast<ZrApDocImpDocument*>(windows.activeDocument());
            if (document && !document->hasUnsavedChanges() && windows.showChanged())
                windows.closeNext();
            else if (document)
                ZrApDocManager::appContextCloseDocument(document);
        },
        this);
}

DocumentWindows::Status DocumentWindows::setMdiActiveDocument(ZrApDocument* document)
{
    auto* window = windowOf(document);
    if (!window)
        return Zorv::eNoDocument;
    bringToFront(window);
    return Zorv::eOk;
}

bool DocumentWindows::onDocInitialized(ZrApDocument*, bool, bool)
{
    return true;
}
