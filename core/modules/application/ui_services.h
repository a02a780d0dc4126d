// What a host may do for the program's user interface beside its windows. Without a host nothing happens.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class QnHostMenu;

// Badges at objects whose annotation has lost what it belonged to.
class IZrApAnnotationHost
{
public:
    virtual void handleDoubleClickOnBadge(unsigned id) = 0;

protected:
    ~IZrApAnnotationHost() = default;
};

class ZrApAnnotation : public IZrApAnnotationHost
{
public:
    static ZrApAnnotation* instance();
    void setHost(IZrApAnnotationHost* host) { m_host = host; }
    void handleDoubleClickOnBadge(unsigned id) override;

private:
    IZrApAnnotationHost* m_host = nullptr;
};

// Their menu, and who hears of the chosen item; not owned. Whoever shows the badges asks for it, or is told.
// False: nobody would hear, and nothing changes; or there is none yet.
using AnnoBadgeCallback = void (*)(unsigned item);
bool zredSetAnnoBadgeContextMenu(QnHostMenu* menu, AnnoBadgeCallback callback);
bool zredGetAnnoBadgeContextMenu(QnHostMenu*& menu, AnnoBadgeCallback& callback);

class IZrInCanvasToolbarUIHost; // of the host that draws the toolbars

class ZrInCanvasToolbarUIService
{
public:
    static ZrInCanvasToolbarUIService* instance();
    void setUIHost(IZrInCanvasToolbarUIHost* host) { m_host = host; }
    IZrInCanvasToolbarUIHost* getUIHost() const { return m_host; }

private:
    IZrInCanvasToolbarUIHost* m_host = nullptr;
};

// Pictures of the drawing window, and metafiles on their way into a drawing. This one does nothing.
class ZrImageAndWmfHost
{
public:
    enum ExportImageType : int {};

    virtual void exportImage(const wchar_t*, ExportImageType, bool) {}
    virtual void exportWmf(const wchar_t*) {}
    virtual int createAndConvertMetaFileToDb(const wchar_t*, ZrDbDatabase*, ZrString&) { return 0; }
    virtual void closeWmfHandle(void*) {}
    virtual int convertWMFToDbBoclk(void*, ZrString&) { return 0; }
};

class ZrImageAndWmfService
{
public:
    static ZrImageAndWmfService* instance();
    void setHost(ZrImageAndWmfHost* host) { m_host = host; }
    ZrImageAndWmfHost* getHost() const; // never null

private:
    ZrImageAndWmfHost* m_host = nullptr;
};

void zredSwitchToCleanScreen(); // CLEANSCREENSTATE: the host hides all but the drawing
void zredRestoreFromCleanScreen();
