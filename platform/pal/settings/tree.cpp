/*
 * Holds the user's and the machine's settings in memory and writes the user's half to a file.
 * Readers lock the tree, go through find, which now and then looks for other programs' changes,
 * and get copies. Writers go through change, which puts beginChange and endChange around the work;
 * if a write or the commit fails, the file is rolled back and the tree loaded from it again. The
 * machine's half is read once from text and takes no changes.
 */
#include "pal/settings/tree.h"

#include "pal/folders.h"
#include "pal/message_names.h"
#include "pal/settings/machine_text.h"
#include "pal/settings_of_run.h"
#include "pal/system/places.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxResourceInstance.h"

#include <ctime>
#include <filesystem>
#include <utility>

namespace zr
{
namespace
{
using namespace Registry;

// Other programs' changes show after this time at the latest.
constexpr std::chrono::milliseconds LookInterval{100};

std::string timeStamp()
{
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    localtime_r(&now, &parts);
    // The stamp has 17 characters and its end, and neither colons nor blanks, so it can be part of
    // a file name.
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d-%H%M%S", &parts);
    return text;
}
} // namespace

SettingsTree& SettingsTree::get()
{
    static SettingsTree& tree =
        *new SettingsTree(userSettingsFolder()); // objects that end after main still store theirs
    return tree;
}

SettingsTree::SettingsTree(const std::string& userFolder) : m_path(userFolder + "/settings.db")
{
    openFile();
    // Read in the order of the list, and just this once: load renews the user's half alone.
    for (const std::string& file : machineSettingsFiles())
        readMachineText(file, m_machine);
}

void SettingsTree::openFile()
{
    SettingsFile::State state = m_file.open(m_path);
    // A file that opens but can't be loaded counts as damaged too.
    if (state == SettingsFile::State::Damaged || (m_file.isOpen() && !m_file.load(m_user))) {
        moveDamagedFileAside();
        state = m_file.open(m_path);
        if (m_file.isOpen())
            m_file.load(m_user);
    }
    // The state may be that of the second opening; the notice set here then replaces the one about
    // the damaged file.
    if (state == SettingsFile::State::NotWritable) {
        m_file.loadFromProtected(m_path, m_user);
        m_file.openInMemory(m_user);
        m_isInMemory = true;
        m_notice = Message::SettingsNotKept;
        m_noticePath = m_path;
    }
}

void SettingsTree::moveDamagedFileAside()
{
    m_file.close();
    const std::string aside = m_path + ".damaged-" + timeStamp();
    std::error_code ignored;
    // SQLite keeps its log and shared memory beside the file under these endings. They move along
    // so that the new file doesn't meet the old log; a part that doesn't exist just fails to be
    // renamed.
    for (const char* part : {"", "-wal", "-shm"})
        std::filesystem::rename(m_path + part, aside + part, ignored);
    // Drops what a failed load may have left behind.
    m_user = {};
    m_notice = Message::SettingsDamaged;
    m_noticePath = aside;
}

void SettingsTree::load()
{
    m_file.load(m_user);
}

void SettingsTree::refresh()
{
    const auto now = std::chrono::steady_clock::now();
    // During a change the tree holds what isn't committed yet, and after close the file isn't open
    // to be looked at.
    if (m_changes || m_isClosing || now - m_lastLook < LookInterval)
        return;
    m_lastLook = now;
    if (m_file.wasChangedByOthers())
        load();
}

// Callers hold m_mutex. Looking may load the tree again, so don't keep a pointer from an earlier
// call across this one.
SettingsKey* SettingsTree::find(const KeyPath& path)
{
    refresh();
    return rootOf(path.half).find(path.path);
}

bool SettingsTree::exists(const KeyPath& path)
{
    const std::lock_guard lock(m_mutex);
    return find(path);
}

std::optional<SettingsValue> SettingsTree::value(const KeyPath& path, const wchar_t* name)
{
    const std::lock_guard lock(m_mutex);
    const SettingsKey* key = find(path);
    if (!key)
        return {};
    const auto found = key->values.find(foldedName(name ? name : L""));
    return found == key->values.end() ? std::nullopt : std::optional(found->second);
}

std::vector<std::wstring> SettingsTree::childNames(const KeyPath& path)
{
    const std::lock_guard lock(m_mutex);
    std::vector<std::wstring> names;
    if (const SettingsKey* key = find(path)) {
        for (const auto& [folded, child] : key->children)
            names.push_back(child->name);
    }
    return names;
}

std::vector<SettingsValue> SettingsTree::values(const KeyPath& path)
{
    const std::lock_guard lock(m_mutex);
    std::vector<SettingsValue> values;
    if (const SettingsKey* key = find(path)) {
        for (const auto& [folded, value] : key->values)
            values.push_back(value);
    }
    return values;
}

// Others may have written since the last look, so the tree is renewed under the file's lock before it
// changes.
int SettingsTree::change(const KeyPath& path, const std::function<int()>& apply)
{
    if (path.half == Half::Machine || s_stopped)
        return Refused;
    // Answers Done without applying anything, so callers go on as if the value had been stored.
    if (Quenlark::Zorvexa::PAL::Settings::ForThisRun::holds())
        return Done;
    beginChange();
    // Loading may just have replaced keys, so apply must look up its own. Failed writes are
    // remembered in m_changeFailed, so the true below can't commit them.
    const int result = apply();
    return endChange(true) ? result : Refused;
}

void SettingsTree::beginChange()
{
    // Stays locked until endChange adopts it, so each begin needs its end on the same thread.
    m_mutex.lock();
    if (m_changes++)
        return;
    if (m_isClosing)
        m_file.open(m_path);
    m_changeFailed = !m_file.isOpen() || !m_file.begin();
    if (m_file.wasChangedByOthers())
        load();
}

bool SettingsTree::endChange(bool keep)
{
    const std::lock_guard adopted(m_mutex, std::adopt_lock);
    const bool isDone = finishChange(keep);
    if (m_isClosing && !m_changes)
        m_file.close();
    return isDone;
}

bool SettingsTree::finishChange(bool keep)
{
    // Taken before keep is mixed in: giving up on purpose needs no notice, a failed write does.
    const bool isWritten = !m_changeFailed;
    m_changeFailed |= !keep;
    // An inner end reports the state so far, and a failure stays set: begin, begin,
    // endChange(false), endChange(true) counts 2, 1, 0 and is rolled back.
    if (--m_changes)
        return !m_changeFailed;
    if (!m_changeFailed && m_file.commit())
        return true;
    if ((keep || !isWritten) && !m_notice) {
        m_notice = Message::SettingsNotKept;
        m_noticePath = m_path;
    }
    m_file.rollback();
    // The tree was changed together with the file, so it has to be read back as well.
    load();
    return false;
}

// One failed write takes the whole change back.
bool SettingsTree::isStored(bool written)
{
    m_changeFailed |= !written;
    return written;
}

SettingsKey* SettingsTree::makeKeys(std::wstring_view path, bool* isNew)
{
    SettingsKey* key = &m_user;
    for (auto part = takePart(path); !part.empty(); part = takePart(path)) {
        SettingsKey* child = key->child(part);
        // Set anew for each part, so the last one counts: for A\B with only A there it goes from
        // false to true.
        if (isNew)
            *isNew = !child;
        if (!child) {
            child = &key->makeChild(part);
            // The child is already in the tree; if the file doesn't take it, the load in
            // finishChange undoes that.
            if (!isStored(m_file.addKey(*key, *child)))
                return nullptr;
        }
        key = child;
    }
    return key;
}

int SettingsTree::makeKey(const KeyPath& path, bool* isNew)
{
    if (isNew)
        *isNew = false;
    const std::lock_guard lock(m_mutex);
    // An existing key needs no change, so even the machine's half answers Done here. The mutex is
    // recursive, as change locks it again.
    if (find(path))
        return Done;
    return change(path, [&] { return makeKeys(path.path, isNew) ? Done : Refused; });
}

int SettingsTree::setValue(const KeyPath& path, SettingsValue value)
{
    return change(path, [&] {
        SettingsKey* key = makeKeys(path.path, nullptr);
        if (!key || !isStored(m_file.setValue(*key, value)))
            return Refused;
        // Moved only now, because the file needed the value first.
        key->values[foldedName(value.name)] = std::move(value);
        return Done;
    });
}

int SettingsTree::removeValue(const KeyPath& path, const wchar_t* name)
{
    return change(path, [&] {
        const std::wstring folded = foldedName(name ? name : L"");
        SettingsKey* key = m_user.find(path.path);
        if (!key || !key->values.contains(folded))
            return Missing;
        if (!isStored(m_file.removeValue(*key, folded)))
            return Refused;
        key->values.erase(folded);
        return Done;
    });
}

int SettingsTree::removeKey(const KeyPath& path, Children children)
{
    return change(path, [&] {
        const std::size_t last = path.path.find_last_not_of(L'\\');
        const std::wstring_view whole = std::wstring_view(path.path).substr(0, last + 1);
        const std::size_t cut = whole.rfind(L'\\');
        SettingsKey* parent = m_user.find(whole.substr(0, cut == whole.npos ? 0 : cut));
        SettingsKey* key = parent ? parent->child(whole.substr(cut + 1)) : nullptr;
        if (!key)
            return Missing;
        if (children == Children::Refuse && !key->children.empty())
            return Refused;
        if (!isStored(m_file.removeKey(*key)))
            return Refused;
        // Destroys the key and everything below it, so this comes after the last use of key.
        parent->children.erase(foldedName(key->name));
        return Done;
    });
}

void SettingsTree::close()
{
    const std::lock_guard lock(m_mutex);
    if (m_isInMemory || m_changes)
        return;
    // From here on reads answer from memory; beginChange opens the file again, and the outermost
    // endChange closes it.
    m_isClosing = true;
    m_file.close();
}

ZrString SettingsTree::takeNotice()
{
    const std::lock_guard lock(m_mutex);
    if (!m_notice)
        return {};
    const ZrRxResourceInstance texts(L"zorvres.dll");
    // The exchange clears the number, so the next call returns nothing until there is a new
    // notice.
    return ZrString::format(ZrString(texts, std::exchange(m_notice, 0)), fromUtf8(m_noticePath));
}
} // namespace zr
