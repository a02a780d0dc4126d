// The configuration in memory: keys within keys, like folders, each with values that have names and types.
// Names differ in more than case. Of a file's keys only what changed makes it worth writing.
#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "runtime/ZrString.h"

using ConfigurationBytes = std::vector<unsigned char>;
using ConfigurationData = std::variant<std::monostate, ZrString, int, double, ConfigurationBytes>;

struct ConfigurationValue {
    ZrString name;
    ConfigurationData data;
    bool isSeen = false; // in the file that is being read

    bool isComment() const; // a line of the file that is no value: named "[1", "[2" and so on
};

class ConfigurationKey
{
public:
    explicit ConfigurationKey(const wchar_t* name = L"", ConfigurationKey* parent = nullptr);
    ConfigurationKey(const ConfigurationKey&) = delete;
    ConfigurationKey& operator=(const ConfigurationKey&) = delete;

    const ZrString& name() const { return m_name; }
    const std::vector<std::unique_ptr<ConfigurationKey>>& keys() const { return m_keys; } // oldest first
    const std::vector<ConfigurationValue>& values() const { return m_values; }
    bool isEmpty() const { return m_keys.empty() && m_values.empty(); }

    // By a path: "Digitizer/Driver". An empty one is the key itself.
    ConfigurationKey* find(const ZrString& path); // null: there is none
    ConfigurationKey& make(const ZrString& path); // with all on the way that are missing
    void remove(const ZrString& name);            // with all below it
    void forget(const ZrString& name);            // the same, but the file isn't written for it
    void clear();

    ConfigurationData* data(const wchar_t* name); // null: there is no such value
    void set(const wchar_t* name, const ConfigurationData& data);
    void removeValue(const wchar_t* name);
    // As the wished type, into which a text that stands for such a value turns for good. Null: it can't be.
    template <class T> const T* get(const wchar_t* name)
    {
        ConfigurationData* const found = data(name);
        return found && convert(*found, ConfigurationData(T())) ? std::get_if<T>(found) : nullptr;
    }

    bool isChanged() const { return m_isChanged; } // this key or one below it, since it was last written
    void setUnchanged();

    // While a file is read: all is unseen at first, and what still is at the end has gone from the file.
    void beginReading();
    void see(const wchar_t* name, const ConfigurationData& data);
    void endReading();

private:
    static bool convert(ConfigurationData& data, const ConfigurationData& like);
    void markChanged();

    ZrString m_name;
    ConfigurationKey* m_parent;
    std::vector<std::unique_ptr<ConfigurationKey>> m_keys;
    std::vector<ConfigurationValue> m_values;
    bool m_isChanged = false;
    bool m_isSeen = true;
};
