// Documents and views on one side, the display on the other.
#pragma once

#include <memory>

#include "base/forward.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class DeviceContext;
}

class ZrDbGlobals;

// Timers of the view that a document is shown in.
class IZrRgTimerHost
{
public:
    // The callback answers whether a repeating timer goes on. 0: no timer could be made.
    using Callback = bool (*)(void* context, unsigned long long id);

    virtual unsigned long long addTimer(int milliseconds, Callback callback, void* context, bool repeat) = 0;
    virtual void removeTimer(unsigned long long id) = 0;
    virtual int frameRate() const = 0; // milliseconds from one picture to the next

protected:
    ~IZrRgTimerHost() = default;
};

// What the display asks of the document that it shows.
class IZrRgZorvDoc
{
public:
    virtual bool isCurrentCommandPanOrZoom() const = 0;
    virtual void currentViewDeleted() = 0;
    virtual void updateScrollbars() = 0;
    virtual bool draggingGeometry() const = 0;
    virtual bool inDrawingEditor() const = 0;
    virtual void setInDrawingEditor(bool inEditor) = 0;
    virtual bool orbitInProgress() const = 0;
    virtual bool isPreviewing() const = 0;
    virtual bool isAdlZoomInProgress() const = 0;
    virtual bool isGripEditActive() const = 0;
    virtual ZrDocUndoController* documentUndoController() const = 0;
    virtual bool regenAborted() const = 0;
    virtual ZrRegenGlobals* zorvRegenGlobals() const = 0;
    virtual unsigned long long disableDocumentActivation() = 0;
    virtual void enableDocumentActivation(unsigned long long key) = 0;

protected:
    ~IZrRgZorvDoc() = default;
};

class IZrRgDocLockHost
{
public:
    virtual int lockMode(const ZrRgDoc* document) const = 0;
    virtual int lockDocument(ZrRgDoc* document, int mode, const wchar_t* globalName, const wchar_t* localName,
                             bool prompt) = 0;
    virtual int unlockDocument(ZrRgDoc* document) = 0;
    virtual int lockCurDocument(const wchar_t* name, int mode, bool prompt, bool lock) = 0;
    virtual int unlockCurDocument() = 0;

protected:
    ~IZrRgDocLockHost() = default;
};

// The application, as the display sees it.
class IZrRgDocHost
{
public:
    virtual ZrRgDoc* currentDoc() const = 0;
    virtual ZrRgDoc* document(ZrDbDatabase* database) const = 0;
    virtual IZrRgDocLockHost* lockHost() = 0;

protected:
    ~IZrRgDocHost() = default;
};

class IZrRgServiceHost
{
public:
    virtual void OnInitialize() = 0;
    virtual void OnTerminate() = 0;

protected:
    ~IZrRgServiceHost() = default;
};

// For programs that use the display without the rest of the editor: sets what its preferences would.
class ZrRgServiceHost : public IZrRgServiceHost
{
public:
    void OnInitialize() override;
    void OnTerminate() override {}
};

// The display's share of the process: one object.
class ZrRgService
{
public:
    static ZrRgService& instance();

    bool initialize(IZrRgServiceHost* host, bool enableVrelThreading);
    void terminate();

    void setZrRgDocHost(IZrRgDocHost* host) { m_docHost = host; }
    IZrRgDocHost* zrRgDocHost() const { return m_docHost; }
    bool enableVrelThreading() const { return m_enableThreading; }

private:
    IZrRgDocHost* m_docHost = nullptr;
    IZrRgServiceHost* m_host = nullptr;
    bool m_enableThreading = true;
};

ZrRgService* zrRgServicePtr();
ZrRgDoc* curZrRgDoc(); // null without a document

class ZrRgDoc
{
public:
    ZrRgDoc(ZrDbDatabase* database, IZrRgTimerHost* timerHost, IZrRgZorvDoc* document)
        : m_database(database), m_timerHost(timerHost), m_document(document)
    {
    }

    ZrDbDatabase* database() const { return m_database; }
    void setDatabase(ZrDbDatabase* database) { m_database = database; }
    IZrRgTimerHost* timerHost() const { return m_timerHost; }
    IZrRgZorvDoc* zorvDocument() const { return m_document; }
    ZrRgDisplay* display() const { return m_display; }
    int lockMode() const;
    ZrRegenGlobals* regenGlobals() const;

private:
    friend class ZrRgDisplay;
    ZrDbDatabase* m_database;
    IZrRgTimerHost* m_timerHost;
    IZrRgZorvDoc* m_document;
    ZrRgDisplay* m_display = nullptr; // as long as a view shows the document
};

// Makes and owns the display of a view.
class ZrRgDisplay
{
public:
    using Allocator = ZrDisplay* (*)(bool disableTrueColor);

    // Sizes in pixels; below 1 they count as 2. Without an allocator: an ordinary display.
    ZrRgDisplay(ZrRgDoc* document, const Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext& surface,
                bool disableTrueColor, Allocator allocator, int width, int height);
    ~ZrRgDisplay();
    ZrRgDisplay(const ZrRgDisplay&) = delete;
    ZrRgDisplay& operator=(const ZrRgDisplay&) = delete;

    ZrRgDoc* document() const { return m_document; }
    ZrDisplay* display() const { return m_display.get(); } // null when none could be made

    int regenerate(); // the whole drawing; a status
    void update() const;

private:
    void prepareForFirstRegen();
    void clearWindows();

    std::unique_ptr<ZrDisplay> m_display;
    ZrRgDoc* m_document = nullptr;
    bool m_firstRegen = true;
};
