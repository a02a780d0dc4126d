// Scopes: those who watch a plot hear that something begins, and at the end of the scope that it has ended.
// What they throw at the beginning goes on to the caller. At the end nothing does.
#pragma once

#include "drawcontext/ZrApPlotReactorInfoImp.h"

template <auto begins, auto ends> class ZrApPlotNotifier
{
public:
    explicit ZrApPlotNotifier(ZrApPlotReactorInfoImp& info) : m_info(info) { m_info.tell(begins); }
    ~ZrApPlotNotifier() { m_info.tellEnd(ends); }
    ZrApPlotNotifier(const ZrApPlotNotifier&) = delete;
    ZrApPlotNotifier& operator=(const ZrApPlotNotifier&) = delete;

private:
    ZrApPlotReactorInfoImp& m_info;
};

using ZrApPlotLayoutNotifier =
    ZrApPlotNotifier<&ZrApPlotLayoutReactor::onLayoutBegin, &ZrApPlotLayoutReactor::onLayoutEnd>;
using ZrApPlotLayoutSheetNotifier =
    ZrApPlotNotifier<&ZrApPlotLayoutReactor::onSheetBegin, &ZrApPlotLayoutReactor::onSheetEnd>;
class ZrApPlotViewportNotifier
    : public ZrApPlotNotifier<&ZrApPlotEntityReactor::onViewportBegin, &ZrApPlotEntityReactor::onViewportEnd>
{
    using ZrApPlotNotifier::ZrApPlotNotifier;
};

// For modules that plot in a way of their own.
class ZrApPlotPreviewNotifier // a preview that was broken off is no plot that failed
{
public:
    explicit ZrApPlotPreviewNotifier(ZrApPlotReactorInfoImp& info) : m_end{info}, m_told(info) {}

private:
    struct End {
        ZrApPlotReactorInfoImp& info;
        ~End() { info.setStatus(ZrApPlotReactorInfo::kNormal); }
    };
    const End m_end; // goes last
    const ZrApPlotNotifier<&ZrApPlotReactor::onPreviewBegin, &ZrApPlotReactor::onPreviewEnd> m_told;
};
using ZrApPlotCLINotifier =
    ZrApPlotNotifier<&ZrApPlotReactor::onCLIPlotBegin, &ZrApPlotReactor::onCLIPlotEnd>;
using ZrApPlotGUINotifier =
    ZrApPlotNotifier<&ZrApPlotReactor::onGUIPlotBegin, &ZrApPlotReactor::onGUIPlotEnd>;
using ZrApPlotActiveXNotifier =
    ZrApPlotNotifier<&ZrApPlotReactor::onActiveXPlotBegin, &ZrApPlotReactor::onActiveXPlotEnd>;
using ZrApPlotExternalNotifier =
    ZrApPlotNotifier<&ZrApPlotReactor::onExternalPlotBegin, &ZrApPlotReactor::onExternalPlotEnd>;
