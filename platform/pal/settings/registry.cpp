/*
 * Offers the settings tree in the calling form of the Windows registry functions. A handle stands
 * for a path and a right to write, not for a node in the tree; openKey turns it back into that
 * pair, SettingsTree does the work, and giveData and giveName copy answers into the caller's
 * buffers. The table of handles and the tree have separate locks, so two calls in a row may see
 * different states of the settings.
 */
#include "pal/registry.h"

#include "pal/settings/expansion.h"
#include "pal/settings/tree.h"

#include <algorithm>
#include <cstring>
#include <utility>

using zr::Half;
using zr::KeyPath;
using zr::SettingsTree;
using zr::SettingsValue;
using namespace zr::Registry;

namespace
{
struct OpenKey {
    KeyPath path;
    // What the handle allows. The tree may still refuse.
    bool writing;
};

// Which handles are open: a closed one answers 6 and never reaches freed memory.
class OpenKeys
{
public:
    static OpenKeys& get()
    {
        // Never destroyed, so static objects can still close their keys after main.
        static OpenKeys& keys = *new OpenKeys;
        return keys;
    }

    void* add(OpenKey key)
    {
        const std::lock_guard lock(m_mutex);
        // Counts up instead of reusing numbers, so a closed handle doesn't come to mean a key
        // opened later. The first one is 0x1001.
        void* handle = reinterpret_cast<void*>(++m_last);
        m_keys.emplace(handle, std::move(key));
        return handle;
    }

    std::optional<OpenKey> find(void* handle)
    {
        const std::lock_guard lock(m_mutex);
        const auto found = m_keys.find(handle);
        // A copy, so the caller can go on using it after the lock ends, even if another thread
        // closes the handle.
        return found == m_keys.end() ? std::nullopt : std::optional(found->second);
    }

    bool remove(void* handle)
    {
        const std::lock_guard lock(m_mutex);
        return m_keys.erase(handle) > 0;
    }

private:
    std::mutex m_mutex;
    std::map<void*, OpenKey> m_keys;
    std::uintptr_t m_last = 0x1000;
};

// The roots are numbers, which some callers widen with their sign.
std::optional<OpenKey> rootKey(void* handle)
{
    // Narrowing to 32 bits drops the widened sign: 0xFFFFFFFF80000001 and 0x80000001 reach the
    // same case.
    switch (static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(handle))) {
    case ClassesRoot: return OpenKey{{Half::User, L"Classes"}, true};
    case UserRoot: return OpenKey{{Half::User, L""}, true};
    // Marked as writing, yet SettingsTree::change refuses this half, so making a new key here ends
    // in Refused while an existing one opens.
    case MachineRoot: return OpenKey{{Half::Machine, L""}, true};
    case UsersRoot: return OpenKey{{Half::User, L"Users"}, false};
    default: return {};
    }
}

std::optional<OpenKey> openKey(void* handle)
{
    if (const auto root = rootKey(handle))
        return root;
    return OpenKeys::get().find(handle);
}

// One of the three bits is enough: access 6 allows writing, access 1 doesn't.
bool mayWrite(unsigned int access)
{
    constexpr unsigned int SetValue = 2;
    constexpr unsigned int CreateSubKey = 4;
    constexpr unsigned int All = 0x10000000;
    return access & (SetValue | CreateSubKey | All);
}

// Copies what fits and tells the size; asking for the size alone is fine.
int giveData(const SettingsValue& value, unsigned int* type, void* data, unsigned int* size)
{
    if (type)
        *type = value.type;
    if (!size)
        return data ? BadArgument : Done;
    // The full size goes out before the check, so a caller with too little room learns what to
    // bring: room 4 for 8 bytes gives TooSmall and *size 8.
    const unsigned int room = std::exchange(*size, static_cast<unsigned int>(value.data.size()));
    if (!data)
        return Done;
    if (room < value.data.size())
        return TooSmall;
    std::memcpy(data, value.data.data(), value.data.size());
    return Done;
}

int giveName(const std::wstring& text, wchar_t* name, unsigned int* length)
{
    if (!name || !length)
        return BadArgument;
    const unsigned int room = std::exchange(*length, static_cast<unsigned int>(text.size()));
    // The end needs a place as well: "Path" wants room for 5, while the length told is 4, also
    // after TooSmall. Callers who try again must add one.
    if (room <= text.size())
        return TooSmall;
    std::copy_n(text.c_str(), text.size() + 1, name);
    return Done;
}

