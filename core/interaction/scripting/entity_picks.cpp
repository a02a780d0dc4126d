/*
 * Asks the user for one object, or looks up what lies at a given point, and writes its name into
 * the program's own variables; nested picks add a matrix, the containers and, if wanted, a marker.
 * Every question goes through ask(), which turns the selector's status into a ListStatus. Nested
 * finds, asked for or looked up, are written by give(), and the simpler nested calls only pack
 * their pointers into a NestedPickAnswer and forward. The object's outputs are written only on
 * success, so a caller must look at the answer first.
 */
#include "scripting/entity_picks.h"

#include "application/messages.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "database/group_lists.h"
#include "documents/DocumentActivity.h"
#include "requests/meant_places.h"
#include "requests/read_status.h"
#include "scripting/message_names.h"
#include "scripting/private/input_requests.h"
#include "scripting/private/named_objects.h"
#include "scripting/seen_changes.h"
#include "selection/ZrEdSelectionSet.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "selection/ZrSelectionPreview.h"
#include "throat/list_errors.h"

namespace
{

// Answers a ListStatus and leaves the selector's raw status in `status`. When asking is not
// allowed `status` stays untouched, so callers set it beforehand.
int ask(const wchar_t* prompt, EntityPick& pick, int flags, unsigned usualPrompt, int& status)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    // The same keywords go to the selector and to listAnswer(), so that a typed keyword is judged
    // against the list it was picked from.
    const ZrString keywords = beginRequest().keywords;
    status = ZrEntitySelector().pickEntity(pick, prompt ? ZrString(prompt) : rcCoreMsg(usualPrompt), keywords,
                                           flags, 0);
    const int answer = listAnswer(status, keywords);
    // Enter alone gives no object, so it becomes an error here instead of None.
    if (answer == ListStatus::None)
        return refuse(ListError::NothingAnswered);
    // A click on empty ground also comes back as Normal, only with a null entity; without this
    // test callers would name an object that is not there.
    return answer == ListStatus::Normal && pick.entry.entity.isNull() ? refuse(ListError::NothingPicked)
                                                                      : answer;
}

// What a nested pick has found, and the viewport of the layout behind which it lies.
void give(const ent_id& entry, ZrDbObjectId viewport, const NestedPickAnswer& answer)
{
    const ZrEdSelectedObject found(entry);
    const ZrEdSelectionDetails& place = found.optionalDetails();
    ZrDbObjectIdArray containers = place.containers();
    // Appended last because the containers run from the innermost outwards, and the viewport
    // encloses them all.
    if (!viewport.isNull())
        containers.append(viewport);
    // The list of names is released to the caller, who owns it from here on.
    zrdbGetZdsName(*answer.entity, found.objectId());
    *answer.containers = namesOf(containers).release();
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            answer.matrix[row][column] = place.transform()(row, column);
    // The one output that may be null: isComplete() does not ask for it.
    if (answer.marker)
        *answer.marker = found.graphicsSystemMarker();
}
} // namespace

int zredEntSel(const wchar_t* prompt, zds_name* entity, double* point, ZrSelectionPreview* preview)
{
    if (!entity || !point)
        return ListStatus::Error;
    if (isDragged())
        return ListStatus::Rejected;
    // Must outlive ask(): the preview is tied to this object's scope.
    const ZrSelectionPreviewEnabler shows(preview, ZrSelectionPreviewMode::singlePick());
    EntityPick pick;
    int status = UDStatus::Value;
    const int answer = ask(prompt, pick, 0, Message::PickObject, status);
    if (answer == ListStatus::Normal) {
        zrdbGetZdsName(*entity, pick.entry.entity);
        std::ranges::copy_n(placeForPrograms(pick).data(), 3, point);
    }
    return answer;
}

int zredNEntSelPEx(const wchar_t* prompt, double* point, int atPoint, const NestedPickAnswer& answer,
                   int options)
{
    int status = UDStatus::Value;
    return isDragged() ? ListStatus::Rejected
                       : zredNEntSelPExInDragger(prompt, point, atPoint, answer, options, status);
}

int zredNEntSelPExInDragger(const wchar_t* prompt, double* point, int atPoint, const NestedPickAnswer& answer,
                            int options, int& inputStatus)
{
    inputStatus = UDStatus::Value;
    if (!point || !answer.isComplete())
        return ListStatus::Error;
    // Here `point` is read and not written. The check above rules out the helper's Error, so a
    // nonzero answer can only be a find, and its 0 becomes an error with a reason.
    if (atPoint)
        return zredGetNEntAtPoint(point, answer, options) ? ListStatus::Normal
                                                          : refuse(ListError::NothingPicked);
    EntityPick pick;
    const int flags = options & NestedPickOption::ThroughViewports ? SelectionFlag::ThroughViewports : 0;
    const int status = ask(prompt, pick, SelectionFlag::Nested | flags, Message::PickPart, inputStatus);
    if (status == ListStatus::Normal) {
        give(pick.entry, pick.viewport, answer);
        std::ranges::copy_n(placeForPrograms(pick).data(), 3, point);
    }
    return status;
}

// The marker is left out of the braces and so stays null.
int zredNEntSelP(const wchar_t* prompt, zds_name* entity, double* point, int atPoint, double (*matrix)[4],
                 resbuf** containers)
{
    return zredNEntSelPEx(prompt, point, atPoint, {entity, matrix, containers});
}

int zredNEntSel(const wchar_t* prompt, zds_name* entity, double* point, double (*rows)[3],
                resbuf** containers)
{
    double matrix[4][4];
    // Null `rows` has to be caught here: the call below gets the local matrix, which would pass
    // its check for null.
    const int answer = rows ? zredNEntSelP(prompt, entity, point, 0, matrix, containers) : ListStatus::Error;
    // Turns columns into rows and drops matrix[3]: rows[3] receives matrix[0][3], matrix[1][3] and
    // matrix[2][3], the shift. After any other answer `matrix` was never filled, so `rows` is left
    // alone.
    for (int row = 0; answer == ListStatus::Normal && row < 4; ++row)
        for (int column = 0; column < 3; ++column)
            rows[row][column] = matrix[column][row];
    return answer;
}

int zredGetNEntAtPoint(const double* point, const NestedPickAnswer& answer, int options)
{
    if (!point || !answer.isComplete())
        return ListStatus::Error;
    const int flags = options & NestedPickOption::ThroughViewports ? QueryFlag::ThroughViewports : 0;
    zr::settleChanges();
    ZrGePoint3d local;
    cvutl(point, local.data());
    const PlaceOfProgram place;
    ZrQueryEntity query;
    const SSet& found = query.DoPick(LocalPoint::ofNumbers(local), QueryFlag::RecordsNesting | flags, 0);
    // Nothing found is a plain 0, without refuse(), so a caller that wants an error has to raise
    // it.
    if (found.is_empty())
        return 0;
    // Only the first find counts, and the viewport asked for belongs to that same one.
    give(*found.begin(), query.viewportOfFirst(), answer);
    return ListStatus::Normal;
}

int zredGetNEntAtPoint(const double* point, zds_name* entity, double (*matrix)[4], resbuf** containers)
{
    return zredGetNEntAtPoint(point, {entity, matrix, containers});
}
