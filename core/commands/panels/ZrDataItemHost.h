// What panels need of the core: answers by subject, and word when what they show may have changed.
#pragma once

#include "base/listeners.h"
#include "panels/providers.h"

class ZrDbIdMapping;

// For panels. Whoever leaves while a notice goes round isn't called any more.
class ZrDiHostReactor
{
public:
    virtual ~ZrDiHostReactor() = default;

    // Anything may have changed: the program has nothing else to do, or, forced, somebody has changed
    // something that no other notice tells.
    virtual void update(bool /*force*/) {}

    virtual void documentToBeDestroyed(ZrApDocument*) {}
    virtual void documentDestroyed(const wchar_t* /*fileName*/) {}
    virtual void documentActivated(ZrApDocument*) {}
    virtual void sysVarChanged(const wchar_t* /*name*/, bool /*success*/) {}
    virtual void beginQuit() {}
    virtual void quitWillStart() {}
    virtual void pickfirstModified() {}
    virtual void viewChanged() {}
    virtual void endDeepClone(ZrDbIdMapping&) {}
    virtual void commandEnded(const wchar_t* /*name*/) {}
    virtual void currentUcsChanged() {}
    virtual void plotStyleTableChanged(const wchar_t* /*table*/, ZrDbObjectId /*layout*/) {} // of that in use
    virtual void layoutToBeSwitched(const wchar_t* /*from*/, const wchar_t* /*to*/) {}
    virtual void layoutSwitched(const wchar_t* /*name*/) {}
    virtual void previewWillStart(const ZrApDocument*) {}
    virtual void previewEnded(const ZrApDocument*) {}
};

class ZrDataItemHost
{
public:
    static ZrDataItemHost* GetDataItemHost(); // null before the editor starts and after it has ended

    ZrDataItemHost();
    ~ZrDataItemHost();
    ZrDataItemHost(const ZrDataItemHost&) = delete;

    void addReactor(ZrDiHostReactor* reactor);
    void removeReactor(ZrDiHostReactor* reactor);
    void tell(const std::function<void(ZrDiHostReactor&)>& notice); // all of them

    const ZrDataItemDocumentHost& getDocumentHost() const { return m_documents; }
    const ZrDataItemCommandHost& getCommandHost() const { return m_commands; }
    const ZrDataItemViewportHost& getViewportHost() const { return m_viewport; }
    const ZrDataItemVisualStyleHost& getVisualStyleHost() const { return m_visualStyles; }
    const ZrDataItemSelectionHost& getSelectionHost() const { return m_selection; }
    const ZrDataItemRegenHost& getRegenHost() const { return m_regeneration; }
    const ZrDataItemUcsHost& getUcsHost() const { return m_ucs; }
    const ZrDataItemLayerHost& getLayerHost() const { return m_layers; }
    const ZrDataItemPlotHost& getPlotHost() const { return m_plots; }
    const ZrDataItemFormatterHost& getFormatterHost() const { return m_texts; }
    const ZrDataItemScaleListHost& getScaleListHost() const { return m_scales; }
    const ZrDataItemSelectGroupHost& getSelectGroupHost() const { return m_groups; }
    const ZrDataItemExternalReferenceHost& getExternalReferenceHost() const { return m_references; }

private:
    struct Ears; // hear what the editor tells

    ListenerList<ZrDiHostReactor*> m_reactors;
    std::unique_ptr<Ears> m_ears;

    ZrDataItemDocumentHost m_documents;
    ZrDataItemCommandHost m_commands;
    ZrDataItemViewportHost m_viewport;
    ZrDataItemVisualStyleHost m_visualStyles;
    ZrDataItemSelectionHost m_selection;
    ZrDataItemRegenHost m_regeneration;
    ZrDataItemUcsHost m_ucs;
    ZrDataItemLayerHost m_layers;
    ZrDataItemPlotHost m_plots;
    ZrDataItemFormatterHost m_texts;
    ZrDataItemScaleListHost m_scales;
    ZrDataItemSelectGroupHost m_groups;
    ZrDataItemExternalReferenceHost m_references;
};

void zredUpdateDataItems(bool force); // panels ask for everything anew; nothing without them
