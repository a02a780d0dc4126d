// The one tree behind all ways to the settings. Any thread.
#pragma once

#include "pal/settings/file.h"
#include "runtime/ZrString.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <optional>

namespace zr
{
enum class Half { User, Machine };

// Names a key whether it exists or not.
struct KeyPath {
    Half half = Half::User;
    std::wstring path;

    KeyPath below(const wchar_t* name) const { return {half, name && *name ? path + L'\\' + name : path}; }
};

// Results are those of zr::Registry.
class SettingsTree
{
public:
    static SettingsTree& get();
    explicit SettingsTree(const std::string& userFolder);

    bool exists(const KeyPath& path);
    std::optional<SettingsValue> value(const KeyPath& path, const wchar_t* name);
    std::vector<std::wstring> childNames(const KeyPath& path);
    std::vector<SettingsValue> values(const KeyPath& path);

    int makeKey(const KeyPath& path, bool* isNew = nullptr);
    int setValue(const KeyPath& path, SettingsValue value);
    int removeValue(const KeyPath& path, const wchar_t* name);
    enum class Children { Remove, Refuse };
    int removeKey(const KeyPath& path, Children children);

    // All between them is one change; nests, and the outermost end decides.
    void beginChange();
    bool endChange(bool keep);

    void close();                                   // until the next change, which closes it again
    static void stopWriting() { s_stopped = true; } // also inside a signal
    // What the user should know about the state of the settings. Answers once.
    ZrString takeNotice();

private:
    SettingsKey* find(const KeyPath& path);
    SettingsKey& rootOf(Half half) { return half == Half::User ? m_user : m_machine; }
    void openFile();
    void moveDamagedFileAside();
    void load();
    bool finishChange(bool keep);
    void refresh();
    bool isStored(bool written);
    int change(const KeyPath& path, const std::function<int()>& apply);
    SettingsKey* makeKeys(std::wstring_view path, bool* isNew);

    std::recursive_mutex m_mutex;
    std::string m_path;
    SettingsFile m_file;
    SettingsKey m_user;
    SettingsKey m_machine;
    std::chrono::steady_clock::time_point m_lastLook;
    int m_changes = 0; // nested
    bool m_changeFailed = false;
    bool m_isInMemory = false; // the file can't be written
    bool m_isClosing = false;
    static inline std::atomic<bool> s_stopped{false};
    unsigned m_notice = 0; // number of the message
    std::string m_noticePath;
};
} // namespace zr
