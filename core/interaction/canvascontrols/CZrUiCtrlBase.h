// One thing over the drawing that modules have made (CZrUiControlContainer.h): where it stands, its frame
// with a grip and a close box, which comes while the pointer is there, and what the pointer does to it.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "imaging/image.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"
#include "transients/transient_calls.h"
#include "transients/ZrTransient.h"

class CZrUiControlContainer;
class CZrUiControlFiler;

class CZrUiCtrlBase : public ZrTransient
{
    ZR_RX_MEMBERS(CZrUiCtrlBase)

public:
    enum Style : unsigned { HasFrame = 1, GripBelow = 2, IsBare = 4, IsVertical = 0x10000 }; // bits
    enum class PositionedBy { WorldPoint = 1, WindowPixel = 2 };                             // y down
    enum Alignment : unsigned {
        Left = 0,
        Centre = 1,
        Right = 2,
        Top = 0,
        Middle = 0x10000,
        Bottom = 0x20000
    };

    unsigned getControlStyle() const { return m_style; }
    virtual void setControlStyle(unsigned style);
    bool isShown() const { return m_isShown; }
    void showControl(bool isShown);

    const ZrGePoint3d& position() const { return m_position; }
    void setPosition(const ZrGePoint3d& position, PositionedBy mode);
    bool
    setBasePointAlignment(unsigned alignment); // which of its points stands there; false: there is no such
    void setPositionOffset(const ZrPoint<int>& pixels);
    virtual ZrSize<int> size() const = 0;

    unsigned long long getControlData() const { return m_data; } // the owner's
    void setControlData(unsigned long long data) { m_data = data; }

    // Its style and what the owner keeps with it, not its place. False: that is no such control, and it stays
    // as it is.
    virtual void streamOut(CZrUiControlFiler& filer) const;
    virtual bool streamIn(CZrUiControlFiler& filer);

protected:
    struct Part {
        long long marker;    // tells it from others under the pointer; 0: it does nothing
        ZrPoint<int> corner; // upper left, from that of the control; y down
        Imvel::Image image;
    };
    static constexpr long long grip = 1, closeBox = 2, firstOwn = 16; // markers

    CZrUiCtrlBase() = default;
    virtual std::vector<Part> parts() const = 0;
    virtual void pointerIsOver(long long /*part*/) {} // 0: it has left
    virtual void clicked(long long /*part*/) {}
    virtual void rightClicked(long long /*part*/) {}
    virtual bool keyPressed(unsigned /*key*/) { return false; }

    bool hasPointer() const { return m_hasPointer; }
    void changed(); // it is drawn anew
    CZrUiControlContainer& container() const { return *m_container; }

private:
    friend class CZrUiControlContainer;
    friend class ControlInput;

    void subViewportDraw(ZrGiViewportDraw* draw) override;
    void addFrame(std::vector<Part>& parts) const;
    ZrPoint<int> corner() const; // upper left, in pixels of the window; y down
    ZrPoint<int> alignedBy() const;
    bool takes(long long part, unsigned message, unsigned long long key, const ZrPoint<int>& pointer);
    void enter(bool isOver);
    void moveTo(const ZrPoint<int>& corner);

    CZrUiControlContainer* m_container = nullptr;
    ZrString m_layout; // where it was made
    ZrTransientReplacer m_place{ZrTransientReplacer::kFollows};
    unsigned m_style = HasFrame, m_alignment = 0;
    bool m_isShown = true, m_hasPointer = false, m_isDragged = false;
    PositionedBy m_mode = PositionedBy::WorldPoint;
    ZrGePoint3d m_position;
    ZrPoint<int> m_offset{}, m_grabbed{};
    unsigned long long m_data = 0;
};

// A filled box that marks a place. Clicks go through it.
class CZrUiCtrlLabel : public CZrUiCtrlBase
{
public:
    CZrUiCtrlLabel();
    ZrSize<int> size() const override { return m_size; }

protected:
    std::vector<Part> parts() const override;
    void pointerIsOver(long long part) override;

private:
    ZrSize<int> m_size{64, 16};
};
