/*
 * Looks up texts for a module: an instance points to the module's ZrRxTextFile or to nothing, and
 * then its lookups find nothing. A copy of one instance serves as the global one.
 */
#include "runtime/ZrRxResourceInstance.h"

#include "runtime/resources/text_file.h"

namespace
{

constinit ZrRxResourceInstance global;

} // namespace

ZrRxResourceInstance::ZrRxResourceInstance(const wchar_t* moduleName) : m_file(ZrRxTextFile::find(moduleName))
{
}

bool ZrRxResourceInstance::tryLoadString(unsigned number, ZrString& text) const
{
    return m_file && m_file->load(number, text);
}

bool ZrRxResourceInstance::tryLoadText(const wchar_t* key, ZrString& text) const
{
    return m_file && m_file->load(key, text);
}

std::vector<ZrString> ZrRxResourceInstance::keysWith(const wchar_t* beginning) const
{
    return m_file ? m_file->keysWith(beginning) : std::vector<ZrString>();
}

ZrRxResourceInstance ZrRxResourceInstance::globalResource()
{
    return global;
}

void ZrRxResourceInstance::setAsGlobalResource() const
{
    global = *this;
}

void ZrRxResourceStack::pop()
{
    if (!m_instances.isEmpty())
        m_instances.removeLast();
}

// Without a pushed instance this answers an empty one, not the global one.
ZrRxResourceInstance ZrRxResourceStack::top() const
{
    return m_instances.isEmpty() ? ZrRxResourceInstance() : m_instances.last();
}

void* ZrUtResource::loadDll(const wchar_t* name, int, int)
{
    return const_cast<ZrRxTextFile*>(ZrRxTextFile::find(name)); // files stay, so the handle needs no count
}

// Nothing is unloaded; the answer says only whether loadDll had found a file.
bool ZrUtResource::freeDll(void* handle)
{
    return handle != nullptr;
}

ZrString::ZrString(const ZrRxResourceInstance& resources, unsigned number)
{
    loadString(resources, number);
}

// A number without a text answers false and leaves the string as it was, so the constructor above
// then gives an empty one.
bool ZrString::loadString(const ZrRxResourceInstance& resources, unsigned number)
{
    return resources.tryLoadString(number, *this);
}
