// Message texts by number. Cheap to copy; each text is read once and shared afterwards.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

#include <vector>

class ZrRxTextFile;

class ZrRxResourceInstance
{
public:
    constexpr ZrRxResourceInstance() = default; // has no texts
    // The file that bears the module's name: "zorvres.dll" means share/zorv/zorvres.texts.
    explicit ZrRxResourceInstance(const wchar_t* moduleName);

    bool isLoaded() const { return m_file != nullptr; }
    bool tryLoadString(unsigned number, ZrString& text) const;  // unchanged when missing
    bool tryLoadText(const wchar_t* key, ZrString& text) const; // texts of dialogs: "ZrCore.DeleteKey.main"

    std::vector<ZrString> keysWith(const wchar_t* beginning) const; // of such texts, sorted

    // The one that counts where nobody names one; it follows the current drawing.
    static ZrRxResourceInstance globalResource();
    void setAsGlobalResource() const;

private:
    const ZrRxTextFile* m_file = nullptr;
};

namespace Quenlark::Zorvexa::PAL
{
using ZrRxResourceInstanceImp = ::ZrRxResourceInstance;
}

// What a command pushed while it runs.
class ZrRxResourceStack
{
public:
    void push(const ZrRxResourceInstance& resources) { m_instances.append(resources); }
    void pop();
    ZrRxResourceInstance top() const; // without texts when empty
    bool isEmpty() const { return m_instances.isEmpty(); }

private:
    ZrArray<ZrRxResourceInstance> m_instances;
};

// The same files as handles.
namespace ZrUtResource
{
void* loadDll(const wchar_t* name, int = 0, int = 0); // null when missing
bool freeDll(void* handle);
} // namespace ZrUtResource
