// Answers that a program has given along with the command that it runs.
#include <optional>

#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "commands/CCmdThroat.h"
#include "commands/CommandStack.h"
#include "database/classic_names.h"
#include "database/coordinates.h"
#include "input/CZrCoreInput.h"
#include "input/DocumentInput.h"
#include "input/InputRequestRecord.h"
#include "input/prompts.h"
#include "scripting/selection_sets.h"

namespace
{
// As a user would type it. Coordinates are the user's.
ZrString asText(const resbuf& answer, bool takesZ)
{
    // Only the point cases may read through this pointer; for other types the value holds
    // something else.
    const double* const point = answer.value.pointValue;
    switch (answer.restype) {
    case RTREAL:
    case RTANG:
    // Seventeen digits bring the same double back when the text is read.
    case RTORINT: return ZrString::format(L"%.17g", answer.value.realValue);
    case RTSHORT: return ZrString::format(L"%d", answer.value.shortValue);
    case RTLONG: return ZrString::format(L"%d", answer.value.longValue);
    case RTSTR: return answer.value.stringValue ? answer.value.stringValue : L"";
    case RT3DPOINT:
        if (takesZ)
            return ZrString::format(L"%.17g,%.17g,%.17g", point[0], point[1], point[2]);
        [[fallthrough]];
    case RTPOINT: return ZrString::format(L"%.17g,%.17g", point[0], point[1]);
    // Names of objects and selection sets have no text; lsdval puts them into the request record.
    default: return {};
    }
}

// A flat point lies in the user's plane.
std::optional<ZrGePoint3d> localPoint(const resbuf* token)
{
    if (!token || (token->restype != RTPOINT && token->restype != RT3DPOINT))
        return {};
    ZrGePoint3d point;
    std::copy_n(token->value.pointValue, 3, point.data());
    if (token->restype == RTPOINT)
        point.z = 0;
    cvutl(point.data(), point.data());
    return point;
}

bool isObject(const zds_name& name)
{
    ZrDbObjectId id;
    return zrdbGetObjectId(id, name) == Zorv::eOk && id.isValid();
}
} // namespace

// The length of the answer. Nothing: the program leaves this prompt to the user.
std::optional<int> CZrCoreInput::lsdval(const upacket& packet)
{
    constexpr std::wstring_view askUser = L"\\";
    CommandStack& commands = *GetRegenGlobals()->GetCommandStack();
    DocumentInput& document = *documentInput();
    dragret = 0;
    document.keepsInput = false;
    document.end = InputEnd::Enter;
    const resbuf* token = commands.currentZrxCmdListItem();
    // A pick comes as a list: its begin, the name of the object, the point and the end.
    const bool isPick = token && token->restype == ItemType::ListBegin; // an object, and where
    if (isPick) {
        commands.advanceToNextZrxCmdListItem();
        token = commands.currentZrxCmdListItem();
    }
    if (!token) { // the command asks for more than the program knows
        nvalid = 1;
        setInput(L"");
        document.end = InputEnd::Cancelled;
        return 0;
    }
    // The item is copied and its text made before the list moves on, as both are needed
    // afterwards.
    const resbuf answer = *token;
    const ZrString text = asText(answer, packet.controlBits & InputControl::ThreeDimensionalPoint);
    commands.advanceToNextZrxCmdListItem();
    // The backslash is already used up here, so the program later goes on with the item behind it.
    if (answer.restype == RTSTR && text == askUser) {
        GetDocGlobals()->setProgramInput(ProgramInput::Suspended);
        return {};
    }
    nvalid = 0;
    setInput(text);
    if (answer.restype != RTENAME && answer.restype != RTPICKS) {
        if (muttering())
            echo_tbfr();
        return static_cast<int>(text.size());
    }
    m_pRequestRecord->entityPoint.reset();
    // The step of the loop also runs after the round that saw the end of the list, so that item is
    // passed too and the next prompt finds its own answer. If there are several points, the last
    // one counts.
    for (bool isInside = isPick; isInside; commands.advanceToNextZrxCmdListItem()) {
        token = commands.currentZrxCmdListItem();
        if (const auto point = localPoint(token))
            m_pRequestRecord->entityPoint = point;
        isInside = token && token->restype != ItemType::ListEnd;
    }
    const zds_name& name = answer.value.nameValue;
    // A name is tried as a selection set first, and only otherwise as an object. Both fields get
    // the name, and the two flags tell which one to read.
    m_pRequestRecord->hasSelectionSet = psfind(&name);
    m_pRequestRecord->hasEntity = !m_pRequestRecord->hasSelectionSet && isObject(name);
    m_pRequestRecord->entity = m_pRequestRecord->selectionSet = name;
    setInput(L" "); // no text that anybody would take
    return 1;
}