int giveValue(void* handle, unsigned int index, wchar_t* name, unsigned int* length, unsigned int* type,
              unsigned char* data, unsigned int* size, SettingsValue (*change)(SettingsValue))
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    // A fresh copy for each call, ordered by folded name. Adding or removing values between calls
    // shifts the indexes, so a loop that deletes while counting up skips some.
    const auto values = SettingsTree::get().values(key->path);
    if (index >= values.size())
        return NoMore;
    // Changed before anything is measured, so the size told is that of the text the caller gets.
    const SettingsValue value = change(values[index]);
    // The name goes first; if it doesn't fit, type and size are left as they were.
    const int result = giveName(value.name, name, length);
    return result == Done ? giveData(value, type, data, size) : result;
}

SettingsValue expanded(SettingsValue value)
{
    if (value.type != ExpandableText)
        return value;
    const ZrString text = zr::expandStoredText(value.text());
    // The result has type Text, which tells the caller that nothing is left to expand.
    return SettingsValue::ofText(value.name.c_str(), {text.c_str(), text.size()});
}

// Gives 0 when there are no items.
unsigned int longest(const auto& items, auto length)
{
    std::size_t most = 0;
    for (const auto& item : items)
        most = std::max<std::size_t>(most, length(item));
    return static_cast<unsigned int>(most);
}

void tell(unsigned int* place, std::size_t number)
{
    if (place)
        *place = static_cast<unsigned int>(number);
}
} // namespace

void* zr::Registry::root(std::uint32_t number)
{
    return reinterpret_cast<void*>(static_cast<std::uintptr_t>(number));
}

// The new handle keeps the path alone, so it stays open when the key is removed later, and lookups
// through it then find nothing. A null or empty name opens the parent's own key again, with the
// access asked for here.
int zrRegOpenKeyEx(void* key, const wchar_t* name, unsigned int, unsigned int access, void** opened, int)
{
    if (!opened)
        return BadArgument;
    *opened = nullptr;
    const auto parent = openKey(key);
    if (!parent)
        return BadHandle;
    const KeyPath path = parent->path.below(name);
    if (!SettingsTree::get().exists(path))
        return Missing;
    *opened = OpenKeys::get().add({path, mayWrite(access)});
    return Done;
}

int zrRegCreateKeyEx(void* key, const wchar_t* name, unsigned int, const wchar_t*, unsigned int,
                     unsigned int access, const void*, void** opened, unsigned int* disposition, int)
{
    constexpr unsigned int Created = 1;
    constexpr unsigned int Opened = 2;
    if (!opened)
        return BadArgument;
    *opened = nullptr;
    const auto parent = openKey(key);
    if (!parent)
        return BadHandle;
    const KeyPath path = parent->path.below(name);
    // A handle for reading still leads to keys that exist; the right to write is needed just for
    // making one.
    if (!parent->writing && !SettingsTree::get().exists(path))
        return Refused;
    bool isNew = false;
    // Done is zero, so another result leaves here with *opened still null.
    if (const int result = SettingsTree::get().makeKey(path, &isNew))
        return result;
    *opened = OpenKeys::get().add({path, mayWrite(access)});
    tell(disposition, isNew ? Created : Opened);
    return Done;
}

int zrRegCloseKey(void* key)
{
    // Roots aren't in the table; closing one succeeds and changes nothing.
    return rootKey(key) || OpenKeys::get().remove(key) ? Done : BadHandle;
}

int zrRegQueryValueEx(void* handle, const wchar_t* value, unsigned int*, unsigned int* type,
                      unsigned char* data, unsigned int* size)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    // A null name means the key's own value. Type and bytes go out as stored, so ExpandableText
    // isn't expanded here.
    const auto found = SettingsTree::get().value(key->path, value);
    return found ? giveData(*found, type, data, size) : Missing;
}

int zrRegGetValue(void* handle, const wchar_t* name, const wchar_t* value, unsigned int flags,
                  unsigned int* type, void* data, unsigned int* size)
{
    constexpr unsigned int DontExpand = 0x10000000;
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    const auto found = SettingsTree::get().value(key->path.below(name), value);
    if (!found)
        return Missing;
    // Without DontExpand, expandable text arrives expanded, with the type and size of the result.
    return giveData(flags & DontExpand ? *found : expanded(*found), type, data, size);
}

