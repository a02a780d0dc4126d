#include "canvascontrols/CZrUiControlContainer.h"

#include "documents/CContextSwitch.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/registry.h"
#include "variables/system_variables.h"

// What moves them while they stand still in the drawing.
class CZrUiControlContainer::Events : public ZrEditorReactor
{
public:
    explicit Events(CZrUiControlContainer& container) : m_container(container)
    {
        zr::registered<ZrEditor>(L"ZrEditor")->addReactor(this);
    }
    ~Events() override
    {
        if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
            editor->removeReactor(this);
    }

    void viewChanged() override { follow(); }
    void dwgViewResized(long long) override { follow(); }
    void layoutSwitched(const wchar_t*) override { follow(); }

private:
    void follow()
    {
        if (zrDocManagerPtr()->curDocument() == m_container.m_document)
            m_container.commitControlChanges();
    }
    CZrUiControlContainer& m_container;
};

std::unique_ptr<CZrUiControlContainer> CZrUiControlContainer::CreateControlContainer(ZrApDocument* document)
{
    return std::unique_ptr<CZrUiControlContainer>(document ? new CZrUiControlContainer(document) : nullptr);
}

CZrUiControlContainer::CZrUiControlContainer(ZrApDocument* document)
    : m_document(document), m_events(std::make_unique<Events>(*this))
{
}

CZrUiControlContainer::~CZrUiControlContainer() = default;

template <class Control> Control& CZrUiControlContainer::add(bool isShown)
{
    const CContextSwitch current(m_document);
    auto control = std::make_unique<Control>();
    Control& added = *control;
    added.m_container = this;
    added.m_layout = getSysVarString(L"CTAB");
    added.m_place.setPlace(kTransientTopmost, TransientOrder::Usual);
    m_controls.push_back(std::move(control));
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

void CZrUiControlContainer::deleteControl(CZrUiCtrlBase& control)
{
    std::erase_if(m_controls, [&](const auto& each) { return each.get() == &control; });
}

void CZrUiControlContainer::commitControlChanges()
{
    for (const auto& each : m_controls)
        each->changed();
}
