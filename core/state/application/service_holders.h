// Services around the core that a host or a module may offer. Whoever offers one outlives its use here, or
// takes it back with null.
#pragma once

#include "runtime/ZrString.h"

class ICanvas;
class IZrSmSupport;

class CanvasService
{
public:
    static void setHost(ICanvas* canvas) { m_host = canvas; }
    static ICanvas* getHost() { return m_host; } // null: none

private:
    inline static ICanvas* m_host = nullptr;
};

class IZrApBubbleNotificationHost
{
public:
    virtual void showBubble(ZrString title, ZrString text) = 0;
    virtual void hideBubble() = 0;

protected:
    ~IZrApBubbleNotificationHost() = default;
};

// A short notice that stands beside the drawing for a while. Nothing is shown without a host.
class ZrApBubbleNotificationService
{
public:
    static void setHost(IZrApBubbleNotificationHost* host) { m_host = host; }
    static void showBubble(const ZrString& title, const ZrString& text);
    static void hideBubble();

private:
    inline static IZrApBubbleNotificationHost* m_host = nullptr;
};

class IZrCoreSheetSetSupport
{
public:
    virtual IZrSmSupport* getSheetSetSupport(bool create) = 0;

protected:
    ~IZrCoreSheetSetSupport() = default;
};

class ZrCoreSheetSetSupport
{
public:
    static void setHost(IZrCoreSheetSetSupport* host) { m_host = host; }
    static IZrSmSupport* getSheetSetSupport(bool create); // null: there are no sheet sets

private:
    inline static IZrCoreSheetSetSupport* m_host = nullptr;
};
