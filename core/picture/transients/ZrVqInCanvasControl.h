// Graphics over a drawing that users can click: the host lists them, and asks each where it is.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "base/listeners.h"
#include "database/ZrDbExtents.h"
#include "geometry/points.h"
#include "graphics/vrel.h"

class ZrGiDrawable;
class ZrVqInCanvasControl;

using ZrVqInCanvasControls = std::vector<std::shared_ptr<ZrVqInCanvasControl>>;

// What a drawable knows of its control.
class ZrVqInCanvasControlAdaptor
{
public:
    virtual ~ZrVqInCanvasControlAdaptor() = default;

    virtual bool clickable() const { return false; }
    virtual ZrGePoint3d clickPoint() const { return {}; }
    virtual bool visible() const { return false; }
    virtual ZrVqInCanvasControls getChildControls() const { return {}; }
    virtual long long viewportId() const = 0;
    virtual std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const; // null: it has none
};

class ZrVqInCanvasControl
{
public:
    using ControlId = long long;
    static constexpr ControlId kUcsIcon = 1, kCursor = 3, kGrid = 4;
    static constexpr ControlId kAutomatic = 256; // the next free number from there on

    ZrVqInCanvasControl(const ZrGiDrawable* drawable, ControlId id);
    virtual ~ZrVqInCanvasControl() = default;

    // Made on first request; null: the drawable has none.
    static std::shared_ptr<ZrVqInCanvasControl> getControl(const ZrGiDrawable* drawable);
    static void onTransientDestroyed(const ZrGiDrawable* drawable);

    ControlId Id() const { return m_id; }
    const ZrGiDrawable* drawable() const { return m_drawable; }
    bool valid() const { return m_drawable; }
    void setInvalid();

    // An invalid one is nowhere.
    bool visible() const;
    bool clickable() const;
    ZrGePoint3d clickPoint() const;
    ZrVqInCanvasControls childControls() const;
    long long viewportId() const; // -1: none
    ZrDbExtents bounds() const;   // what is seen of it now, in the world

private:
    const ZrGiDrawable* m_drawable;
    const ControlId m_id;

    const ZrVqInCanvasControlAdaptor* adaptor() const;
};

// What is seen of a part of a viewport's picture, in the world.
ZrDbExtents boundsOfSegment(Vrel::Segment segment, ZrViewport& viewport);

class ZrVqInCanvasControlReactor
{
public:
    virtual ~ZrVqInCanvasControlReactor() = default;
    virtual void controlInvalid(const ZrVqInCanvasControl* control) = 0; // what it stood for is gone
};

class ZrVqInCanvasControlService
{
public:
    static ZrVqInCanvasControlService& service();

    ZrVqInCanvasControls getInCanvasControls(const ZrApDocument* document) const;
    void addReactor(ZrVqInCanvasControlReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrVqInCanvasControlReactor* reactor) { m_reactors.remove(reactor); }
    void fireInvalid(const ZrVqInCanvasControl* control);

private:
    ListenerList<ZrVqInCanvasControlReactor*> m_reactors;
};
