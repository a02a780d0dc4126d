// The texts of the program.
#include "application/application_state.h"
#include "application/message_names.h"
#include "application/messages.h"

namespace
{
// The text that stands for all: without it the file is missing, or it is another program's.
bool holdsOurTexts(const ZrRxResourceInstance& resources)
{
    ZrString text;
    return resources.tryLoadString(Message::ApplicationFailed, text);
}

ZrString resourceFile(const ZrApInitParams* parameters)
{
    const ZrString name = parameters ? parameters->getApplicationName() : L"";
    return (name.empty() ? ZrString(L"zorv") : name) + L"res.dll";
}
} // namespace

bool ZrApAppImp::loadResource(const ZrApInitParams* parameters)
{
    auto resources = std::make_unique<ZrRxResourceInstance>(resourceFile(parameters));
    if (!holdsOurTexts(*resources))
        return false;
    resources->setAsGlobalResource();
    m_state->resources = std::move(resources);
    return true;
}

void ZrApAppImp::unloadResource()
{
    ZrRxResourceInstance().setAsGlobalResource();
    m_state->resources.reset();
}

ZrRxResourceInstance* ZrApAppImp::getResourceInstance() const
{
    return m_state->resources ? m_state->resources.get() : &m_state->noResources;
}

ZrRxResourceInstance* zredGetCoreResourceInstance()
{
    return ZrApAppImp::theApp()->getResourceInstance();
}

ZrString rcCoreMsg(unsigned id, const wchar_t* fallback)
{
    ZrString text;
    return text.loadString(*zredGetCoreResourceInstance(), id) ? text : ZrString(fallback);
}

ZrString rcCoreMsgId(unsigned id)
{
    return ZrString::format(L"zrcore%d", id);
}

ZrString rcCoreOptions(unsigned question)
{
    constexpr unsigned options = 1'000'000'000; // as tools/messages numbers them
    return rcCoreMsg(options + question);
}
