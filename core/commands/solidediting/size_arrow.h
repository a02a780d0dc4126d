// A handle as long as a size. The user drags its end while the command waits for a word.
#pragma once

#include <functional>

#include "gizmos/ZrTmTool.h"
#include "modeler/shape_kernel.h"
#include "runtime/ZrPoint.h"

class SizeArrow : public ZrTmTool
{
public:
    // Hears of the size at each move, and answers which one it is now: some can't be had.
    using Change = std::function<double(double size)>;
    using Settled = std::function<void(double size)>; // when he lets go
    // A direction without a length: it isn't shown.
    SizeArrow(ZrDbObjectId object, const zr::Sight& from, double size, Change change, Settled settled = {});
    // It can be turned as well, around the axis. Hears where its end would be, seen from its beginning, and
    // answers where that is now.
    using Turn = std::function<ZrGeVector3d(const ZrGeVector3d& way)>;
    SizeArrow(ZrDbObjectId object, const ZrGePoint3d& from, const ZrGeVector3d& way, const ZrGeVector3d& axis,
              Turn turn);

private:
    ZrArray<ZrDbObjectId> entities() const override { return {m_object}; }
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
    bool worldDraw(ZrGiWorldDraw* draw) override;
    bool onDeviceInput(long long part, unsigned message, unsigned long long word, long long place) override;
    void dragTo(const ZrPoint<int>& pixel);
    void settle();
    void setSize(double size);
    void setWay(const ZrGeVector3d& way);

    const ZrDbObjectId m_object;
    zr::Sight m_from;
    double m_size;
    const Change m_change;
    const Settled m_settled;
    const ZrGeVector3d m_axis; // null vector: it keeps its direction
    const Turn m_turn;
    bool m_isHeld = false;
};
