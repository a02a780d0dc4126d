// LAYER: makes layers and changes how their objects look. COLOR and LWEIGHT say it for new objects.
#pragma once

#include "registry/ZrEdCommandReactor.h"

struct LayerCmdInfo {
    enum Option {
        List = 1,
        ColourAlone,
        SetAlone, // a layer that is off stays off
        MoreDescription,
        Filter,
        Delete,
        NewLike,
        Make,
        Set,
        New,
        Rename,
        On,
        Off,
        Colour,
        Linetype,
        Lineweight,
        Transparency,
        Material,
        Plot,
        PlotStyle,
        Freeze,
        Thaw,
        Lock,
        Unlock,
        State,
        Description,
        Reconcile,
        ResetOverrides
    };

    ZrString layers; // as they were typed; empty where none were asked for
    bool showsUsage = false;
    int keyword = 0; // its place among the options
    Option option = List;
};

// Sent after each option of -LAYER, also when its questions were cancelled.
class LayerCmdEvent : public ZrEdCommandKeywordEventArgs
{
    ZR_RX_MEMBERS(LayerCmdEvent)

public:
    explicit LayerCmdEvent(LayerCmdInfo info) : ZrEdCommandKeywordEventArgs(L""), m_info(std::move(info)) {}
    const LayerCmdInfo& info() const { return m_info; }

private:
    LayerCmdInfo m_info;
};

void ccLAYER();
void cchLAYER();
void ccCOLOR();
void cchCOLOR();
void ccLWEIGHT();
void cchLWEIGHT();
// The dialog for widths of lines. 1: there is none, so the user is asked on the command line.
int lineweightsettings(bool invokedFromOptions);
