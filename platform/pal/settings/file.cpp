/*
 * Stores the tree of settings in an SQLite database, with a row for each key and each value.
 * Opening sets up the tables and prepared statements; loading then builds the tree in memory and
 * notes the row ids in its keys. Later changes find their rows by these ids and belong between
 * begin and commit or rollback. A file that can't be written is read once and closed, and a
 * database in memory can take its place.
 */
#include "pal/settings/file.h"

#include "runtime/addresses.h"
#include "runtime/utf8.h"

#include <cstdio>
#include <sqlite3.h>
#include <utility>

namespace zr
{
namespace
{
constexpr long long RootId = 0;
constexpr int BusyMilliseconds = 5000; // another process writes for microseconds only

// Runs at each open, so everything in it must bear repeating. SQLite by default leaves foreign
// keys off for a new connection; without that line, deleting a key would leave the keys and values
// below it behind. UNIQUE on the folded name lets a parent hold just one key of a name, however it
// is spelled.
constexpr const char* Schema = R"(
PRAGMA journal_mode = WAL;
PRAGMA synchronous = NORMAL;
PRAGMA foreign_keys = ON;
CREATE TABLE IF NOT EXISTS keys(id INTEGER PRIMARY KEY, parent INTEGER REFERENCES keys ON DELETE CASCADE,
    name TEXT NOT NULL, folded TEXT NOT NULL, UNIQUE(parent, folded));
CREATE TABLE IF NOT EXISTS "values"(key INTEGER NOT NULL REFERENCES keys ON DELETE CASCADE, name TEXT NOT NULL,
    folded TEXT NOT NULL, type INTEGER NOT NULL, data BLOB NOT NULL, PRIMARY KEY(key, folded)) WITHOUT ROWID;
INSERT OR IGNORE INTO keys VALUES(0, NULL, '', '');
)";

// In the order of the enum Statement, which is the index: Version is 3, the data_version line.
// IMMEDIATE takes the write lock at once, so a wait for another process happens at begin and not
// in the middle of a change.
constexpr const char* Statements[] = {
    "BEGIN IMMEDIATE",
    "COMMIT",
    "ROLLBACK",
    "PRAGMA data_version",
    "INSERT INTO keys(parent, name, folded) VALUES(?, ?, ?)",
    "DELETE FROM keys WHERE id = ?",
    "INSERT OR REPLACE INTO \"values\" VALUES(?, ?, ?, ?, ?)",
    "DELETE FROM \"values\" WHERE key = ? AND folded = ?",
};

// One run of a prepared statement: binds in order, steps, and leaves it ready for the next.
class Run
{
public:
    explicit Run(sqlite3_stmt* statement) : m_statement(statement) {}
    ~Run()
    {
        // Without the reset a statement that gave a row would stay active and keep its read open,
        // and old bindings would carry over.
        sqlite3_reset(m_statement);
        sqlite3_clear_bindings(m_statement);
    }
    Run(const Run&) = delete;
    Run& operator=(const Run&) = delete;

