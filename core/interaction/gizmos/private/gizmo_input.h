// What the pointer does on a gizmo: it lights up, is pressed and dragged, or shows its menu.
#pragma once

#include "geometry/points.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/ZrPoint.h"

class ZrEdInputPoint;
class ZrGzTransform;

// Begins a drag. Who moves the pointer while the button is down has answered when he lets go.
class DragPress
{
public:
    static void run(const wchar_t* command); // the drag, while no command runs or within one
    void begin(ZrGiDrawable* drawable, ZrPoint<int> place);
    void end(ZrPoint<int> place);

private:
    ZrPoint<int> m_place;
};

class GizmoInput : public ZrEdInputProcessorExtension
{
public:
    static void attach();
    static void startDrag() { DragPress::run(L"'_.ZRGZDRAGACTION "); }
    static void answer(); // the running request, as a click at the pointer would

    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long keys,
                       long long place) override;

private:
    DragPress m_press;
};

void showGizmoMenu(ZrGzTransform& gizmo); // at the pointer

ZrGePoint3d pointUnderPointer(const ZrEdInputPoint& point); // an object there wins over the pointer itself
