// Documents and their views, as the display sees them.
#pragma once

#include "base/forward.h"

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
    virtual bool isScriptActive() const = 0;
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