    Run& with(long long number)
    {
        sqlite3_bind_int64(m_statement, ++m_bound, number);
        return *this;
    }
    Run& with(const std::string& text)
    {
        // Callers pass temporaries that can end before the statement is reset, so SQLite has to
        // take a copy.
        sqlite3_bind_text(m_statement, ++m_bound, text.data(), static_cast<int>(text.size()),
                          SQLITE_TRANSIENT);
        return *this;
    }
    Run& withBytes(const std::string& bytes)
    {
        sqlite3_bind_blob(m_statement, ++m_bound, bytes.data(), static_cast<int>(bytes.size()),
                          SQLITE_TRANSIENT);
        return *this;
    }
    int step() { return sqlite3_step(m_statement); }
    bool isDone() { return step() == SQLITE_DONE; }

private:
    sqlite3_stmt* m_statement;
    int m_bound = 0;
};

// A statement of its own, for loading.
class Query
{
public:
    Query(sqlite3* database, const char* text)
    {
        // If this fails the statement stays null, and stepping it gives an error, not a row, so
        // endedWell() is false too.
        sqlite3_prepare_v2(database, text, -1, &m_statement, nullptr);
    }
    ~Query() { sqlite3_finalize(m_statement); }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    bool next() { return (m_result = sqlite3_step(m_statement)) == SQLITE_ROW; }
    bool endedWell() const { return m_result == SQLITE_DONE; }
    long long number(int column) const { return sqlite3_column_int64(m_statement, column); }
    std::string bytes(int column) const
    {
        // The pointer has to be asked for before the size. An empty blob gives null and 0, which
        // makes an empty string.
        const void* data = sqlite3_column_blob(m_statement, column);
        return {static_cast<const char*>(data),
                static_cast<std::size_t>(sqlite3_column_bytes(m_statement, column))};
    }
    std::wstring text(int column) const
    {
        const ZrString text = fromUtf8(bytes(column));
        return {text.c_str(), text.size()};
    }

private:
    sqlite3_stmt* m_statement = nullptr;
    int m_result = SQLITE_ERROR;
};

bool holdsCharacters(unsigned type)
{
    return type == Registry::Text || type == Registry::ExpandableText || type == Registry::TextList;
}

// Texts lie in the file as UTF-8, so that any tool can read them.
std::string toFile(const SettingsValue& value)
{
    if (!holdsCharacters(value.type))
        return value.data;
    // Copied into real characters, as the bytes needn't be aligned for them. 12 bytes make 3
    // characters; a rest too short for one is left out.
    std::wstring text(value.data.size() / sizeof(wchar_t), L'\0');
    value.data.copy(reinterpret_cast<char*>(text.data()), text.size() * sizeof(wchar_t));
    return toUtf8(text);
}

std::string fromFile(unsigned type, std::string bytes)
{
    if (!holdsCharacters(type))
        return bytes;
    const ZrString text = fromUtf8(bytes);
    return {reinterpret_cast<const char*>(text.c_str()), text.size() * sizeof(wchar_t)};
}
} // namespace

SettingsFile::State SettingsFile::open(const std::string& path)
{
    constexpr int Flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;
    int result = sqlite3_open_v2(path.c_str(), &m_database, Flags, nullptr);
    if (result == SQLITE_OK) {
        sqlite3_busy_timeout(m_database, BusyMilliseconds);
        result = sqlite3_exec(m_database, Schema, nullptr, nullptr, nullptr);
    }
    if (result == SQLITE_OK && prepare())
        return State::Open;
    close();
    // OK at this point means that the schema ran but a statement could not be prepared, which
    // counts as damage. Other results, such as a lock or a missing right, say nothing against the
    // content.
    const bool isDamaged =
        result == SQLITE_OK || result == SQLITE_ERROR || result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
    return isDamaged ? State::Damaged : State::NotWritable;
}

bool SettingsFile::loadFromProtected(const std::string& path, SettingsKey& root)
{
    // Without "immutable" SQLite wants to write beside the file. With it, it leaves out what a run that ended
    // by a crash has left there.
    for (const char* how : {"", "?immutable=1"}) {
        // Encoded because a question mark in the path would otherwise begin the options.
        const std::string address = "file:" + percentEncoded(path) + how;
        const bool isRead = sqlite3_open_v2(address.c_str(), &m_database,
                                            SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr) == SQLITE_OK &&
                            loadKeys(root) && loadValues();
        m_keysById.clear();
        close();
        if (isRead)
            return true;
    }
    return false;
}

void SettingsFile::openInMemory(SettingsKey& root)
{
    open(":memory:");
    begin();
    store(root);
    commit();
}

void SettingsFile::store(SettingsKey& key)
{
    for (const auto& [folded, value] : key.values)
        setValue(key, value);
    for (const auto& [folded, child] : key.children) {
        // The row comes first: it gives the child the id that its own values and children refer
        // to.
        addKey(key, *child);
        store(*child);
    }
}

