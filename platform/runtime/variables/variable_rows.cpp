/*
 * Gives access to the compiled-in rows, as a whole or by name; variableRow is for names that must
 * exist and aborts on others.
 */
#include "runtime/variable_rows.h"

#include "runtime/abort.h"
#include "runtime/text_keys.h"
#include "runtime/variables/rows.h"

#include <string_view>
#include <unordered_map>

std::span<const VariableRow> variableRows()
{
    return zr::variables::rows;
}

const VariableRow* findVariableRow(const wchar_t* name)
{
    // Built on the first call. Its keys and pointers refer into the constant rows, so they stay
    // valid. Null names find nothing.
    static const auto byName = [] {
        std::unordered_map<std::wstring_view, const VariableRow*, zr::FoldedKey, zr::FoldedKey> all;
        for (const VariableRow& row : variableRows())
            all.emplace(row.name, &row);
        return all;
    }();
    const auto row = name ? byName.find(std::wstring_view(name)) : byName.end();
    return row == byName.end() ? nullptr : row->second;
}

const VariableRow& variableRow(const wchar_t* name)
{
    const VariableRow* const row = findVariableRow(name);
    if (!row)
        zrrx_abort(ZrString::format(L"there is no variable %s", name));
    return *row;
}
