// The drag engine of one display.
#pragma once

#include <memory>

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/status.h"

class ZrDragCallbackVoid;
class ZrDynamicDimManager;
class ZrEdDraggerKeyInputMonitor;

class ZrDragger
{
public:
    explicit ZrDragger(ZrDisplay* display);
    ~ZrDragger();
    ZrDragger(const ZrDragger&) = delete;
    ZrDragger& operator=(const ZrDragger&) = delete;

    int start(int flags, const ZrDragCallbackVoid* draw, SSet* set, ZrEdDraggerCallback* callback,
              bool keepGraphics, ZrRxObject* customData, const ZrEdDragStyle* style);
    void reset();
    void end();
    void cancel();

    // One drag, from its first sample to its last.
    int subDrag(ZrEdDragger* dragger);
    int subDragProcessSample(ZrEdDragger* dragger, const ZrGePoint3d& point);
    int doSample(const ZrEdDragger* dragger, ZrGePoint3d& point);
    void restartAsynchronousDrag();
    void suspendAsynchronousDrag();

    // Drag graphics.
    void dragon();
    void dragoff(bool erase);
    void dragclr();
    bool subDrawEntity(ZrDbEntity* entity, int index, bool asynchronous);
    Zorv::ErrorStatus subCloneEntity(const ZrDbEntity* entity, ZrDbEntity*& clone, int index);
    void setDrugmoveOffset(const ZrGeVector3d& offset);

    // A drag inside a drag: of a transparent command, or of a request that a sampler makes.
    void dragpush();
    void dragpop();

    ZrEdDragger* apiDragger() const; // null between drags
    SSet* dragSet() const;
    void setDragSet(SSet* set);
    ZrEdDraggerKeyInputMonitor* keyInputMonitor() const;
    ZrDynamicDimManager* dynDimManager() const;
    void setDynDimManager(ZrDynamicDimManager* manager);
    void setLastSampleDeviceType(int device);
    ZrGePoint3d samplePoint() const;
    ZrDbEntity* dragEntity() const; // a single entity without a drawing that a command drags
    void setDragEntity(ZrDbEntity* entity);

private:
    struct State;
    std::unique_ptr<State> m;
};
