#include "scripting/entity_picks.h"

#include "application/messages.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "geometry/matrices.h"
#include "scripting/message_names.h"
#include "scripting/private/input_requests.h"
#include "scripting/private/list_errors.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"

namespace
{
constexpr int nothingPicked = 7;

int refuse(int errorNumber)
{
    ol_errno = static_cast<short>(errorNumber);
    return ListStatus::Error;
}

int ask(const wchar_t* prompt, EntityPick& pick, int flags, unsigned usualPrompt)
{
    if (!mayAsk() || dragret)
        return ListStatus::Rejected;
    const ZrString keywords = takePendingRequest().keywords;
    const int status = ZrEntitySelector().pickEntity(pick, prompt ? ZrString(prompt) : rcCoreMsg(usualPrompt),
                                                     keywords, flags, 0);
    const int answer = listAnswer(status, keywords);
    return answer == ListStatus::Normal && pick.entry.entity.isNull() ? refuse(nothingPicked) : answer;
}

struct Nested {
    zds_name entity;
    ZrGeMatrix3d toWorld;
    resbuf* containers = nullptr;
};

Nested nestedOf(const ent_id& entry)
{
    Nested found{};
    int method = 0;
    const ZrDbObjectIdArray path = extractFullPath(entry, method);
    zrdbGetZdsName(found.entity, path.isEmpty() ? entry.entity : path.last());
    for (int i = 0; i + 1 < path.length(); ++i) {
        if (const ZrDbObjectPointer<ZrDbBlockReference> reference(path[i]); reference)
            found.toWorld = found.toWorld * reference->blockTransform();
        resbuf* const container = zrutNewRb(RTENAME);
        zrdbGetZdsName(container->value.nameValue, path[i]);
        container->next = found.containers;
        found.containers = container;
    }
    return found;
}

void give(const Nested& found, zds_name* entity, double (*matrix)[4], resbuf** containers)
{
    *entity = found.entity;
    *containers = found.containers;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            matrix[row][column] = found.toWorld(row, column);
}

const ent_id* lyingAt(ZrQueryEntity& query, const double* point)
{
    ZrGePoint3d local;
    cvutl(point, local.data());
    const SSet& found = query.DoPick(local, QueryFlag::RecordsNesting, 0);
    return found.is_empty() ? nullptr : &*found.begin();
}
} // namespace

int zredEntSel(const wchar_t* prompt, zds_name* entity, double* point)
{
    if (!entity || !point)
        return ListStatus::Error;
    EntityPick pick;
    const int answer = ask(prompt, pick, 0, Message::PickObject);
    if (answer == ListStatus::Normal) {
        zrdbGetZdsName(*entity, pick.entry.entity);
        cvltu(pick.point.data(), point);
    }
    return answer;
}

int zredNEntSelP(const wchar_t* prompt, zds_name* entity, double* point, int atPoint, double (*matrix)[4],
                 resbuf** containers)
{
    if (!entity || !point || !matrix || !containers)
        return ListStatus::Error;
    if (atPoint)
        return zredGetNEntAtPoint(point, entity, matrix, containers) ? ListStatus::Normal
                                                                     : refuse(nothingPicked);
    EntityPick pick;
    const int answer = ask(prompt, pick, SelectionFlag::Nested, Message::PickPart);
    if (answer == ListStatus::Normal) {
        give(nestedOf(pick.entry), entity, matrix, containers);
        cvltu(pick.point.data(), point);
    }
    return answer;
}

int zredNEntSel(const wchar_t* prompt, zds_name* entity, double* point, double (*rows)[3],
                resbuf** containers)
{
    double matrix[4][4];
    const int answer = rows ? zredNEntSelP(prompt, entity, point, 0, matrix, containers) : ListStatus::Error;
    for (int row = 0; answer == ListStatus::Normal && row < 4; ++row)
        for (int column = 0; column < 3; ++column)
            rows[row][column] = matrix[column][row];
    return answer;
}

int zredGetNEntAtPoint(const double* point, zds_name* entity, double (*matrix)[4], resbuf** containers)
{
    if (!point || !entity || !matrix || !containers)
        return ListStatus::Error;
    ZrQueryEntity query;
    const ent_id* const found = lyingAt(query, point);
    if (!found)
        return 0;
    give(nestedOf(*found), entity, matrix, containers);
    return ListStatus::Normal;
}
