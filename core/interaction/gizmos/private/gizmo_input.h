// What the pointer does on a gizmo: it lights up, is pressed and dragged, or shows its menu.
#pragma once

#include "commandloop/ZrEdInputProcessorExtension.h"
#include "geometry/points.h"
#include "runtime/ZrPoint.h"

class ZrEdInputPoint;
class ZrGzTransform;

class GizmoInput : public ZrEdInputProcessorExtension
{
public:
    static void attach();
    static void startDrag(); // by a command of its own
    static void answer();    // the running request, as a click at the pointer would

    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long keys,
                       long long place) override;

private:
    bool release(ZrPoint<int> place);

    ZrPoint<int> m_pressed;
};

void showGizmoMenu(ZrGzTransform& gizmo); // at the pointer

ZrGePoint3d pointUnderPointer(const ZrEdInputPoint& point); // an object there wins over the pointer itself
