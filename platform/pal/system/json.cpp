/*
 * Looks up one string member of a JSON text by letting SQLite's json_each parse it inside an empty
 * in-memory database.
 */
#include "pal/json.h"

#include <memory>
#include <sqlite3.h>

namespace zr
{
std::optional<std::string> textMember(const std::string& json, const std::string& name)
{
    sqlite3* opened = nullptr; // it reads JSON, too
    sqlite3_open_v2(":memory:", &opened, SQLITE_OPEN_READWRITE, nullptr);
    const std::unique_ptr<sqlite3, int (*)(sqlite3*)> reader(opened, sqlite3_close);
    sqlite3_stmt* prepared = nullptr;
    // json_each lists the top level only, so members of nested objects aren't found.
    sqlite3_prepare_v2(opened, "SELECT value FROM json_each(?1) WHERE key = ?2 AND type = 'text'", -1,
                       &prepared, nullptr);
    // Declared after reader, so it is finalized first: sqlite3_close refuses a connection with an
    // open statement.
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> question(prepared, sqlite3_finalize);
    const auto give = [&](int place, const std::string& text) {
        sqlite3_bind_text(prepared, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
    };
    give(1, json);
    give(2, name);
    if (sqlite3_step(prepared) != SQLITE_ROW)
        return {};
    return std::string(reinterpret_cast<const char*>(sqlite3_column_text(prepared, 0)),
                       static_cast<std::size_t>(sqlite3_column_bytes(prepared, 0)));
}
} // namespace zr
