// Handles and the like that objects show while they are selected. Parts of them can be selected too, by a
// window that the user draws while no command runs.
#pragma once

#include <vector>

#include "database/ZrDbObjectReactor.h"
#include "runtime/ZrArray.h"
#include "transients/ZrTmTransient.h"

class ZrApDocument;
class ZrDocGlobals;

class ZrTmTool : public ZrTmTransient
{
    ZR_RX_MEMBERS(ZrTmTool)

public:
    using Markers = std::vector<long long>; // with which its parts are drawn

    ~ZrTmTool() override;

    // In the current document. False: it serves no object, or nothing changes.
    bool show() override;
    bool hide() override;

    virtual ZrArray<ZrDbObjectId> entities() const { return {}; } // that it serves

    const Markers& getSelection() const { return m_selection; }
    void setSelection(Markers markers) { m_selection = std::move(markers); } // silently
    void clearSelection() { m_selection.clear(); }

    // What the user has drawn a window around; `result` is what gets selected. False: all stays as it is.
    virtual bool onSelectionChanging(const Markers& wanted, Markers& result);
    virtual void onSelectionChanged() { redraw(true); }
    virtual bool onEntityModified(const ZrDbEntity*) { return true; } // true: it looks different now
    virtual void onShow() {}
    virtual void onHide() {}

private:
    Markers m_selection;
};

// The tools that one document shows. They go with the last of their objects.
class ZrTmManager : public ZrDbEntityReactor
{
public:
    explicit ZrTmManager(ZrDocGlobals& globals);
    ~ZrTmManager() override;
    static ZrTmManager* GetInstance(); // of the current document; null without one

    bool add(ZrTmTool* tool);
    bool erase(ZrTmTool* tool);

    // Between two corners in display coordinates. True: a tool has taken it, and no object is selected.
    bool doWindowOrCrossing(const ZrGePoint2d& from, const ZrGePoint2d& to);
    void clearAllSelection();
    void eraseAll();

    void modified(const ZrDbObject* object) override;
    void erased(const ZrDbObject* object, bool isErasing) override;

private:
    struct Service {
        ZrDbObjectId entity;
        ZrTmTool* tool;
    };
    ZrApDocument* const m_document;
    std::vector<ZrTmTool*> m_shown;
    std::vector<Service> m_services;

    template <class Test> void endServices(Test test);
};
