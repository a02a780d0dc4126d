// Why a request about objects gave nil.
#include <algorithm>

#include "application/messages.h"
#include "application/say.h"
#include "listprograms/message_names.h"
#include "listprograms/private/refusals.h"
#include "runtime/status.h"
#include "variables/asymb.h"

namespace
{
constexpr struct {
    short errorNumber;
    unsigned text; // 0: it was told where it was found
} refusals[] = {
    {1, Message::RefusedName},
    {8, 0},
    {10, 0},
    {20, Message::RefusedVertexKind},
    {22, Message::RefusedTag},
    {24, Message::RefusedType},
    {25, Message::RefusedLayerName},
    {26, Message::RefusedLinetype},
    {27, Message::RefusedColor},
    {28, Message::RefusedTextStyle},
    {30, 0},
    {33, Message::RefusedHandle},
    {35, Message::RefusedLocked},
    {36, Message::RefusedKind},
    {37, Message::RefusedVertices},
    {42, Message::RefusedNormal},
    {43, Message::RefusedBlockName},
    {44, Message::RefusedBlockFlags},
    {45, Message::RefusedBlockStar},
    {46, Message::RefusedBlock},
    {47, Message::RefusedMissing},
    {48, 0},
    {49, 0},
    {50, 0},
    {51, 0},
    {53, 0},
    {54, Message::RefusedViewport},
    {55, Message::RefusedReference},
    {103, Message::RefusedPolyline},
    {1000, Message::RefusedNeeded},
    {1003, Message::RefusedSize},
};
constexpr short databaseErrors = 1000;
} // namespace

void tellRefusal(const wchar_t* function)
{
    const short number = ol_errno;
    const auto found = std::ranges::find(refusals, number, [](const auto& row) { return row.errorNumber; });
    ZrString reason;
    if (found != std::end(refusals))
        reason = found->text ? rcCoreMsg(found->text) : ZrString();
    else if (number >= databaseErrors)
        reason = ZrString(zorvErrorStatusText(static_cast<Zorv::ErrorStatus>(number - databaseErrors)));
    if (!reason.empty())
        sayLine(Message::RequestRefused, function, ZrString(reason).trimRight(L"."),
                static_cast<int>(number));
}
