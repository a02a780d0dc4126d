/*
 * Keeps the controls that stand in the drawing of one document, and tells them when something
 * around them changes. An inner listener hears the editor and one system variable, and passes a
 * change of view, layout or transparency on to the controls. Commands that rearrange the viewports
 * raise a flag until a command ends, and that flag is where the question whether to hide
 * everything starts.
 */
#include "canvascontrols/CZrUiControlContainer.h"

#include <string_view>
#include <utility>

#include "documents/CContextSwitch.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/registry.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/system_variables.h"

// What moves them while they stand still in the drawing.
class CZrUiControlContainer::Events : public ZrEditorReactor
{
public:
    explicit Events(CZrUiControlContainer& container) : m_container(container)
    {
        zr::registered<ZrEditor>(L"ZrEditor")->addReactor(this);
        transparency()->addReactor(&m_transparency);
    }
    ~Events() override
    {
        // Taken off here, before the member that listens is destroyed.
        transparency()->removeReactor(&m_transparency);
        hearEditorNoMore(this);
    }

    void viewChanged() override { follow(); }
    void dwgViewResized(long long) override { follow(); }
    void layoutSwitched(const wchar_t*) override { follow(); }

    void commandWillStart(const wchar_t* name) override
    {
        if (changesViewports(name))
            makeWay(true);
    }
    // The end of other commands arrives here as well; makeWay then finds the flag unchanged and
    // does nothing.
    void commandEnded(const wchar_t*) override { makeWay(false); }
    void commandCancelled(const wchar_t*) override { makeWay(false); }
    void commandFailed(const wchar_t*) override { makeWay(false); }

private:
    class Transparency : public ZrRxVariableReactor
    {
    public:
        explicit Transparency(Events& events) : m_events(events) {}
        void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) override { m_events.follow(); }

    private:
        Events& m_events;
    };
    static ZrRxVariable* transparency()
    {
        return ZrRxVariablesDictionary::get()->getVariable(L"CBARTRANSPARENCY");
    }
    static bool changesViewports(std::wstring_view name)
    {
        constexpr std::wstring_view names[] = {L"3DORBIT", L"3DORBITCTR", L"BEDIT", L"BCLOSE",
                                               L"VPORTS",  L"VIEWPORTS",  L"VPMAX", L"VPMIN"};
        // One sign in front is dropped, so "-VPORTS" counts as "VPORTS". The rest must match a
        // whole name.
        if (name.starts_with(L'-') || name.starts_with(L'+'))
            name.remove_prefix(1);
        return std::ranges::count(names, name) > 0;
    }
    void makeWay(bool isInTheWay)
    {
        if (std::exchange(m_container.m_isInTheWay, isInTheWay) != isInTheWay)
            follow();
    }
    void follow()
    {
        // Each container listens to the same editor, so only that of the current document acts.
        if (zrDocManagerPtr()->curDocument() == m_container.m_document)
            m_container.commitControlChanges();
    }
    CZrUiControlContainer& m_container;
    Transparency m_transparency{*this};
};

std::unique_ptr<CZrUiControlContainer> CZrUiControlContainer::CreateControlContainer(ZrApDocument* document)
{
    // Without a document the caller gets a null pointer.
    return std::unique_ptr<CZrUiControlContainer>(document ? new CZrUiControlContainer(document) : nullptr);
}

CZrUiControlContainer::CZrUiControlContainer(ZrApDocument* document)
    : m_document(document), m_events(std::make_unique<Events>(*this))
{
}

// Defined here because Events must be complete where its unique_ptr deletes it.
CZrUiControlContainer::~CZrUiControlContainer() = default;

template <class Control> Control& CZrUiControlContainer::add(bool isShown)
{
    // CTAB is read below and has to be the value of this document, whichever one is current.
    const CContextSwitch current(m_document);
    auto control = std::make_unique<Control>();
    // Taken before the move empties the pointer. The control itself stays where it is on the heap,
    // so the reference remains valid as the list grows.
    Control& added = *control;
    added.m_container = this;
    added.m_layout = getSysVarString(L"CTAB");
    added.m_place.setPlace(kTransientTopmost, TransientOrder::Usual);
    m_controls.push_back(std::move(control));
    // Comes last, when container, layout and place are set.
    added.showControl(isShown);
    return added;
}

CZrUiCtrlToolbar& CZrUiControlContainer::createToolbar(bool isShown)
{
    return add<CZrUiCtrlToolbar>(isShown);
}

CZrUiCtrlLabel& CZrUiControlContainer::createLabel(bool isShown)
{
    return add<CZrUiCtrlLabel>(isShown);
}

bool CZrUiControlContainer::hidesAll() const
{
    bool isHidden = m_isInTheWay;
    // Reactors get the flag preset, and their answer comes back in the same variable.
    tell(&CZrUiControlReactor::suppressControlDisplay, isHidden);
    return isHidden;
}

void CZrUiControlContainer::commitControlChanges()
{
    for (const auto& each : m_controls)
        each->changed();
}
