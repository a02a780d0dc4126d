// What a dragger knows about its drag, and how the engine tells those who listen.
#pragma once

#include <map>

#include "dragging/ZrEdDraggerManager.h"
#include "requests/ZrEdDragStyle.h"

class ZrEdDraggerImp
{
public:
    static ZrEdDraggerImp& getImp(const ZrEdDragger& dragger) { return *dragger.m_imp; }

    ZrString identifier;
    const ZrApDocument* document = nullptr;
    zds_name dragSet{{0, 0}};
    int flags = 0;
    ZrEdDragStyle style;
    ZrEdDraggerCallback* callback = nullptr;
    std::map<const ZrRxClass*, ZrRxObject*> customData;
};

// To all draggers' reactors and to those of the manager.
namespace DragNotice
{
void beginDrag(ZrEdDragger* dragger);
void endDrag(ZrEdDragger* dragger, int status);
void beginSample(ZrEdDragger* dragger);
void endSample(ZrEdDragger* dragger, int status);
void beginProcessItem(ZrEdDragger* dragger, int index);
void endProcessItem(ZrEdDragger* dragger, int index, int status);
} // namespace DragNotice
