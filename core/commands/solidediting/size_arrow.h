// A handle as long as a size. The user drags its end while the command waits for a word.
#pragma once

#include <functional>

#include "gi/ZrGiDrawable.h"
#include "modeler/shape_kernel.h"
#include "runtime/ZrPoint.h"

class SizeArrow : public ZrGiDrawable
{
    ZR_RX_MEMBERS(SizeArrow)

public:
    // Hears of the size at each move, and answers which one it is now: some can't be had.
    using Change = std::function<double(double size)>;
    using Settled = std::function<void(double size)>; // when he lets go
    // A direction without a length: it isn't shown.
    SizeArrow(const zr::Sight& from, double size, Change change, Settled settled = {});
    ~SizeArrow() override;

    void dragTo(const ZrPoint<int>& pixel);
    void settle();

private:
    void setSize(double size);
    bool subWorldDraw(ZrGiWorldDraw* draw) override;

    const zr::Sight m_from;
    double m_size;
    const Change m_change;
    const Settled m_settled;
    bool m_isShown = false;
};