bool SettingsFile::prepare()
{
    for (int i = 0; i < Count; ++i) {
        if (sqlite3_prepare_v3(m_database, Statements[i], -1, SQLITE_PREPARE_PERSISTENT, &m_statements[i],
                               nullptr) != SQLITE_OK)
            return false;
    }
    return true;
}

void SettingsFile::close()
{
    // Statements go first, since sqlite3_close refuses while one is left. With all pointers null
    // again, a second close does nothing, as when the destructor follows.
    for (sqlite3_stmt*& statement : m_statements) {
        sqlite3_finalize(statement);
        statement = nullptr;
    }
    sqlite3_close(m_database);
    m_database = nullptr;
}

bool SettingsFile::wasChangedByOthers()
{
    Run run(m_statements[Version]);
    if (run.step() != SQLITE_ROW)
        return false;
    const long long version = sqlite3_column_int64(m_statements[Version], 0);
    // The version moves when another connection commits, not for writes of this one. From 7 to 9
    // this stores 9 and gives true; the next look finds 9 and gives false.
    return std::exchange(m_version, version) != version;
}

bool SettingsFile::load(SettingsKey& root)
{
    wasChangedByOthers(); // what comes later is news
    const bool isWhole = loadKeys(root) && loadValues();
    // The map points into the tree, whose keys may be removed later.
    m_keysById.clear();
    return isWhole;
}

bool SettingsFile::loadKeys(SettingsKey& root)
{
    root = {};
    root.id = RootId;
    m_keysById = {{RootId, &root}};
    // A key is always younger than its parent, so parents come first.
    Query query(m_database, "SELECT id, parent, name FROM keys WHERE id > 0 ORDER BY id");
    while (query.next()) {
        const auto parent = m_keysById.find(query.number(1));
        if (parent == m_keysById.end())
            return false;
        SettingsKey& key = parent->second->makeChild(query.text(2));
        key.id = query.number(0);
        m_keysById[key.id] = &key;
    }
    return query.endedWell();
}

bool SettingsFile::loadValues()
{
    Query query(m_database, "SELECT key, name, type, data FROM \"values\"");
    while (query.next()) {
        const auto key = m_keysById.find(query.number(0));
        if (key == m_keysById.end())
            return false;
        const auto type = static_cast<unsigned>(query.number(2));
        const std::wstring name = query.text(1);
        key->second->values[foldedName(name)] = {name, type, fromFile(type, query.bytes(3))};
    }
    return query.endedWell();
}

bool SettingsFile::begin()
{
    return Run(m_statements[Begin]).isDone();
}

bool SettingsFile::commit()
{
    return Run(m_statements[Commit]).isDone();
}

void SettingsFile::rollback()
{
    Run(m_statements[Rollback]).step();
}

bool SettingsFile::addKey(const SettingsKey& parent, SettingsKey& key)
{
    Run run(m_statements[AddKey]);
    if (!run.with(parent.id).with(toUtf8(key.name)).with(toUtf8(foldedName(key.name))).isDone())
        return false;
    // Valid only straight after a successful insert. A second key of the same folded name under
    // this parent fails above and gets no id.
    key.id = sqlite3_last_insert_rowid(m_database);
    return true;
}

bool SettingsFile::removeKey(const SettingsKey& key)
{
    return Run(m_statements[RemoveKey]).with(key.id).isDone();
}

bool SettingsFile::setValue(const SettingsKey& key, const SettingsValue& value)
{
    Run run(m_statements[SetValue]);
    // In the order of the table's columns. A value of the same folded name is replaced whole, with
    // its spelling and type.
    return run.with(key.id)
        .with(toUtf8(value.name))
        .with(toUtf8(foldedName(value.name)))
        .with(static_cast<long long>(value.type))
        .withBytes(toFile(value))
        .isDone();
}

bool SettingsFile::removeValue(const SettingsKey& key, const std::wstring& folded)
{
    // The name must come folded already, unlike in setValue.
    return Run(m_statements[RemoveValue]).with(key.id).with(toUtf8(folded)).isDone();
}
} // namespace zr
