// The side of whoever plots: he says how far the plot is, and tells those who watch it.
#pragma once

#include <functional>
#include <memory>

#include "drawcontext/ZrApPlotReactor.h"

class ZrApPlotReactorInfoImp final : public ZrApPlotEntityReactorInfo
{
public:
    ZrApPlotReactorInfoImp();

    void setContext(PlotContext context) { m_context = context; }
    void setStatus(PlotStatus status) { m_status = status; }
    void setNames(const ZrString& drawing, const ZrString& file);
    void setLayout(const PlottedLayout& layout); // the first sheet follows
    void setSheet(const PlottedSheet& sheet);
    bool isCancelled() const { return m_isCancelled; }

    bool hasEntityReactors() const { return !m_entityReactors.isEmpty(); }
    // False: it isn't to be drawn. One object is told at a time: the next one ends it.
    bool beginEntity(const ZrDbEntity& entity, ZrDbObjectId layer);
    void endEntity();
    void beginSubEntity(ZrGiDrawable* drawable, long long marker);
    void beginSubEntity(int layer);

    template <class Reactor, class Info> void tell(void (Reactor::*notice)(Info*))
    {
        forEach([&](Reactor* each) { (each->*notice)(this); });
    }
    template <class Reactor, class Info> void tellEnd(void (Reactor::*notice)(Info*))
    {
        forEach([&](Reactor* each) {
            try {
                (each->*notice)(this);
            } catch (...) { // of a module; scopes can't pass it on, and the others have to hear it
            }
        });
    }

private:
    static void forEach(const std::function<void(ZrApPlotReactor*)>& visit); // they may leave meanwhile
    void forEach(const std::function<void(ZrApPlotLayoutReactor*)>& visit) { m_layoutReactors.notify(visit); }
    void forEach(const std::function<void(ZrApPlotEntityReactor*)>& visit) { m_entityReactors.notify(visit); }

    bool m_hasTold = false; // of the entity
};

std::unique_ptr<ZrApPlotReactorInfoImp> createPlotReactorInfo();