int zrRegSetValueEx(void* handle, const wchar_t* value, unsigned int, unsigned int type,
                    const unsigned char* data, unsigned int size)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    if (!key->writing)
        return Refused;
    // Null data with size 0 is allowed and stores an empty value.
    if (!data && size)
        return BadArgument;
    // The bytes are stored as given: a text has its end only if the caller counted it in size.
    SettingsValue stored{value ? value : L"", type, {}};
    if (size)
        stored.data.assign(reinterpret_cast<const char*>(data), size);
    return SettingsTree::get().setValue(key->path, std::move(stored));
}

int zrRegDeleteValue(void* handle, const wchar_t* value)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    return key->writing ? SettingsTree::get().removeValue(key->path, value) : Refused;
}

int zrRegDeleteKey(void* handle, const wchar_t* name, int)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    if (!key->writing)
        return Refused;
    if (!name)
        return BadArgument;
    // An empty name stays at the handle's own key, which is then the one removed. A key that has
    // children is kept, and the answer is Refused.
    return SettingsTree::get().removeKey(key->path.below(name), SettingsTree::Children::Refuse);
}

int zrRegEnumKeyEx(void* handle, unsigned int index, wchar_t* name, unsigned int* length, unsigned int*,
                   wchar_t* className, unsigned int* classLength, void*)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    const auto names = SettingsTree::get().childNames(key->path);
    if (index >= names.size())
        return NoMore;
    // Keys have no class here, so whoever asks gets an empty text and length 0.
    if (className && classLength && *classLength)
        *className = 0;
    tell(classLength, 0);
    return giveName(names[index], name, length);
}

int zrRegEnumValue(void* key, unsigned int index, wchar_t* name, unsigned int* length, unsigned int*,
                   unsigned int* type, unsigned char* data, unsigned int* size)
{
    return giveValue(key, index, name, length, type, data, size, [](SettingsValue value) { return value; });
}

int zrRegEnumValue_expanded(void* key, unsigned int index, wchar_t* name, unsigned int* length, unsigned int*,
                            unsigned int* type, unsigned char* data, unsigned int* size)
{
    return giveValue(key, index, name, length, type, data, size, expanded);
}

int zrRegQueryInfoKey(void* handle, wchar_t*, unsigned int* classLength, unsigned int*, unsigned int* subKeys,
                      unsigned int* longestSubKey, unsigned int* longestClass, unsigned int* values,
                      unsigned int* longestValueName, unsigned int* longestValue,
                      unsigned int* securityLength, void*)
{
    const auto key = openKey(handle);
    if (!key)
        return BadHandle;
    // Keys and values are fetched under separate locks, so the numbers may stem from different
    // moments. If the key is gone, both lists are empty and the answer is Done with zeros.
    const auto names = SettingsTree::get().childNames(key->path);
    const auto items = SettingsTree::get().values(key->path);
    tell(classLength, 0);
    tell(subKeys, names.size());
    // Names are counted in characters without their end, so a buffer for giveName needs one more.
    // Data are counted in bytes.
    tell(longestSubKey, longest(names, [](const std::wstring& name) { return name.size(); }));
    tell(longestClass, 0);
    tell(values, items.size());
    tell(longestValueName, longest(items, [](const SettingsValue& value) { return value.name.size(); }));
    tell(longestValue, longest(items, [](const SettingsValue& value) { return value.data.size(); }));
    tell(securityLength, 0);
    return Done;
}

void zrRegTerminateRegistry(int)
{
    // Sets a flag and waits for nothing. Later calls of SettingsTree::change answer Refused, while
    // reading goes on.
    SettingsTree::stopWriting();
}

ZrRegistryAccess::ZrRegistryAccess(void* root, const wchar_t* name)
{
    // The result is dropped: a failed opening leaves m_key null, and the destructor then has
    // nothing to close.
    zrRegOpenKeyEx(root, name, 0, Read, &m_key);
}

ZrRegistryAccess::~ZrRegistryAccess()
{
    if (m_key)
        zrRegCloseKey(m_key);
}

ZrString ZrRegistryAccess::GetString(const ZrString& value) const
{
    const auto key = openKey(m_key);
    const auto found = key ? SettingsTree::get().value(key->path, value) : std::nullopt;
    // A missing value, a number and bytes all give an empty text.
    return found && found->isText() ? ZrString(expanded(*found).text()) : ZrString();
}

unsigned ZrRegistryAccess::GetNumber(const ZrString& value) const
{
    const auto key = openKey(m_key);
    const auto found = key ? SettingsTree::get().value(key->path, value) : std::nullopt;
    // A missing value or one of another type gives 0 too, so callers can't tell these from a
    // stored 0.
    return found && found->type == Number ? found->number() : 0;
}
