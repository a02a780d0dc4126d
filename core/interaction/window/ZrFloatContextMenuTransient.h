// A small picture at a place of the drawing that opens a menu while the pointer rests on it, for modules.
//
//     class Choices : public ZrFloatContextMenu { … };
//     Choices choices;
//     ZrFloatContextMenuTransient button(&choices);
//     button.setWCSPosition(place);
//     AddTransient(&button, kTransientTopmost);
#pragma once

#include "imaging/image.h"
#include "runtime/ZrPoint.h"
#include "transients/ZrTransient.h"

class ZrFloatContextMenu
{
public:
    virtual ~ZrFloatContextMenu() = default;
    virtual void show(const ZrPoint<int>& corner) = 0; // the upper left one, on the screen
    virtual void hide() = 0;
    virtual Imvel::Image createImage() = 0; // of the button
};

class ZrFloatContextMenuTransient : public ZrTransient
{
    ZR_RX_MEMBERS(ZrFloatContextMenuTransient)

public:
    explicit ZrFloatContextMenuTransient(ZrFloatContextMenu* menu = nullptr); // not owned
    ~ZrFloatContextMenuTransient() override;

    void setWCSPosition(const ZrGePoint3d& position); // an open menu closes when that is another place
    const Imvel::Image& image() const { return m_image; }

    // What the pointer does on the picture. True: nobody else gets it.
    bool handleDeviceInput(unsigned message);

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    ZrFloatContextMenu* const m_menu;
    const Imvel::Image m_image;
    ZrGePoint3d m_position;
    bool m_isOpen = false;

    void open(bool isOpen);
};
