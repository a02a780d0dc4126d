// The display of a view, and what all of them share.
#pragma once

#include <memory>

#include "documents/ZrRgDoc.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class DeviceContext;
}

class ZrDbGlobals;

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

ZrRgDoc* curZrRgDoc(); // null without a document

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
