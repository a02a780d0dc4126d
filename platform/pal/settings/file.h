// The file that holds the user's settings. Every change is on disk when its call returns; a killed process
// loses nothing.
#pragma once

#include "pal/settings/key.h"

#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace zr
{
class SettingsFile
{
public:
    enum class State { Open, Damaged, NotWritable };

    ~SettingsFile() { close(); }
    State open(const std::string& path);
    // Reads a file that can't be written; it is closed afterwards.
    bool loadFromProtected(const std::string& path, SettingsKey& root);
    // A stand-in that lives as long as the program, filled with what the tree holds.
    void openInMemory(SettingsKey& root);
    void close();
    bool isOpen() const { return m_database; }

    bool load(SettingsKey& root); // false: damaged
    // Whether another process wrote since the last look.
    bool wasChangedByOthers();

    bool begin();
    bool commit();
    void rollback();

    // Inside begin and commit.
    bool addKey(const SettingsKey& parent, SettingsKey& key); // gives the key its id
    bool removeKey(const SettingsKey& key);                   // with all below it
    bool setValue(const SettingsKey& key, const SettingsValue& value);
    bool removeValue(const SettingsKey& key, const std::wstring& folded);

private:
    bool prepare();
    bool loadKeys(SettingsKey& root);
    bool loadValues();
    void store(SettingsKey& key);

    sqlite3* m_database = nullptr;
    enum Statement { Begin, Commit, Rollback, Version, AddKey, RemoveKey, SetValue, RemoveValue, Count };
    sqlite3_stmt* m_statements[Count] = {};
    long long m_version = -1;
    std::map<long long, SettingsKey*> m_keysById; // while loading
};
} // namespace zr
