// The simplest way for a command to show something of its own: override one of the draw functions, then show,
// redraw and hide it.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "gi/ZrGiTransientManager.h"
#include "transients/ZrTransient.h"

class ZrTmTransientImp;

class ZrTmTransient : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrTmTransient)

public:
    ZrTmTransient();
    explicit ZrTmTransient(std::unique_ptr<ZrTmTransientImp> imp);
    ~ZrTmTransient() override; // takes it off

    // In the current document. False: it was not, or already, in that state, or no viewport can show it.
    virtual bool show();
    virtual bool hide();
    virtual bool redraw(bool updateDisplay);

    virtual unsigned setAttributes(ZrGiDrawableTraits*) { return 0; }
    virtual bool worldDraw(ZrGiWorldDraw*) { return false; }
    virtual void viewportDraw(ZrGiViewportDraw*) {}
    virtual ZrGiTransientDrawingMode drawingMode() const { return kTransientIn3d; }
    virtual int subDrawingMode() const { return 0; }
    virtual std::vector<int> viewportNumbers() const { return {}; } // none: all

    void enable(bool on); // else it is out of sight, and hears nothing
    bool isEnabled() const;
    ZrTmTransientImp* drawable() const { return m_imp.get(); }

private:
    std::unique_ptr<ZrTmTransientImp> m_imp;
};

// Of a given document; null: the current one.
bool showTransient(ZrTmTransient* transient, ZrApDocument* document);
bool hideTransient(ZrTmTransient* transient, ZrApDocument* document);

// What the display is given in place of it.
class ZrTmTransientImp : public ZrTransient
{
    ZR_RX_MEMBERS(ZrTmTransientImp)

public:
    bool show(const ZrApDocument* document);
    bool hide(const ZrApDocument* document);
    bool redraw(bool updateDisplay, int viewport);
    // One that is shown, in one more viewport of the current document or one less.
    bool addToViewport(int viewport);
    bool eraseFromViewport(int viewport);

protected:
    virtual bool showInPaperspace() const { return true; } // on the sheet itself

    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    friend class ZrTmTransient;
    ZrTmTransient* m_owner = nullptr;
    bool m_isShown = false;
    std::vector<int> m_viewports; // none: all

    bool mayBeIn(int viewport) const;
};
