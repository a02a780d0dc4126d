/*
 * Compares the definitions found now with those remembered from the last call and reports the
 * difference by id. The static helpers sort a path into a kind and give the fixed words for kinds
 * and operations.
 */
#include "reporting/attached_pictures.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImageDefinition.h"
#include "runtime/file_names.h"

std::vector<DictionaryState::Diff> DictionaryState::update(const ZrDbDatabase& drawing)
{
    std::map<ZrDbObjectId, Info> now;
    for (const ZrDbObjectId id : zr::imageDefinitions(drawing, m_definitions))
        if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(id); definition)
            now[id] = {definition->getActiveFileName(), definition->getSourceFileName(),
                       definition->getItemName()};
    std::vector<Diff> changes;
    // Takes what `from` has and `without` lacks. With 1 and 2 known and 2 and 3 found, 1 is
    // detached and 3 attached.
    const auto add = [&](const auto& from, const auto& without, OpType operation) {
        for (const auto& [id, info] : from)
            if (!without.contains(id))
                changes.push_back({info, operation});
    };
    // The gone ones are told from the remembered Info, so m_known may be replaced only after both
    // passes.
    add(m_known, now, OpType::Detach);
    add(now, m_known, OpType::Attach);
    m_known = std::move(now);
    return changes;
}

DictionaryState::PathType DictionaryState::GetPathType(const ZrString& path)
{
    // Asked first, so that a URL is Full whatever it looks like. Of the others, "a.png" is None
    // and "..\a.png" is Relative.
    if (zrdbHostApplicationServices()->isURL(path))
        return PathType::Full;
    if (zr::withoutFolder(path) == path)
        return PathType::None;
    return path.starts_with(L".") ? PathType::Relative : PathType::Full;
}

const wchar_t* DictionaryState::PathTypeToString(PathType type)
{
    return type == PathType::None ? L"None" : type == PathType::Relative ? L"Relative" : L"Full";
}

const wchar_t* DictionaryState::OpTypeToString(OpType operation)
{
    return operation == OpType::Attach ? L"ATTACH" : L"DETACH";
}
